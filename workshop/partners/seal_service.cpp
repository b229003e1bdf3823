/*
 * Seals PDF files with a local certificate and reports whether a PDF carries a signature. Answer
 * checks the account, the method and the path, then hands a SOAP request to Seal or a JSON request
 * to Verify; both use the same certificate, one to sign and the other to name the signer. While
 * the object lives, the settings of the process are replaced by ones that lead to its server, and
 * Describe writes the same values into a demo setup.
 */
#include "seal_service.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "platform/desktop/processes.h"
#include "platform/files/file_bytes.h"
#include "platform/pdf/pdf_document.h"
#include "platform/pdf/pdfa_conversion.h"
#include "platform/web/xml_element.h"
#include "shell/organisation_settings.h"

static const QString kPassword = "zkouska", kNamespace = "http://pecet.test/signer/v1";

// The settings are copied into putBack_ before the body changes them; copying later would save the
// changed ones. Server is declared after the other members, so it starts when the certificate is
// loaded, and its address is ready for the body. The normal and the test settings lead to the same
// server.
SealStandIn::SealStandIn(const QString& keyFile, const QString& password)
    : certificate_(Certificate::FromKeyFile(keyFile, password)),
      putBack_([before = Settings()] { SettingsForTests() = before; }) {
  OrganisationSettings& settings = SettingsForTests();
  settings.SealAddress = settings.SealTestAddress = Server.Address("/seal");
  settings.SealVerifyAddress = settings.SealVerifyTestAddress = Server.Address("/verify");
  settings.SealPassword = settings.SealTestPassword = kPassword;
  settings.SealKeyNamespace = kNamespace;
}

// Puts the whole copy back, so other changes made to these settings during the object's life are
// lost as well.
SealStandIn::~SealStandIn() { putBack_(); }

void SealStandIn::Describe(PartnerSetup& setup) const {
  // The empty set gives the keys SealAddress and SealVerifyAddress, the other one SealTestAddress
  // and SealVerifyTestAddress.
  for (const QString set : { "", "Test" }) {
    setup.Settings["Seal" + set + "Address"] = Server.Address("/seal");
    setup.Settings["SealVerify" + set + "Address"] = Server.Address("/verify");
    setup.Secrets["Seal" + set + "Password"] = kPassword;
  }
  setup.Settings["SealKeyNamespace"] = kNamespace;
}

PartnerAnswer SealStandIn::Answer(const PartnerRequest& request) const {
  // Two accounts share one password, and either may use both services.
  if (!request.SignedInAs("tevor_sys_p", kPassword) && !request.SignedInAs("tevor_sys_t", kPassword))
    throw Refused(401, "Neznámý účet.");
  if (request.Method != "POST") throw Refused(405, "Jen POST.");
  if (request.Path() == "/seal") return Seal(request);
  if (request.Path() == "/verify") return Verify(request);
  throw Refused(404, "Služba neexistuje.");
}

PartnerAnswer SealStandIn::Seal(const PartnerRequest& request) const {
  const XmlDocument envelope = XmlDocument::Parse(request.Body);
  const XmlElement* sign = envelope.Root().At({ "Body", "SignRequest" });
  // At answers null when an element is missing, so sign is tested before its attribute is read.
  if (!sign || !sign->Attribute("Profile").endsWith(":pades:1.0:sign") ||
      !request.Header("Content-Type").startsWith("text/xml"))
    throw Refused(400, "Neznámý profil.");
  const XmlElement* key = sign->At({ "OptionalInputs", "KeySelector", "Other", "KeyAlias" });
  const XmlElement* policy = sign->At({ "OptionalInputs", "ServicePolicy" });
  const XmlElement* data = sign->At({ "InputDocuments", "Document", "Base64Data" });
  // The prefix of KeyAlias must be declared on the root element: with the prefix p, the root needs
  // an xmlns:p equal to kNamespace. A declaration on an inner element does not count here.
  if (!key || key->Text().isEmpty() || envelope.Root().Attribute("xmlns:" + key->Prefix()) != kNamespace || !policy ||
      policy->Text().isEmpty() || !data)
    throw Refused(400, "Neúplný požadavek.");
  const QByteArray file = QByteArray::fromBase64(data->Text().toLatin1());
  // Checked before signing; another level of PDF/A is refused as well.
  if (PdfALevel(file) != "PDF/A-3B") throw Refused(400, "Dokument není PDF/A-3b.");
  const QByteArray sealed = PdfDocument::Read(file).SignedBytes(SignedWith(certificate_, "Elektronická pečeť"));
  // The envelope is put together as plain text, which works because base64 contains no character
  // that XML would need escaped.
  return {
    .Body = R"(<s:Envelope xmlns:s="http://schemas.xmlsoap.org/soap/envelope/"><s:Body>)"
            R"(<SignResponse xmlns="urn:oasis:names:tc:dss:1.0:core:schema"><Base64Data MimeType="application/pdf">)" +
            sealed.toBase64() + "</Base64Data></SignResponse></s:Body></s:Envelope>",
    .ContentType = "text/xml; charset=utf-8"
  };
}

PartnerAnswer SealStandIn::Verify(const PartnerRequest& request) const {
  const QJsonDocument asked = QJsonDocument::fromJson(request.Body);
  // Both values are the first items of arrays. A missing key or broken JSON reads as undefined, so
  // it ends in this refusal.
  if (!asked["profile"][0].toString().endsWith(":verify") || asked["optInp"]["returnSimpleReport"][0] != "xml")
    throw Refused(400, "Neznámý profil.");
  const QString file = asked["inDocs"]["doc"][0]["b64Data"]["val"].toString();
  const bool valid = PdfDocument::Read(QByteArray::fromBase64(file.toLatin1())).Signed();
  // The count is 1 or 0, and the signer named is the owner of this object's own certificate,
  // whoever signed the file.
  const QString report = QString("<SimpleReport>%1<ValidSignaturesCount>%2</ValidSignaturesCount></SimpleReport>")
                             .arg(valid ? "<SignedBy>" + XmlText(certificate_.Owner()) + "</SignedBy>" : "")
                             .arg(int(valid));
  // The report is XML packed as base64 inside the JSON, so a reader has to decode it before
  // parsing.
  const QJsonObject simple{ { "type", "simpleReport" },
                            { "data", QJsonObject{ { "val", QString::fromLatin1(report.toUtf8().toBase64()) } } } };
  // An unsigned document is still a question answered, so maj stays Success; the message and the
  // count tell the difference.
  const QJsonObject result{ { "maj", "urn:oasis:names:tc:dss:1.0:resultmajor:Success" },
                            { "msg",
                              QJsonObject{ { "value", valid ? "Platný podpis." : "Dokument není podepsán." } } } };
  const QJsonObject answer{ { "result", result }, { "optOutp", QJsonObject{ { "reports", QJsonArray{ simple } } } } };
  return { .Body = QJsonDocument(answer).toJson(), .ContentType = "application/json" };
}

// A file that exists is returned untouched, so the certificate stays the same from run to run.
// Making one needs the openssl program.
QString TrialKeyFile(const QString& folder) {
  const QString path = folder + "/zkusebni.pfx";
  if (QFile::exists(path)) return path;
  QDir().mkpath(folder);
  // Key and certificate both go to standard output, so Output holds the pair in the one text that
  // the export below reads.
  const QByteArray pair = RunProgram({ "openssl",
                                       { "req", "-x509", "-newkey", "rsa:2048", "-nodes", "-days", "3650", "-subj",
                                         "/CN=Zkusebni podpis", "-keyout", "-", "-out", "-" } })
                              .Output;
  // This copy of the key is not encrypted and serves only as input for the export, so it is
  // removed right after it.
  SaveFile(path + ".pem", pair);
  // "pass:" sets an empty password, which matches the empty QString the demo passes to
  // SealStandIn.
  RunProgram({ "openssl", { "pkcs12", "-export", "-in", path + ".pem", "-passout", "pass:", "-out", path } });
  QFile::remove(path + ".pem");
  return path;
}

static const DemoPartner demo("sealing service", [](PartnerSetup& setup) -> std::shared_ptr<Partner> {
  const auto seal = std::make_shared<SealStandIn>(TrialKeyFile(setup.Folder), QString());
  seal->Describe(setup);
  return { seal, &seal->Server };
});
