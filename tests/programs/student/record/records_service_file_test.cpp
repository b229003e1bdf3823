#include <QTemporaryFile>

#include "domain/documents/import/document_import_dialog.h"
#include "domain/letters/calls/study_calls_run.h"
#include "domain/letters/options/print_dialog.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "platform/ui/data_grid.h"
#include "programs/student/running_window.h"
#include "records_service_in_use.h"
#include "window_hand.h"

namespace {

// The list holds Černá Eva (901) and Adam Petr (902), who is current.
struct Office {
  // Extra rows are appended to a script that already ends with a semicolon, so they start without
  // one. The birth numbers, dates and places give the search something to compare with the boxes.
  explicit Office(const QString& rows = {})
      : House(kStudies + R"(;
        update OSOBA set ORODC = '0457029210', ODATNAR = date '2004-07-02', ORMISTO = 'Brno' where OIDENT = 911;
        update OSOBA set ORODC = '0503149108', ODATNAR = date '2005-03-14', ORMISTO = 'Zlín' where OIDENT = 912;)" +
              rows) {
    FStudent->LocateRecord("902");
  }
  // The handlers capture locals of a test by reference, so none may stay behind when the test
  // ends.
  ~Office() { AtModal = {}; }
  // Line breaks and runs of blanks become single blanks, which lets a message of several lines be
  // compared as one. Taking the messages also empties them for the next command.
  QString Run(TMenuItem& item) {
    item.Click();
    return QString::fromStdString(Window.Said.Take()).remove('\r').simplified();
  }
  // Builds a box that fits Eva unless the given record differs. Surname and city are read from the
  // record before the insert, since inserting would replace them; other entries, such as dbState,
  // pass through. The first name and city differ in case from the database on purpose: such a box
  // still counts as a match.
  void BoxOfEva(const QString& id, RecordsServiceStandIn::Record box = {}) {
    box.insert({ { "dbID", id },
                 { "pnLastName", box.value("pnLastName", "Černá") },
                 { "pnFirstName", "EVA" },
                 { "biDate", "2004-07-02" },
                 { "biCity", box.value("biCity", "brno") } });
    Service.AddDataBox(box);
  }
  // One link reads person, box, verification, for example 911|b|A. The letters in these tests are
  // A for a match made by the search, X for a doubtful box that waits, P for one a clerk confirmed
  // and Z for one he rejected.
  QString Links() { return House.Rows("select OIDENT, KOD, VERIFIKACE from DATSCHR2OSOBA order by 1, 2").join(' '); }

  // The order of the members matters: the service is built on the house, and the constructor body
  // needs the window, which is built last and destroyed first.
  TestHouse House;
  RecordsServiceInUse Service{ House };
  RunningWindow Window{ { "Ano" } };
};

}  // namespace

TEST_CASE("student's file: made, closed, opened again and given to another referent") {
  Office office(
      "update STUDIUM set SSTAV = 'A' where SIDENT = 901;"
      "insert into REFERENT (KOD, NAZEV, FAKULTA, SPISOIDOS) values ('AAA', 'Aaa', '90010', '88')");
  TFStudent& f = *FStudent;
  const auto files = [&] {
    return office.House.Rows("select SIDENT, SSPIS, SUZAVRENYSPIS from STUDIUM order by 1").join(' ');
  };
  CHECK(office.Run(f.mniOtevrenUzavrenehoSpisu).endsWith("Adam Petr: Typový spis studia 902 nebyl nalezen."));
  // Checking also creates a missing file: the same study had none a line earlier, and now SSPIS is
  // filled.
  CHECK(office.Run(f.Ovenexistencespisu1) == "Spis existuje");
  CHECK(f.QStud1["SSPIS"].Text() == "VQUZ/S/902");
  CHECK(
      office.Run(f.mniOvenexistencespisu2)
          .endsWith(
              "Ověření/Založení studentských spisů Černá Eva: Nelze ověřit, jedná se o ukončené/absolvované studium"));
  // A command for the whole list walks through the records and must come back to the one that was
  // current.
  CHECK(f.CurrentKey() == "902");

  CHECK(office.Run(f.mniOtevrenUzavrenehoSpisu).endsWith("Adam Petr: Spis je již otevřen."));
  CHECK(office.Run(f.Uzavenspisustudenta1).endsWith("Spis byl uzavřen."));
  CHECK(files() == "901|| 902|VQUZ/S/902|T");
  CHECK(office.Run(f.Uzavenspisustudenta1).endsWith("Nepodařilo se uzavřít spis: Spis není otevřen."));
  CHECK(office.Run(f.mniOtevrenUzavrenehoSpisu).endsWith("Spis byl úspěšně znovuotevřen"));
  // The database says closed while the service has the file open. Reopening must bring the two
  // together, so the T is gone afterwards.
  office.House.Run("update STUDIUM set SUZAVRENYSPIS = 'T' where SIDENT = 902");  // though it is open there
  CHECK(office.Run(f.mniOtevrenUzavrenehoSpisuH).endsWith("spisů Černá Eva: Typový spis studia 901 nebyl nalezen."));
  CHECK(files() == "901|| 902|VQUZ/S/902|");

  AtModal = [](TForm& picker) {
    static_cast<DataGrid*>(picker.FindComponent("gFNUM"))->Data()->Locate({ "KOD" }, { "AAA" });
    static_cast<TButton*>(picker.FindComponent("BOk"))->Click();
  };
  CHECK(
      office.Run(f.mniHromZmenaReferenta).endsWith("Změna referenta ve spisovce 901 - Černá Eva: Nemá založený spis"));
  // The file is now owned by 88, the SPISOIDOS of the chosen referent AAA.
  CHECK(office.Service.File("TS902")["VlastniKdo"] == "88");
  // Giving the file to the referent who already has it ends without a setZprac request.
  CHECK(office.Run(f.mniSoloZmenaReferenta).endsWith("Akce ukončena"));
  CHECK_FALSE(office.Service.LastRequest().contains("setZprac"));
}

TEST_CASE("data boxes: what a search finds is stored, and decides whether a document may be made") {
  // Each case gives extra rows and boxes for Eva, then the expected links, a part of the report,
  // and whether the document may be made. Finding no box lets it go on, as does a single match;
  // boxes that wait with X stop it. A rejected link stays Z even when the search finds that box
  // again, and the link of person 1000001, who is not in the list, stays as it was.
  const struct {
    QString Rows;
    std::vector<std::pair<QString, RecordsServiceStandIn::Record>> Boxes;
    QString Links, Report;
    bool GoesOn;
  } cases[] = {
    { "", {}, "", "nebyla nalezena datová schránka 901 - Eva Černá 902 - Petr Adam", true },
    { "",
      { { "a", { { "biCity", "Cheb" } } }, { "b", {} } },
      "911|b|A",
      "potvrzené datové schránky 901 - Eva Černá",
      true },
    { "",
      { { "a", { { "pnLastName", "ČERNÁ" } } }, { "b", { { "dbState", "4" } } } },
      "911|a|X 911|b|X",
      "nutná verifikace datové schránky 901",
      false },
    { "update OSOBA set ORODC = null where OIDENT = 911",  // as a foreigner
      { { "b", {} } },
      "911|b|A",
      "potvrzené datové schránky 901 - Eva Černá",
      true },
    { "insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('b', 911, 'Z')",
      { { "b", {} } },
      "911|b|Z",
      "ukončena",
      true },
    { "insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('x', 911, 'X');"
      "insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('z', 911, 'Z');"
      "insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('p', 1000001, 'P')",
      { { "b", {} } },
      "911|b|X 911|x|X 911|z|Z 1000001|p|P",
      "nebyla kompletně ukončena",
      false },
    { "update OSOBA set ODS = 'q' where OIDENT = 911",
      {},
      "",
      "901 - Eva Černá - Neexistujíci datová schránka.",
      true },
  };
  for (const auto& [rows, boxes, links, report, goesOn] : cases) {
    Office office(rows);
    for (const auto& [id, box] : boxes) office.BoxOfEva(id, box);
    CHECK(CheckDataBoxesForDocument({ .DocumentType = "PROT", .AllRows = true }) == goesOn);
    const QString said = QString::fromStdString(office.Window.Said.Take()).simplified();
    INFO(said);
    CHECK(said.contains(report));
    CHECK(office.Links() == links);
    // The check went through the whole list, yet the user must find the same student current as
    // before.
    CHECK(FStudent->CurrentKey() == "902");
  }
}

TEST_CASE("data boxes: who got another name since the list was read is sought by that one") {
  Office office;
  // The list still holds the old surname, and a box under that name exists too. A search by the
  // name in the list would link the wrong box.
  office.House.Run("update OSOBA set OPRIJMENI = 'Bílá' where OIDENT = 911");
  office.BoxOfEva("former");
  office.BoxOfEva("present", { { "pnLastName", "Bílá" } });
  CHECK(CheckDataBoxesForDocument({ .DocumentType = "PROT", .AllRows = true }));
  CHECK(office.Links() == "911|present|A");
}

TEST_CASE("data boxes: in bulk, whoever's box waits for its verification is left out") {
  Office office("update STUDIUM set SFINANCE = '11', SSPIS = null where SIDENT = 902");  // who keeps no file
  office.BoxOfEva("a", { { "pnLastName", "ČERNÁ" } });
  office.BoxOfEva("b", { { "dbState", "4" } });
  QSet<QString> unverified;
  // The same two boxes stop the document in the table above. With a set to put the unverified
  // into, the check goes on and hands back 901 there.
  CHECK(CheckDataBoxesForDocument({ .DocumentType = "PROT", .AllRows = true, .Unverified = &unverified }));
  CHECK(unverified == QSet<QString>{ "901" });
  const std::string said = office.Window.Said.Take();
  CHECK_MESSAGE(said.find("datová schránka není ověřena: 1") != std::string::npos, said);
  {
    const InWindow dialog("frmTiskVyzvy", [](TForm& form) {
      Fill(form, "edtDnyVyjadreni", "15");
      Fill(form, "mmoDuvodVyzvy", "nesplnění zkoušky");
      Click(form, "chkHromadne");
      Click(form, "btnPDF");
    });
    // Generating the calls for the whole list applies the same rule: 902 gets a call and 901 is
    // left out.
    GenerateEnrolmentCalls({ .Code = "VYZVY" });
    CHECK(office.House.Rows("select SVSIDENT from STUD2VYZVA where SVSIDENT > 900").join(' ') == "902");
  }
  // With 902 gone, the list holds nobody but the unverified 901, so no document is left to make
  // and the check says no.
  office.House.Run("delete from STUDIUM where SIDENT = 902");
  FStudent->RefreshList();
  CHECK_FALSE(CheckDataBoxesForDocument({ .DocumentType = "PROT", .AllRows = true, .Unverified = &unverified }));
}

TEST_CASE("data boxes: a quiet check asks nobody, and a failing service stops the document") {
  Office office(
      "update OSOBA set ODS = 'b' where OIDENT = 911; update TPISEMNOSTI set KONTROLOVATDS = 'N' where KOD = 'VYZVY'");
  QString text;
  // Without AllRows the current student, 902, is checked, and he has no recorded box. Over the
  // whole list Eva's box b fails, and the text names her.
  CHECK(CheckDataBoxesForDocument({ .DocumentType = "PROT", .Quiet = true }, &text));
  CHECK_FALSE(CheckDataBoxesForDocument({ .DocumentType = "PROT", .AllRows = true, .Quiet = true }, &text));
  CHECK(text == "901 - Eva Černá\r\n\r\n");
  // Addressees narrows the check to those named: with 901 it fails because of her box, with 902 it
  // passes.
  for (const char* addressee : { "901", "902" }) {  // a folder may hold letters for a few of the list
    const QSet<QString> addressees{ addressee };
    const DataBoxQuestion question{ .DocumentType = "PROT", .AllRows = true, .Quiet = true, .Addressees = &addressees };
    CHECK(CheckDataBoxesForDocument(question) == (addressees.contains("902")));
  }
  CHECK(CheckDataBoxesForDocument({ .DocumentType = "VYZVY" }));
  // Covers the calls so far: the quiet ones judge by what is stored, and VYZVY is exempt through
  // KONTROLOVATDS, so nothing was sent and nothing was shown.
  CHECK(office.Service.Server.Requests().empty());
  CHECK(office.Window.Said.Take() == "");
  // A search that fails differs from one that finds nothing: the latter lets the document go on,
  // the former must stop it.
  office.Service.Refuse("findDataBox");
  CHECK_FALSE(CheckDataBoxesForDocument({ .DocumentType = "PROT" }));
  CHECK(office.Window.Said.Take().ends_with("Neproběhla korektně kontrola datových schránek. Akce bude přerušena."));
}

TEST_CASE("data boxes: the person of a letter or an import counts, wherever the list stands") {
  Office office("update OSOBA set ODS = 'b' where OIDENT = 911");
  // The modal result is set after the click so that the dialog ends even when the button has left
  // it open.
  const auto press = [](TForm& form, const char* button) {
    static_cast<TButton*>(form.FindComponent(button))->Click();
    form.ModalResult = mrCancel;
  };
  AtModal = [&](TForm& dialog) { press(dialog, "btnPDF"); };
  LetterOptions options;
  // The list stands on 902 while the letter is for 901, so a check of the current record would
  // name the wrong person.
  ShowLetterPrintDialog({ .Code = "PROT", .Ident = "901", .ShowSignature = false }, options);
  const QString letter = QString::fromStdString(office.Window.Said.Take());
  CHECK((letter.contains("901 - Eva Černá") && !letter.contains("902")));

  QTemporaryFile file("XXXXXX.pdf");
  REQUIRE(file.open());
  AtModal = [&](TForm& dialog) {
    static_cast<TEdit*>(dialog.FindComponent("edtFile"))->SetText(file.fileName());
    press(dialog, "btnBtnOK");
  };
  ShowDocumentImport({ .Mode = ImportMode::OneFile, .Ident = "901" });
  const QString import = QString::fromStdString(office.Window.Said.Take());
  INFO(import);
  CHECK(import.trimmed().endsWith("901 - Eva Černá"));
}

TEST_CASE("data boxes: the address for letters follows the state of the recorded box") {
  Office office(
      "update OSOBA set ODS = 'b', OJAKAADR = 'T', OMESTOP = 'Brno' where OIDENT = 911;"
      "update OSOBA set OJAKAADR = 'T' where OIDENT = 912;"
      "insert into DATSCHR (KOD, STATE, PLATNA) values ('b', 1, 'A')");
  // The query has no join condition, so the row of box b appears beside both persons: S|A T|A
  // means that Eva's letters go by S, the other's by T, and that the box is valid.
  const auto state = [&] {
    return office.House.Rows("select OJAKAADR, PLATNA from OSOBA, DATSCHR where OIDENT in (911, 912) order by OIDENT")
        .join(' ');
  };
  office.BoxOfEva("b");
  // An empty box stands for the recorded one, here b. Asking for b on behalf of 902 reports that
  // it belongs to another person.
  CHECK(VerifyDataBox({}, 'S', "901").Box == "b");
  CHECK(VerifyDataBox("b", 'S', "902").OfAnother);
  office.Service.AddDataBox({ { "dbID", "c" } });
  CHECK(VerifyDataBox("c", 'S', "902").Valid);  // he has none recorded
  CHECK(state() == "S|A T|A");
  // The box now has state 4 in the service. Verifying it again marks it N and moves Eva from S to
  // P; 902, who has no recorded box, stays at T.
  office.BoxOfEva("b", { { "dbState", "4" } });
  CHECK(VerifyDataBox({}, 'S', "901").Message == "Neplatná datová schránka.");
  CHECK(state() == "P|N T|N");
  CHECK(VerifyDataBox({}, 'S', "902").Message == "Nepodařilo se najít datovou schránku");

  RunningProgram = 'O';  // an appellant's representative is not asked about
  office.House.Run(
      "delete from UPREZKUM; insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY, UPMDS) values (901, 1, '2027', '2', 'adv')");
  CHECK(VerifyDataBox("b", 'U', "1").Box == "adv");
  CHECK_FALSE(VerifyDataBox("b", 'U', "2").Valid);
  RunningProgram = 'S';
}

TEST_CASE("data boxes: requests are answered outside, and a clerk decides about doubtful boxes") {
  Office office;
  TFStudent& f = *FStudent;
  // A single check waits for the answer and gives up when none comes, while the bulk command just
  // records the requests.
  CHECK(office.Run(f.mniZkontrolovatDS).endsWith("902 - Petr Adam - vypršel časový limit"));
  CHECK(office.Run(f.mniHromadnaKontrolaDS)
            .endsWith("901 - Eva Černá - Žádost zaznamenaná 902 - Petr Adam - Žádost zaznamenaná"));
  CHECK(office.House.Value("select count(*) from OSOBA_KONTROLA_DS where DVERIFIKACEDS = date '2026-12-21'") == "2");

  // None of the three boxes has Eva's city, so not one is a clear match and a clerk has to decide.
  for (const char* id : { "a", "b", "c" }) office.BoxOfEva(id, { { "biCity", "Cheb" } });
  int seconds = 0;
  // The answers come in during the third pause. The command reports after ten, and that number is
  // fixed by the check below.
  AtPartnerPause = [&](int) {
    if (++seconds == 3) office.Service.AnswerDataBoxRequests();
  };
  f.LocateRecord("901");
  CHECK(office.Run(f.mniZkontrolovatDS).endsWith("901 - Eva Černá - nalezena DS - je nutná její ruční verifikace"));
  CHECK(seconds == 10);

  office.House.Run(
      "insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('a', 1000001, 'X')");  // not in the list
  AtModal = [&](TForm& window) {
    Dataset& links = *static_cast<DataGrid*>(window.FindComponent("GSchranky"))->Data();
    CHECK(links.Count() == 3);
    static_cast<TButton*>(window.FindComponent("bZamitnout"))->Click();
    CHECK(office.Links() == "911|a|Z 911|b|X 911|c|X 1000001|a|X");
    // The clerk's window still shows b as waiting. Confirming it must not overwrite the
    // colleague's Z: the row just leaves the window, and the next click confirms c.
    office.House.Run("update DATSCHR2OSOBA set VERIFIKACE = 'Z' where KOD = 'b'");  // a colleague was quicker
    static_cast<TButton*>(window.FindComponent("bPotvrdit"))->Click();
    CHECK(links.Count() == 1);
    CHECK(office.Links() == "911|a|Z 911|b|Z 911|c|X 1000001|a|X");
    static_cast<TButton*>(window.FindComponent("bPotvrdit"))->Click();
    CHECK(links.Empty());
    Press("Esc");
  };
  office.Run(f.mniHromadnaVerifikaceDS);
  CHECK(office.Links() == "911|a|Z 911|b|Z 911|c|P 1000001|a|X");
  // The blacklist shows the rejected links of the listed persons, a and b.
  AtModal = [&](TForm& window) {
    CHECK(static_cast<DataGrid*>(window.FindComponent("GSchranky"))->Data()->Count() == 2);
    Press("Esc");
  };
  office.Run(f.mniZobrazitblacklistdatovchschrnek);
  // Box c is decided by now, and the X of person 1000001 does not count because he is not in the
  // list.
  CHECK(office.Run(f.mniHromadnaVerifikaceDS).endsWith("Žádná datová schránka vybraných osob nečeká na verifikaci."));
}
