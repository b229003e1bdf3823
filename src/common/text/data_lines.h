// Text files that other programs deliver: one record a line, ";" between its fields. All imports read their lines here
// and write what they did not take into a protocol.
//
//   ImportProtocol protocol(DocumentsDir + "PROTOKOL.TXT");
//   for (const QString& text : ReadDataLines(path)) {
//     const DataLine line(text);
//     if (line.Count() < 2) protocol.Add("   ????   : " + text);
//   }
//   protocol.Finish(problems > 0);
//
// A window with "&Pracuj" and "Přer&uš" derives from shell/file_import_dialog, which does all this.
#pragma once
#include "platform/files/text_writer.h"

// In UTF-8 or the code page of Windows, without the empty lines at the end. Throws an Error for a file that cannot be
// read or is no such text.
QStringList ReadDataLines(const QString& path);
// Those that stand there more than once: with a mistyped number, the line of one person is that of another.
QStringList RepeatedLines(const QStringList& lines);
inline const QString kRepeatedLine = "je v souboru víckrát, jeden z řádků možná patří někomu jinému";

class DataLine {
 public:
  explicit DataLine(const QString& text) : text_(text), fields_(text.split(';')) {}
  DataLine(const QStringList& fields, const QStringList& columns)  // a record of a table
      : text_(fields.join(';')), fields_(fields), columns_(columns) {}
  const QString& Text() const { return text_; }
  int Count() const { return int(fields_.size()); }  // 1 for a line without ";"; a ";" at its end begins an empty field
  QString At(int field) const { return fields_.value(field).trimmed(); }  // from 0; empty when there are fewer
  QString From(int field) const;               // the rest of the line, without empty fields at its end
  QString Named(const QString& column) const;  // of a table; throws Error when it has no such column

 private:
  QString text_;
  QStringList fields_, columns_;
};

class ImportProtocol {
 public:
  explicit ImportProtocol(const QString& path);  // of an earlier run nothing is left; Error when it cannot be written
  void Add(const QString& line) { file_.WriteLine(line); }
  // Opens it for the user when there is something to see. Error when not all of it could be written.
  void Finish(bool show);

  // The key before a line's text: on the right of its field, or asterisks when it is longer.
  static QString Key(const QString& key, int width = 10);

 private:
  const QString path_;
  TextWriter file_;
};
