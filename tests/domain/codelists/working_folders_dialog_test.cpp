/*
 * A function given to AtModal plays the user on the dialog, and BOK is then clicked for it. The
 * results are read from the globals WorkDir and DocumentsDir and from the two registry values, so
 * the second opening starts from what the first one left.
 */
#include "domain/codelists/working_folders_dialog.h"

#include <doctest/doctest.h>

#include "common/workstation_settings.h"
#include "platform/ui/forms.h"
#include "shell/session_state.h"
#include "user_hand.h"

TEST_CASE("Working folders are the system's or chosen ones, and change only when asked") {
  // Copies the folders before the test overwrites them, since these globals and hooks outlive it.
  const auto restore = qScopeGuard([work = WorkDir, documents = DocumentsDir] {
    AtModal = nullptr;
    AtDialog = nullptr;
    WorkDir = work;
    DocumentsDir = documents;
    RegistryTemporary = RegistryDocuments = "";
  });
  WorkDir = DocumentsDir = "/srv/prace/";
  const auto open = [](const std::function<void(TForm&)>& user) {
    AtModal = [&](TForm& form) {
      user(form);
      static_cast<TButton*>(form.FindComponent("BOK"))->Click();
    };
    ShowWorkDirsDialog("Student");
  };
  const auto control = [](TForm& form, const char* name) -> TControl& {
    return *static_cast<TControl*>(form.FindComponent(name));
  };
  const auto choice = [](TForm& form, const char* name) -> TRadioGroup& {
    return *static_cast<TRadioGroup*>(form.FindComponent(name));
  };

  open([&](TForm& form) {
    CHECK(choice(form, "rgTmp").ItemIndex() == 1);
    choice(form, "rgTmp").SetItemIndex(0);
  });
  // The choice moved from 1 to 0, but chbZmenTmp was not ticked, so OK stores nothing.
  CHECK(RegistryTemporary == "");

  AtDialog = [](CommonDialog& dialog) {
    static_cast<FolderDialog&>(dialog).Folder = "/srv/dokumenty/";
    return true;
  };
  open([&](TForm& form) {
    ClickOn(control(form, "chbZmenTmp"));
    choice(form, "rgTmp").SetItemIndex(0);
    ClickOn(control(form, "chbZmenDocs"));
    ClickOn(control(form, "DirDocs"));
  });
  // The registry keeps %TEMP% unexpanded, while WorkDir gets the expanded path.
  CHECK(RegistryTemporary == "%TEMP%\\Student\\");
  CHECK(WorkDir == ExpandWorkDir(RegistryTemporary));
  CHECK(RegistryDocuments == "/srv/dokumenty/");
  CHECK(DocumentsDir == "/srv/dokumenty/");
}
