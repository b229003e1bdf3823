// Which agendas have reports, how a detail belongs to its master, and the conditions under which a report reads its
// rows: one record, or the list in force within the user's rights.
#pragma once
#include "domain/reports/run_state.h"

std::vector<tCo> PrintableAgendas();     // of the running program, by their numbers
std::vector<tCo> SingleRecordAgendas();  // those that can be printed for the current record of its main list
AgendaPair GetAgendaPair(tCo agenda);

void SetAgendaPairState(InformaceOSestavach& report, tCo agenda);  // also reads its catalogue; throws Error
// The conditions hold the parameters REPORT_KEY, MASTER_KEY and MASTER_KEY2. Without `resetSort` the sorts stay
// as they are.
void BuildAgendaConditions(InformaceOSestavach& report, bool resetSort);
