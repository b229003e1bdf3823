// A study is changed only between "Oprava studia" or "Nový student" and "&OK" or "&Návrat"; the commands here run the
// edit and save it. Meanwhile the list of studies stays where it is, and only the commands of the study's own tabs
// work.
#pragma once
#include "shell/saved_field_values.h"
struct TComponent;

inline bool NewStudyMode = false;               // the study being entered does not exist yet
inline SavedFieldValues SavedNewStudyDefaults;  // the values of a saved new study are offered for the next ones

struct StayEdit {
  bool NextState = false;  // the stay abroad is the state of the next academic year
  QString Type = {}, Country = {};
  int Request = 0;  // ID of STAZ2STUD
};

// The values of the edit in progress. All of them end with it.
struct StudyEditValues {
  // The letters of both states; their fields keep them up to date while the user types.
  QChar OldSStav = {}, OldSNStav = {};
  QString EditStartSCVyslSZ = {};   // the overall result of the state examination when the edit began
  QString MergeSourceStudyId = {};  // SIDENT of another study whose preliminary enrolments come to this one
  int ThesisToFinalise = 0;         // DID of the thesis that the check of a graduation chose; 0 = none
  QStringList Untouched = {};       // the row's values when the user began to type
  bool DropPartnerSchools = false;  // the study is no longer an inter-university one, and the user lets them go
  bool ListOutdated = false;        // somebody asked for the list to be read again, which waits for the end

  // A window that begins an edit of its own sets its flag before it calls MStEditClick.
  bool RequestEditInterruption = false, RequestEditLeaving = false;  // the tab of requests
  bool InternshipEditRequested = false;                              // the window of stays abroad
  // The window of stays abroad sets this once the edit has begun, so that the save sends the notice about the stay.
  std::optional<StayEdit> InternshipEditActive = {};
  // Another stay may follow at once, also in the same country: the former one belongs into the history.
  bool TakesPresentStay() const { return InternshipEditActive && !InternshipEditActive->NextState; }
};
inline StudyEditValues StudyEdit;

void MStEditClick(TComponent* sender);      // begins the edit of the current study
void BStudEndEdit(TComponent* sender);      // saves when the sender is BStudPostRefresh, and discards for BStudCancel
void MStZrusClick(TComponent* sender);      // deletes the current study
void MStEditDruhClick(TComponent* sender);  // corrects the enrolment of the current study

// Switches the window's panels, tabs, fields and commands between browsing and editing.
void SetStudyEditMode(bool editing, bool newStudy);
// Remembers the edited row as it is now: "&Návrat" asks before it discards any later change.
void BeginTyping();

// Sets in the edited row whether the student's mails are written in English.
void SetPreferEnglish(bool english);

struct CarriedOverExams {
  int Study = 0;
  QString AcademicYear = {}, YearOfStudy = {}, Kind = {};  // where the exams go
  bool HasPlan = false;
  bool AfterInterruption = false;  // else the study advances into a new academic year
};
void CarryOverUnfinishedExams(const CarriedOverExams& exams);  // into another year; throws
