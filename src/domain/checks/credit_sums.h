// Sums the credits of a study over a period. Checks of plans, averages and scholarships ask here instead of writing
// conditions of their own.
#pragma once

struct CreditSumQuery {
  int Study = 0;
  int CreditMode = 0;      // pmBody of the faculty; scholarships add 1000
  int Period = 0;          // as for ComputeStudyAverage; 51 to 70 = years of study up to the number above 50
  int CountMode = 1;       // 1 obtained, 2 enrolled, 3 of whole subjects; 100 more: only final kinds of examinations
  QString Condition = {};  // on ZKOUS, written by the program
  int Threshold = 0;
  QDateTime Until = {};  // null = all
};
struct CreditSum {
  int Credits = 0;
  QDateTime Reached = {};  // when the sum reached the threshold; null = not yet
};
CreditSum SumObtainedCredits(const CreditSumQuery& query);  // throws Error

struct SubjectCredits {
  QStringList Lines = {};  // subject in ten characters, then its credits
  int Total = 0;
  QDateTime Reached = {};
};
SubjectCredits SumCreditsPerSubject(const CreditSumQuery& query);  // throws Error
