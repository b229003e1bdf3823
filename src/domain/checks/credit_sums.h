// Sums the credits of a study over a period. Checks of plans, averages and scholarships ask here instead of writing
// conditions of their own. A failed statement throws DbError.
#pragma once

struct CreditSumQuery {
  int Study = 0;
  int CreditMode = 0;  // pmBody of the faculty; scholarships add 1000
  // 0 all; 1 to 20 a year of study; 51 to 70 the years of study up to the number above 50; 99 the filter of
  // examinations in force; 121 a year of study and its semester; 2023 an academic year; 20231 its semester.
  int Period = 0;
  // 1 obtained, 2 enrolled, 3 of whole subjects; 100 more: only final kinds of examinations. SumCreditsPerSubject takes
  // 1, 2, or an academic year: what was obtained before it and all that is enrolled in it.
  int CountMode = 1;
  QString Condition = {};  // on ZKOUS, written by the program; only for SumObtainedCredits
  int Threshold = 0;
  int LastYear = 0;      // academic year; what was enrolled later does not count; 0 = all
  QDateTime Until = {};  // null = all
};
struct CreditSum {
  int Credits = 0;
  QDateTime Reached = {};  // when the sum reached the threshold; null = not yet, or by a record without a date
};
CreditSum SumObtainedCredits(const CreditSumQuery& query);
QString ObtainedCreditsText(const QString& study, int period);  // by the rule of the study's faculty; for reports

using CreditsOfSubjects = QMap<QString, int>;
struct SubjectCredits {
  CreditsOfSubjects Lines = {};
  int Total = 0;
  QDateTime Reached = {};  // only for obtained credits of all years, or of the years up to one
};
SubjectCredits SumCreditsPerSubject(const CreditSumQuery& query);
