// Measures the work of fee clerks on demonstration data with 10 000 studies, and with a tenth of the rows as its rival.
#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "database/demo/demo_database.h"
#include "domain/fees/obligation_batch.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/pictures.h"
#include "workshop/bench.h"
#include "workshop/demo_session.h"

// Prepares a database in which every study owes alike, then measures the obligation batch, the
// overview of fees and the pairing of a bank file. SignInToFees comes first in each of them: it
// fills the data once and moves studies between two faculties to set how many count. The batch and
// the bank file check their results in the end, so a run that did nothing fails.
constexpr int kStudies = 10'000;

// Every study may owe a fee, and each has ten others. Those above `studies` are left out of the batch and the overview.
static void SignInToFees(int studies) {
  static const QTemporaryDir folder;
  static int measured = 0;
  const QString file = folder.filePath("fees.db");
  const bool isNew = MakeDemoDatabase(file, { .Studies = kStudies });
  if (MainSession().Server != file) {
    MainSession().Server = file;
    MainSession().AttachForTests(Connection::Open(file), "REFERENT");
    static const DemoSession referent;
  }
  if (isNew) {
    // Done once, on a new database. The studies are made alike, so that they owe under the same
    // conditions, and SSTCISLO becomes 700000 + SIDENT, the number by which the bank file names
    // its payers.
    Change("delete from POPLATKY");
    Change(R"(
      update STUDIUM set SDRUH = 'B', SFST = 'D', SOBOR = 'BINF', SSTAV = 'S', SFINANCE = '1', SNEPOPLATKY = 'N',
                         SSTCISLO = to_char(700000 + SIDENT), SDSTUPR = nvl(SDSTUPR, trunc(sysdate)) - 1000,
                         SDSTAV = nvl(SDSTAV, trunc(sysdate)))");
    // The ten lowest studies serve as the numbers 1 to 10: each study gets ten fees of 100 to
    // 1000, due one to ten days ago, 100 000 in all. Their type begins with X, so the deletion in
    // ComputeObligations leaves them alone.
    Change(R"(
      insert into POPLATKY (PIDENT, TYP, STAV, SP1STAV, CASTKA, ACASTKA, SP1CASTKA, MENA, PLATNOSTOD, ASPLATNOST)
      select SIDENT, 'XSAMO', 'S', 'S', 100 * N, 100 * N, 100 * N, 'CZK', trunc(sysdate) - N, trunc(sysdate) - N
        from STUDIUM, (select SIDENT N from STUDIUM where SIDENT <= 10))");
  }
  // Keeps the new size and compares the old one, so the update is skipped when the size has not
  // changed. The initial 0 lets the first call through.
  if (std::exchange(measured, studies) == studies) return;
  Change("update STUDIUM set SFAK = case when SIDENT <= :LAST_ONE then '90010' else '90020' end",
         { { "LAST_ONE", studies } });
}

static void ComputeObligations(int studies) {
  SignInToFees(studies);
  // The fees stored by an earlier run go away, so that the batch has them to compute again.
  Change("delete from POPLATKY where TYP like 'S%'");
  if (RunObligationBatch().Stored == 0) throw Error("nobody owes a fee");
}

static void LoadBankFile(int payments) {
  SignInToFees(kStudies);
  static int round = 0;  // each pays other fees, on another day
  // The first round pays 5001, the second 5002. The prepared fees end at 1000, so the amount marks
  // the fees of one round and the count at the end can go by it.
  const int amount = 5000 + ++round;
  Change(R"(
    insert into POPLATKY (PIDENT, TYP, STAV, SP1STAV, CASTKA, ACASTKA, MENA)
    select SIDENT, 'XSAMO', 'S', 'S', :AMOUNT, :AMOUNT, 'CZK' from STUDIUM where SIDENT <= :LAST_ONE)",
         { { "AMOUNT", amount }, { "LAST_ONE", payments } });
  QString text = "head\n";
  // A day takes up to 900 payments. In round 1, study 1 pays on day 20 after 1 January 2020 and
  // study 10 000 on day 31; round 2 starts at day 40. The days of two rounds stay apart while
  // there are fewer than 18 000 payments.
  for (int study = 1; study <= payments; ++study) {
    text += QString(R"("","","%1","Plátce","","","12/0100","","%2","","","","","%3","","","","")")
                .arg(QDate(2020, 1, 1).addDays(round * 20 + study / 900).toString("dd.MM.yyyy"))
                .arg(amount)
                .arg(700'000 + study) +
            '\n';
  }
  const QTemporaryDir folder;
  const QString file = folder.filePath("statement.csv");
  SaveFile(file, text.toUtf8());
  const auto putBack = qScopeGuard([before = AtDialog] { AtDialog = before; });
  // The assignment fills in the file name, and as the name is not empty the hook returns true, as
  // if the user had chosen the file.
  AtDialog = [&](CommonDialog& dialog) { return !(static_cast<FileDialog&>(dialog).FileName = file).isEmpty(); };
  const std::unique_ptr<TForm> window(Picture::All().at("FParovaniWQZ")({}));
  window->Show();
  // The order matters: the file is loaded first, then its paired payments are stored.
  for (const char* button : { "bNacti", "bUlozSparovane" })
    dynamic_cast<TControl&>(*window->FindComponent(button)).Click();
  if (Value("select count(*) from FISMEZI where POUZITO = :AMOUNT", { { "AMOUNT", amount } }).toInt() != payments)
    throw Error("a payment is unpaired");
}

static void OpenOverview() {
  // The full number brings back the studies that a smaller run has moved to the other faculty.
  SignInToFees(kStudies);
  const std::unique_ptr<TForm> window(Picture::All().at("FPoplatky")({}));
  window->Show();
  Settle();
}

static const Bench obligations("fees: the obligation batch over 10 000 studies", Within{ 20'000 },
                               [] { ComputeObligations(kStudies); });
static const Bench obligationsGrowth(
    "fees: the obligation batch, ten times the studies", 12, [] { ComputeObligations(kStudies); },
    [] { ComputeObligations(kStudies / 10); });
static const Bench overview("fees: open the overview of 100 000 fees", Within{ 2000 }, OpenOverview);
static const Bench bankFile("fees: load and pair a bank file of 10 000 payments", Within{ 20'000 },
                            [] { LoadBankFile(kStudies); });
static const Bench bankFileGrowth(
    "fees: a bank file, ten times the payments", 12, [] { LoadBankFile(kStudies); },
    [] { LoadBankFile(kStudies / 10); });
