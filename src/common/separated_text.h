// Texts whose parts are separated by one character, counted from 1, and the lines of a text file with such texts.
#pragma once

class TText {
 public:
  explicit TText(const QString& file = {});
  bool LoadText(const QString& file);    // false = there is none, or it cannot be read
  bool Empty() const { return empty_; }  // no file was loaded at the begin
  const QStringList& Lines() const { return lines_; }

  // A number above their count: the last part.
  static QString GetText(const QString& text, int number, QChar separator);
  static QString SetText(const QString& text, const QString& part, int number, QChar separator);

 private:
  QStringList lines_;
  bool empty_ = true;
};
