// "Absolvování studia": ends the current study of the main window successfully, with its result, average, distinction
// and the names for the diploma. The menu "Student" shows the window; batches run it unseen.
#pragma once

bool GraduateStudy();  // true: the study was saved

struct BulkGraduation {
  QStringList& Notes;  // takes refusals and reports; a few questions are still put to the user
  QString Year = {}, StateExamTotal = {};
  QDateTime Date = {};
};
// It runs its own transaction. Afterwards the study is no longer in edit, saved or not.
bool GraduateStudy(const BulkGraduation& bulk);
