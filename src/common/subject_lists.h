// Lists of subjects in which groups stand for their members. Study plans, scholarship rules and checks use them.
#pragma once

class Query;

QStringList SplitFixedWidth10(const QString& text);       // codes of ten characters each, without their blanks
void ExpandSubjectList(QStringList& subjects, int year);  // each group by its members of the academic year

struct AttributeGroup {
  QString Code = {};
  int Year = 0;
  QString ExtraColumns = {};                               // besides POVINN, named by the program
  QStringList *Errors = nullptr, *SecondErrors = nullptr;  // take the message of a group without attributes; without Errors it is shown
};
// The subjects that carry all attributes of a large group, by code. False: the query was not opened.
bool OpenSubjectsOfAttributeGroup(Query& query, const AttributeGroup& group);

QString GetSubjectField(const QString& subject, int year, const QString& column);  // "" when there is none, also after an error
