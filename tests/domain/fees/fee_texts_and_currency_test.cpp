/*
 * Checks how a fee kind becomes words and a period length, how a currency rate is found for a day,
 * and how errors of fee runs are stored. The kinds need no database; rates and errors are read and
 * written in a TestHouse.
 */
#include "domain/fees/fee_texts_and_currency.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("fees: words for the kinds") {
  struct Case {
    QString Kind, Flag;
    FeeText Form;
    QString Text;
  };
  for (const Case& c :
       { Case{ "sde", "", FeeText::Abbreviation, "de" },
         Case{ "SDE", "A", FeeText::Long, "delší stud. (bez započtení neúsp. stud. před 1.7.2001)" },
         Case{ "SDE", "A", FeeText::Category, "2" }, Case{ "SDE", "N", FeeText::Category, "3" },
         Case{ "XKONSOL", "", FeeText::ShortWord, "ostatní" }, Case{ "UPRIZP", "", FeeText::Abbreviation, "Př." },
         Case{ "WABC", "", FeeText::Abbreviation, "W" }, Case{ "SXY", "", FeeText::English, "???" },
         Case{ "FISPRIJ", "", FeeText::Long, "ostatní poplatky" },
         Case{ "DAA", "", FeeText::TypeName, "poplatek za další studium po absolvování" } }) {
    CAPTURE(c.Kind);
    CHECK(GetFeeTypeText(c.Kind, c.Flag, c.Form) == c.Text);
  }
  CHECK(GetFeePeriodLength("SDE2") == 183);
  CHECK(GetFeePeriodLength("SDA") == 365);
  CHECK(GetFeePeriodLength("SDE", PeriodUnit::Years) == 0.5);
  CHECK(GetFeePeriodLength("") == 0);
}

TEST_CASE("fees: rates of a day and of an academic year") {
  TestHouse house("insert into FISKURZY (MENA, DEN, KURZ, JEDNOTKA) values ('HUF', to_date('5.12.2026'), 6.5, 100)");
  CHECK(GetCurrencyRate("CZK", RateFor::Fee, {}) == 1);
  // The rate for a fee holds up to 30.9.2027, the last day of an academic year. A day later, or
  // without a date, there is none, while CZK needs no date.
  CHECK(GetCurrencyRate("EUR", RateFor::Fee, QDate(2027, 9, 30)) == 25);
  CHECK_FALSE(GetCurrencyRate("EUR", RateFor::Fee, QDate(2027, 10, 1)).has_value());
  CHECK_FALSE(GetCurrencyRate("EUR", RateFor::Fee, {}).has_value());
  // 6.5 for 100 units makes 0.065 for one. A payment takes the rate of its very day.
  CHECK(GetCurrencyRate("HUF", RateFor::Payment, QDate(2026, 12, 5)) == 0.065);
  CHECK_FALSE(GetCurrencyRate("HUF", RateFor::Payment, QDate(2026, 12, 6)).has_value());
}

TEST_CASE("fees: errors of a run take the place of older ones") {
  TestHouse house({}, "2026-12-01 10:00:00");
  int lastStudy = 0;
  SaveFeeError({ "a", "it's \"old\"", 1 }, lastStudy);
  house.SetNow("2026-12-21 10:00:00");
  // Back at 0, a new run begins and the older error of study 1 goes; the next one must not remove
  // "b".
  lastStudy = 0;
  SaveFeeError({ "b", "new", 1 }, lastStudy);
  SaveFeeError({ "c", "new", 1 }, lastStudy);
  CHECK(house.Rows("select POLOZKA from POPCHYBY where IDSTUD = 1 order by 1").join(' ') == "b c");
}
