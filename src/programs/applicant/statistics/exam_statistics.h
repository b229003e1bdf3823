// Counts, averages and variances of the points in the entrance examination.
#pragma once
#include "platform/data/dataset.h"

struct PointSums {
  qint64 Count = 0;
  double Sum = 0, Squares = 0;
  void Add(double points);
  QString Average() const;  // empty without points, like the variance
  QString Variance() const;
};
using ExamSums = std::array<PointSums, 9>;  // of the eight parts and of the total

// Rows with UZK1 to UZK8 and UZK, sorted by CLOVEK, who applies. Once: of each person only the first points of a part
// count, whatever application has them. `goOn` is asked before every row; none: it said no.
std::optional<ExamSums> SumExamPoints(Dataset& applications, bool once, const std::function<bool()>& goOn);
