/*
 * Stores, replaces, fetches and deletes the files of theses in a remote store over SOAP. The
 * public functions build the members of an operation and pass them to Call, which reads the
 * service's description for the address, sends the request and takes the head and body out of the
 * answer. Call throws when the exchange fails or the answer has the wrong shape, but a refusal in
 * a well-shaped answer is left to its callers, which judge the body by what their operation
 * returns. The public functions catch the Error, report it and return -1 or false.
 */
#include "domain/services/thesis_files.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QUrl>

#include "common/text/conversions.h"
#include "common/text/text_functions.h"
#include "common/text/text_recoding.h"
#include "domain/services/partner_failures.h"
#include "domain/services/partner_wait.h"
#include "domain/services/records_service/answer_status_and_log.h"
#include "domain/services/records_service/endpoints.h"
#include "platform/files/file_bytes.h"
#include "platform/web/xml_element.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// An answer may carry a whole file. Base64 writes three bytes as four characters, so a file of 60
// 000 000 bytes takes 80 000 000 of them.
constexpr qint64 kLongestDescription = 1 << 20, kLongestAnswer = 80'000'000;

struct Member {  // of the one parameter "input"
  QString Name, Type, Value;
};
using Members = QList<Member>;

Member Text(const char* name, const QString& value) { return { name, "string", value }; }

// Passes "-3" and "12.5", and sends " 7 " as "7"; an empty value or "1,5" throws. The members are
// built before Call starts, so a bad number stops the work before any exchange.
Member Decimal(const char* name, const QString& value) {
  static const QRegularExpression number(R"(^-?\d+(\.\d+)?$)");
  if (!value.trimmed().contains(number)) throw Error(QString("%1: '%2' není číslo.").arg(name, value));
  return { name, "decimal", value.trimmed() };
}

// A null parent gives null, so lookups can be nested without a test between them.
XmlElement* ChildNamed(const XmlElement* parent, const QString& element, const QString& name) {
  for (XmlElement* child : parent ? parent->Children() : std::vector<XmlElement*>()) {
    if (child->LocalName() == element && child->Attribute("name") == name) return child;
  }
  return nullptr;
}

struct Port {
  QString Address, Namespace;
};

// The service's description says where it listens. The password goes there only when that is the same server.
Port GetThesisFilePort() {
  if (RecordsServiceUrl.isEmpty()) throw Error("Není nastavena adresa úložiště souborů (PARINST.PISOAPURL).");
  const HttpAnswer answer =
      ExchangeWithPartner({ .Address = RecordsServiceUrl + "&wsdl", .Limit = kLongestDescription });
  if (answer.Status != 200) throw Error(StatusText(answer));
  const XmlDocument description = XmlDocument::Parse(answer.Body);
  const XmlElement* port = ChildNamed(ChildNamed(&description.Root(), "service", "wvWAVKY"), "port", "wvWAVKYPort");
  const XmlElement* address = FindChildNode(port, "address");
  if (!address) throw Error("Popis služby neuvádí port wvWAVKYPort.");
  const QString location = address->Attribute("location");
  // This must stay ahead of the request: Call gets the port first, and only then does RequestOf
  // write the login and password into the text.
  if (QUrl(location).host() != QUrl(RecordsServiceUrl).host())
    throw Error("Popis služby odkazuje na jiný server: " + QUrl(location).host());
  // A namespace from the settings wins over the one that the description names.
  return { location,
           DefaultIfEmpty(Settings().ThesisServiceNamespace, description.Root().Attribute("targetNamespace")) };
}

// The service speaks ISO 8859-1; other characters travel as references.
QByteArray Latin1Xml(const QString& xml) {
  QByteArray bytes;
  bytes.reserve(xml.size());
  // The letter with code 225 goes out as one byte, the one with code 345 as "&#345;". Going by
  // UCS-4 makes a single reference of a character that QString holds as two units.
  for (const uint code : xml.toUcs4())
    code < 0x100 ? bytes.append(char(code)) : bytes.append("&#" + QByteArray::number(code) + ';');
  return bytes;
}

// The declared encoding, the bytes made by Latin1Xml and the charset that Call sends must agree; a
// change of one needs the other two.
QByteArray RequestOf(const QString& operation, const Members& members, const QString& ownNamespace) {
  XmlDocument request("SOAP-ENV:Envelope");
  request.Prolog = R"(<?xml version="1.0" encoding="ISO-8859-1"?>)";
  request.Root().SetAttribute("xmlns:SOAP-ENV", kSoapNamespace);
  request.Root().SetAttribute("xmlns:xsd", "http://www.w3.org/2001/XMLSchema");
  request.Root().SetAttribute("xmlns:xsi", "http://www.w3.org/2001/XMLSchema-instance");
  XmlElement& body = request.Root().Add("SOAP-ENV:Body");
  body.SetAttribute("SOAP-ENV:encodingStyle", "http://schemas.xmlsoap.org/soap/encoding/");
  XmlElement& call = body.Add("NS1:" + operation);
  call.SetAttribute("xmlns:NS1", ownNamespace);
  XmlElement& input = call.Add("input");
  input.SetAttribute("xsi:type", "NS1:" + operation + "Input");
  // The login and password, joined by a colon, always come before the operation's own members.
  for (const Member& member :
       Members{ Text("authString", RecordsServiceLogin + ':' + RecordsServicePassword) } + members) {
    XmlElement& element = input.Add(member.Name);
    element.SetAttribute("xsi:type", "xsd:" + member.Type);
    element.SetText(member.Value);
  }
  return Latin1Xml(request.ToText());
}

// A state that reports a failure does not throw by itself. A caller that finds the body unfit
// calls Refuse, which throws the service's description or a general sentence when there is none.
struct Result {
  QString Body;
  QString StateCode, State;  // of its head, with the texts of its messages
  [[noreturn]] void Refuse() const { throw Error(DefaultIfEmpty(State, "Služba požadavek neprovedla.")); }
};

Result Call(const QString& operation, const Members& members) {
  const Port port = GetThesisFilePort();
  // Keeps the scheme, host and port of the described address and puts a fixed path and query after
  // them; the request itself still goes to the full address.
  const QString action = QUrl(port.Address).toString(QUrl::RemovePath | QUrl::RemoveQuery) +
                         "/webapps/testing/ws.php?service=kvalifikacni_prace&" + operation;
  const HttpAnswer http = ExchangeWithPartner({ .Address = port.Address,
                                                .Body = RequestOf(operation, members, port.Namespace),
                                                .ContentType = "text/xml; charset=ISO-8859-1",
                                                .Headers = { { "SOAPAction", '"' + action + '"' } },
                                                .Limit = kLongestAnswer });
  const SpslAnswer answer = ParseSpslStatus(http.Body);
  const XmlElement* body = FindSoapElement(answer, {});
  // Tested before the HTTP status, because SOAP 1.1 sends a fault with status 500 and the fault's
  // own text would otherwise be lost.
  if (FindChildNode(body, "Fault")) throw Error(answer.ErrorText);
  if (http.Status != 200) throw Error(StatusText(http));
  // Goes by position, the first child of the body's first child, so the names of these two
  // elements do not matter. A wrong shape shows in the missing head below.
  const XmlElement* returned = ChildAt(ChildAt(body, 0), 0);
  const XmlElement* head = FindChildNode(returned, "resultHead");
  if (!head) throw Error(DefaultIfEmpty(answer.ErrorText, "Odpověď nemá očekávaný tvar."));
  Result result{ ChildText(returned, "resultBody").trimmed(), ChildText(head, "resultStateCode"),
                 ChildText(head, "resultStateDesc") };
  // The loop ends at the first index without a message. The texts follow the description on lines
  // of their own, so Refuse shows them with it.
  for (size_t index = 0; const XmlElement* message = ChildAt(FindChildNode(head, "debugMessages"), index); ++index)
    result.State += "\r\n" + ChildText(message, "msgDesc");
  return result;
}

Members FileMembers(const ThesisFile& file, const QString& documentName) {
  // Where the platform does not take a backslash for a separator, fileName() leaves a Windows path
  // whole; the last section then cuts "C:\x\a.pdf" to "a.pdf".
  const QString name = QFileInfo(file.Path).fileName().section('\\', -1);
  return { Decimal("idPrace", file.WorkId),
           Text("typPrace", file.WorkType),
           Decimal("cisloOsobyAutora", file.AuthorNumber),
           Text("jmenoAutora", file.AuthorName),
           Text("nazevDokumentu", documentName),
           Text("typDokumentu", file.DocumentType),
           Text("nazevSouboru", name),
           Text("mimeType", GetMimeTypeForFile(name)),
           { "binarniData", "base64Binary", LoadFile(file.Path).toBase64() } };
}

// An identifier must be above 0. An empty body or one that is no number becomes 0 in toInt, so it
// is refused as well.
int IdOf(const Result& result) {
  if (result.Body.toInt() <= 0) result.Refuse();
  return result.Body.toInt();
}

}  // namespace

int CreateThesisFile(const ThesisFile& file) {
  // An empty file is turned away before any exchange. A path that is no file passes this test and
  // is left to LoadFile.
  if (QFileInfo(file.Path).isFile() && QFileInfo(file.Path).size() == 0) {
    ShowMsg("Soubor má nulovou velikost.");
    return -1;
  }
  try {
    return IdOf(Call("createFile", FileMembers(file, RecodeText(Recoding::Latin2Codes, file.DocumentName))));
  } catch (const Error& error) {
    ReportPartnerFailure("Chyba ukládání pomocí SOAP: " + error.Text, "createFile");
    return -1;
  }
}

int UpdateThesisFile(const QString& centralFileId, const ThesisFile& file) {
  try {
    // The members are those of createFile with the identifier of the stored file added at the end.
    return IdOf(
        Call("updateFile", FileMembers(file, file.DocumentName) << Decimal("centralniIdSouboru", centralFileId)));
  } catch (const Error& error) {
    ReportPartnerFailure("Chyba updatu pomocí SOAP: " + error.Text, "updateFile");
    return -1;
  }
}

bool RetrieveThesisFile(const QString& centralFileId, const QString& path) {
  try {
    const Result result = Call("retrieveFile", { Decimal("centralniIdSouboru", centralFileId) });
    // An empty body is a refusal only when the state code is not 0. With code 0 it stands for an
    // empty file, which is then written.
    if (result.Body.isEmpty() && result.StateCode.toDouble() != 0) result.Refuse();
    SaveFile(path, QByteArray::fromBase64(result.Body.toLatin1()));
    return true;
  } catch (const Error& error) {
    ReportPartnerFailure("Chyba načítání pomocí SOAP: " + error.Text, "retrieveFile");
    return false;
  }
}

bool DeleteThesisFile(const QString& centralFileId) {
  try {
    const Result result = Call("deleteFile", { Decimal("centralniIdSouboru", centralFileId) });
    // Both spellings of true in XML Schema are accepted; another body, even an empty one, is a
    // refusal.
    if (result.Body != "true" && result.Body != "1") result.Refuse();
    return true;
  } catch (const Error& error) {
    ReportPartnerFailure("Chyba delete pomocí SOAP: " + error.Text, "deleteFile");
    return false;
  }
}
