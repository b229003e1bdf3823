// JSON for services outside: members stay in the order they are written in, and everything but plain ASCII is
// escaped. JSON is read with QJsonDocument.
#pragma once

class JsonWriter {
 public:
  JsonWriter& BeginObject();
  JsonWriter& EndObject();
  JsonWriter& BeginArray();
  JsonWriter& EndArray();
  JsonWriter& Name(const QString& name);  // of the value that follows
  JsonWriter& Value(const QString& text);
  JsonWriter& Value(const char* text) { return Value(QString::fromUtf8(text)); }
  JsonWriter& Value(qint64 number);
  JsonWriter& Value(int number) { return Value(qint64(number)); }
  JsonWriter& Value(double number);
  JsonWriter& Value(bool value);
  JsonWriter& Null();
  JsonWriter& Raw(const QString& json);  // a finished piece
  template <class T>
  JsonWriter& Member(const QString& name, const T& value) {
    return Name(name).Value(value);
  }
  const QString& Text() const { return text_; }

 private:
  void Next();

  QString text_;
};
