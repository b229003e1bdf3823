#include "platform/data/query.h"

#include "platform/sql/ora_errors.h"

Query::Query(Session& session) : session_(&session) {}
Query::~Query() = default;

void Query::SetSql(const QString& text) { Sql = text.split('\n'); }
QString Query::SqlText() const { return Sql.join('\n'); }

std::shared_ptr<RowSet> Query::Load() {
  SqlResult result = session_->Run(SqlText(), Params, Name);
  affected_ = result.Changed;
  openedSql_ = SqlText();
  openedParams_ = Params;
  firstTable_ = result.UpdatedTable;
  numbers_ = std::move(result.RowNumbers);
  return result.Rows;
}

void Query::Execute() {
  Close();
  Open();
}

void Query::Describe() {
  if (Active()) return;
  stored_ = std::make_shared<RowSet>();
  stored_->Columns = session_->Describe(SqlText());
  MakeFields();
}

QString Query::WrittenTable() const {
  const QString table = UpdatedTable.isEmpty() ? firstTable_ : UpdatedTable.toUpper();
  if (table.isEmpty()) throw Error("Seznam nelze měnit: " + Name);
  return table;
}

bool Query::Writable(const ResultColumn& column) const {
  return !column.Table.isEmpty() && column.Table == (UpdatedTable.isEmpty() ? firstTable_ : UpdatedTable.toUpper());
}

bool Query::HasNumber() const {
  return !numbers_.empty() && StoredRow(Row()) >= 0 &&
         (UpdatedTable.isEmpty() || UpdatedTable.compare(firstTable_, Qt::CaseInsensitive) == 0);
}

// The condition that finds the cursor's row, with its parameters.
QString Query::KeyCondition(const QString& table, ParamList& params) {
  if (KeyColumns.isEmpty() && HasNumber()) {
    params.push_back({ "ROW_NUMBER", numbers_[size_t(StoredRow(Row()))] });
    return "ROWID = :ROW_NUMBER";
  }
  QStringList keys = KeyColumns.isEmpty() ? session_->Database().PrimaryKey(table) : KeyColumns;
  QStringList conditions;
  for (Field* field : Fields()) {
    if (field->Calculated) continue;
    const ResultColumn& column = stored_->Columns[size_t(field->Index())];
    if (column.Table != table ||
        keys.removeIf([&](const QString& key) { return key.compare(column.Column, Qt::CaseInsensitive) == 0; }) == 0)
      continue;
    const QString name = "KEY_" + QString::number(conditions.size());
    conditions << '"' + column.Column + "\" = :" + name;
    params.push_back({ name, field->OldValue() });
  }
  if (conditions.isEmpty() || !keys.isEmpty()) throw Error("Řádek nelze určit, v seznamu chybí klíč: " + Name);
  return conditions.join(" AND ");
}

// Only what was changed is written, so that others' changes of the same row stay.
void Query::Store() {
  const QString table = WrittenTable();
  ParamList params;
  QStringList columns, values, changes;
  for (Field* field : Fields()) {
    if (field->Calculated || !Changed(*field)) continue;
    const ResultColumn& column = stored_->Columns[size_t(field->Index())];
    const QString name = '"' + column.Column + '"';
    if (column.Table != table || columns.contains(name)) continue;
    columns << name;
    values << ":V" + QString::number(params.size());
    changes << name + " = " + values.last();
    params.push_back({ values.last().mid(1), field->Value() });
  }

  qint64 number = 0;
  if (state_ == DatasetState::Insert) {
    if (columns.isEmpty()) throw Error("Nový záznam je prázdný.");
    number = session_
                 ->Run("INSERT INTO \"" + table + "\" (" + columns.join(", ") + ") VALUES (" + values.join(", ") + ')',
                       params, Name)
                 .InsertedRow;
  } else {
    if (HasNumber()) number = numbers_[size_t(StoredRow(Row()))];
    if (!changes.isEmpty()) {
      const QString where = KeyCondition(table, params);
      if (session_->Run("UPDATE \"" + table + "\" SET " + changes.join(", ") + " WHERE " + where, params, Name)
              .Changed == 0)
        throw DbError("Record/Key deleted.");
    }
  }
  if (numbers_.size() != size_t(stored_->Count())) {
    if (number > 0) ReadInserted(table, number);
    return;
  }
  numbers_.push_back(number);  // of the row that Post is going to keep
  if (number > 0) ReadBack(number);
}

// What the database made of the row: generated keys, defaults, computed and joined columns. The row is saved by now,
// so a failure here is none of the save. A row that left the answer stays as it was typed until the next refresh.
void Query::ReadBack(qint64 number) {
  try {
    const std::shared_ptr<RowSet> row = session_->Database().ReadRow(openedSql_, openedParams_, number);
    for (size_t i = 0; i < edited_.size() && row->Count() > 0; ++i) edited_[i] = row->Cell(0, int(i)).toByteArray();
  } catch (const DbError&) {
  }
}

// The same for an answer whose rows are not known by number: at least the columns of the table itself.
void Query::ReadInserted(const QString& table, qint64 number) {
  QStringList columns;
  std::vector<size_t> places;
  for (size_t i = 0; i < edited_.size(); ++i) {
    if (stored_->Columns[i].Table != table) continue;
    columns << '"' + stored_->Columns[i].Column + '"';
    places.push_back(i);
  }
  try {
    ParamList params{ { "ROW_NUMBER", number } };
    const std::shared_ptr<RowSet> row =
        session_->Database()
            .Run("SELECT " + columns.join(", ") + " FROM \"" + table + "\" WHERE ROWID = :ROW_NUMBER", params)
            .Rows;
    for (size_t i = 0; i < places.size() && row->Count() > 0; ++i)
      edited_[places[i]] = row->Cell(0, int(i)).toByteArray();
  } catch (const DbError&) {
  }
}

void Query::Remove() {
  const QString table = WrittenTable();
  ParamList params;
  const QString where = KeyCondition(table, params);
  if (session_->Run("DELETE FROM \"" + table + "\" WHERE " + where, params, Name).Changed == 0)
    throw DbError("Record/Key deleted.");
}

void Query::RowEditBegins() {
  if (!CheckRecord || !HasNumber()) return;
  Connection& database = session_->Database();
  const qint64 number = numbers_[size_t(StoredRow(Row()))];
  if (!database.LockRow(firstTable_, number)) throw OraError(54);
  auto unlock = qScopeGuard([&] { database.UnlockRow(firstTable_, number); });
  const std::shared_ptr<RowSet> now = database.ReadRow(openedSql_, openedParams_, number);
  if (now->Count() == 0) throw DbError("Record/Key deleted.");
  for (int i = 0; i < int(now->Columns.size()); ++i) {
    if (now->Cell(0, i) != stored_->Cell(StoredRow(Row()), i)) throw DbError("Záznam mezitím změnil jiný uživatel.");
  }
  unlock.dismiss();
  locked_ = number;
}

void Query::RowEditEnds() {
  if (locked_ != 0 && session_->Connected()) session_->Database().UnlockRow(firstTable_, locked_);
  locked_ = 0;
}
