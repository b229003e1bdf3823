/*
 * Checks the window that lists the documents of a person, and the bulk cancellation that works on
 * the same rows. The state of a document lies in its DORUCOVANI row: the dates of dispatch and
 * delivery, STAV 'S' once cancelled, and a separate STORNO row whose POZNAMKA holds the number of
 * the cancelled one. The running program, rights and kind of installation are globals, so they are
 * set before the window is made and synchronised.
 */
#include "domain/documents/window/documents_window.h"

#include <QRegularExpression>

#include "common/program_kind.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/documents/window/document_cancellation.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

// Captions come in the order of this list, which the expected texts must follow. They are read
// from the buttons because a caption can change with the row: "Doručení" turns into "Doručení
// storna".
static QString OpenCommands(TFPisemnosti& window) {
  QStringList captions;
  for (TButton* button : { &window.btnView, &window.btnDeletePis, &window.btnNahratPis, &window.btnStornoPis,
                           &window.btnDorucitPis, &window.bPravniMoc, &window.btnViewStorno }) {
    if (button->Enabled()) captions << button->Text();
  }
  return captions.join(", ");
}

TEST_CASE("documents window: the commands follow the row, the program and the rights") {
  // Fragments of an update statement, joined with commas to describe a row. An applicant's
  // document has no study, only UIDENT.
  const QString sent = "DATUMODESLANI = sysdate", applicant = "SIDENT = null, UIDENT = 1";
  const QString unsent = "Zobrazit, Vymazat soubor, Nahrát soubor, Doručení",
                posted = sent + ", DATUMVYPRAVENI = sysdate";
  // The window is asked for number 1 in each case, so SIDENT = 2 leaves it without a row and only
  // the upload stays open. Dispatch closes deletion and opens cancellation, except for ROZH in
  // programs S and O. A date of legal force opens "Právní moc" until PRAVNIMOC is 'A'.
  const struct {
    char Program;
    QString Type, Row, Open;
    bool Right = true;
    int Appeals = 3;
    bool AtUniversity = true;
  } cases[] = {
    { 'S', "ROZUKS", "", unsent },
    { 'S', "ROZUKS", "", "Zobrazit", false },
    { 'S', "ROZUKS", "SIDENT = 2", "Nahrát soubor" },
    { 'S', "ROZUKS", sent, "Zobrazit, Nahrát soubor, Storno" },
    { 'S', "ROZH", sent, "Zobrazit, Nahrát soubor" },
    { 'S', "ROZUKS", sent + ", DATUMPRAVNIMOCI = sysdate", "Zobrazit, Nahrát soubor, Storno, Právní moc" },
    { 'S', "ROZUKS", sent + ", DATUMPRAVNIMOCI = sysdate, PRAVNIMOC = 'A'", "Zobrazit, Nahrát soubor, Storno" },
    { 'S', "ROZUKS", sent + ", STAV = 'S'", "Zobrazit, Nahrát soubor, Doručení storna, Zobrazit storno" },
    { 'U', "POZV", applicant, unsent },
    { 'U', "ROZH", applicant + ", " + sent, "Zobrazit, Nahrát soubor, Storno" },
    { 'O', "ROZHOD", applicant + ", REKTORATNI = 'A'", unsent },
    { 'O', "ROZHOD", applicant + ", REKTORATNI = 'A'", "Zobrazit", true, 1 },
    { 'O', "ROZH", applicant + ", " + sent, "Zobrazit, Nahrát soubor" },
    { 'S', "ROZUKS", posted, "Zobrazit, Nahrát soubor, Storno" },
    { 'S', "ROZUKS", posted, "Zobrazit, Nahrát soubor, Storno, Doručení", true, 3, false },
    { 'S', "ROZUKS", sent, "Zobrazit, Nahrát soubor, Storno", true, 3, false },  // through the web application
  };
  for (const auto& given : cases) {
    INFO(given.Program, " ", given.Type, " ", given.Row);
    TestHouse house(kNoDeliveries);
    if (!given.AtUniversity) SettingsForTests().UniversityInstallation = "1";
    StoreDelivery(1, given.Type, PdfSaying("a"), given.Row);
    // A cancelled document needs its notice, tied to row 1 by POZNAMKA, for there to be a
    // cancellation to show.
    if (given.Row.contains("STAV")) StoreDelivery(2, "STORNO", PdfSaying("b"), "POZNAMKA = '1'");
    RunningProgram = given.Program;
    if (given.Program == 'O') CurrentFaculty = InstallationCode;
    CurrentRights.akOdvolani = 2;
    CurrentRights.akPisemnosti = given.Right;
    // In program O this right decides: 3 opens the commands for an unsent document, while 1 leaves
    // just the viewing.
    CurrentRights.akUchPrezk = given.Appeals;
    TFPisemnosti window;
    window.SyncDorucovani("1");
    CHECK(OpenCommands(window) == given.Open);
  }
}

TEST_CASE("at the other schools the day on which a posted document was delivered is recorded") {
  const QString tooEarly = "9.12.2026 8:00";
  // A day before the dispatch on 10 December, so it must be refused.
  const std::pair<QString, QStringList> letters[] = {
    { "DATUMODESLANI = date '2026-12-10', DATUMVYPRAVENI = date '2026-12-10'", { tooEarly } },
    { "KDY = date '2026-12-10'", { "Ano", tooEarly } },  // printed alone, so that nobody has asked about the post
  };
  for (const auto& [letter, answers] : letters) {
    TestHouse house(kNoDeliveries);
    SettingsForTests().UniversityInstallation = "1";
    CurrentRights.akPisemnosti = true;
    StoreDelivery(1, "ROZUKS", PdfSaying("a"), letter);
    TFPisemnosti window;
    window.SyncDorucovani("1");
    // The rounds build on one row. The early date is refused, though the dispatch is kept; then
    // the 15th is recorded without a further question. After that a recorded day is replaced only
    // on "Ano": "Ne" leaves the 15th, and "Ano" puts the 14th there.
    for (const auto& [given, stored] : { std::pair(answers, "2026-12-10|"),
                                         { { "15.12.2026 8:00" }, "2026-12-10|2026-12-15" },
                                         { { "Ne", "14.12.2026 8:00" }, "2026-12-10|2026-12-15" },
                                         { { "Ano", "14.12.2026 8:00" }, "2026-12-10|2026-12-14" } }) {
      ShownMessages said(given);
      window.btnDorucitPis.Click();
      CHECK(house.Value("select to_char(DATUMODESLANI, 'YYYY-MM-DD') || '|' || to_char(DATUMDORUCENI, 'YYYY-MM-DD')"
                        " from DORUCOVANI") == stored);
    }
  }
}

TEST_CASE("a bulk cancellation takes the documents of its type and day, each only with its notice") {
  TestHouse house(kNoDeliveries);
  // Noon, so that the day must match whatever the time. It ends in an expression, which lets row 2
  // append " - 20" and fall on an earlier day.
  const QString day = "DATUMODESLANI = date '2026-12-01' + 0.5";
  StoreDelivery(1, "ROZUKS", PdfSaying("a"), day);
  StoreDelivery(2, "ROZUKS", PdfSaying("a"), day + " - 20");
  StoreDelivery(3, "ROZOPR", PdfSaying("a"), day);
  StoreDelivery(4, "ROZUKS", PdfSaying("a"), day + ", SIDENT = 2");
  StoreDelivery(5, "ROZUKS", PdfSaying("a"), day + ", SIDENT = 3");
  StoreDelivery(6, "ROZUKS", PdfSaying("a"), day + ", SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-2-v2'");
  ShownMessages said;
  // Rows 1 and 4 qualify. The others differ in day (2), type (3) or study (5), or have
  // SPSLVYPRAVENIIDENT filled in (6).
  const Cancellation cancellation{ .DocumentType = "ROZUKS",
                                   .Idents = { "2", "1" },
                                   .Dispatched = QDate(2026, 12, 1),
                                   .MakeNotice = [](int row) {
                                     // MakeNotice gets the number of the delivery row, not of the
                                     // study. Row 4 gets no notice, so it must stay uncancelled
                                     // and be reported under its study, 2.
                                     if (row != 4)
                                       StoreDelivery(100 + row, "STORNO", PdfSaying("storno"),
                                                     QString("POZNAMKA = '%1'").arg(row));
                                   } };
  // The second run must change nothing: row 1 is already cancelled and gets no second notice,
  // while row 4 fails again.
  for (int run = 0; run < 2; ++run) {
    CancelDocuments(cancellation);
    CHECK(QString::fromStdString(said.Take())
              .contains(QRegularExpression("^Nepovedlo se provést hromadné storno.*:\\s+2 - [^-]*$")));
    CHECK(house.Rows("select ID, STAV from DORUCOVANI order by ID").join(' ') == "1|S 2| 3| 4| 5| 6| 101|");
  }
}

TEST_CASE("a bulk cancellation names whose document stays because his file is closed") {
  // Applicant 1 gets 'O' in USPIS and the rest 'R', which is what closes the file of applicant 3.
  TestHouse house(kNoDeliveries + "update PRIHLASKA set UFAK = '90010', USPIS = decode(UIDENT, 1, 'O', 'R')");
  RunningProgram = 'U';
  CurrentAgendaTable = tbNUCHA;
  // Row and applicant share one number. The notice below relies on this when it puts `row` into
  // both UIDENT and POZNAMKA.
  for (const int application : { 1, 3 })
    StoreDelivery(application, "ROZH", PdfSaying("a"),
                  QString("SIDENT = null, UIDENT = %1, DATUMODESLANI = date '2026-12-01'").arg(application));
  ShownMessages said;
  CancelDocuments({ .DocumentType = "ROZH",
                    .Idents = { "1", "3", "4" },
                    .Dispatched = QDate(2026, 12, 1),
                    .MakeNotice = [](int row) {
                      StoreDelivery(100 + row, "STORNO", PdfSaying("storno"),
                                    QString("SIDENT = null, UIDENT = %1, POZNAMKA = '%1'").arg(row));
                    } });
  const QString text = QString::fromStdString(said.Take());
  INFO(text);
  // The message names the applicant, 3, and ends with the reason.
  CHECK((text.contains("\n3 - ") && text.endsWith("uzamčena pro úpravy")));
  // The notices have type STORNO and are filtered out, so just the two decisions are compared.
  CHECK(house.Rows("select ID, STAV from DORUCOVANI where TYPSOUBORU = 'ROZH' order by ID").join(' ') == "1|S 3|");
}
