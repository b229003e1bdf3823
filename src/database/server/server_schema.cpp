/*
 * Brings a server's database to the schema of its model through one connection, in steps whose
 * order matters. Found declares the extension's functions, Define translates and runs statements
 * that may call them, CopyRows brings the rows, and Finish adds what must see the finished tables.
 * Wanted takes the statements from the file, NoteTexts records them on the server, and Stored
 * hands them back to a later upgrade for comparison. Nothing here begins or commits a transaction,
 * so an error leaves it to the caller to drop the whole work.
 */
#include "database/server/server_schema.h"

#include "database/embedded_texts.h"
#include "database/server/server_triggers.h"
#include "platform/sql/emitter.h"
#include "platform/sql/server/server_catalogue.h"
#include "platform/sql/server/server_values.h"
#include "platform/sql/stored_code.h"

// What may fail is not IMMUTABLE: the server would compute it while planning, also in a branch that is never taken.
static const char* Volatility(const EngineFunction& function) {
  // The server accepts only IMMUTABLE functions in the expression of an index, so a function used
  // there has to be in this list. The list wins over the function's own Volatile flag.
  static const QStringList neverFail = { "ora_upper", "ora_lower", "ora_concat",  "ora_length",  "ora_trim",
                                         "ora_ltrim", "ora_rtrim", "ora_convert", "ora_nlssort", "ora_replace" };
  // Their answer holds for a whole statement, so they are STABLE even where Volatile is set. The
  // planner can then compute them once and search an index with the result.
  static const QStringList ofSession = { "ora_user", "ora_userenv", "ora_sys_context" };
  if (neverFail.contains(function.Name)) return "IMMUTABLE";
  return function.Volatile && !ofSession.contains(function.Name) ? "VOLATILE" : "STABLE";
}

// PostgreSQL cannot tell functions apart by their result alone, so each dialect function is
// declared once for each of four result types, under a name that carries the type, as in
// ora_sysdate_d or ora_user_t. All scalar ones share one C entry, and table routines have another.
static QString FunctionDeclarations(const QString& extension) {
  QString script;
  const auto declare = [&](const QString& head, const QString& result, const char* volatility, const char* entry) {
    script += QString("CREATE OR REPLACE FUNCTION %1 RETURNS %2 LANGUAGE c %3 AS %4, '%5';\n")
                  .arg(head, result, volatility, TextLiteral(extension), entry);
  };
  declare("ora_version_t()", "text", "STABLE", "vantero_scalar");
  for (const EngineFunction* function : DialectFunctions()) {
    for (const DataType type : { DataType::Text, DataType::Number, DataType::Date, DataType::Blob }) {
      const QString name = ServerFunctionName(function->Name, type);
      // A VARIADIC "any" function cannot be called with no arguments, so that call needs a
      // declaration of its own. With Arguments 0 only the empty form is made, with 2 only the
      // variadic one, and with a negative number both, unless NullIfNull is set.
      const bool takesNone = function->Arguments == 0 || (function->Arguments < 0 && !function->NullIfNull);
      if (takesNone) declare(name + "()", ServerTypeName(type), Volatility(*function), "vantero_scalar");
      if (function->Arguments == 0) continue;
      declare(name + "(VARIADIC \"any\")", ServerTypeName(type), Volatility(*function), "vantero_scalar");
    }
  }
  for (const Routine* routine : AllRoutines()) {
    QStringList params, columns;
    for (const RoutineParam& param : routine->Params) params << ServerTypeName(param.Type);
    for (const ResultColumn& column : routine->Columns)
      columns << QuotedName(column.Name) + ' ' + ServerTypeName(column.Type);
    const QString head = QuotedName(routine->Name) + '(' + params.join(", ") + ')';
    if (routine->What == Routine::Function) {
      // The default cost of a C function is 1. The higher figure lets the planner test cheaper
      // conditions first, and ROWS 50 below replaces its usual guess of 1000 rows.
      declare(head, ServerTypeName(routine->Result), "STABLE COST 1000", "vantero_scalar");
    } else if (routine->What == Routine::Table) {
      declare(head, "TABLE (" + columns.join(", ") + ')', "STABLE COST 10000 ROWS 50", "vantero_table");
    }
  }
  return script;
}

// Roles belong to the whole server, so another database may have made them already. For a C
// function prosrc holds the entry's name, which is how the old routines are found. They are
// dropped because CREATE OR REPLACE cannot change a result type, and with other parameters it
// would leave the old function beside the new one. Those named ora_ stay, since indexes may depend
// on them, and are replaced in place.
void ServerSchemaMaker::Found(const QString& extension) {
  // Stored functions may have changed their parameters or columns, and nothing depends on them.
  server_.Script(R"(
    DO $$ DECLARE routine regprocedure; name text; BEGIN
      FOREACH name IN ARRAY '{vantero_users, vantero_keepers, vantero_web, vantero_journals}'::text[] LOOP
        IF to_regrole(name) IS NULL THEN EXECUTE 'CREATE ROLE ' || name; END IF;
      END LOOP;
      FOR routine IN SELECT oid FROM pg_proc WHERE prosrc LIKE 'vantero\_%' AND proname NOT LIKE 'ora\_%' LOOP
        EXECUTE format('DROP FUNCTION %s', routine);
      END LOOP;
    END $$)");
  server_.Script(FunctionDeclarations(extension));
  // The answer comes from the library that the server has loaded, so it can be asked only after
  // the declarations. A mismatch stops the work before foundation.sql runs.
  const QString loaded = server_.Run("SELECT ora_version_t()").Text(0, 0);
  if (loaded != ServerCodeVersion()) {
    throw Error("Rozšíření na serveru má verzi " + loaded + ", tento program " + ServerCodeVersion() + '.');
  }
  for (const EmbeddedText& text : EmbeddedTexts()) {
    if (std::string_view(text.Name) == "server/foundation.sql") server_.Script(text.Text);
  }
}

std::shared_ptr<const Catalogue> ServerSchemaMaker::ServerCatalogue() const {
  // to_regclass answers NULL for a missing table, where a plain query would fail and abort the
  // caller's transaction. The inner quotes keep the name in capitals.
  if (server_.Run(R"(SELECT to_regclass('"TABLE_TRAITS"'))").Cell(0, 0).isEmpty()) {
    return Catalogue::Of(CatalogueTexts{ .OnServer = true });
  }
  const ServerAnswer answer = server_.Run(kServerCatalogueQuery);
  return ReadServerSchema(answer.Count(), [&](int row, int column) { return answer.Cell(row, column); }).Tables;
}

// The catalogue is read once for the whole list, so no statement is translated with knowledge of a
// table that an earlier one in the same list made. Where that matters, call this once for each
// statement, as UpgradeServer does.
void ServerSchemaMaker::Define(const QStringList& statements) {
  const std::shared_ptr<const Catalogue> catalogue = ServerCatalogue();
  for (const QString& statement : statements) {
    try {
      server_.Script(QString::fromUtf8(Translate(statement, *catalogue)->Sql));
    } catch (const DbError& error) {
      // The part before the first parenthesis names the culprit, as in CREATE TABLE OSOBALOGIN,
      // with line breaks made into spaces.
      throw Error(statement.section('(', 0, 0).simplified() + ": " + error.Text);
    }
  }
}

// The file's indexes named …_EMPTY only extend a unique rule to empty columns, which a server does in the rule itself.
// Others name the file's functions, which are Oracle's with a word before them.
QMap<QString, QString> ServerSchemaMaker::Wanted(const QString& kind) const {
  // SQLite keeps no text for the indexes it makes itself for keys and unique rules; they come with
  // their table's definition. DBUCET and SEQUENCES get no table here, because GrantRights turns
  // the first into roles and MakeSequences the second into real sequences.
  const QString query = R"(
    SELECT name, sql FROM sqlite_master
     WHERE type = '%1' AND sql IS NOT NULL AND name NOT LIKE 'sqlite%' AND tbl_name NOT IN ('DBUCET', 'SEQUENCES')
       AND NOT (type = 'index' AND name LIKE '%\_EMPTY' ESCAPE '\'))";
  QMap<QString, QString> texts;
  for (const QStringList& row : model_.Ask(query.arg(kind)))
    texts.insert(row[0], kind == "index" ? QString(row[1]).remove("ora_") : row[1]);
  // The map is sorted by name, so the statements run in that order and not in the order in which
  // the file made them.
  return texts;
}

// The kinds read here are the ones that NoteTexts writes with "model " before them; the two must
// change together.
QMap<QString, QString> ServerSchemaMaker::Stored(const QString& kind) const {
  const ServerAnswer answer =
      server_.Run(R"(SELECT "NAME", "TEXT" FROM "~SCHEMA" WHERE "KIND" = 'model ' || $1)", { kind.toUtf8() });
  QMap<QString, QString> texts;
  for (int row = 0; row < answer.Count(); ++row) texts.insert(answer.Text(row, 0), answer.Text(row, 1));
  return texts;
}

void ServerSchemaMaker::CopyRows(const CatalogueTable& table) {
  if (model_.Ask("SELECT 1 FROM " + QuotedName(table.Name) + " LIMIT 1").empty()) return;
  QStringList names;
  for (const CatalogueColumn* column : StoredColumns(table)) names << QuotedName(column->Name);
  // The names must follow the order in which ModelFile::Rows writes the values, with the row
  // number last.
  if (!table.KeyIsRowNumber()) names << ServerRowNumber(table);
  server_.Copy("COPY " + QuotedName(table.Name) + " (" + names.join(", ") + ") FROM STDIN",
               [&](const auto& put) { model_.Rows(table, put); });
  if (table.KeyIsRowNumber()) return;
  // The sequence "~ROWS" serves several tables, so it may only move forward. If it stands at 800
  // and the highest row copied is 500, nextval gives 801 and that stays; if the highest is 5000,
  // it moves to 5000.
  server_.Script(R"(SELECT setval('"~ROWS"', GREATEST(max("~ROW")::bigint, nextval('"~ROWS"'))) FROM )" +
                 QuotedName(table.Name));
}

void ServerSchemaMaker::NoteTexts() {
  // The old column descriptions go first, in the same exchange as the texts; the COPY at the end
  // fills the table anew.
  std::vector<ServerCommand> commands{ { R"(DELETE FROM "~COLUMNS")" } };
  const auto note = [&](const QString& kind, const QString& name, const QString& text) {
    commands.push_back(
        { R"(INSERT INTO "~SCHEMA" VALUES ($1, $2, $3) ON CONFLICT ("KIND", "NAME") DO UPDATE SET "TEXT" = $3)",
          { kind.toUtf8(), name.toUtf8(), text.toUtf8() },
          {},
          ServerCommand::Kept });
  };
  for (const QString kind : { "table", "index", "view" }) {
    const QMap<QString, QString> texts = Wanted(kind);
    for (const auto& [name, text] : texts.asKeyValueRange()) note(kind == "view" ? kind : "model " + kind, name, text);
  }
  for (const QStringList& sequence : model_.Ask("SELECT NAME FROM SEQUENCES")) note("sequence", sequence[0], {});
  note("version", "code", ServerCodeVersion());
  server_.Exchange(commands);

  // Translated against the model's catalogue, the query runs in the file's engine, and the server
  // receives finished rows. The COPY names no columns, so the order of the result must be that of
  // "~COLUMNS".
  const QByteArray columns =
      Translate("select * from ALL_TAB_COLS where TABLE_NAME not in ('DBUCET', 'SEQUENCES')", model_.Schema())->Sql;
  server_.Copy(R"(COPY "~COLUMNS" FROM STDIN)", [&](const auto& put) {
    for (const QStringList& column : model_.Ask(QString::fromUtf8(columns))) put((column.join('\t') + '\n').toUtf8());
  });
}

// One that the server has already stays where it is.
void ServerSchemaMaker::MakeSequences() {
  QString script;
  // `last` is SQL that becomes further arguments of GREATEST. MINVALUE 0 allows a sequence to be
  // set to 0, after which the first number drawn is 1. The name is passed as a quoted identifier
  // within a literal, or the server would fold it to small letters.
  const auto make = [&](const QString& name, const QString& last) {
    script += QString(R"(
      DO $$ BEGIN IF to_regclass(%2) IS NULL THEN
        CREATE SEQUENCE %1 MINVALUE 0;
        PERFORM setval(%2, GREATEST(0, %3)::bigint);
      END IF; END $$;)")
                  .arg(QuotedName(name), TextLiteral(QuotedName(name)), last);
  };
  for (const QStringList& row : model_.Ask("SELECT NAME, LAST_NUMBER FROM SEQUENCES")) make(row[0], row[1]);
  QHash<QString, qint64> given;  // also to rows that have been deleted since
  for (const QStringList& row : model_.Ask("SELECT name, seq FROM sqlite_sequence"))
    given[row[0]] = row[1].toLongLong();
  for (const CatalogueTable* table : model_.Tables()) {
    if (table->GeneratedKey.isEmpty()) continue;
    // The highest of three numbers counts. With FirstKey 1, 57 in sqlite_sequence and 50 as the
    // highest key left, the sequence is set to 57 and gives 58 next. With FirstKey 1000 and an
    // empty table it is set to 999, since GREATEST passes over the NULL of max.
    const QString last = QString::number(std::max(table->FirstKey - 1, given.value(table->Name)));
    make(KeySequence(table->Name),
         last + ", (SELECT max(" + QuotedName(table->GeneratedKey) + ") FROM " + QuotedName(table->Name) + ')');
  }
  server_.Script(script);
}

// What a user may see and do within the data is the programs' work. The server only keeps him from the record of
// changes, from the rights themselves, from the stored web passwords, and from the schema.
void ServerSchemaMaker::GrantRights() {
  // Tables in `kept` can be read by the users but not written.
  QStringList kept = { R"("~SCHEMA")", R"("~COLUMNS")" }, open;
  static const QStringList named = { "ROLEPRAVA", "TABLE_TRAITS", "DATABASE_MARKS" };
  for (const CatalogueTable* table : model_.Tables()) {
    if (table->Private || named.contains(table->Name)) kept << QuotedName(table->Name);
  }
  const std::shared_ptr<const Catalogue> catalogue = ServerCatalogue();
  // A right to the whole table would outweigh rights to single columns. The script therefore takes
  // SELECT away from the users first and then grants it for the columns that are not secret.
  for (const CatalogueColumn& column : catalogue->Find({ "OSOBALOGIN" })->Columns()) {
    if (!column.Secret) open << QuotedName(column.Name);
  }
  const QString database = QuotedName(server_.Run("SELECT current_database()").Text(0, 0));
  server_.Script(QString(R"(
    REVOKE ALL ON DATABASE %1 FROM PUBLIC;
    REVOKE CREATE ON SCHEMA public FROM PUBLIC;
    GRANT CONNECT, TEMPORARY ON DATABASE %1 TO vantero_users;
    GRANT USAGE ON ALL SEQUENCES IN SCHEMA public TO vantero_users;
    GRANT SELECT, INSERT, UPDATE, DELETE ON ALL TABLES IN SCHEMA public TO vantero_users;
    REVOKE INSERT, UPDATE, DELETE ON %2 FROM vantero_users;
    REVOKE SELECT ON "OSOBALOGIN" FROM vantero_users;
    GRANT SELECT (%3) ON "OSOBALOGIN" TO vantero_users;
    GRANT SELECT ON "OSOBALOGIN" TO vantero_web;
    CREATE OR REPLACE TRIGGER "~own_session" BEFORE INSERT OR UPDATE OR DELETE ON "ALT_PERS_SESSION"
      FOR EACH ROW EXECUTE FUNCTION "~own_session"();
    SELECT "~guard_journals"();)")
                     .arg(database, kept.join(", "), open.join(", ")));

  // A role that exists belongs to another database on this server, or to somebody else.
  for (const QStringList& account : model_.Ask("SELECT NAME, LOCKED FROM DBUCET")) {
    if (server_.Run("SELECT FROM pg_roles WHERE rolname = $1", { account[0].toUtf8() }).Count() > 0) continue;
    // An account marked "A" in LOCKED becomes a role that cannot sign in but is a member of
    // vantero_users all the same.
    server_.Script("CREATE ROLE " + QuotedName(account[0]) + (account[1] == "A" ? " NOLOGIN" : " LOGIN") +
                   " IN ROLE vantero_users");
  }
}

// This belongs after the rows: MakeSequences reads the highest keys from the server's tables, and
// COPY would fire the triggers for every row. GrantRights comes last because a grant on all tables
// or sequences reaches only those that exist at that moment.
void ServerSchemaMaker::Finish() {
  NoteTexts();
  MakeSequences();
  server_.Script(ServerTriggerScript(model_, *ServerCatalogue()));
  GrantRights();
}
