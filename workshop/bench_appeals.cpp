// Measures the bulk processing of appeals among 30 000 applications.
#include <QFile>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "common/feature_switches.h"
#include "database/database_image.h"
#include "database/demo/tools.h"
#include "domain/appeals/bulk_appeals.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/ui/data_grid.h"
#include "programs/start/installation_record.h"
#include "shell/faculty_parameters.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "workshop/bench.h"
#include "workshop/demo_session.h"

// Opens the bulk processing of appeals under two programs, 'U' and 'O', and counts the rows of its
// grid. Both cases share one database in a temporary folder, filled from kRows when it is first
// needed. SignInTo points the session, the variant and the rights at it; then a modal hook counts
// the rows and closes the window. The number must agree with the 10000 written out in kRows, or
// the count fails.
constexpr int kAppeals = 10'000;

// Person and application share one number: I = 1 gives 2000001. The first 10 000 applications have
// an appeal, a request and a delivery; the other 20 000 are there for the query to pass over.
// UPREZKUM is emptied beforehand, so that no older row disturbs the count.
static const QByteArray kRows = R"(
  CREATE TEMP TABLE N AS
    WITH RECURSIVE c(I) AS (SELECT 1 UNION ALL SELECT I + 1 FROM c WHERE I < 30000) SELECT I, 2000000 + I ID FROM c;
  INSERT INTO OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC) SELECT ID, 'Uchazeč ' || I, 'Jan', '203' FROM N;
  INSERT INTO PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USTUPR, USKR, USPIS, UVPR, UPREZKUM, UPREZKUMPREDAN)
    SELECT ID, ID, '90010', 1, 'B', 'D', 'BINF', 'B9001', '2027', 'O', '30', IIF(I <= 10000, 'A', 'N'), IIF(I <= 10000, 'A', 'N') FROM N;
  DELETE FROM UPREZKUM;
  INSERT INTO UPREZKUM (UPID, UPUIDENT, UPSKR, UPCJ, UPNEPLATNY, UPVYSLEDEK, UPZVEREJNIT, UPREFERENT)
    SELECT I, ID, '2027', 'VQVESK/' || I, 'N', 'N', 'N', '00021' FROM N WHERE I <= 10000;
  INSERT INTO UZADOSTI (ID, UIDENT, TYP, STAV, CJZ) SELECT ID, ID, 'P', '0', 'VQVESK/' || I FROM N WHERE I <= 10000;
  INSERT INTO DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, CJ) SELECT ID, 'ROZHOD', 'N', I FROM N WHERE I <= 10000;)";

static void SignInTo(QChar program) {
  static const QTemporaryDir folder;
  const QString file = folder.filePath("appeals.db");
  if (!QFile::exists(file)) {
    sqlite3* database = nullptr;
    sqlite3_open(file.toUtf8(), &database);
    BuildDatabase(database, [&] { TableWriter(database).Run(kRows); });
    sqlite3_close(database);
  }
  if (MainSession().Server != file) {
    MainSession().Server = file;
    MainSession().AttachForTests(Connection::Open(file), "REFERENT");
    CurrentLogin = "REFERENT";
    LoadFeatureList();
    LoadInstallationRecord();
    LoadFacultyParams();
  }
  // Chosen on each call, for OpenGrid leaves the program at 'S'. The table below is taken from the
  // variant, so the variant comes first.
  ChooseVariant(RunningProgram = program);
  CurrentAgendaTable = Variant().Appeals.List;
  CurrentRights.akUchPrezk = 3;
  CurrentRights.UFiltr = {};
  LoadCodeListMetadata("TUCHAZEC");
}

static void OpenGrid(QChar program) {
  SignInTo(program);
  int rows = 0;
  const QScopedValueRollback<decltype(AtModal)> hand(AtModal, [&](TForm& grid) {
    Settle();
    rows = static_cast<DataGrid&>(*grid.FindComponent("GUPHrom")).Data()->Count();
    grid.Close();
  });
  ShowBulkAppealProcessing();
  // Put back before the count is judged, so that a wrong count does not leave this program to the
  // next case.
  ChooseVariant(RunningProgram = 'S');
  CurrentAgendaTable = tbSTUD;
  if (rows != kAppeals) throw Error("the grid shows " + QString::number(rows) + " appeals");
}

static const Bench faculty("open 10 000 appeals for bulk processing, applicants", Within{ 500 }, [] { OpenGrid('U'); });
static const Bench rectorate("open 10 000 appeals for bulk processing, appeals", Within{ 500 }, [] { OpenGrid('O'); });
