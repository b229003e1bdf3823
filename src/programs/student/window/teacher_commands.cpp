// Connects the list of teachers and the records of a study's supervisors to the main window.
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/staff/teacher_editor.h"
#include "domain/staff/teachers_grid.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Takes the code as it stands in the edit field, trimmed. A code that ZAM does not know, or knows
// without a faculty, opens under the user's own faculty.
static void ShowSupervisor(const TEdit& codeEdit) {
  const QString code = codeEdit.Text().trimmed();
  if (code.isEmpty()) {
    ShowMsg("Učitel/Školitel není vyplněn");
    return;
  }
  const QString faculty = Value("select FAKULTA from ZAM where KOD = :CODE", { { "CODE", code } }).toString();
  EditTeacher({ code, faculty.isEmpty() ? CurrentFaculty : faculty, CurrentRights.akStudUcit,
                IsFeatureOn(Feature::TeachersArePersons) });
}

static void ShowTeachers(TFStudent& f) {
  // With akRef2 the second faculty comes first and SFAK stands in where it is null. The column
  // goes into the text because a bound value cannot name a column; the key of the study is bound.
  const QString faculty =
      Value(QString("select %1 from STUD where SIDENT = :ID").arg(CurrentRights.akRef2 ? "nvl(SFAK2, SFAK)" : "SFAK"),
            { { "ID", f.CurrentKey() } })
          .toString();
  // The first argument needs both the right and the faculty view; a study without a faculty falls
  // back to the user's.
  ShowTeachersGrid(CurrentRights.akStudUcit && IsFacultyView, faculty.isEmpty() ? CurrentFaculty : faculty);
}

static const StudentCommands commands([](TFStudent& f) {
  f.MUcit.OnClick = [&f](TComponent*) { ShowTeachers(f); };
  f.TSkolitel1.OnClick = [&f](TComponent*) { ShowSupervisor(f.EditSucit); };
  f.TSkolitel2.OnClick = [&f](TComponent*) { ShowSupervisor(f.EditSucit2); };
});
