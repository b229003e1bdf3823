// The upgrade of a database on a server. What it lacks is decided as for a file, by the texts of its last model.
#include "database/mended_texts.h"
#include "database/schema_comparison.h"
#include "database/server/server_database.h"
#include "database/server/server_schema.h"
#include "platform/sql/emitter.h"

// The stored texts are compared before anything is changed, because Finish overwrites them with
// the new ones. An error on the way leaves the transaction uncommitted and the server as it was.
void UpgradeServer(const QString& file, const ServerSetup& setup) {
  const ModelFile model(file);
  ServerLink server(setup.Address);
  ServerSchemaMaker maker(server, model);
  server.Script("BEGIN");
  const SchemaTexts wanted{ maker.Wanted("table"), maker.Wanted("index") };
  const SchemaChanges changes = CompareSchemas({ maker.Stored("table"), maker.Stored("index") }, wanted);
  if (!changes.Refused.isEmpty()) {
    throw Error("Databázi nelze převést na novou strukturu a zůstává, jak byla: " + changes.Refused.join("; ") + '.');
  }
  // The functions come before the new tables and indexes, whose translated text may call them.
  maker.Found(setup.Extension);
  QStringList tables, indexes;
  for (const QString& name : changes.NewTables) tables << wanted.Tables[name];
  for (const NewColumn& column : changes.NewColumns) {
    // The line break keeps the closing parenthesis in force even if the definition ends in a --
    // comment.
    tables << "ALTER TABLE " + QuotedName(column.Table) + " ADD (" + column.Definition + "\n)";
  }
  for (const WiderColumn& column : changes.WiderColumns) {
    const QString table = QuotedName(column.Table), length = QString::number(column.Length);
    // On the server VARCHAR2(200) is the quoted name of a type, not a type with a length, so it
    // has to exist before a column can take it.
    server.Script("SELECT \"~make_text_type\"(" + length + ')');
    server.Script("ALTER TABLE " + table + " ALTER COLUMN " + QuotedName(column.Name) + " TYPE " +
                  QuotedName("VARCHAR2(" + length + ')'));
    server.Script("SELECT \"~describe_table\"(" + TextLiteral(column.Table) + ')');
  }
  for (const QString& name : changes.NewIndexes) indexes << wanted.Indexes[name];
  // One call for each statement makes Define read the catalogue anew, so that each is translated
  // with the tables and columns added before it.
  for (const QString& statement : tables) maker.Define({ statement });
  maker.Define(indexes);

  const auto question = [](const QString& column, const QString& table, const QString& condition) {
    return QString("SELECT \"%1\" FROM \"%2\" WHERE %3").arg(column, table, condition);
  };
  // Both readers get the same question. The server may have no such row and then answers with an
  // empty text, while the model must have one.
  const QStringList mended = MendedTexts(
      [&](const auto&... where) {
        const ServerAnswer answer = server.Run(question(where...).toUtf8());
        return answer.Count() > 0 ? answer.Text(0, 0) : QString();
      },
      [&](const auto&... where) { return model.Ask(question(where...)).at(0).at(0); });
  for (const QString& statement : mended) server.Script(statement);

  server.Script(R"(DELETE FROM "TABLE_TRAITS")");
  maker.CopyRows(*model.Schema().Find({ "TABLE_TRAITS" }));
  const QStringList marks = model.Ask("SELECT SCHEMA_MARK, ADDED_CODES FROM DATABASE_MARKS").at(0);
  server.Run(R"(UPDATE "DATABASE_MARKS" SET "SCHEMA_MARK" = $1, "ADDED_CODES" = $2)",
             { marks[0].toUtf8(), marks[1].toUtf8() });
  maker.Finish();
  server.Script("COMMIT");
}
