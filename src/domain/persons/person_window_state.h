// The values that the person window, its dialogs and the windows that open it tell each other.
#pragma once
#include "shell/saved_field_values.h"

// What the birth-number dialog or an application says of the person who is sought or entered.
struct EnteredPerson {
  QString BirthNumber = {}, ForeignId = {};  // ForeignId: the identifier in the country of citizenship
  QDate BirthDate = {};                      // only of a person who is entered without a birth number
  QString Sex = {};                          // "1" man, "2" woman
  QString StudyKind = {};                    // of the field chosen for the new study
  QString CitizenshipMarker = {};            // a country, kForeigner or kIntern; empty = not known yet
};
inline const QString kForeigner = "CIZINEC";  // has no Czech birth number
inline const QString kIntern = "SCIZINEC";    // comes with a registration or application of the web

// What was found out about the person who is shown.
struct PersonFacts {
  bool IsEmployee = false, IsActiveStudent = false;  // IsActiveStudent is asked for applicants only
  QString EmploymentText = {}, ActiveStudiesText = {};
  bool RegisterStudent = false;   // has a degree study or application that is reported to the register
  bool RegisterRelevant = false;  // that, or lifelong learning: the address is checked more strictly
  bool Protected() const { return IsEmployee || IsActiveStudent; }  // another department keeps the basic data
};

// From the opening of the window for an edit to the end of that edit.
struct PersonEdit {
  bool NewPerson = false;
  bool TakeFromRegistry = false;   // the row was prepared in the registry's copy for this edit
  bool ApplicationLoaded = false;  // QW holds the application whose data the person takes
  bool PersonHasStudies = false;   // only then the history is written
  SavedFieldValues Before = {};    // the window's own, since a study may be in edit at the same time
  QString AcceptedLogin = {};
  QString ApplicationBirthState = {};
  bool Fresh() const { return NewPerson || TakeFromRegistry; }
};

struct PersonWindowState {
  QString PersonId = {};  // empty for a new person; "*" and a number for one whom only the registry knows
  EnteredPerson Entered = {};
  PersonFacts Facts = {};
  PersonEdit Edit = {};
  bool InternApplicationMode = false;  // the person comes with an intern's web application
  QString KeptTitles = {};             // of the application, for the registry
  QString KeptDataBoxId = {};          // of the application; it outlives the save when the person did not get it
  bool VisaTracking = true;

  bool NewStudyPersonPending = false;  // the window is open for the person of a new study or application
  bool EditDeferred = false;           // that person may be edited only once the study or application is saved
  bool EditDeferredAtOpen = false;

  bool BulkImport = false;           // persons come by the hundred from web applications
  bool BulkImportActive = false;     // and windows that only confirm do it by themselves
  int InternImportLevel = 2;         // of an import: 2 confirms personal data that only fill in, 3 none
  bool ImportReturnPressed = false;  // the user left the person of an imported application by "Návrat"
};
inline PersonWindowState PersonState;
