/*
 * Gives constant answers about the record of a study, without looking at the arguments or at any
 * data. The checks answer false, so a chain joined by && stops at the first of them.
 */
#include "validation/study_record_checks.h"

// An empty optional, so a caller must test it before reading the parameters.
std::optional<FieldParams> FindFieldParams(const ProgrammeKey&, UsedFor, TControl*) { return {}; }
bool CheckFieldOfStudy(const CheckedItem&, const ProgrammeKey&, UsedFor) { return false; }
bool CheckSpecialization(const CheckedItem&, const ProgrammeKey&) { return false; }
bool CheckSpecializationForProgramme(const CheckedItem&, const ProgrammeFields&) { return false; }
bool CheckStudyYear(const CheckedItem&, const QString&) { return false; }
bool CheckStateExamResult(const CheckedItem&, const QString&) { return false; }
bool CheckCreditPlan(const QString&, bool, const QString&, bool) { return false; }
bool AllowsFinancing12(int, const QString&, const QString&) { return false; }
bool RequiresFinancing13(const QString&, const QString&, const QDate&) { return false; }
// The one function here that answers true: it lets a chain of checks go on.
bool CheckDuplicateProgramme(const DuplicateProgramme&) { return true; }
bool CheckPreviousEducation(TComboBox*, QChar, const QString&, const QString&, bool) { return false; }
bool CheckSecondarySchool(const SecondarySchool&) { return false; }
bool CheckHistoryValidFrom(const CheckedItem&, const ValidFrom&) { return false; }
bool CheckChangeDateAfterHistory(const CheckedItem&, const ValidFrom&) { return false; }
// The same 0 for every argument.
int CountForeignStays(int) { return 0; }
bool CheckSemesterEvents(int, const QString&) { return false; }
bool SupervisorRequiredFor(const QString&) { return false; }
bool CheckDecisionId(const CheckedItem&, int) { return false; }
