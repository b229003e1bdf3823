// CREATE, ALTER and DROP as a script for PostgreSQL. It also keeps the table "~SCHEMA" in step, from which the
// catalogue is read; a view is nothing but its text there.
#include "platform/sql/emitter.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/server/server_values.h"

// Writes each definition as a script whose statements are separated by semicolons, with
// ServerDefine as the way in. Changes of tables end by having the table described anew, sequences
// and views are entered in or deleted from "~SCHEMA" directly, and an index leaves no entry there.
// ServerColumn writes one column for both CREATE and ALTER and collects what must run first, so
// the columns have to be written before the script is put together.
static QString Described(const QString& table) { return "; SELECT \"~describe_table\"(" + TextLiteral(table) + ')'; }

static QString Noted(const char* kind, const QString& name, const QString& text) {
  return "INSERT INTO \"~SCHEMA\" VALUES (" +
         QStringList{ TextLiteral(kind), TextLiteral(name), TextLiteral(text) }.join(", ") + ')';
}

// Both kind and name are compared, so an entry of another kind with the same name stays.
static QString Forgotten(const char* kind, const QString& name) {
  return R"(DELETE FROM "~SCHEMA" WHERE "KIND" = )" + TextLiteral(kind) + R"( AND "NAME" = )" + TextLiteral(name);
}

// What must be made before the column is added to `before`.
QString Emitter::ServerColumn(const ColumnDefinition& column, QString& before) {
  const SqlType& type = column.Type;
  QString text = QuotedName(column.Name) + ' ';
  if (type.Type == DataType::Text) {
    // A text without a size gets 4000.
    const QString size = QString::number(type.Size ? type.Size : 4000);
    const QString domain = "SELECT \"~make_text_type\"(" + size + "); ";
    // Columns of the same size share one type, so two of VARCHAR2(20) ask for it only once in a
    // script.
    if (!before.contains(domain)) before += domain;
    text += "\"VARCHAR2(" + size + ")\"";
  } else {
    text += ServerTypeName(type.Type);
    // A precision of 0 means that none was given, and the type then stays without limits.
    if (type.Precision) text += QString("(%1,%2)").arg(type.Precision).arg(type.Scale);
  }
  if (column.Computed) text += " GENERATED ALWAYS AS (" + Value(*column.Computed, type.Type) + ") STORED";
  if (column.Default) text += " DEFAULT (" + Value(*column.Default, type.Type) + ')';
  if (column.NotNull || column.PrimaryKey) text += " NOT NULL";
  if (column.Check) text += " CHECK (" + Condition(*column.Check) + ')';
  return text;
}

QString Emitter::ServerCreateTable(const Definition& define, const QString& name) {
  if (define.Temporary) ThrowOra(3001, -1, "CREATE TEMPORARY TABLE");
  QString before;
  QStringList parts, names;
  bool keyIsNumber = false;
  const auto add = [&](const ColumnDefinition& column) {
    parts.append(ServerColumn(column, before));
    names.append(column.Name);
    // True only if the key is this single column and a number. The key then serves as the row
    // number; a key of two columns or a text leaves the table in need of "~ROW".
    keyIsNumber |= define.PrimaryKey == QStringList{ column.Name } && column.Type.Type == DataType::Number;
  };
  for (const ColumnDefinition& column : define.Columns) add(column);
  if (define.Query) {
    for (const OutputColumn& output : binding_.Selects.at(define.Query.get()).Outputs) {
      const CatalogueColumn& column = output.Column;
      // A name given in the statement goes before the name from the query. A column without a
      // type, such as a bare NULL, becomes a text.
      add({ .Name = define.Names.value(column.Position, column.Name),
            .Type = { .Type = column.Type == NoType ? DataType::Text : column.Type, .Size = column.Size } });
    }
  }
  // One sequence serves all tables, and its default numbers each new row, so the order of the
  // numbers follows the inserts.
  if (!keyIsNumber) parts.append(R"("~ROW" numeric NOT NULL DEFAULT nextval('"~ROWS"') UNIQUE)");
  if (!define.PrimaryKey.isEmpty()) {
    parts.append("CONSTRAINT " + QuotedName(name + "_PK") + " PRIMARY KEY " + NameList(define.PrimaryKey));
  }
  parts.append(Rules(define));
  QString script = before + "CREATE TABLE " + QuotedName(name) + " (" + parts.join(", ") + ')' + Described(name);
  // The rows are inserted after the table exists. The list of names does not include "~ROW", so
  // its default fills it.
  if (define.Query)
    script += "; INSERT INTO " + QuotedName(name) + ' ' + NameList(names) + ' ' + Query(*define.Query, false).Text();
  return script;
}

QString Emitter::ServerAlterTable(const Definition& define, const QString& name) {
  const QString alter = "ALTER TABLE " + QuotedName(name) + ' ';
  QString before;
  QStringList steps;
  for (const ColumnDefinition& column : define.Columns)
    steps.append(alter + "ADD COLUMN " + ServerColumn(column, before));
  for (const QString& column : define.DropColumns) steps.append(alter + "DROP COLUMN " + QuotedName(column));
  if (!define.RenameFrom.isEmpty()) {
    // RenameFrom is set only for a column; RenameTo alone renames the table.
    steps.append(alter + "RENAME COLUMN " + QuotedName(define.RenameFrom) + " TO " + QuotedName(define.RenameTo));
  } else if (!define.RenameTo.isEmpty()) {
    // The table is described under its new name right after the step, since the description at the
    // end of the script uses the name from the statement.
    steps.append(alter + "RENAME TO " + QuotedName(define.RenameTo) + Described(define.RenameTo));
  }
  // Reached when the statement asks for none of the changes above; an empty script would look like
  // success.
  if (steps.isEmpty()) ThrowOra(3001, -1, "ALTER TABLE");
  return before + steps.join("; ") + Described(name);
}

QString Emitter::ServerDefine(const Statement& statement) {
  const Definition& define = *statement.Define;
  const QString name = statement.Table.last(), quoted = QuotedName(name);
  const bool drop = define.What == Definition::Drop;
  if (define.What == Definition::Alter) return ServerAlterTable(define, name);
  switch (define.Of) {
    case Definition::Table:
      return drop ? "DROP TABLE " + quoted + Described(name) : ServerCreateTable(define, name);
    case Definition::Sequence:
      if (drop) return "DROP SEQUENCE " + quoted + "; " + Forgotten("sequence", name);
      // An ascending sequence starts at its lowest value by default, so MINVALUE also sets the
      // start. It permits START WITH 0 as well, which the usual minimum of 1 would refuse.
      return "CREATE SEQUENCE " + quoted + QString(" MINVALUE %1; ").arg(define.StartWith) +
             Noted("sequence", name, "");
    case Definition::View:
      if (drop) return Forgotten("view", name);
      // No view is created on the server. Noted only inserts, so with OR REPLACE the old entry has
      // to be deleted first.
      return (define.OrReplace ? Forgotten("view", name) + "; " : "") + Noted("view", name, statement.Text);
    default:
      break;
  }
  if (drop) return "DROP INDEX " + quoted;
  QStringList keys;
  bool columns = true;
  for (const SortKey& key : define.IndexBy) {
    // The parentheses let a key be any expression, not just a column.
    keys.append('(' + Value(*key.What) + ')' + (key.Descending ? " DESC" : ""));
    columns &= key.What->What == Expr::Name;
  }
  // A unique rule over several columns also holds when some of them are empty.
  const bool ofEmpty = define.Unique && columns && keys.size() > 1;
  // By default the server takes nulls as different, so (1, NULL) could be entered twice. Oracle
  // refuses the second one, and NULLS NOT DISTINCT does the same. With a single column repeated
  // nulls are allowed, so the clause is left out there.
  return QString("CREATE ") + (define.Unique ? "UNIQUE " : "") + "INDEX " + quoted + " ON " +
         QuotedName(define.IndexTable.last()) + " (" + keys.join(", ") + ')' + (ofEmpty ? " NULLS NOT DISTINCT" : "");
}
