/*
 * Prints letters to students and applicants from seeded tables and checks their wording, amounts,
 * dates and accounts. A case sets up its rows in LetterHouse, lets house.For build the inputs for
 * one key and letter code, with true as third argument for English, calls the generator and
 * searches the printed text through Expect. There an entry beginning with ! must be absent from
 * the letter. Changes made by house.Run pile up within a case, so later steps rest on earlier ones
 * and cannot be reordered freely.
 */
#include <QScopedValueRollback>

#include "domain/documents/signing/signing_token.h"
#include "domain/letters/letter_house.h"
#include "domain/letters/student/fee_decision.h"
#include "domain/letters/student/fee_notices.h"
#include "domain/letters/student/graduation_invitation.h"
#include "domain/letters/student/review_decision.h"
#include "domain/letters/student/student_confirmations.h"
#include "domain/letters/student/study_contract.h"
#include "domain/letters/student/withdrawal_notices.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// Fee 50 belongs to study 2. Of 1500 CZK 500 is paid, so the notices ask for the remaining 1000,
// while the decision names the whole 1500. Only the first instalment (SP1) is filled in.
static const QString kFee = R"(
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, UHRAZENO, MENA, VARS, FAKULTA, ROK, CISJED, ROZHODNUTI, SP1CASTKA, SP1SPLATNOSTR, SP1VYZVACJ)
    values (50, 2, 'SDE', 'S', 1500, 500, 'CZK', '31', '90010', '2026', 'UZ/50', date '2026-03-04', 1500, date '2026-06-02', 'UZ/51');)";

TEST_CASE("fee notices: they ask for what is owed, and an incomplete one is no letter") {
  LetterHouse house(kFee + "update PARAMS set PAPOPUCET = '77', PAPOPBANKA = '9010'");
  LoadFacultyParams();
  LetterInputs letter = house.For(2, "VYZVP1");
  // With no reference number in the inputs the heading falls back to UZ/51, which is SP1VYZVACJ of
  // the fee; UZ/50, its CISJED, is quoted as the number of the decision.
  letter.ReferenceNumber.clear();
  CHECK(GenerateVYZVP(letter, { .Fee = "50" }));
  house.Expect({ "Č.j.: UZ/51", "Vážená paní,", "ze dne 4. 3. 2026, č.j. UZ/50",
                 "se studiem ve výši 1500 CZK, z něhož zbývá uhradit částka ve výši 1000 CZK.",
                 "stanoven na 2. 6. 2026.", "zaplacen celý.", "uhradila ve lhůtě 30 dnů",
                 "/9010, variabilní symbol 31. Nezaplatíte" });
  CHECK(GenerateVYZVP(
      house.For(2, "VYZVP2", true),
      { .Fee = "50", .DueDate = "1.1.2027", .DecisionDelivered = "2.4.2026", .ReceiptMail = "a@b.test" }));
  house.Expect({ "Dear Ms Beata Příkladná,", "outstanding debt with", "in the amount of 1000 CZK",
                 "in the amount of 1500 CZK per the ongoing academic year 2026/2027", "due on 1.1.2027",
                 "Test Bank, variable symbol 31 within 30 days", "at a@b.test.", "your study will be suspended and" });
  // The fee is no longer valid and the study has ended, and the letter follows: "ongoing"
  // disappears, and the threat of suspension gives way to legal steps. The receipt mail is left
  // out too, and the notice is still complete.
  house.Run(
      "update POPLATKY set PLATNOSTDO = sysdate - 1 where ID = 50; update STUDIUM set SSTAV = 'Z' where SIDENT = 2");
  CHECK(GenerateVYZVP(house.For(2, "VYZVP2", true),
                      { .Fee = "50", .DueDate = "1.1.2027", .DecisionDelivered = "2.4.2026" }));
  house.Expect({ "per the academic year 2026/2027", "time limit, legal steps will be taken" });

  // Each update touches only the columns it names, so the third kind of fee still carries the
  // UZ/50 set by the second. All three must do without the rector and § 58, whether CISJED is
  // filled or not.
  for (const char* notByRector :
       { "TYP = 'XKURZ', CISJED = null", "TYP = 'XSAMO', CISJED = 'UZ/50'", "TYP = 'XKONSOL'" }) {
    house.Run(QString("update POPLATKY set %1 where ID = 50").arg(notByRector));
    CHECK(GenerateVYZVP(house.For(2, "VYZVP1"), { .Fee = "50" }));
    house.Expect({ "Vážená paní, byl Vám vyměřen poplatek spojený se studiem ve výši 1500 CZK,", "!rektora", "!§ 58" });
  }

  // Three requests are refused but only two messages are expected, so one refusal is silent and
  // callers must look at the returned value. SP2 fails because the fee has no second instalment.
  CHECK(!GenerateVYZVP(house.For(2, "VYZVP1"), { .Fee = "50", .OutputKind = 3 }));
  CHECK(!GenerateVYZVP(house.For(1, "VYZVP1"), { .Fee = "50" }));  // another student's fee
  CHECK(!GenerateVYZVP(house.For(2, "VYZVP1"), { .Fee = "50", .Instalment = "SP2" }));
  CHECK(house.Said.Take() == "Chybí nějaký údaj pro tisk výzvy!\nChybí nějaký údaj pro tisk výzvy!");
}

TEST_CASE("fee decision: amounts, addresses and the two copies") {
  // Study 5 gets two fees: 51 for 2025 at 12000 and 52 for 2026 at 24000, the latter with its own
  // price year in ROKPOPCENY. Person 1000002 gets a foreign contact address, which the decision
  // must print beside the permanent one.
  LetterHouse house(kFee + R"(
      update OSOBA set OMESTOP = 'Wien', OULICEP = 'Ring 1', OSTATP = '276' where OIDENT = 1000002;
      insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, FAKULTA, ROK) values (51, 5, 'SDE', 'S', 12000, '90010', '2025');
      insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, FAKULTA, ROK, ROKPOPCENY) values (52, 5, 'SDE', 'S', 24000, '90000', '2026', '2025');
      update STUDIUM set SBEH = '2' where SIDENT = 5)");
  LetterInputs letter = house.For(2, "ROZP");
  letter.Signer.AdministeredBy = "Jan Malý";
  GenerateROZP(letter, { .Fee = "50", .Place = "V Brně", .TwoCopies = true });
  house.Expect({ "STEJNOPIS", "Č.j.: UZ/50 V Brně dne 04.03.2026", "studentky Beata Příkladná, narozené 02.07.2004",
                 "Zkušebov, adresa pro doručování: Ring 1, Wien Germany, studující bakalářského",
                 "2026/2027 v rámci předmětného studia ve výši 1500 CZK.",
                 "číslo 9000000001/9010, variabilní symbol 31, do zprávy", "01.10.2026", "30.09.2027", "Děkan, v. r.",
                 "Za správnost vyhotovení: Jan Malý", "!polovinu" });
  // CASTKA is the yearly rate and ACASTKA the sum charged, so the letter now names both: 1500 for
  // the study and 3000 for each academic year begun.
  house.Run("update POPLATKY set CASTKA = 3000 where ID = 50");
  GenerateROZP(house.For(2, "ROZP"), { .Fee = "50" });
  house.Expect({ "studia ve výši 1500 CZK.", "každý započatý akademický rok 3000 CZK." });
  // The copy made without CopyNo bears STEJNOPIS and "v. r."; copy 2 must have neither. Fee 51 has
  // no ROZHODNUTI, so the date is not taken from the fee, as 04.03.2026 was for fee 50. Its 12000
  // is half of the yearly 24000, and the letter adds the article that applies.
  GenerateROZP(house.For(5, "ROZP"), { .Fee = "51", .CopyNo = 2, .TwoCopies = true });
  house.Expect({ "dne 21.12.2026", "narozeného", "12000 CZK.", "24000 CZK. Podle ustanovení čl. 5 odst. 2",
                 "!STEJNOPIS", "!v. r." });
  house.Run("update POPLATKY set ACASTKA = 24000 where ID = 51");  // the list was charged by the price list
  // Fee 51 now equals the full yearly price and is refused, while fee 52 with the same 24000 is
  // accepted below. The two rows differ in FAKULTA, ROK and ROKPOPCENY.
  CHECK_THROWS_AS(GenerateROZP(house.For(5, "ROZP"), { .Fee = "51" }), Error);
  GenerateROZP(house.For(5, "ROZP"), { .Fee = "52" });
  house.Expect({ "každý započatý akademický rok 24000 CZK. Akademický rok 2026/2027" });
  // CASTKA of fee 50 is still 3000 from the step above, yet the yearly rate is expected as 1500:
  // once the price list agrees with the sum charged, CASTKA no longer decides.
  house.Run("update POPCENY set CENA = 1500 where TYP = 'SDE'");  // charged by mistake with another study's price
  GenerateROZP(house.For(2, "ROZP"), { .Fee = "50" });
  house.Expect({ "studia ve výši 1500 CZK.", "každý započatý akademický rok 1500 CZK." });
  // A fee of another study makes the decision throw, whereas the notice returns false for the same
  // mistake.
  CHECK_THROWS_AS(GenerateROZP(house.For(1, "ROZP"), { .Fee = "50" }), Error);
}

TEST_CASE("letters on a fee: its decision and the calls to pay name the same account") {
  LetterHouse house(kFee + R"(
      update PARAMS set PAPOPUCET = '77', PAPOPBANKA = '9010', PAPOPIBAN = 'CZ77',
                        PAPOPCIZIUCET = '88', PAPOPCIZIBANKA = '9010', PAPOPCIZIIBAN = 'CZ88', PAPOPCIZIMENA = 'EUR')");
  LoadFacultyParams();
  // The changes add up, so the order of the rows matters. The price list's account comes first if
  // its currency matches the fee; otherwise the faculty's account for that currency is used. In
  // the last row the price list has neither account nor IBAN left, UCET having been cleared one
  // row earlier, and the faculty's 77 with CZ77 steps in.
  const std::tuple<const char*, QString, QString> cases[] = {
    { "update POPLATKY set MENA = 'CZK'", " 9000000001/9010", "!CZ77" },  // the price list of the whole installation
    { "update POPLATKY set MENA = 'EUR'", " 88/9010", "IBAN: CZ88" },     // the price list's is one for crowns
    { "update POPCENY set MENA = 'EUR', UCET = null, IBAN = 'DE99', SWIFT = 'XX'", " DE99", "SWIFT: XX" },
    { "update POPLATKY set MENA = 'CZK'; update POPCENY set IBAN = null", " 77/9010", "IBAN: CZ77" },
  };
  for (const auto& [change, account, iban] : cases) {
    house.Run(change);
    GenerateROZP(house.For(2, "ROZP"), { .Fee = "50" });
    house.Expect({ account, iban });
    GenerateVYZVP(house.For(2, "VYZVP1"), { .Fee = "50" });
    house.Expect({ account });
    GenerateVYZVP(house.For(2, "VYZVP2", true),
                  { .Fee = "50", .DecisionDelivered = "2.4.2026", .ReceiptMail = "a@b.test" });
    house.Expect({ account, iban });
  }
  // The fee is in crowns here. The faculty's foreign account 88 is still filled in but does not
  // stand in for the missing one, so both letters must throw rather than print a demand without an
  // account.
  house.Run("update POPCENY set UCET = null; update PARAMS set PAPOPUCET = null, PAPOPIBAN = null");
  LoadFacultyParams();
  CHECK_THROWS_AS(GenerateVYZVP(house.For(2, "VYZVP1"), { .Fee = "50" }), Error);
  CHECK_THROWS_AS(GenerateROZP(house.For(2, "ROZP"), { .Fee = "50" }), Error);
}

TEST_CASE("withdrawal notices: each says why the study has ended") {
  // Study 1 has an old call 1 and a newer call 2. A NEZP02 in DORUCOVANI names its call as
  // IDVYZVY_ and the key: for study 4 that is its current call 4, for study 1 only the old call 1,
  // which must not stand in the way of a letter for call 2.
  LetterHouse house(R"(
      delete from STUD2VYZVA;
      insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVCJ, SVDT, SVPOZNAMKA) values (1, 1, 'VYZVYP', 'stará', date '2026-01-05', '1.1.2026');
      insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVCJ, SVDT, SVPOZNAMKA, SVDZAPISU) values (2, 1, 'VYZVYP', 'UZ/9', date '2026-10-05', 'od 1.9. do 9.9.', '26.10.');
      insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVDT, SVPOZNAMKA) values (3, 2, 'VYZVYP', date '2026-10-05', '1.9.');
      insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVCJ, SVDT, SVPOZNAMKA) values (4, 4, 'VYZVYP', 'UZ/8', date '2026-10-05', '1.9.');
      insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVTEXT) values (5, 1, 'VYZVYZ', '2024');
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, STORNO, POZNAMKA) values (4, 'NEZP02', sysdate, 'N', 'IDVYZVY_4');
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, STORNO, POZNAMKA) values (1, 'NEZP02', sysdate, 'N', 'IDVYZVY_1');
      update STUDIUM set SSTAV = 'Z' where SIDENT = 2)");
  WithdrawalNotice notice = {
    .CallReference = "UZ/1", .CallDate = "1.10.", .SubstituteTerm = "26.10.", .DecisionType = "rozhodnutí"
  };
  GenerateNEZP(house.For(2, "NEZP01"), notice);
  house.Expect({ "Vážená studentko,", "nezapsala",
                 "stanoveném na 26.10., a o kterém jste byla informována výzvou č. j. UZ/1", "v prezenční formě",
                 "zanechala. S pozdravem" });
  notice.MeasureNumber = "7";
  // For the faculty named here the calendar of the preceding year is quoted, so the notice says
  // 2025/2026.
  SettingsForTests().PreviousYearCalendarFaculty = "90010";
  GenerateNEZP(house.For(1, "NEZP01"), notice);
  house.Expect({ "v opatření děkana č. 7 - Harmonogram akademického roku 2025/2026 na 26.10.", "zanechal." });
  // Call 5 holds 2024 in SVTEXT, which gives 2024/2025 and takes precedence over the faculty
  // setting.
  notice.CallId = "5";
  GenerateNEZP(house.For(1, "NEZP01"), notice);
  house.Expect({ "č. 7 - Harmonogram akademického roku 2024/2025 na" });  // as its call said
  GenerateNEZP(house.For(2, "PREK01"), notice);
  // The expected date comes from the same database function. If that returned nothing, the first
  // text would shrink to "uplynula , má" and match a letter with a gap, which the second entry
  // rules out.
  house.Expect(
      { "uplynula " + house.Value("select to_char(FUN_MAX_DELKA_STUDIA_DATUM(2), 'DD.MM.YYYY') from dual") + ", má",
        "!uplynula ," });
  GenerateSDELZS(house.For(1, "SDELZS", true), { "14.12.2026" });
  house.Expect({ "Ref. N.: UZ/77/2026", "Dear Mr Adam Vzorný,", "on 14.12.2026.", "in the full-time form of study" });
  // The study loses its programme and field and keeps only the course in SCZV, so the name has to
  // come from CZV: NAZEV in the Czech letter, ANAZEV in the English one.
  house.Run(R"(
      insert into CZV (KOD, NAZEV, ANAZEV, FAKULTA, DRUH, SKR) values ('VINO', 'Víno', 'Wine', '90010', 'C', '2026');
      update STUDIUM set SDRUH = 'C', SCZV = 'VINO', SSTUPR = null, SNOBOR1 = null where SIDENT = 5)");
  GenerateSDELZS(house.For(5, "SDELZS"), { "14.12.2026" });
  house.Expect({ "studia \"celoživotní vzdělávání\" studijního programu Víno uskutečňovaného" });
  GenerateSDELZS(house.For(5, "SDELZS", true), { "14.12.2026" });
  house.Expect({ "programme of study Wine carried out" });

  house.Run(R"(
      insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, KDY, DATUMODESLANI)
      values (1, 'VYZVYP', '2', date '2026-10-03', sysdate))");  // the call was cancelled, and restored on 5 October
  // TakeNewestCall fills the notice from the latest call and returns an empty text, or else the
  // reason why it cannot. The letter then quotes UZ/9, the interruption and 26.10. from call 2,
  // but the date 03.10.2026 from KDY of its delivery, not 5 October from SVDT.
  CHECK(TakeNewestCall("1", notice).isEmpty());
  GenerateNEZP(house.For(1, "NEZP02"), notice);
  house.Expect({ "v rozhodnutí o ukončení přerušení studia od 1.9. do 9.9., ani v náhradním termínu, o kterém",
                 "č. j. UZ/9 ze dne 03.10.2026, ztratil jste", "tj. k 26.10." });
  // Study 5 has no call, study 4 already has the letter for its call, and the call of study 2 has
  // neither SVCJ nor SVDZAPISU.
  for (const auto& [study, reason] : { std::pair(5, "Nenalezena příslušná výzva"),
                                       { 4, "Písemnost NEZP02 již existuje" },
                                       { 2, "Nekompletní údaje pro NEZP02" } }) {
    CHECK(TakeNewestCall(QString::number(study), notice) == reason);
  }
  house.Run(
      "update DORUCOVANI set POZNAMKA = null, KDY = sysdate where SIDENT = 4");  // of the office's own, from a file
  CHECK(TakeNewestCall("4", notice) == "Písemnost NEZP02 již existuje");
  // Call 3 now has a delivery without a date of sending. This is reported before the missing data,
  // while a call with no delivery row at all went straight on to them above.
  house.Run(
      "insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA) select 2, 'VYZVYP', to_char(max(SVID)) from STUD2VYZVA where SVSIDENT = 2");
  CHECK(TakeNewestCall("2", notice) == "Výzva ještě nebyla odeslána");
  {
    // The settings return to their former values at the end of the block, so the last check runs
    // without UniversityInstallation.
    const QScopedValueRollback settings(SettingsForTests());
    SettingsForTests().UniversityInstallation = "1";
    CHECK(TakeNewestCall("2", notice) == "Výzva ještě nebyla odeslána");
    // In this installation a delivery with a document and KDY counts as sent even though
    // DATUMODESLANI is empty. The setting alone was not enough, as the check before shows.
    house.Run("update DORUCOVANI set DOCYID = 1, KDY = sysdate where SIDENT = 2 and TYPSOUBORU = 'VYZVYP'");
    CHECK(TakeNewestCall("2", notice) == "Nekompletní údaje pro NEZP02");  // it has left on paper
  }
  house.Run("update STUD2VYZVA set SVDT = date '2023-09-01' where SVSIDENT = 1");  // of an earlier interruption
  CHECK(TakeNewestCall("1", notice) == "Nenalezena příslušná výzva");
}

TEST_CASE("confirmations and the invitation to the graduation") {
  LetterHouse house(
      "update STUDIUM set SDDIPL = to_date('5.3.2027 14:00', 'DD.MM.YYYY HH24:MI') where SIDENT in (1, 5)");
  // The blanks around the number are trimmed, and a single day takes the form "1 dne".
  GenerateVYZVRL(house.For(2, "VYZVRL"), { .Notified = "3.3.", .Days = " 1 " });
  house.Expect({ "ze dne 3.3. Vás", "ve lhůtě 1 dne od", "splnila," });
  GeneratePRSE(house.For(1, "PRSE"), { .SubjectName = "Péče", .ExamDate = "12.6." });
  house.Expect(
      { "Počet listů: 1", "14.03.2005 Zkušebov", "15.09.2026 ročník: 1.", "předmětu Péče dne 12.6.", "jmenovaného." });
  // Without a subject and a date the sentence about the passed exam is left out.
  GeneratePRSE(house.For(1, "PRSE", true), {});
  house.Expect({ "Přírodovědecká fakulta", "Faculty of Science", "!úspěšně" });
  // Neighbouring lines run together into one paragraph and an empty line ends it, so "Prv" and
  // "ní" print as "První". The B tags must not show up as text.
  GenerateINFOS(house.For(1, "INFOS"), { .Name = "Jan Malý", .Lines = { "Prv", "ní", "", "<B>Druhý</B>" } });
  CHECK(house.Proof.Lines().mid(house.Proof.Lines().size() - 4, 3) == QStringList{ "První", "Druhý", "Jan Malý" });
  GenerateZKPOTV(house.For(1, "ZKPOTV"), { .Exam = "Zkouška", .Date = "18.1.", .Place = "M1" });
  house.Expect({ "bakalářský / Bachelor's", "místo konání: 18.1., M1 (Date", "!Vygenerováno" });
  house.Run("update STUDIUM set SDRUH = 'C' where SIDENT = 1");
  GenerateZKPOTV(house.For(1, "ZKPOTV"), { .Exam = "Zkouška", .Date = "18.1." });
  house.Expect({ "Typ programu: celoživotní vzdělávání / lifelong learning (Type" });
  house.Run("update STUDIUM set SDRUH = 'B' where SIDENT = 1");
  // With the contact ELTOKEN the letter prints the name held in SignerName instead of that word.
  // The former name returns when the case ends.
  const QScopedValueRollback holder(SignerName, QString("Jana Klíčová"));
  GenerateZKPOTV(house.For(1, "ZKPOTV"), { .Exam = "Zkouška", .Date = "18.1.", .Place = "M1", .Contact = "ELTOKEN" });
  house.Expect({ "na fakultě: Jana Klíčová" });

  // The room is found in steps: SIDDIPL 4 leads to the term with TUCEBNA MALA, and the text is
  // looked up in WLANG under promocni_mistnost_ followed by that code.
  house.Run(
      "delete from PROMOCE_TERMIN; delete from WLANG where LMODUL = 'promoce';"
      "insert into PROMOCE_TERMIN (TIDTERMIN, TUCEBNA) values (4, 'MALA');"
      "insert into WLANG (LMODUL, LNAME, LFAK, LDEF_CS) select 'promoce', 'promocni_mistnost_MALA', PITAG, 'Malá aula (1. patro)' from PARINST;"
      "update STUDIUM set SIDDIPL = 4 where SIDENT = 5");
  GeneratePOZVPROM(house.For(5, "POZVPROM"));
  house.Expect({ "doktorského studia Malá aula (1. patro) dne 5.3.2027" });
  // The three parts are the place in Czech, the place in English and the address. They serve only
  // when the ceremony has no room of its own, so the first letter still prints Malá aula and the
  // one after SIDDIPL is cleared prints "v Aule, Školní 1".
  SettingsForTests().GraduationPlaceOther = "v Aule;in the hall;Školní 1";
  GeneratePOZVPROM(house.For(5, "POZVPROM"));
  house.Expect({ "doktorského studia Malá aula (1. patro) dne 5.3.2027" });  // his ceremony is not in the usual hall
  house.Run("update STUDIUM set SIDDIPL = null where SIDENT = 5");
  GeneratePOZVPROM(house.For(5, "POZVPROM"));
  house.Expect({ "doktorského studia v Aule, Školní 1 dne 5.3.2027 ve 14:00 hodin.", "60 minut" });
  // The other place is not used for study 1: its letter must not mention the hall, and it asks for
  // 30 minutes where study 5 has 60.
  GeneratePOZVPROM(house.For(1, "POZVPROM", true));
  house.Expect({ "on March 5, 2027 at 02:00 PM", "30 minutes", "!hall" });
  // Midnight stands for an unknown time, so the date is printed alone.
  house.Run("update STUDIUM set SDDIPL = trunc(SDDIPL) where SIDENT = 1");  // its time is not known yet
  GeneratePOZVPROM(house.For(1, "POZVPROM", true));
  house.Expect({ "on March 5, 2027 The graduates", "!12:00 AM" });
  // The setup gave SDDIPL to studies 1 and 5 only; without a date there is no invitation.
  CHECK_THROWS_AS(GeneratePOZVPROM(house.For(2, "POZVPROM")), Error);
}

TEST_CASE("study contract: the kind of study chooses the words, and English comes before Czech") {
  LetterHouse house(R"(
      update PRIHLASKA set UDROZH = date '2026-06-30' where UIDENT <> 2;
      update PRIHLASKA set UDRUH = 'R' where UIDENT = 3;
      update PRIHLASKA set UDRUH = 'C' where UIDENT = 4)",
                    { 4961, 7016 });
  // Under 'U' the keys passed to house.For are those of applications, not of studies.
  RunningProgram = 'U';
  // Application 2 is the one that the setup passed over when it filled UDROZH, and its contract is
  // refused.
  CHECK(!GenerateSMLOUVA(house.For(2, "SMLOUVA"), {}));
  // One English call prints both versions, English on page 1 and Czech on page 2. LifelongForm has
  // no effect here, because only an application with UDRUH 'C' uses it.
  CHECK(GenerateSMLOUVA(house.For(1, "SMLOUVA", true), { .LifelongForm = "E", .Discount = true }));
  house.Expect({ "!form of study", "!forma studia" });  // which was chosen for the courses of the same run
  LetterHouse::ExpectIn(house.Proof.Words(1),
                        { "STUDY CONTRACT - WITH DISCOUNT", "from 30.06.2026 the Student", "2. Details of tuition" });
  LetterHouse::ExpectIn(house.Proof.Words(2), { "SMLOUVA O STUDIU - STUDIUM SE SLEVOU", "Školní 17, 900 10 Zkušebov",
                                                "mezi studentem a", "1. Student si tímto" });
  CHECK(GenerateSMLOUVA(house.For(3, "SMLOUVA"), {}));
  house.Expect({ "1. Na základě posouzení", "1. Podrobnosti režimu plateb poplatku za rigorózní řízení", "!□" });
  CHECK(GenerateSMLOUVA(house.For(4, "SMLOUVA"), { .LifelongForm = "E" }));
  house.Expect({ "Musterstadt, Německo", "Účastník byl", "kombinovaná forma studia",
                 "školného za CŽV v rámci akreditovaných programů jako * :" });
  // The form E stored with the application outweighs the D chosen for the run, so the wording
  // stays the same as before.
  house.Run("update PRIHLASKA set UFST = 'E' where UIDENT = 4");
  CHECK(GenerateSMLOUVA(house.For(4, "SMLOUVA"), { .LifelongForm = "D" }));
  house.Expect({ "kombinovaná forma studia" });
}

TEST_CASE("review decision: verdict and reason follow the request") {
  LetterHouse house({}, { 4961, 7016 });
  // Result N confirms the exclusion and must not send the matter back; V in the next letter
  // cancels the decision and returns it to the faculty.
  PrintReviewDecision(house.For(2, {}),
                      { .State = "8", .Kind = "H", .Result = "N", .DeansReference = "UZ/1", .DecidedOn = "2.11.2026" });
  house.Expect({ "REKTORÁT", "jste byla vyloučena", "ve studijním programu Informatika", "nesplnila", "nevyhovuji a",
                 "p o t v r z u j i", "konstatuji", "!vracím" });
  // The English version is marked as a translation only, and the justification given is set
  // between the reasons and the advice.
  PrintReviewDecision(
      house.For(1, {}, true),
      { .Kind = "G", .Result = "V", .Justification = "Protože.", .DeansReference = "UZ/1", .DecidedOn = "2.11.2026" });
  house.Expect({ "translation only", "děkana Přírodovědecké fakulty", "r u š í m", "Věc vracím",
                 "Reasons: Protože. Advice:", "Inform faculty", "!REKTORÁT" });
}
