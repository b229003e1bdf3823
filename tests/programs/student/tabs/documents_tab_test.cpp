#include <QScopedValueRollback>

#include "../workshop/partners/web_application.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/mail/email_window.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/documents/window/documents_window.h"
#include "domain/filters/filter_slots.h"
#include "programs/student/running_window.h"
#include "records_service_in_use.h"

// Ends without a semicolon, so a case that appends more SQL has to begin with one.
static const QString kDocumentStudies = kNoDeliveries + kStudies + R"(;
    update OSOBA set OMAIL = 'eva@skola.test', OULICE = 'Dlouhá 1', OMESTO = 'Zkušebov', OPSC = '90001' where OIDENT = 911)";
static const QString kOfEva = "SIDENT = 901, OIDENT = 911";
// Several cases end with their hooks still set, and those lambdas hold references to locals of the
// case. The second function empties the hooks so that none of them is called after its case is
// gone.
static const HouseStep noHand([] {},
                              [] {
                                AtModal = {};
                                AtPopup = {};
                                AtDialog = {};
                              });

// Needs a RunningWindow, and the reference is good only as long as that window lives. Each new
// window therefore asks for the tab again.
static TFPisemnosti& DocumentsOfEva() {
  FStudent->LocateRecord("901");
  FStudent->NastavActivePage(FStudent->tsPisemnosti);
  return *FStudent->FPisemnosti;
}

// Walks down the list until the focused control shows the code. The space after the code keeps a
// shorter code from matching a longer one that begins the same way. After 90 steps it gives up
// without a report, so a code that is not offered shows only in the checks of the caller.
static void ChooseType(TForm& import, const QString& type) {
  ProcessMessages();
  for (int steps = 0; steps < 90 && !import.ActiveControl->Text().startsWith(type + " "); ++steps) Press("Down");
}

// Takes over AtModal and leaves it empty, because the lambda refers to the parameter type. A case
// that needs its own AtModal must set it after this call.
static void Upload(TFPisemnosti& documents, const QString& type) {
  AtModal = [&](TForm& form) {
    ChooseType(form, type);
    Press("Tab");
    Type(FileWith(PdfSaying("nahraný")));
    Press("Alt+O");
    Press("Alt+N");
  };
  documents.btnNahratPis.Click();
  AtModal = {};
}

TEST_CASE(
    "documents tab: follows the student; a file is uploaded, copied, sent through the web and no longer deleted") {
  TestHouse house(kDocumentStudies);
  WebApplicationStandIn web(house.File());
  // One document for each study, so the ID under the cursor tells whether the list followed the
  // student.
  StoreDelivery(1, "SDELZZ", PdfSaying("a"), kOfEva);
  StoreDelivery(2, "ROZUKS", PdfSaying("b"), "SIDENT = 902");
  RunningWindow window({ "Ano" });
  TFPisemnosti& documents = DocumentsOfEva();
  window->LocateRecord("902");
  CHECK(documents.Column("ID") == "2");
  window->LocateRecord("901");
  documents.btnDeletePis.Click();
  CHECK(house.Rows("select ID from DORUCOVANI") == QStringList("2"));

  Upload(documents, "SDELSZ");
  REQUIRE(documents.Column("TYPSOUBORU") == "SDELSZ");
  const int id = documents.Column("ID").toInt();
  // The copy is stored under DOCYID2 of the same row, and its text must still be that of the
  // uploaded file.
  documents.btnStejnopis.Click();
  CHECK(TextOfPdf(StoredPdf(id, "DOCYID2")).contains("nahraný"));

  window.Said.Take();
  // While the web application fails, the document must not be stamped as sent; otherwise the
  // second attempt, after the fault is lifted, could not be made from the same row.
  web.Server.Fail(PartnerFault::ServerError);
  documents.btnDorucitPis.Click();
  CHECK(window.Said.Take().find("nepodařilo zaznamenat") != std::string::npos);
  CHECK(documents.Column("DATUMODESLANI") == "");
  web.Server.Fail(PartnerFault::None);
  documents.btnDorucitPis.Click();
  CHECK(window.Said.Take().ends_with("Žádost o doručení byla uložena"));
  CHECK(documents.Column("DATUMODESLANI") != "");
  // The inner parentheses are needed because doctest does not take a bare && inside CHECK.
  CHECK((!documents.btnDeletePis.Enabled() && !documents.btnDorucitPis.Enabled() && documents.btnStornoPis.Enabled()));
}

TEST_CASE("documents tab: who deletes two documents in a row, or sends two under a filter, does not mean the oldest") {
  for (const bool sends : { false, true }) {
    TestHouse house(kDocumentStudies + R"(;
      insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVDT) values (7, 901, 'VYZVY', date '2020-01-01'))");
    WebApplicationStandIn web(house.File());
    // KDY grows with the ID, which makes document 1 the oldest.
    for (const int id : { 1, 2, 3 }) StoreDelivery(id, "SDELSZ", PdfSaying("a"), kOfEva + ", KDY = sysdate - 9 + ID");
    RunningWindow window({ "Ano" });
    TFPisemnosti& documents = DocumentsOfEva();
    // With this filter a sent document drops out of the list just as a deleted one does, so both
    // rounds can expect the same result.
    CurrentFilters[tbDORUCOVANI].AktualniSQLFiltr = { "DATUMODESLANI is null" };
    documents.MyRefreshQuery();
    REQUIRE(documents.qDorucovani.Locate({ "ID" }, { "2" }));
    // Starts on document 2. The first click leaves 1 and 3, and the second must take 3; had the
    // cursor fallen back to the oldest, 3 would be left instead of 1.
    for (const char* left : { "1 3", "1" }) {
      (sends ? documents.btnDorucitPis : documents.btnDeletePis).Click();
      CHECK(house.Rows("select ID from DORUCOVANI where DATUMODESLANI is null order by ID").join(' ') == left);
    }
  }
}

TEST_CASE("documents tab: a nurse is qualified while one of the certificates holds") {
  // Both studies are qualified from the start; 902 has no certificate here and shows that nothing
  // is taken from another study.
  TestHouse house(kDocumentStudies + R"(;
    insert into KVALIFIKACE (QID, QOIDENT, QSIDENT, QTYP) select SIDENT, SOIDENT, SIDENT, 'PRSE' from STUDIUM where SIDENT in (901, 902))");
  StoreDelivery(1, "PRSE", PdfSaying("a"), kOfEva + ", DATUMODESLANI = sysdate");
  StoreDelivery(2, "PRSE", PdfSaying("b"), kOfEva);
  RunningWindow window({ "Ano" });
  TFPisemnosti& documents = DocumentsOfEva();
  REQUIRE(documents.qDorucovani.Locate({ "ID" }, { "2" }));
  // Removes the certificate that was never sent. Certificate 1 still holds, so the qualification
  // of 901 stays until that one is cancelled as well.
  documents.btnDeletePis.Click();
  CHECK(house.Rows("select ID from DORUCOVANI") == QStringList("1"));
  const QString qualified = "select QSIDENT from KVALIFIKACE order by 1";
  CHECK(house.Rows(qualified) == QStringList{ "901", "902" });
  CancelDocument(1);
  CHECK(house.Rows(qualified) == QStringList("902"));
}

TEST_CASE("documents tab: a way from the menu reaches the records service, and a waiting dispatch is withdrawn") {
  TestHouse house(kDocumentStudies);
  WebApplicationStandIn web(house.File());
  RecordsServiceInUse service(house);
  RunningWindow window({ "Ano" });
  TFPisemnosti& documents = DocumentsOfEva();
  REQUIRE(documents.EnsureStudentFile());
  // Supplies a PDF to a way that asks for a file.
  AtDialog = [](CommonDialog& dialog) {
    return !(dynamic_cast<FileDialog&>(dialog).FileName = FileWith(PdfSaying("doručenka"))).isEmpty();
  };
  for (const QString way : { "O", "P", "R", "V", "L", "C", "K", "U", "PD" }) {
    Upload(documents, "SDELSZ");
    AtPopup = [&](TPopupMenu& menu) {
      for (TMenuItem* item : menu.Items()) {
        // The blank and dash after the code keep P from also choosing the item for PD.
        if (item->Caption().startsWith(way + " -")) item->Click();
      }
    };
    documents.btnDoruceniVyber.Click();
    INFO(window.Said.Take());
    // O is recorded in SPSLVYPRAVENO and the other ways in SPSLPV, where only the first letter is
    // kept: PD is found as P.
    CHECK(documents.Column(way == "O" ? "SPSLVYPRAVENO" : "SPSLPV") == way.left(1));
    CHECK(documents.Column("DATUMODESLANI") != "");
  }
  // The cursor is still on the document of the last round, PD. Those sent by C and U are put into
  // its envelope, and only the number of the C one may appear in the warning.
  const QString first = documents.Column("ID"), inside = house.Value("select CJ from DORUCOVANI where SPSLPV = 'C'");
  house.Run("update DORUCOVANI set SPOLECNA_OBALKA = " + first + " where SPSLPV in ('C', 'U')");  // U has left
  documents.btnStornoPis.Click();
  CHECK(window.Said.Take().find(
            ("Akce ukončena\n\nVe společné obálce s ní měly odejít i písemnosti " + inside + ". Zkontrolujte")
                .toStdString()) != std::string::npos);
  // The others in the envelope are named in the message but not cancelled with it.
  CHECK(house.Rows("select ID from DORUCOVANI where STAV = 'S'") == QStringList(documents.Column("ID")));

  // What has been read on the web is cancelled only with a notice, though the service calls it undispatched.
  Upload(documents, "SDELSZ");
  documents.btnDorucitPis.Click();
  // The delivery is written straight into the database, so the service does not learn of it, and
  // the tab sees it only after the refresh.
  house.Run("update DORUCOVANI set DATUMDORUCENI = sysdate where ID = " + documents.Column("ID"));
  documents.MyRefreshQuery();
  AtModal = [](TForm& form) {
    ProcessMessages();
    Type("Chybný adresát");
    dynamic_cast<TButton&>(*form.FindComponent("btnPDF")).Click();
  };
  documents.btnStornoPis.Click();
  documents.btnDorucitPis.Click();
  INFO(window.Said.Take());
  // Two columns compared as one string, an S from each.
  CHECK(documents.Column("SVSTAV") + documents.Column("SPSLVYPRAVENO") == "SS");
  CHECK(documents.Column("STORNOODESLANO") != "");
}

TEST_CASE("documents tab: the rectorate cancels its decision in the rector's name, and another letter in the dean's") {
  TestHouse house(kDocumentStudies + R"(;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR, SKR) values (5, 901, 'C', '8', 'N', 'N', '2026'))");
  WebApplicationStandIn web(house.File());
  // Both letters come from the rectorate and are already sent. Only document 1 is tied to the
  // review in SPREZKUMY, and that decides who signs the notice.
  const QString left = kOfEva + ", REKTORATNI = 'A', DATUMODESLANI = sysdate";
  StoreDelivery(1, "ROZPOP", PdfSaying("a"), left + ", ID_SPREZKUMY = 5");
  StoreDelivery(2, "ROZUKS", PdfSaying("b"), left);
  // Puts the faculty back at the end of the case, even when a REQUIRE leaves it early.
  const QScopedValueRollback rectorate(CurrentFaculty, InstallationCode);
  for (const bool bulk : { false, true }) {
    // Undoes the previous round, so that the same two documents can be cancelled again, this time
    // with chkHromadne ticked.
    house.Run("delete from DORUCOVANI where TYPSOUBORU = 'STORNO'; update DORUCOVANI set STAV = null");
    RunningWindow window({ "Ano" });
    TFPisemnosti& documents = DocumentsOfEva();
    for (const QString id : { "1", "2" }) {
      REQUIRE(documents.qDorucovani.Locate({ "ID" }, { id }));
      AtModal = [&](TForm& form) {
        dynamic_cast<TMemo&>(*form.FindComponent("mmoStorno")).SetText("Omyl");
        if (bulk) dynamic_cast<TCheckBox&>(*form.FindComponent("chkHromadne")).SetChecked(true);
        dynamic_cast<TButton&>(*form.FindComponent("btnPDF")).Click();
      };
      documents.btnStornoPis.Click();
      INFO(window.Said.Take());
      // The notice is a delivery of its own, found by POZNAMKA, which holds the ID of the document
      // it cancels.
      const QString notice = house.Value("select ID from DORUCOVANI where POZNAMKA = '" + id + "'");
      const QString text = TextOfPdf(StoredPdf(notice.toInt()));
      // Checks both directions: the heading of the faculty must be there for document 2 and must
      // be missing for document 1.
      CHECK(text.startsWith("PŘÍRODOVĚDECKÁ FAKULTA") == (id == "2"));
      CHECK(text.contains(id == "1" ? "Marie Rektorová, CSc. v. r. rektorka" : "Petr Děkan v. r. děkan"));
      CHECK(house.Value("select EPKPODPISDEK from DORUCOVANI where ID = " + notice) == (id == "1" ? "11" : "13"));
    }
  }
}

TEST_CASE("documents tab: a repeated dispatch that is withdrawn leaves its document, or its call, in force") {
  for (const QString type : { "SDELSZ", "VYZVY" }) {
    TestHouse house(kDocumentStudies + "; delete from STUD2VYZVA; update STUDIUM set SSTAV = 'S', SSPLNIL2 = 'N'");
    WebApplicationStandIn web(house.File());
    RecordsServiceInUse service(house);
    RunningWindow window({ "Ano" });
    TFPisemnosti& documents = DocumentsOfEva();
    REQUIRE(documents.EnsureStudentFile());
    if (type == "VYZVY") {
      // The call and its delivery are joined by POZNAMKA = SVID and share one CJ. Both are written
      // by SQL, hence AdoptDatabase before the tab is refreshed.
      house.Run("insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVCJ) values (7, 901, 'VYZVY', 'VQUZ/7/2026-1')");
      StoreDelivery(1, type, PdfSaying("výzva"), kOfEva + ", POZNAMKA = '7', CJ = 'VQUZ/7/2026-1'");
      service.AdoptDatabase();
      documents.MyRefreshQuery();
    } else {
      Upload(documents, type);
    }
    AtPopup = [](TPopupMenu& menu) {
      for (TMenuItem* item : menu.Items()) {
        if (item->Caption().startsWith("P -")) item->Click();
      }
    };
    documents.btnDoruceniVyber.Click();
    // Marked as undelivered, the document can be dispatched once more. The second press of the
    // same button makes the dispatch whose identifier ends in -v2.
    house.Run("update DORUCOVANI set DATUMNEDORUCENI = sysdate");
    documents.MyRefreshQuery();
    documents.btnDoruceniVyber.Click();
    INFO(window.Said.Take());
    REQUIRE(documents.Column("SPSLVYPRAVENIIDENT").endsWith("-v2"));
    documents.btnStornoPis.Click();
    CHECK(window.Said.Take().ends_with("Akce ukončena"));
    // Exactly one delivery is cancelled, the one under the cursor, and no call may carry S.
    CHECK(house.Rows("select ID from DORUCOVANI where STAV = 'S'") == QStringList(documents.Column("ID")));
    CHECK(house.Value("select count(*) from STUD2VYZVA where SVSTAV = 'S'") == "0");
    CHECK(documents.Column("SVSTAV") == "S");
  }
}

TEST_CASE(
    "documents tab: a cancelled call that the records service has still to send again does not follow its notice") {
  // The first value ticks chkHromadne, the second says whether the service agrees to withdraw the
  // waiting dispatch.
  const std::pair<bool, bool> cases[] = { { false, true }, { true, true }, { true, false } };
  for (const auto& [bulk, withdraws] : cases) {
    CAPTURE(bulk);
    TestHouse house(kDocumentStudies + "; delete from STUD2VYZVA; update STUDIUM set SSTAV = 'S', SSPLNIL2 = 'N'");
    RecordsServiceInUse service(house);
    RunningWindow window({ "Ano" });
    TFPisemnosti& documents = DocumentsOfEva();
    REQUIRE(documents.EnsureStudentFile());
    house.Run("insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVCJ) values (7, 901, 'VYZVY', 'VQUZ/7/2026-1')");
    // Stored as already sent by way P and returned undelivered, so the next press of the button is
    // a repeated dispatch.
    StoreDelivery(1, "VYZVY", PdfSaying("výzva"),
                  kOfEva +
                      ", POZNAMKA = '7', CJ = 'VQUZ/7/2026-1', DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P',"
                      " DATUMNEDORUCENI = sysdate");
    service.AdoptDatabase();
    documents.MyRefreshQuery();
    AtPopup = [](TPopupMenu& menu) {
      for (TMenuItem* item : menu.Items()) {
        if (item->Caption().startsWith("P -")) item->Click();
      }
    };
    documents.btnDoruceniVyber.Click();
    const QString again = "STUD2VYZVA-90010-7-v2";
    // The case makes sense only while the repeated dispatch is still waiting.
    REQUIRE(service.Dispatch(again)["Stav"] == "nevypraveno");
    if (!withdraws) service.Refuse("VypraveniZruseni");

    // Goes back to the original document, since it is the call itself that is cancelled here and
    // not its repeated dispatch.
    REQUIRE(documents.qDorucovani.Locate({ "ID" }, { "1" }));
    AtModal = [&](TForm& form) {
      ProcessMessages();
      dynamic_cast<TMemo&>(*form.FindComponent("mmoStorno")).SetText("Zasláno omylem");
      dynamic_cast<TCheckBox&>(*form.FindComponent("chkHromadne")).SetChecked(bulk);
      dynamic_cast<TButton&>(*form.FindComponent("btnPDF")).Click();
    };
    documents.btnStornoPis.Click();
    INFO(window.Said.Take());
    CHECK(house.Value("select SVSTAV from STUD2VYZVA where SVIDDORUCSTORNO is not null") == "S");
    // A refusal by the service leaves the dispatch waiting, yet the call above must be cancelled
    // all the same.
    CHECK(service.Dispatch(again)["Stav"] == (withdraws ? "zruseno" : "nevypraveno"));
    if (bulk) CHECK(service.Document("STUD2VYZVA-90010-7")["Poznamka"].contains("stornována po vypravení"));
  }
}

TEST_CASE("documents tab: legal force by a waiver, and for the list of those whose day has come") {
  TestHouse house(kDocumentStudies);
  // Breaks off before the date literal, which each document below adds for itself.
  const QString delivered =
      ", DATUMODESLANI = date '2026-12-01', DATUMDORUCENI = date '2026-12-02', DATUMPRAVNIMOCI = date ";
  StoreDelivery(1, "ROZUP", PdfSaying("a"), kOfEva + delivered + "'2027-01-01'");
  StoreDelivery(2, "ROZUKS", PdfSaying("a"), "SIDENT = 902" + delivered + "'2026-12-21'");
  StoreDelivery(3, "ROZUP", PdfSaying("a"), "SIDENT = 902" + delivered + "'2026-12-22'");
  StoreDelivery(4, "ROZOPR", PdfSaying("a"), "SIDENT = 902, STAV = 'S'" + delivered + "'2026-12-20'");
  StoreDelivery(5, "ROZOPR", PdfSaying("a"), "SIDENT = 903" + delivered + "'2026-12-20'");
  RunningWindow window({ "Ano" });
  // The first two days must be refused, which the check of ModalResult at the start of the next
  // round confirms: 30.11. precedes the delivery on 2.12., and 22.12. is later than the 21.12. on
  // which the cases run. The third, 10.12., is accepted.
  AtModal = [&](TForm& form) {
    ProcessMessages();
    Press("Alt+V");
    Press("Tab");
    for (const char* day : { "30.11.2026", "22.12.2026", "10.12.2026" }) {
      CHECK(form.ModalResult == mrNone);
      Press("Ctrl+A");
      Type(day);
      Press("Alt+O");
    }
  };
  DocumentsOfEva().bPravniMoc.Click();
  AtModal = [](TForm&) {
    ProcessMessages();
    Press("Alt+O");
  };
  window->mniPotvrzeniPM.Click();
  // The waiver gives document 1 the end of the chosen day and fills DATUMVZDANI. Document 2 keeps
  // its own day and has no waiver. Document 3 is one day short, 4 is cancelled, and neither they
  // nor 5 may appear.
  CHECK(house
            .Rows(R"(select ID, to_char(DATUMPRAVNIMOCI, 'dd.mm. hh24:mi'), to_char(DATUMVZDANI, 'dd.mm.')
                        from DORUCOVANI where PRAVNIMOC = 'A' order by ID)")
            .join(' ') == "1|10.12. 23:59|10.12. 2|21.12. 00:00|");
}

TEST_CASE("documents tab: a document counts as sent by e-mail only when the mail is queued") {
  TestHouse house(kDocumentStudies);
  StoreDelivery(1, "VYZVP1", PdfSaying("výzva"), kOfEva + ", TYPSOUBORU = null");
  RunningWindow window({ "Ano" });
  TFPisemnosti& documents = DocumentsOfEva();
  ParSmtp = "smtp.skola.test";
  // Returns the number of queued mails and the day of dispatch, divided by a space, so "0 " means
  // no mail and no date. When nothing is sent the form has to be closed here, or the click would
  // not return.
  const auto mail = [&](bool send) {
    AtModal = [&](TForm& form) {
      auto& email = dynamic_cast<TFEmail&>(form);
      email.eFrom.SetText("studijni@skola.test");
      email.ESub.SetText("Výzva");
      email.msg.SetText("V příloze.");
      if (send) email.bOdeslat.Click();
      if (form.ModalResult == mrNone) form.Close();
    };
    documents.btnEmailDoruc.Click();
    return house.Value("select count(*) from JOB_MAIL where KOMU_SIDENT = 901") + " " +
           documents.Column("DATUMODESLANI");
  };
  CHECK(mail(false) == "0 ");
  CHECK(mail(true) == "1 21.12.2026 10:00:00");
}

TEST_CASE("documents tab: a reserved number waits for its file, which the import from a folder brings") {
  TestHouse house(kDocumentStudies);
  RecordsServiceInUse service(house);
  RunningWindow window({ "Ano" });
  TFPisemnosti& documents = DocumentsOfEva();
  // No file is given, only the type, so the row gets a number and nothing to view or send.
  AtModal = [](TForm& form) {
    ChooseType(form, "SDELSZ");
    Press("Alt+O");
  };
  documents.btnRCJ.Click();
  const QString number = documents.Column("CJ");
  REQUIRE(!number.isEmpty());
  CHECK((!documents.btnView.Enabled() && !documents.btnDorucitPis.Enabled()));

  const QTemporaryDir folder;
  // The name of the file carries the type and the study, S-901.
  SaveFile(folder.filePath("SDELSZ_S-901_a.pdf"), PdfSaying("dodaný"));
  AtModal = [&](TForm& form) {
    ChooseType(form, "SDELSZ");
    Press("Tab");
    Type(folder.path());
    // With this ticked the file goes to the row that waits for it: one delivery remains, under the
    // number reserved before.
    ClickOn(dynamic_cast<TControl&>(*form.FindComponent("chkNahradit")));
    Press("Alt+O");
    Press("Alt+N");
  };
  window->mniHromadnimportpsemnostizesloky1.Click();
  CHECK(house.Rows("select CJ from DORUCOVANI") == QStringList(number));
  CHECK(TextOfPdf(StoredPdf(documents.Column("ID").toInt())).contains("dodaný"));
  CHECK((documents.btnView.Enabled() && documents.btnDorucitPis.Enabled()));
}
