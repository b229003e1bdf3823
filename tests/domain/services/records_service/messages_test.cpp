#include <QRegularExpression>

#include "domain/services/records_service/dispatch_types.h"
#include "domain/services/records_service/document_operations.h"
#include "domain/services/records_service/endpoints.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "records_service_in_use.h"
#include "shown_messages.h"
#include "test_files.h"

// Unfolds the shorthand of an expected body by running the replacements in list order over the
// whole text. The opening bracket is left alone after "!" or "A", which spares both brackets of
// "<![CDATA[", and the closing one counts only at the very end of the text, which spares "]]>".
static QString Expanded(QString text) {
  const std::pair<const char*, const char*> forms[] = {
    { R"((?<![!A])\[)", R"(<v:UdalostiRequest TO><v:Udalosti>)" },
    { R"(\]$)", "</v:Udalosti></v:UdalostiRequest>" },
    { " TO>", R"( Zdroj="Tevor" Cil="TmapEss">)" },
    { "SUBJECT",
      "<v:Subjekt>id(S1,TmapTestSubjekt)<v:TypSubjektu>Fyzicka</v:TypSubjektu><v:Jmeno>Adam</v:Jmeno>"
      "<v:Prijmeni>Vzorný</v:Prijmeni><v:TitulPred>Bc.</v:TitulPred><v:TitulZa></v:TitulZa></v:Subjekt>" },
    { "POSTAL",
      "<v:AdresaPostovni>id(APS1,TmapTestAdresa)<v:Obec>Zkušebov</v:Obec><v:Ulice> </v:Ulice>"
      "<v:PopisneCislo>11</v:PopisneCislo><v:Psc>90010</v:Psc><v:Zeme>203</v:Zeme></v:AdresaPostovni>" },
    { R"(id\((\w+),(\w+)\))",
      R"(<v:Identifikator><v:HodnotaID>\1</v:HodnotaID><v:ZdrojID>\2</v:ZdrojID></v:Identifikator>)" },
    { R"(by\(([^)]+)\))",
      R"(<v:Autorizace><v:provedlKdo>\1</v:provedlKdo><v:provedlKdy>2026-12-21T10:00:00</v:provedlKdy></v:Autorizace>)" },
  };
  // The order of the table matters, because later forms work on what earlier ones produced. "["
  // leaves " TO>" behind for the third form, and SUBJECT and POSTAL bring in id(...), so
  // id(S1,TmapTestSubjekt) still becomes an identifier with S1 as value and TmapTestSubjekt as
  // source.
  for (const auto& [form, markup] : forms) text.replace(QRegularExpression(form), markup);
  return text;
}

// A word as kind picks one of the document operations with fixed arguments and ignores the values.
// Anything else is read as a number and cast to SpslKind, and as toInt gives 0 for text, a
// misspelt word would be sent as kind 0.
static void Send(const QString& kind, const QStringList& values) {
  const SpslActing acting{ .Ident = "1" };
  const SpslFileLink link{ .Document = { "D", "0" }, .File = { "F", "1" } };
  if (kind == "document") {
    CreateSpslDocument({ .DocumentType = "ROZHOD",
                         .Title = "S1 - Výzva: č. 1",
                         .DocumentId = "D",
                         .Incoming = true,
                         .Ident = "1",
                         .CreatedAt = Clock() });
  } else if (kind == "upload") {
    UploadSpslFile(acting,
                   { .File = link.File, .Name = "Výzva \"1\"", .Extension = "PDF", .Content = "č", .Encode = true });
  } else if (kind == "version") {
    // "QQ==" is already Base64, for the letter A, and Encode stays unset, whereas the upload above
    // hands over a raw letter with Encode on.
    UploadSpslFile(acting, { .File = link.File, .Content = "QQ==", .NewVersion = true });
  } else if (kind == "attach") {
    AttachFileToSpslDocument(acting, link);
  } else if (kind == "remove") {
    RemoveFileFromSpslDocument(acting, link);
  } else {
    // Only Params come from the heading. The envelope key and item kind are the same for each
    // numbered kind, so expected bodies that show them must use these values.
    SendSpslRequest(
        { .Kind = SpslKind(kind.toInt()), .Params = values, .EnvelopeKey = "7", .EnvelopeItemKind = "obálka 7" });
  }
}

TEST_CASE("records service: every message is what the service expects, to the byte") {
  TestHouse house(R"(
    update REFERENT set SPISOIDOS = '77', SPISUID = 'u1' where KOD = 'REFP';
    update PARAMS set PAZPRACOVATELESSREF = 'A';
    update FAK set IDORG = '10' where KOD = '90010';
    update USTAV set SPISIDORG = '55' where KOD = 'INF';
    update TPISEMNOSTI set SZSPSL = 'D/7', DOCSPSL = 'ODV' where KOD = 'ROZHOD';
    update OSOBA set OTITUL = 'Bc.', OULICE = null where OIDENT = 1000001;
    insert into DORUCOVANI (ID, TYPSOUBORU, SPSLPODID, SPSLPODZDROJ) values (51, 'ROZHOD', 'POD', 'TmapEss'))");
  RecordsServiceInUse service(house);
  service.Receive("P1", {}, "x");
  // Matches a line that holds either one lone tag or one whole element with plain text or CDATA
  // inside. The back reference \2 demands that the closing name equals the opening one.
  const QRegularExpression oneTagOrElement(R"(^(<[^<>]+>|<([\w:]+)>([^<>]*|<!\[CDATA\[.*\]\]>)</\2>)$)");
  QSet<int> kinds;
  for (const QString& block :
       QString(LoadFile(TestFile("domain/services/records_service/messages.txt"))).split("\n\n")) {
    if (block.startsWith('#')) continue;
    QString head = block.section('\n', 0, 0);
    CAPTURE(head);
    const QString kind = head.section(':', 0, 0);
    // WHO stands for twelve values that agree with the person and address in SUBJECT and POSTAL,
    // so both sides must be changed together. Everything after the first ": " is taken, so a value
    // may itself contain a colon and a space. The replacement alters head in place, which is why
    // kind is read before it.
    Send(kind, head.replace("WHO", "Adam|Vzorný|Bc.||Zkušebov| |11||90010|203|box|text").section(": ", 1).split('|'));
    kinds << kind.toInt();

    const QString request = service.LastRequest();
    const bool student = QStringList{ "13", "14", "15", "18", "20", "29" }.contains(kind);
    // The prefix deliberately ends inside the attribute value, and the closing quote comes with
    // the expected envelope below. Among the student kinds only 18 binds tns to the real
    // namespace, the other five bind it to the literal text "tns".
    const QString prefix = !student ? "v=\"" + kErmsNamespace : kind == "18" ? "tns=\"" + kErmsNamespace : "tns=\"tns";
    CHECK(service.Server.Requests().back().Path() ==
          (student ? "/ost/posta/plugins/vq/interface/student/" : "/ost/posta/interface/BP/"));
    REQUIRE(request.endsWith("\r\n"));
    // The final line break is cut off first, as split would otherwise yield an empty last line
    // that matches no tag.
    const QStringList lines = request.chopped(2).split("\r\n");
    CHECK(lines.filter(oneTagOrElement) == lines);
    // Line breaks are dropped on both sides, so messages.txt may wrap a body wherever it likes.
    // The layout itself is covered by the check on single lines above.
    CHECK(lines.join("") ==
          "<soapenv:Envelope xmlns:soapenv=\"http://schemas.xmlsoap.org/soap/envelope/\" xmlns:" + prefix +
              "\"><soapenv:Header><ns4:Security SOAP-ENV:mustUnderstand=\"1\"><ns4:UsernameToken>"
              "<ns4:Username>tevor</ns4:Username><ns4:Password><![CDATA[Spis&heslo<1>]]></ns4:Password>"
              "</ns4:UsernameToken></ns4:Security></soapenv:Header><soapenv:Body>" +
              Expanded(block.section('\n', 1).remove('\n')) + "</soapenv:Body></soapenv:Envelope>");
  }
  // A set counts each number once however many blocks use it, and all word headings share the
  // entry 0. A kind whose last block is removed therefore makes this fail.
  CHECK(kinds.size() == 30);
}

// Each row gives the kind, its values and the exact error text. split keeps empty fields, so
// "D|Z||" yields four values with two empty ones at the end, and the date in the last row is the
// second of eight.
TEST_CASE("records service: a message that cannot be composed is not sent") {
  TestHouse house;
  RecordsServiceInUse service(house);
  const std::tuple<SpslKind, QString, QString> cases[] = {
    { SpslKind::Settlement, "D|Z", "Chyba zpracování DokumentVyrizeni: Zpráva nemá všechny potřebné údaje." },
    { SpslKind::ReturnDocument, "D|Z||", "Chyba zpracování DokumentVraceni: Zpráva nemá všechny potřebné údaje." },
    { SpslKind::FindDataBox, "FO|", "Chyba zpracování FindDataBox: Zpráva nemá všechny potřebné údaje." },
    { SpslKind::LegalForce, "|zítra||||D||1", "Chyba zpracování DatumPM: 'zítra' není platné datum a čas." },
  };
  for (const auto& [kind, values, text] : cases) {
    const SpslAnswer answer = SendSpslRequest({ .Kind = kind, .Params = values.split('|') });
    CHECK_FALSE(answer.Ok);
    CHECK(answer.ErrorText == text);
  }
  // Unlike a failed exchange, which leaves a row in WLOG, a message refused while being composed
  // leaves neither a request nor a log row.
  CHECK(service.Server.Requests().empty());
  CHECK(house.Value("select count(*) from WLOG") == "0");
}

TEST_CASE("dispatch types: codes and numbers lead to each other") {
  // The round trip also proves that the seventeen default codes differ from each other, since two
  // equal ones could not both lead back to their own number.
  for (int number = 1; number <= 17; ++number) CHECK(FindTypVypraveni(GetTypVypraveni(number)) == number);
  CHECK(GetTypVypraveni(14, DispatchForm::BaseCode) == "C");
  CHECK(GetTypVypraveni(-1, DispatchForm::Text) == "A - automatická volba typu vypravení");
  CHECK(GetTypVypraveni(18) == "");
  // An unknown code gives 0, which lies outside 1 to 17. "A" counts as unknown although the text
  // for -1 begins with it, so the automatic choice cannot be found by its letter.
  for (const char* unknown : { "A", "pd", "" }) CHECK(FindTypVypraveni(unknown) == 0);
}
