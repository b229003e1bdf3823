// Opens the person window for what another window needs of it: a person to be seen, to be edited, or to be found or
// entered for a new study or application. The main windows also keep it in step with their lists from here.
#pragma once

enum class PersonMode {
  Show = 'P',
  Edit = 'O',
  NewStudy = 'N',        // asks for the birth number first
  Trainee = 'S',         // likewise, with the data of an intern's web registration or application
  WebApplication = 'W',  // the person of an applicant's web application
  Again = 'Q',           // after the new study of a person whose edit was deferred has been saved
  ForNewRecord = 'K',    // a known person for a new study
};
struct PersonOpening {
  PersonMode Mode = PersonMode::NewStudy;
  // Of the person. WebApplication: its number. Trainee: the birth number in ten characters, then the registration.
  QString Id = {};
  QString FieldId = {};      // field of study that is offered
  QString BirthNumber = {};  // NewStudy: given by an application; another one ends the opening
  bool BulkImport = false;
  QVariantMap Verified = {};  // Edit: columns of the person and their values from an identity document
};
struct ChosenPerson {
  QString Id = {};  // empty: the user left without one, or the mode is not one for a new record
  QString FieldId = {};
  QStringList Transfer = {};  // of a web application: "U" and the item in 30 characters, then its value
};
ChosenPerson UkazOsoba(const PersonOpening& opening);

void ShowListedPerson(PersonMode mode);  // the commands of the main windows that show and edit the person of the row

void FollowListedPerson();   // the list stands on another row; a window that is not shown reads nothing
void CloseShownPerson();     // the data of the row's person have changed: a window that is shown reads them again
void ArrangePersonWindow();  // the role or its colour has changed
