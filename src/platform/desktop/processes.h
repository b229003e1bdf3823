// Other programs: those that run now, and those that we start with a list of arguments, never through a shell.
#pragma once

struct ProgramRun {
  QString Program = {};
  QStringList Arguments = {};
  QByteArray Input = {};
  int Timeout = 30000;  // milliseconds; then it is ended
};

struct ProgramResult {
  int ExitCode = 0;
  QByteArray Output = {}, Errors = {};
};

ProgramResult RunProgram(const ProgramRun& run);  // Error when it cannot be started, crashes or takes too long
void StartProgram(const QString& program, const QStringList& arguments);  // it goes on by itself
int CountRunningProcesses(const QString& fileName);                       // in any case, with or without ".exe"
QString ComputerName();
