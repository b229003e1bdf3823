// The commands of the student window that print labels, for the current study and for the whole list.
#include "domain/letters/prints/labels.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"

// Connects six label commands to two printing functions. The three for one study share a wrapper
// that asks for the key at the click and shows a message when there is none; the three for the
// whole list pass an empty study and make no such check.
static const StudentCommands commands([](TFStudent& f) {
  const auto forStudy = [&f](const std::function<void(const QString& study)>& print) {
    // print is copied because the handler outlives the reference it came by; the window itself
    // stays a reference.
    return [&f, print](TComponent*) {
      if (f.CurrentKey().isEmpty())
        ShowMsg("Není co tisknout");
      else
        print(f.CurrentKey());
    };
  };
  f.MTisk1AdrStitekTrv.OnClick = forStudy([](const QString& study) { PrintAddressLabels(study, true); });
  f.MTisk1AdrStitekKont.OnClick = forStudy([](const QString& study) { PrintAddressLabels(study, false); });
  f.MTisk1IdentStitek.OnClick = forStudy(PrintIdentLabels);
  f.MHromTiskAdrStitekTrv.OnClick = [](TComponent*) { PrintAddressLabels({}, true); };
  f.MHromTiskAdrStitekKont.OnClick = [](TComponent*) { PrintAddressLabels({}, false); };
  f.MHromTiskIdentStitek.OnClick = [](TComponent*) { PrintIdentLabels({}); };
});
