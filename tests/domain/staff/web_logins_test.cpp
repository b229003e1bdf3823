/*
 * These tests follow the login record of a person in OSOBALOGIN from its creation to its end.
 * Passwords are set one by one through SetPersonLoginPassword, created in bulk by
 * CreateInitialLoginPasswords, and kept in step with the studies by UpdateStudentLoginValidity.
 * The last test covers the register of logins and birth codes that were given out before. Results
 * depend on InstallationCode and other settings shared by the whole program, so each test sets
 * them and puts them back at its end. Within a test the order of steps matters, because each one
 * starts from the record the last one left.
 */
#include "domain/staff/web_logins.h"

#include <doctest/doctest.h>

#include "domain/persons/accounts_and_used_values.h"
#include "platform/sql/secret_columns.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// Three people for three outcomes: 101 studies and has a row in WOPTION, 102 studies but has a
// date of birth and no birth code, and 103 has a study in state A, which gives no access.
static const char persons[] =
    "INSERT INTO OSOBA (OIDENT, OPRIJMENI, OLOGIN, ORODC, ODATNAR) VALUES (101, 'Nová', 'NOVA', '0551011234', NULL);"
    "INSERT INTO OSOBA (OIDENT, OPRIJMENI, OLOGIN, ORODC, ODATNAR)"
    " VALUES (102, 'Cizinec', 'CIZI', NULL, TO_DATE('2005-03-09', 'YYYY-MM-DD'));"
    "INSERT INTO OSOBA (OIDENT, OPRIJMENI, OLOGIN, ORODC) VALUES (103, 'Dávný', 'DAVN', '9901011239');"
    "INSERT INTO STUDIUM (SIDENT, SOIDENT, SSTAV, SDRUH) VALUES (9101, 101, 'S', 'B');"
    "INSERT INTO STUDIUM (SIDENT, SOIDENT, SSTAV, SDRUH) VALUES (9102, 102, 'S', 'N');"
    "INSERT INTO STUDIUM (SIDENT, SOIDENT, SSTAV, SDRUH) VALUES (9103, 103, 'A', 'B');"
    "INSERT INTO WOPTION (WOIDENT) VALUES (101)";

// Joins password, database login, end of validity and author with bars. "352441C2|||REFERENT"
// therefore means a password, no database login, no end date, written by REFERENT.
static QString Access(TestHouse& house, int person) {
  const QString rest = "SELECT DBLOGIN, TO_CHAR(PLATNOSTDO, 'DD.MM.YYYY'), KDO FROM OSOBALOGIN WHERE OIDENT = %1";
  return ReadSecrets(MainSession().Database(), "OSOBALOGIN", person)["HESLO"] + '|' +
         house.Rows(rest.arg(person)).join(';');
}

TEST_CASE("The access of a person to the web application") {
  TestHouse house(persons);
  ShownMessages said({ "Ano" });
  InstallationCode = "96000";
  // Puts the shared code back even if the test is left by an exception, so that the next test
  // doesn't inherit it.
  const auto restore = qScopeGuard([] { InstallationCode.clear(); });

  // Person 101 has no login record yet. Without CreateIfMissing the call only reports that and
  // writes nothing.
  CHECK_FALSE(SetPersonLoginPassword({ .PersonId = "101", .Password = "abc", .Interactive = true }));
  CHECK(said.Take() == "Osoba nemá přístup do Tevor");
  CHECK(SetPersonLoginPassword({ .PersonId = "101", .Password = "abc", .CreateIfMissing = true }));
  CHECK(Access(house, 101) == "352441C2|||REFERENT");
  CHECK(SetPersonLoginPassword({ .PersonId = "101", .Password = "heslo", .Interactive = true }));
  CHECK(said.Take() == "Opravdu chcete změnit přístupové heslo osoby do Tevor ?");
  const QString changed = Access(house, 101);
  CHECK(changed != "352441C2|||REFERENT");

  // Only an end date is given, so the password must stay as it was; the date is the test's today.
  // The row in WOPTION goes together with the access.
  CHECK(SetPersonLoginPassword({ .PersonId = "101", .ValidTo = DateOrToday(true, {}) }));
  CHECK(Access(house, 101) == QString(changed).replace("|||", "||21.12.2026|"));
  CHECK(house.Value("SELECT COUNT(*) FROM WOPTION") == "0");
  // A new password also lifts the end date, which makes the ended access valid again.
  CHECK(SetPersonLoginPassword({ .PersonId = "101", .Password = "abc", .CreateIfMissing = true }));
  CHECK(Access(house, 101) == "352441C2|||REFERENT");

  // Person 2 signs in with a database password, which is not to be changed from here, so the call
  // is refused with a hint where to do it.
  CHECK_FALSE(SetPersonLoginPassword({ .PersonId = "2", .Password = "abc" }));
  CHECK(said.Take() == "Osoba má DB heslo, změňte jej ve Správci přes \"Uživatele\"");
  ShownMessages refusing({ "Ne" });
  CHECK_FALSE(SetPersonLoginPassword({ .PersonId = "101", .Password = "xyz", .Interactive = true }));
  CHECK(refusing.Take() == "Opravdu chcete změnit přístupové heslo osoby do Tevor ?\nHeslo nezměněno");

  // With this code the same call ends differently: the password becomes DirectoryPassword and no
  // end date is set.
  InstallationCode = Settings().UniversityInstallation;
  CHECK(SetPersonLoginPassword({ .PersonId = "101", .ValidTo = DateOrToday(true, {}) }));
  CHECK(Access(house, 101) == DirectoryPassword + "|||REFERENT");
}

TEST_CASE("Students get an access, and lose it with their last study") {
  TestHouse house(persons);
  ShownMessages said;
  InstallationCode = "96000";
  const auto restore = qScopeGuard([] { InstallationCode.clear(); });
  // Creates logins for the two who study; 103 is left out, hence the count of 2.
  CreateInitialLoginPasswords();
  CHECK(house.Value("SELECT COUNT(*) FROM OSOBALOGIN WHERE OIDENT IN (101, 102, 103)") == "2");
  const QString first = Access(house, 102);
  // The date of birth 9 March 2005, written as 20050309, must give the same record as the bulk
  // run. This shows what the first password of a person without a birth code is.
  CHECK(SetPersonLoginPassword({ .PersonId = "102", .Password = "20050309" }));
  CHECK(Access(house, 102) == first);

  house.Run("UPDATE OSOBALOGIN SET PLATNOSTDO = SYSDATE + 9 WHERE OIDENT = 102");
  // With both codes equal and an application on record, the bulk run must leave the password
  // empty. The two bars at the start mean that password and database login are both blank.
  SettingsForTests().InstallationD = InstallationCode;  // where those who have applied get no password
  house.Run("INSERT INTO PRIHLASKA (UOIDENT) VALUES (102)");
  CreateInitialLoginPasswords();
  SettingsForTests().InstallationD.clear();
  CHECK(Access(house, 102).startsWith("||"));

  // The only study of 102 ends, so the access ends today. When the study is active again, the
  // record is back as it was first made, password included.
  house.Run("UPDATE STUDIUM SET SSTAV = 'A' WHERE SIDENT = 9102");
  UpdateStudentLoginValidity("102");
  CHECK(Access(house, 102).contains("21.12.2026"));
  house.Run("UPDATE STUDIUM SET SSTAV = 'S' WHERE SIDENT = 9102");
  UpdateStudentLoginValidity("102");
  CHECK(Access(house, 102) == first);
  // Person 101 loses the study too but is also listed in OSOBAUZIV, so the login must stay without
  // an end date.
  house.Run(
      "INSERT INTO OSOBAUZIV (OIDENT, OLOGIN) VALUES (101, 'NOVA'); UPDATE STUDIUM SET SSTAV = 'A'"
      " WHERE SIDENT = 9101");
  UpdateStudentLoginValidity("101");  // a user of the programs
  CHECK_FALSE(Access(house, 101).contains("2026"));
  CHECK(said.Take() == "");
}

// CheckUsedLogins turns on the look into the register of used values. NOVA is refused because a
// person has it now, PRYC only after it has been recorded.
TEST_CASE("Logins and birth codes are given only once") {
  TestHouse house(persons);
  ShownMessages said;
  CheckUsedLogins = true;
  const auto restore = qScopeGuard([] { CheckUsedLogins = false; });
  CHECK_FALSE(IsLoginFree("NOVA", 'S'));
  CHECK(IsLoginFree("PRYC", 'S'));
  CHECK(RecordUsedValue("PRYC", UsedValue::Login));
  CHECK_FALSE(IsLoginFree("PRYC", 'S'));
  CHECK(said.Take() == "Zadaný login nelze použít, byl již dříve přidělen jiné osobě");
  // The same recorded login counts as free under 'U', though 'S' has just refused it.
  CHECK(IsLoginFree("PRYC", 'U'));
  // This birth code belongs to person 103 already, so it can't be recorded again. The invented one
  // can, and from then on is no longer unused.
  CHECK_FALSE(RecordUsedValue("9901011239", UsedValue::BirthCode));
  CHECK(RecordUsedValue("99010199A1", UsedValue::BirthCode));
  CHECK_FALSE(IsValueUnused("99010199A1", UsedValue::BirthCode, false));
}
