// Names of subjects and the calendar of academic years.

#include <doctest/doctest.h>

#include "common/sql/statements.h"
#include "domain/calendar/open_terms.h"
#include "domain/staff/login_names.h"
#include "domain/subjects/subject_names.h"
#include "platform/ui/forms.h"
#include "shell/session_state.h"
#include "test_house.h"

TEST_CASE("session lookups: names of subjects in the year and language asked for") {
  // Two versions of one subject with adjoining years: 2010 falls in the first, 2024 in the second.
  // They differ in faculty and name, so a wrong pick shows.
  TestHouse house(
      "insert into POVINN (POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PNAZEV, PCNAZEV)"
      " values ('X1', '2000', '2020', '90010', 'Stary', null);"
      "insert into POVINN (POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PNAZEV, PCNAZEV)"
      " values ('X1', '2021', '9999', '90020', 'Novy', 'Nový')");
  CHECK(GetSubjectName("X1", "", 2010) == "Stary");
  // CZE takes PCNAZEV and ENG takes PNAZEV, here told apart only by the accent.
  CHECK(GetSubjectName("X1", "CZE", 2024) == "Nový");
  CHECK(GetSubjectName("X1", "ENG", 2024) == "Novy");
  CHECK(GetSubjectNameAndFaculty("X1", "", 2024).Faculty == "90020");
  CHECK(GetSubjectColumn("PFAKULTA", "X1", 2010) == "90010");
  // An unknown code comes back behind question marks, while an empty code gives an empty name.
  CHECK(GetSubjectName("X2", "", 2024) == "??? X2");
  CHECK(GetSubjectName("", "", 2024) == "");
  CHECK(GetSzGroupName("77", "CZE") == "??? 77");
}

// Gives one insert closed by a semicolon, so calls can be joined with +. Places are filled by
// number, not by position: the id takes %1, then the second arg() fills %2 to %5 in the order of
// its arguments.
static QString Enrolment(int id, const QString& semester, const QString& from, const QString& to,
                         const QString& faculty = "90010") {
  return QString(
             "insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, \"DO\") values (%1, 'ZAPIS', '2026', '%2', '%5',"
             " to_date('%3', 'dd.mm.yyyy'), to_date('%4', 'dd.mm.yyyy'));")
      .arg(id)
      .arg(semester, from, to, faculty);
}

TEST_CASE("session lookups: open terms and enrolment of a study") {
  // Lower case on purpose: the rows hold 'ZAPIS' and must still be found.
  const QStringList events = { "zapis" };
  {
    TestHouse house;
    const auto open = [](WithoutTerm otherwise) {
      return GetOpenTermsToday({ .Faculty = "90010", .Event = "ZAPIS", .AcademicYear = 2023, .Otherwise = otherwise });
    };
    // Each term is the year followed by the semester, between asterisks; with no event open,
    // Otherwise decides which terms of 2023 are given, and a lone asterisk means none.
    CHECK(open(WithoutTerm::WholeYear) == "*20231*20232*");
    CHECK(open(WithoutTerm::Summer) == "*20232*");
    CHECK(open(WithoutTerm::Nothing) == "*");
    CHECK(GetLastAcademicYear("90010", events, 5) == 0);
  }
  // Both faculties have an event, but the one of 90020 is filtered to SROC=2 and this study has
  // SROC 1.
  TestHouse house(
      "insert into OSOBA (OIDENT, OPRIJMENI) values (900, 'Malá'); insert into STUDIUM (SIDENT, SOIDENT, SROC)"
      " values (900, 900, 1);" +
      Enrolment(9001, "1", "1.9.2026", "31.12.2026") + Enrolment(9002, "1", "1.9.2026", "31.12.2026", "90020") +
      "insert into HARFY (HARID, TABULKA, FILTR) values (9002, 'STUD', 'SROC=2')");
  // The open event decides the term, so 2026 comes back although 2023 was asked for.
  CHECK(GetOpenTermsToday({ .Faculty = "90010", .Event = "ZAPIS", .AcademicYear = 2023 }) == "*20261*");
  CHECK(GetOpenTermsAt("90010", "ZAPIS", QDate(2027, 1, 5)) == "*");
  CHECK(GetLastAcademicYear("", events, 5) == 2026);
  const QString open = GetFacultiesOpenForStudy(events, 900, 2026);
  // The result is a list ready to stand inside IN (...), and just one faculty remains in it.
  CHECK(Value("select count(*) from FAK where KOD in (" + open + ")").toInt() == 1);
  // '1' or '2' names the only semester open to the study; '3' stands both for neither and for
  // both.
  const auto state = [&](const QString& faculty) {
    return GetEnrolmentSemesterState({ .Faculty = faculty, .Events = events, .AcademicYear = 2026, .Study = 900 });
  };
  CHECK(state("90010") == '1');
  CHECK(state("90020") == '3');  // an event for others
  house.Run(Enrolment(9003, "2", "1.12.2026", "28.2.2027"));
  CHECK(state("90010") == '3');  // both semesters
  // By now 9001 has ended on 31.12.2026 and 9003 runs until 28.2.2027, so semester 2 alone is
  // left.
  house.SetNow("2027-01-15 08:00:00");
  CHECK(state("90010") == '2');
}

TEST_CASE("session lookups: reserved logins and persons of web logins") {
  TestHouse house;
  CHECK(IsReservedLogin("admNovak"));
  CHECK_FALSE(IsReservedLogin("novak"));
  TForm form("FX", "");
  TEdit email("EMail", &form), name("EName", &form);
  ShowWebLoginPerson("REFERENT", email, name, 'U');
  CHECK(email.Text() == "referent.prf@skola.test");
  CHECK(name.Text() == "Tomáš Referent");
  // The same fields are used again, so the empty text proves that the earlier address was cleared.
  ShowWebLoginPerson("REFERENT", email, name, 'S');
  CHECK(email.Text() == "");
}
