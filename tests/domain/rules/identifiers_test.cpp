// Identifiers of students without one, by the rules of the installations.
#include "domain/rules/identifiers.h"

#include <doctest/doctest.h>

#include "colleague.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/filters/filter_slots.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
// The settings are shared by the whole program. An object of this type has to be created before
// the first change to them: it copies them then and writes the copy back at the end of the test,
// also when the test is left early.
struct Organisation {  // puts the settings back
  OrganisationSettings Before = Settings();
  ~Organisation() { SettingsForTests() = Before; }
};
}  // namespace

TEST_CASE("identifiers: logins from names") {
  const Organisation organisation;
  SettingsForTests().UniversityInstallation.clear();
  SettingsForTests().OrgFac01.clear();
  SettingsForTests().OrgFac05 = "90010";
  TestHouse house;
  // While this is on, a login that was once given out counts as taken even after it was emptied.
  CheckUsedLogins = true;
  struct Case {
    QString Surname, Name, Login;
  };
  // A login is four letters of the surname and one of the name without accents or apostrophes,
  // then 6, a counting letter and R. Short parts are filled with underscores: Ng gives NG__, and
  // an empty name gives one underscore.
  for (const Case& c : { Case{ "Nováková", "Jana", "NOVAJ6AR" },
                         { "Ng", "Ái", "NG__A6AR" },
                         { "O'Brien", "Čeněk", "OBRIC6AR" },
                         { "Řeháček", "", "REHA_6AR" } }) {
    CAPTURE(c.Surname);
    // The apostrophe in O'Brien is doubled for the SQL literal. This is done on a copy, because
    // replace changes the string it is called on.
    house.Run(QString("update OSOBA set OPRIJMENI = '%1', OJMENO = '%2', OLOGIN = null where OIDENT = 1000001")
                  .arg(QString(c.Surname).replace("'", "''"), c.Name));
    GenerateMissingIdentifiers("90010");
    CHECK(house.Value("select OLOGIN from OSOBA where OIDENT = 1000001") == c.Login);
  }
  // Nobody gets a login that another person has had.
  house.Run("update OSOBA set OLOGIN = null where OIDENT = 1000001");
  // REHA_6AR was given in the last round of the loop, so the letter moves on to B.
  GenerateMissingIdentifiers("90010");
  CHECK(house.Value("select OLOGIN from OSOBA where OIDENT = 1000001") == "REHA_6BR");
  CHECK(house.Value("select count(*) from OSOBALOGIN where OIDENT = 1000001") == "1");
  CheckUsedLogins = false;

  // The letters run out once.
  for (char letter = 'A'; letter <= 'Z'; ++letter)
    house.Run(QString("insert into OSOBA (OPRIJMENI, OLOGIN) values ('Dvojník', 'REHA_6%1R')").arg(letter));
  // REHA_6AR to REHA_6ZR are now all held by others. No letter is left, so the login stays empty
  // and the surname is reported.
  house.Run("update OSOBA set OLOGIN = null where OIDENT = 1000001");
  ShownMessages said;
  GenerateMissingIdentifiers("90010");
  CHECK(said.Take() == "Nelze doplnit login: Řeháček");
}

TEST_CASE("identifiers: numbers and addresses of the other installations") {
  const Organisation organisation;
  SettingsForTests().UniversityInstallation.clear();
  SettingsForTests().InstallationD = "90000";
  TestHouse house("update OSOBA set OLOGIN = null, OMAIL = null where OIDENT in (1000001, 1000002)");
  // Two people with the same name make the addresses collide, and the second one gets a 1 after
  // the name. The logins simply count on from 400001.
  house.Run("update OSOBA set OPRIJMENI = 'Novák', OJMENO = 'Jan' where OIDENT in (1000001, 1000002)");
  GenerateMissingIdentifiers("90010");
  CHECK(house.Rows("select OLOGIN, OMAIL from OSOBA where OIDENT in (1000001, 1000002) order by OIDENT").join(" ") ==
        "400001|novak.jan@skola.test 400002|novak.jan1@skola.test");
  // The next login follows the highest one, and after 499999 the number would no longer begin with
  // four. Free numbers lower down are not used, so the series counts as full.
  house.Run(
      "update OSOBA set OLOGIN = '499999' where OIDENT = 1000001; update OSOBA set OLOGIN = null"
      " where OIDENT = 1000002");
  ShownMessages said;
  GenerateMissingIdentifiers("90010");
  CHECK(said.Take() == "Nelze doplnit login, řada začínající čtyřkou je zaplněna");

  // The previous installation is cleared before the next is set, so that the rules of one at a
  // time decide.
  SettingsForTests().InstallationD.clear();
  SettingsForTests().InstallationB = "90000";
  SettingsForTests().InstallationBUnits = { "*90010*" };
  // Čech gives CEC without the accent, and study 2 already holds 001 of that series.
  house.Run(
      "update OSOBA set OPRIJMENI = 'Čech' where OIDENT = 1000001; update STUDIUM set SSTCISLO = null"
      " where SIDENT = 1; update STUDIUM set SSTCISLO = 'CEC16001' where SIDENT = 2");
  GenerateMissingIdentifiers("90010");
  CHECK(house.Value("select SSTCISLO from STUDIUM where SIDENT = 1") == "CEC16002");  // the first free one

  SettingsForTests().InstallationB.clear();
  SettingsForTests().OrgFac15 = "90010";
  // 10000 to 19998.
  house.Run(
      "insert into OSOBA (OIDENT, OOSCISLO) select 2000000 + LEVEL, 9999 + LEVEL from DUAL connect by LEVEL <= 9999");
  // The people from the house are moved to 30000, outside the series, which leaves 19999 as its
  // single free number. The first person gets it, and the second finds nothing left.
  house.Run(
      "insert into PRIHLASKA (UIDENT, UOIDENT) select OIDENT, OIDENT from OSOBA"
      " where OIDENT > 2000000; update OSOBA set OOSCISLO = '30000' where OIDENT < 2000000");
  house.Run("update OSOBA set OOSCISLO = null where OIDENT = 1000001");
  GenerateMissingIdentifiers("90010");
  CHECK(house.Value("select OOSCISLO from OSOBA where OIDENT = 1000001") == "19999");
  house.Run("update OSOBA set OOSCISLO = null where OIDENT = 1000002");
  GenerateMissingIdentifiers("90010");
  CHECK(said.Take().find("všechna čísla jsou obsazena") != std::string::npos);
}

TEST_CASE("identifiers: random numbers with a check digit") {
  TestHouse house("update STUDIUM set SSTCISLO = null");
  // The filter is a list of pieces whose brackets close only when they are joined, and it has
  // double quotes where SQL needs apostrophes.
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList{ "((SDRUH = \"B\")", ")" };
  // The second argument limits how many numbers are given out. The call without it fills the other
  // studies that pass the filter.
  CHECK(GenerateRandomStudentNumbers("90010", 1));
  CHECK(house.Value("select count(*) from STUDIUM where SSTCISLO is not null") == "1");
  CHECK(GenerateRandomStudentNumbers("90010"));
  // The filter is global, so it is emptied before other code can meet it.
  CurrentFilters[tbSTUD] = {};
  // Comparing with the count of distinct numbers proves two things at once: each filtered study
  // has a number of its own, and each number has seven digits and is divisible by 11, as 1000010
  // is.
  CHECK(house.Value("select count(*) from STUDIUM where SFAK = '90010' and SDRUH = 'B'") ==
        house.Value("select count(distinct SSTCISLO) from STUDIUM where SSTCISLO between 1000000 and 9999999"
                    " and Mod(SSTCISLO, 11) = 0"));
  CHECK(house.Value("select count(*) from STUDIUM where SSTCISLO is not null and (SFAK <> '90010' or SDRUH <> 'B')") ==
        "0");
}

TEST_CASE("identifiers: preparing a person for editing") {
  TestHouse house;
  CHECK(FillStOsoba({ .Id = "1000001" }) == 1000001);
  CHECK(FillStOsoba({ .BirthNumber = "0457029210" }) == 1000002);
  ShownMessages said;
  // A person who is not found gives -1. The message appears by default and is held back only by
  // ShowError = false.
  CHECK(FillStOsoba({ .Id = "-2", .RegistryId = "*123", .ShowError = false }) == -1);
  CHECK(said.Take().empty());
  CHECK(FillStOsoba({ .Id = "5" }) == -1);
  CHECK(said.Take().starts_with("Nelze přejít do režimu opravy: "));
  CHECK(IsBirthCountryMissing(1000001));
}

TEST_CASE("identifiers: what a colleague has just given somebody stays") {
  const Organisation organisation;
  SettingsForTests().UniversityInstallation.clear();
  SettingsForTests().OrgFac15 = SettingsForTests().OrgFac03 = "90010";
  const QString values =
      "select OLOGIN, OOSCISLO, SSTCISLO from OSOBA join STUDIUM on SOIDENT = OIDENT where SIDENT = 1";
  TestHouse house(
      "update OSOBA set OLOGIN = null, OOSCISLO = null where OIDENT = 1000001;"
      "update STUDIUM set SSTCISLO = null where SIDENT = 1");
  // The login and both numbers start empty, so a function that trusted what it had read earlier
  // would write over the colleague's values.
  Colleague other(house, "lock table OSOBA", [] {
    Change("update OSOBA set OLOGIN = 'JEHO', OOSCISLO = '12345' where OIDENT = 1000001");
    return std::to_string(Change("update STUDIUM set SSTCISLO = '777' where SIDENT = 1"));
  });
  GenerateMissingIdentifiers("90010");
  // The answer is the number of studies the colleague changed. It shows that the other change
  // really took place.
  CHECK(other.Answer() == "1");
  CHECK(house.Rows(values) == QStringList{ "JEHO|12345|777" });
}

TEST_CASE("medical students get their number") {
  TestHouse house(
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SOBOR, SROKP)"
      " values (901, 911, '90040', 'M', 'VSEOB', '2026');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SOBOR, SROKP)"
      " values (902, 912, '90040', 'M', 'VSEOB', '2026');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SOBOR, SROKP)"
      " values (903, 913, '90040', 'M', 'ZUB.L.', '2026');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SOBOR, SSKR, SSTAV, SSTCISLO)"
      " values (904, 913, '90040', 'O', 'ZUB.L.', '2025', 'A', '252007')");
  // New numbers begin with the last two digits of 2026 and count up within the field. Person 913
  // already had 252007 from the finished study 904 in the same field, so study 903 takes it over
  // instead of a new number.
  for (int study : { 901, 902, 903 }) CHECK(FillMedicalStudentNumber(study));
  CHECK(house.Rows("select SSTCISLO from STUDIUM where SIDENT between 901 and 903 order by SIDENT") ==
        QStringList{ "261001", "261002", "252007" });
}
