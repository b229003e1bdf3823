// Subqueries as values. Oracle refuses one that finds a second row, the engine would quietly take the first.
#include "platform/sql/emitter.h"

// A null condition adds nothing. Only AND is taken apart, so "A = 1 AND (B = 2 OR B = 3)" gives
// two parts and the OR stays whole.
static void Conjuncts(const Expr* condition, std::vector<const Expr*>& parts) {
  if (!condition) return;
  if (condition->What != Expr::Binary || condition->Text != "AND") return parts.push_back(condition);
  for (const ExprPtr& part : condition->Args) Conjuncts(part.get(), parts);
}

static void Conditions(const std::vector<TableSource>& from, std::vector<const Expr*>& parts) {
  for (const TableSource& source : from) {
    Conjuncts(source.On.get(), parts);
    Conditions(source.Inside, parts);
  }
}

static bool IsFirstRowOnly(const Expr& part) {  // ROWNUM = 1, ROWNUM < 2
  if (part.What != Expr::Binary || part.Args[0]->Text != "ROWNUM" || part.Args[1]->What != Expr::NumberValue)
    return false;
  // The number is compared as written, and ROWNUM must stand on the left. For 1 = ROWNUM the
  // answer is false, and GivesOneRow goes on to the keys.
  const QString most = part.Args[1]->Text;
  return part.Text == "<" ? most == "2" : (part.Text == "=" || part.Text == "<=") && most == "1";
}

// Never more than one row: an aggregate of all rows, ROWNUM = 1, or keys that are given for every table.
bool Emitter::GivesOneRow(const Select& select) const {
  const BoundSelect& bound = binding_.Selects.at(&select);
  if (!select.Rest.empty() || select.ConnectBy) return false;
  if ((bound.Grouped && select.GroupBy.empty()) || (select.FetchFirst && select.FetchFirst->Text == "1")) return true;
  std::vector<const Expr*> parts;
  Conjuncts(select.Where.get(), parts);
  Conditions(select.From, parts);
  if (std::any_of(parts.begin(), parts.end(), [](const Expr* part) { return IsFirstRowOnly(*part); })) return true;

  // With A.ID = 5 AND B.ID = A.B_ID, A is closed first because 5 needs no table. A's columns then
  // count as given, so B.ID closes B.
  std::vector<int> open = bound.Sources;  // those that may still give several rows
  const auto isGiven = [&](int source, const QString& key) {
    return std::any_of(parts.begin(), parts.end(), [&](const Expr* part) {
      if (part->What != Expr::Binary || part->Text != "=") return false;
      for (size_t side : { 0, 1 }) {
        const Expr& column = *part->Args[side];
        if (column.What != Expr::Name || column.Source != source || column.Text != key) continue;
        bool given = true;
        // The other side may use constants, outer queries and closed sources. A subquery or a
        // source still open, the column's own included, gives nothing: A.ID = A.X does not fix A.
        WalkExpr(*part->Args[1 - side], [&](const Expr& used) {
          given &= !used.Query && std::find(open.begin(), open.end(), used.Source) == open.end();
        });
        if (given) return true;
      }
      return false;
    });
  };
  const auto isOne = [&](int place) {
    const BoundSource& source = binding_.Sources[size_t(place)];
    if (!source.System.isEmpty()) return source.Name == "DUAL";
    // Without a primary key a table stays open. The test is needed because all_of over an empty
    // key list would be true.
    if (!source.Stored() || source.Table->PrimaryKey().isEmpty()) return false;
    const QStringList& keys = source.Table->PrimaryKey();
    return std::all_of(keys.begin(), keys.end(), [&](const QString& key) { return isGiven(place, key); });
  };
  // Each source removed can make the keys of others given, so the search starts again from the
  // front until none is left or none can be closed.
  while (!open.empty()) {
    const auto found = std::find_if(open.begin(), open.end(), isOne);
    if (found == open.end()) return false;
    open.erase(found);
  }
  return true;
}

QString Emitter::SingleRow(const Select& select, const std::vector<DataType>* types) {
  if (server_ || GivesOneRow(select)) return Subquery(select, types);
  QStringList values;
  for (const OutputColumn& output : binding_.Selects.at(&select).Outputs)
    values.append("max(" + QuotedName(output.Column.Name) + ')');
  // The aggregates fold the rows into one: no row gives NULL, one row gives its own values, and
  // two rows reach ora_fail. The first column alone carries the check, which is enough to stop the
  // statement.
  values[0] = "CASE WHEN count(*) > 1 THEN ora_fail(1427) ELSE " + values[0] + " END";
  return "(SELECT " + values.join(", ") + " FROM (" + Query(select, true, types).Text() + "))";
}
