/*
 * Runs the printing windows and report functions against a test database and reads back what
 * reached the paper, the stored documents or the desktop. Paper turns the printer into a file and
 * AtModal plays the user in each window that opens, so the hook has to be set before the call that
 * opens it. Rows go from a query into a print function, and the outcome is checked by page text,
 * messages and database content. In the lists given to ExpectIn, a leading exclamation mark means
 * that the passage must be absent.
 */
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QUrl>

#include "domain/filters/filter_slots.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/letters/letter_house.h"
#include "domain/letters/prints/appeal_wording.h"
#include "domain/letters/prints/label_formats.h"
#include "domain/letters/prints/print_run.h"
#include "domain/letters/prints/student_card.h"
#include "domain/letters/prints/table_report.h"
#include "domain/letters/student/fee_agreement_and_sheet.h"
#include "domain/services/records_service/document_registration.h"
#include "platform/desktop/open_file.h"
#include "platform/desktop/processes.h"
#include "platform/files/file_bytes.h"
#include "platform/files/zip_archive.h"
#include "platform/printing/printer.h"
#include "programs/student/running_window.h"
#include "records_service_in_use.h"
#include "shell/organisation_settings.h"
#include "statement_tap.h"

namespace {
// The hooks are swapped for the lifetime of the object. before_ is filled before the constructor
// body runs and put back at the end, so a test sets AtModal after creating Paper and need not
// reset it.
struct Paper {  // the printer writes into a file, and nobody waits for it
  QTemporaryDir Folder;
  int Pauses = 0;
  Paper() {
    LetterPrinter().SetFile(Folder.filePath("paper.pdf"));
    AskForPrinter = [](Printer&) { return true; };
    PausePrinting = [this](int) { ++Pauses; };
    // Three columns of 70 make 210 and eight rows of 37 make 296, which in millimetres just about
    // fills an A4 sheet. The label test counts on these 24 places.
    CurrentLabelFormat = { .Description = "3 x 8", .Columns = 3, .Rows = 8, .Width = 70, .Height = 37 };
  }
  ~Paper() {
    LetterPrinter().SetIndex(-1);
    AskForPrinter = ShowPrinterDialog;
    PausePrinting = WaitForPrinter;
    CurrentLabelFormat = {};
    AtModal = before_;
  }
  // The text after the last form feed is empty and is removed. With no file the output is empty
  // and so is the list. simplified() joins the lines of a page with single blanks, so tests can
  // match across line ends, and deleting the file makes the next call see new output only.
  QStringList Pages() const {  // since the last time
    const QString file = Folder.filePath("paper.pdf");
    QStringList pages =
        QString::fromUtf8(RunProgram({ .Program = "pdftotext", .Arguments = { "-raw", file, "-" } }).Output)
            .split('\f');
    pages.removeLast();
    for (QString& page : pages) page = page.simplified();
    QFile::remove(file);
    return pages;
  }

 private:
  std::function<void(TForm&)> before_ = AtModal;
};

// The name must be that of a control in the window. One of another class throws std::bad_cast,
// which fails the test at once.
template <class Control>
Control& Part(TForm& window, const char* name) {
  return dynamic_cast<Control&>(*window.FindComponent(name));
}

// The PrintChoices values are used as positions in the radio groups, so both must keep the same
// order.
void PrintWith(TForm& window, int records, int exemplars) {
  Part<TRadioGroup>(window, "RGCoTisknout").SetItemIndex(records);
  Part<TRadioGroup>(window, "RGPocet").SetItemIndex(exemplars);
  Part<TButton>(window, "BTisk").Click();
}

// Both groups go back to their first item before closing, so the window is not left with the
// choices of this run.
void Leave(TForm& window) {
  Part<TRadioGroup>(window, "RGCoTisknout").SetItemIndex(0);
  Part<TRadioGroup>(window, "RGPocet").SetItemIndex(0);
  window.Close();
}
}  // namespace

TEST_CASE("labels: from the menus, for the list in force, from the chosen place on the sheet") {
  // The leading semicolon ends the last statement of kStudies. Person 911 gets both a permanent
  // and a contact address, with 'P' choosing the contact one, while 'S' makes the label of 912
  // show abc123x in place of a street.
  TestHouse house(kStudies + R"(;
      update OSOBA set OULICE = 'Trvalá 1', OPSC = '12000', OMESTO = 'Praha', OSTAT = '203', OJAKAADR = 'P', OULICEP = 'Ring 5', OPSCP = '10100',
                       OMESTOP = 'Wien', OSTATP = '276' where OIDENT = 911;
      update OSOBA set OULICE = 'Trvalá 2', OJAKAADR = 'S', ODS = 'abc123x' where OIDENT = 912)");
  RunningWindow window;
  Paper paper;
  // Row 8, column 3 is the last place on the 3 x 8 sheet. Of the four labels one fits there and
  // three go to a second page, which gives two pages with one pause.
  AtModal = [](TForm& form) {
    Part<TEdit>(form, "ERadek").SetText("8");
    Part<TEdit>(form, "ESloupec").SetText("3");
    Part<TCheckBox>(form, "chbOchrana").SetChecked(true);
    PrintWith(form, PrintChoices::All, PrintChoices::Copy);
    Leave(form);
  };
  FStudent->MHromTiskAdrStitekKont.Click();
  CHECK(window.Said.Take() == "Bylo vytištěno celkem 4 štítků.");
  CHECK(paper.Pauses == 1);
  const QStringList pages = paper.Pages();
  REQUIRE(pages.size() == 2);
  LetterHouse::ExpectIn(pages.join(' '), { "Eva Černá Ring 5 10100 Wien Germany", "!Trvalá" });
  CHECK(pages.join(' ').count("Petr Adam abc123x") == 2);

  // Row 9 does not exist on a sheet of eight, so printing starts from row 1 and the field is
  // corrected to show it.
  AtModal = [](TForm& form) {
    Part<TEdit>(form, "ERadek").SetText("9");
    PrintWith(form, PrintChoices::All, PrintChoices::Original);
    CHECK(Part<TEdit>(form, "ERadek").Text() == "1");
    Leave(form);
  };
  // The list can be narrowed by the filter in force or by QuickSelectionWhere, and both must give
  // the same single label. Both are globals and are cleared after use, or later prints would be
  // narrowed too. The domestic postcode is split into 120 00, while the foreign 10100 above stays
  // whole.
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList{ "STUD.SIDENT = 901" };
  FStudent->MHromTiskAdrStitekTrv.Click();
  CurrentFilters[tbSTUD].AktualniSQLFiltr.clear();
  CHECK(paper.Pages() == QStringList{ "Eva Černá Trvalá 1 120 00 Praha" });
  QuickSelectionWhere = "SIDENT = 901";
  FStudent->MHromTiskAdrStitekTrv.Click();
  CHECK(paper.Pages() == QStringList{ "Eva Černá Trvalá 1 120 00 Praha" });
  house.Run(R"(
    insert into KOLEJ (KOD, NAZEV, ULICE, CPORI, PSC, MESTO) values ('XK', 'Kolej Na Vršku', 'Vršková', '3', '90010', 'Zkušebov');
    update OSOBA set OJAKAADR = 'K', OKOLEJ = 'XK', OKOLPOKOJ = '12' where OIDENT = 911)");
  // With 'K' the contact address is the dormitory's own, with the room added after its name.
  // QuickSelectionWhere still limits the print to study 901.
  FStudent->MHromTiskAdrStitekKont.Click();
  QuickSelectionWhere.clear();
  CHECK(paper.Pages() == QStringList{ "Eva Černá Kolej Na Vršku, pokoj 12 Vršková 3 900 10 Zkušebov" });
  // The identification label takes the record the list stands on, so it has to be located first.
  FStudent->LocateRecord("902");
  FStudent->MTisk1IdentStitek.Click();
  CHECK(paper.Pages() == QStringList{ "bakalářské Adam prezenční Petr BINF B9001" });
}

TEST_CASE("labels: the university's carry the reference number, and a tiny label ends") {
  LetterHouse house({}, { 4961, 7016 });
  // The columns must carry the names PrintAddressLabel reads, even where they are null.
  QueryRows row = Rows(
      "select 'Jan' JM, 'VQVESK/12/2026-3' CJ, null RODC, 1 IDENT, null ADR, null BYT, null PSC, null MES, null KOD, null ZEM from dual");
  CurrentLabelFormat = { .Columns = 1, .Rows = 1, .Width = 100, .Height = 40 };
  PrintAddressLabel(row, {}, { .Faculty = "90000" });
  // The barcode takes only the middle of the reference: VQVESK/12/2026-3 gives 12/2026, without
  // the prefix and the part after the hyphen. The readable line keeps it whole.
  house.Expect({ "12/2026", "PŘ VQVESK/12/2026-3 Jan" });
  CHECK(house.Proof.FontOf("12/2026").Family == "Code 128");
  // Nothing fits on a label of 1 x 1. The print has to give up without a page break rather than
  // keep looking for room on new pages.
  CurrentLabelFormat = { .Columns = 1, .Rows = 1, .Width = 1, .Height = 1 };
  CHECK(CountPageBreaks([&] { PrintAddressLabel(row, {}, { .Faculty = "90000" }); }) == 0);
  CurrentLabelFormat = {};
}

TEST_CASE("label formats: one is added, chosen for the print and deleted") {
  TestHouse house;
  Paper paper;
  ShownMessages said({ "Ano" });
  // OK on an empty form must name the missing field and keep the window open. The typed texts then
  // go to whichever field has the focus, so their order is the tab order: name, columns, rows.
  // Hence 2 and 4 come out as four rows by two columns.
  AtModal = [&](TForm& form) {
    Part<TButton>(form, "bNovy").Click();
    Part<TButton>(form, "bOK").Click();
    CHECK(said.Take().find("Název štítku") != std::string::npos);
    for (const char* text : { "Velké", "2", "4" }) {
      Type(text);
      Press("Tab");
    }
    Part<TButton>(form, "bOK").Click();
    Part<TButton>(form, "bPouzit").Click();
  };
  ShowLabelFormats(true, true);
  CHECK(CurrentLabelFormat.Description == "4 ř. x 2 sl.  Velké");
  AtModal = [&](TForm& form) {
    Part<TButton>(form, "bSmazat").Click();
    form.Close();
  };
  ShowLabelFormats(true, true);
  CHECK(house.Rows("select NAZEV from ADRSTITEK") == QStringList{ "Velké" });
}

TEST_CASE("table report: the numbers run on over the pages, and an interrupted run goes on where it stopped") {
  TestHouse house;
  Paper paper;
  ShownMessages said;
  // Without a join condition each study is paired with each other and itself, so seven studies
  // give 49 rows, enough for a second page.
  QueryRows rows = Rows("select a.SIDENT, 'řádek' JM, b.SIDENT B from STUDIUM a, STUDIUM b order by 1, 3");
  AtModal = [](TForm& form) {
    Part<TButton>(form, "BTisk").Click();
    form.Close();
  };
  // The first text is the title and the rest are column headings. The blank one stands over
  // a.SIDENT, which is not printed: the last line reads "49. řádek 7" with no value before the
  // name.
  CHECK(PrintTableReport(rows, { "Přehled", "", "Jméno", "Číslo" }, "90000"));
  CHECK(said.Take() == "Bylo vytištěno celkem 2 stránek.");
  const QStringList pages = paper.Pages();
  REQUIRE(pages.size() == 2);
  CHECK(pages.join(' ').count("řádek") == 49);
  LetterHouse::ExpectIn(pages[1], { "Přehled", "49. řádek 7" });
  CHECK(!LetterPrinter().Landscape());

  QueryRows names = Rows(
      "select SPRIJMENI PRI, SJMENO JM, null TIT, null RODC, date '2004-05-06' NAR, null DRU, null FST, null OBO, null SPR from STUD order by SIDENT");
  // The callback gets the number of records done and stops the run by returning false, here after
  // the second. The rows are left standing on Cyril, from where another run can go on.
  const PrintOutcome outcome = RunReportPrint({ .Rows = names, .Type = ReportType::IdentLabels },
                                              { .Records = PrintChoices::All }, [](int done) { return done < 2; });
  CHECK((outcome.Interrupted && outcome.Records == 2 && names["JM"].Text() == "Cyril"));
  CHECK(paper.Pages().last().count("06.05.2004") == 2);  // also without a birth number
  CHECK(said.Take() == "Tisk byl přerušen.");
  // An empty result is refused with a message and a return value of false before anything is
  // printed.
  QueryRows none = Rows("select SIDENT from STUDIUM where SIDENT = 0");
  CHECK(!PrintTableReport(none, {}, "90000"));
  CHECK(said.Take() == "Není co tisknout");
}

TEST_CASE("fee prints: the agreement lists what is still owed, the sheet five payments") {
  // Only the first instalment belongs in the agreement: 3000 less 500 paid leaves 2500. The 777 is
  // in another state and the 888 hangs on another fee, so neither may show up.
  TestHouse house(R"(
      update PARAMS set PAPOPUCET = '77', PAPOPBANKA = '9010';
      insert into POPSPLATKY (ID, IDPOP, STAV, CASTKA, UHRAZENO, DSPLATNOSTI) values (1, 1, 'S', 3000, 500, date '2027-02-01');
      insert into POPSPLATKY (ID, IDPOP, STAV, CASTKA, DSPLATNOSTI) values (2, 1, 'F', 777, date '2027-01-01');
      insert into POPSPLATKY (ID, IDPOP, STAV, CASTKA, DSPLATNOSTI) values (3, 2, 'S', 888, date '2027-01-01'))");
  LoadCodeListMetadata("TSTUDENT");
  Paper paper;
  ShownMessages said;
  // Two instalments are announced but one is found, hence (1/2). The message is a warning only:
  // the agreement is printed all the same, with the one instalment.
  PrintInstalmentAgreement("3", "1", 2);
  CHECK(said.Take() == "Chyba při přípravě splátkového kalendáře (3): Nesouhlasí počet splátek (1/2)");
  LetterHouse::ExpectIn(paper.Pages().join(' '),
                        { "Filozofická fakulta", "2. Cyril Zkušební", "Kč", "stanoveného rozhodnutím rektora",
                          "v 1 splátce", "2500", "01.02.2027", "č. ú. 9000000001/9010", "!777", "!888", "!stránka" });
  house.Run("update POPLATKY set TYP = 'XSAMO', CISJED = 'F/1' where ID = 1");  // the dean decides on it
  PrintInstalmentAgreement("3", "1", 1);
  LetterHouse::ExpectIn(paper.Pages().last(), { "vyměřeného rozhodnutím ze dne", "č. j. F/1", "!rektora", "!§ 58" });
  PrintInstalmentAgreement("1", "1", 1);
  CHECK(said.Take() == "Chybí některý z údajů pro tisk splátkového kalendáře!");

  // The amounts run from 100 to 700. Only the fifth is in another currency than the sheet, so it
  // is printed as 500 CZK while 400 stands without one. The sixth no longer has a place.
  QueryRows payments = Rows(R"(
    select SIDENT * 100 CASTKA, decode(SIDENT, 5, 'CZK', 'EUR') CASTKA_MENA, date '2026-01-02' PRIPSANO
      from STUDIUM order by 1)");
  PrintFeePaymentSheet({ .FeeTypeCode = "SDE", .Currency = "EUR" }, payments);
  LetterHouse::ExpectIn(
      paper.Pages().join(' '),
      { "Částka: 400 Datum platby", "Splátka 5: Částka: 500 CZK Datum platby: 02.01.2026", "Výzva: NE", "!600" });
  // The folder does not exist, so the printer cannot open its file and the error has to reach the
  // user as a message.
  LetterPrinter().SetFile(paper.Folder.filePath("missing/paper.pdf"));
  PrintFeePaymentSheet({}, payments);
  CHECK(said.Take().starts_with("Chyba tisku..."));
}

TEST_CASE("student card: a long name keeps clear of the photograph, and there is no card without one") {
  LetterProof proof({ 2000, 1275 });
  PrintToPdf = false;
  StandInCanvas = &proof;
  // At 600 dots per inch 2000 x 1275 is about 85 x 54 mm, the size of a bank card.
  proof.SetResolution(600);
  DrawStudentCard({ QImage(210, 270, QImage::Format_RGB32), "K1A", "0503149108", "AS", "Adam",
                    "Hohenberg-Schwarzwaldová Müllerová", "LOGIN" });
  CHECK(proof.Words() ==
        "K1A Průkaz studenta Adam Hohenberg-Schwarzwaldová Müllerová LOGIN *AS0503149108* 0503149108 *AS0503149108*");
  // The limit is 2000 * 329 / 500 = 1316 dots from the left edge; the long surname has to end
  // before it.
  CHECK(proof.Place("Hohenberg").right() < 2000 * 329 / 500);
  CHECK_THROWS_AS(PrintStudentCard({}), Error);
}

TEST_CASE("appeal decisions: the justification follows the case and the genders") {
  LetterHouse house;
  // The marker line splits the user's text in two. When an appeal is granted, the first part
  // completes the opening sentence and the second goes into a later paragraph; the marker itself
  // must not be printed.
  const QString own = "neboť A.\n<B>!!! NEMAZAT !!!</B>\nDruhá část.";
  // Paragraphs are joined with a bar, so a bar in a passage pins down where one ends. The gender
  // of the applicant comes from Woman, that of the dean goes with the faculty: 90010 has a
  // "děkan", 90020 a "děkanka". Where Unauthorised and Late are both set, the first wins and the
  // closing used for late appeals stays out.
  const std::pair<AppealCase, QStringList> cases[] = {
    { { .Faculty = "90010", .OwnText = "neboť A." },
      { "nebyl uchazeč přijat", "v zákonné lhůtě odvolání.|", "Děkan může", "k rozhodnutí rektorce.|",
        "došla k závěru, že odvolání není důvodné", "nesplnil, neboť A.|Námitky uváděné uchazečem",
        "Rektorka se při přezkoumání napadeného rozhodnutí vypořádala se všemi" } },
    { { .NoGrounds = true, .Woman = true, .Faculty = "90020" },
      { "Rozhodnutím děkanky Filozofické fakulty", "nebyla uchazečka přijata", "děkanka neshledala",
        "byla děkankou vyzvána", "Rektorka při přezkoumání napadeného rozhodnutí došla", "!Námitky" } },
    { { .Granted = true, .Faculty = "90010", .OwnText = own },
      { "odvolání, neboť A.|", "odvolání je důvodné", "vysoké školy. Druhá část.|", "!NEMAZAT", "!zamítne" } },
    { { .Late = true, .Faculty = "90010", .OwnText = "Data." },
      { "podal uchazeč odvolání.|", "tedy u děkana.|Podle ustanovení § 88", "opožděné odvolání", "|Data.|Z uvedeného",
        "|Rektorka se dále zabývala" } },
    { { .Unauthorised = true, .Late = true, .Faculty = "90010", .OwnText = "Matka." },
      { "programu. Matka.|", "účastníka řízení.|Podle ustanovení § 92", "neoprávněná osoba", "|S ohledem",
        "!Z uvedeného" } },
    { { .AgainstRector = true, .Faculty = "90010", .DeanReference = "UZ/1", .DeanDate = "1.7." },
      { "Rozhodnutím rektorky", "děkana Přírodovědecké fakulty ze dne 1.7., č.j. UZ/1",
        "nelze dále odvolat. Podle ustanovení § 92", "nepřípustné a rozhodla", "|S ohledem", "!§ 86", "!§ 81" } },
  };
  for (const auto& [appeal, passages] : cases)
    LetterHouse::ExpectIn(BuildCompleteJustification(appeal).join('|'), passages);
}

// The applicant's number picks the special case: 2 has no decision date, 3 is represented by a
// lawyer and 4 has IRN set, which the print takes as no appeal. The condition becomes part of the
// statement while the result is bound. The order by UIDENT matters to tests that take two
// applicants and expect the second to fail.
static QueryRows Appeals(const QString& condition, const QString& result = "N") {
  return Rows(R"(
      select NUCHA.*, UJMENO JM, decode(UIDENT, 4, 'A', 'N') IRN, 'N' IRO, 'N' IRP, 'N' IRC, :RESULT VYS, 'N' IOA, 'neboť A.' IOD, 0 POC,
             decode(UIDENT, 2, null, trunc(sysdate)) DVYS, 'UZ/R' || UIDENT CJ, '00021' UPREFERENT, USKR SKR, UDRUH DRU, UFST FST, UPOHL POHL,
             UULICE ULICET, UMESTO MESTOT, 'N' ADRTRV, 'Dlouhá 1' ADR, 'Brno' MES, decode(UIDENT, 3, '2') UPMTYPOSOBY,
             'JUDr. Právní' UPMJMENOZAST, '123' UPMDATNAREVIDC, 'Marie Rektorová' REK
        from NUCHA
       where )" + condition +
                  " order by UIDENT",
              { { "RESULT", result } });
}

TEST_CASE("appeal decisions: statement and verdict") {
  LetterHouse house("update PRIHLASKA set UDROZH = date '2026-07-01', UCJ = 'UZ/1-2-3'");
  RunningProgram = 'U';
  // The row is taken as an rvalue so that a query can be passed in directly. The bar between the
  // two texts lets a passage beginning with one pin the start of the verdict.
  const auto words = [](QueryRows&& row, bool againstRector) {
    const AppealVerdict verdict = BuildAppealVerdict(AppealCaseOf(row, againstRector), row);
    return verdict.Statement + "|" + verdict.Verdict;
  };
  // The dean's reference loses its last part: UZ/1-2-3 is quoted as UZ/1-2.
  LetterHouse::ExpectIn(
      words(Appeals("UIDENT = 1"), false),
      { "§ 90 odst. 5",
        "Gustav Pokusný, nar. dne 05.02.2007, bytem Školní 17, Zkušebov, s doručovací adresou Dlouhá 1, Brno, ke studiu bakalářského",
        "roku 2027/28", "|Odvolání se zamítá a rozhodnutí děkana", "č.j. UZ/1-2 se potvrzuje." });
  LetterHouse::ExpectIn(
      words(Appeals("UIDENT = 3", "A"), false),
      { "§ 90 odst. 1 písm. c)", "Zkušebov, kterého zastupuje advokát JUDr. Právní (ev.č. advokáta 123), ke studiu",
        "se mění tak, že uchazeč se přijímá ke studiu" });
  // Against the rector's decision the appeal is rejected even with the result 'A', and the
  // reference quoted is the row's own UZ/R1 instead of the dean's.
  LetterHouse::ExpectIn(
      words(Appeals("UIDENT = 1", "A"), true),
      { "§ 92 odst. 1",
        "|Odvolání proti rozhodnutí rektorky Univerzity ve Zkušebově ze dne 21.12.2026, č.j. UZ/R1 se zamítá." });
}

TEST_CASE("appeal decisions: each applicant's PDF is his own, and the printer refuses an incomplete one") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  RunningProgram = 'U';
  SettingsForTests().UniversityInstallation = "none";  // which has no records service
  Paper paper;
  ShownMessages said;
  // The document is stored as base64. Written over the paper file, it can be read by Pages() like
  // a print. The column chooses between the two exemplars of a delivery.
  const auto stored = [&](const QString& column, int application) {
    const QString content = house.Value("select DOCUMENT from DOCY, DORUCOVANI where DOCID = " + column +
                                        " and TYPSOUBORU = 'ROZHOD' and UIDENT = " + QString::number(application));
    SaveFile(paper.Folder.filePath("paper.pdf"), QByteArray::fromBase64(content.toLatin1()));
    return paper.Pages();
  };
  const auto goOn = [](int) { return true; };
  QueryRows two = Appeals("UIDENT in (1, 4)");
  // Applicant 4 stops the run, but the decision of applicant 1 is already stored and counted. Its
  // PDF holds both exemplars, each numbered from page 1.
  CHECK(RunReportPrint({ .Rows = two, .Type = ReportType::Appeal, .Output = ReportOutput::Pdf },
                       { .Records = PrintChoices::All }, goOn)
            .Records == 1);
  CHECK(said.Take() == "Ukládání PDF dokončeno.\nUkládání PDF přerušeno.");  // the second is no appeal
  LetterHouse::ExpectIn(stored("DOCYID", 1).join(' '),
                        { "UZ/R1", "Pokusný", "Originál, stránka č. 1", "Stejnopis, stránka č. 1", "!Muster" });
  CHECK(house.Rows("select UIDENT, SDRUZENY from DORUCOVANI where TYPSOUBORU = 'ROZHOD'") == QStringList{ "1|A" });

  BulkPrint bulk;
  QueryRows third = Appeals("UIDENT = 3");
  // With Bulk set, messages are collected there instead of being shown, so both places must be
  // empty after success. SeparateExemplars stores the "Stejnopis" under DOCYID and the "Originál"
  // under DOCYID2.
  CHECK(PrepareLabelPrint({ .Rows = third,
                            .Type = ReportType::Appeal,
                            .Output = ReportOutput::Pdf,
                            .SeparateExemplars = true,
                            .Bulk = &bulk }));
  CHECK((said.Take() == "" && bulk.Messages == ""));
  LetterHouse::ExpectIn(stored("DOCYID", 3).join(' '), { "Stejnopis", "!Originál" });
  LetterHouse::ExpectIn(stored("DOCYID2", 3).join(' '), { "Originál", "!Stejnopis" });

  // Applicant 2 has no decision date and is refused, so one decision is printed. EvenPages fills
  // the output up to an even number of pages.
  QueryRows undated = Appeals("UIDENT in (1, 2)");
  RunReportPrint({ .Rows = undated, .Type = ReportType::Appeal, .Faculty = "90000" },
                 { .Records = PrintChoices::All, .Exemplars = PrintChoices::Copy, .EvenPages = true }, goOn);
  CHECK(said.Take() == "!!! DOPLŇTE DATUM ROZHODNUTÍ !!!\nBylo vytištěno celkem 1 rozhodnutí.");
  const QStringList pages = paper.Pages();
  CHECK(pages.size() % 2 == 0);
  LetterHouse::ExpectIn(pages.join(' '), { "Stejnopis", "!Originál", "!Cvičná" });
}

TEST_CASE(
    "appeal decisions: only the final PDF gets the number of the records service; a failed hand-over leaves it stored") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  RunningProgram = 'U';
  RecordsServiceInUse service(house);
  // The service itself does not know this document, so it refuses the file.
  AtRecordsService = [](const DocumentRegistration&) { return RegisteredDocument{ "UZ/555/2026", "PID1" }; };
  Paper paper;
  ShownMessages said;
  const auto back = qScopeGuard([before = OpenOnDesktop] {
    OpenOnDesktop = before;
    AtRecordsService = {};
  });
  // A preview is opened on the desktop, and this copies it to where Pages() reads. QFile::copy
  // does not overwrite, so the earlier output must have been read, and thereby removed, first.
  OpenOnDesktop = [&](const QUrl& file) { return QFile::copy(file.toLocalFile(), paper.Folder.filePath("paper.pdf")); };
  const auto print = [](const char* condition, ReportOutput output) {
    QueryRows appeal = Appeals(condition);
    return PrepareLabelPrint({ .Rows = appeal, .Type = ReportType::Appeal, .Output = output });
  };
  const QString deliveries = "select count(*) from DORUCOVANI where TYPSOUBORU = 'ROZHOD'";

  CHECK(print("UIDENT = 1", ReportOutput::Preview));
  LetterHouse::ExpectIn(paper.Pages().join(' '), { "Rozhodnutí", "!UZ/R1" });
  // A missing date stops the PDF before anything is written, so no delivery row may appear.
  CHECK(!print("UIDENT = 2", ReportOutput::Pdf));
  CHECK(said.Take() == "!!! DOPLŇTE DATUM ROZHODNUTÍ !!!\nUkládání PDF přerušeno.");
  CHECK(house.Value(deliveries) == "0");

  // The refused hand-over shows up in the messages only: the call still succeeds and the delivery
  // stays. The stored PDF then carries the number given by the service in place of the row's
  // UZ/R1.
  CHECK(print("UIDENT = 1", ReportOutput::Pdf));
  LetterHouse::ExpectIn(QString::fromStdString(said.Take()),
                        { "SELHAL EXPORT PDF SOUBORU DO SPSL: ", "Ukládání PDF dokončeno." });
  CHECK(house.Value(deliveries) == "1");
  const QString ofDecision = " from DORUCOVANI, DOCY where DOCID = DOCYID and TYPSOUBORU = 'ROZHOD'";
  SaveFile(paper.Folder.filePath("paper.pdf"),
           QByteArray::fromBase64(house.Value("select DOCUMENT" + ofDecision).toLatin1()));
  LetterHouse::ExpectIn(paper.Pages().join(' '), { "Č.j.: UZ/555/2026", "!UZ/R1" });

  BulkPrint bulk;  // the connection is lost before the second exemplar is stored
  QueryRows third = Appeals("UIDENT = 3");
  {
    // The tap throws on the statement that would link the second exemplar. Its block ends before
    // the checks, so their queries run undisturbed.
    const StatementTap line([&](const QString& sql) {
      if (sql.contains("DOCYID2 = :DOCY")) throw DbError("ORA-03113");
    });
    PrepareLabelPrint({ .Rows = third,
                        .Type = ReportType::Appeal,
                        .Output = ReportOutput::Pdf,
                        .SeparateExemplars = true,
                        .Bulk = &bulk });
  }
  // The interruption is reported through the bulk run, and the row made with the first exemplar
  // must still be there.
  CHECK(bulk.Messages.endsWith("Ukládání PDF přerušeno."));
  CHECK(house.Value("select SPSLSEND from DORUCOVANI where UIDENT = 3 and TYPSOUBORU = 'ROZHOD'") == "A");
}

TEST_CASE("appeal decisions: the export is a document whose text flows") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  RunningProgram = 'U';
  QTemporaryDir folder;
  ShownMessages said;
  // Opening the file for writing creates an empty program named soffice. With PATH reduced to this
  // folder, a search finds it whether or not an office suite is installed.
  QFile program(folder.filePath("soffice"));
  REQUIRE((program.open(QIODevice::WriteOnly) && program.setPermissions(QFile::ReadOwner | QFile::ExeOwner)));
  // PATH belongs to the whole process and other tests find pdftotext through it, so it has to be
  // put back.
  const auto back = qScopeGuard([before = OpenOnDesktop, path = qgetenv("PATH")] {
    OpenOnDesktop = before;
    qputenv("PATH", path);
  });
  qputenv("PATH", folder.path().toUtf8());
  DocumentsDir = folder.path() + "/";
  QString text;
  // The document is read at the moment it would be opened. A .docx is a zip archive with its body
  // in word/document.xml, and an empty body is reported as a failure to open.
  OpenOnDesktop = [&](const QUrl& file) {
    return !(text = ZipReader::Open(file.toLocalFile()).Read("word/document.xml")).isEmpty();
  };
  QueryRows appeal = Appeals("UIDENT = 2");
  CHECK(PrepareLabelPrint({ .Rows = appeal, .Type = ReportType::Appeal, .Output = ReportOutput::Document }));
  CHECK(said.Take() == "Bylo vytištěno celkem 1 rozhodnutí.");
  // Paragraph ends become bars before the tags go. The posOffset alternative comes first because
  // it also removes the number after the tag, which would otherwise stay among the words.
  text.replace("</w:p>", "|").remove(QRegularExpression("<wp:posOffset>[^<]*|<[^>]*>"));
  // Unlike the PDF, the export accepts an appeal without a decision date and puts XX.XX.XXXX in
  // its place.
  LetterHouse::ExpectIn(text, { "XX.XX.XXXX", "|Rozhodnutí|", "ve věci přijetí uchazečky: Hedvika Cvičná",
                                "|t a k t o :|", "|Poučení:|", "|Marie Rektorová|" });
}
