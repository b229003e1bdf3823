/*
 * Shows a student's timetable entries of one semester in a modal grid, and fills the timetable for
 * a list of studies. The batch walks the list, picks the studies that are to be enrolled and have
 * no entries yet, and calls the enrolment procedure for them. Grid and batch bind the same three
 * values to ROZVST, so they agree on what an entry is.
 */
#include "domain/calendar/timetable_windows.h"

#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "domain/calendar/timetable_entries.h"
#include "domain/rules/study_codes.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

namespace {

// Year and semester are bound as text, just as EnrolTimetableSlips takes them.
QVariantMap KeyOf(int study, int year, int semester) {
  return { { "STUDY", study }, { "SKR", QString::number(year) }, { "SEM", QString::number(semester) } };
}

struct TFRozvrh : RowsWindow {
  TFRozvrh(int study, int year, int semester)
      : RowsWindow("FRozvrh", QString("Rozvrh studenta - %1, %2. semestr").arg(year).arg(semester), "GRozvrh") {
    Body({ Fill(Grid), Buttons({}, { BZmiz("&Zmiz") }) }, 620, 380);
    Grid.AddColumn("RSZPOVINN", "Kód předmětu", 100);
    Grid.AddColumn("PNAZEV", "Název předmětu", 340);
    Grid.AddColumn("RSUDALOST", "Kód RL", 110);
    OpenRows(R"(
      select RSZPOVINN, PNAZEV, RSUDALOST
        from ROZVST left join POVINN on POVINN = RSZPOVINN and RSSKR between VPLATIOD and VPLATIDO
       where RSSTUDENT = :STUDY and RSSKR = :SKR and RSSEM = :SEM
       order by RSZPOVINN, RSUDALOST)",
             KeyOf(study, year, semester));
  }
};

}  // namespace

void ShowStudentTimetable(int study, int year, int semester) { TFRozvrh(study, year, semester).ShowModal(); }

void ShowTimetableEnrolment(Dataset& studies, int year, int semester) {
  const auto needsTimetable = [&](Dataset& study) {
    const QString entries = "select count(*) from ROZVST where RSSTUDENT = :STUDY and RSSKR = :SKR and RSSEM = :SEM";
    // A study without a state, or with a year behind the requested one, is judged by SNSTAV. For
    // year 2024, SSKR 2023 leads to SNSTAV, while SSKR 2024 leads to SSTAV.
    const bool nextYear = study["SSTAV"].IsNull() || study["SSKR"].Text().toInt() < year;
    const QString state = study[nextYear ? "SNSTAV" : "SSTAV"].Text();
    return (IsStudying(state) || (nextYear && state == "N")) &&  // "N" will be enrolled conditionally
           Value(entries, KeyOf(study["SIDENT"].AsInt(), year, semester)).toInt() == 0;
  };
  int entered = 0;
  const auto enter = [&](Dataset& study) {
    const int slips = EnrolTimetableSlips(study["SIDENT"].AsInt(), QString::number(year), QString::number(semester));
    // Throwing here keeps a failed study out of the count below.
    if (slips < 0) throw Error("rozvrh nebyl naplněn");
    // Counts students, not slips: 5 slips add 1, and 0 slips add nothing.
    entered += slips > 0;
  };
  TFPokrok::The().StartAtOnce("Zápis do rozvrhu");
  const WalkEnd end =
      WalkInProgressWindow(studies, { .Key = "SIDENT", .InTransaction = false, .Before = needsTimetable }, enter);
  ShowWalkFaults(end);
  ShowMsg(QString("Do rozvrhu zapsáno studentů: %1\r\nBez předmětu k zápisu: %2").arg(entered).arg(end.Done - entered));
}

// The key of the picture is that of a study.
static const Picture picture("FRozvrh", [](const QString& key) {
  return new TFRozvrh(key.isEmpty() ? 1 : key.toInt(), GetFacultyParams().pmAktSkr, 1);
});
