#include "database/server/server_database.h"

#include "database/server/server_schema.h"
#include "platform/sql/emitter.h"

static void RefuseMisfits(const ModelFile& model) {
  QStringList lines;
  for (const CatalogueTable* table : model.Tables()) lines << model.Misfits(*table);
  if (lines.isEmpty()) return;
  throw Error("Tyto hodnoty se do svých sloupců nevejdou; opravte je v souboru a zkuste to znovu:\n" +
              lines.join('\n'));
}

static void Fill(const ModelFile& model, const ServerSetup& setup) {
  ServerLink server(setup.Address);
  ServerSchemaMaker maker(server, model);
  server.Script("BEGIN; SET LOCAL maintenance_work_mem = '256MB'");
  maker.Found(setup.Extension);
  maker.Define(maker.Wanted("table").values());
  for (const CatalogueTable* table : model.Tables()) maker.CopyRows(*table);
  maker.Define(maker.Wanted("index").values());
  maker.Finish();
  server.Script("COMMIT");
  // Only tables with rows: one that is known to be empty would be read whole long after it has grown.
  QStringList filled;
  for (const CatalogueTable* table : model.Tables()) {
    const QString name = QuotedName(table->Name);
    if (!model.Ask("SELECT 1 FROM " + name + " LIMIT 1 OFFSET 100").empty()) filled << name;
  }
  if (!filled.isEmpty()) server.Script("VACUUM (ANALYZE) " + filled.join(", "));
}

void CopyToServer(const QString& file, const ServerSetup& setup) {
  const QString name = ServerAddressPart(setup.Address, "dbname");
  if (name.isEmpty()) throw Error("Adresa serveru neuvádí jméno databáze.");
  ServerLink server(setup.Address, { .Database = "postgres" });  // first: a large file takes a while to check
  const ModelFile model(file);
  RefuseMisfits(model);
  server.Script("CREATE DATABASE " + QuotedName(name) +
                " TEMPLATE template0 ENCODING 'UTF8' LOCALE 'C' LOCALE_PROVIDER libc");
  try {
    Fill(model, setup);
  } catch (const std::exception&) {
    try {
      server.Script("DROP DATABASE " + QuotedName(name) + " WITH (FORCE)");
    } catch (const DbError&) {  // the first error says more; what is left is an empty database
    }
    throw;
  }
}
