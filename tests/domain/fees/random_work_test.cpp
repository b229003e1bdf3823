// Two clerks work at random on the same fees and payments, and now and then a statement fails. After every step the
// money must add up, and at the end of a day every fee can be saved, paid, and made unpaid again.
#include <QTemporaryDir>
#include <random>
#include <span>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/fees/bank_file_window.h"
#include "domain/fees/bank_payments.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/bulk_fee_run.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_splitting.h"
#include "domain/fees/instalments.h"
#include "domain/fees/pairing_window.h"
#include "domain/fees/reminder_states.h"
#include "domain/fees/review_request.h"
#include "failing_statement.h"
#include "fee_house.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"

namespace {

// Holds the windows of both clerks for a whole day, together with the lines the bank has exported
// so far. All choices come from one seeded generator, so a failing day can be repeated from its
// seed, provided that no draw is added, dropped or moved.
class Office {
 public:
  explicit Office(unsigned seed) : dice_(seed) {
    for (TFParovaniVQ& clerk : clerks_) {
      clerk.cbVyrizene.SetChecked(true);
      clerk.cbPoplatekPlneUhrazeny.SetChecked(true);
      clerk.Prepare({}, false);
    }
  }

  bool ByHand = false;  // the last step may have changed what was paid by hand

  void Act() {
    ByHand = false;
    const auto back =
        qScopeGuard([faculty = CurrentFaculty] { CurrentFaculty = faculty; });  // some work for the rector
    // An action listed more than once is drawn more often: Pair has 3 chances in 25, Merge 1.
    // Adding or moving an entry changes what every seed does.
    static constexpr void (Office::*kActions[])() = {
      &Office::Pair,     &Office::Pair,      &Office::Pair,      &Office::PairSeveral,  &Office::Unpair,
      &Office::Unpair,   &Office::Generate,  &Office::Receive,   &Office::LoadFromBank, &Office::Split,
      &Office::Split,    &Office::Merge,     &Office::Reduce,    &Office::Consolidate,  &Office::Remove,
      &Office::SplitFee, &Office::Compute,   &Office::Review,    &Office::Review,       &Office::EditFee,
      &Office::EditFee,  &Office::PayByHand, &Office::PayByHand, &Office::SetStates,    &Office::EditInstalment
    };
    static constexpr void (Office::*kOfApplications[])() = {
      &Office::Pair,  &Office::Pair,  &Office::PairSeveral, &Office::Unpair,    &Office::Receive,
      &Office::Split, &Office::Merge, &Office::EditFee,     &Office::PayByHand, &Office::EditInstalment
    };
    // The tables differ in length, so both are turned into a span of dynamic extent, the common
    // type the conditional needs.
    const std::span<void (Office::*const)()> actions =
        WorksOnApplications() ? std::span(kOfApplications) : std::span<void (Office::*const)()>(kActions);
    // A refusal or an error is an accepted end of a step and is dropped here; the test judges only
    // the data left behind.
    ErrorsShown([&] { Refusal([&] { (this->*actions[size_t(Below(actions.size()))])(); }); });
  }

 private:
  // The limit must not be 0, since the remainder would be undefined. Callers with a list that may
  // be empty check for a row first or add one to the size.
  int Below(size_t limit) { return int(dice_() % limit); }
  // From 0.01 to 5000.00, so an amount is never zero unless a caller multiplies it by 0.
  Money Amount() { return 1 + Below(5000'00); }
  // Sorting by the first column ties the drawn row to the seed and not to the order the database
  // happens to return. Without any row the result is read from the empty query, and callers take 0
  // as nothing found.
  int AnyOf(const QString& query) {
    QueryRows rows = Rows(query + " order by 1");
    if (!rows.Empty()) rows.GoTo(Below(size_t(rows.Count())));
    return rows.Fields()[0]->AsInt();
  }
  int AnyFee(const QString& also = "1 = 1") { return AnyOf("select ID from POPLATKY where STAV = 'S' and " + also); }

  // His lists are often older than what the other one has done.
  TFParovaniVQ& Clerk() {
    TFParovaniVQ& clerk = clerks_[size_t(Below(2))];
    // In one case of three the lists stay as they were loaded, unless one of them is not open yet.
    // That is how a clerk comes to act on rows the other has changed meanwhile.
    if (Below(3) > 0 || !clerk.QPlatby.Active() || !clerk.QPoplatky.Active()) {
      clerk.bOmezPop.Click();
      clerk.bOmezPlat.Click();
    }
    // Only the first three payments are drawn from, so both clerks keep coming back to the same
    // few and use them up.
    if (HasRow(clerk.QPlatby)) clerk.QPlatby.GoTo(Below(size_t(std::min(clerk.QPlatby.Count(), 3))));
    if (HasRow(clerk.QPoplatky)) clerk.QPoplatky.GoTo(Below(size_t(clerk.QPoplatky.Count())));
    return clerk;
  }
  void Pair() {
    TFParovaniVQ& clerk = Clerk();
    clerk.rgZdroj.SetItemIndex(0);
    if (Below(2)) clerk.ePouzij.SetText(MoneyText(Amount()));
    clerk.bSparuj.Click();
  }
  void PairSeveral() {
    TFParovaniVQ& clerk = Clerk();
    clerk.rgZdroj.SetItemIndex(1);
    if (HasRow(clerk.QPlatby)) clerk.dbPlatby.SelectAll();
    clerk.bSparuj.Click();
  }
  void Unpair() {
    TFParovaniVQ& clerk = Clerk();
    clerk.bZrusit.Click();
    // The link has to be picked between the two clicks: after bZrusit and before the button that
    // acts on one link or on all.
    if (HasRow(clerk.QParovani)) clerk.dbParovani.SelectRow(Below(size_t(clerk.QParovani.Count())));
    (Below(3) ? clerk.bFMjeden : clerk.bFMvse).Click();
    clerk.bFMzmiz.Click();
  }
  void Generate() {
    const QDate today = Clock().date();
    // Fees of type XSAMO are the ones Reduce and SplitFee look for later, so those two depend on
    // this action having run.
    BulkFeeRun run({ .Type = "XSAMO",
                     .Currency = Below(4) ? "CZK" : "EUR",
                     .Price = Amount(),
                     .Origin = today,
                     .Due = today,
                     .From = today,
                     .Until = today,
                     .Year = "2026",
                     .AsksVariableSymbol = true,
                     .AsksSpecificSymbol = true });
    for (Dataset& study : Rows("select " + BulkFeeRecordSource() + " where SIDENT <= 2")) run.Generate(study);
  }
  void Receive() { RecordPaymentByHand(QDate(2026, 12, 1), Amount(), "26001"); }
  // The bank exports the same day of each account again and again, each time with one line more, at any place. Now and
  // then it has sent a payment back.
  void LoadFromBank() {
    const bool euro = Below(3) == 0;
    QList<Money>& day = exported_[size_t(euro)];
    // The index may point one past the end, where value() gives 0. A day holding only 500 thus
    // yields 500 or 0 with equal chance.
    const Money known = day.value(Below(size_t(day.size() + 1)));  // 0 when there is none yet
    // A known credit is sent back in a third of the cases and repeated in a third of the rest. The
    // repeated amount is a payment of its own, so loading must not take two equal lines for one.
    const Money line = known > 0 && Below(3) == 0 ? -known : known > 0 && Below(3) == 0 ? known : Amount();
    day.insert(Below(size_t(day.size() + 1)), line);
    LoadExported(euro);
  }

 public:
  // Writes all lines of the day gathered so far, not just the new one, and loads them through the
  // real window. Lines stored by an earlier load must be recognised, or ExportedCredits would no
  // longer match the table.
  void LoadExported(bool euro) {
    if (exported_[size_t(euro)].isEmpty()) return;
    const QTemporaryDir folder;
    QString text = "head\n";
    for (const Money amount : exported_[size_t(euro)]) {
      // Both layouts carry 26002 as the variable symbol and the name Banka, by which the test
      // counts the stored payments at the end of the day.
      const char* line = euro ? R"("";"01.09.26";"";"";"";"";"";"/VS26002/SS/KS";"";"";"";"Banka";"";"";"%1";"EUR")"
                              : R"("","","01.12.2026","Banka","","","12/0100","","%1","","","","","26002","","","","")";
      text += QString(line).arg(MoneyText(amount)) + "\n";
    }
    SaveFile(folder.filePath("day"), text.toUtf8());
    // Answers the file dialog with the path just written. The cast holds only while no other kind
    // of dialog opens during the load.
    const auto before = std::exchange(AtDialog, [&](CommonDialog& dialog) {
      static_cast<FileDialog&>(dialog).FileName = folder.filePath("day");
      return true;
    });
    // Declared after folder, so the old handler is back before the folder is deleted, also when
    // the window throws.
    const auto putBack = qScopeGuard([&] { AtDialog = before; });
    WorkInWindow(ShowBankFilePairing, [euro](TForm& window) {
      Part<TCheckBox>(window, "cbEuro").SetChecked(euro);
      Part<TCheckBox>(window, "cbBezCastky").SetChecked(true);
      Part(window, "bNacti").Click();
      Part(window, "bUlozVse").Click();
    });
  }
  // Counts credits only, as money sent back must not add a received payment: lines of 500, -500
  // and 500 make two.
  qsizetype ExportedCredits() const {
    qsizetype credits = 0;
    for (const QList<Money>& day : exported_)
      credits += std::ranges::count_if(day, [](Money amount) { return amount > 0; });
    return credits;
  }

 private:
  void Split() {
    if (!InstalmentsAreOn()) return SplitIntoTwoInstalments(AnyFee());
    TFPopEditVQ window({ .Fee = AnyFee(), .Editable = true });
    if (!HasRow(window.QSplatky)) return window.btnChybiSplatka.Click();
    window.QSplatky.Last();
    // The number runs from 0 to 7, so 0 and 1, which divide nothing, are typed as well.
    window.eRozdelitNa.SetText(QString::number(Below(8)));
    window.bSplRozdelit.Click();
  }
  void Merge() {
    TFPopEditVQ window({ .Fee = AnyFee("POCETSPLATEK > 1"), .Editable = true });
    if (!HasRow(window.QSplatky)) return;
    // The three draws may hit the same row, so anything from one to three instalments ends up
    // selected.
    for (int i = 0; i < 3; ++i) window.gSplatky.SelectRow(Below(size_t(window.QSplatky.Count())));
    window.bSplSloucit.Click();
    if (window.QSplatky.Editing()) window.btnSplOK.Click();
  }
  // The rector's decision; a fee with several instalments must refuse it.
  void Reduce() {
    TFPopEditVQ window({ .Fee = AnyFee("TYP = 'XSAMO' and ACASTKA - nvl(UHRAZENO, 0) > 2"), .Editable = true });
    if (!window.QPrezk1.Editing()) return;
    window.QPrezk1["DROZHODNUTI"].Set(Clock().date());
    // One unit less than the fee, for example 799 for 800. The query asks for more than 2 still
    // owed, so something is left to pay after the reduction.
    window.eRozCastka.SetText(QString::number(window.QPop["ACASTKA"].AsInt() - 1));
    window.eRozSplatnost.SetText("30.06.2027");
    window.Save();
  }
  void Consolidate() {
    TFPopEditVQ window({ .Fee = AnyFee("PIDENT = 1 and TYP <> 'XKONSOL'"), .Editable = true });
    // Fee 10 is the consolidation fee the first test sets up. The step goes on only while exactly
    // one of its instalments is not in state F; otherwise the window closes unsaved.
    if (Value("select count(*) from POPSPLATKY where IDPOP = 10 and STAV <> 'F'").toInt() != 1) return;
    window.QPop["STAV"].Set("K");
    window.cbbKonsol.SetItemIndex(1);
    window.Save();
  }
  void Remove() {
    // A cancelled fee in state O drops out of PaidByHandOfAll, and what was paid on it by hand
    // disappears from the comparison too.
    ByHand = true;
    CancelFee(AnyFee("TYP <> 'XKONSOL'"));
  }
  void SplitFee() { SplitFeeIntoTwoFees(AnyFee("TYP = 'XSAMO'"), SplitRule::Formula); }
  void Compute() {
    RunObligationBatch();
    CheckInstalments();
    CheckRefunds();
  }

  // A new request or, as often, an older one that gets its day of delivery or another decision.
  void Review() {
    // Act puts the faculty back once the step is over, so nothing needs restoring here.
    CurrentFaculty = InstallationCode;
    const int fee = AnyOf("select ID from POPLATKY where TYP <> 'XKONSOL' and STAV in ('S', 'F')");
    const int older = AnyOf("select ID from POPREZKUM where POPID = " + QString::number(fee));
    // Multiplying by 0 or 1 opens a new request or the older one; if there is no older one, both
    // draws give 0, a new request.
    WorkInWindow([&] { OtevriPoprezkum({ .Fee = fee, .Payer = 1, .Request = Below(2) * older, .Editable = true }); },
                 [&](TForm& window) {
                   // The request is reached through the data source of one bound field, so changes
                   // go into the same record the window saves.
                   Dataset& request = *Part<TDBEdit>(window, "EditULICE").Source()->Data();
                   request["DDORUCENI"].Set(Clock().date());
                   if (older == 0 || Below(2)) {
                     request["ROZREKTORA"].Set(QString("S2OPX").mid(Below(5), 1));
                     // Nothing, a third, two thirds or all of a random amount, which need not fit
                     // the fee.
                     request["RRSNIZENO"].SetMoney(Below(4) * Amount() / 3);
                     for (const char* date : { "DPODATELNA", "DROZHODNUTI", "RRODLOZENO" })
                       request[date].Set(Clock().date());
                   }
                   Part(window, "bOK").Click();
                 });
  }
  // The caller owns the optional the window is built in, and the returned pointer is good only as
  // long as that lives. It is null when no fee matches. The faculty is set first because the
  // window is created under it.
  TFPopEditVQ* AnyDetail(std::optional<TFPopEditVQ>& window, const QString& also = "1 = 1") {
    const int fee = AnyOf("select ID from POPLATKY where STAV <> 'O' and TYP <> 'XKONSOL' and " + also);
    if (Below(2)) CurrentFaculty = InstallationCode;
    return fee ? &window.emplace(FeeDetailRequest{ .Fee = fee, .Editable = true }) : nullptr;
  }
  void EditFee() {
    std::optional<TFPopEditVQ> shown;
    TFPopEditVQ* window = AnyDetail(shown);
    if (!window) return;
    window->QPop["POZNAMKA"].Set(QString::number(Below(1000)));
    // A draw of 4 matches no case and leaves just the note changed.
    switch (Below(5)) {
      case 0:
        window->QPop["ACASTKA"].SetMoney(Below(2) * Amount());
        break;
      case 1:
        window->QPop["SP1SPLATNOSTR"].Set(QDate(2027, 1 + Below(12), 1));
        break;
      case 2:
        window->bNebudeVymahan.Click();
        break;
      case 3:
        window->QPop["STAV"].Set(QString("SFXN").mid(Below(4), 1));
        break;
    }
    if (window->QPop["NEPLATNA"].IsNull()) window->QPop["NEPLATNA"].Set(Clock().date());
    window->Save();
  }
  void PayByHand() {
    // With instalments switched on, EditInstalment covers payments by hand, and this step ends
    // before it sets ByHand.
    if (InstalmentsAreOn()) return;
    ByHand = true;
    std::optional<TFPopEditVQ> shown;
    TFPopEditVQ* window = AnyDetail(shown, "STAV in ('S', 'F')");
    if (!window) return;
    TDBEdit& edit = Below(3) ? window->dbUhrazeno : window->DBaSplaceno;
    if (edit.ReadOnly() || !edit.OnEnter) return;
    // No real focus moves in a test, so the handlers for entering and leaving the field are called
    // directly, with the change between them as when a clerk types.
    edit.OnEnter(&edit);
    &edit == &window->dbUhrazeno ? window->QPop["UHRAZENO"].SetMoney(Below(3) * window->QPop["ACASTKA"].AsMoney() / 2)
    : Below(2)                   ? window->QPop["SP1SPLACENO"].Set(Clock().date())
                                 : window->QPop["SP1SPLACENO"].Clear();
    edit.OnExit(&edit);
    if (window->QPop["UHRAZENO"].AsMoney() != 0 && window->QPop["DUHRAZENO"].IsNull())
      window->QPop["DUHRAZENO"].Set(Clock().date());
    window->Save();
  }
  void EditInstalment() {
    ByHand = true;
    std::optional<TFPopEditVQ> shown;
    TFPopEditVQ* window = AnyDetail(shown, "POCETSPLATEK > 0 and STAV in ('S', 'F')");
    if (!window || !HasRow(window->QSplatky)) return;
    window->QSplatky.GoTo(Below(size_t(window->QSplatky.Count())));
    window->bSplUpravit.Click();
    Dataset& instalment = window->QSplatky;
    if (!instalment.Editing()) return;
    // Nothing, half or all of the instalment; the day of payment below is set only when the whole
    // sum is there.
    instalment["UHRAZENO"].SetMoney(Below(3) * instalment["CASTKA"].AsMoney() / 2);
    const bool settled = instalment["UHRAZENO"].AsMoney() >= instalment["CASTKA"].AsMoney();
    instalment["DUHRAZENO"].Set(Clock().date());
    settled ? instalment["DSPLACENO"].Set(Clock().date()) : instalment["DSPLACENO"].Clear();
    // Sometimes the state F is claimed whatever was paid, and Imbalances must still hold
    // afterwards.
    if (Below(3) == 0) instalment["STAV"].Set("F");
    window->btnSplOK.Click();
    // If the row is still being edited after OK, the change was not taken and is given up.
    if (instalment.Editing()) window->btnSplCancel.Click();
  }
  void SetStates() {
    // Both draws may give the same fee, or 0 when none is open.
    const QVariantList fees{ AnyFee("TYP <> 'XKONSOL'"), AnyFee("TYP <> 'XKONSOL'") };
    switch (Below(4)) {
      case 0:
        // ByHand stays false here, so a change of state that altered the sum paid by hand would
        // fail the test.
        return SetFeeStates(fees, QString("NFX").mid(Below(3), 1), QString("XN").mid(Below(2), 1));
      case 1:
        ByHand = true;
        return RemoveFees(fees);
      case 2:
        ByHand = true;
        return MarkFeesPaid(fees);
    }
  }

  std::array<QList<Money>, 2> exported_;  // of the crown and of the euro account
  std::mt19937 dice_;
  std::array<TFParovaniVQ, 2> clerks_;
};

// Lists each broken rule with the id concerned; an empty text means that the books balance.
QString Imbalances(FeeHouse& house) {
  // Instalments must add up to ACASTKA; a fee without any gives a null sum and passes. State F
  // needs full payment and S forbids it: 799 of 800 in F is listed, and so is 800 of 800 in S.
  // Links may not use more than the payment holds. Fee 10 is 90000 plus what the fees in state K
  // still owe, so one of 800 with 300 paid makes it 90500. A payer has at most one SDE fee per
  // period outside states O and N.
  return house.All(R"(
    select 'instalments', ID from POPLATKY f
     where round(ACASTKA - (select sum(CASTKA) from POPSPLATKY where IDPOP = f.ID), 2) <> 0
        or SP2CASTKA is not null and round(CASTKA - SP1CASTKA - SP2CASTKA, 2) <> 0
    union all
    select 'state', ID from POPLATKY
     where nvl(SP1STAV, 'S') in ('S', 'Z') and (STAV = 'F' and nvl(UHRAZENO, 0) < ACASTKA or STAV = 'S' and nvl(UHRAZENO, 0) >= ACASTKA)
    union all
    select 'payment', p.ID from FISPRIJ p
     where CASTKA < (select round(sum()" +
                   kUsedOfPayment + R"(), 2) from FISMEZI m where m.ID_FIS = p.ID)
    union all
    select 'consolidation', ID from POPLATKY
     where ID = 10 and ACASTKA <> (select round(90000 + nvl(sum(ACASTKA - nvl(UHRAZENO, 0)), 0), 2) from POPLATKY where STAV = 'K')
    union all
    select 'period', PIDENT from POPLATKY where TYP = 'SDE' and STAV not in ('O', 'N') group by PIDENT, PLATNOSTOD having count(*) > 1)");
}

// What was paid of each fee beyond its payments.
QString PaidByHandOfAll() {
  QStringList fees;
  for (Dataset& fee : Rows("select ID, UHRAZENO from POPLATKY where STAV <> 'O' order by ID")) {
    // With 800 paid and 500 of it from linked payments, 300 was paid by hand. A negative
    // difference means that the links hold more than the fee shows, which the tests look for as a
    // bar followed by a minus.
    const Money byHand = fee["UHRAZENO"].AsMoney() - GetPairedSum(fee["ID"].AsInt());
    if (byHand != 0) fees << fee["ID"].Text() + "|" + MoneyText(byHand);
  }
  return fees.join("; ");
}

// Every fee takes a note, and every open one a payment, which can be taken back.
void CheckWaysOut(FeeHouse& house) {
  for (Dataset& fee : Rows("select * from POPLATKY where STAV <> 'O' and TYP <> 'XKONSOL' order by ID")) {
    const int id = fee["ID"].AsInt();
    CAPTURE(house.Fee(id, "TYP, STAV, SP1STAV, CASTKA, ACASTKA, UHRAZENO, DUHRAZENO, SP1SPLACENO"));
    CAPTURE(house.Instalments(id));
    {
      // The inner block closes the window before the payment part locks the same fee.
      TFPopEditVQ window({ .Fee = id, .Editable = true });
      window.QPop["POZNAMKA"].Set("note");
      REQUIRE(window.Save());
    }
    if (fee["STAV"].Text() != "S") continue;
    // Reading a null UHRAZENO as 0 lets a fee count as restored whether the payment's removal
    // leaves null or 0 behind.
    const QString before = house.Fee(id, "STAV, SP1STAV, nvl(UHRAZENO, 0)");
    house.AddPayment(900'000 + id, MoneyText(OwedOf(fee)).replace(',', '.'));
    // The fee may be in EUR, so the payment is given the same currency before the two are paired.
    house.Run(QString("update FISPRIJ set CASTKA_MENA = '%1' where ID = %2").arg(fee["MENA"].Text()).arg(900'000 + id));
    const PaymentKey payment{ 900'000 + id, CurrentFaculty };
    QueryRows stored = LockedFee(id);
    REQUIRE(Refusal([&] {
              PairPayments({ ListedFeeOf(stored), { { payment, OwedOf(fee), fee["MENA"].Text() } } });
            }) == "");
    REQUIRE(house.Fee(id, "STAV") == "F");
    // A link is cancelled by its payment and the day of pairing, so that day is read back from the
    // stored row.
    QueryRows links = Rows("select * from FISMEZI where ID_FIS = :PAYMENT", { { "PAYMENT", payment.Id } });
    CancelLinks(id, { { payment, links["DSPAROVANI"].AsDate() } });
    REQUIRE(house.Fee(id, "STAV, SP1STAV, nvl(UHRAZENO, 0)") == before);
  }
}

}  // namespace

TEST_CASE("fees: the money adds up after every step of many days") {
  std::set<QString> states;
  std::string texts;
  int links = 0;
  for (unsigned day = 0; day < 20; ++day) {
    const char* instalments = day % 2 ? "A" : "N";
    FeeHouse house(
        "delete from POPLATKY; update STUDIUM set SDSTUPR = '15.09.2021', SDSTAV = '15.09.2021' where SIDENT <= 2");
    ShownMessages said({ "Ano" });
    house.Switch(15010, 1, instalments);
    house.Switch(19633, 0, "N");
    house.AddFee(10, 1, "XKONSOL", "90000");
    // One instalment over the full 90000 makes the consolidation fee balance before the first
    // step.
    InsertInstalment(10, QDate(2027, 1, 1), 90000'00);
    {
      Office office(2026 + day);
      // Mishaps have a generator of their own, so drawing them does not shift the office's
      // choices.
      std::mt19937 mishaps(21 + day);
      QString byHand = PaidByHandOfAll();
      for (int step = 0; step < 60; ++step) {
        {
          std::optional<FailingStatement> failing;
          // In a quarter of the steps a statement between the 1st and the 24th is made to fail.
          // The block ends before the checks, whose own queries must run undisturbed.
          if (mishaps() % 4 == 0) failing.emplace(house, int(1 + mishaps() % 24));
          office.Act();
        }
        CAPTURE(day);
        CAPTURE(step);
        // A step broken off halfway must not leave its transaction open, or the next one would
        // work inside it.
        REQUIRE_FALSE(MainSession().InWriteTransaction());
        REQUIRE(Imbalances(house) == "");
        // Takes the new state and keeps the old one for comparison; only steps that set ByHand may
        // make the two differ.
        const QString before = std::exchange(byHand, PaidByHandOfAll());
        if (!office.ByHand) REQUIRE(byHand == before);
        REQUIRE_FALSE(byHand.contains("|-"));
      }
      // Loads both accounts once more without mishaps, which makes up for loads that failed during
      // the day. After that each credit must be stored exactly once.
      for (const bool euro : { false, true }) office.LoadExported(euro);
      CHECK(house.Value("select count(*) from FISPRIJ where NAZEV_UCTU = 'Banka'").toInt() == office.ExportedCredits());
    }
    CAPTURE(day);
    CheckWaysOut(house);
    links += house.Value("select count(*) from FISMEZI").toInt();
    for (const QString& state : house.Rows("select distinct STAV from POPLATKY")) states.insert(state);
    texts += said.Take();
  }
  // These last checks make sure that the random work reached what it is meant to test: enough
  // links, six different states, and a clerk told that somebody else had changed the data. They
  // look at all days together, as a single day may miss some.
  CHECK(links > 30);
  CHECK(states.size() == 6);
  CHECK(texts.find("mezitím změnil někdo jiný") != std::string::npos);
}

// Works like the test above, but on fees of applications and without failing statements. After
// each step it also compares the flag UPLATBA of both applications with what AdmissionPaymentOf
// works out from the fees.
TEST_CASE(
    "fees: the money of applicants adds up after every step, and their applications say whether it is all there") {
  for (unsigned day = 0; day < 12; ++day) {
    FeeHouse house("delete from POPLATKY; update PRIHLASKA set UPLATBA = 'N'");
    const ShownMessages said({ "Ano" });
    RunningProgram = 'U';
    house.SetParameters("PAPOPLATKYPR = 'A'");
    house.Switch(15010, 1, day % 2 ? "A" : "N");
    house.Switch(19633, 0, "N");
    // Two applications with three types each take the numbers 20 to 25, so there is no fee 10 at
    // the start for the consolidation rule to apply to.
    int fee = 20;
    for (const int application : { 1, 2 }) {
      for (const char* type : { "UPRIZ", "XNOSTRI", "XCZVZ" }) house.AddFee(fee++, application, type, "800");
    }
    house.Run("update POPLATKY set VYROZUMENI = 'U'");
    Office office(day);
    // Starts empty because nothing has been paid on the new fees yet.
    QString byHand;
    for (int step = 0; step < 60; ++step) {
      office.Act();
      CAPTURE(day);
      CAPTURE(step);
      REQUIRE(Imbalances(house) == "");
      const QString before = std::exchange(byHand, PaidByHandOfAll());
      if (!office.ByHand) REQUIRE(byHand == before);
      REQUIRE_FALSE(byHand.contains("|-"));
      for (Dataset& row : Rows("select UIDENT, UPLATBA from PRIHLASKA where UIDENT <= 2")) {
        const QString flag = AdmissionPaymentOf(row["UIDENT"].AsInt());
        // An empty result gives no flag to compare with, so the stored one is left unchecked.
        if (!flag.isEmpty()) REQUIRE(row["UPLATBA"].Text() == flag);
      }
    }
  }
}
