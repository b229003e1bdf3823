// Foreign subjects are rows of the catalogue that stand for courses taken at other schools; recognised examinations
// refer to them. The subject picker and the commands for new examinations make and edit them here.
#pragma once

class Dataset;

struct ForeignSubjectRequest {
  QString Code = {};  // ignored for a new one
  bool IsNew = false, Editable = true;
  QString Plan = {};  // of the student; a new subject may join one of its small groups
  int Year = 0;
  QChar Group = 'C';  // see MakeSubjectCondition
};
// Shows the window "Cizí předmět". Returns the code of the saved subject, which is a new one when the user saved a
// copy, and an empty text when nothing was saved.
QString EditForeignSubject(const ForeignSubjectRequest& request);

// For those who make a foreign subject without the window: inserts a row with a free code and the values of every new
// foreign subject into an open query over all columns of POVINN. The caller fills in the rest and posts. Throws Error.
void NovyPredmet(Dataset& catalogue);

QString NewForeignSubjectCode();  // "X" and eight digits, not yet in the catalogue; throws Error
