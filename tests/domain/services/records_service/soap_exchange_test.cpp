/*
 * Drives the exchange with the records service through failing, malformed and untrusted partners
 * and checks what the caller, the user and the log each get to see. Most cases send the same small
 * list request through AskList, and failures are then read from WLOG by TakeLoggedFailure, which
 * empties the table for the next round. The later cases look at where the password may go, at the
 * log files of both sides, and at which events run while a partner keeps the program waiting.
 */
#include "domain/services/records_service/soap_exchange.h"

#include <QCoreApplication>

#include "../../../../workshop/partners/soap_answers.h"
#include "../../../../workshop/partners/web_application.h"
#include "domain/services/records_service/document_operations.h"
#include "domain/services/records_service/endpoints.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/forms.h"
#include "records_service_in_use.h"
#include "shown_messages.h"
#include "test_files.h"

// The list request is the convenient probe, because its answer counts as good even when it carries
// no status.
static SpslAnswer AskList() {
  return SendSpslRequest(
      { .Kind = SpslKind::AssignedList, .PersonName = "Černá Eva", .Params = { "5", "", "1", "1" } });
}

// Reads a serialised record as its viewer does; false when a length or a count is wrong.
static bool SkipSerialised(const QByteArray& record, qsizetype& at) {
  const char kind = record.at(at);
  // An integer such as i:5; ends at the semicolon, while strings and arrays give their length up
  // to a second colon. After that, at stands behind the semicolon, or behind the opening quote or
  // brace.
  const qsizetype end = record.indexOf(kind == 'i' ? ';' : ':', at + 2);
  const qsizetype number = record.mid(at + 2, end - at - 2).toLongLong();
  at = end + (kind == 'i' ? 1 : 2);
  // For s:3:"abc"; the position is 5 at this point, moves on to 10, and the two bytes from 8 must
  // be the closing quote and semicolon. Lengths count bytes of UTF-8, not characters, so an
  // accented letter counts as two.
  if (kind == 's') return record.mid((at += number + 2) - 2, 2) == "\";";
  // An array of n entries holds n keys and n values, hence twice the number of items, each skipped
  // by the same function. Running out of bytes is tested first, as reading the kind past the end
  // is not allowed.
  for (qsizetype item = 0; kind == 'a' && item < 2 * number; ++item) {
    if (at >= record.size() || !SkipSerialised(record, at)) return false;
  }
  return kind == 'i' || record.mid(at++, 1) == "}";
}

// Expects exactly one row in WLOG, checks its record and returns its text. Deleting the row
// afterwards is what lets the caller use it again in a loop, where a leftover row would stop the
// next round.
static QString TakeLoggedFailure(TestHouse& house) {
  REQUIRE(house.Value("select count(*) from WLOG") == "1");
  const QByteArray record = house.Value("select LGTXT3 from WLOG").toUtf8();
  qsizetype at = 0;
  // Reading must end exactly at the last byte, so surplus text after a well-formed record fails as
  // well.
  CHECK((SkipSerialised(record, at) && at == record.size()));
  CHECK_FALSE(record.contains("heslo"));
  const QString text =
      house.Value("select LGTXT1 from WLOG where LGTYP = 'EXE' and LGLEVEL = 400 and LGLOGIN = 'L4::REFERENT'");
  house.Run("delete from WLOG");
  return text;
}

TEST_CASE("records service: without a sound answer the message is posted once more, and then it has failed") {
  TestHouse house;
  RecordsServiceInUse service(house);
  const QString line = "Chyba při odeslání požadavku do SPSL: ";
  // The last value says whether the user is told. Faults in which the server still answered are
  // only logged, while a time-out, a hang-up or a broken connection is also shown. Broken has an
  // empty reason, so its wording is left open here.
  const std::tuple<PartnerFault, QString, bool> cases[] = {
    { PartnerFault::ServerError, "Spisová služba odpověděla stavem 500", false },
    { PartnerFault::ErrorPage, "Prázdný soubor (", false },
    { PartnerFault::Empty, "Prázdný soubor", false },
    { PartnerFault::Cut, "Prázdný soubor (Chybné XML", false },
    { PartnerFault::TimeOut, "Server 127.0.0.1 neodpověděl včas.", true },
    { PartnerFault::HangUp, "Server 127.0.0.1 ukončil spojení", true },
    { PartnerFault::Broken, "", true },
  };
  for (const auto& [fault, reason, shown] : cases) {
    ShownMessages said;
    const size_t before = service.Server.Requests().size();
    service.Server.Fail(fault);
    const SpslAnswer answer = AskList();
    INFO(answer.ErrorText);
    CHECK_FALSE(answer.Ok);
    CHECK(answer.ErrorText.startsWith(reason));
    // The fault holds for both attempts, so one call must cost exactly two requests, no more.
    CHECK(service.Server.Requests().size() == before + 2);
    CHECK(QString::fromStdString(said.Take()) == (shown ? line + answer.ErrorText : ""));
    CHECK(TakeLoggedFailure(house).startsWith("[SPSL] Error - " + reason));

    // Now only the first attempt fails and the second must succeed without a word to the user. A
    // log row left by this recovery would show up in the next round, where exactly one row is
    // required.
    service.Server.Fail(fault, 1);
    CHECK(AskList().Ok);
    CHECK(said.Take() == "");
  }
}

TEST_CASE("records service: hostile and odd answers") {
  TestHouse house;
  RecordsServiceInUse service(house);
  QByteArray body;
  // The handler holds body by reference, so each assignment below changes what the next request is
  // answered with.
  Partner odd([&](const PartnerRequest&) { return PartnerAnswer{ .Body = body, .ContentType = "text/xml" }; });
  // Both addresses lead to the same partner, so it is reached whichever of the two the exchange
  // picks.
  SettingsForTests().SpslTestBase = SettingsForTests().SpslProductionBase = odd.Address();
  // The tags are written in odd case and with an undeclared prefix on purpose, and the statuses
  // inside must still be found.
  const auto soap = [](const QByteArray& inside) { return "<s:envelope><s:BODY>" + inside + "</s:BODY></s:envelope>"; };
  // The rows cover a SOAP fault, a nested status in the older form, a status with lower-case
  // names, a web page, XML with its own entities and a body of 100 MiB (100 << 20 bytes). In the
  // logged text of the first, apostrophes have become double quotes and the "#" is gone.
  const std::pair<QByteArray, QString> failures[] = {
    { soap("<s:Fault><faultcode>s:Server</faultcode><faultstring>'Ne' #1</faultstring></s:Fault><r/>"),
      "s:Server - \"Ne\" 1" },
    { soap("<r><x><Zprava><Kod>7</Kod><Popis>Starý tvar</Popis></Zprava></x></r>"), "7 - Starý tvar" },
    { soap("<r><OperaceStatus><kod>1000</kod><popis>Už je</popis></OperaceStatus></r>"), "1000 - Už je" },
    { "<html><body>Přihlaste se</body></html>", "Error - Prázdný soubor (Odpověď není zprávou SOAP.)" },
    { "<!DOCTYPE a [<!ENTITY x SYSTEM 'file:///etc/passwd'><!ENTITY y '&x;&x;'>]>" + soap("&y;"),
      "Error - Prázdný soubor (XML s vlastními definicemi se nečte.)" },
    { soap(QByteArray(100 << 20, ' ')), "Error - Odpověď serveru 127.0.0.1 je příliš dlouhá." },
  };
  ShownMessages said;
  for (const auto& [answer, logged] : failures) {
    body = answer;
    CHECK_FALSE(AskList().Ok);
    // The 7 is the length of "[SPSL] ", so the comparison covers the prefix and the expected text
    // and ignores whatever follows.
    CHECK(TakeLoggedFailure(house).left(7 + logged.size()) == "[SPSL] " + logged);
  }
  body = soap("<r/>");
  CHECK(AskList().Ok);  // only the list may come without a status
  CHECK(SendSpslRequest({ .Kind = SpslKind::ReturnDocument, .Params = { "D", "Z" } }).ErrorText ==
        "Odpověď spisové služby neuvádí stav.");
}

TEST_CASE("records service: the password goes only where it may") {
  TestHouse house;
  RecordsServiceInUse service(house);
  ShownMessages said;
  OrganisationSettings& settings = SettingsForTests();
  // This partner speaks TLS with a certificate the client has no reason to trust. The second
  // argument is the certificate file and the third its passphrase.
  const Partner stranger([](const PartnerRequest&) { return PartnerAnswer(); }, TestFile("platform/web/service.pfx"),
                         "heslo");
  const std::pair<QString, QString> cases[] = {
    { "", "Chyba zpracování PrideleneSeznamRequest: Není nastavena adresa spisové služby (nastavení SpslTestBase)." },
    { "http://spisovka.invalid", "Adresa spisovka.invalid nezačíná https" },
    { stranger.Address(), "Serveru 127.0.0.1 nelze věřit" },
    { "insecure+" + service.Server.Address(), "OK" },
  };
  // Makes the exchange use SpslTestBase, the setting that the loop changes and that the first
  // expected error names.
  IsTestDbHost = true;  // from the first message on
  for (const auto& [address, text] : cases) {
    settings.SpslTestBase = address;
    // A successful answer has "OK" as its text, so one comparison of beginnings serves both the
    // refusals and the last row.
    CHECK(AskList().ErrorText.left(text.size()) == text);
  }
  // The connection must be given up during the handshake, before any request with a password in it
  // is sent.
  CHECK(stranger.Requests().empty());
  settings.SpslDefaultPassword = "jiné";
  CHECK(AskList().ErrorText == "Neplatné přihlašovací údaje.");

  house.Run("insert into MOTD (MID, MTEXT, MMODULY, MFAKULTA) values (900, 'Odstávka', 'spisovka;', '90000')");
  CHECK(AskList().ErrorText.contains("Odstávka"));
  // Three calls were aimed at this server and two arrived. The announced outage stops its message
  // before posting, and a refused password is not tried a second time.
  CHECK(service.Server.Requests().size() == 2);
}

TEST_CASE("records service: both sides are logged in a private folder and handed over, without the password") {
  TestHouse house;
  RecordsServiceInUse service(house);
  WebApplicationStandIn web(house.File());
  const QString documents = house.Value("select count(*) from DOCY");
  // The first attempt gets an empty answer, so the answer that is kept belongs to the second one.
  // This is where the "-2" in the expected file name comes from.
  service.Server.Fail(PartnerFault::Empty, 1);
  // The name carries an accent and "../" to show that neither survives in the file name, where it
  // becomes "Cerna Eva" and cannot lead out of the folder. The content is Base64 for "PDFPDF".
  REQUIRE(UploadSpslFile({ .PersonName = "Černá ../Eva" }, { .File = { "F", "1" }, .Name = "a", .Content = "UERGUERG" })
              .Ok);

  const QString logs = service.Logs.path() + "/STUDENT/LOG";
  CHECK_FALSE(QFileInfo(logs).permissions().testAnyFlags(QFile::ReadGroup | QFile::ReadOther | QFile::ExeGroup |
                                                         QFile::ExeOther));
  const QString name = "S_20261221_100000-000_Cerna Eva_soap_SouborZalozeni";
  // The whole listing is compared, so the empty first answer must not leave a file of its own.
  REQUIRE(QDir(logs + "/20261221").entryList(QDir::Files) == QStringList{ name + ".xml", name + "_navrat-2.xml" });
  const QByteArray request = LoadFile(logs + "/20261221/" + name + ".xml");
  const QByteArray handedOver = web.Stored("7001");
  // The file on disk masks the password but keeps the document's content, while the copy handed to
  // the web application has a placeholder instead of the content.
  CHECK((request.contains("<ns4:Password>********</ns4:Password>") && request.contains("UERGUERG")));
  CHECK((handedOver.contains("zde bylo nactene PDF") && handedOver.contains("Response:") &&
         !handedOver.contains("UERGUERG")));
  CHECK_FALSE((request + handedOver).contains("heslo"));
  // Handing over must add no row to DOCY and leave none behind in XPOMTAB.
  CHECK(house.Value("select count(*) from DOCY") == documents);
  CHECK(house.Value("select count(*) from XPOMTAB") == "0");
}

TEST_CASE("while a partner is slow, windows are painted, but no timer and no queued work runs") {
  // Declared before the house so that it outlives it, because the queued work holds a reference to
  // it.
  bool queued = false;
  TestHouse house;
  // Atomic because the partner waits on it in a thread of its own while the main thread sets it.
  // The answer comes only after the posted call has run, so an exchange that blocked without
  // handling such events would never get it.
  std::atomic<bool> woken = false;
  Partner slow([&](const PartnerRequest&) {
    while (!woken) std::this_thread::yield();
    return PartnerAnswer();
  });
  TTimer timer("timer", nullptr);
  timer.OnTimer = [](TComponent*) { FAIL_CHECK("a timer ran"); };
  timer.SetInterval(1);
  timer.SetEnabled(true);
  Later([&] { queued = true; });
  // Is posted as a window's wish to be painted is.
  QMetaObject::invokeMethod(
      QCoreApplication::instance(), [&] { woken = true; }, Qt::QueuedConnection);
  CHECK(ExchangeWithPartner({ .Address = slow.Address() }).Status == 200);
  // Checked straight after the exchange, before anything else could run the queue.
  CHECK_FALSE(queued);
}
