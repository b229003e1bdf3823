// Two clerks work at random on the same fees and payments, and now and then a statement fails. The money must add up
// after every step.
#include <random>

#include "common/sql/statements.h"
#include "domain/fees/bank_payments.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/bulk_fee_run.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_splitting.h"
#include "domain/fees/instalments.h"
#include "domain/fees/pairing_window.h"
#include "domain/fees/reminder_states.h"
#include "failing_statement.h"
#include "fee_house.h"
#include "platform/house.h"

namespace {

class Office {
 public:
  explicit Office(unsigned seed) : dice_(seed) {
    for (TFParovaniVQ& clerk : clerks_) {
      clerk.cbVyrizene.SetChecked(true);
      clerk.cbPoplatekPlneUhrazeny.SetChecked(true);
      clerk.Prepare({}, false);
    }
  }

  void Act() {
    static constexpr void (Office::*kActions[])() = { &Office::Pair,        &Office::Pair,        &Office::Pair,
                                                      &Office::PairSeveral, &Office::Unpair,      &Office::Unpair,
                                                      &Office::Generate,    &Office::Receive,     &Office::LoadFromBank,
                                                      &Office::Split,       &Office::Split,       &Office::Merge,
                                                      &Office::Reduce,      &Office::Consolidate, &Office::Remove,
                                                      &Office::SplitFee,    &Office::Compute };
    ErrorsShown([this] { Refusal([this] { (this->*kActions[Below(std::size(kActions))])(); }); });
  }

 private:
  int Below(size_t limit) { return int(dice_() % limit); }
  Money Amount() { return 1 + Below(5000'00); }
  int AnyOf(const QString& query) {
    QueryRows rows = Rows(query + " order by 1");
    if (!rows.Empty()) rows.GoTo(Below(size_t(rows.Count())));
    return rows.Fields()[0]->AsInt();
  }
  int AnyFee(const QString& also = "1 = 1") { return AnyOf("select ID from POPLATKY where STAV = 'S' and " + also); }

  // His lists are often older than what the other one has done.
  TFParovaniVQ& Clerk() {
    TFParovaniVQ& clerk = clerks_[size_t(Below(2))];
    if (Below(3) > 0 || !clerk.QPlatby.Active() || !clerk.QPoplatky.Active()) {
      clerk.bOmezPop.Click();
      clerk.bOmezPlat.Click();
    }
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
    if (HasRow(clerk.QParovani)) clerk.dbParovani.SelectRow(Below(size_t(clerk.QParovani.Count())));
    (Below(3) ? clerk.bFMjeden : clerk.bFMvse).Click();
    clerk.bFMzmiz.Click();
  }
  void Generate() {
    const QDate today = Clock().date();
    BulkFeeRun run({ .Type = "XSAMO",
                     .Currency = "CZK",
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
  void LoadFromBank() {
    BankPayment payment{ .Credited = QDate(2026, 12, 1), .Amount = Amount(), .VariableSymbol = "26002" };
    payment.Id = payment.IdOf(Below(20));
    FeeCandidates candidates;
    candidates.ComparesAmounts = false;
    const int fee = candidates.Propose(payment);
    SaveBankPayment(payment, { &candidates, fee ? std::vector{ fee } : std::vector<int>() });
  }
  void Split() {
    if (!InstalmentsAreOn()) return SplitIntoTwoInstalments(AnyFee());
    TFPopEditVQ window({ .Fee = AnyFee(), .Editable = true });
    if (!HasRow(window.QSplatky)) return window.btnChybiSplatka.Click();
    window.QSplatky.Last();
    window.eRozdelitNa.SetText(QString::number(Below(8)));
    window.bSplRozdelit.Click();
  }
  void Merge() {
    TFPopEditVQ window({ .Fee = AnyFee("POCETSPLATEK > 1"), .Editable = true });
    if (!HasRow(window.QSplatky)) return;
    for (int i = 0; i < 3; ++i) window.gSplatky.SelectRow(Below(size_t(window.QSplatky.Count())));
    window.bSplSloucit.Click();
    if (window.QSplatky.Editing()) window.btnSplOK.Click();
  }
  // The rector's decision; a fee with a calendar must refuse it.
  void Reduce() {
    TFPopEditVQ window({ .Fee = AnyFee("TYP = 'XSAMO' and ACASTKA - nvl(UHRAZENO, 0) > 2"), .Editable = true });
    if (!window.QPrezk1.Editing()) return;
    window.QPrezk1["DROZHODNUTI"].Set(Clock().date());
    window.eRozCastka.SetText(QString::number(window.QPop["ACASTKA"].AsInt() - 1));
    window.eRozSplatnost.SetText("30.06.2027");
    window.Save();
  }
  void Consolidate() {
    TFPopEditVQ window({ .Fee = AnyFee("PIDENT = 1 and TYP <> 'XKONSOL' and CASTKA = ACASTKA"), .Editable = true });
    if (Value("select count(*) from POPSPLATKY where IDPOP = 10 and STAV <> 'F'").toInt() != 1) return;
    window.QPop["STAV"].Set("K");
    window.cbbKonsol.SetItemIndex(1);
    window.Save();
  }
  void Remove() { CancelFee(AnyFee("TYP <> 'XKONSOL'")); }
  void SplitFee() { SplitFeeIntoTwoFees(AnyFee("TYP = 'XSAMO'"), SplitRule::Formula); }
  void Compute() {
    RunObligationBatch();
    CheckInstalments();
    CheckRefunds();
  }

  std::mt19937 dice_;
  std::array<TFParovaniVQ, 2> clerks_;
};

QString Imbalances(FeeHouse& house) {
  return house.All(R"(
    select 'instalments', ID from POPLATKY f
     where round(ACASTKA - (select sum(CASTKA) from POPSPLATKY where IDPOP = f.ID), 2) <> 0
        or SP2CASTKA is not null and round(CASTKA - SP1CASTKA - SP2CASTKA, 2) <> 0
    union all
    select 'links', ID from POPLATKY f
     where decode(STAV, 'O', 0, nvl(UHRAZENO, 0)) <> (select nvl(sum(POUZITO), 0) from FISMEZI where ID_DLUH = f.ID)
    union all
    select 'state', ID from POPLATKY
     where UHRAZENO > ACASTKA or STAV = 'F' and UHRAZENO < ACASTKA or STAV = 'S' and UHRAZENO = ACASTKA
    union all
    select 'payment', ID from FISPRIJ p where CASTKA < (select sum(POUZITO) from FISMEZI where ID_FIS = p.ID)
    union all
    select 'consolidation', ID from POPLATKY
     where ID = 10 and ACASTKA <> (select round(90000 + nvl(sum(CASTKA - nvl(UHRAZENO, 0)), 0), 2) from POPLATKY where STAV = 'K')
    union all
    select 'period', PIDENT from POPLATKY where TYP = 'SDE' and STAV <> 'O' group by PIDENT, PLATNOSTOD having count(*) > 1)");
}

}  // namespace

TEST_CASE("fees: the money adds up after every step of a long day") {
  for (const char* instalments : { "N", "A" }) {
    FeeHouse house(
        "delete from POPLATKY; update STUDIUM set SDSTUPR = '15.09.2021', SDSTAV = '15.09.2021' where SIDENT <= 2");
    ShownMessages said({ "Ano" });
    house.Switch(15010, 1, instalments);
    house.Switch(19633, 0, "N");
    house.AddFee(10, 1, "XKONSOL", "90000");
    InsertInstalment(10, QDate(2027, 1, 1), 90000'00);
    Office office(2026);
    std::mt19937 mishaps(21);
    for (int step = 0; step < 400; ++step) {
      {
        std::optional<FailingStatement> failing;
        if (mishaps() % 4 == 0) failing.emplace(house, int(1 + mishaps() % 24));
        office.Act();
      }
      CAPTURE(instalments);
      CAPTURE(step);
      REQUIRE_FALSE(MainSession().InWriteTransaction());
      REQUIRE(Imbalances(house) == "");
    }
    CHECK(house.Value("select count(*) from FISMEZI").toInt() > 10);
    CHECK(house.Value("select count(distinct STAV) from POPLATKY").toInt() == 4);
    CHECK(said.Take().find("mezitím změnil někdo jiný") != std::string::npos);
  }
}
