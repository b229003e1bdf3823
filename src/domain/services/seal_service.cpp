/*
 * Sends a PDF to a sealing service over SOAP and has the result checked by a validation service
 * over JSON. SealPdf leads the work: it brings the file to PDF/A, lets TStelion seal it, verifies
 * the sealed bytes in memory and only then writes them. VerifyPdfSeal runs the verification alone
 * and remembers its last answer for a few seconds. TStelion reads the settings when it is built,
 * so the public functions make a new one when they need it. SealPdfFile reports failures by
 * throwing Error, Verify by its answer, and SealPdf turns both into a SealAnswer.
 */
#include "domain/services/seal_service.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "common/text/text_functions.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/services/partner_wait.h"
#include "domain/services/records_service/endpoints.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "platform/web/json_writer.h"
#include "platform/web/xml_element.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static const QString kProtocol = "urn:sefira:stelion:", kNotFound = "Nenalezeno";

namespace {
class TStelion {  // the service for tests or for real work
 public:
  TStelion();
  QByteArray SealPdfFile(const QString& fileName) const;  // throws Error with the text of the failure
  SealAnswer Verify(const QByteArray& pdf, const QString& fileName) const;
  // The address alone decides; the user and password are not looked at.
  bool Validates() const { return !verifyAddress_.isEmpty(); }

 private:
  QString Missing(const QString& setting) const;
  HttpAnswer Post(const QString& address, HttpRequest request) const;
  // Either condition is enough to choose the test settings. The value is fixed before the
  // constructor's body runs, which picks the settings by it.
  const bool test_ = IsSpslTestMode() || IsTestDbHost;
  QString sealAddress_, verifyAddress_, user_, password_, key_, policy_;
};
}  // namespace

TStelion::TStelion() {
  const OrganisationSettings& set = Settings();
  sealAddress_ = test_ ? set.SealTestAddress : set.SealAddress;
  verifyAddress_ = test_ ? set.SealVerifyTestAddress : set.SealVerifyAddress;
  user_ = test_ ? set.SealTestUser : set.SealUser;
  password_ = test_ ? set.SealTestPassword : set.SealPassword;
  key_ = test_ ? set.SealTestKeyAlias : set.SealKeyAlias;
  // Without a policy in the settings its name is put together here, ending in SealTest for tests
  // and in q_seal_with_timestamp for real work.
  policy_ = DefaultIfEmpty(test_ ? set.SealTestPolicy : set.SealPolicy,
                           kProtocol + "signature:policy:pades:" + (test_ ? "SealTest" : "q_seal_with_timestamp"));
}

// The %1 stands where the test settings have their extra word: "Seal%1Address" becomes
// SealTestAddress or SealAddress.
QString TStelion::Missing(const QString& setting) const {
  return "Služba pečetění není nastavena: chybí nastavení " + setting.arg(test_ ? "Test" : "") + ".";
}

// The request comes by value, so a caller gives only the body and headers, and this adds what
// sealing and verifying share. The account is added here and so is not part of the logged texts.
HttpAnswer TStelion::Post(const QString& address, HttpRequest request) const {
  request.Address = address;
  request.UserName = user_;
  request.Password = password_;
  request.Secret = true;
  request.Timeout = 120'000;
  return ExchangeWithPartner(request);
}

// A log that cannot be written does not stop the work.
static void Log(const QString& fileName, const QString& ending, const QByteArray& text, QIODevice::OpenMode mode) {
  // For "a.b.pdf" and "sealrequest" the log is "a.b_sealrequest.xml" in the same folder, since
  // completeBaseName cuts only the last suffix.
  const QFileInfo beside(fileName);
  QFile log(beside.path() + "/" + beside.completeBaseName() + "_" + ending + ".xml");
  if (log.open(mode)) log.write(text);
}

static QString ExtractXMLTag(const QString& xml, const QString& tag) {
  // When the text is an element a that holds just x, start is 3 and end is 4, so one character is
  // returned. A missing tag and an element with nothing inside both give kNotFound, which the
  // callers compare with.
  const qsizetype open = xml.indexOf('<' + tag), start = xml.indexOf('>', open) + 1,
                  end = xml.indexOf("</" + tag + '>');
  return open < 0 || end <= start ? kNotFound : xml.mid(start, end - start);
}

QByteArray TStelion::SealPdfFile(const QString& fileName) const {
  if (sealAddress_.isEmpty()) throw Error(Missing("Seal%1Address"));
  // The address for verifying is required before sealing too, because SealPdf writes nothing that
  // has not been verified.
  if (!Validates()) throw Error(Missing("SealVerify%1Address"));
  if (Settings().SealKeyNamespace.isEmpty())
    throw Error("Služba pečetění není nastavena: chybí nastavení SealKeyNamespace.");
  // The call of simplified() comes while only the template is there, so spaces within the values
  // stay untouched. The values go in with a single arg call, so a percent sign and digit inside
  // one of them is not taken for a place to fill. The base64 text needs no XmlText, since its
  // alphabet has no character special to XML.
  const QByteArray envelope = QString(R"(
    <soapenv:Envelope xmlns:soapenv="http://schemas.xmlsoap.org/soap/envelope/"
        xmlns:urn="urn:oasis:names:tc:dss:1.0:core:schema" xmlns:xd="http://www.w3.org/2000/09/xmldsig#" xmlns:stl="%1">
      <soapenv:Header/>
      <soapenv:Body>
        <urn:SignRequest Profile="%2dss:1.0:profiles:pades:1.0:sign">
          <urn:OptionalInputs>
            <urn:KeySelector> <urn:Other> <stl:KeyAlias>%3</stl:KeyAlias> </urn:Other> </urn:KeySelector>
            <urn:ServicePolicy>%4</urn:ServicePolicy>
            <stl:Appearance> </stl:Appearance>
          </urn:OptionalInputs>
          <urn:InputDocuments>
            <urn:Document> <urn:Base64Data MimeType="application/pdf">%5</urn:Base64Data> </urn:Document>
          </urn:InputDocuments>
        </urn:SignRequest>
      </soapenv:Body>
    </soapenv:Envelope>)")
                                  .simplified()
                                  .arg(XmlAttribute(Settings().SealKeyNamespace), kProtocol, XmlText(key_),
                                       XmlText(policy_), QString::fromLatin1(LoadFile(fileName).toBase64()))
                                  .toUtf8();
  // WriteOnly replaces the log of an earlier attempt, while the verification logs are appended to.
  Log(fileName, "sealrequest", envelope, QIODevice::WriteOnly);
  HttpAnswer answer;
  try {
    answer = Post(sealAddress_,
                  { .Body = envelope, .ContentType = "text/xml; charset=utf-8", .Headers = { { "SOAPAction", "" } } });
  } catch (const Error& error) {
    // The text of the failure takes the place of the response, so an earlier response does not
    // stay beside the new request.
    Log(fileName, "sealresponse", error.Text.toUtf8(), QIODevice::WriteOnly);
    throw Error("CHYBA PŘIPOJENÍ:" + error.Text);
  }
  Log(fileName, "sealresponse", answer.Body, QIODevice::WriteOnly);
  if (answer.Status != 200) throw Error("Požadavek selhal! HTTP Status: " + QString::number(answer.Status));
  const QString data = ExtractXMLTag(answer.Text(), "Base64Data").trimmed();
  if (data == kNotFound || data.isEmpty()) throw Error("Odpověď neobsahuje podepsaná data");
  const QByteArray sealed = QByteArray::fromBase64(data.toLatin1());
  // The decoding above skips characters outside the base64 alphabet and reports nothing, so the
  // bytes themselves are tested.
  if (!IsWholePdf(sealed)) throw Error("Nenalezen opečetěný soubor");
  return sealed;
}

// The document sits in an array inside inDocs, and optInp stands beside inDocs at the top level;
// the closing calls must match that nesting. The report is asked for as XML because Verify
// searches it by tag.
static QByteArray VerifyRequest(const QByteArray& pdf) {
  JsonWriter json;
  json.BeginObject().Name("profile").BeginArray().Value(kProtocol + "dss:2.0:profiles:document:2.0:verify").EndArray();
  json.Name("inDocs").BeginObject().Name("doc").BeginArray().BeginObject();
  json.Name("b64Data").BeginObject().Member("val", Base64Lines(pdf)).EndObject().Member("ID", "doc-1");
  json.EndObject().EndArray().EndObject();
  json.Name("optInp").BeginObject();
  json.Name("policy").BeginArray().Value(kProtocol + "validation:policy:adesqes-qc").EndArray();
  json.Name("returnSimpleReport").BeginArray().Value("xml").EndArray();
  return json.EndObject().EndObject().Text().toUtf8();
}

SealAnswer TStelion::Verify(const QByteArray& pdf, const QString& fileName) const {
  if (!Validates()) return { .Message = Missing("SealVerify%1Address") };
  const QByteArray request = VerifyRequest(pdf);
  Log(fileName, "verifyrequest", request + "\r\n", QIODevice::Append);
  HttpAnswer answer;
  try {
    answer = Post(verifyAddress_, { .Body = request, .ContentType = "application/json" });
  } catch (const Error& error) {
    return { .Message = "chyba připojení: " + error.Text };
  }
  Log(fileName, "verifyresponse", answer.Body + "\r\n", QIODevice::Append);
  const QJsonDocument json = QJsonDocument::fromJson(answer.Body);
  if (answer.Status != 200 || !json.isObject()) return { .Message = "HTTP Chyba: " + QString::number(answer.Status) };
  // In Qt a missing key gives an undefined value, so an answer without a result yields an empty
  // text here and is refused.
  const QString major = json["result"]["maj"].toString();
  if (!major.contains("Success")) return { .Message = "API Error: " + major };
  bool valid = false;
  for (const QJsonValue report : json["optOutp"]["reports"].toArray()) {
    const QString xml = QString::fromUtf8(QByteArray::fromBase64(report["data"]["val"].toString().toLatin1()));
    if (report["type"] != "simpleReport" || xml.isEmpty()) continue;
    // Both a signer and a positive count are needed. The text of kNotFound becomes 0 in toInt, so
    // a report without the count does not pass.
    valid = ExtractXMLTag(xml, "SignedBy") != kNotFound && ExtractXMLTag(xml, "ValidSignaturesCount").toInt() > 0;
  }
  return { valid, valid ? QString() : "Ověření: " + json["result"]["msg"]["value"].toString() };
}

SealAnswer SealPdf(const QString& fileName, const QString& outFile) {
  if (!QFile::exists(fileName)) return { .Message = "nenalezeno PDF k pečetění" };
  try {
    // This must come before sealing, since a conversion afterwards would change the signed bytes.
    if (!DetectPdfAConformance(fileName) && !ConvertToPdfA(fileName))
      return { .Message = "Nepovedlo se nastavit formát souboru na PDF/A-3B" };
    const TStelion service;
    // Without a given name, "a.pdf" leads to "a.pdfTMP_", 15 random characters and ".PDF". The
    // verification logs are named after this target, those of sealing after the source.
    const QString target = DefaultIfEmpty(outFile, fileName + "TMP_" + RandomString(15) + ".PDF");
    const QByteArray sealed = service.SealPdfFile(fileName);
    // A failed verification returns before SaveFile, so a file that already stands under the
    // target's name keeps its content.
    if (const SealAnswer verified = service.Verify(sealed, target); !verified) return verified;
    SaveFile(target, sealed);
    return { .Done = true, .OutFile = target };
  } catch (const Error& error) {
    return { .Message = error.Text };
  }
}

SealAnswer VerifyPdfSeal(const QString& fileName) {
  // Kept between calls. A failure is remembered like a success, so a lost connection is also
  // reported again without a new attempt while the record holds.
  static struct {
    QString FileName;
    size_t Content = 0;
    QDateTime Asked;
    SealAnswer Answer;
  } last;
  QByteArray pdf;
  try {
    pdf = LoadFile(fileName);
  } catch (const Error&) {
    return { .Message = "nenalezeno PDF k verifikaci" };
  }
  // An import tests the same file several times in a row.
  if (last.FileName != fileName || last.Content != qHash(pdf) || std::abs(last.Asked.secsTo(Clock())) > 3)
    last = { fileName, qHash(pdf), {}, TStelion().Verify(pdf, fileName) };
  // The time runs from the last call, not from the last verification: with calls at 0, 3 and 6
  // seconds the first answer serves all three, and a call at 10 asks again. Being set after
  // Verify, it leaves out the wait for the service.
  last.Asked = Clock();
  return last.Answer;
}

bool IsSealValidationSetUp() { return TStelion().Validates(); }
