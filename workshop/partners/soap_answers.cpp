/*
 * Reads SOAP requests and writes their answers as text markup. AnswerSoap checks and parses the
 * request, lets the caller's work produce the body, and wraps that or a fault in the envelope; the
 * small functions help work to read elements and build markup.
 */
#include "soap_answers.h"

// Accepts a null element, so a request without a header can be read without a check. An absent
// element and an empty one look the same to the caller.
QString TextAt(const XmlElement* element, std::initializer_list<const char*> path) {
  const XmlElement* found = element ? element->At(path) : nullptr;
  return found ? found->Text() : QString();
}

// The name may carry attributes; the closing tag takes the part before the first blank. Tagged("a
// b='1'", "x") gives <a b='1'>x</a>. The markup is inserted as it is, so plain text must go
// through XmlText first.
QString Tagged(const QString& name, const QString& markup) {
  return '<' + name + '>' + markup + "</" + name.section(' ', 0, 0) + '>';
}

// The list of names sets the order, and a name without a value becomes an empty element.
QString Elements(const QString& prefix, const QMap<QString, QString>& values, const QStringList& names) {
  QString markup;
  for (const QString& name : names) markup += Tagged(prefix + name, XmlText(values[name]));
  return markup;
}

void SoapCall::RequireAccount(const QString& user, const QString& password) const {
  if (TextAt(Header, { "Security", "UsernameToken", "Username" }) != user ||
      TextAt(Header, { "Security", "UsernameToken", "Password" }) != password) {
    throw Error("Neplatné přihlašovací údaje.");
  }
}

PartnerAnswer AnswerSoap(const PartnerRequest& request, const std::function<QString(const SoapCall& call)>& work) {
  PartnerAnswer answer{ .ContentType = "text/xml; charset=utf-8" };
  QString body;
  try {
    if (request.Method != "POST" || !request.Header("Content-Type").startsWith("text/xml"))
      throw Error("Požadavek není zprávou SOAP.");
    const XmlDocument document = XmlDocument::Parse(request.Body);
    const XmlElement* sent = document.Root().Child("Body");
    if (document.Root().LocalName() != "Envelope" || !sent || sent->Children().size() != 1)
      throw Error("Zpráva nemá právě jeden požadavek.");
    // The call holds pointers into the parsed document, so work must finish with them before it
    // returns.
    body = work({ document.Root().Child("Header"), *sent->Children()[0] });
  } catch (const Error& error) {
    // Errors from the checks above and from work end here alike, and the fault replaces whatever
    // body there was.
    answer.Status = 500;
    body =
        Tagged("SOAP-ENV:Fault", Tagged("faultcode", "SOAP-ENV:Client") + Tagged("faultstring", XmlText(error.Text)));
  }
  answer.Body = ("<?xml version=\"1.0\" encoding=\"UTF-8\"?>" +
                 Tagged("SOAP-ENV:Envelope xmlns:SOAP-ENV=\"http://schemas.xmlsoap.org/soap/envelope/\"",
                        "<SOAP-ENV:Header/>" + Tagged("SOAP-ENV:Body", body)))
                    .toUtf8();
  return answer;
}
