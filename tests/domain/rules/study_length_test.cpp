// Ends of the standard and the longest length of studies, counted by hand.
#include "domain/rules/study_length.h"

#include <doctest/doctest.h>

#include "common/text/dates_and_holidays.h"
#include "platform/data/query.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

static void OpenStudy(Query& study, int id) {
  study.SetSql("select * from STUDIUM where SIDENT = :ID");
  study.Params["ID"].Value = id;
  study.Open();
}

TEST_CASE("length of study: end of the standard length") {
  // The history of study 1 is emptied so that the end follows from the dates set for each case,
  // with no old interruption to lengthen it.
  TestHouse house(
      "update STUDIUM set SSTAV = 'S', SNSTAV = null, SDNSTAV = null where SIDENT = 1; delete from HIST"
      " where HIDENT = 1");
  // The installation is global and the cases overwrite it, so it is kept here and put back after
  // the loop. CHECK does not stop a test, so the lines that restore it run even when a case fails.
  const QString university = InstallationCode;
  SettingsForTests().InstallationB = "91000";
  // Length is written in tenths of a year: "30" is three years and "35" three and a half. From
  // 31.08.2025, "35" leads over 31.08.2028 to the end of February 2029. AddYear puts one more year
  // on top, which takes 15.11.2024 with "30" to 15.11.2028.
  struct Case {
    QString Installation, Kind, Admitted, Enrolled, Length;
    bool AddYear;
    QString End;
  };
  for (const Case& c : {
           Case{ university, "B", "2016", "01.09.2016", "30", false, "30.09.2019" },  // moved to the end of the period
           Case{ university, "B", "2016", "01.10.2016", "30", false, "01.10.2019" },
           Case{ university, "C", "2024", "01.07.2024", "10", false, "01.07.2025" },  // other kinds keep their day
           // From the first day of the first semester.
           Case{ university, "B", "2024", "01.09.2024", "30", false, "01.10.2027" },
           Case{ university, "B", "2024", "15.11.2024", "30", true, "15.11.2028" },
           Case{ university, "R", "2015", "01.02.2015", "20", false, "01.01.2019" },
           Case{ university, "B", "2024", "31.08.2025", "35", false, "28.02.2029" },  // February has no 31st
           Case{ "91000", "B", "2016", "14.06.2016", "30", false, "14.06.2019" },
           Case{ "91000", "B", "2016", "15.06.2016", "30", false, "30.11.2019" },
           Case{ "91000", "B", "2024", "15.11.2024", "30", false, "01.10.2027" },  // whenever the student came
           Case{ "92000", "B", "2016", "01.09.2016", "30", false, "01.09.2019" },
       }) {
    CAPTURE(c.Enrolled);
    house.Run(QString("update STUDIUM set SDRUH = '%1', SROKP = '%2', SDSTUPR = '%3', SDSTAV = '%3', SDOSTAV = null"
                      " where SIDENT = 1")
                  .arg(c.Kind, c.Admitted, c.Enrolled));
    // The same kind and length end differently by installation: 01.09.2016 with "30" gives
    // 30.09.2019 for the university but 01.09.2019 for 92000. The code 91000 matches InstallationB
    // set above, and there 15 June is the first day that moves the end to 30 November.
    InstallationCode = c.Installation;
    Query study;
    OpenStudy(study, 1);
    CHECK(DateToText(ComputeStandardLengthEnd(study, { .AddYear = c.AddYear, .Length = c.Length }).End) == c.End);
  }
  SettingsForTests().InstallationB = OrganisationSettings().InstallationB;
  InstallationCode = university;

  // Two months of interruption, and the length of the field.
  house.Run(
      "update STUDIUM set SDRUH = 'B', SROKP = '2024', SDSTUPR = '01.10.2024', SSTAV = 'S', SDSTAV ="
      " '01.05.2025' where SIDENT = 1;"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (901, 1, 'S', 'S', 'S', '01.10.2024');"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (902, 1, 'S', 'S', 'P', '01.03.2025')");
  // The study is interrupted from 1 March to 1 May 2025, so three years from 1 October 2024 run
  // two months longer. 30 November 2027 is the last day within them.
  CHECK(IsWithinStandardLength(1, QDate(2027, 11, 30)));
  CHECK_FALSE(IsWithinStandardLength(1, QDate(2027, 12, 1)));
  // A study that does not exist is within no length, however early the day.
  CHECK_FALSE(IsWithinStandardLength(0, QDate(2020, 1, 1)));

  // "34" is refused where "30" and "35" are accepted. The answer is then false although the day
  // lies early in the study, so a caller has to look into Errors to tell bad data from a length
  // that has run out.
  house.Run("update FDOPARAM set DELKA = '34' where FID = (select SFID from STUDIUM where SIDENT = 1)");
  QStringList errors;
  CHECK_FALSE(IsWithinStandardLength(1, QDate(2025, 1, 1), { .Errors = &errors }));
  CHECK(errors.join('|') == "Nelze spočítat. Chybně vyplněná délka studia v Parametrech oborů (90010,B,D,BINF)");
}

TEST_CASE("length of study: parameters of fields") {
  TestHouse house("update FDOPARAM set DELKA = null where FID = 2");
  const std::optional<FieldLengths> field =
      ReadFieldLengthParamsByKeys({ .Faculty = "90010", .Kind = "B", .Form = "D", .Field = "BINF" });
  // REQUIRE ends the test here when nothing is found, because the next line reads through the
  // optional.
  REQUIRE(field);
  CHECK(field->MaxYear + "|" + field->Length + "|" + field->MaxLength == "3|30|050");
  CHECK(GetFieldMaxLength(1) == 30);
  // A field whose DELKA is empty gives -1, which counts as true in a condition, while an unknown
  // field gives a false value. Callers must keep the two apart.
  CHECK(GetFieldMaxLength(2) == -1);
  CHECK_FALSE(GetFieldMaxLength(999));
  ShownMessages said;
  CHECK_FALSE(ReadFieldLengthParams(0));
  CHECK(said.Take() == "Neznámý FID!");
}

TEST_CASE("length of study: the longest one") {
  TestHouse house;  // study 2 may last until 14.9.2030
  const MaxStudyLength longest = GetMaxStudyLength(2);
  CHECK(DateToText(longest.End) + "|" + longest.MaxYear + "|" + longest.Length == "14.09.2030|3|5");
  CHECK(CheckMaxStudyLength({ .Study = 2, .StateEnd = QDate(2030, 9, 14) }));
  CHECK(CheckMaxStudyLength({ .Study = 7, .AtDate = QDate(2099, 1, 1) }));  // not enrolled yet: nothing to exceed
  // Without an Errors list the reason is shown as a message; with one, as below, it is added to
  // the list. A day given as StateEnd is also worded differently from one given as AtDate.
  ShownMessages said;
  CHECK_FALSE(CheckMaxStudyLength({ .Study = 2, .StateEnd = QDate(2030, 9, 15) }));
  CHECK(
      said.Take() ==
      "Studium SIDENT = 2 má mít k 15.09.2030 překročenou maximální dobu studia. Ověřte prosím správnost dat o konci aktuálního studijního stavu.");
  // The clock now stands eleven days after the end, so the call without a date fails against today
  // and its text says so instead of naming a day.
  house.SetNow("2030-09-25 08:00:00");
  QStringList errors;
  CHECK_FALSE(CheckMaxStudyLength({ .Study = 2, .Errors = &errors }));
  CHECK_FALSE(CheckMaxStudyLength({ .Study = 2, .AtDate = QDate(2031, 1, 2), .Errors = &errors }));
  CHECK(
      errors.join('|') ==
      "Studium SIDENT = 2 má k dnešnímu dni překročenou maximální dobu studia. Ověřte prosím správnost dat o aktuálním studijním stavu.|"
      "Studium SIDENT = 2 má k 02.01.2031 překročenou maximální dobu studia. Ověřte prosím správnost dat o aktuálním studijním stavu.");
  // The day asked for is years before the end in 2030, so the refusal can come only from the
  // missing table. This has to stay last, as the table is gone afterwards.
  house.Run("drop table FDOPARAM");
  CHECK_FALSE(CheckMaxStudyLength({ .Study = 2, .AtDate = QDate(2027, 1, 1) }));  // unknown counts as exceeded
}
