// The quantities that the window "Výpočty" computes for a study and stores in its row. A failed statement throws.
#pragma once

class Dataset;

enum class Computed {  // in the order of the window's choices
  Average,
  AverageOfYearOfStudy,
  AverageOfAcademicYear,
  Obtained,
  Enrolled,
  ObtainedInYearOfStudy,
  ObtainedInAcademicYear,
  ObtainedLastAcademicYear,
  ObtainedInEarlierYears,
  Threes,
  Recognised,
  RecognisedInYearOfStudy,
  RecognisedInAcademicYear,
  LapsedStateExams,
  FilteredExams,
  FilteredFees,
  FilteredHistory,
  FilteredCoupons,
  FilteredTheses,
  FilteredEmployments,
  Scholarships,
  StudiesOfPerson,
  DaysOfStudy,
  FailsWithoutOptionalCredits,
  FeeAccount,
  Fulfilment1,
  Fulfilment2,
  MeritOfLastYear,
  MeritOfThisYear,
  MeritOfLastSemester,
  MeritOfThisSemester,
  GraduationAverage
};
inline bool IsWithin(Computed what, Computed first, Computed last) { return first <= what && what <= last; }

QStringList ComputedCaptions();  // some name the periods of the user's faculty

// The study is a row of STUD. The value is null where there is none. With storeCheck a fulfilment's check also becomes
// the study's last result.
QVariant ComputeValue(Computed what, Dataset& study, bool storeCheck = false, bool* lacksChecks = nullptr);

QVariant StoredAverage(Dataset& study, int period, int kind = 5);          // see AverageQuery; null when nothing counts
QVariant StoredPoints(Dataset& study, int period, bool enrolled = false);  // see CreditSumQuery
