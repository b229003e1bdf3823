// Lists of subjects in which groups stand for their members. Study plans, scholarship rules and checks use them.
#pragma once

class Query;

QStringList SplitFixedWidth10(const QString& text);       // codes of ten characters each, without their blanks
void ExpandSubjectList(QStringList& subjects, int year);  // each group by its members of the academic year

struct AttributeGroup {
  QString Code = {};
  int Year = 0;
  QString ExtraColumns = {};  // besides POVINN, named by the program
  // Take the message of a group without attributes; without Errors it is shown.
  QStringList *Errors = nullptr, *SecondErrors = nullptr;
};
// The subjects that carry all attributes of a large group, by code. False: the query was not opened.
bool OpenSubjectsOfAttributeGroup(Query& query, const AttributeGroup& group);

// "" when there is none, also after an error.
QString GetSubjectField(const QString& subject, int year, const QString& column);
