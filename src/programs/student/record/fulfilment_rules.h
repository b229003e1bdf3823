// Proposes the fulfilment code (SPLNIL) of a study for a year from its examinations alone, where no plan is checked.
// The windows of points and the batch computations use it; the two counts at the end serve batches, too.
#pragma once
#include "common/sql/sql_conditions.h"
#include "domain/checks/enrolment_subjects.h"
#include "shell/agenda_tables.h"

class Dataset;

struct FulfilmentCounters {    // of one study and period
  int Year = 0, Semester = 0;  // semester 0 = the whole academic year
  int Counted = 0, Unfulfilled = 0;
  int Passed = 0, NotPassed = 0;  // of the kinds that end in an examination
  bool SecondSign = false;        // a subject that was enrolled for the second time is unfulfilled
};
// The study gives SFAK and SDRUH, the examination its row of ZKOUS.
void CountExamForFulfilment(Dataset& study, Dataset& exam, FulfilmentCounters& counters);

// Each gives "S", "N", "D" or "O", and "" where it does not decide.
struct StudyInYear {
  QChar Kind = {}, State = {};
  bool IndividualPlan = false;
  int YearOfStudy = 0;
};
QString DeriveFulfilmentByYearRules(const StudyInYear& study, const FulfilmentCounters& counters);  // InstallationB
QString DeriveFulfilmentAllPassed(QChar kind, const FulfilmentCounters& counters);                  // AllPassedFaculty
QString DeriveFulfilmentByFailures(QChar kind, const FulfilmentCounters& counters);                 // ByFailuresFaculty

int CountAgendaRowsOfKey(tCo table, const RecordId& record);  // within the user's rights and filter; throws DbError
QString RemoveUntaughtSubjects(EnrolmentLines& lines);        // returns their codes, each followed by a blank
