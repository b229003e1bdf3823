// Which of the programs runs, and that only one of its kind runs for a user at a time.
#pragma once

void InitProgramKind(const QString& server, QChar kind);                       // Abort: this program must not start
bool EnsureSingleInstance(QChar kind, const QString& faculty, bool activate);  // activate: the running one comes to the front
inline std::function<void()> ShowRunningProgram;                               // a second start asks for it: the windows come to the front
QChar GetProgramKind();                                                        // the agenda: S students, U applicants. ProgramKind is the program itself
QString GetProgramExeKey();                                                    // "VanteroStudentExe": names the program in parameters
