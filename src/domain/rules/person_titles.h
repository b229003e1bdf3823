// Academic titles of a person in the registry of persons, and the highest education that a graduation gives.
#pragma once

int AddPersonTitle(int person, int title, QString& error);  // negative = failed
int SetPersonTitleVisibility(int personTitle, bool isPublic, QString& error);
void SyncPersonTitles(int person, const QString& wanted);  // "12;15;": adds the missing ones and hides all others

struct EducationGained {
  QChar Kind = {};  // of the study
  int Person = 0;
  QDate Date = {};
  QDate InsteadOf = {};  // the day that was entered wrongly: only what the graduation has written with it follows
  QStringList* Errors = nullptr;  // takes the message; null = it is shown
};
bool RaiseHighestEducation(const EducationGained& education);  // true: the person was changed
