// Rules of the study record that nothing else in the house has: about its states, financing, language, teachers and the
// year. Each looks at the study that the main window edits, tells what is wrong and leads to the field.
#pragma once
class Dataset;
struct TCheckBox;
struct TControl;
struct TParamsF;

struct EditedStudy {
  bool New = false;
  int Id = 0;
  QString Kind = {}, Faculty = {};        // Kind: its first letter
  QString OldState = {}, OldReason = {};  // first letters, before the edit; empty for a new study
  const TParamsF& Rules;                  // of its faculty
};
EditedStudy ReadEditedStudy(bool isNew);

enum class StateGroup { Current = 'S', Next = 'N' };
void ClearStateGroup(StateGroup group, bool ask);  // "Ne" leaves it as it is

// False: it must not be saved.
bool CheckInteruniversityStudy(const EditedStudy& study);
bool CheckFollowUpProgramme(const EditedStudy& study);
bool CheckFinancingAndLanguage(const EditedStudy& study);  // also sets the language
bool CheckFinancing10();
bool CheckFinancing12(const EditedStudy& study);
bool CheckFinancing13();
bool CheckDoctoralFinancing(const EditedStudy& study);  // others lose it
bool CheckStudyStates(const EditedStudy& study);
bool CheckStateAcademicYear(const EditedStudy& study);
bool CheckSupervisorDate();
bool WarnSupervisorHistory(const EditedStudy& study);  // false only when it could not be found out
bool CheckIspDates();
bool CheckStudyPlan(const EditedStudy& study);
bool CheckDoctoralInterruptionLimit(const EditedStudy& study);
bool CheckLifelongCourse(const EditedStudy& study);  // studies of degrees may lose it
bool ConfirmOpenStateEnd(TControl& until);
void ClearEnrolmentDatesForInterruption(const EditedStudy& study);

// Is the box right about the distinction? The graduation of studies asks, too. errors: takes the difference that the
// user does not accept.
bool CheckDistinctionFlag(Dataset& study, TCheckBox& distinction, QStringList* errors = nullptr);
