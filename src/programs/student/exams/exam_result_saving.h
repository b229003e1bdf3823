// Stores an edited row of the grid of results: its attempts, the history of a locked period and what else follows, all
// or nothing. The row then holds what the database made of it.
#pragma once

class Dataset;

struct ResultSave {
  bool LeavesTimetable = false;       // the row is being recognised, and the student is in the timetable of its subject
  bool RecomputesFulfilment = false;  // else the window does so at its end
};
struct ResultSaved {
  bool Stored = false;       // else the user knows why, and the row holds what was typed
  QString FaultyField = {};  // the first one that was refused
};
ResultSaved SaveExamResultRow(Dataset& row, const ResultSave& save);

QString ExamErrorMessage(const QString& code, bool oldCreditMarks);
QString DescribeExamColumn(const QString& field);
