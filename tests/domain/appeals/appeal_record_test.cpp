/*
 * Checks the record of an appeal against the application it was made from: how it is created,
 * which later corrections it takes over, and when an appeal marked as late deserves another look.
 * The tests create records by CreateAppealRecord, change the application or the delivery behind
 * them, and read the result from the tables or from ValidAppeal and WhyPerhapsNotLate. Where the
 * order of events counts, the clock is moved between the hand-over and the correction.
 */
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/appeal_rules.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("appeal record: an application has one valid appeal, whatever was cancelled before") {
  TestHouse house(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, USKR, UFAK, UUJAKAADR, UPREZKUM, UPDPRIJETI)
    values (801, 1000007, '2027', '90010', '2', 'A', date '2026-12-10');
    insert into AUCHA (UIDENT, USKR, UFAK, UULICE) values (802, '2026', '90010', 'Archivní 2');
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPCJ) values (701, 801, '2027', 'A', 'ZRUSENE');
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPCJ) values (702, 801, '2026', 'N', 'LONI');
    insert into UZADOSTI (ID, UIDENT, TYP, CJZ) values (601, 801, 'P', 'UZ/1'), (602, 801, 'P', 'UZ/2'), (603, 801, 'M', 'UZ/3');
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, PRAVNIMOC)
    values (71, 801, 'ROZH', 'A'), (72, 801, 'ROZHUP', 'A'), (73, 803, 'ROZH', 'A'))");
  // Both older records are passed over: ZRUSENE is cancelled, and LONI, though not cancelled,
  // belongs to 2026 while the application is of 2027.
  CHECK(ValidAppeal("801").Empty());
  // The second round must find the record of the first and add nothing, which the single UZ/2 row
  // below confirms.
  for (int again = 0; again < 2; ++again) CreateAppealRecord(801);
  CreateAppealRecord(802);
  // Just 71 loses its mark. 72 is of another type, and 73 belongs to another application.
  CHECK(house.Rows("select PRAVNIMOC from DORUCOVANI where ID in (71, 72, 73) order by ID") ==
        QStringList{ "N", "A", "A" });  // the appeal came by post when the decision was marked
  // The number comes from request 602, the later of the two of type P; 603 is newer but of type M.
  CHECK(house.Rows("select UPSKR, UPCJ, UPTRVADR from UPREZKUM where UPUIDENT = 801 order by UPSKR, UPNEPLATNY") ==
        QStringList{ "2026|LONI|", "2027|ZRUSENE|", "2027|UZ/2|N" });
  CHECK(ValidAppeal("801")["UPCJ"].Text() == "UZ/2");
  // Application 802 exists in AUCHA alone, so the record can be made from there too, with its
  // street.
  CHECK(ValidAppeal("802")["UPULICE"].Text() == "Archivní 2");
  // 803 has a delivery but no application in either table, and that is an error, not an empty
  // record.
  CHECK_THROWS_AS(CreateAppealRecord(803), Error);

  // It went back to the faculty, which has handed it over again.
  house.Run(R"(
    update UPREZKUM set UPNEPLATNY = 'A', UPMTYPOSOBY = '2', UPMJMENOZAST = 'JUDr. Malá', UPMESTO = 'Brno', UPTRVADR = 'N'
     where UPCJ = 'UZ/2')");
  // The valid record is now cancelled, so a new one is made. It takes the representative's details
  // from the cancelled one, since neither the application nor ZRUSENE has them.
  CreateAppealRecord(801);
  QueryRows again = ValidAppeal("801");
  CHECK(again["UPMTYPOSOBY"].Text() + again["UPMJMENOZAST"].Text() + again["UPMESTO"].Text() == "2JUDr. MaláBrno");
}

// Four applications differ in what happens between hand-over and correction: 801 is left alone,
// 802 gets its own town and day, 803 is cancelled, and 804 is later given a later day instead of
// an earlier one.
TEST_CASE("appeal record: what is corrected after the hand-over counts, and what was entered for the appeal stays") {
  TestHouse house(R"(
    insert into OSOBA (OIDENT, OULICE, OCPORI, OMESTO, OPSC) select 50 + level, 'Dlouhá', '1', 'Brno', '60200' from DUAL connect by level <= 4;
    insert into PRIHLASKA (UIDENT, UOIDENT, USKR, UFAK, UPDPRIJETI)
    select 800 + level, 50 + level, '2027', '90010', date '2026-12-14' from DUAL connect by level <= 4)");
  // The records take over address and day as they are now, Dlouhá 1, Brno and 14.12., which is
  // what the corrections are later measured against.
  for (int application = 801; application <= 804; ++application) CreateAppealRecord(application);
  house.Run(R"(
    update UPREZKUM set UPMESTO = 'Praha', UPDPRIJETI = date '2026-12-15' where UPUIDENT = 802;
    update UPREZKUM set UPNEPLATNY = 'A' where UPUIDENT = 803;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH)
    select 70 + level, 800 + level, 'ROZHOD', 'N' from DUAL connect by level <= 4)");
  house.SetNow("2026-12-28 08:00:00");
  house.Run(R"(
    update OSOBA set OULICE = 'Nová', OMESTO = 'Zlín' where OIDENT between 51 and 53;
    update PRIHLASKA set UPDPRIJETI = date '2026-12-10' where UIDENT between 801 and 803;
    update PRIHLASKA set UPDPRIJETI = date '2026-12-17' where UIDENT = 804)");
  FollowCorrectedApplications();
  // 801 takes both corrections. 802 keeps its whole address, though just the town was typed, and
  // its own day. 803 is cancelled and stays. 804 keeps 14.12., as the application's day moved to
  // 17.12., and its person's address was not touched.
  CHECK(
      house.Rows(
          "select UPULICE, UPMESTO, to_char(UPDPRIJETI, 'DD.MM.') from UPREZKUM where UPUIDENT > 800 order by UPUIDENT") ==
      QStringList{ "Nová 1|Zlín|10.12.", "Dlouhá 1|Praha|15.12.", "Dlouhá 1|Brno|14.12.", "Dlouhá 1|Brno|14.12." });
  // The mark changes for 801 alone, the one appeal whose address has moved.
  CHECK(house.Rows("select KLADNEROZH from DORUCOVANI where ID between 71 and 74 order by ID") ==
        QStringList{ "X", "N", "N", "N" });  // the decision names the address
}

TEST_CASE("appeal record: one that was found late waits when the faculty puts its day right, until it is saved again") {
  TestHouse house(R"(
    insert into OSOBA (OIDENT) values (51);
    insert into PRIHLASKA (UIDENT, UOIDENT, USKR, UFAK, UPDPRIJETI)
    select 800 + level, 51, '2027', '90010', date '2026-12-14' from DUAL connect by level <= 3)");
  for (int application = 801; application <= 803; ++application) CreateAppealRecord(application);
  house.Run("update UPREZKUM set UPIROPOZD = 'A' where UPUIDENT in (801, 803)");
  // The appeal is already marked late, but the application's day still equals the one in the
  // record, so there is no reason to doubt it.
  CHECK(WhyPerhapsNotLate("801") == "");
  house.SetNow("2026-12-28 08:00:00");
  house.Run(R"(
    update PRIHLASKA set UPDPRIJETI = date '2026-12-10' where UIDENT in (801, 802);
    update PRIHLASKA set UPDPRIJETI = date '2026-12-17' where UIDENT = 803)");
  // The day moved from 14.12. to 10.12., which may bring the appeal back into time. 802 was not
  // found late, and the day of 803 moved the other way, to 17.12., so neither waits.
  CHECK(WhyPerhapsNotLate("801").contains("na 10.12.2026"));
  CHECK(WhyPerhapsNotLate("802") == "");
  CHECK(WhyPerhapsNotLate("803") == "");
  // A save dated 29.12. is later than the correction of 28.12., so whoever saved it has had the
  // new day before him.
  house.Run("update UPREZKUM set UPDT = date '2026-12-29' where UPUIDENT = 801");
  CHECK(WhyPerhapsNotLate("801") == "");
}

TEST_CASE("appeal record: one that was found late waits when it came in time by the day of delivery") {
  TestHouse house(R"(
    insert into OSOBA (OIDENT) values (51);
    insert into PRIHLASKA (UIDENT, UOIDENT, USKR, UFAK, UPDPRIJETI) values (801, 51, '2027', '90010', date '2026-12-14');
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI) values (71, 801, 'ROZH', date '2026-11-10'))");
  CreateAppealRecord(801);
  // The appeal came on 14.12. Delivery on 29.11. makes that the fifteenth day and in time;
  // delivery on 28.11. makes it the sixteenth and late. The cases share one row and run in order:
  // the last one keeps the delivery of 29.11. and adds a day of non-delivery, which takes the
  // reason away.
  const std::tuple<const char*, const char*, bool> cases[] = {
    { "A", "DATUMDORUCENI = null", false },
    { "A", "DATUMDORUCENI = date '2026-11-28'", false },
    { "A", "DATUMDORUCENI = date '2026-11-29'", true },
    { "N", "DATUMDORUCENI = date '2026-11-29'", false },
    { "A", "DATUMNEDORUCENI = date '2026-11-20'", false },
  };
  for (const auto& [late, delivery, inTime] : cases) {
    house.Run(
        QString("update UPREZKUM set UPIROPOZD = '%1'; update DORUCOVANI set %2 where ID = 71").arg(late, delivery));
    CAPTURE(QString(delivery));
    CHECK(WhyPerhapsNotLate("801").contains("není tedy opožděné") == inTime);
  }
  // The delivery of 29.11. and the late mark are left from the cases above. With the non-delivery
  // cleared but the application's day at 15.12., the sixteenth day, no reason remains.
  house.Run("update DORUCOVANI set DATUMNEDORUCENI = null; update PRIHLASKA set UPDPRIJETI = date '2026-12-15'");
  CHECK(WhyPerhapsNotLate("801") == "");
}
