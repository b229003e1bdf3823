// Which of the programs runs, and that only one of its kind runs for a user at a time.
#pragma once

// Once, before the login. Abort: this program must not start; another one of its kind comes to the front.
void InitProgramKind(const QString& server, QChar kind);
inline std::function<void()> ShowRunningProgram;  // brings the windows to the front when a second start asks for it
// Whose records the user works on: S students, U applicants. In the appeals program the role decides, and the letter is
// O until one is chosen. Every choice between the two agendas asks this, not RunningProgram.
QChar AgendaLetter();
bool WorksOnStudies();       // the letter is S
bool WorksOnApplications();  // the letter is U

// For whom the user works. An installation with one faculty knows only the first answer.
bool WorksForWholeInstallation();  // in no single faculty
bool WorksForAllFaculties();       // likewise, and there are several
bool WorksForOneFaculty();         // of several
bool WorksForWholeUniversity();    // all faculties of the university, which is one of the installations
QString GetProgramExeKey();        // "VanteroStudentExe": names the program in parameters

QString GetModuleName();  // of the running program: "student", "uchazec" ...
