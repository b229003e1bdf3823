/*
 * Walks through the listed students and advances the doctoral ones of the second run as of the
 * entered date. One window serves all runs: Begin sets up the walk and empties the warnings, Step
 * advances one student and collects what is to be reported, and End refreshes the list and shows
 * the count with the warnings.
 */
#include "programs/student/doctoral/second_run_window.h"

#include "domain/filters/batch_dialog.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/record/new_year_preparation.h"
#include "programs/student/window/list_refresh.h"

namespace {

struct TFPostupPHD2 : BatchDialog {
  UI(TEdit, eDatum)
  UI(TCheckBox, ChBNelze)

  TFPostupPHD2();
  static TFPostupPHD2& The();

 private:
  bool CheckEntries() override { return CheckDateEdit({ eDatum, "Datum nového stavu", true }); }
  void Begin(ListWalk& walk) override;
  void Step(Dataset& listed) override;
  void End(const WalkEnd& end) override;

  QStringList warnings_;
};

TFPostupPHD2::TFPostupPHD2() : BatchDialog("FPostupPHD2", "Postup PHD studentů 2. běhu") {
  Body({ Row({ Label("&Datum nového stavu"), eDatum, Spring }), Row({ Fill(RGod), Fill(RGzmena) }),
         ChBNelze("Přerušit, nelze-li studenta postoupit"), Spring, Progress(), BatchButtons() },
       420);
  eDatum.SetMaxLength(10);
}

TFPostupPHD2& TFPostupPHD2::The() {
  static TFPostupPHD2* const window = new TFPostupPHD2;
  return *window;
}

void TFPostupPHD2::Begin(ListWalk& walk) {
  walk.Name = NameOfListedStudent;
  walk.StopAtFault = ChBNelze.Checked();
  walk.Before = [](Dataset& listed) { return listed["SDRUH"].Text() == "D" && listed["SBEH"].Text() == "2"; };
  // The window is kept between runs, so the warnings of the last one would otherwise show up in
  // the next report.
  warnings_.clear();
}

void TFPostupPHD2::Step(Dataset& listed) {
  try {
    const QString warning = AdvanceDoctoralSecondRun(ReadListedStudy(listed), EnteredDate(eDatum).date());
    // A warning does not stop the student's advance from counting; it only waits for the final
    // message.
    if (!warning.isEmpty()) warnings_ << NameOfListedStudent(listed) + ": " + warning;
  } catch (const LeftOut&) {
    // Caught only to interrupt the walk when the box is ticked; thrown on so that the walk still
    // learns of the student left out.
    if (ChBNelze.Checked()) Interrupt();
    throw;
  }
}

void TFPostupPHD2::End(const WalkEnd& end) {
  RefreshIfListed({});
  ShowBatchEnd((QStringList(QString("Postoupeno %1 studentů.").arg(end.Done)) + warnings_).join("\r\n"), end);
}

TFPostupPHD2* Shown() {
  TFPostupPHD2& window = TFPostupPHD2::The();
  window.Prepare();
  window.Show();
  window.eDatum.SetFocus();
  return &window;
}

}  // namespace

void StartDoctoralSecondRunAdvance() {
  // Prepare runs only when the window was not open yet.
  if (!BroughtToFront(TFPostupPHD2::The())) Shown();
}

static const Picture picture("FPostupPHD2", [](const QString&) { return Shown(); });
