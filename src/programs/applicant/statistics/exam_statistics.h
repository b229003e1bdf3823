// Counts, averages and variances of the points in the entrance examination.
#pragma once
#include "platform/data/dataset.h"

struct PointSums {
  qint64 Count = 0, Sum = 0, Squares = 0;
  void Add(const Field& points);  // nothing for none; fractions are left out
  QString Average() const;        // empty without points, like the variance
  QString Variance() const;
};
using ExamSums = std::array<PointSums, 9>;  // of the eight parts and of the total

// Rows with UZK1 to UZK8 and UZK, sorted by CLOVEK, who applies. Once: only the first application of each person
// counts. `goOn` is asked before every row; none: it said no.
std::optional<ExamSums> SumExamPoints(Dataset& applications, bool once, const std::function<bool()>& goOn);
