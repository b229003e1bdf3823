// Decides whether the credits of an examination record count as enrolled and as obtained. The windows of study points
// and averages pass every record through it.
#pragma once

struct ExamCredits {
  int PointsMode = 0;   // pmBody of the faculty
  QChar ExamType = {};  // of the record's own semester
  QChar SemesterResult = {}, TotalResult = {};
  int Credits = 0;
  bool BroughtBefore = false;  // see CreditsBroughtBefore
};
// An SQL condition on ZKOUS. Who repeats a subject takes over the half that he has passed, and who improves a grade
// passes the subject again: both records then carry its credits. They are obtained once, by the earlier record, unless
// the subject counts every time. The points mode says whether a recognised record brings any.
QString CreditsBroughtBefore(int pointsMode);

struct CreditTotals {
  int Enrolled = 0, Obtained = 0;
};
void AccumulateExamCredits(const ExamCredits& exam, CreditTotals& totals);
void AccumulateExamCreditsByGroup(const ExamCredits& exam, QChar group, CreditTotals& groupP, CreditTotals& others);
