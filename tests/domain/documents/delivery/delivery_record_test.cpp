/*
 * Stores, replaces, fetches and links the documents of delivery rows, with text-bearing PDFs so
 * that the stored one can be recognised by what it says. Deliveries are prepared directly in the
 * database, the tested call runs, and then both the row and its document are read back. The rule
 * behind most of the cases is that an undispatched row may get a new document, while a dispatched
 * one keeps its own. The web storage, a second clerk, the user's answers and failing statements
 * are played by helpers.
 */
#include "domain/documents/delivery/delivery_record.h"

#include "../workshop/partners/web_application.h"
#include "colleague.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/output/letter_finishing.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/letters/print_page_state.h"
#include "failing_statement.h"
#include "shell/session_state.h"

static const char* const kCounts = "select (select count(*) from DORUCOVANI), (select count(*) from DOCY) from DUAL";

TEST_CASE("a document made again replaces the undispatched one, and never a dispatched one") {
  TestHouse house(kNoDeliveries);
  // Same type but another study: it must not be picked up when study 1 looks for its undispatched
  // row.
  StoreDelivery(90, "ROZUKS", PdfSaying("cizí"), "SIDENT = 2");
  QueryRows study = Rows("select * from STUD where SIDENT = 1");
  const auto save = [&](const QString& text, DeliveryToSave delivery = {}) {
    delivery.PersonRow = &study;
    delivery.DocType = "ROZUKS";
    delivery.PdfFile = FileWith(PdfSaying(text));
    delivery.ShowErrors = false;
    return SaveDeliveryRecord(delivery);
  };
  // A second document needs a row to belong to, and none exists yet.
  CHECK(!save("druhý", { .Slot = DocumentSlot::Second }));
  // ReuseUndispatched never makes a row, so without an undispatched one the save is refused.
  CHECK(save("nic", { .ReuseUndispatched = true }).ErrorText == "Uchazeč nemá neodeslanou písemnost typu ROZUKS");
  const int id = save("první", { .Cj = "VQ/1", .SignRef = "1000001", .SignDek = "1000002" }).RowId;
  CHECK(save("originál", { .Slot = DocumentSlot::Second, .RowId = id }).RowId == id);
  CHECK(TextOfPdf(StoredPdf(id, "DOCYID2")) == "originál");
  // No RowId is given; the undispatched row is found by study and type and used again.
  CHECK(save("opravený", { .SignRef = "x" }).RowId == id);
  CHECK(TextOfPdf(StoredPdf(id)) == "opravený");
  // The repeated save kept the reference number and the first signer, ignoring the SignRef "x",
  // but emptied DOCYID2, since the second document belonged to the replaced one.
  CHECK(house.Rows(QString("select OIDENT, CJ, DOCYID2, KDO, REKTORATNI, EPKPODPISDEK from DORUCOVANI where ID = %1")
                       .arg(id))[0] == "1000001|VQ/1||2|N|1000002");
  // Row 90 and this one, with one document each; the dropped second document is gone from DOCY as
  // well.
  CHECK(house.Rows(kCounts)[0] == "2|2");

  // The row of a repeated dispatch shares the document of the dispatched one.
  house.Run(QString("update DORUCOVANI set DATUMODESLANI = sysdate where ID = %1;"
                    "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DOCYID)"
                    " select 500, SIDENT, TYPSOUBORU, DOCYID from DORUCOVANI where ID = %1")
                .arg(id));
  // Row 500 points to the same document as the dispatched row. The new text must therefore go into
  // a document of its own, or the dispatched letter would change too.
  CHECK(save("nový").RowId == 500);
  // Naming the dispatched row outright does not get round the rule.
  CHECK(save("podvrh", { .RowId = id }).ErrorText == "Písemnost je již odeslána, její dokument nelze nahradit.");
  CHECK(TextOfPdf(StoredPdf(id)) == "opravený");
  CHECK(TextOfPdf(StoredPdf(500)) == "nový");
  CHECK(TextOfPdf(StoredPdf(90)) == "cizí");
}

TEST_CASE("a document that two clerks make at the same moment is stored once") {
  TestHouse house(kNoDeliveries);
  QueryRows study = Rows("select * from STUD where SIDENT = 1");
  const auto save = [&](const char* text) {
    return SaveDeliveryRecord({ .PersonRow = &study, .DocType = "ROZUKS", .PdfFile = FileWith(PdfSaying(text)) }).RowId;
  };
  // The colleague makes the same document around the table lock. Both saves must return the same
  // id and leave a single row with one document, holding the text of the save made here.
  Colleague other(house, "lock table DORUCOVANI", [&] { return std::to_string(save("jeho")); });
  const int id = save("moje");
  CHECK(other.Answer() == std::to_string(id));
  CHECK(TextOfPdf(StoredPdf(id)) == "moje");
  CHECK(house.Rows(kCounts)[0] == "1|1");
}

TEST_CASE("a document is stored whole or not at all, as PDF/A unless it is signed") {
  TestHouse house(kNoDeliveries);
  StoreDelivery(1, "SDELZS", PdfSaying("starý"));
  WriteDeliveryDocument(1, DocumentSlot::Second, PdfSaying("druhý"));
  QueryRows study = Rows("select * from STUD where SIDENT = 1");
  // The signed file is made to claim PDF/A part 1. Stored byte for byte it keeps that claim, so a
  // conversion would show in the comparison; changing the bytes would also break the signature.
  const QByteArray old = StoredPdf(1),
                   signedPdf = PdfSaying("podepsaný", true).replace("pdfaid:part>3", "pdfaid:part>1");
  DeliveryToSave delivery{ .PersonRow = &study, .DocType = "SDELZS", .ShowErrors = false };
  // Neither a bare file name nor an HTML error page is a PDF, so both are refused.
  for (const QString& file : { PrivateFileName(), FileWith("<html>Chyba</html>") }) {
    delivery.PdfFile = file;
    CHECK(!SaveDeliveryRecord(delivery));
  }
  delivery.PdfFile = FileWith(signedPdf);
  for (int n = 1;; ++n) {
    {
      // The inner block ends the planned failure before the check below, whose own queries would
      // otherwise be counted and could fail.
      const FailingStatement failing(house, n);
      if (SaveDeliveryRecord(delivery)) break;
    }
    // After each failure the old first document and the second one are both still there, so the
    // replacement is not left half done.
    REQUIRE((StoredPdf(1) == old && !StoredPdf(1, "DOCYID2").isEmpty()));
  }
  CHECK((StoredPdf(1) == signedPdf));
  delivery.PdfFile = FileWith(PdfSaying("žluťoučký").replace("pdfaid:part>3", "pdfaid:part>1"));
  CHECK(SaveDeliveryRecord(delivery));
  // The same false claim of part 1 in an unsigned file is replaced, because that file is converted
  // to PDF/A-3B on storing.
  CHECK(PdfALevel(StoredPdf(1)) == "PDF/A-3B");
  CHECK(TextOfPdf(StoredPdf(1)) == "žluťoučký");
}

TEST_CASE("an edited export replaces only the undispatched document that its name means") {
  TestHouse house(kNoDeliveries +
                  "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV) values (70, 1, 'VYZVY', 'A')");
  StoreDelivery(1, "2_SLPO", PdfSaying("a"));
  StoreDelivery(2, "ROZUKS", PdfSaying("b"), "DATUMODESLANI = sysdate");
  StoreDelivery(3, "VYZVY", PdfSaying("c"), "POZNAMKA = '70'");
  // Builds the file name as an export would and then changes single parts of it; the name is what
  // tells the import which row is meant.
  const auto replace = [&](const QString& type, const QString& id, int row, const QString& study) {
    const QString docy = house.Value(QString("select DOCYID from DORUCOVANI where ID = %1").arg(row));
    return ReplaceExportedDocument(
        { .FilePath = FileWith(PdfSaying("nový"), ExportFileName({ type, id, docy, study, "Vzorný Adam" })),
          .DocType = type });
  };
  // "x" is not a usable study number, so the name is not recognised at all.
  CHECK(replace("2_SLPO", "1", 1, "x") == "Neznámy formát souboru");
  // The name is well formed, but row 1 belongs to study 1 and not to 2.
  CHECK(replace("2_SLPO", "1", 1, "2") == "Nenalezena písmenost v DORUCOVANI s ID = 1");
  CHECK(replace("ROZUKS", "2", 2, "1") ==
        "Písemnost SVID = 2 je již odeslána, nebo stornována - nahrazení neprovedeno");
  CHECK(replace("2_SLPO", "1", 1, "1") == "");
  // For this type the name carries the number 70 of the request from STUD2VYZVA, which row 3 holds
  // in POZNAMKA, and not the row's own ID.
  CHECK(replace("VYZVY", "70", 3, "1") == "");
  // Read in the order 1, 2, 3: new, untouched "b", new.
  CHECK(TextOfPdf(StoredPdf(1)) + TextOfPdf(StoredPdf(2)) + TextOfPdf(StoredPdf(3)) == "novýbnový");

  Query list;
  OpenDeliveryList('S', "1", "3", list);
  // The dispatched row 2 is listed along with the two others.
  CHECK(list.Count() == 3);
  CHECK(list["SVID"].Text() + list["DOCUMENT"].Text() + list["DOCUMENT2"].Text() == "70A");
}

TEST_CASE("a document in the web storage is fetched, and no broken answer passes for it") {
  TestHouse house(kNoDeliveries);
  ShownMessages said;
  StoreDelivery(1, "ROZUKS", PdfSaying("místní"), "ULOZISTEID = '7001', DORUCENKYID = '7002'");
  CHECK(SaveDeliveryFile(DeliveryFileMode::Temporary, { 1 }) == "");
  CHECK(said.Take().starts_with("V Parametrech není nadefinována cesta k webu Tevor"));
  // Started only now, since the check above needs a database without the path to the web.
  WebApplicationStandIn web(house.File());
  // The order matters: the first stored file answers to 7001, the document, and the second to
  // 7002, the receipt.
  web.Store(PdfSaying("uložený", true));
  web.Store(PdfSaying("doručenka"));
  // The copy in the web storage takes precedence over the local text "místní".
  CHECK(TextOfPdf(LoadFile(SaveDeliveryFile(DeliveryFileMode::Quiet, { 1 }))) == "uložený");
  CHECK(TextOfPdf(ReadDeliveryPdf({ 1, DeliveryPart::Receipt })) == "doručenka");
  QString note;
  CHECK(FindUnsignedDocuments("ROZUKS", 1, note));  // its code does not ask for a signature
  CHECK(FindUnsignedDocuments("ROZH", 1, note));
  // Whatever the fault, no file name is returned and the user gets a message, so a broken answer
  // cannot be taken for the document.
  for (const PartnerFault fault : kPartnerFaults) {
    web.Server.Fail(fault);
    CHECK(SaveDeliveryFile(DeliveryFileMode::Temporary, { 1 }) == "");
    CHECK(!said.Take().empty());
  }
  CHECK(house.Value("select count(*) from XPOMTAB where NAZEV like 'Stazeni%'") == "0");
}

TEST_CASE("a run of applicants' letters asks about stored documents and keeps what the user keeps") {
  TestHouse house(kNoDeliveries);
  RunningProgram = 'U';
  StoreDelivery(1, "ROZH", PdfSaying("uložené"), "SIDENT = null, UIDENT = 1");
  StoreDelivery(2, "ROZH", PdfSaying("uložené"), "SIDENT = null, UIDENT = 2");
  StoreDelivery(3, "ROZH", PdfSaying("odeslané"), "SIDENT = null, UIDENT = 3, CJ = 'VQ/3', DATUMODESLANI = sysdate");
  LetterRunAnswers answers;
  // Draws a one-line letter and hands it over as part of a bulk run. All calls share answers,
  // which carries the user's decisions from one letter to the next.
  const auto finish = [&](const QString& ident, FinishedLetter letter = {}) {
    MyInfoPDF pdf;
    NewPrintPage(pdf, { .ToPdf = true });
    pdf.Canvas->DrawText(QPoint(500, 900), "nové" + ident);
    letter.FileName = "Rozhodnutí.pdf";
    letter.DocType = "ROZH";
    letter.Ident = ident;
    letter.Bulk = true;
    return ImportDecisionPdfs(pdf, letter, answers);
  };
  // Printing to PDF is switched by a global, which must not stay on for later tests.
  const auto back = qScopeGuard([] { PrintToPdf = false; });
  ShownMessages said({ "Ne všem", "Ne" });
  for (const char* ident : { "1", "2", "3" }) {
    const LetterEnd end = finish(ident);
    // Keeping the stored letter is no error: nothing is saved, but the run continues.
    CHECK((end.GoOn && !end.Saved));
  }
  // Three letters, two questions: "Ne všem" (no to all) is remembered, so one letter passes
  // without being asked about.
  CHECK(QString::fromStdString(said.Take()).count('?') == 2);
  CHECK(TextOfPdf(StoredPdf(1)) + TextOfPdf(StoredPdf(2)) == "uloženéuložené");

  const int id = finish("4", { .SignatureFile = TestKeyFile(),
                               .SignaturePassword = "heslo",
                               .PositiveDecision = true,
                               .RoleNumber = 7,
                               .RoleReference = "55" })
                     .RowId;
  CHECK(IsValidlySigned(StoredPdf(id)));
  // PositiveDecision ends up as KLADNEROZH 'A' and RoleReference as EPKPODPISDEK 55.
  CHECK(house.Rows("select OIDENT, KLADNEROZH, EPKPODPISDEK from DORUCOVANI where UIDENT = 4")[0] == "1000010|A|55");

  // Forgets the "no to all" given above, which belonged to the earlier run.
  answers = {};
  // A wrong key password stops the whole run, and even with Overwrite the stored letter survives,
  // because nothing signed exists to replace it.
  CHECK(!finish("1", { .Overwrite = true, .SignatureFile = TestKeyFile(), .SignaturePassword = "jiné" }).GoOn);
  CHECK(TextOfPdf(StoredPdf(1)) == "uložené");
  // The imported file takes the place of the drawn page; otherwise "nové1" would be stored.
  CHECK(finish("1", { .ImportedFile = FileWith(PdfSaying("z souboru")), .Overwrite = true }).RowId == 1);
  CHECK(TextOfPdf(StoredPdf(1)) == "z souboru");
}

TEST_CASE("a doctoral decision takes the claims from its month on, goes stale, and closes its review") {
  TestHouse house(R"(
    insert into DP_ROZHODNUTI (ID, SIDENT, ID_ROZHODNUTI, ID_ZADOSTI, OBDOBIOD, HODNOCENI, KDY)
      values (1, 1, 10, 900, '202610', 'A', sysdate - 1);
    delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
    insert into WSTIP (WID, WIDENT, ROKMES, TYPSTIP) values (901, 1, '202609', 'DOK');
    insert into WSTIP (WID, WIDENT, ROKMES, TYPSTIP) values (902, 1, '202610', 'DOK');
    insert into WSTIP (WID, WIDENT, ROKMES, TYPSTIP) values (903, 2, '202611', 'DOK');
    insert into WSTIP (WID, WIDENT, ROKMES, TYPSTIP) values (904, 1, '202610', 'UCE');
    insert into SPREZKUMY (ID) values (900);
    insert into SPREZPRUCHOD (IDSPREZ, KROK) values (900, 1);
    insert into SPREZPRUCHOD (IDSPREZ, KROK) values (900, 2);
    delete from MINMZDA;
    insert into MINMZDA (DOD, CASTKA) values (to_date('1.1.2026', 'DD.MM.YYYY'), 18905))");
  ScholarshipTypeCondition = "STIPX IN ('PRAVI')";  // the types that are proposed need not belong to it
  StoreDelivery(10, "ROZSPHD", PdfSaying("a"), "ID_SPREZKUMY = 900");
  LinkScholarshipsToDecision("1", "10", {});
  // Only 902 is linked: 901 is for the month before 202610, 903 belongs to another person, and 904
  // is of type UCE, which DP_MFVS does not list.
  CHECK(house.Rows("select IDROZH from WSTIP where WID > 900 order by WID").join(',') == ",10,,");

  const DecisionEvaluation evaluation{ .Study = "1", .Year = 2026, .Grade = "A", .DecisionId = "1" };
  // The grade equals the stored 'A', so nothing changes and the decision may still be sent.
  CHECK(!UpdateDecisionEvaluation(evaluation).Changed);
  CHECK(IsDecisionValidForDispatch(10));
  house.Run(R"(
    insert into PHD_ROCNI (ROCID, PLANID, SIDENT, ROK, TYP, KOHO, STAVOPERACE, HODN, DATUMOR)
      values (900, 9, 1, '2025', '0', '2', 'SCHVA', '2', sysdate);
    insert into PHD_STIP (PLANID, ROK, KOHO, PROCENTO) values (9, '2025', '2', 50))");
  // The yearly evaluation added above turns the grade into C, and the decision based on A is then
  // no longer valid for dispatch.
  CHECK(UpdateDecisionEvaluation(evaluation).NewGrade == "C");
  CHECK(!IsDecisionValidForDispatch(10));

  // No step of the review is fulfilled yet, so its state stays empty.
  CompleteReviewWorkflowStep(10);
  CHECK(house.Value("select STAV from SPREZKUMY where ID = 900") == "");
  house.Run(
      "update SPREZPRUCHOD set DSPLNENO = sysdate where KROK = 1; update SPREZKUMY set TYP = 'EZ', STAV = '0' where ID = 900");
  // With step 1 fulfilled, the type of the letter decides: ROZSPHD leaves the state at 0, ROZSPHDZ
  // moves it to 13.
  for (const auto& [letter, state] : { std::pair("ROZSPHD", "0"), { "ROZSPHDZ", "13" } }) {
    house.Run(QString("update DORUCOVANI set TYPSOUBORU = '%1' where ID = 10").arg(letter));
    CompleteReviewWorkflowStep(10);
    CHECK(house.Value("select STAV from SPREZKUMY where ID = 900") == state);
  }
  // He has appealed since, and the letter came back.
  house.Run(R"(
    update SPREZKUMY set STAV = '3' where ID = 900;
    insert into SPREZPRUCHOD (IDSPREZ, KROK) values (900, 3);
    update DORUCOVANI set SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-9-v2' where ID = 10)");
  // A further step is open and the state has gone on to 3; completing the older letter again must
  // not set it back.
  CompleteReviewWorkflowStep(10);
  CHECK(house.Value("select STAV from SPREZKUMY where ID = 900") == "3");

  Query wage;
  // Only prepares the query, so Open has to follow before the column is read.
  MinWageAmounts(2026, wage);
  wage.Open();
  CHECK(wage["CASTKAAKTROKNEW"].AsInt() == 22690);
}
