/*
 * Keeps files in a folder, named by their numeric ids, and lets a SOAP client create, read,
 * replace and delete them. Answer gives the service's description to a GET and passes the rest
 * through AnswerSoap, where the action and the login are checked before Work acts on the folder.
 * Refusals of the data come back as result codes, while a bad login or an unknown operation
 * becomes a SOAP fault.
 */
#include "thesis_file_service.h"

#include "platform/files/file_bytes.h"
#include "soap_answers.h"

// The state and the body are inserted unescaped, so they must be valid markup already.
static QString Result(int code, const QString& state, const QString& body) {
  return Tagged("resultHead", Tagged("resultStateCode", QString::number(code)) + Tagged("resultStateDesc", state)) +
         Tagged("resultBody", body);
}

static QString Work(const QString& operation, const XmlElement* input, const QDir& folder) {
  int id = TextAt(input, { "centralniIdSouboru" }).toInt();
  if (operation == "createFile") {
    // A new file gets the number after the highest in use: files 1, 2 and 7 give 8. A higher id
    // sent by the client raises the start, and a name that is not a number counts as 0.
    for (const QString& name : folder.entryList(QDir::Files)) id = std::max(id, name.toInt());
    ++id;
  } else if (!folder.exists(QString::number(id))) {
    // Tested before the operation's name, so an unknown operation on a missing file also gets code
    // 2 instead of a fault.
    return Result(2, "Soubor neexistuje.", {});
  }
  const QString path = folder.filePath(QString::number(id));
  if (operation == "retrieveFile") return Result(0, "OK", LoadFile(path).toBase64());
  if (operation == "deleteFile") return Result(0, "OK", QFile::remove(path) ? "true" : "false");
  if (operation != "createFile" && operation != "updateFile") throw Error("Neznámá operace " + operation);
  const QString name = TextAt(input, { "nazevSouboru" });
  // The name and the thesis are required but not kept, as the file is stored under its id. The
  // body "-1" stands where the id would be.
  if (name.isEmpty() || name.contains('/') || TextAt(input, { "idPrace" }).isEmpty())
    return Result(3, "Neplatné údaje souboru.", "-1");
  // For an update the path is that of the existing file, so its content is replaced and the id
  // stays.
  SaveFile(path, QByteArray::fromBase64(TextAt(input, { "binarniData" }).toLatin1()));
  return Result(0, "OK", QString::number(id));
}

// ownFolder_ is declared before folder_ and therefore exists when its path is taken here.
ThesisFileStandIn::ThesisFileStandIn(const QString& folder) : folder_(folder.isEmpty() ? ownFolder_.path() : folder) {
  QDir().mkpath(folder_);
}

PartnerAnswer ThesisFileStandIn::Answer(const PartnerRequest& request) {
  if (request.Method == "GET" && request.Target.endsWith("&wsdl")) {
    const QString port = "<soap:address location=\"" + XmlAttribute(Location.isEmpty() ? Address() : Location) + "\"/>";
    return { .Body = Tagged("definitions targetNamespace=\"urn:wvWAVKY\"",
                            Tagged("service name=\"wvWAVKY\"", Tagged("port name=\"wvWAVKYPort\"", port)))
                         .toUtf8(),
             .ContentType = "text/xml" };
  }
  return AnswerSoap(request, [&](const SoapCall& call) {
    const QString operation = call.Operation.LocalName();
    const XmlElement* input = call.Operation.Child("input");
    // The header's value is itself in quotes, so for createFile it must end with &createFile and a
    // closing quote.
    if (!request.Header("SOAPAction").endsWith('&' + operation + '"')) throw Error("Neznámá akce.");
    // Login and password arrive as one text joined by a colon.
    if (TextAt(input, { "authString" }) != QString(kLogin) + ':' + kPassword)
      throw Error("Neplatné přihlašovací údaje.");
    return Tagged("ns1:" + operation + "Response", Tagged("return", Work(operation, input, folder_)));
  });
}

static const DemoPartner demo("thesis files", [](PartnerSetup& setup) -> std::shared_ptr<Partner> {
  const auto service = std::make_shared<ThesisFileStandIn>(setup.Folder + "/thesis-files");
  setup.Installation.insert({ { "PISOAPURL", service->Address() },
                              { "PISOAPLOGIN", ThesisFileStandIn::kLogin },
                              { "PISOAPHESLO", ThesisFileStandIn::kPassword } });
  // Shares ownership of the whole service while pointing to its server, so the folder's path stays
  // valid for later requests.
  return { service, &service->Server };
});
