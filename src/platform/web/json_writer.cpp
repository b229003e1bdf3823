/*
 * Writes JSON straight into one growing text, without a tree. Names, values and opening brackets
 * go through Raw, where Next decides on the comma by the last character alone. The calls must come
 * in a valid order, since nesting and names are not checked.
 */
#include "platform/web/json_writer.h"

static QString JsonString(const QString& text) {
  QString result = "\"";
  for (const QChar character : text) {
    const char16_t code = character.unicode();
    if (code == '"' || code == '\\') {
      result += '\\';
      result += character;
    } else if (code >= 0x20 && code < 0x7F) {
      result += character;
    } else if (code == '\n') {
      result += "\\n";
    } else if (code == '\r') {
      result += "\\r";
    } else if (code == '\t') {
      result += "\\t";
    } else {
      result += QString("\\u%1").arg(code, 4, 16, QChar('0'));
    }
  }
  return result + '"';
}

// A comma belongs before everything but the first value of an object or array and the value of a name.
void JsonWriter::Next() {
  // After {"a":1 the last character is 1, so the next name gets a comma; after {"a": the value
  // gets none.
  if (!text_.isEmpty() && !QString("{[:").contains(text_.back())) text_ += ',';
}

JsonWriter& JsonWriter::Raw(const QString& json) {
  Next();
  text_ += json;
  return *this;
}

JsonWriter& JsonWriter::BeginObject() { return Raw("{"); }
JsonWriter& JsonWriter::BeginArray() { return Raw("["); }

JsonWriter& JsonWriter::EndObject() {
  text_ += '}';
  return *this;
}

JsonWriter& JsonWriter::EndArray() {
  text_ += ']';
  return *this;
}

JsonWriter& JsonWriter::Name(const QString& name) { return Raw(JsonString(name) + ':'); }
JsonWriter& JsonWriter::Value(const QString& text) { return Raw(JsonString(text)); }
JsonWriter& JsonWriter::Value(qint64 number) { return Raw(QString::number(number)); }
JsonWriter& JsonWriter::Value(bool value) { return Raw(value ? "true" : "false"); }
JsonWriter& JsonWriter::Null() { return Raw("null"); }

JsonWriter& JsonWriter::Value(double number) {
  // JSON has no form for NaN and infinity. The others get the fewest digits that read back as the
  // same number.
  return std::isfinite(number) ? Raw(QString::number(number, 'g', QLocale::FloatingPointShortest)) : Null();
}
