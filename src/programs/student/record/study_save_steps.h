// The checks of one save of a study. `study_save_checks` runs them; those of its states and of its end stand in
// `study_state_save_checks`.
#pragma once
#include "domain/rules/state_register_codes.h"
#include "programs/student/record/study_validation_rules.h"
#include "programs/student/window/main_window.h"

// The rules in the order in which the user meets them. Each group is one part of the window.
class SaveChecks {
 public:
  explicit SaveChecks(bool isNew) : f_(*FStudent), row_(f_.QStud1), new_(isNew), study_(ReadEditedStudy(isNew)) {}
  bool Run();

 private:
  struct Tracked {  // a value with the date since when it holds
    TDBEdit &Value, &Since;
    TLabel& SinceLabel;
    const char *Type, *Subtype;  // in the history
    const char* Name;
  };

  void Prepare();
  bool CheckField();
  void TakeFieldParams();
  bool CheckAdmission();
  bool CheckFinancing();
  bool CheckPreviousStudyAndTeaching();
  bool CheckCurrentState();
  bool ConfirmRepeatedYear();
  bool ConfirmLowerYear();
  bool ConfirmYearOfNextState();
  bool CheckNextState();
  bool CheckTeachers();
  using YearQuestion = bool (*)(const CheckedItem& item, const QDate& day);
  bool AcceptsYear(YearQuestion isRight, TDBEdit& edit, const QString& label, const char* column);
  bool AcceptsEnrolments();
  bool CheckSocialScholarship();
  bool CheckIndividualPlan();
  bool CheckSupplements();
  bool CheckRegisterCodes();
  bool ConfirmProgrammeChange();
  bool CheckSpecialisations();
  bool CheckGraduation();
  bool CheckTraineeEnd();
  bool CheckCourse();
  bool CheckNamesAtEnd();
  bool AskInsuranceChange();
  bool ConfirmEnrolmentWhileInterrupted();
  bool ConfirmResultsWhileAbsent();
  bool ConfirmGapAfterEnd();
  bool ConfirmAppealedEnd();

  bool HoldsSince(const Tracked& value) const;
  bool CheckState(bool next);
  void WriteRegisterCodes();
  void WriteWhatFollows();

  QString Now(const char* column) const { return row_[column].Text(); }
  QDate DateNow(const char* column) const { return row_[column].AsDay(); }
  QString Before(const char* column) const { return new_ ? QString() : GetSavedFieldValue(column); }
  bool Changed(const char* column) const { return Before(column) != Now(column); }
  bool Becomes(const char* column, const char* state) const {
    return !new_ && Now(column) == state && Before(column) != state;
  }

  TFStudent& f_;
  Dataset& row_;
  const bool new_;
  const EditedStudy study_;
  SimsCodes codes_;
  bool programmeChanged_ = false;
};
