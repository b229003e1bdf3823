/*
 * Drives the window FHarm through its buttons and fields, then reads HAR, HARFY and FILTRY to see
 * what was really stored. An InWindow handler has to exist before the click that opens its form,
 * because its body works the form while that click is still running. Checks inside a handler see
 * messages and lists, while those after MHarmonogram.Click() see the database. CurrentRights is
 * global, so each test sets akParams before it opens the window.
 */
#include "common/sql/statements.h"
#include "domain/filters/filter_dialog.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filter_sql_builder.h"
#include "platform/ui/data_grid.h"
#include "programs/student/bulk/batch_window.h"
#include "shell/rights.h"
#include "statement_tap.h"

// The leading semicolon ends whatever SQL this text is appended to. The delete spares the AKADSEM
// row of semester 1 of 2026, which the test then collides with.
static const QString kCalendar = R"(;
  delete from HAR where ENUM <> 'AKADSEM' or SKR <> '2026' or SEM <> '1')";

// Returns the message the save produced, empty when it went through. The caller must first click
// bNovy or bOprava. EditSEM isn't touched, so a semester typed earlier stays for the next call.
static std::string Enter(BatchWindow& window, TForm& form, int kind, const QString& from, const QString& to) {
  Choose(form, "cbUdalost", kind);
  Fill(form, "EditOD", from);
  Fill(form, "EditDO", to);
  return window.Run(Named(form, "bOK"));
}

TEST_CASE("calendar: a semester stands in it once, and an event lasts to the end of its last day") {
  BatchWindow window(kCalendar);
  CurrentRights.akParams = true;
  const InWindow calendar("FHarm", [&](TForm& form) {
    Click(form, "bNovy");
    CHECK(Enter(window, form, 0, "1.10.2027", "30.9.2027") == "Událost musí začínat dříve, než končí.");
    CHECK_SAYS(Enter(window, form, 0, "13.2.2027", "30.9.2027"), "Tento semestr už v harmonogramu je");
    // From here on the semester is 2, which gets past the duplicate check; the next refusal is
    // about the date alone, as 13.2.2026 lies before the year 2026/2027.
    Fill(form, "EditSEM", "2");
    CHECK(Enter(window, form, 0, "13.2.2026", "30.9.2026") ==
          "Semestr akad. roku 2026/2027 nemůže začínat 13.02.2026.");
    CHECK(Enter(window, form, 0, "13.2.2027", "30.9.2027") == "");
    Click(form, "bOprava");
    // The row changes after bOprava has opened it for editing, so the first save must be refused;
    // the second attempt goes through.
    window.House.Run("update HAR set OD = date '2027-05-01' where SEM = '2'");  // by a colleague
    CHECK_SAYS(Enter(window, form, 0, "13.2.2027", "30.4.2027"), "mezitím změnil jiný uživatel");
    CHECK(Enter(window, form, 0, "13.2.2027", "30.9.2027") == "");
    Click(form, "bNovy");
    // Days typed without a year are completed to 2026, as the message shows.
    CHECK_SAYS(Enter(window, form, 5, "1.2.", "15.2."),
               "Událost: období od 01.02.2026 do 15.02.2026 už dávno uplynulo.");
  });
  window->MHarmonogram.Click();
  // A single row proves that the refused saves left nothing behind. The end typed as 30.9.2027 is
  // stored with the time 23:59, so the last day still counts.
  CHECK(window.House.Rows(R"(select ENUM, FAK, to_char("DO", 'DD.MM. HH24:MI') from HAR where SEM = '2')") ==
        QStringList{ "AKADSEM|90010|30.09. 23:59" });

  CurrentRights.akParams = false;
  const InWindow reader("FHarm", [](TForm& form) {
    // Both buttons must be hidden. The inner parentheses are needed because doctest can't take
    // apart an expression with ||.
    CHECK_FALSE((Named(form, "bNovy").Visible() || Named(form, "bNovyFiltr").Visible()));
  });
  window->MHarmonogram.Click();
}

TEST_CASE("calendar: the filter of an event is composed apart from the one in force, and goes with its event") {
  BatchWindow window(kCalendar);
  CurrentRights.akParams = true;
  const QString inForce = CurrentFilterHolder.GetSQLWhere(tbSTUD);
  // Runs when bNovyFiltr opens the second form, and puts in one item marked as active and filled.
  const InWindow composing("FiltryNove", [](TForm&) {
    QueryRows field = Rows("select * from FF where VSELE = 'STUD' and TYP = 'P' and SQL = 'SNSTAV'");
    TPolozka_Row item = FilterItemFromFF(field);
    item.aktivni = item.vyplneno = true;
    PutFilterItem(tbSTUD, item);
  });
  // The left join from DUAL gives one row even when HARFY is empty, so "nothing left" reads as
  // "|0".
  const QString stored =
      "select FILTR, (select count(*) from FILTRY where AKTUALNI = 'H') from DUAL left join HARFY on 1 = 1";
  const InWindow calendar("FHarm", [&](TForm& form) {
    CHECK(window.Run(Named(form, "bNovyFiltr")) == "");
    CHECK_SAYS(window.House.Rows(stored).join(' ').toUpper().toStdString(), "SNSTAV IS NOT NULL");
    CHECK(Named<DataGrid>(form, "GHarFy").Data()->Count() == 1);
    // Both tables move by one together, so the filter still belongs to its event but no longer has
    // the number the open window read.
    window.House.Run(
        "update HARFY set FILTRID = FILTRID + 1; update FILTRY set FILTRID = FILTRID + 1 where AKTUALNI = 'H'");
    CHECK_SAYS(window.Run(Named(form, "bSmazatFiltr")), "mezitím změnil");  // a colleague has composed it anew
    Dataset& events = *Named<DataGrid>(form, "GHar").Data();
    const int before = events.Count();
    Click(form, "bSmazat");
    CHECK(events.Count() == before - 1);
  });
  window->MHarmonogram.Click();
  CHECK(window.House.Rows(stored) == QStringList{ "|0" });
  CHECK(CurrentFilterHolder.GetSQLWhere(tbSTUD) == inForce);
}

// Starts are one, two and three days ahead, so by date the events stand as 1, 2, 3.
static const QString kThreeEvents = R"(;
  delete from HAR;
  insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO") select ID, 'ZAPIS', '2026', '1', '90010', sysdate + ID, sysdate + 99 from (select 1 ID from DUAL union all select 2 from DUAL union all select 3 from DUAL))";

TEST_CASE("calendar: days typed down the list stand with their events, though it is sorted by them") {
  BatchWindow window(kThreeEvents);
  CurrentRights.akParams = true;
  const InWindow calendar("FHarm", [&](TForm& form) {
    Dataset& events = *Named<DataGrid>(form, "GHar").Data();
    // The days fall as the list goes down, so sorting by them would turn the order round. If a
    // save moved its row at once, Next() would not lead to the following event and a day would
    // land on the wrong HARID.
    for (const char* day : { "9.12.2026", "8.12.2026", "7.12.2026" }) {
      Click(form, "bOprava");
      Fill(form, "EditOD", day);
      CHECK(window.Run(Named(form, "bOK")) == "");
      events.Next();
    }
  });
  window->MHarmonogram.Click();
  CHECK(window.House.Rows("select HARID, to_char(OD, 'DD') from HAR order by HARID") ==
        QStringList{ "1|09", "2|08", "3|07" });
}

TEST_CASE(
    "calendar: who deletes two events in a row, after a save that failed, does not lose the first one of the year") {
  BatchWindow window(kThreeEvents);
  CurrentRights.akParams = true;
  const InWindow calendar("FHarm", [&](TForm& form) {
    Dataset& events = *Named<DataGrid>(form, "GHar").Data();
    REQUIRE(events.Locate({ "HARID" }, { "2" }));
    Click(form, "bOprava");
    Fill(form, "EditOD", "9.12.2026");
    {
      // Only updates fail, as if the connection were lost; the tap lives just for this block, so
      // the later deletes reach the database.
      const StatementTap refused([](const QString& sql) {
        if (sql.startsWith("update", Qt::CaseInsensitive))
          throw DbError("ORA-03113: end-of-file on communication channel");
      });
      CHECK(window.Run(Named(form, "bOK")) != "");
    }
    window.Run(Named(form, "bNavrat"));
    // The first pass removes event 2 and the second must take 3, the one after it. Falling back to
    // the top of the list would delete 1 instead.
    for (int time = 0; time < 2; ++time)
      CHECK(window.Run(Named(form, "bSmazat")) == "Zrušit vybranou událost i s jejími filtry ?");
  });
  window->MHarmonogram.Click();
  CHECK(window.House.Rows("select HARID from HAR") == QStringList("1"));
}
