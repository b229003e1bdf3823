/*
 * Checks which letters the dialog makes, and what it tells about people it leaves out, against a
 * database that SQL scripts put into a known state. A LetterDesk runs the script, Show chooses
 * people by a condition, Make works the dialog through its steps and returns how many letters were
 * made, and Said collects the messages. The first test walks a table of letters; the later ones
 * build their own desk for one rule about lists, time or settings. Rows left by one Make or Run
 * count in the next on the same desk, so the order of calls matters. The expected dates reckon
 * from Monday 21.12.2026 until SetNow moves the day.
 */
#include <QScopedValueRollback>

#include "domain/documents/delivery/ended_study.h"
#include "domain/letters/dispatcher/letter_desk.h"
#include "records_service_in_use.h"
#include "shell/organisation_settings.h"

namespace {
// One departure from the state in which a letter is due. Its statements run after TrueOf of the
// same letter and so override it: SDELZS first gets SDSTAV = sysdate, and its second departure
// then sets that column to null.
struct Untrue {
  QString State;  // statements
  // The text that must stand among the messages when no letter is made. An empty text expects the
  // opposite, that the letter is made in spite of the change: a request refused 15 days ago does
  // not bar USNENP, one refused 14 days ago does.
  QString Why;
  bool Offered = true;  // else the dialog has no PDF for him alone
};
struct LetterCase {
  // Also the first letter of the key column: 'S' shows SIDENT = 1 and 'U' shows UIDENT = 1, so the
  // same code, such as SMLOUVA, can be tested once for each program.
  QChar Program;
  // Steps that are not empty must end with a bar, because the button is appended to them directly:
  // "edtCJNEZP=UZ/1|" and "btnPDF" become two steps.
  QString Code, Steps = {};
  // False leaves out the run with chkHromadne, for letters that are tried for one person alone.
  bool InBulk = true;
  QString TrueOf = {};  // statements after which the first person gets it
  // Each departure starts again from the reset and TrueOf, so they do not add up. Dates in the
  // texts are worked out from the state: for USNENP a DUPLATIDO of 20.12. must give 23.12., three
  // days later, and one of 30.12. must give 02.01.2027.
  std::vector<Untrue> Otherwise = {};
};
}  // namespace

// The helpers end their statement with a semicolon because callers join several pieces into one
// script. A piece without it would run into the next one.
static QString Student(const QString& columns) { return "update STUDIUM set " + columns + " where SIDENT = 1;"; }
static QString Applicant(const QString& columns) { return "update PRIHLASKA set " + columns + " where UIDENT = 1;"; }
// Changes the request that the reset inserts with ID 71. The reset sets nothing but its ID and
// UIDENT, so a letter about a request has to set the type and result itself.
static QString Request(const QString& columns) { return "update UZADOSTI set " + columns + " where ID = 71;"; }

// Each letter is tried in the state that calls for it and in states that differ from it by one
// circumstance. Where both ways are open, the single run and the list run must agree, both on
// making the letter and on the reason against it.
TEST_CASE("a letter is made only for whom it is true of, alone and in a list") {
  // The row hangs on the applicant, not on the study, yet it bars letters of program 'S' too. The
  // reset links them there by USIDENT = UIDENT, so study 1 belongs to applicant 1.
  const QString decided = "insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (1, 'ROZH', sysdate);";
  // Cuts the link that the reset has just made for program 'S'; the row in PRIHLASKA stays, but
  // belongs to no study.
  const Untrue notApplied{ Applicant("USIDENT = null"), "studium nemá přihlášku" };
  // Differs from the case above by a row in AUCHA that names study 1. The reason must then speak
  // of the archive instead of saying that there is no application.
  const Untrue archived{ "insert into AUCHA (UIDENT, USIDENT) values (901, 1);" + Applicant("USIDENT = null"),
                         "přihláška je v archivu" };
  // This bars USNEZP and USNENP, but is the very state in which VYZVOV is due, so it cannot be
  // moved into the common reset.
  const Untrue enrolled{ Student("SSTAV = 'S'"), "student už je zapsán do studia" };
  const Untrue wasDecided{ decided, "rozhodnutí děkana už bylo odesláno" };
  // Stopped with no reason given: the reset has put UDUVODZASTAVENI to null. The two constants
  // below add a reason.
  const Untrue stopped{ Applicant("UZASTAVENEPRIJRIZ = 'A'"), "přijímací řízení je zastavené" };
  // A stop bars a resolution when it has another reason than the resolution's own. 'P' bars
  // USNEZP, while USNENP goes on to look at the deadline for paying.
  const Untrue unpaid{ Applicant("UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'P'"), "z jiného důvodu: nezaplacený" };
  // 'V' bars USNEZP as well, but USNEZR lists the same state with an empty text: there it is the
  // letter's own reason and the letter is still made.
  const Untrue notMended{ Applicant("UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'V'"),
                          "z jiného důvodu: neodstraněné" };
  const Untrue ended{ Student("SSTAV = 'Z'"), "nemá odpovidající stav studia" };
  // Shared by both programs: the contract of a study and of an applicant, STUDPOTV, and USNEZPO,
  // which needs a decision that can be appealed against. Departures then take back single columns,
  // for instance UVPR.
  const QString admitted = Applicant("UVPR = '40', UDROZH = sysdate, UVPRPREZKUM = 'X'");
  // UPODKLADY says 'N' but is marked for recounting, so the answer has to come from the
  // attachments. One paper is required; with 'A' in place of %1 it counts as handed in and no call
  // is made, with 'Z' the call is made. The reset does not clear FDOP2PRILOHY and UPPRILOHA, so
  // the rows of 'Z' are still there when 'A' runs: keep that order.
  const QString uncounted = Applicant("UVZDELANI = 'A', UPODKLADY = 'N', UPODKLADYPREPOCITAT = 'A'") + R"(
    delete from FDOP2PRILOHY; insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) select FID, 'DSS', '1' from FDOPARAM;
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) select UIDENT, USKR, 'DSS', '%1' from PRIHLASKA;)";
  // SDSPLNIL1 holds the day alone, the hour comes from CAS. With the evaluation on 12.12. at
  // 12:00, a subject passed at + 0.7, which is 16:48, asks for a new evaluation, while one passed
  // at + 0.3, which is 07:12, was already counted and the decision is made.
  const QString evaluatedAtNoon =
      Student("SDSPLNIL1 = trunc(sysdate) - 9") + "update LMT_MASTER set CAS = trunc(sysdate) - 9 + 0.5;";
  // Puts the subject back to not passed before the next statement passes it, so that the script
  // holds a real change from 'N' to 'S'. The case without it alters the grade alone and must not
  // ask for a new evaluation.
  const QString notPassed = "update ZKOUS set ZSPLSEM = 'N';";
  // A period that ends on a Saturday, Sunday or feast day moves to the next working day, and the
  // last day itself still bars the letter. For USNEZR seven days from 13.12. end on Sunday 20.12.,
  // so the text names Monday 21.12., which is today; delivery on 11.12. ends them on Friday 18.12.
  // and the letter is made. For ROZUKS ten days from 9.12. end on Saturday 19.12. and move to
  // 21.12. too, whereas from 8.12. they end on the 18th. The days chosen lie right at these
  // borders.
  const std::vector<LetterCase> letters = {
    { 'S', "USNEZP", "edtNaFakultu=8.12.2026|", true, "", { notApplied, enrolled, wasDecided, unpaid, notMended } },
    { 'S',
      "USNENP",
      "",
      true,
      Applicant("UDPRIHL = date '2026-12-10'") +
          "insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, ASPLATNOST) values (90, 1, 'UPRIZ', 'S', 5, sysdate - 9);",
      { enrolled,
        { Applicant("UPLATBA = 'B'"), "má již zaplaceno" },
        { "update POPLATKY set STAV = 'N';", "nemá platný poplatek" },
        { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (91, 1, 'R', 'Z');", "" },
        { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, DVYSLEDEKZ) values (91, 1, 'R', 'Z', sysdate - 15);", "" },
        { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, DVYSLEDEKZ) values (91, 1, 'R', 'Z', sysdate - 14);",
          "od zamítnutí neuplynulo 14 dnů" },
        { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, DVYSLEDEKZ, DT) values (91, 1, 'R', 'Z', sysdate - 20, sysdate);",
          "od zamítnutí neuplynulo 14 dnů" },
        { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (91, 1, 'R', 'X');", "čeká na výsledek" },
        { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, PREZKUM) values (91, 1, 'R', 'Z', 'A');",
          "čeká na výsledek" },
        { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, PREZKUM, VYSLEDEKPR) values (91, 1, 'R', 'Z', 'A', 'Z');",
          "" },
        { Applicant("UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'Z'"), "z jiného důvodu: vzetí" },
        { "update POPLATKY set ASPLATNOST = sysdate + 9;", "lhůta k zaplacení ještě běží, do 30.12.2026" },
        { Applicant("UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'P'") +
              "update POPLATKY set TYP = 'XCZVZ', VYROZUMENI = 'U', STAV = 'X';",
          "dluží jen poplatek za celoživotní vzdělávání" },
        { "update FDOPARAM set DUPLATIDO = date '2026-12-30';", "lhůta k zaplacení ještě běží, do 02.01.2027" },
        { "update FDOPARAM set DUPLATIDO = date '2026-12-20';",  // prolonged after he had applied
          "lhůta k zaplacení ještě běží, do 23.12.2026" },
        { Applicant("UDPRIHL = date '2026-12-20'"), "po lhůtě pro podávání přihlášek, která je u oboru do 30.11.2026" },
        { Applicant("UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'P'") +
              "update POPLATKY set STAV = 'X', ASPLATNOST = sysdate;",
          "lhůta k zaplacení ještě běží, do 21.12.2026" } } },
    { 'S',
      "USNEPP",
      "edtNaFakultu=8.12.2026|edtNaPostu=4.12.2026|",
      true,
      "",
      { { "update FDOPARAM set DUPLATIDO = date '2026-12-04';", "přihláška byla podána včas" } } },
    { 'S',
      "USNEZR",
      "mmoUSNEZRCZ=podpis|",
      true,
      "insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMDORUCENI) values (1, 'VYZVOV', sysdate - 10);",
      { { "update DORUCOVANI set DATUMDORUCENI = sysdate - 8;", "lhůta z výzvy ještě běží, do 21.12.2026" },
        { "insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI) values (1, 'VYZVOV', sysdate - 2);",
          "novější výzva ještě není doručená" },
        { "insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI) values (1, 'VYZVOV', sysdate - 23);", "" },
        { "update DORUCOVANI set DATUMDORUCENI = null;", "nemá doručenou výzvu k odstranění vad" },
        { notMended.State, "" },
        { Applicant("UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'Z'"), "z jiného důvodu: vzetí" } } },
    { 'S',
      "VYZVOV",
      "mmoVYZVOVCZ=podpis|",
      true,
      Student("SSTAV = 'S'"),
      { notApplied, archived, wasDecided, stopped, ended } },
    { 'S', "SMLOUVA", "", true, admitted, {} },
    { 'S', "PRODLVIZ", "", false, "", { ended } },
    { 'S',
      "SDELZS",
      "",
      true,
      Student("SSTAV = 'Z', SZSTAV = '3', SDSTAV = sysdate"),
      { { Student("SZSTAV = '1'"), "nesprávný stav, nebo důvod", false },
        { Student("SDSTAV = null"), "nemá datum zanechání" },
        { Student("SDSTAV = sysdate + 9"), "studia zanechá až 30.12.2026" } } },
    { 'S',
      "PREK01",
      "edtCJNEZP=UZ/1|",
      true,
      Student("SSTAV = 'Z', SZSTAV = 'M', SDSTUPR = date '2016-09-15'"),
      { { Student("SZSTAV = '2'"), "neodpovidající stav studia/důvod", false },
        { Student("SDSTUPR = sysdate - 99"), "maximální doba studia skončí až " } } },
    { 'S',
      "ROZUKS",
      "",
      false,
      Student("SSTAV = 'S', SSPLNIL1 = 'N', SDSPLNIL1 = sysdate") +
          "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVDNYVYJADRENI) values (900, 1, 'VYZVY', 10);"
          "insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, DATUMVYPRAVENI, DATUMDORUCENI)"
          " values (1, 'VYZVY', '900', sysdate - 14, sysdate - 13);"
          "delete from ZZZL_STUDIUM where NEXT_MASTER_ID is not null;",  // nothing has changed since the call
      { { "update DORUCOVANI set DATUMDORUCENI = sysdate - 12;", "lhůta z výzvy ještě běží, do 21.12.2026" },
        { "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVDNYVYJADRENI) values (901, 1, 'VYZVY', 10);"
          "insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, DATUMODESLANI) values (1, 'VYZVY', '901', sysdate - 2);",
          "výzva ještě není doručená a lhůta z ní ještě běží, do 29.12.2026" },
        { Student("SDSPLNIL1 = sysdate - 9") + "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = sysdate - 2;",
          "vyhodnoťte plnění znovu" },
        { notPassed + evaluatedAtNoon + "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = trunc(sysdate) - 9 + 0.7;",
          "vyhodnoťte plnění znovu" },
        { notPassed + evaluatedAtNoon + "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = trunc(sysdate) - 9 + 0.3;",
          "" },
        { evaluatedAtNoon + "update ZKOUS set ZVYSL = '2', ZDT = sysdate - 2;", "" },  // a grade that was put right
        { "update DORUCOVANI set DATUMNEDORUCENI = DATUMDORUCENI, DATUMDORUCENI = null;"
          "insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, DATUMODESLANI, SPSLVYPRAVENIIDENT, STAV)"
          " values (1, 'VYZVY', '900', sysdate - 2, 'STUD2VYZVA-90010-900-v2', 'S');",
          "" },  // taken back before it left
        { "update STUD2VYZVA set SVSTAV = 'S';", "nemá vypravenou výzvu" } } },
    { 'S',
      "NEZP02",
      "edtCJNEZP=UZ/1|",
      true,
      Student("SSTAV = 'Z', SZSTAV = 'P', SDSTAV = sysdate") +
          "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVCJ, SVDT, SVDZAPISUDO, SVPOZNAMKA, SVTEXT)"
          " values (900, 1, 'VYZVYP', 'V/1', sysdate - 20, '20.12.2026', '1.12.2026', '1');"
          "insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, KDY, CJ, DATUMODESLANI)"
          " values (1, 'VYZVYP', '900', sysdate - 20, 'V/1', sysdate - 20);",
      { { "update STUD2VYZVA set SVDZAPISUDO = '21.12.2026';", "termín zápisu ještě neuplynul, je 21.12.2026" } } },
    { 'S',
      "POZVPROM",
      "",
      true,
      Student("SSTAV = 'A', SDDIPL = sysdate + 50"),
      { { Student("SSTAV = 'S'"), "neabsolvoval" },
        { Student("SDDIPL = null"), "nemá termín promoce" },
        { Student("SDDIPL = sysdate - 3"), "promoce už byla 18.12.2026" } } },
    { 'S',
      "PRSE",
      "edtZkKODPr=INF101|",
      true,
      Student("SDRUH = 'M', SROC = '4'") +
          "update ZKOUS set ZSPLSEM = 'S', ZSPLCELK = 'S', ZDATUM = sysdate; delete from KVALIFIKACE;",
      { { Student("SDRUH = 'B'"), "tuto způsobilost jeho studium nedává" },
        { "update ZKOUS set ZSPLCELK = 'N';", "nevygenerováno pro kód předmětu INF101" },  // passed in winter only
        { Student("SROC = '3'"), "tuto způsobilost jeho studium nedává" },
        { "insert into KVALIFIKACE (QID, QOIDENT, QSIDENT, QTYP) select 5, SOIDENT, 9, 'PRSE' from STUDIUM where SIDENT = 1;",
          "způsobilost už získal v jiném studiu" } } },
    { 'S',
      "ROZUP",
      "",
      false,
      "insert into SPREZKUMY (ID, IDENT, TYP, VYSLEDEKF) values (71, 1, 'I', 'V');",
      { { "update SPREZKUMY set VYSLEDEKF = 'X' where ID = 71;", "žádost není rozhodnutá" } } },
    { 'U',
      "VYZVPR",
      "edtKdyCZ=1.9.2027|edtDolozitDo=1.2.2027|",
      true,
      "",
      { stopped,
        { Applicant("UVZDELANI = 'A', UPODKLADY = 'A'"), "má již dodáno" },
        { uncounted.arg("Z"), "" },
        { uncounted.arg("A"), "má již dodáno" } } },
    { 'U',
      "SMLOUVA",
      "",
      true,
      admitted,
      { { Applicant("UVPR = '20'"), "nemá rozhodnutí o přijetí" },
        { Applicant("UPRIJAT = 'N'") +
              "insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI) values (1, 'ROZH', 'N', sysdate);",
          "nemá rozhodnutí o přijetí" },
        { Applicant("UZASTAVENEPRIJRIZ = 'A'"), "nemá rozhodnutí o přijetí" } } },
    { 'U',
      "STUDPOTV",
      "eOd12=1.9.2027|eDo12=30.6.2030|eZapisStud12=v aule|",
      true,
      admitted + "update ZEM set VIZOVAPOV = 'A';",
      { { Applicant("UVPR = '20'"), "nesplňuje parametry" },
        { "update ZEM set VIZOVAPOV = 'N';", "nesplňuje parametry" } } },
    { 'U',
      "ROZHMO",
      "",
      true,
      Request("TYP = 'M', VYSLEDEKZ = 'S'"),
      { { Request("VYSLEDEKZ = 'X'"), "žádost není rozhodnutá (ID žádosti: 71)" },
        { Request("VYSLEDEKZ = 'K'"), "zastavené řízení" } } },
    { 'U',
      "STANDEKOD",
      "",
      false,
      Applicant("UPREZKUM = 'A'"),
      { { Applicant("UPREZKUM = 'N'"), "nepodal odvolání" } } },
    { 'U',
      "ROZHUP",
      "",
      false,
      Request("TYP = 'U', VYSLEDEKZ = 'S'"),
      { { Request("VYSLEDEKZ = 'Z'"), "žádosti nebylo vyhověno" } } },
    { 'U',
      "VYZVOPR",
      "edtDolozitCZ=vysvědčení|",
      false,
      Request("TYP = 'U', VYSLEDEKZ = 'X'"),
      { { Request("VYSLEDEKZ = 'S'"), "žádost je už vyřízená" } } },
    { 'U',
      "SDELPNR",
      "",
      false,
      Applicant("UVPR = '20', UDROZH = sysdate") +
          Request("TYP = 'P', VADAPREDODV = 'A', DZADOST = sysdate - 9, DVYSLEDEKZ = sysdate") +
          "insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ) values (1, 'ROZH', 'R/1');",
      { { Applicant("UVPR = '10', UPRIJAT = 'A'"), "uchazeč je přijatý" } } },
    { 'U',
      "VYZVOO",
      "",
      false,
      Request("TYP = 'P', VYSLEDEKZ = 'X', VADAPODPIS = 'A', DZADOST = sysdate"),
      { { Request("VADAPODPIS = 'N', VADADUPLICITA = 'A'"), "není označeno, co má být doplněno" } } },
    { 'U',
      "USNEZPO",
      "rbPodpisDekan|",
      false,
      admitted +
          Request("TYP = 'P', VYSLEDEKZ = 'X', VADAPODPIS = 'A', DNYVYJADRENI = 10, DZADOST = sysdate, CJZ = 'O/1'") +
          "insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMDORUCENI) values (1, 'ROZH', 'R/1', sysdate);"
          "insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMDORUCENI) values (1, 'VYZVOO', 71, sysdate - 13);",
      { { "update DORUCOVANI set DATUMDORUCENI = sysdate - 11;", "lhůta z výzvy ještě běží" },
        { "insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMODESLANI) values (1, 'VYZVOO', 71, sysdate - 2);",
          "novější výzva ještě není doručená" },
        { Request("VADAPREDODV = 'A'"), "nemá doručenou výzvu" },
        { "insert into UZADOSTI (ID, UIDENT, TYP, SPSLPODID) values (72, 1, 'P', 'P2');", "nemá doručenou výzvu" },
        { Request("VYSLEDEKZ = 'S'"), "o odvolání už bylo rozhodnuto" },
        { "insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPVYSLEDEK, UPDVYSLEDEK)"
          " select 5, UIDENT, USKR, 'N', 'A', sysdate from PRIHLASKA where UIDENT = 1;",
          "o odvolání už bylo rozhodnuto" } } },
  };
  // Holds for the whole table and is put back when the test ends, also if it ends by an exception.
  // Being declared before the desk, it outlives it.
  const QScopedValueRollback nurses(SettingsForTests().PracticalNurseFaculties, CodeList{ "*90010*" });
  std::unique_ptr<LetterDesk> desk;
  for (const auto& [program, code, steps, inBulk, trueOf, otherwise] : letters) {
    // A desk serves as long as the program stays the same. The table lists the 'S' letters before
    // the 'U' letters, so two desks are enough; mixing them would work, but build more.
    if (!desk || RunningProgram != program) {
      // The old desk must be gone before the new one is constructed. With the next line alone, the
      // new object would be built first and the old one destroyed after it.
      desk.reset();
      desk.reset(new LetterDesk({}, program));
      desk->Show(QString(program) + "IDENT = 1");
    }
    std::vector<Untrue> states = otherwise;
    // The empty entry adds nothing to TrueOf and has no text against the letter. So each row of
    // the table, even SMLOUVA without departures, is tried at least once in the state where the
    // letter must be made.
    states.push_back({});  // true
    for (const auto& [state, why, offered] : states) {
      // Puts back what the cases change most, then applies the letter's own state and the
      // departure, in that order. Tables and columns not named here, such as ZKOUS, KVALIFIKACE,
      // SROC or SSPLNIL1, keep what an earlier case left in them, so a letter that depends on them
      // has to set them in its TrueOf.
      desk->Run(R"(
        delete from DORUCOVANI; delete from STUD2VYZVA; delete from UPREZKUM; delete from POPLATKY; delete from SPREZKUMY; delete from UZADOSTI; delete from AUCHA;
        insert into UZADOSTI (ID, UIDENT) values (71, 1);
        update FDOPARAM set DUPLATIDO = date '2026-11-30'; update ZEM set VIZOVAPOV = 'A';
        update STUDIUM set SSTAV = 'N', SZSTAV = null, SDSTAV = null, SDDIPL = null;
        update PRIHLASKA set UPLATBA = 'N', UVZDELANI = 'N', UPODKLADY = 'N', UPODKLADYPREPOCITAT = null, UVPR = '90', UVPRPREZKUM = 'X', UPREZKUM = 'N', UDROZH = null,
                             UZASTAVENEPRIJRIZ = 'N', UDUVODZASTAVENI = null, USIDENT = )" +
                QString(program == 'S' ? "UIDENT;" : "null;") + trueOf + state);
      // Letters of program 'U' and ROZUP are asked for with a request's ID; ROZUP means the row 71
      // that its own state inserts into SPREZKUMY. The others go without one.
      const LetterRequest request{ .Code = code, .RequestId = code == "ROZUP" || program == 'U' ? "71" : "" };
      // Takes a slice of the two ways. Offered and InBulk give mid(0, 2), both; without InBulk
      // mid(0, 1), the single run; not offered gives mid(1, 2), where one entry is left, the list
      // run. A case with both false would still get the list run.
      for (const QString& how : QStringList{ "btnPDF", "chkHromadne|btnPDF" }.mid(!offered, inBulk ? 2 : 1)) {
        INFO(program.toLatin1(), " ", code, " ", how, " ", why);
        const int made = desk->Make(request, steps + how);
        // Takes the messages away after each run, so that a reason given for one way cannot
        // satisfy the check of the next.
        const QString said = QString::fromStdString(desk->Said.Take());
        // Compares the number with a truth value: one letter when there is no reason against it,
        // none otherwise. An empty text is contained in whatever was said, so in the true cases
        // the number alone decides, and the messages are shown if it fails.
        CHECK_MESSAGE((made == why.isEmpty() && said.contains(why)), said);
      }
    }
  }
}

TEST_CASE("the office can choose the reason of leaving that each notice tells") {
  LetterDesk desk;
  const std::pair<QString, QString> notices[] = { { "NEZP01", "nezapsání do dalšího" },
                                                  { "NEZP02", "nezapsání po přerušení" },
                                                  { "PREK01", "maximální doby" } };
  // Goes from the notice to its code and from there to the name in ZSTAV, so the check holds the
  // wording and not the code. A code may change as long as its name still tells this reason.
  for (const auto& [code, reason] : notices)
    CHECK_MESSAGE(GetCodeName("ZSTAV", NezpKindCode(code)).contains(reason), code);
}

// Applicant 1 and study 1 are the same person through USIDENT = UIDENT. The call is recorded once
// under the applicant and once under the study, and in both cases the list run by program 'U' must
// leave him out and call the other one.
TEST_CASE("a list's run leaves out whom the other office has called for the same") {
  // The first word becomes a column name in the insert, the second fills DATUMODESLANI and
  // POZNAMKA. The study's call left on 18.11., more than a month ago, and still counts because its
  // note lets him answer until 15.1.2027.
  for (const auto& [office, sent] :
       { std::pair<QString, QString>("UIDENT", "date '2026-12-18', null"),
         { "SIDENT", "date '2026-11-18', '15.1.2027'" } }) {  // the day until which he may answer
    CAPTURE(office);
    LetterDesk desk(R"(
      update PRIHLASKA set UVPR = '90', UVZDELANI = 'N', UPODKLADY = 'N', UVPRPREZKUM = 'X', UPREZKUM = 'N', UDROZH = null, UZASTAVENEPRIJRIZ = 'N', USIDENT = UIDENT;
      insert into DORUCOVANI ()" +
                        office + ", TYPSOUBORU, DATUMODESLANI, POZNAMKA) values (1, 'VYZVPR', " + sent + ")",
                    'U');
    desk.Show("UIDENT < 3");
    CHECK(desk.Make({ "VYZVPR" }, "edtKdyCZ=1.9.2027|edtDolozitDo=1.2.2027|chkHromadne|btnPDF") == 1);
    // Stops after the day on purpose: it fits both 18.12. and 18.11.
    CHECK(desk.Said.Take().c_str() == doctest::Contains("výzvu už má, odeslána 18."));
  }
}

TEST_CASE("at the other schools only those are called for documents who are not refused on paper") {
  // The two rounds differ by InstallationC, which is set to the running installation's code when
  // no refusals are made. The data and the first result are the same in both.
  for (const bool makesRefusals : { true, false }) {
    // Gives the three people three results: '20' to the first, '10' to the second, '90' to the
    // third. UDROZH is filled for them all, so a decision day by itself must not keep anybody from
    // being called.
    LetterDesk desk(R"(
      update PRIHLASKA set UVPR = decode(UIDENT, 1, '20', 2, '10', '90'), UDROZH = date '2026-12-01', UVZDELANI = 'N',
                           UVPRPREZKUM = 'X', UPREZKUM = 'N', UZASTAVENEPRIJRIZ = 'N', USIDENT = null, UFID = 1)",
                    'U');
    SettingsForTests().UniversityInstallation = "1";
    if (!makesRefusals) SettingsForTests().InstallationC = InstallationCode;
    desk.Show("UIDENT < 4");
    const auto made = [&] {
      return desk.Make({ "VYZVPR" }, "edtKdyCZ=1.9.2027|edtDolozitDo=1.2.2027|chkHromadne|btnPDF");
    };
    CHECK(made() == 3);  // his points may only be missing
    // Clears the calls of the run before and records one decision: for person 1 with '20' where
    // refusals are made, for person 2 with '10' where they are not. Either way one of the three
    // now counts as not admitted.
    desk.Run(
        "delete from DORUCOVANI; insert into DORUCOVANI (UIDENT, TYPSOUBORU, KDY) select UIDENT, 'ROZH',"
        " date '2026-12-01' from PRIHLASKA where UIDENT = " +
        QString(makesRefusals ? "1" : "2"));
    CHECK(made() == 2);
    CHECK(desk.Said.Take().c_str() == doctest::Contains("uchazeč není přijat"));
    if (!makesRefusals) continue;
    // The refusal of person 2 is dated 1.12., one day after PAUCHDPODKLADY. With person 1 already
    // out, person 3 alone is left to be called.
    desk.Run(
        "update PARAMS set PAUCHDPODKLADY = date '2026-11-30'; insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, KDY)"
        " values (2, 'ROZH', 'N', date '2026-12-01')");
    CHECK(made() == 1);  // he was refused for his documents
  }
}

TEST_CASE("the study office hears of a contract that the applicant has got, though his application is archived") {
  // The contract is recorded under applicant 902, who is found in AUCHA and not in PRIHLASKA.
  // Study 2 leads to it through the archive's USIDENT, so looking among current applications alone
  // would not find the letter.
  LetterDesk desk(R"(
    insert into AUCHA (UIDENT, USIDENT, UDROZH) values (902, 2, date '2026-06-30');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (902, 'SMLOUVA', date '2026-12-18'))");
  desk.Show("SIDENT < 3");
  // Supplies the answer to the question that the run asks. Its text is checked below, as it must
  // name the day on which the archived applicant's contract was sent.
  ShownMessages said({ "Ano" });
  CHECK(desk.Make({ "SMLOUVA" }, "chkHromadne|btnPDF") == 1);
  CHECK(said.Take().c_str() == doctest::Contains("odeslanou 18.12.2026"));
}

TEST_CASE("at the other schools last year's applicants, who are still listed, get no contract with this year's") {
  // The two applicants have the same result and decision day and differ in USKR and in the day of
  // their decision letter, 2025 against 2026. The one contract made must therefore go to person 2.
  LetterDesk desk(R"(;
    update PRIHLASKA set UVPR = '10', UPRIJAT = 'A', UVZDELANI = 'A', UPODKLADY = 'A', UVPRPREPOCITAT = null,
                         UPODKLADYPREPOCITAT = null, UDROZH = date '2026-06-30',
                         USKR = decode(UIDENT, 1, '2025', '2026') where UIDENT < 3;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KDY) values (1, 'ROZH', date '2025-06-30');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KDY) values (2, 'ROZH', date '2026-06-30'))",
                  'U');
  SettingsForTests().UniversityInstallation = "1";
  desk.Show("UIDENT < 3");
  CHECK(desk.Make({ "SMLOUVA" }, "chkHromadne|btnPDF") == 1);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("přihláška je z dřívějšího přijímacího řízení"));
}

// The three kinds of answer share one pattern: the first request is answered and the answer sent,
// the same request can't be answered again, and a second request of the same kind still can.
TEST_CASE("an answer that was sent bars no answer to another request, and each names its own") {
  // Requests 71 to 76 form three pairs of types N, U and P, with days 1.12. and 8.12. They belong
  // to one applicant, so the request's ID is what tells an answer's request from its twin.
  LetterDesk desk(R"(;
      delete from TISKSABLONA; delete from UZADOSTI; delete from UPREZKUM; update PRIHLASKA set UDROZH = date '2026-11-20';
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMODESLANI, DATUMDORUCENI) values (1, 'ROZH', 'UZ/5', date '2026-12-09', date '2026-12-10');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ) values (71, 1, 'N', date '2026-12-01', 'S');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ) values (72, 1, 'N', date '2026-12-08', 'S');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ) values (73, 1, 'U', date '2026-12-01', 'S');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ) values (74, 1, 'U', date '2026-12-08', 'S');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VADAPREDODV) values (75, 1, 'P', date '2026-12-01', 'A');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VADAPREDODV) values (76, 1, 'P', date '2026-12-08', 'A'))",
                  'U');
  desk.Show("UIDENT = 1");
  for (const auto& [code, first, second] :
       { std::tuple("ROZHNT", "71", "72"), { "ROZHUP", "73", "74" }, { "SDELPNR", "75", "76" } }) {
    CHECK_MESSAGE(desk.Make({ .Code = code, .RequestId = first }) == 1, desk.Said.Take());
    // Marks the answer just made as sent. Answers from earlier rounds already have a day and keep
    // it.
    desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate where DATUMODESLANI is null");
    // Must be set before the dialog opens. It looks at the button and closes the dialog by
    // mrCancel, so nothing is made; the button has to be hidden because this request has its
    // answer.
    desk.Windows["frmTiskVyzvy"] = [](Window dialog) {
      CHECK(!dialog.Get<TButton>("btnPDF").Visible());
      dialog.Form.ModalResult = mrCancel;
    };
    // Called directly, since Make would go on to press the button that must not be there.
    HromadnePIS({ .Code = code, .RequestId = first });
    CHECK_MESSAGE(desk.Make({ .Code = code, .RequestId = second }) == 1, desk.Said.Take());
  }
  // The call for request 77 was delivered on 10.12. and names no number of days, so a week applies
  // and ended on 17.12. That lets the resolution below be made.
  desk.Run(R"(
    insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, CJZ, VADAPODPIS) values (77, 1, 'P', date '2026-12-09', 'O/1', 'A');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, KDY, DATUMDORUCENI, DATUMODESLANI)
    values (1, 'VYZVOO', 77, date '2026-12-09', date '2026-12-10', date '2026-12-09'))");
  CHECK_MESSAGE(desk.Make({ "USNEZPO" }, "rbPodpisDekan|btnPDF") == 1, desk.Said.Take());
  // The leading blank is the decision ROZH, which has no request. 77 stands twice, for the call
  // inserted above and for the resolution, which found its request without being given an ID.
  CHECK(desk.Deliveries("ID_ZADOSTI") == " 71 72 73 74 75 76 77 77");
  // Appeal 78 is dated 12.12., two days after the resolution USNENP was sent. It is taken as aimed
  // at that resolution, so the notice made for 75 and 76 must be withheld.
  desk.Run(R"(
    insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VADAPREDODV) values (78, 1, 'P', date '2026-12-12', 'A');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (1, 'USNENP', date '2026-12-10'))");
  CHECK(desk.Make({ .Code = "SDELPNR", .RequestId = "78" }) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("směřuje proti usnesení"));
}

TEST_CASE("a list's granted waivers get their decision, also after a call to complete the request") {
  // Four applicants have a granted request each, numbered 70 plus their UIDENT. Person 1 was
  // called to complete it, person 2 has no letter, person 3 has a decision for it, and person 4
  // has an imported decision that names no request.
  LetterDesk desk(R"(;
      delete from UZADOSTI;
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ)
      select 70 + UIDENT, UIDENT, 'U', date '2026-12-01', 'S' from PRIHLASKA where UIDENT < 5;
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMODESLANI, DATUMDORUCENI)
      select UIDENT, decode(UIDENT, 1, 'VYZVOPR', 'ROZHUP'), 70 + UIDENT, date '2026-12-09', date '2026-12-10'
        from PRIHLASKA where UIDENT in (1, 3);
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, IMPORTFILENAME, KDY, DATUMODESLANI)
      values (4, 'ROZHUP', 'vlastní.pdf', date '2026-12-08', date '2026-12-09'))",
                  'U');
  desk.Show("UIDENT < 5");
  CHECK(desk.Make({ .Code = "ROZHUP", .WholeList = true }) == 2);
  // The first three rows are those inserted above, the last two the new ones. A call does not
  // count as an answer, so person 1 gets his decision; the imported letter of person 4 does count,
  // though it carries no request ID.
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU") == "1|VYZVOPR 3|ROZHUP 4|ROZHUP 1|ROZHUP 2|ROZHUP");
  // It was the refusal of another request.
  desk.Run(R"(
    insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ, DVYSLEDEKZ) values (80, 4, 'U', date '2026-11-20', 'Z', date '2026-12-07');
    update UZADOSTI set DVYSLEDEKZ = date '2026-12-07' where ID = 74)");
  desk.Show("UIDENT = 4");
  CHECK(desk.Make({ .Code = "ROZHUP", .WholeList = true }) == 1);
}

TEST_CASE("no resolution rests on a former call while a newer one is under way") {
  // Request 71 is the one the call speaks of; 72 and 73 are further appeals of the same person
  // that must not be taken instead. The call V/1 was delivered on 5.12. and its days are over. The
  // last insert copies both calls as V/2, sent on 20.12. and not delivered; the underscore stands
  // for one letter and so matches VYZVOO and VYZVOV.
  LetterDesk desk(R"(;
      delete from UPREZKUM; delete from UZADOSTI; update PRIHLASKA set UDROZH = date '2026-11-02', UVPR = null, UVPRPREZKUM = 'X';
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMODESLANI, DATUMDORUCENI) values (2, 'ROZH', 'UZ/5', date '2026-11-20', date '2026-11-21');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, CJZ, VADAPODPIS) values (71, 2, 'P', date '2026-12-01', 'O/1', 'A');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, CJZ, PREDANO) values (72, 2, 'P', date '2026-12-01', 'VQVESK/1', 'A');
      insert into UZADOSTI (ID, UIDENT, TYP, SPSLPODID, VADADUPLICITA) values (73, 2, 'P', 'P2', 'A');
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, KDY, CJ, DATUMDORUCENI, DATUMODESLANI)
      select decode(TYP, 'VYZVOO', 2, 1), TYP, decode(TYP, 'VYZVOO', 71), date '2026-12-02', 'V/1', date '2026-12-05', date '2026-12-03'
        from (select 'VYZVOO' TYP from DUAL union all select 'VYZVOV' from DUAL);
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, KDY, CJ, DATUMODESLANI)
      select UIDENT, TYPSOUBORU, ID_ZADOSTI, date '2026-12-20', 'V/2', date '2026-12-20' from DORUCOVANI where TYPSOUBORU like 'VYZVO_')",
                  'U');
  for (const auto& [who, code, steps] :
       { std::tuple(1, "USNEZR", "mmoUSNEZRCZ=podpis|btnPDF"), { 2, "USNEZPO", "rbPodpisDekan|btnPDF" } }) {
    desk.Show("UIDENT = " + QString::number(who));
    CHECK(desk.Make({ code }, steps) == 0);
    CHECK(QString::fromStdString(desk.Said.Take()).endsWith("novější výzva ještě není doručená"));
    // Once V/2 has come back undelivered it no longer stands in the way, and the resolution can
    // rest on V/1, whose days have run out.
    desk.Run("update DORUCOVANI set DATUMNEDORUCENI = date '2026-12-21' where CJ = 'V/2'");
    CHECK(desk.Make({ code }, steps) == 1);
    // The update above touched V/2 of both people. Without this the second round would start with
    // a returned call and its first check, which expects no letter, would fail.
    desk.Run("update DORUCOVANI set DATUMNEDORUCENI = null where CJ = 'V/2'");
  }
}

TEST_CASE("a study is not ended while the records service still carries the call to comment, or has just returned it") {
  // The call gives ten days and was posted on 9.12. but has no delivery day. Counted from posting,
  // the days would have ended by 21.12., so the first check fails if posting is taken for
  // delivery.
  LetterDesk desk(R"(;
      update STUDIUM set SSTAV = 'S' where SIDENT = 1;
      insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVDNYVYJADRENI) values (900, 1, 'VYZVY', 10);
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, DATUMODESLANI, DATUMVYPRAVENI)
      values (1, 'VYZVY', '900', date '2026-12-09', date '2026-12-09'))");
  RecordsServiceInUse service(desk);
  desk.Show("SIDENT = 1");
  // While the call is still on its way, the text must name 07.01.2027. Returned on 20.12., its ten
  // days run from that day and end on 30.12.
  for (const auto& [returned, until] : { std::pair("null", "07.01.2027"), { "date '2026-12-20'", "30.12.2026" } }) {
    desk.Run(QString("update DORUCOVANI set DATUMNEDORUCENI = ") + returned);
    CHECK(desk.Make({ .Code = "ROZUKS" }) == 0);
    const std::string said = desk.Said.Take();
    CHECK_MESSAGE(said.find(until) != std::string::npos, said);
  }
  // The select copies the one existing row as a second sending on 18.12. with its own
  // SPSLVYPRAVENIIDENT, while the first keeps its delivery on 10.12.
  desk.Run(R"(
    update DORUCOVANI set DATUMNEDORUCENI = null, DATUMDORUCENI = date '2026-12-10';
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, DATUMODESLANI, DATUMVYPRAVENI, SPSLVYPRAVENIIDENT)
    select SIDENT, TYPSOUBORU, POZNAMKA, date '2026-12-18', date '2026-12-18', 'STUD2VYZVA-90010-900-v2' from DORUCOVANI)");
  // Ten days from 10.12. end on Sunday 20.12. and move to Monday the 21st, so the 22nd is the
  // first day on which the decision may be made. Ten days from the second sending would still be
  // running.
  desk.SetNow("2026-12-22 10:00:00");
  const int made =
      desk.Make({ .Code = "ROZUKS" });  // he has had his days; that the call was sent again gives no others
  CHECK_MESSAGE(made == 1, desk.Said.Take());
}

TEST_CASE("elsewhere the days of a posted call begin with its delivery, too, also when it was printed alone") {
  // Sent and Posted are put into the update as SQL: KDY copies the letter's own day, 13.12., and
  // null leaves the date empty. Sent but not posted, the ten days count from 13.12. and end on
  // 23.12. With neither date the program has to ask, and the answer decides whether there is a
  // call at all.
  const struct {
    const char *Sent, *Posted, *Answer, *Said;
  } cases[] = {
    { "KDY", "KDY", "", "do 07.01.2027" },
    { "KDY", "null", "", "do 23.12.2026" },  // through the web application
    { "null", "null", "Ano", "do 07.01.2027" },
    { "null", "null", "Ne", "Neexistuje písemnost" },
  };
  for (const auto& [sent, posted, answer, text] : cases) {
    CAPTURE(sent);
    LetterDesk desk(QString(R"(;
      update STUDIUM set SSTAV = 'S' where SIDENT = 1;
      insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVDNYVYJADRENI) values (900, 1, 'VYZVY', 10);
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, DOCYID, KDY) values (1, 'VYZVY', '900', 1, date '2026-12-13');
      update DORUCOVANI set DATUMODESLANI = %1, DATUMVYPRAVENI = %2)")
                        .arg(sent, posted));
    SettingsForTests().UniversityInstallation = "1";
    desk.Show("SIDENT = 1");
    ShownMessages said({ answer });
    CHECK(desk.Make({ .Code = "ROZUKS" }) == 0);
    CHECK(said.Take().c_str() == doctest::Contains(text));
  }
}

TEST_CASE("elsewhere a decision that has left on paper, unrecorded, is not replaced by a second one") {
  const struct {
    // False sets UniversityInstallation to "1", as the tests of the other schools do; true leaves
    // the setting as it is.
    bool University;
    const char *Code, *Made, *Answer, *Rows;  // the days of the letters, and of their posting
  } cases[] = {
    { false, "ROZUKS", "2026-12-10", "Ano", "10.12.|10.12." },
    { false, "ROZPOP", "2026-12-10", "Ano", "08.12.|08.12. 10.12.|10.12. 21.12.|" },  // he may get another
    { false, "ROZPOP", "2026-12-10", "Ne", "08.12.| 21.12.|" },
    { false, "ROZHNT", "2026-12-10", "Ano", "10.12.|10.12." },
    { false, "ROZS04", "2026-12-10", "Ano", "10.12.|10.12." },  // on a scholarship that has changed since
    { false, "ROZUKS", "2026-12-21", "", "21.12.|" },
    { true, "ROZUKS", "2026-12-10", "", "21.12.|" },
  };
  // With "Ano" the letter of 10.12. is recorded as posted on its own day, and no second one is
  // made. ROZPOP may be repeated, so it also gets a new letter of 21.12.; with "Ne" the letter of
  // 10.12. gives way to the new one, while the older one of 8.12. stays. A letter made today
  // raises no question.
  for (const auto& [university, code, made, answer, rows] : cases) {
    CAPTURE(code);
    CAPTURE(answer);
    const bool applicant = QString(code) == "ROZHNT";
    // One script serves four codes. The row of 8.12. appears for ROZPOP alone, and ID_SPREZKUMY
    // stays null for the rest because decode has no default. The scholarship points at the ROZS04
    // row by max(ID), so it must be inserted after it. The last update moves a ROZHNT from the
    // study to applicant 1 and ties it to request 70.
    LetterDesk desk(QString(R"(;
      update STUDIUM set SSTAV = 'S' where SIDENT = 1;
      insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (70, 1, 'C', '2', 'V');
      delete from UZADOSTI;
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ) values (70, 1, 'N', date '2026-12-01', 'S');
      insert into DOCY (DOCID, DOCUMENT) values (1, 'x');
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI)
      values (1, 'VYZVY', date '2026-11-01', date '2026-11-02');
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DOCYID, KDY, ID_SPREZKUMY)
      select 1, '%1', 1, date '2026-12-08', 70 from DUAL where '%1' = 'ROZPOP';
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DOCYID, KDY, ID_SPREZKUMY)
      values (1, '%1', 1, date '%2', decode('%1', 'ROZPOP', 70));
      update STUDIUM set SSTIP = 'A' where SIDENT = 1; delete from STIP;
      insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, IDROZH)
      select 75, 1, 'PRO', 1500, max(ID) from DORUCOVANI where TYPSOUBORU = 'ROZS04';
      update DORUCOVANI set SIDENT = null, UIDENT = 1, ID_ZADOSTI = 70 where TYPSOUBORU = 'ROZHNT')")
                        .arg(code, made),
                    applicant ? 'U' : 'S');
    if (!university) SettingsForTests().UniversityInstallation = "1";
    desk.Show(applicant ? "UIDENT = 1" : "SIDENT = 1");
    const ShownMessages said({ answer });
    // 70 is the ID both in SPREZKUMY and in UZADOSTI, so one value fits ROZPOP and ROZHNT. The
    // number made is not checked here; the rows below show what was recorded, replaced or added.
    desk.Make({ .Code = code, .RequestId = QStringList{ "ROZUKS", "ROZS04" }.contains(code) ? "" : "70" });
    CHECK(desk.Rows("select to_char(KDY, 'DD.MM.'), to_char(DATUMODESLANI, 'DD.MM.') from DORUCOVANI "
                    "where TYPSOUBORU like 'ROZ%' order by ID")
              .join(' ') == rows);
  }
}

TEST_CASE(
    "a list of those who were called ends no study that has passed since, is interrupted, divides its year, or waits for an answer") {
  // Study 1 is left without a call. Of those called, 2 has passed on 18.12., 3 is interrupted, 5
  // waits for the answer to a request of 10.12., and 6 has had state R since 15.12. So 4 and 7
  // remain, 7 although it is in state R as well. The subjects are dated before the evaluation, so
  // that none asks for a new one.
  LetterDesk desk(R"(;
      update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-11-20', SSPLNIL2 = 'N', SDSPLNIL2 = date '2026-11-20';
      update STUDIUM set SSTAV = 'R', SSKR = '2026', SDOSTAV = date '2027-09-30' where SIDENT = 7;
      update LMT_MASTER set CAS = date '2026-11-20';
      update STUDIUM set SSPLNIL2 = 'S', SDSPLNIL2 = date '2026-12-18' where SIDENT = 2;
      update STUDIUM set SSTAV = 'P' where SIDENT = 3;
      update STUDIUM set SSTAV = 'R', SDSTAV = date '2026-12-15', SDOSTAV = date '2028-09-30' where SIDENT = 6;
      update ZKOUS set ZDT = date '2026-11-10';
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI)
      select SIDENT, 'VYZVY', date '2026-12-01', date '2026-12-02' from STUDIUM where SIDENT in (2, 3, 4, 5, 6, 7);
      insert into SPREZKUMY (ID, IDENT, TYP, STAV, OBDRZENO) values (95, 5, 'IP', '1', date '2026-12-10'))");
  desk.Show("SIDENT < 8");
  CHECK(desk.Make({ .Code = "ROZUKS", .WholeList = true }) == 2);
  const std::string said = desk.Said.Take();
  for (const char* why : { "nemá vypravenou výzvu", "18.12.2026", "má přerušené studium",
                           "ze dne 10.12.2026 ještě není vyřízená", "od 15.12.2026 má stav" })
    CHECK_MESSAGE(said.find(why) != std::string::npos, said);
  // Asked for alone, the same people are not simply left out: the dialog puts a question, and
  // without a yes nothing is made.
  for (const char* study : { "SIDENT = 2", "SIDENT = 5" }) {
    desk.Show(study);
    CHECK(desk.Make({ .Code = "ROZUKS" }) == 0);
    CHECK(desk.Said.Take().find("Opravdu má být jeho studium ukončeno") != std::string::npos);
  }
  for (const char* study : { "SIDENT = 2", "SIDENT = 3", "SIDENT = 5" }) {  // they may have to leave for another reason
    const ShownMessages yes({ "Ano" });
    desk.Show(study);
    CHECK(desk.Make({ .Code = "ROZUKS" }) == 1);
  }
  // The call waited for its signature, or came back and was sent again.
  desk.Run(R"(
    update DORUCOVANI set KDY = date '2026-11-21' where TYPSOUBORU = 'VYZVY';
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, SPSLVYPRAVENIIDENT)
    values (4, 'VYZVY', date '2026-12-02', 'STUD2VYZVA-90010-7-v2');
    update STUDIUM set SSPLNIL2 = 'S', SDSPLNIL2 = date '2026-11-25' where SIDENT = 4)");
  // The call is now dated 21.11. but was sent on 1.12. and again on 2.12., and the fulfilment
  // dates from 25.11. It must count as later than the call, so the day the call was made decides
  // and not the day it left.
  desk.Show("SIDENT = 4");
  CHECK(desk.Make({ .Code = "ROZUKS", .WholeList = true }) == 0);
  CHECK(desk.Said.Take().find("25.11.2026") != std::string::npos);
}

TEST_CASE("whose decision was cancelled is ended by a later run for the list only after a question") {
  // Both studies were called and have had their days. Study 5 differs by a decision of 16.12. that
  // was sent and then cancelled, marked by STORNO = 'A'.
  LetterDesk desk(R"(;
      delete from SPREZKUMY;
      update STUDIUM set SSTAV = 'S', SSPLNIL2 = 'N', SDSPLNIL2 = date '2026-11-20';
      update ZKOUS set ZDT = date '2026-11-10';
      update LMT_MASTER set CAS = date '2026-11-20';
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, KDY, DATUMODESLANI, DATUMDORUCENI)
      select SIDENT, 'VYZVY', date '2026-12-01', date '2026-12-01', date '2026-12-02' from STUDIUM where SIDENT in (4, 5);
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, KDY, DATUMODESLANI, STORNO)
      values (5, 'ROZUKS', date '2026-12-16', date '2026-12-16', 'A'))");
  desk.Show("SIDENT in (4, 5)");
  // "Ne" leaves out study 5 and makes the letter for 4; "Ano" makes both. The second run meets the
  // unsent letter of the first, which must not keep study 4 from being counted again.
  for (const auto& [answer, made] : { std::pair("Ne", 1), { "Ano", 2 } }) {
    ShownMessages said({ answer });
    CHECK(desk.Make({ .Code = "ROZUKS", .WholeList = true }) == made);
    // Joins the question and the report, so the day of the cancelled decision may stand in either.
    const std::string text = said.Take() + desk.Said.Take();
    CHECK_MESSAGE(text.find("ze dne 16.12.2026 bylo stornováno") != std::string::npos, text);
  }
}

TEST_CASE("who was called for another reason than his fulfilment is ended with a list after one question") {
  // The fulfilment of SSPLNIL1 is 'S' from 20.11., before the calls of 2.12., so these calls
  // cannot rest on it. The older rows of ZZZL_ZKOUS are deleted, so that later changes of the
  // subjects stand out.
  LetterDesk desk(R"(;
      delete from SPREZKUMY;
      update STUDIUM set SSTAV = 'S', SSKR = '2026', SSPLNIL1 = 'S', SDSPLNIL1 = date '2026-11-20', SSPLNIL2 = null, SNSTAV = null, SISP = null;
      update STUDIUM set SSTAV = 'D', SDSTAV = date '2026-09-28', SDOSTAV = date '2026-11-30' where SIDENT = 5;
      update ZKOUS set ZSPLSEM = 'N', ZDT = date '2026-11-10', ZSKR = '2025';
      delete from ZZZL_ZKOUS;
      update LMT_MASTER set CAS = date '2026-11-20';
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI)
      select SIDENT, 'VYZVY', date '2026-12-02', date '2026-12-03' from STUDIUM where SIDENT < 6)");
  // Moves the day first and then makes the change, because sysdate in the statement must give that
  // day: the evaluation entered at "12-10" is expected in the text as 10.12.2026. The steps below
  // go forward in time.
  const auto at = [&](const char* day, const QString& change) {
    desk.SetNow(QString("2026-%1 10:00:00").arg(day));
    desk.Run(change);
  };
  at("11-25", "update STUDIUM set SSPLNIL1 = 'N' where SIDENT = 3");  // that was wrong, and the call with it
  at("11-28", "update STUDIUM set SSPLNIL1 = 'S' where SIDENT = 3");
  at("12-10", "update STUDIUM set SDSPLNIL1 = trunc(sysdate)");
  at("12-11",
     "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = sysdate where ZIDENT = 1");  // the subject in question
  at("12-15",
     "update STUDIUM set SSTAV = 'S', SDOSTAV = null, SSKR = '2027', SSPLNIL1 = null, SDSPLNIL1 = null"
     " where SIDENT in (2, 5)");  // 2 with all others, 5 because he has met his condition late
  desk.SetNow("2026-12-22 10:00:00");
  desk.Show("SIDENT < 6");
  // "Ne" comes first because it makes nothing and leaves the data as they were for "Ano".
  for (const auto& [answer, made] : { std::pair("Ne", 0), { "Ano", 2 } }) {
    ShownMessages said({ answer });
    CHECK(desk.Make({ .Code = "ROZUKS", .WholeList = true }) == made);
    const QString text = QString::fromStdString(said.Take() + desk.Said.Take());
    // Counts instead of searching: the words may occur once in the whole text, so one question
    // covers the list and is not repeated for each study.
    CHECK_MESSAGE(text.count("z jiného důvodu") == 1, text);
    CHECK_MESSAGE(text.count("postoupil/a") == (made == 0 ? 3 : 2), text);
    CHECK_MESSAGE(text.count("plnění vyhodnocené dne 10.12.2026") == (made == 0 ? 3 : 2), text);
  }
}

TEST_CASE("who was called in autumn and went on is called again before his study ends after the winter semester") {
  LetterDesk desk(R"(;
      update STUDIUM set SSTAV = 'S', SSKR = '2025';
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI)
      values (2, 'VYZVY', date '2026-12-01', date '2026-12-02'))");
  // Carries the study into 2026 after the call of 1.12., so that the call belongs to the year
  // before.
  desk.SetNow("2026-12-28 10:00:00");
  desk.Run("update STUDIUM set SSKR = '2026'");
  desk.SetNow("2027-02-12 10:00:00");
  desk.Run("update STUDIUM set SSPLNIL1 = 'N', SDSPLNIL1 = date '2027-02-10'");
  desk.Show("SIDENT = 2");
  // The study now fails the winter semester and has a call whose days are long over, but that call
  // came before the advance of 28.12. It must be treated as if there were none.
  CHECK(desk.Make({ .Code = "ROZUKS", .WholeList = true }) == 0);
  CHECK(desk.Said.Take().find("nemá vypravenou výzvu") != std::string::npos);
  // Moves the same call to 15.1.2027, after the advance. It is accepted now, and the next check
  // meets the following obstacle, SNSTAV, dated by the desk's day of the change, 12.02.2027.
  desk.Run("update DORUCOVANI set DATUMODESLANI = date '2027-01-15', DATUMDORUCENI = date '2027-01-16'");
  desk.Run("update STUDIUM set SNSTAV = 'O'");  // he may repeat the year
  CHECK(desk.Make({ .Code = "ROZUKS", .WholeList = true }) == 0);
  CHECK(desk.Said.Take().find("od 12.02.2027 má NStav") != std::string::npos);
  desk.Run("update STUDIUM set SNSTAV = 'N'");
  CHECK_MESSAGE(desk.Make({ .Code = "ROZUKS", .WholeList = true }) == 1, desk.Said.Take());
}

TEST_CASE("after the advance, too, a study ends only on a call of the procedure that runs") {
  // The fields are steps on one time line from a failed evaluation on 10.9. to the run on
  // 20.10.2027. A call of 22.2. is older than the failure and one of 12.9. fits it. An accepted
  // reply on 18.9. uses up the call, even though he fails again that day. A call of 2.10. does not
  // hold for a condition that was missed after it, nor when a subject was passed on 28.9.
  const struct {
    QString Called;
    bool Accepted = false;  // what he had to say, and then all were judged again
    QString Later = {};
    bool Passed = false;  // a subject before the call, and nobody has judged him since
    bool Ends = false;
  } cases[] = {
    { .Called = "2027-02-22" },
    { .Called = "2027-09-12", .Ends = true },
    { .Called = "2027-09-12", .Accepted = true },
    { .Called = "2027-09-12", .Later = "SSPLNIL1 = 'N', SDSPLNIL1 = trunc(sysdate)", .Ends = true },  // much too soon
    { .Called = "2027-10-02", .Later = "SDOSTAV = date '2027-10-15'" },  // a condition that he has missed since
    { .Called = "2027-10-02", .Passed = true },
  };
  for (const auto& [called, accepted, later, passed, ends] : cases) {
    LetterDesk desk(QString(R"(;
      update ZKOUS set ZSPLSEM = 'N', ZSKR = '2026', ZDT = date '2027-06-10' where ZIDENT = 2; delete from SPREZKUMY;
      update STUDIUM set SSTAV = 'S', SSKR = '2026', SNSTAV = null, SSPLNIL1 = 'S', SDSPLNIL1 = date '2027-03-10' where SIDENT = 2;
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI) values (2, 'VYZVY', date '%1', date '%1'))")
                        .arg(called));
    desk.SetNow("2027-09-10 10:00:00");
    // Kept without a day of its own: trunc(sysdate) gives the day on which it runs, 10.9. at first
    // and 18.9. when it is used again below.
    const QString fails = "update STUDIUM set SSPLNIL2 = 'N', SDSPLNIL2 = trunc(sysdate) where SIDENT = 2";
    desk.Run(fails);
    desk.SetNow("2027-09-18 10:00:00");
    // Sets 'O' and then 'N' on the same day. The final columns alone would hardly show it, so the
    // first of the two changes is what ends the worth of the call of 12.9.
    if (accepted) desk.Run("update STUDIUM set SSPLNIL2 = 'O' where SIDENT = 2;" + fails);
    desk.SetNow("2027-09-28 10:00:00");
    if (passed) desk.Run("update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = sysdate where ZIDENT = 2");
    // The advance empties the results of both semesters, so the failure of September can be known
    // from then on only from earlier states. SDOSTAV becomes 29.9., and one case prolongs it to
    // 15.10., which is also past when the list is run.
    desk.Run(
        "update STUDIUM set SSKR = '2027', SSTAV = 'D', SDSTAV = trunc(sysdate), SDOSTAV = trunc(sysdate) + 1,"
        " SSPLNIL1 = null, SDSPLNIL1 = null, SSPLNIL2 = null, SDSPLNIL2 = null where SIDENT = 2");
    desk.SetNow("2027-10-06 10:00:00");
    if (!later.isEmpty()) desk.Run("update STUDIUM set " + later + " where SIDENT = 2");
    desk.SetNow("2027-10-20 10:00:00");
    desk.Show("SIDENT = 2");
    INFO((called + " " + later).toStdString());
    // The number made is compared with a truth value, one letter or none; the messages are shown
    // if it fails.
    CHECK_MESSAGE(desk.Make({ .Code = "ROZUKS", .WholeList = true }) == ends, desk.Said.Take());
  }
}

TEST_CASE("a fulfilment that was evaluated again counts, also beside an older one of the other semester") {
  // The subject was passed on 10.12., after both evaluations of 20.11., so the first run must
  // refuse. Renewing one of the two dates to 15.12. is enough, whichever semester it is, although
  // the other stays older than the subject.
  for (const QString again : { "SDSPLNIL2", "SDSPLNIL1" }) {
    LetterDesk desk(R"(;
      update STUDIUM set SSTAV = 'S', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-11-20', SSPLNIL2 = 'N', SDSPLNIL2 = date '2026-11-20';
      update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = date '2026-12-10';
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI)
      select SIDENT, 'VYZVY', date '2026-12-01', date '2026-12-02' from STUDIUM where SIDENT = 1)");
    desk.Show("SIDENT = 1");
    CHECK(desk.Make({ .Code = "ROZUKS" }) == 0);
    desk.Run("update STUDIUM set " + again + " = date '2026-12-15' where SIDENT = 1");
    CHECK_MESSAGE(desk.Make({ .Code = "ROZUKS" }) == 1, desk.Said.Take());
  }
}

TEST_CASE("a list that has grown calls nobody again who still has the days of his call") {
  LetterDesk desk("; update PRIHLASKA set UVPR = '90', UPODKLADY = 'N', UVPRPREZKUM = 'X'", 'U');
  // Shows the given people and calls them as a list, returning the number of new calls. It changes
  // the desk's choice of people, so each use names them afresh.
  const auto call = [&](const QString& people) {
    desk.Show("UIDENT in (" + people + ")");
    return desk.Make({ .Code = "VYZVOV" }, "mmoVYZVOVCZ=podpis|chkHromadne|btnPDF");
  };
  CHECK(call("1, 2") == 2);
  // Without a sending day the calls of the first run would be mere drafts; now 1 and 2 have calls
  // under way since 21.12.
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  desk.SetNow("2026-12-23 10:00:00");
  // Person 3 is the one newcomer. The rows checked next must show one call for each person, so 1
  // and 2 were not given a second.
  CHECK(call("1, 2, 3") == 1);
  CHECK(desk.Deliveries("UIDENT") == "1 2 3");
  // A week from 15.12. ends on 22.12., the day before the desk's present one, so person 1 may be
  // called again. Person 2 has no delivery day and stays left out.
  desk.Run("update DORUCOVANI set DATUMDORUCENI = date '2026-12-15' where UIDENT = 1");
  CHECK(call("1, 2") == 1);
}

TEST_CASE("an appellant keeps the days that his call to mend gave him, whatever is entered at the appeal later") {
  // The appeal allows 15 days when the call is made. Later steps change the number at the appeal,
  // to show that the one kept with the call decides.
  LetterDesk desk(R"(;
      delete from UPREZKUM; delete from UZADOSTI; update PRIHLASKA set UDROZH = date '2026-11-02', UVPR = null, UVPRPREZKUM = 'X';
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMODESLANI, DATUMDORUCENI) values (1, 'ROZH', 'UZ/5', date '2026-11-20', date '2026-11-21');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, CJZ, VADAPODPIS, DNYVYJADRENI) values (71, 1, 'P', date '2026-12-01', 'O/1', 'A', 15))",
                  'U');
  desk.Show("UIDENT = 1");
  CHECK_MESSAGE(desk.Make({ .Code = "VYZVOO", .RequestId = "71" }) == 1, desk.Said.Take());
  // Applies the changes, drops messages left from before, and expects the resolution to be
  // refused. The date must be the very end of the text, so a further reason after it would fail
  // the check.
  const auto runsUntil = [&](const char* changes, const char* last) {
    desk.Run(changes);
    desk.Said.Take();
    CHECK(desk.Make({ "USNEZPO" }, "rbPodpisDekan|btnPDF") == 0);
    const std::string said = desk.Said.Take();
    CHECK_MESSAGE(said.ends_with(last), said);
  };
  // Delivered on 11.12., the 15 days end on 26.12., a feast day and a Saturday, and move past
  // Sunday to Monday the 28th. The 5 days entered at the appeal would have ended on 16.12. and let
  // the resolution through.
  runsUntil(
      R"(update DORUCOVANI set DATUMODESLANI = date '2026-12-10', DATUMDORUCENI = date '2026-12-11' where TYPSOUBORU = 'VYZVOO';
               update UZADOSTI set DNYVYJADRENI = 5)",
      "do 28.12.2026");  // the feast days before it do not count
  // Clears the number in both places. Seven days from 18.12. end on 25.12., and the feast days and
  // the weekend again carry the end to the 28th.
  runsUntil(R"(update DORUCOVANI set DNYVYJADRENI = null, DATUMDORUCENI = date '2026-12-18' where TYPSOUBORU = 'VYZVOO';
               update UZADOSTI set DNYVYJADRENI = null)",
            "do 28.12.2026");  // an empty number stands for a week
}
