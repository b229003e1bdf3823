/*
 * Prepares the session's shared data once a role has been chosen: feature switches, code lists,
 * faculty parameters, folders and caches. InitSessionOnce does it in full the first time and later
 * only refreshes the faculty parameters, until EndSessionSetup resets it. FreeSessionCaches drops
 * the code lists, ends the setup and logs the session out.
 */
#include "programs/start/post_login_setup.h"

#include <QDir>

#include "common/feature_switches.h"
#include "common/files_and_mime_types.h"
#include "common/program_kind.h"
#include "common/sql/code_table_columns.h"
#include "common/sql/sql_execution.h"
#include "common/test_mode.h"
#include "common/workstation_settings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/quick_selection.h"
#include "domain/filters/semaphore_checks.h"
#include "domain/rules/programme_limits.h"
#include "programs/start/start_reading.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

// Set only after InitAfterLogin has finished, so after an exception the next call does the whole
// setup again.
static bool prepared = false;

// Another role begins in the academic year and semester that its faculty has by now. The folders stay.
static void FollowNewTerm() {
  // The full reload is done only when FollowFacultyParams returns false.
  if (!FollowFacultyParams()) ReloadFacultyParams();
}

void InitSessionOnce() {
  if (prepared) return FollowNewTerm();
  InitAfterLogin(WorksOnStudies() ? "TSTUDENT" : Variant().CodeTableColumn);  // students' appeals need their lists
  prepared = true;
}

// Without the reset, the next login would take the short way through InitSessionOnce and keep the
// former user's lists.
void EndSessionSetup() {
  prepared = false;
  EndStartReading();
  ClearFacultyParams();
}

// The third and fourth characters have to read as a number: "1123" gives 23, while "11" leaves
// nothing to convert and throws.
void SetFacultyFeatureSwitches(const QString& faculty) {
  bool isNumber = false;
  faculty.mid(2, 2).toInt(&isNumber);
  if (!isNumber) throw Error("Chybný kód fakulty: " + faculty);
  // Only the university can have uncoded parts, and only with the feature off and outside
  // restricted mode.
  ExamPartsAreCoded = !AtUniversity() || IsFeatureOn(Feature::CodedExamParts, faculty) || IsRestrictedMode;
}

static void SetDebugFlags() {
  const QString computer = GetComputerNameText();
  IsDebugWorkstation = SameCode(Settings().DebugWorkstation, computer);
  IsDebugSession = IsDebugWorkstation && IsDebugAccount();
  IsSecondDebugSession = SameCode(Settings().SecondDebugWorkstation, computer) && IsDebugAccount();
  IsDocumentDebugSession = IsDocumentDebugMode();
}

// A folder from the registry wins over the preset one. Whether the work folder is the program's
// own has to be settled before it is created, since afterwards it would exist in either case.
static void SettleFolders() {
  WorkDir = ExpandWorkDir(RegistryTemporary.isEmpty() ? WorkDir : RegistryTemporary);
  // Letters and exports are left there. A folder that was there and is the user's own choice may be meant for several.
  const bool own = !QDir(WorkDir).exists() || WorkDir.startsWith(ExpandWorkDir("%TEMP%\\"));
  if (!ForceDirectoryPath(WorkDir)) {
    ShowMsg("Nelze vytvořit pracovní adresář " + WorkDir);
  } else if (own) {
    QFile::setPermissions(WorkDir, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
  }
  DocumentsDir = ExpandDocumentsDir(RegistryDocuments.isEmpty() ? DocumentsDir : RegistryDocuments);
  LastSaveFolder = DocumentsDir;
  QDir::setCurrent(DocumentsDir);
}

void InitAfterLogin(const QString& codeTableColumn) {
  if (RunningProgram != 'O') LoadSemaforItems();
  if (RunningProgram == 'S') LoadControlAgentItems();
  // Throws on a bad faculty code, before the code lists are loaded and the folders touched.
  SetFacultyFeatureSwitches(CurrentFaculty);
  SetDebugFlags();
  LoadCodeListMetadata(codeTableColumn);
  NameOfFieldOfStudy = [](const QString& code) { return GetCodeName("NOBOR", code); };
  StudyStateVExpired = GetCodeValidity("STAV", "V") == '1';
  LoadFacultyParams();
  SettleFolders();
  LoadProgrammeCaches();
}

void FreeSessionCaches() {
  ForgetCodeLists();
  EndSessionSetup();
  LogoutDbSession();
}
