// Results of a study that has ended change only after a question, and what has been taken from results follows them.
// The windows of results and the deletion of examinations ask here.
#pragma once
#include "platform/data/dataset.h"
#include "programs/student/exams/results_taken_over.h"

// "Opravdu chcete smazat zkoušku"; the answer is yes for a study that goes on.
bool ConfirmChangeAfterEnd(const QString& state, const QString& exam, const QString& question);

// Late results, and those from abroad, come when the subject has been enrolled again, for an academic year from `since`
// on. Nobody would attend it.
QStringList PassedButEnrolled(int study, const QString& since = "0");

// A graduate's average and overall result of the state examination, as they stand on the diploma; a student's
// permission to take all parts of it, whether he has met his obligations, what he has enrolled again or would have to,
// and what other records have taken over. Made before the results change, in the same transaction.
class ResultsInUse {
 public:
  ResultsInUse(int study, const QString& state);
  // Stores the new ones, unless the former were typed by hand. The text tells the user; "" = nothing has changed.
  QString Follow() const;

 private:
  struct StateExam {
    QString Total = {}, Parts = {};
    bool Computed = false;  // the total follows from the parts
    QDate LastPart = {};
  };
  void ReadGraduate(Dataset& row);
  StateExam ReadStateExam() const;
  int CountPassedSubjects() const;
  int ObtainedCredits() const;
  QString NameLostCredits() const;
  QString FollowLostSubject() const;
  QSet<QString> PassedSubjects() const;
  QString NameNotEnrolledAgain() const;
  QString QuestionState() const;
  QString NameEnrolledInVain() const;
  QString FollowAverage() const;
  QString FollowTotal(const StateExam& now) const;
  QString FollowGraduate() const;

  int study_ = 0;
  ResultsTakenOver takenOver_;
  bool graduate_ = false, studies_ = false;
  bool permitted_ = false, evaluated_ = false;  // a student, with the subjects passed so far
  int passed_ = 0, credits_ = 0;
  QSet<QString> passedBefore_ = {};  // while he studies
  QStringList enrolledInVain_ = {};  // passed, and enrolled once more without an attempt
  QString faculty_ = {}, total_ = {};
  QDate graduated_ = {};
  int average_ = 0;
  bool averageFollows_ = false, creditStudy_ = false;
  StateExam before_ = {};
  QString diplomaSent_ = {};       // the note of it
  QStringList examinations_ = {};  // read only then
};
