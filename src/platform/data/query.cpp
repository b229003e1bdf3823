#include "platform/data/query.h"

#include "platform/data/whole_values.h"
#include "platform/sql/row_holder.h"

static const char kRowIsGone[] = "Záznam mezitím smazal jiný uživatel.";

Query::Query(Session& session) : session_(&session) {}
Query::~Query() = default;

void Query::SetSql(const QString& text) { Sql = text.split('\n'); }

void Query::SetSql(const QString& text, const QVariantMap& values) {
  SetSql(text);
  Params.clear();
  Bind(values);
}

void Query::Bind(const QVariantMap& values) {
  for (const auto& [name, value] : values.asKeyValueRange()) {
    if (value.typeId() == QMetaType::QVariantList) {
      Params[name].Values = value.toList();
    } else {
      Params[name].Value = value;
    }
  }
}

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
QString Query::KeyCondition(const QString& table, ParamList& params, bool afterPost) {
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
    params.push_back({ name, afterPost ? field->Value() : field->OldValue() });
  }
  if (conditions.isEmpty() || !keys.isEmpty()) throw Error("Řádek nelze určit, v seznamu chybí klíč: " + Name);
  return conditions.join(" AND ");
}

std::vector<Field*> Query::FieldsOf(const QString& table) {
  std::vector<Field*> fields = Fields();
  std::erase_if(fields, [&](const Field* field) {
    return field->Calculated || stored_->Columns[size_t(field->Index())].Table != table;
  });
  return fields;
}

QString Query::ColumnOf(const Field& field) const { return '"' + stored_->Columns[size_t(field.Index())].Column + '"'; }

// Only what was changed is written, so that others' changes of the same row stay.
void Query::Store() {
  const QString table = WrittenTable();
  std::vector<Field*> written;
  QStringList columns;  // one may be selected twice
  for (Field* field : FieldsOf(table)) {
    if (!field->Changed() || columns.contains(ColumnOf(*field))) continue;
    columns << ColumnOf(*field);
    written.push_back(field);
  }
  if (state_ == DatasetState::Insert) return InsertRow(table, written);
  if (!written.empty()) UpdateRow(table, written);
  qint64 number = HasNumber() ? numbers_[size_t(StoredRow(Row()))] : 0;
  for (const Field* field : written) {  // a numeric key is the row's number, which changes with it
    const QString column = stored_->Columns[size_t(field->Index())].Column;
    if (number == 0 || field->Type != DataType::Number) continue;
    if (session_->Database().PrimaryKey(table) != QStringList{ column }) continue;
    ParamList key{ { "NEW_KEY", field->Value() } };
    const QString sql = "SELECT MAX(ROWID) FROM \"" + table + "\" WHERE " + ColumnOf(*field) + " = :NEW_KEY";
    number = session_->Run(sql, key, Name).Rows->Value(0, 0).toLongLong();
  }
  if (!written.empty()) return ReadBack(table, number);
  // What a colleague has stored meanwhile would pass for a change of this edit.
  if (numbers_.size() == size_t(stored_->Count())) numbers_.push_back(number);
}

void Query::InsertRow(const QString& table, const std::vector<Field*>& written) {
  if (written.empty()) throw Error("Nový záznam je prázdný.");
  ParamList params;
  QStringList columns, values;
  for (const Field* field : written) {
    columns << ColumnOf(*field);
    values << ":V" + QString::number(params.size());
    params.push_back({ values.last().mid(1), field->Value() });
  }
  const QString sql = "INSERT INTO \"" + table + "\" (" + columns.join(", ") + ") VALUES (" + values.join(", ") + ')';
  ReadBack(table, session_->Run(sql, params, Name).InsertedRow);
}

static bool IsStamp(const QString& column) {
  const auto endsWith = [&](const QString& end) { return column.endsWith(end) && column.size() <= end.size() + 3; };
  return endsWith("KDO") || endsWith("DT") ||
         (endsWith("KDY") && !column.contains("ODKDY") && !column.contains("DOKDY"));
}

// A column that belongs to one whole with a written one, or is written itself.
static bool BelongsToWritten(const QString& column, const QStringList& written) {
  const auto hasWritten = [&](const QStringList& whole) {
    return whole.contains(column) &&
           std::ranges::any_of(whole, [&](const QString& other) { return written.contains(other); });
  };
  return written.contains(column) || std::ranges::any_of(WholeValues, hasWritten);
}

// The statement itself asks for the old values: nobody can come between a comparison and the write.
void Query::UpdateRow(const QString& table, const std::vector<Field*>& written) {
  ParamList params;
  QStringList changes;
  for (const Field* field : written) {
    const QString name = "V" + QString::number(params.size());
    changes << ColumnOf(*field) + " = :" + name;
    params.push_back({ name, field->Value() });
  }
  const QString update = "UPDATE \"" + table + "\" SET " + changes.join(", ") + " WHERE " + KeyCondition(table, params);

  const auto columnOf = [this](const Field* field) { return stored_->Columns[size_t(field->Index())].Column; };
  QStringList changed;
  for (const Field* field : written) {
    if (!IsStamp(field->Name)) changed << columnOf(field);
  }
  std::vector<Field*> compared = FieldsOf(table);
  std::erase_if(compared, [&](const Field* field) {
    return !GuardedColumns.contains(field->Name) && !BelongsToWritten(columnOf(field), changed);
  });
  ParamList withOld = params;
  QString unchanged;
  for (const Field* field : compared) {
    if (before_[size_t(field->Index())].isEmpty()) {
      unchanged += " AND " + ColumnOf(*field) + " IS NULL";
      continue;
    }
    const QString name = "OLD" + QString::number(withOld.size());
    unchanged += " AND " + ColumnOf(*field) + " = :" + name;
    withOld.push_back({ name, field->OldValue() });
  }
  if (session_->Run(update + unchanged, withOld, Name).Changed > 0) return;
  RefuseConflict(table, compared);
  // The colleague stored the same values, or one of them cannot be compared exactly in SQL.
  if (session_->Run(update, params, Name).Changed == 0) throw DbError(kRowIsGone);
}

// Gives the cells with the table's columns as they are stored now; nothing when the row is not there.
std::optional<Dataset::Cells> Query::ReadStored(const QString& table, const QString& condition, ParamList& params,
                                                Cells cells) {
  const std::vector<Field*> fields = FieldsOf(table);
  QStringList columns;
  for (const Field* field : fields) columns << ColumnOf(*field);
  const QString sql = "SELECT " + columns.join(", ") + " FROM \"" + table + "\" WHERE " + condition;
  const std::shared_ptr<RowSet> row = session_->Database().Run(sql, params).Rows;
  if (row->Count() == 0) return {};
  for (size_t i = 0; i < fields.size(); ++i) cells[size_t(fields[i]->Index())] = row->Cell(0, int(i)).toByteArray();
  return cells;
}

void Query::RefuseConflict(const QString& table, const std::vector<Field*>& compared) {
  ParamList params;
  const QString key = KeyCondition(table, params);
  const std::optional<Cells> now = ReadStored(table, key, params, before_);
  if (!now) throw DbError(kRowIsGone);
  QStringList lines;
  for (const Field* field : compared) {
    const auto i = size_t(field->Index());
    const QByteArray& stored = (*now)[i];
    if (stored == before_[i] || (stored == edited_[i] && !GuardedColumns.contains(field->Name))) continue;
    const QString text = field->Type == DataType::Blob ? "…" : TextOfCell(stored, field->Type).left(60);
    lines << field->Label + ": " + (text.isEmpty() ? "nyní nevyplněno" : "nyní \"" + text + '"');
  }
  if (lines.isEmpty()) return;
  if (numbers_.size() == size_t(stored_->Count())) numbers_.push_back(numbers_[size_t(StoredRow(Row()))]);
  TakeNewerRow(*now);
  throw Error("Záznam mezitím změnil jiný uživatel.\r\n" + lines.join("\r\n") +
              "\r\nZadané hodnoty nebyly uloženy; mají-li platit, uložte je znovu.");
}

// What the database made of the row: generated keys, defaults, rounded numbers, computed and joined columns. The row is
// saved by now, so a failure here is none of the save. A row that left the answer stays as it was typed until the next
// refresh. In an answer whose rows are not known by number, only the columns of the table itself are read.
void Query::ReadBack(const QString& table, qint64 number) {
  const bool numbered = numbers_.size() == size_t(stored_->Count());
  if (numbered) numbers_.push_back(number);  // of the row that Post is going to keep
  try {
    if (numbered && number > 0) {
      const std::shared_ptr<RowSet> row = session_->Database().ReadRow(openedSql_, openedParams_, number);
      for (size_t i = 0; i < edited_.size() && row->Count() > 0; ++i) edited_[i] = row->Cell(0, int(i)).toByteArray();
      if (row->Count() > 0) return;  // a row that the query's condition leaves out still gets its key
    }
    ParamList params;
    if (number > 0) params.push_back({ "ROW_NUMBER", number });
    const QString key = number > 0 ? "ROWID = :ROW_NUMBER" : KeyCondition(table, params, true);
    edited_ = ReadStored(table, key, params, edited_).value_or(edited_);
  } catch (const Error&) {
    // Inside a transaction the insert is still taken back: what follows it would write under a key that nobody knows.
    if (state_ != DatasetState::Insert || !session_->Database().InTransaction()) return;
    if (numbered) numbers_.pop_back();
    throw;
  }
}

// Whoever deletes a row means it as he sees it, so a colleague's change refuses the deletion once.
void Query::Remove() {
  const QString table = WrittenTable();
  ParamList params;
  const QString where = KeyCondition(table, params);
  const int row = StoredRow(Row());
  Cells shown;
  for (int i = 0; i < int(stored_->Columns.size()); ++i) shown.push_back(stored_->Cell(row, i).toByteArray());
  const std::optional<Cells> now = ReadStored(table, where, params, shown);
  const auto changed = [&](const Field* field) {
    return !IsStamp(field->Name) && (*now)[size_t(field->Index())] != shown[size_t(field->Index())];
  };
  if (now && std::ranges::any_of(FieldsOf(table), changed)) {
    if (numbers_.size() == size_t(stored_->Count())) numbers_.push_back(numbers_[size_t(row)]);
    TakeNewerRow(*now);
    throw Error("Záznam mezitím změnil jiný uživatel a nebyl smazán. Zkontrolujte, jak je uložen nyní.");
  }
  if (session_->Run("DELETE FROM \"" + table + "\" WHERE " + where, params, Name).Changed == 0)
    throw DbError(kRowIsGone);
}

void Query::RowEditBegins() {
  if (!CheckRecord || !HasNumber()) return;
  Connection& database = session_->Database();
  const qint64 number = numbers_[size_t(StoredRow(Row()))];
  if (!database.LockRow(firstTable_, number)) throw RowIsHeld(database, firstTable_, number);
  auto unlock = qScopeGuard([&] { database.UnlockRow(firstTable_, number); });
  const std::shared_ptr<RowSet> now = database.ReadRow(openedSql_, openedParams_, number);
  if (now->Count() == 0) throw DbError(kRowIsGone);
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
