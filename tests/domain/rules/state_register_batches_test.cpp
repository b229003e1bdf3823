// Batches over the codes of the state register and the second faculties.
#include "domain/rules/state_register_batches.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// Runs the batches on a small test database and compares both the messages they show and the rows
// they leave. Answers and clicks are lined up before a batch starts, because the batch asks for
// them while it runs. Reading the collected messages also empties them, so a later check sees only
// what was said since.
TEST_CASE("state register: the check tells which fields are wrong") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said;
  RecalcSimsProgrammesBatch({});
  CHECK(said.Take() == "HOTOVO (STUDENT)");

  // One field without a programme, and studies that must not come into theirs.
  house.Run(
      "update OBOR set STUPR = 'neni' where KOD = 'NINF'; update STUDIUM set SSTUPR = 'B0000', SFINANCE = '12'"
      " where SIDENT = 2");
  LoadCodeListMetadata("TSTUDENT");
  RecalcSimsProgrammesBatch({});
  const std::string text = said.Take();
  INFO(text);
  CHECK(text.starts_with(
      "HOTOVO (STUDENT) -  opravte číselník oborů a spusťte znovu\nKontrola st. programu a oborů SIMS (STUDENT)"));
  CHECK(text.find("druh=\"N\", akad. rok=\"2025\"") != std::string::npos);
  // SFINANCE = '12' is what stops study 2 from getting a new programme, so the report names its
  // field, its year of admission and that value.
  CHECK(
      text.find(
          "Obor = \"BINF\"\n            Rok přijetí = \"2025\"\nNelze přepočítat studijní program z důvodu výskytu Financování = \"12\"") !=
      std::string::npos);
  CHECK(text.find("DINF") == std::string::npos);
  CHECK(!TFPokrok::The().Visible());
}

TEST_CASE("second faculties come from the parameters of the field") {
  TestHouse house(
      "update FDOPARAM set FAKULTA2 = '90020', FDSREF2 = 'refh' where FID = 1; update STUDIUM"
      " set SFAK2 = '90020', SREF2 = 'REFX' where SFID = 2; update STUDIUM set SREF2 = 'REFX', SFAK2 = '90020'"
      " where SIDENT = 1");
  LoadCodeListMetadata("TSTUDENT");
  const QString studies = "select distinct SFID, SFAK2, SREF2 from STUDIUM where SFAK = '90010' order by SFID, SREF2";
  // One answer is used up per run: Storno leaves the rows alone, Ne fills only what is empty, and
  // Ano overwrites everything, even clearing studies whose field has no second faculty.
  ShownMessages said({ "Storno", "Ne", "Ano" });
  const std::pair<std::string, std::string> cases[] = {
    { "", "1|90020|REFX 1|| 2|90020|REFX 3||" },
    { "Hotovo", "1|90020|REFH 1|90020|REFX 2|90020|REFX 3||" },  // what was chosen by hand stays
    { "Hotovo", "1|90020|REFH 2|| 3||" },
  };
  // The order matters, as each run starts from the rows that the one before it left.
  for (const auto& [text, rows] : cases) {
    // Queued before the call, since the batch does not return until its window has been answered.
    Later([] { TFPokrok::The().BPracuj.Click(); });
    CHECK(FillSecondFacultyBatch() == !text.empty());
    const std::string told = said.Take();
    CHECK(told.find("jiné než Parametry oborů: ") != std::string::npos);
    CHECK(told.find(text) != std::string::npos);
    CHECK(house.Rows(studies).join(" ") == QString::fromStdString(rows));
  }
  Later([] { TFPokrok::The().BZmiz.Click(); });
  CHECK_FALSE(FillSecondFacultyBatch());
  CHECK(!ReadSecondFaculty("999"));
  // Comparing the whole text also proves that the run closed with BZmiz said nothing.
  CHECK(said.Take() == "Nenalezen záznam v parametrech oborů (FID 999)");
}

TEST_CASE("codes of the register's exports") {
  const OrganisationSettings before = Settings();
  SettingsForTests().OrgSimsA = "A";
  SettingsForTests().OrgSimsC = "C";
  SettingsForTests().OrgFac18 = "18";
  SettingsForTests().SimsWorkplaceFac18 = "W";
  // Only a code equal to the one in the settings is translated: A becomes C and 18 becomes W,
  // while X passes through both functions unchanged.
  CHECK(SimsSchoolCode("A") + SimsSchoolCode("X") + SimsFacultyCode("18") + SimsFacultyCode("X") == "CXWX");
  SettingsForTests() = before;
  QString forms;
  // S gives D, E gives K, and both D and an empty form give P.
  for (const char* form : { "S", "E", "D", "" }) forms += SimsStudyFormCode(form);
  CHECK(forms == "DKPP");
}
