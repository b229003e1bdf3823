/*
 * Checks the names, validity and existence of codes, and the texts made from them for the history
 * of a study. Some lists, such as FINANCE, are held in memory after LoadCodeListMetadata, while
 * others, such as BANKA, are asked from the database and their answers kept. The tests therefore
 * change data through the house, through a second connection and by moving the clock, and see when
 * an old answer gives way. Failing statements show that an error neither becomes an answer nor
 * empties a list.
 */
#include "domain/codelists/code_list_metadata.h"

#include <doctest/doctest.h>

#include "domain/codelists/history_change_texts.h"
#include "failing_statement.h"
#include "programs/start/post_login_setup.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

static const HouseStep codeLists(nullptr, FreeSessionCaches);

// The empty English names test the fall back to the Czech one. The two institutes differ in their
// faculty, which the questions with a faculty rely on.
static const char* const SomeCodes =
    "insert into FINANCE (KOD, NAZEV, ANAZEV, DDO) values ('B', 'Stará', null, date '2026-12-20');"  // ended yesterday
    "insert into FINANCE (KOD, NAZEV, ANAZEV, DDO) values ('C', 'Končí', 'Ends', date '2026-12-21');"
    "insert into FINANCE (KOD, NAZEV, NEPLATNOST) values ('D', 'Neplatná', 'A');"
    "insert into BANKA (KOD, NAZEV, ANAZEV, DDO) values ('b1', 'Banka', null, date '2026-12-20');"
    "insert into USTAV (KOD, NAZEV, ZKRATKA, FAKULTA) values ('U1', 'Ústav prvý', 'ÚP', '90010');"
    "insert into USTAV (KOD, NAZEV, ZKRATKA, FAKULTA) values ('U2', 'Ústav druhý', 'ÚD', '90020')";

TEST_CASE("code lists: names and validity, of tables held in memory and of others") {
  TestHouse house(SomeCodes);
  LoadCodeListMetadata("TSTUDENT");
  // Validity is '0' for valid, '1' for ended, '2' for invalid and '9' for unknown. C ends today
  // and is still '0', so the last day counts. The case of letters is ignored in the name of a
  // table but not in a code. The code with quotes in it must be looked up as a plain value and
  // find nothing.
  const struct {
    const char *Table, *Code, *Name, *English;
    char Validity;
  } cases[] = {
    { "FINANCE", "B", "Stará", "Stará", '1' },
    { "finance", "C", "Končí", "Ends", '0' },
    { "FINANCE", "D", "Neplatná", "Neplatná", '2' },
    { "FINANCE", "b", "??? b", "??? b", '9' },
    { "FINANCE", "", "", "", '9' },
    { "BANKA", "b1", "Banka", "Banka", '1' },
    { "BANKA", "B1", "??? B1", "??? B1", '9' },
    { "BANKA", "x' or 'x' = 'x", "??? x' or 'x' = 'x", "??? x' or 'x' = 'x", '9' },
    { "FAKX", "90000", "Celá VŠ", "Celá VŠ", '0' },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Table);
    CAPTURE(one.Code);
    CHECK(GetCodeName(one.Table, one.Code) == one.Name);
    CHECK(GetCodeNameEn(one.Table, one.Code) == one.English);
    CHECK(GetCodeValidity(one.Table, one.Code) == one.Validity);
  }
  // Positions count from one: the second letter of "AB" is the code B, and a position past the end
  // gives an empty name.
  CHECK(GetCharCodeName("AB", "FINANCE", 2) == "Stará");
  CHECK(GetCharCodeName("AB", "FINANCE", 3) == "");
  CHECK(GetCodeListColumn("USTAV", "U1", "ZKRATKA") == "ÚP");

  ShownMessages said;  // a list asks for the name in every row
  // Two questions for a missing list, yet one message: the second must stay silent.
  CHECK(GetCodeName("NENI", "1") + GetCodeName("NENI", "2") == "");
  CHECK(said.Take() == "Neexistuje číselník: NENI");
}

// The faculty is weighed before the year: 2026 at 90010 wins over 2027 at 90020 and 90000. Name,
// validity and columns come from the same row, so the invalid one of 2025 has no say.
TEST_CASE("code lists: a course of several years and faculties has the name of the user's own, of the newest year") {
  TestHouse house(R"(
    insert into CZV (KOD, FAKULTA, SKR, NAZEV, NEPLATNOST) values ('K1', '90010', '2025', 'Loni', 'A');
    insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('K1', '90010', '2026', 'Letos');
    insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('K1', '90000', '2027', 'Jinde');
    insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('K1', '90020', '2027', 'Jinde'))");
  LoadCodeListMetadata("TSTUDENT");
  CHECK(GetCodeName("CZV", "K1") == "Letos");
  CHECK(GetCodeValidity("CZV", "K1") == '0');
  CHECK(GetCodeListColumn("CZV", "K1", "FAKULTA") == "90010");
}

TEST_CASE("code lists: a kept answer lasts only until somebody changes the data") {
  TestHouse house(SomeCodes);
  LoadCodeListMetadata("TSTUDENT");
  CHECK(GetCodeName("BANKA", "b1") == "Banka");
  // That a code is missing is kept as an answer too, and the insert below has to overturn it.
  CHECK(GetCodeName("BANKA", "b2") == "??? b2");
  const auto colleague = Connection::Open(house.File());
  ParamList none;
  colleague->Run("update BANKA set NAZEV = 'Jiná' where KOD = 'b1'", none);
  CHECK(GetCodeName("BANKA", "b1") == "Jiná");
  {
    // Ends without a commit, so the insert is taken back and the name read inside must not outlive
    // it.
    const DbTransaction dropped;
    house.Run("insert into BANKA (KOD, NAZEV) values ('b2', 'Nová')");
    CHECK(GetCodeName("BANKA", "b2") == "Nová");
  }
  CHECK(GetCodeName("BANKA", "b2") == "??? b2");

  {
    // Makes the next statement fail. The first question then gets false, and the second has to ask
    // the database again.
    const FailingStatement failing(house, 1);
    CHECK_FALSE(CodeExists({ .Table = "BANKA", .Code = "b1" }));
    CHECK(CodeExists({ .Table = "BANKA", .Code = "b1" }));  // the failure was not kept as an answer
  }

  house.Run("update FINANCE set NAZEV = 'Mladá' where KOD = 'B'");
  // The table is held in memory, so the new name waits for a reload.
  CHECK(GetCodeName("FINANCE", "B") == "Stará");
  {
    ShownMessages said;
    const FailingStatement failing(house, 1);
    ReloadCachedCodeList("FINANCE");
    CHECK(said.Take().find("Nelze načíst číselník FINANCE") == 0);
  }
  CHECK(GetCodeName("FINANCE", "B") == "Stará");  // letters would print "???" in its place
  ReloadCachedCodeList("FINANCE");
  CHECK(GetCodeName("FINANCE", "B") == "Mladá");

  // A code of a colleague counts at once, also where the table is held.
  colleague->Run("insert into FINANCE (KOD, NAZEV) values ('N', 'Nová')", none);
  // A code that memory does not have is looked for in the database before it counts as missing.
  CHECK(CodeExists({ .Table = "FINANCE", .Code = "N" }));
  colleague->Run("insert into FINANCE (KOD, NAZEV, NEPLATNOST) values ('M', 'Mylná', 'A')", none);
  CHECK(GetCodeValidity("FINANCE", "M") == '2');
  colleague->Run("insert into FINANCE (KOD, NAZEV) values ('O', 'Další')", none);
  CHECK(GetCodeName("FINANCE", "O") == "Další");

  // A new name comes some minutes later, and a failure on the way leaves the old one.
  colleague->Run("update FINANCE set NAZEV = 'Nástupkyně' where KOD = 'B'", none);
  CHECK(GetCodeName("FINANCE", "B") == "Mladá");
  // The clock moves far enough for a refresh to be due, but that refresh fails. The step to 10:12
  // lets the next try come and succeed.
  house.SetNow("2026-12-27 10:06:00");
  {
    const FailingStatement failing(house, 1);
    CHECK(GetCodeName("FINANCE", "B") == "Mladá");
  }
  house.SetNow("2026-12-27 10:12:00");
  CHECK(GetCodeName("FINANCE", "B") == "Nástupkyně");

  // The number says which statement of the load fails. The last round needs a load of at least 40
  // statements; with fewer nothing would fail and nothing be thrown.
  for (const int n : { 1, 2, 3, 40 }) {  // nobody begins to work with some lists empty
    const FailingStatement failing(house, n);
    CHECK_THROWS_AS(LoadCodeListMetadata("TSTUDENT"), DbError);
  }
}

TEST_CASE("code lists: does a code exist, for a faculty, on a day, under a condition") {
  TestHouse house(SomeCodes);
  LoadCodeListMetadata("TSTUDENT");
  // An ended code exists unless a day is given: b1 is there on the 20th, its last day, and not on
  // the 21st. An empty code passes unless it is required. Without a faculty U2 is found anywhere,
  // and U% is a pattern because Like is set.
  const struct {
    CodeQuestion Question;
    bool Exists;
  } cases[] = {
    { { .Table = "FINANCE", .Code = "B" }, true },  // ended, but there
    { { .Table = "FINANCE", .Code = "B", .Condition = { "KOD <> :NOT", { { "NOT", "B" } } } }, false },
    { { .Table = "FINANCE", .Code = "B", .Condition = "KOD <> \"9\"" }, true },
    { { .Table = "FINANCE" }, true },
    { { .Table = "FINANCE", .Required = true }, false },
    { { .Table = "USTAV", .Code = "U2" }, true },
    { { .Table = "USTAV", .Code = "U2", .Faculty = "90010" }, false },
    { { .Table = "USTAV", .Code = "U2", .Faculty = "90020" }, true },
    { { .Table = "USTAV", .Code = "U%", .Faculty = "90020", .Like = true }, true },
    { { .Table = "BANKA", .Code = "b1", .ValidOn = QDate(2026, 12, 20) }, true },
    { { .Table = "BANKA", .Code = "b1", .ValidOn = QDate(2026, 12, 21) }, false },
    { { .Table = "NENI", .Code = "1" }, false },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Question.Table);
    CAPTURE(one.Question.Code);
    CAPTURE(one.Question.Faculty);
    CHECK(CodeExists(one.Question) == one.Exists);
  }
}

TEST_CASE("history texts: what a change was about") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  // In "?*DEU*1" the stars part the state, the country and a third piece that is not shown. An
  // unknown subkind gives an empty text. The spaces at the end of some texts belong to the result
  // and are compared too.
  const struct {
    char Kind, SubKind;
    const char *Value, *Text;
  } cases[] = {
    { 'D', 'L', "", "datum zápisu letní semestr" },
    { 'D', '2', "", "datum zápisu letní semestr" },
    { 'E', 'B', "ANAT", "ANAT Změna bodů " },
    { 'E', 'x', "ANAT", "" },
    { 'K', 0, "-500", "platba (povinnost): -500" },
    { 'M', 'S', "203", "stát: 203-Česká republika" },
    { 'N', 'T', "N", "bylo: neměl trvalý pobyt v ČR" },
    { 'P', 0, "", "" },
    { 'P', 0, "1.5", "průměr: 1.5 " },
    { 'S', 'S', "01.02.2026", "STAV: studuje do: 01.02.2026" },
    { 'S', 'V', "", "STAV: na stáži " },
    { 'S', 'V', "?*DEU*1", "STAV: na stáži ??? ?, stát: DEU" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Text);
    // A subkind of 0 becomes the null QChar, which stands for a change without one.
    CHECK(DescribeHistoryChange(QChar(one.Kind), QChar(one.SubKind), one.Value) == one.Text);
  }
}
