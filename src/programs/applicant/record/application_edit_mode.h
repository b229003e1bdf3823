// An application is changed in the window only between "&Oprava přihlášky" or a new application and "&OK" or "&Návrat".
// Meanwhile the list stays where it is, and only the commands of the application's own tabs work.
#pragma once
struct TComponent;
class Dataset;

// The values of the edit in progress. All of them end with it.
struct ApplicationEditValues {
  bool Inserting = false;                              // the application does not exist yet
  QString OldSSZahrDoklad = {}, OldVSZahrDoklad = {};  // how foreign education was proved when the edit began
  bool CourseNeededEducationAtEntry = false;           // when the user entered the field of the course
  QStringList Untouched = {};                          // the row's values when the user began to type
  bool ListOutdated = false;                           // somebody asked for the list to be read again
};
inline ApplicationEditValues ApplicationEdit;

void EditApplication(TComponent* sender);  // begins the edit; without a sender on the tab of the decision

// Switches the window's panels, tabs, fields and commands between browsing and editing.
void SetApplicationEditMode(bool editing);
void BeginTypingApplication();  // "&Návrat" asks before it discards any later change
// The window is back in browse mode before it reads again, and whatever fails then.
void EndApplicationEdit(const std::function<void()>& readAgain);
// After asking when something was typed. False = the edit goes on.
bool CancelApplicationEdit();

// The fields that only some applications may change: the field of enrolment, the offered form, the appeal.
void AllowEntriesOfApplication(bool editing);
bool AppealStateAllowsPassing();              // the mark that the appeal went to the rectorate may be set or taken back
bool CanChangeAppealPassed();                 // and the faculty is not commenting on the appeal
void PovolDatumPrihlasky(bool editing);       // only a new application gets its date of receipt
void ReadRequestFlags(Dataset& application);  // what the web application writes as T and F, or leaves empty, is A and N
void LockDerivedPoints();  // during an edit; which parts take their points from elsewhere follows the field of study
void PovolOpravuRegMailu(bool allowed);
void PovolDatumRozhodnutiOdvolani(const QString& decision);
