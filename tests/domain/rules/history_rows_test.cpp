/*
 * Checks how former values are written to HIST and when they are worth a row. The tests for
 * inserting call a function, take the number it returns as HID and, where the content matters,
 * read that row back as one text joined by bars. A positive number means a new row, while 0 or
 * -999 means that nothing was kept. Whether a change of state deserves a row is tested apart from
 * the writing, on plain values without a database. The last test leaves HIST and follows a change
 * of field into the theses in DIPL.
 */
#include "domain/rules/history_rows.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "shell/agenda_tables.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("history: rows keep since when a value held, and their class") {
  // The second argument sets the clock of the house, which is why HDT can be compared to the
  // minute below.
  TestHouse house("insert into STUDIUM (SIDENT, SDSTUPR) values (901, date '2024-09-01')", "2026-12-21 10:00:00");
  // No date is given, so HDATUM gets 1 January 1348, which stands for "since ever". The quotes,
  // the # and the line break in Info must come back unchanged.
  const int id = InsertHistoryRow({ .Id = 901, .Type = "Z", .Subtype = "R", .Info = "pozn. \"#JA\"\nZAVINAC" });
  CHECK(id > 0);
  CHECK(house.Rows("select HIDENT, HTAB, HTYP, HPODTYP, HTRIDA, to_char(HDATUM, 'DD.MM.YYYY'), HSKR, HINFO, HKDO,"
                   " to_char(HDT, 'DD.MM.YYYY HH24:MI'), HSIMS from HIST where HID = " +
                   QString::number(id)) ==
        QStringList{ "901|S|Z|R|2|01.01.1348||pozn. \"#JA\"\nZAVINAC|REFERENT|21.12.2026 10:00|0" });
  CHECK(HistoryClassOfType('*') == '1');
  CHECK(HistoryClassOfType('E') == '5');

  Query study;
  study.SetSql("select * from STUDIUM where SIDENT = 901");
  study.Open();
  const SavedFieldValues filled = FieldValues{ { "SDSTAV" }, { "15.10.2025" } },
                         empty = FieldValues{ { "SDSTAV" }, { "" } };
  // A date among the edited values wins, and the column name may be in either case. When that date
  // is empty, table 'S' falls back to the study's SDSTUPR, and table 'O' to 1 January 1348.
  CHECK(GetHistoryValidFrom(study, 'S', "sdstav", filled) == QDate(2025, 10, 15));
  CHECK(GetHistoryValidFrom(study, 'S', "SDSTAV", empty) == QDate(2024, 9, 1));
  CHECK(GetHistoryValidFrom(study, 'O', "SDSTAV", empty) == QDate(1348, 1, 1));
}

TEST_CASE("history: which former state of a study is kept") {
  const StudyStateValues studies{ .State = "S", .Year = "2025", .Since = { 2025, 9, 1 } };
  const auto with = [&](const char* state, const char* year, const QDate& since, const QString& reason = {},
                        const QString& abroad = {}) {
    StudyStateValues values{
      .State = state, .Year = year, .InterruptionReason = reason, .Internship = abroad, .Since = since
    };
    return values;
  };
  const QDate before(2025, 9, 1), after(2026, 2, 1);
  // A former state is kept when the state, year, reason or stay differs and the new one begins
  // later. "not later" fails on the date alone, although S became P. Forced keeps a row even if
  // only the date moved. ParenthoodChanged counts with reason 2 but not with reason 1. Leaving X,
  // or going from A to Z, gives no row.
  const struct {
    const char* What;
    StateChange Change;
    bool Kept;
  } cases[] = {
    { "another state", { with("S", "2025", before), with("P", "2025", after) }, true },
    { "not later", { with("S", "2025", before), with("P", "2025", before) }, false },
    { "only the date", { with("S", "2025", before), with("S", "2025", after) }, false },
    { "another year", { with("S", "2025", before), with("S", "2026", after) }, true },
    { "forced", { .Before = with("S", "2025", before), .Now = with("S", "2025", after), .Forced = true }, true },
    { "admitted only", { with("X", "2025", before), with("S", "2025", after) }, false },
    { "ended twice", { with("A", "2025", before), with("Z", "2025", after) }, false },
    { "another reason", { with("P", "2025", before, "1"), with("P", "2025", after, "3") }, true },
    { "another parenthood",
      { .Before = with("P", "2025", before, "2"), .Now = with("P", "2025", after, "2"), .ParenthoodChanged = true },
      true },
    { "parenthood of others",
      { .Before = with("P", "2025", before, "1"), .Now = with("P", "2025", after, "1"), .ParenthoodChanged = true },
      false },
    { "another stay", { with("V", "2025", before, "", "E"), with("V", "2025", after, "", "F") }, true },
  };
  // The name of the case goes into the message, as a bare true or false would not tell which row
  // of the table failed.
  for (const auto& one : cases) CHECK_MESSAGE(IsStateHistoryNeeded(one.Change) == one.Kept, one.What);
}

TEST_CASE("history: the row of a former state says what the state was about") {
  TestHouse house;
  StateHistory history{ .Study = 901, .Change = { .Now = { .State = "S", .Since = { 2026, 2, 1 } } } };
  // This is a reference into history, so each assignment to it changes what the next insert reads.
  // It replaces the whole structure: fields that are not named go back to their defaults.
  StudyStateValues& was = history.Change.Before;
  was = { .State = "P",
          .Year = "2025",
          .YearOfStudy = "2",
          .InterruptionReason = "3",
          .Since = { 2025, 9, 1 },
          .Until = { 2026, 1, 31 },
          .Note = "nemoc" };
  const auto row = [&](int id) {
    return house
        .Rows("select HPODTYP, to_char(HDATUM, 'DD.MM.YYYY'), HSKR, HROC, HINFO, HPOZN from HIST where HID = " +
              QString::number(id))
        .value(0);
  };
  // HINFO holds the reason of an interruption, and HPOZN joins its end and the note.
  CHECK(row(InsertStateHistory(history)) == "P|01.09.2025|2025|2|3|do: 31.01.2026 nemoc");

  was = {
    .State = "V", .Internship = "E", .InternshipCountry = "276", .InternshipContract = "77", .Since = { 2025, 10, 1 }
  };
  // For a stay abroad HINFO joins kind and country as E*276. The space after 77 stays even without
  // a note.
  CHECK(row(InsertStateHistory(history)) == "V|01.10.2025|||E*276|smlouva: 77 ");
  CHECK(InsertStateHistory(history) == 0);  // not twice
  was.Year = "2026";                        // it went on in the next academic year
  CHECK(InsertStateHistory(history) > 0);
  // Both states are S without a year, so only the date differs and no row is written.
  was = { .State = "S", .Since = { 2025, 9, 1 } };
  history.Change.Now = { .State = "S", .Since = { 2026, 2, 1 } };
  CHECK(InsertStateHistory(history) == 0);
}

TEST_CASE("history: a former birth number is kept of students, and of applicants who have studied") {
  TestHouse house("insert into STUDIUM (SIDENT, SOIDENT) values (901, 911)");
  CHECK(InsertBirthNumberHistory(912, "8502011236") > 0);
  CurrentAgendaTable = tbNUCHA;
  // Among applicants, 912 has no study and is refused, while 911 owns study 901 and is accepted.
  CHECK(InsertBirthNumberHistory(912, "8502011236") == -999);
  CHECK(InsertBirthNumberHistory(911, "8502011236") > 0);
}

TEST_CASE("history: open theses follow the fields of their study, also when the two change places") {
  TestHouse house(
      "insert into DIPL (DID, DIDENT, DOBOR, DNOBOR) values (1, 901, 'A', 'X');"
      "insert into DIPL (DID, DIDENT, DOBOR, DNOBOR) values (2, 901, 'B', 'Y');"
      "insert into DIPL (DID, DIDENT, DOBOR, DNOBOR, DUZAVRENO) values (3, 901, 'A', 'X', 'V');"
      "insert into DIPL (DID, DIDENT, DOBOR, DNOBOR, DDUSPECH) values (4, 901, 'A', 'X', date '2026-06-01');"
      "insert into DIPL (DID, DIDENT, DOBOR, DNOBOR, DDUSPECH, DOBHAJOBA)"  // he comes again with it
      " values (5, 901, 'A', 'X', date '2026-06-01', 'N')");
  QStringList errors;
  // The old fields are A, X, Y and the new ones C, Y, X. Both places must be exchanged in one
  // step: replacing X by Y and then Y by X would bring thesis 1 back to X. Thesis 2 has another
  // DOBOR, so only its Y becomes X. Thesis 3 is closed and thesis 4 has its date of success, so
  // they stay. Thesis 5 has such a date too, but its 'N' keeps it open.
  SyncThesisField(901, { "A", "X", "Y" }, { "C", "Y", "X" }, errors);
  CHECK(house.Rows("select DOBOR, DNOBOR from DIPL where DIDENT = 901 order by DID") ==
        QStringList{ "C|Y", "B|X", "A|X", "A|X", "C|Y" });
  CHECK(errors.isEmpty());
}
