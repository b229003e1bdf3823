/*
 * Checks rules for an edited doctoral study: how long it may be interrupted, whether earlier
 * supervisors are asked for, and which states may surround a stay abroad. Each test case fills a
 * house with one study, changes it by SQL or in the window's fields, and lets BeginEdit read it
 * before a rule is asked. Changes from one row of a case table stay for the next, so the order of
 * the rows matters. SavedRowValues lives outside the window and is reset when a test case ends.
 */
#include "programs/student/record/study_validation_rules.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "programs/student/student_window.h"
#include "shell/saved_field_values.h"
#include "shown_messages.h"
#include "test_house.h"

static const QString kDoctoral =
    "delete from STUDIUM; insert into STUDIUM (SIDENT, SOIDENT, SFAK, SFID, SDRUH, SSTAV, SPSTAV, SDSTUPR,"
    " SDSTAV, SDOSTAV, SUCIT, SDUCIT) values (901, 911, '90010', 3, 'D', 'P', '1', date '2005-10-01', date"
    " '2008-01-01', date '2013-01-01', '00021', date '2010-01-01')";

static EditedStudy BeginEdit(StudentWindow& window) {
  window.OpenStudy("901");
  SavedRowValues = SaveFieldValues(window->QStud1);
  return ReadEditedStudy(false);
}

TEST_CASE("a doctoral study of before June 2006 is interrupted for 1828 days at most") {
  TestHouse house(kDoctoral);
  StudentWindow window;
  // Both end days count: 1 January 2008 to 1 January 2013 makes 1828 days, and one day more makes
  // the 1829 of the message. The last two rows keep that longer end, so they pass only by the kind
  // of interruption or by the start on 1 June 2006 itself.
  const std::pair<const char*, std::string> cases[] = {
    { "SDOSTAV = date '2013-01-01'", "" },
    { "SDOSTAV = date '2013-01-02'",
      "Celkové přerušení doktoranda (nastoupil před 1.6.2006) je delší než 5 let\n(1829 dní, smí mít přerušeno 1828 dní)\nOpravte přerušení ve studiu nebo v průběhu studia." },
    { "SPSTAV = '2'", "" },  // parenthood does not count
    { "SPSTAV = '1', SDSTUPR = date '2006-06-01'", "" },
  };
  for (const auto& [change, expected] : cases) {
    CAPTURE(std::string(change));
    house.Run("update STUDIUM set " + QString(change));
    ShownMessages said;
    CHECK(CheckDoctoralInterruptionLimit(BeginEdit(window)) == expected.empty());
    CHECK(said.Take() == expected);
  }
  SavedRowValues.reset();
}

TEST_CASE("who supervised a doctoral study before is asked for, and the study saved all the same") {
  TestHouse house(kDoctoral);
  StudentWindow window;
  const struct {
    const char* Rows;
    const char* Switch;
    bool Warns;
    const char* Next = "";  // supervises from now on
  } cases[] = {
    { "", "", true },
    { "", "", true, "00022" },
    { "update STUDIUM set SDUCIT = SDSTUPR", "", false, "00022" },  // the present one since the beginning
    { "update STUDIUM set SDUCIT = date '2010-01-01'", "", true },
    { "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA)"
      " values (901, 'S', 'U', 'S', date '2005-10-01', '6')",
      "", false },
    { "", "17109-0=A", true },
    { "insert into ZAM2STUDIUM (ID, SIDENT, TYP) values (1, 901, 'S')", "17109-0=A", false },  // since the beginning
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Rows));
    house.Run(one.Rows);
    if (*one.Switch) FeatureFlags.prepend(one.Switch);
    ShownMessages said;
    const EditedStudy study = BeginEdit(window);
    if (*one.Next) {
      window->QStud1.Edit();
      // Taken again between Edit and the two changes, so that the values to compare with still
      // name the supervisor 00021.
      SavedRowValues = SaveFieldValues(window->QStud1);
      window->QStud1["SUCIT"].Set(one.Next);
      window->QStud1["SDUCIT"].Set(QDate(2012, 5, 1));
    }
    CHECK(WarnSupervisorHistory(study));
    window->QStud1.Cancel();
    CHECK((said.Take().starts_with("UPOZORNĚNÍ: Datum změny")) == one.Warns);
  }
  SavedRowValues.reset();
}

TEST_CASE("a stay abroad may be the next state, and end with the year, unless only its request begins and ends it") {
  TestHouse house(kDoctoral);
  StudentWindow window;
  ShownMessages said;
  for (const bool expired : { false, true }) {
    StudyStateVExpired = expired;
    for (const QString states : { "SV", "VS", "VV" }) {
      CAPTURE(states);
      house.Run(QString("update STUDIUM set SSTAV = '%1', SNSTAV = '%2'").arg(states[0]).arg(states[1]));
      const EditedStudy study = BeginEdit(window);
      window->PanelNstav.SetVisible(true);
      // Once the state has expired, only V followed by V passes; before that, all three pairs do.
      CHECK(CheckStudyStates(study) == (!expired || states == "VV"));
    }
  }
  SavedRowValues.reset();
}
