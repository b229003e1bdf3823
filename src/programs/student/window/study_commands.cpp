/*
 * Holds the steps that commands on the current study share. A command first calls RequireStudy,
 * which throws Abort without a listed row and otherwise moves QStud1 to it, then changes the
 * record through ChangeCurrentStudy, and on success calls RefreshStudyAndList. All of it works on
 * the one window in FStudent, and a record that is being edited is neither moved nor closed by the
 * first and last step.
 */
#include "programs/student/window/study_commands.h"

#include "common/sql/transactions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/beside_list.h"
#include "programs/student/record/study_post.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/agenda_tables.h"
#include "shell/message_window.h"
#include "shell/role_reach.h"

void RefuseCommand(const QString& why) {
  ShowMsg(why);
  throw Abort();
}

void RequireSavedStudy(TFStudent& f) {
  if (f.QStud1.State() == DatasetState::Insert) RefuseCommand("Studium je třeba nejprve uložit.");
}

int RequireStudy(const QString& otherwise) {
  const QString key = FStudent->CurrentKey();
  if (key.isEmpty()) RefuseCommand(otherwise);
  NameWhoStandsIn();
  if (!FStudent->Editing()) SynchronizeDetailDataset(FStudent->QStud1, "SIDENT");
  return key.toInt();
}

QString ListedStudiesSql() {
  return QString("select SIDENT from %1 where %2").arg(TableNames[CurrentAgendaTable], ShownListCondition());
}

QString KeyAndName(Dataset& study) {
  return study["SIDENT"].Text() + " - " + study["SPRIJMENI"].Text() + " " + study["SJMENO"].Text();
}

bool ChangeCurrentStudy(const QString& failure, const std::function<void(Dataset& study)>& change) {
  Dataset& study = FStudent->QStud1;
  QStringList notes;
  try {
    ReloadCurrentStudy();
    if (const QString why = WhyOutOfReach(study["SIDENT"].Value()); !why.isEmpty()) throw Error(why);
    study.Edit();
    DbTransaction together;
    change(study);
    if (PostStudyRecord(study, true, &notes) < 0) throw Error(notes.join("\r\n"));
    together.Commit();
  } catch (const Error& error) {
    // The transaction object is already destroyed when this handler runs, so the database is left
    // without the change before the record is. The edit may not have begun, for example when the
    // study is out of reach, hence the test. Reading the study again is only attempted, as the
    // cause may still last.
    if (study.Editing()) study.Cancel();
    ShowMsg(failure + ": " + error.Text);
    Attempt(ReloadCurrentStudy);
    return false;
  }
  if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
  return true;
}

void RefreshStudyAndList() {
  if (!FStudent->Editing()) FStudent->QStud1.Close();
  RefreshStudentList();
}
