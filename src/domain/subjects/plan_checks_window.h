// The checks of a study plan together with those of all its sub-plans: the window "Úseky studia a kontroly st. plánu"
// shows when they run, and reports on plans print them.
#pragma once

class Query;

void ShowPlanChecks(const QString& plan);  // nothing for an empty code

// Opens the query over KONTROLY and PLKONTR; false = it failed, which the user has been shown. The select list has a
// column a line (" TERMIN", ",TYP"); without one the query gives the terms. Both it and the conditions are plain SQL.
bool OpenPlanChecksQuery(Query& query, const QString& plan, const QStringList& selectList = {},
                         const QStringList& conditions = {});
bool OpenPlanTermsQuery(Query& query, const QString& plan);  // the terms of a plan of the planning program; likewise
