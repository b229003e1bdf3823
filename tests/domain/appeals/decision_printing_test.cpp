/*
 * Checks the making of appeal decisions: which get a PDF, which are refused and why, and who may
 * start it. StoreDecisionsOfList works on a list read by Rows; its effect is read back from the
 * messages, from DORUCOVANI and, through StoredDecision, from the text of the PDF itself.
 * PrintDesk is a small window with the print buttons for appeal 901. Its queries hold the state
 * they were opened with, so Open has to follow a change in the database before its buttons are
 * checked or clicked.
 */
#include "domain/appeals/decision_printing.h"

#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "domain/appeals/appeal_house.h"
#include "domain/appeals/decision_print_commands.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/letters/letter_house.h"
#include "platform/desktop/processes.h"
#include "platform/files/file_bytes.h"
#include "shell/base_window.h"
#include "shell/grid_classes.h"
#include "shell/organisation_settings.h"
#include "statement_tap.h"
#include "window_hand.h"

// Reads the stored file as base64, writes it decoded to a temporary folder and has pdftotext print
// its text; the folder goes away with the function. simplified() turns line breaks and runs of
// spaces into single spaces, so an expected phrase is found even where the PDF wraps it. The
// program pdftotext must be installed.
static QString StoredDecision(const TestHouse& house, int application) {
  const QTemporaryDir folder;
  const QString file = folder.filePath("decision.pdf");
  const QString content = const_cast<TestHouse&>(house).Value(
      "select DOCUMENT from DOCY join DORUCOVANI on DOCID = DOCYID where TYPSOUBORU = 'ROZHOD' and UIDENT = " +
      QString::number(application));
  SaveFile(file, QByteArray::fromBase64(content.toLatin1()));
  return QString::fromUtf8(RunProgram({ .Program = "pdftotext", .Arguments = { "-raw", file, "-" } }).Output)
      .simplified();
}

TEST_CASE("appeal decisions: the list's get their PDFs, those that were dispatched are named") {
  AppealHouse house('U', { "Ano" }, R"(
    update UPREZKUM set UPDVYSLEDEK = date '2026-12-20', UPREFERENT = '00021';
    update UPREZKUM set UIODUVOD = 'neboť <B>4</B> body nestačí.' where UPID = 901;
    update UPREZKUM set UIOTISK = 'A', UIODUVOD = 'Celé <I>o</I>důvodnění.' || chr(13) || chr(10) || 'Druhý odstavec.' where UPID = 902;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (803, 'ROZHOD', 'N', sysdate);
    insert into UPPRILOHA (UPPID, UPPUPID, UPPAPLIKACE) values (91, 901, 'PRPOPL'))");  // of the review of a fee
  SettingsForTests().UniversityInstallation = "none";                                   // which has no records service
  // 901 has got its record since the list was read.
  QueryRows list =
      Rows("select decode(UPID, 901, null, UPID) UPID, UPUIDENT, JMENO from PREZKUMY order by PREZKUMY.UPID");
  // The list has no UPID for 901, so its record has to be found by the application. The query
  // sorts by PREZKUMY.UPID because plain UPID would mean the decoded column, whose null Oracle
  // puts last.
  CHECK(StoreDecisionsOfList(list));
  const std::string said = house.Said.Take();
  CHECK(said.ends_with("803 - Adam Petr: Nelze vygenerovat, již bylo odesláno"));
  CHECK(said.find("Počet vytvořených rozhodnutí: 2") != std::string::npos);
  LetterHouse::ExpectIn(StoredDecision(house.House, 801),
                        { "Č.j.: VQVESK/801", "Eva Černá", "Rozhodnutím děkana", "nesplnila, neboť 4 body nestačí.",
                          "č.j. UZ/801 se potvrzuje", "!Celé" });
  // With UIOTISK 'A' the reasons of 802 stand alone, without the usual opening about the dean's
  // decision. The markup inside a word and the line break between the paragraphs must not show in
  // the text.
  LetterHouse::ExpectIn(StoredDecision(house.House, 802),
                        { "Odůvodnění: Celé odůvodnění. Druhý odstavec. Poučení:", "!Rozhodnutím děkana (dále" });

  // Gives each appeal a different obstacle. The delivery of 803 is deleted as well, since its
  // dispatch would otherwise remain a reason of its own beside the closed file.
  house.House.Run(
      "update OSOBA set OZEMREL = 'A' where OIDENT = 811; update UPREZKUM set UPZRUSENOVPR = 'A' where UPID = 902;"
      "delete from DORUCOVANI where UIDENT = 803; update PRIHLASKA set USPIS = 'K' where UIDENT = 803");
  CHECK(StoreDecisionsOfList(list));
  const std::string again = house.Said.Take();
  CHECK_MESSAGE(again.find("801 - Černá Eva: osoba zemřela") != std::string::npos, again);
  CHECK_MESSAGE(again.find("802 - Adam Petr: Rozhodnutí děkana je zrušené") != std::string::npos, again);
  CHECK_MESSAGE(again.find("803 - Adam Petr: spis je uzavřen") != std::string::npos, again);
}

TEST_CASE("appeal decisions: one that was written by hand is not replaced with all the others") {
  const QString files = "select UIDENT, DOCYID from DORUCOVANI order by UIDENT";
  for (const char* answer : { "Ne", "Ano" }) {
    CAPTURE(answer);
    AppealHouse house('U', { "Ano" }, R"(
      update UPREZKUM set UPDVYSLEDEK = date '2026-12-20', UPREFERENT = '00021', UIODUVOD = 'neboť 4 body nestačí.';
      delete from DORUCOVANI)");
    SettingsForTests().UniversityInstallation = "none";
    QueryRows list = Rows("select UPID, UPUIDENT, JMENO from PREZKUMY order by UPUIDENT");
    StoreDecisionsOfList(list);
    house.House.Run(R"(
      update DORUCOVANI set IMPORTFILENAME = 'odvolání Adam.pdf' where UIDENT = 802)");
    const QStringList before = house.House.Rows(files);
    // The third answer is for 802, whose IMPORTFILENAME marks it as written by hand: "Ano všem"
    // covers the others but must not cover this one.
    ShownMessages said({ "Ano", "Ano všem", answer });
    StoreDecisionsOfList(list);
    CAPTURE(said.Take());
    const QStringList now = house.House.Rows(files);
    CHECK(now[0] != before[0]);
    // The rows are ordered by UIDENT, so index 1 is 802. A new DOCYID means that the document was
    // replaced, which may happen here just after "Ano".
    CHECK((now[1] == before[1]) == (answer == std::string("Ne")));
    CHECK(now[2] != before[2]);
  }
}

TEST_CASE("appeal decisions: none is stored whose text is not finished or speaks of another result") {
  const QString few = "neboť nezískal potřebný minimální počet bodů nutný pro přijetí.";
  // The stock sentence about too few points suits a refusal, but not UPVYSLEDEK 'A' or UPIROPOZD
  // 'A'. A doubled ellipsis is a gap still to be filled, whereas the single one in the sixth case
  // is accepted. The last two cases have the same closing words, which pass with the result 'A'
  // and are refused with 'N'.
  const struct {
    QString Result, Text;
    bool Stored;
  } cases[] = {
    { "UPIROPOZD = 'N'", few, true },
    { "UPVYSLEDEK = 'A'", few, false },
    { "UPIROPOZD = 'A'", few, false },
    { "UPIROPOZD = 'A'", "Rozhodnutí bylo doručeno dne ……, odvolání podáno 3. 12.", false },
    { "UPVYSLEDEK = 'A'", "Rozhodnutí je nutné napsat individuálně, kontaktujte právníka.", false },
    { "UPVYSLEDEK = 'A'", "ve kterém namítá … chybu.\r\n<B>!!! NEMAZAT !!!</B>\r\nBodování bylo chybné.", true },
    { "UPVYSLEDEK = 'N'", "ve kterém namítá chybu.\r\n<B>!!! NEMAZAT !!!</B>\r\nBodování bylo chybné.", false },
  };
  for (const auto& given : cases) {
    CAPTURE(given.Result);
    CAPTURE(given.Text);
    // One appeal is left and no delivery, so the count at the end is 1 if the decision was stored
    // and 0 if not.
    AppealHouse house('U', { "Ano" }, "delete from UPREZKUM where UPID > 901; delete from DORUCOVANI");
    SettingsForTests().UniversityInstallation = "none";
    // The text is bound as a parameter, so its line breaks and markup reach the column as they
    // are; Result is a piece of SQL and has to be joined in.
    Change(
        "update UPREZKUM set UPDVYSLEDEK = date '2026-12-20', UPREFERENT = '00021', UIODUVOD = :TEXT, " + given.Result,
        { { "TEXT", given.Text } });
    QueryRows list = Rows("select UPID, UPUIDENT, JMENO from PREZKUMY");
    StoreDecisionsOfList(list);
    const std::string said = house.Said.Take();
    CHECK((said.find("Odůvodnění není dokončené") == std::string::npos) == given.Stored);
    CHECK(house.House.Value("select count(*) from DORUCOVANI") == QString::number(int(given.Stored)));
  }
}

TEST_CASE("appeal decisions: one whose appeal a colleague changes while it is made does not leave") {
  AppealHouse house('U', { "Ano" }, R"(
    delete from UPREZKUM where UPID > 901; delete from DORUCOVANI;
    update UPREZKUM set UPDVYSLEDEK = date '2026-12-20', UPREFERENT = '00021', UIODUVOD = 'neboť 4 body nestačí.')");
  SettingsForTests().UniversityInstallation = "none";
  QueryRows list = Rows("select UPID, UPUIDENT, JMENO from PREZKUMY");
  const QString state = "select KLADNEROZH from DORUCOVANI where UIDENT = 801";
  {
    bool saved = false;
    // The colleague's change slips in when the decision is about to be recorded, after the work on
    // it has begun. exchange is reached just for a statement with "into DORUCOVANI" and sets the
    // flag before the update runs, so the change is made once. The tap ends with the block and
    // does not touch the second storing.
    const StatementTap colleague([&](const QString& sql) {
      if (!sql.contains("into DORUCOVANI", Qt::CaseInsensitive) || std::exchange(saved, true)) return;
      house.House.Run("update UPREZKUM set UPDVYSLEDEK = date '2026-12-21', UPDT = sysdate");
    });
    StoreDecisionsOfList(list);
    CHECK(saved);
  }
  // The overtaken decision is recorded but held at 'X'. Made again from the changed appeal, it
  // gets 'N'.
  CHECK(house.House.Value(state) == "X");
  StoreDecisionsOfList(list);
  CHECK(house.House.Value(state) == "N");
}

namespace {
// Body comes first, because the buttons must exist before they are connected and before Open sets
// their state.
struct PrintDesk : TVanteroForm, DecisionPrintCommands {
  UI(TOraQuery, QUPrezkum, QPrezkumy)

  PrintDesk() : TVanteroForm("FPrintDesk", "Odvolání") {
    Body({ DecisionPrintButtons() });
    ConnectDecisionPrints(QUPrezkum, QPrezkumy);
    Open();
  }
  // Closes and reopens both queries, so that they hold the current row of 901, and then lets the
  // buttons follow it.
  void Open() {
    for (const auto& [query, table] : { std::pair(&QUPrezkum, "UPREZKUM"), { &QPrezkumy, "PREZKUMY" } }) {
      query->Close();
      query->SetSql("select * from " + QString(table) + " where UPID = 901");
      query->Open();
    }
    UpdatePdfButtons();
  }
};
}  // namespace

TEST_CASE("appeal decisions: who may make which, and the deputy chosen in the appeals program signs") {
  AppealHouse house('O', {},
                    "update UPREZKUM set UPDVYSLEDEK = date '2026-12-20', UPREFERENT = '00021', UIODUVOD = 'neboť.'");
  SettingsForTests().UniversityInstallation = "none";
  PrintDesk desk;
  // Right 1 allows nothing. For the others the state of the file and the year count too: 'U' takes
  // away printing, 'K' both printing and the PDF, and an open file of 2016 just the PDF.
  const std::tuple<int, const char*, const char*, const char*> cases[] = {
    { 1, "2027", "O", "" },
    { 2, "2027", "O", "preview print export pdf" },
    { 3, "2027", "U", "preview export pdf" },
    { 2, "2027", "K", "preview export" },
    { 3, "2016", "O", "preview print export" },
  };
  for (const auto& [right, year, file, allowed] : cases) {
    CurrentRights.akUchPrezk = right;
    house.House.Run(QString("update PRIHLASKA set USPIS = '%1'; update UPREZKUM set UPSKR = '%2'").arg(file, year));
    desk.Open();
    QStringList enabled;
    for (const auto& [button, name] : { std::pair(&desk.btnNahledROZH, "preview"),
                                        { &desk.btnTiskNahledu, "print" },
                                        { &desk.btnExportWord, "export" },
                                        { &desk.btnPDF, "pdf" } }) {
      if (button->Enabled()) enabled << name;
    }
    CHECK(enabled.join(' ') == allowed);
  }
  house.House.Run("update PRIHLASKA set USPIS = 'O'; update UPREZKUM set UPSKR = '2027'");
  desk.Open();
  // Set up before the click, as the dialog has to be filled and confirmed while Click is still
  // running.
  const InWindow dialog("frmTiskVyzvy", [](TForm& form) {
    Fill(form, "eProdekanVL", "Jan Malý");
    Click(form, "btnTisk");
  });
  desk.btnPDF.Click();
  CHECK(dialog.Shown == 1);
  CHECK(house.Said.Take() == "Ukládání PDF dokončeno.");
  LetterHouse::ExpectIn(StoredDecision(house.House, 801), { "v zastoupení Jan Malý", "!Prorektor" });
  // Its own, also where no university-wide office exists: it can replace, record and cancel it.
  CHECK(house.House.Value("select count(*) from DORUCOVANI d where " + OwnDocuments("d")) == "1");
  house.House.Run("delete from DORUCOVANI; update UPREZKUM set UPZPETVZETI = 'A'");
  desk.Open();
  desk.btnPDF.Click();
  CHECK(house.Said.Take() == "Řízení o odvolání je zastavené, rozhodnutí se nevydává.");
  CHECK(house.House.Value("select count(*) from DORUCOVANI") == "0");
  // UPZPETVZETI is still 'A' from the step before, so this also shows which reason comes first
  // when both apply.
  house.House.Run("update UPREZKUM set UPIRNENI = 'A'");
  desk.Open();
  desk.btnPDF.Click();
  CHECK(house.Said.Take() == "Nejedná se o odvolání, nelze tisknout rozhodnutí.");
}

TEST_CASE("appeal: the call about a former, premature one is not its own") {
  AppealHouse house('O', {}, R"(
    update UPREZKUM set UPMAVADY = 'A'; update UZADOSTI set VADAPODPIS = 'A';
    insert into UZADOSTI (ID, UIDENT, TYP, VADAPODPIS, VADAPREDODV) values (700, 801, 'P', 'A', 'A');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMODESLANI) values (801, 'VYZVOO', 700, date '2026-12-02'))");
  PrintDesk desk;
  const QString called = "select DATUMODESLANI_VYZVOO from ODVONUCHA where UIDENT = 801";
  // The letter sent on 2 December belongs to request 700, so it neither counts as the call for 801
  // nor enables the button.
  CHECK(!desk.btnUsneZastavRizeni.Enabled());
  CHECK(house.House.Value(called) == "");
  // The second letter belongs to request 801 itself and does count. Request 900 has a higher ID
  // but a CJZ of its own, so taking the newest request of the application would miss the letter.
  house.House.Run(
      "insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMODESLANI) values (801, 'VYZVOO', 801, date '2026-12-14');"
      "insert into UZADOSTI (ID, UIDENT, TYP, CJZ) values (900, 801, 'P', 'VQVESK/1')");  // the rectorate's own record
  desk.Open();
  CHECK(desk.btnUsneZastavRizeni.Enabled());
  CHECK(house.House.Value(called).startsWith("2026-12-14"));
}
