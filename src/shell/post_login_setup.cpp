/*
 * Fills the global state that the rest of the session reads: feature and debug flags, folders and
 * the caches of programme rules. InitSessionOnce runs InitAfterLogin until it has succeeded once,
 * and EndSessionSetup allows it again for the next login. The caches are parallel lists of
 * fixed-width texts, which LoadProgrammeRepeatLimits later takes apart by position.
 */
#include "shell/post_login_setup.h"

#include <QDir>
#include <QStandardPaths>

#include "codelists/code_list_metadata.h"
#include "common/code_table_columns.h"
#include "common/feature_switches.h"
#include "common/small_lookups.h"
#include "common/sql_execution.h"
#include "common/text_functions.h"
#include "filters/quick_selection.h"
#include "filters/semaphore_checks.h"
#include "services/records_service/service_gate.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/session_lookups.h"
#include "shell/session_state.h"

static bool prepared = false;

void InitSessionOnce() {
  if (prepared) return;
  InitAfterLogin(Variant().CodeTableColumn);
  // Set only after InitAfterLogin has returned: when that throws, the next call repeats the whole
  // preparation.
  prepared = true;
}

void EndSessionSetup() {
  prepared = false;
  ClearFacultyParams();
}

static bool IsUniversity() { return SameCode(Settings().UniversityInstallation, InstallationCode); }

void SetFacultyFeatureSwitches(const QString& faculty) {
  bool isNumber = false;
  // The third and fourth characters of the code count, and the conversion to a number drops a
  // leading zero: "90010" gives "01" and then "1", so the switch asked for is "38757-1". A code
  // without digits there throws before either flag changes.
  const QString number = QString::number(faculty.mid(2, 2).toInt(&isNumber));
  if (!isNumber) throw Error("Chybný kód fakulty: " + faculty);
  // Outside the university this flag is on whatever the switches say.
  Feature22429 = !IsUniversity() || IsFeatureOn("22429-" + number) || IsRestrictedMode;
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
  Feature37764 = !IsUniversity() || IsFeatureOn("37764-0");
  Feature39890 = IsFeatureOn("39890-0");
  // Needs CurrentFaculty to be set already, because an empty code throws here and ends the
  // preparation.
  SetFacultyFeatureSwitches(CurrentFaculty);
}

static void SetDebugFlags() {
  const QString computer = GetComputerNameText();
  // SameCode keeps an unset workstation from matching a computer whose name comes back empty.
  IsDebugWorkstation = SameCode(Settings().DebugWorkstation, computer);
  IsDebugSession = IsDebugWorkstation && IsDebugAccount();
  IsSecondDebugSession = SameCode(Settings().SecondDebugWorkstation, computer) && IsDebugAccount();
  IsDocumentDebugSession = IsDocumentDebugMode();
}

static QString AsFolder(const QString& path) {
  const QString folder = QString(path).replace('\\', '/');
  return folder.isEmpty() || folder.endsWith('/') ? folder : folder + "/";
}

// Temporary files hold personal data: they stand in a folder of the user's own, not in the one that all share.
static QString TemporaryFolder() {
  return qEnvironmentVariable("TEMP",
                              QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + "/vantero");
}

QString ExpandWorkDir(const QString& stored) {
  // mid(6) cuts "%TEMP%" but keeps the backslash after it: with the folder "/tmp/u",
  // "%TEMP%\Student\" becomes "/tmp/u/Student/".
  return AsFolder(stored.startsWith("%TEMP%\\", Qt::CaseInsensitive) ? TemporaryFolder() + stored.mid(6) : stored);
}

QString ExpandDocumentsDir(const QString& stored) {
  return stored.startsWith("%DOCUMENTS%\\", Qt::CaseInsensitive) ? GetMyDocumentsDir() : AsFolder(stored);
}

static void SettleFolders() {
  WorkDir = ExpandWorkDir(RegistryTemporary.isEmpty() ? WorkDir : RegistryTemporary);
  // A work folder that cannot be created is only reported; the preparation goes on with WorkDir
  // set.
  if (!ForceDirectoryPath(WorkDir)) ShowMsg("Nelze vytvořit pracovní adresář " + WorkDir);
  DocumentsDir = ExpandDocumentsDir(RegistryDocuments.isEmpty() ? DocumentsDir : RegistryDocuments);
  LastSaveFolder = DocumentsDir;
  QDir::setCurrent(DocumentsDir);
}

static void ReadProgrammeLimits() {
  Query query;
  query.SetSql("select FID, MAXOPZAP, OPZAPOMEZEN from FDOPARAM");
  for (query.Open(); !query.Eof(); query.Next()) {
    ProgrammeLimitIds << PadOrCut(query["FID"].Text(), 10);
    // Ten blanks, two characters for the limit and one for the flag: LoadProgrammeRepeatLimits
    // reads the limit at position 10 and the flag at 12, so these widths must change together.
    ProgrammeLimits << PadOrCut("", 10) + PadOrCut(query["MAXOPZAP"].Text(), 2) +
                           (query["OPZAPOMEZEN"].Text() == "A" ? "A" : "N");
  }
}

// Days as the lists count them: from 30 December 1899.
static QString DayNumber(const Field& date) {
  // A missing date counts as 0, the same as 30 December 1899 itself; 1 January 1900 gives 2.
  return PadOrCut(QString::number(date.IsNull() ? 0 : QDate(1899, 12, 30).daysTo(date.AsDate().date())), 10);
}

static void ReadAccreditations() {
  Query query;
  query.SetSql(
      "select KOD_FAK, STUPR, STUPR2, FORMA, OBOR1, OBOR2, STAVAKR, RESISE, OD_KDY_AKRED, DO_KDY_AKRED from AKRFDOPARAM"
      " order by KOD_FAK, STUPR, STUPR2, FORMA, OBOR1, OBOR2");
  query.Open();
  const auto cell = [&](const char* column, int length) { return PadOrCut(query[column].Text(), length); };
  for (; !query.Eof(); query.Next()) {
    // Key and value of a record share one index, so each row must add to both lists. The key is 87
    // characters wide, in the order of the sorting columns.
    AccreditationKeys << cell("KOD_FAK", 5) + cell("STUPR", 20) + cell("STUPR2", 20) + cell("FORMA", 2) +
                             cell("OBOR1", 20) + cell("OBOR2", 20);
    AccreditationValues << cell("STAVAKR", 1) + cell("RESISE", 1) + DayNumber(query["OD_KDY_AKRED"]) +
                               DayNumber(query["DO_KDY_AKRED"]);
  }
}

static void LoadProgrammeCaches() {
  // The readers only append, so without this a second login would keep the rows of the first. The
  // lists are emptied even when nothing is read afterwards.
  for (QStringList* list : { &ProgrammeLimitIds, &ProgrammeLimits, &AccreditationKeys, &AccreditationValues })
    list->clear();
  if (ProgramKind == 'S') ReadProgrammeLimits();
  if (Feature3733) ReadAccreditations();
}

void InitAfterLogin(const QString& codeTableColumn) {
  LoadSemaforItems();
  if (ProgramKind != 'U') LoadControlAgentItems();
  // Must run before LoadProgrammeCaches, which reads the accreditations only when Feature3733 is
  // on.
  SetFeatures();
  SetDebugFlags();
  LoadCodeListMetadata(codeTableColumn);
  StudyStateVExpired = GetCodeValidity("STAV", "V") == '1';
  LoadFacultyParams();
  SettleFolders();
  LoadProgrammeCaches();
}

void LoadProgrammeRepeatLimits(const QString& programme) {
  // The faculty's limit is the starting value, and it stays when the programme has no row.
  ProgrammeMaxRepeats = GetFacultyParams(GetCodeListColumn("FDOP", programme, "FAKULTA")).pmZkMaxZapis;
  ProgrammeRepeatRestricted = 'N';
  const int row = int(ProgrammeLimitIds.indexOf(PadOrCut(programme, 10)));
  if (row < 0) return;
  // A blank or zero limit leaves the faculty's value in force, while the flag is taken from the
  // row in either case.
  if (const int limit = ProgrammeLimits[row].mid(10, 2).trimmed().toInt(); limit > 0) ProgrammeMaxRepeats = limit;
  ProgrammeRepeatRestricted = ProgrammeLimits[row][12];
}
