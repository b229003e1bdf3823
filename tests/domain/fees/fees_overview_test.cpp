/*
 * Drives the fees overview and the bulk fee window as a clerk would, and BulkFeeRun also without
 * its window, then reads the tables to see who was charged, changed or spared. A FeeHouse supplies
 * the database and its clock, ShownMessages answers the questions and keeps their text, and
 * WorkInWindow opens and closes each window. Runs without a window get rows of BulkFeeRecordSource
 * one by one through Generate and tell their result in counters. Rights, filters, the running
 * program and the clock are shared state, so a test sets them before the step that is to obey
 * them.
 */
#include "domain/fees/fees_overview.h"

#include <QScopedValueRollback>

#include "colleague.h"
#include "common/sql/statements.h"
#include "domain/fees/bulk_fee_run.h"
#include "domain/fees/bulk_fee_window.h"
#include "domain/fees/fee_type_restrictions.h"
#include "domain/filters/filter_slots.h"
#include "failing_statement.h"
#include "fee_house.h"
#include "platform/house.h"
#include "shell/rights.h"

TEST_CASE("fees overview: a filter with OR opens no other faculty, and bulk changes spare study fees") {
  FeeHouse house;
  ShownMessages said({ "Ano" });
  house.AddFee(10, 1, "SDE", "100");
  house.AddFee(11, 2, "XSAMO", "200");
  house.AddFee(12, 3, "XSAMO", "300");
  house.AddFee(13, 4, "XROZLOZ", "400");
  for (const auto& [fee, type] : { std::pair(14, "WKURZ"), { 15, "XCZVU" } })
    house.AddFee(fee, 1, type, "500");  // of the application that has the number of the study
  house.AddPayment(1, "400", "90000");
  // Fee 13 gets a link to a payment, which has to go when the fee is removed. VYROZUMENI 'U' makes
  // 14 and 15 fees of an application: PIDENT alone can't tell, because applications and studies
  // are numbered independently and both can have the number 1.
  house.Run(
      "insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (1, '90000', 13, sysdate, 100);"
      "update POPLATKY set VYROZUMENI = 'U' where ID in (14, 15)");
  CurrentFilters[tbPOPLATKY].AktualniSQLFiltr = { R"(TYP = "SDE" or TYP like "X%" or TYP = "WKURZ")" };
  // The filter is global, so it would narrow the lists of later tests if it were not cleared on
  // the way out, also when a REQUIRE ends this test early.
  const auto forget = qScopeGuard(ClearCurrentFilters);
  const QString states = "select STAV from POPLATKY where ID between 10 and 13 order by ID";
  WorkInWindow(OpenFeesOverview, [&](TForm& window) {
    auto& fees = Part<DataGrid>(window, "DBGPoplatky");
    // The filter's terms fit 12, 14 and 15 as well. They stay out because the conditions of the
    // window itself hold for the whole OR expression, not just for its last term.
    CHECK(Column(fees, "ID") == "13 11 10");
    // The cursor stands on the first row, 13. Removing it sets its state to 'O' and keeps the row,
    // as the states below show, but its link to the payment is deleted.
    Part(window, "BDelPov").Click();
    CHECK(house.Links() == "");
    fees.Data()->Last();
    CHECK(ErrorsShown([&] { Part(window, "BDelPov").Click(); }) == "Nemáte právo odstranit tento poplatek.");
    Part<TList>(window, "rgStavUhrady").SetItemIndex(0);
    Part<TList>(window, "rgStavPoplatku").SetItemIndex(2);
    // The payment comes after the list was read, so the bulk change has to go by the table and not
    // by the rows on the screen. Of the two listed fees only 11 changes, from 'S' to 'X', and
    // loses its 'Y'; 10 is a study fee and keeps both.
    house.Run("update POPLATKY set UHRAZENO = 50, SP1STAVPOV = 'Y' where ID in (10, 11)");  // by the bank, since the
                                                                                            // list was read
    said.Take();
    Part(window, "bNastavitStav").Click();
    CHECK(said.Take().find("počet poplatků: 1") != std::string::npos);
    house.Run("update POPLATKY set UHRAZENO = null where ID in (10, 11)");
    CHECK(house.All(states) == "S; X; S; O");
    CHECK(house.All("select ID from POPLATKY where SP1STAVPOV = 'Y'") == "10");  // nobody is called to pay the other
    // Fee 16 fits the filter but was not in the list the clerk saw. The message must count it as a
    // further fee, so that he learns that the change reaches beyond his screen.
    house.AddFee(16, 1, "XKURZ", "100");  // by a colleague, since the list was read
    said.Take();
    Part(window, "bSplaceno").Click();
    CHECK(said.Take().find("další poplatky (počet: 1)") != std::string::npos);
    Part(window, "bSmazatPoplatky").Click();
    CHECK(ErrorsShown([&] { Part(window, "BDelPoplatky").Click(); }).starts_with("Tabulky poplatků lze vymazat jen"));
  });
  // From "S; X; S; O" the last two bulk buttons have brought 10 to 'F' and 11 to 'O'. Fee 12 was
  // not listed, so it is still 'S'.
  CHECK(house.All(states) == "F; O; S; O");
}

TEST_CASE("fees overview: a fee that leaves the filter by its save stays until the next, but no bulk change takes it") {
  FeeHouse house("delete from POPLATKY");
  ShownMessages said({ "Ano" });
  for (const int fee : { 10, 11, 12, 13 }) house.AddFee(fee, fee - 9, "XSAMO", "100");
  CurrentFilters[tbPOPLATKY].AktualniSQLFiltr = { "DNABYTIPRAVNIMOCI is null and STAV = 'S'" };
  const auto forget = qScopeGuard(ClearCurrentFilters);
  WorkInWindow(OpenFeesOverview, [&](TForm& window) {
    auto& grid = Part<DataGrid>(window, "DBGPoplatky");
    Dataset& fees = *grid.Data();
    fees.Next();
    // The cursor is on the second row here. When that one is removed, it has to land on what was
    // the third, which is index 2 of this older list.
    const QStringList all = Column(grid, "ID").split(' ');
    Part(window, "BDelPov").Click();
    CHECK(fees["ID"].Text() == all.value(2));  // never the same one, or the first
    const QString listed = Column(grid, "ID");
    // Takes the place of the hook of WorkInWindow, which would just close the detail window. This
    // one dates the fee in the table, so that it no longer fits the filter, and cancels the
    // window. It refers to locals of this lambda and must be taken off again before they are gone.
    const auto before = std::exchange(AtModal, [&](TForm& detail) {
      house.Run("update POPLATKY set DNABYTIPRAVNIMOCI = sysdate where ID = " + fees["ID"].Text());
      detail.ModalResult = mrCancel;
    });
    QStringList dated;
    // Each dated fee drops out of the list only with the next one. If it went at once, Next would
    // skip its neighbour, and "dated" would be shorter than "listed".
    for (fees.First(); !fees.Eof(); fees.Next()) {
      dated << fees["ID"].Text();
      Part(window, "BPopOprava").Click();
    }
    AtModal = before;
    CHECK(dated.join(' ') == listed);
    // What is left is the fee that was dated last. It is still shown but no longer fits the
    // filter, so the bulk button below leaves its state alone, and the list is empty after it.
    CHECK(fees.Count() == 1);
    Part(window, "bSplaceno").Click();
    CHECK(fees.Empty());
    // Without their dates the fees fit the filter again when the next button is clicked. The
    // closing check finds just the one 'O' from the start, so nothing was removed behind the
    // failing statement.
    house.Run("update POPLATKY set DNABYTIPRAVNIMOCI = null");
    const FailingStatement unread(house, 1);  // says nothing of what there is to remove
    CHECK(ErrorsShown([&] { Part(window, "bSmazatPoplatky").Click(); }) == "");
  });
  CHECK(house.All("select STAV from POPLATKY order by STAV") == "O; S; S; S");
}

// Every application starts with the mark 'Q', so a kept, a replaced and a cleared mark can be told
// apart at the end.
TEST_CASE("fees overview of applicants: marks those with a listed fee, and keeps the old marks when it fails") {
  FeeHouse house("update PRIHLASKA set USIGN = 'Q'");
  ShownMessages said({ "Ano" });
  RunningProgram = 'U';
  CurrentRights.UFiltr[tbNUCHA] = R"(UFAK = "90010" or UFAK = "none")";
  house.AddFee(10, 1, "SDE", "100");
  house.AddFee(11, 3, "UPRIZ", "100");  // of an earlier admission: not listed
  const QString marks = "select USIGN from PRIHLASKA where UIDENT <= 3 order by UIDENT";
  WorkInWindow(OpenFeesOverview, [&](TForm& window) {
    CHECK(Column(Part<DataGrid>(window, "DBGPoplatky"), "ID") == "2");
    Part<TList>(window, "rgKamOznacit").SetItemIndex(2);
    // A mark that does not fit its column makes the writing fail. The old marks must then all be
    // back: clearing them and setting the new ones has to succeed or fail as a whole.
    Part(window, "leZnacka").SetText("too long");
    CHECK(ErrorsShown([&] { Part(window, "bOznac").Click(); }).starts_with("Chyba při zápisu značky"));
    CHECK(house.All(marks) == "Q; Q; Q");
    Part(window, "leZnacka").SetText("X");
    Part(window, "bOznac").Click();
  });
  // The first applicant has the new mark, the third has lost his old one, and the second keeps
  // 'Q', because the run does not touch him.
  CHECK(house.All(marks) == "X; Q; ");
  CurrentRights.URec[tbNUCHA] = 1;
  WorkInWindow(OpenFeesOverview, [&](TForm& window) { CHECK_FALSE(Part(window, "pOznacit").Visible()); });
}

TEST_CASE("bulk fees: typed values, and the price list by the year of admission") {
  // The price tells which year's list it came from: CENA + SKROK - 2025 leaves 60000 for 2025 and
  // makes 60001 for 2026. The fourth was admitted in 1990, for which there is no list, and the
  // fifth pays for himself (SFINANCE '6').
  FeeHouse house(R"(
    delete from POPLATKY;
    update POPCENY set FAK = '90010', CENA = CENA + to_number(SKROK) - 2025 where TYP = 'XSAMO';
    update STUDIUM set SROKP = '1990' where SIDENT = 4;
    update STUDIUM set SFINANCE = '6' where SIDENT = 5)");
  ShownMessages said({ "Ano" });
  const QString fees =
      "select PIDENT, ACASTKA, VARS, SPECSYMB, to_char(PLATNOSTDO, 'DD.MM.YY'), to_char(ASPLATNOST, 'DD.MM.YY') from POPLATKY order by 1";
  WorkInWindow(OpenBulkFees, [&](TForm& window) {
    // The inner ShownMessages gives its two answers for this click alone. When it goes out of
    // scope, the outer one with its "Ano" is in force again.
    const auto generateUnlikeBefore = [&] {
      const ShownMessages onlyForOthers({ "Ano", "Ne" });
      Part(window, "BGener").Click();
    };
    Part(window, "ETypText").SetText("SDE");
    Part(window, "BGener").Click();
    CHECK(said.Take() == "Hromadně lze vypisovat pouze ostatní poplatky (typ X)!");
    Part(window, "ETypText").SetText("XSAMO");
    Part(window, "EditRok").SetText("2026");
    Part(window, "BDnes1").Click();
    Part(window, "bCenik").Click();  // the prices of one year
    Part<TCheckBox>(window, "cbDleRokuPrijeti").SetChecked(true);
    Part(window, "BGener").Click();
    // The house's day is 21.12.2026, and sixty days later is 19.02.2027, the due date. The fifth
    // pays under the variable symbol 90001005 and has no specific one, while the others share 54
    // and differ in the specific symbol.
    CHECK(
        house.All(fees) ==
        "1|60001|54|90001001|30.09.27|19.02.27; 2|60000|54|90001002|30.09.27|19.02.27; 5|60000|90001005||30.09.27|19.02.27");
    CHECK(said.Take().find("chyby viz záznam") != std::string::npos);  // nobody knows the price for the fourth
    // He would now get the symbols of the others. Symbols must not decide whether a fee is the
    // same, or he would be charged twice.
    house.Run("update STUDIUM set SFINANCE = '1' where SIDENT = 5");
    Part(window, "BGener").Click();
    CHECK(house.Rows(fees).size() == 3);
    // Fee 99 has neither a year nor a variable symbol, as the column list shows, and the price
    // list is now 500 higher. Neither may lead to a second fee for the same period, so there are
    // still three.
    house.Run(R"(
      update STUDIUM set SFINANCE = '6' where SIDENT = 5;
      update POPCENY set CENA = CENA + 500 where TYP = 'XSAMO';
      insert into POPLATKY (ID, PIDENT, TYP, STAV, CASTKA, MENA, SEMESTR, SPECSYMB, PLATNOSTOD, PLATNOSTDO)
        select 99, PIDENT, TYP, STAV, CASTKA, MENA, SEMESTR, VARS, PLATNOSTOD, PLATNOSTDO from POPLATKY where PIDENT = 5;
      delete from POPLATKY where PIDENT = 5 and ID <> 99)");  // as entered by hand
    generateUnlikeBefore();
    CHECK(house.Rows(fees).size() == 3);
    // Void fees do not count as had: the three are charged anew beside them, which makes six.
    house.Run("update POPLATKY set STAV = 'N'");
    Part(window, "BGener").Click();
    CHECK(house.Rows(fees).size() == 6);
    house.Run("delete from POPLATKY; update POPCENY set CENA = CENA - 500 where TYP = 'XSAMO'");
    Part<TCheckBox>(window, "cbDleRokuPrijeti").SetChecked(false);
    Part<TList>(window, "cbSkRok").SetItemIndex(2);
    // The list is read once and the run is started twice; the second run must add nothing. The
    // fourth is charged now, since a single list, that of 2026 with 60001, goes for everyone
    // whatever his year of admission.
    for (const char* button : { "bCenik", "BGener", "BGener" }) {
      Part(window, button).Click();
    }
    CHECK(house.Rows(fees).size() == 4);
    CHECK(house.Rows(fees).value(2) == "4|60001|54|90001004|30.09.27|19.02.27");
    house.Run("update POPCENY set CENA = CENA + 7 where TYP = 'XSAMO'");
    Part(window, "bCenik").Click();
    generateUnlikeBefore();
    CHECK(house.Rows(fees).size() == 4);
    // The price is typed over with what the fees already have, and the clock goes on by two days,
    // which also moves the dates. The fees must still be recognised, or each payer would have two.
    Part(window, "ECena").SetText("60001");
    house.SetNow("2026-12-23 10:00:00");  // an interrupted run is finished two days later
    Part(window, "BDnes1").Click();
    said.Take();
    Part(window, "BGener").Click();
    CHECK(said.Take().find("Údaje z ceníku byly načteny pro jiný typ") != std::string::npos);
    CHECK(house.Rows(fees).size() == 4);

    house.Run("delete from POPLATKY");
    // The second run is tied to the insert of the first, so it starts while the first is still at
    // work. One fee for each payer must come out of both together. The comma expression clicks and
    // then hands "done" back as the answer, which proves that the click took place.
    Colleague other(house, "insert into POPLATKY", [&] { return Part(window, "BGener").Click(), "done"; });
    Part(window, "BGener").Click();
    CHECK(other.Answer() == "done");
    CHECK(house.Rows(fees).size() == 4);

    house.Run("delete from POPLATKY");
    // The list in the window was read before the fifth moved to the other faculty. The run has to
    // look at his study again and leave him out, so 1, 2 and 4 are charged.
    CurrentRights.UFiltr[tbSTUD] = R"(SFAK="90010")";
    const auto all = qScopeGuard([] { CurrentRights.UFiltr[tbSTUD].clear(); });
    house.Run("update STUDIUM set SFAK = '90020' where SIDENT = 5");  // a colleague's transfer
    Part(window, "BGener").Click();
    Part(window, "ECena").SetText("70000");
    // Each of the three gets a reason of his own to be named: the second has a request, the first
    // a request and a planned state 'P', and the fourth is in state 'P' until 31.8.2027.
    house.Run(
        "insert into SPREZKUMY (ID, IDENT, TYP, STAV, OBDRZENO) values (90, 2, 'C', '1', sysdate), (91, 1, 'I', '1', sysdate);"
        "update STUDIUM set SSTAV = 'P', SDSTAV = date '2026-10-24', SDOSTAV = date '2027-08-31' where SIDENT = 4;"
        "update STUDIUM set SNSTAV = 'P', SDNSTAV = date '2026-10-01' where SIDENT = 1");
    said.Take();
    Part(window, "BGener").Click();
    CHECK(said.Take().find("Podobný poplatek už měli: 3. Přerušují nebo končí, nebo o to požádali: 3.") !=
          std::string::npos);
    // The planned state begins on 31.1.2027, one day before the period that is typed next, so it
    // covers the period from its first day.
    house.Run(
        "update STUDIUM set SNSTAV = null where SIDENT = 1;"  // it is planned for a day of this year instead
        "insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD) values (1, 1, 'Z', date '2027-01-31')");
    Part(window, "EPlatiOd").SetText("1.2.2027");
    Part(window, "BGener").Click();
    CHECK(said.Take().find("Přerušují nebo končí, nebo o to požádali: 3.") != std::string::npos);
    house.Run(
        "delete from POPLATKY; delete from BUDSSTAV;"
        "update STUDIUM set SFINANCE = '11', SDOSTAV = date '2027-01-31' where SIDENT = 1");
    Part(window, "BGener").Click();
    CHECK(said.Take().find("Přerušují nebo končí, nebo o to požádali: 3.") != std::string::npos);
    house.Run(
        "delete from POPLATKY; delete from ZKOUS; delete from SZZKOUS;"
        "update STUDIUM set SDOSTAV = null, SSMIPOSLSZ = 'A' where SIDENT = 1;"  // he waits for his graduation
        "insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSKR2, ZSEM, ZROC, ZTYP, ZVYSL, ZDATUM, ZSPLSEM, ZSPLCELK)"
        " values (1, 'OBH', 1, 1, '2026', '2026', '1', '3', 'D', '1', date '2026-12-18', 'S', 'S')");
    Part(window, "BGener").Click();
    CHECK(said.Take().find("Přerušují nebo končí, nebo o to požádali: 3.") != std::string::npos);
    house.Run("update STUDIUM set SSTAV = 'S' where SIDENT = 4");
  });
  CHECK(house.Rows(fees).size() == 3);

  // Narrows the studies of the next window to two and puts the old selection back at the end of
  // the test.
  const QScopedValueRollback selection(QuickSelectionWhere, QString("SIDENT = 4 or SIDENT = 5"));
  WorkInWindow(OpenBulkFees, [&](TForm& window) {
    CHECK(Part<TLabel>(window, "LPocet").Text() == "Počet = 2");
    Part(window, "ETypText").SetText("XSAMO");
    Part(window, "bCenik").Click();  // the newest one
    // The price list was read before the year is typed, so the two can differ. The message has to
    // name both years, 2028 and 2026.
    Part(window, "EditRok").SetText("2026");
    said.Take();
    Part(window, "BGener").Click();
    CHECK(said.Take().find("načteny pro rok 2028, poplatky mají rok 2026") != std::string::npos);
  });
}

TEST_CASE("bulk fees: a faculty without prices of its own charges those of the whole installation") {
  FeeHouse house("delete from POPLATKY; update STUDIUM set SROKP = '2026'");
  // The cases below mean something only if the faculty starts without prices. REQUIRE stops the
  // test here when the data of the house has changed.
  REQUIRE(house.All("select distinct FAK from POPCENY") == "90000");
  ShownMessages said({ "Ano" });
  // The third pass adds a price of the faculty, 50000, but for 2025, while all were admitted in
  // 2026. So the 60000 of the installation is charged in each pass, and it is said aloud only
  // where the faculty has a list that lacks the year.
  for (const auto& [byYear, hadOwn] : { std::pair(false, false), { true, false }, { true, true } }) {
    if (hadOwn)
      house.Run(R"(
        insert into POPCENY (FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, CID, CENA, MENA)
        values ('90010', '2025', 'XSAMO', '-', '-', '-', '-', '-', '-', '-', 50000, 'CZK'))");
    said.Take();
    WorkInWindow(OpenBulkFees, [&](TForm& window) {
      CHECK(Part<TList>(window, "cbFak").Items().join("|").startsWith(CurrentFaculty));
      Part(window, "ETypText").SetText("XSAMO");
      Part(window, "EditRok").SetText("2026");
      Part(window, "BDnes1").Click();
      Part<TCheckBox>(window, "cbDleRokuPrijeti").SetChecked(byYear);
      Part<TList>(window, "cbSkRok").SetItemIndex(2);
      // By the year of admission the run looks up the prices itself. Otherwise they have to be
      // fetched into the window before it starts.
      if (!byYear) Part(window, "bCenik").Click();
      Part(window, "BGener").Click();
    });
    const std::string told = said.Take();
    CHECK_MESSAGE(house.All("select distinct ACASTKA from POPLATKY") == "60000", told);
    CHECK((told.find("použila se cena univerzity") != std::string::npos) == hadOwn);
    house.Run("delete from POPLATKY");
  }
}

TEST_CASE("bulk fees: a period that began in autumn and is typed in January without its years is refused") {
  FeeHouse house("delete from POPLATKY; update STUDIUM set SROKP = '2026'");
  house.SetNow("2027-01-05 08:00:00");
  ShownMessages said({ "Ano" });
  for (const bool byYear : { false, true }) {
    WorkInWindow(OpenBulkFees, [&](TForm& window) {
      Part<TCheckBox>(window, "cbDleRokuPrijeti").SetChecked(byYear);
      for (const auto& [entry, text] : { std::pair("ETypText", "XSAMO"),
                                         { "ECena", "1500" },
                                         { "EMenaText", "CZK" },
                                         { "EditRok", "2026" },
                                         { "EVznik", "5.1." },
                                         { "ESplatnost", "31.1." },
                                         { "EPlatiOd", "1.10." },
                                         { "EPlatiDo", byYear ? "" : "30.9." } })
        Part(window, entry).SetText(text);
      said.Take();
      Part(window, "BGener").Click();
      CHECK(house.All("select count(*) from POPLATKY") == "0");
      CHECK(said.Take().find(byYear ? "záznam z průběhu" : "Období poplatku končí dříve") != std::string::npos);
      Part(window, "EPlatiOd").SetText("1.10.2026");
      Part(window, "BGener").Click();
      CHECK(house.All("select count(*) from POPLATKY") != "0");
      house.Run("delete from POPLATKY");
      // Leaves just the lambda: WorkInWindow then closes the window, and the test goes on. The
      // steps below type both ends of the period.
      if (byYear) return;
      Part(window, "EPlatiOd").SetText("1.10.2027");  // of the price list of the calendar's year
      Part(window, "EPlatiDo").SetText("30.9.2028");
      Part(window, "BGener").Click();
      const std::string told = said.Take();
      CHECK(told.find("Poplatky budou až na období od 01.10.2027.") != std::string::npos);
      CHECK(told.find("budoucí datum") == std::string::npos);  // no question for each of the days
      // In January 2027, "13.2." means 13.2.2027. That is still in the academic year 2026/2027,
      // although the year typed for the fees is 2027, so the message has to name it.
      for (const auto& [entry, text] :
           { std::pair("EPlatiOd", "13.2."), { "EPlatiDo", "30.9." }, { "EditRok", "2027" } })
        Part(window, entry).SetText(text);
      Part(window, "BGener").Click();
      CHECK(said.Take().find("začíná v akademickém roce 2026/2027.") != std::string::npos);
      house.Run("delete from POPLATKY");
    });
  }
}

// Here the calendar's year is too early: on 10.12.2026, "31.1." becomes 31.1.2026 and "30.6."
// becomes 30.6.2026, both long past. One question names both, and the answer "Ne" ends the matter.
TEST_CASE("bulk fees: a due date and a period of spring that are typed in autumn without their year are named") {
  FeeHouse house;
  house.SetNow("2026-12-10 08:00:00");
  ShownMessages said({ "Ne" });
  WorkInWindow(OpenBulkFees, [&](TForm& window) {
    for (const auto& [entry, text] : { std::pair("ETypText", "XKURZ"),
                                       { "ECena", "1500" },
                                       { "EMenaText", "CZK" },
                                       { "EditRok", "2026" },
                                       { "EVznik", "10.12." },
                                       { "ESplatnost", "31.1." },
                                       { "EPlatiOd", "1.2." },
                                       { "EPlatiDo", "30.6." } })
      Part(window, entry).SetText(text);
    Part(window, "BGener").Click();
  });
  const std::string question = said.Take();
  CAPTURE(question);
  for (const char* over : { "Splatnost poplatků uplynula už 31.01.2026.", "Období poplatků skončilo už 30.06.2026." })
    CHECK(question.find(over) != std::string::npos);
}

TEST_CASE(
    "bulk fees: latecomers to the course of spring pay for it, also who had that of autumn, and nobody pays twice") {
  FeeHouse house("delete from POPLATKY");
  // Makes one run on the given day for a period of that single day, and returns the payers of all
  // fees that were founded since its midnight. One BulkFeeRun serves all payers, because it keeps
  // the answers: a question is not put again for the next payer with the same earlier fee.
  const auto charge = [&](const char* day, const QString& payers, const QStringList& answers) {
    house.SetNow(QString(day) + " 08:00:00");
    ShownMessages said(answers);
    const QDate today = Clock().date();
    // Prices count hundredths: 1800'00 is 1800 CZK.
    BulkFeeRun run({ .Type = "XKURZ",
                     .Currency = "CZK",
                     .Price = 1800'00,
                     .Origin = today,
                     .Due = today,
                     .From = today,
                     .Until = today,
                     .Year = "2026",
                     .VariableSymbol = "58",
                     .SpecificSymbol = "7" });
    for (Dataset& study : Rows("select " + BulkFeeRecordSource() + " where SIDENT in (" + payers + ") order by SIDENT"))
      run.Generate(study);
    return house.All("select PIDENT from POPLATKY where ZALOZENA >= trunc(sysdate) order by PIDENT");
  };
  CHECK(charge("2026-10-05", "1, 2, 4, 5", {}) == "1; 2; 4; 5");
  CHECK(charge("2027-02-15", "1, 4", { "Ano" }) == "1; 4");
  // On 10 March, 1 and 4 have a fee of February, while 2 and 5 have just that of October. Two
  // answers do for four payers, one for each earlier fee. When the February fee of 1 is deleted,
  // the first question is about October, so the answers change places.
  for (const bool latecomerFirst : { false, true }) {
    CAPTURE(latecomerFirst);
    if (latecomerFirst) house.Run("delete from POPLATKY where VZNIK >= date '2027-02-01' and PIDENT = 1");
    CHECK(
        charge("2027-03-10", "1, 2, 4, 5", latecomerFirst ? QStringList{ "Ano", "Ne" } : QStringList{ "Ne", "Ano" }) ==
        (latecomerFirst ? "1; 2; 5" : "2; 5"));
    house.Run("delete from POPLATKY where VZNIK = date '2027-03-10'");
  }
  // Of two courses at the same time one is charged again.
  house.Run("delete from POPLATKY");
  CHECK(charge("2027-02-15", "1, 4", {}) == "1; 4");
  CHECK(charge("2027-03-01", "1, 2, 4", { "Ano" }) == "1; 2; 4");
  // 1 and 4 have fees of both 15 February and 1 March, 2 just the latter, and 5 none. "Ano" goes
  // for 1 March and lets 2 pay; "Ne" goes for 15 February and holds 1 and 4 back. A payer with
  // several earlier fees needs a yes for each.
  CHECK(charge("2027-03-15", "1, 2, 4, 5", { "Ano", "Ne" }) == "2; 5");
  // Charged on one day, they are told apart by their prices.
  house.Run("delete from POPLATKY");
  CHECK(charge("2027-02-15", "1, 2", {}) == "1; 2");
  house.Run("update POPLATKY set CASTKA = 900");
  CHECK(charge("2027-02-15", "1, 4", { "Ano" }) == "1; 1; 2; 4");
  // 1 has fees of 900 and 1800 from the same day, 2 the cheaper and 4 the dearer one. "Ne" is said
  // of 1800 and stops 1 and 4; "Ano" is said of 900 and lets 2 pay; 5 has none and is not asked
  // about.
  CHECK(charge("2027-03-01", "1, 2, 4, 5", { "Ne", "Ano" }) == "2; 5");
  // Who pays for each of his two studies says nothing of the others.
  house.Run(
      "delete from POPLATKY; update STUDIUM set SOIDENT = (select SOIDENT from STUDIUM where SIDENT = 1) where SIDENT = 2");
  CHECK(charge("2027-02-15", "5", {}) == "5");
  // Studies 1 and 2 are one person's now. The fee just made for 1 raises the question for 2, which
  // gets "Ano". That must not go for 5, who has a fee of February and needs the "Ne" of his own
  // question.
  CHECK(charge("2027-03-10", "1, 2, 4, 5", { "Ano", "Ne" }) == "1; 2; 4");
}

TEST_CASE("bulk fees by the year of admission: about a list that is charged again is asked once, not for each price") {
  // Each price equals the year of its list, so a fee of 2025 CZK was priced by the list of 2025.
  FeeHouse house(R"(
    delete from POPLATKY; update STUDIUM set SROKP = '2026' where SIDENT = 2;
    insert into POPCENY (FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, CENA, MENA, OBDOBIPOPLATKU)
      select '90010', to_char(CENA), 'XKURZ', '-', '-', '-', '-', '-', '-', CENA, 'CZK', 'R'
        from (select 2025 CENA from DUAL union all select 2026 from DUAL))");
  ShownMessages said({ "Ne" });
  for (const char* asked : { "", "poplatek tohoto typu už má, vznikl 21.12.2026 (2025 CZK)." }) {
    const QDate today = Clock().date();
    // No price, currency or period is given, since ByAdmissionYear lets the run take them from the
    // list that fits each payer.
    BulkFeeRun run({ .Type = "XKURZ",
                     .Origin = today,
                     .Due = today,
                     .Year = "2026",
                     .VariableSymbol = "58",
                     .SpecificSymbol = "7",
                     .ByAdmissionYear = true });
    house.Run("update STUDIUM set SROKP = '2026' where SIDENT = 1");
    // The rows are read while study 1 still has 2026 as its year of admission. His fee must be
    // 2025 CZK all the same, so Generate may not rely on the year in the row it is given.
    QueryRows listed = Rows("select " + BulkFeeRecordSource() + " where SIDENT < 3 order by SIDENT");
    house.Run("update STUDIUM set SROKP = '2025' where SIDENT = 1");  // corrected while the window is open
    for (Dataset& study : listed) run.Generate(study);
    const QString questions = QString::fromStdString(said.Take());
    // The first pass charges both without asking. In the second both have their fee, at 2025 and
    // 2026 CZK, and the question still comes once.
    CHECK(questions.count("Mají další dostat") == (*asked ? 1 : 0));
    CHECK(questions.contains(asked));
    CHECK(house.All("select PIDENT, CASTKA from POPLATKY order by 1") == "1|2025; 2|2026");
  }
}

TEST_CASE("bulk fees by the numbers of students: who has none is asked about, and who has left is named") {
  FeeHouse house("delete from POPLATKY; update STUDIUM set SSTAV = 'Z', SDSTAV = '30.06.2026' where SIDENT = 1");
  InstallationCode = Settings().InstallationC;
  ShownMessages said({ "Ano" });
  for (const bool lacks : { false, true }) {
    CAPTURE(lacks);
    if (lacks) house.Run("update STUDIUM set SSTCISLO = null where SIDENT = 2; delete from POPLATKY");
    WorkInWindow(OpenBulkFees, [&](TForm& window) {
      for (const auto& [edit, text] : { std::pair("ETypText", "XKURZ"), { "ECena", "500" }, { "EditRok", "2026" } })
        Part(window, edit).SetText(text);
      Part(window, "bVsechnaData").Click();
      Part(window, "BGener").SetFocus();
      // Puts itself off until the button that interrupts is enabled, which shows that the run is
      // under way, and then presses Enter. It is a std::function because it has to name itself,
      // and it is captured by reference, so it must have fired before this lambda ends.
      const std::function<void()> hasten = [&] {  // an impatient one, during the run
        Part(window, "BPrerusit").Enabled() ? Press("Enter") : Later(hasten);
      };
      // Has to be set before the click, which does not return until the run is over. The Enter
      // meant for the start button must not interrupt the run: both fees are there in the end.
      Later(hasten);
      Part(window, "BGener").Click();
    });
    const std::string told = said.Take();
    CHECK((told.find("je prazdný") != std::string::npos) == lacks);
    CHECK(told.find("Přerušují nebo končí, nebo o to požádali: 2.") != std::string::npos);  // another one interrupts
    // The one who has left is named but, after "Ano", charged. Without a student number the second
    // gets a fee with an empty variable symbol.
    CHECK(house.All("select VARS from POPLATKY where PIDENT < 3 order by PIDENT") ==
          (lacks ? "26001; " : "26001; 26002"));
  }
}

TEST_CASE("bulk fees: periods that are worked out for another academic year than the running one are named") {
  FeeHouse house;
  ShownMessages said({ "Ne" });
  WorkInWindow(OpenBulkFees, [&](TForm& window) {
    Part(window, "ETypText").SetText("XSAMO");
    Part(window, "BDnes1").Click();
    Part<TCheckBox>(window, "cbDleRokuPrijeti").SetChecked(true);
    // On 21.12.2026 the running academic year is 2026/2027. A fee for 2026 falls into it and needs
    // no word; one for 2027 gets a period in 2027/2028, which is named.
    for (const auto& [year, named] : { std::pair("2026", false), { "2027", true } }) {
      Part(window, "EditRok").SetText(year);
      Part(window, "BGener").Click();
      CHECK((said.Take().find("na období z akademického roku 2027/2028.") != std::string::npos) == named);
    }
  });
}

TEST_CASE("bulk fees: whose programme has another price than the one taken from the price list is named") {
  // Study 5 has the programme BHIS with its own price of 5000 EUR, due in 60 days. The others have
  // BINF, which has no row of its own, and fall back to the general 60000 CZK.
  FeeHouse house(R"(
    delete from POPLATKY;
    update POPCENY set FAK = '90010', PISMENO = 'a' where TYP = 'XSAMO';
    insert into POPCENY (ID, FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, CID, CENA, MENA, SPLATNOSTDNU, OBDOBIPOPLATKU)
      select 9001, FAK, SKROK, TYP, '-', '-', '-', 'BHIS', '-', '-', '-', 5000, 'EUR', 60, 'R' from POPCENY where TYP = 'XSAMO' and SKROK = '2026';
    update STUDIUM set SOBOR = decode(SIDENT, 5, 'BHIS', 'BINF'), SROKP = '2026')");
  ShownMessages said({ "Ano" });
  WorkInWindow(OpenBulkFees, [&](TForm& window) {
    Part(window, "ETypText").SetText("XSAMO");
    Part(window, "EditRok").SetText("2026");
    Part<TList>(window, "cbSkRok").SetItemIndex(2);
    Part(window, "BDnes1").Click();
    Part<TCheckBox>(window, "cbDleRokuPrijeti").SetChecked(true);
    Part<TList>(window, "rgSem").SetItemIndex(1);
    house.Run("update POPCENY set CENA = 0 where ID = 9001");
    Part(window, "BGener").Click();  // whose programme is free owes nothing
    CHECK(house.All("select distinct ACASTKA from POPLATKY") == "60000");
    house.Run("delete from POPLATKY; update POPCENY set CENA = 5000 where ID = 9001");
    Part(window, "BGener").Click();
    Part<TCheckBox>(window, "cbDleRokuPrijeti").SetChecked(false);
    Part<TList>(window, "rgSem").SetItemIndex(2);
    Part(window, "bCenik").Click();
    // Gives "Ano" and then "Ne" for one run and returns what was said in it, apart from the
    // messages of the outer object.
    const auto generateForLatecomers = [&] {
      ShownMessages asked({ "Ano", "Ne" });
      Part(window, "BGener").Click();
      return asked.Take();
    };
    // The run before charged by the year of admission and for another choice in rgSem. This one
    // uses a single list, and yet must find all four fees, each at its own price, and add none.
    generateForLatecomers();
    CHECK(house.All("select ACASTKA, MENA, count(*) from POPLATKY group by ACASTKA, MENA order by 1") ==
          "5000|EUR|1; 60000|CZK|3");
    house.SetNow("2027-03-10 10:00:00");
    Part(window, "bVsechnaData").Click();  // another period, but the same year
    CHECK(generateForLatecomers().find("Stejný poplatek už měli, a další nedostali: 4.") != std::string::npos);
    CHECK(house.Value("select count(*) from POPLATKY") == "4");
    // Void fees alone would be charged again. The decision in POPREZKUM lets them off, so they
    // count as had, even for a period that starts on another day.
    house.Run(R"(
      update POPLATKY set STAV = 'N';
      insert into POPREZKUM (POPID, DROZHODNUTI, ROZREKTORA) select ID, '20.12.2026', 'P' from POPLATKY)");
    // They were let off for the year, not for a day.
    CHECK(generateForLatecomers().find("Stejný poplatek už měli, a další nedostali: 4.") != std::string::npos);
    house.Run("delete from POPREZKUM");  // void ones are charged again as they should have been
    for (const char* button : { "bCenik", "BGener" }) Part(window, button).Click();
    CHECK(house.Value("select count(*) from POPLATKY") == "8");
    house.Run("delete from POPLATKY");
    said.Take();
    // The price taken from the list is 60000 CZK for everyone, so the one in BHIS, for whom the
    // list has 5000 EUR, is reported as a count of 1. A price typed by hand, as below, is not
    // compared with the list.
    Part(window, "BGener").Click();
    CHECK(said.Take().find("Podle ceníku je pro jejich studium jiná částka: 1.") != std::string::npos);
    house.Run("delete from POPLATKY");
    Part(window, "ECena").SetText("30000");  // the clerk knows why
    Part(window, "BGener").Click();
    CHECK(said.Take().find("jiná částka") == std::string::npos);
    house.Run("update POPLATKY set STAV = 'N' where PIDENT = 5");
    Part(window, "BGener").Click();
    CHECK(said.Take().find("Stejný poplatek mají neplatný, a další nedostali: 1.") != std::string::npos);
    // The right one stands in its place.
    house.Run(R"(
      insert into POPLATKY (PIDENT, TYP, STAV, VYROZUMENI, ROK, SEMESTR, PISMENO, MENA, PLATNOSTOD, PLATNOSTDO, CASTKA)
        select PIDENT, TYP, 'S', VYROZUMENI, ROK, SEMESTR, PISMENO, MENA, PLATNOSTOD, PLATNOSTDO, 31000
          from POPLATKY where PIDENT = 5)");
    Part(window, "BGener").Click();
    CHECK(said.Take().find("neplatný") == std::string::npos);
    house.Run("delete from POPLATKY where CASTKA = 31000");
  });
  CHECK(house.Rows("select ID from POPLATKY").size() == 4);
}

// PIDENT holds the number of a study or of an application, depending on the type of the fee. So a
// type of the other sort is refused before anything else is asked for.
TEST_CASE("bulk fees: nobody is charged what would be the fee of the application or study with his number") {
  FeeHouse house("delete from POPLATKY");
  ShownMessages said({ "Ano" });
  WorkInWindow(OpenBulkFees, [&](TForm& window) {
    Part(window, "ETypText").SetText("XNOSTRI");
    Part(window, "BGener").Click();
    CHECK(said.Take() == "Tento poplatek se účtuje k přihlášce, ke studiím ho nelze zapsat.");
  });
  RunningProgram = 'U';
  WorkInWindow(OpenBulkFees, [&](TForm& window) {
    Part(window, "ETypText").SetText("XSAMO");
    Part(window, "BGener").Click();
    CHECK(said.Take() == "Tento poplatek se účtuje ke studiu, k přihláškám ho nelze zapsat.");
    Part(window, "ETypText").SetText("XNOSTRI");
    Part(window, "BGener").Click();
    // The next complaint is about the currency, which shows that the type itself was accepted.
    CHECK(said.Take() == "Vyplňte měnu, ve které jsou poplatky vypisovány...");
    for (const auto& [edit, text] : { std::pair("EMenaText", "CZK"), { "ECena", "700" }, { "EditRok", "2026" } })
      Part(window, edit).SetText(text);
    Part(window, "bVsechnaData").Click();
    for (const char* symbol : { "cbVSdlePopceny", "cbSSdlePopceny" }) Part<TCheckBox>(window, symbol).SetChecked(false);
    for (const char* symbol : { "EVars", "eSS" }) Part(window, symbol).SetText("51");
    Part(window, "BGener").Click();
  });
  CHECK(house.All("select distinct TYP, VYROZUMENI from POPLATKY") == "XNOSTRI|U");
}

TEST_CASE("bulk fees: who was charged for a course as its applicant is not charged again as its student") {
  // Application 1 leads to study 5, so its fee covers study 5. Study 1 merely has the same number
  // and has to be charged.
  FeeHouse house(R"(
    delete from POPLATKY; update PRIHLASKA set USIDENT = 5 where UIDENT = 1;
    insert into POPLATKY (PIDENT, TYP, STAV, VYROZUMENI, CASTKA, MENA, ROK, SEMESTR, ZALOZENA, VZNIK, PLATNOSTOD, PLATNOSTDO)
      values (1, 'XCZVZ', 'S', 'U', 500, 'CZK', '2026', '0', sysdate, '01.09.2026', '01.09.2026', '30.06.2027'))");
  const ShownMessages said({ "Ano" });
  // Charges studies 1 and 5 in a fresh run and returns how many of them were doubtful. The period
  // can be shortened, to see what becomes of a fee that was made for other days.
  const auto charge = [](const QDate& until = QDate(2027, 6, 30)) {
    BulkFeeRun run({ .Type = "XCZVZ",
                     .Currency = "CZK",
                     .Price = 500'00,
                     .Origin = Clock().date(),
                     .Due = Clock().date(),
                     .From = QDate(2026, 9, 1),
                     .Until = until,
                     .Year = "2026",
                     .VariableSymbol = "54",
                     .SpecificSymbol = "1" });
    for (Dataset& study : Rows("select " + BulkFeeRecordSource() + " where SIDENT in (1, 5)")) run.Generate(study);
    return run.Doubtful;
  };
  const QString charged = "select PIDENT, STAV from POPLATKY where VYROZUMENI <> 'U' order by ID";
  charge();
  CHECK(house.All(charged) == "1|S");
  // The link from the application to the study now stands only in AUCHA, so the run has to look
  // there too.
  house.Run(R"(
    delete from AUCHA where UIDENT = 1; insert into AUCHA (UIDENT, USIDENT) values (1, 5);
    update PRIHLASKA set USIDENT = null where UIDENT = 1)");
  charge();
  CHECK(house.All(charged) == "1|S");  // the application is archived
  house.Run("update POPLATKY set STAV = 'N' where VYROZUMENI = 'U'");
  charge();
  CHECK(house.All(charged) == "1|S; 5|S");
  // Of removed fees only one that a decision has let off stays so.
  house.Run(R"(
    update POPLATKY set STAV = 'O';
    insert into POPREZKUM (POPID, DROZHODNUTI, ROZREKTORA)
      select ID, '20.12.2026', decode(PIDENT, 1, 'P', 'X') from POPLATKY where VYROZUMENI <> 'U')");
  charge();
  CHECK(house.All(charged) == "1|O; 5|O; 5|S");
  // Study 5 has no fee of its own any more. HIST ties it to study 1, whose fee was let off, and
  // that now goes for study 5 too.
  house.Run(R"(
    delete from POPLATKY where PIDENT = 5;
    insert into HIST (HTAB, HTYP, HIDENT, HDATUM, HINFO, HPOZN) values ('S', '*', 5, '21.12.2026', '1', 'Převod z progr: B'))");
  charge();
  CHECK(house.All(charged) == "1|O");  // a transfer takes it along
  house.Run(R"(
    delete from HIST where HTYP = '*'; delete from POPREZKUM; delete from POPLATKY where VYROZUMENI <> 'U';
    update POPLATKY set STAV = 'F', PLATNOSTOD = '10.06.2026', PLATNOSTDO = '10.06.2026')");
  CHECK(charge(QDate(2026, 9, 1)) == 1);  // charged for other days, he is named
}

// Charges all payers that fit the condition for this one day and returns the run, whose counters
// Done, Had, Doubtful and Removed the tests read. RunningProgram must be set before: it decides
// whether the source offers studies, picked by SIDENT, or applications, picked by UIDENT.
static BulkFeeRun ChargeForToday(const QString& type, const QString& payers, int semester = 0) {
  const QDate today = Clock().date();
  BulkFeeRun run({ .Type = type,
                   .Currency = "CZK",
                   .Price = 500'00,
                   .Origin = today,
                   .Due = today,
                   .From = today,
                   .Until = today,
                   .Year = "2026",
                   .Semester = semester,
                   .VariableSymbol = "54",
                   .SpecificSymbol = "1" });
  for (Dataset& payer : Rows("select " + BulkFeeRecordSource() + " where " + payers)) run.Generate(payer);
  return run;
}

TEST_CASE("bulk fees: who has two studies at the faculty pays for his card once, and for each study its own fee") {
  // Studies 1, 2 and 5 are one person's, but 5 is at another faculty. The card paid there does not
  // spare him the one here, while the card charged for 1 does spare 2.
  FeeHouse house(R"(
    delete from POPLATKY; update STUDIUM set SOIDENT = (select s.SOIDENT from STUDIUM s where s.SIDENT = 1) where SIDENT in (2, 5);
    update STUDIUM set SFAK = '90020' where SIDENT = 5; update STUDIUM set SFAK = '90010' where SIDENT < 3)");
  house.AddFee(10, 5, "XPRUKAZ", "300");  // at another faculty
  ShownMessages said({ "Ne" });
  for (const char* type : { "XPRUKAZ", "XSAMO" }) {
    BulkFeeRun run({ .Type = type,
                     .Currency = "CZK",
                     .Price = 300'00,
                     .Origin = Clock().date(),
                     .Due = Clock().date(),
                     .From = QDate(2026, 10, 1),
                     .Until = QDate(2027, 9, 30),
                     .Year = "2026",
                     .VariableSymbol = "54",
                     .SpecificSymbol = "1" });
    for (Dataset& study : Rows("select " + BulkFeeRecordSource() + " where SIDENT <= 2 order by SIDENT"))
      run.Generate(study);
    // Whoever of the two is not charged must be counted as having had the fee: one for the card,
    // none for XSAMO.
    CHECK(run.Had == 2 - run.Done);
  }
  CHECK(house.All("select TYP, PIDENT, FAKULTA from POPLATKY where ID > 10 order by ID") ==
        "XPRUKAZ|1|90010; XSAMO|1|90010; XSAMO|2|90010");
  CHECK(
      said.Take().find("Vzorný Adam: poplatek tohoto typu už má u jiného svého studia, vznikl 21.12.2026 (300 CZK).") !=
      std::string::npos);
}

TEST_CASE("bulk fees: of all who have applied for a course those pay who are admitted or not yet refused") {
  FeeHouse house("update STUDIUM set SSTAV = 'A' where SIDENT = 5");
  RunningProgram = 'U';
  const ShownMessages said({ "Ano" });
  for (const auto& [state, fees] : {
           std::pair("UPRIJAT = 'A', UVPR = '50'", 1),
           { "UPRIJAT = 'N', UVPR = '90'", 1 },
           { "UPRIJAT = null, UVPR = null", 1 },
           { "UPRIJAT = 'A', UVPR = '31'", 1 },  // on appeal
           { "UPRIJAT = 'N', UVPR = '50'", 1 },  // still owes his documents
           { "UPRIJAT = 'N', UVPR = '31'", 0 },
           { "UPRIJAT = 'A', UVPR = '50', UZASTAVENEPRIJRIZ = 'A'", 0 },
           { "UPRIJAT = 'A', UVPR = '50', UZAPISU = 'N'", 0 },
           { "UPRIJAT = 'A', UVPR = '50', UZAPIS = 'N'", 0 },
           { "UPRIJAT = 'A', UVPR = '50', USIDENT = 2", 1 },
           { "UPRIJAT = 'A', UVPR = '50', USIDENT = 5", 0 },  // he took part last year
       }) {
    CAPTURE(state);
    // Puts back the columns that an earlier case may have set, since each case names only those it
    // needs.
    house.Run(
        QString(
            "delete from POPLATKY; update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N', UZAPIS = null, UZAPISU = null, USIDENT = null;"
            " update PRIHLASKA set %1 where UIDENT = 1")
            .arg(state));
    CHECK(ChargeForToday("XCZVZ", "UIDENT = 1").Done == fees);
  }
  // The same values, 'N' and '50', were charged above. What makes the difference is the refusal
  // that was sent out.
  house.Run(R"(
    update PRIHLASKA set UPRIJAT = 'N', UVPR = '50', UZAPIS = null where UIDENT = 1;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH, KDY, DATUMODESLANI)
    values (501, 1, 'ROZH', 'N', sysdate, sysdate))");  // refused for them
  CHECK(ChargeForToday("XCZVZ", "UIDENT = 1").Done == 0);
}

TEST_CASE("bulk fees: who studies in a course and was charged there is not charged again as its applicant") {
  FeeHouse house("update PRIHLASKA set UPRIJAT = 'A', UVPR = '50', USIDENT = 2 where UIDENT = 1");
  const ShownMessages said({ "Ano" });
  // Application 1 leads to study 2, so a fee there covers it. Study 1 shares just its number, and
  // its fee must not count.
  for (const auto& [study, fees] : { std::pair("SIDENT = 2", 0), { "SIDENT = 1", 1 } }) {  // 1 is another person's
    house.Run("delete from POPLATKY");
    RunningProgram = 'S';
    REQUIRE(ChargeForToday("XCZVZ", study).Done == 1);
    RunningProgram = 'U';
    CHECK(ChargeForToday("XCZVZ", "UIDENT = 1").Done == fees);
  }
}

TEST_CASE("bulk fees: whoever applies twice pays for each course, but once for the recognition of his education") {
  // 901 is a second application of the same person in the same year, 902 one of 2020. The course
  // is charged for each application, the recognition once in a year, so 902 pays for it again.
  FeeHouse house(R"(
    delete from POPLATKY; update PRIHLASKA set UPRIJAT = 'A', UVPR = '50' where UIDENT = 1;
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USKR, USPIS, UPRIJAT, UVPR)
      select 901, UOIDENT, UFAK, USKR, 'O', UPRIJAT, UVPR from PRIHLASKA where UIDENT = 1
      union all select 902, UOIDENT, UFAK, '2020', 'O', UPRIJAT, UVPR from PRIHLASKA where UIDENT = 1)");
  RunningProgram = 'U';
  const QScopedValueRollback agenda(CurrentAgendaTable, tbNUCHA);
  const ShownMessages said({ "Ano" });
  CHECK(ChargeForToday("XCZVZ", "UIDENT in (1, 901)").Done == 2);
  CHECK(ChargeForToday("XNOSTRI", "UIDENT in (1, 901)").Done == 1);
  CHECK(ChargeForToday("XNOSTRI", "UIDENT = 902").Done == 1);
  // Application 901 was stopped and is not charged. Nor may it use up the person's one fee: with
  // both in the run, the other still pays.
  house.Run("delete from POPLATKY; update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT = 901");
  CHECK(ChargeForToday("XNOSTRI", "UIDENT = 901").Done == 0);
  CHECK(ChargeForToday("XNOSTRI", "UIDENT in (1, 901)").Done == 1);
}

TEST_CASE("bulk fees: a self-payer pays under a number of his own, also where no registry has numbered him") {
  FeeHouse house("delete from POPLATKY; update STUDIUM set SFINANCE = '6' where SIDENT = 1");
  const ShownMessages said({ "Ano" });
  const auto symbols = [&] {
    ChargeForToday("XSAMO", "SIDENT in (1, 2)");
    return house.All("select PIDENT, VARS, SPECSYMB from POPLATKY order by 1");
  };
  CHECK(symbols() == "1|90001001|; 2|54|1");
  // The number of his own was 90001001 while OIDOS was filled. Without it he gets 1000001, and
  // still does not fall back to the shared 54 with the specific symbol 1.
  house.Run("delete from POPLATKY; update OSOBA set OIDOS = null");
  CHECK(symbols() == "1|1000001|; 2|54|1");
}

TEST_CASE("bulk fees: whose fee was made in an earlier month, or removed by a clerk, is named") {
  FeeHouse house("delete from POPLATKY");
  RunningProgram = 'U';
  ShownMessages said({ "Ne", "Ano" });
  const auto charge = [](int semester) { return ChargeForToday("XCZVZ", "UIDENT = 1", semester); };
  CHECK(charge(1).Doubtful == 0);
  // A fee of semester 1 raises no doubt about semester 2. A month later there is one of the same
  // semester, and the answer decides: "Ne" leaves him out and counts him as had, "Ano" charges him
  // but counts him as doubtful.
  house.SetNow("2027-02-15 08:00:00");
  CHECK(charge(2).Doubtful == 0);
  house.SetNow("2027-03-15 08:00:00");
  const BulkFeeRun leftOut = charge(2);
  CHECK(leftOut.Done == 0);
  CHECK(leftOut.Had == 1);
  CHECK(said.Take() != "");
  CHECK(charge(2).Doubtful == 1);
  house.Run(  // he took part last year
      "update POPLATKY set ROK = '2025', VZNIK = '15.03.2026', PLATNOSTOD = '15.03.2026', PLATNOSTDO = '15.03.2026'");
  CHECK(charge(2).Doubtful == 1);
  house.Run("delete from POPLATKY where ROK = '2025'");
  // Latecomers are charged for other days.
  for (const auto& [state, day] : { std::pair("O", "2027-03-15"), { "O", "2027-04-20" }, { "N", "2027-05-25" } }) {
    house.Run(QString("update POPLATKY set STAV = '%1'").arg(state));
    house.SetNow(QString(day) + " 08:00:00");
    CHECK(charge(2).Removed == 1);
    CHECK(charge(2).Removed == 0);
  }
  house.SetNow("2027-06-30 08:00:00");
  const BulkFeeRun beside = charge(2);  // a void one and one in force
  CHECK(beside.Doubtful == 1);
  CHECK(beside.Removed == 0);
}

TEST_CASE("restrictions of a fee type: empty columns mean any, and only the university edits") {
  FeeHouse house;
  const auto open = [] { OpenFeeTypeRestrictions("XSAMO"); };
  WorkInWindow(open, [](TForm& window) { CHECK_FALSE(Part(window, "bPridat").CanFocus()); });
  // The add button opens up once the current faculty is the installation itself. The columns left
  // empty in the new row are stored as '-', which stands for any.
  CurrentFaculty = InstallationCode;
  WorkInWindow(open, [](TForm& window) {
    Part(window, "bPridat").Click();
    Type("B");
    Part(window, "bOK").Click();
  });
  CHECK(house.All("select KOD, DRUH, FST, FINANCE, PROGRAM from POTYPX_OMEZ") == "XSAMO|B|-|-|-");
}

TEST_CASE(
    "bulk fees: a run that goes on the next day charges only who lives and has no fee yet, also with that day's dates") {
  FeeHouse house(
      "delete from POPLATKY; update OSOBA set OZEMREL = 'A' where OIDENT in (select SOIDENT from STUDIUM where SIDENT = 4)");
  // One list of answers serves the whole test, so a step that asks more or fewer questions moves
  // the answers of all later ones.
  const ShownMessages said({ "Ne", "Ne", "Ne", "Ne", "Ano" });
  const auto charge = [](const QString& studies) {
    return ChargeForToday("XKURZ", "SIDENT in (" + studies + ")").Doubtful;
  };
  charge("1");
  house.SetNow("2026-12-22 08:00:00");
  // Payer 1 has yesterday's fee and the person of study 4 has died, so only 2 is charged, with the
  // dates of the new day.
  charge("1, 2, 4");
  CHECK(house.All("select PIDENT, to_char(VZNIK, 'DD.MM.') from POPLATKY order by ID") == "1|21.12.; 2|22.12.");
  // What a clerk has put right since then makes no other fee of it, nor does it matter who entered it.
  house.Run("update POPLATKY set CASTKA = 400, ACASTKA = 400, PLATNOSTDO = '31.12.2026' where PIDENT = 2");
  house.Run(R"(
    insert into POPLATKY (PIDENT, TYP, STAV, CASTKA, MENA, SEMESTR, SPECSYMB, ZALOZENA, VZNIK, PLATNOSTOD, PLATNOSTDO)
    values (5, 'XKURZ', 'S', 500, 'CZK', '0', '1', sysdate, trunc(sysdate), trunc(sysdate), trunc(sysdate)))");
  charge("2, 5");
  CHECK(house.Value("select count(*) from POPLATKY") == "3");
  // The transfer ties study 3 to study 2, so the fee of 2 covers it and the count stays 3. Once
  // the whole 400 of that fee is given back, or it has the states 'F' and 'X', it covers nothing,
  // and 3 is charged.
  const QString transfer =
      "update STUDIUM set SFAK = '90010' where SIDENT = 3; insert into HIST (HIDENT, HTAB, HTYP, HINFO, HPOZN, HDATUM)"
      " values (3, 'S', '*', '2', 'Převod z BINF', sysdate)";
  const QString waived =
      "delete from POPLATKY where PIDENT = 3; update POPLATKY set VRCASTKA = null, STAV = 'F', SP1STAV = 'X' where PIDENT = 2";
  for (const auto& [change, count] : { std::pair(transfer, "3"),
                                       { QString("update POPLATKY set VRCASTKA = 400 where PIDENT = 2"), "4" },
                                       { waived, "4" } }) {
    house.Run(change);
    charge("3");
    CHECK(house.Value("select count(*) from POPLATKY") == count);
  }
  // Charged for the wrong year and put right, it leaves that year to be charged.
  house.Run(
      "update POPLATKY set STAV = 'S', SP1STAV = 'S' where PIDENT = 1; update POPLATKY set ROK = '2025' where PIDENT = 1");
  charge("1");
  CHECK(house.Value("select count(*) from POPLATKY where PIDENT = 1") == "2");
  house.Run("delete from POPLATKY where ROK = '2025'");
  house.SetNow("2027-01-21 08:00:00");
  house.Run("update POPLATKY set PLATNOSTOD = '01.01.2027', PLATNOSTDO = '31.12.2027' where PIDENT = 5");
  CHECK(charge("5") == 1);                                         // that by hand may be meant for the same
  house.Run("update POPLATKY set CASTKA = 300 where PIDENT = 1");  // a price of his own
  CHECK(charge("1") == 1);  // so may the former month's, or it is a fee of each month
  CHECK(house.Value("select count(*) from POPLATKY where PIDENT = 1") == "2");
  house.Run("update POPLATKY set VYROZUMENI = 'U'");  // of the application with his number
  charge("1");
  CHECK(house.Value("select count(*) from POPLATKY where PIDENT = 1") == "3");
  // A type that is kept to self-payers, as for the single fee.
  FeatureFlags.prepend("19855-0=A");
  house.Run(R"(
    delete from POPLATKY; delete from POTYPX where KOD = 'XKURZ'; insert into POTYPX (KOD, NAZEV) values ('XKURZ', 'kurz');
    insert into POTYPX_OMEZ (KOD, DRUH, FST, FINANCE, PROGRAM) values ('XKURZ', '-', '-', '6', 'S');
    update STUDIUM set SFINANCE = decode(SIDENT, 2, '6', '1'))");
  charge("1, 2");
  CHECK(house.All("select PIDENT from POPLATKY") == "2");
  // By the price list it is paid once.
  house.SetNow("2027-02-10 08:00:00");
  // The price row has 'N' in OBDOBIPOPLATKU. With it, the fee of 2 from January makes one for a
  // day in February doubtful.
  house.Run(R"(
    insert into POPCENY (ID, FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, CENA, MENA, OBDOBIPOPLATKU)
    select 9001, SFAK, '2026', 'XKURZ', '-', '-', '-', '-', '-', '-', 500, 'CZK', 'N' from STUDIUM where SIDENT = 2)");
  CHECK(charge("2") == 1);
}
