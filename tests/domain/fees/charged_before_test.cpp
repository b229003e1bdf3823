/*
 * Checks how FindEarlierFee judges a fee that is about to be charged against one charged before.
 * It may find the same fee (HasIt), fees that only resemble it and need a question (Similar), or
 * nothing. The first test runs a table of cases, where a function changes a common pair of fees,
 * the earlier one goes to POPLATKY and the new one to the call. The second puts the earlier fee on
 * another study of the same person.
 */
#include "domain/fees/charged_before.h"

#include <doctest/doctest.h>

#include "domain/fees/fee_context.h"
#include "test_house.h"

TEST_CASE("bulk fees: which earlier fee is the same, which may be, and which is another") {
  TestHouse house("delete from POPLATKY", "2027-03-15 08:00:00");
  const QDate october(2026, 10, 5), march(2027, 3, 1), winterEnds(2027, 2, 12), summerBegins(2027, 2, 13);
  // The starting point of both fees in a case: the winter semester of 2026, 1800 CZK, 1 October to
  // 12 February. A case states just what differs from it.
  const ChargedFee winter{ .Type = "XSSPLAT",
                           .Year = "2026",
                           .Semester = "1",
                           .Currency = "CZK",
                           .Amount = 1800'00,
                           .From = QDate(2026, 10, 1),
                           .Until = winterEnds };
  // Makes the period a single day, as when a fee is charged for the day of its run. Two such fees
  // seldom overlap, so the days alone cannot tell whether they are the same.
  const auto ofDay = [](ChargedFee& fee, const QDate& day) { fee.From = fee.Until = day; };
  const auto ofSummer = [&](ChargedFee& fee) {
    fee.Semester = "2";
    fee.From = summerBegins;
    fee.Until = QDate(2027, 9, 30);
  };
  // A fee without a semester that covers a calendar year. For 2026 it ends on 31 December, before
  // the summer semester begins on 13 February 2027. Both cases that use it with ofSummer still
  // expect a question, although the days do not meet.
  const auto byHand = [](ChargedFee& fee, int year) {
    fee.Semester = "0";
    fee.From = QDate(year, 1, 1);
    fee.Until = QDate(year, 12, 31);
  };

  enum Found { Another, Asked, Same };
  // The two fees reach Change as separate copies, so no case affects the next. Charged becomes
  // VZNIK of the earlier fee and is 5 October 2026 unless the case says otherwise.
  struct Case {
    const char* Name;
    std::function<void(ChargedFee& had, ChargedFee& now)> Change;
    Found Expected;
    QDate Charged = QDate(2026, 10, 5);
  };
  const Case cases[] = {
    { "the list again", [](auto&, auto&) {}, Same },
    { "with the year of the calendar", [](auto&, auto& now) { now.Year = "2027"; }, Same },
    { "by hand for its days, without a year", [](auto& had, auto&) { had.Year = QString(); }, Same },
    { "latecomers at a higher price", [](auto&, auto& now) { now.Amount = 2500'00; }, Asked },
    { "another type", [](auto&, auto& now) { now.Type = "XKURZ"; }, Another },
    { "the whole fee again, which was split in two",
      [](auto&, auto& now) {
        // Neither the type nor the amount agrees with the earlier fee, 3000 for XSAMO against 1800
        // for XSSPLAT, and still it counts as the same fee.
        now.Type = "XSAMO";
        now.Amount = 3000'00;
      },
      Same },
    { "the next semester", [&](auto&, auto& now) { ofSummer(now); }, Another },
    { "the next semester, for the day of its run", [&](auto&, auto& now) { ofSummer(now), ofDay(now, march); },
      Another },
    { "the next semester, each for the day of its run and without its semester",
      [&](auto& had, auto& now) {
        // With both semesters 0 and the days 5 October and 1 March apart, nothing proves that the
        // fee is another one, so the clerk is asked. When the semesters are filled in, as in the
        // case before, the answer is plain.
        ofDay(had, october), ofDay(now, march);
        had.Semester = now.Semester = "0";
      },
      Asked },
    { "later days of the year without a semester: another part of it, or latecomers",
      [&](auto& had, auto& now) {
        ofSummer(now);
        had.Semester = now.Semester = "0";
      },
      Asked },
    { "the next year, for the day of its run in September",
      [&](auto& had, auto& now) {
        // 15 September 2027 lies within the earlier period, which runs to 30 September, but the
        // year is 2027 and no longer 2026. The year outweighs the overlap.
        had.Until = QDate(2027, 9, 30);
        now.Year = "2027";
        ofDay(now, QDate(2027, 9, 15));
      },
      Another },
    { "a year's fee, for latecomers in the summer semester",
      [&](auto& had, auto& now) {
        // The semesters differ as well, 1 against 2, but the earlier period covers the whole year
        // and so 1 March too. It may have been a fee for the year, hence the question.
        had.Until = QDate(2027, 9, 30);
        ofSummer(now), ofDay(now, march);
      },
      Asked },
    { "a course, again for latecomers, or another one of the semester",
      [](auto& had, auto& now) { had.Type = now.Type = "XKURZ"; }, Asked },
    { "a course for the day of its run, and then for its period", [&](auto& had, auto&) { ofDay(had, october); },
      Asked },
    { "recognition of education, a month later for the latecomers",
      [&](auto& had, auto& now) {
        // For this type neither a later day, here 4 November, nor in the next case another
        // semester makes a new fee.
        had.Type = now.Type = "XNOSTRI";
        ofDay(had, october), ofDay(now, october.addDays(30));
      },
      Same },
    { "recognition of education, for the next semester",
      [&](auto& had, auto& now) {
        had.Type = now.Type = "XNOSTRI";
        ofSummer(now);
      },
      Same },
    { "by hand in October, and the list of the next semester",
      [&](auto& had, auto& now) { byHand(had, 2026), ofSummer(now); }, Asked },
    { "by hand in March, with the academic year and so the days of last year",
      [&](auto& had, auto& now) { byHand(had, 2026), ofSummer(now); }, Asked, march },
    { "by hand in August, and the list of the autumn, each for its day",
      [&](auto& had, auto& now) {
        // The earlier fee has no year, and its only day comes before October. The question is
        // expected rather than a silent second charge.
        had.Year = QString();
        ofDay(had, QDate(2026, 8, 20)), ofDay(now, october);
      },
      Asked, QDate(2026, 8, 20) },
    { "by hand in March for that day, without its year",
      [&](auto& had, auto& now) {
        had.Year = QString();
        had.Semester = "0";
        ofSummer(now), ofDay(now, QDate(2027, 3, 15)), ofDay(had, march);
      },
      Asked, march },
  };
  for (const Case& one : cases) {
    CAPTURE(std::string(one.Name));
    ChargedFee had = winter, fee = winter;
    one.Change(had, fee);
    // The fee of the previous case must go, or it would be found as well.
    house.Run("delete from POPLATKY");
    InsertValues("POPLATKY", { { "PIDENT", 1 },
                               { "TYP", had.Type },
                               { "STAV", "S" },
                               { "ROK", had.Year },
                               { "SEMESTR", had.Semester },
                               { "MENA", had.Currency },
                               { "CASTKA", SqlMoney(had.Amount) },
                               { "VZNIK", one.Charged },
                               { "PLATNOSTOD", had.From },
                               { "PLATNOSTDO", had.Until } });
    const EarlierFee earlier = FindEarlierFee(1, fee);
    // HasIt is asked first, so a found same fee outweighs similar ones; without it, an empty
    // Similar means another fee.
    CHECK(int(earlier.HasIt ? Same : earlier.Similar.empty() ? Another : Asked) == int(one.Expected));
  }
}

TEST_CASE("bulk fees: who has paid ahead for a study that ended before that time is asked about in his next one") {
  // The new fee begins on 1 October 2026. A study that ended on 15 September left its 1800 unused,
  // so it is offered; with nothing paid there is nothing to offer, and an end on 15 November falls
  // within the period.
  const std::tuple<const char*, int, size_t> cases[] = {
    { "2026-09-15", 1800, 1 }, { "2026-09-15", 0, 0 }, { "2026-11-15", 1800, 0 }  // he has studied in it
  };
  for (const auto& [ended, paid, found] : cases) {
    CAPTURE(std::string(ended));
    TestHouse house(QString(R"(
      delete from POPLATKY; update STUDIUM set SOIDENT = 1000001, SFAK = '90010' where SIDENT in (1, 2);
      update STUDIUM set SSTAV = 'A', SDSTAV = date '%1' where SIDENT = 2;
      insert into POPLATKY (PIDENT, TYP, STAV, ROK, SEMESTR, MENA, CASTKA, UHRAZENO, VZNIK, PLATNOSTOD, PLATNOSTDO)
        values (2, 'XSAMO', 'S', '2026', '0', 'CZK', 1800, %2, date '2026-07-05', date '2026-10-01', date '2027-09-30'))")
                        .arg(ended)
                        .arg(paid));
    const EarlierFee earlier = FindEarlierFee(1, { .Type = "XSAMO",
                                                   .Year = "2026",
                                                   .Semester = "0",
                                                   .Currency = "CZK",
                                                   .Amount = 1800'00,
                                                   .From = QDate(2026, 10, 1),
                                                   .Until = QDate(2027, 9, 30) });
    // A fee of another study may be reported as similar, but must not block the new one as if it
    // had been charged already.
    CHECK_FALSE(earlier.HasIt);
    REQUIRE(earlier.Similar.size() == found);
    if (found) CHECK(earlier.Similar[0].OfOtherStudy);
  }
}
