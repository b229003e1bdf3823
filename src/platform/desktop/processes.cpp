/*
 * Starts programs through QProcess, either waiting for their result or leaving them to themselves,
 * and reads /proc to count those that run.
 */
#include "platform/desktop/processes.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QProcess>
#include <QSysInfo>

ProgramResult RunProgram(const ProgramRun& run) {
  QProcess process;
  process.start(run.Program, run.Arguments);
  const QString name = QFileInfo(run.Program).fileName();
  if (!process.waitForStarted()) throw Error("Program " + name + " nelze spustit: " + process.errorString());
  process.write(run.Input);
  // Tells the program that its input ends once all is written; one that reads to the end would
  // otherwise wait until the timeout.
  process.closeWriteChannel();
  if (!process.waitForFinished(run.Timeout)) {
    process.kill();
    // Waits for the killed process to be gone before its QProcess is destroyed.
    process.waitForFinished();
    throw Error("Program " + name + " neskončil včas.");
  }
  // Only a crash throws; an exit code other than 0 is left to the caller.
  if (process.exitStatus() != QProcess::NormalExit) throw Error("Program " + name + " skončil chybou.");
  return { process.exitCode(), process.readAllStandardOutput(), process.readAllStandardError() };
}

void StartProgram(const QString& program, const QStringList& arguments) {
  if (!QProcess::startDetached(program, arguments))
    throw Error("Program " + QFileInfo(program).fileName() + " nelze spustit.");
}

// A name such as "verylongprogramname" is compared as "verylongprogram", so programs that share
// those 15 characters are counted together.
int CountRunningProcesses(const QString& fileName) {
  const QString name = fileName.endsWith(".exe", Qt::CaseInsensitive) ? fileName.chopped(4) : fileName;
  int count = 0;
  for (const QString& process : QDir("/proc").entryList({ "[1-9]*" }, QDir::Dirs)) {
    QFile file("/proc/" + process + "/comm");
    if (!file.open(QIODevice::ReadOnly)) continue;  // has just ended
    // The system keeps 15 characters.
    count += QString::fromUtf8(file.readAll().trimmed()).compare(name.left(15), Qt::CaseInsensitive) == 0;
  }
  return count;
}

QString ComputerName() { return QSysInfo::machineHostName().section('.', 0, 0); }
