// Rules that only the study record has: about its states, financing, language, teachers and the year. Each looks at
// the study that the main window edits, shows what is wrong and leads to the field.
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
void ClearStateGroup(StateGroup group, bool ask);  // empties the state's fields, unless the user answers "Ne"

// Why the state of the next academic year may not follow the present one; "" = it may. Both are first letters.
QString FaultOfNextState(const QString& state, const QString& next);

// Each of these returns false when the study must not be saved.
bool CheckInteruniversityStudy(const EditedStudy& study);
bool CheckFollowUpProgramme(const EditedStudy& study);
bool CheckFinancingAndLanguage(const EditedStudy& study);  // also sets the language
bool CheckFinancing10();
bool CheckFinancing12(const EditedStudy& study);
bool CheckFinancing13();
bool CheckDoctoralFinancing(const EditedStudy& study);  // empties it for other kinds of study
bool CheckStudyStates(const EditedStudy& study);
bool CheckStateAcademicYear(const EditedStudy& study);
bool CheckSupervisorDate();
bool WarnSupervisorHistory(const EditedStudy& study);  // only warns; false when its look-up failed
bool CheckIspDates();
bool CheckStudyPlan(const EditedStudy& study);
bool CheckDoctoralInterruptionLimit(const EditedStudy& study);
bool CheckLifelongCourse(const EditedStudy& study);  // may empty the course of a degree study
bool ConfirmOpenStateEnd(TControl& until);
void ClearEnrolmentDatesForInterruption(const EditedStudy& study);

// Is the box right about the distinction? The graduation of studies asks, too. errors: takes the difference that the
// user does not accept.
bool CheckDistinctionFlag(Dataset& study, TCheckBox& distinction, QStringList* errors = nullptr);
