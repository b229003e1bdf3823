/*
 * Lets the user choose how studies are prepared for the next academic year and runs that
 * preparation over the list. The settings form copies NewYearPrepSettings into its controls and
 * writes them back only after its checks have passed. The batch window reads the same settings
 * when it is activated, before it starts and at each study. Its walk goes through the overrides of
 * BatchDialog: CheckEntries may refuse the start, Begin sets up the walk, Step prepares one study
 * and End reports.
 */
#include "programs/student/bulk/new_academic_year_window.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/batch_dialog.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "platform/ui/screen.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/record/new_year_preparation.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

// With pmAktSkr = 2024 the question appears up to 30 November 2024 and names 2024/2025 and
// 2025/2026; from 1 December on the answer is true without asking.
bool ConfirmYearThatBegins(const QString& work) {
  const int year = StudyFacultyParams.pmAktSkr;
  return Clock().date() >= QDate(year, 12, 1) ||
         AskYesNo(QString("Akad. rok %1/%2 teprve začal. Opravdu chcete " + work + " už do akad. roku %3/%4")
                      .arg(year)
                      .arg(year + 1)
                      .arg(year + 1)
                      .arg(year + 2),
                  true);
}

namespace {

constexpr DateRule kAnyDate{ .After = Future::Allowed };

struct TFPriprav : TVanteroForm {
  UI(TRadioGroup, RGKruh, rgSplnil)
  UI(TCheckBox, ChBPrepsat, chbNStav, chbNezada)
  UI(TGroupBox, pNePodleSplnil)
  UI(TEdit, eZac, eKon, editSplnil2, eDSplnil2)
  UI(TComboBox, cbSplnil2)
  UI(TButton, bOK, bNavrat)

  TFPriprav();

 private:
  CheckedItem StateEnd() { return { eKon, "Studijní stav DO" }; }
  CheckedItem FulfilmentDate(bool required) { return { eDSplnil2, "Datum (Plnění stud. povinností 2)", required }; }
  bool ByFulfilment() const { return rgSplnil.ItemIndex() == 1; }
  void ShowSettings();
  bool Check();
  void Store();
};

TFPriprav::TFPriprav() : TVanteroForm("FPriprav", "Nastavení pro přípravu nového akad. roku") {
  const Item state =
      Lines({
      { Label("Stav"), Row({ chbNStav("Podmíněný zápis"), Spring }), Label("do"), eKon },
      { Label("Plnění stud. povinností 2"), Row({ editSplnil2, Fill(cbSplnil2) }), Label("Datum"), eDSplnil2 },
  });
  Body({ Row({ Fill(RGKruh("Do nového ak. roku KRUH")), Fill(rgSplnil("Příprava pro nový ak. rok")) }),
         Row({ Label("Datum začátku studia v novém ak. roce"), eZac, Spring }),
         ChBPrepsat("Přepsat i dříve vyplněné údaje nového ak.roku"),
         chbNezada("Odškrtnout \"Student žádá o kontrolu pro postup\""), In(pNePodleSplnil("Nový stud. stav"), { state }),
         Spring, Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) },
       540, 310);
  RGKruh.SetItems({ "Nepřebírat", "Zkopírovat z akt. ak. roku", "Změnit dle požadavků školy" });
  rgSplnil.SetItems({ "Ne podle splnil", "Podle Splnil 2" });
  chbNezada.SetHint("Položka se nachází na záložce \"Studium\", na panelu č. 6");
  for (TEdit* date : { &eZac, &eKon, &eDSplnil2 }) date->SetMaxLength(10);
  // The edit is hidden but still holds the code: the combo box is bound to it, and Check, Store
  // and ShowSettings work with its text.
  editSplnil2.SetVisible(false);
  rgSplnil.OnClick = [this](TComponent*) { pNePodleSplnil.SetVisible(!ByFulfilment()); };
  // A failed check keeps the form open and leaves the shared settings as they were.
  bOK.OnClick = [this](TComponent*) {
    if (!Check()) return;
    Store();
    ModalResult = mrOk;
  };
  ShowSettings();
  BindCodeList({ .Table = "SPLNIL", .CodeEdit = &editSplnil2, .Picker = &cbSplnil2 });
}

void TFPriprav::ShowSettings() {
  const NewYearSettings& settings = NewYearPrepSettings;
  const TParamsF& faculty = GetFacultyParams();
  // A group chosen earlier goes before the faculty's parameter. The radio group has three items,
  // so a parameter of 5 would select the last one and -1 the first.
  RGKruh.SetItemIndex(std::clamp(int(settings.Group.value_or(NextGroup(faculty.pmPriprKruh))), 0, 2));
  rgSplnil.SetItemIndex(PreparesByFulfilment() ? 1 : 0);
  ChBPrepsat.SetChecked(settings.Overwrite);
  eZac.SetText(DateToText(StartOfNextYear(CurrentFaculty)));
  chbNStav.SetChecked(settings.NextState == "D");
  eKon.SetText(DateToText(settings.StateEnd));
  editSplnil2.SetText(settings.Fulfilment2);
  eDSplnil2.SetText(DateToText(settings.Fulfilment2Date));
  chbNezada.SetChecked(settings.ClearCheckRequest);
}

// The start date is checked first because the end of the state is compared with it. It is
// required, so its year is read only once a date is there: with pmAktSkr = 2024 it must lie in
// 2025.
bool TFPriprav::Check() {
  const CheckedItem start{ eZac, "Začátek studia v novém ak. roce", true };
  const int year = GetFacultyParams().pmAktSkr + 1;
  if (!CheckDateEdit(start, kAnyDate)) return false;
  if (EnteredDate(eZac).date().year() != year)
    return Refuse(start, QString("Rok v datu začátku studia musí být %1").arg(year));
  if (ByFulfilment()) return true;  // what is hidden then is not taken
  // A date without a code means nothing, so it is cleared; with a code the date becomes required.
  if (editSplnil2.Text().isEmpty()) eDSplnil2.SetText({});
  return CheckDateEdit(StateEnd(), kAnyDate) &&
         (eKon.Text().isEmpty() || CompareDateEdits(StateEnd(), start, { .Order = DateOrder::Later })) &&
         CheckDateEdit(FulfilmentDate(!editSplnil2.Text().isEmpty()), kAnyDate);
}

void TFPriprav::Store() {
  NewYearSettings& settings = NewYearPrepSettings;
  settings.Group = NextGroup(RGKruh.ItemIndex());
  settings.ByFulfilment = ByFulfilment();
  settings.Overwrite = ChBPrepsat.Checked();
  settings.Start = EnteredDate(eZac).date();
  settings.NextState = chbNStav.Checked() ? "D" : "S";
  // By fulfilment the hidden end of the state is left as it was and is shown again next time,
  // whereas the second fulfilment and its date are emptied below.
  if (!ByFulfilment()) settings.StateEnd = EnteredDate(eKon).date();
  settings.Fulfilment2 = ByFulfilment() ? QString() : editSplnil2.Text();
  settings.Fulfilment2Date = ByFulfilment() ? QDate() : EnteredDate(eDSplnil2).date();
  settings.ClearCheckRequest = chbNezada.Checked();
}

struct TFPripr2 : BatchDialog {
  UI(TCheckBox, ChB1, ChBNelze)
  UI(TLabel, LtextSt, LText)
  UI(TButton, BNastav)

  TFPripr2();
  static TFPripr2& The();
  void Start();

 private:
  void Activated() override;
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& listed) override;
  void End(const WalkEnd& end) override;

  QString asked_;                          // the listed studies of which those who have failed go up, too
  std::optional<Dataset::Hold> stillRow_;  // the main window does not show each study that passes through its row
  // What the preparation returned for studies that it did not reject; End shows it in one message.
  QStringList warnings_;
};

TFPripr2::TFPripr2() : BatchDialog("FPripr2", "Příprava pro nový akademický rok") {
  Body({ Row({ Fill(RGod("Přípravu začít")), Fill(RGzmena) }), ChB1("Přerušit po každém studentovi"),
         ChBNelze("Přerušit, nelze-li studenta připravit"), LtextSt, LText, Spring, Progress(),
         BatchButtons({ BNastav("&Nastavení") }) },
       480, 290);
  ChB1.SetChecked(true);
  ChBNelze.SetChecked(true);
  LtextSt.SetBold();
  // An ampersand in a student's name is to be shown, not turned into an access key.
  LtextSt.SetAccelerator(false);
  LText.SetWordWrap(true);
  // Other settings may let other students go up, so the question about those who failed is due
  // again, even if the form was left without a change.
  BNastav.OnClick = [this](TComponent*) {
    EditNewYearSettings();
    asked_.clear();
  };
}

// There is one window for the life of the program, and it is never deleted, so its check boxes
// keep their state between runs.
TFPripr2& TFPripr2::The() {
  static TFPripr2* const window = new TFPripr2;
  return *window;
}

void TFPripr2::Start() {
  Prepare();
  asked_.clear();
  LtextSt.SetText({});
  LText.SetText({});
  Show();
}

// A conditional enrolment may have been set for one student, or for another list: the button names it.
void TFPripr2::Activated() {
  // The conditional state counts only when the preparation does not go by fulfilment, even if "D"
  // is still stored from before.
  const bool conditionally = !PreparesByFulfilment() && NewYearPrepSettings.NextState == "D";
  Verb = conditionally ? "&Připravit podmíněně" : "&Připravit";
  BatchDialog::Activated();
}

// So may that the fulfilment is passed over: another list is asked about anew, and so are those who are prepared
// already, once they are to be prepared again.
bool TFPripr2::CheckEntries() {
  if (PreparesByFulfilment()) return true;
  const QString unprepared = NewYearPrepSettings.Overwrite ? "" : " and SNSTAV is null";
  const QString listed = FStudent->ListSql() + unprepared;
  // The key joins the SQL of the list with the condition, so another filter or a changed overwrite
  // setting no longer matches. It is stored only when nobody failed or the user agreed; after a
  // "no" the next start asks again.
  if (asked_ == listed) return true;
  const int failed = CountListed(
      "select count(*) from STUDIUM where SIDENT in (%1) and SSPLNIL2 in ('N', 'O')"
      " and SSKR = :YEAR and SSTAV in ('S', 'O', 'D', 'R', 'V')" +
          unprepared,
      { { "YEAR", QString::number(GetFacultyParams().pmAktSkr) } });
  if (failed > 0 &&
      !AskYesNo(QString::number(failed) +
                    " studentů ve filtru podle Splnil 2 nesplnilo ročník, při nastavení \"Ne podle splnil\" ale"
                    " postoupí.\r\nOpravdu je chcete připravit",
                true))
    return false;
  asked_ = listed;
  return true;
}

void TFPripr2::Begin(ListWalk& walk) {
  walk.Name = NameOfListedStudent;
  walk.StopAtFault = ChBNelze.Checked();
  warnings_.clear();
  // The hold lasts across all steps and is let go in End, which is why it is an optional member
  // and not a local variable.
  stillRow_.emplace(FStudent->QStud1);
}

// Who is prepared again with all others keeps what was granted to him alone.
void RequireNothingGranted(Dataset& study) {
  // Without overwriting nothing is thrown here. The command for a single study does not call this:
  // it names the granted state in its question and lets the user decide.
  if (NewYearPrepSettings.Overwrite && IsNextStateGranted(study))
    throw LeftOut{ "má NStav " + Quoted(GetCodeName("NSTAV", study["SNSTAV"].Text())) +
                   (HasNextYearOfItsOwn(study) ? " do " + study["SNROC"].Text() + ". ročníku" : QString()) +
                   ", přepsat ho lze jen u jednoho studenta" };
}

void TFPripr2::Step(Dataset& listed) {
  // The interruption is asked for before the work, yet this step still runs to its end, so the
  // walk halts with the student done and his result in the window.
  if (ChB1.Checked()) Interrupt();
  LtextSt.SetText(listed["CJMENO"].Text());
  try {
    Dataset& study = ReadListedStudy(listed);
    RequireNothingGranted(study);
    const QString warning = PrepareStudyForNewYear(study);
    if (!warning.isEmpty()) warnings_ << NameOfListedStudent(listed) + ": " + warning;
    LText.SetText({});
  } catch (const LeftOut& left) {
    // The reason is shown and the exception goes on, so that the walk can enter it among its
    // faults. A success empties the text, and so End beeps only if the last study failed.
    LText.SetText(left.Why);
    if (ChBNelze.Checked()) Interrupt();
    throw;
  } catch (const Error& error) {
    LText.SetText(error.Text);
    throw;
  }
}

// Why a single study was left out stands in the window.
void TFPripr2::End(const WalkEnd& end) {
  // The row is released before the refresh, so that the window can follow it again.
  stillRow_.reset();
  RefreshIfListed({});
  if (!LText.Text().isEmpty()) Beep();
  // In a further run for latecomers those that are prepared are the most, and would hide the others.
  WalkEnd told = end;
  // The order within both groups stays: if A and C are already prepared and B fails for another
  // reason, the list reads B, A, C.
  std::ranges::stable_partition(told.Faults, [](const QString& fault) { return !fault.endsWith(kIsPrepared); });
  if (end.Done + end.Faults.size() > 1) ShowWalkFaults(told);
  if (!warnings_.isEmpty()) ShowMsg(warnings_.join("\r\n"), { .Alignment = Align::Left });
}

}  // namespace

void EditNewYearSettings() { TFPriprav().ShowModal(); }

void StartNewYearPreparation() {
  // A window that is already open is only raised. Start would empty its texts and the remembered
  // answer.
  if (!BroughtToFront(TFPripr2::The())) TFPripr2::The().Start();
}

static const Picture settings("FPriprav", [](const QString&) { return new TFPriprav; });
static const Picture batch("FPripr2", [](const QString&) {
  TFPripr2::The().Start();
  return &TFPripr2::The();
});
