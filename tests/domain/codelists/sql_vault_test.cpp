/*
 * Tests the store of SQL queries, from the list of queries down to a file with the rows of one.
 * Some tests call the parts directly: choosing what a user may see, turning typed parameters into
 * text, running a query that must not write, and saving. Others go through OpenSqlVault with
 * InWindows, which hands each opening window to the next function in its list. Rights, session
 * hooks and dialog hooks are global, so tests set what they need, and guards put the hooks back.
 */
#include "domain/codelists/sql_vault_browser.h"

#include <doctest/doctest.h>

#include <QFile>
#include <QTemporaryDir>

#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/codelists/sql_vault_queries.h"
#include "platform/ui/list_view.h"
#include "shell/grid_classes.h"
#include "shell/progress_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

// Query 1 carries its parameters in comment lines of its own text, in the order name, kind, code
// list, label and default. Query 2 belongs to two faculties, two keywords and role 1; query 3 has
// TYP 0 and no keyword. The code A'1 has an apostrophe so that quoting is put to the test, and C
// differs in its postal code.
static const char* const Queries =
    "delete from SELECTY; delete from SELECTY2SELKLIC;"
    "insert into SELKLIC (KOD, NAZEV, FAKULTA) values (11, 'studium', '90010');"
    "insert into SELKLIC (KOD, NAZEV, FAKULTA) values (12, 'zkoušky', '90010');"
    "insert into SELECTY (SELID, NAZEV, TYP, ABAKUS, DOTAZ) values (1, 'Obce', '1', 5, 'select KOD, NAZEV"
    " from OBEC where KOD in (::KODY) and PSC = :PSC' || CHR(10) || '-- *KODY*W1M*OBEC*Obce*' || CHR(10) || '--"
    " *PSC***PSČ*20000');"
    "insert into SELECTY (SELID, NAZEV, TYP, DOTAZ) values (2, 'Fakulty', '2', 'select KOD from FAK');"
    "insert into SELECTY (SELID, NAZEV, TYP, DOTAZ) values (3, 'Správa', '0', 'select 1 from DUAL');"
    "insert into SELECTYFAK values (1, '90010'); insert into SELECTYFAK values (2, '90010');"
    " insert into SELECTYFAK values (2, '90020'); insert into SELECTYFAK values (3, '90010');"
    "insert into SELECTY2SELKLIC values (1, 11); insert into SELECTY2SELKLIC values (2, 11);"
    " insert into SELECTY2SELKLIC values (2, 12);"
    "insert into SELECTY2ROLE values (2, 1);"
    "delete from OBEC;"
    "insert into OBEC (KOD, NAZEV, PSC) values ('A''1', 'Lhota', '20000');"
    "insert into OBEC (KOD, NAZEV, PSC) values ('B', 'Ves', '20000');"
    "insert into OBEC (KOD, NAZEV, PSC) values ('C', 'Újezd', '10000')";

static std::string Listed(const VaultFilter& filter) {
  Query list;
  OpenVaultList(list, filter);
  QStringList ids;
  for (; !list.Eof(); list.Next()) ids << list["SELID"].Text();
  return ids.join(' ').toStdString();
}

TEST_CASE("SQL Vault: who sees which queries") {
  TestHouse house(Queries);
  // Query 1 is the favourite of another user, so Favourites must not list it.
  house.Run("insert into SELECTY2OSOBAUZIV values (2, " + CurrentUserId +
            "); insert into SELECTY2OSOBAUZIV values (1, 77)");
  CurrentRights.akCreaSelect = true;
  CHECK(Listed({}) == "2 1 3");
  CHECK(Listed({ .Faculties = { "90020", "90000" } }) == "2");
  CHECK(Listed({ .Keywords = { "11" } }) == "2 1");
  // Several keywords must all fit, whereas one of several faculties is enough.
  CHECK(Listed({ .Keywords = { "11", "12" } }) == "2");
  // WithoutKeywords wins over the keyword given beside it.
  CHECK(Listed({ .Keywords = { "11" }, .WithoutKeywords = true }) == "3");
  CHECK(Listed({ .Favourites = true }) == "2");
  CHECK(Listed({ .NameHolds = "SPRÁ" }) == "3");
  CHECK(Listed({ .NameHolds = "' or 1 = 1 --" }) == "");
  CurrentRights.akCreaSelect = false;  // not those of administrators, nor of other roles
  CHECK(Listed({}) == "1");
  house.Run("insert into SELECTY2ROLE values (2, " + QString::number(CurrentRoleId) + ")");
  CHECK(Listed({}) == "2 1");
}

TEST_CASE("SQL Vault: values of parameters never become statements") {
  TestHouse house(Queries);
  // Values are checked by kind and brought to one form: 1,5 becomes 1.5, and a day without zeros
  // gets them. A list is taken apart and quoted anew, so 20 becomes '20', and one with text
  // outside its quotes is refused. The unquoted "1) or (1 = 1" turns into one literal, where its
  // brackets mean nothing.
  const struct {
    const char *Kind, *Typed, *Value;  // a value that begins with "!" is the reason of a refusal
  } cases[] = {
    { "N", "12", "12" },
    { "N", "12.5", "!Špatná hodnota položky \"L\".\rPoložka musí být celé číslo." },
    { "F", "1,5", "1.5" },
    { "F", "1,5,0", "!Špatná hodnota položky \"L\"\rPoložka musí být celé číslo nebo číslo s deset. tečkou." },
    { "D", "1.2.2024", "01.02.2024" },
    { "T", "1.2.2024 7:05", "TO_DATE('01.02.2024 07:05:00','DD.MM.YYYY HH24:MI:SS')" },
    { "V", "B", "B" },
    { "V", "X", "!Neplatný kód položky \"L\".\rV číselníku OBEC nebyl nalezen." },
    { "", " ", "!Vyplňte položku \"L\"." },
    { "W1M", "'10', 20,'it''s'", "'10', '20', 'it''s'" },
    { "W2M", "1) or (1 = 1", "'1) or (1 = 1'" },
    { "W1M", "'1') or ('1' = '1", "!Špatná hodnota položky \"L\".\rPoložka musí být seznam hodnot oddělených čárkou." },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Typed);
    VaultParameter parameter{ "P", one.Kind, "OBEC", "L" };
    // Gives the refusal, or nothing once the accepted value is in the parameter.
    const auto refusal = TakeVaultValue(parameter, one.Typed);
    CHECK((refusal ? "!" + *refusal : parameter.Value) == one.Value);
  }
  // Nor does a value that looks like another parameter.
  const std::vector<VaultParameter> two = { { "A", "W1M", {}, {}, {}, "'::AB'" },
                                            { "AB", "W1M", {}, {}, {}, "' or 1 = 1 --'" } };
  // The value of A holds the text ::AB and must not be filled again; replacing A first and AB
  // afterwards would put the second value inside the first. Nor may ::A be taken for the front of
  // ::AB.
  CHECK(FillVaultText(two, { "X in (::A) or Y in (::AB)" }) == QStringList{ "X in ('::AB') or Y in (' or 1 = 1 --')" });
}

TEST_CASE("SQL Vault: parameters begin with their defaults") {
  TestHouse house(Queries);
  QStringList problems;
  // The heading with four stars is no parameter. Double quotes in a default statement stand for
  // apostrophes, a list kind collects its rows as quoted codes, and #MUJOIDENT gives the user's
  // own id. The default of E fails on a table that does not exist: E stays empty, one problem is
  // noted and F is still read.
  const auto parameters = ReadVaultParameters(
      { "select 1 from dual", "-- **** a heading", "-- *A*N**Číslo**7", "-- *B*V*obec*Obec*select max(KOD) from OBEC",
        "-- *C*W1M*obec*Obce*select KOD from OBEC where PSC = \"20000\" order by KOD", "-- *D***Já*#MUJOIDENT",
        "-- *E***Chyba*select KOD from NIKDE", "-- *F*W2*POL*Pololetí*1", "-- POL BOL", "-- 1*zimní", "-- 2*letní",
        "-- POL EOL" },
      problems);
  QStringList values;
  for (const VaultParameter& parameter : parameters) values << parameter.Name + parameter.Kind + "=" + parameter.Value;
  CHECK(values == QStringList{ "AN=7", "BV=C", "CW1M='A''1', 'B'", "DS=" + CurrentUserId, "E=", "FW2=1" });
  CHECK(problems.size() == 1);
  CHECK(ListVaultValues(parameters[5], { "-- POL BOL", "-- 1*zimní", "-- 2*letní", "-- POL EOL" }).at(1).Text ==
        "letní");
}

TEST_CASE("SQL Vault: a query reads and changes nothing, whatever it begins with") {
  TestHouse house(Queries);
  // The log of errors goes on.
  const auto log = [] { MainSession().Run("insert into OBEC (KOD) values ('Z' || (select count(*) from OBEC))"); };
  const auto before = std::exchange(MainSession().OnError, [&](const DbError&) { log(); });
  const auto back = qScopeGuard([&] { MainSession().OnError = before; });
  for (const char* text : { "with X as (select 1 from DUAL) delete from OBEC", "select 1 from DUAL; delete from OBEC",
                            "delete from OBEC" }) {
    UsersQuery query;
    query.SetSql(text);
    CHECK_THROWS_AS(query.Open(), Error);
  }
  // Three seeded towns and one line from the log for each of the three refused texts; none was
  // deleted.
  CHECK(house.Value("select count(*) from OBEC") == "6");
  house.Run("delete from OBEC");  // and afterwards the session writes as before
}

TEST_CASE("SQL Vault: a save with its assignments is whole or not at all") {
  TestHouse house(Queries);
  // Gives the name and the numbers of faculties, keywords and roles in one line; query 2 begins as
  // Fakulty|2|2|1.
  const auto state = [&] {
    return house
        .Rows(
            "select NAZEV, (select count(*) from SELECTYFAK where SFID = SELID), (select count(*)"
            " from SELECTY2SELKLIC k where k.SELID = s.SELID), (select count(*) from SELECTY2ROLE"
            " where RSELID = SELID) from SELECTY s where SELID = 2")
        .value(0);
  };
  const QString before = state();
  const SavedQuery query{ .Id = "2",
                          .Name = "Jinak",
                          .Text = "select 1 from DUAL",
                          .Faculties = QStringList{ "90010" },
                          .Keywords = QStringList{},
                          .WebRoles = QStringList{},
                          .Roles = QStringList{ "1", "2" } };
  SavedQuery read = ReadQuery("2", {}).value();
  // With a table renamed away the save breaks off where it needs that table, and nothing it wrote
  // before may remain.
  for (const char* table : { "SELECTYFAK", "SELECTY2SELKLIC", "SELECTY2ROLE" }) {
    house.Run(QString("alter table %1 rename to GONE").arg(table));
    CHECK_THROWS_AS(SaveQuery(query, read), Error);
    // The name is put back first, as state reads this table too.
    house.Run(QString("alter table GONE rename to %1").arg(table));
    CHECK(state() == before);
  }
  house.Run("update SELECTY set DOTAZ = 'select 5 from DUAL' where SELID = 2");  // a colleague's text
  // The text read earlier no longer matches the stored one. The refused call brings read up to
  // date, which is why the same call passes on the second try.
  CHECK_THROWS_AS(SaveQuery(query, read), Error);
  CHECK(state() == before);
  CHECK(SaveQuery(query, read) == "2");  // the user has seen it
  CHECK(state() == "Jinak|1|0|2");
  DeleteQuery("2");
  // A deleted query is not brought back, and no assignments may be left under its number.
  CHECK_THROWS_AS(SaveQuery(query, read), Error);
  CHECK(house.Value("select (select count(*) from SELECTYFAK where SFID = 2) + (select count(*) from SELECTY2ROLE"
                    " where RSELID = 2) from DUAL") == "0");
}

// What the user does in each window, in the order in which they open.
static void InWindows(const std::vector<std::pair<const char*, std::function<void(TForm&)>>>& hands) {
  size_t next = 0;
  const auto before = std::exchange(AtModal, [&](TForm& form) {
    REQUIRE(next < hands.size());
    CHECK(form.Name == hands[next].first);
    ProcessMessages();
    // The counter moves on before the function runs, since that function may itself open a window,
    // which must get the following entry.
    hands[next++].second(form);
  });
  const auto back = qScopeGuard([&] { AtModal = before; });
  OpenSqlVault();
  CHECK(next == hands.size());
}

template <class Type>
static Type& In(TForm& form, const char* name) {
  return dynamic_cast<Type&>(*form.FindComponent(name));
}

TEST_CASE("SQL Vault: by keyboard from the name of a query to a file with its rows") {
  TestHouse house(Queries);
  LoadCodeListMetadata("TSTUDENT");
  CurrentRights.akCreaSelect = false;
  const QTemporaryDir folder;
  const QString file = folder.filePath("obce.txt");
  ShownMessages said;
  AtDialog = [&](CommonDialog& dialog) {
    dynamic_cast<FileDialog&>(dialog).FileName = file;
    return true;
  };
  const auto back = qScopeGuard([] { AtDialog = {}; });
  InWindows({ { "FSelecty_vyber",
                [&](TForm& vault) {
                  // Without akCreaSelect query 1 is the one left to see, and it cannot be
                  // corrected.
                  CHECK(In<TDBGrid>(vault, "dbgSelecty").Data()->Count() == 1);
                  CHECK_FALSE(In<TButton>(vault, "bOprava").Visible());
                  Press("Enter");
                  CHECK(said.Take() == "Vyplňte položku \"Obce\".");
                  CHECK(In<TEdit>(vault, "Epar1").Focused());
                  // Opens the second window of the list and returns after its choice has gone into
                  // Epar1.
                  Press("Alt+Down");
                  CHECK(In<TEdit>(vault, "Epar1").Text() == "'A''1', 'B'");
                  Press("Enter");
                  CHECK(house.Value("select ABAKUS from SELECTY where SELID = 1") == "6");
                  Press("Esc");
                } },
              { "FSelecty_vyber_hodnot",
                [&](TForm& choice) {
                  Press("Enter");
                  CHECK(said.Take() == "Není vybraná žádná hodnota.");
                  Press("Space"), Press("Down"), Press("Space");
                  Press("Enter");
                  CHECK(choice.Visible());
                } },
              { "FSQLStat_new", [&](TForm& result) {
                 CHECK(In<TDBGrid>(result, "GSQL").Data()->Count() == 2);
                 In<TButton>(result, "BUloz").Click();
                 Press("Esc");
               } } });
  QFile written(file);
  REQUIRE(written.open(QIODevice::ReadOnly));
  // The doubled apostrophe belongs to the SQL text alone; the file has A'1 as it is stored.
  CHECK(written.readAll() == "KOD|NAZEV\r\nA'1|Lhota\r\nB|Ves\r\n");
}

TEST_CASE("SQL Vault: a copy is named, given to a role and saved; a changed text is not lost") {
  TestHouse house(Queries);
  LoadCodeListMetadata("TSTUDENT");
  CurrentRights.akCreaSelect = true;
  ShownMessages said({ "Ano" });
  InWindows({ { "FSelecty_vyber",
                [&](TForm& vault) {
                  Type("Obce");
                  // Opens the editor, where the copy gets its name and role, before the checks
                  // below go on.
                  In<TButton>(vault, "bKopie").Click();
                  CHECK(In<TDBGrid>(vault, "dbgSelecty").Data()->operator[]("NAZEV").Text() == "Obce - kopie");
                  In<TMemo>(vault, "mDotazVyber").SetText("select 2 from DUAL");
                  CHECK_FALSE(In<TButton>(vault, "bKopie").Enabled());
                  // Leaving the row with an unsaved text raises the question, which is answered
                  // Ano.
                  In<TDBGrid>(vault, "dbgSelecty").Data()->First();
                  ProcessMessages();
                  CHECK(said.Take() ==
                        "Vyplňte položku: Název dotazu\nText dotazu \"Obce - kopie\" se změnil. Uložit změny ?");
                  // The current row is now Obce, so this text and the next belong to query 1.
                  In<TMemo>(vault, "mDotazVyber").SetText("update OBEC set KOD = 1");
                  CHECK_FALSE(vault.Close());  // it is no query
                  CHECK(said.Take().ends_with("\"Select\", \"(Select\", \"With\"."));
                  In<TMemo>(vault, "mDotazVyber").SetText("select 3 from DUAL");
                  Press("Esc");
                } },
              { "FSelecty_edit",
                [&](TForm& editor) {
                  // The empty name is refused and the window stays open; its message is the first
                  // that said gives back.
                  In<TEdit>(editor, "dbeNazev").SetText("");
                  Press("Enter");
                  In<TEdit>(editor, "dbeNazev").SetText("Obce - kopie");
                  In<TButton>(editor, "bNastavRoleE").Click();
                  Press("Enter");
                } },
              { "FSelecty_vyber_hodnot", [](TForm&) { Press("Down"), Press("Space"), Press("Enter"); } } });
  CHECK(house
            .Rows("select DOTAZ, TYP, FAKULTA, (select max(SFAKULTA) from SELECTYFAK"
                  " where SFID = SELID), (select max(RID) from SELECTY2ROLE where RSELID = SELID) from SELECTY"
                  " where SELID > 3")
            .join('\n') == "select 2 from DUAL\r\n|1|90010|90010|52");
  CHECK(house.Value("select DOTAZ from SELECTY where SELID = 1") == "select 3 from DUAL\r\n");
}

TEST_CASE("SQL Vault: the user stops a query that has no end") {
  TestHouse house;
  TForm other("Other", "");
  UsersQuery query{ "Q" };
  query.SetSql("select count(*) from dual connect by 1 = 1");
  // Queued before Open, as Open does not return until the query is stopped.
  Later([&] {  // the windows answer only once the progress is shown
    CHECK(other.InputLocked());
    dynamic_cast<TFPokrok&>(*Forms().back()).BCancel.Click();
  });
  CHECK_THROWS_WITH(query.Open(), "ORA-01013: user requested cancel of current operation");
  // The lock must be gone although Open ended with an exception.
  CHECK_FALSE(other.InputLocked());
}
