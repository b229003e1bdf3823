// Whom the ready conditions, checks, public filters and saved queries name, against a plain statement of what each
// one's name says. Whoever is missed gets no letter, and whoever is named wrongly gets a threat.
#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "database/demo/demo_database.h"
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/study_codes.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// Beside those whom the demonstration has for each condition, those who only seem to be meant.
static const char* const kNearMisses = R"(
  update POPLATKY set ASPLATNOST = sysdate - 5 where PIDENT in (9001, 9004, 9005, 9016) and VARS = '58';
  update POPLATKY set STAV = 'S' where PIDENT = 9005 and VARS = '58';
  update POPLATKY set ODPIS = 'A' where PIDENT = 9016 and VARS = '58';
  insert into POPLATKY (PIDENT, TYP, STAV, CASTKA, ACASTKA, UHRAZENO, ASPLATNOST, DZMENYCASTKY) values (9002, 'XKURZ', 'O', 1800, 1800, 5, sysdate - 5, sysdate);
  insert into SZZKOUS (SID, POVINN, TERMINDO) values (9016, 'MAT223', sysdate - 5);
  insert into SZZKOUS (SID, POVINN, TERMINDO, SPLNIL) values (9017, 'MAT223', sysdate - 5, sysdate - 9);
  update OSOBA2RODIC set RODDO = sysdate - 400 where ROIDENT = (select min(ROIDENT) from OSOBA2RODIC);
  update PHD_ROCNI set DATUMOR = sysdate - 500 where SIDENT = (select min(SIDENT) from PHD_ROCNI);
  insert into DORUCOVANI (SIDENT, TYPSOUBORU, CJ, PRAVNIMOC, DATUMPRAVNIMOCI, STORNO, REKTORATNI) values
    (9001, 'ROZS', 'a', 'N', sysdate - 1, 'N', 'N'), (9002, 'ROZS', 'b', null, sysdate + 20, 'N', 'N'),
    (9004, 'ROZS', 'c', null, sysdate - 1, 'A', 'N'), (9005, 'ROZS', 'd', null, sysdate - 1, 'N', 'A'),
    (9001, 'ROZUKS', 'e', 'A', sysdate - 1, 'N', 'N'), (9006, 'ROZUKS', 'f', 'A', sysdate - 1, 'N', 'N'),
    (9008, 'ROZUKS', 'g', 'N', sysdate + 9, 'N', 'N');
  insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DATUMVYPRAVENI, SPSLPV) values
    (990001, 9002, 'ROZUKS', sysdate - 40, null), (990002, 9004, 'ROZUKS', sysdate - 20, null),
    (990003, 9005, 'ROZUKS', sysdate - 40, '9'), (990004, 9016, 'ROZUKS', sysdate - 40, null),
    (990005, 9008, 'ROZUKS', sysdate - 40, null), (990006, 9010, 'ROZUKS', sysdate - 40, null),
    (990007, 9019, 'ROZUKS', sysdate - 40, null);
  insert into SPREZKUMY (ID, IDENT, STAV) values (990001, 9001, '1'), (990002, 9002, '13'), (990003, 9004, '3');
  insert into SPREZKUMY (ID, IDENT, STAV, IDPUVDOC) values (990004, 9016, '8', 990004);
  insert into SPREZKUMY (ID, IDENT, STAV, TYP, DSTAV) values
    (990005, 9018, '0', 'C', sysdate - 25), (990006, 9019, '0', 'F', sysdate);
  insert into SPREZKUMY (ID, IDENT, STAV, VYSLEDEKF, IDPUVDOC) values
    (990007, 9008, '13', 'N', 990005), (990008, 9010, '3', 'N', 990006);
  update SPREZKUMY set OBDRZENO = sysdate - 25 where ID in (990002, 990003);
  insert into SPREZPRUCHOD (IDSPREZ, KROK, LHUTA_DATUM, DSPLNENO) values
    (990001, 1, sysdate - 1, null), (990002, 1, sysdate - 1, null), (990003, 1, sysdate - 1, sysdate - 2);
  insert into PZAPIS_TMP (PZSIDENT) values (9001);
  insert into SZZKOUS (SID, POVINN) values (95, 'SZINF');
  update ZKOUS set ZSPLCELK = 'N' where ZIDENT = 162 and ZTYP = '1';
  update STUDIUM set SNSTAV = 'Z' where SIDENT = 9018;
  update DIPL set DVEDOUCI = 'X' where DIDENT in (select SIDENT from STUDIUM where SDRUH = 'D');
  update DIPL set DUZAVRENO = 'W' where DID = (select min(DID) from DIPL, STUDIUM where DIDENT = SIDENT and SDRUH = 'D');
  update PRIHLASKA set UVPRPREZKUM = 'P', UPRIJAT = 'A' where UIDENT = 9009;
  update PRIHLASKA set UPLATBA = 'N' where UIDENT = 9021;
  update UPPRILOHA set UPSTORNO = 'T' where UPUIDENT = 9014;
  update POPLATKY set STAV = 'O' where PIDENT = 9015 and TYP like 'U%';
  update VZDELANIPRED set PUSKR = PUSKR - 1 where PID = (select min(PID) from VZDELANIPRED where PVYSL = 'X'))";

namespace {
// A stored condition that the program turns into a filter, and a plain one written here that
// should name the same people. The three arrays look Name up differently: by number in FF, by name
// in VARIANTY or FF, and by name in FILTRY.
struct ReadyList {
  const char *Table, *Name;  // of a condition in the field catalogue its number
  // Meant puts this after a where on STUDIUM or PRIHLASKA, not on STUD or NUCHA. A subquery whose
  // own table has a SIDENT too must write STUDIUM.SIDENT for the outer one, as a bare SIDENT would
  // be the inner column.
  const char* Plain;         // a condition on the table of studies or applications
};
}  // namespace

// What a fee of a study that is owed is; OF is a further condition.
#define OWED_FEE(OF)                                                                                        \
  "exists (select 1 from POPLATKY p where p.PIDENT = SIDENT and p.TYP <> 'XNOSTRI' and p.TYP not like 'U%'" \
  " and p.STAV = 'S' and p.ODPIS is null and p.ACASTKA > nvl(p.UHRAZENO, 0) and " OF ")"
// Ends with an and, so a condition has to follow at once, and one with an or at its top level
// would need brackets of its own. With 5750 it reads SDRUH = 'D' and SSTAV in (...) and SDSTAV +
// 365 < sysdate.
#define DOCTORAL "SDRUH = 'D' and SSTAV in ('S', 'O', 'R', 'D', 'V') and "
// Wider than the states listed in DOCTORAL: a study in state 'P' passes here and fails there. A
// null SSTAV passes neither, since a comparison with null is not true.
#define RUNNING "SSTAV <> 'A' and SSTAV <> 'Z' and "

// The conditions meet the demonstration's rows and those of kNearMisses together, and cases that
// list keys, such as 5742, fit just that data. Of the SPREZPRUCHOD rows added there, the one of
// 990001 alone meets 5938: 990002 is in state '13' and 990003 has DSPLNENO filled. Of the seven
// deliveries in the first insert, just the first, to 9001, meets 5649; the others have PRAVNIMOC
// 'A', STORNO 'A', REKTORATNI 'A' or a day still to come.
static constexpr ReadyList kConditions[] = {
  { "STUD", "15", RUNNING "fun_max_delka_studia_datum(SIDENT) <= sysdate - 1" },
  { "STUD", "16",
    RUNNING "exists (select 1 from SZZKOUS where SID = SIDENT and TERMINDO <= sysdate - 1 and SPLNIL is null)" },
  { "STUD", "17", RUNNING "SISP is not null and SDOISP <= sysdate - 1" },
  { "STUD", "18",
    "exists (select 1 from POPLATKY where PIDENT = SIDENT and TYP not like 'U%' and TYP <> 'XNOSTRI' and STAV <> 'O'"
    " and UHRAZENO > 0 and DZMENYCASTKY is not null)" },
  { "STUD", "19",
    "exists (select 1 from SPREZKUMY where IDENT = SIDENT and coalesce(OBDRZENO, DSTAV) + 20 < sysdate"
    " and STAV in ('0', '1', '12', '3', '4', '5', '6', '7'))" },
  { "STUD", "20", "(SSTAV = 'P' or SSTAV = 'V') and SDOSTAV <= sysdate - 1" },
  { "STUD", "21", "exists (select 1 from STAZ2STUD z where z.SIDENT = STUDIUM.SIDENT and z.ZADOST = 'N')" },
  { "STUD", "22",
    OWED_FEE("(p.ASPLATNOST <= sysdate - 1 and not exists (select 1 from POPSPLATKY where IDPOP = p.ID)"
             " or exists (select 1 from POPSPLATKY i where i.IDPOP = p.ID and i.STAV <> 'F'"
             " and i.DSPLATNOSTI <= sysdate - 1))") },
  { "STUD", "5490",
    OWED_FEE("exists (select 1 from POPSPLATKY i where i.IDPOP = p.ID and i.STAV <> 'F'"
             " and i.DSPLATNOSTI <= sysdate - 1)") },
  { "STUD", "26", "exists (select 1 from POPCHYBY where IDSTUD = SIDENT)" },
  { "STUD", "24", DOCTORAL "SUSTAV <> (select UUSTAV from UCITNUM where UKOD = SUCIT)" },
  { "STUD", "2168",
    "exists (select 1 from OSOBA2RODIC where ROIDENT = SOIDENT and PLATNY = 'A' and RODDO > sysdate - 1)" },
  { "STUD", "2992", "exists (select 1 from PZAPIS where PZSIDENT = SIDENT and PZVERSE = '1')" },
  { "STUD", "3522",
    DOCTORAL
    "exists (select 1 from DIPL where DIDENT = SIDENT and DVEDOUCI <> SUCIT"
    " and (DUZAVRENO is null or DUZAVRENO in ('P', 'S')))" },
  // Passed all of the final examination; 95 has another part before him, 162 has failed one.
  { "STUD", "5585", "SIDENT in (18, 56, 9022)" },
  { "STUD", "5649",
    "exists (select 1 from DORUCOVANI d where d.SIDENT = STUDIUM.SIDENT and d.DATUMPRAVNIMOCI <= sysdate"
    " and (d.PRAVNIMOC is null or d.PRAVNIMOC = 'N') and d.STORNO = 'N' and d.STAV is null and d.REKTORATNI = 'N')" },
  // 9006 has ended his study. What was posted by hand, as to 9002, has no day of legal force: a month is enough.
  { "STUD", "5742", "SIDENT in (81, 9001, 9002, 9008, 9018)" },
  { "STUD", "5748",
    DOCTORAL
    "SDSTUPR + 60 < sysdate and not exists (select 1 from PHD_PLAN p where p.SIDENT = STUDIUM.SIDENT"
    " and p.PLATNY = 'T')" },
  { "STUD", "5749",
    DOCTORAL
    "SDSTUPR + 365 < sysdate and not exists (select 1 from PHD_ROCNI r where r.SIDENT = STUDIUM.SIDENT"
    " and r.TYP = 'z' and r.STAV = 'OK' and r.DATUMOR + 365 >= sysdate)" },
  { "STUD", "5750", DOCTORAL "SDSTAV + 365 < sysdate" },
  { "STUD", "5986", "SSTAV = 'P' and SDZADOSTPOPRER is not null" },
  { "STUD", "5938",
    "exists (select 1 from SPREZKUMY r join SPREZPRUCHOD s on s.IDSPREZ = r.ID where r.IDENT = SIDENT"
    " and r.STAV in ('0', '1', '12', '3', '4', '5', '6', '7') and s.DSPLNENO is null and s.LHUTA_DATUM - 5 < sysdate)" },
  { "STUD", "25", "SIDENT = 9001" },
  { "NUCHA", "2120", "exists (select 1 from UZADOSTI u where u.UIDENT = PRIHLASKA.UIDENT and u.VYSLEDEKZ = 'X')" },
  { "NUCHA", "5874", "UPLATBA in ('N', 'C') and (UZASTAVENEPRIJRIZ is null or UZASTAVENEPRIJRIZ = 'N')" },
  { "NUCHA", "57805",
    "(UOIDENT, UFAK, USKR) in (select PUOIDENT, PUFAK, PUSKR from VZDELANIPRED where PVYSL = 'X' or PVYSL is null)" },
  { "NUCHA", "57806",
    "exists (select 1 from POPLATKY where PIDENT = UIDENT and TYP = 'XNOSTRI' and STAV = 'S'"
    " and nvl(UHRAZENO, 0) < ACASTKA)" },
  { "NUCHA", "3517", "UVPR in (select KOD from VPR where KOD in ('10', '40', '50', '71', '79', '89'))" },
  { "NUCHA", "3518", "UVPRDOPLNOVACI = 'A'" },
  { "NUCHA", "3519", "UVPRPREZKUM = 'D' or UVPRPREZKUM = 'P'" },
  { "NUCHA", "3520", "UVPRPREZKUM = 'R'" },
  { "NUCHA", "3521", "(UVPR is null or UVPR = '90') and (UZASTAVENEPRIJRIZ is null or UZASTAVENEPRIJRIZ = 'N')" },
};

// Prepared conditions of a field, and fields that count something, by their names.
static constexpr ReadyList kVariants[] = {
  { "STUD", "Další aktivní studia",
    "exists (select 1 from STUDIUM o where o.SOIDENT = STUDIUM.SOIDENT and o.SIDENT <> STUDIUM.SIDENT"
    " and o.SSTAV <> 'A' and o.SSTAV <> 'Z')" },
  { "NUCHA", "Počet poplatků",
    "exists (select 1 from POPLATKY where PIDENT = UIDENT and (TYP like 'U%' or TYP = 'XNOSTRI' or VYROZUMENI = 'U')"
    " and STAV <> 'O')" },
  { "STUD", "studující", "SSTAV in ('S', 'O', 'R', 'D', 'V')" },
  { "STUD", "ukončené studium", "SSTAV = 'A' or SSTAV = 'Z'" },
  { "NUCHA", "má neschválenou přílohu",
    "exists (select 1 from UPPRILOHA where UPUIDENT = UIDENT and UPSTORNO is null"
    " and (UPSCHVALENO is null or UPSCHVALENO = 'N'))" },
  { "NUCHA", "nemá žádnou přílohu",
    "not exists (select 1 from UPPRILOHA where UPUIDENT = UIDENT and UPSTORNO is null)" },
};

static constexpr ReadyList kPublicFilters[] = {
  { "STUD", "Studující", "SSTAV in ('S', 'O', 'R', 'D', 'V')" },
  { "STUD", "Studující bakaláři", "SDRUH = 'B' and SSTAV in ('S', 'O', 'R', 'D', 'V')" },
  { "STUD", "Studující doktorandi", "SDRUH = 'D' and SSTAV in ('S', 'O', 'R', 'D', 'V')" },
  { "STUD", "Přerušená studia", "SSTAV = 'P'" },
  { "STUD", "Absolventi", "SSTAV = 'A'" },
};

namespace {
// A saved query of SELECTY with the values to give it and a statement that should return the same
// rows. Plain may be null; the query is then not run, but still counts as tried.
struct SavedList {
  const char* Name;
  std::map<QString, QString> Typed;  // values of its parameters; the others begin with their defaults
  const char* Plain;                 // of its rows: the first two columns, joined by a blank
};
}  // namespace

#define PERSONS "from STUDIUM join OSOBA on OIDENT = SOIDENT "
// Unlike in ReadyList, Plain is a whole select with one column. For the unpaid fees the day due is
// the earliest DSPLATNOSTI among instalments not in state 'F', and ASPLATNOST if there is none: a
// fee with instalments due tomorrow and next month is left out even when its ASPLATNOST lies five
// days back.
static const SavedList kQueries[] = {
  { "Studenti oboru a ročníku",
    { { "OBOR", "BMAT" }, { "ROC", "2" } },
    "select SIDENT || ' ' || OPRIJMENI " PERSONS
    "where SOBOR = 'BMAT' and SROC = '2' and SSTAV in ('S', 'O', 'R', 'D', 'V')" },
  { "Studenti podle stavu studia",
    { { "STAVY", "'P', 'V'" } },
    "select OPRIJMENI || ' ' || OJMENO " PERSONS "where SFAK = '90010' and (SSTAV = 'P' or SSTAV = 'V')" },
  { "Nezaplacené poplatky splatné do dne",
    {},
    "select OPRIJMENI || ' ' || OJMENO " PERSONS
    "join POPLATKY on PIDENT = SIDENT where SFAK = '90010'"
    " and TYP not like 'U%' and TYP <> 'XNOSTRI' and STAV = 'S' and ODPIS is null and ACASTKA > nvl(UHRAZENO, 0)"
    " and nvl((select min(DSPLATNOSTI) from POPSPLATKY i where i.IDPOP = POPLATKY.ID and i.STAV <> 'F'), ASPLATNOST)"
    " <= trunc(sysdate)" },
  { "Výsledky zkoušek předmětu",
    { { "PREDMET", "NEM11" }, { "ROK", "2026" } },
    "select OPRIJMENI || ' ' || OJMENO " PERSONS
    "join ZKOUS on ZIDENT = SIDENT where ZPOVINN = 'NEM11' and ZSKR = '2026' and ZSEM = '1'" },
  { "Počty studentů v oborech a ročnících",
    {},
    "select SOBOR || ' ' || SROC " PERSONS
    "where SFAK = '90010' and SSTAV in ('S', 'O', 'R', 'D', 'V') group by SOBOR, SROC" },
  { "Učitelé a jejich ústavy",
    {},
    "select OPRIJMENI || ' ' || OJMENO from OSOBAUZIV join UCITNUM on UOIDENT = OIDENT where UFAKULTA = '90010'" },
  { "Přihlášení uživatelů", {}, nullptr },  // names no students
};

static QString KeyOf(const QString& table) { return table == "STUD" ? "SIDENT" : "UIDENT"; }

// The keys whom the filter in force of the table names.
static QString Named(const QString& table) {
  const tCo agenda = GetTableIndex(table, true);
  // RefreshFilterState takes no argument, so the agenda has to be in FilterTable before the call.
  // The filter itself was set by putInForce; its state is brought up to date before
  // AddFilterToQuery uses it.
  FilterTable = agenda;
  RefreshFilterState();
  Query query;
  query.SetSql("select " + KeyOf(table) + " ID from " + table);
  AddFilterToQuery(query, agenda);
  QStringList keys;
  // Padding makes the order of texts the order of numbers and matches the lpad in Meant: 162
  // becomes 00162 and comes before 09001. This holds for keys of up to five digits. A key that the
  // filter returns twice stays twice, so a doubled row shows up as a difference.
  for (query.Open(); !query.Eof(); query.Next()) keys << query["ID"].Text().rightJustified(5, '0');
  keys.sort();
  return keys.join(", ");
}

// Runs a statement and joins the values of its first column, sorted, so the order in which the
// database returns rows does not matter. Duplicates stay, so two people of one name must come
// twice on both sides; no rows give an empty string.
static QString FirstColumn(const QString& sql) {
  QStringList values;
  for (Dataset& row : Rows(sql)) values << row.Fields().front()->Text();
  values.sort();
  return values.join(", ");
}

// Reads STUDIUM or PRIHLASKA without AddFilterToQuery, so the expected keys do not come from the
// code being tested. The plain condition SIDENT = 9001 gives the text 09001, as Named would.
static QString Meant(const QString& table, const QString& plain) {
  return FirstColumn("select lpad(" + KeyOf(table) + ", 5, '0') from " + (table == "STUD" ? "STUDIUM" : "PRIHLASKA") +
                     " where " + plain);
}

// The first two columns of the query's rows.
static QString Answer(const SavedList& list) {
  const QString stored = Value("select DOTAZ from SELECTY where NAZEV = :NAME", { { "NAME", list.Name } }).toString();
  QStringList problems;
  std::vector<VaultParameter> parameters = ReadVaultParameters(stored.split('\n'), problems);
  for (VaultParameter& parameter : parameters) {
    // TakeVaultValue returns something that counts as false when it accepts the value, hence the
    // negation. A parameter without an entry in Typed keeps the default that ReadVaultParameters
    // gave it.
    if (list.Typed.contains(parameter.Name)) CHECK(!TakeVaultValue(parameter, list.Typed.at(parameter.Name)));
  }
  CHECK(problems.isEmpty());
  UsersQuery query;
  // The text must be set before BindVaultValues, since the values are bound to the statement that
  // the query holds by then.
  query.SetSql(FillVaultText(parameters, VaultRunText(stored.split('\n'))).join('\n'));
  BindVaultValues(parameters, query);
  QStringList rows;
  // Joins the columns as Plain does, so the two lists can be compared as texts. A stored query
  // must have two columns at least; later ones are ignored.
  for (query.Open(); !query.Eof(); query.Next()) rows << query.Fields()[0]->Text() + ' ' + query.Fields()[1]->Text();
  rows.sort();
  return rows.join(", ");
}

static TPolozka_Row CatalogueItem(const QString& table, const QString& number) {
  QueryRows ff = Rows("select * from FF where VSELE = :TABLENAME and TYP = 'F' and CISLO = :NUMBER",
                      { { "TABLENAME", table }, { "NUMBER", number } });
  TPolozka_Row item = FilterItemFromFF(ff);
  item.aktivni = true;
  return item;
}

// Builds a demonstration database of its own, adds the near misses, then puts the filters in force
// one by one and compares the keys; the queries follow by way of Answer. At the end the names in
// the database are held against tried, so a stored condition without a case here makes the test
// fail.
TEST_CASE("lists: ready conditions, checks, filters and queries name whom their words say") {
  TestHouse house;
  const QTemporaryDir folder;
  MakeDemoDatabase(folder.filePath("office.db"), { .DifficultOffice = true });
  MainSession().AttachForTests(Connection::Open(folder.filePath("office.db"), { .Durable = false }), "REFERENT");
  ShownMessages said;
  LoadAktVazby();
  // The text is cut at semicolons, so no literal in it may contain one, and the last statement
  // goes without one, as split would otherwise hand an empty statement to Run. The order matters
  // too: the update of OBDRZENO and the SPREZPRUCHOD rows rely on SPREZKUMY rows put in earlier.
  for (const QString& statement : QString(kNearMisses).split(';')) MainSession().Run(statement);

  // Entries must have the very form that the closing select builds: table, blank, number or name,
  // such as STUD 5742, and for saved queries the name alone.
  QStringList tried;
  const auto compare = [&](const ReadyList& list, const std::function<void(tCo agenda)>& putInForce) {
    const QString table = list.Table;
    CAPTURE(table);
    CAPTURE(std::string(list.Name));
    putInForce(GetTableIndex(table, true));
    const QString named = Named(table);
    CHECK(named == Meant(table, list.Plain));
    // Two empty lists would be equal too and prove nothing, so at least one person has to be
    // named.
    CHECK(named != "");
    tried << table + ' ' + list.Name;
  };
  for (const ReadyList& list : kConditions) {
    compare(list, [&](tCo agenda) {
      // The whole list of items is replaced, so the condition of the case before does not stay in
      // force beside the new one.
      CurrentFilterHolder.GetValue(agenda).Polozky = { CatalogueItem(list.Table, list.Name) };
    });
  }
  for (const ReadyList& list : kVariants) {
    compare(list, [&](tCo agenda) {
      TPolozka_Row item{ .typ = "F", .aktivni = true };
      // A variant brings a finished condition. A field of type 'I' brings an expression for a
      // number, which becomes a condition with > 0 added: Počet poplatků so names the applications
      // with at least one counted fee. The search goes by name alone, without the table.
      item.SQLDotaz = Value(R"(
        select SQL from VARIANTY where NAZEV = :NAME
         union all select SQL || ' > 0' from FF where DTYP = 'I' and NAZEV = :NAME)",
                            { { "NAME", list.Name } })
                          .toString();
      CurrentFilterHolder.GetValue(agenda).Polozky = { item };
    });
  }
  for (const ReadyList& list : kPublicFilters) {
    compare(list, [&](tCo agenda) {
      LoadSavedFilter(Value("select FILTRID from FILTRY where NAZEV = :NAME", { { "NAME", list.Name } }).toInt(),
                      agenda);
    });
  }
  for (const SavedList& list : kQueries) {
    CAPTURE(std::string(list.Name));
    tried << list.Name;
    if (!list.Plain) continue;
    const QString answer = Answer(list);
    CHECK(answer == FirstColumn(list.Plain));
    CHECK(answer != "");
  }
  // Whoever adds one says here whom it names.
  for (Dataset& row : Rows(R"(
         select VSELE || ' ' || CISLO from FF where TYP = 'F' and SQL <> '-' union all
         select TABULKA || ' ' || NAZEV from VARIANTY union all
         select TABULKA || ' ' || NAZEV from FILTRY where VEREJNY = 'T' and SLOZKA is null union all
         select NAZEV from SELECTY)"))
    CHECK(tried.contains(row.Fields().front()->Text()));
}

// The codes come from STAV itself, so a state added there is tried without a change here. Study 1
// is put into each state in turn, and the SSTUDUJE that STUD then shows is held against
// IsStudying.
TEST_CASE("lists: the database and the programs agree who studies") {
  TestHouse house;
  for (const QString& state : house.Rows("select KOD from STAV order by KOD")) {
    CAPTURE(state);
    Change("update STUDIUM set SSTAV = :STATE where SIDENT = 1", { { "STATE", state } });
    // Two truth values are compared, so whatever SSTUDUJE holds other than 'A', an empty text
    // included, counts as not studying.
    CHECK((house.Value("select SSTUDUJE from STUD where SIDENT = 1") == "A") == IsStudying(state));
  }
}
