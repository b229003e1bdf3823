#include "domain/rules/person_studies.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/duplicate_studies.h"
#include "domain/rules/identifiers.h"
#include "failing_statement.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("person's studies are counted by group") {
  TestHouse house(
      "insert into STUDIUM (SIDENT, SOIDENT, SDRUH, SSTAV, SDSTAV) values (901, 911, 'B', 'A', date '2026-09-12');"
      "insert into STUDIUM (SIDENT, SOIDENT, SDRUH, SSTAV, SDSTAV) values (902, 912, 'B', 'A', date '2026-06-04');"
      "insert into STUDIUM (SIDENT, SOIDENT, SDRUH, SSTAV) values (903, 912, 'I', 'S');"
      "insert into PRIHLASKA (UIDENT, UOIDENT, UDRUH) values (99001, 913, 'N')",
      "2026-12-21 10:00:00");
  const auto count = [](int person, char group, int excluded = 0) {
    const PersonStudies studies = CountPersonStudies(person, QChar(group), excluded);
    return (studies.Any ? "+" : "-") + std::to_string(studies.Count);
  };
  CHECK(count(911, 'P') == "+1");  // a hundred days ago
  CHECK(count(912, 'P') == "-0");  // two hundred
  CHECK(count(912, 'M') == "+1");
  CHECK(count(912, 'C') == "+1");
  CHECK(count(912, 'S') == "+1");
  CHECK(count(912, 'Z') == "+2");
  CHECK(count(912, 'Z', 903) == "-0");
  CHECK(count(913, 'N') == "+0");  // has only applied
  CHECK(count(913, 'M') == "-0");
  CHECK(count(913, 'A') == "+-1");  // not counted
}

TEST_CASE("a study that repeats another one is refused at the level of its faculty") {
  TestHouse house(
      "insert into OSOBA (OIDENT) values (911);"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTUPR, SOBOR, SFST, SROKP, SSTAV)"
      " values (901, 911, '90010', 'B', 'B9001', 'BINF', 'P', '2026', 'S')");
  const auto duplicate = [&](int level, const char* kind, const char* field, const char* answer = "Ne") {
    house.Run(QString("update UCHADUPLICITY set DUPLICITA = %1 where FAKULTA = '90010' and DRUH = 'B'").arg(level));
    GetDuplicityLevel("90020", "B");  // the last answer is kept
    ShownMessages said({ answer });
    const bool refused = IsDuplicateStudy(
        { .Person = 911, .Year = 2026, .Faculty = "90010", .Kind = kind, .Form = "K", .Field = field });
    return (refused ? "-" : "+") + said.Take();
  };
  CHECK(duplicate(4, "B", "BINF") == "+");  // another form
  CHECK(duplicate(3, "B", "BINF") == "-Takové studium na stejnou fakultu, druh studia a obor již existuje");
  CHECK(duplicate(3, "B", "BMAT") == "+");
  CHECK(duplicate(1, "B", "BMAT") == "-Studium na fakultě již existuje");
  CHECK(duplicate(5, "B", "BINF", "Ano") == "+Takové studium již existuje.\nChcete ji uložit ještě jednou ?");

  GetDuplicityLevel("90020", "B");
  {
    const FailingStatement failing(house, 1);
    CHECK_THROWS_AS(GetDuplicityLevel("90010", "B"), Error);
  }
  CHECK(GetDuplicityLevel("90010", "B").Level == 5);

  const DuplicateQuestion question{
    .Level = 2, .Study = 902, .Person = 911, .Faculty = "90010", .Programme = "B9001", .Kind = "B"
  };
  CHECK(ListDuplicateStudies(question) == "901");
  house.Run("update STUDIUM set SSTAV = 'Z' where SIDENT = 901");
  CHECK(ListDuplicateStudies(question) == "");
}

TEST_CASE("who applied in vain may apply for the same field in another year") {
  TestHouse house(
      "insert into OSOBA (OIDENT) values (911);"
      "insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UDRUH, UOBOR, UFST, USKR)"
      " values (99001, 911, '90010', 'B', 'BINF', 'P', '2026')");
  const auto refused = [](int year) {
    ShownMessages said({ "Ne" });
    return IsDuplicateStudy({ .OfApplicant = true,
                              .Person = 911,
                              .Year = year,
                              .Faculty = "90010",
                              .Kind = "B",
                              .Form = "P",
                              .Field = "BINF" });
  };
  CHECK(refused(2026));
  CHECK_FALSE(refused(2027));
}

TEST_CASE("graduation keeps the person's name with the study") {
  TestHouse house(
      "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OTITUL, OPOHL) values (911, 'Nová', 'Jana', 'Bc.', '2');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFID) values (901, 911, 1)");
  Query study;
  study.SetSql("select * from STUDIUM where SIDENT = 901");
  study.Open();
  {
    const FailingStatement failing(house, 1);
    CHECK_THROWS_AS(SetArchiveNames(study), Error);
  }
  SetArchiveNames(study);
  study.Post();
  CHECK(house.Rows("select SARCPRIJMENI, SARCJMENO, SARCTITUL, SARCPOHL, SAFID from STUDIUM where SIDENT = 901") ==
        QStringList{ "Nová|Jana|Bc.|2|1" });
  ClearArchiveNames(study);
  study.Post();
  CHECK(house.Value("select SARCPRIJMENI || SAFID from STUDIUM where SIDENT = 901") == "");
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
  for (int study : { 901, 902, 903 }) CHECK(FillMedicalStudentNumber(study));
  CHECK(house.Rows("select SSTCISLO from STUDIUM where SIDENT between 901 and 903 order by SIDENT") ==
        QStringList{ "261001", "261002", "252007" });
}

TEST_CASE("log lines and attachments") {
  TestHouse house(
      "insert into UPPRILOHA (UPPID, UPPAPLIKACE, UPUIDENT) values (1, 'PRIHL', 77);"
      "insert into UPPRILOHA (UPPID, UPPAPLIKACE, UPUIDENT, UPSIDENT, UPSCHVALENO, UPDPLATIDO)"
      " values (2, 'FOTO', 77, 901, 'A', date '2027-03-01')",
      "2026-12-21 10:00:00");
  LoadCodeListMetadata("TUCHAZEC");
  CHECK(WriteLogLines({ "první", QString(150, 'x') }, "ZOPR+"));
  CHECK(house.Rows("select IDENT, KDO, Length(TEXT), TYPLOG from LOGCHYBY") ==
        QStringList{ "|REFERENT|5|ZOPR+", "|REFERENT|100|ZOPR+" });

  CHECK(GetApprovedAttachmentValidTo(901, "FOTO") == QDate(2027, 3, 1));
  CHECK(GetApprovedAttachmentValidTo(901, "PRIHL").isNull());
  RunningProgram = 'U';
  LinkApplicationAttachment(2);
  CHECK(house.Value("select UPPARENT from UPPRILOHA where UPPID = 2") == "1");
}
