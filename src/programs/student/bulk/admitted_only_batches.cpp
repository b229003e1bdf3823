/*
 * Two dialogs for bulk work on studies in state X, admitted to study. The first only collects and
 * checks what a change shall do and hands it back as a StateXChange; the second walks the filtered
 * list itself and deletes. Each study is read anew from the database before it is deleted, since
 * the list may be older. The enabled state of the button BPrerus is the signal that lets the walk
 * go on, and Deleted tells the caller whether any study went.
 */
#include "programs/student/bulk/admitted_only_batches.h"

#include "common/sql/statements.h"
#include "domain/requests/request_rules.h"
#include "domain/requests/study_requests.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/record/study_deletion.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/icon_message_windows.h"

namespace {

// ModalResult becomes mrOk only after Check has passed, so AskBulkStateXChange reads the fields
// without testing them again.
struct TFHromStavX : TVanteroForm {
  UI(TRadioGroup, rgStav)
  UI(TGroupBox, gbZmena)
  UI(TCheckBox, chbStav, chbDatum)
  UI(TEdit, eDatum)
  UI(TButton, BtnOK, BtnCancel)

  TFHromStavX();

 private:
  bool Check();
};

TFHromStavX::TFHromStavX() : TVanteroForm("FHromStavX", "Hromadná změna stud. stavu X - Přijat ke studiu") {
  Body({ rgStav("Pracovat se studenty, kteří mají stud. stav X"),
         In(gbZmena("Změnit"), { chbStav("Studijní stav na S"), Row({ chbDatum("Datum zápisu do st. programu"), eDatum, Spring }) }),
         Buttons({}, { BtnOK("&OK"), BtnCancel("&Návrat") }) },
       400);
  // The order counts: AskBulkStateXChange takes index 1 as the next state.
  rgStav.SetItems({ "jako AKTUÁLNÍ studijní stav", "jako NOVÝ studijní stav" });
  eDatum.SetMaxLength(10);
  eDatum.SetEnabled(false);
  chbDatum.OnClick = [this](TComponent*) { eDatum.SetEnabled(chbDatum.Checked()); };
  BtnOK.OnClick = [this](TComponent*) {
    if (Check()) ModalResult = mrOk;
  };
}

bool TFHromStavX::Check() {
  const auto warn = [](TControl& control, const QString& text) {
    LeadTo(control);
    ShowWarning(text);
    return false;
  };
  if (rgStav.ItemIndex() < 0) return warn(rgStav, "Zadejte s jakými studenty se má pracovat.");
  // Without a date the state must be ticked, for something has to change; a valid date alone is
  // enough. warn answers false, so the || both shows the message and gives the result.
  if (!chbDatum.Checked()) return chbStav.Checked() || warn(chbStav, "Zadejte co se má změnit.");
  if (!CheckDateEdit({ eDatum, chbDatum.Text(), true })) return false;
  // With the clock in 2024, 31.12.2023 is refused and 1.1.2024 passes.
  return EnteredDate(eDatum).date().year() == Clock().date().year() ||
         warn(eDatum, chbDatum.Text() + " musí být v letošním kalendářním roce");
}

struct TFStudMazat : TVanteroForm {
  UI(TLabel, LText, LPrubeh)
  UI(TProgressBar, Prubeh)
  UI(TButton, BOK, BPrerus, BZmiz)
  bool Deleted = false;

  explicit TFStudMazat(const QString& faculty);

 private:
  void DeleteAdmittedStudies();
  void Delete(Dataset& listed);

  const QString faculty_;
  bool running_ = false;
};

TFStudMazat::TFStudMazat(const QString& faculty)
    : TVanteroForm("FStudMazat", "Mazání studentů Přijat ke studiu"), faculty_(faculty) {
  Body({ LText("Spusťte mazání studentů"), Row({ Fill(Prubeh), LPrubeh }),
         Buttons({}, { BOK(OnListed("S&mazat")), BPrerus("&Přeruš"), BZmiz("&Zmiz") }) },
       380);
  AsksAtEscape = false;
  BPrerus.SetEnabled(false);
  BPrerus.SetTabStop(false);  // with the focus it would end the run at an impatient Enter
  BOK.OnClick = [this](TComponent*) { DeleteAdmittedStudies(); };
  BPrerus.OnClick = [this](TComponent*) { BPrerus.SetEnabled(false); };
  // An attempt to close during a run interrupts it and leaves the window open; closing works once
  // the run has ended.
  OnCloseQuery = [this] {
    BPrerus.SetEnabled(false);
    return !running_;
  };
}

void TFStudMazat::Delete(Dataset& listed) {
  const int key = listed["SIDENT"].AsInt();
  QueryRows study = Rows(R"(
    select SFAK, SSTAV || SNSTAV STATES,
           (select count(*) from PRIHLASKA where USIDENT = SIDENT and )" +
                             IsDistanceEnrolmentOpen("PRIHLASKA.UIDENT") + R"() DISTANCNE,
           (select count(*) from ZKOUS
             where ZIDENT = SIDENT and ZSPLSEM = 'S' and substr(ZTYP, to_number(ZNSEM), 1) <> '-') PASSED
      from STUDIUM where SIDENT = :STUDY)",
                         { { "STUDY", key } });
  // A study that is already gone is passed over without a message.
  if (study.Empty()) return;
  const bool elsewhere = study["SFAK"].Text() != faculty_;
  // STATES joins the current and the next state, and only a single X passes: X with a next state S
  // gives XS and is refused, as is a study of another faculty or with a passed examination.
  if (elsewhere || study["STATES"].Text() != "X" || study["PASSED"].AsInt() > 0) {
    throw Error(QString("studium nelze vymazat. Má %1 stud. stav nebo má splněnou zkoušku")
                    .arg(elsewhere ? "jinou fakultu," : "jiný"));
  }
  // WhyRequestComesFirst is asked only when no distance enrolment stands in the way; an empty
  // answer lets the deletion go on.
  const QString asked = study["DISTANCNE"].AsInt() > 0 ? "má požádáno o distanční zápis do studia"
                                                       : WhyRequestComesFirst(key, Treated::NeverCame);
  if (!asked.isEmpty()) throw LeftOut{ asked + "; smazat lze jednotlivě" };
  QStringList notes;
  const StudyDeletion result = DeleteStudyWithDependants(key, true, &notes);
  if (result == StudyDeletion::Insured) notes << "studium nelze vymazat, student je přes ně pojištěn";
  // Any result but Deleted ends here with the collected notes. The flag is therefore set only
  // after a real deletion, and it stays true when later studies fail.
  if (result != StudyDeletion::Deleted) throw Error(notes.join("\r\n"));
  Deleted = true;
}

void TFStudMazat::DeleteAdmittedStudies() {
  LText.SetText("Čekejte prosím, probíhá mazání...");
  BPrerus.SetEnabled(true);
  SetEnabled({ BOK, BZmiz }, false);
  const QScopedValueRollback running(running_, true);
  const WalkEnd end = WalkAroundList({ .InTransaction = false,
                                       .OnlyFiltered = true,
                                       .Name = NameOfListedStudent,
                                       .Interrupted = [this] { return !BPrerus.Enabled(); },
                                       .Bar = &Prubeh,
                                       .Count = &LPrubeh },
                                     [this](Dataset& listed) { Delete(listed); });
  LText.SetText(end.Why == WalkEnd::Finished ? "Mazání dokončeno" : "Mazání přerušeno");
  // After an interruption the user may start again; after a finished run the button stays off.
  BOK.SetEnabled(end.Why == WalkEnd::Stopped);
  BZmiz.SetEnabled(true);
  BZmiz.SetFocus();
  BPrerus.SetEnabled(false);
  if (!end.Faults.isEmpty()) ShowMsg(end.Faults.join("\r\n"));
}

}  // namespace

std::optional<StateXChange> AskBulkStateXChange() {
  TFHromStavX dialog;
  if (dialog.ShowModal() != mrOk) return {};
  // A null date means that the enrolment date is not to change.
  return StateXChange{ .OfNextState = dialog.rgStav.ItemIndex() == 1,
                       .ToStudying = dialog.chbStav.Checked(),
                       .Enrolled = dialog.chbDatum.Checked() ? EnteredDate(dialog.eDatum).date() : QDate() };
}

bool ShowDeleteAdmittedStudents() {
  // The faculty is taken once, from the row the student list stands on, and every study of the run
  // is held against it.
  TFStudMazat dialog(FStudent->QStudVyber["SFAK"].Text());
  dialog.ShowModal();
  return dialog.Deleted;
}

static const Picture change("FHromStavX", [](const QString&) { return new TFHromStavX; });
static const Picture deletion("FStudMazat", [](const QString&) { return new TFStudMazat({}); });
