/*
 * Drives the two fee detail windows and the review request window through their controls and
 * datasets, then compares the rows left in the database with short expected texts. A test builds
 * its FeeHouse first, adds fees, payments or raw SQL, opens a window by a request, and saves
 * through Accepted, after which the house is queried again. Messages gather in ShownMessages,
 * whose argument, where given, is the answer to questions. A colleague's work is played by SQL or
 * by pairing done between opening a window and saving it. Globals such as CurrentFaculty,
 * InstallationCode and RunningProgram are set after the house is built and not put back by the
 * tests, so their order after it should be kept.
 */
#include <QScopedValueRollback>

#include "all_or_nothing.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_letters.h"
#include "domain/fees/generic_fee_window.h"
#include "domain/fees/instalments.h"
#include "domain/fees/reminder_states.h"
#include "domain/fees/review_request.h"
#include "fee_house.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

namespace {

// Wraps either window class so that one set of helpers serves both. Members of the base are
// reached through this-> because the base depends on the template parameter, and a plain name
// would not be looked up there.
template <class Window>
struct Shown : Window {
  // The window is on screen as soon as it is constructed, so a test can aim at its controls at
  // once, and Accepted can tell by visibility whether it has closed.
  explicit Shown(const FeeDetailRequest& request) : Window(request) { this->Show(); }
  // Goes through the keyboard instead of setting the text, so a field that is hidden or disabled
  // fails the test. BringIntoView comes before CanFocus for that reason, and the final Tab leaves
  // the field, so whatever the window does on leaving it has happened when Enter returns.
  void Enter(TControl& edit, const QString& text) {
    edit.BringIntoView();
    REQUIRE(edit.CanFocus());
    edit.SetFocus();
    // Typing an empty text would leave the old content, so an empty value is entered as the Delete
    // key. Tests that take a date or an amount back depend on this.
    text.isEmpty() ? Press("Delete") : Type(text);
    Press("Tab");
  }
  // Presses OK, so each call is an attempt to save and not a mere question. A refused save leaves
  // the window visible with what was typed, which lets a test mend one field and call it again on
  // the same window.
  bool Accepted() {
    this->bOKbasic.Click();
    return !this->Visible();
  }
};
using Client = Shown<TFPopEditVQ>;
using Generic = Shown<TFPopEdit>;

}  // namespace

TEST_CASE("fee detail: a new fee takes its dates and price, and is stored with its notes") {
  // Declared before the windows, because locals are destroyed in reverse order and the windows
  // must go while their house still stands.
  FeeHouse house;
  ShownMessages said;
  Client window({ .Payer = 2, .Editable = true });
  CHECK(window.CBtyp.Items().contains("studium v cizím jazyce"));
  CHECK_FALSE(window.CBtyp.Items().contains("poplatek za delší studium"));    // it is computed, never entered
  CHECK_FALSE(window.CBtyp.Items().contains("poplatek za uznání vzdělání"));  // applications pay it
  CHECK_FALSE(window.pOstatni.Visible());
  window.CBtyp.SetFocus();
  Press("Down");
  CHECK(window.pOstatni.Visible());  // before anybody aims at a field of the other kind
  // The list does not offer this type, so it is put straight into the row. That shows the right is
  // checked again at saving and does not rest on the list alone.
  window.QPop["TYP"].Set("SDE");
  CHECK_FALSE(window.Accepted());
  CHECK(said.Take() == "Nemáte právo zadávat poplatky typu: poplatek za delší studium");
  // This type may be entered, but nothing has given it a price yet and the currency is taken away
  // on purpose. The save has to name all four missing values in one message, a line for each.
  window.QPop["TYP"].Set("XROZLOZ");
  window.QPop["MENA"].Clear();
  CHECK_FALSE(window.Accepted());
  CHECK(
      said.Take() ==
      "Chybí celková výše poplatku\nChybí aktuální celková výše poplatku\nChybí měna poplatku\nChybí výše první splátky");
  // The one button supplies everything the last message complained about: with no other amount or
  // currency entered, the save below succeeds with 500.
  window.bXDejCastku.Click();
  window.Enter(window.mPoznamka2, "pro fakultu");
  // The blank inside the symbol is not kept: the stored value is 90001002.
  window.Enter(window.DBspecsymb, "9000 1002");
  CHECK(window.Accepted());
  // Columns are joined by a bar, and an empty one leaves nothing between bars, hence the bar at
  // the end for SP1STAVPOV. The due day 04.01. is fourteen days after the house's today,
  // 21.12.2026.
  CHECK(
      house
          .All(
              "select PIDENT, FAKULTA, STAV, ACASTKA, VARS, SPECSYMB, to_char(PLATNOSTOD, 'DD.MM.'), to_char(ASPLATNOST, 'DD.MM.'),"
              " trim(POZNAMKAF), SP1STAVPOV from POPLATKY where TYP = 'XROZLOZ'")
          .remove('\t') == "2|90010|S|500|53|90001002|01.01.|04.01.|pro fakultu|");

  // On 12 January 2027 the academic year that began in October 2026 still runs, so the period
  // offered is 1.10.2026 to 30.9.2027. The first part is due fourteen days from now, on 26
  // January.
  house.SetNow("2027-01-12 10:00:00");  // in the middle of the academic year
  Client january({ .Payer = 1, .Editable = true });
  january.QPop["TYP"].Set("XSAMO");
  CHECK(january.QPop["PLATNOSTOD"].AsDay() == QDate(2026, 10, 1));
  CHECK(january.QPop["PLATNOSTDO"].AsDay() == QDate(2027, 9, 30));
  CHECK(january.QPop["SP1SPLATNOSTR"].AsDay() == QDate(2027, 1, 26));
  january.QPop["PLATNOSTOD"].Set(QDate(2025, 10, 1));
  // The end is emptied first, so the value checked can only come from the button. From 1.10.2025
  // it counts one year less a day and gives 30.9.2026.
  january.QPop["PLATNOSTDO"].Clear();
  january.bDopoctiDo.Click();
  CHECK(january.QPop["PLATNOSTDO"].AsDay() == QDate(2026, 9, 30));
  Client mistaken({ .Payer = 1, .Editable = true });
  mistaken.QPop["TYP"].Set("XSAMO");
  // The year of a fee is the one in which the academic year begins. With 2027 the period starts on
  // 1.10.2027, over eight months ahead, and the save stops at the question. With 2026 the same
  // window is accepted.
  mistaken.QPop["ROK"].Set("2027");  // that of the calendar
  mistaken.bXDejCastku.Click();
  CHECK_FALSE(mistaken.Accepted());
  CHECK(said.Take() == "Poplatek je až na období od 01.10.2027. Je to v pořádku ?");
  mistaken.QPop["ROK"].Set("2026");
  CHECK(mistaken.Accepted());

  // The price for 2027 is made different from the 60000 of 2025, so the amount shows which year's
  // price list was read.
  house.Run("update POPCENY set CENA = 62000 where TYP = 'XSAMO' and SKROK = '2027'");
  house.SetNow("2027-09-13 10:00:00");  // the faculty has not advanced yet, nor has the calendar of fees
  // In mid-September the coming academic year is offered already, and the due day is the end of
  // October, not fourteen days from today.
  Client september({ .Payer = 1, .Editable = true });
  september.QPop["TYP"].Set("XSAMO");
  CHECK(september.QPop["PLATNOSTOD"].AsDay() == QDate(2027, 10, 1));
  CHECK(september.QPop["PLATNOSTDO"].AsDay() == QDate(2028, 9, 30));
  CHECK(september.QPop["SP1SPLATNOSTR"].AsDay() == QDate(2027, 10, 31));
  september.bXDejCastku.Click();
  CHECK(september.QPop["CASTKA"].Text() == "62000");
  september.QPop["ROK"].Set("2027");
  // ROKPOPCENY picks the price list apart from ROK, which picks the period. Setting it to 2025
  // brings the amount down to 60000 without another press of the button, while both dates stay in
  // 2027/28.
  september.QPop["ROKPOPCENY"].Set("2025");  // the price that held when he was admitted
  CHECK(september.QPop["PLATNOSTOD"].AsDay() == QDate(2027, 10, 1));
  CHECK(september.QPop["PLATNOSTDO"].AsDay() == QDate(2028, 9, 30));
  CHECK(september.QPop["CASTKA"].Text() == "60000");
}

// Checks which values a change of type or year replaces and which it leaves: those that the window
// filled in go, and those typed by hand stay.
TEST_CASE("fee detail: what the type chosen first has brought to a new fee goes with it") {
  FeeHouse house("update POPCENY set FAK = '90010' where TYP = 'XSAMO'");
  ShownMessages said;
  Client window({ .Payer = 2, .Editable = true });
  // Reads the window's own row, not the database, so it shows the values as they stand before any
  // save.
  const auto now = [&](std::initializer_list<const char*> columns) {
    QStringList values;
    for (const char* column : columns) values << window.QPop[column].Text();
    return values.join('|');
  };
  window.QPop["TYP"].Set("XROZLOZ");
  window.bXDejCastku.Click();
  CHECK(now({ "PLATNOSTOD", "PLATNOSTDO", "CASTKA", "VARS" }) == "01.01.2026|31.12.2026|500|53");
  window.Enter(window.DBxPlatnostdo, "30.11.2026");
  // The start was filled in by the window and moves to October, and the price and the variable
  // symbol of the first type are emptied. The end was typed, so 30.11.2026 survives.
  window.QPop["TYP"].Set("XSAMO");  // by the academic year
  CHECK(now({ "PLATNOSTOD", "PLATNOSTDO", "CASTKA", "VARS" }) == "01.10.2026|30.11.2026||");
  window.QPop["TYP"].Set("XROZLOZ");
  window.bXDejCastku.Click();
  // Only the start and the due day follow the new year. The typed end stays even though it now
  // lies before the start, which shows that the window does not touch it.
  window.QPop["ROK"].Set("2027");
  CHECK(now({ "PLATNOSTOD", "PLATNOSTDO", "SP1SPLATNOSTR", "CASTKA" }) == "01.01.2027|30.11.2026|31.10.2027|500");
  // A typed price is kept as well: going back to 2026 leaves 400 and does not bring 500 back.
  window.Enter(window.DBxCastka, "400");
  window.QPop["ROK"].Set("2026");
  CHECK(now({ "CASTKA", "MENA", "VARS", "SPECSYMB" }) == "400|CZK|53|90001002");
}

TEST_CASE("fee detail: who has paid as the applicant of a course, or has left meanwhile, is asked about") {
  // Application 1 is tied to student 2. Fee 10 below is marked 'U', so its payer number 1 means
  // the application, and the question therefore concerns student 2 and not student 1.
  FeeHouse house("update PRIHLASKA set USIDENT = 2 where UIDENT = 1");
  house.AddFee(10, 1, "XCZVZ", "700");
  house.Run("update POPLATKY set VYROZUMENI = 'U' where ID = 10");
  // "Ne" turns down whatever is asked, so in this test a save that is not accepted means that a
  // question or an error came up.
  ShownMessages said({ "Ne" });
  // Opens a new window for each case. The SQL in meanwhile runs after the window has read its data
  // and before it saves, which is the moment when a colleague's change would otherwise go unseen.
  const auto accepted = [&](int payer, const char* year, const QString& meanwhile = {}) {
    Client window({ .Payer = payer, .Editable = true });
    window.QPop["TYP"].Set("XCZVZ");
    window.QPop["ROK"].Set(year);
    window.Enter(window.DBxCastka, "700");
    window.QPop["MENA"].Set("CZK");
    if (!meanwhile.isEmpty()) house.Run(meanwhile);
    return window.Accepted();
  };
  CHECK(accepted(1, "2026"));  // another person
  CHECK(accepted(2, "2025"));
  CHECK_FALSE(accepted(2, "2026"));
  CHECK(said.Take() ==
        "Student už má tento poplatek u své přihlášky, vznikl 01.10.2026 (700 CZK).\nOpravdu má platit i tento ?");
  // The study was still active when the window opened. The question can only come from reading the
  // study again during the save.
  CHECK_FALSE(accepted(1, "2026", "update STUDIUM set SSTAV = 'Z' where SIDENT = 1"));
  CHECK(said.Take() == "Student mezitím absolvoval či zanechal. Opravdu mu chcete založit nový poplatek ?");
  const QString alike =  // by a colleague; the student has one of last year, too
      "insert into POPLATKY (ID, PIDENT, TYP, STAV, VYROZUMENI) values ((select max(ID) + 1 from POPLATKY), 2, '%1', 'S', 'S')";
  // An earlier fee of this type, saved above for 2025, is there before the window opens and raises
  // no question. The one inserted while the window is open does. The same insert with another
  // type, XKURZ, passes.
  CHECK_FALSE(accepted(2, "2025", alike.arg("XCZVZ")));
  CHECK(said.Take() == "Poplatek tohoto typu mezitím založil jiný uživatel.\nOpravdu má platit i tento ?");
  CHECK(accepted(2, "2025", alike.arg("XKURZ")));
  // Kept for the end, because it deletes the study that the earlier cases for payer 1 need.
  CHECK_FALSE(accepted(1, "2026", "delete from STUDIUM where SIDENT = 1"));
  CHECK(said.Take().find("záznam mezitím smazal jiný uživatel") != std::string::npos);
}

TEST_CASE("fee detail: who may change what, and a payment entered by hand") {
  FeeHouse house;
  ShownMessages said;
  house.AddFee(10, 1, "SDE", "12000");
  // Packs three facts into three digits: whether the payment can be typed, whether the variable
  // symbol can be typed, and whether OK is offered. "101" thus means that payment and save are
  // open and the symbol is closed.
  const auto writable = [](const FeeDetailRequest& request) {
    Client window(request);
    return QString("%1%2%3")
        .arg(!window.dbUhrazeno.ReadOnly())
        .arg(!window.DBvars.ReadOnly())
        .arg(window.bOKbasic.Visible());
  };
  CHECK(writable({ .Fee = 10, .Editable = true }) == "101");
  CHECK(writable({ .Fee = 10 }) == "000");
  CHECK(writable({ .Fee = 2, .Editable = true }) == "000");
  // With the limit at 10000 a payment of 12000 entered by hand is refused. The text stays in the
  // window, so once the limit is lifted the same entry can go through.
  house.SetParameters("PAMAXUHRADA = '10000'");
  Client window({ .Fee = 10, .Editable = true });
  window.Enter(window.dbUhrazeno, "12000");
  CHECK_FALSE(window.Accepted());
  CHECK(said.Take() == "Nemáte právo vyplňovat hrazení poplatku pro takto vysoký poplatek.");
  house.SetParameters("PAMAXUHRADA = null");
  const QString year = window.dbRok.Text();
  // An unfinished year must stop the save too. The payment typed before it is still waiting, and
  // when the year is put back, that payment is what gets stored as F|Z|12000.
  window.Enter(window.dbRok, "202");
  CHECK_FALSE(window.Accepted());
  said.Take();
  window.Enter(window.dbRok, year);
  CHECK(window.Accepted());
  CHECK(house.Fee(10) == "F|Z|12000");
  // Two things differ from the first case: the fee is now paid, and CurrentFaculty equals
  // InstallationCode. The payment is closed and the symbol open.
  CurrentFaculty = InstallationCode;
  CHECK(writable({ .Fee = 10, .Editable = true }) == "011");
}

// The tab order is part of how clerks work. Six tabs from the opening of the window must end in
// the same field, whichever panels the type of fee shows or hides.
TEST_CASE("fee detail: the same tabs lead to the day of legal force in each type of fee") {
  FeeHouse house;
  const ShownMessages said;
  int fee = 10;
  for (const char* type : { "XKURZ", "SDE", "XSAMO" }) {
    CAPTURE(type);
    house.AddFee(++fee, 1, type, "100");
    Client window({ .Fee = fee, .Editable = true });
    for (int tab = 1; tab <= 6; ++tab) Press("Tab");
    CHECK(window.ActiveControl == &window.dbDNabytiPravniMoci);
  }
}

// The first window holds an unsaved decision not to collect the fee while a payment of 100 is
// paired elsewhere. Its save must fail, or the row read earlier would wipe out the pairing.
TEST_CASE("fee detail: a colleague's pairing is not overwritten") {
  FeeHouse house;
  ShownMessages said;
  house.AddFee(10, 1, "XSAMO", "300");
  house.AddPayment(1, "100");
  Client window({ .Fee = 10, .Editable = true });
  window.bNebudeVymahan.Click();
  Client other({ .Fee = 10 });
  // The pairing starts from the row of a second window, since the row of the first one is already
  // being edited. Money is counted in hundredths, so 100'00 is one hundred crowns.
  PairPayments({ ListedFeeOf(other.QPop), { { { 1, "90010" }, 100'00, "CZK" } } });
  CHECK_FALSE(window.Accepted());
  CHECK(house.Fee(10) == "S|S|100");
}

TEST_CASE("fee detail: instalments are split, merged and corrected in hundredths") {
  FeeHouse house;
  ShownMessages said({ "Ano" });
  house.Switch(15010, 1);
  house.AddFee(10, 1, "SDE", "1000");
  // The odd hundredth in 166.66 is chosen so that the payment does not fit the first of six parts
  // exactly.
  house.Run("update POPLATKY set UHRAZENO = 166.66, DUHRAZENO = '01.12.2026' where ID = 10");
  Client window({ .Fee = 10, .Editable = true });
  window.Enter(window.mPoznamka1, "stays");
  window.pgHlavni.SelectPage(window.tsSplatky);
  window.btnChybiSplatka.Click();
  window.eRozdelitNa.SetText("0");
  CHECK(ErrorsShown([&] { window.bSplRozdelit.Click(); }) == "Splátku lze rozdělit na 1 až 99 částí.");
  window.eRozdelitNa.SetText("6");
  window.bSplRozdelit.Click();
  // Five parts of 166.67 make 833.35, and the first takes what is left of 1000, which is 166.65.
  // The 166.66 paid covers that first part, and the remaining 0.01 goes to the second, which
  // becomes partly paid, C.
  CHECK(house.Instalments(10) == "166.65|166.65|F; 166.67|0.01|C; 166.67|0|S; 166.67|0|S; 166.67|0|S; 166.67|0|S");

  // Rows count from zero in the order shown. The old selection is cleared first, or rows left from
  // the previous attempt would be merged too.
  const auto merge = [&](std::initializer_list<int> rows) {
    window.gSplatky.ClearSelection();
    for (const int row : rows) window.gSplatky.SelectRow(row);
    return ErrorsShown([&] { window.bSplSloucit.Click(); });
  };
  CHECK(merge({ 0, 1 }) == "Splátka je uhrazena, nejde už slučovat.");
  // This merge is neither confirmed nor cancelled yet, and the window must refuse to close in
  // between. Cancel then brings back all six rows for the next merge.
  merge({ 1, 2 });
  CHECK_FALSE(window.Close());
  window.btnSplCancel.Click();
  // The rows need not be neighbours. Four times 166.67 gives 666.68, the 0.01 already paid goes
  // along, and row 2 stays alone. The three amounts still add up to 1000.
  merge({ 1, 3, 4, 5 });
  window.btnSplOK.Click();
  CHECK(house.Instalments(10) == "166.65|166.65|F; 166.67|0|S; 666.68|0.01|C");

  window.bSplUpravit.Click();
  // The part is made one hundredth too small, and its payment goes from 0.01 to 100.01. The fee's
  // paid total becomes 166.65 + 100.01 = 266.66, and the note records the 100 added by hand.
  window.Enter(window.dbSplCastka, "666.67");
  window.Enter(window.dbSplUhrazeno, "100.01");
  window.btnSplOK.Click();
  CHECK(house.Fee(10, "UHRAZENO, POZNAMKAF") ==
        "266.66|21.12.2026: rucni zmena uhrazeno ve vysi 100 CZK, pripsano 01.12.2026");
  said.Take();
  // The instalments now add up to 999.99, so the whole fee cannot be saved, though the single
  // instalment could. The difference is reported down to the hundredth.
  CHECK_FALSE(window.Accepted());
  CHECK(said.Take() == "Součet splátek není roven celkové částce! Rozdíl je " + MoneyText(1).toStdString());
  window.bCancelBasic.Click();
  CHECK_FALSE(window.Visible());
  // The fee itself was not accepted, yet the note typed at the start is in the database: the work
  // on the instalments has already stored the fee's row, and Cancel does not take that back.
  CHECK(house.Fee(10, "POZNAMKA").startsWith("stays"));
}

// Follows one fee into a consolidation fee, on to another and out again, checking after each step
// the totals and symbols of all the consolidation fees.
TEST_CASE("fee detail: consolidation moves the unpaid rest, whole or not at all, and gives it back") {
  FeeHouse house;
  ShownMessages said;
  CurrentFaculty = InstallationCode;
  house.Switch(27329, 0);
  house.Switch(15010, 1);
  house.AddFee(10, 4, "SDE", "5000");
  for (const auto& [fee, study] : { std::pair(20, 6), { 21, 4 }, { 22, 1 } }) {
    house.AddFee(fee, study, "XKONSOL", "0");
    InsertInstalment(fee, QDate(2027, 1, 1), 0);
  }
  // Fee 10 is made half settled: 1000 is paid and 4000 is open. Consolidation fee 20 loses its
  // symbols, so that one appearing there later must have come from fee 10.
  house.Run(R"(
    update POPLATKY set VARS = null, SPECSYMB = null where ID = 20;
    update POPLATKY set SP1CASTKA = 1000, SP1STAV = 'Z', SP1SPLACENO = date '2026-11-20', SP2CASTKA = 4000, SP2STAV = 'S',
                        SP2TYP = 'M', SP2SPLATNOST = date '2027-01-31', SP2SPLATNOSTR = date '2027-01-31' where ID = 10)");
  const QString wholes = "select ACASTKA, VARS from POPLATKY where ID >= 20 order by ID";
  {
    Client window({ .Fee = 10, .Editable = true });
    // The list begins with an empty item, hence the blank at the start. Item 1 is fee 20 and item
    // 2 is fee 21, and the later choices count on this order. Fee 22, of study 1, is not offered.
    CHECK(window.cbbKonsol.Items().join(' ') == " CJ20 CJ21");
    // Type begins with Cancel and Refresh, so it can be repeated in the same open window, whatever
    // the previous attempt has left in the row.
    CHECK(CheckAllOrNothing(house, { .Row = window.QPop,
                                     .Type =
                                         [&] {
                                           window.QPop.Cancel();
                                           window.QPop.Refresh();
                                           window.QPop["STAV"].Set("K");
                                           window.cbbKonsol.SetItemIndex(1);
                                         },
                                     .Save = [&] { window.Save(); } }) > 5);
  }
  // Only the unpaid 4000 moves, not the whole 5000. The consolidation fee takes over symbol 54,
  // and its empty instalment now carries the 4000.
  CHECK(house.All(wholes) + " " + house.Instalments(20) == "4000|54; 0|54; 0|54 4000|0|S");
  // Moving the fee must clear the old place as well as fill the new one: fee 20 goes back to
  // nothing owed and no symbol, and fee 21 takes both over.
  Client moved({ .Fee = 10, .Editable = true });
  moved.cbbKonsol.SetItemIndex(2);
  CHECK(moved.Accepted());
  CHECK(house.All(wholes) == "0|; 4000|54; 0|54");
  CHECK(house.Fee(10, "STAV, SP1STAV, POZNAMKAU") == "K|X|Poplatek konsolidován poplatkem ID = 21");
  {
    Client changed({ .Fee = 10, .Editable = true });
    CHECK(changed.dbSplUhrazeno.ReadOnly());
    changed.QPop["CASTKA"].Set("4500");
    // Drops the messages gathered so far, so that the next check sees just those of this save.
    said.Take();
    CHECK_FALSE(changed.Accepted());
    CHECK(said.Take() == "Poplatek je konsolidovaný. Jeho výši a úhradu lze změnit až po vyjmutí z konsolidace.");
    changed.bCancelBasic.Click();
  }
  // Part of the consolidation fee is paid before fee 10 leaves it. Its total falls back to 0, so
  // these 500 become an overpayment that the user has to be told about.
  house.Run("update POPSPLATKY set UHRAZENO = 500 where IDPOP = 21");
  Client released({ .Fee = 10, .Editable = true });
  released.QPop["STAV"].Set("N");
  CHECK(released.Accepted());
  // Reopens the fee to see that the payment field, locked while the fee was consolidated, can be
  // written again after the release.
  CHECK_FALSE(Client({ .Fee = 10, .Editable = true }).dbSplUhrazeno.ReadOnly());
  CHECK(said.Take() == "Konsolidační poplatek je přeplacen o 500. Proveďte kontrolu u poplatku s ID 21.");
  CHECK(house.All(wholes) + " " + house.Fee(10, "STAV, SP1STAV, POZNAMKAU") == "0|; 0|; 0|54 N|S|");  // void, as chosen
}

TEST_CASE("fee detail: a consolidation fee is paid under the symbols of a fee that is still in it") {
  FeeHouse house;
  ShownMessages said;
  CurrentFaculty = InstallationCode;
  house.Switch(27329, 0);
  house.Switch(15010, 1);
  house.AddFee(10, 4, "SDE", "5000");
  house.AddFee(11, 4, "XKOPIE", "400");
  house.AddFee(20, 4, "XKONSOL", "0");
  InsertInstalment(20, QDate(2027, 1, 1), 0);
  house.Run(
      "update POPLATKY set VARS = null, SPECSYMB = null where ID = 20; update POPLATKY set VARS = '77' where ID = 11");
  // Picks the state by arrow keys, as a user would, and checks on the way that the list of
  // consolidation fees is open just for state K. The loop ends only when the wanted text is
  // reached, so the state must lie in the direction pressed.
  const auto symbolAfter = [&](int fee, const char* state) {
    Client window({ .Fee = fee, .Editable = true });
    window.cbStav.SetFocus();
    while (window.cbStav.Text() != GetCodeName("POSTAV", state)) Press(*state == 'K' ? "Up" : "Down");
    CHECK(window.cbbKonsol.Enabled() == (*state == 'K'));
    if (*state == 'K') window.cbbKonsol.SetItemIndex(1);
    CHECK(window.Accepted());
    return house.Fee(20, "ACASTKA, VARS");
  };
  // The symbol comes from the first fee moved in, 54, and stays while that one is inside. When fee
  // 10 leaves, the symbol of the remaining fee 11, 77, takes its place, and when that leaves too,
  // none is kept.
  CHECK(symbolAfter(10, "K") == "5000|54");
  CHECK(symbolAfter(11, "K") == "5400|54");
  CHECK(symbolAfter(10, "S") == "400|77");
  CHECK(symbolAfter(11, "S") == "0|");
}

TEST_CASE("fee detail: a fee that is removed gives its payments back, and one that holds others stays in force") {
  FeeHouse house;
  ShownMessages said({ "Ano" });
  CurrentFaculty = InstallationCode;
  house.AddFee(10, 1, "XKOPIE", "400");
  house.AddFee(11, 1, "XKONSOL", "700");
  house.AddFee(12, 1, "XKOPIE", "700");
  // Fee 12 lies inside consolidation fee 11. Payment 1 is linked to both fee 10 and fee 12, so
  // that removing fee 10 can be seen to release its own link and no other.
  house.Run(R"(
    update POPLATKY set STAV = 'K', SP1STAV = 'X', KONSOLIDACE_ID = 11 where ID = 12;
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO)
      select 1, '90010', 10, sysdate, 300 from DUAL union all select 1, '90010', 12, sysdate, 5 from DUAL)");
  const auto save = [&](int fee, const char* state) {
    Client window({ .Fee = fee, .Editable = true, .OnlyConsolidation = fee == 11 });
    window.QPop["STAV"].Set(state);
    window.QPop["NEPLATNA"].Set(QDate(2026, 12, 21));
    const bool accepted = window.Accepted();
    // A refused window still holds what was typed. That is dropped before the window goes out of
    // scope, and only after the result has been taken.
    window.ForgetTyping();
    return accepted;
  };
  CHECK_FALSE(save(11, "N"));
  CHECK(said.Take().find("obsahuje konsolidované poplatky") != std::string::npos);
  // Fee 11 was refused because of its contents. Fee 10 holds no others and goes through even with
  // this right switched off.
  CurrentRights.akPoplGener = false;
  CHECK(save(10, "O"));
  CHECK(house.Links() == "1|12|5");
  CHECK(house.All("select STAV from POPLATKY where ID >= 10 order by ID") == "O; S; K");
  // Opened after the removal, to show that no call to pay can be issued for a fee in state O.
  QueryRows removed = LockedFee(10);
  CHECK(Refusal([&] { IssueFeeCall("VYZVP1", removed); }).contains("odstraněný"));
}

// Each fee from 10 to 24 stands for one condition of the decision letter. Further on, fee 11 alone
// is led through changes of the study and of a payment, so the steps there depend on the data left
// by those before them.
TEST_CASE(
    "before a call to pay the user hears that the decision on the fee has not left, came back, is cancelled, under "
    "review or due later") {
  FeeHouse house;
  ShownMessages said({ "Ne" });
  // The fees are alike, so a difference in the answers can only come from the letters and appeals
  // attached below.
  for (int fee = 10; fee <= 24; ++fee) house.AddFee(fee, 1, "XSAMO", "400");
  // The order of statements matters: fee 13 gets its second letter after the first was cancelled,
  // and fee 21 its repeated one after the first was marked as returned. Were these inserts
  // earlier, the updates would hit the new letters as well.
  house.Run(R"(
    insert into POPREZKUM (ID, POPID, DPODATELNA) values (1, 15, sysdate);
    insert into POPREZKUM (ID, POPID, DPODATELNA) values (2, 16, sysdate);
    insert into POPREZKUM (ID, POPID, DPODATELNA, DROZHODNUTI) values (3, 16, sysdate, sysdate);
    insert into POPREZKUM (ID, POPID, DPODATELNA, DROZHODNUTI, ROZREKTORA) values (4, 17, sysdate, sysdate, 'P');
    update STUDIUM set SDZAPIS = date '2026-09-20' where SIDENT = 1;
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POPLATEKID, CJ) select 1, 'ROZP', ID, 'UZ/7' from POPLATKY where ID in (10, 14);
    update POPLATKY set SP1ROZHODES = sysdate - 30 where ID = 14;  -- on paper
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POPLATEKID, CJ, DATUMODESLANI)
    select 1, 'ROZP', ID, 'UZ/8', date '2026-10-30' from POPLATKY where ID in (11, 12, 13, 18, 19, 20, 21, 22, 23, 24);
    insert into POPREZKUM (ID, POPID, DPODATELNA, DROZHODNUTI, ROZREKTORA)
    select ID, ID, date '2026-11-20', date '2026-12-15', 'X' from POPLATKY where ID in (22, 23, 24);
    update POPREZKUM set DDORUCENI = date '2026-12-16' where POPID = 23;
    update DORUCOVANI set DATUMDORUCENI = date '2026-11-09', DATUMPRAVNIMOCI = date '2026-11-24' where POPLATEKID in (22, 23, 24);
    update DORUCOVANI set PRAVNIMOC = 'A' where POPLATEKID = 24;
    update DORUCOVANI set DATUMNEDORUCENI = date '2026-11-15' where POPLATEKID in (20, 21);
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POPLATEKID, CJ, DATUMODESLANI, DATUMDORUCENI)  -- sent again
    values (1, 'ROZP', 21, 'UZ/8', date '2026-11-18', date '2026-11-20');
    update DORUCOVANI set DATUMDORUCENI = date '2026-12-09' where POPLATEKID = 18;  -- not due yet
    update DORUCOVANI set DATUMDORUCENI = date '2026-11-09' where POPLATEKID = 19;
    update DORUCOVANI set STAV = 'S' where POPLATEKID in (12, 13);
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POPLATEKID, CJ, DATUMODESLANI) values (1, 'ROZP', 13, 'UZ/9', date '2026-10-30'))");
  int dialogs = 0;
  // Reaching the dialog means that nothing stood in the way of the call. It is counted and
  // cancelled at once, so no letter is made and the next fee starts from the same state.
  AtModal = [&](TForm& form) {
    ++dialogs;
    form.ModalResult = mrCancel;
  };
  // An empty text means no question. For fee 18 the decision was delivered on 9.12.2026 and thirty
  // days later is 8.1.2027, still ahead of today, 21.12. For fee 19, delivered on 9.11., that time
  // has passed.
  const std::pair<int, std::string> fees[] = { { 10, "UZ/7 ještě nebylo odesláno" },
                                               { 11, "" },
                                               { 12, "UZ/8 je stornované" },
                                               { 13, "" },
                                               { 14, "" },
                                               { 15, "ještě není rozhodnuto" },
                                               { 16, "" },
                                               { 17, "promíjí nebo ruší" },
                                               { 18, "nejdříve na 08.01.2027" },
                                               { 19, "" },
                                               { 20, "UZ/8 se vrátilo nedoručené" },
                                               { 21, "" },
                                               { 22, "ještě nemá datum doručení" },
                                               { 23, "" },
                                               { 24, "" } };
  for (const auto& [fee, question] : fees) {
    CAPTURE(fee);
    QueryRows owed = LockedFee(fee);
    const int before = dialogs;
    IssueFeeCall("VYZVP1", owed);
    // Either the question comes or the dialog, not both. For an empty question the search for the
    // text succeeds trivially, so there it is this count that decides.
    CHECK(dialogs - before == int(question.empty()));
    CHECK(said.Take().find(question) != std::string::npos);
  }
  {
    // Puts the settings back at the end of the block, so the cases below run in the former
    // installation again. The same fee 10 that was asked about above now gets its dialog.
    const QScopedValueRollback settings(SettingsForTests());
    SettingsForTests().UniversityInstallation = "1";  // elsewhere the first one has left on paper
    house.Run("update DORUCOVANI set KDY = date '2026-10-30' where POPLATEKID = 10");
    QueryRows posted = LockedFee(10);
    const int before = dialogs;
    IssueFeeCall("VYZVP1", posted);
    CHECK(dialogs == before + 1);
  }
  // Swaps the counting handler for one that looks into the dialog, and keeps the old one to be put
  // back after a single call. The expected day is the one on which the decision on fee 19 was
  // delivered.
  const auto cancel = std::exchange(AtModal, [&](TForm& form) {  // the English call names the day
    CHECK(Part<TEdit>(form, "edtNaFakultu").Text() == "09.11.2026");
    form.ModalResult = mrCancel;
  });
  QueryRows delivered = LockedFee(19);
  IssueFeeCall("VYZVP2", delivered);
  AtModal = cancel;
  // The history says the student was a self-payer, 6, and the study now says 7. Setting SFINANCE
  // back to 6 afterwards removes this reason, or it would get in the way of those that follow.
  house.Run(R"(
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDT) values (1, 'S', 'N', 'N', '6', sysdate);
    update STUDIUM set SFINANCE = '7')");
  IssueFeeCall("VYZVP2", delivered);
  CHECK(said.Take().starts_with("Student už není samoplátce."));
  house.Run("update STUDIUM set SFINANCE = '6'");
  // The study ended on 28.9.2026, before the fee's academic year began on 1 October. In the next
  // step it ends on 26.10., inside the period, and the question turns to the missing day of
  // enrolment.
  house.Run("update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-09-28'");
  QueryRows neverBegun = LockedFee(11);
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take().starts_with("Studium skončilo 28.09.2026"));
  house.Run("update STUDIUM set SSKR = '2026', SDZAPIS = null, SDSTAV = date '2026-10-26'");
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take().find("na které student nemá datum zápisu") != std::string::npos);
  house.Run("update STUDIUM set SSTAV = 'X'");  // charged in September, and never came
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take().find("nemá datum zápisu") != std::string::npos);
  house.Run("update STUDIUM set SSTAV = 'S'");  // nor has anybody ended his study yet
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take() == "");  // his faculty enters no days of enrolment
  // A single other student with a day of enrolment does not yet prove that the faculty enters
  // them. Once all the others have one, its absence for this student is worth a question.
  house.Run("update STUDIUM set SROKP = '2025'; update STUDIUM set SDZAPIS = date '2026-09-20' where SIDENT = 2");
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take() == "");  // but once
  house.Run("update STUDIUM set SDZAPIS = date '2026-09-20' where SIDENT > 1");
  for (const char* state : { "O", "S" }) {
    house.Run(QString("update STUDIUM set SSTAV = '%1'").arg(state));
    IssueFeeCall("VYZVP1", neverBegun);
    CHECK(said.Take().find("nemá datum zápisu") != std::string::npos);
  }
  // Three signs that the student did study, each enough to silence the question: the state A, a
  // second enrolment, and an exam inside the period. The last case empties the second enrolment
  // first, so the exam has to do it alone.
  for (const char* studied :
       { "update STUDIUM set SSTAV = 'A'", "update STUDIUM set SSTAV = 'Z', SDZAPIS2 = date '2026-10-20'",
         "update STUDIUM set SDZAPIS2 = null;"
         "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZDATUM)"
         " values (1, '00099', '1', 'INF101', '2026', date '2026-10-20')" }) {
    CAPTURE(studied);
    house.Run(studied);
    IssueFeeCall("VYZVP1", neverBegun);
    CHECK(said.Take() == "");
  }
  // The interruption runs from 20.9.2026 to 5.10.2027 and so covers the whole period of the fee,
  // 1.10.2026 to 30.9.2027.
  house.Run(
      "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM)"
      " select PIDENT, 'S', 'S', 'P', date '2026-09-20' from POPLATKY where ID = 11;"
      "update STUDIUM set SSTAV = 'S', SDSTAV = date '2027-10-05'");
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take().find("po celé toto období bylo studium přerušené") != std::string::npos);
  // Sent and delivered days of an earlier call. Only the one sent on 10.12. and not yet delivered
  // is asked about. The study is still interrupted, so other text may come, and just the beginning
  // of the message is compared.
  for (const auto& [days, asked] : { std::pair("date '2026-11-01', null", false),  // due after it
                                     { "date '2026-12-10', date '2026-12-11'", false },
                                     { "date '2026-12-10', null", true } }) {
    house.Run(
        "delete from DORUCOVANI where POPLATEKID = 11;"
        "insert into DORUCOVANI (SIDENT, POPLATEKID, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI)"
        " select PIDENT, ID, 'VYZVP1', " +
        QString(days) + " from POPLATKY where ID = 11");
    IssueFeeCall("VYZVP1", neverBegun);
    CHECK(said.Take().starts_with("K tomuto poplatku už odešla výzva 10.12.2026.") == asked);
  }
  house.AddPayment(1, "300");
  house.AddFee(30, 3, "XSAMO", "300");  // under the same variable symbol
  // Another student's fee shares the variable symbol, so it takes the specific symbol or the
  // payer's name to tell whose payment this is. Each update changes one column and keeps the rest:
  // the case '70' still carries the name set in the one before it.
  for (
      const auto& [sent, waits] :
      { std::pair("SPEC_SMB = '2'", false),
        { "SPEC_SMB = null", false },
        { "NAZEV_UCTU = (select SPRIJMENI || ',' || upper(SJMENO) from STUD join POPLATKY f on PIDENT = SIDENT where f.ID = 11)",
          true },
        { "SPEC_SMB = '70'", true },  // mistyped
        { "SPEC_SMB = '1'", true } }) {
    CAPTURE(sent);
    house.Run("update FISPRIJ set " + QString(sent));
    IssueFeeCall("VYZVP1", neverBegun);
    CHECK(said.Take().starts_with("Pod symboly tohoto poplatku přišla 01.12.2026 platba 300 CZK") == waits);
  }
  house.Run("update FISPRIJ set VAR_SMB = '512101018', SPEC_SMB = null, CASTKA = 400");  // his birth number
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take().starts_with("Bez platných symbolů přišla 01.12.2026 platba 400 CZK"));
  house.Run("update FISPRIJ set VAR_SMB = '54'");
  house.Run("update OSOBA set OPRIJMENI = 'Šimková' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1)");
  // The account belongs to a relative. "SIMEK" is recognised as the family of Šimková in spite of
  // the missing accent and the other ending, while the similar "SIMA" is not.
  for (const auto& [parent, waits] : { std::pair("SIMEK JOSEF", true), { "SIMA JOSEF", false } }) {
    house.Run(QString("update FISPRIJ set SPEC_SMB = null, CASTKA = 400, NAZEV_UCTU = '%1'").arg(parent));
    IssueFeeCall("VYZVP1", neverBegun);
    CHECK(said.Take().starts_with("Pod symboly tohoto poplatku přišla 01.12.2026 platba 400 CZK") == waits);
  }
  house.AddFee(31, 3, "XKURZ", "400");
  house.Run(
      "update OSOBA set OIDOS = '777' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1);"
      "update POPLATKY set VARS = '58' where ID = 31");
  // The student's number 777 counts in either symbol, even beside the symbol of another student's
  // fee. A payment of 3500 under symbol 7001 is left alone, as it has nothing to do with this fee
  // of 400.
  for (const auto& [sent, waits] : { std::pair("VAR_SMB = null, SPEC_SMB = '777', CASTKA = 400", true),
                                     { "VAR_SMB = '777', SPEC_SMB = '54'", true },
                                     { "VAR_SMB = '58', SPEC_SMB = '777'", true },  // as for a course
                                     { "VAR_SMB = '7001', SPEC_SMB = '777', CASTKA = 3500", false } }) {  // his rent
    CAPTURE(sent);
    house.Run("update FISPRIJ set " + QString(sent));
    IssueFeeCall("VYZVP1", neverBegun);
    CHECK(said.Take().starts_with("Pod číslem studenta přišla 01.12.2026 platba 400 CZK") == waits);
  }
  // Fee 31 is now consolidated in fee 11, so a payment under the symbols of fee 31 counts as one
  // for fee 11.
  house.Run(
      "update POPLATKY set STAV = 'K', KONSOLIDACE_ID = 11, PIDENT = 1 where ID = 31;"
      "update FISPRIJ set VAR_SMB = '58', SPEC_SMB = '3', CASTKA = 200");
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take().starts_with("Pod symboly tohoto poplatku přišla 01.12.2026 platba 200 CZK"));
  // With an instalment of 100 due, the received 2500 matches nothing owed, but the text of the
  // payment names 100 CZK, and that is enough to bring it up.
  house.Switch(15010, 1);
  house.Run(
      "insert into POPSPLATKY (ID, IDPOP, STAV, DSPLATNOSTI, CASTKA) values (1, 11, 'S', date '2026-11-30', 100);"
      "update FISPRIJ set VAR_SMB = null, SPEC_SMB = '777', CASTKA = 2500, AKCE_TEXT = '100 CZK'");  // as from abroad
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take().starts_with("Pod číslem studenta přišla 01.12.2026 platba 2500 CZK"));
  house.Switch(15010, 1, "N");
  house.Run("update FISPRIJ set VAR_SMB = '54', SPEC_SMB = '1', AKCE_TEXT = null");
  // He has sent two fees at once.
  house.Run(
      "update FISPRIJ set CASTKA = 700;"
      "insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (1, '90010', 10, sysdate, 300)");
  IssueFeeCall("VYZVP1", neverBegun);
  CHECK(said.Take().starts_with("Pod symboly tohoto poplatku"));
  house.Run("delete from FISMEZI; update FISPRIJ set CASTKA = 300");
  // The payment of 300 is cancelled out by one of minus 300. What is left is the earlier call and
  // the interrupted study, and both must come in one question.
  house.AddPayment(2, "-300");  // it went back
  IssueFeeCall("VYZVP1", neverBegun);
  const std::string question = said.Take();  // the only one: "Ne" would have ended the command before the next
  CHECK(question.starts_with("K tomuto poplatku"));
  CHECK(question.find("bylo studium přerušené") != std::string::npos);
  // The handler refers to local variables of this test, so it must not stay in place after the
  // test ends.
  AtModal = {};
}

TEST_CASE("fee detail: the rector's decision lowers a self-payer's fee") {
  FeeHouse house;
  ShownMessages said;
  house.AddFee(10, 1, "XSAMO", "60000");
  Client window({ .Fee = 10, .Editable = true });
  // An amount alone is not a decision, so the save asks for the rest.
  window.Enter(window.eRozCastka, "40000");
  CHECK_FALSE(window.Accepted());
  CHECK(said.Take().starts_with("Pro druhoinstanční rozhodnutí je nutne vyplnit"));
  window.dbDRozhodnuti.SetFocus();
  // F12 fills in today's date, as the stored 21.12. shows below.
  Press("F12");
  // The year left out is taken from the current one. In December 2026 that makes 15.1.2026, almost
  // a year ago, and the save refuses it instead of storing a due day long past.
  window.Enter(window.eRozSplatnost, "15.1.");  // in December
  CHECK_FALSE(window.Accepted());
  CHECK(said.Take().starts_with("Splatnost: datum 15.01.2026 už dávno uplynulo"));
  window.Enter(window.eRozSplatnost, "30.6.2027");
  CHECK(window.Accepted());
  // Opening and saving without a change must pass too: the stored decision may not trip over the
  // checks that it has met once.
  CHECK(Client({ .Fee = 10, .Editable = true }).Accepted());
  // The assessed amount stays 60000 and only the current one drops to 40000. The decision itself
  // goes to its own row in POPREZKUM.
  CHECK(house.Fee(10, "CASTKA, ACASTKA, to_char(ASPLATNOST, 'DD.MM.')") == "60000|40000|30.06.");
  CHECK(house.All("select POPID, RRSNIZENO, PZSNIZENI, to_char(DROZHODNUTI, 'DD.MM.') from POPREZKUM") ==
        "10|40000|A|21.12.");
  Client mistaken({ .Fee = 10, .Editable = true });  // it was another student's
  for (TEdit* typed :
       std::initializer_list<TEdit*>{ &mistaken.dbDRozhodnuti, &mistaken.eRozCastka, &mistaken.eRozSplatnost })
    mistaken.Enter(*typed, "");
  said.Take();
  // Emptying the decision does not restore the old amount and due day. The clerk is told that
  // 40000 and 30.6.2027 still hold.
  CHECK(mistaken.Accepted());
  CHECK(said.Take().starts_with("Poplatek má dál výši 40000 a splatnost 30.06.2027 podle původního rozhodnutí."));
}

TEST_CASE("fee detail: a colleague's decision on an appeal is neither hidden by a second one nor removed unseen") {
  FeeHouse house;
  CurrentFaculty = InstallationCode;
  ShownMessages said({ "Ano" });
  house.AddFee(10, 1, "XSAMO", "60000");
  {
    Client window({ .Fee = 10, .Editable = true });
    // The window was opened when there was no appeal. Without a fresh look at the save, the day
    // typed below would create a second one and hide this.
    house.Run("insert into POPREZKUM (ID, POPID, DPODATELNA) values (1, 10, sysdate)");
    window.Enter(window.dbedtDPODATELNA, "20.12.2026");
    CHECK_FALSE(window.Accepted());
    CHECK(said.Take().find("Žádost o přezkum mezitím založil nebo smazal jiný uživatel.") != std::string::npos);
    window.ForgetTyping();
  }
  Client window({ .Fee = 10, .Editable = true });
  house.Run("update POPREZKUM set DROZHODNUTI = sysdate, RRSNIZENO = 40000");
  // The first press finds that the record has changed since it was read, and deletes nothing. The
  // second one already knows of the decision, names it in the question, and "Ano" lets the
  // deletion go on.
  window.BprVymazat.Click();
  CHECK(said.Take() == "Záznam se mezitím změnil. Zkontrolujte ho a příkaz zopakujte.");
  window.BprVymazat.Click();
  CHECK(said.Take().starts_with("Podle této žádosti bylo rozhodnuto."));
  CHECK(house.All("select count(*) from POPREZKUM") == "0");
}

TEST_CASE("a decision on a fee comes into legal force with the rector's on an appeal that came in time") {
  FeeHouse house;
  ShownMessages said;
  for (const int fee : { 10, 11 }) house.AddFee(fee, 1, "XSAMO", "60000");
  // Fee 10 has two decisions and fee 11 one. Only the first decision on fee 10 precedes the
  // appeals below, and the other two are there to prove that they are left alone.
  house.Run(R"(
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POPLATEKID, DATUMODESLANI, DATUMPRAVNIMOCI)
    select 1, 'ROZP', ID, date '2026-10-07', date '2026-10-28' from POPLATKY where ID in (10, 11);
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POPLATEKID, DATUMODESLANI, DATUMPRAVNIMOCI)  -- decided anew
    values (1, 'ROZP', 10, date '2026-12-02', date '2026-12-30'))");
  const auto inForce = [&] {
    return house.All(
        "select to_char(DATUMPRAVNIMOCI, 'DD.MM.') from DORUCOVANI where TYPSOUBORU = 'ROZP' order by POPLATEKID, ID");
  };
  // The first decision came into force on 28.10. An appeal of 5.11. is late and changes nothing.
  // One of 20.10. is in time, so the force moves to 4.12., the day the rector's answer was
  // delivered.
  for (const auto& [appealed, day] : { std::pair("5.11.2026", "28.10."), { "20.10.2026", "04.12." } }) {
    WorkInWindow([] { OtevriPoprezkum({ .Fee = 10, .Payer = 1, .Editable = true }); },
                 [&](TForm& review) {
                   // The dataset behind the window is reached through one of its bound controls,
                   // and the values are set there instead of being typed field by field.
                   Dataset& row = *Part<TDBEdit>(review, "EditULICE").Source()->Data();
                   for (const auto& [column, text] : { std::pair("DPODATELNA", appealed),
                                                       { "DDORUCENI", "4.12.2026" },
                                                       { "ROZREKTORA", "X" },
                                                       { "DROZHODNUTI", "1.12.2026" },
                                                       { "ULICE", "Dlouhá 1" },
                                                       { "PSC", "90010" },
                                                       { "STAT", "203" } })
                     row[column].Set(text);
                   Part(review, "bOK").Click();
                 });
    CHECK_MESSAGE(inForce() == QString(day) + "; 30.12.; 28.10.", said.Take());
  }
  // A delivery in 2025 lies before the appeal itself and leaves the former day, 4.12. The right
  // date then moves the force to 7.12.
  for (const auto& [delivered, day] : { std::pair("7.12.2025", "04.12."), { "7.12.2026", "07.12." } }) {  // mistyped
    Client window({ .Fee = 10, .Editable = true });
    window.Enter(window.dbedtDDORUCENI, delivered);
    CHECK(window.Accepted());
    CHECK_MESSAGE(inForce() == QString(day) + "; 30.12.; 28.10.", said.Take());
  }
  house.Run("update DORUCOVANI set PRAVNIMOC = 'A' where TYPSOUBORU = 'ROZP'");
  // First, taking out the day of delivery puts the mark of the affected decision back to N. The
  // mark is then set to A by hand, and in the second pass the day is empty already, so saving
  // again must respect it.
  for (const char* marks : { "N; A; A", "A; A; A" }) {  // the answer is still under way; confirmed in spite of that
    Client window({ .Fee = 10, .Editable = true });
    window.Enter(window.dbedtDDORUCENI, "");
    CHECK(window.Accepted());
    CHECK(house.All("select PRAVNIMOC from DORUCOVANI where TYPSOUBORU = 'ROZP' order by POPLATEKID, ID") == marks);
    house.Run("update DORUCOVANI set PRAVNIMOC = 'A' where TYPSOUBORU = 'ROZP'");
  }
}

TEST_CASE("fee detail: calls are recorded, and show the number of the newest valid letter") {
  FeeHouse house;
  ShownMessages said;
  house.Switch(15009, 4);
  house.AddFee(10, 1, "SDE", "100");
  Client window({ .Fee = 10, .Editable = true });
  window.pgHlavni.SelectPage(window.tsVyzvy);
  window.bVZalozit.Click();
  // A call with a day but no type is refused and stays unfinished. The attempt to change the page
  // must therefore leave the user on the page with the calls.
  window.Enter(window.dbOdeslani, "1.12.2026");
  window.btnVyzvaOK.Click();
  CHECK(said.Take().find("typ výzvy") != std::string::npos);
  window.pgHlavni.SelectPage(window.tsPoplatek);
  CHECK(window.pgHlavni.ActivePage() == &window.tsVyzvy);
  window.QVyzvy["TYP"].Set("VD");
  window.QVyzvy["KDOZMENIL"].Set("F");
  window.btnVyzvaOK.Click();
  CHECK(house.All("select IDENT, TYP, POPLATKY_ID from SPREZKUMY where POPLATKY_ID is not null") == "1|VD|10");
}

TEST_CASE(
    "fee detail: the English call is for the study in that language, and what else a foreigner owes has the other") {
  FeeHouse house("update OBOR set JAZYK = 'ENG'");
  house.AddFee(10, 1, "XSAMO", "60000");
  house.AddFee(11, 1, "XKOPIE", "400");
  // Fee 11 is not for the study itself, so it may have both calls. The self-payer's fee 10, of a
  // study in English, has just the second one.
  for (const int fee : { 10, 11 }) {
    const Client window({ .Fee = fee, .Editable = true });
    CHECK(window.btnTiskVyzva.Enabled() == (fee == 11));
    CHECK(window.btnTiskVyzva2.Enabled());
  }
}

TEST_CASE("fee detail: by hand, an application is charged what it would be by itself") {
  // Only application 2 gets an agency, as decode without a default gives null for the others. A
  // second price of 1200 is added for that agency, so the two applications must come to different
  // amounts.
  FeeHouse house(R"(
    update PRIHLASKA set USKR = '2027', UAGENTURA = decode(UIDENT, 2, 'AG');
    update POPCENY set CENA = 900 where TYP = 'UPRIZP' and SKROK = '2027';
    insert into POPCENY (ID, FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, CID, CENA, MENA)
      select 9001, FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, 'AG', JAZYK, CID, 1200, MENA
        from POPCENY where TYP = 'UPRIZP' and SKROK = '2027')");
  RunningProgram = 'U';
  for (const auto& [application, price] : { std::pair(1, "900"), { 2, "1200" } }) {
    Client window({ .Payer = application, .Editable = true });
    window.QPop["TYP"].Set("UPRIZP");
    window.bXDejCastku.Click();
    CHECK(window.QPop["CASTKA"].Text() == price);
    // The new fee is not meant to be stored, so its row is dropped before the window is destroyed.
    window.QPop.Cancel();
  }
  Client recognition({ .Payer = 1, .Editable = true });
  recognition.QPop["TYP"].Set("XNOSTRI");
  recognition.bXDejCastku.Click();
  CHECK(recognition.QPop["SP1SPLATNOSTR"].AsDay() == QDate(2027, 1, 4));
}

TEST_CASE("fee detail of applicants and appeals: the application's flag, and the archive's name") {
  FeeHouse house("update PRIHLASKA set UPLATBA = 'N'; update POPLATKY set PLATNOSTOD = VZNIK, PLATNOSTDO = VZNIK");
  ShownMessages said;
  RunningProgram = 'U';
  house.SetParameters("PAPOPLATKYPR = 'A'");
  // Part of the 800 gives C, the whole A, and nothing N. In the last case the flag is set to B
  // beforehand, and a save with nothing paid must not turn it into N. The second application stays
  // N all the time.
  for (const auto& [paid, flag] :
       { std::pair("300", "C"), { "800", "A" }, { "0", "N" }, { "300", "C" }, { "0", "B" } }) {
    // The flag is made a std::string, since comparing two plain character pointers would compare
    // addresses.
    if (flag == std::string("B")) house.Run("update PRIHLASKA set UPLATBA = 'B' where UIDENT = 1");
    Client window({ .Fee = 2, .Editable = true });
    CHECK(window.LJmeno.Text() == "Gustav Pokusný");
    window.Enter(window.dbUhrazeno, paid);
    CHECK(window.Accepted());
    CHECK(house.All("select UPLATBA from PRIHLASKA where UIDENT <= 2 order by UIDENT") == QString(flag) + "; N");
  }
  // With instalments the flag has to follow as well, even though just the instalment is confirmed
  // here and the fee's own OK is not pressed.
  house.Switch(15010, 1);
  InsertInstalment(2, QDate(2027, 1, 1), 800'00);
  {
    Client window({ .Fee = 2, .Editable = true });
    window.bSplUpravit.Click();
    window.QSplatky["UHRAZENO"].SetMoney(800'00);
    for (const char* day : { "DUHRAZENO", "DSPLACENO" }) window.QSplatky[day].Set(QDate(2026, 12, 1));
    window.btnSplOK.Click();
  }
  CHECK(house.All("select UPLATBA from PRIHLASKA where UIDENT <= 2 order by UIDENT") == "A; N");
  house.AddFee(12, 2, "UPRIZ", "500");
  {
    Client inCash({ .Fee = 12, .Editable = true });
    // Choosing the state alone is enough: the full 500 is recorded as paid, and the application's
    // flag becomes A.
    inCash.QPop["STAV"].Set("Z");
    CHECK(inCash.Accepted());
  }
  CHECK(house.Fee(12) + house.Value("select UPLATBA from PRIHLASKA where UIDENT = 2") == "F|Z|500A");
  // Under program 'O' the name comes from the archive table, provided that the installation works
  // on applications, and the fee can only be looked at.
  RunningProgram = 'O';
  CurrentRights.akOdvolani = 2;
  house.Run("insert into AUCHA (UIDENT, UJMENO, UPRIJMENI) values (1, 'Z', 'Archivu')");
  Client shown({ .Fee = 2, .Editable = true });
  CHECK(shown.LJmeno.Text() == (WorksOnApplications() ? "Z Archivu" : "not an applicant"));
  CHECK_FALSE(shown.bOKbasic.Visible());
}

TEST_CASE("generic fee detail: a computed study fee keeps its periods; links go only with the save") {
  FeeHouse house(
      "update STUDIUM set SDSTUPR = '15.09.2021', SDSTAV = '15.09.2021' where SIDENT = 1; update POPCENY set FAK = '90010'");
  ShownMessages said({ "Ano" });
  InstallationCode = Settings().InstallationB;
  IsRestrictedMode = true;
  house.Switch(19633, 0, "N");
  Generic added({ .Payer = 1, .Editable = true });
  added.BstudPop.Click();
  added.bDejCenu.Click();
  CHECK(added.QPop["CASTKA"].Text() == "24000");  // twice that of the other longer studies
  // The periods are computed a second time in the same window, and the check below still finds a
  // single row of POPSIMSA for the fee.
  added.BstudPop.Click();
  // One crown against a total of 24000 shows that the sum is checked here too. Fees 1 and 2 belong
  // to the house, so the query below looks beyond them.
  added.Enter(added.DBsplatka1, "1");
  CHECK_FALSE(added.Accepted());
  CHECK(said.Take() == "Součet splátek se nerovná celkové částce");
  added.Enter(added.DBsplatka1, "24000");
  CHECK(added.Accepted());
  CHECK(
      house.All(
          "select TYP, ACASTKA, VARS, (select count(*) from POPSIMSA where POP_ID = ID) from POPLATKY where ID > 2") ==
      "SDE2|24000|59|1");

  house.AddFee(100, 2, "XSAMO", "300");
  house.AddPayment(1, "300");
  Generic unpaid({ .Fee = 100 });
  PairPayments({ ListedFeeOf(unpaid.QPop), { { { 1, "90010" }, 300'00, "CZK" } } });
  // The order counts: the cancelled window must leave the fee paid and the link in place, and only
  // then can the second pass undo the link for good by saving.
  for (const bool saves : { false, true }) {
    Generic window({ .Fee = 100, .Editable = true });
    window.bZrusX.Click();
    saves ? window.bOKbasic.Click() : window.bCancelBasic.Click();
    CHECK(house.Fee(100) + " " + house.Links() == (saves ? "S|S| " : "F|Z|300 1|100|300"));
  }
  // Void, or let off: its payment is for another fee, or goes back.
  for (const auto& [states, stays] :
       { std::pair("STAV = 'N', SP1STAV = 'Z', VRCASTKA = 300", "N|S||"), { "STAV = 'F', SP1STAV = 'X'", "F|X||" } }) {
    house.Run(QString("update POPLATKY set UHRAZENO = 300, NEPLATNA = sysdate, %1 where ID = 100").arg(states));
    Generic window({ .Fee = 100, .Editable = true });
    window.bZrusX.Click();
    window.bOKbasic.Click();
    CHECK(house.Fee(100, "STAV, SP1STAV, UHRAZENO, VRCASTKA") == stays);
  }
  // One payment of 600 covers both halves. Undoing it from the first one has to reopen the second
  // too, since the payment is taken off as a whole.
  house.AddFee(101, 2, "SDE", "600");
  SplitIntoTwoInstalments(101);
  house.AddPayment(2, "600");
  QueryRows halves = LockedFee(101);
  PairPayments({ ListedFeeOf(halves), { { { 2, "90010" }, 600'00, "CZK" } } });
  CHECK(house.Fee(101, "STAV, SP1STAV, SP2STAV") == "F|Z|Z");
  Generic window({ .Fee = 101, .Editable = true });
  window.bZrus1.Click();
  window.bOKbasic.Click();
  CHECK(house.Fee(101, "STAV, SP1STAV, SP2STAV, UHRAZENO") == "S|S|S|");
}

// The flag of the application has to follow the fee both ways, whether the payment came from the
// bank or was entered as a day by hand.
TEST_CASE("generic fee detail: an application is paid when its fee is, and unpaid again when that is undone") {
  FeeHouse house("delete from POPLATKY; update PRIHLASKA set UPLATBA = 'N'");
  ShownMessages said({ "Ano" });
  RunningProgram = 'U';
  InstallationCode = Settings().InstallationB;
  house.Switch(19633, 0, "N");
  house.SetParameters("PAPOPLATKYPR = 'A'");
  house.AddFee(100, 1, "UPRIZ", "300");
  house.AddPayment(1, "300");
  QueryRows fee = LockedFee(100);
  PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, 300'00, "CZK" } } });
  const QString flag = "select UPLATBA from PRIHLASKA where UIDENT = 1";
  CHECK(house.Value(flag) == "A");
  {
    Generic window({ .Fee = 100, .Editable = true });
    window.bZrusX.Click();
    window.bOKbasic.Click();
    CHECK(house.Value(flag) == "N");
  }
  for (const char* day : { "1.12.2026", "" }) {
    Generic window({ .Fee = 100, .Editable = true });
    window.Enter(window.DBaSplaceno, day);
    CHECK(window.Accepted());
    CHECK(house.Value(flag) == (*day ? "A" : "N"));
  }
}

TEST_CASE("generic fee detail: where no fee can be saved, it is only shown") {
  FeeHouse house;
  house.AddFee(10, 1, "XSAMO", "300");
  InstallationCode = Settings().InstallationD;
  // Asking for an editable window is not enough in this installation. An existing fee opens
  // without OK, and a new one fails in the constructor, since an empty form that cannot be saved
  // would serve nobody.
  CHECK_FALSE(Generic({ .Fee = 10, .Editable = true }).bOKbasic.Visible());
  CHECK_THROWS_AS(Generic({ .Payer = 1, .Editable = true }), Error);
}

TEST_CASE("generic fee detail: a note does not take the day of its decision from a self-payer's fee") {
  FeeHouse house;
  InstallationCode = Settings().InstallationB;
  house.AddFee(10, 1, "XSAMO", "60000");
  house.AddFee(11, 1, "XKOPIE", "400");
  // Both fees get a day of decision, but only the self-payer's keeps it through the save. For fee
  // 11 the same save empties it, which is why the two are compared side by side.
  house.Run("update POPLATKY set ROZHODNUTI = '06.11.2026'");
  for (const int fee : { 10, 11 }) {
    Generic window({ .Fee = fee, .Editable = true });
    window.QPop["POZNAMKA"].Set("Volal");
    CHECK(window.Accepted());
  }
  CHECK(house.All("select to_char(ROZHODNUTI, 'DD.MM.YYYY'), POZNAMKA from POPLATKY where ID >= 10 order by ID") ==
        "06.11.2026|Volal; |Volal");
}

TEST_CASE("generic fee detail: a chosen state follows what was paid, and the clerk is told") {
  FeeHouse house;
  ShownMessages said;
  InstallationCode = Settings().InstallationC;
  for (const int fee : { 10, 11 }) house.AddFee(fee, 1, "XKOPIE", "400");
  house.Run("update POPLATKY set STAV = 'F', SP1STAV = 'Z', UHRAZENO = 400, DUHRAZENO = sysdate where ID = 11");
  // The chosen state contradicts the money: fee 10 has nothing paid and fee 11 has all of it. The
  // save goes through but keeps the state that fits the payment, and a message says so.
  for (const auto& [fee, column, state, stays] : { std::tuple(10, "STAV", "F", "zůstal otevřený"),
                                                   { 11, "STAV", "S", "zůstal vyřízený" },
                                                   { 11, "SP1STAV", "S", "zůstal vyřízený" } }) {
    Generic window({ .Fee = fee, .Editable = true });
    window.QPop[column].Set(state);
    CHECK(window.Accepted());
    CHECK(said.Take().find(stays) != std::string::npos);
  }
  CHECK(house.All("select STAV, SP1STAV from POPLATKY where ID >= 10 order by ID") == "S|S; F|Z");
  // Setting either of the two states to paid must bring the other along and record the full 400.
  // The fee is created anew for each column, because the first pass leaves it paid.
  for (const char* column : { "STAV", "SP1STAV" }) {  // one of the two alone
    house.Run("delete from POPLATKY where ID = 10");
    house.AddFee(10, 1, "XKOPIE", "400");
    Generic paid({ .Fee = 10, .Editable = true });
    paid.QPop[column].Set("Z");
    CHECK(paid.Accepted());
    CHECK(house.Fee(10) == "F|Z|400");
  }
}

TEST_CASE(
    "generic fee detail: a day of payment that was entered by mistake is taken back, but not what the bank has sent") {
  FeeHouse house;
  ShownMessages said;
  InstallationCode = Settings().InstallationB;
  house.Switch(19633, 0);  // the states cannot be chosen there
  house.AddFee(10, 1, "XKOPIE", "400");
  const auto enter = [](const QString& day) {
    Generic window({ .Fee = 10, .Editable = true });
    window.Enter(window.DBaSplaceno, day);
    CHECK(window.Accepted());
  };
  enter("1.12.2026");
  CHECK(house.Fee(10) == "F|Z|400");
  enter("");
  CHECK(house.Fee(10) == "S|S|0");
  enter("1.12.2026");
  {
    Generic window({ .Fee = 10, .Editable = true });
    // Two changes that both undo the payment come in one save, and they must not count twice or
    // cancel each other out.
    window.QPop["SP1STAV"].Set("S");  // where it can be chosen, it may be put back before the day
    window.Enter(window.DBaSplaceno, "");
    CHECK(window.Accepted());
    CHECK(house.Fee(10) == "S|S|0");
  }
  Generic atOnce({ .Fee = 10, .Editable = true });
  // The day is typed and removed within one window, so the save must see no change at all.
  for (const char* day : { "1.12.2026", "" }) atOnce.Enter(atOnce.DBaSplaceno, day);
  CHECK(atOnce.Accepted());
  CHECK(house.Fee(10) == "S|S|0");
  house.AddPayment(1, "400");
  const auto pair = [](Money amount) {
    QueryRows fee = LockedFee(10);
    PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, amount, "CZK" } } });
  };
  // From here on the money comes from the bank. Emptying the day no longer makes the fee unpaid,
  // because the link to the payment still stands.
  pair(400'00);
  enter("");
  CHECK(house.Fee(10) == "F|Z|400");
  // The rest of a part that the bank has sent.
  CancelAllLinks(10);
  // The bank has sent only 150 this time. The day entered by hand adds the missing 250 and closes
  // the fee, and removing it takes back just those 250, so that 150 stays paid.
  house.Run("update FISPRIJ set CASTKA = 150");
  pair(150'00);
  enter("20.12.2026");
  CHECK(house.Fee(10) == "F|Z|400");
  enter("");
  CHECK(house.Fee(10) == "S|S|150");
}

TEST_CASE("generic fee detail: the rest of a fee whose amount was raised can be paid, and is due on its new day") {
  FeeHouse house;
  ShownMessages said({ "Ano" });
  InstallationCode = Settings().InstallationB;
  house.Switch(15010, 1);
  house.AddFee(10, 1, "XSAMO", "400");
  house.AddPayment(1, "400");
  house.AddPayment(2, "150");
  const auto pair = [](int payment, Money amount) {
    QueryRows fee = LockedFee(10);
    PairPayments({ ListedFeeOf(fee), { { { payment, "90010" }, amount, "CZK" } } });
  };
  pair(1, 400'00);
  Generic window({ .Fee = 10, .Editable = true });
  // Raising 400 to 550 opens a fee that was settled: the 400 stays recorded and 150 is owed. The
  // list of debts must show the new due day, and the second payment then closes the fee.
  window.Enter(window.DBcastka, "550");
  window.Enter(window.DBaSplatnostr1, "20.2.2027");
  CHECK(window.Accepted());
  CHECK(house.Fee(10) == "S|S|400");
  CHECK(house.Value("select to_char(SPLATNE, 'yyyy-mm-dd') from DLUZNE_POPLATKY where ID = 10") == "2027-02-20");
  pair(2, 150'00);
  CHECK(house.Fee(10) == "F|Z|550");
}

TEST_CASE("fee details: an invalid fee stays invalid when its day of payment was a mistake, and nothing is returned") {
  // Takes any window type by a forwarding reference, since the two windows are different classes
  // and are passed as temporaries.
  const auto takeOut = [](auto&& window) {
    window.Enter(window.DBaSplaceno, "");
    CHECK(window.Accepted());
  };
  for (const bool generic : { false, true }) {
    // A new house for each pass, because the first one has already changed fee 10.
    FeeHouse house;
    ShownMessages said;
    house.AddFee(10, 1, "XKOPIE", "400");
    house.Run(R"(
      update POPLATKY set STAV = 'N', SP1STAV = 'Z', UHRAZENO = 400, VRCASTKA = 400, DUHRAZENO = sysdate, SP1SPLACENO = sysdate,
                          NEPLATNA = sysdate where ID = 10)");
    if (generic) InstallationCode = Settings().InstallationB;
    generic ? takeOut(Generic({ .Fee = 10, .Editable = true })) : takeOut(Client({ .Fee = 10, .Editable = true }));
    // The fee stays void, N, although its payment is gone. The amount to be returned is emptied as
    // well, for there is nothing left to give back.
    CHECK(house.Fee(10, "STAV, SP1STAV, UHRAZENO, VRCASTKA") == "N|S|0|");
  }
}

TEST_CASE("generic fee detail: a fee that was not to be collected is, after either of its states is put back") {
  FeeHouse house;
  ShownMessages said;
  InstallationCode = Settings().InstallationC;
  house.AddFee(10, 1, "XKOPIE", "400");
  // Each pass ends with the fee back at S|S, which is just the state from which the next one
  // starts.
  for (const char* column : { "STAV", "SP1STAV" }) {
    Generic waived({ .Fee = 10, .Editable = true });
    waived.bNebudeVymahan.Click();
    CHECK(waived.Accepted());
    CHECK(house.Fee(10) == "F|X|");
    Generic window({ .Fee = 10, .Editable = true });
    window.QPop[column].Set("S");
    CHECK(window.Accepted());
    CHECK(house.Fee(10) == "S|S|");
  }
  CHECK(said.Take() == "");
}

TEST_CASE("generic fee detail: a fee whose refund was entered by mistake is in force again") {
  FeeHouse house;
  ShownMessages said;
  InstallationCode = Settings().InstallationB;
  house.Switch(19633, 0);  // the states cannot be chosen there
  house.AddFee(10, 1, "SDE", "400");
  house.Run(
      "update POPLATKY set STAV = 'F', SP1STAV = 'Z', UHRAZENO = 400, DUHRAZENO = sysdate, SP1SPLACENO = sysdate");
  const auto enter = [&](const QString& amount, const QString& day) {
    Generic window({ .Fee = 10, .Editable = true });
    // Enter requires a field that can take the focus, so the group with the refund has to be shown
    // first.
    window.gbVratka.SetVisible(true);
    window.Enter(window.DBvrCastka, amount);
    window.Enter(window.DBvrVraceno, day);
    CHECK_MESSAGE(window.Accepted(), said.Take());
    return house.Fee(10);
  };
  CHECK(enter("400", "1.12.2026") == "V|Z|400");
  CHECK(enter("400", "") == "F|Z|400");
  CHECK(enter("400", "1.12.2026") == "V|Z|400");
  // Clearing the amount alone undoes the refund, even though a day is typed again after it.
  CHECK(enter("", "1.12.2026") == "F|Z|400");  // the day goes with the amount
  // An invalid and unpaid fee must not come into force just because a day of refund was typed and
  // taken back. It stays X|S|0.
  house.Run("update POPLATKY set STAV = 'X', SP1STAV = 'S', UHRAZENO = 0, NEPLATNA = sysdate where ID = 10");
  Generic invalid({ .Fee = 10, .Editable = true });
  invalid.gbVratka.SetVisible(true);
  for (const char* day : { "1.12.2026", "" }) invalid.Enter(invalid.DBvrVraceno, day);
  CHECK_MESSAGE(invalid.Accepted(), said.Take());
  CHECK(house.Fee(10) == "X|S|0");
}

TEST_CASE("generic fee detail: a copy is unpaid, and a refused type keeps the window open") {
  FeeHouse house;
  ShownMessages said;
  InstallationCode = Settings().InstallationC;
  house.AddFee(10, 2, "XSAMO", "300");
  // The source is loaded with signs of its own history: payment, refund, letters, and a handover.
  // None of them may pass to the copy.
  house.Run(R"(
    update POPLATKY set STAV = 'F', UHRAZENO = 300, VRCASTKA = 100, ODPIS = 'A', SP1VYZVAODES = sysdate,
                        SP1VYZVADORU = sysdate, SP1ROZHDORU = sysdate, PREDANOPRAVNIKUM = 'A' where ID = 10)");
  Generic copy({ .CopyOf = 10, .Editable = true });
  copy.Enter(copy.DBaSplatnostr1, "1.3.2027");
  // A type refused at saving leaves the window open with the other entries, so the clerk only has
  // to choose another type.
  copy.QPop["TYP"].Set("SDE");
  CHECK_FALSE(copy.Accepted());
  CHECK(said.Take() == "Nemáte právo zadávat studijní poplatky!");
  copy.QPop["TYP"].Set("XSAMO");
  CHECK(copy.Accepted());
  // The copy keeps the payer and the amount of 300, but starts unpaid and gets a variable symbol
  // of its own.
  CHECK(house.All("select PIDENT, STAV, ACASTKA, UHRAZENO, VRCASTKA, VARS from POPLATKY where ID > 10") ==
        "2|S|300|||26002");
  CHECK(house.All("select ODPIS || SP1VYZVAODES || SP1VYZVADORU || SP1ROZHDORU || CISJED, PREDANOPRAVNIKUM, SPECSYMB"
                  " from POPLATKY where ID > 10") == "|N|2");

  house.AddFee(20, 2, "XKONSOL", "500");
  house.Run("update POPLATKY set KONSOLIDACE_ID = 20, POZNAMKAU = 'Poplatek konsolidován' where ID = 10");
  // The amount of a consolidation fee comes from the fees inside it, and a copy has none, so it
  // starts at 0. For the same reason a copy of a consolidated fee must not carry the note about
  // it.
  CHECK(Generic({ .CopyOf = 20, .Editable = true }).QPop["CASTKA"].Text() == "0");
  CHECK(Generic({ .CopyOf = 10, .Editable = true }).QPop["POZNAMKAU"].IsNull());
}

TEST_CASE("review request: its note, its decision in the fee, and only its own fee's reliefs") {
  // Two reliefs are stored, one for another decision, so finding 22 in the grid proves that the
  // list is narrowed to this fee's.
  FeeHouse house(
      "insert into POPULEVY (IDROZHODNUTI, CASTKA) values (1, 11); insert into POPULEVY (IDROZHODNUTI, CASTKA) values (10, 22)");
  ShownMessages said;
  CurrentFaculty = InstallationCode;
  IsRestrictedMode = true;
  house.AddFee(10, 1, "SDE", "12000");
  WorkInWindow(
      [] { OtevriPoprezkum({ .Fee = 10, .Payer = 1, .Editable = true }); },
      [&](TForm& window) {
        Dataset& request = *Part<TDBEdit>(window, "EditULICE").Source()->Data();
        auto& reliefs = Part<DataGrid>(window, "gUlevy");
        CHECK(Column(reliefs, "CASTKA") == "22");
        reliefs.BringIntoView();
        Part(window, "bUpravy").Click();
        while (reliefs.CurrentColumn()->FieldName != "CASTKA") Press("Right");
        Type("33");
        // The answer is switched to No for a single attempt to close. It is put back before the
        // REQUIRE, since a failure there would end the test at once.
        const auto answer = std::exchange(AskUser, [](const QString&) { return false; });
        window.Close();
        AskUser = answer;
        REQUIRE(window.Visible());  // closing would lose the amount
        Part(window, "bUlevaNavrat").Click();
        // Without a year the current one is meant, so 28.12. is a week ahead of today and the save
        // has to ask.
        request["DPODATELNA"].Set("28.12.");  // in January it would be that of the next year, and so the deadline
        Part(window, "bOK").Click();
        CHECK(said.Take() == "datum podání žádosti: zadali jste budoucí datum. Je to v pořádku ?");
        request["DPODATELNA"].Set("1.3.2026");
        request["FAKSTAV"].Set("A");
        Part(window, "tsKomunikace").BringIntoView();
        Part(window, "bPridat").Click();
        Part(window, "mText").SetText("Prosíme o stanovisko.");
        Part(window, "bChatOK").Click();
        // The deadline is counted from the day of the appeal: 1.3.2026 and thirty days give 31.3.
        // The join also shows that the request is in the database by the time the message is.
        CHECK(
            house.All(
                "select ZDROJ, ULICE, to_char(TVYRIZENI, 'DD.MM.') from POPRCHAT join POPREZKUM r on r.ID = PREZKUMID") ==
            "R|Školní 11|31.03.");
        // This kind of decision needs both a new amount and a new due day. They are reported
        // together, before anything reaches the fee.
        request["ROZREKTORA"].Set("2");
        request["DROZHODNUTI"].Set("20.12.2026");
        Part(window, "bOK").Click();
        CHECK(said.Take() == "Zadejte výši snížené částky\nZadejte nové datum splatnosti");
        CheckAllOrNothing(house, { .Row = request,
                                   .Type =
                                       [&] {
                                         request.Cancel();
                                         request.Refresh();
                                         for (const auto& [column, value] : { std::pair("ROZREKTORA", "2"),
                                                                              { "DROZHODNUTI", "20.12.2026" },
                                                                              { "RRSNIZENO", "2000" },
                                                                              { "RRODLOZENO", "30.6.2027" } }) {
                                           request[column].Set(value);
                                         }
                                       },
                                   .Save = [&] { Part(window, "bOK").Click(); } });
      });
  CHECK(house.Fee(10, "ACASTKA, to_char(ASPLATNOST, 'DD.MM.'), to_char(DZMENYCASTKY, 'DD.MM.')") ==
        "2000|30.06.|21.12.");
}

TEST_CASE("review request: the calendar follows the decided amount, and what is paid stays paid") {
  const struct {
    const char *Decided, *Instalments, *Fee;
  } cases[] = {
    { "250,5", "100|100|F; 100|30|C; 50.5|0|S", "S|250.5|130|3" },
    { "150", "100|100|F; 50|30|C", "S|150|130|2" },
    { "130", "100|100|F; 30|30|F", "F|130|130|2" },
    { "90", "90|100|F; 0|30|F", "F|90|130|2" },
    { "320", "100|100|F; 100|30|C; 120|0|S", "S|320|130|3" },
    { "-1", "100|100|F; 100|30|C; 100|0|S", "S|300|130|3" },
    { "401", "100|100|F; 100|30|C; 100|0|S", "S|300|130|3" },  // more than was assessed, perhaps in crowns
  };
  FeeHouse house;
  ShownMessages said;
  house.Switch(15010, 1);
  CurrentFaculty = InstallationCode;
  house.AddFee(11, 1, "SDE", "700");
  // A bystander whose calendar must not change. Its due day lies in 2028, out of reach of the
  // updates below, which choose instalments by date and not by fee.
  InsertInstalment(11, QDate(2028, 1, 1), 700'00);
  const auto decide = [](const char* kind, const char* amount) {
    WorkInWindow([] { OtevriPoprezkum({ .Fee = 10, .Payer = 1, .Editable = true }); },
                 [&](TForm& window) {
                   Dataset& request = *Part<TDBEdit>(window, "EditULICE").Source()->Data();
                   for (const char* date : { "DPODATELNA", "DROZHODNUTI", "RRODLOZENO" })
                     request[date].Set("20.12.2026");
                   request["ROZREKTORA"].Set(kind);
                   request["RRSNIZENO"].Set(amount);
                   Part(window, "bOK").Click();
                 });
  };
  for (const auto& each : cases) {
    CAPTURE(each.Decided);
    house.Run("delete from POPSPLATKY where IDPOP = 10; delete from POPLATKY where ID = 10");
    house.AddFee(10, 1, "SDE", "300");
    for (const int month : { 1, 2, 3 }) InsertInstalment(10, QDate(2027, month, 1), 100'00);
    // The assessed amount is 400 although the instalments make 300. That is why 320 can still be
    // decided, adding 20 to the last part, while 401 is refused and leaves the calendar as it was.
    house.Run(R"(
      update POPLATKY set CASTKA = 400 where ID = 10;
      update POPSPLATKY set UHRAZENO = 100, STAV = 'F' where DSPLATNOSTI = date '2027-01-01';
      update POPSPLATKY set UHRAZENO = 30, STAV = 'C' where DSPLATNOSTI = date '2027-02-01')");
    decide("S", each.Decided);
    CHECK(house.Instalments(10) == each.Instalments);
    CHECK(house.Fee(10, "STAV, ACASTKA, UHRAZENO, POCETSPLATEK") == each.Fee);
  }
  CHECK(house.Instalments(11) == "700|0|S");

  // The fee left by the last case still has 300, and 300 is decided again. Nothing changes in the
  // amounts, so the clerk is told to check the consolidation fee and the calendar by hand.
  house.Run("update POPLATKY set KONSOLIDACE_ID = 11 where ID = 10");
  said.Take();
  decide("2", "300");
  CHECK(said.Take() ==
        "Poplatek je konsolidovaný a výše konsolidačního poplatku se nezměnila. Proveďte kontrolu u poplatku s ID 11.\n"
        "Splatnost splátek se nezměnila. Proveďte kontrolu splátkového kalendáře.");
}

TEST_CASE("fee detail: a due date or an end of the period that the window fills in an old fee is not asked about") {
  for (const char* type : { "XSAMO", "XKOPIE", "SDE1" }) {
    CAPTURE(std::string(type));
    FeeHouse house;
    house.SetNow("2026-12-21 08:00:00");
    house.AddFee(10, 1, type, "600");
    // The fee lacks its due day and the end of its period, and the dates it has lie almost two
    // years back. The window fills the gaps itself, so the clerk, who only adds a note, must not
    // be asked about them.
    house.Run(
        "update POPLATKY set ASPLATNOST = null, SP1SPLATNOSTR = date '2025-01-15', PLATNOSTOD = date '2025-01-15', PLATNOSTDO = null");
    // "Ne" makes any such question visible twice: in the messages and as a refused save.
    ShownMessages said({ "Ne" });
    Client window({ .Fee = 10, .Editable = true });
    window.QPop["POZNAMKA"].Set("po přestupu");
    CHECK(window.Accepted());
    CHECK(said.Take() == "");
  }
}

TEST_CASE("fee detail: the moved period of a fee for longer study is half a year, though its price is a year's") {
  FeeHouse house("update POPCENY set FAK = '90010' where TYP = 'SDE'");
  house.AddFee(10, 1, "SDE", "12000");
  Client window({ .Fee = 10, .Editable = true });
  // From 1.6.2027 the button counts six months less a day, to 30.11.2027. For a self-payer's fee
  // the same button gives a whole year.
  window.QPop["PLATNOSTOD"].Set(QDate(2027, 6, 1));
  window.QPop["PLATNOSTDO"].Clear();
  window.bDopoctiDo.Click();
  CHECK(window.QPop["PLATNOSTDO"].AsDay() == QDate(2027, 11, 30));
}
