#include "common/program_kind.h"

#include "common/version_check.h"
#include "shell/session_state.h"

void InitProgramKind(const QString&, QChar kind) {
  ProgramKind = kind;
  ExeVersion = GetExeVersion();
  if (!EnsureSingleInstance(kind, {}, true)) throw Abort();
  UserRoleList.clear();
}

bool EnsureSingleInstance(QChar, const QString&, bool) { return true; }

QChar GetProgramKind() { return ProgramKind; }
QString GetProgramExeKey() { return ProgramKind == 'U' ? "VanteroUchazecExe" : ProgramKind == 'O' ? "VanteroOdvolaniExe"
                                                                                                  : "VanteroStudentExe"; }
