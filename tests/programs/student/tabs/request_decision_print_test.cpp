#include <QScopedValueRollback>

#include "../workshop/partners/web_application.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/letters/print_page_state.h"
#include "domain/reports/window_scripts.h"
#include "own_settings.h"
#include "platform/printing/printer.h"
#include "programs/student/running_window.h"
#include "shell/organisation_settings.h"

TEST_CASE("the main window makes letters from its menu, and answers a request by its stem") {
  // Each request stands for one outcome in the loop below. Delivery 70 is the earlier decision
  // that request 4 reviews, linked by IDPUVDOC.
  TestHouse house(kNoDeliveries + kStudies + R"(;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, CJFAK, VYSLEDEKF) values (1, 901, 'C', '2', 'F/1', 'V');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV) values (2, 901, 'SP', '2');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV) values (3, 901, 'F', '1');
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, CJ, KDY) values (70, 901, 'ROZUKS', 'UZ/70', date '2026-10-05');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, CJFAK, OBDRZENO, VYSLEDEKR, ODUVODNENI, IDPUVDOC)
    values (4, 901, 'F', '8', 'F/4', sysdate, 'N', 'Nesplnila plán.', 70);
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (5, 901, 'K', '2', 'V');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (7, 901, 'IP', '2', 'V');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, CJFAK, VYSLEDEKF) values (6, 901, 'E1', '2', 'F/6', 'V'))");
  const OwnSettings settings;
  WebApplicationStandIn web(house.File());
  RunningWindow main;
  WindowScripts windows;
  windows["frmTiskVyzvy"] = [](Window dialog) {
    // The dialog captioned "Rozhodnutí" goes to the printer and so into the file set below; the
    // others are stored as PDF.
    dialog.Click(dialog.Form.Caption() == "Rozhodnutí" ? "btnTisk" : "btnPDF");
  };
  REQUIRE(main->LocateRecord("901"));
  main->MainMenu1.Find("mniPsemnosti1_maxdobastud")->Click();
  CHECK(main.Said.Take() == "PDF bylo úspěšně uloženo.");

  const WorkFile printed;
  LetterPrinter().SetFile(printed.Path);
  main->NastavActivePage(main->TSPrezkumy);
  // The window has already been opened on this study, so finding the new wording in the printed
  // text shows that the reason is read again when printing.
  house.Run("update SPREZKUMY set ODUVODNENI = 'Nesplnila plán ani po výzvě.' where ID = 4");  // by a colleague
  // Request 3 is still in state 1 and is turned away for it, while 2 and 5 have no matching
  // letter. Request 4 is only printed, so nothing is said and no row for it is expected in
  // DORUCOVANI.
  for (const auto& [request, said] :
       { std::pair("1", "PDF bylo úspěšně uloženo."),
         { "6", "PDF bylo úspěšně uloženo." },
         { "7", "PDF bylo úspěšně uloženo." },
         { "2", "Nepodařilo se nalézt tiskovou sestavu" },
         { "3", R"(Žádost o přezkum není ve stavu "schváleno fakultou" nebo "rozhodnutí rektorátu".)" },
         { "5", "Nepodařilo se nalézt tiskovou sestavu" },  // nobody has asked for a review
         { "4", "" } }) {
    REQUIRE(main->QSP.Locate({ "ID" }, { request }));
    main->bSPTiskRozhodnuti.Click();
    CHECK(main.Said.Take() == said);
  }
  LetterPrinter().SetFile({});
  // The number is that of the request with an order added, so F/1 gives F/1-1. Request 7 has no
  // number and its letter gets none either.
  CHECK(house.Rows("select SIDENT, TYPSOUBORU, ID_SPREZKUMY, CJ, KLADNEROZH from DORUCOVANI order by ID").join(' ') ==
        "901|ROZUKS||UZ/70| 901|INFOS||| 901|ROZPOP|1|F/1-1|A 901|ROZS|6|F/6-1|A 901|ROZPUP|7||A");
  const QString decision = TextOfPdf(LoadFile(printed.Path));
  CHECK(decision.contains("Nesplnila plán ani po výzvě."));
  // The date and number come from delivery 70, the decision under review.
  CHECK(decision.simplified().contains("ze dne 05.10.2026, č.j. UZ/70, kterým"));
  CHECK(decision.contains("Rektorová"));  // and not the dean, whose decision it reviews
}

TEST_CASE("a decision that the office has written itself gives way to the printed one only after a question") {
  for (const char* answer : { "Ne", "Ano" }) {
    TestHouse house(kNoDeliveries + kStudies + R"(;
      insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (1, 901, 'C', '2', 'N'))");
    // The delivery is marked as imported from a file, which is what makes the window ask before
    // replacing it.
    StoreDelivery(70, "ROZPOP", PdfSaying("vlastní"), "SIDENT = 901, ID_SPREZKUMY = 1, IMPORTFILENAME = 'dopis.pdf'");
    const OwnSettings settings;
    WebApplicationStandIn web(house.File());
    WindowScripts windows;
    windows["frmTiskVyzvy"] = [](Window dialog) { dialog.Click("btnPDF"); };
    RunningWindow main({ answer });
    REQUIRE(main->LocateRecord("901"));
    main->NastavActivePage(main->TSPrezkumy);
    main->bSPTiskRozhodnuti.Click();
    CHECK(main.Said.Take().find("nahrána ze souboru") != std::string::npos);
    // The first letter tells the answers apart: after "Ne" the office's own text must still be
    // stored under 70, and after "Ano" it must not.
    CHECK((TextOfPdf(StoredPdf(70)) == "vlastní") == (*answer == 'N'));
  }
}

TEST_CASE("a faculty that grants the appeal against its own answer prints that decision with a number of its own") {
  // The requests pair the faculty's earlier answer with its present result. 1 goes from N to V and
  // 2 from M to V, so both need a new decision. 3 stays at M and 4 was granted already, so neither
  // does. 5 was granted too, but that letter was cancelled, so it is made again.
  TestHouse house(kNoDeliveries + kStudies + R"(;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, CJFAK, VYSLEDEKF)
    values (1, 901, 'N', '2', 'F/1', 'V'), (2, 901, 'N', '2', 'F/2', 'V'), (3, 901, 'N', '2', 'F/3', 'M'),
           (4, 901, 'N', '2', 'F/4', 'V'), (5, 901, 'N', '2', 'F/5', 'V');
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, ID_SPREZKUMY, CJ, KLADNEROZH, STORNO, STAV, DATUMODESLANI)
    values (901, 'ROZOPR', 1, 'F/1-1', 'N', 'N', null, sysdate), (901, 'ROZOPR', 2, 'F/2-1', 'M', 'N', null, sysdate),
           (901, 'ROZOPR', 3, 'F/3-1', 'M', 'N', null, sysdate), (901, 'ROZOPR', 4, 'F/4-1', 'A', 'N', null, sysdate),
           (901, 'ROZOPR', 5, 'F/5-1', 'A', 'N', 'S', sysdate))");  // the last one was cancelled
  const OwnSettings settings;
  WebApplicationStandIn web(house.File());
  WindowScripts windows;
  windows["frmTiskVyzvy"] = [](Window dialog) { dialog.Click("btnPDF"); };
  RunningWindow main;
  REQUIRE(main->LocateRecord("901"));
  main->NastavActivePage(main->TSPrezkumy);
  for (const char* request : { "1", "2", "3", "4", "5" }) {
    REQUIRE(main->QSP.Locate({ "ID" }, { request }));
    if (main->bSPTiskRozhodnuti.Enabled()) main->bSPTiskRozhodnuti.Click();
  }
  // Letters without a posting date are the new ones, as all the earlier ones were inserted with
  // one. The cancelled F/5-1 still uses up its number, so the next is F/5-2.
  CHECK(house.Rows("select CJ, KLADNEROZH from DORUCOVANI where DATUMODESLANI is null order by ID").join(' ') ==
        "F/1-2|A F/2-2|A F/5-2|A");
}

TEST_CASE("a decision that is made anew has the next number, also when the former one turns out to have been posted") {
  TestHouse house(kNoDeliveries + kStudies + R"(;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, CJFAK, VYSLEDEKF) values (1, 901, 'C', '2', 'F/1', 'V'))");
  const OwnSettings settings;
  SettingsForTests().UniversityInstallation = "1";
  WebApplicationStandIn web(house.File());
  WindowScripts windows;
  windows["frmTiskVyzvy"] = [](Window dialog) { dialog.Click("btnPDF"); };
  RunningWindow main({ "Ano" });
  REQUIRE(main->LocateRecord("901"));
  main->NastavActivePage(main->TSPrezkumy);
  main->bSPTiskRozhodnuti.Click();
  // The first letter is made five days older and the result is turned to a refusal, so the second
  // click has to make a different decision.
  house.Run("update DORUCOVANI set KDY = sysdate - 5; update SPREZKUMY set VYSLEDEKF = 'N'");
  main->bSPTiskRozhodnuti.Click();
  // Nothing in this test sets DATUMODESLANI, yet the first letter ends up with one. It must
  // therefore keep its number and result, and the refusal becomes F/1-2 instead of overwriting it.
  CHECK(house.Rows("select CJ, KLADNEROZH, nvl2(DATUMODESLANI, 1, 0) from DORUCOVANI order by ID").join(' ') ==
        "F/1-1|A|1 F/1-2|N|0");
}

TEST_CASE("the rectorate prints its decision on an appeal against a refusal that has left, once and with its number") {
  // Every request gets a refusal by the faculty that has already left, since the last insert fills
  // DATUMODESLANI. Request 3 differs in having state 4 and the result X.
  TestHouse house(kNoDeliveries + kStudies + R"(;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, CJFAK, CJREK, VYSLEDEKF, VYSLEDEKR) values (1, 901, 'I', '8', 'F/1', 'R/1', 'N', 'M');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, CJFAK, CJREK, VYSLEDEKF, VYSLEDEKR) values (2, 901, 'S', '8', 'F/2', 'R/2', 'N', 'V');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR) values (3, 901, 'N', '4', 'N', 'X');
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, ID_SPREZKUMY, KLADNEROZH, REKTORATNI, STORNO, DATUMODESLANI)
    select IDENT, 'ROZUP', ID, 'N', 'N', 'N', sysdate from SPREZKUMY where IDENT = 901)");
  const OwnSettings settings;
  WebApplicationStandIn web(house.File());
  WindowScripts windows;
  windows["frmTiskVyzvy"] = [](Window dialog) {
    // Checked each time the dialog opens: a decision by the rectorate has to be signed by the
    // rector.
    CHECK(dialog.Get<TEdit>("eProdekanVL").Text().contains("Rektorová"));
    dialog.Click("btnPDF");
  };
  // Opens a new window each time, so that it starts from the present faculty, settings and rows.
  // It returns the requests whose button was enabled, and prints those on the way.
  const auto print = [&] {
    RunningWindow main;
    REQUIRE(main->LocateRecord("901"));
    main->NastavActivePage(main->TSPrezkumy);
    QStringList printed;
    for (const char* request : { "1", "2", "3" }) {
      REQUIRE(main->QSP.Locate({ "ID" }, { request }));
      if (!main->bSPTiskRozhodnuti.Enabled()) continue;
      main->bSPTiskRozhodnuti.Click();
      printed << request;
    }
    return printed.join(' ');
  };
  CHECK(print() == "");
  // The object has to be named to last until the end of the test, when it puts the former faculty
  // back. Before it, the faculty may print none of these decisions; after it, the rectorate may
  // print 1 and 2.
  const QScopedValueRollback rectorate(CurrentFaculty, InstallationCode);
  CHECK(print() == "1 2");
  // The numbers now grow from the rectorate's own, R/1 and R/2. A granted appeal of type S is
  // stored as SDELSZ, while the partly different result M stays with ROZUP.
  CHECK(house.Rows("select TYPSOUBORU, ID_SPREZKUMY, CJ, KLADNEROZH from DORUCOVANI where REKTORATNI = 'A' order by ID")
            .join(' ') == "ROZUP|1|R/1-1|M SDELSZ|2|R/2-1|A");
  // Once its decisions have been posted, the rectorate is not offered them again.
  house.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  CHECK(print() == "");

  // The rectorate's letters go first, so that the last insert copies only the faculty's refusal of
  // request 2 and adds one row. Requests 1 and 3 become refused appeals in state 8, and the
  // faculty's letter for 1 carries X.
  house.Run(R"(
    delete from DORUCOVANI where REKTORATNI = 'A';
    update SPREZKUMY set STAV = '8', VYSLEDEKR = 'N' where ID in (1, 3);
    update DORUCOVANI set KLADNEROZH = 'X' where ID_SPREZKUMY = 1;
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, ID_SPREZKUMY, KLADNEROZH, STORNO, DATUMODESLANI, SPSLVYPRAVENIIDENT)
    select SIDENT, TYPSOUBORU, ID_SPREZKUMY, 'N', 'N', sysdate, 'PISEMNOST-90010-' || ID || '-v2' from DORUCOVANI where ID_SPREZKUMY = 2)");
  // Elsewhere nothing marks its letters.
  const QScopedValueRollback elsewhere(SettingsForTests().UniversityInstallation, QString("none"));
  const QScopedValueRollback school(SettingsForTests().InstallationC, InstallationCode);
  // All three can be printed under these settings, including request 1, whose faculty letter has
  // no plain N. After posting, none is offered again.
  CHECK(print() == "1 2 3");
  house.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  CHECK(print() == "");
}
