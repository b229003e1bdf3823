#include "domain/fees/charged_before.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("bulk fees: which earlier fee is the same, which may be, and which is another") {
  const QDate october(2026, 10, 5), february(2027, 2, 20);
  const ChargedFee language{ .Type = "XSAMO",
                             .Year = "2026",
                             .Semester = "0",
                             .Letter = "a",
                             .Currency = "CZK",
                             .Amount = 60000'00,
                             .From = QDate(2026, 10, 1),
                             .Until = QDate(2027, 9, 30),
                             .Origin = october,
                             .Written = october.startOfDay() };
  ChargedFee winter = language;
  winter.Type = "XSSPLAT";
  winter.Semester = "1";
  winter.Until = QDate(2027, 2, 12);
  ChargedFee course = winter;
  course.Type = "XKURZ";
  course.From = course.Until = october;
  const PriceListTerms yearly{ .Own = { .Letter = "a", .Period = "R" }, .GavePrice = true, .Grounds = { "a/", "b/" } };
  const PriceListTerms once{ .Own = { .Period = "N" }, .GavePrice = true };
  const PriceListTerms halfYearly{ .Own = { .Amount = 60000'00, .Letter = "a", .Period = "S" }, .GavePrice = true };
  const PriceListTerms typed{ .Own = { .Period = "R" }, .Grounds = { "a/", "b/" } };

  const PriceListTerms unlisted;
  const PriceListTerms priced{ .Own = { .Amount = 60000'00, .Currency = "CZK", .Letter = "a", .Period = "R" } };

  const auto handCharged = [](ChargedFee& had, ChargedFee& now) {
    had.Type = now.Type = "XKURZ";
    had.ByHand = true;
    had.Semester = "0";
    had.From = QDate(2026, 1, 1);
    had.Until = QDate(2026, 12, 31);
    now.Semester = "2";
    now.From = QDate(2027, 2, 13);
    now.Until = QDate(2027, 9, 30);
  };

  struct Case {
    const char* Name;
    const ChargedFee& Had;
    std::function<void(ChargedFee& had, ChargedFee& now)> Change;
    const PriceListTerms& Listed;
    ChargedBefore Expected;
  };
  using enum ChargedBefore;
  const Case cases[] = {
    { "the list again", language, [](auto&, auto&) {}, yearly, Same },
    { "the next year", language,
      [](auto&, auto& now) {
        now.Year = "2027";
        now.From = now.From.addYears(1);
        now.Until = now.Until.addYears(1);
      },
      yearly, No },
    { "the list again, with the year of the calendar", winter, [](auto&, auto& now) { now.Year = "2027"; }, typed,
      Similar },
    { "latecomers at a higher price", winter,
      [](auto&, auto& now) {
        now.Amount = 70000'00;
        now.Letter = "b";
      },
      typed, Similar },
    { "latecomers, by the row of another programme", language,
      [&](auto&, auto& now) {
        now.Letter = "b";
        now.Currency = "EUR";
        now.Semester = "2";
        now.From = now.Until = now.Origin = february;
      },
      yearly, Same },
    { "latecomers of a distance study, in the summer semester", language,
      [&](auto& had, auto& now) {
        had.Type = now.Type = "XSBASDIS";
        had.Semester = "1";
        now.Semester = "2";
        now.From = now.Until = now.Origin = february;
      },
      yearly, Same },
    { "another ground than the price list has", language, [](auto&, auto& now) { now.Letter = "z"; }, yearly, Similar },
    { "half of it typed for each semester", language,
      [](auto& had, auto& now) {
        had.Until = QDate(2027, 2, 12);
        now.From = QDate(2027, 2, 13);
      },
      typed, No },
    { "each semester by the price list, whatever its days", language,
      [&](auto& had, auto& now) {
        had.Semester = "1";
        now.Semester = "2";
      },
      halfYearly, No },
    { "half of the year's price typed for each semester, for the day of its run", language,
      [&](auto& had, auto& now) {
        had.Semester = "1";
        now.Semester = "2";
        had.Amount = now.Amount = 30000'00;
        now.From = now.Until = now.Origin = february;
      },
      priced, No },
    { "the whole price in another currency typed for each semester", language,
      [&](auto& had, auto& now) {
        had.Semester = "1";
        now.Semester = "2";
        had.Currency = now.Currency = "EUR";
        had.Amount = now.Amount = 2500'00;
        now.From = now.Until = now.Origin = february;
      },
      priced, Similar },
    { "void, charged again with the right price", language,
      [](auto& had, auto& now) {
        had.InForce = false;
        now.Amount = 50000'00;
      },
      yearly, No },
    { "by hand, without its year", language,
      [](auto& had, auto&) {
        had.Year = had.Semester = had.Letter = QString();
        had.SpecificSymbol = "123";
      },
      yearly, Same },
    { "by hand, for the calendar year", language,
      [](auto& had, auto&) {
        had.From = QDate(2026, 1, 1);
        had.Until = QDate(2026, 12, 31);
      },
      typed, Similar },
    { "a course by hand in January, for the calendar year that is over", winter,
      [&](auto& had, auto& now) {
        handCharged(had, now);
        had.Origin = QDate(2027, 1, 12);
      },
      halfYearly, Similar },
    { "a part of the course by hand, at its own price and with the year of the calendar", winter,
      [&](auto& had, auto& now) {
        handCharged(had, now);
        had.Origin = february;
        had.Year = "2027";
        had.Amount = 900'00;
      },
      typed, Similar },
    { "a course by hand in October, and that of the next semester", winter, handCharged, halfYearly, No },
    { "the second instalment", winter,
      [](auto&, auto& now) {
        now.Semester = "2";
        now.From = QDate(2027, 2, 13);
        now.Until = QDate(2027, 9, 30);
      },
      yearly, No },
    { "an instalment for the same days, told by its semester", winter, [](auto&, auto& now) { now.Semester = "2"; },
      yearly, No },
    { "a course, the run finished two days later", course,
      [](auto&, auto& now) { now.From = now.Until = now.Origin = now.Origin.addDays(2); }, typed, Same },
    { "a course by the price list, again for latecomers, or another one of the semester", winter,
      [](auto& had, auto& now) {
        had.Type = now.Type = "XKURZ";
        had.Written = had.Written.addDays(-15);
      },
      halfYearly, Similar },
    { "recognition of education, a month later for the latecomers", course,
      [](auto& had, auto& now) {
        had.Type = now.Type = "XNOSTRI";
        had.Written = had.Written.addDays(-30);
        now.From = now.Until = now.Origin = now.Origin.addDays(30);
      },
      typed, Same },
    { "a course that the price list does not have, again for latecomers", course,
      [](auto& had, auto&) {
        had.From = had.Until = had.Origin = had.Origin.addDays(-15);
        had.Written = had.Written.addDays(-15);
      },
      unlisted, Similar },
    { "a course, again for latecomers with its letter left out", course,
      [&](auto& had, auto& now) {
        had.Written = had.Written.addDays(-15);
        now.Letter = QString();
        now.From = now.Until = now.Origin = february;
      },
      unlisted, Similar },
    { "a course in spring, again with the year of the calendar", course,
      [&](auto& had, auto& now) {
        had.From = had.Until = had.Origin = february;
        now.From = now.Until = now.Origin = february.addDays(15);
        now.Year = "2027";
      },
      unlisted, Similar },
    { "a course whose listed price was corrected, again for latecomers", course,
      [&](auto& had, auto& now) {
        had.Written = had.Written.addDays(-15);
        now.From = now.Until = now.Origin = february;
        now.Amount = 1800'00;
      },
      halfYearly, Similar },
    { "a course for the day of its run, and then for its period", course,
      [&](auto&, auto& now) {
        now.From = february;
        now.Until = february.addDays(5);
      },
      unlisted, Similar },
    { "another course on another ground", course, [](auto&, auto& now) { now.Letter = "b"; }, yearly, No },
    { "paid once, by another row of the price list", course,
      [](auto&, auto& now) {
        now.Letter = "b";
        now.Amount = 900'00;
      },
      once, Similar },
    { "another course at another price", course, [](auto&, auto& now) { now.Amount = 1800'00; }, typed, No },
  };
  const TestHouse house("", "2026-10-07 08:00:00");
  for (const Case& one : cases) {
    CAPTURE(std::string(one.Name));
    ChargedFee had = one.Had, fee = one.Had;
    one.Change(had, fee);
    const ChargedBefore found = IsSameFee(had, fee, one.Listed)      ? Same
                                : IsSimilarFee(had, fee, one.Listed) ? Similar
                                                                     : No;
    CHECK(int(found) == int(one.Expected));
  }
}
