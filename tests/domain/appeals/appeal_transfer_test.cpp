/*
 * Follows appeals from the faculty's hand-over to the rectorate's transfer. The first test drives
 * AppealsToTransfer and TransferAppeals on applications in different states; the others work the
 * hand-over window through its buttons and read which applications got UPREZKUMPREDAN. A
 * handed-over application normally waits for the transfer to make its record, but one of an
 * earlier year gets it at the hand-over.
 */
#include "domain/appeals/appeal_transfer.h"

#include "domain/appeals/appeal_handover.h"
#include "domain/appeals/appeal_house.h"
#include "window_hand.h"

TEST_CASE("appeals: the transfer takes what was handed over, once, and ends what was taken back") {
  // Applications 801 to 804, 807 and 808 have no record. 802 was not handed over, 803 and 808
  // already have a result, and 804 is of 2026 without a day of decision, so none of these is
  // taken. 805 and 806 have a record but are no longer handed over.
  TestHouse house(R"(
    delete from UPREZKUM;
    insert into PRIHLASKA (UIDENT, UOIDENT, USKR, UFAK, UPREZKUM, UPREZKUMPREDAN, UVPRPREZKUM)
    select U, 1000007, S, '90010', 'A', P, V
      from (select 801 U, '2027' S, 'A' P, 'X' V from DUAL union all select 802, '2027', 'N', 'X' from DUAL
            union all select 803, '2027', 'A', 'D' from DUAL union all select 804, '2026', 'A', 'X' from DUAL
            union all select 805, '2027', 'N', 'X' from DUAL union all select 806, '2027', 'N', 'X' from DUAL
            union all select 807, '2026', 'A', 'X' from DUAL union all select 808, '2026', 'A', 'N' from DUAL);
    update PRIHLASKA set UDROZH = date '2026-11-20' where UIDENT in (807, 808);
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPDVYSLEDEK) values (71, 805, '2027', null), (72, 806, '2027', date '2026-12-01'))");
  CurrentAdmissionYear = "2027";
  // This is global, so it is emptied in case an earlier test has left something in it.
  TransferredAppeals = {};
  ShownMessages said;
  CHECK(AppealsToTransfer() == 3);  // 801, 3 of the seed, and 807, handed over before the year was raised
  // Called with true it neither reports nor takes anything here, as the count stays at three.
  TransferAppeals(true);
  CHECK(said.Take() == "");
  CHECK(AppealsToTransfer() == 3);
  TransferAppeals(false);
  // The one removed is 805, taken back before it had a day of result. 806 has one, 1.12., so its
  // record remains valid.
  CHECK(said.Take().c_str() == doctest::Contains("Odstraněné záznamy: 1"));
  // A second run finds nothing left to take or end, and so stays silent.
  TransferAppeals(false);
  CHECK(said.Take() == "");
  CHECK(house.Rows("select UPUIDENT, UPNEPLATNY from UPREZKUM order by UPUIDENT") ==
        QStringList{ "3|N", "801|N", "805|A", "806|N", "807|N" });
}

TEST_CASE("appeals: one that was stopped, or that a colleague has gone on with, is not handed over") {
  // The applications from 804 on are each given one obstacle, or a state that looks like one, and
  // the messages are then checked for who is named and who is not.
  AppealHouse house('U', { "Ne" }, R"(
    update PRIHLASKA set UPREZKUMPREDAN = 'N';
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UDRUH, USKR, UCJ, UVPR, UVPRPREZKUM, UPREZKUM, UPREZKUMPREDAN, UDROZH)
    values (804, 812, '90010', 'B', '2027', 'UZ/804', '30', 'X', 'A', 'N', date '2026-12-01'),
           (805, 812, '90010', 'B', '2027', 'UZ/805', '30', 'X', 'A', 'N', date '2026-12-01'),
           (806, 812, '90010', 'B', '2027', 'UZ/806', '90', 'X', 'A', 'N', null),
           (807, 812, '90010', 'B', '2027', 'UZ/807', '30', 'X', 'A', 'N', date '2026-12-01'),
           (808, 812, '90010', 'B', '2027', 'UZ/808', '30', 'X', 'A', 'N', date '2026-12-01'),
           (809, 812, '90010', 'B', '2027', 'UZ/809', '90', 'X', 'A', 'N', null),
           (810, 812, '90010', 'B', '2027', 'UZ/810', '10', 'X', 'A', 'N', date '2026-12-15'),
           (811, 812, '90010', 'B', '2027', 'UZ/811', '10', 'X', 'A', 'N', date '2026-12-01');
    update PRIHLASKA set UPRIJAT = decode(UIDENT, 810, 'A', 'N'), UVZDELANI = 'A', UPODKLADY = 'A' where UIDENT > 809;
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT in (806, 809);
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI) values (809, 809, 'USNEZP', date '2026-12-01');
    insert into UZADOSTI (ID, UIDENT, TYP, DZADOST) values (809, 809, 'P', date '2026-12-10');
    insert into SPREZKUMY (IDENT, UIDENT, STAV, VYSLEDEKF, OBDRZENO)
    values (-1, 807, '13', 'N', date '2026-12-10'), (-1, 808, '1', 'X', date '2026-12-10');
    update PRIHLASKA set UPDPRIJETI = decode(UIDENT, 805, date '2026-11-28', date '2026-12-10') where UIDENT > 800;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (804, 804, 'P', 'K'))");
  // The updates run when the window is already open, so they stand for colleagues changing 802,
  // 803 and 805 after its rows were read. Selecting everything and handing over must then notice
  // the new state.
  const InWindow dialog("FHrVypPrez", [&](TForm& form) {
    house.House.Run(
        "update PRIHLASKA set UPREZKUM = 'N' where UIDENT = 802;"
        "update PRIHLASKA set UVPRPREZKUM = 'D' where UIDENT = 803;"
        "insert into SPREZKUMY (IDENT, UIDENT, STAV, VYSLEDEKF, OBDRZENO) values (-1, 805, '1', 'X', date '2026-12-16')");
    Click(form, "btnVse");
    Click(form, "BPredat");
  });
  CHECK(ShowAppealHandOver());
  const QString said = QString::fromStdString(house.Said.Take());
  // These are the three changed while the window was open.
  CHECK(said.contains("Nepředáno: 3"));
  // Each group is cut out of the whole text, from its own phrase to the start of the closing
  // sentence, so a number named in another group cannot satisfy the check.
  const QString undecided = said.section("u přihlášky chybí rozhodnutí děkana", 1).section("Tato odvolání", 0, 0);
  // 806 and 809 both carry the mark of stopped proceedings and no day of decision. 809 also has
  // the resolution sent on 1.12., so it counts as decided and belongs to the next group instead.
  CHECK_MESSAGE((undecided.contains("(806)") && !undecided.contains("(804)") && !undecided.contains("(809)")), said);
  const QString stopped = said.section("proti zastavení přijímacího řízení", 1).section("Tito uchazeči", 0, 0);
  CHECK_MESSAGE((stopped.contains("(809)") && !stopped.contains("(806)")), said);
  const QString admitted = said.section("Tito uchazeči jsou přijatí", 1).section("Tato odvolání", 0, 0);
  CHECK_MESSAGE((admitted.contains("(810)") && !admitted.contains("(811)")), said);  // he was refused for his documents
  const QString commented = said.section("připomínkování (\"sluníčko\")", 1).section("Tato odvolání", 0, 0);
  // 805 got its entry while the window was open, so it is among those not handed over and not
  // listed here.
  CHECK_MESSAGE((commented.contains("(807)") && commented.contains("(808)") && !commented.contains("(805)")), said);
  const QString early = said.section("dřív, než děkan rozhodl", 1).section("Předáno", 0, 0);
  // The appeal of 805 came on 28.11. and the decision is of 1.12.; that of 801 came on 10.12.,
  // after it.
  CHECK_MESSAGE((early.contains("(805)") && !early.contains("(801)")), said);
  // Of eleven applications just 801 and 811 pass.
  CHECK(house.House.Rows("select UPREZKUMPREDAN from PRIHLASKA where UIDENT > 800 order by UIDENT") ==
        QStringList{ "A", "N", "N", "N", "N", "N", "N", "N", "N", "N", "A" });
}

TEST_CASE("appeals: one of a former admission has its record at once, as a transfer may leave it out") {
  AppealHouse house('U', { "Ne" }, R"(
    delete from UPREZKUM;
    update PRIHLASKA set UPREZKUMPREDAN = 'N';
    update PRIHLASKA set USKR = '2026' where UIDENT = 801)");
  CurrentAdmissionYear = "2027";
  const InWindow dialog("FHrVypPrez", [](TForm& form) {
    Click(form, "btnVse");
    Click(form, "BPredat");
  });
  CHECK(ShowAppealHandOver());
  CHECK(house.House.Rows("select UIDENT from PRIHLASKA where UPREZKUMPREDAN = 'A' and UIDENT > 800 order by 1") ==
        QStringList{ "801", "802", "803" });
  // All three were handed over, but 802 and 803 are of the current year and wait for the transfer.
  // Only 801, of 2026, has its record already, under its own year.
  CHECK(house.House.Rows("select UPUIDENT, UPSKR from UPREZKUM") == QStringList("801|2026"));
}
