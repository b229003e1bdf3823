// Measures the list of applications, the way from row to row, and the recomputation of admission results after the
// limit of a field has changed.
#include "workshop/bench_admission.h"

#include <QFile>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "database/database_image.h"
#include "database/demo/tools.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "platform/ui/screen.h"
#include "programs/applicant/admission/admission_recount.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/start/installation_record.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"
#include "workshop/bench.h"

// The number for the recomputation alone; kRows makes 100 000 applications.
constexpr int kApplications = 10'000;

// Identifiers run from 2000001 to 2100000, so among these rows a filter up to 2000000 + n finds
// exactly n. The other values follow from I: for I = 1 UFID is 2, UZK1 is 21 and UZK2 is 11.
static const QByteArray kRows = R"(
  CREATE TEMP TABLE N AS
    WITH RECURSIVE c(I) AS (SELECT 1 UNION ALL SELECT I + 1 FROM c WHERE I < 100000) SELECT I, 2000000 + I ID FROM c;
  UPDATE PARAMS SET PAUCHJAKZK = '2';
  INSERT INTO OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC) SELECT ID, 'Uchazeč ' || I, 'Jan', '203' FROM N;
  INSERT INTO PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USKR, USPIS, UVPR, UVZDELANI, UPODKLADY,
                         UZK1, UZK2)
    SELECT ID, ID, '90010', 1 + I % 2, 'B', 'D', 'BINF', '2027', 'O', '90', 'A', 'A', 20 + I % 41, 10 + I % 31 FROM N;)";

// Can be called before each measurement: once the main session is on this file it returns at once.
// The folder is static, so the file is built once in a process.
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

void ListApplications(int count) {
  SignInToApplications();
  CurrentAgendaTable = tbNUCHA;
  // The window is made once and kept, so later calls measure only the filter, the query and the
  // messages that follow.
  if (!FUchazec) {
    // Nobody is there to answer a message, so it is printed and confirmed with OK.
    AtMessage = [](TForm& form, const QString& text) {
      std::puts(qPrintable(text));
      form.ModalResult = mrOk;
    };
    ChooseVariant(RunningProgram = 'U');
    MakeApplicantWindow();
    FUchazec->Show();
  }
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = { QString("UIDENT <= %1").arg(2'000'000 + count) };
  CurrentFilters[tbNUCHA].AktualniSQLTrideni = "UPRIJMENI, UJMENO, UIDENT";
  SetOpenQUchaVyber();
  ProcessMessages();
  // A list cut short would be faster, and its time would mean nothing.
  if (FUchazec->QUchaVyber.Count() != count) throw Error("the list is not complete");
}

static const Bench wholeList("open the list of 100 000 applications", Within{ 2'500 },
                             [] { ListApplications(100'000); });
static const Bench shortList("open the list of 10 000 applications", Within{ 250 }, [] { ListApplications(10'000); });

// On each tab in turn, ten in all.
static const Bench nextApplications("show ten applications one after another", Within{ 10 * 50 }, [] {
  // The row above leaves 10 000 applications in the list, and a run chosen by name may have no
  // window yet. Loading here burdens only the first of the five runs, so the best one measures the
  // steps alone.
  if (!FUchazec || FUchazec->QUchaVyber.Count() != 100'000) ListApplications(100'000);
  for (TTabSheet* tab : FUchazec->UNotes.Pages()) {
    FUchazec->NastavActivePage(*tab);
    // Goes on from the application where the run before stopped, so that each step shows another
    // one.
    FUchazec->QUchaVyber.Next();
    ProcessMessages();
  }
});

// The limit swings from one end to the other, so that every result changes at every run.
static const Bench recount("recompute 10 000 admission results", Within{ 20'000 }, [] {
  SignInToApplications();
  // Turns 1 into 101 and any other value into 1. UZK1 and UZK2 together make 30 to 100 in the
  // generated rows, so one limit lies below every such sum and the other above.
  Change("update FDOPARAM set MINPRIJAT = decode(MINPRIJAT, 1, 101, 1)");
  // LAST is 2010000, which takes in the first 10 000 generated applications; Done is checked
  // against the same number.
  QueryRows list = Rows("select UIDENT, UPRIJMENI, UJMENO from NUCHA where UIDENT <= :LAST order by UPRIJMENI",
                        { { "LAST", 2'000'000 + kApplications } });
  if (RecountApplications(list).Done != kApplications) throw Error("not all results were recomputed");
});
