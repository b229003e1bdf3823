// A study is changed only between "Oprava studia" or "Nový student" and "&OK" or "&Návrat"; these run the edit and save
// it. The handlers of its fields, the checks before a save, and windows that begin an edit of their own read these
// values.
#pragma once
#include "shell/saved_field_values.h"
struct TComponent;

inline bool NewStudyMode = false;               // the study being entered does not exist yet
inline SavedFieldValues SavedNewStudyDefaults;  // values of a saved new study, offered for the next ones

// Of the edit in progress; they end with it.
inline QChar OldSStav, OldSNStav;   // letters of both states; their fields keep them up to date while the user types
inline QString EditStartSCVyslSZ;   // the overall result of the state examination when it began
inline QString MergeSourceStudyId;  // SIDENT of another study whose preliminary enrolments come to this one
inline int ThesisToFinalise = 0;    // DID, chosen when a graduation was checked; 0 = none
inline bool RequestEditInterruption = false, RequestEditLeaving = false;  // begun by a request of the student
struct StayEdit {
  bool NextState = false;  // the stay is the state of the next academic year
  QString Type = {}, Country = {};
};
inline bool InternshipEditRequested = false;          // begun by the window of stays abroad
inline std::optional<StayEdit> InternshipEditActive;  // which sets this right afterwards

void MStEditClick(TComponent* sender);      // windows that begin an edit of their own have set their flag
void BStudEndEdit(TComponent* sender);      // BStudPostRefresh saves, BStudCancel does not
void MStZrusClick(TComponent* sender);      // deletes the study
void MStEditDruhClick(TComponent* sender);  // corrects its enrolment

void SetStudyEditMode(bool editing, bool newStudy);  // which panels, tabs and fields the window offers
void BeginTyping();                                  // from now on nothing of the row is given up without a question

void SetPreferEnglish(bool english);  // the student's mails are written in English; the row is being edited

struct CarriedOverExams {
  int Study = 0;
  QString AcademicYear = {}, YearOfStudy = {}, Kind = {};  // where the exams go
  bool HasPlan = false;
  bool AfterInterruption = false;  // else the study advances into a new academic year
};
bool CarryOverUnfinishedExams(const CarriedOverExams& exams);  // false = failed, which was told
