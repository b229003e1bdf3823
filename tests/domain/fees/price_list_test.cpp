/*
 * Checks how typed amounts, price list rows, payment symbols, due dates and admission fees come
 * out, the later cases against a FeeHouse whose tables they alter with SQL. Amounts are Money in
 * whole hundredths, so 15000'50 stands for 15000.50, while CENA in the rows is in whole units.
 * Symbols and due dates depend on the global InstallationCode, which therefore has to be set
 * before the calls it should affect. Expected values rest on rows of the fixture as well as on
 * those inserted here.
 */
#include "domain/fees/price_list.h"

#include "common/sql/statements.h"
#include "domain/fees/admission_fee.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "fee_house.h"

TEST_CASE("fees: typed amounts are whole hundredths or none") {
  // An empty optional means the text was refused, which differs from an amount of 0. Three
  // decimals are refused whatever the separator, so 12.500 is not read as twelve and a half
  // thousand.
  const std::pair<const char*, std::optional<Money>> cases[] = { { "1 250,5", 125050 }, { "1\u00a0250.50", 125050 },
                                                                 { "-0,07", -7 },       { "12.500", {} },
                                                                 { "0,125", {} },       { "", {} },
                                                                 { "1e3", {} } };
  for (const auto& [text, amount] : cases) CHECK_MESSAGE(ReadMoney(text) == amount, text);
}

TEST_CASE("price list: an institute outweighs all else, and the faculty's own row the installation's") {
  FeeHouse house(R"(
    insert into POPCENY (ID, FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, CENA, MENA) values (1, '90010', '2026', 'SDE', '-', '-', '-', '-', '-', '-', 30001, 'CZK');
    insert into POPCENY (ID, FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, CENA, MENA) values (2, '90010', '2026', 'SDE', 'B9001', 'B', 'D', 'BINF', '-', 'ENG', 40000, 'CZK');
    insert into POPCENY (ID, FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, CENA, MENA, SPECSYMB) values (3, '90010', '2026', 'SDE', '-', '-', '-', '-', 'INF', '-', 50000, 'CZK', '77'))");
  TStudP study = LoadFeeStudyData(1);
  // Both lambdas hold study by reference, so a later change of jazyk or ustav reaches the next
  // query without rebuilding anything.
  const auto price = [&](const char* type = "SDE") {
    return ZjistiPoplatek(PriceQueryOf(study, "2026", type), true).value_or(FeePrice()).Amount;
  };
  const auto symbol = [&](PaymentSymbol which, const char* type = "SDE") {
    return GetPaymentSymbols(SymbolQueryOf(study, "2026", type), which);
  };
  // Half of CENA is charged: 30001 gives 15000.50, and below 40000 gives 20000 and 50000 gives
  // 25000.
  CHECK(price() == 15000'50);
  CHECK(price("SDA") == 5000'00);
  CHECK(price("XKONSOL") == 0);
  // The 5000 for SDA above therefore does not come from a price list row.
  CHECK_FALSE(FindPriceListEntry(PriceQueryOf(study, "2026", "SDA")));
  CHECK(symbol(PaymentSymbol::Variable) + " " + symbol(PaymentSymbol::Specific) == "31 90001001");
  CHECK(symbol(PaymentSymbol::Variable, "XNONE") == kNoSymbol);
  study.jazyk = "ENG";
  CHECK(price() == 20000'00);
  // Row 2 still matches in more columns, yet row 3, which names only the institute, wins and
  // brings its own specific symbol 77.
  study.ustav = "INF";
  CHECK(price() == 25000'00);
  CHECK(symbol(PaymentSymbol::Specific) == "77");
  Change("update OSOBA set OIDOS = null");  // as of everybody whom no registry of persons has numbered
  // Loading again also drops the ENG and INF set by hand, so row 3 and its 77 no longer apply.
  study = LoadFeeStudyData(1);
  CHECK(symbol(PaymentSymbol::Specific) == Value("select SOIDENT from STUDIUM where SIDENT = 1").toString());
}

TEST_CASE("fees: variable symbols and due dates of the installations") {
  FeeHouse house("update FDOPARAM set DUPLATIDO = '28.02.2027' where FID = 1");
  // The symbol ends in 2403 and 0007: year and month of the date, then the number 7 padded to four
  // digits.
  CHECK(MakeFeeVariableSymbol("90230", "31", 'S', { false, 7, QDate(2024, 3, 9) }) == "234524030007");
  CHECK(MakeFeeVariableSymbol("90230", " 31", 'S', { false, -1 }) == "31");
  CHECK(GetFeeDueDate({ "SDE", {}, QDate(2027, 1, 15) }) == QDate(2027, 2, 26));
  // Three days after the DUPLATIDO of 28 February, whereas the SDE fee above is due 42 days after
  // its own date.
  CHECK(GetFeeDueDate({ "UPRIZP", "1" }) == QDate(2027, 3, 3));
  InstallationCode = Settings().InstallationB;
  SettingsForTests().FeePrefixesB = "91010=1234567";
  // The prefix set for 91010 is followed by 59; 91020 has no prefix in the setting and gets the
  // bare 25.
  CHECK(MakeFeeVariableSymbol("91010", "31", 'S', {}) == "123456759");
  CHECK(MakeFeeVariableSymbol("91020", "31", 'X', {}) == "25");
  CHECK(MakeFeeVariableSymbol("91010", "31", 'W', {}) == kNoSymbol);
  CHECK(GetFeeDueDate({ "SDE", {}, QDate(2027, 1, 15) }) == QDate(2027, 1, 29));
  InstallationCode = Settings().InstallationC;  // whose payments are found by the student's number
  CHECK(GetPaymentSymbols(SymbolQueryOf(LoadFeeStudyData(1), "2026", "SDE"), PaymentSymbol::Variable) == "26001");
}

TEST_CASE("admission fee: priced, free, without a price, and paid on the web") {
  FeeHouse house("delete from POPLATKY");
  RunningProgram = 'U';
  // Reads the application afresh at each call, so changes made through house.Run count, and joins
  // outcome and payment state with a bar.
  const auto generate = [] {
    QueryRows application = Rows("select * from PRIHLASKA where UIDENT = 2");
    const AdmissionFeeResult result = GenerateAdmissionFee(application, { .UIdent = 2, .ShowErrors = false });
    return result.Outcome + "|" + result.PaymentState;
  };
  const QString fees = "select PIDENT, TYP, STAV, ACASTKA, VARS, SPECSYMB, UHRAZENO from POPLATKY";
  SUBCASE("on paper") {
    CHECK(generate() == "850 CZK - OK|");
    CHECK(house.All(fees) == "2|UPRIZP|S|850|42|90001008|");
    CHECK(house.Value("select FAKULTA from POPLATKY") == "90020");
  }
  SUBCASE("after the deadline of the first round") {
    // The first entry spells out std::pair so that the list's type can be deduced. A deadline of
    // 18.12. gives a due day three days later, but 17.12. gives 04.01. and not 20.12.
    for (const auto& [deadline, due] : { std::pair("18.12.2026", "21.12."), { "17.12.2026", "04.01." } }) {
      house.Run(QString("delete from POPLATKY; update FDOPARAM set DUPLATIDO = '%1'").arg(deadline));
      generate();
      CHECK(house.All("select to_char(ASPLATNOST, 'DD.MM.') from POPLATKY") == due);
    }
  }
  SUBCASE("free") {
    house.Run("update POPCENY set CENA = 0");
    CHECK(generate() == "0 CZK - OK (bez poplatku)|B");
    // A second fee, still in state S, turns the payment state from B to N although the admission
    // fee itself costs nothing.
    house.Run("insert into POPLATKY (ID, PIDENT, TYP, STAV, VYROZUMENI) values (1, 2, 'XCZVZ', 'S', 'U')");
    CHECK(generate() == "0 CZK - OK (bez poplatku)|N");
    house.Run("delete from POPLATKY");
    InstallationCode = Settings().InstallationC;
    // No price at all is not a price of 0: the outcome is a message and no row is stored.
    CHECK(generate() == "Chybí některá z položek pro poplatek za PŘ (?? částka), nemohl být založen.|");
    CHECK(house.All(fees) == "");
  }
  SUBCASE("paid") {
    house.Switch(18862, 0);
    house.Run(
        "update PRIHLASKA set UWEBID = 77 where UIDENT = 2;"
        "insert into PLATBY (ID, CASTKA, ZMENENO, UWEBID, ROK, STAV) values (5, 800, '01.12.2026', 77, '2027', '0');"
        "insert into PLATBY (ID, CASTKA, ZMENENO, UWEBID, ROK, STAV) values (6, 800, '02.12.2026', 77, '2027', '2')");
    // The fee in state O does not block a new one; it stays as it was beside it.
    house.Run("insert into POPLATKY (ID, PIDENT, TYP, STAV) values (1, 2, 'UPRIZ', 'O')");  // it was removed before
    CHECK(generate() == "800 CZK - OK|A");
    CHECK(house.All(fees + " order by ID") == "2|UPRIZ|O||||; 2|UPRIZ|F|800|41|90001008|800");
    house.Run("delete from POPLATKY; update PLATBY set CASTKA = 100");
    // With 100 of 800 paid the fee stays in state S and the payment state is C, where full payment
    // gave F and A.
    CHECK(generate() == "800 CZK - OK; na webu uhrazeno jen 100 CZK|C");
    CHECK(house.All(fees) == "2|UPRIZ|S|800|41|90001008|100");
  }
}
