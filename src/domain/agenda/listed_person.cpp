#include "domain/agenda/listed_person.h"

#include "common/program_kind.h"
#include "common/sql/transactions.h"
#include "domain/filters/filter_slots.h"
#include "shell/main_window.h"

namespace {

constexpr size_t kMostRows = 100;

// What a list has read is its own. This puts newer rows in their places, as a post does.
struct ReadRows : Query {
  static RowSet& Of(Query& list) { return *(list.*(&ReadRows::stored_)); }
  static std::vector<int>& Order(Query& list) { return list.*(&ReadRows::order_); }
};

struct PersonRows {
  Query& List;
  const Field &Key, &Owner;
  const QString Person;

  QByteArrayView Cell(const Field& field, int row) const {
    return ReadRows::Of(List).Cell(ReadRows::Order(List)[size_t(row)], field.Index());
  }
  std::set<int> Places() const;
  bool ReadAgain() const;
};

// With the rows beside them, which show whether they still stand where they belong.
std::set<int> PersonRows::Places() const {
  const QByteArray person = CellOfValue(Person, Owner);
  std::set<int> places;
  for (int row = 0; row < List.Count(); ++row) {
    if (Cell(Owner, row) != QByteArrayView(person)) continue;
    for (const int near : { row - 1, row, row + 1 }) {
      if (near >= 0 && near < List.Count()) places.insert(near);
    }
  }
  return places;
}

// False = the list must be read whole.
bool PersonRows::ReadAgain() const {
  const std::set<int> places = Places();
  if (places.empty() || places.size() > kMostRows) return false;
  QStringList keys;
  for (const int row : places) keys << QString::fromUtf8(Cell(Key, row));
  Query now(List.Database());
  now.SetSql("select * from (\n" + List.SqlText() + "\n) where " + Key.Name + " in (" + keys.join(", ") + ") or " +
             Owner.Name + " = :LISTED_PERSON");
  now.Params = List.Params;
  now.Bind({ { "LISTED_PERSON", Person } });
  try {
    const MayFail reading;
    now.Open();
  } catch (const DbError&) {
    return false;
  }
  const RowSet& rows = ReadRows::Of(now);
  RowSet& stored = ReadRows::Of(List);
  if (rows.Count() != int(places.size()) || rows.Columns.size() != stored.Columns.size()) return false;
  int at = 0;
  for (const int row : places) {
    if (rows.Cell(at++, Key.Index()) != Cell(Key, row)) return false;
  }
  at = 0;
  for (const int row : places) {
    for (int column = 0; column < int(stored.Columns.size()); ++column) stored.AddCell(rows.Cell(at, column));
    stored.EndRow();
    ReadRows::Order(List)[size_t(row)] = stored.Count() - 1;
    ++at;
  }
  return true;
}

}  // namespace

void RefreshListedPerson(const QString& person) {
  MainWindow& window = *HostMainWindow;
  const QString agenda = WorksOnApplications() ? "U" : "S";
  auto* list = dynamic_cast<Query*>(window.List());
  const bool known =
      person.toInt() > 0 && list && list->Active() && !window.Editing() && !CurrentFilters[CurrentAgendaTable].Zmeneno;
  const Field* key = known ? list->FindField(agenda + "IDENT") : nullptr;
  const Field* owner = known ? list->FindField(agenda + "OIDENT") : nullptr;
  if (!key || !owner) return window.RefreshList();
  const Dataset::Hold hold(*list);  // the row is followed once, at the end
  if (!PersonRows{ *list, *key, *owner, person }.ReadAgain()) return window.RefreshList();
  window.Detail()->Close();
  window.RefreshTabs();
}
