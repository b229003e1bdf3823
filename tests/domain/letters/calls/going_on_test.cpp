/*
 * Checks whether a study that was called, or that failed, has been let go on since, and for what
 * reason. The tests replay a history in the database: SetNow moves the clock that sysdate follows,
 * Run changes rows, and the answer is read at a later date. WhyGoesOn counts from the moment of a
 * call and WhyGoesOnSinceFailing from the failure; an empty string means that nothing lets him go
 * on. FailsAgain tells whether a study may be called once more. The order of steps is essential,
 * because a change is weighed by when it was made.
 */
#include "domain/letters/calls/going_on.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/calls/who_is_called.h"
#include "test_house.h"

// Called on the 3rd, changed on the 10th, listed on the 21st.
TEST_CASE("whom the office has let go on, in whatever way, is neither called nor ended by an older list") {
  // The failure is dated 1 December, two days before the call, so it is the one he was called for.
  const QString failed = "SSTAV = 'S', SSKR = '2026', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-12-01'";
  // A conditional enrolment whose last day has passed before the call. A new last day helps if it
  // is still ahead on the 21st: 31 January does, 15 December has run out by then.
  const QString missed = "SSTAV = 'D', SSKR = '2026', SDSTAV = date '2026-09-28', SDOSTAV = date '2026-12-01'";
  // An advance to the next year empties the fulfilment as well. Emptied within the same year, it
  // gives a reason of its own, which asks for a new evaluation.
  const QString emptied = "SSPLNIL1 = null, SDSPLNIL1 = null";
  // Both dates fall after the call, so the type alone decides: 'IP' lets him go on and 'E' does
  // not.
  const auto granted = [](const QString& type) {
    return "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, OBDRZENO, DVYRIZENI) values (950, 1, '" + type +
           "', '2', 'V', date '2026-12-09', date '2026-12-10')";
  };
  // The state is still ahead when the list is drawn. A planned 'P' lets him go on, while a planned
  // 'Z' fits with his failing.
  const QString planned =
      "insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD, BDT) values (1, 1, '%1', date '2027-02-15', sysdate)";
  // The year decides what the result is good for. Who failed 2026 is helped by a subject of 2026.
  // Who is conditionally enrolled in 2026 has to make up for 2025, so there arg(2025) gives a
  // reason and arg(2026) gives none.
  const QString result = "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZSKR = '%1', ZDT = sysdate where ZIDENT = 1";
  // The exam of 5 January comes one day after the limit of 4 January, so passing it no longer
  // helps. The string holds two statements and therefore takes two days in the loop below.
  const QString tooLate =
      "update PARAMS set PADROZHPROPOSTUP = date '2027-01-04';"
      "update ZKOUS set ZSKR2 = '2026', ZDATUM = date '2027-01-05' where ZIDENT = 1";
  // With this and the next statement a fulfilment can rest on a result that is later taken back.
  // Passing, 'S', failing, 'N' ends where it began and gives no reason. An 'O' written while the
  // subject was failing rested on no such result, so it counts from its own day, the 11th in the
  // longest row.
  const QString passes = "update ZKOUS set ZSPLCELK = 'S' where ZIDENT = 1 and ZNSEM = '1'";
  const QString fails = "update ZKOUS set ZSPLCELK = 'N', ZDT = sysdate where ZIDENT = 1 and ZNSEM = '1'";
  const auto set = [](const QString& columns) { return "update STUDIUM set " + columns + " where SIDENT = 1"; };
  // 1 / 24 of a day is an hour, so a row changed at 10:00 is stamped 09:00. A stamp older than the
  // change marks a run over many studies, while SDT = sysdate marks a change made for this one.
  // The same 'S' therefore gives no reason here, but does in the last row of the table.
  const QString winter = set("SSPLNIL1 = 'S', SDSPLNIL1 = date '2026-12-10', SDT = sysdate - 1 / 24");  // of the list
  const QString failedYear = failed + ", SSPLNIL2 = 'N', SDSPLNIL2 = date '2026-12-01'";
  // A state 'D' that lasts one day, from the 12th to the 13th, leaves open what becomes of him, so
  // this advance is no reason by itself. The answer then hangs on a subject passed since he was
  // judged: with SDSPLNIL2 moved to the 11th, the result of the 10th is already part of the
  // judgement and no reason is left.
  const QString undetermined =
      set("SSKR = '2027', SSTAV = 'D', SDSTAV = date '2026-12-12', SDOSTAV = date '2026-12-13', SSPLNIL2 = null,"
          " SDSPLNIL2 = null, " +
          emptied);
  // Before is written on 1 December, Change from the 10th on, and Why is a part of the expected
  // reason. Neighbouring rows differ in one point to show where the border runs. SNSTAV = 'O'
  // counts as it is, 'N' needs a stamp of the same moment, and 'N' after 'O' takes the permission
  // back. Likewise SISP = 'A' counts when it is new, but not when he had it before he was called.
  const struct {
    QString Before, Change, Why;  // "" = he still fails
  } cases[] = {
    { failed, set("SPOZN = 'volal'"), "" },
    { failed, set("SSPLNIL1 = 'S'"), "plnění vyhodnocené dne 01.12.2026 je" },
    { failed, set("SSPLNIL2 = 'D', SDSPLNIL2 = date '2026-12-10'"), "plnění vyhodnocené dne 10.12.2026 je" },
    { failed + ", SSPLNIL2 = 'S', SDSPLNIL2 = date '2026-06-10'", set("SDSPLNIL1 = date '2026-12-10'"), "" },
    { failed, set(emptied), "vyhodnoťte ho znovu" },
    { failed, set("SSPLNIL1 = 'O'") + ";" + set("SSPLNIL1 = 'N'"), "plnění bylo dne 10.12.2026" },  // all again
    { failedYear,
      set("SSPLNIL2 = 'O'") + ";" + set("SSPLNIL2 = 'N', SDSPLNIL1 = trunc(sysdate), SDSPLNIL2 = trunc(sysdate)"),
      "plnění bylo dne 10.12.2026" },
    { failed, set("SSPLNIL1 = 'O', SDT = sysdate - 1 / 24") + ";" + set("SSPLNIL1 = 'N'"), "" },  // a wrong run for all
    { failed, passes + ";" + set("SSPLNIL1 = 'S'") + ";" + fails + ";" + set("SSPLNIL1 = 'N'"), "" },
    { failed,
      passes + ";" + set("SSPLNIL1 = 'S'") + ";" + fails + ";" + set("SNSTAV = 'S'") + ";" + set("SSPLNIL1 = 'N'"),
      "" },
    { failed,
      fails + ";" + set("SSPLNIL1 = 'O'") + ";" + passes + ";" + set("SSPLNIL1 = 'S'") + ";" + fails + ";" +
          set("SSPLNIL1 = 'N'"),
      "plnění bylo dne 11.12.2026" },
    { failed, set("SNSTAV = 'O'"), "od 10.12.2026 má NStav" },
    { failed, set("SNSTAV = 'P'"), "od 10.12.2026 má NStav" },
    { failed, set("SNSTAV = 'N', SDT = sysdate"), "od 10.12.2026 má NStav" },  // a conditional enrolment
    { failed, set("SNSTAV = 'N'"), "" },                                       // as all who fail are prepared
    { failed, set("SNSTAV = 'O'") + ";" + set("SNSTAV = 'N'"), "" },
    { failed + ", SNSTAV = 'N'", set("SDONSTAV = date '2027-01-31', SDT = sysdate"), "od 10.12.2026 má NStav" },
    { failed + ", SNSTAV = 'N'", set("SDONSTAV = date '2027-01-31'"), "" },  // prepared for a whole list
    { failed, passes + ";" + set("SSPLNIL1 = 'S', SNSTAV = 'S'") + ";" + fails + ";" + set("SSPLNIL1 = 'N'"), "" },
    { failed + ", SNSTAV = 'S'", set("SDSPLNIL1 = date '2026-12-10'"), "" },  // prepared before he failed
    { failed, set("SISP = 'A'"), "individuální plán" },
    { failed + ", SISP = 'A'", "", "" },
    { failed, set("SSTAV = 'P', SDSTAV = date '2026-12-10'") + ";" + set("SSTAV = 'S'"), "od 10.12.2026 měl/a stav" },
    { failed, set("SSTAV = 'R', SDSTAV = date '2026-12-10'"), "má stav" },
    { failed, set("SSTAV = 'Z'") + ";" + set("SSTAV = 'S'"), "ukončení studia bylo vráceno" },
    { failed, set("SSTAV = 'Z'"), "" },
    { failed, set("SSKR = '2027', SSTAV = 'O', " + emptied), "postoupil/a do akad. roku 2027/2028" },
    { failed, set("SSKR = '2027', SSTAV = 'D', SDSTAV = date '2026-12-10', SDOSTAV = date '2026-12-11', " + emptied),
      "" },
    { failed,
      set("SNSTAV = 'N', SDT = sysdate") + ";" +
          set("SSKR = '2027', SSTAV = 'D', SDSTAV = date '2026-12-21', SDOSTAV = date '2026-12-22', " + emptied),
      "od 10.12.2026 má NStav" },
    { failed, set("SSKR = '2027', SSTAV = 'D', SDSTAV = date '2026-12-10', SDOSTAV = date '2027-01-31', " + emptied),
      "postoupil/a" },
    { failedYear, result.arg(2026) + ";" + undetermined, "mezitím má splněný předmět" },
    { failedYear, result.arg(2026) + ";" + set("SDSPLNIL2 = date '2026-12-11'") + ";" + undetermined, "" },
    { failedYear, tooLate + ";" + result.arg(2026) + ";" + undetermined, "" },
    { failed, planned.arg("P"), "od 15.02.2027 má budoucí stav" },
    { failed, planned.arg("Z"), "" },  // as he fails
    { failed, granted("IP"), "je schválená" },
    { failed, granted("E"), "" },  // a scholarship
    { failed, "update ZKOUS set ZREPAK = '0' where ZIDENT = 1 and ZNSEM = '1'", "má povolený další pokus" },
    { failed, "update ZKOUS set ZREPAK = '1' where ZIDENT = 1 and ZNSEM = '1'", "" },  // he has sat it, and failed
    { missed, set("SPOZN = 'volal'"), "" },
    { missed, set("SSTAV = 'S'"), "podmíněný zápis skončil" },
    { missed, set("SDOSTAV = date '2027-01-31'"), "prodloužený do 31.01.2027" },
    { missed, set("SDOSTAV = date '2026-12-15'"), "" },
    { missed, set("SPLAN = 'JINY'"), "studijní plán se změnil" },
    { missed, result.arg(2025), "ověřte podmíněný zápis" },
    { missed, result.arg(2026), "" },
    { missed, winter, "" },
    { missed, winter + ";" + result.arg(2025), "ověřte podmíněný zápis" },
    { missed, set("SSPLNIL1 = 'S', SDSPLNIL1 = date '2026-12-10', SDT = sysdate"),
      "plnění vyhodnocené dne 10.12.2026" },
  };
  for (const auto& [before, change, why] : cases) {
    // Petitions are deleted and the results set to failing as of 1 October, so that a reason can
    // come from Change and not from the prepared data.
    TestHouse house("; delete from SPREZKUMY; update ZKOUS set ZSPLSEM = 'N', ZDT = date '2026-10-01'",
                    "2026-12-01 10:00:00");
    LoadCodeListMetadata("TSTUDENT");
    // The reset has to run first: Before names just the columns it needs, and the other order
    // would wipe them.
    house.Run(set("SNSTAV = null, SSPLNIL1 = null, SSPLNIL2 = null, SISP = null") + ";" + set(before));
    // Statements run on successive days, so the second of a row falls on the 11th and the sixth on
    // the 15th. A row may have eleven at most, since a twelfth would reach the 21st, the day of
    // the list.
    int day = 10;
    for (const QString& step : change.split(';', Qt::SkipEmptyParts)) {
      house.SetNow(QString("2026-12-%1 10:00:00").arg(day++));
      house.Run(step);
    }
    house.SetNow("2026-12-21 10:00:00");
    INFO((before + " / " + change).toStdString());
    // A QDateTime without a time means midnight, so the call falls at the start of the 3rd: after
    // what was written on the 1st and before the changes.
    const QString sinceCall = WhyGoesOn(1, QDateTime(QDate(2026, 12, 3), {})), sinceFailing = WhyGoesOnSinceFailing(1);
    // Any string contains the empty one, so a row that expects no reason has to be checked with
    // isEmpty.
    CHECK_MESSAGE((why.isEmpty() ? sinceCall.isEmpty() : sinceCall.contains(why)), sinceCall);
    // Whoever came back from an interruption and fails is called, though not ended on a former call.
    CHECK_MESSAGE(sinceFailing.isEmpty() == (why.isEmpty() || why.contains("měl/a stav")), sinceFailing);
  }
}

TEST_CASE("who was called as he had not enrolled, or not come back, and has done so since, is not ended unasked") {
  // Unlike in the test above, missed here means that both enrolment dates are empty. The
  // interruption in away ran out on 31 August 2026, before the call, and he has not come back.
  const QString missed = "SSTAV = 'S', SDZAPIS = null, SDZAPIS2 = null",
                away = "SSTAV = 'P', SDSTAV = date '2025-10-01', SDOSTAV = date '2026-08-31'";
  // An enrolment date counts as an answer when he was called to enrol; without that call the same
  // SDZAPIS2 gives no reason. In the row of the advance, SDZAPIS takes over 10 September from
  // SDNZAPIS, which the same statement empties. This works because SQL reads the old values on the
  // right-hand side, and a date older than the call of 10 November is no new enrolment.
  const struct {
    QString Before, Change, Why;
    bool CalledToEnrol = true;
  } cases[] = {
    { missed, "SPOZN = 'volal'", "" },
    { missed, "SDZAPIS = date '2026-12-10'", "mezitím se zapsal/a" },
    { missed, "SDZAPIS2 = date '2026-12-10'", "mezitím se zapsal/a" },
    { missed, "SDZAPIS2 = date '2026-12-10'", "", false },  // with all others
    { "SDZAPIS = null, SDZAPIS2 = date '2026-11-01'", "SDZAPIS = date '2026-12-10'", "mezitím se zapsal/a" },
    { "SDZAPIS = date '2026-09-10', SDNZAPIS = null", "SDNZAPIS = date '2026-12-10'", "mezitím se zapsal/a" },
    { "SSKR = '2025', SDZAPIS = null, SDNZAPIS = date '2026-09-10'",
      "SSKR = '2026', SDZAPIS = SDNZAPIS, SDNZAPIS = null", "" },  // only the advance
    { missed, "SSPLNIL1 = 'S', SDSPLNIL1 = trunc(sysdate)", "" },  // as all others
    { missed, "SSPLNIL1 = 'S', SDSPLNIL1 = trunc(sysdate), SDZAPIS2 = trunc(sysdate)", "mezitím se zapsal/a" },
    { away, "SPOZN = 'volal'", "" },
    { away, "SSTAV = 'S', SDSTAV = date '2026-09-01'", "mezitím se vrátil/a z přerušení" },
    { away, "SDOSTAV = date '2027-08-31'", "přerušení je prodloužené do 31.08.2027" },
  };
  for (const auto& [before, change, why, calledToEnrol] : cases) {
    TestHouse house("; delete from SPREZKUMY", "2026-12-01 10:00:00");
    LoadCodeListMetadata("TSTUDENT");
    house.Run(
        "update STUDIUM set SSKR = '2026', SNSTAV = null, SSPLNIL1 = null, SSPLNIL2 = null, SISP = null;"
        "update STUDIUM set " +
        before);
    // A call already in the table would spoil the row that expects none.
    house.Run("delete from STUD2VYZVA");
    if (calledToEnrol)
      house.Run("insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVDT) values (1, 1, 'VYZVYZ', date '2026-11-10')");
    house.SetNow("2026-12-10 10:00:00");
    house.Run("update STUDIUM set " + change);
    house.SetNow("2026-12-21 10:00:00");
    // The reason is compared as a whole here, which covers the empty one too.
    CHECK_MESSAGE(WhyGoesOn(1, QDateTime(QDate(2026, 12, 3), {})) == why, change);
  }
}

TEST_CASE("who failed at first in September, went on and has not enrolled since he was called to do it, is called") {
  // The failure of 1 September was made good on the 15th, and the advance of 1 October would
  // normally let him go on. A call to enrol that came later and was not answered takes that reason
  // away. An individual plan granted on 20 October does not bring it back, but an enrolment does.
  const struct {
    QString Change, Why;
    bool CalledToEnrol = true;
  } cases[] = {
    { "SPOZN = 'volal'", "" },
    { "SPOZN = 'volal'", "postoupil/a do akad. roku 2026/2027", false },
    { "SDZAPIS = date '2026-10-20'", "postoupil/a do akad. roku 2026/2027" },
    { "SISP = 'A'", "" },
  };
  for (const auto& [change, why, calledToEnrol] : cases) {
    TestHouse house("; delete from SPREZKUMY; delete from ZZZL_STUDIUM; delete from STUD2VYZVA", "2026-08-20 10:00:00");
    // The clock is moved first, so that trunc(sysdate) in the columns means the day given.
    const auto set = [&](const QString& day, const QString& columns) {
      house.SetNow(day + " 10:00:00");
      house.Run("update STUDIUM set " + columns + " where SIDENT = 1");
    };
    set("2026-08-20", "SSTAV = 'S', SSKR = '2025', SNSTAV = null, SISP = null, SSPLNIL1 = null, SSPLNIL2 = null");
    set("2026-09-01", "SSPLNIL2 = 'N', SDSPLNIL2 = trunc(sysdate)");
    set("2026-09-15", "SSPLNIL2 = 'S', SDSPLNIL2 = trunc(sysdate)");
    set("2026-10-01", "SSKR = '2026', SSPLNIL2 = null, SDSPLNIL2 = null, SDZAPIS = null, SDZAPIS2 = null");
    // The call of 6 October must lie between the advance and the change of the 20th; otherwise the
    // enrolment in the table would not be an answer to it.
    if (calledToEnrol)
      house.Run("insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVDT) values (1, 1, 'VYZVYZ', date '2026-10-06')");
    set("2026-10-20", change);
    house.SetNow("2026-11-10 10:00:00");
    CHECK_MESSAGE(WhyGoesOnSinceFailing(1) == why, change);
    CHECK(FailsAgain(1, QDateTime(QDate(2026, 9, 20), {})) == why.isEmpty());  // his call of September is used up
  }
}

TEST_CASE("whom the dean has allowed to go on before all were judged is not called by the list of those who fail") {
  // What is allowed on 1 December is older than the failure of the 10th and must count all the
  // same. A petition may be older still: sysdate - 40 is 22 October. In the last row the refusal
  // of 22 September stands in VYSLEDEKF and the approval of 1 December in VYSLEDEKR, and the
  // approval prevails.
  const struct {
    QString Allowed, Why;  // "" = he is called
  } cases[] = {
    { "update STUDIUM set SNSTAV = 'O', SDT = sysdate where SIDENT = 1", "od 01.12.2026 má NStav" },
    { "update STUDIUM set SNSTAV = 'N', SDT = sysdate where SIDENT = 1", "od 01.12.2026 má NStav" },
    { "update STUDIUM set SNSTAV = 'S', SDT = sysdate where SIDENT = 1", "" },  // prepared by hand
    { "update STUDIUM set SNSTAV = 'V', SDT = sysdate where SIDENT = 1", "" },  // a stay that was agreed before
    { "update STUDIUM set SNSTAV = 'O', SSPLNIL1 = 'O', SDT = sysdate - 1 where SIDENT = 1", "" },
    { "update STUDIUM set SSPLNIL1 = 'O', SDT = sysdate where SIDENT = 1", "plnění bylo dne 01.12.2026" },
    { "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, OBDRZENO, DVYRIZENI) values (950, 1, 'IP', '2', 'V',"
      " sysdate - 40, sysdate - 40)",
      "je schválená" },
    { "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, OBDRZENO, DVYRIZENI) values (950, 1, 'K', '2', 'V',"
      " sysdate, sysdate)",
      "" },
    // The dean had refused it in September.
    { "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR, OBDRZENO, DVYRIZENI, DSTAV)"
      " values (950, 1, 'IP', '8', 'N', 'V', sysdate - 80, sysdate - 70, sysdate)",
      "je schválená" },
  };
  for (const auto& [allowed, why] : cases) {
    TestHouse house("; delete from SPREZKUMY", "2026-11-20 10:00:00");
    LoadCodeListMetadata("TSTUDENT");
    // He starts without a judgement, so the failure written on the 10th is his first.
    house.Run("update STUDIUM set SSTAV = 'S', SNSTAV = null, SSPLNIL1 = null, SSPLNIL2 = null where SIDENT = 1");
    house.SetNow("2026-12-01 10:00:00");
    house.Run(allowed);
    house.SetNow("2026-12-10 10:00:00");
    house.Run("update STUDIUM set SSPLNIL1 = 'N', SDSPLNIL1 = trunc(sysdate) where SIDENT = 1");
    house.SetNow("2026-12-21 10:00:00");
    INFO(allowed.toStdString());
    const QString sinceFailing = WhyGoesOnSinceFailing(1);
    CHECK_MESSAGE((why.isEmpty() ? sinceFailing.isEmpty() : sinceFailing.contains(why)), sinceFailing);
    CHECK(WhyGoesOn(1, QDateTime(QDate(2026, 12, 15), {})) == "");  // a clerk who knows it has called him all the same
  }
}

TEST_CASE("whoever was left behind without an advance, and has failed last winter, too, is called this winter") {
  TestHouse house("; delete from SPREZKUMY; delete from ZZZL_STUDIUM", "2026-02-01 10:00:00");
  const auto judge = [&](const QString& day, const QString& semester, const QString& code) {
    house.SetNow(day + " 10:00:00");
    // %1 stands twice, so the semester picks both the fulfilment and its date.
    house.Run(QString("update STUDIUM set SSPLNIL%1 = '%2', SDSPLNIL%1 = trunc(sysdate) where SIDENT = 1")
                  .arg(semester, code));
  };
  judge("2026-02-10", "1", "N");
  judge("2026-09-10", "2", "S");
  // SSPLNIL1 still holds the 'N' of the winter before, so the value stays the same and the new
  // date alone shows a new failure. The 'S' of September is older than that and must not be taken
  // for going on.
  judge("2027-02-08", "1", "N");
  CHECK(WhyGoesOnSinceFailing(1) == "");
}

TEST_CASE(
    "whoever is enrolled conditionally after the winter, without a last day, is called only when he fails the year") {
  TestHouse house("; delete from SPREZKUMY; delete from ZZZL_STUDIUM", "2027-02-01 10:00:00");
  LoadCodeListMetadata("TSTUDENT");
  const auto change = [&](const QString& day, const QString& columns) {
    house.SetNow(day + " 10:00:00");
    house.Run("update STUDIUM set " + columns + " where SIDENT = 1");
  };
  change("2027-02-01", "SSTAV = 'S', SSKR = '2026', SNSTAV = null, SISP = null, SSPLNIL1 = null, SSPLNIL2 = null");
  change("2027-02-10", "SSPLNIL1 = 'N', SDSPLNIL1 = trunc(sysdate)");
  // The state comes after the failure of 10 February and has no last day, so in April it still
  // lets him go on.
  change("2027-03-05", "SSTAV = 'D', SDSTAV = trunc(sysdate), SDOSTAV = null");
  house.SetNow("2027-04-20 10:00:00");
  CHECK(WhyGoesOnSinceFailing(1).startsWith("od 05.03.2027 má stav"));
  // The failure of the summer becomes the one to count from. The state of 5 March is older than it
  // and is no reason any more.
  change("2027-09-10", "SSPLNIL2 = 'N', SDSPLNIL2 = trunc(sysdate)");
  CHECK(WhyGoesOnSinceFailing(1) == "");
}

TEST_CASE("whose call of the winter was never sent is called again when he fails in September") {
  TestHouse house("; delete from SPREZKUMY; delete from ZZZL_STUDIUM", "2027-02-01 10:00:00");
  const QDateTime called(QDate(2027, 2, 12), {});
  const auto judge = [&](const QString& day, const QString& semester, const QString& code) {
    house.SetNow(day + " 10:00:00");
    house.Run(QString("update STUDIUM set SSPLNIL%1 = '%2', SDSPLNIL%1 = trunc(sysdate) where SIDENT = 1")
                  .arg(semester, code));
  };
  judge("2027-02-10", "1", "N");
  // This is the failure that he was called for, so it is no ground for a second call.
  CHECK_FALSE(FailsAgain(1, called));
  judge("2027-03-10", "1", "S");
  // The fulfilment of 10 March parts the two failures, so this one is new and later than the call
  // of 12 February.
  judge("2027-09-10", "2", "N");
  CHECK(FailsAgain(1, called));
}

TEST_CASE("where no fulfilment is stored, who has gone on since a call may be called again for another semester") {
  TestHouse house("; delete from SPREZKUMY; delete from ZZZL_STUDIUM", "2027-09-01 10:00:00");
  // With both fulfilments empty, no stored judgement can tell when he failed, and the answer has
  // to come from the states and the calendar.
  house.Run(
      "update STUDIUM set SSTAV = 'S', SSKR = '2026', SNSTAV = null, SISP = null, SSPLNIL1 = null, SSPLNIL2 = null"
      " where SIDENT in (1, 2)");
  const QDateTime called(QDate(2027, 9, 26), {});
  house.SetNow("2027-10-20 10:00:00");
  // Study 1 gets a settled state in the new year. Study 2 gets a 'D' of one day, which decides
  // nothing yet, so it is not called again on either date.
  house.Run(R"(
    update STUDIUM set SSTAV = 'O', SSKR = '2027', SDSTAV = trunc(sysdate) where SIDENT = 1;
    update STUDIUM set SSTAV = 'D', SSKR = '2027', SDSTAV = trunc(sysdate), SDOSTAV = trunc(sysdate) + 1 where SIDENT = 2)");
  // The rows stay as they are and the clock alone moves. In November the call of 26 September
  // still holds for study 1; by 18 January there is another semester that he may have failed.
  for (const auto& [now, again] : { std::pair("2027-11-10", false), { "2028-01-18", true } }) {
    house.SetNow(QString(now) + " 10:00:00");
    CHECK(FailsAgain(1, called) == again);
    CHECK_FALSE(FailsAgain(2, called));  // it is still to be decided what becomes of him
  }
}

TEST_CASE("where no fulfilment is stored, what is done for all studies alike lets nobody go on who was called") {
  const auto set = [](const QString& columns) { return "update STUDIUM set " + columns + " where SIDENT = 1"; };
  const QString prepared = set("SNSTAV = 'S'");
  // This repeats the run for all studies: first the preparation, then the new year with the
  // preparation cleared. Whoever lands in 'S' has been moved like the others, from 'O' too, while
  // landing in 'O' is a reason.
  const auto advanced = [&](const QString& state) {
    return prepared + ";" + set("SSKR = '2026', SNSTAV = null, SDSTAV = sysdate, SSTAV = '" + state + "'");
  };
  // Filling in an empty plan is no change of plan, but replacing 'STARY' by 'NOVY' is.
  const struct {
    QString Before, Change, Why;
  } cases[] = {
    { "SSTAV = 'S'", prepared, "" },
    { "SSTAV = 'S'", set("SNSTAV = 'O'"), "má NStav" },
    { "SSTAV = 'S'", advanced("S"), "" },
    { "SSTAV = 'O'", advanced("S"), "" },
    { "SSTAV = 'S'", advanced("O"), "postoupil/a" },
    { "SSTAV = 'D', SDSTAV = date '2026-09-28'", prepared, "" },
    { "SSTAV = 'S', SPLAN = null", set("SPLAN = 'NOVY'"), "" },
    { "SSTAV = 'S', SPLAN = 'STARY'", set("SPLAN = 'NOVY'"), "studijní plán se změnil" },
  };
  for (const auto& [before, change, why] : cases) {
    TestHouse house("; delete from SPREZKUMY", "2026-12-01 10:00:00");
    LoadCodeListMetadata("TSTUDENT");
    // The delete stands between the two updates, so that what the reset left in ZZZL_STUDIUM goes
    // and what Before leaves there stays.
    house.Run(set("SSPLNIL1 = null, SSPLNIL2 = null, SNSTAV = null, SISP = null") +
              "; delete from ZZZL_STUDIUM where SIDENT = 1; " + set("SSKR = '2025', " + before));
    house.SetNow("2026-12-10 10:00:00");
    // The change runs in one go here, so both statements of an advance fall on the same day.
    house.Run(change);
    INFO((before + " / " + change).toStdString());
    const QString goesOn = WhyGoesOn(1, QDateTime(QDate(2026, 12, 3), {}));
    CHECK_MESSAGE((why.isEmpty() ? goesOn.isEmpty() : goesOn.contains(why)), goesOn);
  }
}

TEST_CASE("who was never judged by the whole year is called after the advance, whatever he has passed in it") {
  // The quotes belong to the value, because null has to stand bare in the statement.
  for (const char* winter : { "null", "'S'" }) {
    TestHouse house(QString(R"(;
      delete from SPREZKUMY;
      update STUDIUM set SSTAV = 'S', SSKR = '2026', SNSTAV = null, SISP = null, SSPLNIL1 = %1, SSPLNIL2 = null where SIDENT = 1;
      update ZKOUS set ZSPLSEM = 'N', ZSKR = '2026' where ZIDENT = 1)")
                        .arg(winter),
                    "2027-02-10 10:00:00");
    house.SetNow("2027-06-10 10:00:00");
    house.Run("update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = sysdate where ZIDENT = 1 and ZNSEM = '1'");
    house.SetNow("2027-09-28 10:00:00");
    // SSPLNIL2 was never filled, so there is no judgement of the year that the result of June
    // could have come after. That is the difference from failedYear in the first test, where a
    // subject passed since is a reason. The 'D' of one day again settles nothing.
    house.Run(
        "update STUDIUM set SSKR = '2027', SSTAV = 'D', SDSTAV = trunc(sysdate), SDOSTAV = trunc(sysdate) + 1,"
        " SSPLNIL1 = null where SIDENT = 1");
    house.SetNow("2027-10-06 10:00:00");
    CHECK(WhyGoesOnSinceFailing(1) == "");
  }
}

TEST_CASE("a result that is only written once more meets no condition of an enrolment") {
  const QString missed = "SSTAV = 'D', SSKR = '2026', SDSTAV = date '2026-09-28', SDOSTAV = date '2026-12-01'";
  // ZSKR is the year before the conditional enrolment, so the subject belongs to its condition.
  const QString result = "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZSKR = '2025', ZDT = sysdate where ZIDENT = 1";
  for (const bool lost : { false, true }) {  // it was wrong at first, and he has passed since
    TestHouse house("; " + result, "2026-09-01 10:00:00");
    house.SetNow("2026-11-20 10:00:00");
    if (lost) house.Run("update ZKOUS set ZSPLSEM = 'N', ZVYSL = '4', ZDT = sysdate where ZIDENT = 1");
    house.SetNow("2026-12-01 10:00:00");
    house.Run("update STUDIUM set " + missed + " where SIDENT = 1");
    house.SetNow("2026-12-10 10:00:00");
    // This is the statement that the house began with, just with a newer ZDT. If the pass had
    // stood all along, writing it again brings nothing new. If the subject was failing when the
    // enrolment was written on 1 December, the condition has been met since.
    house.Run(result);
    CHECK(WhyGoesOnSinceFailing(1).contains("ověřte podmíněný zápis") == lost);
  }
}

TEST_CASE(
    "who has met the condition of his enrolment in time, and was left in it, is not called with those who missed it") {
  const QString passed = "ZSPLSEM = 'S', ZVYSL = '1'", failed = "ZSPLSEM = 'N', ZVYSL = '4'";
  // The last statement is left open on purpose: the where for subject B, appended below, completes
  // it. It sets ZSKR2 to 2025 in the former row of B and leaves 2026 in the new one.
  const QString again =  // enrolled for the summer, which is later than the condition
      failed +
      R"( where ZPOVINN = 'B';
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZSPLSEM, ZDT)
      values (1, '0C', '1', 'B', '2026', '2026', '2', 'K', 'N', sysdate);
    update ZKOUS set ZSKR2 = ZSKR)";
  for (const QString& other : { passed, failed, again }) {
    TestHouse house("; delete from ZKOUS where ZIDENT = 1; delete from ZZZL_ZKOUS", "2026-09-20 10:00:00");
    // A is passed in each round, so the outcome depends on B alone.
    for (const char* subject : { "A", "B" }) {
      house.Run(QString("insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZSPLSEM, ZDT)"
                        " values (1, '0%1', '1', '%1', '2025', '2026', '1', 'K', 'N', sysdate)")
                    .arg(subject));
    }
    house.SetNow("2026-10-20 10:00:00");
    house.Run(
        "update STUDIUM set SSTAV = 'D', SSKR = '2026', SDSTAV = date '2026-10-01', SDOSTAV = date '2026-11-30',"
        " SSPLNIL1 = null, SSPLNIL2 = null where SIDENT = 1; update ZKOUS set ZDT = sysdate, " +
        passed + " where ZPOVINN = 'A'; update ZKOUS set ZDT = sysdate, " + other + " where ZPOVINN = 'B'");
    house.SetNow("2026-12-10 10:00:00");
    // The results date from 20 October, before the last day of 30 November, although he is still
    // in state 'D' in December. One failed subject is enough to miss the condition, but B enrolled
    // anew for the summer is not held against him.
    CHECK(WhyGoesOnSinceFailing(1).contains("ověřte podmíněný zápis") == (other != failed));
  }
}

TEST_CASE("half a subject that a new enrolment takes over from the former one lets nobody go on who has failed") {
  // %5 has no quotes, so that ZSKR0 can be null or a quoted year. %2 fills both years of the row.
  const QString half = R"(
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZDATUM, ZSKR0, ZDT)
      values (1, '%1', '1', 'A', '%2', '%2', '1', 'ZK', 'Z', '%3', date '%4', %5, sysdate))";
  for (const bool advanced : { false, true }) {
    // In the first case the new row repeats a pass of January, which he already had when he failed
    // on 13 September, so nothing is gained. A later day, or a former row that was not passed,
    // means that something has been added.
    for (const auto& [former, day, passed] : { std::tuple("S", "2027-01-20", false),
                                               { "S", "2027-09-20", true },    // recognised for what he has done since
                                               { "N", "2027-01-20", true } })  // his course credit came since
    {
      TestHouse house(
          "; delete from ZKOUS; delete from SPREZKUMY; " + half.arg("01", "2026", former, "2027-01-20", "null"),
          "2027-01-20 10:00:00");
      house.SetNow("2027-09-13 10:00:00");
      house.Run(
          "update STUDIUM set SSTAV = 'S', SSKR = '2026', SNSTAV = null, SISP = null, SSPLNIL1 = null, SSPLNIL2 = 'N',"
          " SDSPLNIL2 = trunc(sysdate) where SIDENT = 1");
      house.SetNow("2027-09-20 10:00:00");
      house.Run(half.arg("02", "2027", "U", day, "'2026'"));
      house.SetNow("2027-09-28 10:00:00");
      if (advanced)
        house.Run(
            "update STUDIUM set SSTAV = 'D', SSKR = '2027', SDSTAV = trunc(sysdate), SDOSTAV = trunc(sysdate) + 1,"
            " SSPLNIL2 = null, SDSPLNIL2 = null where SIDENT = 1");
      house.SetNow("2027-10-06 10:00:00");
      // Without an advance he is still in the year that he failed, and the question is whether to
      // evaluate it again. After the advance it is whether he goes on. Both answers share the word
      // looked for.
      const QString why = advanced ? WhyGoesOnSinceFailing(1) : WhyEvaluateAgain("1");
      CHECK_MESSAGE(why.contains("splněn") == passed, why);
    }
  }
}
