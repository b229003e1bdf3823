// Opens the person window for what another window needs of it: a person for a new study, or just to be seen.
#pragma once

enum class PersonMode {
  NewStudy = 'N',
  Trainee = 'S',
  Again = 'Q'
};  // after the person got a new number while being saved
struct PersonOpening {
  PersonMode Mode = PersonMode::NewStudy;
  QString Id = {};       // of the person, or of the trainee's application
  QString FieldId = {};  // field of study that is offered
};
struct ChosenPerson {
  QString Id = {};  // empty: the user left without one
  QString FieldId = {};
  QStringList Transfer = {};  // of a trainee: "U" and the item in 30 characters, then its value
};
ChosenPerson UkazOsoba(const PersonOpening& opening);
