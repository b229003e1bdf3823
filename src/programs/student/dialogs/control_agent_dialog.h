// Findings of the control agent: checks that run inside the database and remember the studies with faulty data. The
// main window tells of them, and the dialog shows them.
#pragma once

struct StartupFindings {  // of the studies that the role sees
  bool Pending = false;   // of checks that are to be told at the program's start
  int Errors = 0;
};
StartupFindings CountStartupFindings();
QStringList GetStudentFindingsSummary(const QString& study);  // the latest three, then "..."

// Without a study it is an overview of all. The main window then shows what was changed, and the quick selection of
// the check that the user chose.
void ShowControlAgent(const QString& study = {});
