/*
 * Reads the schema of an SQLite database into a catalogue and checks what it says of tables, keys,
 * sequences and views. An Engine runs a script in memory, Catalogue::Of reads the result, and Find
 * gives a table by its name, with or without the owner, or null. A view knows its names and its
 * query at first; Resolve then asks a function for the columns and keeps them for that catalogue.
 */
#include "platform/sql/catalogue.h"

#include <doctest/doctest.h>
#include <sqlite3.h>

namespace {
struct Engine {
  sqlite3* Database = nullptr;
  explicit Engine(const char* script) {
    sqlite3_open(":memory:", &Database);
    Run(script);
  }
  ~Engine() { sqlite3_close(Database); }
  void Run(const char* script) { REQUIRE(sqlite3_exec(Database, script, nullptr, nullptr, nullptr) == SQLITE_OK); }
};
}  // namespace

// The view's real statement stands inside the SQL comment, while the engine itself sees only
// SELECT 1. The inner comment's end is written with a backslash, as a plain one would close the
// outer comment early. The 'A' under OF_SESSION is what makes PRACE private.
static const char* const schema = R"(
  CREATE TABLE STUDIUM (SIDENT INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, SJMENO VARCHAR2(100), "DO" DATE DEFAULT NULL,
    CENA NUMBER(10,2) DEFAULT (NOT 1 IS 2) NOT NULL CHECK (CENA IS NOT 7), DDO DATE GENERATED ALWAYS AS ("DO") VIRTUAL);
  CREATE TABLE CENIK (ROK NUMBER(4), KOD VARCHAR2(5), TEXT CLOB, CONSTRAINT CENIK_PK PRIMARY KEY (ROK, KOD));
  CREATE TABLE PRACE (ID NUMBER);
  CREATE VIEW DRAHE AS /*=create view drahe (sident, kolik) as select sident, cena /* Kč *\/ from studium where do is null=*/ SELECT 1;
  CREATE TABLE TABLE_TRAITS (TABLE_NAME, GENERATED_KEY, FIRST_KEY, ALWAYS_NEW, OF_SESSION);
  INSERT INTO TABLE_TRAITS VALUES ('STUDIUM', 'SIDENT', 1000, 'N', 'N'), ('PRACE', NULL, NULL, 'N', 'A');
  CREATE TABLE SEQUENCES (NAME, LAST_NUMBER);
  INSERT INTO SEQUENCES VALUES ('SMLOUVY_GEN', 0);
)";

TEST_CASE("catalogue: tables with columns, keys and traits") {
  Engine engine(schema);
  const auto catalogue = Catalogue::Of(engine.Database);
  const CatalogueTable* study = catalogue->Find({ "STDOWNER", "STUDIUM" });
  REQUIRE(study);
  CHECK(study->PrimaryKey() == QStringList{ "SIDENT" });
  CHECK(study->GeneratedKey == "SIDENT");
  CHECK(study->FirstKey == 1000);
  CHECK(study->Find(u"SJMENO")->Size == 100);
  CHECK(study->Find(u"DO")->Type == DataType::Date);
  CHECK(study->Find(u"DDO")->Computed);
  CHECK(study->Find(u"CENA")->Scale == 2);
  CHECK(study->Find(u"CENA")->NotNull);
  // Positions count from 0, so the fourth column has 3.
  CHECK(study->Find(u"CENA")->Position == 3);
  CHECK_FALSE(study->Find(u"KOLIK"));
  CHECK(catalogue->Find({ "CENIK" })->PrimaryKey() == QStringList{ "ROK", "KOD" });
  CHECK(catalogue->Find({ "CENIK" })->Find(u"TEXT")->Type == DataType::Memo);
  CHECK(catalogue->Find({ "PRACE" })->Private);
  CHECK_FALSE(catalogue->Find({ "CIZI", "STUDIUM" }));
  CHECK(catalogue->HasSequence(u"SMLOUVY_GEN"));
  CHECK(catalogue->NearestTables("STUDUIM") == QStringList{ "STUDIUM" });
}

TEST_CASE("catalogue: a view gets its columns once, and anew when the schema changed") {
  Engine engine(schema);
  const auto catalogue = Catalogue::Of(engine.Database);
  const CatalogueTable* view = catalogue->Find({ "DRAHE" });
  REQUIRE(view->IsView);
  CHECK(view->ViewNames() == QStringList{ "SIDENT", "KOLIK" });
  CHECK(view->ViewQuery().From.front().Path == QStringList{ "STUDIUM" });
  int asked = 0;
  const auto infer = [&](const CatalogueTable&) {
    ++asked;
    return std::vector<CatalogueColumn>{ { "SIDENT", DataType::Number }, { "KOLIK", DataType::Number } };
  };
  view->Resolve(infer);
  view->Resolve(infer);
  CHECK(asked == 1);
  CHECK(view->Find(u"KOLIK")->Position == 1);

  // An unchanged schema gives the same object again. After the ALTER TABLE there is a new
  // catalogue, whose view has no columns yet, so infer runs a second time.
  CHECK(Catalogue::Of(engine.Database) == catalogue);
  engine.Run("ALTER TABLE CENIK ADD COLUMN POZN VARCHAR2(20)");
  const auto changed = Catalogue::Of(engine.Database);
  CHECK(changed->Find({ "CENIK" })->Find(u"POZN")->Size == 20);
  changed->Find({ "DRAHE" })->Resolve(infer);
  CHECK(asked == 2);

  // The Engine is a temporary and closes at the end of this statement, so the catalogue has to
  // work without its database.
  const auto circular =
      Catalogue::Of(Engine("CREATE VIEW A AS SELECT * FROM B; CREATE VIEW B AS SELECT * FROM A").Database);
  // Resolves the very view that is being resolved, which must end in a DbError and not in endless
  // recursion.
  std::function<std::vector<CatalogueColumn>(const CatalogueTable&)> ask = [&](const CatalogueTable& asking) {
    asking.Resolve(ask);
    return std::vector<CatalogueColumn>();
  };
  CHECK_THROWS_AS(circular->Find({ "A" })->Resolve(ask), DbError);
}
