/*
 * Composes the SOAP messages as lists of lines. Small builders return a Text each and are nested
 * into blocks, and Envelope finally puts the security header and the namespaces around the body
 * and joins the lines. Values are made fit for XML in Leaf and Attribute, whereas tag names and
 * whole lines go in as given. Which header is used depends on whether the records service is
 * active for the user's faculty.
 */
#include "domain/services/records_service/soap_text.h"

#include <QRandomGenerator>

#include "common/sql/row_helpers.h"
#include "domain/services/records_service/endpoints.h"
#include "domain/services/service_logs.h"
#include "platform/security/digests.h"
#include "platform/web/xml_element.h"
#include "shell/organisation_settings.h"

QString XmlTextOrCData(const QString& text) {
  QString plain = text;
  // XML has no way to write the other control characters.
  plain.removeIf([](QChar c) { return c < ' ' && c != '\t' && c != '\r' && c != '\n'; });
  const auto special = [](QChar c) { return c == '&' || c == '<' || c == '>' || c == '"'; };
  // Text without special characters stays as it is, so simple values remain readable in the logs.
  if (std::none_of(plain.cbegin(), plain.cend(), special)) return plain;
  // The end mark of a CDATA section inside the text would close it too early. It is cut in two:
  // the brackets stay in the first section and the greater-than sign begins the next.
  return "<![CDATA[" + plain.replace("]]>", "]]]]><![CDATA[>") + "]]>";
}

namespace soap {

Text::Text(std::initializer_list<Text> parts) {
  // Nested parts are flattened in order, and an empty Text adds no line. That is how optional
  // elements vanish without a trace.
  for (const Text& part : parts) Lines += part.Lines;
}

Text& Text::operator+=(const Text& more) {
  Lines += more.Lines;
  return *this;
}

// The last line gets its line break, too.
QString Text::Joined() const { return Lines.join("\r\n") + "\r\n"; }

// The tag may carry attributes after a space; only the name before the first space belongs into
// the closing tag.
static QString Closing(const QString& tag) { return "</" + tag.section(' ', 0, 0) + '>'; }

Text Line(const QString& markup) {
  Text text;
  text.Lines << markup;
  return text;
}

Text Leaf(const QString& tag, const QString& value) {
  return Line('<' + tag + '>' + XmlTextOrCData(value) + Closing(tag));
}
Text Filled(const QString& tag, const QString& value) { return When(!value.isEmpty(), Leaf(tag, value)); }
Text Block(const QString& tag, const Text& inside) { return { Line('<' + tag + '>'), inside, Line(Closing(tag)) }; }
// The text is composed before the condition is looked at, so composing it must work in both cases.
Text When(bool condition, const Text& text) { return condition ? text : Text(); }

Text Identifier(const SpslId& id) {
  return Block("v:Identifikator", { Leaf("v:HodnotaID", id.Value), Leaf("v:ZdrojID", id.Source) });
}

Text Identified(const QString& tag, const SpslId& id) { return Block(tag, Identifier(id)); }

Text Authorisation(const QString& actor) {
  // The time is that of composing; a repeated post sends the same one.
  return Block("v:Autorizace", { Leaf("v:provedlKdo", actor),
                                 Leaf("v:provedlKdy", GetSpslLoginValue({ .Kind = SpslLogin::TimeStamp })) });
}

Text Request(const QString& name, const Text& inside) {
  // The target is kind 4, "TmapEss", which is the same word in every agenda.
  return Block("v:" + name + " Zdroj=\"Tevor\" Cil=\"" + GetZdrojTyp(kSourceService) + '"', inside);
}

Text Event(const QString& name, const Text& inside, int number) {
  return Block(QString("v:%1 UdalostId=\"%2\"").arg(name).arg(number), inside);
}

Text Events(const Text& events) { return Request("UdalostiRequest", Block("v:Udalosti", events)); }

QString ServiceAccount(bool password) {
  return GetSpslLoginValue(
      { .Kind = password ? SpslLogin::Password : SpslLogin::UserName, .Test = IsSpslTestMode(), .Full = true });
}

// With a local time two hours ahead of UTC, 14:05:09.120 is sent as 12:05:09.120Z.
QString TokenTime(const QDateTime& local) { return LocalToUtc(local).toString("yyyy-MM-ddTHH:mm:ss.zzz") + 'Z'; }

static QString Attribute(const QString& name, const QString& value) {
  // The leading space lets attributes be appended directly to a tag name, and Closing relies on it
  // to find the end of the name.
  return ' ' + name + "=\"" + XmlAttribute(value) + '"';
}

static Text ShortSecurity() {
  return Block("ns4:Security SOAP-ENV:mustUnderstand=\"1\"",
               Block("ns4:UsernameToken",
                     { Leaf("ns4:Username", ServiceAccount(false)), Leaf("ns4:Password", ServiceAccount(true)) }));
}

static Text LongSecurity() {
  // One reading of the server's clock serves the token and the Created element, so the two agree.
  const QString created = TokenTime(GetServerDateTime());
  // The number has five digits, 10000 to 19999. The nonce is the first 16 characters: these
  // digits, the ten of the date and the T. The id of the token is formed from the whole text.
  const QString token = QString::number(QRandomGenerator::global()->bounded(10000, 20000)) + created + "iFISVantero";
  return Block("Security" + Attribute("xmlns", kWsseNamespace) + Attribute("xmlns:mustUnderstand", "1") +
                   Attribute("xmlns:wsu", kWsuNamespace),
               Block("UsernameToken" + Attribute("wsu:Id", "UsernameToken-" + Md5Hex(token.toUtf8()).toUpper()),
                     { Leaf("Username", ServiceAccount(false)),
                       Leaf("Password" + Attribute("Type", kPasswordText), ServiceAccount(true)),
                       Leaf("Nonce" + Attribute("EncodingType", kBase64Binary), token.left(16).toUtf8().toBase64()),
                       Leaf("Created" + Attribute("xmlns", kWsuNamespace), created) }));
}

static QString Declarations(Prefixes prefixes) {
  const QString envelope = Attribute("xmlns:soapenv", kSoapNamespace);
  const QString extension = Attribute("xmlns:ess", Settings().EssNamespace);
  if (prefixes == Prefixes::Student) return envelope + Attribute("xmlns:tns", "tns");
  if (prefixes == Prefixes::DataBox) return envelope + Attribute("xmlns:tns", kErmsNamespace);
  if (prefixes == Prefixes::Faculty) {
    // Here v stands for the faculty interface instead of the general one, so the same builders
    // with their fixed prefix serve both.
    return extension + envelope + Attribute("xmlns:v", kFacultyInterfaceNamespace) +
           Attribute("xmlns:v20", kDataBoxNamespace);
  }
  // What is left are the general messages and those that also need the extension namespace.
  return envelope + Attribute("xmlns:v", kErmsNamespace) + (prefixes == Prefixes::General ? QString() : extension);
}

QString Envelope(const Text& body, Prefixes prefixes) {
  const Text security = IsSpslActive(CurrentFaculty, true) ? ShortSecurity() : LongSecurity();
  // An XML declaration is allowed only at the very beginning, so it precedes the envelope.
  const Text request{ When(prefixes == Prefixes::Faculty, Line("<?xml version='1.0' encoding='UTF-8'?>")),
                      Block("soapenv:Envelope" + Declarations(prefixes),
                            { Block("soapenv:Header", security), Block("soapenv:Body", body) }) };
  return request.Joined();
}

}  // namespace soap
