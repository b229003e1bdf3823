// Findings of the control agent: checks that run inside the database and remember the studies with faulty data. The
// main window tells of them, and the dialog shows them.
#pragma once

struct StartupFindings {  // of the studies that the role sees
  bool Pending = false;   // of checks that are to be told at the program's start
  int Errors = 0;
};
StartupFindings CountStartupFindings();
QStringList GetStudentFindingsSummary(const QString& study);  // the latest three, then "..."

struct ControlAgentAnswer {
  QString CheckId = {};  // to be applied as a quick selection
  bool Changed = false;  // marks or findings
};
ControlAgentAnswer ShowControlAgent(const QString& study = {});  // empty: an overview of all
