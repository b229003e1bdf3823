/*
 * Asks in a small modal dialog which of the two yearly files is wanted, and returns the choice.
 */
#include "programs/applicant/admission/ministry_file_dialog.h"

#include "platform/house.h"
#include "shell/base_window.h"
#include "shell/program_pictures.h"

namespace {
struct TFUchPUIV : TVanteroForm {
  UI(TRadioGroup, rgDisketa)
  UI(TButton, bOK, bZrusit)

  TFUchPUIV() : TVanteroForm("FUchPUIV", "Disketa pro UIV") {
    Body({ rgDisketa("Disketu sestavit"), Buttons({}, { bOK("&OK"), bZrusit("&Zrušit") }) }, 320);
    rgDisketa.SetItems({ "bez VPR (k 31. 3.)", "s VPR    (k 31. 10.)" });
    // Preselects by the month: January to August the first item, September to December the second.
    rgDisketa.SetItemIndex(Clock().date().month() < 9 ? 0 : 1);
    bOK.ModalResult = mrOk;
  }
};
}  // namespace

std::optional<bool> AskSpringMinistryFile() {
  TFUchPUIV dialog;
  // Cancelling gives an empty optional, which callers must tell apart from false, the autumn file.
  if (dialog.ShowModal() != mrOk) return {};
  return dialog.rgDisketa.ItemIndex() == 0;
}

static const PictureIn picture('U', "FUchPUIV", [](const QString&) { return new TFUchPUIV; });
