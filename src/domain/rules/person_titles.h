// Academic titles of a person in the registry of persons, and the highest education that a graduation gives.
#pragma once

int AddPersonTitle(int person, int title, QString& error);  // negative = failed
int SetPersonTitleVisibility(int personTitle, bool isPublic, QString& error);
void SyncPersonTitles(int person, const QString& wanted);  // "12;15;": adds the missing ones and hides all others

struct EducationGained {
  QChar Kind = {};  // of the study
  int Person = 0;
  QDate Date = {};
  QStringList* Errors = nullptr;  // takes the message; null = it is shown
};
bool RaiseHighestEducation(const EducationGained& education);  // true: the person's education was raised
// The graduation that raised it was on another day than was entered. True: it had that day; throws.
bool MoveEducationDay(int person, const QDate& from, const QDate& to);
