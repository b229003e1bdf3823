/*
 * Tests the wording of letters to applicants: resolutions, notices and letters on appeals.
 * LetterHouse holds the data; For collects the inputs for a number and a kind of letter, a letter
 * function prints it, and Expect looks for passages, where a leading ! marks one that must be
 * absent. RunningProgram decides what the number means and which data count, so a case sets it
 * before calling For.
 */
#include <QScopedValueRollback>

#include "domain/letters/admission/admission_resolutions.h"
#include "domain/letters/admission/appeal_letters.h"
#include "domain/letters/admission/application_notices.h"
#include "domain/letters/admission/defect_notices.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/letters/engine/letter_wording.h"
#include "domain/letters/letter_house.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

TEST_CASE("resolutions: each ground has its section, and a study finds its own application") {
  // The application 1, whose key is also that of a study, has the seed's admission fee.
  LetterHouse house(R"(
      update PRIHLASKA set USIDENT = 1 where UIDENT = 3;
      insert into POPLATKY (ID, PIDENT, TYP, STAV, CASTKA, ACASTKA, MENA) values (50, 3, 'UPRIZ', 'S', 850, 850, 'EUR');
      insert into POPLATKY (ID, PIDENT, TYP, STAV, CASTKA, ACASTKA, MENA) values (49, 3, 'UPRIZ', 'N', 500, 500, 'CZK');
      update FDOPARAM set DUPLATIDO = date '2026-11-30')");
  // Here 1 is a study, which leads to application 3 through USIDENT. The 850 EUR proves that the
  // fee is not that of application 1, and that fee 50 was taken rather than 49, whose STAV is N.
  GenerateUSNE(house.For(1, "USNENP"), {});
  house.Expect(
      { "§ 50 odst. 2 a § 58 odst. 1 zákona", "dne 01.12.2026", "ve výši 850 EUR.", "skončil dne 30.11.2026." });

  // From here on the numbers are those of applications.
  RunningProgram = 'U';
  // One set of facts serves every case, and each ground prints what it needs. NoticeDelivered
  // loses its time: 1.12. 10:00 is printed as 1.12. and the full stop of the sentence follows.
  const AdmissionResolution resolution = { .MarkCopy = true,
                                           .DeliveredToFaculty = "8.12.",
                                           .HandedToPost = "4.12.",
                                           .Missing = "podpis",
                                           .MissingEn = "a signature",
                                           .NoticeDelivered = "1.12. 10:00" };
  const struct {
    int Application;
    const char* Code;
    bool English;
    QStringList Passages;
  } cases[] = {
    { 2,
      "USNENP",
      false,
      { "ORIGINÁL", "Děkanka Filozofické fakulty", "rozhodla", "uchazečky Hedvika Cvičná, narozené dne 12.12.2007",
        "ve výši 600 CZK.", "nezaplatila", "!v. r." } },
    { 1, "USNEPP", false, { "písm. b)", "doručena na fakultu dne 8.12.", "předána dne 4.12.", "!§ 58" } },
    { 1, "USNEZP", false, { "písm. a)", "Dne 8.12. bylo", "vzal uchazeč" } },
    { 1,
      "USNEZR",
      false,
      { "písm. c)", "Výzvou byl uchazeč vyzván",
        "náležitosti: podpis. Uvedená výzva byla uchazeči doručena dne 1.12.." } },
    { 4, "USNEZR", true, { "Translation", "Školní 20, Musterstadt, Germany", "application: a signature. The notice" } },
  };
  for (const auto& one : cases) {
    LetterInputs letter = house.For(one.Application, one.Code, one.English);
    letter.Signer.AdministeredBy = "Jan Malý";
    GenerateUSNE(letter, resolution);
    house.Expect(one.Passages);
  }

  LetterInputs letter = house.For(1, "USNENP");
  letter.Signer.AdministeredBy = "Jan Malý";
  // A copy has v. r. in place of a signature and names the person who vouches for it; the original
  // above must not have v. r.
  GenerateUSNE(letter, { .Original = false, .MarkCopy = true, .FitOnOnePage = true });
  house.Expect({ "STEJNOPIS", "v. r.", "Za správnost: Jan Malý" });
  CHECK(LetterState.Sheets == 1);
}

TEST_CASE("resolutions: one on last year's application does not state the last day of the next admission") {
  LetterHouse house("update FDOPARAM set DUPLATIDO = date '2028-03-31'");
  RunningProgram = 'U';
  GenerateUSNE(house.For(2, "USNENP"), {});
  house.Expect({ "ve výši 600 CZK.", "!skončil dne" });
  // Once the application is of the year 2028, the same date is stated. Before that the sentence is
  // left out, so no applicant reads a day that belongs to another year's admission.
  house.Run("update PRIHLASKA set USKR = '2028'");
  GenerateUSNE(house.For(2, "USNENP"), {});
  house.Expect({ "skončil dne 31.03.2028." });
}

TEST_CASE("notices to applicants: the archive wins for appeals, and a missing date is a question mark") {
  LetterHouse house(R"(
      update PRIHLASKA set UDPRIHL = null where UIDENT = 2;
      insert into AUCHA (UIDENT, UDPRIHL) values (1, date '2020-02-02');
      update REFERENT set TELEFON = null, EMAIL = 'r@skola.test', NAZEV = 'Malý' where KOD = 'REFP')");
  RunningProgram = 'U';
  GenerateVYZVOV(house.For(2, "VYZVOV"), { "podpis", "signature" });
  house.Expect({ "Vážená paní Hedvika Cvičná", "Dne ? byla na Filozofickou fakultu", "roku 2027/2028",
                 "náležitosti: podpis Uvedené" });
  GenerateVYZVPR(house.For(2, "VYZVPR"), { .ValidUntil = "31.8.", .SubmitBy = "15.1." });
  house.Expect({ "Přihlásila jste se", "zdravotně způsobilá", "potvrzení nedoložila, dodejte" });
  GenerateVYZVPR(house.For(1, "VYZVPR"), { .ValidUntil = "31.8.", .SubmitBy = "15.1." });
  // The missing phone leaves its two slashes standing, and a typed date keeps its full stop before
  // that of the sentence, hence the double one.
  house.Expect({ "UZ/77/2026 Malý//r@skola.test", "Dne 20.11.2026", "minimálně do 31.8..", "nejpozději do 15.1.." });
  house.Run("update PRIHLASKA set UFST = 'E' where UIDENT = 1");
  PrintWaiverDefectNotice(house.For(1, "VYZVOPR", true), { "zprávy", "reports" });
  house.Expect({ "combined form of study", "with the following: reports" });
  // For appeals the day comes from AUCHA, 02.02.2020, where the same application gave 20.11.2026
  // above. With no dates typed in, the letter names August 31st itself.
  RunningProgram = 'O';
  CurrentRights.akOdvolani = 2;
  GenerateVYZVPR(house.For(1, "VYZVPR", true), {});
  house.Expect({ "on 02.02.2020", "August 31st 2027." });
}

TEST_CASE("letters on appeals: they quote the person's own decision and call") {
  LetterHouse house(R"(
      update PRIHLASKA set USIDENT = 1, UDROZH = date '2026-07-01' where UIDENT = 3;
      update UZADOSTI set VADADUVODY = 'A' where ID = 1;
      update UPREZKUM set UPPSC = '60200', UPMESTO = 'Brno', UPSTAT = '203';
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMDORUCENI) values (3, 'ROZH', 'UZ/R3', date '2026-07-05');
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ) values (1, 'ROZH', 'UZ/cizí');
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, KDY, DATUMDORUCENI) values (3, 'VYZVOO', 1, date '2026-08-01', date '2026-08-04'))");
  // Study 1 belongs to application 3. The record UZ/cizí hangs on application 1, whose key merely
  // equals that of the study, so it must not be quoted.
  GenerateSDELPNR(house.For(1, "SDELPNR"), { .Filed = "20.6.", .DecisionIssued = "2.7." });
  house.Expect({ "dne 20.6. jste", "č.j. UZ/R3 ze dne 01.07.2026", "až dne 2.7.", "!cizí" });
  house.Run("update DORUCOVANI set DATUMODESLANI = date '2026-07-03' where UIDENT = 3 and TYPSOUBORU = 'ROZH'");
  // Once a dispatch date is recorded, it is printed in both places and the typed 2.8. is not used.
  GenerateSDELPNR(house.For(1, "SDELPNR"), { .Filed = "20.6.", .DecisionIssued = "2.8." });
  house.Expect({ "vydáno dne 03.07.2026", "až dne 03.07.2026" });
  house.Run("update DORUCOVANI set CJ = null where CJ = 'UZ/R3'; update PRIHLASKA set UCJ = 'UZ/P3' where UIDENT = 3");
  GenerateSDELPNR(house.For(1, "SDELPNR"), { .Filed = "20.6.", .DecisionIssued = "2.8." });
  house.Expect({ "č.j. UZ/P3 ze dne 01.07.2026" });  // as the decision itself, where no records service numbers it
  house.Run("update DORUCOVANI set CJ = 'UZ/R3' where UIDENT = 3 and TYPSOUBORU = 'ROZH'");

  RunningProgram = 'U';
  // Adds a second version of the decision's and the call's record, with later dates. The letter
  // below must keep 05.07.2026 and 01.08.2026, the dates of the first ones.
  house.Run(R"(
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMDORUCENI, SPSLVYPRAVENIIDENT)
    select UIDENT, TYPSOUBORU, CJ, date '2026-07-20', 'PISEMNOST-90010-' || ID || '-v2' from DORUCOVANI where CJ = 'UZ/R3';
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, KDY, DATUMDORUCENI, SPSLVYPRAVENIIDENT)
    select UIDENT, TYPSOUBORU, ID_ZADOSTI, date '2026-08-03', DATUMDORUCENI, 'PISEMNOST-90010-' || ID || '-v2'
      from DORUCOVANI where TYPSOUBORU = 'VYZVOO')");
  LetterInputs letter = house.For(3, "USNEZPO");
  letter.Signer = { SignerKind::Named, "Jan Malý", "prorektor" };
  // The marks in angle brackets are replaced one by one: R by rektora, DV by 01.08.2026, B by byl,
  // O by odvolatel, V by vyzván, O3 by odvolateli and DDV by 04.08.2026. The line break is read as
  // a space.
  const AppealStopped stopped = { "<R> <DV> <B> <O>\r\n<V> <O3> <DDV>", "Petr Velký", "děkan" };
  house.Run("update FAK set DEKANPOHL = decode(KOD, '90010', 'N', 'A')");  // the rector is a woman
  GenerateUSNEZPO(letter, stopped);
  house.Expect({ "Igor Nanečistý, Školní 19, 900 10 Zkušebov,", "ze dne 01.07.2026 č.j. UZ/R3 se zastavuje",
                 "doručeno dne 05.07.2026", "neobsahovalo důvody odvolání.",
                 "rektora 01.08.2026 byl odvolatel vyzván odvolateli 04.08.2026", "rozhodl děkan, jak",
                 "Petr Velký děkan v zastoupení Jan Malý prorektor" });
  RunningProgram = 'O';
  CurrentRights.akOdvolani = 2;
  // In this program the rector decides: the address comes from UPREZKUM instead of the
  // application, and the decision is final.
  GenerateUSNEZPO(house.For(3, "USNEZPO"), stopped);
  house.Expect({ "Rektorka Univerzity", "odvolatele Igor Nanečistý, 602 00 Brno,", "rozhodla rektorka, jak",
                 "je konečné", "!v zastoupení" });
  for (const char* caller : { "děkana", "rektorky" }) {
    LetterInputs signedByRector = house.For(3, "USNEZPO");
    signedByRector.Signer = { SignerKind::Dean, "Eva Velká", "rektorka" };
    GenerateUSNEZPO(signedByRector, stopped);
    house.Expect({ caller + QString(" 01.08.2026 byl") });
    // Takes effect in the second pass, where the call has become one of the rectorate and rektorky
    // is expected.
    house.Run("update DORUCOVANI set REKTORATNI = 'A' where TYPSOUBORU = 'VYZVOO'");
  }

  house.Run("update DORUCOVANI set DATUMDORUCENI = null where CJ = 'UZ/R3'");
  CHECK_THROWS_AS(GenerateUSNEZPO(house.For(3, "USNEZPO"), stopped), LetterLacks);
  // Without the day of delivery the letter is refused, but with this setting it is printed and
  // passes over the delivery. The rollback restores the setting for later tests.
  const QScopedValueRollback elsewhere(SettingsForTests().UniversityInstallation, QString("1"));
  GenerateUSNEZPO(house.For(3, "USNEZPO"), stopped);
  house.Expect({ "„napadené rozhodnutíˮ). Proti tomuto rozhodnutí podal odvolatel" });
}
