/*
 * Narrows a main list or a picker by replacing the statement of its query. Select joins the rights
 * of the role with the chosen items, OpenList runs the result or puts the former statement back,
 * and after a success the caption is rewritten in red. For a main list the selection is also kept
 * in inForce, from which RVObnovGrid repeats it with another sort until EndQuickSelection clears
 * it. A picker leaves that shared state alone.
 */
#include "domain/filters/quick_selection_list.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filter_sql_builder.h"
#include "domain/filters/filter_words.h"
#include "domain/filters/filtered_list.h"
#include "shell/record_editor.h"
#include "shell/rights.h"

// No items in Choice means that no quick selection holds; RVObnovGrid relies on this.
static struct {  // over the main list
  QuickList List;
  QuickChoice Choice;
} inForce;

static QString RightsFilter(tCo table) {
  // Tables from TPrava::Tables on have no entry in UFiltr, so the check must come before the
  // index.
  return table < TPrava::Tables ? CurrentRights.UFiltr[size_t(table)] : QString();
}

static QString Conditions(const QuickList& list, const QuickChoice& choice) {
  const QString rights = RightsFilter(list.Table),
                selected = BuildFilterWhere(choice.Items, LinkItemHolder.GetValue(list.Table).Polozky, list.Table);
  // The parentheses keep an "or" in the rights from reaching past them: "a or b" becomes "(a or b)
  // and" the selection.
  return rights.isEmpty() ? selected : '(' + rights + ")\n and " + selected;
}

static QString MainStatement(const QuickList& list, const QString& conditions, const QString& sort) {
  return "select\n" + list.Columns->join('\n') + "\n from " + TableNames[size_t(list.Table)] + "\n where " +
         conditions + "\n order by " + OrderWithKey(sort);
}

static QString PickerStatement(const QuickList& list, const QString& conditions) {
  const QString studies =
      "select (SPRIJMENI || ' ' || SJMENO) as JMENO, f.NAZEV as FAKULTA, SROC, SOBOR, SKRUH, SSTAV, d.NAZEV as"
      " SDRUH, t.NAZEV as SFST, "
      "SIDENT as IDENT, SOIDENT, rc2dn(SRODC) as DATNAR, SSKR\n from STUD, FAK f, DRUH d, FST t\n"
      " where SFST = t.KOD and SFAK = f.KOD and SDRUH = d.KOD";
  const QString applications =
      "select (UPRIJMENI || ' ' || UJMENO) as JMENO, f.NAZEV as FAKULTA, UROC, UOBOR, d.NAZEV as UDRUH, t.NAZEV"
      " as UFST, UIDENT as IDENT, "
      "UOIDENT, rc2dn(URODC) as DATNAR, USKR\n from NUCHA, FAK f, DRUH d, FST t\n where UFAK = f.KOD"
      " and UDRUH = d.KOD and UFST = t.KOD and USKR = :PICKERYEAR";
  // Any table other than STUD is treated as applications, which are also limited to one year
  // through :PICKERYEAR.
  const bool study = list.Table == tbSTUD;
  return (study ? studies : applications) + "\n and " + conditions +
         (study ? "\n order by SPRIJMENI, SJMENO" : "\n order by UPRIJMENI, UJMENO");
}

static bool OpenList(const QuickList& list, const QString& statement) {
  Query& query = *list.ListQuery;
  // Copies taken before the query is closed and refilled; after a failure they restore the list,
  // which is reopened if it had been open.
  const QStringList sql = query.Sql;
  const ParamList params = query.Params;
  const bool open = query.Active();
  query.Close();
  query.SetSql(statement);
  PrepareSql(query.Sql, 0, 0, true);
  query.Params.clear();
  // Studies have no such parameter, so it is set just for a statement that names it.
  if (statement.contains(":PICKERYEAR")) query.Params["PICKERYEAR"].Value = PickerYear;
  if (OpenQuery(query)) return true;
  query.Sql = sql;
  query.Params = params;
  if (open) OpenQuery(query);
  return false;
}

static bool Select(const QuickList& list, const QuickChoice& choice, const QString& sort) {
  const QString conditions = Conditions(list, choice);
  if (!OpenList(list, list.IsPicker() ? PickerStatement(list, conditions) : MainStatement(list, conditions, sort)))
    return false;
  ExplainEmptyList(*list.ListQuery, choice.Caption);
  list.CaptionLabel->SetText(
      FilterInWords(list.Table, (list.IsPicker() ? "Ak.r.: " + PickerYear + "; " : "") + choice.Caption));
  list.CaptionLabel->SetInk(clRed);
  // A picker ends here: the selection over the main list, its condition and the Tag of its window
  // stay untouched.
  if (list.IsPicker()) return true;
  inForce = { list, choice };
  QuickSelectionWhere = conditions;
  list.Host->Tag = 9999;
  list.Host->BringToFront();
  return true;
}

bool SelectQuickly(const QuickList& list, const QuickChoice& choice) {
  SavedRecord.clear();
  return Select(list, choice, CurrentFilters.at(size_t(list.Table)).AktualniSQLTrideni);
}

void RVObnovGrid(const std::optional<QString>& sort) {
  if (inForce.Choice.Items.empty()) return;
  // A copy, not a reference: Select assigns inForce from its own arguments, which would otherwise
  // be parts of inForce itself.
  const auto [list, choice] = inForce;
  Select(list, choice, sort.value_or(CurrentFilters.at(size_t(list.Table)).AktualniSQLTrideni));
}

QStringList KeysOfNobody(const QuickList& list, const QuickChoice& choice, const QStringList& keys) {
  const QString key = list.Table == tbSTUD ? "SIDENT" : "UIDENT";
  QSet<int> found;
  for (Dataset& row : Rows(PrepareSql("select " + key + " from " + TableNames[size_t(list.Table)] + " where " +
                                      Conditions(list, choice))))
    found << row[key].AsInt();
  QStringList others = keys;
  // Compared as numbers, so "0012" counts as found when the key is 12. With 12 found, the keys 12,
  // 15, 15 leave one 15.
  others.removeIf([&](const QString& each) { return found.contains(each.toInt()); });
  others.removeDuplicates();
  return others;
}

void EndQuickSelection(const QuickList& list) {
  inForce.Choice = {};
  QuickSelectionWhere.clear();
  // Marks the filter of the table as changed, beside the Tag 8888 that asks the window to show it
  // again.
  CurrentFilters.at(size_t(list.Table)).Zmeneno = true;
  list.Host->Tag = 8888;
  list.Host->BringToFront();
}
