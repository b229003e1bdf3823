/*
 * Writes text to a file in the code page of its form. A file that does not open throws; later
 * failures gather in failed_, after which Put writes nothing and Close returns false.
 */
#include "platform/files/text_writer.h"

#include <QFile>

#include "platform/files/code_page.h"

TextWriter::TextWriter(const QString& path, const TextForm& form) : file_(std::make_unique<QFile>(path)), form_(form) {
  if (!file_->open(form.Append ? QIODevice::Append : QIODevice::WriteOnly | QIODevice::Truncate)) {
    throw Error("Soubor " + path + " nelze otevřít: " + file_->errorString());
  }
  // An extended file that already holds text gets no mark, as it would land in its middle.
  if (form.ByteOrderMark && form.CodePage == 65001 && file_->size() == 0) failed_ = file_->write("\xEF\xBB\xBF") != 3;
}

TextWriter::~TextWriter() = default;

bool TextWriter::Put(const QString& text, bool atOnce) {
  if (failed_) return false;
  const QByteArray bytes = ToReadableCodePage(text, form_.CodePage);
  failed_ = !file_->isOpen() || file_->write(bytes) != bytes.size() || (atOnce && !file_->flush());
  return !failed_;
}

bool TextWriter::Write(const QString& text) { return Put(text, true); }
bool TextWriter::WriteLine(const QString& text) { return Put(text + form_.LineEnd, false); }

bool TextWriter::Close() {
  if (file_->isOpen()) {
    // Lines may still wait in the buffer, so a full disk can show only here.
    failed_ = !file_->flush() || failed_;
    file_->close();
    failed_ = file_->error() != QFile::NoError || failed_;
  }
  return !failed_;
}
