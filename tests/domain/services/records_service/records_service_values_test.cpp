// Who speaks to the records service, and the metadata that documents get by default.
#include "domain/services/records_service/records_service_values.h"

#include <doctest/doctest.h>

#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "test_house.h"

// Student 900 leads through SREF to referent REFX, whose SPISOIDOS 123 is the short login value.
// With Full the SPISUID 55 follows after a bar, and without a student the machine name "automat"
// is given.
TEST_CASE("records service values: people, or the machine") {
  TestHouse house(
      "insert into STUDIUM (SIDENT, SREF) values (900, 'REFX');"
      "insert into REFERENT (KOD, FAKULTA, SPISOIDOS, SPISUID, SPISID) values ('REFX', '90010', '123', '55', '0')");
  CHECK(GetSpslLoginValue({ .Kind = SpslLogin::ActingUser }) == "90000002");
  CHECK(GetSpslLoginValue({ .Kind = SpslLogin::Referent, .Ident = 900 }) == "123");
  CHECK(GetSpslLoginValue({ .Kind = SpslLogin::Referent, .Ident = 900, .Full = true }) == "123|55");
  CHECK(GetSpslLoginValue({ .Kind = SpslLogin::Referent }) == "automat");
  CHECK(GetSpslLoginValue({ .Kind = SpslLogin::TimeStamp }) == "2026-12-21T10:00:00");
  CHECK(GetSpslMetadataValue({ .Item = "osb_id", .Unit = "REFX", .Default = "7" }) == "7");

  OrganisationSettings& settings = SettingsForTests();
  // The settings are shared by reference, so a copy is kept and put back at the end. CHECK lets
  // the case run on after a failure, which a REQUIRE in between would not, and the restore would
  // then be skipped.
  const OrganisationSettings before = settings;
  settings.FacultyCodeP = "90010";
  // Two pairs of name and password in one string, the first for test use and the second for live
  // use. Hence the plain user name is the third part, "ostry", and the test password the second,
  // "t1". With such an account the acting user becomes empty.
  settings.SpslAccountsFacultyP = "zkouska;t1;ostry;o1";
  CHECK(GetSpslLoginValue({ .Kind = SpslLogin::UserName }) == "ostry");
  CHECK(GetSpslLoginValue({ .Kind = SpslLogin::Password, .Test = true }) == "t1");
  CHECK(GetSpslLoginValue({ .Kind = SpslLogin::ActingUser }) == "");
  settings = before;
}

TEST_CASE("records service values: metadata by kind of document") {
  TestHouse house;
  CHECK(GetSpslMetadataValue({ .Item = "SSUIDNO", .Kind = "O" }) == "102");
  CHECK(GetSpslMetadataValue({ .Item = "SSUIDNO", .Kind = "S" }) == "101");
  // A unit without metadata of its own falls back to the caller's default, not to the value of
  // another unit.
  CHECK(GetSpslMetadataValue({ .Item = "SSUIDNO", .Unit = "9999", .Default = "x" }) == "x");
  struct Case {
    const char *Item, *Kind, *Value;
    bool Lifelong;
    const char* Expected;
  };
  // A retention period is cut, not rounded, so 7.9 gives 7, and 0 is replaced by 10. Lifelong
  // learning overrides the given value with A or 5. An item that is not known here comes back
  // unchanged, even for lifelong learning.
  for (const Case& expected : { Case{ "SpisovyZnak", "P", "Z", false, "D III/5" },
                                { "SpisovyZnak", "S", "", false, "D II/3" },
                                { "SkartacniZnak", "S", "V", false, "V" },
                                { "SkartacniZnak", "S", "V", true, "A" },
                                { "SkartacniLhuta", "S", "7.9", false, "7" },
                                { "SkartacniLhuta", "S", "0", false, "10" },
                                { "SkartacniLhuta", "S", "7", true, "5" },
                                { "Jiny", "S", "7", true, "7" } }) {
    CAPTURE(expected.Item);
    CHECK(GetSpslRetentionDefault({ .Item = expected.Item,
                                    .Kind = expected.Kind,
                                    .Value = expected.Value,
                                    .LifelongLearning = expected.Lifelong }) == expected.Expected);
  }
}
