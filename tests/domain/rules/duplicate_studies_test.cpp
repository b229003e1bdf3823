/*
 * Decides whether a new study or application would repeat one the person already has. How much
 * must agree depends on the level set for the faculty and kind of study: a low level refuses on
 * the faculty alone, higher ones compare the field and then the form too, and at level 5 the user
 * is asked.
 */
#include "domain/rules/duplicate_studies.h"

#include <doctest/doctest.h>

#include "failing_statement.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("a study that repeats another one is refused at the level of its faculty") {
  TestHouse house(
      "insert into OSOBA (OIDENT) values (911);"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTUPR, SOBOR, SFST, SROKP, SSTAV)"
      " values (901, 911, '90010', 'B', 'B9001', 'BINF', 'P', '2026', 'S')");
  // Sets the level, answers a possible question and packs the outcome into one text: a minus for
  // refused or a plus for allowed, followed by what was shown.
  const auto duplicate = [&](int level, const char* kind, const char* field, const char* answer = "Ne") {
    house.Run(QString("update UCHADUPLICITY set DUPLICITA = %1 where FAKULTA = '90010' and DRUH = 'B'").arg(level));
    ShownMessages said({ answer });
    const bool refused = IsDuplicateStudy(
        { .Person = 911, .Year = 2026, .Faculty = "90010", .Kind = kind, .Form = "K", .Field = field });
    return (refused ? "-" : "+") + said.Take();
  };
  // The existing study has the form P and the new one K, so level 4 sees no duplicate, while level
  // 3 below ignores the form.
  CHECK(duplicate(4, "B", "BINF") == "+");  // another form
  CHECK(duplicate(3, "B", "BINF") == "-Takové studium na stejnou fakultu, druh studia a obor již existuje");
  CHECK(duplicate(3, "B", "BMAT") == "+");
  CHECK(duplicate(1, "B", "BMAT") == "-Studium na fakultě již existuje");
  // Answering "Ano" lets the duplicate through.
  CHECK(duplicate(5, "B", "BINF", "Ano") == "+Takové studium již existuje.\nChcete ji uložit ještě jednou ?");

  {
    const FailingStatement failing(house, 1);
    CHECK_THROWS_AS(GetDuplicityLevel("90010", "B"), Error);
  }
  // The failed reading left nothing behind: the next call gets the level 5 set last.
  CHECK(GetDuplicityLevel("90010", "B").Level == 5);

  const DuplicateQuestion question{
    .Level = 2, .Study = 902, .Person = 911, .Faculty = "90010", .Programme = "B9001", .Kind = "B"
  };
  CHECK(ListDuplicateStudies(question) == "901");
  // A study in state Z no longer stands in the way.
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
    // The answer "Ne" makes sure that a question, if one came, would end in refusal.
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
