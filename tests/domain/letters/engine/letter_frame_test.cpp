/*
 * Prints letter heads, signatures and closings on a LetterProof and compares the words and
 * positions found there with what a reader should see. TestHouse supplies the database rows, which
 * the cases alter step by step, so the checks within a case depend on their order. Globals such as
 * RunningProgram and CurrentRights steer which sender and signatory are chosen, and they are
 * switched only after the checks that need the earlier value. The other cases cover the texts an
 * office may replace, the search for missing values, letters without a glyph and the signatory's
 * term of office.
 */
#include "domain/letters/engine/letter_frame.h"

#include <doctest/doctest.h>

#include <QDir>
#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/options/signatory.h"
#include "letter_holes.h"
#include "letter_proof.h"
#include "platform/files/file_bytes.h"
#include "shell/faculty_parameters.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("letters: the head addresses the person where he chose, whatever columns the list has") {
  // One application gets two UPREZKUM rows that differ in UPNEPLATNY as well as in name and
  // address, so the head printed further down shows which of them was taken.
  TestHouse house(R"(
      update OSOBA set OJAKAADR = 'P', OULICEP = 'Hauptstraße 5', OMESTOP = 'Musterstadt', OPSCP = '12345', OSTATP = '276',
                       OPRIJMENI = 'Hohenberg-Schwarzwaldová Müllerová z Dolních Chaloupek nad Úpou a Metují'
       where OIDENT = 1000002;
      insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPMTYPOSOBY, UPMJMENOZAST, UPULICE, UPPSC, UPSTAT, UPMESTO)
      select 90, UIDENT, USKR, 'A', '2', 'Bývalý Advokát', 'Stará 1', '11000', '203', 'Praha' from PRIHLASKA where UOIDENT = 1000007;
      insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPMTYPOSOBY, UPMJMENOZAST, UPULICE, UPPSC, UPSTAT, UPMESTO)
      select 91, UIDENT, USKR, 'N', '2', 'JUDr. Iva Právní', 'Soudní 3', '60200', '203', 'Brno' from PRIHLASKA where UOIDENT = 1000007)");
  LoadCodeListMetadata("TSTUDENT");
  LetterProof proof;
  // The proof is wiped before each head, so the returned words belong to one letter only.
  const auto head = [&](const QString& list, const QString& code) {
    QueryRows row = Rows(list);
    proof.Wipe();
    BeginLetterWithHead({ .Person = row, .Code = code, .ReferenceNumber = "UZ/1/2026" }, { .ReferenceLine = true });
    return proof.Words();
  };
  // The row holds just three columns and no address, so the head has to fetch the address by
  // itself. The letters below pass whole rows instead.
  QString words = head("select SIDENT, SJMENO, SPRIJMENI from STUD where SIDENT = 1", "INFOS");
  CHECK(words.startsWith(
      "PŘÍRODOVĚDECKÁ FAKULTA Univerzita ve Zkušebově Adam Vzorný Školní 11 900 10 Zkušebov Univerzita ve Zkušebově Přírodovědecká fakulta Školní 2 900 10 Zkušebov Č.j.: UZ/1/2026"));
  CHECK(words.endsWith("21.12.2026"));
  CHECK(proof.Place("Adam").left() == 1500);

  // State 276 adds the country's name and leaves the postal code 12345 unspaced, whereas the
  // domestic 90010 is printed as 900 10.
  CHECK(head("select * from STUD where SIDENT = 2", "VYZVOP").contains("Hauptstraße 5 12345 Musterstadt Germany Č.j."));
  CHECK(head("select * from STUD where SIDENT = 2", "8").contains("REKTORÁT * Univerzita ve Zkušebově Školní 1"));
  // The surname lengthened above must stay inside the text area, which ends at 240 + 1620 = 1860,
  // the left margin plus the line width of an ordinary page.
  CHECK(proof.Place("Beata").right() <= 1860);
  house.Run(R"(
    insert into KOLEJ (KOD, NAZEV, ULICE, CPORI, PSC, MESTO) values ('XK', 'Kolej Na Vršku', 'Vršková', '3', '90010', 'Zkušebov');
    update OSOBA set OJAKAADR = 'K', OKOLEJ = 'XK', OKOLPOKOJ = '12' where OIDENT = 1000001)");
  CHECK(head("select * from STUD where SIDENT = 1", "INFOS")
            .contains("Adam Vzorný Kolej Na Vršku, pokoj 12 Vršková 3 900 10 Zkušebov"));
  // The choice 'K' still stands, but without a hall of residence to point to the head falls back
  // to the home address instead of leaving a gap.
  house.Run("update OSOBA set OKOLEJ = null where OIDENT = 1000001");
  CHECK(head("select * from STUD where SIDENT = 1", "INFOS").contains("Adam Vzorný Školní 11 900 10 Zkušebov"));

  RunningProgram = 'O';
  CurrentRights.akOdvolani = 2;
  words = head("select * from NUCHA where UOIDENT = 1000007", "USNEZPO");
  // Row 91 with UPNEPLATNY 'N' supplies the addressee, and row 90 with 'A' is passed over. The
  // sender is now the university alone, without the faculty.
  CHECK(words.startsWith(
      "Univerzita ve Zkušebově JUDr. Iva Právní Soudní 3 602 00 Brno Univerzita ve Zkušebově Školní 1"));
  // Both rows are changed, so neither still offers a street or a town.
  house.Run("update UPREZKUM set UPMTYPOSOBY = '0', UPULICE = null, UPMESTO = null");  // his own address, then
  CHECK(
      head("select * from NUCHA where UOIDENT = 1000007", "USNEZPO").contains("Školní 17 900 10 Zkušebov Univerzita"));
}

TEST_CASE("letters: the signature names who signs and who answers for the text, and never stands alone") {
  TestHouse house;
  LetterProof proof;
  QueryRows study = Rows("select * from STUD where SIDENT = 1");
  const LetterSigner named = { SignerKind::Named, "Eva Nová", "Proděkanka", "vice-dean", "Jan Malý" };
  // FeeCopy alters the marks around the name: in English 0 prints "v. r." and 1 prints "m. p.",
  // while the Czech copy 2 has no mark and says "Vyřizuje". An AdministeredBy of "null" or
  // "ELTOKEN" prints no line about who handles the matter. Where the case names no signer, the
  // dean comes from the database.
  const struct {
    LetterSigner Signer;
    bool English;
    int FeeCopy;
    const char* Words;
  } cases[] = {
    { { .AdministeredBy = "null" }, false, 0, "prof. RNDr. Petr Děkan děkan" },
    { named, false, 0, "Eva Nová v. r. proděkanka Za správnost: Jan Malý" },
    { named, true, 0, "Eva Nová v. r. Vice-dean Administered by: Jan Malý" },
    { named, true, 1, "Eva Nová, m. p. Vice-dean Responsible person: Jan Malý" },
    { named, false, 2, "Eva Nová proděkanka Vyřizuje: Jan Malý" },
    { { .AdministeredBy = "ELTOKEN" }, false, 1, "prof. RNDr. Petr Děkan, v. r. děkan" },
  };
  for (const auto& one : cases) {
    proof.Wipe();
    int y = 100;
    PrintLetterSignature({ .Person = study, .English = one.English, .Signer = one.Signer, .Stamp = "dnes" }, y,
                         { .FeeDecisionCopy = one.FeeCopy });
    CHECK(proof.Words() == QString(one.Words) + " Vygenerováno: dnes");
  }

  const QString last = "Poslední věta dopisu, která patří k podpisu.";
  // Seventeen starting heights, 2200 to 2888, let the page end fall at different points of the
  // closing. Wherever it falls, the last sheet must hold the last paragraph, the regards and the
  // signature together.
  for (int top = 2200; top < 2900; top += 43) {
    proof.Wipe();
    int y = top;
    PrintClosing({ .Person = study, .Signer = named }, y, { .Paragraphs = { "První.", last, "S pozdravem" } });
    CHECK(proof.Words(LetterState.Sheets).contains(last + " S pozdravem Eva Nová"));
  }
}

TEST_CASE("letters: an office replaces texts by its own, and a faulty one is refused") {
  QTemporaryDir folder;
  // The environment belongs to the whole process, so the old value is read before it is
  // overwritten and put back even when a check throws. The guard is declared after the folder and
  // therefore runs before the folder is deleted.
  const auto back = qScopeGuard([before = qgetenv("VANTERO_SETTINGS")] { qputenv("VANTERO_SETTINGS", before); });
  qputenv("VANTERO_SETTINGS", folder.path().toUtf8());
  QDir(folder.path()).mkdir("letters");
  // Writes the office's file, reads the wording back and joins its paragraphs with '|'. A refusal
  // comes back as text too, so good and faulty files are compared in the same way.
  const auto filled = [&](const QString& file, bool english = false) {
    SaveFile(folder.filePath("letters/common.txt"), file.toUtf8());
    try {
      return LetterWording("common", english, { { "woman", true }, { "name", "{Eva}" }, { "none", "" } })
          .Paragraphs("dear")
          .join('|');
    } catch (const Error& error) {
      // Keeps what follows the first "): ", so the checks don't depend on what the message says
      // before it.
      return error.Text.section("): ", 1);
    }
  };
  // The value {Eva} has braces of its own and must not be expanded again. Since "none" is empty,
  // its whole group vanishes with the comma inside it. The indented line joins the one before it
  // with a blank, {@regards} pulls in another text, the empty line ends the paragraph and the #
  // line is dropped.
  CHECK(filled("[dear]\r\ncs: {woman?Milá {name}|Milý}{none?, {none}},\r\n  {@regards}\r\n\r\n# pozn.\r\n  Dál") ==
        "Milá {Eva}, S pozdravem|Dál");
  // The office's file gives only Czech, so the English wording stays the program's own.
  CHECK(filled("[dear]\ncs: Milá", true) == "Dear Ms {Eva}");
  // The unknown name stands in the branch that isn't chosen, as "woman" is true, and is refused
  // all the same. A mistake thus shows up before the first letter that would take that branch.
  CHECK(filled("[dear]\ncs: {woman?Milá|{jmeno}}") == "neznámý údaj {jmeno}.");
  CHECK(filled("[dear]\ncs: {woman?Milá") == "závorka {woman nemá konec.");
  CHECK(filled("[dear]\ncs: {@dear}") == "texty odkazují jeden na druhý.");
  CHECK(filled("[drahy]\ncs: Milá") == "text drahy program nezná.");
}

TEST_CASE("letters: a proof finds the places where a value is missing") {
  // In these samples a word that calls for a value, such as a date, an address, a number or an
  // amount, is followed directly by punctuation or by the next phrase.
  for (const QString hole :
       { "lhůta uplynula dne .", "narozeného 16.02.2008, bytem , o přijetí", "výzvou č. j. ze dne 5.10.2026",
         "Č.j.: Ve Zkušebově 21.12.2026", "on , which is the date", "poplatek ve výši CZK", "Dne byla doručena" })
    CHECK_MESSAGE(!LetterHoles(hole).isEmpty(), hole);
  // The same lead-in words with their values present must not be reported, even next to
  // abbreviations, brackets and a sentence end.
  CHECK(
      LetterHoles("Do 15 dnů ode dne, kdy bylo rozhodnutí č. j. UZ/1 ze dne 5.10.2026 doručeno. Bytem Dlouhá 1 (Brno).")
          .isEmpty());
}

TEST_CASE("letters: one with letters that no font has is refused") {
  LetterProof proof;
  int y = 100;
  PrintLetterLine("Škoda, Київ", y);
  // This sign lies beyond 16 bits and takes two QChars, hence fromUcs4. The Cyrillic word above
  // must still print, so foreign letters alone are no ground for refusal.
  CHECK_THROWS_AS(PrintLetterLine(QString::fromUcs4(U"\U00012000"), y), LetterLacks);  // cuneiform
}

TEST_CASE("letters: a signatory is held to his term of office") {
  TestHouse house;
  ShownMessages said({ "Ne" });
  SignatoryCheck dean = { .Faculty = "90010", .PersonId = "13", .TermFrom = "01.01.2020", .TermTo = "31.12.2039" };
  CHECK(CheckSignatory(dean));
  // An early print date must fail against the term that has just been accepted. The message shows
  // it padded, as 01.01.2019.
  dean.PrintDate = "1.1.2019";
  CHECK(!CheckSignatory(dean));
  CHECK(said.Take().starts_with(
      "Datum tisku (01.01.2019) nespadá do funkčního období vybrané osoby pro podpis (01.01.2020 .. 31.12.2039)."));
  CHECK(!CheckSignatory({ .Faculty = "90020", .PersonId = "13", .Representing = true }));
  CHECK(said.Take() == "\"Datum platnosti OD\" (21.12.2026) nespadá do funkčního období vybrané osoby.");
  // An unreadable date makes the check fail with a message, not with an exception.
  CHECK(!CheckSignatory({ .Faculty = "90010", .PersonId = "13", .PrintDate = "loni" }));
  CHECK(said.Take().starts_with("Chyba při kontrole osoby k podpisu."));

  house.Run("update FUNKCE_DEKANI set DATUM_DO = date '2026-12-21' where OIDENT = 13");  // his last day is today
  // The extra parentheses are needed because doctest can't take an expression with && apart. The
  // end of the term is inclusive.
  CHECK((LoadSignatory({ .Faculty = "90010" }) && SignatoryData.Oident == "13"));
  CHECK(SignatoryData.Jmeno == "prof. RNDr. Petr Děkan");  // no title follows the name, and so no comma

  house.Run("update FUNKCE_DEKANI set FAKULTA = '90000' where OIDENT = 14");
  const SignatoryQuery deputy = { .Faculty = "90000", .Kind = '2', .PersonId = "14" };
  // A true result doesn't mean that somebody was found, so the caller must look at Oident as well.
  // The same query finds person 14 once RunningProgram is 'O'.
  CHECK((LoadSignatory(deputy) && SignatoryData.Oident.isEmpty()));
  RunningProgram = 'O';
  CHECK((LoadSignatory(deputy) && SignatoryData.Oident == "14"));
}
