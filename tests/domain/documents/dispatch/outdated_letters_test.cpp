/*
 * Checks whether a letter that was prepared earlier may still go out after the records behind it
 * have changed. ObstacleToDispatch gives an empty string when nothing stands in the way, and
 * otherwise a Czech sentence that names the reason. The tests build a DispatchOffice from SQL that
 * prepares the records, add delivery rows with Add, change the records with House.Run and ask
 * again. The order of these steps matters, because the change has to come after the letter was
 * made, and several tests move the clock a day on in between. Letters that came back undelivered
 * are first copied with CopyDeliveryRowForRepeat, and the copy is then asked about. The last test
 * checks NamesFormerAddress instead, which compares addresses.
 */
#include "domain/documents/dispatch/outdated_letters.h"
#include "dispatch_office.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/dispatch/personal_handover.h"

// Puts the fee's period at 1 October 2026 to 30 September 2027 and starts the study before it, on
// 14 September. A case can then end the study on either side of that start: with ROZP, an end on
// 30 September holds the letter, one on 12 November does not. The text has no closing semicolon,
// so whatever is appended must begin with one.
static const QString kYearOfStudy =
    "update STUDIUM set SSTAV = 'S', SDSTAV = date '2026-09-14', SSKR = '2026', SDZAPIS = date '2026-09-14';"
    "update POPLATKY set PLATNOSTOD = date '2026-10-01', PLATNOSTDO = date '2027-09-30'";
// Takes ID 901 because the first test already fills 900 in SPREZKUMY. The dates are those of the
// moment at which it runs, so the same text stands for an old request when it is put in Before and
// for a new one when it is put in Change.
static const QString kAsks =
    "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR, OBDRZENO, DSTAV)"
    " values (901, 1, 'C', '1', 'X', 'X', trunc(sysdate), sysdate)";

// Each case follows one pattern: Before prepares the records, the letter is made on 21 December
// 2026, edits that must not matter are run on the 22nd, and then Change is run. The letter has to
// be free before Change and held after it, so a case proves that Change alone makes the
// difference.
TEST_CASE("a letter that waits does not leave once it is no longer true") {
  // Ends with a semicolon, so further statements can be appended directly. The call to mend
  // request 900 was delivered on 1 December, twenty days before the letter is made, so the
  // appellant has long had it. The update has no condition and relies on 900 being the one row
  // that the setup leaves in UZADOSTI.
  const QString unmended = R"(
    update UZADOSTI set TYP = 'P', VADAPODPIS = 'A', DNYVYJADRENI = 7;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMDORUCENI)
    values (800, 1, 'VYZVOO', 900, date '2026-12-01');)";
  // Adds a second request of TYP 'P' beside 900 and leaves 900 as it was, so the letter must be
  // held because of the new row. The next test adds the same row together with an attachment
  // marked UPSTORNO = 'T', and there it does not count.
  const QString mendedByAnother = "insert into UZADOSTI (ID, UIDENT, TYP, SPSLPODID) values (901, 1, 'P', 'P2')";
  // What the letter rests on has left, and is cancelled by a notice.
  const QString decision =
      "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POPLATEKID, DATUMODESLANI) values (800, 1, 'ROZP', 900, sysdate)";
  // A cancellation takes two steps: row 800 gets STAV 'S', and a STORNO row names it by its ID in
  // POZNAMKA. It works only in cases whose Before has inserted a DORUCOVANI row 800, as decision
  // and call do.
  const QString cancelled =
      "update DORUCOVANI set STAV = 'S' where ID = 800;"
      "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POZNAMKA, KDY) values (801, 1, 'STORNO', '800', sysdate)";
  // The two rows belong together through POZNAMKA: delivery 800 holds '900', the SVID of the call.
  // Cancelling must therefore touch both, which callCancelled does.
  const QString call = R"(
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD) values (900, 1, 'VYZVY');
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POZNAMKA, DATUMODESLANI) values (800, 1, 'VYZVY', '900', sysdate))";
  // Marks call 900 itself as cancelled and points it to 801, the STORNO row which the appended
  // text inserts. The semicolon before the join is needed, since cancelled begins with a statement
  // of its own.
  const QString callCancelled =
      "update STUD2VYZVA set SVSTAV = 'S', SVIDDORUCSTORNO = 801 where SVID = 900;" + cancelled;
  // The failure is dated 18 December, three days before the letter is made, so it was known by
  // then. Results and requests dated the 22nd are later than both.
  const QString failed = "update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-12-18'";
  // As a Change it runs on the 22nd, after the letter was made, and holds it. The next test has
  // the same result dated 20 December in Before, where the call was made in spite of it and may
  // leave.
  const QString passed = "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = sysdate";
  // The first placeholder is the type and the second the day of December 2026: asks.arg("IP",
  // "20") is a request received on the 20th. No ID is given, so one case can insert it twice, as
  // the ROZUKS case does with the 20th in Before and the 22nd in Change.
  const QString asks = "insert into SPREZKUMY (IDENT, TYP, STAV, OBDRZENO) values (1, '%1', '1', date '2026-12-%2')";
  // The single placeholder stands for the last five columns, so its argument must be a list of
  // five values. OBDRZENO is 14 December, a week before the letter, while DT is the moment of
  // entry. The cases thus require that a request counts as news by when it was entered and not by
  // the day under which it was entered.
  const QString enteredLate =
      "insert into SPREZKUMY (IDENT, OBDRZENO, DT, TYP, STAV, VYSLEDEKF, DSTAV, DVYRIZENI)"
      " values (1, date '2026-12-14', sysdate, %1)";
  // Removes the UPREZKUM row that the setup has inserted and marks the appeal as not handed over,
  // so these cases rest on UZADOSTI alone. It can follow unmended directly because that text ends
  // with a semicolon.
  const QString atFaculty = unmended + "delete from UPREZKUM; update PRIHLASKA set UPREZKUMPREDAN = 'N'";
  // The setup gives the appeal a result dated 20 December. Cases in which a result arrives only
  // while the letter waits must clear that date first.
  const QString undated = "update UPREZKUM set UPDVYSLEDEK = null";
  // Program goes to the office, Before is appended to its SQL, Row holds column assignments for
  // the delivery row, and Change is what happens while the letter waits. For example, VYZVYZ is
  // made while SDZAPIS is null, Change sets it to 22 December, and the call must stay. A new case
  // should use 901 or higher for rows in UZADOSTI, SPREZKUMY and POPLATKY, as the setup already
  // has 900 there.
  const struct {
    char Program;
    QString Type, Before, Row, Change;
  } cases[] = {
    { 'S', "SDELZS", "update STUDIUM set SSTAV = 'Z', SZSTAV = '3'", "",
      "update STUDIUM set SSTAV = 'S', SZSTAV = null" },
    { 'S', "SDELZS", "update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-12-10'", "",
      "update STUDIUM set SDSTAV = date '2026-12-14'" },
    { 'S', "VYZVY", "update STUDIUM set SFST = 'D'", "POZNAMKA = '7'", "update STUDIUM set SFST = 'K'" },
    { 'S', "VYZVY", "update STUDIUM set SSTAV = 'S'", "POZNAMKA = '7'", "update STUDIUM set SSTAV = 'Z'" },
    { 'S', "VYZVY", "update STUDIUM set SSPLNIL2 = 'N'", "POZNAMKA = '7'", "update STUDIUM set SSPLNIL2 = 'S'" },
    { 'S', "NEZP02", "update STUDIUM set SSTAV = 'Z', SZSTAV = 'P'", "",
      "update STUDIUM set SSTAV = 'S', SZSTAV = null" },
    { 'S', "NEZP02",
      "update STUDIUM set SSTAV = 'Z', SZSTAV = 'P';"
      "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV) values (900, 1, 'VYZVYP', 'O')",
      "POZNAMKA = 'IDVYZVY_900'", "update STUD2VYZVA set SVSTAV = 'S' where SVID = 900" },
    { 'S', "NEZP02",
      "update STUDIUM set SSTAV = 'Z', SZSTAV = 'P';"
      "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD) values (900, 1, 'VYZVYP')",
      "POZNAMKA = 'IDVYZVY_900'",  // called anew since
      "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD) values (901, 1, 'VYZVYP');"
      "insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, DATUMODESLANI) values (1, 'VYZVYP', '901', sysdate)" },
    { 'S', "PRSE",
      "update ZKOUS set ZSPLCELK = 'S';"
      "insert into KVALIFIKACE (QID, QOIDENT, QSIDENT, QTYP, QPOVINN)"
      " select 900, 1, ZIDENT, 'PRSE', min(ZPOVINN) from ZKOUS where ZIDENT = 1 group by ZIDENT",
      "", "update ZKOUS set ZSPLCELK = 'N'" },
    { 'S', "POZVPROM", "update STUDIUM set SSTAV = 'A', SDDIPL = date '2027-01-15', SIDDIPL = 1", "",
      "update STUDIUM set SIDDIPL = 2" },  // in another hall at the same hour
    { 'S', "POZVPROM", "update STUDIUM set SSTAV = 'A', SDDIPL = date '2027-01-15'", "",
      "update STUDIUM set SDDIPL = date '2027-02-05'" },
    { 'S', "VYZVYZ", "update STUDIUM set SDZAPIS = null", "POZNAMKA = '7'",
      "update STUDIUM set SDZAPIS = date '2026-12-22'" },
    { 'S', "VYZVYZ", "update STUDIUM set SDZAPIS = date '2025-12-22'", "POZNAMKA = '7'",  // has advanced since
      "update STUDIUM set SDZAPIS = date '2026-12-22'" },
    { 'S', "VYZVYZ",
      "update STUDIUM set SSTAV = 'S';"
      "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVDZAPISU) values (900, 1, 'VYZVYZ', '22.12.2026')",
      "POZNAMKA = '900'", "update STUD2VYZVA set SVDZAPISU = '21.12.2026' where SVID = 900" },  // it is the 22nd
    { 'S', "VYZVYZ", "update STUDIUM set SDZAPIS = null", "POZNAMKA = '7'", asks.arg("C", "22") },
    { 'S', "VYZVYZ", "update STUDIUM set SSTAV = 'S'", "POZNAMKA = '7'", "update STUDIUM set SNSTAV = 'P'" },
    { 'S', "VYZVYP", "update STUDIUM set SSTAV = 'P', SDOSTAV = date '2026-12-10'", "POZNAMKA = '7'",
      "update STUDIUM set SDOSTAV = date '2027-09-30'" },
    { 'S', "ROZUKS", failed + ";" + asks.arg("IP", "20"), "", asks.arg("IP", "22") },  // the clerk knew the first one
    { 'U', "POZV", "update PRIHLASKA set UPDAT1 = date '2027-02-01'", "",
      "update PRIHLASKA set UPDAT1 = date '2027-02-08'" },
    { 'U', "POTA", "update PRIHLASKA set UPDAT1 = date '2027-02-01'", "",
      "update PRIHLASKA set UPDAT1 = date '2027-02-08'" },
    { 'U', "POTA", "update PRIHLASKA set UKOM = '3'", "", "update PRIHLASKA set UKOM = '5'" },
    { 'U', "POZV", "", "", "update PRIHLASKA set UZK1UZN = 'A'" },
    { 'U', "POZV", "update UZADOSTI set DT = date '2026-12-14'", "",
      "update UZADOSTI set VYSLEDEKZ = 'S', DVYSLEDEKZ = date '2026-12-22'" },
    { 'U', "POZV", "", "",  // entered late
      "update UZADOSTI set VYSLEDEKZ = 'S', DVYSLEDEKZ = date '2026-12-15', DT = date '2026-12-22'" },
    { 'U', "POZV", "update UZADOSTI set TYP = 'N'", "",
      "update UZADOSTI set VYSLEDEKZ = 'S', DVYSLEDEKZ = date '2026-12-22'" },
    { 'U', "USNENP", "update PRIHLASKA set UPLATBA = 'N'; update POPLATKY set TYP = 'UPRIZ'", "",
      "update PRIHLASKA set UPLATBA = 'A'" },
    { 'S', "USNENP",
      "update STUDIUM set SSTAV = 'N'; update PRIHLASKA set USIDENT = UIDENT, UPLATBA = 'N';"
      "update POPLATKY set TYP = 'UPRIZ'",
      "", "update PRIHLASKA set UPLATBA = 'A'" },
    { 'S', "USNEZP", "update STUDIUM set SSTAV = 'N'; update PRIHLASKA set USIDENT = UIDENT", "",
      "update STUDIUM set SSTAV = 'S'" },
    { 'U', "USNEZP", "update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A'", "",
      "update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N'" },
    { 'U', "STUDPOTV",
      "update ZEM set VIZOVAPOV = 'A'; update PRIHLASKA set UVPR = '40', UPRIJAT = 'A', UVPRPREZKUM = 'X', UVPRDOPLNOVACI = 'X'",
      "", "update PRIHLASKA set UVPR = '30', UPRIJAT = 'N'" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'Z'", "", "update STUDIUM set SSTAV = 'S'" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'S', SSPLNIL2 = 'N'", "",
      "update STUDIUM set SSPLNIL2 = 'D'" },
    { 'S', "VYZVY", "update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'N'", "POZNAMKA = '7'",
      "update STUDIUM set SSPLNIL1 = 'S'" },
    { 'S', "VYZVY",
      "update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-02-10',"
      " SSPLNIL2 = 'N', SDSPLNIL2 = date '2026-12-18'",
      "POZNAMKA = '7'", "update STUDIUM set SSPLNIL2 = 'S', SDSPLNIL2 = date '2026-12-21'" },  // the older one stands
    { 'S', "VYZVY", failed, "POZNAMKA = '7'", "update STUDIUM set SSKR = '2027', SSPLNIL1 = null, SDSPLNIL1 = null" },
    { 'S', "VYZVY", failed, "POZNAMKA = '7'", passed },
    { 'S', "ROZUKS", failed, "", passed },
    { 'S', "ROZUKS", failed, "",
      "insert into SPREZKUMY (ID, IDENT, TYP, STAV, OBDRZENO) values (950, 1, 'C', '1', date '2026-12-22')" },
    // Entered late, under the days on which they came and were granted; and a refusal that was put right.
    { 'S', "ROZUKS", failed, "", enteredLate.arg("'C', '1', 'X', date '2026-12-18', null") },
    { 'S', "ROZUKS", failed, "", enteredLate.arg("'N', '2', 'V', sysdate, date '2026-12-18'") },
    { 'S', "ROZUKS", failed + ";" + kAsks + ";update SPREZKUMY set STAV = '2', VYSLEDEKF = 'N' where ID = 901", "",
      "update SPREZKUMY set VYSLEDEKF = 'V', DT = sysdate where ID = 901" },
    { 'S', "ROZS04", "insert into STIP (STIPID, SIDENT, IDROZH) values (900, 1, 1)", "",
      "delete from STIP where IDROZH = 1" },
    { 'S', "ROZS04", "insert into STIP (STIPID, SIDENT, IDROZH) values (900, 1, 1)",
      "IMPORTFILENAME = 'ROZS04_S-1_podepsané.pdf'", "delete from STIP where IDROZH = 1" },
    { 'S', "ROZS04", "update STUDIUM set SSTIP = 'A'; insert into STIP (STIPID, SIDENT, IDROZH) values (900, 1, 1)", "",
      "update STUDIUM set SSTIP = 'N'" },
    { 'S', "ROZS12", "insert into DP_ROZHODNUTI (ID, SIDENT, ID_ROZHODNUTI) values (900, 1, 1)",
      "IMPORTFILENAME = 'ROZS12-1_D-1_S-1_Adam.PDF'", "delete from DP_ROZHODNUTI where ID = 900" },
    { 'S', "ROZS04", "insert into STIP (STIPID, SIDENT, IDROZH) values (900, 1, 1)", "",
      "update DORUCOVANI set KLADNEROZH = 'X'" },
    { 'S', "PRODLVIZ", "update STUDIUM set SSTAV = 'S'", "", "update STUDIUM set SSTAV = 'Z'" },
    { 'S', "ROZPOP", "update STUDIUM set SSTAV = 'S'", "KLADNEROZH = 'A'", "update STUDIUM set SSTAV = 'Z'" },
    { 'S', "ROZPOP", "update STUDIUM set SSTAV = null", "KLADNEROZH = 'A'", "update STUDIUM set SSTAV = 'Z'" },
    { 'U', "POZV", "update PRIHLASKA set UZASTAVENEPRIJRIZ = null", "",
      "update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A'" },
    { 'U', "ROZH", "update PRIHLASKA set UVPR = '90', UPDAT1 = date '2026-12-03'; delete from UZADOSTI",
      "KLADNEROZH = 'N'", "update PRIHLASKA set UVPR = '21'" },
    { 'U', "ROZH", "", "KLADNEROZH = 'N'",
      "update PRIHLASKA set UVPRDOPLNOVACI = 'A', UDVPRDOPLNOVACI = date '2026-12-22', UPRIJAT = 'A';"
      "insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI) values (2, 1, 'ROZHD', date '2026-12-22')" },
    { 'U', "ROZH", "update PRIHLASKA set UZK = 45", "KLADNEROZH = 'N'", "update PRIHLASKA set UZK = 48" },
    { 'U', "ROZH", "", "KLADNEROZH = 'N'", "update PRIHLASKA set UVPRPREPOCITAT = 'A'" },  // points from a file
    { 'U', "ROZH", "update PRIHLASKA set UDUVODNELZEPR = 'praxe'", "KLADNEROZH = 'N'",
      "update PRIHLASKA set UDUVODNELZEPR = 'praxe v oboru'" },
    { 'U', "ROZH", "update PRIHLASKA set UFST = 'P'", "KLADNEROZH = 'N'", "update PRIHLASKA set UFST = 'K'" },
    { 'U', "ROZH", "update PRIHLASKA set UVYJAZYK = 'CZE'", "KLADNEROZH = 'N'",
      "update PRIHLASKA set UVYJAZYK = 'ENG'" },
    { 'U', "ROZH", "update PRIHLASKA set UCZV = 'HVEZDY'", "KLADNEROZH = 'N'", "update PRIHLASKA set UCZV = 'MORE'" },
    { 'U', "POZV", "update PRIHLASKA set UFID = '1'", "", "update PRIHLASKA set UFID = '2'" },
    { 'U', "ROZH", "", "KLADNEROZH = 'N'", "update OSOBA set ODATNAR = date '2007-07-01'" },
    { 'S', "INFOS", "", "", "update OSOBA set OPRIJMENI = 'Nováčková'" },
    { 'U', "VYZVPR", "update PRIHLASKA set UFID = '1'", "", "update PRIHLASKA set UFID = '2'" },
    { 'U', "VYZVOV", "update PRIHLASKA set UFST = 'P'", "", "update PRIHLASKA set UFST = 'K'" },
    { 'U', "VYZVOP", "update PRIHLASKA set UFST = 'P';" + undated, "", "update PRIHLASKA set UFST = 'K'" },
    { 'U', "VYZVOV", "update PRIHLASKA set UDPRIHL = date '2026-11-20'", "",
      "update PRIHLASKA set UDPRIHL = date '2026-11-28'" },
    { 'U', "ROZHOD", "update PRIHLASKA set UDROZH = date '2026-11-20'", "KLADNEROZH = null",
      "update PRIHLASKA set UDROZH = date '2026-11-28'" },
    { 'U', "ROZHOD", "update UPREZKUM set UPVYSLEDEK = 'N'; update PRIHLASKA set UZK1 = 11", "KLADNEROZH = 'N'",
      "update PRIHLASKA set UZK1 = 50" },
    { 'U', "ROZHOD",
      "update UPREZKUM set UPVYSLEDEK = 'N'; update PRIHLASKA set UVPR = '10', UVZDELANI = 'A', UPODKLADY = 'N'",
      "KLADNEROZH = 'N'", "update PRIHLASKA set UPODKLADY = 'A'" },
    { 'S', "VYZVP1", "update POPLATKY set ASPLATNOST = date '2026-12-01'",
      "POPLATEKID = 900",  // instalments agreed since
      "update POPLATKY set MINDSPLATNOSTI_NEUHRSPLAT = date '2027-03-01'" },
    { 'S', "ROZP", "update STUDIUM set SDSTUPR = date '2026-09-16'", "POPLATEKID = 900",
      "update STUDIUM set SDSTUPR = date '2026-10-01'" },
    { 'S', "SMLOUVA", "update STUDIUM set SFID = '1'", "", "update STUDIUM set SFID = '2'" },
    { 'U', "ROZHD", "update PRIHLASKA set UVPRDOPLNOVACI = 'A'", "", "update PRIHLASKA set UVPRDOPLNOVACI = 'N'" },
    { 'U', "ROZH2", "update PRIHLASKA set UVPRPREZKUM = 'D'", "", "update PRIHLASKA set UVPRPREZKUM = 'X'" },
    { 'U', "POZVZAP", "update PRIHLASKA set UVPR = '40', UPRIJAT = 'A', UVPRPREZKUM = 'X', UVPRDOPLNOVACI = 'X'", "",
      "update PRIHLASKA set UVPR = '30', UPRIJAT = 'N'" },
    { 'U', "POZVZAP2", "update PRIHLASKA set UVPR = '30', UPRIJAT = 'A', UVPRPREZKUM = 'D', UVPRDOPLNOVACI = 'X'", "",
      "update PRIHLASKA set UPRIJAT = 'N', UVPRPREZKUM = 'N'" },
    { 'U', "POZVZAP", "update PRIHLASKA set UVPR = '40', UPRIJAT = 'N'", "", "update PRIHLASKA set UPRIJAT = 'A'" },
    { 'U', "SMLOUVA", "update PRIHLASKA set UVPR = '40', UPRIJAT = 'A', UVPRPREZKUM = 'X', UVPRDOPLNOVACI = 'X'", "",
      "update PRIHLASKA set UVPR = '30', UPRIJAT = 'N'" },
    { 'U', "POZVZAP", "update PRIHLASKA set UVPR = '40', UPRIJAT = 'A', UDAT5 = date '2027-09-01'", "",
      "update PRIHLASKA set UDAT5 = date '2027-09-08'" },
    { 'S', "VYZVP1", "", "POPLATEKID = 900", "update POPLATKY set UHRAZENO = 400" },
    { 'S', "VYZVP1", "", "POPLATEKID = 900", "update POPLATKY set STAV = 'K'" },
    { 'S', "VYZVP1", "update POPLATKY set VARS = '54', SPECSYMB = '1' where ID = 900", "POPLATEKID = 900",
      "insert into FISPRIJ (ID, FAKULTA, VAR_SMB, SPEC_SMB, CASTKA, PRIPSANO)"
      " values (1, '90010', '54', '1', 1000, date '2026-12-21')" },
    { 'S', "VYZVP1", "update POPLATKY set ASPLATNOST = date '2027-01-15'", "POPLATEKID = 900",
      "update POPLATKY set ASPLATNOST = date '2027-02-15'" },
    { 'S', "VYZVP1", "update POPLATKY set PLATNOSTDO = date '2027-02-16'", "POPLATEKID = 900",
      "update POPLATKY set PLATNOSTDO = date '2027-08-16'" },
    { 'S', "VYZVP1", decision, "POPLATEKID = 900", cancelled },
    { 'S', "VYZVP1", "", "POPLATEKID = 900",
      "insert into POPREZKUM (ID, POPID, DPODATELNA, DT) values (1, 900, date '2026-12-18', sysdate)" },
    { 'S', "VYZVP1",  // the rector has refused a review since, and the fee is due 15 days after that was delivered
      "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POPLATEKID, DATUMODESLANI, DATUMDORUCENI, DATUMPRAVNIMOCI)"
      " values (950, 1, 'ROZP', 900, date '2026-11-01', date '2026-11-02', date '2026-11-17')",
      "POPLATEKID = 900",
      "insert into POPREZKUM (ID, POPID, DPODATELNA, DROZHODNUTI, ROZREKTORA, DDORUCENI, DT)"
      " values (1, 900, date '2026-11-16', date '2026-12-15', 'X', date '2026-12-20', sysdate);"
      "update DORUCOVANI set DATUMPRAVNIMOCI = date '2026-12-20' where ID = 950" },
    { 'S', "ROZP", kYearOfStudy, "POPLATEKID = 900", "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-09-30'" },
    { 'S', "ROZP", kYearOfStudy + "; update POPLATKY set ROZHODNUTI = date '2026-12-15'", "POPLATEKID = 900",
      "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-11-12'" },
    { 'S', "VYZVP1", kYearOfStudy, "POPLATEKID = 900",
      "update STUDIUM set SSTAV = 'P', SDSTAV = date '2026-10-01', SDOSTAV = date '2027-09-30'" },
    { 'S', "VYZVP2", kYearOfStudy, "POPLATEKID = 900", "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-12-21'" },
    { 'S', "ROZUKS", call, "", callCancelled },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S'", "", kAsks },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S'", "", "update STUDIUM set SSTAV = 'P'" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'D'", "", "update STUDIUM set SSTAV = 'S'" },
    { 'S', "ROZUKS", "update STUDIUM set SNSTAV = 'N'", "", "update STUDIUM set SNSTAV = 'O'" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S'", "", "update STUDIUM set SSTAV = 'Z', SZSTAV = '3'" },
    { 'S', "VYZVY", "update STUDIUM set SSTAV = 'S'", "POZNAMKA = '7'", "update STUDIUM set SSTAV = 'P'" },
    { 'S', "ROZP", "", "POPLATEKID = 900", "update POPLATKY set ACASTKA = 500" },
    { 'S', "ROZP", "", "POPLATEKID = 900", "update POPLATKY set STAV = 'X'" },
    { 'S', "ROZP", "", "POPLATEKID = 900", "update POPLATKY set STAV = 'F', SP1STAV = 'X'" },
    { 'S', "ROZP", "update POPLATKY set MENA = 'CZK'", "POPLATEKID = 900", "update POPLATKY set MENA = 'EUR'" },
    { 'S', "VYZVP1", "update POPLATKY set MENA = 'CZK'", "POPLATEKID = 900", "update POPLATKY set MENA = 'EUR'" },
    { 'S', "ROZP", "update POPLATKY set ROZHODNUTI = date '2026-12-20'", "POPLATEKID = 900",
      "update POPLATKY set ROZHODNUTI = date '2026-12-19'" },
    { 'S', "SDELSZ", "update SPREZKUMY set VYSLEDEKF = 'V'", "KLADNEROZH = 'A', ID_SPREZKUMY = 900",
      "update SPREZKUMY set VYSLEDEKF = 'N' where ID = 900" },
    { 'S', "ROZPOP",  // the rectorate upholds what the faculty has cancelled since
      "update SPREZKUMY set VYSLEDEKF = 'N', VYSLEDEKR = 'N';"
      "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, DATUMODESLANI) values (800, 1, 'ROZPOP', 900, sysdate)",
      "KLADNEROZH = 'N', REKTORATNI = 'A', ID_SPREZKUMY = 900", cancelled },
    { 'U', "ROZHUP", "update UZADOSTI set VYSLEDEKZ = 'S'", "KLADNEROZH = 'A', ID_ZADOSTI = 900",
      "update UZADOSTI set VYSLEDEKZ = 'Z'" },
    { 'U', "ROZHUP", "update UZADOSTI set VYSLEDEKZ = 'S'", "KLADNEROZH = 'A', ID_ZADOSTI = 900",
      "insert into UPPRILOHA (UPPID, UPPARENT, UPUIDENT, UPZADOST, UPSTORNO) values (900, 900, 1, 900, 'T')" },
    { 'U', "ROZHNT", "update UZADOSTI set VYSLEDEKZ = 'Z'", "KLADNEROZH = 'N', ID_ZADOSTI = 900",
      "update DORUCOVANI set KLADNEROZH = 'X'" },
    { 'U', "ROZHNT", "update UZADOSTI set VYSLEDEKZ = 'Z'", "KLADNEROZH = 'N', ID_ZADOSTI = 900",
      "update UZADOSTI set VYSLEDEKZ = 'X'" },
    { 'U', "ROZHOD", "update UPREZKUM set UPVYSLEDEK = 'N'", "KLADNEROZH = 'N'",
      "update UPREZKUM set UPVYSLEDEK = 'A'" },
    { 'U', "ROZHOD", "update UPREZKUM set UPVYSLEDEK = 'N'", "KLADNEROZH = 'N'",
      "update UPREZKUM set UPZRUSENOVPR = 'A'" },
    { 'U', "USNEZPO", unmended + "update UPREZKUM set UPMAVADY = 'A'", "", "update UPREZKUM set UPMAVADY = 'N'" },
    { 'U', "USNEZPO", atFaculty, "", "update UZADOSTI set VYSLEDEKZ = 'S'" },
    { 'U', "USNEZPO", atFaculty, "", "update UZADOSTI set VADAPODPIS = 'N'" },
    { 'U', "USNEZPO", atFaculty, "", "update PRIHLASKA set UPREZKUMPREDAN = 'A'" },
    { 'U', "USNEZPO", atFaculty, "", mendedByAnother },
    { 'U', "VYZVOO", atFaculty, "ID_ZADOSTI = 900", mendedByAnother },
    { 'U', "SDELPNR", "update UZADOSTI set TYP = 'P', VADAPREDODV = 'A'", "ID_ZADOSTI = 900",
      "update UZADOSTI set VADAPREDODV = 'N'" },
    { 'U', "VYZVOO", atFaculty, "ID_ZADOSTI = 900", "update UZADOSTI set VYSLEDEKZ = 'S'" },
    { 'U', "VYZVOP", atFaculty, "", "update UZADOSTI set VYSLEDEKZ = 'S'" },
    { 'U', "VYZVOO", "update UZADOSTI set VADAPODPIS = 'A', VADADUVODY = 'A'", "ID_ZADOSTI = 900",
      "update UZADOSTI set VADAPODPIS = 'N', VADADUVODY = null" },
    { 'U', "VYZVOO", unmended + undated, "ID_ZADOSTI = 900", "update UPREZKUM set UPDVYSLEDEK = date '2026-12-22'" },
    { 'U', "VYZVOP", undated, "", "update UPREZKUM set UPZVEREJNIT = 'A'" },
    { 'U', "VYZVOP", undated, "", "update UPREZKUM set UPDVYSLEDEK = date '2026-12-22'" },
    { 'U', "VYZVOP", undated, "", "update PRIHLASKA set UVPRPREZKUM = 'S'" },
    { 'U', "VYZVOPR", "update UZADOSTI set VYSLEDEKZ = 'X'", "ID_ZADOSTI = 900",
      "update UZADOSTI set VYSLEDEKZ = 'S'" },
    { 'U', "USNEZP", "", "",
      "insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI) values (2, 1, 'ROZH', date '2026-12-22')" },
    { 'U', "VYZVOV", "update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N'", "",
      "update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A'" },
    { 'U', "VYZVPR", "update PRIHLASKA set UVZDELANI = 'A', UPODKLADY = 'N'", "",
      "update PRIHLASKA set UPODKLADY = 'A'" },
    { 'U', "VYZVPR", "update PRIHLASKA set UPODKLADY = 'N'", "POZNAMKA = '22.12.2026'",
      "update DORUCOVANI set POZNAMKA = '21.12.2026' where ID = 1" },  // it is the 22nd
    { 'U', "SMLOUVA", "update PRIHLASKA set UVPR = '40', UPRIJAT = 'A'", "",
      "update PRIHLASKA set UVPR = '30', UPRIJAT = 'N'" },
    { 'U', "SMLOUVA", "update PRIHLASKA set UVPR = '40', UPRIJAT = 'A', UDROZH = date '2026-12-18'", "",
      "update PRIHLASKA set UDROZH = date '2026-12-21'" },
    { 'S', "SMLOUVA", "update PRIHLASKA set USIDENT = UIDENT, UDROZH = date '2026-12-18'", "",
      "update PRIHLASKA set UDROZH = date '2026-12-21'" },
    { 'S', "VYZVOV",
      "update STUDIUM set SSTAV = 'N'; update PRIHLASKA set USIDENT = UIDENT, UDPRIHL = date '2026-11-20'", "",
      "update PRIHLASKA set UDPRIHL = date '2026-11-28'" },
    { 'S', "POZVPROM", "update STUDIUM set SSTAV = 'A', SDDIPL = date '2027-01-15'", "",
      "update STUDIUM set SSTAV = 'U'" },
    { 'S', "POZVPROM", "update STUDIUM set SSTAV = 'A', SDDIPL = date '2027-01-15'", "",
      "update STUDIUM set SDIPLNE = 'A'" },
    { 'S', "ROZS12",
      "insert into DP_ROZHODNUTI (ID, SIDENT, ID_ROZHODNUTI, OBDOBIOD) values (5, 1, 1, '202701');"
      "update STUDIUM set SSTAV = 'S'",
      "", "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-12-21'" },
    { 'S', "ROZS12",  // a newcomer has no state before the academic year
      "insert into DP_ROZHODNUTI (ID, SIDENT, ID_ROZHODNUTI, OBDOBIOD) values (5, 1, 1, '202701');"
      "update STUDIUM set SSTAV = null, SNSTAV = 'N'",
      "", "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-12-21'" },
    { 'S', "ROZSPHD", "insert into DP_ROZHODNUTI (ID, SIDENT, ID_ROZHODNUTI) values (5, 1, 1)", "",
      "update DP_ROZHODNUTI set ID_ROZHODNUTI = 2" },
    { 'S', "XDEKRET",
      "insert into TPISEMNOSTI (KOD, NAZEV, PROGRAM) values ('XDEKRET', 'Jmenování školitele', 'D');"
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, JMENOVANI) values (900, 1, '00021', 'S', 1)",
      "", "update ZAM2STUDIUM set DDO = date '2026-12-21'" },
  };
  // The cases use the same IDs over and over, such as 1, 800 and 900, so each round needs an
  // office of its own.
  for (const auto& given : cases) {
    // Shown only when a check fails. Many cases share a type, so the type narrows the search down
    // but does not name the row; the obstacle reported further down helps to tell them apart.
    INFO(given.Type);
    // Gives the cases one request, one fee and one appeal to refer to, so that Row can say
    // POPLATEKID = 900 without more preparation. Before comes last on purpose: its updates then
    // also reach these rows and override their values. The text in front of it has to end with a
    // semicolon.
    DispatchOffice office(
        "delete from UZADOSTI; insert into UZADOSTI (ID, UIDENT, TYP) values (900, 1, 'U'); delete from UPREZKUM;"
        "insert into SPREZKUMY (ID, IDENT, TYP) values (900, 1, 'S');"
        "insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, CASTKA) values (900, 1, 'XSAMO', 'S', 1000, 1000);"
        "insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY, UPDVYSLEDEK)"
        " values (1, 1, '2027', '0', date '2026-12-20');" +
            given.Before,
        given.Program);
    // Set before the letter is added, so that making it and checking it work under the same
    // setting. The case with a payment in FISPRIJ uses the same code in FAKULTA.
    SettingsForTests().FacultyCodeT = "90010";  // its talent examinations go by groups
    // The letter is made at a known hour on the 21st. Dates in the cases are chosen around this
    // moment: the 18th or 20th is something already known, the 22nd is news.
    office.House.SetNow("2026-12-21 11:00:00");
    // The arguments are the ID of the delivery row, the letter's type, the person and extra
    // assignments for the row. The checks below ask about ID 1.
    office.Add(1, given.Type, 1, given.Row);
    office.House.SetNow("2026-12-22 11:00:00");
    // Edits the notes, which no letter here may depend on. The last update reaches only applicants
    // whose UVPR is '90', such as in the first ROZH case: going from '90' to '91' must not hold
    // the refusal, while the later change to '21' must.
    office.House.Run(
        "update STUDIUM set SPOZN = 'x'; update PRIHLASKA set UPOZN = 'x';"
        "update PRIHLASKA set UVPR = '91', UDROZH = date '2026-12-21' where UVPR = '90'");  // no matter
    // Without this check a case could pass because its Before already holds the letter, or because
    // a day has gone by. It ties the obstacle found below to Change.
    CHECK(ObstacleToDispatch(1) == "");
    // Some changes alter the delivery row itself instead of the records behind it, for instance by
    // setting KLADNEROZH to 'X' or by giving POZNAMKA a day that has passed.
    office.House.Run(given.Change);
    const QString obstacle = ObstacleToDispatch(1);
    INFO(obstacle);
    // Compares only the opening words, which say that the letter no longer corresponds to the
    // facts. What follows them differs by case and is not checked here, but an obstacle of another
    // kind, with another opening, would fail.
    CHECK(obstacle.startsWith("Písemnost už neodpovídá skutečnosti"));
  }
}

// Runs under UniversityInstallation instead of a faculty code. The cases come in pairs that differ
// in the starting state. An admission is held when UPRIJAT falls from 'A' to 'N', but not when it
// was 'N' from the beginning. A refusal is held by a later admission when UVPR was '20', but not
// when it was '10'.
TEST_CASE(
    "elsewhere no admission leaves when a proof was rejected since, and no refusal to who has been admitted since") {
  // Before and Change are bare assignments for PRIHLASKA, and Positive becomes KLADNEROZH of the
  // letter. Held set to false asks only that the Obstacle text is absent from the answer; it does
  // not ask for an empty answer.
  const struct {
    QString Before, Positive, Change, Obstacle;
    bool Held;
  } cases[] = {
    { "UVPR = '40', UPRIJAT = 'A'", "A", "UPODKLADY = 'N', UPRIJAT = 'N'", "uchazeč není přijat", true },
    // One from a file may admit who still owes documents.
    { "UVPR = '40', UPRIJAT = 'N'", "A", "UPODKLADY = 'N', UPRIJAT = 'N'", "uchazeč není přijat", false },
    { "UVPR = '20', UPRIJAT = 'N'", "N", "UVPRDOPLNOVACI = 'A', UPRIJAT = 'A'", "byl mezitím přijat", true },
    // It awaited his documents, and admits him with them.
    { "UVPR = '10', UPRIJAT = 'N'", "N", "UPRIJAT = 'A'", "byl mezitím přijat", false },
  };
  for (const auto& [before, positive, change, expected, held] : cases) {
    // The text ends in a comma and a space, since the case's own assignments continue the same
    // update. The appeal rows are deleted and both later results set to 'X', so the outcome turns
    // on UVPR, UPRIJAT and UPODKLADY.
    DispatchOffice office(
        "delete from UPREZKUM; update PRIHLASKA set UVPRPREZKUM = 'X', UVPRDOPLNOVACI = 'X', " + before, 'U');
    // Must be in place before Add, because the letter is to be made as well as checked under this
    // installation.
    SettingsForTests().UniversityInstallation = "1";
    office.House.SetNow("2026-12-21 11:00:00");
    office.Add(1, "ROZH", 1, "KLADNEROZH = '" + positive + "'");
    office.House.SetNow("2026-12-22 11:00:00");
    office.House.Run("update PRIHLASKA set " + change);
    const QString obstacle = ObstacleToDispatch(1);
    CAPTURE(change);
    INFO(obstacle);
    // One comparison covers both directions: the text has to be found where Held is true and to be
    // missing where it is false.
    CHECK(obstacle.contains(expected) == held);
  }
}

// The counterpart of the first test: here the change must leave the letter free. Together they
// mark the line between what a letter rests on and what it does not, so a rule made stricter or
// looser will usually break a case in one of them.
TEST_CASE("what a letter does not state may change while it waits") {
  // Several cases differ from a held one above in a single point. A payment assigned on 20
  // December is free, one on the 21st is held. An end of study on 21 December holds VYZVP2 but not
  // VYZVP1. In the case with two calls, rownum gives calls 900 and 901 and deliveries 800 and 801;
  // cancelling 900 leaves 901 standing, so the end of study may still go out.
  const struct {
    char Program;
    QString Type, Before, Row, Change;
  } cases[] = {
    // Decided elsewhere, and its result is recorded later.
    { 'U', "ROZH2", "update PRIHLASKA set UVPRPREZKUM = 'X'", "", "update PRIHLASKA set UVPRPREZKUM = 'D'" },
    { 'U', "ROZHD", "update PRIHLASKA set UVPRDOPLNOVACI = 'X'", "", "update PRIHLASKA set UVPRDOPLNOVACI = 'A'" },
    // A granted request changes the study that its answer speaks of.
    { 'S', "ROZSP", "update STUDIUM set SFID = '1'", "", "update STUDIUM set SFID = '2'" },
    { 'S', "ROZP", "", "POPLATEKID = 900", "update POPLATKY set STAV = 'F', UHRAZENO = 1000 where ID = 900" },
    { 'S', "VYZVP1", "", "POPLATEKID = 900", "update POPLATKY set ACASTKA = 500 where ID <> 900" },
    { 'S', "VYZVP1", "update POPLATKY set VARS = '54', SPECSYMB = '1' where ID = 900",
      "POPLATEKID = 900",  // asked about
      "insert into FISPRIJ (ID, FAKULTA, VAR_SMB, SPEC_SMB, CASTKA, PRIPSANO)"
      " values (1, '90010', '54', '1', 1000, date '2026-12-20')" },
    // The user was asked about that one, and this end leaves him owing the year that he has begun.
    { 'S', "VYZVP1", "insert into POPREZKUM (ID, POPID, DPODATELNA, DT) values (1, 900, sysdate, date '2026-12-18')",
      "POPLATEKID = 900", "insert into POPREZKUM (ID, POPID, DPODATELNA, DT) values (2, 901, sysdate, sysdate)" },
    { 'S', "ROZP", kYearOfStudy, "POPLATEKID = 900", "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-11-12'" },
    { 'S', "VYZVP1", kYearOfStudy, "POPLATEKID = 900", "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-12-21'" },
    // Another call stands, and the decision on another fee is no matter.
    { 'S', "ROZUKS",
      "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD) select 899 + rownum, 1, 'VYZVY' from TPISEMNOSTI where rownum < 3;"
      "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POZNAMKA, DATUMODESLANI)"
      " select SVID - 100, 1, 'VYZVY', to_char(SVID), sysdate from STUD2VYZVA where SVID in (900, 901)",
      "",
      "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POZNAMKA, KDY) values (810, 1, 'STORNO', '900', sysdate);"
      "update STUD2VYZVA set SVSTAV = 'S', SVIDDORUCSTORNO = 810 where SVID = 900" },
    { 'S', "VYZVP1",
      "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POPLATEKID, DATUMODESLANI) values (800, 1, 'ROZP', 901, sysdate)",
      "POPLATEKID = 900",
      "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POZNAMKA, KDY) values (810, 1, 'STORNO', '800', sysdate);"
      "update DORUCOVANI set STAV = 'S' where ID = 800" },
    { 'S', "INFOS", "", "", "update OSOBA set OMAIL = 'novy@posta.test', OTITUL = 'Bc.'" },
    // An appeal that was cancelled mends no other.
    { 'U', "USNEZPO",
      "delete from UZADOSTI; delete from UPREZKUM; update PRIHLASKA set UPREZKUMPREDAN = 'N';"
      "insert into UZADOSTI (ID, UIDENT, TYP, VADAPODPIS, DNYVYJADRENI) values (900, 1, 'P', 'A', 7);"
      "insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMDORUCENI)"
      " values (800, 1, 'VYZVOO', 900, date '2026-12-01')",
      "",
      "insert into UZADOSTI (ID, UIDENT, TYP, SPSLPODID) values (901, 1, 'P', 'P2');"
      "insert into UPPRILOHA (UPPID, UPPARENT, UPUIDENT, UPZADOST, UPSTORNO) values (901, 901, 1, 901, 'T')" },
    { 'S', "ROZUKS", "update STUDIUM set SSPLNIL1 = 'N', SSPLNIL2 = 'N'", "", "update STUDIUM set SSPLNIL1 = 'S'" },
    // He has to leave for another reason, and all are evaluated again.
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'S', SDSPLNIL1 = date '2026-12-15'", "",
      "update STUDIUM set SDSPLNIL1 = date '2026-12-22'" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'N'", "",  // he was ended in spite of it
      "insert into SPREZKUMY (ID, IDENT, TYP, STAV, OBDRZENO) values (950, 1, 'C', '1', date '2026-12-21')" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'Z', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-12-18'", "",
      "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = sysdate" },
    { 'S', "VYZVY", "update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-12-18'", "POZNAMKA = '7'",
      "update ZKOUS set ZSPLSEM = 'N', ZVYSL = '4', ZDT = sysdate" },
    { 'S', "VYZVY",  // he was called in spite of the subject
      "update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-12-18';"
      "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = date '2026-12-20'",
      "POZNAMKA = '7'", "update STUDIUM set SPOZN = 'x'" },
    // The clerk has ended him although he had asked, or his new request was refused.
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S';" + kAsks, "",
      "update SPREZKUMY set POZNAMKAF = 'x', DT = sysdate" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S'", "", kAsks + ";update SPREZKUMY set VYSLEDEKF = 'N'" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S'", "", "update STUDIUM set SSTAV = 'Z', SZSTAV = '1'" },
    { 'U', "POZV", "update PRIHLASKA set UKOM = '3'", "", "update PRIHLASKA set UKOM = '5'" },  // names no group
    // These could not be made anew.
    { 'S', "STORNO", "", "", "update OSOBA set OPRIJMENI = 'Nováčková'" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'Z'", "", "update OSOBA set OPRIJMENI = 'Nováčková'" },
    { 'S', "ROZS04", "insert into STIP (STIPID, SIDENT, IDROZH) values (900, 1, 1)", "",
      "update STUDIUM set SSTAV = 'A'; update OSOBA set OPRIJMENI = 'Nováčková'" },
    { 'S', "ROZP", "update POPLATKY set STAV = 'F' where ID = 900", "POPLATEKID = 900",
      "update OSOBA set OPRIJMENI = 'Nováčková'" },
  };
  for (const auto& given : cases) {
    INFO(given.Type);
    // The two fees differ only in their ID. Letters refer to 900, so 901 serves to show that a
    // change to another fee, or to the decision on it, does not matter.
    DispatchOffice office(
        "insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, CASTKA) values (900, 1, 'XSAMO', 'S', 1000, 1000);"
        "insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, CASTKA) values (901, 1, 'XSAMO', 'S', 1000, 1000);" +
            given.Before,
        given.Program);
    office.House.SetNow("2026-12-21 11:00:00");
    office.Add(1, given.Type, 1, given.Row);
    // The change falls on the day after the letter was made, as in the first test, so it is the
    // kind of change that leaves the letter free and not its timing.
    office.House.SetNow("2026-12-22 11:00:00");
    office.House.Run(given.Change);
    // Stricter than a search for one message: an obstacle of whatever kind fails the case.
    CHECK(ObstacleToDispatch(1) == "");
  }
}

// Goes through one story step by step, and later checks build on the rows and the clock left by
// earlier ones, so steps cannot be moved or dropped freely. Appellant 1 is refused after a call to
// comment, 3 is refused without such a call, and 4 is granted although called.
TEST_CASE("no appeal is refused while the appellant may still comment on the documents, or mend it") {
  // One select makes an appeal for each of the three, with UPID equal to UIDENT. The decode gives
  // 'A' to appellant 4 and 'N' to 1 and 3, which matches the KLADNEROZH that their letters get
  // below.
  DispatchOffice office(R"(
      delete from UPREZKUM; update PRIHLASKA set UPREZKUM = 'A', UVPRPREZKUM = 'X';
      insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY, UPDVYSLEDEK, UPVYSLEDEK, UPNEPLATNY)
      select UIDENT, UIDENT, USKR, '0', date '2026-12-20', decode(UIDENT, 4, 'A', 'N'), 'N' from PRIHLASKA where UIDENT in (1, 3, 4))",
                        'U');
  office.House.SetNow("2026-12-21 11:00:00");
  // The decisions get IDs 1, 3 and 4, the same as the appellants.
  for (const int appellant : { 1, 3, 4 }) {
    office.Add(appellant, "ROZHOD", appellant, appellant == 4 ? "KLADNEROZH = 'A'" : "KLADNEROZH = 'N'");
    // The calls get IDs 11 and 14. Appellant 4 is called as well, so that his decision is free
    // because it grants the appeal and not because there was no call.
    if (appellant != 3) office.Add(10 + appellant, "VYZVOP", appellant, "DATUMODESLANI = date '2026-12-14'");
  }
  // A function and not a stored value, because the clock and the rows change between its uses. The
  // date it looks for follows from the delivery recorded in the next statement, so it must not be
  // asked earlier.
  const auto waits = [] { return ObstacleToDispatch(1).contains("vyjádřit do 22.12.2026"); };
  // Delivered on the 17th, the call leaves five days, so the last day is 22 December.
  office.House.Run("update DORUCOVANI set DATUMDORUCENI = date '2026-12-17' where ID = 11");
  CHECK(waits());
  CHECK(ObstacleToDispatch(3) == "");  // nobody was called
  CHECK(ObstacleToDispatch(4) == "");  // granted
  // The first day after the time for comments has run out. With nothing else changed, the refusal
  // may now leave.
  office.House.SetNow("2026-12-23 08:00:00");
  CHECK(ObstacleToDispatch(1) == "");
  // The new row carries 11, the ID of the first call, in SPSLVYPRAVENIIDENT. It was sent on the
  // 22nd, so if it counted as a call of its own the decision would have to wait again.
  office.House.Run(R"(
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI, SPSLVYPRAVENIIDENT)
    values (21, 1, 'VYZVOP', date '2026-12-22', 'PISEMNOST-90010-11-v2'))");
  CHECK(ObstacleToDispatch(1) == "");  // that the call was sent again gives him no other days
  // Sets the clock back to the last day itself. The decision still has to wait then, so the 22nd
  // belongs to the time for comments.
  office.House.SetNow("2026-12-22 08:00:00");
  CHECK(waits());
  // The row itself no longer says that it refuses, while UPVYSLEDEK of the appeal is still 'N'.
  // The refusal must be recognised all the same.
  office.House.Run("update DORUCOVANI set KLADNEROZH = null where ID = 1");  // from a file
  CHECK(waits());
  // With UPZRUSENOVPR set to 'A' the decision need not wait, although the call stands and its time
  // has not run out.
  office.House.Run("update UPREZKUM set UPZRUSENOVPR = 'A' where UPUIDENT = 1");
  CHECK(ObstacleToDispatch(1) == "");  // annuls the dean's decision
  // Takes the previous step back, and the check confirms that the letter waits again. Otherwise
  // the next step would prove nothing.
  office.House.Run("update UPREZKUM set UPZRUSENOVPR = 'N' where UPUIDENT = 1");
  CHECK(waits());
  // Cancels the first call. Row 21, which only repeats it, is still there and must not make the
  // decision wait by itself.
  office.House.Run("update DORUCOVANI set STAV = 'S' where ID = 11");
  CHECK(ObstacleToDispatch(1) == "");
  // Limited to appellant 1. Since the wait was lifted just before, the obstacle comes from this
  // change, and the decision for appellant 3 has to stay free.
  office.House.Run("update PRIHLASKA set UVPRPREZKUM = 'S' where UIDENT = 1");  // withdrawn at the faculty
  CHECK(ObstacleToDispatch(1).contains("Fakulta mezitím zapsala"));
  CHECK(ObstacleToDispatch(3) == "");
  // Prepares a decision that the faculty cancelled on the 22nd, while the appeal decision, row 3,
  // dates from the 21st and so came first. The number in CJ has to appear in the message, so that
  // the reader knows which decision is meant.
  office.House.Run(R"(
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI, STAV, CJ)
    values (41, 3, 'ROZH', date '2026-12-01', 'S', 'UZ/3');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KDY, POZNAMKA) values (3, 'STORNO', date '2026-12-22', '41');
    update DORUCOVANI set KDY = date '2026-12-21' where ID = 3)");
  CHECK(ObstacleToDispatch(3).contains("UZ/3, proti kterému odvolání směřuje, fakulta stornovala"));
  // Moves the appeal decision to the 23rd, after the cancellation of the 22nd. It was then made
  // with the cancellation already recorded and is no longer held.
  office.House.Run("update DORUCOVANI set KDY = date '2026-12-23' where ID = 3");  // made again all the same
  CHECK(ObstacleToDispatch(3) == "");
  // Now appellant 3 is called to mend the appeal. The call was delivered on the 16th and sets no
  // number of days, and the message is expected to name 23 December, seven days later. The clock
  // still stands at the 22nd, so the time is running.
  office.House.Run(R"(
    insert into UZADOSTI (ID, UIDENT, TYP, VADADUVODY) values (900, 3, 'P', 'A');
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMODESLANI, DATUMDORUCENI)
    values (31, 3, 'VYZVOO', 900, date '2026-12-15', date '2026-12-16'))");
  CHECK(ObstacleToDispatch(3).contains("odvolání doplnit do 23.12.2026"));
}

// Follows three returned letters through a series of changes, each step starting from what the
// previous ones left. The two calls to pay concern different fees, and the decision shares its fee
// with the first call.
TEST_CASE("a call to pay that came back is not sent again to who has paid since, everything else is") {
  // TPISEMNOSTI only supplies rows to count: rownum is 1 and 2, which gives fees 901 and 902. It
  // needs to hold at least two rows.
  DispatchOffice office(R"(
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, CASTKA)
    select 900 + rownum, 1, 'XSAMO', 'S', 1000, 1000 from TPISEMNOSTI where rownum < 3)");
  // Begins with a comma because it continues the assignments of each letter. The letters went out
  // twenty days ago and came back two days ago, which makes them candidates for sending again.
  const QString sent = ", DATUMODESLANI = sysdate - 20, DATUMNEDORUCENI = sysdate - 2";
  office.Add(1, "VYZVP1", 1, "POPLATEKID = 901" + sent);
  office.Add(2, "VYZVP1", 1, "POPLATEKID = 902" + sent);
  office.Add(3, "ROZP", 1, "POPLATEKID = 901" + sent);
  // Holds the IDs of the copies in the order of the originals: index 0 is the call for fee 901, 1
  // the call for 902, and 2 the decision on 901.
  QList<int> again;
  for (const int id : { 1, 2, 3 }) again << CopyDeliveryRowForRepeat(id).Id;
  CHECK(ObstacleToDispatch(again[0]) == "");
  // A review of fee 901 without DROZHODNUTI is still open, so the call to pay it has to wait.
  office.House.Run("insert into POPREZKUM (ID, POPID, DPODATELNA, DT) values (1, 901, sysdate, sysdate)");
  CHECK(ObstacleToDispatch(again[0]).contains("ještě není rozhodnuto"));
  // Paying fee 901 makes the call pointless, and the message must say so although the review is
  // still open.
  office.House.Run("update POPLATKY set STAV = 'F', UHRAZENO = 1000 where ID = 901");
  CHECK(ObstacleToDispatch(again[0]).contains("poplatek byl mezitím uhrazen"));
  // Joining the two answers requires both to be empty. The call for fee 902 has nothing to do with
  // the payment, and a decision still goes to a person who has paid.
  CHECK(ObstacleToDispatch(again[1]) + ObstacleToDispatch(again[2]) == "");
  // The decision goes to who has paid, but not with a sum that was put right since, nor once its fee is void.
  office.House.SetNow("2026-12-21 12:00:00");
  // The decision names 1000 and the fee is now 500. The review is still undecided at this point,
  // so nothing accounts for the lower sum.
  office.House.Run("update POPLATKY set ACASTKA = 500 where ID = 901");
  CHECK(ObstacleToDispatch(again[2]).contains("částka poplatku se od té doby změnila"));
  // Once the review has a decision date, the lower sum is its result, and the decision that was
  // reviewed may be sent again with its original sum.
  office.House.Run("update POPREZKUM set DROZHODNUTI = sysdate");  // which has lowered it
  CHECK(ObstacleToDispatch(again[2]) == "");
  // Back at 1000, the sum agrees with the one in the letter again, and the decided review must not
  // hold it either.
  office.House.Run("update POPLATKY set ACASTKA = 1000 where ID = 901");
  CHECK(ObstacleToDispatch(again[2]) == "");
  office.House.Run("update POPLATKY set STAV = 'X' where ID = 901");
  CHECK(ObstacleToDispatch(again[2]).contains("poplatek byl mezitím zrušen"));
  office.House.SetNow("2026-12-22 08:00:00");
  // Setting STAV back to 'S' removes the obstacle of the void fee, so that only the new one
  // remains: the study ended on 20 September, before the fee's period began on 1 October.
  office.House.Run(R"(
    update POPLATKY set STAV = 'S', PLATNOSTOD = date '2026-10-01', PLATNOSTDO = date '2027-09-30' where ID = 901;
    update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-09-20' where SIDENT = 1)");
  CHECK(ObstacleToDispatch(again[2]).contains("studium skončilo před jeho obdobím"));
  // A clerk may have made it in spite of that.
  office.Add(20, "ROZP", 1, "POPLATEKID = 901" + sent);
  // Row 20 was made when the study had already ended, so nothing has changed since. The copy of
  // row 3 is held in the same situation because its original is older than that end.
  CHECK(ObstacleToDispatch(CopyDeliveryRowForRepeat(20).Id) == "");
}

// UZASTAVENEPRIJRIZ decides here. Payment alone, UPLATBA = 'A', leaves it at 'A' and the
// resolution may go out again; only a change to 'N' means that the admission goes on.
TEST_CASE("a resolution that came back is not sent again when the admission goes on after all") {
  const std::tuple<QString, QString, bool> cases[] = {
    { "USNENP", "UPLATBA = 'A', UZASTAVENEPRIJRIZ = 'N'", true },
    { "USNENP", "UPLATBA = 'A'", false },  // too late
    { "USNENP", "UPOZN = 'x'", false },
    { "USNEZR", "UZASTAVENEPRIJRIZ = 'N'", true },
  };
  for (const auto& [type, change, held] : cases) {
    CAPTURE(change);
    DispatchOffice office("update PRIHLASKA set UPLATBA = 'N', UZASTAVENEPRIJRIZ = 'A'", 'U');
    office.Add(1, type, 1, "DATUMODESLANI = sysdate - 20, DATUMNEDORUCENI = sysdate - 2");
    // The copy is made before the change, so it is the waiting copy that has to notice it.
    const int again = CopyDeliveryRowForRepeat(1).Id;
    office.House.Run("update PRIHLASKA set " + change);
    CHECK(ObstacleToDispatch(again).contains("přijímací řízení už není zastaveno") == held);
  }
}

// Only a refusal is held by a later admission. ROZHOD appears with the same change under 'N' and
// under 'A': the first is held, the second, which granted the appeal, is not. An admission may
// show in UVPRPREZKUM or in UVPRDOPLNOVACI, while UPRIJAT 'A' with UVPR '10' does not count.
TEST_CASE("a refusal that came back is not sent again to who has been admitted since") {
  const std::tuple<QString, QString, QString, bool> cases[] = {
    { "ROZH", "N", "UVPRPREZKUM = 'D'", true },
    { "ROZH", "N", "UVPRDOPLNOVACI = 'A', UPRIJAT = 'A'", true },
    { "ROZHOD", "N", "UVPRPREZKUM = 'R', UPRIJAT = 'A'", true },  // was corrected
    { "ROZHOD", "A", "UVPRPREZKUM = 'R', UPRIJAT = 'A'", false },
    { "ROZH", "N", "UVPR = '10', UPRIJAT = 'A'", false },  // elsewhere it awaits the documents, and admits with them
    { "ROZH", "N", "UVPRPREZKUM = 'N'", false },
  };
  for (const auto& [type, positive, change, held] : cases) {
    CAPTURE(change);
    // Starts from an applicant who is not admitted and has no later result, so that an admission
    // can come only from the change.
    DispatchOffice office("update PRIHLASKA set UPRIJAT = 'N', UVPRPREZKUM = 'X', UVPRDOPLNOVACI = 'X'", 'U');
    office.Add(1, type, 1,
               "KLADNEROZH = '" + positive + "', DATUMODESLANI = sysdate - 20, DATUMNEDORUCENI = sysdate - 2");
    const int again = CopyDeliveryRowForRepeat(1).Id;
    // Shows that being returned and copied does not hold the letter by itself.
    CHECK(ObstacleToDispatch(again) == "");
    office.House.Run("update PRIHLASKA set " + change);
    CHECK(ObstacleToDispatch(again).contains("mezitím přijat") == held);
  }
}

// Each type follows its own field: ROZH2 depends on UVPRPREZKUM and ROZHD on UVPRDOPLNOVACI, and a
// change in the other one leaves it free. What was never recorded cannot be taken back, so ROZH2
// made with 'X' in its field stays free even when UPRIJAT becomes 'N'.
TEST_CASE("a later admission that came back is not sent again when its result was taken back since") {
  const std::tuple<QString, QString, QString, bool> cases[] = {
    { "ROZH2", "D", "UVPRPREZKUM = 'X', UPRIJAT = 'N'", true },
    { "ROZH2", "X", "UPRIJAT = 'N'", false },  // was decided elsewhere
    { "ROZH2", "D", "UVPRDOPLNOVACI = 'X'", false },
    { "ROZHD", "D", "UVPRDOPLNOVACI = 'X', UPRIJAT = 'N'", true },
    { "ROZHD", "D", "UVPRPREZKUM = 'X'", false },
  };
  for (const auto& [type, onAppeal, change, held] : cases) {
    CAPTURE(type + ": " + change);
    // The second value of a case becomes UVPRPREZKUM at the start. UVPRDOPLNOVACI begins as 'A' in
    // every case, so both later results are there to be taken back unless the case says 'X'.
    DispatchOffice office("update PRIHLASKA set UPRIJAT = 'A', UVPRDOPLNOVACI = 'A', UVPRPREZKUM = '" + onAppeal + "'",
                          'U');
    office.House.SetNow("2026-12-21 11:00:00");
    // The letter is sent and returned on the same day, so the copy is also made on the 21st and
    // the change comes a day later.
    office.Add(1, type, 1, "DATUMODESLANI = sysdate, DATUMNEDORUCENI = sysdate");
    const int again = CopyDeliveryRowForRepeat(1).Id;
    office.House.SetNow("2026-12-22 11:00:00");
    CHECK(ObstacleToDispatch(again) == "");
    office.House.Run("update PRIHLASKA set " + change + " where UIDENT = 1");
    CHECK(ObstacleToDispatch(again).contains("od té doby změnil") == held);
  }
}

// The letters here are refusals, and they are held once the request is granted at whichever stage
// now counts. A step that only moves the request on, such as STAV '3' or PREZKUM 'A' alone, leaves
// them free.
TEST_CASE("the answer to a request that came back is not sent again when the request is decided otherwise since") {
  // One request, refused by the faculty. With STAV '8' the outcome follows VYSLEDEKR: 'V' holds
  // the letter and 'N' does not, while VYSLEDEKF stays 'N' in both cases.
  const QString ofStudent =
      "delete from SPREZKUMY; insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (901, 1, 'C', '2', 'N')";
  // Prepares a refused request and a refused appeal together, so that ROZHNT can rest on the first
  // and ROZHOD on the second with the same setup.
  const QString ofApplicant =
      "delete from UZADOSTI; insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (900, 1, 'N', 'Z');"
      "delete from UPREZKUM; insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPDVYSLEDEK, UPVYSLEDEK)"
      " values (1, 1, '2027', date '2026-11-20', 'N')";
  const std::tuple<char, QString, QString, QString, bool> cases[] = {
    { 'S', "ROZPOP", "ID_SPREZKUMY = 901", "update SPREZKUMY set VYSLEDEKF = 'V' where ID = 901", true },
    { 'S', "ROZPOP", "ID_SPREZKUMY = 901", "update SPREZKUMY set STAV = '3' where ID = 901", false },
    { 'S', "ROZPOP", "ID_SPREZKUMY = 901", "update SPREZKUMY set STAV = '8', VYSLEDEKR = 'V' where ID = 901", true },
    { 'S', "ROZPOP", "ID_SPREZKUMY = 901", "update SPREZKUMY set STAV = '8', VYSLEDEKR = 'N' where ID = 901", false },
    { 'U', "ROZHNT", "ID_ZADOSTI = 900", "update UZADOSTI set VYSLEDEKZ = 'S' where ID = 900", true },
    { 'U', "ROZHNT", "ID_ZADOSTI = 900", "update UZADOSTI set PREZKUM = 'A' where ID = 900", false },
    { 'U', "ROZHNT", "ID_ZADOSTI = 900", "update UZADOSTI set PREZKUM = 'A', VYSLEDEKPR = 'S' where ID = 900", true },
    { 'U', "ROZHOD", "REKTORATNI = 'A'", "update UPREZKUM set UPVYSLEDEK = 'A'", true },
    { 'U', "ROZHOD", "REKTORATNI = 'A'", "update UPREZKUM set UPZRUSENOVPR = 'A'", true },
    { 'U', "ROZHOD", "REKTORATNI = 'A'", "update UPREZKUM set UIODUVOD = 'x'", false },
  };
  for (const auto& [program, type, request, change, held] : cases) {
    CAPTURE(change);
    DispatchOffice office(program == 'S' ? ofStudent : ofApplicant, program);
    // The case's own assignment comes first and links the letter to its request or marks it as the
    // rectorate's; the rest makes it a refusal that was sent and came back.
    office.Add(1, type, 1, request + ", KLADNEROZH = 'N', DATUMODESLANI = sysdate - 20, DATUMNEDORUCENI = sysdate - 2");
    const int again = CopyDeliveryRowForRepeat(1).Id;
    CHECK(ObstacleToDispatch(again) == "");
    office.House.Run(change);
    CHECK(ObstacleToDispatch(again).contains("od té doby změnil") == held);
  }
}

// Sends a letter three times. The first copy is made after the person's name and town have changed
// and must be free, since a returned letter may go to a person who has moved. The second copy is
// made after the change that removes its reason and must be held.
TEST_CASE("a call, an invitation or an end of study that came back is sent again unless it has come to nothing since") {
  const struct {
    char Program;
    QString Type, Before, Row, Change;
  } cases[] = {
    { 'S', "VYZVYZ", "update STUDIUM set SSTAV = 'S', SDZAPIS = null", "POZNAMKA = '7'",
      "update STUDIUM set SDZAPIS = date '2026-12-22'" },
    { 'S', "ROZUKS", "update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-12-18'", "",
      "update STUDIUM set SSPLNIL1 = 'S', SDSPLNIL1 = date '2026-12-22'" },
    { 'S', "NEZP02", "update STUDIUM set SSTAV = 'Z', SZSTAV = 'P'", "",
      "update STUDIUM set SSTAV = 'S', SZSTAV = null" },
    { 'S', "ROZS04", "insert into STIP (STIPID, SIDENT, IDROZH) values (900, 1, 1)", "",
      "update STIP set IDROZH = null" },  // its amount was changed
    { 'S', "VYZVP1",                      // he owes less
      "insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, CASTKA) values (900, 1, 'XSAMO', 'S', 1000, 1000)",
      "POPLATEKID = 900", "update POPLATKY set UHRAZENO = 400" },
    { 'U', "POZV", "update PRIHLASKA set UPDAT1 = date '2027-02-01'", "",
      "update PRIHLASKA set UPDAT1 = date '2027-02-08'" },
    { 'U', "VYZVPR", "update PRIHLASKA set UVZDELANI = 'A', UPODKLADY = 'N'", "",
      "update PRIHLASKA set UPODKLADY = 'A'" },
    { 'U', "POZVZAP", "update PRIHLASKA set UVPR = '40', UPRIJAT = 'A', UDAT5 = date '2027-09-01'", "",
      "update PRIHLASKA set UDAT5 = date '2027-09-08'" },
    { 'U', "VYZVOP", "", "", "update UPREZKUM set UPZVEREJNIT = 'A'" },
    { 'U', "POZVZAP2", "update PRIHLASKA set UVPR = '30', UPRIJAT = 'A', UVPRPREZKUM = 'D', UVPRDOPLNOVACI = 'X'", "",
      "update PRIHLASKA set UPRIJAT = 'N', UVPRPREZKUM = 'N'" },
    { 'S', "PRSE",
      "update ZKOUS set ZSPLCELK = 'S';"
      "insert into KVALIFIKACE (QID, QOIDENT, QSIDENT, QTYP, QPOVINN)"
      " select 900, 1, ZIDENT, 'PRSE', min(ZPOVINN) from ZKOUS where ZIDENT = 1 group by ZIDENT",
      "", "update ZKOUS set ZSPLCELK = 'N'" },
    { 'U', "USNEZPO", "update UPREZKUM set UPMAVADY = 'A', UPDPRIJETI = date '2026-12-14'", "",
      "update UPREZKUM set UPMAVADY = 'N'" },
  };
  for (const auto& given : cases) {
    INFO(given.Type);
    // The appeal is inserted without UPDVYSLEDEK, so it is still undecided; VYZVOP and USNEZPO
    // need that, as they make sense only before a decision.
    DispatchOffice office(
        "delete from UZADOSTI; delete from UPREZKUM;"
        "insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY) values (1, 1, '2027', '0');" +
            given.Before,
        given.Program);
    office.House.SetNow("2026-12-21 11:00:00");
    office.Add(1, given.Type, 1, given.Row);
    // Has no condition because the letter just added is the only delivery row so far. It must be
    // marked as sent and returned before it can be repeated.
    office.House.Run("update DORUCOVANI set DATUMODESLANI = sysdate, DATUMNEDORUCENI = sysdate");
    office.House.SetNow("2026-12-22 11:00:00");
    // Run before the first copy is made, so the copy is for a person whose name and town differ
    // from those in the original.
    office.House.Run("update OSOBA set OPRIJMENI = 'Nová', OMESTO = 'Brno'");  // of who has married and moved
    const int second = CopyDeliveryRowForRepeat(1).Id;
    CHECK(ObstacleToDispatch(second) == "");
    // Reaches the original and the first copy alike; the copy now counts as returned too and can
    // be repeated in its turn.
    office.House.Run("update DORUCOVANI set DATUMODESLANI = sysdate, DATUMNEDORUCENI = sysdate");
    // Runs before the second copy is made. That copy must therefore be judged by what the first
    // letter rested on; if it were compared with the records at the time of copying, no difference
    // would be found.
    office.House.Run(given.Change);
    CHECK(ObstacleToDispatch(CopyDeliveryRowForRepeat(second).Id).contains("neodpovídá skutečnosti"));
  }
}

// A refusal for missing documents is held only if it was made when the deadline had come. Before
// that, the same decision admits without the documents, and their arrival does not contradict it.
TEST_CASE(
    "a refusal for missing documents does not leave once they have come, a decision that admits without them does") {
  // The letter is made on 21 December 2026. A deadline on that day counts as reached, one on the
  // 22nd does not. In the last case the parameter is the deadline of the 2027 admission while the
  // applicant belongs to 2026, so his own lies a year earlier, on 21 December 2026, and is reached
  // as well.
  const struct {
    const char* Deadline;
    int Year;  // of the admission; the last deadline is that of the next one
    bool Refuses;
  } cases[] = { { "2026-12-21", 2027, true }, { "2026-12-22", 2027, false }, { "2027-12-21", 2026, true } };
  for (const auto& [deadline, year, refuses] : cases) {
    INFO(deadline);
    // The first placeholder takes the deadline and the second the applicant's year, while PAUCHSKR
    // stays at 2027. That difference is what the third case is about.
    DispatchOffice office(QString(R"(
        delete from UZADOSTI; update PARAMS set PAUCHSKR = 2027, PAUCHDPODKLADY = date '%1';
        update PRIHLASKA set USKR = '%2', UVPR = '40', UPRIJAT = 'N', UVPRPREZKUM = 'X', UVPRDOPLNOVACI = 'X')")
                              .arg(deadline)
                              .arg(year),
                          'U');
    // The SQL above has written new values to PARAMS. They have to be read again before Add,
    // because the deadline decides what kind of letter is made.
    RecordsServiceInUse::ReloadParameters();
    office.Add(1, "ROZH", 1, "KLADNEROZH = 'N'");  // on the 21st
    CHECK(ObstacleToDispatch(1) == "");
    // The documents arrive and the applicant is admitted in one update, which is the same for the
    // three cases, so the different outcomes come from the deadline alone.
    office.House.Run("update PRIHLASKA set UVZDELANI = 'A', UPODKLADY = 'A', UPRIJAT = 'A'");
    CHECK(ObstacleToDispatch(1).contains("chybějící podklady dodal") == refuses);
  }
}

// Only the address in use matters. A new OKOLPOKOJ counts when OJAKAADR is 'K' and not when it is
// 'T', and a switch of OJAKAADR to 'S' is not reported at all.
TEST_CASE("who posts a letter by hand is told when its person has another address since, and not of a data box") {
  // Before and Since leave out the word update, which is added where they are run. Told is true
  // unless a case says otherwise, so only the two exceptions spell it out.
  const struct {
    QChar Program;
    const char *Before, *Since;
    bool Told = true;
  } cases[] = {
    { 'S', "OSOBA set OJAKAADR = 'T'", "OSOBA set OJAKAADR = 'P'" },
    { 'S', "OSOBA set OJAKAADR = 'T'", "OSOBA set OJAKAADR = 'S'", false },
    { 'S', "OSOBA set OBYT = 'byt 12'", "OSOBA set OBYT = 'byt 21'" },
    { 'S', "OSOBA set OJAKAADR = 'K', OKOLEJ = 'XK', OKOLPOKOJ = '101'", "OSOBA set OKOLPOKOJ = '202'" },
    { 'S', "OSOBA set OJAKAADR = 'T', OKOLEJ = 'XK', OKOLPOKOJ = '101'", "OSOBA set OKOLPOKOJ = '202'", false },
    { 'U', "PRIHLASKA set UUJAKAADR = 'T'", "PRIHLASKA set UUJAKAADR = '2', UMESTOP2 = 'Jinde'" },
  };
  for (const auto& [program, before, since, told] : cases) {
    CAPTURE(since);
    DispatchOffice office(QString("update ") + before, program);
    office.House.SetNow("2026-12-21 11:00:00");
    // The type has to suit the program: INFOS is a letter to a student, VYZVOV one to an
    // applicant.
    office.Add(1, program == 'S' ? "INFOS" : "VYZVOV", 1);
    office.House.SetNow("2026-12-22 11:00:00");
    // Before the change the address must not be reported, even though a day has passed. The
    // document is read anew for each question, so that the second check sees the row and the
    // person as they are then.
    CHECK(!NamesFormerAddress(ReadOutgoingDocument(1)));
    office.House.Run(QString("update ") + since);
    CHECK(NamesFormerAddress(ReadOutgoingDocument(1)) == told);
  }
}
