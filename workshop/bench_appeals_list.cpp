// Measures the list of the appeals program: how it opens, and how its tabs follow from row to row.
#include <QTemporaryDir>

#include <sqlite3.h>

#include "common/feature_switches.h"
#include "database/database_image.h"
#include "database/demo/tools.h"
#include "domain/codelists/code_list_metadata.h"
#include "programs/appeals/appeals_window.h"
#include "programs/start/installation_record.h"
#include "shell/faculty_parameters.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "workshop/bench.h"

// Keeps one appeals window open over a database of its own and measures two things in it: a
// refresh of the list, and a step to the next row while a tab is shown. The first call of Window()
// builds the database, signs in and makes the window; later calls hand the same window back while
// the session stays on that file. Both cases work off the pending messages before they end, so
// painting is part of the time.
constexpr int kAppeals = 10'000;

// Every tenth person appeals twice, and every fifth appeal is archived.
static const QByteArray kRows = R"(
  CREATE TEMP TABLE N AS
    WITH RECURSIVE c(I) AS (SELECT 1 UNION ALL SELECT I + 1 FROM c WHERE I < 20000)
    SELECT I, 3000000 + I ID, 3000000 + I - (I % 10 = 0) PERSON FROM c;
  INSERT INTO OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC) SELECT ID, 'Uchazeč ' || I, 'Jan', '203' FROM N;
  INSERT INTO PRIHLASKA (UIDENT, UOIDENT, UFAK, UDRUH, UFST, UOBOR, USTUPR, USKR, USPIS, UVPR, UDPRIHL, UPREZKUMPREDAN)
    SELECT ID, PERSON, '90010', 'B', 'D', 'BINF', 'B9001', '2027', 'O', '30', '2026-11-20 00:00:00', IIF(I % 2, 'A', 'N')
      FROM N WHERE I % 5;
  INSERT INTO AUCHA (UIDENT, UOIDENT, UFAK, UDRUH, UFST, UOBOR, USTUPR, USKR, USPIS, UVPR, UPRIJMENI, UJMENO, UDPRIHL,
                     UPREZKUMPREDAN)
    SELECT ID, PERSON, '90010', 'B', 'D', 'BINF', 'B9001', '2027', 'O', '30', 'Uchazeč ' || I, 'Jan',
      '2025-11-20 00:00:00', IIF(I % 2, 'A', 'N') FROM N WHERE I % 5 = 0;
  INSERT INTO UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPMTYPOSOBY) SELECT ID, ID, '2027', 'N', '0' FROM N WHERE I % 2;
  INSERT INTO UZADOSTI (ID, UIDENT, TYP) SELECT ID, ID, 'P' FROM N WHERE I % 2;
  INSERT INTO DORUCOVANI (ID, UIDENT, OIDENT, TYPSOUBORU, DATUMODESLANI, STORNO)
    SELECT ID, ID, PERSON, IIF(I % 3, 'ROZHOD', 'VYZVOO'), '2026-12-01 00:00:00', 'N' FROM N WHERE I % 2;)";

static TFOdvolani& Window() {
  static const QTemporaryDir folder;
  const QString file = folder.filePath("appeals_list.db");
  // A match means that this session was set up here, and FOdvolani with it. The file name alone
  // tells this, so it must differ from those of the other benches.
  if (MainSession().Server == file) return *FOdvolani;
  sqlite3* database = nullptr;
  sqlite3_open(file.toUtf8(), &database);
  BuildDatabase(database, [&] { TableWriter(database).Run(kRows); });
  sqlite3_close(database);
  ChooseVariant(RunningProgram = 'O');
  MainSession().Server = file;
  MainSession().AttachForTests(Connection::Open(file), "SPRAVCE");
  CurrentLogin = "SPRAVCE";
  LoadFeatureList();
  LoadInstallationRecord();
  // InstallationCode is read after the installation record has been loaded, and the faculty is set
  // before the rights and the faculty parameters are.
  CurrentFaculty = InstallationCode;
  LoadRights(1, true);
  LoadFacultyParams();
  LoadCodeListMetadata("TUCHAZEC");
  CurrentAgendaTable = tbODVONUCHA;
  MakeAppealsWindow();
  FOdvolani->Show();
  ProcessMessages();
  return *FOdvolani;
}

static const Bench opening("open the list of 10 000 appeals", Within{ 500 }, [] {
  Window().RefreshList();
  // Odd numbers up to 20 000 have an appeal, which makes 10 000: of these 8 000 belong to
  // PRIHLASKA and 2 000, the multiples of five, to AUCHA. A list without the archive would end at
  // 8 000.
  if (FOdvolani->QOdvVyber.Count() != kAppeals) throw Error("not all appeals are listed");
  ProcessMessages();
});

static const Bench following("from one appeal to the next, on the tab of its decision", Within{ 50 }, [] {
  // The tab is chosen before the step, so that the step has to bring its contents up to date too.
  Window().NastavActivePage(FOdvolani->TSioduvod);
  // Each run goes one row further from where the last one stopped, so there is no return to the
  // start here and the rows must outlast the runs.
  if (!FOdvolani->NextRecord()) throw Error("the list has ended");
  ProcessMessages();
});
