/*
 * Passes the result in the query through unchanged, with ErrorCode left at "0000". The checks
 * return false and do not touch their string arguments.
 */
#include "rules/state_exam_result.h"
StateExamTotal ComputeStateExamTotal(const StateExamTotalQuery& query) { return { .Result = query.Result }; }
QString LoadTermStateExamResult(int) { return {}; }
bool CheckExhaustedStateExamParts(int, QString&) { return false; }
bool UpdateStateExamFulfilment(const StateExamFulfilmentQuery&, QString&) { return false; }
bool ConfirmStateExamConditionsBeforeGraduation(Dataset&) { return false; }
