// The upgrade of a database on a server. What it lacks is decided as for a file, by the texts of its last model.
#include "database/schema_comparison.h"
#include "database/server/server_database.h"
#include "database/server/server_schema.h"
#include "platform/sql/emitter.h"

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
  maker.Found(setup.Extension);
  QStringList tables, indexes;
  for (const QString& name : changes.NewTables) tables << wanted.Tables[name];
  for (const NewColumn& column : changes.NewColumns) {
    tables << "ALTER TABLE " + QuotedName(column.Table) + " ADD (" + column.Definition + "\n)";
  }
  for (const WiderColumn& column : changes.WiderColumns) {
    const QString table = QuotedName(column.Table), length = QString::number(column.Length);
    server.Script("SELECT \"~make_text_type\"(" + length + ')');
    server.Script("ALTER TABLE " + table + " ALTER COLUMN " + QuotedName(column.Name) + " TYPE " +
                  QuotedName("VARCHAR2(" + length + ')'));
    server.Script("SELECT \"~describe_table\"(" + TextLiteral(column.Table) + ')');
  }
  for (const QString& name : changes.NewIndexes) indexes << wanted.Indexes[name];
  for (const QString& statement : tables) maker.Define({ statement });
  maker.Define(indexes);

  server.Script(R"(DELETE FROM "TABLE_TRAITS")");
  maker.CopyRows(*model.Schema().Find({ "TABLE_TRAITS" }));
  server.Run(R"(UPDATE "DATABASE_MARKS" SET "SCHEMA_MARK" = $1)",
             { model.Ask("SELECT SCHEMA_MARK FROM DATABASE_MARKS").at(0).at(0).toUtf8() });
  maker.Finish();
  server.Script("COMMIT");
}
