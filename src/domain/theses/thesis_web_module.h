// What the thesis module of the web application does for the programs: it keeps the files of theses, prints their
// assignments and mails logins to opponents. Each request leaves a row in XPOMTAB for as long as it runs, so none of
// these may be called inside a transaction. A failure has been shown when the function returns.
#pragma once

struct ThesisDownload {
  QString Name = {};  // as its author gave it
  int Thesis = 0, File = 0;
  bool AskWhere = true;  // else it goes to the working folder
};
QString DownloadThesisFile(const ThesisDownload& file);  // the path of the saved file; empty = there is none

bool CopyThesisFiles(int source, int copy);  // to a thesis that is recognised as a rigorous one

enum class AssignmentPrints { All, Any };  // how many of those that the faculty uses must succeed
bool PrintThesisAssignment(int thesis, int study, AssignmentPrints needed);
bool HasPrintedAssignment(int thesis);  // a confirmed one: as a file, or in the records service

bool SendOpponentLoginMail(int thesis, int opponent, const QString& name);  // opponent: 1 to 4; asks first
