// What users compose of filters, as the SQL that the database gets: every kind of condition on every field of the
// catalogue.
#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "database/demo/demo_database.h"
#include "domain/appeals/appeal_record.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filter_sql_builder.h"
#include "platform/data/query.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"

// The three keys pick one row of FF. A path is given for a field reached over a link, such as
// ZKOUS.POVINN, and stays empty for a field of the filtered table itself.
static TPolozka_Row CatalogueItem(const QString& table, const QString& number, const QString& type = "P",
                                  const QString& path = {}) {
  Query ff;
  ff.SetSql("SELECT * FROM FF WHERE VSELE = :T AND CISLO = :N AND TYP = :TYP");
  ff.Params = { { "T", table }, { "N", number }, { "TYP", type } };
  ff.Open();
  TPolozka_Row item = FilterItemFromFF(ff, path);
  item.aktivni = true;
  return item;
}

// Works on copies and returns the item, so calls can be nested to give one item several
// conditions. Promenna is set before the SQL is built, because BuildConditionSql gets the
// condition with it. Flags such as negace may be set on the result afterwards.
static TPolozka_Row With(TPolozka_Row item, TPodm_Row condition) {
  condition.Promenna = item.DTyp == "V" ? "#POCET#" : item.DTyp == "G" ? "" : item.SQLDotaz;
  condition.SQL = BuildConditionSql(condition, item);
  item.podminky.push_back(condition);
  return item;
}

// Replaces all items of the table, so nothing is carried over from an earlier call.
// RefreshFilterState takes no argument and has to be told the table through FilterTable first. A
// sort left in CurrentSortHolder stays there, so callers clear it themselves.
static int CountSelected(const std::vector<TPolozka_Row>& items, tCo table) {
  CurrentFilterHolder.GetValue(table).Polozky = items;
  FilterTable = table;
  RefreshFilterState();
  Query query;
  // Teachers are read from ZAM, not from the name listed in TableNames.
  query.SetSql(QString("select * from ") + (table == tbUCIT ? "ZAM" : TableNames[size_t(table)]));
  AddFilterToQuery(query, table);
  query.Open();
  return query.Count();
}

TEST_CASE("filters: every kind of condition on every field of the catalogue runs, and so does every sort") {
  TestHouse house;
  const QTemporaryDir folder;
  MakeDemoDatabase(folder.filePath("demo.db"), { .Studies = 30, .Applications = 20 });
  // From here queries go to the demo database, so the catalogue and the link data below have to be
  // read after this line.
  MainSession().AttachForTests(Connection::Open(folder.filePath("demo.db"), { .Durable = false }), "REFERENT");
  LoadAktVazby();
  // Without this right a filter on ZDRAVOMEZ selects nobody and shows a message, so its fields
  // would not really be tried.
  CurrentRights.akZdravOmez = 1;
  Query ff;
  ff.SetSql("SELECT * FROM FF WHERE TYP IN ('P', 'F') AND FUSED = 'T' AND SQL <> '-' ORDER BY BCISLO");
  for (ff.Open(); !ff.Eof(); ff.Next()) {
    const tCo table = GetTableIndex(ff["VSELE"].Text(), true);
    TPolozka_Row item = FilterItemFromFF(ff);
    item.aktivni = true;
    CAPTURE(item.nazev);
    // Items of type F bring a ready condition of their own and need no value from the user.
    if (item.typ == "F") {
      CHECK_NOTHROW(CountSelected({ item }, table));
      continue;
    }
    const bool date = item.DTyp == "D", number = item.DTyp == "I" || item.DTyp == "V" || item.DPodTyp == "R";
    // The value has to fit the type of the field. Texts get an apostrophe, already doubled as in a
    // stored value, and a pattern with both wildcards of LIKE.
    const QString value = item.DTyp == "G" ? "7"
                          : date           ? "1.2.2024"
                          : number         ? "2024"
                                           : "O''Neil",
                  pattern = date || number || item.DTyp == "G" ? value : "a_b%";
    // Covers a code, an exact and a partial match, a closed and a half-open interval, a list entry
    // and a list range. Dates and numbers get the exact match in place of the partial one, and
    // ListCode picks the relation that belongs to the pattern.
    const TPodm_Row conditions[] = {
      { .Hodnota1 = value, .Typ = ckCode },
      { .Relace = "RDP", .Hodnota1 = value, .Typ = ckMatch },
      { .Relace = date || number ? "RDP" : "ONN", .Hodnota1 = value, .Typ = ckMatch },
      { .Relace = "VV", .Hodnota1 = value, .Hodnota2 = value, .Typ = ckInterval },
      { .Relace = "NV", .Hodnota2 = value, .Typ = ckInterval },
      { .Relace = ListCode(pattern, {}), .Hodnota1 = pattern, .Typ = ckList },
      { .Relace = "RR", .Hodnota1 = value, .Hodnota2 = value, .Typ = ckList },
    };
    for (const TPodm_Row& condition : conditions) {
      if (item.DTyp == "G" && condition.Relace == "ONN") continue;
      CAPTURE(condition.Typ);
      CHECK_NOTHROW(CountSelected({ With(item, condition) }, table));
    }
    // Puts a match and an interval into one item and negates them together, which needs other
    // brackets than a single condition. Counts (DTyp V) are not asked to be empty.
    TPolozka_Row negated = With(With(item, conditions[1]), conditions[3]);
    negated.negace = true;
    if (item.DTyp != "V") negated.nevyplneno = true;
    CHECK_NOTHROW(CountSelected({ negated }, table));
    // Fields without IUSED are not tried as sorts.
    if (ff["IUSED"].IsNull()) continue;
    // The reference points into the holder, so the change on the next line applies to the sort in
    // force.
    TTrideniN_Row& sort = CurrentSortHolder.GetValue(table) = FieldSort(item.cislo, table);
    sort.Polozky.at(0).TrNazev = sort.Polozky[0].TrCiselnik;
    CHECK_NOTHROW(CountSelected({}, table));
    // Clears the sort, or the conditions of the next field would run with the sort of this one.
    sort = {};
  }
  for (const QString& row : house.Rows("select VSELE, CISLO, KODY from FF where TYP = 'I' order by BCISLO")) {
    CAPTURE(row);
    const TTrideniN_Row sort = PredefinedSort(row.section('|', 1, 1), GetTableIndex(row.section('|', 0, 0), true));
    // KODY lists the fields with semicolons between them, so two semicolons mean three items in
    // the sort.
    CHECK(sort.Polozky.size() == row.count(';') + 1);
  }
}

TEST_CASE("filters: texts of conditions") {
  TestHouse house;
  TPolozka_Row text, number, date;
  text.typ = number.typ = date.typ = "P";
  text.SQLDotaz = number.SQLDotaz = date.SQLDotaz = "col";
  number.DTyp = "I";
  number.DPodTyp = "i";
  date.DTyp = date.DPodTyp = "D";
  // The copies are taken after the types are set: free is still a number field and differs from
  // number only in DPodTyp, "I" instead of "i". That alone decides whether a 5 is written as 5 or
  // as '5'.
  TPolozka_Row name = text, free = number;
  name.Translit = true;
  free.DPodTyp = "I";
  // An upper date bound reaches to 23:59:59 of its day, even when midnight was typed. A text range
  // up to C takes in everything that begins with C but not with Ch, a letter of its own in Czech.
  // A list value without letters, such as 0012, is compared without UPPER, and "5 or 1=1" is no
  // number, so it becomes a quoted text. An interval without bounds gives no SQL.
  const struct {
    const TPolozka_Row& Item;
    TPodm_Row Condition;
    const char *Sql, *Text;
  } cases[] = {
    { text,
      { .Relace = "ONN", .Hodnota1 = "nov", .Typ = ckMatch },
      "UPPER(CONVERT(col,'US7ASCII')) like UPPER(CONVERT('%nov%','US7ASCII'))",
      "~%nov%" },
    { text, { .Relace = "ZP", .Hodnota1 = "nov", .Typ = ckMatch }, "col like 'nov%'", "nov%" },
    { name,
      { .Relace = "ONN", .Hodnota1 = "nov", .Typ = ckMatch },
      "col IN(SELECT * FROM TABLE(search_osoba_translit('nov',0,0)))",
      "~%nov%" },
    { text,
      { .Relace = "VV", .Hodnota1 = "A", .Hodnota2 = "C", .Typ = ckInterval },
      "NLSSORT(col,'NLS_SORT=xczech')>=NLSSORT('A','NLS_SORT=xczech')"
      " and (NLSSORT(col,'NLS_SORT=xczech')<=NLSSORT('C','NLS_SORT=xczech') or Upper(Convert(col,'US7ASCII')) like Upper('C%')"
      " and not Upper(Convert(col,'US7ASCII')) like Upper('Ch%'))",
      "<A..C>" },
    { date,
      { .Relace = "NV", .Hodnota2 = "1.5.2024", .Typ = ckInterval },
      "col<=TO_DATE(\"01.05.2024 23:59:59\",\"DD.MM.YYYY HH24:MI:SS\")",
      "(-N..1.5.2024>" },
    { date,
      { .Relace = "NV", .Hodnota2 = "01.05.2024 00:00:00", .Typ = ckInterval },
      "col<=TO_DATE(\"01.05.2024 23:59:59\",\"DD.MM.YYYY HH24:MI:SS\")",
      "(-N..01.05.2024 00:00:00>" },
    { text, { .Relace = "VV", .Typ = ckInterval }, "", nullptr },
    { text, { .Relace = "RX", .Hodnota1 = "Jan.N", .Typ = ckList }, "UPPER(col) = UPPER('Jan.N')", "Jan.N" },
    { text, { .Relace = "RX", .Hodnota1 = "0012", .Typ = ckList }, "col = '0012'", "0012" },
    { number, { .Relace = "RX", .Hodnota1 = "5", .Typ = ckList }, "col = 5", "5" },
    { free, { .Relace = "RX", .Hodnota1 = "5", .Typ = ckList }, "col = '5'", "5" },
    { number, { .Relace = "RX", .Hodnota1 = "5 or 1=1", .Typ = ckList }, "col = '5 or 1=1'", "5 or 1=1" },
    { text,
      { .Relace = "RR", .Hodnota1 = "a", .Hodnota2 = "b", .Typ = ckList },
      "(NLSSORT(col,'NLS_SORT=xczech')>=NLSSORT('a','NLS_SORT=xczech')"
      " and (NLSSORT(col,'NLS_SORT=xczech')<=NLSSORT('b','NLS_SORT=xczech')"
      " or Upper(Convert(col,'US7ASCII')) like Upper('b%')))",
      "<a..b>" },
  };
  for (const auto& each : cases) {
    TPodm_Row condition = each.Condition;
    condition.Promenna = "col";
    CHECK(BuildConditionSql(condition, each.Item) == QString(each.Sql));
    // A null text means that only the SQL of this case is checked.
    if (each.Text) CHECK(ConditionText(condition) == QString(each.Text));
  }
}

TEST_CASE("filters: what is typed arrives as it was typed") {
  TestHouse house;
  const TPolozka_Row name = CatalogueItem("STUD", "34");
  // The same note is searched through a written expression, where the typed value takes the place
  // of "@INPUT".
  TPolozka_Row expression = name;
  expression.DTyp = "G";
  expression.SQLDotaz = "SIDENT in (select SIDENT from STUDIUM where SPOZN \"@INPUT\")";
  for (const QString typed : { "O'Neil", "''", "\"uvozovky\"", "\"\"", "'\" or 1=1 --", "a@b.cz", "~vlnka~", "100 %",
                               "dva\nřádky", "\"@ZKOUS\"", "\\", "{*x*}", "ZAVINAC", "'ZAVINAC'@ZAVINA'||'C" }) {
    CAPTURE(typed);
    Query note;
    // The note is written through a parameter, so the database holds exactly what was typed and
    // the filter has to find that. It goes to the one study with the lowest SIDENT, hence a count
    // of 1 throughout.
    note.SetSql("UPDATE STUDIUM SET SPOZN = :TEXT WHERE SIDENT = (SELECT MIN(SIDENT) FROM STUDIUM)");
    note.Params["TEXT"].Value = typed;
    note.Execute();
    // Matches are given the value in its stored form, made by StoredValue, while the codes further
    // down take the raw text and have to quote it themselves.
    CHECK(CountSelected({ With(name, { .Relace = "RDP", .Hodnota1 = StoredValue(typed), .Typ = ckMatch }) }, tbSTUD) ==
          1);
    CHECK(CountSelected({ With(name, { .Relace = "ONN", .Hodnota1 = StoredValue(typed), .Typ = ckMatch }) }, tbSTUD) ==
          1);
    CHECK(CountSelected({ With(name, { .Hodnota1 = typed, .Typ = ckCode }) }, tbSTUD) == 1);
    CHECK(CountSelected({ With(expression, { .Hodnota1 = typed, .Typ = ckCode }) }, tbSTUD) == 1);
  }
  house.Run("UPDATE STUDIUM SET SPOZN = 'REFERENT' WHERE SIDENT = (SELECT MIN(SIDENT) FROM STUDIUM)");
  // In this field #JA does not stand for REFERENT, so the note just written is not found.
  CHECK(CountSelected({ With(name, { .Relace = "RDP", .Hodnota1 = "#JA", .Typ = ckMatch }) }, tbSTUD) == 0);
}

TEST_CASE("filters: arguments of a variant are values, inside a literal and outside") {
  TestHouse house;
  TPolozka_Row variant;
  variant.typ = "P";
  // The first value is in stored form, with its apostrophe doubled already; the double quote still
  // has to be doubled.
  const TPodm_Row condition{ .Hodnota1 = "O''x\"", .Hodnota2 = "12", .Typ = ckVariantWithArguments };
  // The digit after the letter is a width, and 0 leaves the value as it is: @N4Y pads 12 to four
  // characters, @C2X cuts the first value to O and its apostrophe, which is written as two. Quotes
  // are added only outside a literal and only when the value is not a number. With three names,
  // the first two take Hodnota1 and the last one Hodnota2.
  const struct {
    const char *Sql, *Expected;
  } cases[] = {
    { "a = \"@C0JMÉNO\" and b = @N0ROK", "a = \"O''x\"\"\" and b = 12" },
    { "@N0X + @N0Y + @N0Z", "'O''x\"\"' + 'O''x\"\"' + 12" },
    { "a = @C0X or c = @N4Y", "a = 'O''x\"\"' or c = 12  " },
    { "a like '%@C0X%' and b in (\"@C2X\", @N0X)", "a like '%O''x\"\"%' and b in (\"O''\", 'O''x\"\"')" },
  };
  for (const auto& each : cases) {
    variant.SQLDotaz = each.Sql;
    CHECK(BuildConditionSql(condition, variant) == QString(each.Expected));
  }
}

TEST_CASE("filters: conditions on linked tables count the rows that meet them") {
  // Study 999999 has the highest SIDENT and gets the exam in FYZ, the lowest one the exam in MAT.
  // Both names begin with "Zvl", but FYZ was valid only until 2019 and the exams are of 2024.
  TestHouse house(
      "INSERT INTO STUDIUM (SIDENT, SOIDENT, SSTAV, SDRUH) VALUES (999999, 1, 'S', 'B');"
      "INSERT INTO ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR) SELECT MIN(SIDENT), '00090', '1', 'MAT', 2024"
      " FROM STUDIUM;"
      "INSERT INTO ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR) SELECT MAX(SIDENT), '00090', '1', 'FYZ', 2024"
      " FROM STUDIUM;"
      "INSERT INTO POVINN (POVINN, PNAZEV, VPLATIOD, VPLATIDO)"
      " VALUES ('MAT', 'Zvláštní předmět', 2020, 9999), ('FYZ', 'Zvláštní dříve', 2000, 2019)");
  LoadAktVazby();
  const TPolozka_Row subject =
      With(CatalogueItem("ZKOUS", "1", "P", "ZKOUS"), { .Relace = "RDP", .Hodnota1 = "MAT", .Typ = ckMatch });
  const TPolozka_Row subjectName =
      With(CatalogueItem("POVINN", "2", "P", "ZKOUS.POVINN"), { .Relace = "ZDP", .Hodnota1 = "Zvl", .Typ = ckMatch });
  const TPolozka_Row exams = With(CatalogueItem("STUD", "9502"), { .Relace = "RX", .Hodnota1 = "0", .Typ = ckList });
  CHECK(CountSelected({ subject }, tbSTUD) == 1);
  // Just the study with MAT is found, as the name of FYZ no longer applied in the year of its
  // exam.
  CHECK(CountSelected({ subjectName }, tbSTUD) == 1);
  CHECK(CountSelected({ subject, subjectName }, tbSTUD) == 1);
  // Two studies have an exam at all, so the rest have a count of zero.
  CHECK(CountSelected({ exams }, tbSTUD) == house.Value("SELECT COUNT(*) - 2 FROM STUD").toInt());
  const TPolozka_Row subjects =
      With(CatalogueItem("ZKOUS", "9514", "P", "ZKOUS"), { .Relace = "RX", .Hodnota1 = "1", .Typ = ckList });
  CHECK(CountSelected({ subjects }, tbSTUD) ==
        house.Value("SELECT COUNT(DISTINCT ZIDENT) FROM ZKOUS WHERE ZPOVINN <> 'FYZ'").toInt());
  // None of MAT.
  CHECK(CountSelected({ subject, exams }, tbSTUD) == house.Value("SELECT COUNT(*) - 1 FROM STUD").toInt());
}

TEST_CASE(
    "filters: ranges and sorts of groups, numbered applicants and diplomas follow their numbers, though they are texts") {
  // Studies 901 to 912 get the numbers 1 to 12, and 904 then has 4B instead of 4. Other studies
  // have none, so they cannot enter the counts. FF serves merely as a source of twelve rows.
  TestHouse house(R"(
    update STUDIUM set SKRUH = null, SSTCISLO = null, SDIPLM = null;
    insert into OSOBA (OIDENT) values (901);
    insert into STUDIUM (SIDENT, SOIDENT, SKRUH, SSTCISLO, SDIPLM)
      select 900 + rownum, 901, rownum, rownum, rownum from FF where rownum <= 12;
    update STUDIUM set SKRUH = '4B', SSTCISLO = '4B', SDIPLM = '4B' where SIDENT = 904)");
  // As numbers, 1 to 5 gives 1, 2, 3, 4B and 5; as texts it would take in 10, 11 and 12 too. NN
  // leaves out both ends, so 1 to 12 gives the ten from 2 to 11. A letter decides only between
  // equal numbers: 4B lies between 4A and 4C.
  const struct {
    TPodm_Row Condition;
    int Groups;
  } cases[] = {
    { { .Relace = "VV", .Hodnota1 = "1", .Hodnota2 = "5", .Typ = ckInterval }, 5 },
    { { .Relace = "NN", .Hodnota1 = "1", .Hodnota2 = "12", .Typ = ckInterval }, 10 },
    { { .Relace = "RR", .Hodnota1 = "8", .Hodnota2 = "11", .Typ = ckList }, 4 },
    { { .Relace = "VV", .Hodnota1 = "4A", .Hodnota2 = "4C", .Typ = ckInterval }, 1 },
  };
  for (const auto& each : cases) {
    for (const char* numbers : { "17", "11081", "11128" })
      CHECK(CountSelected({ With(CatalogueItem("STUD", numbers), each.Condition) }, tbSTUD) == each.Groups);
  }
  CurrentSortHolder.GetValue(tbSTUD) = FieldSort("17", tbSTUD);
  // Sorted as texts, 10, 11 and 12 would come right after 1.
  CHECK(house.Rows("select SKRUH from STUD where SKRUH is not null order by " + CurrentSortHolder.GetSQLOrderBy(tbSTUD))
            .join(' ') == "1 2 3 4B 5 6 7 8 9 10 11 12");
}

TEST_CASE("filters: people who are divided by the first letters of their surnames are each in one part") {
  // The six people are the only ones with a study. CISLO is a text, so between '1' and '6' would
  // also let in numbers such as 12, and the length keeps those out.
  TestHouse house(R"(
    delete from STUDIUM;
    insert into OSOBA (OIDENT, OPRIJMENI) select 900 + CISLO, decode(CISLO, '1', 'Cibulka', '2', 'Čermák', '3', 'Ďurica',
      '4', 'Chalupa', '5', 'Šťastný', '6', 'Žák') from FF where VSELE = 'STUD' and TYP = 'P' and CISLO between '1' and '6'
      and length(CISLO) = 1;
    insert into STUDIUM (SIDENT, SOIDENT) select OIDENT, OIDENT from OSOBA where OIDENT between 901 and 906)");
  // The first four parts hold 2, 1, 2 and 1 people, six in all, so nobody is missing or counted
  // twice. Chalupa belongs to CH and not to C, Čermák falls under C as well as under Č alone, but
  // Cibulka is not in Č.
  const std::pair<const char*, int> parts[] = { { "A-C", 2 }, { "D-H", 1 }, { "CH-S", 2 }, { "T-Z", 1 }, { "Č-Č", 1 } };
  for (const auto& [part, people] : parts) {
    CAPTURE(part);
    const TPodm_Row range{ .Relace = "RR",
                           .Hodnota1 = QString(part).section('-', 0, 0),
                           .Hodnota2 = QString(part).section('-', 1),
                           .Typ = ckList };
    CHECK(CountSelected({ With(CatalogueItem("STUD", "2"), range) }, tbSTUD) == people);
  }
}

TEST_CASE("filters: the university's ways of being admitted are joined by OR") {
  TestHouse house;
  CurrentFilterHolder.GetValue(tbNUCHA).Polozky = { CatalogueItem("NUCHA", "3518", "F"),
                                                    CatalogueItem("NUCHA", "2120", "F"),
                                                    CatalogueItem("NUCHA", "3520", "F") };
  // Two of the three items share one bracket with OR and the third is added with AND. The
  // comparison is exact, line breaks included.
  CHECK(CurrentFilterHolder.GetSQLWhere(tbNUCHA) ==
        "(((UVPRDOPLNOVACI = \"A\") OR (UVPRPREZKUM = \"R\")\n)"
        " AND (UIDENT in (select UIDENT from UZADOSTI where VYSLEDEKZ = \"X\"))\n)");
}

TEST_CASE("filters: each link counts the rows of its own record and no others") {
  // Study 901 is of person 902, study 902 of person 901; applications have the same numbers.
  TestHouse house(R"(
    insert into OSOBA (OIDENT) values (901), (902);
    insert into STUDIUM (SIDENT, SOIDENT) values (901, 902), (902, 901);
    insert into PRIHLASKA (UIDENT, UOIDENT) values (901, 902), (902, 901))");
  LoadAktVazby();
  CurrentRights.akZdravOmez = 1;
  // Rows are added to those of the links before and are not removed. So the UPRIZ fee of applicant
  // 901 is already there when 9505 is tried again, and study 901 must still have one fee. In the
  // same way UPPRILOHA (901, null) belongs to study 901 and must not be counted for application
  // 901. In HIST, rows with HTAB 'O' carry the number of the person, so (902, 'O') is the one of
  // study 901.
  const struct {
    tCo Table;
    const char *Number, *Rows;  // the first one belongs to 901
  } links[] = {
    { tbSTUD, "9502", "ZKOUS (ZIDENT, ZMARX, ZNSEM) values (901, '1', '1'), (902, '1', '1')" },
    { tbSTUD, "9503", "HIST (HIDENT, HTAB) values (902, 'O'), (901, 'O'), (902, 'S')" },
    { tbSTUD, "9504", "DIPL (DIDENT) values (901), (902)" },
    { tbSTUD, "9505", "POPLATKY (PIDENT, TYP) values (901, 'SDE'), (902, 'SDE'), (902, 'XNOSTRI')" },
    { tbNUCHA, "12902", "POPLATKY (PIDENT, TYP) values (901, 'UPRIZ')" },
    { tbSTUD, "9505", "POPLATKY (PIDENT, TYP) values (903, 'SDE')" },
    { tbSTUD, "9506", "UPPRILOHA (UPSIDENT, UPUIDENT) values (901, 902), (902, 901)" },
    { tbNUCHA, "9511", "UPPRILOHA (UPSIDENT, UPUIDENT) values (901, null)" },
    { tbSTUD, "9507", "DORUCOVANI (SIDENT, UIDENT) values (901, 902), (902, 901)" },
    { tbNUCHA, "9512", "DORUCOVANI (SIDENT, UIDENT) values (901, null)" },
    { tbSTUD, "9508", "STIP (SIDENT) values (901), (902)" },
    { tbSTUD, "9515", "SPREZKUMY (IDENT, UIDENT, STAV) values (901, null, '0'), (-1, 901, '0')" },
    { tbSTUD, "9516", "SZZKOUS (SID) values (901), (902)" },
    { tbSTUD, "9517", "PUBLIKACE (PUSIDENT) values (901), (902)" },
    { tbSTUD, "9519", "PZAPIS (PZSIDENT) values (901), (902)" },
    { tbSTUD, "9530", "STAZ2STUD (SIDENT) values (901), (902)" },
    { tbSTUD, "9518", "ZDRAVOMEZ (ZOSIDENT, ZOUIDENT) values (901, null), (902, 901)" },
  };
  // The first item narrows the list to record 901 and the second asks for a count of exactly one,
  // so a row that is missed and a row too many both fail.
  const auto hasOneRow = [](tCo table, const QString& number) {
    const TPolozka_Row record = With(CatalogueItem(TableNames[table], "1"), { .Hodnota1 = "901", .Typ = ckCode });
    const TPolozka_Row one =
        With(CatalogueItem(TableNames[table], number), { .Relace = "RX", .Hodnota1 = "1", .Typ = ckList });
    return CountSelected({ record, one }, table) == 1;
  };
  for (const auto& link : links) {
    CAPTURE(std::string(link.Rows));
    house.Run(QString("insert into ") + link.Rows);
    CHECK(hasOneRow(link.Table, link.Number));
    // So begins the label of the list.
    CHECK(CatalogueItem(TableNames[link.Table], link.Number).Nadpis.contains("počet", Qt::CaseInsensitive));
  }
  ShownMessages said;
  CurrentRights.akZdravOmez = 0;
  // The rows are still there, but without the right the condition selects nobody and the user is
  // told why.
  CHECK_FALSE(hasOneRow(tbSTUD, "9518"));
  CHECK(said.Take().starts_with("Máte nastavený filtr na údaje z tabulky"));
}

TEST_CASE(
    "filters: the ready conditions on fees find who owes after the due day, not the applicant of the same number") {
  // Fees 1 and 2 are of studies and fall due a day apart, so a count of one tells them from each
  // other. Fees 3 and 4 have types of applicants, whose numbers are also those of studies, and fee
  // 5 differs in its state. All five are changed today and partly paid, so only type, state and
  // due day can set them apart.
  TestHouse house(R"(
    update KVIRREAL set STAV = 'N' where KVIR_ID = 15010;
    delete from POPLATKY; delete from POPSPLATKY;
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ASPLATNOST) values
      (1, 1, 'SDE', 'S', '20.12.2026'), (2, 2, 'SDE', 'S', '21.12.2026'), (3, 3, 'XNOSTRI', 'S', '1.12.2026'),
      (4, 4, 'UPRIZ', 'S', '1.12.2026'), (5, 5, 'SDE', 'O', '1.12.2026');
    update POPLATKY set DZMENYCASTKY = sysdate, ACASTKA = 900, UHRAZENO = 100;
    insert into POPSPLATKY (ID, IDPOP, STAV, DSPLATNOSTI)
      select ID, ID, decode(ID, 1, 'C', 'S'), ASPLATNOST from POPLATKY)");
  const auto found = [](const QString& number) {
    return CountSelected({ CatalogueItem("STUD", number, "F") }, tbSTUD);
  };
  CHECK(found("22") == 1);    // a fee
  CHECK(found("5490") == 1);  // an instalment, partly paid
  // Fees 1 and 2 remain; the due day does not matter here.
  CHECK(found("18") == 2);    // a changed fee
}

TEST_CASE("filters: type and state of an applicant's fee are those of one fee") {
  // Application 901 has both the type UPRIZ and the state S, but on two different fees. Only 902
  // has them on one.
  TestHouse house(R"(
    insert into OSOBA (OIDENT) values (901);
    insert into PRIHLASKA (UIDENT, UOIDENT) values (901, 901), (902, 901), (903, 901);
    delete from POPLATKY;
    insert into POPLATKY (PIDENT, TYP, STAV) values
      (901, 'UPRIZ', 'F'), (901, 'XNOSTRI', 'S'), (902, 'UPRIZ', 'S'), (903, 'XNOSTRI', 'F'))");
  const TPolozka_Row admission = With(CatalogueItem("NUCHA", "12903"), { .Hodnota1 = "UPRIZ", .Typ = ckCode }),
                     open = With(CatalogueItem("NUCHA", "12904"), { .Hodnota1 = "S", .Typ = ckCode });
  // One is negated with a condition, the other negated with none, which must not limit anything.
  TPolozka_Row another = admission, anyOther = CatalogueItem("NUCHA", "12903");
  another.negace = anyOther.negace = true;
  const auto found = [](std::vector<TPolozka_Row> items, const QString& application) {
    items.push_back(With(CatalogueItem("NUCHA", "1"), { .Hodnota1 = application, .Typ = ckCode }));
    return CountSelected(items, tbNUCHA);
  };
  // Together the two items have to hold for the same fee, in either order, so 901 drops out.
  // Negated alone, the type means that the application has no UPRIZ fee at all, which leaves 903.
  // Negated beside the state, it means some other fee in that state, which 901 has.
  for (const auto& [items, applications] : { std::pair(std::vector{ admission }, "901, 902"),
                                             { { open }, "901, 902" },
                                             { { admission, open }, "902" },
                                             { { open, admission }, "902" },
                                             { { another, open }, "901" },
                                             { { anyOther, open }, "901, 902" },
                                             { { another }, "903" } }) {
    QStringList selected;
    // Applications are asked about one at a time, so the result says which ones were found and not
    // just how many.
    for (const char* application : { "901", "902", "903" }) {
      if (found(items, application)) selected << application;
    }
    CHECK(selected.join(", ") == applications);
  }
}

TEST_CASE("filters: what was removed or cancelled is only counted for who asks for it") {
  // Every linked row of study 901 is one that a plain count has to pass over, so each count below
  // must be zero although the row exists.
  TestHouse house(R"(
    insert into OSOBA (OIDENT) values (901);
    insert into STUDIUM (SIDENT, SOIDENT) values (901, 901);
    insert into POPLATKY (PIDENT, TYP, STAV) values (901, 'SDE', 'O');
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, STORNO) values (901, 'STORNO', 'A');
    insert into UPPRILOHA (UPSIDENT, UPSTORNO) values (901, 'T');
    insert into DIPL (DIDENT, DTYP, DUZAVRENO, DEXPORT) values (901, 'B', 'W', 'N');
    insert into HIST (HIDENT, HTAB, HTRIDA) values (901, 'S', '8'))");
  LoadAktVazby();
  const TPolozka_Row record = With(CatalogueItem("STUD", "1"), { .Hodnota1 = "901", .Typ = ckCode });
  for (const char* link : { "9505", "9507", "9506", "9503", "9504" }) {
    CAPTURE(std::string(link));
    const TPolozka_Row none = With(CatalogueItem("STUD", link), { .Relace = "RX", .Hodnota1 = "0", .Typ = ckList });
    CHECK(CountSelected({ record, none }, tbSTUD) == 1);
  }
  const TPolozka_Row kind =
      With(CatalogueItem("DORUCOVANI", "1", "P", "DORUCOVANI"), { .Hodnota1 = "STORNO", .Typ = ckCode });
  // A condition on the type alone still passes over the cancelled delivery. Once STORNO itself is
  // asked for, the same row counts.
  CHECK(CountSelected({ record, kind }, tbSTUD) == 0);
  const TPolozka_Row cancelled =
      With(CatalogueItem("DORUCOVANI", "13712", "P", "DORUCOVANI"), { .Hodnota1 = "A", .Typ = ckCode });
  CHECK(CountSelected({ record, kind, cancelled }, tbSTUD) == 1);
  const TPolozka_Row archived = With(CatalogueItem("DIPL", "13422", "P", "DIPL"), { .Hodnota1 = "N", .Typ = ckCode });
  CHECK(CountSelected({ record, archived }, tbSTUD) == 1);
  // The same diploma now has another state and no DEXPORT, so the plain count takes it in.
  house.Run("update DIPL set DUZAVRENO = 'V', DEXPORT = null where DIDENT = 901");
  // NN leaves out its bounds, and with no upper one this means more than zero.
  const TPolozka_Row some = With(CatalogueItem("STUD", "9504"), { .Relace = "NN", .Hodnota1 = "0", .Typ = ckInterval });
  CHECK(CountSelected({ record, some }, tbSTUD) == 1);
}

TEST_CASE("filters: an empty field is not the value either") {
  // Study 1 gets Z, study 2 gets S and the others stay empty, since decode without a default gives
  // null.
  TestHouse house("update STUDIUM set SNSTAV = decode(SIDENT, 1, 'Z', 2, 'S'), SDOSTAV = null");
  TPolozka_Row leaving = With(CatalogueItem("STUD", "28"), { .Hodnota1 = "Z", .Typ = ckCode });
  leaving.negace = true;
  // In SQL a comparison with null is not true, so a bare "not equal" would lose the studies with
  // an empty field. They have to be found here, all but study 1.
  CHECK(CountSelected({ leaving }, tbSTUD) == house.Value("select count(*) - 1 from STUD").toInt());
  CHECK(ConditionsText(leaving) == "Ne()");
  leaving.vyplneno = true;
  // Asking for a filled field as well leaves study 2 alone.
  CHECK(CountSelected({ leaving }, tbSTUD) == 1);
  leaving.vyplneno = false;
  leaving.Vazba = "STUD";
  // The condition has no PodminkaText, so the brackets are empty. On a link the negation is worded
  // differently, because it speaks of another row.
  CHECK(ConditionsText(leaving) == "Jiné než ()");
}

TEST_CASE("filters: who has no mark is found like who has lost it") {
  // In SDIPLNE study 1 has A, study 2 has N and the rest nothing. The other two marks have an N
  // for study 1 and are empty elsewhere.
  TestHouse house(R"(
    update STUDIUM set SDIPLNE = decode(SIDENT, 1, 'A', 2, 'N'), SSIGN = decode(SIDENT, 1, 'N'), STERMOK = decode(SIDENT, 1, 'N'))");
  const int all = house.Value("select count(*) from STUD").toInt();
  for (const TPodm_Row& no : { TPodm_Row{ .Relace = "ZDP", .Hodnota1 = "N", .Typ = ckMatch },
                               { .Relace = "RX", .Hodnota1 = "N", .Typ = ckList } }) {
    TPolozka_Row comes = With(CatalogueItem("STUD", "11133"), no);
    // Empty counts as N, so everybody but study 1 is found, and the negation gives just that one.
    CHECK(CountSelected({ comes }, tbSTUD) == all - 1);
    comes.negace = true;
    CHECK(CountSelected({ comes }, tbSTUD) == 1);
    CHECK(CountSelected({ With(CatalogueItem("STUD", "33"), no) }, tbSTUD) == 1);     // a letter of the office's own
    CHECK(CountSelected({ With(CatalogueItem("STUD", "11086"), no) }, tbSTUD) == 1);  // the others need no term
  }
  // For 11133 an N counts as empty too, so only the A of study 1 is filled. For 33 the N is a
  // value like any other.
  for (const auto& [field, filled] : { std::pair("11133", 1), std::pair("33", 1) }) {  // "Vyplněno", "Nevyplněno"
    TPolozka_Row item = CatalogueItem("STUD", field);
    item.aktivni = item.vyplneno = true;
    CHECK(CountSelected({ item }, tbSTUD) == filled);
    // Turns the item from filled to empty in one step, so that both flags are not set together.
    item.vyplneno = !(item.nevyplneno = true);
    CHECK(CountSelected({ item }, tbSTUD) == all - filled);
  }
  house.Run(
      "delete from POPLATKY; insert into POPLATKY (PIDENT, TYP, STAV, UHRAZENO) values (1, 'SDE', 'S', null),"
      " (2, 'SDE', 'S', 50), (2, 'SDE', 'S', 0)");
  // Only the fee with 50 paid has its year written down. The other two have to get 2026 from their
  // dates: a term from March 2027 still belongs to the school year that began in 2026.
  house.Run(
      "update POPLATKY set ROK = decode(UHRAZENO, 50, '2026'), VZNIK = date '2021-09-01', PLATNOSTOD = date '2027-03-28'");
  const TPodm_Row thisYear{ .Relace = "RX", .Hodnota1 = "2026", .Typ = ckList };
  CHECK(CountSelected({ With(CatalogueItem("POPLATKY", "5"), thisYear) }, tbPOPLATKY) == 3);
  // Now this fee has no year either, and its type and dates have to lead to 2026.
  house.Run("update POPLATKY set TYP = 'UPRIZ', ROK = null, VZNIK = date '2025-11-14' where UHRAZENO = 50");
  CHECK(CountSelected({ With(CatalogueItem("POPLATKY", "5"), thisYear) }, tbPOPLATKY) == 3);
  house.Run(
      "update POPLATKY set TYP = 'XSAMO', VZNIK = date '2026-07-15', PLATNOSTOD = date '2026-10-01' where UHRAZENO = 50");
  CHECK(CountSelected({ With(CatalogueItem("POPLATKY", "5"), thisYear) }, tbPOPLATKY) == 3);
  const TPodm_Row upToTen{ .Relace = "VV", .Hodnota2 = "10", .Typ = ckInterval };
  // A missing payment counts as zero, so the empty one and the 0 are found and the 50 is not.
  CHECK(CountSelected({ With(CatalogueItem("POPLATKY", "13510"), upToTen) }, tbPOPLATKY) == 2);
  // Study 1 has an empty result and study 2 a dash, which must be treated alike: both are "not
  // filled", and a search for the dash finds both.
  house.Run("update ZKOUS set ZZAPVYSL = decode(ZIDENT, 1, null, 2, '-', 'Z')");
  house.Run("update ZKOUS set ZVYSL = decode(ZIDENT, 1, null, 2, '-', '1')");
  TPolozka_Row result = CatalogueItem("ZKOUS", "4");
  result.aktivni = result.nevyplneno = true;
  CHECK(CountSelected({ result }, tbZKOUS) == house.Value("select count(*) from ZKOUS where ZIDENT < 3").toInt());
  const TPodm_Row withoutCredit{ .Relace = "RDP", .Hodnota1 = "-", .Typ = ckMatch };
  CHECK(CountSelected({ With(CatalogueItem("ZKOUS", "3114"), withoutCredit) }, tbZKOUS) ==
        house.Value("select count(*) from ZKOUS where ZIDENT in (1, 2)").toInt());
}

TEST_CASE("filters: a new appeal is among those that nobody has checked yet") {
  // The table of appeals is emptied first, so that the record made by CreateAppealRecord is the
  // one being judged.
  TestHouse house(R"(
    delete from UPREZKUM;
    insert into OSOBA (OIDENT) values (901);
    insert into PRIHLASKA (UIDENT, UOIDENT, USKR, UPREZKUM, UPREZKUMPREDAN) values (901, 901, '2027', 'A', 'A'))");
  CreateAppealRecord(901);
  for (const char* mark : { "17", "18", "21", "13029", "13030" }) {  // checked, returned, with defects, withdrawn
    CAPTURE(mark);
    const TPolozka_Row no =
        With(CatalogueItem("ODVONUCHA", mark), { .Relace = "RDP", .Hodnota1 = "N", .Typ = ckMatch });
    // Each mark has to read as N on every row of the table, the new record included.
    CHECK(CountSelected({ no }, tbODVONUCHA) == house.Value("select count(*) from ODVONUCHA").toInt());
  }
}

TEST_CASE("filters: years of study are numbers; a field is filled or empty") {
  // Study 1 is in year 2, study 2 in year 10 and the others have none. Exams outside INF101 have a
  // question mark, which must neither match the range nor stop the query.
  TestHouse house(R"(
    update STUDIUM set SROC = decode(SIDENT, 1, '2', 2, '10');
    update ZKOUS set ZROC = decode(ZPOVINN, 'INF101', '10', '?'))");
  const TPodm_Row fiveToTwelve{ .Relace = "VV", .Hodnota1 = "5", .Hodnota2 = "12", .Typ = ckInterval };
  TPolozka_Row year = CatalogueItem("STUD", "7");
  // As a text, 10 would come before 5 and fall out of the range.
  CHECK(CountSelected({ With(year, fiveToTwelve) }, tbSTUD) == 1);
  CHECK(CountSelected({ With(CatalogueItem("ZKOUS", "7"), fiveToTwelve) }, tbZKOUS) ==
        house.Value("select count(*) from ZKOUS where ZROC = '10'").toInt());
  const QString order = BuildSortOrderBy(FieldSort("7", tbSTUD).Polozky, tbSTUD);
  // Sorted as texts the result would be 10 2.
  CHECK(house.Rows("select SROC from STUD where SROC is not null order by " + order).join(' ') == "2 10");
  year.vyplneno = true;
  CHECK(CountSelected({ year }, tbSTUD) == 2);
  // The swap clears one flag and sets the other, so the same item now asks for an empty field.
  std::swap(year.vyplneno, year.nevyplneno);
  CHECK(CountSelected({ year }, tbSTUD) == house.Value("select count(*) - 2 from STUD").toInt());
}
