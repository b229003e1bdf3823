// The examination records of a study as lines of a fixed width: the working set that obligations are evaluated on.
#pragma once

struct ExamLinesQuery {
  int Study = 0;
  QChar Mode = 'S';        // S fulfilled ones; * all, by subject; else all in their order
  QString Condition = {};  // on ZKOUS z1, written by the program
  QDateTime Until = {};    // mode S: of the results; null = all
};
QStringList LoadExamRecordLines(const ExamLinesQuery& query);  // throws Error
