// Results that other records have taken over from a study: a new enrolment of the same subject, and the recognised
// subjects of the person's other studies. They stay when the original is corrected or deleted.
#pragma once
#include <QMap>
#include <QStringList>

class ResultsTakenOver {
 public:
  explicit ResultsTakenOver(int study);  // before the original changes
  // The records that show something else than the original now, as a text for the user; "" = none.
  QString NameOutdated() const;

 private:
  struct Outcome {
    QString Semester = {}, Credit = {}, Exam = {};  // "S" = passed here or elsewhere
    QString Grade = {}, Day = {};
    bool operator==(const Outcome&) const = default;
  };
  struct Copy {
    QString Original = {}, Name = {};
    QString Own = {};  // in the same study
    Outcome Taken = {};
  };
  using Outcomes = QMap<QString, Outcome>;  // by pair and part
  Outcomes Read() const;

  int study_ = 0;
  Outcomes before_ = {};
  std::vector<Copy> copies_ = {};
};
