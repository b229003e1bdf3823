/*
 * These tests check how codes of subject groups are replaced by the subjects in them for a given
 * academic year. Groups of kind M list their members in PSKUP and may contain other groups; those
 * of kind V take the subjects that share their attributes from PATRIB. The rest covers reading one
 * field of a subject and cutting a text into codes of fixed width.
 */
#include "domain/subjects/subject_lists.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "shown_messages.h"
#include "test_house.h"

// G1 = INF101, MAT101 and the group G2; G2 = INF102 and G1 again; V1 = subjects with both attributes, V2 has none.
static const char kGroups[] =
    "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PSKUPINA) values (901, 'G1', '1348', '9999', 'M');"
    "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PSKUPINA) values (902, 'G2', '1348', '9999', 'M');"
    "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PSKUPINA) values (903, 'V1', '1348', '9999', 'V');"
    "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PSKUPINA) values (904, 'V2', '1348', '9999', 'V');"
    "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX) values ('G1', 'MAT101', '2020', '9999', 2);"
    "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX) values ('G1', 'INF101', '2020', '9999', 1);"
    "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX) values ('G1', 'G2', '2020', '9999', 3);"
    "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX) values ('G1', 'HIS101', '2020', '2022', 4);"
    "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX) values ('G2', 'INF102', '2020', '9999', 1);"
    "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX) values ('G2', 'G1', '2020', '9999', 2);"
    "insert into PATRIB (POVINN, FAKULTA, PATRTYP, PATROD, PATRDO)"
    " select P.POVINN, '90010', A.TYP, '2020', '9999' from POVINN P, (select '1' TYP from DUAL"
    " union all select '2' from DUAL) A"
    " where P.POVINN in ('V1', 'INF201', 'SZINF') or (P.POVINN = 'SZOBH' and A.TYP = '1');";

TEST_CASE("subject lists: groups give way to their members") {
  TestHouse house(kGroups);
  ShownMessages said;
  // Whatever follows the ten characters of the code is dropped, so this entry becomes MAT101. It
  // is then in the list already, and G1 must not add it a second time.
  QStringList subjects = { "MAT101    x", "G1", "???", "V1" };
  ExpandSubjectList(subjects, 2026);
  // The unknown code stays and is reported. INF102 comes last because G2 is opened only after the
  // first round of groups; G2 names G1 again, which must not lead to an endless loop.
  CHECK(subjects.join(' ') == "MAT101 ??? INF101 INF201 SZINF INF102");
  CHECK(said.Take() == "Nenalezena povinnost \"???\" pro akad. rok 2026");
  subjects = { "G1" };
  ExpandSubjectList(subjects, 2021);
  // In 2021 HIS101 still belongs to G1, as its membership runs from 2020 to 2022. Members follow
  // PSMARX, not the order of the inserts.
  CHECK(subjects.join(' ') == "INF101 MAT101 HIS101 INF102");

  QStringList errors;
  Query query;
  CHECK_FALSE(OpenSubjectsOfAttributeGroup(query, { .Code = "V2", .Year = 2026, .Errors = &errors }));
  CHECK(errors.join('|') == "V2- skupina nemá žádné atributy!!!");
  // SZOBH has just one of the two attributes and so doesn't belong to V1.
  REQUIRE(OpenSubjectsOfAttributeGroup(query, { .Code = "V1", .Year = 2026, .ExtraColumns = "PNAZEV" }));
  CHECK(query["PNAZEV"].Text() == "Databáze");

  CHECK(GetSubjectField(" INF101 ", 2026, "PNAZEV") == "Úvod do programování");
  // An unknown column gives an empty text and not an error.
  CHECK(GetSubjectField("INF101", 2026, "NOTHERE") == "");
  CHECK(SplitFixedWidth10("INF101    MAT101    HIS10").join('|') == "INF101|MAT101|HIS10");
  // Blanks that fill up the last code don't produce an empty third one, and a last piece shorter
  // than ten characters is kept.
  CHECK(SplitFixedWidth10("INF101    MAT101    ").size() == 2);
}
