/*
 * Tests from which day a student owes a fee once his free time of study has run out, and what the
 * batch then stores, leaves alone or names as a problem. A test fills a FeeHouse with SQL, may
 * move its clock, runs the rule or the batch, and compares the tables as text, with columns joined
 * by "|" and rows by "; ". Queries for new fees ask for ID > 2, which keeps the fees of the
 * starting data out of the result. Steps within one test share a house, so a later check rests on
 * the rows and the clock that earlier steps left behind. The last two tests turn to relief and to
 * the checks of reminders, refunds and instalments.
 */
#include "common/sql/statements.h"
#include "domain/fees/obligation_batch.h"
#include "domain/fees/obligation_rule.h"
#include "domain/fees/reminder_states.h"
#include "failing_statement.h"
#include "fee_house.h"

// The start is written to both date columns of the beginning and the end to all three of the end,
// so the row cannot contradict itself. In the cases below ending "1" stands for a graduation and
// "2" for a failed study. The closing semicolon lets callers join several rows into one script.
static QString Registered(const char* birthNumber, const char* from, const char* until, const char* ending,
                          const char* kind = "B") {
  return QString(R"(
    insert into POPSIMS (RODC, PO_VSFAK, PO_STUPR, PO_DZAPIS, DZAHVETA, DUKOVETA, PO_DUKONSTUD, DUKONSTUD, PO_UKONSTUD,
                         PO_TYPSTUPR, PRERUSENI, FINANC, PO_STDOBSTUD, STDOBSTUD)
    values ('%1', '90510', 'B9510', '%2', '%2', '%3', '%3', '%3', '%4', '%5', 'S', '1', 30, 30);)")
      .arg(birthNumber, from, until, ending, kind);
}

// Sets the beginning of the study and of its present state to the same day, so that no earlier
// state is left unexplained. A script that changes SDSTAV must come after this one, or it is
// overwritten.
static QString Begun(int study, const char* day) {
  return QString("update STUDIUM set SDSTUPR = '%2', SDSTAV = '%2' where SIDENT = %1;").arg(study).arg(day);
}

TEST_CASE("obligation rule: kind and day of origin") {
  const char* const beata = "0457029210";
  // Both end days count: 31 + 28 + 31 + 10 = 100.
  const QString failed = Registered(beata, "01.01.2023", "10.04.2023", "2");  // 100 days
  const struct {
    const char* Name;
    QString Rows;
    int Study;
    const char *Older, *BySims;
  } cases[] = {
    { "a first study has its three years and one more", "", 2, "SDE N 14.09.2029", "SDE N 13.09.2029" },
    { "a failed study counts", failed, 2, "SDE N 06.06.2029", "SDE N 04.06.2029" },
    { "overlapping periods count once", failed + Registered(beata, "01.02.2023", "01.03.2023", "3"), 2,
      "SDE N 06.06.2029", "SDE N 04.06.2029" },
    { "so do days on which he studied this programme, too", Registered(beata, "07.06.2025", "31.12.2025", "2"), 2,
      "SDE N 06.06.2029", "SDE N 05.06.2029" },
    { "a parental leave puts it off by its length",
      "insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO) values (1000002, '01.01.2026', '10.04.2026');", 2,
      "SDE N 23.12.2029", "SDE N 22.12.2029" },
    { "and after his parental leave",
      Registered(beata, "01.08.2026", "30.11.2026", "2") +
          "insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO) values (1000002, '01.01.2026', '10.04.2026');",
      2, "SDE N 23.12.2029", "SDE N 22.12.2029" },
    { "a study failed until June 2001 may be waived", Registered(beata, "23.03.2001", "30.06.2001", "2"), 2,
      "SDE A 06.06.2029", "SDE N 04.06.2029" },
    { "a study failed later may not", Registered(beata, "24.03.2001", "01.07.2001", "2"), 2, "SDE N 06.06.2029",
      "SDE N 04.06.2029" },
    { "after a graduation", Registered(beata, "01.01.2023", "10.04.2023", "1", "M"), 2, "SDEABS N 14.09.2028",
      "SDA N 04.06.2028" },
    { "a master after his bachelor", Registered("0151099410", "01.09.2022", "20.06.2025", "1"), 4, "SDE N 14.09.2028",
      "SDE N 13.09.2028" },
    { "no standard length", "update FDOPARAM set DELKA = '5' where FID = 1", 2, " N ", " N " },
  };
  for (const auto& each : cases) {
    CAPTURE(each.Name);
    FeeHouse house(each.Rows);
    // The rule writes its results into the study, so each rule gets a freshly loaded one;
    // otherwise the second could start from what the first had set.
    const auto computed = [&](void (*rule)(TStudP&, int&)) {
      TStudP study = LoadFeeStudyData(each.Study);
      int last = 0;
      rule(study, last);
      return study.typ + " " + study.typ306 + " " + study.vznik.toString("dd.MM.yyyy");
    };
    CHECK(computed(ComputeFeeOrigin) == each.Older);
    CHECK(computed(ComputeFeeOriginSims) == each.BySims);
  }
}

// The last column counts the POPSIMSA rows of the fee, so a fee stored without its companion row,
// or with two, shows up in the comparison.
static const QString kStored = R"(
  select PIDENT, TYP, ACASTKA, to_char(PLATNOSTOD, 'DD.MM.YYYY'), to_char(PLATNOSTDO, 'DD.MM.YYYY'),
         to_char(ASPLATNOST, 'DD.MM.YYYY'), VARS, SPECSYMB, PORADI,
         (select count(*) from POPSIMSA where POP_ID = ID)
    from POPLATKY where ID > 2 order by PIDENT, PLATNOSTOD)";
// The period from 28.03. to 26.09.2027 has 183 days with both ends counted. The next one begins on
// 27.09.2027.
static const QString kBothFees =
    "1|SDE|12000|28.03.2027|26.09.2027|30.04.2027|31|90001001|2|1; 2|SDE|12000|28.03.2027|26.09.2027|30.04.2027|31|90001002|1|1";

TEST_CASE("obligation batch: stores each period once, and only for the user's faculty") {
  // Study 7 is given the same beginning and an active state, yet only two fees may come out, both
  // for faculty 90010.
  FeeHouse house(Begun(1, "15.09.2021") + Begun(2, "15.09.2021") + Begun(7, "15.09.2021") +
                 "update STUDIUM set SSTAV = 'S' where SIDENT = 7");
  CHECK(RunObligationBatch().Stored == 2);
  CHECK(house.All(kStored) == kBothFees);
  CHECK(house.All("select distinct FAKULTA from POPLATKY where ID > 2") == "90010");
  // A second run over the same data must find the periods already charged and add nothing.
  CHECK(RunObligationBatch().Stored == 0);
  // In June the next half-year comes up. The leave of the first student is marked as not valid and
  // changes nothing. The leave of the second is valid and begins on 27.09.2027, the very first day
  // of the new period, which is enough to spare him.
  house.SetNow("2027-06-01 08:00:00");
  house.Run(
      "insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO, PLATNY) values (1000001, '01.01.2027', '01.01.2030', 'N');"
      "insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO, PLATNY) values (1000002, '27.09.2027', '01.01.2030', 'A')");
  CHECK(RunObligationBatch().Stored == 1);
  CHECK(house.Rows(kStored)[1] == "1|SDE|12000|27.09.2027|27.03.2028|29.10.2027|31|90001001|1|1");
}

TEST_CASE(
    "obligation batch: who has paid at a study that he was transferred from, once or twice, does not pay for the same days again") {
  // The transfers form a chain: study 3 went into 5 and 5 into 1, while 4 went straight into 2.
  // The fees at 3 and 4 both run until 02.04.2027, but the one at 4 was returned in full.
  FeeHouse house(Begun(1, "15.09.2021") + Begun(2, "15.09.2021") + R"(
    delete from POPLATKY;
    update STUDIUM set SSTAV = 'Z' where SIDENT in (3, 4, 5);
    insert into HIST (HTAB, HTYP, HIDENT, HDATUM, HINFO, HPOZN) values ('S', '*', 5, '01.11.2026', '3', 'Převod z progr: B');
    insert into HIST (HTAB, HTYP, HIDENT, HDATUM, HINFO, HPOZN) values ('S', '*', 1, '01.12.2026', '5', 'Převod z progr: B');
    insert into HIST (HTAB, HTYP, HIDENT, HDATUM, HINFO, HPOZN) values ('S', '*', 2, '01.12.2026', '4', 'Převod z progr: B');
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, UHRAZENO, PLATNOSTOD, PLATNOSTDO)
      values (3, 'SDE', 'F', 12000, 12000, '01.11.2026', '02.04.2027');
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, UHRAZENO, VRCASTKA, PLATNOSTOD, PLATNOSTDO)
      values (4, 'SDE', 'F', 12000, 12000, 12000, '01.11.2026', '02.04.2027'))");
  const QString charged = "select PIDENT, to_char(PLATNOSTOD, 'DD.MM.YYYY') from POPLATKY where PIDENT < 3 order by 1";
  RunObligationBatch();
  // Study 1 is charged from the day after 02.04.2027, so the payment was found two transfers back.
  // The returned payment covers nothing, and study 2 is charged from 28.03.2027.
  CHECK(house.All(charged) == "1|03.04.2027; 2|28.03.2027");
  house.Run(R"(
    delete from POPLATKY where PIDENT < 3;
    insert into POPREZKUM (POPID, DROZHODNUTI, ROZREKTORA) select ID, '20.12.2026', 'P' from POPLATKY where PIDENT = 4)");
  RunObligationBatch();
  CHECK(house.All(charged) == "1|03.04.2027; 2|03.04.2027");  // his was returned because he was let off
  // Some installations only know that it was paid.
  house.Run(
      "delete from POPLATKY where PIDENT < 3; update POPLATKY set UHRAZENO = null, SP1STAV = 'Z' where PIDENT = 3");
  RunObligationBatch();
  CHECK(house.All(charged) == "1|03.04.2027; 2|03.04.2027");
  // What had begun before the transfer is still owed there, what begins after it is not.
  for (const auto& [ended, since] : { std::pair("01.12.2026", "03.04.2027"), { "31.10.2026", "28.03.2027" } }) {
    // The unpaid fee at study 4 begins on 01.11.2026. If that study ended on 01.12.2026 the fee
    // stands and its days are covered; if it ended on 31.10.2026 they are not. The decision is
    // deleted first, because it alone would already count the days as covered.
    house.Run(QString(R"(
      delete from POPLATKY where PIDENT < 3;
      delete from POPREZKUM;
      update STUDIUM set SDSTAV = '%1' where SIDENT = 4;
      update POPLATKY set STAV = 'S', UHRAZENO = null, VRCASTKA = null where PIDENT = 4)")
                  .arg(ended));
    RunObligationBatch();
    CHECK(house.All(charged) == "1|03.04.2027; 2|" + QString(since));
  }
}

TEST_CASE("obligation batch: whose study ends during the run owes nothing") {
  FeeHouse house(Begun(1, "15.09.2021") + Begun(2, "15.09.2021"));
  // Ends study 2 from within the batch, through its progress callback. The batch therefore has to
  // look at the state again after that call and not rely on what it had read before. Returning
  // true lets the run go on, and repeating the update does no harm.
  const auto end = [&](const QString&) {
    house.Run("update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-12-01' where SIDENT = 2");
    return true;
  };
  CHECK(RunObligationBatch({ .Progress = end }).Stored == 1);
  CHECK(house.All("select PIDENT from POPLATKY where ID > 2") == "1");
}

TEST_CASE("obligation batch: whichever statement fails, no fee is doubled, bare or without its symbols") {
  // Exempts the studies above 2, so that the expected text needs to know only the fees of studies
  // 1 and 2.
  FeeHouse house(Begun(1, "15.09.2021") + Begun(2, "15.09.2021") +
                 "update STUDIUM set SNEPOPLATKY = 'A' where SIDENT > 2");
  ShownMessages said;
  // Round n makes the n-th statement of the batch fail. The loop has no fixed end: it stops at the
  // first n that the batch does not reach, so statements added to the batch later are tried as
  // well.
  for (int n = 1;; ++n) {
    CAPTURE(n);
    {
      // The inner block ends the failure before the batch runs again; without it the repairing run
      // would fail, too.
      const FailingStatement failing(house, n);
      Refusal([] { RunObligationBatch(); });
      if (!failing.Reached()) break;
    }
    // The undisturbed run has to complete whatever the broken one left, without storing a second
    // fee for the same period.
    RunObligationBatch();
    // Which of the two gets which PORADI may depend on where the first run broke off, so the
    // column is blanked to 0 on both sides. The tail "90001001|2|1;" becomes "90001001|0|1;" and
    // "90001002|1|1" becomes "90001002|0|1". The next check then asks for two different values.
    CHECK(house.All(QString(kStored).replace("PORADI", "0")) ==
          QString(kBothFees).replace("|2|1;", "|0|1;").replace("2|1|1", "2|0|1"));
    CHECK(house.Value("select count(distinct PORADI) from POPLATKY") == "2");
    // Puts the tables back, so that the next n meets the same start as the first.
    house.Run("delete from POPLATKY where ID > 2; delete from POPSIMSA");
  }
}

TEST_CASE("obligation batch: a parent pays nothing from his leave on, and fees that are no longer owed are named") {
  // The fee would begin on 28.03.2027. The first leave covers that day, so nothing is charged; the
  // second begins on 01.07.2027, when the fee is already running. The old entry in POPCHYBY has no
  // cause any more, and the run must remove it.
  FeeHouse house(Begun(1, "15.09.2021") + Begun(2, "15.09.2021") + R"(
    insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO, PLATNY) values (1000001, '01.12.2026', '30.06.2027', 'A');
    insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO, PLATNY) values (1000002, '01.07.2027', '30.06.2030', 'A');
    insert into POPCHYBY (IDSTUD, POLOZKA, CHYBA, DT) values (2, 'VARS/SPECSYMB', 'mended since', '01.12.2026'))");
  const QString problems = "select IDSTUD, CHYBA from POPCHYBY order by 1";
  CHECK(RunObligationBatch().Stored == 1);
  CHECK(house.All("select PIDENT from POPLATKY where ID > 2") == "2");
  CHECK(house.All(problems) == "");
  // Moves the beginning after the fee has been stored. Four years from 15.09.2023 end on
  // 14.09.2027, and the leave of 1096 days, from 01.07.2027 to 30.06.2030, carries that to
  // 14.09.2030. The stored fee is thus too early; it is reported, not withdrawn.
  house.Run(Begun(2, "15.09.2023"));
  CHECK(RunObligationBatch().Problems);
  CHECK(house.All(problems) ==
        "2|neuhrazený poplatek na období od 28.03.2027 by se teď nevyměřil: povinnost vzniká až 14.09.2030");
  house.Run("update POPLATKY set STAV = 'F', UHRAZENO = ACASTKA where ID > 2");
  RunObligationBatch();
  // The leading "|" matters: "neuhrazený" contains "uhrazený", so without it the text for an
  // unpaid fee would match as well.
  CHECK(house.All(problems).contains("|uhrazený poplatek na období od 28.03.2027 by se teď nevyměřil: povinnost"));
  house.Run("update POPLATKY set STAV = 'S', UHRAZENO = 0 where ID > 2");
  // The summary shown to the user has to contain the name of a filter kept in FF, and the SQL of
  // that filter has to find the student concerned. Rewording the summary or renaming the filter on
  // its own breaks this.
  const QVariant named = Value("select SQL from FF where TYP = 'F' and instr(:SUMMARY, NAZEV) > 0",
                               { { "SUMMARY", kObligationProblems } });
  CHECK(house.All("select SIDENT from STUD where " + named.toString()) == "2");
  // Two separate grounds lead to the same message. The second script takes back the first flag, so
  // that the form of financing is tested alone.
  for (const char* exempt :
       { "SNEPOPLATKY = 'A'", "SNEPOPLATKY = 'N', SFINANCE = '6', SDFINANCE = date '2026-12-01'" }) {
    house.Run(QString("update STUDIUM set %1 where SIDENT = 2").arg(exempt));
    RunObligationBatch();
    CHECK(house.All(problems).startsWith(
        "2|neuhrazený poplatek na období od 28.03.2027 by se teď nevyměřil: student tyto"));
  }
  house.Run("update POPLATKY set STAV = 'F', UHRAZENO = ACASTKA where ID > 2");
  RunObligationBatch();
  CHECK(
      house.All(problems).startsWith("2|uhrazený poplatek na období od 28.03.2027 by se teď nevyměřil: student tyto"));
  house.Run("update POPLATKY set STAV = 'S', UHRAZENO = 0 where ID > 2");
  house.Run("update STUDIUM set SFINANCE = '1' where SIDENT = 2");
  // An interruption leaves the fee to the clerk, who must hear of it, unless it ends before.
  for (const auto& [until, type] : { std::pair("2027-03-20", "A"), { "2027-09-30", "M" } }) {
    // An interruption until 20.03.2027 is over before the fee begins on 28.03., and its type stays
    // "A". One until 30.09.2027 covers that day and turns the type into "M".
    house.Run("update STUDIUM set SSTAV = 'P', SDSTAV = date '2027-03-01', SDOSTAV = date '" + QString(until) +
              "' where SIDENT = 2");
    CheckInstalments();
    CHECK(house.All("select SP1TYP from POPLATKY where ID > 2") == type);
  }
  // Still works on the interruption until 30.09.2027, which the last round of the loop has left.
  RunObligationBatch();
  CHECK(house.All(problems).contains("od 28.03.2027 by se teď nevyměřil: studium je na jeho začátku přerušeno"));
  // Also after the return, unless he studies for a part of the period.
  house.Run(
      "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (2, 'S', 'S', 'P', date '2027-03-01');"
      "update STUDIUM set SSTAV = 'S', SDOSTAV = null where SIDENT = 2");
  // The period ends on 26.09.2027. A return on 01.10. leaves no day of study in it, so the fee is
  // named; a return on 01.09. leaves some, and the fee is owed. Only the first pair spells out its
  // type, because the braced one after it takes the type from there.
  for (const auto& [since, named] : { std::pair("2027-10-01", true), { "2027-09-01", false } }) {
    house.Run("update STUDIUM set SDSTAV = date '" + QString(since) + "' where SIDENT = 2");
    RunObligationBatch();
    CHECK(house.All(problems).contains("by se teď nevyměřil: studium bylo po celé toto období přerušeno") == named);
  }
  // Goes back to a running interruption and drops its history row, so that the paid fee is tested
  // against the present state alone.
  house.Run(
      "delete from HIST where HPODTYP = 'P' and HIDENT = 2;"
      "update STUDIUM set SSTAV = 'P', SDSTAV = date '2027-03-01', SDOSTAV = date '2027-09-30' where SIDENT = 2");
  house.Run("update POPLATKY set STAV = 'F', UHRAZENO = ACASTKA where ID > 2");
  RunObligationBatch();
  CHECK(house.All(problems).contains("|uhrazený poplatek na období od 28.03.2027 by se teď nevyměřil: studium je"));
  house.Run("update POPLATKY set STAV = 'S', UHRAZENO = 0 where ID > 2");
  // An end on 10.03.2027 lies before the beginning of the fee and brings a message of its own.
  house.Run("update STUDIUM set SSTAV = 'Z', SDSTAV = date '2027-03-10' where SIDENT = 2");
  RunObligationBatch();
  CHECK(house.All(problems).startsWith("2|neuhrazený poplatek na období od 28.03.2027 začíná až po konci studia"));
  // The fee in state "K" points to fee 1 as the whole it belongs to. While the whole is open the
  // part is named; once the whole is paid it is not, although the part's own state has not
  // changed.
  for (const auto& [whole, named] : { std::pair("S", true), { "F", false } }) {  // as a part of a consolidation fee
    house.Run(QString("update POPLATKY set STAV = 'K', KONSOLIDACE_ID = 1 where ID > 2;"
                      "update POPLATKY set TYP = 'XKONSOL', STAV = '%1' where ID = 1")
                  .arg(whole));
    RunObligationBatch();
    CHECK(house.All(problems).startsWith("2|neuhrazený poplatek na období od 28.03.2027 začíná až po") == named);
  }
  // A void fee is no longer claimed, so there is nothing left to name.
  house.Run("update POPLATKY set STAV = 'N' where ID > 2");
  RunObligationBatch();
  CHECK(house.All(problems) == "");
}

TEST_CASE("obligation batch: who is planned to interrupt is charged for nothing that begins in the interruption") {
  // Only a planned interruption that covers 28.03.2027 spares the student. One that is over on
  // 20.03. does not, nor does a planned change to "A" or "S". The plan in BUDSSTAV has no end and
  // counts as lasting.
  const std::pair<const char*, const char*> plans[] = {
    { "update STUDIUM set SNSTAV = 'P', SDNSTAV = '01.02.2027', SDONSTAV = '30.09.2027' where SIDENT = 1", "2" },
    { "update STUDIUM set SNSTAV = 'P', SDNSTAV = '01.02.2027', SDONSTAV = '20.03.2027' where SIDENT = 1", "1; 2" },
    { "update STUDIUM set SNSTAV = 'A', SDNSTAV = '01.02.2027' where SIDENT = 1", "1; 2" },
    { "update STUDIUM set SNSTAV = 'S', SDNSTAV = '01.02.2027' where SIDENT = 1", "1; 2" },
    { "insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD) values (1, 1, 'P', '01.02.2027')", "2" },
  };
  for (const auto& [plan, charged] : plans) {
    CAPTURE(plan);
    FeeHouse house(Begun(1, "15.09.2021") + Begun(2, "15.09.2021") + plan);
    RunObligationBatch();
    CHECK(house.All("select PIDENT from POPLATKY where ID > 2 order by 1") == charged);
    // The planned day has passed by one day and the state is unchanged: the plan still holds. A
    // month after it, below, the plan is disregarded and the fee is charged.
    house.SetNow("2027-02-02 08:00:00");  // not advanced yet
    RunObligationBatch();
    CHECK(house.All("select distinct PIDENT from POPLATKY where ID > 2 order by 1") == charged);
    house.SetNow("2027-03-02 08:00:00");  // he goes on all the same
    RunObligationBatch();
    CHECK(house.All("select distinct PIDENT from POPLATKY where ID > 2 order by 1") == "1; 2");
  }
}

TEST_CASE("obligation batch: who interrupts or is a parent after his fee has begun still owes it") {
  FeeHouse house(Begun(2, "20.03.2023"));
  // Each call adds to what the calls before it left, so their order cannot be changed. The clock
  // is set before the data, and the batch sees both.
  const auto problems = [&](const char* now, const char* since) {
    house.SetNow(now);
    house.Run(since);
    RunObligationBatch();
    return house.All("select CHYBA from POPCHYBY where IDSTUD = 2");
  };
  // Stores the fee from 28.03.2027 that the following steps try to upset.
  CHECK(problems("2026-12-21 08:00:00", "delete from HIST where HIDENT = 2") == "");
  // The interruption begins on 01.05.2027, after the fee has. The row in HIST keeps the earlier
  // state, whose first day the update overwrites in STUDIUM.
  CHECK(problems("2027-08-01 08:00:00", R"(
    insert into HIST (HTAB, HTYP, HPODTYP, HIDENT, HDATUM) values ('S', 'S', 'S', 2, '20.03.2023');
    update STUDIUM set SSTAV = 'P', SDSTAV = '01.05.2027', SDOSTAV = '30.09.2027' where SIDENT = 2)") == "");
  CHECK(problems("2027-11-01 08:00:00", R"(
    insert into HIST (HTAB, HTYP, HPODTYP, HIDENT, HDATUM) values ('S', 'S', 'P', 2, '01.05.2027');
    update STUDIUM set SSTAV = 'S', SDSTAV = '01.10.2027', SDOSTAV = null where SIDENT = 2)") == "");
  CHECK(problems("2027-12-01 08:00:00", R"(
    insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO, PLATNY) values (1000002, '05.10.2027', '20.10.2027', 'A'))") == "");
  // With the interruption moved back to 01.02.2025 a long stretch before the fee no longer counts
  // as study. The obligation then arises after 28.03.2027, and the same fee is suddenly too early.
  CHECK(problems("2027-12-02 08:00:00", "update HIST set HDATUM = '01.02.2025' where HIDENT = 2 and HPODTYP = 'P'")
            .startsWith("neuhrazený poplatek na období od 28.03.2027 by se teď nevyměřil: povinnost vzniká až"));
  // He had paid for a half-year in which he came back. The clerk has heard of it during the interruption.
  CHECK(problems("2027-07-01 08:00:00", R"(
    delete from POPCHYBY; delete from OSOBA2RODIC; update POPLATKY set STAV = 'F', UHRAZENO = ACASTKA where PIDENT = 2;
    update HIST set HDATUM = '22.03.2027' where HIDENT = 2 and HPODTYP = 'P';
    update STUDIUM set SDSTAV = '01.06.2027' where SIDENT = 2)") == "");
}

TEST_CASE(
    "obligation batch: the days that a student may still study for nothing are left to him after an interruption or a leave") {
  // Four years from 20.01.2023 end on 19.01.2027. Away from 01.12.2026 to 31.03.2027 makes 121
  // days, which leads to 20.05.2027; the leave of the same length comes out one day later. The
  // first script needs its HIST row because it overwrites the day on which the active state began.
  const std::pair<const char*, const char*> cases[] = {
    { "update STUDIUM set SSTAV = 'P', SDSTAV = '01.12.2026', SDOSTAV = '31.03.2027' where SIDENT = 2;"
      "insert into HIST (HTAB, HTYP, HPODTYP, HIDENT, HDATUM) values ('S', 'S', 'S', 2, '20.01.2023')",
      "20.05.2027" },
    { "insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO, PLATNY) values (1000002, '01.12.2026', '31.03.2027', 'A')",
      "21.05.2027" },
  };
  for (const auto& [away, begins] : cases) {
    FeeHouse house(Begun(2, "20.01.2023") + away);
    // The computed day must be the same at both times, but in December it is still too far off for
    // a fee to be stored. By February it is near enough.
    for (const auto& [now, charged] : { std::pair("2026-12-28 08:00:00", ""), { "2027-02-10 08:00:00", begins } }) {
      house.SetNow(now);
      TStudP study = LoadFeeStudyData(2);
      int lastErrorStudy = 0;
      ComputeObligation(study, lastErrorStudy);
      CHECK(study.OwesFrom.toString("dd.MM.yyyy") == begins);
      RunObligationBatch();
      CHECK(house.All("select to_char(PLATNOSTOD, 'DD.MM.YYYY') from POPLATKY where ID > 2 and PIDENT = 2") == charged);
    }
    // During the absence the batch must not report the fee that it has itself stored.
    house.SetNow("2027-03-20 08:00:00");
    RunObligationBatch();
    CHECK(house.All("select CHYBA from POPCHYBY where IDSTUD = 2") == "");
  }
}

// A period of the first study.
static QString InRegister(const char* from, const char* until, const char* kind = "S") {
  // Takes person, faculty, programme and enrolment from study 1, so the row belongs to that very
  // study, and Begun has to run before it. The two dates are pasted in as SQL, not as quoted text,
  // because an open period needs a plain null.
  return QString(R"(
    insert into POPSIMS (RODC, PO_VSFAK, PO_STUPR, PO_DZAPIS, DZAHVETA, DUKOVETA, PRERUSENI, PO_STDOBSTUD, FINANC)
      select SRODC, SFAK, SSTUPR, SDSTUPR, %1, %2, '%3', 30, '1' from STUD where SIDENT = 1;)")
      .arg(from, until, kind);
}

TEST_CASE("obligation batch: a fee is owed also after the register has closed a period of the study") {
  FeeHouse house("delete from POPSIMS;" + Begun(1, "01.05.2023"));
  house.SetNow("2027-01-05 08:00:00");
  RunObligationBatch();
  // Splits the study into a closed period and an open one that follows it without a gap. If the
  // closed one were taken for a separate, earlier study, its days would count twice and the stored
  // fee would look wrong.
  house.Run(InRegister("date '2023-05-01'", "date '2026-08-31'") + InRegister("date '2026-09-01'", "null"));
  RunObligationBatch();
  CHECK(house.All("select to_char(PLATNOSTOD, 'DD.MM.YYYY') from POPLATKY where ID > 2 and PIDENT = 1") ==
        "30.04.2027");
  CHECK(house.All("select CHYBA from POPCHYBY where IDSTUD = 1") == "");
}

TEST_CASE("obligation rule: a parental leave is no study, also where the register has closed its days") {
  // The leave from 01.03.2023 to 28.02.2024 lies within a period that the register shows as study.
  // Marked valid it moves the day by a year, from 03.04.2027 to 03.04.2028; marked "N" it has no
  // effect.
  for (const auto& [leave, since] : { std::pair("N", "03.04.2027"), { "A", "03.04.2028" } }) {
    FeeHouse house(Begun(1, "01.10.2022") + QString(R"(
      delete from POPSIMS;
      update STUDIUM set SDSTAV = '01.01.2026' where SIDENT = 1;
      insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO, PLATNY) values (1000001, '01.03.2023', '28.02.2024', '%1'))")
                                                .arg(leave));
    // The middle period is the interruption, kind "P", between two periods of study.
    house.Run(InRegister("date '2022-10-01'", "date '2025-06-30'") +
              InRegister("date '2025-07-01'", "date '2025-12-31'", "P") + InRegister("date '2026-01-01'", "null"));
    TStudP study = LoadFeeStudyData(1);
    int lastErrorStudy = 0;
    ComputeObligation(study, lastErrorStudy);
    CHECK(study.vznik.toString("dd.MM.yyyy") == since);
  }
}

TEST_CASE("fee checks: an end that is taken back while they run voids no fee") {
  FeeHouse house("delete from POPLATKY; update STUDIUM set SSTAV = 'Z', SDSTAV = '01.12.2026' where SIDENT in (1, 2)");
  // Fee 10 goes to study 1 and fee 11 to study 2.
  for (const int fee : { 10, 11 }) house.AddFee(fee, fee - 9, "SDE", "500");
  house.Run("update POPLATKY set PLATNOSTOD = '01.03.2027'");
  // Both studies have ended before their fees begin, so both fees would be voided. The callback
  // makes study 2 active again during the check, which must therefore read the state anew before
  // it voids: only fee 10 becomes "N".
  CheckInstalments([&](const QString&) {
    house.Run("update STUDIUM set SSTAV = 'S' where SIDENT = 2");
    return true;
  });
  CHECK(house.All("select ID, STAV from POPLATKY order by 1") == "10|N; 11|S");
}

TEST_CASE(
    "obligation batch: a fee that was paid for the time after the end of the study, or for a leave, is named until it is settled") {
  FeeHouse house("delete from POPLATKY;" + Begun(1, "15.09.2021") + Begun(2, "15.09.2021"));
  REQUIRE(RunObligationBatch().Stored == 2);
  house.Run(R"(
    update POPLATKY set STAV = 'F', SP1STAV = 'Z', UHRAZENO = ACASTKA;
    update STUDIUM set SSTAV = 'Z', SDSTAV = '21.12.2026' where SIDENT = 1)");
  // The first 41 characters reach just to the end of the date. The reason that follows is not the
  // matter of this test.
  const QString problems = "select IDSTUD, substr(CHYBA, 1, 41) from POPCHYBY order by 1";
  CHECK(RunObligationBatch().Problems);
  CHECK(house.All(problems) == "1|uhrazený poplatek na období od 28.03.2027");
  // Voiding a paid fee is only half of it: CheckRefunds then enters the 12000 to be returned, and
  // after that the batch has nothing more to name for this student.
  house.Run("update POPLATKY set STAV = 'N' where PIDENT = 1");
  CheckRefunds();
  CHECK(house.All("select PIDENT, VRCASTKA from POPLATKY order by PIDENT") == "1|12000; 2|");
  RunObligationBatch();
  CHECK(house.All(problems) == "");
  house.Run(
      "insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO, PLATNY) values (1000002, '01.03.2027', '30.06.2027', 'A')");
  RunObligationBatch();
  CHECK(house.All(problems) == "2|uhrazený poplatek na období od 28.03.2027");
}

TEST_CASE("obligation batch: what was let off or cancelled by a decision is not computed again") {
  // State of the fee, decision, and how many fees the next run stores. Only a void fee with
  // decision "X" is charged again; with "P" or "Z" its period stays closed.
  const std::tuple<const char*, const char*, int> cases[] = {
    { "N", "P", 0 }, { "N", "Z", 0 }, { "V", "P", 0 }, { "N", "X", 1 }, { "O", "P", 0 }
  };
  for (const auto& [state, decision, stored] : cases) {
    CAPTURE(state);
    CAPTURE(decision);
    FeeHouse house("delete from POPLATKY; delete from POPREZKUM;" + Begun(1, "15.09.2021") + Begun(2, "15.09.2021"));
    REQUIRE(RunObligationBatch().Stored == 2);
    house.Run(QString(R"(
      update POPLATKY set STAV = '%1' where PIDENT = 1;
      insert into POPREZKUM (ID, POPID, DROZHODNUTI, ROZREKTORA)
        select 1, ID, '20.12.2026', '%2' from POPLATKY where PIDENT = 1)")
                  .arg(state, decision));
    CHECK(RunObligationBatch().Stored == stored);
  }
}

TEST_CASE("obligation batch: a fee that was cancelled for its wrong period lets nobody off the days of the right one") {
  // The cancelled fee began on 30.04.2027. With the study begun on 01.07.2023 the right day is
  // 30.06.2027. The interruption from 01.03. to 30.04.2027 has 61 days and leads to the same day.
  // The other two cases bring no new fee.
  const std::tuple<const char*, QString, const char*> cases[] = {
    { "nothing was corrected", "", "" },
    { "he has interrupted since", R"(
        insert into HIST (HTAB, HTYP, HPODTYP, HIDENT, HDATUM) values ('S', 'S', 'S', 1, '01.05.2023');
        insert into HIST (HTAB, HTYP, HPODTYP, HIDENT, HDATUM) values ('S', 'S', 'P', 1, '10.01.2027');
        update STUDIUM set SDSTAV = '10.02.2027' where SIDENT = 1)",
      "" },
    { "his study began later", Begun(1, "01.07.2023"), "30.06.2027" },
    { "he interrupts at its beginning", R"(
        insert into HIST (HTAB, HTYP, HPODTYP, HIDENT, HDATUM) values ('S', 'S', 'S', 1, '01.05.2023');
        update STUDIUM set SSTAV = 'P', SDSTAV = '01.03.2027', SDOSTAV = '30.04.2027' where SIDENT = 1)",
      "30.06.2027" },
  };
  for (const auto& [name, correction, charged] : cases) {
    CAPTURE(name);
    FeeHouse house("delete from POPLATKY; delete from POPREZKUM;" + Begun(1, "01.05.2023"));
    house.SetNow("2027-01-05 08:00:00");
    RunObligationBatch();
    REQUIRE(house.All("select to_char(PLATNOSTOD, 'DD.MM.YYYY') from POPLATKY where PIDENT = 1") == "30.04.2027");
    house.Run(R"(
      update POPLATKY set STAV = 'N' where PIDENT = 1;
      insert into POPREZKUM (ID, POPID, DROZHODNUTI, ROZREKTORA)
        select 1, ID, '15.02.2027', 'Z' from POPLATKY where PIDENT = 1;)" +
              correction);
    // The second run a month later must neither add a fee nor lose the new one. The query asks for
    // state "S" because the cancelled fee is still in the table.
    for (const char* now : { "2027-03-05 08:00:00", "2027-04-05 08:00:00" }) {
      house.SetNow(now);
      RunObligationBatch();
      CHECK(house.All("select to_char(PLATNOSTOD, 'DD.MM.YYYY') from POPLATKY where PIDENT = 1 and STAV = 'S'") ==
            charged);
    }
  }
}

TEST_CASE("obligation batch: problems are recorded, and reference numbers go on") {
  FeeHouse house(Begun(1, "15.09.2021") + Begun(2, "15.09.2021"));
  // The test body starts afresh for each subcase, so the deletions here do not reach the reference
  // numbers below.
  SUBCASE("no price, no symbol") {
    house.Run("update POTYPX set VARS = null; update POPCENY set VARSYMB = null");
    CHECK(RunObligationBatch().Problems);
    house.Run("delete from POPLATKY; delete from POPCENY");
    CHECK(RunObligationBatch().Stored == 0);
    CHECK(house.All("select distinct IDSTUD, POLOZKA from POPCHYBY order by 1, 2") ==
          "1|CASTKA/VARS; 1|VARS/SPECSYMB; 2|CASTKA/VARS; 2|VARS/SPECSYMB");
  }
  SUBCASE("reference numbers") {
    InstallationCode = Settings().InstallationE;
    // The highest number in use is 41, so the two new fees get 42 and 43. Eleven characters cover
    // the number and the year with both slashes.
    house.Run("update POPCENY set FAK = '90010'; update POPLATKY set CISJED = '00041/2026/X' where ID = 1");
    RunObligationBatch();
    CHECK(house.All("select substr(CISJED, 1, 11) from POPLATKY where ID > 2 order by ID") ==
          "00042/2026/; 00043/2026/");
  }
}

TEST_CASE("relief: a failed study before the bachelor's one is excused") {
  const char* const dita = "0151099410";
  // The failed study ends on 30.06.2020 in both cases and lasts 304 days or 72. The longer one
  // leads to a full waiver, with 0 left to pay, the shorter one to a reduction to 8000.
  const std::pair<const char*, const char*> cases[] = { { "01.09.2019", "A|A|A|N|0" },
                                                        { "20.04.2020", "A|N|N|A|8000" } };
  for (const auto& [failedSince, relief] : cases) {
    FeeHouse house(Begun(4, "01.03.2024") + "delete from STUDIUM where SIDENT = 6;" +
                   Registered(dita, failedSince, "30.06.2020", "2") +
                   Registered(dita, "01.09.2021", "01.02.2024", "1"));
    // The batch runs twice on purpose: the query must still give a single row, so the second run
    // may not decide again.
    RunObligationBatch();
    RunObligationBatch();
    CHECK(
        house.All(
            "select POD2B, POD2C3, PROMINUTI, SNIZENI, u.CASTKA from POPULEVY u join POPLATKY on ID = IDROZHODNUTI") ==
        relief);
  }
}

TEST_CASE("checks of fees: reminders, void periods, refunds and two instalments") {
  FeeHouse house;
  // Day sent, day delivered, and the state expected. Once a reminder counts, the age of its
  // delivery moves the state on: "R" after 3 days, empty after 12, "B" after 20. A reminder sent
  // 22 days ago came before the fee was due and is treated as if none had been sent.
  const std::tuple<const char*, const char*, const char*> reminders[] = { { "null", "null", "Y" },
                                                                          { "sysdate - 22", "sysdate - 20",
                                                                            "Y" },  // before the fee was due
                                                                          { "sysdate - 21", "null", "O" },
                                                                          { "sysdate - 21", "sysdate - 3", "R" },
                                                                          { "sysdate - 21", "sysdate - 12", "" },
                                                                          { "sysdate - 21", "sysdate - 20", "B" } };
  house.AddFee(10, 1, "SDE", "100.01");
  for (const auto& [sent, delivered, state] : reminders) {
    house.Run(QString("update POPLATKY set SP1VYZVAODES = %1, SP1VYZVADORU = %2 where ID = 10").arg(sent, delivered));
    CheckInstalments();
    CHECK(house.Fee(10, "SP1STAVPOV") == state);
  }
  house.AddFee(11, 6, "SDE", "500");
  house.Run("update POPLATKY set SP1STAV = 'Z', SP1SPLACENO = sysdate where ID = 11");
  // The order matters: the first check voids the paid fee 11, and the second then enters its 500
  // as a refund. Fee 10 stays as it was.
  CheckInstalments();
  CheckRefunds();
  CHECK(house.All("select STAV, VRCASTKA from POPLATKY where ID >= 10 order by ID") == "S|; N|500");
  SplitIntoTwoInstalments(10);
  // An amount that cannot be halved evenly leaves the odd hundredth in the first instalment:
  // 100.01 gives 50.01 and 50.
  CHECK(house.Fee(10, "SP1CASTKA, SP2CASTKA, to_char(SP2SPLATNOSTR, 'DD.MM.')") == "50.01|50|28.02.");
  CHECK(Refusal([] { SplitIntoTwoInstalments(10); }).startsWith("Nelze rozložit."));
  house.AddFee(12, 1, "SDE", "500");
  house.Run("update POPLATKY set STAV = 'F', SP1STAV = 'Z', SP1SPLACENO = '01.12.2026', SP1BANID = '1' where ID = 12");
  CHECK(Refusal([] { SplitIntoTwoInstalments(12); }).startsWith("Nelze rozložit."));
  // The refusal must leave the paid fee untouched, with no second instalment begun.
  CHECK(house.Fee(12, "STAV, SP1STAV, SP2CASTKA") == "F|Z|");
  // With this switch on, the fee of type SDA is divided into rows of POPSPLATKY and its own
  // SP2CASTKA stays empty. The refusal of a second split therefore cannot rest on that column
  // alone.
  house.Switch(15010, 1);
  house.AddFee(13, 1, "SDA", "500.01");
  SplitIntoTwoInstalments(13);
  CHECK(house.All(
            "select CASTKA, to_char(DSPLATNOSTI, 'DD.MM.') from POPSPLATKY where IDPOP = 13 order by DSPLATNOSTI") ==
        "250.01|30.11.; 250|30.05.");
  CHECK(house.Fee(13, "SP1TYP, SP2CASTKA") == "A|");
  CHECK(Refusal([] { SplitIntoTwoInstalments(13); }).startsWith("Nelze rozložit."));
}
