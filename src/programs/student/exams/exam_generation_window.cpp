// "Generování zkoušek": enrols subjects for all studies of the main window's list, or imports their results from a
// file.
#include <QScopedValueRollback>

#include "common/text/text_file_output.h"
#include "domain/filters/batch_dialog.h"
#include "domain/filters/filter_slots.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/exam_generation.h"
#include "programs/student/exams/results_import.h"
#include "programs/student/exams/timetable_commands.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

using enum GenerationMode;

namespace {

const QString kSortHint = "Pro generování z bloků nastavte třídění: fak.,druh,FST,roč.,obor,zaměření";
// Mode() casts the chosen index straight to GenerationMode, and SetItemIndex(int(...)) goes the
// other way. The order of these texts must therefore stay that of the enumeration: a text added or
// moved here alone would start a different kind of generation than the one the user reads.
const QStringList kModes = { "zadané předměty",
                             "bloky předmětů podle údajů (fak,druh,FST,roč,obor,zam) studenta ",
                             "bloky se zobrazením při změně údajů studenta",
                             "bloky, ale JEN KONTROLA BLOKŮ, nic se negeneruje",
                             "předměty, které si student zapsal po webu",
                             "kopie nesplněných z minulého roku s výsledky splněných částí",
                             "kopie nesplněných z minulého roku s výsledky splněných částí - seznam předmetů",
                             "kopie nesplněných z minulého roku bez výsledků",
                             "bloky do předběžného zápisu na webu",
                             "předměty k zápisu zadané souborem",
                             "výsledky zkoušek zadané souborem",
                             "generování částí SZK podle studijního plánu",
                             "povinné předmety s examinací B, J, které dosud nemá zapsané",
                             "povinné předměty z plánu pro akt. ročník" };

// A click on BPracuj either imports results from a file or starts the walk through the list. For a
// walk, CheckEntries turns the controls into options_, Begin creates run_ from them, Step hands it
// one study at a time and End reports the faults. The list is that of the main window, narrowed to
// the studies of a file while studiesOfFile_ is in force.
struct TFZkGener : BatchDialog {
  UI(TRadioGroup, RGudaje, RGSkr)
  UI(TCheckBox, ChBstav, ChBStud, cbFakUkoncenyZapis)
  UI(TComboBox, cbTypPov)
  UI(TCheckBox, cbPlanZS, cbPlanLS)
  UI(TPanel, pSoubory)
  UI(TEdit, eSoubor1)
  UI(TButton, bSoubor2, BChyby)
  UI(TLabel, LTextST, LkolikZima, LKolikLeto, Lstav)

  TFZkGener();
  static TFZkGener& The();  // made on first use
  void StartGeneration();

 private:
  // Valid only while an item is chosen; StartGeneration chooses Blocks before the window is shown.
  GenerationMode Mode() const { return static_cast<GenerationMode>(RGudaje.ItemIndex()); }
  void LayOut();
  void ConnectOptions();
  void ShowOptionsOfMode();
  void ShowOutcome(const StudyOutcome& outcome);
  std::optional<InputFile> TakeInputFile(InputKind kind);
  void ImportResults();
  void BChybyClick(TComponent*);
  bool ChooseYear();
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& study) override;
  void End(const WalkEnd& end) override;
  void DoClose() override;

  // CheckEntries replaces it as a whole before each walk. It outlives run_, because DoClose still
  // needs the year for the timetable.
  GenerationOptions options_;
  // Exists only from Begin to the end of the click on BPracuj, whichever way that click ends.
  std::optional<ExamGeneration> run_;
  QStringList errors_;  // of all runs since the window was opened
  TemporaryListFilter studiesOfFile_;
  QStringList lastFile_;  // of subjects, since the window was opened
  bool busy_ = false;     // its own messages take the activation from the window
  // Once a study has asked for the timetable, it stays set over further studies and runs until
  // DoClose takes it.
  bool wantsTimetable_ = false;
  QString stoppedAt_;  // the student who got nothing, as his block is faulty
};

TFZkGener::TFZkGener() : BatchDialog("FZkGener", "Generování zkoušek") {
  // The layout ticks the options, and this must come before ConnectOptions: the handlers connected
  // there change the chosen mode.
  LayOut();
  ConnectOptions();
  ON(BChyby, Click);
  bSoubor2.OnClick = [this](TComponent*) {
    TOpenDialog od;
    od.DefaultExt = "csv";
    od.Filter = "csv soubory|*.csv|všechny soubory|*.*";
    if (od.Execute()) eSoubor1.SetText(od.FileName);
  };
  // The handler of the base class is captured before it is replaced, so the walk can still be
  // started from here. The guards end in reverse order: run_ is dropped first, while busy_ is
  // still set. Both happen after an exception, too, so an aborted walk leaves no half-used run
  // behind.
  BPracuj.OnClick = [this, walk = BPracuj.OnClick](TComponent* sender) {
    if (busy_) return;
    const QScopedValueRollback working(busy_, true);
    const auto end = qScopeGuard([this] { run_.reset(); });
    Mode() == ResultsOfFile ? ImportResults() : walk(sender);
  };
  // When the user goes to another window, the list gets back the studies that the file had hidden.
  // During a run this must not happen, as it would change the list under the walk.
  OnDeactivate = [this, refresh = OnDeactivate] {
    if (busy_) return;
    studiesOfFile_.End();
    refresh();
  };
}

// The window is never deleted, so its fields keep their values after it is closed. Whatever must
// not pass into the next use has to be reset in StartGeneration or DoClose.
TFZkGener& TFZkGener::The() {
  static TFZkGener* const window = new TFZkGener;
  return *window;
}

void TFZkGener::LayOut() {
  const Item source = Col(
      { RGudaje("Co generovat"), Row({ cbFakUkoncenyZapis("Jen z &fakult s ukon. zápisem po webu"), cbTypPov, Spring }),
        Row({ Label("Povinné z plánu:"), cbPlanZS("z&imní semestr"), cbPlanLS("&letní semestr"), Spring }) });
  const Item course =
      Col({ RGSkr(" Zkoušky do akademického roku "), RGod(" Generování začít "), RGzmena,
            ChBstav("Přerušit, když &nejde generovat"), ChBStud("Přerušit po &každém studentovi"), Spring });
  Body({ Row({ Fill(source), course }),
         In(pSoubory, { Row({ Label("&Soubor cesta k souboru:"), Fill(eSoubor1), bSoubor2("...") }) }), Label(kSortHint),
         Row({ Fill(LTextST), Label("Zima"), LkolikZima, Label("Léto"), LKolikLeto }), Lstav, Spring, Progress(),
         BatchButtons({ BChyby("&Chyby") }) },
       860);
  RGudaje.SetItems(kModes);
  RGudaje.SetHint(kSortHint);
  RGod.SetItems({ "Od prvního studenta", "Od aktuálního studenta" });
  cbTypPov.SetItems({ "vše", "P+PV", "V" });
  cbTypPov.SetItemIndex(0);
  cbTypPov.SetFieldLabel("Druh předmětů zapsaných po webu");
  for (TCheckBox* option : { &cbFakUkoncenyZapis, &cbPlanZS, &cbPlanLS }) option->SetChecked(true);
  // These two show texts from the data, in which an ampersand is to be seen as a character and not
  // to mark an access key.
  for (TLabel* text : { &LTextST, &Lstav }) text->SetAccelerator(false);
  for (TLabel* count : { &LkolikZima, &LKolikLeto }) count->SetWidth(30);
  Lstav.SetWordWrap(true);
  bSoubor2.SetHint("Výběr souboru");
  ChBstav.SetHint("Není co generovat nebo při chybném stud.stavu. Zadané předměty: doktorand-nedoktorand");
  cbFakUkoncenyZapis.SetHint(
      "Jen předměty z fakult, kde je pro studenta ukončený webový zápis a student ho už nemůže měnit ");
  cbPlanZS.SetHint("Zapisovat předměty do ZS");
  cbPlanLS.SetHint("Zapisovat předměty do LS");
}

// An option chooses the mode that it belongs to.
void TFZkGener::ConnectOptions() {
  RGudaje.OnClick = [this](TComponent*) { ShowOptionsOfMode(); };
  // Any touch of these two options switches the mode to WebEnrolment, the one whose subjects they
  // restrict. OnCloseUp is connected as well as OnClick, so closing the opened list is enough.
  cbFakUkoncenyZapis.OnClick = cbTypPov.OnClick =
      cbTypPov.OnCloseUp = [this](TComponent*) { RGudaje.SetItemIndex(int(WebEnrolment)); };
  // At least one semester has to stay ticked. A box is enabled only while the other one is ticked:
  // after cbPlanLS is cleared, cbPlanZS is disabled and so keeps its tick. CheckEntries relies on
  // this and has no case for neither semester.
  cbPlanZS.OnClick = cbPlanLS.OnClick = [this](TComponent*) {
    RGudaje.SetItemIndex(int(CompulsoryOfPlan));
    cbPlanZS.SetEnabled(cbPlanLS.Checked());
    cbPlanLS.SetEnabled(cbPlanZS.Checked());
  };
}

void TFZkGener::ShowOptionsOfMode() {
  // Step does not look at these two boxes when blocks are only checked, so they are hidden in that
  // mode.
  SetVisible({ ChBstav, ChBStud }, Mode() != BlocksOnlyChecked);
  pSoubory.SetVisible(Mode() == SubjectsOfFile || Mode() == ResultsOfFile);
}

void TFZkGener::StartGeneration() {
  const TParamsF& faculty = GetFacultyParams();
  const auto yearText = [](int year) { return QString("%1/%2").arg(year).arg(year + 1); };
  Prepare();
  RGSkr.SetItems({ yearText(faculty.pmAktSkr), yearText(faculty.pmAktSkr + 1) });
  // The comparison serves as the index. With pmAktSkr 2024 the items are 2024/2025 and 2025/2026;
  // pmNoveZkSkr 2025 gives 1 and so the second item, any other value gives 0. ChooseYear adds the
  // index back to pmAktSkr.
  RGSkr.SetItemIndex(faculty.pmNoveZkSkr == faculty.pmAktSkr + 1);
  RGudaje.SetItemIndex(int(Blocks));
  ShowOptionsOfMode();
  cbTypPov.SetVisible(SameCode(Settings().InstallationC, CurrentFaculty));
  // A hidden choice must not restrict the subjects, so it goes back to the first item, which
  // CheckEntries translates to X.
  if (!cbTypPov.Visible()) cbTypPov.SetItemIndex(0);
  // An empty outcome clears the name, both counts and the problems left from the last use.
  ShowOutcome({});
  // With no former file to compare with, the first file of this use does not count as a change of
  // list in ChooseYear.
  lastFile_.clear();
  stoppedAt_.clear();
  Show();
  RGudaje.SetFocus();  // saving the errors of the list before has left it on "Zmiz"
}

void TFZkGener::ShowOutcome(const StudyOutcome& outcome) {
  LTextST.SetText(outcome.Label);
  LkolikZima.SetText(QString::number(outcome.Counts.Winter));
  LKolikLeto.SetText(QString::number(outcome.Counts.Summer));
  Lstav.SetText(outcome.Problems.join(", "));
}

void TFZkGener::BChybyClick(TComponent*) {
  if (errors_.isEmpty()) ShowMsg("Nejsou žádné chyby z generovaní zkoušek");
  SaveListToTextFile(errors_, { .Kind = 1, .Cut250 = true });
}

void TFZkGener::DoClose() {
  // The messages and the saving of errors below take the activation away; busy_ keeps OnDeactivate
  // from reacting to that in the middle of closing.
  const QScopedValueRollback working(busy_, true);
  // The wish is cleared before the call, so a timetable that fails is not tried again at the next
  // closing.
  if (std::exchange(wantsTimetable_, false)) Attempt([this] { ZapisRozvStHrom(options_.Year, 1); });
  if (!errors_.isEmpty()) BChybyClick(&BChyby);
  errors_.clear();
  // Has to be done here, since OnDeactivate did nothing while busy_ was set.
  studiesOfFile_.End();
  BatchDialog::DoClose();
}

// ---- files

// The list shows the studies of the file from then on. None: the user knows what is wrong with it.
std::optional<InputFile> TFZkGener::TakeInputFile(InputKind kind) {
  if (eSoubor1.Text().trimmed().isEmpty()) {
    ShowMsgAndFocus(eSoubor1, "Vyplňte cestu k souboru a jeho název.");
    return {};
  }
  // The progress text disappears on every way out, including the return of a file that was read
  // well.
  const auto clear = qScopeGuard([this] { Lstav.SetText({}); });
  try {
    Lstav.SetText("Otevírám soubor");
    const InputFile file = OpenInputFile(eSoubor1.Text().trimmed(), kind);
    Lstav.SetText("Ukládám identifikátory do dočasné tabulky");
    // The keys have to be in the temporary table before the filter begins, because the filter
    // selects the studies by them.
    LoadFileKeys(file);
    Lstav.SetText("Nastavuji dočasný filtr");
    studiesOfFile_.Begin();
    return file;
  } catch (const Error& error) {
    // Only an Error ends here, with its text shown and the cursor back on the path. Any other
    // exception passes on to the caller.
    ShowMsgAndFocus(eSoubor1, error.Text);
    return {};
  }
}

void TFZkGener::ImportResults() {
  // The import writes results outside the main window, so a row that is still being edited there
  // has to be finished first.
  if (FStudent->Editing()) throw Error("Nejprve dokončete opravu v hlavním okně.");
  // The list saved at the end then holds only what this import reports.
  errors_.clear();
  const std::optional<InputFile> file = TakeInputFile(InputKind::Results);
  if (!file) return;
  {
    // Input is locked for the import alone. The guard unlocks it before the errors are saved, and
    // also when an exception leaves the block.
    SetInputLocked(true);
    const auto idle = qScopeGuard([this] {
      SetInputLocked(false);
      Lstav.SetText({});
    });
    Attempt([&] { ImportResultsOfFile(*file, Lstav, errors_); });
  }
  CurrentFilters[tbZKOUS].Zmeneno = true;
  SaveListToTextFile(errors_, { .Kind = 1, .Cut250 = true });
}

// ---- the walk

// A file that names one academic year decides it.
bool TFZkGener::ChooseYear() {
  // The index of the item is the distance from the current year: with pmAktSkr 2024 the second
  // item gives 2025. CheckEntries has just replaced options_, so the year must be set after that.
  options_.Year = GetFacultyParams().pmAktSkr + RGSkr.ItemIndex();
  if (Mode() != SubjectsOfFile) {
    // The other modes work on the whole list of the main window, so a filter left by an earlier
    // file is taken off.
    studiesOfFile_.End();
    return true;
  }
  const std::optional<InputFile> file = TakeInputFile(InputKind::Subjects);
  if (!file) return false;
  // Only a file with other lines than the last one begins a new list. The same file chosen again
  // goes on with the old one, and so does the first file, as there is nothing before it.
  if (const QStringList last = std::exchange(lastFile_, file->Lines); !last.isEmpty() && last != lastFile_)
    BeginNewList();
  // Checked after the filter has begun: the main window may have studies and the file none of
  // them.
  if (List().Empty()) throw Error("Není komu generovat zkoušky");
  const std::optional<int> year = file->OnlyYear();
  // A file with 2023 alone decides for 2023 even if 2024 is chosen in the window. With several
  // years the chosen one stays, and the question warns that subjects of the others will not be
  // enrolled.
  options_.Year = year.value_or(options_.Year);
  const QString others = year ? "" : " V souboru jsou i jiné roky, jejich předměty se nezapíší.";
  return AskYesNo(QString("Zkoušky se vygenerují do roku %1.%2 Souhlasíte").arg(options_.Year).arg(others), true);
}

bool TFZkGener::CheckEntries() {
  const TParamsF& faculty = GetFacultyParams();
  // With both parameters off there is no kind to look for. The choice of CompulsoryKind below
  // therefore needs no fourth case.
  if (Mode() == CompulsoryOfKind && !faculty.pmHromZapisExamB && !faculty.pmHromZapisExamJ) {
    ShowMsg("Není povolený parametr pro generování předmětů s examinací B nebo J.");
    return false;
  }
  // WebSubjects takes its letter by position: item 0 is X, 1 is P and 2 is V, so "XPV" must follow
  // the order of the items in cbTypPov. CompulsoryKind is B or J when only that one is permitted
  // and X when both are. PlanSemester is 1 for winter only, 2 for summer only and 0 for both.
  options_ = { .Mode = Mode(),
               .OnlyClosedFaculties = cbFakUkoncenyZapis.Checked(),
               .WebSubjects = QLatin1Char("XPV"[cbTypPov.ItemIndex()]),
               .CompulsoryKind = !faculty.pmHromZapisExamJ  ? 'B'
                                 : faculty.pmHromZapisExamB ? 'X'
                                                            : 'J',
               .PlanSemester = !cbPlanLS.Checked()  ? 1
                               : cbPlanZS.Checked() ? 0
                                                    : 2 };
  // The question appears only in the two modes named here; in the others the left side is false
  // and nobody is asked.
  options_.AlsoMovedIntoLastYear =
      (Mode() == UnfulfilledWithResults || Mode() == UnfulfilledOfGroups) &&
      AskYesNo("Chcete kopírovat i nesplněné dříve zapsané, které jsou posunuté do loňska", true);
  // Comes last, because it completes options_ with the year and its answer decides whether the
  // walk may start.
  return ChooseYear();
}

void TFZkGener::Begin(ListWalk& walk) {
  walk.Key = "SIDENT";
  walk.InTransaction = false;  // a study may need the user's answers
  walk.Name = [](Dataset& study) { return study["SIDENT"].Text() + " " + study["CJMENO"].Text(); };
  const StudyOutcome outcome = run_.emplace(options_, errors_).Begin();
  ShowOutcome(outcome);
  if (Mode() == SubjectsOfFile) {
    // ChooseYear has left the lines of the file in lastFile_, so the file need not be opened
    // again. Studies that the walk can't reach are reported once here, before the first step.
    const QStringList others = InputFile{ .Kind = InputKind::Subjects, .Lines = lastFile_ }.StudiesNotListed();
    if (!others.isEmpty()) errors_ << "studia ze souboru, která nejsou v seznamu: " + others.join(' ');
  }
  if (outcome.Interrupt) Interrupt();
}

void TFZkGener::Step(Dataset& study) {
  const StudyOutcome outcome = run_->Take(study);
  ShowOutcome(outcome);
  // A later study without the wish must not cancel that of an earlier one.
  wantsTimetable_ = wantsTimetable_ || outcome.WantsTimetable;
  // A faulty block is put right first. Its first student needs the subjects, too, so the next run begins with him, and
  // passes him over only when the fault is still there.
  const QString stoppedAt = outcome.Interrupt ? study["SIDENT"].Text() : QString();
  // If study 100 has a faulty block, stoppedAt_ changes from empty to 100 and the walk is aborted
  // at him. If the fault is still there in the next run, both values are 100, nothing is thrown
  // and the code below only interrupts. A study without an interruption empties the field, so a
  // later fault aborts again.
  if (std::exchange(stoppedAt_, stoppedAt) != stoppedAt && outcome.Interrupt) throw Abort();
  // Three reasons interrupt the walk: the study's own outcome, the wish to stop after each
  // student, and the wish to stop when nothing could be generated. None of them applies when
  // blocks are only checked, so that one pass can go through the whole list.
  if (Mode() != BlocksOnlyChecked && (outcome.Interrupt || ChBStud.Checked() || (ChBstav.Checked() && outcome.Blocked)))
    Interrupt();
}

void TFZkGener::End(const WalkEnd& end) {
  CurrentFilters[tbZKOUS].Zmeneno = true;
  errors_ << end.Faults;
  ShowWalkFaults(end);
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MHromGenerZk.OnClick = [&f](TComponent*) {
    TFZkGener& window = TFZkGener::The();
    if (f.CurrentKey().isEmpty()) {
      ShowMsg("Není komu generovat zkoušky");
    } else if (window.Visible()) {
      // A window already in view is only brought forward, as StartGeneration would reset its
      // options and its memory of the last file.
      window.BringToFront();
    } else {
      window.StartGeneration();
    }
  };
});

// The picture uses the same single window as the menu, not one of its own.
static const Picture picture("FZkGener", [](const QString&) {
  TFZkGener::The().StartGeneration();
  return &TFZkGener::The();
});
