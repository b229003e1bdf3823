/*
 * Checks the conditions built for record keys, subjects, searches and departments by running most
 * of them against a test database. A condition carries its text together with its parameters;
 * joining two of them must keep both the meaning and the values of each. Found rows are compared
 * as joined text, so a lost or an extra row shows at once.
 */
#include "common/sql/sql_conditions.h"

#include <doctest/doctest.h>

#include "common/sql/statements.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("conditions: the key of every agenda table") {
  TestHouse house;
  ShownMessages said;
  for (const tCo table :
       { tbSTUD,     tbSTIP,        tbSTIPARCH,    tbDORUCOVANI, tbSTUDIUM, tbXPOVINN,  tbDOT_RESPONDENT, tbZAM2STUDIUM,
         tbSTUDTISK, tbODPOVEDI,    tbRN_BOOKMARK, tbHIST,       tbZKOUS,   tbZPOKUSY,  tbDIPL,           tbPOPLATKY,
         tbWUCHA,    tbPRIHLASKA,   tbKUPONY,      tbSPREZKUMY,  tbSELECTY, tbSZZKOUS,  tbPUBLIKACE,      tbSTUDZAM,
         tbPZAPIS,   tbPZAPISKONTR, tbZKTRMST,     tbHISTVS,     tbOSOBA,   tbSTUDFOTO, tbSTUD2VYZVA,     tbROZVST,
         tbPZAPISK,  tbPOPSIMS,     tbGR_VYSLSTUD, tbDOT_LOGIN }) {
    CAPTURE(TableNames[table]);
    Query query;
    query.Sql = { QString("select * from ") + TableNames[table] };
    AddIdWhere(table, query, { 1 });
    // Opening the query proves that the key columns exist in this table; whether a row is found
    // does not matter.
    CHECK_NOTHROW(query.Open());
    CHECK(GetTableIndex(TableNames[table]) == table);
  }
  CHECK(said.Take() == "");
  // An empty key becomes a test for null instead of a comparison with an empty text.
  CHECK(MakeIdWhere(tbZKOUS, { "" }).Text == "ZIDENT is null");

  const auto history = [&](const RecordId& record) {
    return SelectValues("HIST", "HID", MakeIdWhere(tbHIST, record), { .AllRows = true });
  };
  // Both rows have HTAB 'O'. They are found by the second number of a key and not by the first,
  // which is why the key 3 does not find 901 although its HIDENT is 3.
  house.Run(
      "insert into HIST (HID, HIDENT, HTAB) values (901, 3, 'O'); insert into HIST (HID, HIDENT, HTAB)"
      " values (902, 6, 'O')");
  CHECK(history({ 3 }) == "1");
  CHECK(history({ 3, 6 }) == "1, 902");
  CHECK(history({ {}, 3 }) == "901");
  // A key without numbers finds nothing, rather than the whole history.
  CHECK(history({}) == "");
}

TEST_CASE("conditions: subjects of a year") {
  TestHouse house(
      "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PSKUPINA) values (901, 'G1', '2020', '2025', 'M');"
      "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PSKUPINA) values (902, 'G1', '2026', '9999', 'C');");
  // The letter that is asked for is not the stored PSKUPINA: in 2026 both M and P find the row
  // with C, while S finds the one with M in 2025. The last year of validity still counts, year 0
  // leaves the year out, X takes both groups, and Q finds nothing.
  struct Case {
    int Year;
    QString Group, Found;
  };
  for (const Case& c :
       { Case{ 2025, "S", "901" }, Case{ 2026, "S", "" }, Case{ 2026, "M", "902" }, Case{ 2025, "P", "" },
         Case{ 2026, "P", "902" }, Case{ 0, "X", "901, 902" }, Case{ 0, "Q", "" } }) {
    CAPTURE(c.Year);
    CAPTURE(c.Group);
    CHECK(SelectValues("POVINN", "VID", MakeSubjectCondition(" G1 ", c.Year, c.Group[0]), { .AllRows = true }) ==
          c.Found);
  }
}

TEST_CASE("conditions: a search joined to others, without regard to accents") {
  TestHouse house;
  const auto find = [](const QString& surname, Match kind, bool exact = false) {
    // Each search is joined to this start by "and", so the first name must contain an a as well.
    Where where("OIDENT > 1000000");
    AddSearchCondition(where, { .Column = "OPRIJMENI", .Value = surname, .Kind = kind, .Exact = exact });
    AddSearchCondition(where, { .Column = "OJMENO", .Value = "a", .Kind = Match::Contains });
    return SelectValues("OSOBA", "OPRIJMENI", where, { .AllRows = true });
  };
  // The blank in front is cut off, and small letters find capitals.
  CHECK(find(" příkl", Match::BeginsWith) == "Příkladná");
  CHECK(find("rikladn", Match::Contains) == "Příkladná");
  CHECK(find("příkladná", Match::Equals) == "Příkladná");
  // Exact compares the text as it is stored, so the small p no longer matches.
  CHECK(find("příkladná", Match::Equals, true) == "");
  // These letters are not Czech; the column and the value must lose their accents alike, or the
  // name would not find itself.
  Change("update OSOBA set OPRIJMENI = 'Wałęsa-Nguyễn' where OPRIJMENI = 'Příkladná'");
  CHECK(find("Wałęsa-Nguyễn", Match::Equals) == "Wałęsa-Nguyễn");
  CHECK(find("' or 1 = 1 or 'a' = \"", Match::Contains) == "");
}

TEST_CASE("conditions: records of other departments") {
  TestHouse house;
  CHECK(MayEditOtherDepartment('L', "MAT"));
  // From here on L is bound to the role's own department, while P is not; restricted mode lifts
  // the bond again.
  RoleDepartment = "INF";
  CHECK(MayEditOtherDepartment('L', "INF"));
  CHECK_FALSE(MayEditOtherDepartment('L', "MAT"));
  CHECK(MayEditOtherDepartment('P', "MAT"));
  IsRestrictedMode = true;
  CHECK(MayEditOtherDepartment('L', "MAT"));
}

TEST_CASE("sql conditions: joined conditions keep their ORs and their own values") {
  TestHouse house;
  // Both conditions call their parameter ID but give it different values, so one must be renamed.
  // Without brackets "and" would bind tighter than "or", and P and S would be found too.
  Where where("KOD = :ID or KOD = 'S' or KOD = 'Z'", { { "ID", "A" } });
  // The quoted ':id' must stay as written: if it were renamed, the last comparison would be true
  // for all rows, and S would appear.
  AddCondition(where, { "KOD = :id or KOD = \"A\" or KOD = 'P' or ':id' <> ':' || 'id'", { { "id", "Z" } } });
  where.Text += " order by KOD";
  CHECK(SelectValues("STAV", "KOD", where, { .AllRows = true }) == "A, Z");
}
