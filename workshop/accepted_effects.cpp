/*
 * Compares the effects found for a program's commands with an accepted text file, prints the
 * difference and can replace the file. DiffersFromAccepted loads the file, carries its reasons
 * over to the new lines, and compares both sides as text from TextOf. Load and TextOf must agree
 * on the format: two spaces between name and caption, and an indent before each effect line.
 */
#include "workshop/accepted_effects.h"

#include <QProcess>
#include <QTemporaryDir>

#include "platform/files/file_bytes.h"

static const QString kReason = " -- ";

// Sorting and dropping repeats, with the map's own order of commands, makes the text independent
// of the order in which effects were found.
QByteArray TextOf(const EffectsOfCommands& effects) {
  QString text;
  for (auto command = effects.begin(); command != effects.end(); ++command) {
    text += command.key() + "  " + command->Caption + '\n';
    QStringList lines = command->Lines;
    lines.sort();
    lines.removeDuplicates();
    for (const QString& line : lines) text += "  " + line + '\n';
  }
  return text.toUtf8();
}

// A missing file gives no effects, so all found ones show as new. In a joined file a command that
// stands on both sides gathers the lines of both, and the later caption wins.
static EffectsOfCommands Load(const QString& file) {
  EffectsOfCommands effects;
  if (!QFile::exists(file)) return effects;
  QString command;
  for (const QString& line : QString::fromUtf8(LoadFile(file)).split('\n', Qt::SkipEmptyParts)) {
    if (line.startsWith("<<<") || line.startsWith("===") || line.startsWith(">>>")) continue;
    if (line.startsWith(' ')) {
      effects[command].Lines << line.trimmed();
    } else {
      command = line.section(' ', 0, 0);
      effects[command].Caption = line.section("  ", 1);
    }
  }
  return effects;
}

// A reason stays while only the numbers and columns of its line change.
static void TakeReasons(CommandEffects& found, const CommandEffects& accepted) {
  // The key is the line up to its first ": ". For "~ T 1 !closed: A 1 -> 2 -- known" it is "~ T 1
  // !closed", so the reason survives other values behind the colon. A marked line without a match
  // gets "?".
  QHash<QString, QString> reasons;
  for (const QString& line : accepted.Lines) {
    if (line.contains(kReason)) reasons[line.section(": ", 0, 0)] = line.section(kReason, 1);
  }
  for (QString& line : found.Lines) {
    if (line.contains(" !")) line += kReason + reasons.value(line.section(": ", 0, 0), "?");
  }
}

static void PrintDifference(const QString& file, const QByteArray& accepted, const QByteArray& found) {
  const QTemporaryDir folder;
  SaveFile(folder.filePath("accepted"), accepted);
  SaveFile(folder.filePath("found"), found);
  QProcess difference;
  // With -F each hunk is headed by the nearest line that begins with a letter, which is the
  // command's, as effect lines are indented.
  difference.start("diff", { "-U1", "-F^[A-Za-z]", "--label", file, "--label", "now", folder.filePath("accepted"),
                             folder.filePath("found") });
  difference.waitForFinished(-1);
  std::printf("%s", difference.readAllStandardOutput().constData());
}

bool DiffersFromAccepted(const EffectsToCompare& effects) {
  const EffectsOfCommands accepted = Load(effects.File);
  EffectsOfCommands now = effects.Found;
  for (auto command = now.begin(); command != now.end(); ++command)
    TakeReasons(*command, accepted.value(command.key()));
  if (!effects.Only.isEmpty()) {  // the others are as they were
    for (auto command = accepted.begin(); command != accepted.end(); ++command) {
      if (!effects.Only.contains(command.key())) now[command.key()] = *command;
    }
  }
  const QByteArray before = TextOf(accepted), after = TextOf(now);
  // Saved even when the texts are equal, since the file may still hold git's marks, which Load
  // skips.
  if (effects.Accept) SaveFile(effects.File, after);
  if (before == after) return false;
  PrintDifference(effects.File.section('/', -1), before, after);
  return true;
}
