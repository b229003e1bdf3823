#include "platform/data/query.h"

Query::Query(Session& session) : session_(&session) {}
Query::~Query() = default;

void Query::SetSql(const QString& text) { Sql = text.split('\n'); }
QString Query::SqlText() const { return Sql.join('\n'); }

std::shared_ptr<RowSet> Query::Load() {
  SqlResult result = session_->Run(SqlText(), Params, Name);
  affected_ = result.Changed;
  firstTable_ = result.UpdatedTable;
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
  if (ReadOnly) throw Error("Seznam je jen ke čtení: " + Name);
  const QString table = UpdatedTable.isEmpty() ? firstTable_ : UpdatedTable.toUpper();
  if (table.isEmpty()) throw Error("Seznam nelze měnit: " + Name);
  return table;
}

// The condition that finds the cursor's row, with its parameters.
QString Query::KeyCondition(const QString& table, ParamList& params) {
  QStringList keys = KeyColumns;
  if (keys.isEmpty()) {
    ParamList asked{ { "T", table } };
    const SqlResult found = session_->Run("SELECT UPPER(name) FROM pragma_table_info(:T) WHERE pk > 0 ORDER BY pk", asked);
    for (int i = 0; i < found.Rows->Count(); ++i) keys << QString::fromUtf8(found.Rows->Cell(i, 0));
  }
  QStringList conditions;
  for (Field* field : Fields()) {
    if (field->Calculated) continue;
    const ResultColumn& column = stored_->Columns[size_t(field->Index())];
    if (column.Table != table || !keys.removeOne(column.Column)) continue;
    const QString name = "KEY_" + QString::number(conditions.size());
    conditions << '"' + column.Column + "\" = :" + name;
    params.push_back({ name, field->OldValue() });
  }
  if (conditions.isEmpty() || !keys.isEmpty()) throw Error("Řádek nelze určit, v seznamu chybí klíč: " + Name);
  return conditions.join(" AND ");
}

void Query::Store() {
  const QString table = WrittenTable();
  ParamList params;
  QStringList columns, values, changes;
  for (Field* field : Fields()) {
    if (field->Calculated || !Changed(*field)) continue;
    const ResultColumn& column = stored_->Columns[size_t(field->Index())];
    if (column.Table != table || columns.contains('"' + column.Column + '"')) continue;
    const QString name = "V" + QString::number(params.size());
    columns << '"' + column.Column + '"';
    values << ':' + name;
    changes << columns.last() + " = " + values.last();
    params.push_back({ name, field->Value() });
  }
  if (state_ == DatasetState::Insert) {
    session_->Run("INSERT INTO \"" + table + "\" (" + columns.join(", ") + ") VALUES (" + values.join(", ") + ')', params, Name);
  } else if (!changes.isEmpty()) {
    const QString where = KeyCondition(table, params);
    if (session_->Run("UPDATE \"" + table + "\" SET " + changes.join(", ") + " WHERE " + where, params, Name).Changed == 0) throw DbError("Record/Key deleted.");
  }
}

void Query::Remove() {
  const QString table = WrittenTable();
  ParamList params;
  const QString where = KeyCondition(table, params);
  if (session_->Run("DELETE FROM \"" + table + "\" WHERE " + where, params, Name).Changed == 0) throw DbError("Record/Key deleted.");
}
