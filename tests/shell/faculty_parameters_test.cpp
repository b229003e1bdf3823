// A faculty's parameters: values that lean on each other, settings of the web application, and what the session
// takes from them.
#include "shell/faculty_parameters.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "common/sql/sql_dialect.h"
#include "platform/house.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("faculty parameters: empty columns lean on others") {
  // SQL given to the house is in force without a call of LoadFacultyParams(); changes made later
  // by house.Run() need one. Only 90010, the faculty meant when no tag is given, is changed here.
  TestHouse house(
      "update PARAMS set PAAKTSKR = null, PANOVEZKSKR = null, PAUCHSKR = null, PAUCHSKR2 = 'x', PAZKMAXZAPIS ="
      " '3', PAZKMAXZAPISV = '2',"
      " PANGPULOBOR = 'N', PAUCHD90 = null, PAUCHPROFIL = 'A,B' where PATAG = '90010'");
  const TParamsF& params = GetFacultyParams();
  // An empty PAAKTSKR gives 2000, and the years that lean on it follow: pmNoveZkSkr is the same,
  // uchSkR one more. PAUCHSKR2 holds 'x', which is no number, and falls back to 2000 too.
  CHECK(params.pmAktSkr == 2000);
  CHECK(params.pmNoveZkSkr == 2000);
  CHECK(params.pmSplnilSkr2 == 2000);
  CHECK(params.uchSkR == 2001);
  CHECK(params.uchSkR2 == 2000);
  CHECK(params.pmZkMaxZapisPVBc == 3);
  CHECK(params.pmZkMaxZapisV == 2);
  CHECK_FALSE(params.pmNGpulObor);
  CHECK(params.uchD90 == QDate(2028, 11, 20));
  CHECK(params.pmRokZapocetNP == "9999");
  CHECK(params.pmTagMesto == "Zkušebov");

  CHECK(GetFacultyParams("90020").pmAktSkr == 2026);
  // Addresses are compared, so an unknown faculty gets the very same object, not an equal copy.
  CHECK(&GetFacultyParams("12345") == &GetFacultyParams("90000"));  // the first one stands for unknown faculties
  CHECK(PrepareSql("#AKTSKR, #AKTSEM") == "2000, 1");
}

TEST_CASE("faculty parameters: attempts for a credit are limited") {
  TestHouse house;
  struct Case {
    int Stored, Usual, WithFive;
  };
  // A value out of range falls back to 1 and is not cut to the nearest limit: 6 gives 1 either
  // way, and 4 gives 1 unless the switch is on.
  for (const Case& expected : { Case{ 0, 1, 1 }, { 3, 3, 3 }, { 4, 1, 4 }, { 6, 1, 1 } }) {
    CAPTURE(expected.Stored);
    house.Run(QString("update PARAMS set PAPOCETZAPOCET = %1").arg(expected.Stored));
    LoadFacultyParams();
    CHECK(GetFacultyParams().pmPocetZapocet == expected.Usual);
    // The switch is read while loading, so the parameters are loaded again after it. It goes in at
    // the front, where removeFirst() finds it, and the next case starts without it.
    FeatureFlags.prepend("21873-0=A");
    LoadFacultyParams();
    CHECK(GetFacultyParams().pmPocetZapocet == expected.WithFive);
    FeatureFlags.removeFirst();
  }
}

TEST_CASE("faculty parameters: settings of the web application and grades") {
  TestHouse house(
      "insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('stev', 'mail_zpusob', '90010', 'sident');"
      "insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('stev', 'mail_zpusob', '90020', 'oident');"
      "insert into WCONFIG (CMODUL, CNAME, CLEVEL1, CFAK, CVALUE)"
      " values ('staze_uc', 'typy_priloh', '1', '90010', 'ZPR');"
      "insert into WCONFIG (CMODUL, CNAME, CLEVEL1, CFAK, CVALUE)"
      " values ('staze_uc', 'typy_priloh', '2', '90010', 'AKC');"
      "insert into WCONFIG (CMODUL, CNAME, CLEVEL1, CFAK, CVALUE)"
      " values ('dipl_uc', 'vedouci2_studia', 'P', '90010', '1');"
      "insert into WCONFIG (CMODUL, CNAME, CLEVEL1, CFAK, CVALUE)"
      " values ('dipl_uc', 'vedouci2_studia', 'N', '90010', '0');"
      "insert into WCONFIG (CMODUL, CNAME, CVALUE) values ('promoce', 'cokoliv', '1');"
      "update ZVYSL set NAZEV = 'velmi dobře', ANAZEV = null, KOEFZNAMKY = '1.5' where KOD = 'B';"
      "update PARAMS set PAPROSTIPA = 1.25, PAANAZEV = 'výtečně' where PATAG = '90010'");
  const TParamsF& params = GetFacultyParams();
  CHECK(params.pmFakMail);
  CHECK_FALSE(GetFacultyParams("90020").pmFakMail);
  // The values come quoted and as AKC, ZPR, although ZPR was inserted first and has the lower
  // CLEVEL1.
  CHECK(params.pmWebStazTypyPriloh == "\"AKC\",\"ZPR\"");
  // Only P has the value '1'; N is stored with '0' and stays out.
  CHECK(params.pmWVedouci2 == "*P*");
  CHECK(params.pmWKPracVedAkr);
  CHECK(HasGraduationCeremonies);
  CHECK(params.pmZkPrepocetStip['2'] == 2);
  // The weight of A comes from PAPROSTIPA, that of B from KOEFZNAMKY. B has no ANAZEV, so its
  // NAZEV serves for both names.
  CHECK(params.pmZkPrepocetStip['A'] == 1.25);
  CHECK(params.pmZkPrepocetStip['B'] == 1.5);
  CHECK(params.pmZkPrepocetNazev['A'] == "výtečně");
  CHECK(params.pmZkPrepocetANazev['B'] == "velmi dobře");

  house.Run("update WCONFIG set CVALUE = 'oident' where CVALUE = 'sident'");  // while the program stays open
  house.SetNow(Clock().addSecs(3600).toString("yyyy-MM-dd hh:mm:ss"));
  CHECK(FollowFacultyParams());
  // The reference was taken before the change and shows the new value, so reloading must refill
  // the same object; callers may keep such references.
  CHECK_FALSE(params.pmFakMail);
}

TEST_CASE("faculty parameters: towns, folders and an installation without any") {
  TestHouse house("update FAK set OBEC = 'Zkušebov'");
  CHECK(CommonFacultyTown == "Zkušebov");
  house.Run(
      "update FAK set OBEC = 'Jinde' where KOD = '90010'; update PARAMS set PATMP = 'D:\\Prac' where PATAG = '90010'");
  LoadFacultyParams();
  // One faculty in another town is enough to empty the common town, while DefaultTown does not
  // follow it to Jinde.
  CHECK(CommonFacultyTown == "");
  CHECK(DefaultTown == "Zkušebov");
  CHECK(WorkDir == "D:\\Prac");

  // With no rows at all loading still succeeds: the year is 2000, as for an empty column, and
  // WorkDir keeps the folder it had.
  house.Run("delete from PARAMS");
  LoadFacultyParams();
  CHECK(GetFacultyParams().pmAktSkr == 2000);
  CHECK(GetFacultyParams().pmObaSem);
  CHECK(WorkDir == "D:\\Prac");

  // A missing table, unlike an empty one, is an error: it is shown to the user and also thrown to
  // the caller.
  house.Run("drop table PARAMS");
  ShownMessages said;
  CHECK_THROWS_AS(LoadFacultyParams(), Error);
  CHECK(said.Take().find("Nepodařilo se načíst Parametry: ORA-00942") == 0);
}
