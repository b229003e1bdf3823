// What the commands of the student window have in common: they refuse with a message, change a column of the current
// study outside the edit mode, and show the change afterwards.
#pragma once
class Dataset;
struct TFStudent;

[[noreturn]] void RefuseCommand(const QString& why);  // shows it and ends the action
void RequireSavedStudy(TFStudent& f);                 // while a new one is typed, the list's row is another student
// SIDENT of the list's row, with the study's record open on it. Without a row the command is refused.
int RequireStudy(const QString& otherwise = "Není vybrán žádný student");

QString ListedStudiesSql();          // "select SIDENT from …": the studies that the list shows, for a condition
QString KeyAndName(Dataset& study);  // "12 - Černá Eva", of a row of the list

// Reads the current study anew, lets `change` set its columns and write what belongs to them, and posts it with its
// history: all or nothing. False means that the user has seen the failure's text and the cause.
bool ChangeCurrentStudy(const QString& failure, const std::function<void(Dataset& study)>& change);

void RefreshStudyAndList();
