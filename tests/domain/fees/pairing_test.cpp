/*
 * Checks how payments are matched with fees: what gets paid, which questions stop a clerk, and
 * what cancelling a link gives back. The tests either click through the window by way of Clerk, or
 * call PairPayments, CancelLinks and their kin directly with rows read through LockedFee. A
 * FeeHouse takes the rows that a test adds and reads the outcome back, while ShownMessages holds
 * the prepared answers to questions and collects the texts shown. Globals such as RunningProgram
 * and InstallationCode are set after the house has been made. Sums passed as Money count
 * hundredths, so 500'00 is 500, whereas AddFee and AddPayment take decimal text.
 */
#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_splitting.h"
#include "domain/fees/generic_pairing.h"
#include "domain/fees/instalment_calendar.h"
#include "domain/fees/instalments.h"
#include "domain/fees/pairing_window.h"
#include "domain/fees/payment_records.h"
#include "domain/fees/reminder_states.h"
#include "failing_statement.h"
#include "fee_house.h"

namespace {

// The pairing window itself, driven as a clerk would drive it. An empty fee opens it as from the
// menu, a fee's number as from the detail of that fee. Prepare comes before Show, and the
// destructor closes the window, so a Clerk in an inner block is gone before the next one opens.
// Several may also be open at once, as in the test of two clerks.
struct Clerk : TFParovaniVQ {
  explicit Clerk(const QString& fee = {}) {
    Prepare(fee, false);
    Show();
  }
  ~Clerk() override { Close(); }
  // Puts both lists on the wanted rows and ends the test when either is not listed. It changes no
  // filter, so after a pairing or a search that shortened a list, the test has to click bOmezPop
  // or bOmezPlat first.
  void Choose(qint64 payment, int fee) {
    REQUIRE(QPlatby.Locate({ "ID" }, { QString::number(payment) }));
    REQUIRE(QPoplatky.Locate({ "ID" }, { QString::number(fee) }));
  }
  // Returns the error text of the click, empty when there was none. The notice of success and the
  // questions are not in it: they are collected by ShownMessages and read with said.Take().
  std::string Pair() {
    return ErrorsShown([this] { bSparuj.Click(); });
  }
};

// Compared with what said.Take() returns, as Pair() gives an empty text on success. Tables of
// expected texts hold its c_str(), which stays valid because the constant outlives each test.
const std::string kPaired = "Párování bylo úspěšné.";

}  // namespace

TEST_CASE("pairing: a payment pays as much as the fee owes, with and without instalments") {
  // Fee is what house.Fee(10) gives: state, state of the first part, sum paid. Links lists
  // payment|fee|sum used. A payment of 500 gives a fee of 300 just 300, and one of 200 leaves the
  // fee open with 200 paid. A typed 150,5 is read with a decimal comma. Typing 201 of a payment of
  // 200 is refused, as is a payment of -50, and then the sum paid stays empty, not 0.
  const struct {
    const char *Type, *Payment, *Use, *Fee, *Links;
  } cases[] = {
    { "XSAMO", "500", "", "F|Z|300", "1|10|300" },
    { "XSAMO", "200", "", "S|S|200", "1|10|200" },
    { "XSAMO", "200", "150,5", "S|S|150.5", "1|10|150.5" },
    { "XSAMO", "200", "201", "S|S|", "" },
    { "XSAMO", "-50", "", "S|S|", "" },
  };
  // The outcome must be the same whether instalments are kept in a calendar of their own or not,
  // so one table serves both settings.
  for (const char* instalments : { "N", "A" }) {
    FeeHouse house;
    ShownMessages said;
    house.Switch(15010, 1, instalments);
    for (const auto& each : cases) {
      CAPTURE(instalments);
      CAPTURE(each.Payment);
      // The house is kept for the whole table, so fee 10, its calendar, the payments and the links
      // are removed before each case. Otherwise a sum used in the case before would shorten the
      // next one.
      house.Run("delete from FISMEZI; delete from FISPRIJ; delete from POPSPLATKY; delete from POPLATKY where ID = 10");
      house.AddFee(10, 1, each.Type, "300");
      house.AddPayment(1, each.Payment);
      Clerk clerk;
      // When the case gives no sum, the field stays as the window has it, and the pairing takes as
      // much as the fee owes and the payment has.
      if (*each.Use) clerk.ePouzij.SetText(each.Use);
      CHECK(clerk.Pair() == (*each.Links ? "" : "Špatně vyplněná částka pro spárování."));
      CHECK(house.Fee(10) == each.Fee);
      CHECK(house.Links() == each.Links);
    }
  }
}

TEST_CASE("pairing: at the other installations each half of a fee is paid by a payment of its own") {
  FeeHouse house;
  ShownMessages said;
  InstallationCode = Settings().InstallationB;
  house.Switch(15010, 1);
  house.AddFee(10, 1, "SDE", "1000");
  // Makes two halves of 500 out of the 1000, each with a state and a due date of its own. Each
  // payment below is 500, exactly one half.
  SplitIntoTwoInstalments(10);
  // Each call inserts a new payment, hence a new number every time, even after links were
  // cancelled. The fee is read again just before pairing, because the payment before has changed
  // its states and its sum paid.
  const auto pay = [&](int payment) {
    house.AddPayment(payment, "500");
    QueryRows fee = LockedFee(10);
    PairPayments({ ListedFeeOf(fee), { { { payment, "90010" }, 500'00, "CZK" } } });
    return house.Fee(10, "STAV, SP1STAV, SP2STAV, UHRAZENO, to_char(ASPLATNOST, 'DD.MM.')");
  };
  const QString halves = house.Fee(10, "to_char(SP1SPLATNOSTR, 'DD.MM.'), to_char(SP2SPLATNOSTR, 'DD.MM.')");
  // Once the first half is paid, the due date of the whole fee moves on to that of the second, and
  // the view of debts shows the same day. section('|', 1) is the second date, section('|', 0, 0)
  // the first.
  CHECK(pay(1) == "S|Z|S|500|" + halves.section('|', 1));
  CHECK(house.Value("select to_char(SPLATNE, 'DD.MM.') from DLUZNE_POPLATKY where ID = 10") == halves.section('|', 1));
  CancelAllLinks(10);
  // Cancelling opens the first half again and must also bring the due date back to it. Were it
  // left on the second half, the debt would look due later than it is.
  CHECK(house.Fee(10, "SP1STAV, to_char(ASPLATNOST, 'DD.MM.')") == "S|" + halves.section('|', 0, 0));
  pay(4);
  CHECK(pay(2).startsWith("F|Z|Z|1000"));
  // Payments 4 and 2 have settled both halves, so a third 500 finds nothing to pay and is refused.
  CHECK(Refusal([&] { pay(3); }).startsWith("Nespárováno"));
  CancelAllLinks(10);
  CHECK(house.Fee(10, "STAV, to_char(ASPLATNOST, 'DD.MM.')") == "S|" + halves.section('|', 0, 0));
  // The half marked by hand has no link and no payment behind it. A single 500 must then settle
  // the fee, and the sum paid comes to 1000: 500 for the half marked by hand and 500 from payment
  // 5.
  house.Run("update POPLATKY set SP1STAV = 'Z', SP1SPLACENO = sysdate where ID = 10");  // as it is entered by hand
  CHECK(pay(5).startsWith("F|Z|Z|1000"));
}

TEST_CASE("pairing: the first half of an old fee, of which only the day is known, stays paid in its calendar") {
  FeeHouse house;
  const ShownMessages said;
  house.Switch(15010, 1);
  house.AddFee(10, 1, "SDE", "1000");
  // The sum paid is left unset on purpose: the state Z of the first half and its day are the only
  // traces of the money. Since the statement has no where clause, it changes all fees in the
  // house.
  house.Run(R"(
    update POPLATKY set SP1CASTKA = 500, SP2CASTKA = 500, SP1STAV = 'Z', SP1SPLACENO = date '2026-11-20', SP2STAV = 'S')");
  house.AddPayment(1, "500");
  QueryRows fee = LockedFee(10);
  PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, 500'00, "CZK" } } });
  CHECK(house.Fee(10) == "F|Z|1000");
  CancelAllLinks(10);
  // One row of the calendar as sum|paid|state. Cancelling takes back just the 500 of the linked
  // payment. The 500 known from the old half stays, so the instalment of 1000 is partly paid,
  // state C, and not open.
  CHECK(house.Instalments(10) == "1000|500|C");
}

TEST_CASE("pairing: a fee of an application that is paid in instalments keeps what was paid when they are changed") {
  FeeHouse house;
  const ShownMessages said;
  RunningProgram = 'U';
  house.Switch(15010, 1);
  house.AddFee(10, 1, "XNOSTRI", "700");
  house.AddPayment(1, "350");
  BeginInstalmentCalendar(10);
  // Looks the number up at each call, by order of due date and counted from zero. Splitting
  // changes the rows of the calendar, so a number kept from before might not be the one wanted.
  const auto instalment = [&](int number) {
    return house.Rows("select ID from POPSPLATKY where IDPOP = 10 order by DSPLATNOSTI").value(number).toInt();
  };
  SplitInstalment(10, instalment(0), { .Parts = 2, .FirstDue = QDate(2026, 12, 31) });
  QueryRows fee = LockedFee(10);
  PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, 350'00, "CZK" } } });
  CHECK(house.Fee(10) == "S|S|350");
  CHECK(house.Instalments(10) == "350|350|F; 350|0|S");
  // Instalment 0 holds the 350 that were paid, so the open one is split here. The sum paid of the
  // fee must come through the change untouched, and the cancelling after it must still find the
  // 350 to take back.
  SplitInstalment(10, instalment(1), { .Parts = 2, .FirstDue = QDate(2027, 1, 31) });
  CHECK(house.Fee(10) == "S|S|350");
  CancelAllLinks(10);
  CHECK(house.Fee(10) == "S|S|0");
}

TEST_CASE("pairing: a payment of December is also found in January by its day and month") {
  FeeHouse house;
  // The clock has to be set before the window is opened. The payments are dated by their numbers,
  // 1.12. and 2.12. of 2026. A date typed without a year must not be taken as one of the current
  // year 2027, or nothing would be found. With 2027 typed out, an empty list is right.
  house.SetNow("2027-01-05 08:00:00");
  for (const int payment : { 1, 2 }) house.AddPayment(payment, "100");
  Clerk clerk;
  for (const auto& [typed, found] : { std::pair("2.12.", "2"), { "1.12", "1" }, { "2.12.2027", "" } }) {
    clerk.ePripsano.SetText(typed);
    clerk.bOmezPlat.Click();
    CHECK(Column(clerk.dbPlatby, "ID") == found);
  }
}

TEST_CASE("pairing: several payments, another currency, and undoing link by link") {
  FeeHouse house;  // whose switches are those of a new installation
  ShownMessages said({ "Ano" });
  house.AddFee(10, 1, "SDE", "250");
  for (const int payment : { 1, 2, 3 }) house.AddPayment(payment, "100");
  // Same number as the first payment but another faculty. A payment is known by number and faculty
  // together, so these 999 must not turn up in the list or in the links.
  house.AddPayment(1, "999", "90020");
  Clerk clerk;
  // Searches afresh, switches to paying from several payments and selects them all. The search
  // comes first so that the window works with the currency that was just changed in the table.
  const auto pairAll = [&] {
    clerk.bOmezPlat.Click();
    clerk.rgZdroj.SetItemIndex(1);
    clerk.dbPlatby.SelectAll();
    return clerk.Pair();
  };
  house.Run("update FISPRIJ set CASTKA_MENA = 'EUR' where ID = 2");
  // One of the three payments is in euros, and that stops the whole selection: the two in crowns
  // are not linked either.
  CHECK(pairAll() == "Nevyplněná nebo neshodná měna platby a poplatku!! Nespárováno.");
  CHECK(house.Links() == "");
  house.Run("update FISPRIJ set CASTKA_MENA = 'CZK'");
  CHECK(pairAll() == "");
  // The payments are used in order until the 250 are covered: 100, 100 and 50. The third keeps a
  // rest of 50 and is the only one still listed.
  CHECK(house.Links() == "1|10|100; 2|10|100; 3|10|50");
  CHECK(Column(clerk.dbPlatby, "CZBYVA") == "50");
  {
    Clerk fromFee("10");  // which has left the other lists
    CHECK(Column(fromFee.dbPoplatky, "ID") == "10");
  }

  // The other choice of this list shows the payments that are used up. Payment 3 still has 50 and
  // does not belong there.
  clerk.rgJakePlatby.SetItemIndex(1);
  clerk.bOmezPlat.Click();
  CHECK(Column(clerk.dbPlatby, "ID") == "1 2");
  clerk.cbVyrizene.SetChecked(true);
  clerk.bOmezPop.Click();
  clerk.bZrusit.Click();
  // Rows count from zero, so this is the link of payment 3 with its 50. What remains is 250 - 50 =
  // 200, and the day of payment falls back to the 2nd, that of the latest payment still linked.
  clerk.dbParovani.SelectRow(2);
  clerk.bFMjeden.Click();
  CHECK(house.Fee(10, "STAV, SP1STAV, UHRAZENO, to_char(DUHRAZENO, 'DD'), SP1STAVPOV") == "S|S|200|02|Y");
  clerk.bFMvse.Click();
  // The two texts are joined so that one check covers both: the sum paid is 0, its date is empty,
  // and no link follows.
  CHECK(house.Fee(10, "UHRAZENO, DUHRAZENO") + house.Links() == "0|");
}

TEST_CASE("pairing: the second of two clerks is refused and sees the new state") {
  FeeHouse house;
  ShownMessages said;
  house.AddFee(10, 1, "XSAMO", "300");
  house.AddFee(11, 2, "XSAMO", "300");
  house.AddPayment(1, "400");
  Clerk first;
  Clerk second;
  first.Choose(1, 10);
  second.Choose(1, 11);
  // Both windows have loaded payment 1 with its 400 still whole. The first uses 300, so what the
  // second one shows is out of date, and its click must write nothing. The refusal also loads the
  // current state, so the same clerk's next click pays fee 11 with the remaining 100, without
  // choosing again.
  first.Pair();
  second.Pair();
  CHECK(said.Take() == kPaired + "\nPlatbu nebo poplatek mezitím změnil někdo jiný. Nic se nezapsalo.");
  second.Pair();
  CHECK(house.Links() == "1|10|300; 1|11|100");
}

TEST_CASE("pairing: when a settled fee has left the list, the rest of the payment goes to nobody else unasked") {
  FeeHouse house;
  ShownMessages said({ "Ne" });
  for (const int fee : { 10, 11 }) house.AddFee(fee, fee - 9, "XSAMO", "300");
  house.AddPayment(1, "700");
  {
    Clerk clerk;
    clerk.Choose(1, 10);
    // After the first click fee 10 is settled and the list stands on fee 11 of another study, with
    // 400 left of the payment. Further clicks must not spend this rest. Once the clerk has
    // searched for fees himself, the same click pays fee 11, although the prepared answer is Ne.
    for (int click = 0; click < 3; ++click) clerk.Pair();
    CHECK(house.Links() == "1|10|300");
    clerk.bOmezPop.Click();
    clerk.Pair();
    CHECK(house.Links() == "1|10|300; 1|11|300");
  }
  {  // but the next payment pays the next fee when it bears its symbols, perhaps a variable one alone
    // Three payments and three fees of one study. Payment 6 and fee 17 have no specific symbol and
    // share just the variable one, 10001. Each click settles a pair and the lists move on: 2 to
    // 12, 3 to 13, 6 to 17, with no question that Ne could stop.
    for (const int fee : { 12, 13, 17 }) house.AddFee(fee, 1, "XSAMO", "300");
    for (const int payment : { 2, 3, 6 }) house.AddPayment(payment, "300");
    house.Run(
        "update POPLATKY set VARS = '10001', SPECSYMB = null where ID = 17;"
        "update FISPRIJ set VAR_SMB = '10001', SPEC_SMB = null where ID = 6");
    Clerk clerk;
    clerk.Choose(2, 12);
    for (int click = 0; click < 3; ++click) clerk.Pair();
    CHECK(house.Links() == "1|10|300; 1|11|300; 2|12|300; 3|13|300; 6|17|300");
  }
  {  // unless several participants of a course owe theirs under the same ones
    // Fees 14 to 16 belong to studies 1 to 3 but bear the same symbols. These no longer tell whose
    // money payment 5 is, so the second click leaves it unpaired.
    for (const int fee : { 14, 15, 16 }) house.AddFee(fee, fee - 13, "XKURZ", "300");
    for (const int payment : { 4, 5 }) house.AddPayment(payment, "300");
    house.Run("update POPLATKY set SPECSYMB = '1'");
    Clerk clerk;
    clerk.Choose(4, 14);
    for (int click = 0; click < 2; ++click) clerk.Pair();
    CHECK(house.Links() == "1|10|300; 1|11|300; 2|12|300; 3|13|300; 4|14|300; 6|17|300");
  }

  // The other pairing window has to keep the same rule. With each payment at 300 and no specific
  // symbols, three clicks may settle one fee and not three.
  InstallationCode = Settings().InstallationD;
  house.Run(
      "delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S';"
      "update FISPRIJ set CASTKA = 300, SPEC_SMB = null");
  OpenManualPairing();
  TForm& window = *FindForm("FParovani");
  for (int click = 0; click < 3; ++click) ErrorsShown([&] { Part(window, "bSparuj").Click(); });
  CHECK(house.Value("select count(*) from POPLATKY where STAV = 'F'") == "1");
  window.Close();
  // Handles what closing the window has left in the queue while the house still exists.
  ProcessMessages();
}

TEST_CASE("pairing: what was typed and not searched yet pairs nobody else's payment or fee unasked") {
  FeeHouse house;
  ShownMessages said({ "Ne" });
  for (const int fee : { 10, 11 }) house.AddFee(fee, fee - 9, "XSAMO", fee == 10 ? "700" : "300");
  house.AddPayment(1, "700");
  house.AddPayment(2, "300");
  house.Run("update FISPRIJ set SPEC_SMB = null");
  Clerk clerk;
  // eCena narrows the payments and eCastka the fees, but only once their search buttons are
  // clicked. Until then the lists stand on payment 1 and fee 10, both 700, while the field says
  // 300. Pairing must not use rows that contradict what was typed. After both searches the same
  // click links payment 2 with fee 11.
  clerk.eCena.SetText("300");
  clerk.Pair();
  clerk.bOmezPlat.Click();
  clerk.eCastka.SetText("300");
  clerk.Pair();
  CHECK(house.Links() == "");
  clerk.bOmezPop.Click();
  clerk.Pair();
  CHECK(house.Links() == "2|11|300");

  // The list of payments moves on to the next one, and its fee is searched for.
  house.AddFee(12, 2, "XSAMO", "300");
  house.AddPayment(3, "300");
  house.Run("update FISPRIJ set SPEC_SMB = null");
  // Just the sum on the side of payments is cleared. The 300 typed for the fees still holds, and
  // fee 12, which costs 300, passes it.
  clerk.eCena.SetText({});
  for (TButton* search : { &clerk.bOmezPlat, &clerk.bOmezPop }) search->Click();
  clerk.Choose(3, 12);
  clerk.Pair();
  // After payment 3 the list stands on payment 1 with 700. Searching for fees of 700 is the
  // clerk's own choice, so the pairing goes through although nothing but the sum ties them.
  clerk.eCastka.SetText("700");
  clerk.bOmezPop.Click();
  clerk.Pair();
  CHECK(house.Links() == "1|10|700; 2|11|300; 3|12|300");
}

TEST_CASE("pairing: of several fees or payments of one person the one that fits by its symbol and sum is found first") {
  FeeHouse house;
  for (const int fee : { 10, 11, 12 }) house.AddFee(fee, 1, "XSAMO", fee == 12 ? "700" : "300");
  for (const int payment : { 1, 2, 3 }) house.AddPayment(payment, payment == 3 ? "700" : "300");
  // All three fees and payments are of one study and share the specific symbol. Fee 10 and payment
  // 1 are told apart by the variable symbol 58, fee 12 and payment 3 by the sum of 700, and 11 and
  // 2 are what is left.
  house.Run("update POPLATKY set VARS = '58' where ID = 10; update FISPRIJ set VAR_SMB = '58' where ID = 1");
  Clerk clerk;
  clerk.rgDohledej.SetItemIndex(TFParovaniVQ::BySpecific);
  for (const int pair : { 1, 2, 3 }) {
    CAPTURE(pair);
    // The search by specific symbol has replaced the list of fees, so it is loaded anew before
    // Choose looks for the next one.
    clerk.bOmezPop.Click();
    clerk.Choose(pair, 9 + pair);
    clerk.bHledejP.Click();
    CHECK(clerk.QPoplatky["ID"].AsInt() == 9 + pair);
    clerk.bHledejL.Click();
    CHECK(clerk.QPlatby["ID"].AsInt() == pair);
  }
  house.Switch(15009, 0);
  house.AddFee(13, 2, "XSAMO", "300");
  // Two ways to fee 13 of study 2. NOVAKOVA JANA must find Nováková and not stop at Novák, without
  // regard to accents and capitals. By amount, more than one fee costs 300, and the specific
  // symbol 2 of payment 2 decides.
  house.Run(R"(
    update OSOBA set OPRIJMENI = 'Novák' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1);
    update OSOBA set OPRIJMENI = 'Nováková' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 2);
    update POPLATKY set SPECSYMB = null where ID = 10;
    update FISPRIJ set NAZEV_UCTU = 'NOVAKOVA JANA', VAR_SMB = null, SPEC_SMB = null where ID = 1;
    update FISPRIJ set SPEC_SMB = '2' where ID = 2)");
  for (const auto& [payment, search] : { std::pair(1, TFParovaniVQ::ByName), { 2, TFParovaniVQ::ByAmount } }) {
    CAPTURE(payment);
    clerk.Prepare({}, false);
    // Sorting by name would put Novák before Nováková. The search has to bring the best match to
    // the front even when the clerk has sorted the list before.
    clerk.dbPoplatky.OnTitleClick(*clerk.dbPoplatky.FindColumn("JMENO"));
    clerk.Choose(payment, 10);
    clerk.rgDohledej.SetItemIndex(search);
    clerk.bHledejP.Click();
    CHECK(clerk.QPoplatky["ID"].AsInt() == 13);
  }
  house.Run(R"(
    update OSOBA set OPRIJMENI = 'Novák', OJMENO = decode(OIDENT, (select SOIDENT from STUDIUM where SIDENT = 2), 'Petr', 'Adam')
     where OIDENT in (select SOIDENT from STUDIUM where SIDENT in (1, 2));
    update FISPRIJ set SPEC_SMB = null, NAZEV_UCTU = decode(ID, 1, 'NOVAK ADAM', 'NOVAK PETR'))");
  clerk.Prepare({}, false);
  for (const auto& [payment, search] :
       { std::pair(2, TFParovaniVQ::ByName), { 1, TFParovaniVQ::ByName }, { 2, TFParovaniVQ::ByVariable } }) {
    CAPTURE(payment);
    CAPTURE(search);
    // Novák Adam has the fees 10 to 12, Novák Petr has 13. As one surname fits both, the first
    // name has to decide. For Adam it does not matter which of his fees comes first, so the checks
    // ask only whether it is 13, and in the other direction only whether it is payment 1.
    const int fee = payment == 2 ? 13 : 12;
    clerk.rgDohledej.SetItemIndex(search);
    clerk.bOmezPop.Click();
    clerk.Choose(payment, fee);
    clerk.bHledejP.Click();
    CHECK((clerk.QPoplatky["ID"].AsInt() == 13) == (payment == 2));
    clerk.Choose(payment, fee);
    clerk.bHledejL.Click();
    CHECK((clerk.QPlatby["ID"].AsInt() == 1) == (payment == 1));
  }
  clerk.Prepare("13", false);  // from its detail, after the search before
  // Order of fit for fee 13, which costs 300 and belongs to Petr: payment 2 has his name and the
  // sum, payment 3 his name but 700, payment 1 the sum but Adam's name.
  CHECK(Column(clerk.dbPlatby, "ID") == "2 3 1");
  // Payment 2 must stay first on weaker evidence. At first it has no variable symbol, then the
  // number 2 stands in the variable symbol instead of the specific one and the name on the account
  // says nothing.
  for (const char* own : { "VAR_SMB = null", "VAR_SMB = '2', SPEC_SMB = '54', NAZEV_UCTU = 'Josef'" }) {
    house.Run(
        QString("update FISPRIJ set NAZEV_UCTU = 'Stavby' where ID = 3; update FISPRIJ set %1 where ID = 2").arg(own));
    clerk.Prepare("13", false);
    CHECK(clerk.QPlatby["ID"].AsInt() == 2);
  }
  // A click on the title replaces the order of fit by that of the sums: 300, 300, 700.
  clerk.dbPlatby.OnTitleClick(*clerk.dbPlatby.FindColumn("CASTKA"));
  CHECK(Column(clerk.dbPlatby, "ID") == "1 2 3");
}

TEST_CASE("pairing: whoever has applied again pays for the new application that is due first, not for those of later") {
  // All applications are given to one person. The first is for 2026 and dates from December 2025,
  // the second is for 2027 from 2.12.2026, the third for 2026 from 4.12.2026. The payments below
  // bear the days of their numbers, so each falls between two of these dates.
  FeeHouse house(R"(
    delete from POPLATKY;
    update PRIHLASKA set UOIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 1), UFAK = '90010', UPLATBA = 'N',
                         USKR = decode(UIDENT, 2, '2027', '2026'),
                         UDPRIHL = decode(UIDENT, 2, date '2026-12-02', 3, date '2026-12-04', date '2025-12-01'))");
  RunningProgram = 'U';
  ShownMessages said({ "Ne" });
  for (const int fee : { 10, 11, 12 }) house.AddFee(fee, fee - 9, "UPRIZ", "800");
  house.Run(R"(
    update POPLATKY set SPECSYMB = '1', SP1SPLATNOSTR = decode(ID, 11, date '2027-03-03', 12, date '2026-12-18', SP1SPLATNOSTR))");
  for (const int payment : { 1, 3, 5 }) house.AddPayment(payment, "800");
  Clerk clerk;
  clerk.rgDohledej.SetItemIndex(TFParovaniVQ::BySpecific);
  // Payment 1 of 1.12. comes before the later two applications and goes to fee 10. On 3.12. the
  // second application exists, so fee 11 is meant. On 5.12. both new ones exist, and fee 12, due
  // on 18.12., goes before fee 11, due on 3.3.2027.
  for (const auto& [payment, fee] : { std::pair(1, 10), { 3, 11 }, { 5, 12 } }) {
    CAPTURE(payment);
    clerk.bOmezPop.Click();
    clerk.Choose(payment, 10);
    clerk.bHledejP.Click();
    CHECK(clerk.QPoplatky["ID"].AsInt() == fee);
  }
  house.Run("update POPLATKY set SP1SPLATNOSTR = date '2026-11-30'; update POPLATKY set STAV = 'F' where ID = 12");
  clerk.bHledejP.Click();
  CHECK(clerk.QPoplatky["ID"].AsInt() == 11);        // late
  house.Run("update POPLATKY set TYP = 'XNOSTRI'");  // each year recognises anew
  clerk.bOmezPop.Click();
  clerk.Choose(3, 10);
  clerk.Pair();
  CHECK(said.Take().find("na rok 2027") != std::string::npos);
  house.Run("update POPLATKY set TYP = 'UPRIZ'");
  // Each payment is tried on fee 10 after the other one was searched for. Payment 3 belongs to the
  // application for 2027, is asked about and stays unpaired. Payment 1 came before that
  // application and pays at once. The answer must not be carried over from one to the other.
  for (const auto& [payment, links] : { std::pair(3, ""), { 1, "1|10|800" } }) {  // whichever was searched by the other
    clerk.bOmezPop.Click();
    clerk.Choose(payment, 10);
    clerk.Pair();
    CHECK(house.Links() == links);
    CHECK((said.Take().find("na rok 2027") != std::string::npos) == (payment == 3));
  }
  house.Run("update PRIHLASKA set UDPRIHL = date '2027-11-15' where UIDENT = 2");
  clerk.bOmezPop.Click();
  clerk.Choose(3, 11);
  clerk.Pair();
  CHECK(said.Take().find("na rok 2026") != std::string::npos);  // it came a year before
  house.Run("update PRIHLASKA set UDPRIHL = date '2026-12-02' where UIDENT = 2");
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', UHRAZENO = null;
    update PRIHLASKA set USKR = '2027', UZASTAVENEPRIJRIZ = decode(UIDENT, 1, 'A', 'N'))");
  clerk.bOmezPop.Click();
  clerk.Choose(5, 10);
  clerk.Pair();
  CHECK(said.Take().find("na rok 2027") != std::string::npos);
  clerk.bHledejP.Click();
  CHECK(clerk.QPoplatky["ID"].AsInt() == 11);  // not that of the withdrawn one

  // An application waiting on the web is tied to the person by the birth number. It was sent on
  // 4.12. at 0.6 of the day, which is 14:24. Payment 5 came after it and is asked about, payment 3
  // came before it and pays fee 10.
  house.Run(R"(
    delete from POPLATKY where ID > 10; update POPLATKY set SP1STAV = 'S';
    update PRIHLASKA set USKR = '2026', UZASTAVENEPRIJRIZ = 'N';
    insert into WUCHA (UIDENT, USKR, UPLATNA, UFAK, URODC, UDUZAVRENO)
    select 7001, '2027', 'A', '90010', ORODC, date '2026-12-04' + 0.6 from OSOBA
     where OIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 1))");
  for (const auto& [payment, links] :
       { std::pair(5, ""), { 3, "3|10|800" } }) {  // sent with that on the web, or before
    clerk.bOmezPop.Click();
    clerk.Choose(payment, 10);
    clerk.Pair();
    CHECK(house.Links() == links);
    CHECK((said.Take().find("webová přihláška 7001 na rok 2027") != std::string::npos) == (payment == 5));
  }
  // He got his own number only after he had paid under that of the web application.
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null;
    update PRIHLASKA set UWEBID = decode(UIDENT, 1, 7001, 7000 + UIDENT); update FISPRIJ set SPEC_SMB = '7001')");
  clerk.bOmezPop.Click();
  clerk.Choose(5, 10);
  clerk.bHledejP.Click();
  CHECK(Column(clerk.dbPoplatky, "ID") == "10");
  house.AddFee(13, 2, "UPRIZ", "800");
  house.Run("update PRIHLASKA set UOIDENT = (select max(OIDENT) from OSOBA) where UIDENT = 2");
  // By variable symbol the fee of another applicant is found, too. Fee 10 still comes first,
  // because the web number points to it, and paying fee 13 instead has to be asked about.
  clerk.rgDohledej.SetItemIndex(TFParovaniVQ::ByVariable);
  clerk.Choose(5, 10);
  clerk.bHledejP.Click();
  CHECK(Column(clerk.dbPoplatky, "ID") == "10 13");
  clerk.bOmezPop.Click();
  clerk.Choose(5, 13);
  clerk.Pair();
  CHECK(said.Take().starts_with("Symboly platby patří k jinému neuhrazenému poplatku: "));
}

TEST_CASE("pairing: a fee is not paid unasked after the study has ended, nor before an earlier one like it") {
  // Rows is an SQL change that makes the case, Asked the start of the question expected, empty
  // when the fee is paid at once. Fee 11 is due on 31.5.2027, after the like fee 10. An earlier
  // fee counts as like it only with the same sum and the same study: 200 instead of 300, or study
  // 2, and nothing is asked. A study that ended in September 2026 is asked about, one that ended
  // in November is not, and neither is a copying fee of a former student.
  const struct {
    int Fee;
    const char *Rows, *Asked;
  } cases[] = {
    { 10, "", "" },
    { 11, "", "Stejný poplatek se splatností už 30.11.2026 zůstane" },
    { 11, "update POPLATKY set ACASTKA = 200 where ID = 10", "" },
    { 11, "update POPLATKY set PIDENT = 2 where ID = 10", "" },
    { 10, "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-09-25'", "Studium skončilo 25.09.2026, poplatek je na" },
    { 10, "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-11-25', SSKR = '2026', SDZAPIS = date '2026-09-20'",
      "" },
    { 12, "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-09-25'", "" },  // of a former student
  };
  for (const auto& each : cases) {
    CAPTURE(each.Rows);
    FeeHouse house;
    ShownMessages said({ "Ne" });
    for (const int fee : { 10, 11 }) house.AddFee(fee, 1, "XSAMO", "300");
    house.AddFee(12, 1, "XKOPIE", "300");
    house.Run(QString("update POPLATKY set ASPLATNOST = date '2027-05-31' where ID = 11;") + each.Rows);
    house.AddPayment(1, "300");
    Clerk clerk;
    clerk.Choose(1, each.Fee);
    clerk.Pair();
    CHECK(said.Take().starts_with(*each.Asked ? each.Asked : kPaired));
    // The prepared answer is Ne, so a question means no link, and a case without a question must
    // have paid the chosen fee.
    CHECK(house.Links() == (*each.Asked ? QString() : QString("1|%1|300").arg(each.Fee)));
  }
}

TEST_CASE("pairing: money sent for somebody else's open fee pays no other one unasked") {
  FeeHouse house;
  ShownMessages said({ "Ne" });
  for (const int fee : { 10, 11 }) house.AddFee(fee, fee - 9, "XSAMO", "300");
  house.AddFee(12, 1, "XKOPIE", "300");
  house.Run("update POPLATKY set VARS = '58' where ID = 12");
  for (const int payment : { 1, 2 }) house.AddPayment(payment, "300");
  Clerk clerk;
  // Returns what was shown. As questions are answered with Ne, a question also means that the
  // payment is still unused and can serve the next check.
  const auto pair = [&](int payment, int fee) {
    clerk.Choose(payment, fee);
    clerk.Pair();
    return said.Take();
  };
  // Ends with a semicolon so that further statements can be appended. It gives fee 10 the variable
  // symbol 10001 and fee 11 10002, and the payments 10001 with no specific symbol. Money bearing
  // it is thus meant for fee 10, with or without a specific symbol on the fees. The third variant
  // turns it round: one variable symbol for both and the specific one decides.
  const QString ownVariable =
      "update FISPRIJ set VAR_SMB = '10001', SPEC_SMB = null;"
      "update POPLATKY set VARS = '1000' || PIDENT where ID in (10, 11);";
  for (const QString& symbols : { ownVariable, ownVariable + "update POPLATKY set SPECSYMB = null where ID in (10, 11)",
                                  QString("update POPLATKY set VARS = '54', SPECSYMB = PIDENT where ID in (10, 11);"
                                          "update FISPRIJ set VAR_SMB = '54', SPEC_SMB = '1'") }) {
    house.Run(symbols);
    CHECK(pair(1, 11).starts_with("Symboly platby patří k jinému neuhrazenému poplatku: "));
    CHECK(house.Links() == "");
  }
  // An applicant's is no fee of a study, and may be paid too late. What was paid of a void fee is returned.
  for (const QString state : { "F", "N", "O", "X", "S" }) {
    CAPTURE(state);
    house.Run("update POPLATKY set TYP = 'UPRIZ', STAV = '" + state + "' where ID = 10");
    clerk.bNeniPoplatek.Click();
    CHECK(said.Take().starts_with("Symboly nebo název účtu patří k neuhrazenému poplatku: ") ==
          QString("XS").contains(state));
    if (state != "F") CHECK(pair(1, 12).find("(přihláška)") != std::string::npos);
  }
  house.Run("update PRIHLASKA set UOIDENT = (select SOIDENT from STUDIUM where SIDENT = 2) where UIDENT = 1");
  CHECK(pair(1, 11).find("(přihláška)") != std::string::npos);  // his own fee, but not that of his study
  house.Run("update POPLATKY set SPECSYMB = '1' where ID = 11");
  CHECK(pair(1, 12).find("(studium)") != std::string::npos);  // he owes both, and this one is somebody else's
  house.Run("update POPLATKY set SPECSYMB = '2' where ID = 11");
  house.Run("update POPLATKY set TYP = 'XSAMO' where ID = 10");
  CHECK(pair(1, 12) == kPaired);  // his other fee
  house.Run("update POPLATKY set STAV = 'F' where ID = 10");
  clerk.bOmezPop.Click();
  clerk.bOmezPlat.Click();
  CHECK(pair(2, 11).starts_with("Symboly platby patří k jinému už uhrazenému poplatku: "));
  // Moves the link made a moment ago to payment 2 and raises that one to 600. It has then paid 300
  // and has 300 left, exactly fee 11, and this rest may go there without a question.
  house.Run("update FISPRIJ set CASTKA = 600 where ID = 2; update FISMEZI set ID_FIS = 2");
  clerk.bOmezPlat.Click();
  CHECK(pair(2, 11) == kPaired);  // what is left of it, or sent for two
  // Whoever has applied on the web mostly pays before he has a fee, or comes back when he pays too late.
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null;
    update POTYPX set VARS = '41' where KOD = 'UPRIZ';
    update FISPRIJ set VAR_SMB = '41', SPEC_SMB = '7001' where ID = 1;
    insert into WUCHA (UIDENT, USKR, UPLATNA, URODC, UPRIJMENI, UJMENO)
    values (7001, '2027', 'A', '0905101017', 'Nová', 'Eva'))");
  // The changes add up. Payment 1 bears the number of a web application, which first waits and
  // then is cancelled, and both times the question names its sender. When application 3 has taken
  // it over and owes no fee, nothing stands against fee 11.
  for (const auto& [change, known] : { std::pair("", "Nová Eva (nepřevzatá webová přihláška 7001 na rok 2027)"),
                                       { "update WUCHA set UZRUSENO = 'A'", "Nová Eva (zrušená webová přihláška" },
                                       { "update PRIHLASKA set UWEBID = 7001 where UIDENT = 3", kPaired.c_str() } }) {
    house.Run(change);
    clerk.bOmezPop.Click();
    clerk.bOmezPlat.Click();
    CHECK(pair(1, 11).find(known) != std::string::npos);
  }
  CHECK(house.Links() == "1|11|300");
  // His fee of last year was marked as paid by hand.
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null, TYP = 'XSAMO', VARS = '54', SPECSYMB = '1';
    update POPLATKY set STAV = 'F', UHRAZENO = 300, VZNIK = date '2026-10-01' where ID = 10;
    update FISPRIJ set VAR_SMB = '54', SPEC_SMB = '1')");
  // Both fees are of the same type and sum. Against a fee of 2027 the one settled by hand in 2026
  // shows that the symbols may belong to the old one, so it is asked about. Fees made on the same
  // day give no such hint. The asked case comes first, as the other one uses up the payment.
  for (const char* made : { "2027-10-01", "2026-10-01" }) {
    house.Run(QString("update POPLATKY set VZNIK = date '%1' where ID = 12").arg(made));
    clerk.bOmezPop.Click();
    clerk.bOmezPlat.Click();
    CHECK((pair(1, 12).find("poplatek ze dne 01.10.2026") != std::string::npos) == QString(made).startsWith("2027"));
  }
  // All fees for one student's longer study have one day of origin.
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null where ID <> 10;
    update POPLATKY set TYP = 'SDE', PLATNOSTOD = date '2027-10-01' where ID = 12)");
  clerk.bOmezPop.Click();
  clerk.bOmezPlat.Click();
  CHECK(pair(1, 12).find("poplatek ze dne 01.10.2026") != std::string::npos);
  // Without a specific symbol, the name of the account tells whose money it is.
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null, VARS = '54';
    update OSOBA set OPRIJMENI = 'Černý', OJMENO = 'Petr' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1);
    update OSOBA set OPRIJMENI = 'Novák', OJMENO = 'Adam' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 2);
    update FISPRIJ set VAR_SMB = '54', SPEC_SMB = null, NAZEV_UCTU = 'CERNY PETR')");
  // Fee 11 is of Novák Adam. CERNY PETR is the debtor of the other fees, so his money is asked
  // about, and so is marking it as no fee. NOVAK PETR shares the surname with Adam, as a parent
  // may, and pays without a question.
  for (const auto& [account, known] :
       { std::pair("CERNY PETR", "Černý Petr (studium)"), { "NOVAK PETR", kPaired.c_str() } }) {
    house.Run(QString("update FISPRIJ set NAZEV_UCTU = '%1'").arg(account));
    clerk.bOmezPop.Click();
    clerk.bOmezPlat.Click();
    clerk.bNeniPoplatek.Click();
    CHECK((said.Take().find("Černý Petr") != std::string::npos) == QString(account).startsWith("CERNY"));
    CHECK(pair(1, 11).find(known) != std::string::npos);
  }
  // Not only parents have the same surname.
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null;
    update OSOBA set OPRIJMENI = 'Novák' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1))");
  // Now both debtors are called Novák, and the surname speaks for neither. The whole name Novák
  // Petr points to the other student, Novák Adam to the one who owes fee 11.
  for (const auto& [account, known] :
       { std::pair("NOVAK PETR", "Novák Petr (studium)"), { "NOVAK ADAM", kPaired.c_str() } }) {
    house.Run(QString("update FISPRIJ set SPEC_SMB = '88', NAZEV_UCTU = '%1'").arg(account));  // nobody's
    clerk.bOmezPop.Click();
    clerk.bOmezPlat.Click();
    CHECK(pair(1, 11).find(known) != std::string::npos);
  }
  // Nor does the whole name tell them apart when both have the same one.
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null;
    update OSOBA set OJMENO = 'Adam' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1))");
  for (const char* known : { "může být platba i za někoho jiného: Novák Adam (studium)", kPaired.c_str() }) {
    clerk.bOmezPop.Click();
    clerk.bOmezPlat.Click();
    CHECK(pair(1, 11).find(known) != std::string::npos);
    // Serves the second round: the account of the payment becomes the one recorded for the student
    // of fee 11, which settles whose money it is though the names are equal.
    house.Run(R"(
      update OSOBA set OUCET = '12', OBANKA = '0100' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 2);
      update FISPRIJ set CISLO_UCTU = '12/0100')");
  }
  // Of several debtors with a parent's surname, only the sum or a payment before tells who is meant.
  house.Run(R"(
    update OSOBA set OPRIJMENI = 'Nováková', OJMENO = 'Eva' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1);
    update FISPRIJ set SPEC_SMB = null, NAZEV_UCTU = 'NOVAK JOSEF', CISLO_UCTU = '77/0100')");
  for (
      const auto& [change, known] :
      { std::pair("", "může být platba i za někoho jiného: Nováková Eva (studium)"),
        { "update POPLATKY set ACASTKA = 500 where ID <> 11", kPaired.c_str() },
        { "update POPLATKY set ACASTKA = 300; insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI) values (2, '90010', 11, sysdate)",
          kPaired.c_str() },
        { "update OSOBA set OPRIJMENI = 'Kos' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 2)",
          "může být platba i za někoho jiného: Nováková Eva (studium)" } }) {
    // Each round starts with open fees and no links, then adds its change. Others owing 500 leave
    // fee 11 as the only one of 300. An earlier payment linked to fee 11 speaks for it, too. The
    // sums are put back to 300 in that round, so the last one tests the surname alone: once this
    // student is called Kos, the money of Novák points to Nováková.
    house.Run(QString("delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null; ") +
              change);
    clerk.bOmezPop.Click();
    clerk.bOmezPlat.Click();
    CHECK(pair(1, 11).find(known) != std::string::npos);
  }
  clerk.rgDohledej.SetItemIndex(TFParovaniVQ::ByName);  // a father is found for his daughter, too
  clerk.bHledejP.Click();
  CHECK(Column(clerk.dbPoplatky, "ID") == "10 12");
  clerk.rgDohledej.SetItemIndex(TFParovaniVQ::Nothing);
  // Nor does an applicant whose application waits on the web have to give it.
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null, VARS = '41';
    update FISPRIJ set VAR_SMB = '41', NAZEV_UCTU = 'Malý Jan';
    insert into WUCHA (UIDENT, USKR, UPLATNA, URODC, UPRIJMENI, UJMENO)
    values (7002, '2027', 'A', '0905101028', 'Malá', 'Iva'))");
  for (const char* known : { "Malá Iva (nepřevzatá webová přihláška 7002", kPaired.c_str() }) {
    clerk.bOmezPop.Click();
    // A waiting application for Malá is recognised from the account of Malý, without a specific
    // symbol. In the second round the account is of Kos, the surname of the student who owes fee
    // 11, and the money is taken as his.
    clerk.bOmezPlat.Click();
    CHECK(pair(1, 11).find(known) != std::string::npos);
    house.Run("update FISPRIJ set NAZEV_UCTU = 'Kos Jan'");
  }
  // A student may pay before anybody has charged him.
  house.Run(R"(
    delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null, VARS = '54';
    update OSOBA set OIDOS = '777', ORODC = '0559021017' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1);
    update FISPRIJ set VAR_SMB = '54', SPEC_SMB = '777')");
  // Each text is put in as the value of VAR_SMB and carries the next assignment with it. The other
  // person's number stands in the specific symbol, then in the variable one, and at last it is a
  // birth number whose leading zero is lost, as in a symbol kept as a number.
  for (const char* symbols :
       { "'54', SPEC_SMB = '777'", "'777', SPEC_SMB = null", "'559021017', SPEC_SMB = null" /* a birth number */ }) {
    // When fee 11 bears 777 itself, the symbol is its own and nothing is asked. With 2 the number
    // still belongs to another person, who need not owe a fee under it.
    for (const char* own : { "2", "777" }) {
      house.Run(QString("delete from FISMEZI; update FISPRIJ set VAR_SMB = %1;"
                        "update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null, SPECSYMB = '%2' where ID = 11")
                    .arg(symbols, own));
      clerk.bOmezPop.Click();
      clerk.bOmezPlat.Click();
      CHECK(pair(1, 11).starts_with("Symbol platby je číslem jiné osoby: Nováková Eva") == (QString(own) == "2"));
    }
    house.Run("delete from FISMEZI; update POPLATKY set SPECSYMB = '2' where ID = 11");
    clerk.bOmezPlat.Click();
    clerk.bNeniPoplatek.Click();
    CHECK(said.Take().find("patří k neuhrazenému poplatku: Nováková Eva (studium)") != std::string::npos);
  }
  // The price list may have one symbol for all who pay for a course.
  house.Run(
      "delete from FISMEZI; update POPLATKY set STAV = 'S', SP1STAV = 'S', UHRAZENO = null, SPECSYMB = '1';"
      "update FISPRIJ set VAR_SMB = '54', SPEC_SMB = '1'");
  clerk.bOmezPop.Click();
  clerk.bOmezPlat.Click();
  CHECK(pair(1, 11) == kPaired);
}

TEST_CASE("pairing: money that went back, and a payment in another currency") {
  FeeHouse house;
  ShownMessages said({ "Ano" });
  // Both settings are set to the faculty of the payments: one for negative payments, one for
  // payments in a currency other than the fee's.
  SettingsForTests().NegativePaymentFaculty = SettingsForTests().MixedCurrencyFaculty = "90010";
  house.SetParameters("PAZAPORNEPLATBY = 'A'");
  house.AddFee(10, 1, "XSAMO", "2500");
  house.AddPayment(1, "100");
  house.AddPayment(2, "-500");
  house.Run("update FISPRIJ set CASTKA_MENA = 'EUR' where ID = 1");
  Clerk clerk("S10");
  // Fee 10 is settled by the first pairing and has to stay listed, or Choose(2, 10) could not find
  // it.
  clerk.cbVyrizene.SetChecked(true);
  clerk.cbPoplatekPlneUhrazeny.SetChecked(true);
  clerk.bOmezPop.Click();
  clerk.Choose(1, 10);
  clerk.Pair();
  CHECK(said.Take().starts_with("Vybraná platba má k sobě nespárovanou zápornou platbu!"));
  // The 100 euros cover the 2500 crowns in full. The negative payment then takes 500 crowns off,
  // which opens the fee again with 2000 paid.
  CHECK(house.Fee(10) == "F|Z|2500");
  clerk.Choose(2, 10);
  clerk.Pair();
  CHECK(house.Fee(10) == "S|S|2000");
  CancelAllLinks(10);
  CHECK(house.Fee(10) == "S|S|0");

  // True as long as a negative payment waits beside payment 1. Cancelling has freed the -500
  // again, so it waits. The mark V takes it out of account, but a new payment of the same size,
  // 500, brings the doubt back until that one is marked, too.
  const auto waits = [] { return HasUnpairedNegativePayment({ 1, "90010" }); };
  CHECK(waits());
  house.Run("insert into FISNEPAROVAT (FNID, FNFAKULTA, FNTYP) values (2, '90010', 'V')");
  CHECK_FALSE(waits());  // an overpaid sum went back
  house.AddPayment(3, "500");
  CHECK(waits());  // else the payment that it returned may be the chosen one
  house.Run("insert into FISNEPAROVAT (FNID, FNFAKULTA, FNTYP) values (3, '90010', 'V')");
  CHECK_FALSE(waits());
}

TEST_CASE("pairing: a payment and its return leave the fee one after the other, in any order") {
  for (const char* calendar : { "N", "A" }) {
    for (const int first : { 1, 2 }) {
      CAPTURE(calendar);
      CAPTURE(first);
      FeeHouse house;
      const ShownMessages said({ "Ano" });
      house.Switch(15010, 1, calendar);
      house.SetParameters("PAZAPORNEPLATBY = 'A'");
      house.AddFee(10, 1, "XSAMO", "300");
      house.AddPayment(1, "300");
      house.AddPayment(2, "-300");
      // The return is paired before the payment, so the fee goes through -300 on its way to 0. A
      // new window for each one loads the lists as they then stand.
      for (const int payment : { 2, 1 }) {
        Clerk clerk;
        clerk.Choose(payment, 10);
        clerk.Pair();
      }
      REQUIRE(house.Links() == "1|10|300; 2|10|-300");
      const auto unpair = [&](int payment) {
        // A link is named by its payment and the moment it was made, so that moment is read from
        // the table before the link is cancelled.
        QueryRows link = Rows("select DSPAROVANI from FISMEZI where ID_FIS = :ID", { { "ID", payment } });
        CancelLinks(10, { { { payment, CurrentFaculty }, link["DSPAROVANI"].AsDate() } });
        return house.Fee(10);
      };
      // Without the payment just its return is left and the fee stands at -300. It must not be cut
      // off at 0, or the second cancelling would not end at 0. Without the return the fee is paid
      // again.
      CHECK(unpair(first) == (first == 1 ? "S|S|-300" : "F|Z|300"));
      CHECK(unpair(3 - first) == "S|S|0");
    }
  }
}

TEST_CASE("pairing: whose payments are unpaired is said, as the list stands on the next person once a fee is settled") {
  FeeHouse house;
  ShownMessages said({ "Ne" });
  house.Switch(19633, 0, "N");
  house.AddFee(10, 2, "XSAMO", "300");
  house.AddFee(11, 1, "XSAMO", "600");
  for (const int payment : { 1, 2 }) house.AddPayment(payment, "300");
  house.Run("update FISPRIJ set SPEC_SMB = '2' where ID = 2");
  Clerk clerk;
  // Payment 1 covers 300 of the 600 of fee 11, which stays open. Payment 2 settles fee 10, which
  // leaves the list, and so the list ends on fee 11. The heading and the question must name the
  // person of that row and not the one just paid for.
  for (const auto& [payment, fee] : { std::pair(1, 11), { 2, 10 } }) {
    clerk.Choose(payment, fee);
    clerk.Pair();
  }
  said.Take();
  clerk.bZrusit.Click();
  CHECK(clerk.pFismezi.Text() == "Platby spárované s poplatkem: Vzorný Adam (600)");
  clerk.bFMvse.Click();
  CHECK(said.Take() == "Opravdu chcete zrušit všechny platby k tomuto poplatku: Vzorný Adam (600) ?");
  // The question was answered with Ne, so both links are still there.
  CHECK(house.Links() == "1|11|300; 2|10|300");
}

TEST_CASE("pairing: a payment from the euro account, kept in crowns, pays fees in euros") {
  FeeHouse house("delete from POPLATKY; delete from FISPRIJ; delete from FISMEZI");
  ShownMessages said({ "Ano" });
  house.AddFee(10, 1, "XSAMO", "2000");
  house.AddFee(11, 1, "XSAMO", "500");
  // 50688.75 crowns for 2100 euros make 24.1375 crowns to the euro. Fee 10 takes 2000 euros, that
  // is 48275 crowns, and the remaining 2413.75 are worth 100 euros for fee 11.
  house.AddPayment(1, "50688.75");
  house.Run("update POPLATKY set MENA = 'EUR'; update FISPRIJ set AKCE_TEXT = '2100 EUR'");
  const PaymentKey payment{ 1, "90010" };
  for (const int id : { 10, 11 }) {
    QueryRows fee = LockedFee(id);
    // The rest is read again for each fee, since the first pairing has already used most of it.
    PairPayments({ ListedFeeOf(fee), { { payment, LockedPayment(payment)->Rest(), "CZK" } } });
  }
  const QString fees = "select STAV, UHRAZENO from POPLATKY order by ID";
  CHECK(house.All(fees) == "F|2000; S|100");
  CHECK(LockedPayment(payment)->Rest() == 0);
  CancelAllLinks(10);
  CHECK(house.All(fees) == "S|0; S|100");
  // Cancelling returns exactly the crowns that were taken for fee 10, so the payment must not lose
  // or gain by the conversion.
  CHECK(LockedPayment(payment)->Rest() == 48275'00);
}

TEST_CASE("pairing: of two payments in another currency, the one that stays has paid its share") {
  for (const char* instalments : { "N", "A" }) {
    CAPTURE(instalments);
    FeeHouse house;
    ShownMessages said({ "Ano" });
    SettingsForTests().MixedCurrencyFaculty = "90010";
    house.Switch(15010, 1, instalments);
    house.AddFee(10, 1, "XSAMO", "2500");
    house.AddPayment(1, "100");
    house.AddPayment(2, "20");
    house.Run("update FISPRIJ set CASTKA_MENA = 'EUR'");
    const auto pair = [](int payment, Money amount) {
      QueryRows fee = LockedFee(10);
      PairPayments({ ListedFeeOf(fee), { { { payment, "90010" }, amount, "EUR" } } });
    };
    pair(1, 100'00);
    QueryRows fee = LockedFee(10);
    // Has to be read before the update, because FollowTerms compares the fee with these earlier
    // terms. The 100 euros have paid 2500, the rise to 3000 leaves 500 open, and the 20 euros
    // cover them.
    const FeeTerms before = TermsOf(fee);
    house.Run("update POPLATKY set ACASTKA = 3000, CASTKA = 3000, SP1CASTKA = 3000 where ID = 10");
    QStringList notes;
    FollowTerms(10, before, notes);
    pair(2, 20'00);
    REQUIRE(house.Fee(10) == "F|Z|3000");
    const auto made = [](int payment) {
      return Rows("select DSPAROVANI from FISMEZI where ID_FIS = :ID", { { "ID", payment } })["DSPAROVANI"].AsDate();
    };
    CancelLinks(10, { { { 1, "90010" }, made(1) } });
    // With the 100 euros gone, 500 stay as the share of payment 2, and the day of payment is its
    // own, the 2nd. The share must not be worked out anew from the total of 3000.
    CHECK(house.Fee(10, "STAV, SP1STAV, UHRAZENO, to_char(DUHRAZENO, 'DD')") == "S|S|500|02");
    CancelLinks(10, { { { 2, "90010" }, made(2) } });
    CHECK(house.Fee(10) == "S|S|0");
  }
}

TEST_CASE("pairing: the accounting system is told after the commit, and the clerk when it was not") {
  FeeHouse house;
  ShownMessages said;
  InstallationCode = Settings().InstallationB;
  house.Switch(19633, 0);
  house.AddFee(10, 1, "SDE", "500");
  house.AddPayment(999'123'56789'0, "500");
  house.AddPayment(7, "500");
  bool untold = false;
  // Lets the n-th statement fail, one further in each round, so that a failure hits each step of
  // the pairing in turn. The loop ends when the message was queued or when n lies beyond the last
  // statement.
  for (int n = 1;; ++n) {
    Clerk clerk;
    CHECK(Column(clerk.dbPlatby, "ID") == "999123567890");
    bool failed = false;
    {
      const FailingStatement failing(house, n);
      clerk.Pair();
      failed = failing.Reached();
    }
    const bool paired = !house.Links().isEmpty();
    const bool queued = house.Value("select count(*) from FISFRONTA") == "1";
    // Fee and link must agree wherever the failure struck: both written or neither. The clerk is
    // told in just one case, when the pairing stands but the message did not get into the queue.
    CHECK(house.Fee(10, "STAV") == (paired ? "F" : "S"));
    CHECK((said.Take().find("účetnímu systému se to nepodařilo oznámit") != std::string::npos) == (paired && !queued));
    untold |= paired && !queued;
    if (queued || !failed) break;
    if (paired) CancelAllLinks(10);
  }
  // Makes sure that some round did come to that case. Without it the loop could pass and never
  // have tested the warning.
  CHECK(untold);
  // The long number of the payment is taken apart for the message: of 999123567890, 123 goes to
  // uloha and 567890 to id.
  CHECK(
      house.Value("select ZPRAVA from FISFRONTA") ==
      "<sparovani_pohl xmlns=\"/v650/opohl\"><cislo_dokladu>10</cislo_dokladu><ekj_id>1</ekj_id><id_platby><uloha>123</uloha>"
      "<id>567890</id></id_platby><datum>2026-12-21</datum><castka>500</castka><castka_platby/></sparovani_pohl>");
  house.Switch(19633, 0, "N");
  Clerk clerk;
  CHECK(Column(clerk.dbPlatby, "ID") == "7");
}

TEST_CASE("pairing window: searches, filters, marks, and the applicants' restrictions") {
  FeeHouse house("update OSOBA set OUCET = '12', OBANKA = '0100' where OIDENT = 1000002");
  ShownMessages said({ "Ano" });
  house.Switch(15009, 0);
  house.AddFee(10, 1, "XSAMO", "300");
  house.AddFee(11, 2, "XSAMO", "100.3");
  for (const int payment : { 1, 2, 3 }) house.AddPayment(payment, "100.3");
  // Payment 3 is used up by two links, 100.1 + 0.2 = 100.3, and must leave the list with no trace
  // of rounding. The link of payment 1 belongs to faculty 90020, so payment 1 of 90010 is still
  // whole and listed.
  house.Run(R"(
    update FISPRIJ set NAZEV_UCTU = 'PRIKLADNA B.', CISLO_UCTU = '12/0100', TEXT = 'za 26002', SPEC_SMB = '2', AKCE = '7' where ID = 2;
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (3, '90010', 10, sysdate, 100.1);
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (3, '90010', 11, sysdate, 0.2);
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (1, '90020', 1, sysdate, 100.3))");
  {
    Clerk clerk;
    CHECK(Column(clerk.dbPlatby, "ID") == "1 2");
    // Each kind of search has to lead from payment 2 to fee 11 and back. Kinds 2 and 3 fit payment
    // 1 as well, which then comes after the better match. Prepare clears the search before, as the
    // lists would otherwise stay narrowed.
    for (const int search : { 1, 2, 3, 5, 7, 8 }) {
      CAPTURE(search);
      clerk.Prepare({}, false);  // from the menu, after the search before
      CHECK(Column(clerk.dbPlatby, "ID") == "1 2");
      clerk.Choose(2, 11);
      clerk.rgDohledej.SetItemIndex(search);
      clerk.bHledejP.Click();
      clerk.bHledejL.Click();
      CHECK(Column(clerk.dbPoplatky, "ID") == "11");
      CHECK(Column(clerk.dbPlatby, "ID") == (search == 2 || search == 3 ? "2 1" : "2"));
    }
    clerk.bPlatbyKPoplatku.Click();
    CHECK(Column(clerk.dbPlatby, "CZBYVA") == "0");
    CHECK(ErrorsShown([&] { clerk.bNeniPoplatek.Click(); }) == "Platba je použita, není možné ji označit!");
    clerk.bPoplatkyKPlatbe.Click();
    CHECK(Column(clerk.dbPoplatky, "ID") == "11 10");
    // The apostrophes have to reach the query as part of a surname. Were they read as SQL, the
    // condition would hold for each row and the list would not be empty.
    clerk.ePrijmeni.SetText("x' or '1' = '1");
    clerk.bOmezPop.Click();
    CHECK(Column(clerk.dbPoplatky, "ID") == "");
    clerk.eText.SetText("priklad");
    clerk.bOmezPlat.Click();
    clerk.bNeparovat.Click();
    CHECK(house.All("select FNID, FNTYP from FISNEPAROVAT") == "2|N");
    clerk.rgDruhPlatby.SetItemIndex(TFParovaniVQ::NotFees);
    clerk.bVratitDoPlateb.Click();
    CHECK(house.All("select FNID from FISNEPAROVAT") == "");
    // The second click turns the order round, so that 300 comes before 100.3. The next window is
    // expected to open with the same order, 10 before 11.
    clerk.dbPoplatky.OnTitleClick(*clerk.dbPoplatky.FindColumn("ACASTKA"));
    clerk.dbPoplatky.OnTitleClick(*clerk.dbPoplatky.FindColumn("ACASTKA"));
  }
  {
    Clerk again;
    CHECK(Column(again.dbPoplatky, "ID") == "10 11");
    house.Run(
        "update OSOBA set OIDOS = null where OIDENT = 1000002; update FISPRIJ set VAR_SMB = '1000002' where ID = 2");
    again.QPoplatky.Last();
    again.bPredesle.Click();
    CHECK(Column(again.dbPredesle, "ID") == "2");  // he has no number of the registry
    // Changes the installation just for the next click and puts the former one back at the end of
    // the block, before the part about applicants begins.
    const QScopedValueRollback<QString> school(InstallationCode, Settings().InstallationC);
    again.bPredesle.Click();
    CHECK(Column(again.dbPredesle, "ID") == "3 1");  // under the fee's symbol, which is the student's own there
  }

  RunningProgram = 'U';
  // Limits the applicants' payments to the actions 7 and 8. Payment 2 has action 7 and is the only
  // one listed below.
  house.SetParameters("PAPOPAKCEU = '\"7\", \"8\"', PAPOPLATKYPR = 'A'");
  house.Run("update PRIHLASKA set UPLATBA = 'N'; delete from FISMEZI");
  house.AddFee(12, 1, "XNOSTRI", "70");
  {
    Clerk all;
    CHECK(Column(all.dbPoplatky, "ID") == "12 2");  // not those of the study that has the same number
  }
  Clerk clerk("2");
  CHECK(Column(clerk.dbPlatby, "ID") + " " + Column(clerk.dbPoplatky, "JMENO") == "2 Pokusný Gustav");
  clerk.Pair();
  CHECK(house.Value("select UPLATBA from PRIHLASKA where UIDENT = 1") == "C");
  CancelAllLinks(2);
  CHECK(house.Value("select UPLATBA from PRIHLASKA where UIDENT = 1") == "N");
}

TEST_CASE("pairing window: the list of overpaid sums leaves out what was settled") {
  FeeHouse house;
  ShownMessages said({ "Ano" });
  house.AddFee(10, 1, "XSAMO", "300");
  house.AddPayment(1, "500");
  int files = 0;
  // Counts the dialogs and answers false each time, as ++files is never 0, so each one is
  // cancelled and no file is written.
  AtDialog = [&](CommonDialog&) { return ++files == 0; };
  Clerk clerk;
  clerk.Pair();
  clerk.bNenuloveXLS.Click();
  CHECK(files == 1);
  // Of the 500 paid, 200 are left over and make the list. Settling them has to empty it, and the
  // same button then reports an error in place of opening a dialog.
  clerk.cbOznacitPouzitou.SetChecked(true);
  clerk.bVyporadat.Click();
  CHECK(ErrorsShown([&] { clerk.bNenuloveXLS.Click(); }) == "Neexistují nenulové zůstatky.");
  // The function holds a reference to the local counter and must not be left behind when the test
  // ends.
  AtDialog = {};
}

TEST_CASE("pairing: an applicant hears that his fee is paid; one whose money went back is unpaid again") {
  FeeHouse house("delete from POPLATKY; update PRIHLASKA set UPLATBA = 'N'");
  ShownMessages said({ "Ano" });
  RunningProgram = 'U';
  SettingsForTests().NegativePaymentFaculty = "90010";
  house.SetParameters("PAPOPLATKYPR = 'A', PAZAPORNEPLATBY = 'A', PAUCHZAPLMAIL = 'A'");
  house.AddFee(10, 1, "UPRIZ", "800");
  house.Run("update POPLATKY set VYROZUMENI = 'U'");
  const auto pay = [&](qint64 id, const QString& amount) {
    house.AddPayment(id, amount);
    QueryRows fee = LockedFee(10);
    const PaymentKey key{ id, "90010" };
    // The last value marks money that goes back. The flag of the application follows what is paid
    // of the 800: 300 gives C, part of it, back to 0 gives N, and 800 gives A.
    PairPayments({ ListedFeeOf(fee), { { key, LockedPayment(key)->Rest(), "CZK", amount.startsWith('-') } } });
    return house.Value("select UPLATBA from PRIHLASKA where UIDENT = 1");
  };
  CHECK(pay(21, "300") == "C");
  CHECK(pay(22, "-300") == "N");
  CHECK(pay(23, "800") == "A");
  // One mail and no more: the part payment and its return before it have sent none.
  CHECK(house.Rows("select SUBJECT from JOB_MAIL_TEXT").join(' ') == "Poplatek za přihlášku byl uhrazen");
  CancelLinks(10, { { { 23, "90010" }, Value("select DSPAROVANI from FISMEZI where ID_FIS = 23").toDateTime() } });
  CHECK(house.Value("select UPLATBA from PRIHLASKA where UIDENT = 1") == "N");
  CHECK(said.Take().find("Dejte mu vědět, že ho má ještě zaplatit.") != std::string::npos);
  CHECK(pay(26, "800") == "A");
  CHECK(pay(24, "-500") == "C");
  // The state B does not come from a fee, so neither a payment nor the cancelling of all links may
  // change it.
  house.Run("update PRIHLASKA set UPLATBA = 'B'");  // without a fee
  CHECK(pay(25, "-300") == "B");
  CancelAllLinks(10);
  CHECK(house.Value("select UPLATBA from PRIHLASKA where UIDENT = 1") == "B");
}

TEST_CASE("pairing: who pays a fee that made his application unpaid has it paid, whatever the parameter says") {
  struct Case {
    const char *Type, *AlwaysCharging, *Flag;
  };
  // The parameter is empty in all three cases. The payment changes the flag when the faculty is
  // the one set in FacultyCodeA or when the fee is of type XCZVZ, and leaves N for UPRIZ
  // elsewhere. Naming Case in the first element gives the type to the other two.
  for (const auto& [type, alwaysCharging, flag] :
       { Case{ "UPRIZ", "", "N" }, { "UPRIZ", "90010", "A" }, { "XCZVZ", "", "A" } }) {
    FeeHouse house("delete from POPLATKY; update PRIHLASKA set UPLATBA = 'N'; update PARAMS set PAPOPLATKYPR = null");
    ShownMessages said({ "Ano" });
    RunningProgram = 'U';
    SettingsForTests().FacultyCodeA = alwaysCharging;
    house.AddFee(10, 1, type, "800");
    house.Run("update POPLATKY set VYROZUMENI = 'U'");
    house.AddPayment(21, "800");
    QueryRows fee = LockedFee(10);
    PairPayments({ ListedFeeOf(fee), { { { 21, "90010" }, 800'00, "CZK" } } });
    const QString paid = "select UPLATBA from PRIHLASKA where UIDENT = 1";
    CHECK(house.Value(paid) == flag);
    house.Run("update PRIHLASKA set UPLATBA = 'A'");  // where the fee does not tell, a clerk knows better
    CancelAllLinks(10);
    // Cancelling takes the flag back only where paying had set it. In the first case the A entered
    // by hand has to stay.
    CHECK(house.Value(paid) == (*flag == 'A' ? "N" : "A"));
  }
}

TEST_CASE("pairing: a payment that has paid a deposit pays a fee, too, but another deposit only when asked to") {
  FeeHouse house("delete from POPLATKY");
  ShownMessages said({ "Ne" });
  RunningProgram = 'U';
  for (const auto& [fee, type] : { std::pair(10, "UDEPOZIT"), { 11, "UDEPOZIT" }, { 12, "UPRIZ" } })
    house.AddFee(fee, 1, type, "300");
  house.AddPayment(1, "300");
  Clerk clerk;
  // The same 300 settle deposit 10 and fee 12, as a deposit uses up nothing of the payment.
  // Deposit 11 would be the second one from the same money, so it is asked about and, with Ne,
  // stays open.
  for (const int fee : { 10, 11, 12 }) {
    clerk.bOmezPop.Click();
    clerk.Choose(1, fee);
    clerk.Pair();
    CHECK(house.Fee(fee) == (fee == 11 ? "S|S|" : "F|Z|300"));
    CHECK((said.Take().find("už byl uhrazen depozit") != std::string::npos) == (fee == 11));
  }
  // The deposit has left no link, so the list shows just the fee.
  CHECK(house.Links() == "1|12|300");
}

TEST_CASE("instalments: filled from the earliest, emptied from the latest, and the fee follows") {
  FeeHouse house;
  house.Switch(15010, 1);
  house.AddFee(10, 1, "SDE", "2000");
  InsertInstalment(10, QDate(2027, 1, 1), 1000'00);
  InsertInstalment(10, QDate(2027, 2, 1), 1000'00);
  // The return value is what could be placed. 1500 fill the first instalment and half of the
  // second. Of the next 900 only the 500 still open are taken.
  CHECK(ApplyPaymentToInstalments(10, QDate(2026, 12, 1), 1500'00) == 1500'00);
  CHECK(ApplyPaymentToInstalments(10, QDate(2026, 12, 5), 900'00) == 500'00);
  CHECK(house.Fee(10) == "F|Z|2000");
  // The 700 come off the second instalment, 1000 - 700 = 300, and the first stays full. The
  // remaining 1300 are covered by the 1500 of the first payment, so the day of payment goes back
  // to the 1st.
  ReverseInstalmentPayments(10, 700'00);
  CHECK(house.Instalments(10) == "1000|1000|F; 1000|300|C");
  CHECK(house.Fee(10, "STAV, SP1STAV, UHRAZENO, to_char(DUHRAZENO, 'DD')") == "S|S|1300|01");
  // A negative payment also starts from the latest instalment and may take it below zero: 300 -
  // 350 = -50.
  ApplyPaymentToInstalments(10, QDate(2026, 12, 9), -350'00);
  CHECK(house.Instalments(10) == "1000|1000|F; 1000|-50|S");
}

TEST_CASE("splitting a fee: whole or not at all, and nobody else's") {
  FeeHouse house("insert into FAK (KOD, NAZEV) values ('92000', 'Škola')");
  house.AddFee(10, 1, "XSBASDIS", "10000.01");
  house.AddFee(11, 2, "XSBASDIS", "10000.01");
  house.Run("update POPLATKY set ROK = null, ZALOZENA = sysdate where ID = 10");  // by hand
  house.Run(R"(insert into HAR (HARID, ENUM, SKR, FAK, OD, "DO")
    values (9901, 'POPLATKY', '2026', '15010', date '2020-01-01', date '2099-12-31'))");
  const QString fees =
      "select PIDENT, TYP, ACASTKA, to_char(ASPLATNOST, 'DD.MM.') from POPLATKY where ID > 2 order by ID";
  const QString before = house.All(fees);
  // Fails at a later statement in each round. Until the split goes through, the fees must look as
  // before, and REQUIRE makes sure that the refusal came from the failure made here.
  for (int n = 1;; ++n) {
    const FailingStatement failing(house, n);
    if (Refusal([] { SplitFeeIntoTwoFees(10, SplitRule::Fs); }).isEmpty()) break;
    REQUIRE(failing.Reached());
    CHECK(house.All(fees) == before);
  }
  // The sum of 10000.01 has no equal halves, so the odd hundredth goes to the first one: 5000.01
  // and 5000. A charge of 500 is added, and fee 11 of the other study is unchanged.
  CHECK(house.All(fees) ==
        "1|XSSPLDIS|5000.01|30.11.; 2|XSBASDIS|10000.01|30.11.; 1|XSSPLDIS|5000|10.01.; 1|XROZLOZ|500|30.11.");
  SplitFeeIntoTwoFees(11, SplitRule::Formula);
  const QString charged = "select sum(ACASTKA) from POPLATKY where PIDENT = 2";
  // The formula adds 3000 to the 10000.01, whatever the number of fees it makes. A second call
  // must not add them again.
  CHECK(house.Value(charged) == "13000.01");
  CHECK_THROWS_AS(SplitFeeIntoTwoFees(11, SplitRule::Formula), Abort);  // the button was clicked twice
  house.Run("update POPLATKY set TYP = 'XSAMO', MENA = 'EUR' where ID = 11");
  CHECK(Refusal([] { SplitFeeIntoTwoFees(11, SplitRule::Formula); }).startsWith("Vzorec přičítá 3000 Kč"));
  CHECK(house.Value(charged) == "13000.01");
}

TEST_CASE("generic pairing: exact amounts, several fees or none of them, and deleting a payment") {
  FeeHouse house;
  ShownMessages said({ "Ano" });
  InstallationCode = Settings().InstallationD;
  house.AddFee(10, 2, "SDE", "500");
  house.AddFee(11, 1, "SDE", "900");
  house.AddFee(12, 4, "SDE", "500");
  house.AddPayment(1, "300");
  house.AddPayment(2, "200");
  house.AddPayment(3, "600");
  house.AddPayment(1, "300", "90020");
  OpenManualPairing();
  TForm& window = *FindForm("FParovani");
  auto& payments = Part<DataGrid>(window, "dbPlatby");
  auto& fees = Part<DataGrid>(window, "dbPoplatky");
  const auto pair = [&] { return ErrorsShown([&] { Part(window, "bSparuj").Click(); }); };
  const QString paid = "select ID, SP1BANID, SP2BANID from POPLATKY where STAV = 'F' and SP1STAV = 'Z'";
  CHECK(pair() == "Vybraná splátka není ve stavu \"výchozí\" nebo nesouhlasí částky.");
  Part<TList>(window, "rgZdroj").SetItemIndex(1);
  // 300 + 200 make the 500 of fee 12 exactly. Both payments are then noted in the fee itself, the
  // first in SP1BANID and the second in SP2BANID.
  for (const int row : { 0, 1 }) payments.SelectRow(row);
  CHECK(pair() == "");
  CHECK(house.All(paid) == "12|1|2");
  Part<TList>(window, "rgCilPoplatek").SetItemIndex(1);
  // The 600 match neither 500 nor 900 nor their sum, 1400. This window takes exact amounts only,
  // so not one of the selected fees may be changed.
  payments.Data()->Last();
  fees.SelectAll();
  CHECK(pair() != "");
  CHECK(house.All(paid) == "12|1|2");
  payments.Data()->First();
  CHECK(ErrorsShown([&] { Part(window, "bSmazatPlatbu").Click(); }) == "Platba je použita, není možné ji smazat!");
  // Frees payment 1, which may then be deleted. The payment of the same number at faculty 90020
  // has to survive.
  house.Run("update POPLATKY set SP1BANID = null");
  Part(window, "bSmazatPlatbu").Click();
  CHECK(house.All("select FAKULTA from FISPRIJ where ID = 1") == "90020");
  window.Close();
  ProcessMessages();
}

TEST_CASE("generic pairing: a payment that has paid a fee pays another one only when the clerk insists") {
  FeeHouse house;
  ShownMessages said({ "Ano", "Ne" });  // the list has moved on to another fee: yes
  InstallationCode = Settings().InstallationD;
  for (const int fee : { 10, 11 }) house.AddFee(fee, fee - 9, "SDE", "500");
  house.AddPayment(1, "500");
  OpenManualPairing();
  TForm& window = *FindForm("FParovani");
  Dataset& fees = *Part<DataGrid>(window, "dbPoplatky").Data();
  // The error text is dropped here, since the test looks at the question asked and at the fees
  // that were settled.
  const auto pair = [&](int fee) {
    fees.Locate({ "ID" }, { QString::number(fee) });
    ErrorsShown([&] { Part(window, "bSparuj").Click(); });
  };
  pair(10);
  CHECK(said.Take() == "");
  pair(11);
  CHECK(said.Take().find("Touto platbou už byl uhrazen poplatek: ") != std::string::npos);
  CHECK(house.All("select ID from POPLATKY where STAV = 'F'") == "10");
  // The fee of an application is not that of the study with the same number.
  house.Run("update POPLATKY set TYP = 'UPRIZ' where ID = 10");
  const QString payer = house.All("select UPRIJMENI || ' ' || UJMENO from NUCHA where UIDENT = 1");
  // A guard for the next check: if both persons had the same name, the message could not show
  // whose fee it means.
  CHECK(payer != house.All("select SPRIJMENI || ' ' || SJMENO from STUD where SIDENT = 1"));
  // Starts the answers over, as the first two were given to the questions before.
  ShownMessages again({ "Ano", "Ne" });
  pair(11);
  CHECK(again.Take().find("Touto platbou už byl uhrazen poplatek: " + payer.toStdString() + " (") != std::string::npos);
  window.Close();
  ProcessMessages();
}
