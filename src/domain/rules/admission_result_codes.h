// What the results of an admission (UVPR) mean.
#pragma once
#include "platform/one_of.h"

// With this result the applicant may be admitted.
inline bool IsAdmittingResult(const QString& result) {
  static const QStringList results{ "10", "40", "50", "71", "79", "89" };
  return results.contains(result);
}

// Whoever the first decision has refused may be admitted by the supplementary procedure or on appeal.
inline bool IsAdmittedLater(const QString& supplementary, const QString& onAppeal) {
  return supplementary == "A" || IsOneOf(onAppeal, "DPR");
}

// With this one nobody is; without a result neither.
inline bool IsRefusingResult(const QString& result) {
  static const QStringList results{ "", "20", "21", "30", "31", "32", "90", "91" };
  return results.contains(result);
}

// Only who has applied for a course gets these.
inline bool IsResultOfCourses(const QString& result) {
  static const QStringList results{ "50", "31", "32" };
  return results.contains(result);
}
