// Switches of the installation and settings shared with the web application.
#include "common/feature_switches.h"

#include <doctest/doctest.h>

#include "shell/session_state.h"
#include "test_house.h"

TEST_CASE("feature switches: only A turns one on") {
  TestHouse house;
  LoadFeatureList();
  CHECK(IsFeatureOn(Feature::ControlAgent));
  CHECK_FALSE(IsFeatureOn(Feature::PairingOfOne));
  CHECK(FeatureState(Feature::PairingOfOne) == "N");
  // An entry can hold for one faculty: 22429-2=A turns the exam parts on for 90020 and leaves them
  // off for 90010.
  FeatureFlags = QStringList{ "22429-2=A" };
  CHECK(IsFeatureOn(Feature::CodedExamParts, "90020"));
  CHECK_FALSE(IsFeatureOn(Feature::CodedExamParts, "90010"));
  // The new list has no entry for this switch, which gives an empty state and not N.
  CHECK(FeatureState(Feature::ControlAgent) == "");
}

TEST_CASE("web configuration: a missing setting is empty, an empty one has its default") {
  TestHouse house(
      "insert into WCONFIG (CMODUL, CNAME, CLEVEL1, CFAK, CVALUE) values ('stev', 'limit', 'warning', '90010', ' 5 ');"
      "insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('stev', 'prazdny', '90010', null)");
  const auto value = [](const QString& name, const QString& level = {}, bool like = false,
                        const QString& faculty = "90010") {
    return GetWConfigValue(
        { .Module = "stev", .Name = name, .Level = level, .LevelLike = like, .Faculty = faculty, .Default = "-1" });
  };
  // The stored ' 5 ' comes back trimmed, and asking without a level finds the row although its
  // level is 'warning'.
  CHECK(value("limit") == "5");
  CHECK(value("limit", "warn") == "");
  // LevelLike accepts the beginning of a level: warn finds warning.
  CHECK(value("limit", "warn", true) == "5");
  CHECK(value("limit", "", false, "90020") == "");
  CHECK(value("prazdny") == "-1");
  CHECK(value("neni") == "");
  // Without several faculties the faculty no longer decides, so 90020 gets the value stored for
  // 90010.
  IsMultiFaculty = false;
  CHECK(value("limit", "", false, "90020") == "5");
}
