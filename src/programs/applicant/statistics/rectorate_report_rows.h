// The two tables of the rectorate's yearly report on the admission: the points of the written parts, and the numbers of
// applicants. Each user has rows of his own. All of it throws what fails, and a table is stored whole or stays empty.
#pragma once

class RectorateReport {
 public:
  using Step = std::function<void()>;  // runs before each application, and throws Abort to stop

  explicit RectorateReport(const Step& step) : step_(step) {}
  void Clear();         // what the user prepared before
  void StoreResults();  // NUCHSTAT
  void StoreCounts();   // NUCHPOCT

  QStringList Remarks = {};  // under a heading; what is missing in the data

 private:
  void Remark(const QStringList& field, const QString& text);

  const Step step_;
  QSet<QString> remarked_;
};

// Of sorted points: the nine values below which a tenth, two tenths … of them lie.
std::array<double, 9> Deciles(const std::vector<double>& points);
