// Measures the documents window among five deliveries for each of 100 000 studies, all with a stored file.
#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "database/demo/demo_database.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/documents/window/documents_window.h"
#include "workshop/bench.h"
#include "workshop/demo_session.h"

// Moves the documents window to another student in each run and waits until it has settled. The
// first run makes the demonstration database and adds the deliveries; the window and the list of
// studies then stay alive, so later runs measure just the step.
static const Bench nextDocuments("show the documents of the next student", Within{ 50 }, [] {
  static const QTemporaryDir folder;
  const QString file = folder.filePath("documents.db");
  if (MainSession().Server != file) {
    MakeDemoDatabase(file, { .Studies = BenchRows });
    MainSession().Server = file;
    MainSession().AttachForTests(Connection::Open(file), "REFERENT");
    static const DemoSession referent;
    for (int round = 0; round < 5; ++round) {
      // Each round stores one file of a million bytes and gives its key to the deliveries of all
      // studies. Five stored files thus serve every added row, and the database stays small.
      Change(R"(
          insert into DORUCOVANI (OIDENT, SIDENT, TYPSOUBORU, KDO, KDY, DOCYID)
          select SOIDENT, SIDENT, 'SDELSZ', 2, sysdate, :DOCY from STUDIUM)",
             { { "DOCY", InsertStoredDocument("SDELSZ", QByteArray(1'000'000, 'x')) } });
    }
  }
  static TFPisemnosti& window = *new TFPisemnosti;
  // The list keeps its place between runs, so a student already shown does not come again.
  static QueryRows& study = *new QueryRows("select SIDENT from STUDIUM order by SIDENT desc", {}, {});
  study.Next();
  window.Show();
  window.SyncDorucovani(study["SIDENT"].Text());
  if (window.qDorucovani.Count() < 5) throw Error("documents are missing");
  Settle();
});
