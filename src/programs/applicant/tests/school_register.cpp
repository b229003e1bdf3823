/*
 * Downloads a zip archive with a dBASE table of schools, fields and years, and passes its rows to
 * the database. The update unpacks and checks the table first, then empties the temporary table,
 * fills it and calls a stored procedure in one transaction. The comparison asks the server for
 * headers alone and sets their date beside the stored one. Both requests go through Ask, which
 * turns every status but 200 into an Error.
 */
#include "programs/applicant/tests/school_register.h"

#include <QElapsedTimer>

#include "common/private_folder.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "platform/files/dbf_table.h"
#include "platform/files/file_bytes.h"
#include "platform/files/zip_archive.h"
#include "platform/web/http_client.h"
#include "shell/session_state.h"

// The register decides on applications, so it comes over a sealed line only.
static HttpAnswer Ask(HttpRequest request) {
  request.Address = ParMsmtUrlUch;
  request.Secret = true;
  const HttpAnswer answer = Exchange(request);
  if (answer.Status == 200) return answer;
  throw Error(QString("Chyba při stahování číselníku IZOBRMAT ze stránek MŠMT (%1): %2 %3")
                  .arg(ParMsmtUrlUch)
                  .arg(answer.Status)
                  .arg(answer.Reason));
}

RegisterVersion CompareSchoolRegister() {
  const QDateTime stored = Value("select DATUM from MASTERS where FAKULTA = :FAK and TABULKA = 'IZOBRMAT'",
                                 { { "FAK", InstallationCode } }, "Nelze načíst datum aktualizace číselníku IZOBRMAT.")
                               .toDateTime();
  return { .Offered = Ask({ .HeadersOnly = true }).LastModified(), .Stored = stored };
}

static DbfTable ReadRegister(const QByteArray& archive) {
  // DbfTable loads from a path, so the unpacked bytes need a file for a moment.
  const WorkFile file("izobrmat.dbf");
  SaveFile(file.Path, ZipReader(archive).Read("cisel/izobrmat.dbf"));
  DbfTable table = DbfTable::Load(file.Path);
  // StoreRows reads fields 0 to 2 of each row. An empty or narrower table is refused here, before
  // the temporary table is touched.
  if (table.Fields().size() < 3 || table.Count() == 0) throw Error("Stažený číselník IZOBRMAT nemá očekávaný obsah.");
  return table;
}

static void StoreRows(const DbfTable& table) {
  // Each batch is bound as three parallel lists to a single insert: 12000 rows go in as 5000, 5000
  // and 2000.
  constexpr int kAtOnce = 5000;
  for (int first = 0; first < table.Count(); first += kAtOnce) {
    QVariantList schools, fields, years;
    for (int row = first; row < std::min(first + kAtOnce, table.Count()); ++row) {
      schools << table.Text(row, 0);
      fields << table.Text(row, 1);
      years << table.Text(row, 2);
    }
    Change("insert into IZOBRMAT_TEMP (IZO, OBOR, RMAT) values (:IZO, :OBOR, :RMAT)",
           { { "IZO", schools }, { "OBOR", fields }, { "RMAT", years } }, "Chyba při ukládání do dočasné tabulky");
  }
}

RegisterUpdate UpdateSchoolRegister(const std::function<void(qint64 received, qint64 total)>& progress) {
  // The download ends before the clock and the transaction start, so a slow line neither holds the
  // transaction open nor counts in Seconds.
  const DbfTable table = ReadRegister(Ask({ .Progress = progress }).Body);
  QElapsedTimer time;
  time.start();
  DbTransaction together;
  // Rows left from before would otherwise mix with those of this download.
  Change("delete from IZOBRMAT_TEMP", {}, "Chyba mazání dočasné tabulky.");
  StoreRows(table);
  Query update;
  update.SetSql("begin proc_aktualizuj_izobrmat(:RECCOUNT); end;");
  Param& added = update.Params["RECCOUNT"];
  // The procedure returns its count through this parameter, so direction and type must be set
  // before the call.
  added.Direction = ParamDirection::Out;
  added.Type = DataType::Number;
  RunQuery(update, "Chyba při doplňování dat do číselníku IZOBRMAT");
  together.Commit();
  return { .Read = table.DeclaredCount(),
           .Added = update.Params["RECCOUNT"].Value.toInt(),
           .Seconds = double(time.elapsed()) / 1000 };
}
