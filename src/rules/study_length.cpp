/*
 * Gives fixed answers about the length of a study: no length parameters, null dates and false from
 * the checks. GetMaxStudyLength reports this through Failed, and AdjustStandardLengthEnd leaves
 * both numbers as they came.
 */
#include "rules/study_length.h"
StandardLength ComputeStandardLengthEnd(Dataset&, const StandardLengthQuery&) { return {}; }
void AdjustStandardLengthEnd(const QString&, int&, int&) {}
bool IsWithinStandardLength(Dataset&, const QDate&, const StandardLengthQuery&) { return false; }
bool IsWithinStandardLength(int, const QDate&, const StandardLengthQuery&) { return false; }
std::optional<FieldLengths> ReadFieldLengthParams(int) { return {}; }
std::optional<FieldLengths> ReadFieldLengthParamsByKeys(const FieldKeys&) { return {}; }
std::optional<int> GetFieldMaxLength(int) { return {}; }
MaxStudyLength GetMaxStudyLength(int) { return { .Failed = true }; }
QDate GetMaxStudyDate(int) { return {}; }
bool CheckMaxStudyLength(const MaxLengthCheck&) { return false; }
