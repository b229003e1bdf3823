// The backup file of applicants: one line for each application, every column of the list's view followed by "|". Also
// the comparison of such a file with what the database holds now.
#pragma once

struct BackupRows {
  QString Table = "NUCHA";
  QString Faculty = {};                     // empty = all
  std::function<void(int done)> Step = {};  // after each application; throws Abort to stop
};
QByteArray BackupOfApplicants(const BackupRows& rows);  // in the code page of Windows

struct BackupCheck {
  QStringList Protocol = {};
  int Changed = 0;
};
BackupCheck CompareWithBackup(const QByteArray& file, const BackupRows& rows);
