// Measures the recomputation of admission results after the limit of a field has changed.
#include "workshop/bench_admission.h"

#include <QFile>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "database/database_image.h"
#include "database/demo/tools.h"
#include "domain/codelists/code_list_metadata.h"
#include "programs/applicant/admission/admission_recount.h"
#include "programs/start/installation_record.h"
#include "shell/faculty_parameters.h"
#include "workshop/bench.h"

constexpr int kApplications = 10'000;

static const QByteArray kRows = R"(
  CREATE TEMP TABLE N AS
    WITH RECURSIVE c(I) AS (SELECT 1 UNION ALL SELECT I + 1 FROM c WHERE I < 100000) SELECT I, 2000000 + I ID FROM c;
  UPDATE PARAMS SET PAUCHJAKZK = '2';
  INSERT INTO OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC) SELECT ID, 'Uchazeč ' || I, 'Jan', '203' FROM N;
  INSERT INTO PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USKR, USPIS, UVPR, UVZDELANI, UPODKLADY,
                         UZK1, UZK2)
    SELECT ID, ID, '90010', 1 + I % 2, 'B', 'D', 'BINF', '2027', 'O', '90', 'A', 'A', 20 + I % 41, 10 + I % 31 FROM N;)";

void SignInToApplications() {
  static const QTemporaryDir folder;
  const QString file = folder.filePath("admission.db");
  if (MainSession().Server == file) return;
  if (!QFile::exists(file)) {
    sqlite3* database = nullptr;
    sqlite3_open(file.toUtf8(), &database);
    BuildDatabase(database, [&] { TableWriter(database).Run(kRows); });
    sqlite3_close(database);
  }
  MainSession().Server = file;
  MainSession().AttachForTests(Connection::Open(file), "REFERENT");
  CurrentLogin = "REFERENT";
  LoadFeatureList();
  LoadInstallationRecord();
  LoadFacultyParams();
  LoadCodeListMetadata("TUCHAZEC");
}

// The limit swings from one end to the other, so that every result changes at every run.
static const Bench recount("recompute 10 000 admission results", Within{ 20'000 }, [] {
  SignInToApplications();
  Change("update FDOPARAM set MINPRIJAT = decode(MINPRIJAT, 1, 101, 1)");
  QueryRows list = Rows("select UIDENT, UPRIJMENI, UJMENO from NUCHA where UIDENT <= :LAST order by UPRIJMENI",
                        { { "LAST", 2'000'000 + kApplications } });
  if (RecountApplications(list).Done != kApplications) throw Error("not all results were recomputed");
});
