// What goes on in vain when a study ends, is interrupted or changes its form: scholarships, lessons, terms and
// preliminary enrolments. The save of an edited study asks about them first and stops them inside its transaction.
#pragma once
#include "platform/data/dataset.h"

// Subjects of this academic year that were enrolled before it was decided that he repeats his year or interrupts. They
// would take away one of his enrolments.
QString SubjectsInVain(Dataset& study);  // codes with a space between

class StudyStop {
 public:
  explicit StudyStop(Dataset& study) : study_(study) {}
  void Ask();
  void Store(QStringList& notes);  // throws

 private:
  bool StopsSooner();
  bool IsToStopSooner();  // by the plan
  bool EndsFullTimeSooner();
  void AskScholarships();
  void AskInterruption();
  void StoreInterruption(QStringList& notes);
  void NameSubjectsMeanwhile(QStringList& notes);
  void NameSubjectsOfLaterYear(QStringList& notes);
  QString Now(const char* column) const { return study_[column].Text(); }

  Dataset& study_;
  QString scholarshipsEnd_ = {};    // month; empty = they go on
  QDate scholarshipsStopped_ = {};  // with the study; null = they go on
  struct {
    QString Year = {}, Semester = {};  // empty: nothing is to be deleted
    QDate Begins = {};
  } interruption_ = {};
  struct {
    QDate Since = {}, Until = {};
  } away_ = {};  // he interrupts now or by the plan, from an earlier day, or for longer
};
