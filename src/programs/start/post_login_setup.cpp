#include "programs/start/post_login_setup.h"

#include <QDir>

#include "common/feature_switches.h"
#include "common/files_and_mime_types.h"
#include "common/program_kind.h"
#include "common/sql/code_table_columns.h"
#include "common/sql/sql_execution.h"
#include "common/test_mode_and_help.h"
#include "common/text/text_functions.h"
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

static bool prepared = false;

void InitSessionOnce() {
  if (prepared) return;
  InitAfterLogin(AgendaLetter() == 'S' ? "TSTUDENT" : Variant().CodeTableColumn);  // students' appeals need their lists
  prepared = true;
}

void EndSessionSetup() {
  prepared = false;
  EndStartReading();
  ClearFacultyParams();
}

void SetFacultyFeatureSwitches(const QString& faculty) {
  bool isNumber = false;
  const QString number = QString::number(faculty.mid(2, 2).toInt(&isNumber));
  if (!isNumber) throw Error("Chybný kód fakulty: " + faculty);
  Feature22429 = !AtUniversity() || IsFeatureOn("22429-" + number) || IsRestrictedMode;
  Feature38757 = IsFeatureOn("38757-" + number);
}

void SetFeatures() {
  Feature3733 = IsFeatureOn("3733-0");
  Feature15253 = IsFeatureOn("15253-0");
  Feature15838 = IsFeatureOn("15838-0");
  Feature17660 = IsFeatureOn("17660-0");
  Feature17383 = IsFeatureOn("17383-0");
  Feature18548 = IsFeatureOn("18548-0");
  Feature21873 = IsFeatureOn("21873-0");
  Feature23539 = IsFeatureOn("23539-0");
  Feature25147 = IsFeatureOn("25147-0");
  Feature28216 = IsFeatureOn("28216-0");
  Feature34311 = IsFeatureOn("34311-0");
  Feature37764 = !AtUniversity() || IsFeatureOn("37764-0");
  Feature39890 = IsFeatureOn("39890-0");
  SetFacultyFeatureSwitches(CurrentFaculty);
}

static void SetDebugFlags() {
  const QString computer = GetComputerNameText();
  IsDebugWorkstation = SameCode(Settings().DebugWorkstation, computer);
  IsDebugSession = IsDebugWorkstation && IsDebugAccount();
  IsSecondDebugSession = SameCode(Settings().SecondDebugWorkstation, computer) && IsDebugAccount();
  IsDocumentDebugSession = IsDocumentDebugMode();
}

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
  SetFeatures();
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
