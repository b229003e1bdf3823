// How the rows of a user's statistic get their values: by counting what their conditions select among the records that
// the role may see, or by an expression such as "R1 + R2 * 2" over the rows above them.
#pragma once

class Query;

int FindExpressionFault(const QString& expression);  // the position of the first wrong character, from 1; 0 = none
// `above` holds the values of the rows that may be named. Throws Error with the reason alone.
double EvaluateExpression(const QString& expression, const std::map<int, double>& above);

struct StatisticFilters {
  QString CommonStudents = {}, CommonExams = {};  // of the statistic; the second counts only together with the row's
  QString Students = {}, Exams = {};              // of the row
};
enum class StatisticForm { Count, List };
QString StatisticStatement(const StatisticFilters& filters, StatisticForm form);  // ready for the database
bool IsSoundFilter(const QString& condition, bool ofExams);                       // an empty one is

// Colleagues share a statistic, and each counts the studies that his role sees: these, as they are kept with a count.
QString StudiesOfCounts();

// Computes the row on which the query stands and stores its value, rounded to hundredths; a row without conditions and
// without an expression stays as it is. Throws Error.
void ComputeStatisticRow(Query& rows, StatisticFilters common);
