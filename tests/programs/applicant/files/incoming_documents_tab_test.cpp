/*
 * Works through what a clerk does with incoming documents: approving, rejecting, cancelling,
 * retyping, dragging and sending back attachments, and deciding the requests behind them singly,
 * in bulk, by a comment or by a letter. The fixture Documents fills the database and opens
 * application 801 on its attachments; a test stands on a row, presses a button and compares the
 * stored rows. The bulk tests set up a database of their own and run the form FHromZadostVysl.
 * Windows that open during a click are answered by a handler set beforehand, either InWindow for
 * one form or the global AtModal, which is reset after use.
 */
#include "domain/requests/incoming_documents.h"

#include "../workshop/partners/web_application.h"
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/requests/request_rules.h"
#include "domain/requests/request_window.h"
#include "domain/services/records_service/document_operations.h"
#include "failing_statement.h"
#include "platform/ui/list_view.h"
#include "programs/applicant/applicant_window.h"
#include "programs/applicant/window/application_list.h"
#include "programs/applicant/window/application_tabs.h"
#include "records_service_in_use.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "user_hand.h"
#include "window_hand.h"

namespace {

// 801 must have its form and the proof of its school. It has an appeal and asks for a substitute date; 802
// has one attachment.
const QString kDocuments = kApplications + R"(;
  delete from UZADOSTI;
  insert into UZADOSTI (ID, UIDENT, TYP, CJZ, DZADOST, VYSLEDEKZ, VYSLEDEKPR, PREZKUM, PREDANO, VADAPODPIS)
  values (31, 801, 'P', 'UZ/31/2026', date '2026-12-15', 'X', 'X', 'N', 'N', 'A');
  insert into UZADOSTI (ID, UIDENT, TYP, CJZ, DZADOST, VYSLEDEKZ, VYSLEDEKPR, PREZKUM, PREDANO)
  values (32, 801, 'N', 'UZ/32/2026', date '2026-12-15', 'X', 'X', 'N', 'N');
  insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPPTYPS, UPPARENT, UPZADOST)
  select ID, U, '2027', T, 'soubor' || ID, 'pdf', P, Z
    from (select 90 ID, 801 U, 'FOTO' T, 0 P, 0 Z from DUAL union all select 91, 801, 'PRIHL', 91, 0 from DUAL
          union all select 92, 801, 'DSS', 91, 0 from DUAL union all select 93, 801, 'ODVROZ', 93, 31 from DUAL
          union all select 94, 801, 'ZIV', 93, 31 from DUAL union all select 95, 801, 'NTPZ', 95, 32 from DUAL
          union all select 96, 802, 'DSS', 0, 0 from DUAL);
  update UPPRILOHA set UPPARENT = nullif(UPPARENT, 0), UPZADOST = nullif(UPZADOST, 0);
  update UPPRILOHA set UPSCHVALENO = 'A' where UPPID in (91, 96))";

// The attachments 91, 93 and 95 are their own parents and head a family; 92 hangs under 91 and 94
// under 93, while 90 and 96 have no parent. 93 and 94 belong to the appeal 31, 95 to the request
// 32. The database is declared before the window that works on it.
struct Documents {
  TestHouse House;
  ApplicantWindow Window;
  // The additional statements are appended to a text that ends without a semicolon, so each
  // addition has to begin with one. The answers are what the window replies to questions.
  explicit Documents(const QStringList& answers = { "Ano" }, const QString& more = {})
      : House(kDocuments + more), Window(answers) {
    LocateApplication(801);
    FUchazec->NastavActivePage(FUchazec->tsPrilohy);
  }
  // Lets a test write documents-> for the tab of the program and documents. for the fixture's own
  // members.
  TFDokumenty* operator->() const { return FUchazec->FDokumenty.get(); }
  // A missing row ends the test here, before a button could act on whichever row happens to be
  // current.
  void Stand(int attachment) { REQUIRE((*this)->qPriloha.Locate({ "UPPID" }, { QString::number(attachment) })); }
  // A disabled button fails the test instead of quietly doing nothing. The messages are taken with
  // each press, so they belong to this one if the earlier ones were taken.
  std::string Press(TControl& button) {
    REQUIRE(button.Enabled());
    button.Click();
    return Window.Said.Take();
  }
  // The columns come joined by a bar, as in A|T. An attachment that no longer exists gives an
  // empty text, which is how a deletion is checked.
  QString Of(int attachment, const QString& columns) {
    return House.Rows("select " + columns + " from UPPRILOHA where UPPID = " + QString::number(attachment)).join(' ');
  }
  // Lists the keys in the order of the rows, so a comparison checks the sorting together with the
  // content.
  QString Shown() {
    QStringList ids;
    for (int row = 0; row < (*this)->qPriloha.Count(); ++row) {
      const Dataset::RowScope scope((*this)->qPriloha, row);
      ids << (*this)->qPriloha["UPPID"].Text();
    }
    return ids.join(' ');
  }
};

// Gives the first word of every button that can be pressed, in the order of this list and not of
// the screen. Two captions begin with the same word, which is why Nová can appear twice, and the
// one for cancelling reads Obnovit on a cancelled row.
QString OpenCommands(TFDokumenty& f) {
  QStringList captions;
  for (TButton* button : { &f.bNovaPril, &f.bZmenTyp, &f.bSouborDB, &f.bZrus, &f.bEditPriloha, &f.btnFoto, &f.bSchval,
                           &f.btnFindZadost, &f.btnOpravaZadosti, &f.btnVyzva }) {
    if (button->Visible() && button->Enabled()) captions << button->Text().section(' ', 0, 0);
  }
  return captions.join(' ');
}

}  // namespace

TEST_CASE("incoming documents: families stand together behind that of the application form") {
  Documents documents;
  // The family of the application form leads although 90 has the lowest key; 90 has no family and
  // comes last.
  CHECK(documents.Shown() == "91 92 93 94 95 90");
  LocateApplication(802);
  CHECK(documents.Shown() == "96");
  // The application is changed while the tab is hidden. On return it must show the rows of 801 and
  // not those of 802, which it held last.
  FUchazec->NastavActivePage(FUchazec->TSVyber);
  LocateApplication(801);
  FUchazec->NastavActivePage(FUchazec->tsPrilohy);
  CHECK(documents.Shown() == "91 92 93 94 95 90");
  {
    // The change to 802 breaks off in the middle. The tab must then hold no row at all, since a
    // row left from 801 would be taken for one of 802.
    const FailingStatement failing(documents.House, 2);
    documents->SyncPrilohy("802");
  }
  CHECK_FALSE(documents->HasRow());
}

TEST_CASE("incoming documents: the commands follow the row and the rights") {
  const QString all = "Nová Změna Stáhnout Zrušit Poznámka";
  // Row is a change made to the attachment before the tab opens, Open the captions expected. A row
  // cancelled with T offers its restoration and little else, one marked V keeps every command, and
  // without the rights nothing is open.
  const struct {
    int Attachment;
    QString Row, Open;
    bool Right = true;
  } cases[] = {
    { 92, "", all + " Schválit Nová" },
    { 90, "UPULOZISTEID = '7'", all + " Načíst Schválit Nová" },
    { 92, "", "", false },
    { 92, "UPSTORNO = 'T'", "Nová Obnovit Nová" },
    { 93, "", all + " Schválit Nová Oprava Výzva" },
    { 93, "UPSTORNO = 'V'", all + " Schválit Nová Oprava Výzva" },
    { 95, "", all + " Schválit Nová Oprava" },
  };
  for (const auto& given : cases) {
    CAPTURE(given.Attachment);
    CAPTURE(given.Row);
    Documents documents({ "Ano" }, given.Row.isEmpty() ? QString()
                                                       : ";update UPPRILOHA set " + given.Row +
                                                             " where UPPID = " + QString::number(given.Attachment));
    CurrentRights.akPrichoziDok = CurrentRights.akUchZaplatil = given.Right;
    CurrentRights.akUchPrezk = 0;
    // Passing over 90 makes the buttons follow a change of row, not just the opening of the tab.
    documents.Stand(90);
    documents.Stand(given.Attachment);
    CHECK(OpenCommands(*documents.operator->()) == given.Open);
  }
}

TEST_CASE("incoming documents: approvals go from row to row and settle whether the documents are supplied") {
  Documents documents;
  const QString supplied = "select UPODKLADY from PRIHLASKA order by UIDENT";
  documents.Stand(92);
  ClickAt(documents->bSchval, { 5, 5 }, true);  // its second click would approve one that nobody has seen
  CHECK(documents.Window.Said.Take() == "");
  CHECK(documents->Column("UPPID") == "93");
  CHECK(documents.Of(92, "UPSCHVALENO") == "A");
  // 91 is approved from the start, so with 92 both required attachments of 801 are there. The
  // other applications stay as they were.
  CHECK(documents.House.Rows(supplied) == QStringList{ "A", "", "", "" });
  CHECK_FALSE(documents->LPodkladyPryc.Visible());

  documents.Stand(92);
  documents.Press(documents->bZamitni);
  CHECK(documents.House.Rows(supplied) == QStringList{ "N", "", "", "" });
  CHECK(documents->LPodkladyPryc.Visible());

  // Now every attachment is approved and the result depends on them. Taking away the approval of a
  // required one, by whichever of the three buttons, must be refused and leave the row unchanged.
  documents.House.Run(
      "update PRIHLASKA set UPODKLADY = 'A', UVPRPREZKUM = 'D'; update UPPRILOHA set UPSCHVALENO = 'A'");
  documents->Reopen();
  documents.Stand(92);
  CHECK(documents.Press(documents->bNevim).starts_with("Odschválením této povinné přílohy"));
  CHECK(documents.Press(documents->bZrus).starts_with("Smazáním této povinné přílohy"));
  CHECK(documents.Press(documents->bZmenTyp).starts_with("Změnou typu této povinné přílohy"));
  CHECK(documents.Of(92, "UPSCHVALENO, UPSTORNO") == "A|");
  // A second approved attachment of the same type makes 92 dispensable. The cancellation refused a
  // moment ago now goes through, and the documents still count as supplied.
  documents.House.Run(R"(
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPSCHVALENO)
    values (97, 801, '2027', 'DSS', 'lepší', 'A'))");
  documents.Press(documents->bZrus);
  CHECK(documents.Of(92, "UPSCHVALENO, UPSTORNO") == "Z|T");
  CHECK(documents.House.Rows(supplied).first() == "A");
}

TEST_CASE("incoming documents: nobody has supplied his documents because one was rejected or cancelled") {
  // No attachment is required any more, so one could conclude that none is missing. Rejecting or
  // cancelling must not turn N into A on that ground.
  Documents documents({ "Ano" }, ";delete from FDOP2PRILOHY; update PRIHLASKA set UPODKLADY = 'N'");
  const QString supplied = "select UPODKLADY from PRIHLASKA where UIDENT = 801";
  for (TButton* button : { &documents->bZamitni, &documents->bZrus }) {
    documents.Stand(92);
    documents.Press(*button);
    CHECK(documents.House.Value(supplied) == "N");
  }
  documents.Stand(94);
  // Approving is what may settle it, even if the attachment is of no required type.
  documents.Press(documents->bSchval);
  CHECK(documents.House.Value(supplied) == "A");
}

TEST_CASE("incoming documents: who leaves a filtered list with his last document is not followed by the next one") {
  // DSS is the one required type, so approving 94, a ZIV, changes nothing for the applicant, while
  // approving 92 completes his documents.
  Documents documents({ "Ano" }, R"(;
    delete from FDOP2PRILOHY; insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'DSS', '1');
    update UPPRILOHA set UPSCHVALENO = null; update PRIHLASKA set UPODKLADY = 'N')");
  // The list holds only those who have not supplied their documents. The filter is global and
  // takes effect when the list is opened again.
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList("UPODKLADY = 'N'");
  SetOpenQUchaVyber();
  LocateApplication(801);
  documents.Stand(94);
  documents.Press(documents->bSchval);
  CHECK(FUchazec->UNotes.ActivePage() == &FUchazec->tsPrilohy);
  documents.Stand(92);
  // This approval turns UPODKLADY to A, and 801 drops out of the list. The program has to return
  // to the list, or the clerk would go on approving on the tab of the next applicant without
  // noticing.
  documents.Press(documents->bSchval);
  CHECK(FUchazec->CurrentKey() != "801");
  CHECK(FUchazec->UNotes.ActivePage() == &FUchazec->TSVyber);
}

TEST_CASE("incoming documents: what an approved attachment proves follows its type") {
  // All applications become those of one person, and an approved DSS proves his schooling. The
  // average is 180 in 801 and 110 in the others, which is what the warning about 802 must notice.
  Documents documents({ "Ano" }, R"(;
    update PARAMS set PAUCHVZDELANIDLEPRILOH = 'A'; update TYPYPRILOH set SPOLFAKDRUH = 'T' where KOD = 'DSS';
    update PRIHLASKA set UDRUH = 'B', UOIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 801);
    update UPPRILOHA set UPSCHVALENO = 'N' where UPPID = 96;
    update PRIHLASKA set UPRS1 = decode(UIDENT, 801, 180, 110))");
  const QString proven = "select UVZDELANI from PRIHLASKA where UIDENT = 801";
  documents.Stand(92);
  CHECK(documents.Press(documents->bSchval).find("kde je jiný průměr ze střední školy: 802 (BINF).") !=
        std::string::npos);
  CHECK(documents.House.Value(proven) == "A");
  // ZIV proves nothing, so the proof falls to N although the attachment stays approved, and the
  // copy in 802 is reported. Back as DSS it proves the schooling again, and nothing differs that
  // would have to be reported.
  for (const char* type : { "ZIV", "DSS" }) {
    CAPTURE(QString(type));
    documents.Stand(92);
    const InWindow choosing("FOknoVyberHodnot", [type](TForm& form) {
      Fill(form, "eKod", type);
      Click(form, "bOK");
    });
    const std::string said = documents.Press(documents->bZmenTyp);
    // The copy in the other application stays as it was approved, and the user is told.
    CHECK((said.find("u dalších přihlášek uchazeče: 802") != said.npos) == (QString(type) == "ZIV"));
    CHECK(documents.Of(92, "UPPAPLIKACE, UPSCHVALENO") == QString(type) + "|A");
    CHECK(documents.House.Value(proven) == (QString(type) == "DSS" ? "A" : "N"));
  }
  documents.House.Run("update UPPRILOHA set UPPNAZEVS = 'vysvědčení' where UPPAPLIKACE = 'DSS'");  // one file in both
  documents->Reopen();
  documents.Stand(92);
  // With the same file name the attachments of 801 and 802 are one document, so the cancellation
  // reaches the copy, and the user is told where else it is no longer approved.
  CHECK(documents.Press(documents->bZrus).find("není schválená ani u dalších přihlášek uchazeče: 802") !=
        std::string::npos);
}

TEST_CASE("incoming documents: a cancelled attachment is rejected, and comes back") {
  Documents documents;
  documents.Stand(91);
  documents.Press(documents->bZrus);
  CHECK(documents.Of(91, "UPSTORNO, UPSCHVALENO") == "T|Z");
  CHECK(documents->Column("UPPID") == "91");
  documents.Press(documents->bZrus);
  // Coming back does not restore the approval that 91 had at first; it has to be given again.
  CHECK(documents.Of(91, "UPSTORNO, UPSCHVALENO") == "|Z");
  // Looks at all rows, so an attachment of the family that had been cancelled along with 91 and
  // forgotten would be found.
  CHECK(documents.House.Value("select count(*) from UPPRILOHA where UPSTORNO = 'T'") == "0");
}

TEST_CASE("incoming documents: what a colleague has decided meanwhile is shown before it is changed") {
  // Each case names what the colleague has stored, the button pressed upon it and the outcome of
  // the second press.
  const struct {
    QString Decided;
    TButton TFDokumenty::*Pressed;
    QString After;  // UPSCHVALENO, UPSTORNO, and whether the documents are supplied
  } cases[] = {
    { "Z", &TFDokumenty::bSchval, "A||A" },
    { "A", &TFDokumenty::bZrus, "Z|T|N" },  // an approved one is rejected with its cancellation
  };
  for (const auto& given : cases) {
    CAPTURE(given.Decided);
    Documents documents;
    documents.Stand(92);
    // Changes the table behind the open tab, together with UPODKLADY, so that the application fits
    // the colleague's decision: A for an approval, otherwise N.
    documents.House.Run("update UPPRILOHA set UPSCHVALENO = '" + given.Decided +
                        "' where UPPID = 92; update PRIHLASKA set UPODKLADY = decode('" + given.Decided +
                        "', 'A', 'A', 'N') where UIDENT = 801");
    // The first press only reports the change and reads the row again. The clerk sees the new
    // state on the same row, and it takes a second press to act on it.
    CHECK(documents.Press(documents.operator->()->*given.Pressed).starts_with("Záznam se mezitím změnil"));
    CHECK(documents.Of(92, "UPSCHVALENO, UPSTORNO") == given.Decided + "|");
    CHECK(documents->Column("UPPID") == "92");
    CHECK(documents->Column("UPSCHVALENO") == given.Decided);
    documents.Press(documents.operator->()->*given.Pressed);
    CHECK(documents.Of(92, "UPSCHVALENO, UPSTORNO") + "|" +
              documents.House.Value("select UPODKLADY from PRIHLASKA where UIDENT = 801") ==
          given.After);
  }
}

TEST_CASE("incoming documents: a document is dragged under another one, and takes its own along") {
  Documents documents;
  // Follows the grid: a drop happens only where dragging over the row was allowed. Both numbers
  // are positions in the list 91 92 93 94 95 90, not keys.
  const auto drag = [&](int from, int to) {
    if (documents->gUPPriloha.OnDragOver(from, to)) documents->gUPPriloha.OnDrop(from, to);
  };
  drag(2, 0);  // a request stays where it is
  CHECK(documents.Of(93, "UPPARENT") == "93");
  // 92 is dropped on 94, which itself hangs under 93. It becomes a child of 93 and not of 94, so
  // families stay one level deep.
  drag(1, 3);
  CHECK(documents.Of(92, "UPPARENT") == "93");
  CHECK(documents.Shown() == "91 93 92 94 95 90");
}

TEST_CASE("incoming documents: during an edit of the application the commands are hidden") {
  // While the application is being edited the attachments remain readable, but the panel with the
  // commands is gone until the edit ends.
  Documents documents;
  FUchazec->MStEdit.Click();
  CHECK_FALSE(documents->pPrilohyDole.Visible());
  CHECK(documents.Shown() == "91 92 93 94 95 90");
  FUchazec->BUchaCancel.Click();
  CHECK(documents->pPrilohyDole.Visible());
}

TEST_CASE("an appeal from the filing office goes back there, or stays whole") {
  // Removes the prepared appeal and its attachments, so that the one from the filing office is the
  // only appeal of 801.
  Documents documents({ "Ano" }, ";delete from UPPRILOHA where UPPID in (93, 94); delete from UZADOSTI where ID = 31");
  RegisterDbSession();
  FeatureFlags.prepend("28007-0=A");
  RecordsServiceInUse service(documents.House);
  WebApplicationStandIn web(documents.House.File());
  FUchazec->MZalozeniSpisu.Click();
  service.Receive("555", {}, "sken");
  // Fills in the request window through the data behind its field. If OK is not accepted, the
  // window is cancelled, because it would otherwise wait for ever; the number returned then fails
  // the REQUIRE below.
  AtModal = [](TForm& form) {
    Dataset& row = *dynamic_cast<TDBEdit*>(form.FindComponent("EditCJZ"))->Source()->Data();
    row["TYP"].Set("P");
    dynamic_cast<TButton*>(form.FindComponent("btnOK"))->Click();
    if (form.ModalResult == mrNone) form.ModalResult = mrCancel;
  };
  documents.Window.Said.Take();
  const int appeal = RecordRequest({ .Application = 801,
                                     .Received = QDate(2026, 12, 15).startOfDay(),
                                     .FilingOffice = { "555", "TmapEss", "", "", "", "kod555" } });
  AtModal = {};
  CAPTURE(documents.Window.Said.Take());
  REQUIRE(appeal > 0);
  const QString state = "select ID, CJZ, SPSLPODID, SPSLJID from UZADOSTI order by ID";
  // The request takes its number from the document in the service and remembers both identifiers
  // of its origin.
  CHECK(documents.House.Rows(state).last() ==
        QString("%1|%2|555|kod555").arg(appeal).arg(service.Document("555")["CisloJednaci"]));
  CHECK(service.Document("555")["Spis"] == "SPN801");
  // 804 gets the same mark as 801. It has nothing to do with the appeal and must keep its mark
  // when the appeal goes back.
  documents.House.Run(R"(
    update UZADOSTI set PREZKUM = 'A' where TYP = 'P';
    update PRIHLASKA set UREF = 'REFP', UPREZKUM = 'A', UPDPRIJETI = date '2026-12-15' where UIDENT in (801, 804))");

  const QStringList before = documents.House.Rows(state);
  service.Receive("556", {}, "sken");
  REQUIRE(InsertDocumentIntoSpis({ "", "801", "556", SourceKindFromName("TmapEss"), "SPN801" }));
  // Hangs an attachment from a second document under the appeal. The request itself came from 555,
  // so 556 can go back without touching it.
  documents.House.Run(QString(R"(
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPTYPS, UPZADOST, UPPARENT, UPSPSLPODID, UPSPSLPODZDROJ)
    select 197, 801, '2027', 'ZIV', 'pdf', %1, UPPID, '556', 'TmapEss' from UPPRILOHA where UPZADOST = %1)")
                          .arg(appeal));
  documents->Reopen();
  documents.Stand(197);  // what came later goes back alone
  CHECK(documents.Press(documents->btnVratitNaPodat).ends_with("Akce byla úspěšně ukončena."));
  CHECK(documents.Of(197, "UPPID") == "");
  CHECK(documents.House.Rows(state) == before);
  // The two steps in the service are refused one after the other, and each time request and mark
  // must be as before. The empty name refuses nothing; it comes last because this return removes
  // the appeal, leaving just the request 32.
  for (const char* refused : { "DokumentVyjmutiZeSpisu", "DokumentVraceni", "" }) {
    CAPTURE(refused);
    if (*refused) service.Refuse(refused);
    documents->Reopen();
    REQUIRE(documents->qPriloha.Locate({ "UPZADOST" }, { QString::number(appeal) }));
    const std::string said = documents.Press(documents->btnVratitNaPodat);
    CAPTURE(said);
    CHECK(said.ends_with("Akce byla úspěšně ukončena.") == !*refused);
    CHECK(documents.House.Rows(state) == (*refused ? before : before.mid(0, 1)));
    CHECK(documents.House.Rows("select UPREZKUM from PRIHLASKA order by UIDENT") ==
          QStringList{ *refused ? "A" : "N", "N", "N", "A" });
    service.Refuse(refused, {});
  }
  CHECK(service.Document("555")["Spis"] == "");
  CHECK(documents.Shown() == "91 90 92 95");
}

TEST_CASE("results of requests are set in bulk, where there is just one open request") {
  // Each application gets an open request of type N. With 32 that makes two for 801, while the
  // second one of 802 is already decided and does not count as open.
  TestHouse house(kDocuments + R"(;
    update PRIHLASKA set UFAK = '90010' where UIDENT = 804;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) select 40 + UIDENT - 800, UIDENT, 'N', 'X' from PRIHLASKA;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (51, 802, 'N', 'S'))");
  ApplicantWindow window;
  FUchazec->MZadostHromVysl.Click();
  TForm& form = *FindForm("FHromZadostVysl");
  const auto enter = [&](const char* name, const QString& text) {
    dynamic_cast<TControl*>(form.FindComponent(name))->SetText(text);
  };
  const auto run = [&] { dynamic_cast<TButton*>(form.FindComponent("BPracuj"))->Click(); };
  // Nothing has been filled in yet, so the run has to answer with a message.
  run();
  CHECK_FALSE(window.Said.Take().empty());
  enter("eTypKod", "N");
  enter("eVysledekKod", "S");
  // The blanks around each line are expected to be gone in the stored reason, while the line break
  // between them stays.
  enter("mOduvodneni", "  doloženo  \r\n  lékařem ");
  house.Run("update PRIHLASKA set USPIS = decode(UIDENT, 804, 'U', 'O')");  // by a colleague, since the list was read
  Later([] { Press("X"); });                                                // during the run
  run();
  // 801 has two open requests and nobody can tell which is meant, so both stay X. 42 and 43 are
  // decided. 44 is left out because 804 was closed after the list had been read, so the run has to
  // check this again.
  CHECK(house.Rows("select ID, VYSLEDEKZ, ODUVODNENIZ from UZADOSTI where TYP = 'N' order by ID").join(' ') ==
        "32|X| 41|X| 42|S|doloženo\r\nlékařem 43|S|doloženo\r\nlékařem 44|X| 51|S|");

  // Who was called to mend his request and has done so, or still has time, does not lose it with the others.
  house.Run(R"(
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (61, 801, 'U', 'X'), (62, 802, 'U', 'X'), (63, 803, 'U', 'X');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMODESLANI, DATUMDORUCENI)
    values (801, 'VYZVOPR', 61, sysdate - 9, sysdate - 7), (802, 'VYZVOPR', 62, sysdate - 11, sysdate - 10),
           (803, 'VYZVOPR', 63, sysdate - 11, sysdate - 10);
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPDVLOZENI) values (962, 802, '2027', 'ZIV', sysdate - 2), (963, 803, '2027', 'ZIV', sysdate - 12))");
  enter("eTypKod", "U");
  // 61 was delivered 7 days ago and still has time, so it stays X in both rounds. 62 has sent
  // something since and is passed over by K but gets Z. The attachment of 63 is older than its
  // summons and does not help: it gets K, which Z then leaves alone.
  for (const auto& [result, results] : { std::pair("K", "X X K"), { "Z", "X Z K" } }) {
    enter("eVysledekKod", result);
    run();
    CHECK(house.Rows("select VYSLEDEKZ from UZADOSTI where TYP = 'U' order by ID").join(' ') == results);
  }

  // Nobody hears that he may enrol from a distance who was not admitted.
  house.Run(R"(
    update PRIHLASKA set (UVPR, UDROZH) = (select decode(UIDENT, 801, '20', 802, '10', '90'), sysdate from DUAL);
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (71, 801, 'Z', 'X'), (72, 802, 'Z', 'X'), (73, 803, 'Z', 'X'))");
  enter("eTypKod", "Z");
  enter("eVysledekKod", "S");
  run();
  // 801 has the result 20 and keeps X; 802 with 10 and 803 with 90 are granted.
  CHECK(house.Rows("select VYSLEDEKZ from UZADOSTI where TYP = 'Z' order by ID").join(' ') == "X S S");
  form.Close();
}

TEST_CASE("a request that was cancelled gets neither a result nor an answer any more") {
  Documents documents({ "Ano", "Náhradní termín", "Ano" });
  documents.Stand(95);
  // 95 is the scan of request 32, so its cancellation counts as that of the request, and the bulk
  // run below passes it over.
  documents.Press(documents->bZrus);
  FUchazec->MZadostHromVysl.Click();
  TForm& form = *FindForm("FHromZadostVysl");
  for (const auto& [name, text] : { std::pair("eTypKod", "N"), { "eVysledekKod", "S" }, { "mOduvodneni", "důvody" } })
    Named(form, name).SetText(text);
  Click(form, "BPracuj");
  form.Close();
  CHECK(documents.House.Rows("select VYSLEDEKZ from UZADOSTI order by ID") == QStringList{ "X", "X" });
  documents.House.Run("update UZADOSTI set VYSLEDEKZ = 'S', DVYSLEDEKZ = sysdate where ID = 32");  // before
  // The stored result alone does not grant the date while the scan of the request is cancelled,
  // nor is a letter written about it.
  CHECK_FALSE(IsSubstituteTermGranted("801"));
  FUchazec->MHrom_gener_PDFrozhodnuti.Click();
  CHECK(documents.House.Value("select count(*) from DORUCOVANI where TYPSOUBORU = 'ROZHNT'") == "0");
  documents.House.Run(
      "insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMODESLANI) values (801, 'ROZHNT', 32, sysdate)");
  CHECK(IsSubstituteTermGranted("801"));  // he has been told so

  // Brings the attachment back, but without a file type, so that it merely holds the place for a
  // scan.
  documents.House.Run(R"(
    delete from DORUCOVANI where TYPSOUBORU = 'ROZHNT';
    update UPPRILOHA set UPSTORNO = null, UPPTYPS = null where UPPID = 95)");
  documents->Reopen();
  documents.Stand(95);
  documents.Press(documents->bZrus);
  CHECK_FALSE(IsSubstituteTermGranted("801"));
  documents.House.Run("update UPPRILOHA set UPZADOST = 32, UPPARENT = 95 where UPPID = 94");
  CHECK(IsSubstituteTermGranted("801"));  // only the place of the scan was removed
  // Now the head of the family itself is cancelled, and the attachment under it does not save the
  // request.
  documents.House.Run("update UPPRILOHA set UPSTORNO = 'T', UPUIDENT = 801 where UPPID = 95");
  CHECK_FALSE(IsSubstituteTermGranted("801"));
  // As a head of its own 94 does not count either while it has another type than the request form.
  documents.House.Run("update UPPRILOHA set UPPARENT = 94 where UPPID = 94");
  CHECK_FALSE(IsSubstituteTermGranted("801"));
  documents.House.Run("update UPPRILOHA set UPPAPLIKACE = 'NTPZ' where UPPID = 94");
  CHECK(IsSubstituteTermGranted("801"));  // a better scan has taken the place of a bad one
}

TEST_CASE("a substitute date that is refused in bulk is refused by its letter, too") {
  Documents documents({ "Náhradní termín" }, "; update UZADOSTI set VYSLEDEKN = '0'");  // as the office has entered it
  FUchazec->MZadostHromVysl.Click();
  TForm& form = *FindForm("FHromZadostVysl");
  for (const auto& [name, text] : { std::pair("eTypKod", "N"), { "eVysledekKod", "Z" }, { "mOduvodneni", "důvody" } })
    dynamic_cast<TControl*>(form.FindComponent(name))->SetText(text);
  dynamic_cast<TButton*>(form.FindComponent("BPracuj"))->Click();
  form.Close();
  // The bulk run keeps the two result columns together: Z goes with 2. The appeal 31 has another
  // type and is not touched.
  CHECK(documents.House.Rows("select VYSLEDEKZ, VYSLEDEKN from UZADOSTI order by ID") == QStringList{ "X|0", "Z|2" });
  // Puts the request back to a refusal in one column and a 0 in the other. The letter has to
  // follow VYSLEDEKZ, as the text of the finished PDF shows.
  documents.House.Run("update UZADOSTI set VYSLEDEKN = '0' where ID = 32");  // one decided before
  // Answers the dialog with the reasons and the reviewer; the reason is looked for in the letter
  // afterwards.
  const InWindow letter("frmTiskVyzvy", [](TForm& dialog) {
    Fill(dialog, "mmoDuvody", "nemoci");
    Fill(dialog, "edtKomuODV", "rektor");
    Click(dialog, "btnPDF");
  });
  FUchazec->MHrom_gener_PDFrozhodnuti.Click();
  CAPTURE(documents.Window.Said.Take());
  const QString stored = documents.House.Value("select max(ID) from DORUCOVANI where TYPSOUBORU = 'ROZHNT'");
  const QString text = TextOfPdf(StoredPdf(stored.toInt())).simplified();
  CAPTURE(text);
  CHECK(text.contains("spočívající v nemoci"));
  CHECK_FALSE(text.contains("vyhovuje a povoluje"));
}

TEST_CASE("a copied request is not decided in bulk, and follows its original while that can be decided") {
  // Three states of the original 41: it can still be decided, it belongs to no application, or its
  // application is closed. 801 has another UFAK than the rest, and 41 itself is not decided in
  // this run.
  for (const char* alone :
       { "", "UZADOSTI set UIDENT = null where ID = 41", "PRIHLASKA set USPIS = 'U' where UIDENT = 801" }) {
    TestHouse house(kDocuments + R"(;
    update PRIHLASKA set UFAK = decode(UIDENT, 801, '90020', '90010');
    delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (41, 801, 'N', 'X');
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, IDRODIC) values (42, 802, 'N', 'X', 41);
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (44, 804, 'N', 'X');
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, IDRODIC) values (45, 803, 'N', 'X', 44))");
    if (*alone) house.Run(QString("update ") + alone);
    ApplicantWindow window;
    FUchazec->MZadostHromVysl.Click();
    TForm& form = *FindForm("FHromZadostVysl");
    for (const auto& [name, text] : { std::pair("eTypKod", "N"), { "eVysledekKod", "S" }, { "mOduvodneni", "důvody" } })
      dynamic_cast<TControl*>(form.FindComponent(name))->SetText(text);
    dynamic_cast<TButton*>(form.FindComponent("BPracuj"))->Click();
    form.Close();
    // 42 waits for its original as long as that can be decided, and otherwise gets S and loses the
    // link. 45 follows in every round, since its original 44 is decided here, and keeps its link.
    CHECK(house.Rows("select ID, VYSLEDEKZ, IDRODIC from UZADOSTI order by ID").join(' ') ==
          QString("41|X| 42|%1 44|S| 45|S|44").arg(*alone ? "S|" : "X|41"));
  }
}

TEST_CASE("a result that is entered in bulk days after its own day leaves out the requests that have come since") {
  // The requests came three and two days ago.
  TestHouse house(kDocuments + R"(;
    delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, DZADOST) values (41, 801, 'U', 'X', sysdate - 3);
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, DZADOST) values (42, 802, 'U', 'X', sysdate - 2))");
  ApplicantWindow window;
  FUchazec->MZadostHromVysl.Click();
  TForm& form = *FindForm("FHromZadostVysl");
  const QString decided = house.Value("select to_char(sysdate - 3, 'DD.MM.YYYY') from DUAL");
  // The day of the result is three days back. 41 came on that very day and is decided; 42 came one
  // day later and cannot have been meant. The day is computed by the database, so both sides use
  // one clock.
  for (const auto& [name, text] : { std::pair("eTypKod", QString("U")),
                                    { "eVysledekKod", "Z" },
                                    { "eDatum", decided },
                                    { "mOduvodneni", "důvody" } })
    Named(form, name).SetText(text);
  Click(form, "BPracuj");
  form.Close();
  CHECK(house.Rows("select ID, VYSLEDEKZ from UZADOSTI order by ID").join(' ') == "41|Z 42|X");
}

TEST_CASE("results of appeals are not set in bulk where the rectorate or the application gives them") {
  // 41 and 45 were passed on, and 42 is marked for review and came from the filing office, so all
  // three stay X. 44 and 46 have none of this and are decided here.
  TestHouse house(kDocuments + R"(;
    update PRIHLASKA set UFAK = '90010' where UIDENT = 804;
    delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, PREDANO) values (41, 801, 'P', 'X', 'A');
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, PREZKUM, SPSLPODID) values (42, 802, 'P', 'X', 'A', '7');
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (44, 804, 'P', 'X');
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, PREDANO)
      select 45, 801, 'J', 'X', 'A' from DUAL union all select 46, 802, 'J', 'X', 'N' from DUAL)");
  ApplicantWindow window;
  FUchazec->MZadostHromVysl.Click();
  TForm& form = *FindForm("FHromZadostVysl");
  for (const char* type : { "P", "J" }) {
    for (const auto& [name, text] :
         { std::pair("eTypKod", type), { "eVysledekKod", "S" }, { "mOduvodneni", "důvody" } })
      Named(form, name).SetText(text);
    Click(form, "BPracuj");
  }
  form.Close();
  INFO(window.Said.Take());
  CHECK(house.Rows("select ID, VYSLEDEKZ from UZADOSTI order by ID").join(' ') == "41|X 42|X 44|S 45|X 46|S");
}

TEST_CASE("an appeal is passed by the state of the faculty's comment, and no other comment takes it back") {
  // Two appeals, of which only that of 801 has a comment, in state 1.
  TestHouse house(kDocuments + R"(;
    update PRIHLASKA set UPREZKUM = 'A', UVPR = '30', UCJ = 'UZ/1', UDROZH = date '2026-12-01' where UIDENT in (801, 802);
    delete from SPREZKUMY;
    insert into SPREZKUMY (ID, IDENT, UIDENT, STAV, OBDRZENO, VYSLEDEKF, VYSLEDEKR, DSTAV)
    values (61, -1, 801, '1', date '2026-12-16', 'X', 'X', date '2026-12-16'))");
  ApplicantWindow window({ "Ano" });
  LocateApplication(801);
  FUchazec->NastavActivePage(FUchazec->tsInfoVPR);
  CHECK(FUchazec->ePripominkovani.Text() == house.Value("select NAZEV from PRSTAV where KOD = '1'"));
  // Opens the comment for editing, sets its state to 3 through the data behind the field and
  // closes the window, all while the click below is still running.
  AtModal = [](TForm& form) {
    dynamic_cast<TButton*>(form.FindComponent("bOprava"))->Click();
    dynamic_cast<TDBEdit*>(form.FindComponent("EditSTAV"))->Source()->Data()->FindField("STAV")->Set("3");
    dynamic_cast<TButton*>(form.FindComponent("bOK"))->Click();
    form.Close();
  };
  FUchazec->TPrezkum.Click();
  AtModal = {};
  CAPTURE(window.Said.Take());
  const QString passed = "select UPREZKUMPREDAN from PRIHLASKA order by UIDENT";
  CHECK(house.Rows(passed) == QStringList{ "A", "N", "N", "N" });
  // The request of the appeal is marked along with the application, and the other request of 801
  // is not.
  CHECK(house.Rows("select PREDANO from UZADOSTI order by ID") == QStringList{ "A", "N" });

  house.Run("update PRIHLASKA set UPREZKUMPREDAN = 'N' where UIDENT = 801; delete from UPREZKUM");  // given back
  // Enters a state for the comment and returns what the program said, including anything not taken
  // since.
  const auto comment = [&](const char* state) {
    const InWindow editor("FESPrezkumy", [state](TForm& form) {
      Click(form, "bOprava");
      Fill(form, "EditSTAV", state);
      Click(form, "bOK");
    });
    FUchazec->TPrezkum.Click();
    return QString::fromStdString(window.Said.Take());
  };
  // The comment was in state 3 already while the appeal was not passed. Saving it again tells the
  // user so and passes it after all.
  CHECK(comment("3").contains("Odvolání není předané rektorátu."));
  CHECK(house.Rows(passed) == QStringList{ "A", "N", "N", "N" });
  house.Run(R"(
    update PRIHLASKA set UPREZKUMPREDAN = 'N' where UIDENT = 801; delete from UPREZKUM; delete from SPREZKUMY;
    update UZADOSTI set VYSLEDEKZ = 'S' where UIDENT = 801 and TYP = 'P')");
  {  // the faculty has granted it, and the application does not know
    // The bulk form still lists the appeal, but leaves it out when passing and explains that the
    // faculty has decided it.
    const InWindow list("FHrVypPrez", [](TForm& form) { CHECK(Named<TListView>(form, "lvHrom").Count() == 1); });
    FUchazec->MHromPrezkumPredan.Click();
    CHECK(list.Shown == 1);
    CHECK(window.Said.Take().c_str() ==
          doctest::Contains("rozhodla podle žádosti nebo odeslaného usnesení už fakulta"));
  }
  // Two ways in which the faculty can have ended the appeal: by the result of the request, set
  // above, or by a resolution that was sent out, with the request open again.
  for (const char* ended : { "", R"(
         update UZADOSTI set VYSLEDEKZ = 'X';
         insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (801, 'USNEZPO', 'N', sysdate))" }) {
    if (*ended) house.Run(ended);
    // Goes back to state 1 first, so that entering 3 is a change again.
    comment("1");
    CHECK(comment("3").contains("Odvolání se rektorátu nepředalo"));
    CHECK(house.Rows(passed) == QStringList{ "N", "N", "N", "N" });
  }
  // The resolution is dated the 5th and the appeal the 15th, so it cannot be about this one and no
  // longer keeps it from being passed.
  house.Run(R"(
    update DORUCOVANI set DATUMODESLANI = date '2026-12-05' where TYPSOUBORU = 'USNEZPO';
    update UZADOSTI set DZADOST = date '2026-12-15' where UIDENT = 801 and TYP = 'P')");  // it stopped a former appeal
  comment("1");
  comment("3");
  CHECK(house.Rows(passed) == QStringList{ "A", "N", "N", "N" });
  house.Run("delete from UPREZKUM");  // handed over with others, and the rectorate has not taken them yet
  // As long as UPREZKUM has no row, state 13 may take the appeal back, but only after a question,
  // which the window answers with Ano.
  CHECK(comment("13").contains("Chcete jeho předání vzít zpět"));
  CHECK(house.Rows(passed) == QStringList{ "N", "N", "N", "N" });

  house.Run("update PRIHLASKA set UPREZKUMPREDAN = 'A' where UIDENT in (801, 802)");
  LocateApplication(802);
  AtModal = [](TForm& form) {  // the first one about an appeal that is at the rectorate already
    dynamic_cast<TButton*>(form.FindComponent("bOK"))->Click();
    form.Close();
  };
  FUchazec->TPrezkum.Click();
  AtModal = {};
  CHECK(house.Value("select STAV from SPREZKUMY where UIDENT = 802") == "1");
  // A first comment in state 1 leaves the appeal of 802 passed. State 1 by itself takes nothing
  // back.
  CHECK(house.Rows(passed) == QStringList{ "A", "A", "N", "N" });
}

TEST_CASE("decided requests are answered by letters, each once and about its own request") {
  // 32 is refused and 41 granted, both with a day of decision. 42 is granted without one, and no
  // letter about it is expected.
  Documents documents({ "Náhradní termín" }, R"(;
    update UZADOSTI set VYSLEDEKZ = 'Z', DVYSLEDEKZ = date '2026-12-18', VYSLEDEKN = '2' where ID = 32;
    insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ, DVYSLEDEKZ, VYSLEDEKN)
    values (41, 802, 'N', date '2026-12-15', 'S', date '2026-12-18', '0');
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (42, 804, 'N', 'S'))");
  int dialogs = 0;
  // Fills in only the fields that the window has, so the handler also serves the summons written
  // further down.
  AtModal = [&](TForm& form) {
    ++dialogs;
    if (auto* reasons = dynamic_cast<TMemo*>(form.FindComponent("mmoDuvody"))) reasons->SetText("nemoci");
    if (auto* reviewer = dynamic_cast<TEdit*>(form.FindComponent("edtKomuODV"))) reviewer->SetText("rektor");
    dynamic_cast<TButton*>(form.FindComponent("btnPDF"))->Click();
  };
  const auto letters = [&] {
    return documents.House.Rows(
        "select UIDENT, TYPSOUBORU, ID_ZADOSTI from DORUCOVANI where ID_ZADOSTI is not null order by 1, 2");
  };
  const QString standsOn = FUchazec->CurrentKey();
  FUchazec->MHrom_gener_PDFrozhodnuti.Click();
  CAPTURE(documents.Window.Said.Take());
  // Both letters are made after a single dialog, and the run returns to the application on which
  // the user stood.
  CHECK(dialogs == 1);
  CHECK(FUchazec->CurrentKey() == standsOn);
  CHECK(letters() == QStringList{ "801|ROZHNT|32", "802|ROZHNT|41" });
  documents.House.Run("update DORUCOVANI set DATUMODESLANI = sysdate where UIDENT = 801");
  // The letter for 801 has been sent in the meantime. The second run must report that instead of
  // writing another one.
  FUchazec->MHrom_gener_PDFrozhodnuti.Click();
  CHECK(QString::fromStdString(documents.Window.Said.Take())
            .contains("801 Černá Eva: má již vypravenou písemnost ROZHNT"));
  // One that the office has written itself names no request.
  documents.House.Run("update DORUCOVANI set DATUMODESLANI = sysdate, ID_ZADOSTI = null where UIDENT = 802");
  FUchazec->MHrom_gener_PDFrozhodnuti.Click();
  // 802 has no row here, although 41 is decided: the sent letter without a number counts as its
  // answer, and no new one names the request.
  CHECK(letters() == QStringList{ "801|ROZHNT|32" });

  FUchazec->NastavActivePage(FUchazec->tsPrilohy);
  LocateApplication(801);
  documents.Stand(93);
  documents.Press(documents->btnVyzva);
  CHECK(letters().mid(0, 2) == QStringList{ "801|ROZHNT|32", "801|VYZVOO|31" });
  // 93 belongs to the appeal 31, so that is the request a summons is about. The same row yields no
  // request for a ROZHNT, which answers another type.
  CHECK(RequestOnScreen("VYZVOO") == "31");
  CHECK(RequestOnScreen("ROZHNT") == "");
  // The handler refers to a local counter and must not outlive this test.
  AtModal = {};
}
