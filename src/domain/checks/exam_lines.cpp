#include "domain/checks/exam_lines.h"

QStringList LoadExamRecordLines(const ExamLinesQuery&) {
  throw Error("Seznam zkoušek pro kontrolu povinností není k dispozici.");
}
