/*
 * Leads the main window through the edit of a study and offers the commands that delete it or
 * correct its enrolment. MStEditClick reads the study afresh, checks it, switches the window and
 * opens the row; BStudEndEdit then goes to CancelEdit or SaveEdit, and both finish in EndEdit,
 * which restores browsing. The steps share the form FStudent, the notes on the running edit in
 * StudyEdit and the flag NewStudyMode, so the order in which these are read and cleared matters.
 * CarryOverUnfinishedExams stands apart and moves examinations to another year.
 */
#include "programs/student/record/study_edit.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/agenda/list_way.h"
#include "domain/agenda/listed_person.h"
#include "domain/checks/exam_year_shift.h"
#include "domain/filters/filter_slots.h"
#include "domain/persons/intern_import.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/person_window_state.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_state.h"
#include "platform/house.h"
#include "platform/ui/screen.h"
#include "platform/ui/tab_stops.h"
#include "programs/student/dialogs/enrolment_date_change.h"
#include "programs/student/record/study_deletion.h"
#include "programs/student/record/study_editability.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_save.h"
#include "programs/student/record/study_save_checks.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_header.h"
#include "programs/student/window/study_header_indicators.h"
#include "programs/student/window/study_tabs.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/role_reach.h"

// A list that was not opened counts as empty; asking for Active first keeps Empty from being
// called on it.
static bool ListIsEmpty(TFStudent& f) { return !f.QStudVyber.Active() || f.QStudVyber.Empty(); }

// ---- the window's edit mode

// The commands that work during an edit: those on the study's own tabs, and a few that touch no record.
static std::vector<TComponent*> CommandsOfAnEdit(TFStudent& f) {
  std::vector<TComponent*> commands{ &f.MZamek,   &f.MAbout,       &f.mniZvtit1, &f.mniZmenit1,
                                     &f.MNotysek, &f.SpeedButton1, &f.MOkna,     &f.TOkna };
  // A control belongs to the edit if one of these boxes lies anywhere above it.
  const QSet<const TComponent*> boxes{ &f.TSSkola, &f.TSStav, &f.TSStudium, &f.TSInfo, &f.PanelOkCanc };
  for (TComponent* component : f.Components) {
    // Climbs from parent to parent: a button on a panel in TSStav is found at the second step.
    // Whatever reaches the top without meeting a box is left out.
    const TComponent* around = component->Parent;
    while (around && !boxes.contains(around)) around = around->Parent;
    if (around) commands.push_back(component);
  }
  return commands;
}

// The list cannot move during an edit, or the window would show parts of two studies.
static void HoldWindow(TFStudent& f, bool editing) {
  static auto& commandsOff = *new std::optional<CommandsOff>;  // never destroyed: the screen ends before statics do
  f.PanelOkCanc.SetVisible(editing);
  f.QStudVyber.Pinned = editing;
  // The old hold is dropped before the rights are applied, and the new one is taken after them. So
  // a second call during an edit replaces the hold instead of adding another.
  commandsOff.reset();
  ApplyTagRights(f, editing ? 2 : 1);
  if (editing) commandsOff.emplace(f, CommandsOfAnEdit(f));
}

// Switches the controls between browsing and editing, but neither opens nor closes the row.
// BeginTyping marks the required fields; here the marks are only removed.
void SetStudyEditMode(bool editing, bool newStudy) {
  TFStudent& f = *FStudent;
  SetVisible({ f.LSStavText, f.LSNStavText, f.PanelDole }, !editing);
  // Only the start sets the fields here. At the end EndEdit does it, after the study has been read
  // again.
  if (editing) SetStudyEditability(true, newStudy);
  if (!editing) MarkRequired(f, {});
  HoldWindow(f, editing);
  ShowChangeDateEdits(editing, newStudy);
  UpdateStudentTabs(editing);
  SetFormEditMode(f, editing);
  for (TPanel* panel : { &f.panelchbSTevorJazykEng, &f.PanelChbMUS, &f.panelSDiplRodnePrij })
    panel->SetEnabled(editing);
}

static void FocusField(TFStudent& f) {
  // A new study starts at the first fields of TSSkola. Otherwise a field that the user has pointed
  // to comes first, and only without one does the loop below choose.
  const bool atStart = f.SNotes.ActivePage() == &f.TSSkola && (NewStudyMode || !GoToPointedField(f.TSSkola));
  if (!atStart) return BeginTypingOn(f.SNotes);
  for (TDBEdit* edit : { &f.EditSROKP, &f.EditSDSTUPR, &f.EditSFINANCE }) {
    // Takes the first field that can be typed into; if none can, the focus stays where it is.
    if (!edit->CanFocus() || edit->ReadOnly()) continue;
    edit->SetFocus();
    return;
  }
}

static void OpenTabToEdit(TFStudent& f) {
  ReturnToPage();
  const int page = f.SNotes.PageIndex();
  // A requested stay, interruption or leaving is entered on TSStav, whichever page is open.
  if (StudyEdit.InternshipEditRequested || StudyEdit.RequestEditInterruption || StudyEdit.RequestEditLeaving) {
    f.NastavActivePage(f.TSStav);
  } else if ((page < 1 || page > 4) && page != 12) {
    // Pages 1 to 4 and 12 can be edited in place. From others, for instance 0 or 7, the edit moves
    // to TSSkola.
    f.NastavActivePage(f.TSSkola);
  }
}

// The window is back in browse mode before it reads the study again, and whatever fails then.
static void EndEdit(TFStudent& f, const std::function<void()>& readAgain) {
  // Common end of saving, cancelling and a failed start. The caller passes in how the study is to
  // be read again, because that differs between them.
  f.PanelCVysl1.SetEnabled(false);
  HoldWindow(f, false);
  f.QStud1.Close();
  Attempt(readAgain);
  // Cleared only after the reading, since the functions passed in still look at
  // StudyEdit.ListOutdated.
  StudyEdit = {};
  PersonState.NewStudyPersonPending = PersonState.EditDeferred = false;

  SetVisible({ f.PanelTools, f.PanelID, f.EBarva, f.pPrilohyDole }, true);
  f.EditSSkr.SetReadOnly(false);
  f.EditSSkr.SetBold(true);
  f.PanelCVysl1.SetEnabled(false);
  SetStudyEditMode(false, false);

  // If reading again has failed, the row is closed. The type is then empty, and the controls below
  // are set without touching the row.
  const QString kind = f.QStud1.Active() ? f.QStud1["SDRUH"].Text() : QString();
  const bool degree = IsDegreeStudy(kind);
  f.TMusSkol.SetEnabled(f.chbMus.Checked() && f.MayWrite("SSTAV"));
  f.TSmlouva.SetEnabled(!ListIsEmpty(f) && degree);
  SetStudyEditability(false, false);
  ShowSimsLabels();
  f.PanelSocka.SetVisible(degree);
  f.chbPrukZdarma.SetVisible(!degree);
  f.LSPrukZdarma.SetVisible(!degree);
  NewStudyMode = false;
  FreeFieldValues(SavedRowValues);
}

void BeginTyping() {
  MarkRequired(*FStudent, RequiredInStudy());
  // Later compared with the row to see whether anything was typed. Whatever is filled in by
  // program must therefore be set before this call, or cancelling would ask about changes the user
  // never made.
  StudyEdit.Untouched = SaveFieldValues(FStudent->QStud1).Values;
  FocusField(*FStudent);
}

void MStEditClick(TComponent*) {
  TFStudent& f = *FStudent;
  if (f.Editing()) return;
  // Runs on every way out. If no edit has come about, it drops the requests, which would otherwise
  // steer the next edit.
  const auto refused = qScopeGuard([&f] {
    if (!f.Editing()) StudyEdit = {};  // what a window has asked for is not for the next edit
  });
  if (ListIsEmpty(f)) {
    ShowMsg("Není co opravovat");
    return;
  }
  {
    const Dataset::Hold hold(f.QStud1);
    f.QStud1.Refresh();  // what others have saved meanwhile is not to be taken for a change of this edit
  }
  // The row was in the list but is no longer in the database, so the list is read again.
  if (f.QStud1.Empty()) {
    ShowMsg("Studium mezitím smazal jiný uživatel.");
    return RefreshStudentList();
  }
  // Asked after the refresh, so that the decision rests on the present data of the study.
  if (const QString why = WhyOutOfReach(f.QStud1["SIDENT"].Value()); !why.isEmpty()) {
    ShowMsg(why);
    return RefreshStudentList();
  }
  ShowStudyHeader();  // the save takes some columns from controls that are not bound to them
  OpenTabToEdit(f);
  SetStudyEditMode(true, false);
  SetVisible({ f.bStudDefault, f.chbStudDefault }, false);
  f.PanelCVysl1.SetEnabled(!GetFacultyParams().pmAbsVyzPocitat);
  // The window is already in edit mode here. If the row cannot be opened, the mode is taken back
  // before the error goes on to the caller.
  try {
    f.QStud1.Edit();
  } catch (...) {
    f.QStud1.Cancel();
    EndEdit(f, [] { RefreshStudentList(); });
    throw;
  }
  // Padding to one character gives an empty state a blank, so that taking the first character is
  // valid. The save can compare these values with the new ones.
  StudyEdit.OldSStav = f.QStud1["SSTAV"].Text().leftJustified(1)[0];
  StudyEdit.OldSNStav = f.QStud1["SNSTAV"].Text().leftJustified(1)[0];
  StudyEdit.EditStartSCVyslSZ = f.QStud1["SCVYSLSZ"].Text();
  // The leaving is filled in before BeginTyping takes its picture, so it does not count as typed.
  if (StudyEdit.RequestEditLeaving)
    SetPresentState(f.QStud1, { .State = "Z", .Since = f.QSP["OBDRZENO"].AsDay(), .Reason = "3" });
  BeginTyping();
}

static void CancelEdit(TFStudent& f) {
  const bool wasNew = NewStudyMode;
  // Asks only if something was typed. Without a yes the edit simply goes on.
  if (HasTypedChanges(f.QStud1, StudyEdit.Untouched) &&
      !AskYesNo("Změny studia nebyly uloženy. Opravdu je chcete zahodit", true))
    return;
  f.QStud1.Cancel();
  if (StudyEdit.InternshipEditRequested)
    ShowMsg("Nově vložený záznam o stáži v průběhu studia můžete případně zneplatnit či jinak opravit.");
  // A new study or an outdated list needs the whole list read; otherwise the details of the one
  // study are enough.
  EndEdit(f, [&] {
    wasNew || StudyEdit.ListOutdated ? RefreshStudentList() : SynchronizeDetailDataset(f.QStud1, "SIDENT");
    if (wasNew) CloseShownPerson();
  });
}

static void SaveEdit(TFStudent& f) {
  // The field being typed in has to give up its value first; if it refuses, nothing is saved and
  // the edit goes on.
  if (!LeaveFieldFor(f.BStudPostRefresh)) return;
  // Kept in a variable because EndEdit clears NewStudyMode, and the last line still needs it.
  const bool wasNew = NewStudyMode;
  // Read before the save and before EndEdit closes the row.
  const QString person = f.QStud1["SOIDENT"].Text();
  const StudySaved saved = SaveEditedStudy();
  // A negative number means that the study was not saved, so the window stays in edit mode.
  if (saved.Study < 0) return;
  EndEdit(f, [&] {
    wasNew || StudyEdit.ListOutdated ? RefreshStudentList({ .Sident = saved.Study, .WarnIfOutside = wasNew })
                                     : RefreshListedPerson(person);
    if (wasNew || saved.PersonChanged) CloseShownPerson();
  });
  // Comes last, when the window is browsing again, and only for a new study made during the import
  // of an intern.
  if (wasNew && CurrentIntern) ReturnToInternImport(saved.Study);
}

void BStudEndEdit(TComponent* sender) {
  TFStudent& f = *FStudent;
  if (!f.Editing()) return;
  // Both buttons arrive here. If the window is editing but the row is not, there is nothing to
  // save, so it ends as a cancel.
  sender == &f.BStudCancel || !f.QStud1.Editing() ? CancelEdit(f) : SaveEdit(f);
}

// ---- small things that the edit and others set

void SetPreferEnglish(bool english) {
  // The column and the check box are set together so that they show the same.
  FStudent->QStud1["STEVORJAZYKENG"].Set(english ? "T" : "");
  FStudent->chbSTevorJazykEng.SetChecked(english);
}

// In plans whose students must pass the subjects of the part before: are there credits of the second semester?
static bool SecondSemesterHasCredits(const CarriedOverExams& exams) {
  // Looks at the year before the given one: for year 3 it counts credits of year 2 in semester 2.
  // Plans without FPOVNASLUSEK = T give 0.
  const char sql[] = R"(
    select count(*)
      from STUDIUM s
      join PLANY p on p.KOD = s.SPLAN and p.FPOVNASLUSEK = 'T'
      join MV_PLAN2PLANY m on m.PLANY_KOD = p.KOD
      join MV_KREDITY k on k.MV_PLAN_ID = m.MV_PLAN_ID and k.ROCNIK + 1 = :YEAR and k.SEMESTR = '2'
     where s.SIDENT = :STUDY)";
  const QVariantMap values{ { "STUDY", exams.Study }, { "YEAR", exams.YearOfStudy.toInt() } };
  return Value(sql, values, "Nepodařilo se posunout zkoušky").toInt() > 0;
}

void CarryOverUnfinishedExams(const CarriedOverExams& exams) {
  // The plan is queried only if there is one and the student is not coming back from an
  // interruption.
  const bool secondSemester = !exams.AfterInterruption && exams.HasPlan && SecondSemesterHasCredits(exams);
  // After an interruption the year rule is skipped and examinations moved before are taken again;
  // otherwise only those not yet moved are.
  const Where unfinished = BuildExamShiftQuery({ .Faculty = StudyFacultyParams,
                                                 .Columns = "ZIDENT, ZMARX, ZNSEM",
                                                 .Year = exams.AcademicYear.toInt(),
                                                 .Study = exams.Study,
                                                 .Kind = exams.Kind,
                                                 .SkipYearRule = exams.AfterInterruption,
                                                 .OnlyUnmoved = !exams.AfterInterruption,
                                                 .UsePlanBlock = exams.HasPlan,
                                                 .ForcePlanBlock = secondSemester,
                                                 .SecondSemesterOnly = secondSemester });
  // The statement below wraps the built query, so it needs that query's values as well as its own
  // two.
  QVariantMap values = unfinished.Values;
  values.insert({ { "TO_YEAR", exams.AcademicYear }, { "TO_YEAR_OF_STUDY", exams.YearOfStudy } });
  Change("update ZKOUS set ZSKR2 = :TO_YEAR, ZROC2 = :TO_YEAR_OF_STUDY where (ZIDENT, ZMARX, ZNSEM) in (" +
             unfinished.Text + ")",
         values, "Nepodařilo se posunout zkoušky");
}

// ---- deleting a study, correcting its enrolment

void MStZrusClick(TComponent*) {
  TFStudent& f = *FStudent;
  const auto refuse = [](const QString& text) { ShowMsg(text); };
  if (ListIsEmpty(f)) return refuse("Není co mazat");
  // A list with rows may still have no current study. It is read once more, and only then is the
  // command given up.
  if (f.CurrentKey().isEmpty()) {
    f.NastavActivePage(f.TSVyber);
    f.MObnovaClick();
    if (f.CurrentKey().isEmpty()) return refuse("Prázdný SIDENT, akce přerušena.");
  }
  const StudyDeletion result = DeleteStudyWithDependants(f.CurrentKey().toInt(), false);
  // After a refusal the window stays as it is. A failure is treated like a deletion, because the
  // study may have changed or gone meanwhile.
  if (result != StudyDeletion::Failed && result != StudyDeletion::Deleted) return;
  f.QStud1.Close();
  RefreshStudentList({ .Sident = -2 });
}

void MStEditDruhClick(TComponent*) {
  TFStudent& f = *FStudent;
  const auto refuse = [](const QString& text) { ShowMsg(text); };
  if (ListIsEmpty(f)) return refuse("Není co opravovat");
  const bool wholeUniversity = WorksForWholeUniversity();
  // An ended study can be corrected only by someone who works for the whole university.
  if (IsEnded(f.QStud1["SSTAV"].Text()) && !wholeUniversity)
    return refuse("Opravu nelze provést. Student má ukončené studium.");
  // Whether the field is shown stands for the right to change it.
  if (!f.EditSDSTUPR.Visible()) return refuse("Nemáte právo opravovat");
  if (!ChangeEnrolmentDate(f.QStud1, f.LidCJmeno.Caption())) return;
  // Marks the history as changed before the list is read again. If the dialog was cancelled,
  // neither happens.
  CurrentFilters[tbHIST].Zmeneno = true;
  RefreshStudentList();
}

// Ties the handlers to the form's controls when the form is passed in. The edit command is reached
// from two controls, and so is the end of an edit, where the handler tells them apart by the
// sender.
static const StudentCommands commands([](TFStudent& f) {
  f.MStEdit.OnClick = f.TStEdit.OnClick = MStEditClick;
  f.BStudPostRefresh.OnClick = f.BStudCancel.OnClick = BStudEndEdit;
  f.BStudCancel.SetCancel(true);
  f.MStZrus.OnClick = MStZrusClick;
  f.MStEditDruh.OnClick = MStEditDruhClick;
});
