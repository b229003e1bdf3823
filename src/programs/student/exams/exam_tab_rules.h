// Rules around the examinations of one study: what its plan says of a subject, whether an attempt was passed, further
// attempts, the overall result, and English names. The tab "Zkoušky" and the end of a study ask here.
#pragma once

// Of the plan loaded last: A compulsory, B compulsory by choice, C optional.
inline QHash<QString, QChar> PlanSubjectKinds;
void LoadPlanObligationKinds(const QString& plan);  // for the year of the check settings; an empty plan has none

struct ExamAttempts {
  QString Types = {}, Part = {};  // ZTYP, ZNSEM
  QString Result1 = {}, Result2 = {}, Result3 = {};
};
QString ExamResultState(const ExamAttempts& exam);  // "S" passed, "N" not, empty = undecided

struct ExtraAttempt {
  int Study = 0;
  QString Year = {}, Semester = {}, Pair = {};
  bool Credit = false;  // else the examination
};
bool GrantNewAttempt(const ExtraAttempt& attempt);  // asks first

// "1" with distinction, "" without, "X" not to be told, which the user learns. Empty, too, at faculties that do not ask
// it.
QString ComputeOverallStudyResult(int study, const QString& faculty, const QString& kind);
void CheckEnglishNames(int study);  // shows what has none
