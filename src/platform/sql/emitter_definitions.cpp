// CREATE, ALTER and DROP as a script for the engine. It keeps Oracle's types, which the catalogue reads from there.
#include "platform/sql/emitter.h"
#include "platform/sql/ora_errors.h"

QString Emitter::NameList(const QStringList& names) {
  QStringList quoted;
  for (const QString& name : names) quoted.append(QuotedName(name));
  return '(' + quoted.join(", ") + ')';
}

QString Emitter::ColumnText(const ColumnDefinition& column) {
  QString text = QuotedName(column.Name) + ' ' + column.Type.Text;
  if (column.Computed) text += " AS (" + Value(*column.Computed, column.Type.Type) + ')';
  // The default is written in the column's type. A text literal for a NUMBER or DATE column is
  // therefore read now, and an unreadable one fails the definition instead of a later insert.
  if (column.Default) text += " DEFAULT (" + Value(*column.Default, column.Type.Type) + ')';
  // A key column gets no more than NOT NULL here; the PRIMARY KEY clause itself is written by
  // CreateTable from the list in the definition.
  if (column.NotNull || column.PrimaryKey) text += " NOT NULL";
  if (column.Unique) text += " UNIQUE";
  if (column.Check) text += " CHECK (" + Condition(*column.Check) + ')';
  return text;
}

QStringList Emitter::Rules(const Definition& define) {
  QStringList parts;
  for (const QStringList& unique : define.UniqueKeys) parts.append("UNIQUE " + NameList(unique));
  for (const ExprPtr& check : define.Checks) parts.append("CHECK (" + Condition(*check) + ')');
  for (const ForeignKey& key : define.ForeignKeys) {
    // Only the last part of the table's name is kept, so a schema before it is dropped. Without a
    // column list the reference means the other table's primary key.
    parts.append("FOREIGN KEY " + NameList(key.Columns) + " REFERENCES " + QuotedName(key.Table.last()) +
                 (key.TheirColumns.isEmpty() ? "" : ' ' + NameList(key.TheirColumns)) +
                 (key.Cascade ? " ON DELETE CASCADE" : ""));
  }
  return parts;
}

QString Emitter::CreateTable(const Definition& define, const QString& table) {
  QStringList parts;
  for (const ColumnDefinition& column : define.Columns) parts.append(ColumnText(column));
  if (define.Query) {
    const BoundSelect& query = binding_.Selects.at(define.Query.get());
    for (size_t i = 0; i < query.Outputs.size(); ++i) {
      const CatalogueColumn& column = query.Outputs[i].Column;
      // A text needs a size in its declaration; an output without a known one gets 4000. An output
      // without a type, such as a bare NULL, is declared as a text too.
      const QString size = column.Type == DataType::Text || column.Type == NoType
                               ? '(' + QString::number(column.Size ? column.Size : 4000) + ')'
                               : "";
      // Indexed by the value of DataType, so the order here must follow that enum.
      const char* const types[] = { "VARCHAR2", "NUMBER", "DATE", "CLOB", "BLOB" };
      parts.append(QuotedName(define.Names.value(qsizetype(i), column.Name)) + ' ' +
                   types[column.Type == NoType ? 0 : int(column.Type)] + size);
    }
  }
  if (!define.PrimaryKey.isEmpty()) parts.append("PRIMARY KEY " + NameList(define.PrimaryKey));
  parts.append(Rules(define));
  const QString text =
      QString("CREATE ") + (define.Temporary ? "TEMP " : "") + "TABLE " + table + " (" + parts.join(", ") + ')';
  // Two statements: the table is declared with its types first and filled from the query
  // afterwards.
  return define.Query ? text + "; INSERT INTO " + table + ' ' + Query(*define.Query, false).Text() : text;
}

QString Emitter::AlterTable(const Definition& define, const QString& table) {
  const QString alter = "ALTER TABLE " + table + ' ';
  QStringList steps;
  for (const ColumnDefinition& column : define.Columns) steps.append(alter + "ADD COLUMN " + ColumnText(column));
  for (const QString& column : define.DropColumns) steps.append(alter + "DROP COLUMN " + QuotedName(column));
  // Renaming has to come last, because the steps before it still use the old name of the table.
  // Without RenameFrom it is the table that is renamed, otherwise a column.
  if (!define.RenameTo.isEmpty())
    steps.append(alter + "RENAME " +
                 (define.RenameFrom.isEmpty() ? "" : "COLUMN " + QuotedName(define.RenameFrom) + ' ') + "TO " +
                 QuotedName(define.RenameTo));
  if (steps.isEmpty()) ThrowOra(3001, -1, "ALTER TABLE");
  return steps.join("; ");
}

QString Emitter::Define(const Statement& statement) {
  const Definition& define = *statement.Define;
  const QString name = statement.Table.isEmpty() ? QString() : statement.Table.last(), quoted = QuotedName(name);
  returning_ = !define.Query;  // columns stand without their table
  // The guard resets the flag also when a conversion throws, or later statements would lose the
  // tables before their columns.
  const auto back = qScopeGuard([this] { returning_ = false; });
  if (define.What == Definition::Other || define.Of == Definition::Something) return {};
  if (define.What == Definition::Truncate) return "DELETE FROM " + quoted;
  if (server_) return ServerDefine(statement);
  if (define.What == Definition::Alter) return AlterTable(define, quoted);
  if (define.Of == Definition::Sequence) {
    if (define.What == Definition::Drop) return "DELETE FROM SEQUENCES WHERE NAME = " + TextLiteral(name);
    // A sequence is a row that holds the number before its next one: START WITH 10 stores 9. The
    // primary key makes a second sequence of the same name fail.
    return "CREATE TABLE IF NOT EXISTS SEQUENCES (NAME VARCHAR2(30) NOT NULL PRIMARY KEY, LAST_NUMBER NUMBER"
           " NOT NULL); INSERT INTO SEQUENCES VALUES (" +
           TextLiteral(name) + ", " + QString::number(define.StartWith - 1) + ')';
  }
  // Indexed by define.Of, so the order must follow its enum. A sequence has returned above and
  // needs no word.
  static const char* const kinds[] = { "TABLE ", "VIEW ", "", "INDEX " };
  if (define.What == Definition::Drop) return QString("DROP ") + kinds[define.Of] + quoted;
  if (define.Of == Definition::Table) return CreateTable(define, quoted);
  if (define.Of == Definition::Index) {
    QStringList keys;
    for (const SortKey& key : define.IndexBy) keys.append(Value(*key.What) + (key.Descending ? " DESC" : ""));
    return QString("CREATE ") + (define.Unique ? "UNIQUE " : "") + "INDEX " + quoted + " ON " +
           QuotedName(define.IndexTable.last()) + " (" + keys.join(", ") + ')';
  }
  // The catalogue reads the view as it was written, from the comment.
  const QString query = Query(*define.Query, true).Text();
  return (define.OrReplace ? "DROP VIEW IF EXISTS " + quoted + "; " : "") + "CREATE VIEW " + quoted +
         (define.Names.isEmpty() ? "" : ' ' + NameList(define.Names)) +
         " AS /*=" + QString(statement.Text).replace("*/", "*\\/") + "=*/ " + query;
}
