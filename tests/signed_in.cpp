// In every house REFERENT works in his first role: a study officer of the faculty 90010, with the rights, parameters
// and switches of the seed.
#include "common/feature_switches.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/documents/window/documents_window.h"
#include "domain/filters/filter_slots.h"
#include "programs/start/post_login_setup.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "test_house.h"

// Remembers values and puts them back.
template <class... Value>
static std::function<void()> Keep(Value&... values) {
  // The references are kept for later, while the values are copied now into the tuple. Calling the
  // result assigns them all back, so the variables must outlive it, as globals do.
  return [&values..., before = std::tuple<Value...>(values...)] { std::tie(values...) = before; };
}

static std::vector<std::function<void()>> kept;

static void SignIn() {
  // This must come before the first assignment below, or SignOut would put back the values of
  // REFERENT. Assigning the whole list also drops the copies of the house before. A shared value
  // that signing in or a test changes has to be listed here to be restored.
  kept = {
    Keep(RunningProgram, CurrentLogin, CurrentDbUser, CurrentUserId, CurrentUserName, CurrentUserNameTitled,
         CurrentUserPersonalNo, CurrentFaculty),
    Keep(RoleFaculty, RoleReferent, RoleDepartment, CurrentRoleId, RoleRowId, RoleHistoryClass, IsFacultyView,
         IsRestrictedMode, InstallationCode, IsMultiFaculty),
    Keep(CurrentRights, FeatureFlags, CurrentSqlMacroParams, CurrentAgendaTable, WorkDir, DocumentsDir),
    Keep(SettingsForTests(), ExamPartsAreCoded, StudyStateVExpired, IsConnectionLost, UserRoleList, CurrentEmployeeCode,
         PersonTablePrefix, HasEnrolmentCountAttributes, FeesAcademicYear, LoadSemafor, IsLdapMode, IsGestureLogin,
         IsTestDbHost),
    // The installation's record, which tests of the login read.
    Keep(WebAppUrl, RecordsServiceUrl, RecordsServiceLogin, RecordsServicePassword, ParSmtp, ParSpravceEmail,
         ParProstredi, ParSaltMail, ParMsmtUrlUch, ParIcoDicInfo, ParBbmOrgUrl, ParBbmOrgLogin, ParBbmOrgHeslo),
    Keep(ParOsobaSluc, ParBlokaceLoginu, ParBlokaceUcit, ParBlokaceUstav, ParVlastniOboryProStaz, ParJenTest,
         ParBodyDleSplCelk, ParSplnDleReq, ParOsFoto, ParLimitK, ParSpDoLimit, ParSpNadLimit, ParDPredLim, ParPrezerva,
         ParPosunSpla, ParPlusDny, ParMezniDobHajoby, ParAbsDOdPovtrzovat),
    Keep(CurrentFilters, BackupFilters, FilterTable, QuickSelectionWhere, DocumentsEditable),
    Keep(ScholarshipTypeCondition, ShowStateExamDeadlines, UsesPersonRegistry, CheckForeignCodes, CheckNameCharacters),
  };
  RunningProgram = 'S';
  CurrentLogin = CurrentDbUser = "REFERENT";
  CurrentUserId = "2";
  CurrentUserName = "Tomáš Referent";
  CurrentUserNameTitled = "Bc. Tomáš Referent";
  CurrentUserPersonalNo = "90000002";
  InstallationCode = "90000";
  IsMultiFaculty = IsFacultyView = true;
  IsRestrictedMode = false;
  // The loads below are given the faculty and the role from these variables, so both are set
  // first.
  CurrentFaculty = RoleFaculty = "90010";
  CurrentRoleId = 2;
  RoleRowId = 4;
  LoadFeatureList();
  SetFacultyFeatureSwitches(CurrentFaculty);
  LoadRights(CurrentRoleId, true);
  // Taken from CurrentRights, so it has to follow LoadRights.
  RoleHistoryClass = QString::number(CurrentRights.akHTrida);
  // LoadFacultyParams may set WorkDir from the parameters, so the folder is held over the call and
  // put back.
  const QString folder = WorkDir;  // for error files
  LoadFacultyParams();
  WorkDir = folder;
}

// The parameters are cleared first, so that the values put back afterwards have the last word.
static void SignOut() {
  ClearFacultyParams();
  for (const auto& putBack : kept) putBack();
}

// Registered once at program start, this runs in every TestHouse: SignIn after the rows of the
// test are in, so that the loads see them, and SignOut while the session still has its connection.
static const HouseStep signedIn(SignIn, SignOut);
