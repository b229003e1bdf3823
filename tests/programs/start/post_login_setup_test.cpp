// What a login prepares: switches, folders and the rules of programmes.
#include "programs/start/post_login_setup.h"

#include <doctest/doctest.h>

#include <QDir>
#include <QTemporaryDir>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/workstation_settings.h"
#include "domain/rules/programme_limits.h"
#include "shell/faculty_parameters.h"
#include "shell/program_variant.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("post-login setup: stored folders as they are used here") {
  qputenv("TEMP", "/var/tmp/x");
  // The name of the variable is matched without regard to case, backslashes become slashes, and a
  // missing slash at the end is added, as the next check shows.
  CHECK(ExpandWorkDir("%temp%\\Student\\") == "/var/tmp/x/Student/");
  CHECK(ExpandWorkDir("/srv/prace") == "/srv/prace/");
  qunsetenv("TEMP");
  CHECK(ExpandDocumentsDir("%DOCUMENTS%\\Archiv\\") == ExpandDocumentsDir("%Documents%\\"));
}

TEST_CASE("post-login setup: switches, working folder, limits and accreditations") {
  TestHouse house(
      "update KVIRREAL set STAV = 'A' where KVIR_ID = 3733; update KVIRREAL set STAV = 'a' where KVIR_ID = 34311;"
      "insert into KVIRREAL (KVIR_ID, KROK, STAV) values (22429, 1, 'A');"
      "insert into FDOPARAM (FID, FAKULTA, OBOR, MAXOPZAP, OPZAPOMEZEN) values (7001, '90010', 'X1', 4, 'A');"
      "insert into FDOPARAM (FID, FAKULTA, OBOR, OPZAPOMEZEN) values (7002, '90010', 'X2', 'X');"
      "insert into AKRFDOPARAM (AFID, KOD_FAK, STUPR, FORMA, OBOR1, STAVAKR, DO_KDY_AKRED)"
      " values (7001, '90010', 'PB1', 'P', 'B1', 'A', to_date('1.1.1900', 'dd.mm.yyyy'));"
      "update PARAMS set PAZKMAXZAPIS = '2'");
  // The current folder belongs to the whole process, and QTemporaryDir deletes its folder at the
  // end of the test, so the old one is kept here and set again below.
  const QString current = QDir::currentPath();
  const QTemporaryDir folder;
  RegistryTemporary = folder.path() + "\\Prace";
  LoadFeatureList();
  InitSessionOnce();
  CHECK(WorkDir == folder.path() + "/Prace/");
  CHECK(QDir(WorkDir).exists());
  CHECK_FALSE(QFileInfo(WorkDir).permission(QFile::ReadOther));
  CHECK(IsFeatureOn(Feature::Accreditations));
  CHECK_FALSE(IsFeatureOn(Feature::SpecificNeeds));
  CHECK(ExamPartsAreCoded);
  SetFacultyFeatureSwitches("90020");
  CHECK_FALSE(ExamPartsAreCoded);
  CHECK_THROWS_AS(SetFacultyFeatureSwitches(""), Error);

  LoadProgrammeRepeatLimits("7001");
  CHECK(ProgrammeMaxRepeats == 4);
  CHECK(ProgrammeRepeatRestricted == 'A');
  house.Run("update FDOPARAM set MAXOPZAP = 3 where FID = 7001");  // by a colleague
  // The same key is asked a second time on purpose: a limit remembered from the first call would
  // still be 4.
  LoadProgrammeRepeatLimits("7001");
  CHECK(ProgrammeMaxRepeats == 3);
  // X2 has no MAXOPZAP of its own and yields 2, the figure given to PAZKMAXZAPIS above; its mark
  // 'X' comes out as 'N'.
  LoadProgrammeRepeatLimits("7002");
  CHECK(ProgrammeMaxRepeats == 2);
  CHECK(ProgrammeRepeatRestricted == 'N');
  // Keys have fixed widths: 45 for faculty and programme, 2 for the form and 40 for the field, 87
  // characters in all. Blanks count, so an unpadded key would not be found.
  const QString key =
      QString("90010PB1").leftJustified(45) + QString("P").leftJustified(2) + QString("B1").leftJustified(40);
  REQUIRE(AccreditationKeys.contains(key));
  // AccreditationKeys and AccreditationValues run in parallel: the index of a key is the index of
  // its value.
  CHECK(AccreditationValues[AccreditationKeys.indexOf(key)] == "A 0         2         ");

  // A folder that setup would never choose shows that a second InitSessionOnce leaves WorkDir
  // alone.
  WorkDir = "unchanged";
  InitSessionOnce();
  CHECK(WorkDir == "unchanged");
  EndSessionSetup();
  RegistryTemporary.clear();
  QDir::setCurrent(current);
}

TEST_CASE("in the appeals program shared code follows the agenda of the role") {
  TestHouse house("update PARAMS set PAZALTYPSPIS = date '2020-01-01'");
  // The assignment inside the call sets the global program letter and chooses the variant by the
  // same letter.
  ChooseVariant(RunningProgram = 'O');
  for (const auto& [right, errorFile, module] :
       { std::tuple(1, "Err_S.TXT", "student"), { 2, "Err_U.TXT", "uchazec" } }) {
    // Only the right changes between the rounds, not the variant, so the names of file and module
    // must be worked out from CurrentRights at each call.
    CurrentRights.akOdvolani = right;
    CHECK(ErrorFileName().endsWith(errorFile));
    CHECK(GetModuleName() == module);
    CHECK(IsSpslActive());
    CHECK(Variant().MayRun());
  }
  for (const int right : { 0, 3 }) {  // a level that does not exist gives nothing
    CurrentRights.akOdvolani = right;
    CHECK(AgendaLetter() == 'O');
    CHECK_FALSE(Variant().MayRun());
  }
  ChooseVariant('S');
}
