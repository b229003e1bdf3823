/*
 * SOAP answers are read here, and failures are written to WLOG. ParseSpslStatus turns a body into
 * an SpslAnswer with the parsed document, the code and the text; the lookups then walk that
 * document by local names. They accept null and pass it on, so a chain of them needs a test only
 * at its end. LogSpslErrorToWlog cleans the texts, shortens uploaded files, masks passwords and
 * packs the details into one serialised array before it inserts the row.
 */
#include "domain/services/records_service/answer_status_and_log.h"

#include <QRegularExpression>

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/text/text_functions.h"
#include "platform/web/xml_element.h"
#include "shell/error_log_record.h"
#include "shell/session_state.h"

// ---- reading

static bool IsNamed(const XmlElement& element, const QString& name) {
  // The wanted name may carry a prefix of its own: "v:Kod" is cut to "Kod" before it is compared
  // with the local name.
  return element.LocalName().compare(name.section(':', -1), Qt::CaseInsensitive) == 0;
}

XmlElement* FindChildNode(const XmlElement* node, const QString& name) {
  if (!node) return nullptr;
  for (XmlElement* child : node->Children()) {
    if (IsNamed(*child, name)) return child;
  }
  return nullptr;
}

XmlElement* ChildAt(const XmlElement* node, size_t index) {
  const std::vector<XmlElement*> children = node ? node->Children() : std::vector<XmlElement*>();
  return index < children.size() ? children[index] : nullptr;
}

QString ChildText(const XmlElement* node, const QString& name) {
  const XmlElement* child = FindChildNode(node, name);
  return child ? child->Text() : QString();
}

static XmlElement* FindFileLink(const XmlElement& node, const QString& description) {
  for (XmlElement* child : node.Children()) {
    // An empty description is contained in every text, so without one the first link is taken.
    if (IsNamed(*child, "dmFileLink") && child->Attribute("dmFileDescr").contains(description, Qt::CaseInsensitive))
      return child;
  }
  return nullptr;
}

XmlElement* FindSoapElement(const SpslAnswer& answer, const QStringList& path, const QString& fileDescription) {
  if (!answer.Xml || !IsNamed(answer.Xml->Root(), "Envelope")) return nullptr;
  // With an empty path the loop does nothing and the Body itself is the result; ParseSpslStatus
  // relies on this.
  XmlElement* element = FindChildNode(&answer.Xml->Root(), "Body");
  for (const QString& name : path) {
    if (!element) break;
    const bool link = name.endsWith("dmFileLink", Qt::CaseInsensitive);
    element = link ? FindFileLink(*element, fileDescription) : FindChildNode(element, name);
  }
  return element;
}

QString ReadSoapValue(const SpslAnswer& answer, const QStringList& path, const QString& name) {
  return ChildText(FindSoapElement(answer, path), name);
}

// The element with Kod and Popis, in whichever of its places the answer has it.
static const XmlElement* StatusElement(const XmlElement* body) {
  const XmlElement* response = ChildAt(body, 0);
  const XmlElement* status = FindChildNode(response, "OperaceStatus");
  if (!status) status = FindChildNode(ChildAt(response, 0), "Zprava");
  // A status element without Kod does not count, and the search goes on. The names below find a
  // response that is not the first child of the body.
  if (FindChildNode(status, "Kod")) return status;
  for (const char* name :
       { "deleteTypovySpisStudentResponse", "getTypovySpisStudentResponse", "closeTypovySpisStudentResponse",
         "findDataBoxResponse", "openTypovySpisStudentResponse" }) {
    status = FindChildNode(FindChildNode(body, name), "OperaceStatus");
    if (FindChildNode(status, "Kod")) return status;
  }
  return nullptr;
}

SpslAnswer ParseSpslStatus(const QByteArray& body, const QString& defaultCode) {
  // The preset status and text stand for an empty body and, with the parser's message added, for
  // one that is no XML.
  SpslAnswer answer{ .Status = "Error", .ErrorText = "Prázdný soubor", .Body = body };
  if (body.trimmed().isEmpty()) return answer;
  try {
    answer.Xml = std::make_shared<XmlDocument>(XmlDocument::Parse(body));
  } catch (const Error& error) {
    answer.ErrorText += " (" + error.Text + ")";
    return answer;
  }
  const XmlElement* soapBody = FindSoapElement(answer, {});
  if (!soapBody) {  // an error page can be well-formed, too, and must not pass with the default code
    answer.ErrorText += " (Odpověď není zprávou SOAP.)";
  } else if (const XmlElement* fault = FindChildNode(soapBody, "Fault")) {
    answer.Status = ChildText(fault, "faultcode").trimmed();
    answer.ErrorText = ChildText(fault, "faultstring");
  } else {
    const XmlElement* status = StatusElement(soapBody);
    // Without a status element the code falls back to defaultCode and the text becomes empty,
    // which also clears the preset one.
    answer.Status = status ? ChildText(status, "Kod").trimmed() : defaultCode;
    answer.ErrorText = ChildText(status, "Popis");
  }
  return answer;
}

// ---- the log

QString MaskPasswords(const QString& request) {
  // The value may mix plain text and CDATA sections, and the match ends before the closing tag,
  // which therefore stays. The possessive quantifiers keep a long value from being tried again in
  // shorter pieces. <v:Password Type="x">abc</v:Password> becomes <v:Password
  // Type="x">********</v:Password>.
  static const QRegularExpression password(R"((<(?:[\w-]+:)?Password(?:\s[^>]*)?>)(?:[^<]++|<!\[CDATA\[.*?\]\]>)*+)",
                                           QRegularExpression::DotMatchesEverythingOption);
  return QString(request).replace(password, "\\1********");
}

QString WithoutEncodedFile(const QString& request, qsizetype longerThan) {
  const QString opening = "<v:dmEncodedContent>";
  const qsizetype from = request.indexOf(opening);
  const qsizetype to = request.indexOf("</v:dmEncodedContent>");
  // The distance includes the 20 characters of the opening tag: with a limit of 1000, content of
  // 981 characters is replaced and content of 980 is kept. With the default 0 even an empty
  // element is replaced. A missing closing tag makes the distance negative, so the request stays
  // whole.
  if (from < 0 || to - from <= longerThan) return request;
  return request.left(from) + opening + ".....zde bylo nactene PDF....." + request.mid(to);
}

static QString WithTildesForQuotes(QString text) {
  // Various quotes are unified as tildes, and Stored later turns the tildes into double quotes:
  // 'x' becomes ~x~ here and "x" in the row. A pair of them shrinks to one.
  static const QRegularExpression quotes("['`\"\\x{91}\\x{92}\\x{B4}]");
  return text.replace(quotes, "~").replace("~~", "~");
}

// Each value is brought into its stored form before it is counted, so that the record can always be read back.
static QString Stored(QString text) {
  return text.replace('~', '"').replace("\"\"", "\"").remove('#').remove(QChar(0));
}

void LogSpslErrorToWlog(const SpslFailure& failure) {
  constexpr int kLongestFileLogged = 1000, kLongestMessage = 4000;
  const QString cleaned = WithTildesForQuotes(failure.ErrorText);
  const QString message = failure.Mark + ' ' + cleaned;
  const QString module = WorksOnApplications() ? "uchazec" : "student";
  const QString login = "L4::" + CurrentLogin;
  const auto text = [](const char* key, const QString& value) {
    return SerializeItem(key, ItemKind::Text, Stored(value));
  };
  const auto array = [](const char* key) { return SerializeValue(ItemKind::Text, key) + ";a:"; };
  // The counts are written by hand: nine entries in the outer array, none in "trace" and three in
  // "custom". Whoever adds or removes an entry must change its count, or the array cannot be read
  // back.
  const QString details = "a:9:{" + text("module", module) + text("version", ExeVersion) +
                          text("error_message", DefaultIfEmpty(failure.ErrorMessage, cleaned)) + text("login", login) +
                          text("dblogin", MainSession().User) + array("trace") + "0:{}" +
                          SerializeItem("last_line", ItemKind::Number, "0") + text("last_file", {}) + array("custom") +
                          "3:{" + text("metoda", failure.Method) +
                          text("request", MaskPasswords(WithoutEncodedFile(failure.Request, kLongestFileLogged))) +
                          text("response", MaskPasswords(failure.Response)) + "}}";
  // LGHASH is taken from the message as it is before Stored changes it and before it is cut to
  // 4000 characters for LGTXT1.
  NewRow row{ .Table = "WLOG",
              .Values = { { "LGTYP", "EXE" },
                          { "LGMODUL", module },
                          { "LGREAD", "0" },
                          { "LGTXT1", Stored(message).left(kLongestMessage) },
                          { "LGTXT3", details },
                          { "LGLEVEL", failure.Level },
                          { "LGVER", "0" },
                          { "LGLOGIN", login },
                          { "LGLINE", 0 },
                          { "LGHASH", LogDigest(message) },
                          { "LGERRVERSION", 3 } } };
  if (failure.LogDate.isValid()) {
    row.Values["LGDT"] = failure.LogDate;
  } else {
    row.Expressions["LGDT"] = "SYSDATE";
  }
  if (WorksOnStudies() && !failure.Sident.isEmpty()) row.Values["LGSIDENT"] = failure.Sident;
  // Lives until the end of the function, so it covers the insert.
  const MayFail log;
  InsertRow(row);
}
