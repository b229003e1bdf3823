/*
 * Reads the list of studies again and brings the cursor, the tabs and the commands into line with
 * it. A refresh asked for during an edit is only noted in StudyEdit; otherwise the study to land
 * on is taken first, the list is rebuilt or reopened, and the row is sought last.
 * UpdateStudentTabs decides from rows in the list, an edit in progress, rights and installation
 * what can be seen.
 */
#include "programs/student/window/list_refresh.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/list_way.h"
#include "domain/filters/filter_slots.h"
#include "platform/ui/screen.h"
#include "programs/student/doctoral/study_supervisors.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

static bool ListHasRows() { return FStudent->QStudVyber.Active() && !FStudent->QStudVyber.Empty(); }

void RefreshStudentList(const ListRefresh& refresh) {
  if (FStudent->Editing()) {
    StudyEdit.ListOutdated = true;
    return;
  }
  KeepWay();
  Dataset& list = FStudent->QStudVyber;
  // Taken before the list is closed or rebuilt, since the cursor is lost then. With -1 and a
  // closed or empty list, -1 itself is sought.
  const int sident = refresh.Sident == -1 && ListHasRows() ? list["SIDENT"].AsInt() : refresh.Sident;
  const bool rebuilt = CurrentFilters[CurrentAgendaTable].Zmeneno;
  bool found = true;
  {
    const Dataset::Hold hold(list);  // the row is followed once, at the end
    // A changed filter goes before Reopen and counts even when Reopen is false. With neither, the
    // rows stay as they are and only the study is located.
    if (rebuilt) {
      SetOpenQStudVyber();
    } else if (refresh.Reopen) {
      FollowListsOfSupervisors();  // the window may be open since yesterday
      list.Close();
      OpenQuery(FStudent->QStudVyber);
      UpdateStudentTabs();
    }
    found = LocateStudyInList(sident);
  }
  if (refresh.WarnIfOutside && !found) ShowMsg("Nový student nepatří do nastaveného filtru");
}

void RefreshIfListed(const QStringList& columns) {
  if (FStudent->Editing()) return RefreshStudentList();  // which waits for the end of the edit
  // The place is not lost by this: RefreshStudentList takes the study from the list, not from
  // QStud1.
  FStudent->QStud1.Close();
  // One column found in the SQL of the list is enough to read it all again; with empty columns
  // only the detail is brought back.
  if (std::ranges::any_of(columns, [](const QString& column) { return SqlContains(FStudent->QStudVyber, column); })) {
    RefreshStudentList();
  } else {
    SynchronizeDetailDataset(FStudent->QStud1, "SIDENT");
  }
}

QString NameOfListedStudent(Dataset& row) {
  return row["SPRIJMENI"].Text() + " " + row["SJMENO"].Text() + " (ID studia " + row["SIDENT"].Text() + ")";
}

bool LocateStudyInList(int sident) { return LocateInList(FStudent->QStudVyber, "SIDENT", sident); }

void EnableListCommands() {
  TFStudent& f = *FStudent;
  const bool rows = ListHasRows();
  for (TComponent* command : std::initializer_list<TComponent*>{
           &f.MStEdit,         &f.TStEdit,           &f.MStEditOsoba,    &f.MStEditDruh,   &f.MStKreditni,
           &f.MStZrus,         &f.MStPriprava,       &f.TStPriprava,     &f.MHromPriprava, &f.MHromPostup,
           &f.MHromPostupPHD2, &f.MHromPosunU,       &f.MHromKruhRozdel, &f.MHromGenerZk,  &f.TSDZapis,
           &f.TSDZapis2,       &f.TSDNZapis,         &f.TMaxDoKdy,       &f.MStOsoba,      &f.MHromEmail,
           &f.TSIdDipl,        &f.MHromTerminPromoce }) {
    // Only a command with Tag 100 follows the list; another one named above keeps its state.
    if (command->Tag == 100) SetUsable(*command, rows);
  }
}

void UpdateStudentTabs(bool editing) {
  TFStudent& f = *FStudent;
  // The parameter can only add to the window's own state: false during an edit still counts as
  // editing.
  editing = editing || f.Editing();
  if (!editing) EnableListCommands();
  const bool rows = ListHasRows(), browsing = rows && !editing;
  if (!rows && !editing) ShowEmptyList();
  const OrganisationSettings& settings = Settings();
  const bool exams = browsing && CurrentRights.MayRead(tbZKOUS);
  const bool fees = IsRestrictedMode || AtUniversity() || AtInstallation(settings.InstallationB) ||
                    AtInstallation(settings.InstallationC);
  // The tabs of the record also show during an edit over an empty list, while those asking for
  // browsing need a row and no edit. With no rows and no edit, TSVyber alone is left of these.
  const std::pair<TTabSheet*, bool> tabs[] = {
    { &f.TSVyber, !editing },
    { &f.TSSkola, editing || rows },
    { &f.TSStav, editing || rows },
    { &f.TSStudium, editing || rows },
    { &f.TSInfo, editing || rows },
    { &f.TSZkousky, exams },
    { &f.TSPrubeh, browsing && CurrentRights.MayRead(tbHIST) },
    { &f.TSDipl, browsing && CurrentRights.MayRead(tbDIPL) },
    { &f.TSPoplatky, browsing && CurrentRights.MayRead(tbPOPLATKY) && fees },
    { &f.tsSIMS, browsing && !AtInstallation(settings.InstallationD) },
    { &f.TSPrezkumy, browsing && (CurrentRights.akSPrezkumy == 1 || CurrentRights.akSPrezkumy == 2) },
    { &f.tsLhutySZ, exams && settings.StateExamConditionInstallations.Contains(InstallationCode) },
    { &f.tsPriloha, browsing },
    { &f.tsEMaily, browsing },
    { &f.tsPisemnosti, browsing },
  };
  for (const auto& [tab, shown] : tabs) tab->SetTabVisible(shown);
}
