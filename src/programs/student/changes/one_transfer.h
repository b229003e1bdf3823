// One transfer while it runs. transfer_of_one_study, transfer_that_continues and transfer_into_new_study share it;
// everybody else calls TransferOneStudy.
#pragma once
#include "common/sql/statements.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/changes/transfer_of_one_study.h"
#include "shell/session_state.h"

inline constexpr const char* kCeremonyColumns[] = { "SDDIPL", "SIDDIPL", "SDIDDIPL", "SDIDDIPLMAIL", "SDDIPLPREDAN" };

// The initialisers run in the order in which the fields are declared, and each needs an earlier
// one: key_ reads study_, before_ is queried with key_, and both flags compare with before_. Keep
// that order when adding a field. asked_ is only a reference, so the caller's StudyTransfer must
// outlive this object.
class OneTransfer {
 public:
  OneTransfer(const StudyTransfer& asked, const QString& name)
      : asked_(asked),
        date_(asked.Date),
        name_(name),
        study_(ReloadListedStudy()),
        key_(study_["SIDENT"].AsInt()),
        before_(Rows("select * from STUDIUM where SIDENT = :STUDY", { { "STUDY", key_ } })),
        facultyChanges_(IsMultiFaculty && asked.To.Faculty != Was("SFAK")),
        leavesFullTime_(Was("SDRUH") == "D" && Was("SFST") == "D" && asked.To.Form != "D") {}
  TransferOutcome Run();

 private:
  // Reads before_ and not study_, so the answer stays the old value even after a step has set the
  // same column in study_.
  QString Was(const char* column) { return before_[column].Text(); }
  QDate WasOn(const char* column) { return before_[column].AsDay(); }
  // NEW_STUDY is 0 until newKey_ is set, so statements bound with these keys must wait for the new
  // study's key.
  QVariantMap Keys() const { return { { "OLD_STUDY", key_ }, { "NEW_STUDY", newKey_ } }; }
  // The statement has to name its parameter :STUDY; nothing else is bound.
  QueryRows OfOldStudy(const QString& sql) const { return Rows(sql, { { "STUDY", key_ } }); }

  // transfer_of_one_study.cpp: what both ways share
  void AskForTown();
  void HandOverOpenFees();
  void HandOverDoctoralProposals();
  void AskScholarships();
  void StopScholarships();
  void SetNewStudyFields(Dataset& study, const QDate& since);
  void CompareScholarshipMonths();
  void NameFormerSources();
  void LeaveCeremonies(Dataset& study);
  void FollowNewField(Dataset& study);
  void FollowNewForm(Dataset& study);

  // transfer_that_continues.cpp
  void Continue();
  void MoveTeachers();
  QString CodeAtNewFaculty(const QString& teacher);
  void SetTeacher(const char* code, const char* department, const char* type, const QString& now);

  // transfer_into_new_study.cpp
  void EndOldStudy();
  void ForgetVerdictsOfFormerPlan(Dataset& study);
  void InsertNewStudy();
  void MoveHistory();
  void RepeatLastState();
  void WriteHistory(HistoryRow row, const QString& failure);
  void WriteCrossReferences();
  void Move(const QString& table, const QString& column, const QString& what);
  void TakeSignUps(const QString& sinceYear);
  void TakeExams();
  void TakeFees();
  void TakeWorks();
  void NameOpenRequest();
  void GoOnAsNewStudy();

  const StudyTransfer& asked_;
  const QDate date_;
  const QString name_;
  Dataset& study_;
  const int key_;
  QueryRows before_;  // the study as it was
  // Stays false wherever IsMultiFaculty is false, even if the faculty codes differ.
  const bool facultyChanges_;
  // A study of kind D and form D that goes to another form gives true; one that keeps form D, or
  // is of kind B, gives false.
  const bool leavesFullTime_;  // a doctoral student, who has a scholarship only there
  QString town_, scholarshipsEnd_;
  int newKey_ = 0;
  QStringList notes_;
};
