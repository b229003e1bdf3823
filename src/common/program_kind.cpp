/*
 * Checks at the start that this program may run and later answers whose records and which
 * faculties the user works for. InitProgramKind must come first, because it sets RunningProgram,
 * from which AgendaLetter derives its letter. In program O that letter also hangs on
 * CurrentRights, so the answers built on it change with the role.
 */
#include "common/program_kind.h"

#include "common/sql/sql_dialect.h"
#include "common/version_check.h"
#include "platform/desktop/single_instance.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

namespace {
struct KindOfProgram {
  const char *Name, *Version;  // the major and minor version that its sources belong to
};
}  // namespace

// InitProgramKind looks its kind up with at(), which throws for a letter that is not listed here.
static const std::map<QChar, KindOfProgram> kinds = { { 'S', { "Student", "25.02" } },
                                                      { 'U', { "Uchazec", "27.01" } },
                                                      { 'O', { "Odvolani", "04.01" } } };

static void EnsureSingleInstance(const QString& name) {
  static std::unique_ptr<SingleInstance> instance;  // held to the end of the program
  instance = std::make_unique<SingleInstance>(name);
  if (!instance->IsFirst()) {
    instance->AskFirstToShow();
    throw Abort();
  }
  // The function is looked up when the request comes, so ShowRunningProgram may be assigned after
  // this point.
  instance->OnShow = [] {
    if (ShowRunningProgram) ShowRunningProgram();
  };
}

void InitProgramKind(const QString&, QChar kind) {
  RunningProgram = kind;
  ExeVersion = GetExeVersion();
  const KindOfProgram& program = kinds.at(kind);
  // Only the beginning is compared: 25.02 accepts 25.02.7 and refuses 25.03.1.
  if (!ExeVersion.startsWith(program.Version)) {
    ShowMsg("Chyba verzování programu");
    throw Abort();
  }
  EnsureSingleInstance(program.Name);
  UserRoleList.clear();
}

QChar AgendaLetter() {
  if (RunningProgram != 'O') return RunningProgram;
  const int right = CurrentRights.akOdvolani;
  return right == 1 ? 'S' : right == 2 ? 'U' : 'O';  // O: no role yet, or one that may not run the program
}

bool WorksOnStudies() { return AgendaLetter() == 'S'; }
bool WorksOnApplications() { return AgendaLetter() == 'U'; }

bool WorksForWholeInstallation() { return CurrentFaculty == InstallationCode; }
bool WorksForAllFaculties() { return IsMultiFaculty && WorksForWholeInstallation(); }
bool WorksForOneFaculty() { return IsMultiFaculty && !WorksForWholeInstallation(); }
bool WorksForWholeUniversity() { return AtUniversity() && WorksForWholeInstallation(); }

QString GetProgramExeKey() {
  // In program O with right 1 the letter is S, so the key is the one of Student. A letter not
  // listed gives an empty key.
  const auto program = kinds.find(AgendaLetter());
  return program == kinds.end() ? QString() : QString("Vantero%1Exe").arg(program->second.Name);
}

QString GetModuleName() {
  static const QMap<QChar, QString> names = {
    { 'F', "morvik" },  { 'K', "brisa" },    { 'O', "odvolani" }, { 'P', "parametry" }, { 'Q', "tevor_sql" },
    { 'S', "student" }, { 'T', "tajemnik" }, { 'U', "uchazec" },  { 'X', "spravce" },
  };
  return names.value(AgendaLetter());
}
