/*
 * Computes the rows of a statistic, either by counting in the database or from an expression over
 * the rows above. ComputeStatisticRow chooses the way: a filter leads through StatisticStatement
 * to FirstNumber, otherwise ValueOfExpression gathers the numbers above and EvaluateExpression
 * works them out. Rows therefore have to be computed from top to bottom.
 */
#include "domain/reports/statistics_expression.h"

#include "common/sql/sql_dialect.h"
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/filters/filter_slots.h"
#include "platform/one_of.h"

// ---- expressions

static bool IsDigit(QChar c) { return c >= '0' && c <= '9'; }

// Returns the position, from 1, of the first character that cannot stand there, or 0. "2 3" gives
// 3, as a blank after a number demands an operator; "R1.5" gives 3, as a row number takes no
// point. An unfinished end like "R1+" gives 0 and is refused by TakeOperand.
int FindExpressionFault(const QString& expression) {
  enum { TermDue, DigitDue, InTerm, OperatorDue } state = TermDue;
  bool pointAllowed = true;
  for (int i = 0; i < expression.size(); ++i) {
    const QChar c = expression[i];
    if (IsDigit(c) && state != OperatorDue) {
      state = InTerm;
    } else if ((IsOneOf(c, "Rr") && state == TermDue) || (c == '.' && state == InTerm && pointAllowed)) {
      state = DigitDue;
      pointAllowed = false;
    } else if (IsOneOf(c, "+-*/") && (state == InTerm || state == OperatorDue)) {
      state = TermDue;
      pointAllowed = true;
    } else if (c == ' ' && state != DigitDue) {
      state = state == TermDue ? TermDue : OperatorDue;
    } else {
      return i + 1;
    }
  }
  return 0;
}

// Takes one operand and the blanks around it from the beginning of the text.
static double TakeOperand(QStringView& text, const std::map<int, double>& above) {
  text = text.trimmed();
  const bool reference = text.startsWith('R', Qt::CaseInsensitive);
  if (reference) text = text.mid(1);
  qsizetype length = 0;
  while (length < text.size() && (IsDigit(text[length]) || (text[length] == '.' && !reference))) ++length;
  const QStringView number = text.first(length);
  text = text.mid(length).trimmed();
  if (number.isEmpty() || number[0] == '.') throw Error("ve výrazu chybí číslo nebo číslo řádky");
  if (number.count('.') > 1 || number.endsWith('.')) throw Error("ve výrazu je chybně zapsané desetinné číslo");
  if (!reference) return number.toDouble();
  if (!above.contains(number.toInt())) throw Error("chybné číslo řádky ve výrazu (" + number.toString() + ")");
  return above.at(number.toInt());
}

double EvaluateExpression(const QString& expression, const std::map<int, double>& above) {
  QStringView rest = expression;
  double sum = 0, term = TakeOperand(rest, above);
  while (!rest.isEmpty()) {
    const QChar operation = rest[0];
    if (!IsOneOf(operation, "+-*/")) throw Error("chybí operátor (+, -, * nebo /)");
    rest = rest.mid(1);
    const double operand = TakeOperand(rest, above);
    if (operation == '/' && operand == 0) throw Error("dělení nulou");
    // The last term is held back until the next + or -, so * and / bind tighter: in 10-2*3 the sum
    // becomes 10, the term -2 and then -6, and the result is 4.
    if (IsOneOf(operation, "+-")) sum += std::exchange(term, operation == '+' ? operand : -operand);
    if (IsOneOf(operation, "*/")) term = operation == '*' ? term * operand : term / operand;
  }
  return sum + term;
}

// ---- counts

QString StatisticStatement(const StatisticFilters& filters, StatisticForm form) {
  QStringList conditions;
  const auto require = [&](const QString& condition) {
    // The line break before the bracket keeps a "--" comment at the end of a condition from
    // swallowing it.
    if (!condition.trimmed().isEmpty()) conditions << "(" + condition + "\n)";
  };
  require(filters.CommonStudents);
  require(filters.Students);
  // Must be settled before conditions on exams are added, since conditions of any kind would make
  // the list non-empty. With both tables, count(*) counts pairs of student and exam.
  const bool list = form == StatisticForm::List, students = list || !conditions.isEmpty();
  const bool exams = !filters.Exams.trimmed().isEmpty();
  if (exams) {
    if (students) conditions << "SIDENT = ZIDENT";
    require(filters.Exams);
    require(filters.CommonExams);
  }
  if (students) require(GetTableOwnerCondition(tbSTUD));
  if (exams) require(GetTableOwnerCondition(tbZKOUS));
  QStringList sql{ list ? "select SPRIJMENI, SJMENO, SRODC, SROC, SOBOR, SSTAV" : "select count(*)" };
  sql << (!students ? "from ZKOUS" : exams ? "from STUD, ZKOUS" : "from STUD");
  if (!conditions.isEmpty()) sql << "where " + conditions.join(" and ");
  if (list) sql << "order by SPRIJMENI, SJMENO, SRODC, SIDENT";
  return PrepareSql(sql.join('\n'));
}

// Empty when the database rejects the statement, 0 when it finds no row. A lost connection is
// thrown on, so that it does not pass for a bad filter.
static std::optional<double> FirstNumber(const QString& sql) {
  try {
    UsersQuery query;
    query.SetSql(sql);
    query.Open();
    return query.Empty() ? 0 : query.Fields().at(0)->AsNumber();
  } catch (const DbError& error) {
    if (error.Kind == DbErrorKind::ConnectionLost) throw;
    return {};
  }
}

bool IsSoundFilter(const QString& condition, bool ofExams) {
  const QString head =
      ofExams ? "select ZIDENT from ZKOUS where ZIDENT = 0" : "select SIDENT from STUD where SIDENT = 0";
  // What counts is that the statement runs: an optional that holds 0 is still true.
  return condition.trimmed().isEmpty() || FirstNumber(PrepareSql(head + " and (" + condition + "\n)"));
}

QString StudiesOfCounts() { return ("(" + GetTableOwnerCondition(tbSTUD) + ")").left(4000); }

static double ValueOfExpression(Query& rows) {
  std::map<int, double> above;
  // Stops before the current row, so an expression that refers to itself or to a later row fails
  // with a wrong row number.
  for (int row = 0; row < rows.Row(); ++row) {
    const Dataset::RowScope at(rows, row);
    above[rows["RADKA"].AsInt()] = rows["CISLO"].AsNumber();
  }
  try {
    return EvaluateExpression(rows["VYRAZ"].Text(), above);
  } catch (const Error& error) {
    throw Error("Neumím spočítat řádku číslo " + rows["RADKA"].Text() + " - " + error.Text);
  }
}

void ComputeStatisticRow(Query& rows, StatisticFilters common) {
  common.Students = rows["FILTRH"].Text().trimmed();
  common.Exams = rows["FILTRP"].Text().trimmed();
  // A filter takes precedence over an expression, and a row with neither is left untouched.
  const bool counted = !common.Students.isEmpty() || !common.Exams.isEmpty();
  if (!counted && rows["VYRAZ"].Text().trimmed().isEmpty()) return;
  const auto value = counted ? FirstNumber(StatisticStatement(common, StatisticForm::Count)) : ValueOfExpression(rows);
  // Concerns filters alone, as a failing expression has already thrown its own message.
  if (!value) throw Error("Chybný filtr na řádce " + rows["RADKA"].Text());
  rows.Edit();
  const auto giveUp = qScopeGuard([&] { rows.Cancel(); });  // when the post has failed
  rows["CISLO"].Set(std::nearbyint(*value * 100) / 100);    // a half goes to the even neighbour
  if (counted) rows["ROZSAH"].Set(StudiesOfCounts());
  rows.Post();
}
