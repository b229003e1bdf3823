/*
 * Commands that fill, clear and show timetables for the year and semester held in
 * ExamCheckSettings. One student is handled here directly; for the whole list the code only asks
 * and then hands over to another window. Semester 1 is the winter one, and any other value is
 * treated as 2.
 */
#include "programs/student/exams/timetable_commands.h"

#include "common/sql/statements.h"
#include "domain/calendar/timetable_entries.h"
#include "domain/calendar/timetable_windows.h"
#include "domain/checks/check_settings.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"

static QString SemesterWord(int semester) { return semester == 1 ? "zimní" : "letní"; }

// Deleting and filling are separate questions, so an old timetable can be deleted without a new
// one, or kept and added to. The results are gathered in outcome and told once at the end; if both
// are refused, nothing is said.
static void TZkRozvStClick(TComponent*) {
  const int study = FStudent->CurrentKey().toInt();
  if (!study) return;
  const QString year = QString::number(ExamCheckSettings.RozvrhROK);
  const QString word = SemesterWord(ExamCheckSettings.RozvrhSEM);
  const QString semester = ExamCheckSettings.RozvrhSEM == 1 ? "1" : "2";
  // Shared by the count and the delete, so the rows asked about and the rows deleted meet the same
  // conditions.
  const QString entries = " from ROZVST where RSSTUDENT = :STUDY and RSSKR = :SKR and RSSEM = :SEM";
  const QVariantMap key{ { "STUDY", study }, { "SKR", year }, { "SEM", semester } };
  QString outcome;
  if (Value("select count(*)" + entries, key).toInt() > 0 &&
      AskYesNo("Student už má pro rok " + year + " " + word + " semestr záznamy v rozvrhu, chcete je smazat", true)) {
    Change("delete" + entries, key, "Chyba: původní rozvrh studenta nebyl smazán. ");
    outcome = "Smazán původní rozvrh studenta. ";
  }
  if (AskYesNo("Opravdu chcete naplnit rozvrh studenta pro rok " + year + " semestr " + word, true)) {
    const int entered = EnrolTimetableSlips(study, year, semester);
    outcome += entered < 0   ? "Chyba: rozvrh studenta nebyl naplněn nebo jen částečně."
               : entered > 0 ? "Rozvrh studenta naplněn."
                             : "Rozvrh studenta nebyl naplněn: Nenalezen žádný RL vhodný k zápisu.";
  }
  if (!outcome.isEmpty()) ShowMsg(outcome);
}

void ZapisRozvStHrom(int year, int semester) {
  // arg() fills the lowest marker first, so the word for the semester has to be given before the
  // year.
  const QString question =
      "Zapíšete do rozvrhu všechny vyfiltrované, studující\r\nstudenty, kteří dosud nejsou přihlášeni do rozvrhu pro %1 semestr roku %2. Souhlasíte";
  if (FStudent->CurrentKey().isEmpty()) {
    ShowMsg("Není komu zapisovat");
  } else if (AskYesNo(question.arg(SemesterWord(semester)).arg(year), true)) {
    // Returning here keeps the last message for the cases where nothing was started: a refusal, or
    // an empty list, which gets both messages.
    return ShowTimetableEnrolment(FStudent->QStudVyber, year, semester == 1 ? 1 : 2);
  }
  ShowMsg("Zápis studentů do rozvrhu neproveden");
}

static const StudentCommands commands([](TFStudent& f) {
  f.TZkRozvSt.OnClick = TZkRozvStClick;
  f.MZapisRL.OnClick = [](TComponent*) { ZapisRozvStHrom(ExamCheckSettings.RozvrhROK, ExamCheckSettings.RozvrhSEM); };
  f.bZobrazRozvrh.OnClick = [&f](TComponent*) {
    if (const int study = f.CurrentKey().toInt())
      ShowStudentTimetable(study, ExamCheckSettings.RozvrhROK, ExamCheckSettings.RozvrhSEM == 1 ? 1 : 2);
  };
});
