// INSERT, UPDATE and DELETE.
#include "platform/sql/emitter.h"
#include "platform/sql/ora_errors.h"

// A key that the database gives: the engine numbers the row when it gets NULL. On a server a trigger does it.
static QString GivenKey(const CatalogueTable& table, const QString& value) {
  // True when the generated column alone is the primary key; only then does the engine number it
  // by itself.
  const bool numbered = table.PrimaryKey() == QStringList{ table.GeneratedKey };
  // A 0 asks for a new key just as NULL does: NULLIF(0, 0) is NULL, while NULLIF(5, 0) keeps the
  // 5. With AlwaysNewKey the given value is dropped.
  if (numbered) return table.AlwaysNewKey || value == "0" ? "NULL" : "NULLIF(" + value + ", 0)";
  return "ora_next_key(" + TextLiteral(table.Name) + ", " + TextLiteral(table.GeneratedKey) + ", " +
         QString::number(table.FirstKey) + ", " + (table.AlwaysNewKey ? "NULL" : value) + ')';
}

// Whatever is neither INSERT nor UPDATE is written as a DELETE, so no other kind of statement may
// come here.
QString Emitter::Change(const Statement& statement) {
  return statement.What == Statement::Insert   ? Insert(statement)
         : statement.What == Statement::Update ? Update(statement)
                                               : Delete(statement);
}

// The engine itself would store anything. A number is rounded to the decimals of its column; a text that is too long
// is ORA-12899 and a number that is too large ORA-01438.
QString Emitter::Fitted(const QString& value, const CatalogueColumn& column) const {
  // A Size of 0 sets no limit, and the text passes unchanged. The full name of the column goes
  // along for the message.
  if (column.Type == DataType::Text && column.Size > 0) {  // a server would not name the column
    const QString name = "\"STDOWNER\"." + QuotedName(column.SourceTable) + '.' + QuotedName(column.Name);
    return Function("ora_fit_text", column.Type,
                    { value, QString::number(column.Size), Typed(TextLiteral(name), column.Type) });
  }
  if (server_ || column.Type != DataType::Number || column.Precision == 0) return value;
  return Function("ora_fit_number", column.Type,
                  { value, QString::number(column.Precision), QString::number(column.Scale) });
}

QString Emitter::Stored(const Expr& value, const CatalogueColumn& column) {
  const QString text = Value(value, column.Type);
  // The length of a literal is known now: 'abc' for a column of 10 needs no check when the
  // statement runs. NULL fits everywhere.
  const bool shortText =
      value.What == Expr::TextValue && column.Type == DataType::Text && value.Text.size() <= column.Size;
  return shortText || value.What == Expr::NullValue ? text : Fitted(text, column);
}

// SET (A, B) = (SELECT …): NULLs without a row, ORA-01427 for a second one.
QString Emitter::StoredRow(const Select& select, std::span<const CatalogueColumn* const> columns) {
  std::vector<DataType> types;
  QStringList values;
  for (const OutputColumn& output : binding_.Selects.at(&select).Outputs) {
    // types.size() is the place of the current output, so the column must be looked up before its
    // type is added.
    const CatalogueColumn& column = *columns[types.size()];
    types.push_back(column.Type);
    // In the file max() makes the query an aggregate, which gives exactly one row, of NULLs if
    // nothing was found. A server does the same for a subquery without rows and itself refuses a
    // second one.
    values.append(
        Fitted(server_ ? QuotedName(output.Column.Name) : "max(" + QuotedName(output.Column.Name) + ')', column));
  }
  // One check is enough, as its failure ends the whole statement. It relies on at least one column
  // being set.
  if (!server_) values[0] = "CASE WHEN count(*) > 1 THEN ora_fail(1427) ELSE " + values[0] + " END";
  return "(SELECT " + values.join(", ") + " FROM (" + Query(select, true, &types).Text() + ") AS \"~\")";
}

QString Emitter::Insert(const Statement& statement) {
  const CatalogueTable& table = *binding_.Sources[size_t(binding_.Target)].Table;
  QStringList names, values;
  std::vector<DataType> types;
  qsizetype key = -1;
  for (size_t i = 0; i < binding_.Columns.size(); ++i) {
    const CatalogueColumn& column = *binding_.Columns[i];
    // A column set to DEFAULT is left out of the statement, and the table's own default applies.
    // From then on places in `names` and `values` differ from those in binding_.Columns, so `key`
    // is taken from names.size() and not from `i`.
    if (!statement.Select && IsDefault(*statement.Values[i])) continue;
    if (!server_ && column.Name == table.GeneratedKey) key = names.size();
    names.append(QuotedName(column.Name));
    types.push_back(column.Type);
    if (!statement.Select) values.append(Stored(*statement.Values[i], column));
  }
  // A generated key that nobody mentions is numbered by the engine only if it is the whole primary
  // key. In any other case it must be named and given a value here.
  const bool missing =
      !server_ && !table.GeneratedKey.isEmpty() && key < 0 && table.PrimaryKey() != QStringList{ table.GeneratedKey };
  if (missing) names.append(QuotedName(table.GeneratedKey));

  QString text = "INSERT INTO " + QuotedName(table.Name) + " (" + names.join(", ") + ") ";
  if (!statement.Select) {
    if (key >= 0) values[key] = GivenKey(table, values[key]);
    if (missing) values.append(GivenKey(table, "NULL"));
    // If all columns were left out, an empty list would be no valid SQL.
    text += names.isEmpty() ? "DEFAULT VALUES" : "VALUES (" + values.join(", ") + ')';
  } else {
    SelectText query = Query(*statement.Select, false, &types);
    // The rows go in as the file would read them, so keys are given in that order. With a LIMIT
    // the order could change which rows are taken, so it is left alone.
    if (query.HasNumbers() && query.Limit.isEmpty()) query.Order = " ORDER BY " + query.Blocks[0].Numbers.join(", ");
    const std::vector<OutputColumn>& brought = binding_.Selects.at(statement.Select.get()).Outputs;
    const auto isLimited = [](const CatalogueColumn* column) { return column->Size > 0 || column->Precision > 0; };
    if (key >= 0 || missing || std::any_of(binding_.Columns.begin(), binding_.Columns.end(), isLimited)) {
      // Numbers are given to the rows that are inserted, not to those that a DISTINCT or UNION drops.
      if (query.Whole || query.Blocks.size() > 1) {
        // Written again with names, because the query around it picks the columns by name. They
        // are listed one by one instead of "*" so that each can get its own check below.
        query = Query(*statement.Select, true, &types);
        const QString inside = query.Text();
        query = {};
        query.Blocks.push_back({ {}, "SELECT ", {}, '(' + inside + ") AS \"~\"" });
        for (const OutputColumn& output : brought)
          query.Blocks[0].Columns.push_back({ QuotedName(output.Column.Name) });
      }
      std::vector<SelectText::Column>& columns = query.Blocks[0].Columns;
      for (size_t i = 0; i < brought.size(); ++i) columns[i].Value = Fitted(columns[i].Value, *binding_.Columns[i]);
      // Comes after the fitting, so that the key is built around the fitted value.
      if (key >= 0) columns[size_t(key)].Value = GivenKey(table, columns[size_t(key)].Value);
      // Stands last, as its name does in the column list.
      if (missing) columns.push_back({ GivenKey(table, "NULL") });
    }
    text += query.Text();
  }
  return text + Returning(statement);
}

// Whether a subquery may read the table that is written. What a view reads is not looked into.
static bool ReadsTarget(const Binding& binding) {
  // The target is itself among the sources and must not count; a second source on the same table
  // does. Each view counts, since it might read the target.
  const BoundSource& target = binding.Sources[size_t(binding.Target)];
  return std::any_of(binding.Sources.begin(), binding.Sources.end(), [&](const BoundSource& source) {
    return &source != &target && source.Table && (source.Table == target.Table || source.Table->IsView);
  });
}

static bool StoresRownum(const Statement& statement) {
  bool found = false;
  for (const Assignment& assignment : statement.Set) {
    // A negative Source tells the pseudocolumn from a real column that is called ROWNUM.
    WalkExpr(*assignment.Value,
             [&](const Expr& expr) { found |= expr.What == Expr::Name && expr.Source < 0 && expr.Text == "ROWNUM"; });
  }
  return found;
}

QString Emitter::Update(const Statement& statement) {
  const bool counts = StoresRownum(statement);
  // Has to be set before the values are written, for they take the text of ROWNUM from it.
  if (counts) rownum_ = R"("~"."~NUMBER")";
  QStringList sets;
  // binding_.Columns holds the columns of all assignments in one row. SET A = 1, (B, C) = (SELECT
  // …) takes one from the front, then two.
  std::span<const CatalogueColumn* const> rest = binding_.Columns;
  for (const Assignment& assignment : statement.Set) {
    if (IsDefault(*assignment.Value)) ThrowOra(3001, assignment.Value->Offset, "SET … = DEFAULT");
    const auto columns = rest.first(size_t(assignment.Columns.size()));
    rest = rest.subspan(columns.size());
    QStringList names;
    for (const CatalogueColumn* column : columns) names.append(QuotedName(column->Name));
    if (names.size() == 1) {
      sets.append(names[0] + " = " + Stored(*assignment.Value, *columns[0]));
    } else {
      sets.append('(' + names.join(", ") + ") = " + StoredRow(*assignment.Value->Query, columns));
    }
  }
  // The WHERE below goes inside the derived table that computes "~NUMBER" and so cannot read it;
  // ROWNUM must no longer stand for it there.
  rownum_.clear();
  const BoundSource& target = binding_.Sources[size_t(binding_.Target)];
  // With a FROM the engine computes all rows and values before it writes one, so no subquery sees a change.
  QString from = !server_ && ReadsTarget(binding_) ? " FROM (SELECT 1)" : "";
  QString rows = ChangedRows(statement, target);
  if (counts) {
    // Numbers the rows that the WHERE finds, in the order of their row numbers: rows 3, 7 and 9
    // get 1, 2 and 3. The condition moves inside, and the UPDATE then finds each row by "~KEY".
    // This takes the place of the plain FROM above and has its effect too.
    const QString row = QuotedName(target.Alias) + '.' + (server_ ? ServerRowNumber(*target.Table) : "rowid");
    from = " FROM (SELECT " + row + R"( AS "~KEY", ROW_NUMBER() OVER (ORDER BY )" + row + R"() AS "~NUMBER" FROM )" +
           Target() + rows + R"() AS "~")";
    rows = " WHERE " + row + R"( = "~"."~KEY")";
  }
  return "UPDATE " + Target() + " SET " + sets.join(", ") + from + rows + Returning(statement);
}

QString Emitter::Delete(const Statement& statement) {
  return "DELETE FROM " + Target() + ChangedRows(statement, binding_.Sources[size_t(binding_.Target)]) +
         Returning(statement);
}

QString Emitter::Target() const {
  const BoundSource& target = binding_.Sources[size_t(binding_.Target)];
  // An alias equal to the table's name is left out.
  return QuotedName(target.Table->Name) + (target.Alias == target.Table->Name ? "" : " AS " + QuotedName(target.Alias));
}

QString Emitter::ChangedRows(const Statement& statement, const BoundSource& target) {
  if (!statement.Where) return " WHERE TRUE";  // else the engine would empty the table without naming its rows
  const Rows rows = Filters(*statement.Where);
  if (rows.Limits.isEmpty()) return rows.FromWhere();
  // A change has no LIMIT of its own here. WHERE ROWNUM <= 5 therefore becomes a subquery that
  // picks five row numbers, with the other conditions inside, so that only matching rows are
  // counted.
  const QString number = QuotedName(target.Alias) + '.' + (server_ ? ServerRowNumber(*target.Table) : "rowid");
  return " WHERE " + number + " IN (SELECT " + number + " FROM " + Target() + rows.FromWhere() + rows.Limit(server_) +
         ')';
}

// A server gives the number of an inserted row, and makes sure that no other session has locked a changed one.
QString Emitter::Returning(const Statement& statement) {
  // Columns stand without their table only while these values are written; the flag must be off
  // again for whatever comes next.
  returning_ = true;
  QStringList values;
  for (const OutputColumn& output : binding_.Returning) values.append(Value(*output.What));
  returning_ = false;
  const CatalogueTable& table = *binding_.Sources[size_t(binding_.Target)].Table;
  // What is added for a server follows the values that the statement asked for, so their places
  // stay the same.
  if (server_ && statement.What == Statement::Insert) {
    values.append(ServerRowNumber(table));
  } else if (server_ && !table.Private) {
    // CASE without ELSE gives NULL for a row that is free, so the reader gets a further column
    // without meaning. Otherwise the failure undoes the whole statement.
    const QString check = R"(CASE WHEN NOT "~free"("~lock"(%1, %2)) THEN ora_fail_n(30006) END)";
    // Both arguments are filled in at once, so a "%2" in a table's name is not taken for a place
    // to fill.
    values.append(check.arg(TextLiteral(table.Name), ServerRowNumber(table)));
  }
  return values.isEmpty() ? "" : " RETURNING " + values.join(", ");
}
