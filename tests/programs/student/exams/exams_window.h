// The running student window on the tab "Zkoušky" of study 2, whose examinations the test brings (plan_rows.h).
#pragma once
#include "domain/checks/plan_rows.h"
#include "domain/reports/window_scripts.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/running_window.h"

// An enrolment without an attempt: the row of Failed with the cells of year 2026 put over it. The
// caller's changes go in last and so win over these defaults.
inline QString Enrolled(const QString& codes, Cells changes = {}) {
  Cells cells{ { "ZSKR", "2026" }, { "ZROC", "2" }, { "ZROC2", "2" }, { "ZPOKUS", "0" }, { "ZVT", "0" } };
  cells.insert(changes);
  return Failed(codes, cells);
}

// Uses 2026/1, the timetable period that ExamsWindow puts into ExamCheckSettings.
inline QString InTimetable(int study, const QString& subject) {
  return RowOf(
      "ROZVST",
      { { "RSSTUDENT", QString::number(study) }, { "RSZPOVINN", subject }, { "RSSKR", "2026" }, { "RSSEM", "1" } });
}

struct ExamsWindow {
  PlanHouse House;
  RunningWindow Main;
  WindowScripts Windows;

  explicit ExamsWindow(const QString& rows, const QStringList& answers = { "Ano" })
      : House("delete from ZKOUS; delete from PZAPIS; delete from ROZVST; delete from ZKTRMST;" + rows), Main(answers) {
    REQUIRE(Main->LocateRecord("2"));
    Main->NastavActivePage(Main->TSZkousky);
    // Replaces the global settings as a whole, so nothing from an earlier test remains.
    ExamCheckSettings = { .Vim = true, .ROK = 2026, .Rocnik = 2, .UDuvod = "Z", .RozvrhROK = 2026, .RozvrhSEM = 1 };
  }
  TFStudent* operator->() { return FStudent; }

  // Sorted by subject, year and semester, so the expected text does not depend on the order of
  // insertion.
  std::string Stored(const QString& columns, int study = 2) {
    const QString sql = "select %1 from ZKOUS where ZIDENT = %2 order by ZPOVINN, ZSKR, ZSEM";
    return House.Rows(sql.arg(columns).arg(study)).join(' ').toStdString();
  }
  // Subjects are separated by single spaces. Each must be located first, because its key is put
  // together from the current row; an unknown one ends the test.
  void Mark(const QString& subjects) {
    FStudent->MZkOdVyber.Click();
    for (const QString& subject : subjects.split(' ')) {
      REQUIRE(FStudent->QZkous.Locate({ "ZPOVINN" }, { subject }));
      FStudent->LBzkousky.Add(FStudent->klic() + FStudent->PopisPredmetu());
    }
  }
  // What the user is told meanwhile.
  std::string Click(auto& command) {
    // Messages are taken after the click and stand before the errors in the result.
    const std::string errors = ErrorsShown([&] { command.Click(); });
    return Main.Said.Take() + QString::fromStdString(errors).trimmed().toStdString();
  }
};
