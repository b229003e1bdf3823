/*
 * Keeps at most one read-ahead for the start, in a place named after server, login, program and
 * role, so that each combination has its own.
 */
#include "programs/start/start_reading.h"

#include <QCryptographicHash>
#include <QDir>

#include "common/program_kind.h"
#include "common/workstation_settings.h"
#include "platform/data/session.h"
#include "platform/sql/read_ahead.h"
#include "shell/session_state.h"

static std::optional<ReadAhead> ahead;

void BeginStartReading(int role) {
  EndStartReading();
  const QString folder = ExpandWorkDir("%TEMP%\\starts");
  const QString who =
      QStringList{ MainSession().Server, CurrentLogin, RunningProgram, QString::number(role) }.join('\n');
  const QString name = QCryptographicHash::hash(who.toUtf8(), QCryptographicHash::Sha256).toHex().left(24);
  // Without the folder ahead stays empty and nothing is read in advance.
  if (QDir().mkpath(folder)) ahead.emplace(MainSession().Database(), ReadAhead::KeptIn{ folder + name });
}

void EndStartReading() { ahead.reset(); }
