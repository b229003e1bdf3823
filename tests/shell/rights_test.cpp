// The rights of a role, and the groups of fields that they speak of.
#include "shell/rights.h"

#include <doctest/doctest.h>

#include "failing_statement.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// TestHouse has already loaded the rights of the officer, so they are checked here without a call
// of LoadRights().
TEST_CASE("rights: a study officer's, narrowed to his faculty") {
  TestHouse house;
  CHECK(CurrentRights.MayWrite(tbSTUD));
  CHECK_FALSE(CurrentRights.MayDelete(tbSTUD));
  CHECK_FALSE(CurrentRights.MayRead(tbODVOSTUD));
  CHECK_FALSE(CurrentRights.MayRead(tbNic));
  CHECK(CurrentRights.MayWriteGroup(15));
  CHECK(CurrentRights.akStudent);
  CHECK_FALSE(CurrentRights.akSpravce);
  CHECK(CurrentRights.akHTrida == 6);
  CHECK(CurrentRights.UFiltr[tbSTUD] == "SFAK=\"90010\"");
  CHECK(CurrentRights.UFiltr[tbHIST] == "");

  // A row named after a table carries a condition for its filter and a text to show for it. The
  // last row has no value, yet its ending PRDELETE grants deleting.
  house.Run(
      "insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA, PRTEXT) values (2, 'STUD', 'SROC=1 or SROC=2', 'První ročník');"
      "insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA) values (2, 'AKREF2', '1');"
      "insert into ROLEPRAVA (PRID, PRNAZEV) values (2, 'NUCHA2TERMINY_PRDELETE')");
  CHECK(LoadRights(2, true));
  // The role's condition stands in brackets because it holds an "or": without them "and" would
  // bind tighter and let SROC=2 through for other faculties. With AKREF2 the faculty is sought in
  // SFAK2 instead of SFAK.
  CHECK(CurrentRights.UFiltr[tbSTUD] == "SFAK2=\"90010\" and (SROC=1 or SROC=2)");
  CHECK(CurrentRights.UTextFiltr[tbSTUD] == "F První ročník");
  CHECK(CurrentRights.MayDelete(tbNUCHA2TERMINY));
  // NUCHA is the beginning of NUCHA2TERMINY, so the right to the longer name must not spill over
  // to the shorter one.
  CHECK_FALSE(CurrentRights.MayDelete(tbNUCHA));
  // For the code of the whole installation no faculty condition is added and the role's own
  // remains. The filters are built while loading, hence the second LoadRights().
  CurrentFaculty = InstallationCode;
  CHECK(LoadRights(2, true));
  CHECK(CurrentRights.UFiltr[tbSTUD] == "(SROC=1 or SROC=2)");
}

TEST_CASE("rights: special functions, roles without rights and impossible levels") {
  struct Case {
    const char* Rows;
    int Special, Web;
    bool Views, Student, Teacher;
  };
  // A given special function wins: with 4, AKFAKVIEWS=1 does not switch the views on, while in the
  // last case it does and yields function 2. Where none is given it follows from the other rights,
  // as 5 for AKWWWUCITEL.
  for (const Case& expected : { Case{ "AKSPECFUNKCE=4 AKFAKVIEWS=1", 4, 1, false, true, false },
                                { "AKWWWUCITEL=1", 5, 0, false, false, true },
                                { "AKWWW=2", 3, 2, false, false, false },
                                { "AKFAKVIEWS=1 AKWWW=1", 2, 1, true, false, false } }) {
    CAPTURE(expected.Rows);
    // A new house for each case, so that the rows of role 50 do not add up.
    TestHouse house;
    for (const QString& row : QString(expected.Rows).split(' ')) {
      house.Run(QString("insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA) values (50, '%1', '%2')")
                    .arg(row.section('=', 0, 0), row.section('=', 1)));
    }
    CHECK(LoadRights(50, false));
    CHECK(CurrentRights.akSpecFunkce == expected.Special);
    CHECK(CurrentRights.akWWW == expected.Web);
    CHECK(CurrentRights.akFakViews == expected.Views);
    CHECK(CurrentRights.akWWWStudent == expected.Student);
    CHECK(CurrentRights.akWWWUcitel == expected.Teacher);
  }

  TestHouse house("insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA) values (51, 'AKDP', '300')");
  // A role without rows still loads, with defaults in place of the rights held before. A level of
  // 300 is out of range and makes loading fail with a message.
  CHECK(LoadRights(99, false));
  CHECK(CurrentRights.akDruh4FDOP == "*");
  CHECK_FALSE(CurrentRights.akStudent);
  ShownMessages said;
  CHECK_FALSE(LoadRights(51, false));
  CHECK(said.Take() == "Chybná hodnota práva AKDP: 300");
}

TEST_CASE("rights: groups of fields serve the same columns of other tables") {
  TestHouse house;
  // The list goes both ways: it brings in column names and gets back their captions, which are
  // longer than 20 characters here.
  QStringList captions = { "SROC" };
  const QStringList groups = LoadFieldGroups(tbSTUD, &captions);
  REQUIRE_FALSE(groups.isEmpty());
  CHECK(captions[0].size() > 20);
  Query studies, applications;
  studies.SetSql("select SIDENT, SPRIJMENI, SROC from STUD");
  applications.SetSql("select UPRIJMENI, UVPR from NUCHA");
  studies.Open();
  applications.Open();
  // Studies get their groups from the database, applications from the list loaded for STUD.
  // UPRIJMENI must therefore end up in the same group as SPRIJMENI despite its other name.
  SetFieldGroupTags(studies, tbSTUD);
  ApplyFieldGroupTags(applications, groups);
  CHECK(studies["SPRIJMENI"].Group ==
        house.Value("select GRUPA from FF where TYP = 'P' and VSELE = 'STUD' and SQL = 'SPRIJMENI'").toInt());
  CHECK(applications["UPRIJMENI"].Group == studies["SPRIJMENI"].Group);

  ShownMessages said;
  // When the groups cannot be read the list is empty and fields stay in group 0, which may be
  // neither read nor written. Tagging a query directly ends in Abort instead.
  FailingStatement failing(house, 1);  // unknown groups open nothing
  CHECK(LoadFieldGroups(tbSTUD).isEmpty());
  CHECK_FALSE((CurrentRights.MayReadGroup(0) || CurrentRights.MayWriteGroup(0)));
  FailingStatement again(house, 1);
  CHECK_THROWS_AS(SetFieldGroupTags(studies, tbSTUD), Abort);
}
