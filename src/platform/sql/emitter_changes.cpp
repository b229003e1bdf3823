// INSERT, UPDATE and DELETE.
#include "platform/sql/emitter.h"
#include "platform/sql/ora_errors.h"

// A key that the database gives: the engine numbers the row when it gets NULL.
static QString GivenKey(const CatalogueTable& table, const QString& value) {
  const bool numbered = table.PrimaryKey() == QStringList{ table.GeneratedKey };
  if (numbered) return table.AlwaysNewKey || value == "0" ? "NULL" : "NULLIF(" + value + ", 0)";
  return "ora_next_key(" + TextLiteral(table.Name) + ", " + TextLiteral(table.GeneratedKey) + ", " +
         QString::number(table.FirstKey) + ", " + (table.AlwaysNewKey ? "NULL" : value) + ')';
}

QString Emitter::Change(const Statement& statement) {
  return statement.What == Statement::Insert   ? Insert(statement)
         : statement.What == Statement::Update ? Update(statement)
                                               : Delete(statement);
}

static QString Rounded(const QString& number, const CatalogueColumn& column) {
  return "ora_round(" + number + ", " + QString::number(column.Scale) + ')';
}

// A number is rounded to the decimals of its column.
QString Emitter::Stored(const Expr& value, const CatalogueColumn& column) {
  const QString text = Value(value, column.Type);
  if (column.Type != DataType::Number || column.Precision == 0 || value.What == Expr::NullValue) return text;
  const qsizetype point = value.What == Expr::NumberValue ? value.Text.indexOf('.') : -1;
  const bool fits = value.What == Expr::NumberValue && !value.Text.contains('E') &&
                    (point < 0 || value.Text.size() - point - 1 <= column.Scale);
  return fits ? text : Rounded(text, column);
}

QString Emitter::Insert(const Statement& statement) {
  const CatalogueTable& table = *binding_.Sources[size_t(binding_.Target)].Table;
  QStringList names, values;
  std::vector<DataType> types;
  qsizetype key = -1;
  for (size_t i = 0; i < binding_.Columns.size(); ++i) {
    const CatalogueColumn& column = *binding_.Columns[i];
    if (!statement.Select && IsDefault(*statement.Values[i])) continue;
    if (column.Name == table.GeneratedKey) key = names.size();
    names.append(Quoted(column.Name));
    types.push_back(column.Type);
    if (!statement.Select) values.append(Stored(*statement.Values[i], column));
  }
  const bool missing =
      !table.GeneratedKey.isEmpty() && key < 0 && table.PrimaryKey() != QStringList{ table.GeneratedKey };
  if (missing) names.append(Quoted(table.GeneratedKey));

  QString text = "INSERT INTO " + Quoted(table.Name) + " (" + names.join(", ") + ") ";
  if (!statement.Select) {
    if (key >= 0) values[key] = GivenKey(table, values[key]);
    if (missing) values.append(GivenKey(table, "NULL"));
    text += names.isEmpty() ? "DEFAULT VALUES" : "VALUES (" + values.join(", ") + ')';
  } else {
    SelectText query = Query(*statement.Select, false, &types);
    const std::vector<OutputColumn>& brought = binding_.Selects.at(statement.Select.get()).Outputs;
    std::vector<qsizetype> rounded;
    for (size_t i = 0; i < brought.size(); ++i) {
      const CatalogueColumn &from = brought[i].Column, &to = *binding_.Columns[i];
      if (to.Type == DataType::Number && to.Precision && !(from.Precision && from.Scale <= to.Scale))
        rounded.push_back(qsizetype(i));
    }
    if (key >= 0 || missing || !rounded.empty()) {
      // Numbers are given to the rows that are inserted, not to those that a DISTINCT or UNION drops.
      if (query.Whole || query.Blocks.size() > 1) {
        query = Query(*statement.Select, true, &types);
        const QString inside = query.Text();
        query = {};
        query.Blocks.push_back({ {}, "SELECT ", {}, '(' + inside + ')' });
        for (const OutputColumn& output : brought) query.Blocks[0].Columns.push_back({ Quoted(output.Column.Name) });
      }
      std::vector<SelectText::Column>& columns = query.Blocks[0].Columns;
      for (qsizetype place : rounded)
        columns[size_t(place)].Value = Rounded(columns[size_t(place)].Value, *binding_.Columns[size_t(place)]);
      if (key >= 0) columns[size_t(key)].Value = GivenKey(table, columns[size_t(key)].Value);
      if (missing) columns.push_back({ GivenKey(table, "NULL") });
    }
    text += query.Text();
  }
  return text + Returning();
}

QString Emitter::Update(const Statement& statement) {
  const BoundSource& target = binding_.Sources[size_t(binding_.Target)];
  QStringList sets;
  size_t next = 0;
  for (const Assignment& assignment : statement.Set) {
    QStringList names;
    std::vector<DataType> types;
    for (qsizetype i = 0; i < assignment.Columns.size(); ++i, ++next) {
      names.append(Quoted(binding_.Columns[next]->Name));
      types.push_back(binding_.Columns[next]->Type);
    }
    if (IsDefault(*assignment.Value)) ThrowOra(3001, assignment.Value->Offset, "SET … = DEFAULT");
    const bool several = names.size() > 1;
    sets.append((several ? '(' + names.join(", ") + ')' : names[0]) + " = " +
                (several ? SingleRow(*assignment.Value->Query, &types)
                         : Stored(*assignment.Value, *binding_.Columns[next - 1])));
  }
  return "UPDATE " + Target() + " SET " + sets.join(", ") + ChangedRows(statement, target) + Returning();
}

QString Emitter::Delete(const Statement& statement) {
  return "DELETE FROM " + Target() + ChangedRows(statement, binding_.Sources[size_t(binding_.Target)]) + Returning();
}

QString Emitter::Target() const {
  const BoundSource& target = binding_.Sources[size_t(binding_.Target)];
  return Quoted(target.Table->Name) + (target.Alias == target.Table->Name ? "" : " AS " + Quoted(target.Alias));
}

QString Emitter::ChangedRows(const Statement& statement, const BoundSource& target) {
  if (!statement.Where) return {};
  const Rows rows = Filters(*statement.Where);
  if (rows.Limits.isEmpty()) return rows.FromWhere();
  const QString number = Quoted(target.Alias) + ".rowid";
  return " WHERE " + number + " IN (SELECT " + number + " FROM " + Target() + rows.FromWhere() + rows.Limit() + ')';
}

QString Emitter::Returning() {
  if (binding_.Returning.empty()) return {};
  returning_ = true;
  QStringList values;
  for (const OutputColumn& output : binding_.Returning) values.append(Value(*output.What));
  returning_ = false;
  return " RETURNING " + values.join(", ");
}
