/*
 * Gives windows that list an agenda table the limits and the order in force, both as SQL and as
 * captions. ShownConditions chooses between quick selection and filter, and ShownCaption makes the
 * same choice for the text. A KeptPlace must be made before the list is read again, and Return
 * called afterwards. FilterLines shows the captions and opens the filter dialog, after which it
 * refreshes them and tells the window.
 */
#include "domain/filters/filtered_list.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filters_in_force_window.h"
#include "shell/main_window.h"

static bool ShowsQuickSelection(tCo table) { return table == CurrentAgendaTable && !QuickSelectionWhere.isEmpty(); }

QStringList ShownConditions(tCo table) {
  return ShowsQuickSelection(table) ? QStringList("(" + QuickSelectionWhere + "\n)") : GetListConditions(table);
}

QString ShownCaption(tCo table) {
  return ShowsQuickSelection(table) ? "rychlý výběr" : GetFilterCaptionWithRights(table);
}

// Every condition begins with "and", so the statement in front must already have its where.
QString AndListConditions(tCo table) {
  QString sql;
  for (const QString& condition : ShownConditions(table)) sql += "\n and (" + PrepareSql(condition) + "\n)";
  return sql;
}

QString OrderOfList(tCo table, const QString& otherwise) {
  const QString sort = PrepareSql(CurrentFilters.at(size_t(table)).AktualniSQLTrideni).trimmed();
  return "\n order by " + (sort.isEmpty() ? otherwise : sort + ", " + otherwise);
}

// The outer brackets keep the "or" from reaching past these conditions when others are joined with
// "and".
QString OrSaved(const QString& conditions, const QString& key, int saved) {
  return saved ? "((" + conditions + ")\n or " + key + " = " + QString::number(saved) + ")" : conditions;
}

static QStringList KeysOf(Dataset& list, const QString& column) {
  QStringList keys;
  for (int row = 0; list.Active() && row < list.Count(); ++row) {
    const Dataset::RowScope listed(list, row);
    keys << list[column].Text();
  }
  return keys;
}

// Members are set in the order of their declaration: row_ is read after KeysOf has walked the
// list, which must therefore leave the cursor where it was.
KeptPlace::KeptPlace(Dataset& list, const QString& column)
    : list_(list), column_(column), keys_(KeysOf(list, column)), row_(list.Row()) {}

void KeptPlace::Return() {
  const QStringList now = KeysOf(list_, column_);
  const QSet<QString> listed(now.begin(), now.end());
  // With keys 5, 7, 9 and the cursor on 7, a list that has lost 7 leads to 9. If 9 is gone too,
  // the search restarts at 7 and goes up to 5. With none left, at ends at -1 and the cursor is not
  // moved.
  qsizetype at = row_;
  while (at >= 0 && at < keys_.size() && !listed.contains(keys_[at])) ++at;
  if (at == keys_.size()) at = row_;
  while (at >= 0 && !listed.contains(keys_[at])) --at;
  if (at >= 0) list_.Locate({ column_ }, { keys_[at] });
}

QString OrderWithKey(const QString& sort) {
  return (sort.trimmed().isEmpty() ? "" : sort + ", ") + AgendaLetter() + "IDENT";
}

FilterLines::FilterLines(std::vector<Line> lines) : lines_(std::move(lines)) {
  // Reads the member, as the parameter has been moved from.
  for (const Line& line : lines_)
    filters_.push_back(std::make_unique<TEdit>(QString("LFiltr") + TableNames[line.Table]));
  const auto onlyShow = [](TEdit& edit) {
    edit.SetReadOnly(true);
    edit.SetTabStop(false);
  };
  for (const auto& filter : filters_) onlyShow(*filter);
  onlyShow(sort_);
  TFil3.SetSymbol(Symbol::Filter);
  TFil3.SetHint("F5=Nastavení filtru a třídění");
  TFil3.OnClick = [this](TComponent*) { ChangeFilter(); };
  TZobrazFT.SetSymbol(Symbol::Search);
  TZobrazFT.SetHint("F6=Zobrazení filtrů a třídění");
  TZobrazFT.OnClick = [](TComponent*) { ShowFiltersInForce(); };
}

Item FilterLines::Layout() {
  std::vector<Items> rows;
  for (size_t at = 0; at < lines_.size(); ++at) rows.push_back({ Label(lines_[at].Label), *filters_[at] });
  // The first line also carries the sort and both buttons, so lines must not be empty.
  rows[0].back() = Row({ Fill(*filters_[0]), Label("Třídění:"), Fill(sort_), TFil3, TZobrazFT });
  return Lines(std::move(rows));
}

void FilterLines::Show() {
  for (size_t at = 0; at < lines_.size(); ++at) filters_[at]->SetText(ShownCaption(lines_[at].Table));
  sort_.SetText(GetSortCaption(lines_[0].Table));
  std::vector<tCo> tables;
  for (const Line& line : lines_) tables.push_back(line.Table);
  for (TComponent* component : TFil3.Owner->Components) {  // a window has one such list, before its other grids
    if (auto* grid = dynamic_cast<DataGrid*>(component)) return ExplainEmptyList(*grid, tables);
  }
}

void FilterLines::TakeKey(KeyStroke& key) {
  if (!key.Plain() || (key.Code != keyF5 && key.Code != keyF6)) return;
  // Clearing the code uses up the key even when the button is hidden or disabled and only a beep
  // follows.
  TSpeedButton& button = std::exchange(key.Code, 0) == keyF5 ? TFil3 : TZobrazFT;
  button.Visible() && button.Enabled() ? button.Click() : Beep();
}

void FilterLines::ChangeFilter() {
  // The guard puts FilterTable back on every way out, so Show and OnChange still run with the
  // first table set.
  const auto putBack = qScopeGuard([before = std::exchange(FilterTable, lines_[0].Table)] { FilterTable = before; });
  OpenFilterDialog();
  Show();
  if (OnChange) OnChange();
  // The dialog also offers the main list's table, and bulk work takes the rows of the filter in force.
  if (MainListFollows && HostMainWindow && CurrentFilters[CurrentAgendaTable].Zmeneno) HostMainWindow->RefreshList();
}
