// The text of a request, one tag or one element a line. The services expect prefixes that are declared nowhere, which
// no XML library would write. Every value passes XmlTextOrCData here, so no builder escapes anything.
#pragma once
#include "domain/services/records_service/service_gate.h"

// A text with one of & < > " stands in CDATA; any other stays as it is.
QString XmlTextOrCData(const QString& text);

namespace soap {

struct Text {
  QStringList Lines = {};
  Text() = default;
  Text(std::initializer_list<Text> parts);  // one after the other
  Text& operator+=(const Text& more);
  QString Joined() const;  // each line ends with CR LF
};

// A tag is a name, perhaps followed by attributes.
Text Line(const QString& markup);
Text Leaf(const QString& tag, const QString& value);
Text Filled(const QString& tag, const QString& value);  // nothing for an empty value
Text Block(const QString& tag, const Text& inside = {});
Text When(bool condition, const Text& text);

Text Identifier(const SpslId& id);
Text Identified(const QString& tag, const SpslId& id);  // a block that holds the identifier

Text Authorisation(const QString& actor);               // with the present time
Text Request(const QString& name, const Text& inside);  // "v:name" from our system to the service
Text Event(const QString& name, const Text& inside, int number = 1);
Text Events(const Text& events);

// Of the message set, of the students' interface, and of its search for data boxes; and that of a faculty's service.
enum class Prefixes { General, Student, DataBox, WithFacultyExtension, Faculty };
// The whole request, with the account in its security header. An announced outage of the service is an Error.
QString Envelope(const Text& body, Prefixes prefixes = Prefixes::General);

QString ServiceAccount(bool password);      // the name of the account in use, or its password
QString TokenTime(const QDateTime& local);  // as security headers carry it

}  // namespace soap
