/*
 * Checks the protocols of entrance examinations, from the computed rows of a written test to the
 * text of the finished PDF. The tests set up rows through a TestDesk, run a command or press a
 * button of the applicant window, and read back the PDF or the DORUCOVANI table. Option windows
 * open while a command runs, so the InWindow that answers them has to exist before the command
 * starts. The printer and OpenOnDesktop outlive a test and are put back after use.
 */
#include <QUrl>

#include "../workshop/partners/web_application.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/letters/print_page_state.h"
#include "failing_statement.h"
#include "letter_proof.h"
#include "own_settings.h"
#include "platform/desktop/open_file.h"
#include "platform/printing/printer.h"
#include "programs/applicant/tests/written_test_print.h"
#include "test_desk.h"

// Here decode has no default and yields null, so 801 alone gets a test number and 802 to 804 are
// left without one.
static const QString kWritten = R"(
  update PRIHLASKA set UDRUH = 'M', UOBOR = 'VSEOB21', UPDAT1 = date '2027-06-14', UREZC1 = 14.25, UZK1_PORADI = 3,
                       UVPR = '20', UREZTXT2 = decode(UIDENT, 801, '27310001')
   where UIDENT <= 804;
  update OSOBA set OPSC = '00-950', OSTAT = '616')";

TEST_CASE("the print of a test compares every answer with its key") {
  TestDesk desk(kWritten);
  QueryRows application = Rows("select * from NUCHA where UIDENT = 801");
  // Computes the test afresh on each call, so sheets added in between are seen. A cell is three
  // characters wide: 12 characters cover four questions, 15 cover five.
  const auto rows = [&] {
    const std::optional<PrintedTest> test = TestOfApplication(application);
    return QStringList{ test->Rows.Key.left(12), test->Rows.Answers.left(15), test->Rows.Marks.left(15) };
  };
  CHECK(rows() == QStringList{ "  1  2  3  4", QString(15, ' '), QString(15, ' ') });
  desk.AddSheet("2701XXXX", "12345");
  CHECK(rows()[2].isEmpty());
  // Against the key 12345 the answers 1, 3, 0, blank and 5 give the marks 1, -, 0, 0 and 1: a
  // wrong answer is a dash, while 0 and blank both count as 0.
  desk.AddSheet("27310001", "130 5");
  CHECK(rows() == QStringList{ "  1  2  3  4", "  1  3  0     5", "  1  -  0  0  1" });
  const PrintedTest key = TestOfKey("2701XXXX");
  CHECK(
      (key.Layout == 'M' && key.Rows.Answers.startsWith("  1  2  3  4  5") && key.Rows.Marks.startsWith("  1  1  1")));

  LetterProof proof({ 4961, 7016 });
  PrintTestProtocol(application, *TestOfApplication(application),
                    { "2027/2028", "dne 1.7.2027", "Petr Děkan", "děkan" });
  const QString words = proof.Words();
  // UZK1_PORADI 3 and UREZC1 14.25 from kWritten come out together as "3. 14,25", with a decimal
  // comma.
  for (const char* text : { "3. 14,25", "00-950", "NEPŘIJAT", "27310001", "dne 1.7.2027" }) CHECK(words.contains(text));
}

// Serves both uses of the FPozvFF window: the tests pass BOK to print and btnPDF to store. The
// fields are filled before the click that hands them on.
static void Sign(TForm& form, const QString& button) {
  Fill(form, "ePodpisJmeno", "Petr Děkan");
  Fill(form, "eFunkce", "děkan");
  Fill(form, "eKde", "V Praze");
  Fill(form, "eDatum", "1.7.2027");
  Click(form, button);
}

TEST_CASE("protocols of the list go to the printer, and who has no test number is counted") {
  TestDesk desk(kWritten);
  SettingsForTests().FacultyCodeE = CurrentFaculty;
  const QString file = desk.Folder.filePath("protocols.pdf");
  LetterPrinter().SetFile(file);
  // The printer is not the test's own. Without the guard later prints would still go to this file,
  // also when a check has thrown.
  const auto paper = qScopeGuard([] { LetterPrinter().SetFile({}); });
  desk.AddSheet("2701XXXX", "12345");
  desk.AddSheet("27310001", "13045");
  const InWindow options("FPozvFF", [](TForm& form) { Sign(form, "BOK"); });
  // The 3 are 802 to 804, whose UREZTXT2 is null. 801 has a number and gives the single protocol
  // counted below.
  CHECK(desk.Run(FUchazec->MTiskProt) ==
        "Tisk protokolů dokončen, protokol se nevytiskl u 3 uchazečů z důvodu neznámého čísla testu");
  const QString text = TextOfPdf(LoadFile(file));
  CHECK(text.count("Protokol o přijímací zkoušce") == 1);
  CHECK(text.contains("27310001"));
  CHECK(desk.Run(FUchazec->MKontMgrOKLFRV) == "Kontrolní tisk správných odpovědí dokončen");
  CHECK(TextOfPdf(LoadFile(file)).contains("2705XXXX"));
}

TEST_CASE("a protocol that lacks what the database failed to give is not printed") {
  TestDesk desk(R"(
    update FDOPARAM set PRIJUCHBODY = 'T', PRIJUCHPORADI = 'T', TYP1 = 'P', MAXB1 = 60 where FID in (1, 2);
    insert into KATEDRA_TEMA (OBOR, KOLO, PORADI, TEXT) select KOD, 'A', 1, 'Písemný test' from OBOR)");
  const QString file = desk.Folder.filePath("protocols.pdf");
  LetterPrinter().SetFile(file);
  const auto paper = qScopeGuard([] { LetterPrinter().SetFile({}); });
  const InWindow options("FPozvFF", [](TForm& form) { Sign(form, "BOK"); });
  // Removes the file first, so that its presence afterwards proves that this run printed. A run
  // reported as cancelled must leave no file, and its text is then empty.
  const auto print = [&] {
    QFile::remove(file);
    if (desk.Run(FUchazec->MTiskProt).find("zrušen") != std::string::npos) CHECK(!QFile::exists(file));
    return QFile::exists(file) ? TextOfPdf(LoadFile(file)) : QString();
  };
  const QString whole = print();
  REQUIRE(whole.contains("Písemný test"));
  // Lets the first statement fail, then the second and so on, with a fresh FailingStatement in
  // each round. The loop ends at the first n that the print does not reach, so it adapts to the
  // number of statements.
  for (int n = 1;; ++n) {
    INFO(n);
    const FailingStatement failing(desk.House, n);
    const QString printed = print();
    if (!failing.Reached()) break;
    // An empty text passes, and so does one cut off at its end. A text that goes on after a gap in
    // the middle would not match the whole print.
    CHECK(whole.startsWith(printed));
  }
}

TEST_CASE("protocols of committees are stored for the open applications, and stay when they are not to be replaced") {
  TestDesk desk(kNoDeliveries + R"(
    update FDOPARAM set PRIJUCHBODY = 'T', PRIJUCHPORADI = 'T', TYP1 = 'P', MAXB1 = 60 where FID in (1, 2);
    insert into KATEDRA_TEMA (OBOR, KOLO, PORADI, TEXT) select KOD, 'A', 1, 'Písemný test' from OBOR;
    update PRIHLASKA set UPDAT1 = date '2027-06-14', UPMIS1 = 'M1', UZK1 = 41, UUREZ2 = 'AK';
    update PRIHLASKA set USKR = '2026' where UIDENT = 805)",  // when the most points may have been others
                { "Ne" });
  SettingsForTests().TwoPartFaculty = CurrentFaculty;
  const InWindow options("FPozvFF", [](TForm& form) { Sign(form, "btnPDF"); });
  const auto store = [&] {
    // TestDesk::Run would press "Pracuj", but here btnPDF of the progress window is wanted, so its
    // click is queued before the command takes over.
    Later([] { TFPokrok::The().btnPDF.Click(); });
    FUchazec->MTiskProt.OnClick(nullptr);
    return desk.Window.Said.Take();
  };
  const auto stored = [&] {
    return desk.House.Rows("select UIDENT, TYPSOUBORU, DOCYID from DORUCOVANI order by UIDENT").join(' ');
  };
  CHECK(store().find("přihláška je uzamčena pro úpravy") != std::string::npos);
  const QString first = stored();
  CHECK(first.count("|PROT|") == 3);
  CHECK(!first.contains("803|"));
  const auto protocolOf = [&](const QString& application) {
    return TextOfPdf(StoredPdf(desk.House.Value("select ID from DORUCOVANI where UIDENT = " + application).toInt()));
  };
  const QString text = protocolOf("801");
  CHECK((text.contains("Černá") && text.contains("Písemný test") && text.contains("41 bodů") &&
         text.contains("14.06.2027") && text.contains("60 bodů")));
  // 805 carries USKR 2026, so its points are printed without the maximum of 60 from FDOPARAM.
  CHECK(protocolOf("805").contains("41 bodů"));
  CHECK(!protocolOf("805").contains("60 bodů"));
  // Replacing is declined with "Ne", so a second run must leave the rows and their DOCYID as they
  // were.
  store();
  CHECK(stored() == first);
}

TEST_CASE("the protocol of a term is made by its button, which leads to the stored one") {
  TestDesk desk(kNoDeliveries + "update PRIHLASKA set UKOMISE1 = '2' where UIDENT in (801, 803)");
  const OwnSettings kept;
  const WebApplicationStandIn web(desk.House.File());
  TFUchazec& f = *FUchazec;
  LocateApplication(803);
  CHECK_FALSE(f.btTiskZk[1].Enabled());  // its file is closed
  LocateApplication(801);
  CHECK((f.btTiskZk[1].Enabled() && !f.btTiskZk[3].Enabled() && !f.btProt[1].Visible()));
  const InWindow dialog("frmTiskVyzvy", [](TForm& form) { Click(form, "btnPDF"); });
  f.btTiskZk[1].OnClick(nullptr);
  CHECK(dialog.Shown == 1);
  // One ID ties three places together: UPROT1 of the application, the row in DORUCOVANI and the
  // hint of the button.
  const QString protocol = desk.House.Value("select UPROT1 from PRIHLASKA where UIDENT = 801");
  CHECK(desk.House.Rows("select ID, TYPSOUBORU, POZNAMKA from DORUCOVANI").join(' ') == protocol + "|PROT|UPROT1");
  CHECK((f.btProt[1].Visible() && f.btProt[1].Hint.contains("pro I. termín\r\n(ID " + protocol)));
  QString viewed;
  OpenOnDesktop = [&](const QUrl& file) { return !(viewed = TextOfPdf(LoadFile(file.toLocalFile()))).isEmpty(); };
  f.btProt[1].OnClick(nullptr);
  // The handler refers to the local variable viewed, so it must be taken away before the test
  // ends.
  OpenOnDesktop = {};
  CHECK(!viewed.isEmpty());
}
