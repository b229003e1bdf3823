/*
 * Gives fixed answers about changes of the study state. The output arguments (found, parenthood,
 * thesis) are not written, so they keep what the caller put there.
 */
#include "validation/study_state_checks.h"

bool CheckNewStudyState(const NewStudyState&, FoundRecords&) { return false; }
bool CheckStudyStateDates(const StudyStateDates&, int&) { return false; }
bool CheckGraduatedStateDate(TControl&, const QString&, const QString&, int) { return false; }
bool CheckLastStateExamDate(int, const QDate&) { return false; }
bool CheckStateExamsCompleted(const StateExamsCheck&, int&) { return false; }
// No value at all, which a caller must tell from a count of 0.
std::optional<ActiveTheses> CountActiveTheses(int) { return {}; }
QStringList ListActiveThesesOutside(int, const QString&) { return {}; }
// The default record has Id 0 and an empty message.
ParenthoodRecord CheckParenthoodRecord(const ParenthoodPeriod&) { return {}; }
bool CheckRewardCoefficients(const QString&, const QDate&, QStringList*) { return false; }
bool CheckCeremonyDate(const CeremonyDate&) { return false; }
bool ConfirmCeremonyRemoval(const CeremonyRemoval&) { return false; }
