#include <QDir>
#include <QTemporaryFile>

#include "../workshop/partners/web_application.h"
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/applicants/application_and_request_pdfs.h"
#include "domain/documents/window/documents_window.h"
#include "domain/requests/incoming_documents.h"
#include "failing_statement.h"
#include "programs/applicant/admission/admission_data_check.h"
#include "programs/applicant/applicant_window.h"
#include "programs/applicant/record/application_removal.h"
#include "records_service_in_use.h"
#include "shell/session_registration.h"
#include "statement_tap.h"

namespace {

// 801 came on paper and has two attachments, 802 came from the web; neither has a file yet.
const QString kUnfiled = kApplications + R"(;
  update PRIHLASKA set USPIS = null, UDT = date '2026-11-20' where UIDENT in (801, 802);
  update PRIHLASKA set UWEBID = 72 where UIDENT = 802;
  insert into WUCHA (UIDENT, UFID, UFAK, UDRUH, UOBOR, USKR, UPRIJMENI, UJMENO, UDT)
  values (72, 1, '90010', 'B', 'BINF', '2027', 'Adam', 'Petr', date '2026-11-20');
  insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPPTYPS) values (91, 801, '2027', 'DSS', 'vysvedceni', 'pdf');
  insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS) values (92, 801, '2027', 'ZAPL', 'bez souboru');
  insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS) values (93, 804, '2027', 'DSS', 'bez souboru'))";

struct FilingOffice {
  TestHouse House{ kUnfiled };
  RecordsServiceInUse Service{ House };
  WebApplicationStandIn Web{ House.File() };
  ApplicantWindow Window;

  explicit FilingOffice(const QStringList& answers = { "Ano" }) : Window(answers) {
    RegisterDbSession();
    FeatureFlags.prepend("28007-0=A");
    // Only attachment 91 gets content, bound as a parameter because a PDF is binary. Attachment 92
    // stays without a file and is still expected to be filed.
    Change("update UPPRILOHA set UPPSOUBOR = :SOUBOR where UPPID = 91", { { "SOUBOR", SamplePdf({ "vysvědčení" }) } });
  }
  // Returns the messages shown since they were last taken, without carriage returns so that tests
  // can compare with plain \n. The default -1 is no application's key and serves commands for the
  // whole list; the test of outgoing documents relies on the list then staying at 801. The handler
  // is called directly, so whether the item is enabled has to be checked separately.
  QString Run(TMenuItem& command, int application = -1) {
    LocateApplication(application);
    command.OnClick(&command);
    return QString::fromStdString(Window.Said.Take()).remove('\r');
  }
  QString State(int application) {
    return House.Value("select USPIS from PRIHLASKA where UIDENT = " + QString::number(application));
  }
  // Keys of the filed attachments of all applications: UPSPSLCJ is filled only once filing has
  // succeeded, so an empty value marks work for the next run.
  QStringList Filed() { return House.Rows("select UPPID from UPPRILOHA where UPSPSLCJ is not null order by 1"); }
};

}  // namespace

// Attachment 93 has no file either but belongs to 804, so founding the file of 801 must file only
// 91 and 92. The service key of a document is built from its kind, the faculty and the
// attachment's key, as in PRILOHA-90010-91 and ZAPLIST-90010-92.
TEST_CASE("a missing file is made once, with the application's attachments") {
  FilingOffice office;
  CHECK(office.Run(FUchazec->MOvereniExistSpis, 801) != "Spis existuje");
  CHECK(office.Run(FUchazec->MZalozeniSpisu, 801).contains("Spis byl uspěšně založen"));
  CHECK(office.State(801) == "O");
  CHECK(office.State(802) == "");
  CHECK(FUchazec->Listed("UCJ") == office.Service.File("SPN801")["CisloJednaci"]);
  CHECK(FUchazec->QUcha1["USPISJID"].Text() == office.Service.Document("N801")["BarCode"]);
  CHECK(office.Filed() == QStringList{ "91", "92" });
  const RecordsServiceStandIn::Record certificate = office.Service.Document("PRILOHA-90010-91");
  CHECK(certificate["Spis"] == "SPN801");
  CHECK(certificate["StavDokumentu"] == "vyřízen");
  CHECK(
      QByteArray::fromBase64(office.Service.StoredFile(certificate["Soubory"])["Obsah"].toLatin1()).startsWith("%PDF"));
  CHECK(office.Service.Document("ZAPLIST-90010-92")["Spis"] == "SPN801");

  // A second founding has to notice the file and stop, or the application would end up with two.
  CHECK(office.Run(FUchazec->MZalozeniSpisu, 801) == "Spis už existuje");
  const QString report = office.Run(FUchazec->MOvereniExistSpisHrom);
  CHECK(report.endsWith("Existující spisy:\n801 - Černá Eva: Spis existuje"));
  // The part before the heading of existing files holds the others, so this proves that 802 is
  // reported there and not among those that have one.
  CHECK(report.section("Existující", 0, 0).contains("802 - Adam Petr: "));
}

// A web application is known to the service by its web key, so 802 has document W72 and file
// SPW72, where the paper one has N801 and SPN801. Its PDF becomes an attachment of type PRIHL,
// whose key is part of the stored file's name.
TEST_CASE("the file of a web application takes its PDF") {
  FilingOffice office;
  CHECK(office.Run(FUchazec->MZalozeniSpisu, 802) == "Spis byl uspěšně založen");
  const QString pdf = office.House.Value(
      "select UPPID from UPPRILOHA where UPUIDENT = 802 and UPPAPLIKACE = 'PRIHL' and UPSPSLCJ is not null");
  CHECK(office.Service.Document("W72")["Soubory"] == "PRIHLASKA-90010-" + pdf + "FILE");

  // Its application is given up, and taken over again.
  SUBCASE("of anybody") {}
  SUBCASE("of anybody, when the service keeps the closed file") {
    CHECK(CloseApplicantSpis({ "Adam Petr", "802", "72" }, "REFP"));
  }
  SUBCASE("of one with a verified identity") {
    office.House.Run("insert into WUCHAMAIL (ID, NIA) values (900, 'x')");
    office.House.Run("insert into PRIHL2WUCHAMAIL (IDU, IDPRIHL) values (900, 72)");
  }
  QStringList errors;
  CancelRemovedFile({ { "Adam Petr", "802", "72" }, "automat" }, errors);
  // The row is located again after the cancellation, because the application to register is built
  // from what the list holds at that moment.
  LocateApplication(802);
  CHECK(CreateApplicantFile(ApplicationToRegisterOf(FUchazec->QUchaVyber)) ==
        office.Service.Document("W72")["CisloJednaci"]);
  CHECK(office.Service.File("SPW72")["Stav"] == "otevren");
}

// The steps are listed in the order of filing, so each turn stops the work one request later and
// leaves more of it behind at the service. A new office for each turn keeps these remains apart.
TEST_CASE("a refused step leaves the attachment unfiled, and the next run finishes it") {
  for (const char* step : { "DokumentZalozeniRequest", "SouborZalozeni", "SouborVlozitKDokumentu",
                            "DokumentVlozeniDoSpisu", "DokumentVyrizeni" }) {
    CAPTURE(step);
    FilingOffice office({ "Ano", "Ne", "Ne", "Ano" });
    CHECK(office.Run(FUchazec->MZalozeniSpisuHrom).contains("801 - Černá Eva: Spis založen"));
    office.Service.Refuse(step);
    CHECK(office.Run(FUchazec->MZaraditPrilohyDoSpisuHrom).contains("801 - Černá Eva: DSS - vysvedceni - Chyba: "));
    CHECK_FALSE(office.Filed().contains("91"));
    office.Service.Refuse(step, {});
    // Settling the document directly leaves the service with the step done and the database
    // without the number. The next run must accept a document that is already settled instead of
    // failing on it again.
    if (QString(step) == "DokumentVyrizeni")  // only the answer to it was lost
      CHECK(SettleSpslDocument({ "Černá Eva", "801" }, { "PRILOHA-90010-91", GetZdrojTyp(kSourcePersonFile) }));
    CHECK(office.Run(FUchazec->MZaraditPrilohyDoSpisuHrom).contains("803 - Zelený Jan: Přihláška je uzamčena"));
    CHECK(office.Filed() == QStringList{ "91", "92" });
  }
}

// Attachment 91 has type pdf but no content, which is an error of its own, while 94 has neither
// and can be filed. An error of one attachment is reported and the run goes on to 92 and 94; a
// service that hangs up ends the whole run, as the next attachments would fare no better.
TEST_CASE("an attachment that cannot be filed keeps no other one waiting, unless the service is down") {
  FilingOffice office({ "Ano", "Ne", "Ne", "Ano" });
  office.Run(FUchazec->MZalozeniSpisuHrom);
  office.House.Run("update UPPRILOHA set UPPSOUBOR = null where UPPID = 91");
  office.House.Run(
      "insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS) values (94, 802, '2027', 'DSS', 'bez')");
  office.Service.Server.Fail(PartnerFault::HangUp, 2);
  CHECK(office.Run(FUchazec->MZaraditPrilohyDoSpisuHrom).endsWith("Zpracování bylo přerušeno."));
  CHECK(office.Filed().isEmpty());
  CHECK(office.Run(FUchazec->MZaraditPrilohyDoSpisuHrom).contains("801 - Černá Eva: DSS - vysvedceni - Chyba: "));
  CHECK(office.Filed() == QStringList{ "92", "94" });

  // The database is lost behind the first one, and the service refuses the next one of the same person.
  office.House.Run("update UPPRILOHA set UPSPSLCJ = null; update UPPRILOHA set UPPID = 90 where UPPID = 92");
  {
    // The tap throws in place of the statement that would store the number, so the service has the
    // document and the database does not know it. The attachment with the changed key 90 sorts
    // before 91 and is the one hit. The run has to break off here instead of treating the loss as
    // an error of one attachment.
    const StatementTap line([](const QString& sql) {
      if (sql.contains("update UPPRILOHA set UPSPSLCJ")) throw DbError("ORA-03113: end-of-file");
    });
    CHECK(office.Run(FUchazec->MZaraditPrilohyDoSpisuHrom).endsWith("Zpracování bylo přerušeno."));
  }
  CHECK(office.Filed().isEmpty());
}

// Attachment 91 is its own parent and 92 points to it, so the two form a group. The first click
// cancels the document, the second makes a new attachment under a new key, to which the whole
// group is copied and filed; the expected DSS and ZAPL rows both have that key as their parent.
TEST_CASE("an attachment that was cancelled by mistake gets another document, with those that belong to it") {
  FilingOffice office;
  office.House.Run("update UPPRILOHA set UPPARENT = 91 where UPPID in (91, 92)");
  office.Run(FUchazec->MZalozeniSpisu, 801);
  FUchazec->NastavActivePage(FUchazec->tsPrilohy);
  TFDokumenty& documents = *FUchazec->FDokumenty;
  REQUIRE(documents.qPriloha.Locate({ "UPPID" }, { "91" }));
  documents.bZrus.Click();
  CHECK(office.Service.Document("PRILOHA-90010-91")["StavDokumentu"] == "stornován");
  documents.bZrus.Click();
  // Read after the second click, when the current row is already the new attachment.
  const QString key = documents.Column("UPPID");
  CHECK(office.Service.Document("PRILOHA-90010-" + key)["StavDokumentu"] == "vyřízen");
  CHECK(office.House.Rows("select UPPAPLIKACE from UPPRILOHA where UPSPSLCJ is not null and UPPARENT = " + key +
                          " order by 1") == QStringList{ "DSS", "ZAPL" });
}

TEST_CASE("a file is cancelled, or the caller learns that it is not") {
  FilingOffice office;
  const SpslCase matter{ "Černá Eva", "801" };
  // No file has been founded yet, so there is nothing to cancel: that counts as success, and the
  // service is not even asked.
  CHECK(CancelApplicantFile(matter, "automat"));
  CHECK(office.Service.Server.Requests().empty());

  LocateApplication(801);
  ApplicationToRegister application = ApplicationToRegisterOf(FUchazec->QUchaVyber);
  SUBCASE("made by the program") {}
  SUBCASE("begun by a document of the filing office") {
    office.Service.Receive("555", {}, "sken");
    application.FilingOffice = { { "555", "4" }, "kod555" };
  }
  const QString number = CreateApplicantFile(application);
  REQUIRE_FALSE(number.isEmpty());
  const size_t sent = office.Service.Server.Requests().size();
  // Founding again returns the same number without any request, so the answer comes from what is
  // already recorded here.
  CHECK(CreateApplicantFile(application) == number);
  CHECK(office.Service.Server.Requests().size() == sent);
  {
    // A failing statement has to show in the result, or the caller would go on as if the file were
    // cancelled. The same call succeeds once the database answers again.
    const FailingStatement failing(office.House, 1);
    CHECK_FALSE(CancelApplicantFile(matter, "automat"));
  }
  CHECK(CancelApplicantFile(matter, "automat"));
  CHECK(office.Service.File("SPN801")["Stav"] == "zrusen");
}

TEST_CASE("closure asks about appeals that were granted without a letter, and decisions that were annulled") {
  FilingOffice office({ "Ne" });
  office.House.Run(R"(
    update PRIHLASKA set USPIS = 'O';
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (802, 'ROZH2', sysdate))");
  FUchazec->MObnova.Click();
  // For D the sent ROZH2 letter of 802 is enough and only 801 is counted, giving 1. For Z that
  // letter does not count, giving 2. With M and N the question does not appear, and cutting the
  // text after the missing phrase leaves an empty string.
  for (const auto& [result, unsent] : { std::pair("D", "1"), { "Z", "2" }, { "M", "" }, { "N", "" } }) {
    CAPTURE(result);
    office.House.Run(QString("update PRIHLASKA set UVPRPREZKUM = '%1' where UIDENT in (801, 802)").arg(result));
    const QString said = office.Run(FUchazec->MZavritSpisHrom);
    CHECK(said.section("nebylo vypraveno: ", 1).left(1) == unsent);
  }
  // Both applications get a decision with a date of non-delivery, and 801 also a second one
  // without it. Only 802 still waits for a new dispatch, hence the 1.
  office.House.Run(R"(
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI, DATUMNEDORUCENI)
    select UIDENT, UIDENT, 'ROZH', sysdate, sysdate from PRIHLASKA where UIDENT in (801, 802);
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI, SPSLVYPRAVENIIDENT) values (801, 'ROZH', sysdate, 'PISEMNOST-90010-801-v2'))");
  CHECK(office.Run(FUchazec->MZavritSpisHrom).contains("znovu vypraveno nebylo: 1"));
}

// The three listed applications end in three ways: 801 has a decision and is requested, 802 has
// UVPR '90' and none, which blocks it, and 803 is already closed. That gives 1/3, one closed and
// one with errors. The letter of 801 has an empty STAV and is counted as not dispatched; that of
// 802 has 'S' and is not. Application 804 has the same decision as 801 but stays 'O', being
// outside the list.
TEST_CASE("closure is requested only for open files without blocking errors, and a question does not reopen them") {
  FilingOffice office;
  office.Run(FUchazec->MZalozeniSpisuHrom);
  office.House.Run(R"(
    update PRIHLASKA set UVPR = '20', UDROZH = date '2026-12-01' where UIDENT in (801, 804);
    delete from DORUCOVANI;
    insert into DOCY (DOCID, DOCUMENT) values (9, 'JVBER');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DOCYID, STAV) values (801, 'ROZH', 9, null);
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DOCYID, STAV) values (802, 'ROZH', 9, 'S'))");
  const QString said = office.Run(FUchazec->MZavritSpisHrom);
  CHECK(said.contains("jejichž rozhodnutí ještě nebylo vypraveno: 1\nMám pokračovat"));
  CHECK(said.contains(
      "spisu: 1/3\n\nNepodáno žádostí - stav spisu je:\nUzavřený:  1\n\nNepodáno žádostí z důvodu chyb: 1"));
  CHECK(said.contains("(2a): Bez rozhodnutí a s nezastaveným přijímacím řízením (matriční studia)"));
  CHECK(office.House.Rows("select USPIS from PRIHLASKA order by UIDENT") == QStringList{ "K", "O", "U", "O" });
  CHECK(office.Run(FUchazec->MZavritSpis1, 801).endsWith("Stav spisu je \"K uzavření\""));

  // The service answers that the file exists, which must not turn the requested closure 'K' back
  // into 'O'; only the reopening command may do that.
  CHECK(office.Run(FUchazec->MOvereniExistSpis, 801) == "Spis existuje");
  CHECK(office.State(801) == "K");
  CHECK(office.Run(FUchazec->MOtevreniUzavrenehoSpisuU, 801).endsWith("Akce ukončena"));
  CHECK(office.State(801) == "O");
  office.Run(FUchazec->MOtevreniUzavrenehoSpisuU, 803);  // the service does not know it
  CHECK(office.State(803) == "U");

  // The window still holds the states it read before, so the commands must look at the current row
  // in the database before they write, or they would overwrite 'R'.
  office.House.Run(
      "update PRIHLASKA set USPIS = 'R' where UIDENT in (801, 803)");  // by a colleague, since the list was read
  CHECK(office.Run(FUchazec->MOvereniExistSpis, 801) == "Spis existuje");
  CHECK(office.Run(FUchazec->MOtevreniUzavrenehoSpisuU, 803).endsWith("Spis nebyl uzavřený"));
  CHECK(office.House.Rows("select USPIS from PRIHLASKA order by UIDENT") == QStringList{ "R", "O", "R", "O" });
  // Once a sent letter is recorded for 803, the command refused just above goes through and the
  // state becomes 'O'.
  office.House.Run("insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (803, 'ROZHOD', sysdate)");
  CHECK(office.Run(FUchazec->MOtevreniUzavrenehoSpisuU, 803).endsWith("Akce ukončena"));
  CHECK(office.State(803) == "O");
}

TEST_CASE("errors of an admission that block the closure of its file") {
  TestHouse house(kApplications);
  // Each row sets UVPR and what differs from the defaults, with the expected verdict. '90' blocks
  // by itself, but not with UDRUH 'C' or a stopped procedure; UPREZKUM 'A' makes the stopped one
  // block again. '20' with UPREZKUM 'A' blocks until UVPRPREZKUM gives a result.
  const std::pair<const char*, bool> cases[] = {
    { "UVPR = '10'", false },
    { "UVPR = '90'", true },
    { "UVPR = '20', UDROZH = null, UPLATBA = 'A'", true },
    { "UVPR = '90', UDRUH = 'C'", false },
    { "UVPR = '90', UZASTAVENEPRIJRIZ = 'A'", false },
    { "UVPR = '90', UZASTAVENEPRIJRIZ = 'A', UPREZKUM = 'A'", true },
    { "UVPR = '10', UDOPLNOVACI = 'A'", true },
    { "UVPR = '10', UPREZKUM = 'A'", true },
    { "UVPR = '20', UVPRDOPLNOVACI = 'A'", true },
    { "UVPR = '20', UPREZKUM = 'A'", true },
    { "UVPR = '20', UPREZKUM = 'A', UVPRPREZKUM = 'N'", false },
  };
  for (const auto& [values, blocks] : cases) {
    CAPTURE(values);
    // Puts the columns back in all applications, so no case inherits from the one before. UVPR is
    // missing here because every case sets it.
    house.Run(R"(update PRIHLASKA set UDROZH = date '2026-12-01', UDRUH = 'B', UPLATBA = 'N', UZASTAVENEPRIJRIZ = null,
                                      UDOPLNOVACI = 'N', UPREZKUM = 'N', UVPRDOPLNOVACI = 'X', UVPRPREZKUM = 'X')");
    house.Run(QString("update PRIHLASKA set ") + values);
    // Key 0 matches nothing and is there for the `or`: a condition put unbracketed before further
    // ones would return 801 even where it does not block.
    CHECK(ApplicationsWithBlockingErrors("UIDENT = 801 or UIDENT = 0") ==
          (blocks ? QStringList{ "801" } : QStringList()));
  }
  // The last case has left UPREZKUM 'A' in all rows, which together with '10' blocks 802. The
  // negative decision sent to 801 lifts the block there.
  house.Run(R"(
    update PRIHLASKA set UVPR = '10';
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI) values (801, 'ROZH', 'N', date '2026-12-02'))");
  CHECK(ApplicationsWithBlockingErrors("UIDENT < 803") == QStringList{ "802" });  // refused for his documents
}

// The filing office already has document 556 for this request, so the PDF must be added to it
// rather than start a document of its own. The new attachment therefore carries the number and
// document key of the request.
TEST_CASE("the PDF of a request joins the request's own document") {
  FilingOffice office;
  office.Run(FUchazec->MZalozeniSpisu, 801);
  office.Service.Receive("556", {}, "sken");
  office.House.Run(R"(insert into UZADOSTI (ID, UIDENT, TYP, CJZ, SPSLPODID, SPSLPODZDROJ)
                      values (41, 801, 'P', 'VQUZ/77/2026-1', '556', 'TmapEss'))");
  QTemporaryFile file(QDir::temp().filePath("XXXXXX.pdf"));
  REQUIRE(file.open());
  file.write(SamplePdf({ "odvolání" }));
  // Closing flushes the PDF to disk before it is read by name; the temporary file itself remains
  // until the object is destroyed.
  file.close();
  CHECK(StoreRequestPdfAsAttachment(FUchazec->QUchaVyber, { .FileName = file.fileName(),
                                                            .RequestId = "41",
                                                            .RequestType = "P",
                                                            .FilingOffice = { { "556", "TmapEss" }, "kod556" } }));
  CHECK(office.House.Rows("select UPPAPLIKACE, UPPNAZEVS, UPSPSLCJ, UPSPSLPODID from UPPRILOHA where UPZADOST = 41") ==
        QStringList{ "ODVROZ|zadost_P_801|VQUZ/77/2026-1|556" });
  CHECK(office.Service.Document("556")["Soubory"].contains("PRILOHA-90010-"));
}

// Letter 51 has a PDF and its application a file, so it can be filed and sent again. Letter 52
// belongs to 802, for which no file was founded, so the command for the list reports it and its
// number stays empty.
TEST_CASE("outgoing documents follow the application, and are filed from their tab") {
  FilingOffice office;
  office.Run(FUchazec->MZalozeniSpisu, 801);
  office.House.Run(R"(
    insert into DOCY (DOCID) values (61);
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DOCYID) values (51, 801, 'ROZH', 61);
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU) values (52, 802, 'ROZH'))");
  Change("update DOCY set DOCUMENT = :PDF where DOCID = 61",
         { { "PDF", QString(SamplePdf({ "rozhodnutí" }).toBase64()) } });
  FUchazec->NastavActivePage(FUchazec->tsPisemnosti);
  TFPisemnosti& documents = *FUchazec->FPisemnosti;
  CHECK(documents.Column("ID") == "51");
  office.Run(FUchazec->MSpisovaSluzba);
  REQUIRE(FUchazec->MZaraditPisemnostiDoSpisu.Enabled());
  CHECK(office.Run(FUchazec->MZaraditPisemnostiDoSpisu).endsWith("Akce ukončena"));
  CHECK(documents.Column("CJ") == office.Service.Document("PISEMNOST-90010-51")["CisloJednaci"]);
  // Sending again keeps the file's key and raises its version to 2, so the service does not gain a
  // second copy.
  CHECK(office.Run(FUchazec->MZnovuOdeslatPisemnost).endsWith("Písemnost byla úspěšně nahrána do spisovky."));
  CHECK(office.Service.StoredFile("PISEMNOST-90010-51FILE")["Verze"] == "2");

  CHECK(office.Run(FUchazec->MZaraditPisemnostiDoSpisuHrom).contains("802 - Adam Petr : nepodařilo se načíst spis"));
  LocateApplication(802);
  CHECK(documents.Column("ID") == "52");
  CHECK(documents.Column("CJ") == "");
  LocateApplication(803);
  CHECK_FALSE(documents.btnNahratPis.Enabled());
}
