// Tells whether a study has fulfilled one obligation: a subject, or a group of subjects with a minimum.
#pragma once

struct ObligationQuery {
  QString Code = {};  // a subject, or the number of a group
  QString Year = {};  // academic year
  int Study = 0;
  bool UseInterchangeable = false;
  bool EnrolledCounts = false, AnyYear = false, AcceptPreviousYear = false;
  QStringList *Results = nullptr, *SubLines = nullptr;  // take the details
  int Depth = 0;
};
struct Obligation {
  bool Fulfilled = false;
  int Points = 0, Count = 0;
  std::vector<QDate> Days = {};  // on which it was fulfilled; the first one counts
};
Obligation EvaluateSubjectOrGroup(const ObligationQuery& query, QStringList& examLines);  // throws Error
