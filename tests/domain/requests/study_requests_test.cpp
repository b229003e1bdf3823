/*
 * Checks which open or granted requests of a study hold back a bulk command, and with what
 * explanation. Each case is a piece of SQL that creates one situation, together with the reason
 * expected for three kinds of treatment. The loop builds a new database for each case, asks
 * WhyRequestComesFirst for study 1 three times and compares the endings.
 */
#include "domain/requests/study_requests.h"

#include <doctest/doctest.h>

#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "test_house.h"

// On 21 December, for study 1, which studies since 15 September.
TEST_CASE("a request comes before a bulk command while it waits, or is granted and not entered in the study") {
  // Begins with a semicolon because it is appended to another statement. Its row refers to request
  // 9, the id that asked always uses.
  const QString course = ";insert into XPOVINN (ID, SIDENT, ID_ZADOSTI, PREVOD) values (1, 1, 9, 'A')",
                waits = "ještě není vyřízená", missing = "ve studiu zatím není zadaná";
  // The four values are TYP, STAV, VYSLEDEKF and VYSLEDEKR, in that order. The remaining columns
  // are fixed, and cases that need other dates append an update.
  const auto asked = [&](const QString& values) {
    return "insert into SPREZKUMY (ID, IDENT, OBDRZENO, DVYRIZENI, TYP, STAV, VYSLEDEKF, VYSLEDEKR)"
           " values (9, 1, date '2026-12-01', date '2026-12-10', " +
           values + ")";
  };
  // The granted request that most later cases vary by one detail, so the difference in the
  // expected reasons can be put down to that detail.
  const QString interruption = asked("'C', '2', 'V', 'X'");
  // Left open at the end: a case completes it with the type and the two days of the stay.
  const QString stay = "insert into STAZ2STUD (ID, SIDENT, ZADOST, DOD, DDO) values (9, 1, ";
  // A field left out stays empty and means that the request does not stand in the way of that
  // command. For example, the waiting request of type 'I' expects an empty text for
  // MissedEnrolment but a reason for Failed and NeverCame.
  const struct {
    QString Rows, MissedEnrolment = {}, Failed = {}, NeverCame = {};
  } cases[] = {
    { asked("'C', '1', 'X', 'X'"), waits, waits, waits },
    { interruption, missing, missing, missing },
    { asked("'C', '2', 'N', 'X'") },
    { asked("'C', '9', 'V', 'X'") },
    { asked("'C', '13', 'X', 'X'") },
    { asked("'C', '0', 'X', 'X'") +  // by the web, and nobody has opened it
          ";update SPREZKUMY set OBDRZENO = null, DVYRIZENI = null, DSTAV = date '2026-12-18' where ID = 9",
      waits, waits, waits },
    { asked("'C', '3', 'N', 'X'"), waits, waits, waits },  // he appealed against the refusal
    { asked("'C', '5', 'N', 'X'"), waits, waits, waits },  // and is to be decided anew
    { asked("'C', '5', 'V', 'X'"), missing, missing, missing },
    { asked("'C', '5', 'N', 'N'") },
    { asked("'C', '8', 'N', 'V'"), missing, missing, missing },
    { asked("'C', '4', 'N', 'X'") +
          ";update SPREZKUMY set OBDRZENO = date '2026-08-20', DVYRIZENI = date '2026-09-10', DSTAV = date '2026-10-05'",
      waits, waits, waits },
    // Granted before the summer, it begins with the academic year. Any other one was entered or forgotten by now.
    { interruption + ";update SPREZKUMY set DVYRIZENI = date '2026-06-25' where ID = 9", missing, missing, missing },
    { interruption + ";update SPREZKUMY set DVYRIZENI = date '2026-06-10' where ID = 9" },
    { interruption +
      ";update SPREZKUMY set DVYRIZENI = date '2026-09-10' where ID = 9; update STUDIUM set SSTAV = 'P'" },
    { asked("'C', '1', 'X', 'X'") + ";update SPREZKUMY set DVYRIZENI = date '2026-09-10' where ID = 9" },
    { interruption + ";update SPREZKUMY set IDENT = 2 where ID = 9" },
    { interruption + ";update STUDIUM set SDSTAV = date '2026-12-15'", missing, missing,
      missing },  // as after the advance
    { interruption +
      ";update STUDIUM set SDSTAV = date '2026-12-15'"
      ";insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (1, 'S', 'S', 'P', date '2026-12-05')" },
    { interruption + ";update STUDIUM set SNSTAV = 'P', SDNSTAV = date '2027-02-13'" },
    { interruption + ";update STUDIUM set SSTAV = 'P', SDSTAV = date '2026-12-15'" },
    { interruption + ";update STUDIUM set SSTAV = 'P'", missing, missing, missing },  // a longer one
    { asked("'PZ', '1', 'X', 'X'"), waits, waits, "" },
    { asked("'I', '1', 'X', 'X'"), "", waits, waits },
    { asked("'I', '2', 'V', 'X'") },
    { asked("'I', '2', 'V', 'X'") + course, "", missing, missing },
    { asked("'I', '8', 'N', 'V'") + course, "", missing, missing },  // by the rectorate
    { asked("'I', '8', 'V', 'N'") + course },
    { asked("'I', '2', 'V', 'X'") + course + ";update XPOVINN set XPOVINN = 'X1'" },
    { asked("'E', '1', 'X', 'X'") },
    { "insert into PRTYP (KOD, NAZEV, KMEN) values ('E7', 'stipendium', 'E1');" + asked("'E7', '1', 'X', 'X'") },
    { "update STUDIUM set SSTAV = 'P', SDZADOSTPOPRER = date '2026-12-10' where SIDENT = 1",
      "dne 10.12.2026 požádal/a o zápis po přerušení studia", "dne 10.12.2026 požádal/a o zápis po přerušení studia" },
    { "update STUDIUM set SSTAV = 'P', SDZADOSTPOPRER = date '2026-06-10' where SIDENT = 1" },
    { stay + "'S', date '2026-12-01', date '2027-01-31')", "", missing },
    { stay + "'S', date '2027-02-01', date '2027-06-30')" },
    { stay + "'U', date '2026-12-01', date '2027-01-31')" },
  };
  // The database is created anew for each case, and the requests, stays and history of the fixture
  // are deleted first, so the rows of the case are the only ones that can give a reason.
  for (const auto& one : cases) {
    CAPTURE(one.Rows);
    TestHouse house("delete from SPREZKUMY; delete from STAZ2STUD; delete from HIST;" + one.Rows);
    // Puts the former switches back at the end of each round, so they do not reach other tests.
    const QScopedValueRollback switches(FeatureFlags, QStringList{ "18681-0=A" });
    const std::pair<Treated, QString> expected[] = { { Treated::MissedEnrolment, one.MissedEnrolment },
                                                     { Treated::Failed, one.Failed },
                                                     { Treated::NeverCame, one.NeverCame } };
    for (const auto& [as, why] : expected) {
      const QString said = WhyRequestComesFirst(1, as);
      CAPTURE(int(as));
      // An empty expectation demands an empty answer; a plain endsWith would accept any text
      // there. Otherwise only the ending is compared, and the text before it is left open.
      CHECK_MESSAGE((why.isEmpty() ? said.isEmpty() : said.endsWith(why)), said);
    }
  }
}
