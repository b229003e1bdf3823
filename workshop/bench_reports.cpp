// The measurements of reports, over 100,000 rows of the table of schools.
#include <QImage>
#include <QTemporaryDir>

#include "database/database_image.h"
#include "domain/reports/output_targets.h"
#include "workshop/bench.h"

// Times reports over the table of schools as CSV, as PDF and as the first page of the preview. The
// first Run of the process fills a scratch database; later ones reuse it, build the report anew
// and throw if its output fails. The column list serves the insert, the report's items and the
// rival's query alike, so its order must match the values in FillSchools.
static const QStringList kColumns{ "KOD", "NAZEV",   "ANAZEV", "NEPLATNOST", "DOD",
                                   "DDO", "ZKRATKA", "ICO",    "ADRESA",     "VS_ZKR" };

static QString InFolder(const QString& name) {
  static const QTemporaryDir folder;
  return folder.filePath(name);
}

static void FillSchools() {
  MakeDatabase(InFolder("reports.db"));
  MainSession().AttachForTests(Connection::Open(InFolder("reports.db"), { .Durable = false }), "BENCH");
  ParamList rows{ { "N" } };
  for (int row = 0; row < BenchRows; ++row) rows[0].Values << row;
  MainSession().Run("delete from VYSKOLA");
  MainSession().Run("insert into VYSKOLA (" + kColumns.join(", ") + R"()
    values (lpad(:N, 5, '0'), 'Vysoká škola ' || :N, 'University ' || :N, 'F', trunc(sysdate) - mod(:N, 9000), trunc(sysdate), 'VŠ',
            :N, 'Žižkova ' || mod(:N, 997), 'Š' || mod(:N, 97)))",
                    rows);
}

static void Run(int rows, OutputChoice choice) {
  static std::once_flag filled;
  std::call_once(filled, FillSchools);
  InformaceOSestavach report{ .Agenda = { tbVYSKOLA, tbVYSKOLA } };
  // Codes are compared as text, so the limit needs five digits like the codes: 10000 takes 00000
  // to 09999, which is 10 000 rows.
  if (rows < BenchRows) report.Where << QString("KOD < '%1'").arg(rows);
  QStringList items;
  for (const QString& column : kColumns) {
    const bool date = column == "DOD" || column == "DDO";
    const CatalogueField field{ .DbfName = column, .Sql = column, .DataType = date ? 'D' : ' ' };
    // NAZEV and ANAZEV both end in NAZEV and get 19; dates get 10, the rest 6.
    items << ComposeDataItem(field, { .Width = column.endsWith("NAZEV") ? "19" : date ? "10" : "6" });
  }
  report.SetSection(BandKind::Detail, -1, false, items);
  choice.FileName = InFolder("report");
  if (!RunReportOutput(*PrintableReport(report), {}, choice)) throw Error("the report has failed");
}

static const Bench csv(
    "report of 100 000 rows of 10 items to CSV", 3, [] { Run(BenchRows, { OutputForm::Csv }); },
    [] {
      // The rival reads the table that Run has filled; it fills nothing itself.
      const QString query = " 'SELECT " + kColumns.join(", ") + " FROM VYSKOLA' >";
      if (std::system(("sqlite3 -csv " + InFolder("reports.db") + query + InFolder("rival")).toUtf8()) != 0)
        throw Error("sqlite3 is missing");
    });

static const Bench pdf("report of 10 000 rows to PDF", Within{ 5000 }, [] { Run(10'000, { OutputForm::Pdf }); });

static const Bench preview("first page of the preview of 10 000 rows", Within{ 500 },
                           [] { Run(10'000, { .ShowPage = [](const QImage&) { return false; } }); });
