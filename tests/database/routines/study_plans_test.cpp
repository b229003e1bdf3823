// The subjects that the database gives for a study plan.
#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("study plans: groups by their members, and what may replace a subject") {
  // GROUP holds HIS101 until 2025, INF201 from 2020 and X1 from 2026, with PSMARX giving their
  // order. The PREQ row lets INF102 replace INF201, and the new block puts GROUP into the plan.
  TestHouse house(
      "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PSKUPINA, VTYP) values (902, 'X1', '1348', '9999', 'C', 'K');"
      "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX) values ('GROUP', 'X1', '2026', '9999', 3);"
      "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PNAZEV, PSKUPINA)"
      " values (901, 'GROUP', '1348', '9999', 'Volba', 'M');"
      "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX) values ('GROUP', 'INF201', '2020', '9999', 2);"
      "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX) values ('GROUP', 'HIS101', '2020', '2025', 1);"
      "insert into PREQ (POVINN, REQPOVINN, REQTYP, REQOD, REQDO, REQPLAN)"
      " values ('INF201', 'INF102', 'Z', '2020', '9999', '*');"
      "delete from BLOK where BPLAN = 'BINF2020' and BID > 1; insert into BLOK (BID, BPLAN, BROC, BBLOK, BMEMO)"
      " values (901, 'BINF2020', '0', 'B', 'GROUP');");
  // Rows are joined in the order in which the function returns them, without sorting, so the order
  // is tested too.
  const auto plan = [&](const QString& arguments) {
    return house
        .Rows(
            "select P_POVINN, P_VTYP, P_ZAMENNOST, B_TYP_BLOKU, B_ROCNIK, B_POVINN"
            " from table(pckg_stud_plan.stud_plan(" +
            arguments + "))")
        .join(' ');
  };
  // In 2026 HIS101 has expired and X1 has begun. INF102 follows INF201 and names it as the subject
  // it replaces.
  CHECK(plan("'BINF2020', 2026") ==
        "INF101|K||A|1|INF101 MAT101|ZK||A|1|MAT101 INF201|K||B|0|GROUP INF102|K|INF201|B|0|GROUP"
        " X1|K|GROUP|B|0|GROUP");  // one student has brought it from another school
  // Of one year of study.
  CHECK(plan("'BINF2020', '2025', '2'") == "HIS101|K||B|0|GROUP INF201|K||B|0|GROUP INF102|K|INF201|B|0|GROUP");
  // The fourth argument is a condition on the blocks, with its quotes doubled inside the SQL text.
  // It leaves block A and thus no group.
  CHECK(plan("'BINF2020', 2026, null, 'bblok in (''A'')'") == "INF101|K||A|1|INF101 MAT101|ZK||A|1|MAT101");

  // MORVIK switches the plan from BLOK to the MV tables. MAT101 is marked SKRYT and is left out.
  house.Run(
      "update PLANY set MORVIK = 'T' where KOD = 'BINF2020'; insert into MV_PLAN (ID, PLATIOD, PLATIDO)"
      " values (1, '2026', '9999');"
      "insert into MV_PLAN2PLANY (MV_PLAN_ID, PLANY_KOD) values (1, 'BINF2020');"
      " insert into MV_SKUPINA (ID, MV_PLAN_ID, TYP) values (7, 1, 'PV');"
      "insert into MV_POVINN (SKUPINA_CISLO, POVINN, ROCNIK) values (7, 'INF101', 1);"
      " insert into MV_POVINN (SKUPINA_CISLO, POVINN, SKRYT) values (7, 'MAT101', 'T')");
  CHECK(plan("'BINF2020', 2026") == "INF101|K||B|1|INF101");
  // The MV plan begins in 2026, and for an earlier year the old blocks do not step in.
  CHECK(plan("'BINF2020', 2025") == "");

  // A plan of two fields takes in those of both.
  house.Run(
      "insert into PLANY (KOD) values ('TWO'); update PLANY set PODPLAN = 'T' where KOD in ('BINF2020', 'BHIS2020');"
      "insert into KONTROLY (ID, PLANKOD) values (901, 'BINF2020'); insert into PLKONTR (LKOD, KID) values ('TWO', 901);"
      "insert into KONTROLY (ID, PLANKOD) values (902, 'BHIS2020'); insert into PLKONTR (LKOD, KID) values ('TWO', 902);"
      "delete from BLOK where BPLAN = 'BHIS2020';"
      "insert into BLOK (BID, BPLAN, BROC, BBLOK, BMEMO) values (902, 'BHIS2020', '1', 'A', 'MAT101');"
      "insert into BLOK (BID, BPLAN, BROC, BBLOK, BMEMO) values (903, 'BHIS2020', '1', 'B', 'INF101')");
  // TWO has no blocks itself and reaches both plans through PLKONTR and KONTROLY. INF101 is in
  // both but is listed once.
  CHECK(plan("'TWO', 2026") == "MAT101|ZK||A|1|MAT101 INF101|K||B|1|INF101");
}
