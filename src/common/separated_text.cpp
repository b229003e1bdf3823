/*
 * Reads a file in code page 1250 into lines, and takes or replaces single parts of a separated
 * text.
 */
#include "common/separated_text.h"

#include <QFile>

#include "platform/files/code_page.h"

TText::TText(const QString& file) : empty_(!LoadText(file)) {}

bool TText::LoadText(const QString& file) {
  QFile source(file);
  // A missing file keeps the lines loaded before; one that exists but does not open leaves none.
  if (!source.exists()) return false;
  lines_.clear();
  if (!source.open(QIODevice::ReadOnly)) return false;
  lines_ = FromCodePage(source.readAll(), 1250).split('\n');
  for (QString& line : lines_) {
    if (line.endsWith('\r')) line.chop(1);
  }
  if (lines_.last().isEmpty()) lines_.removeLast();
  return true;
}

QString TText::GetText(const QString& text, int number, QChar separator) {
  if (text.isEmpty()) return {};
  QStringList parts = text.split(separator);
  // "A;B;" has two parts, so number 3 gives B.
  if (text.endsWith(separator)) parts.removeLast();
  return parts[std::clamp<int>(number, 1, int(parts.size())) - 1];
}

QString TText::SetText(const QString& text, const QString& part, int number, QChar separator) {
  QStringList parts = text.split(separator);
  // Here the piece after a final separator counts: setting part 3 of "A;B;" to X gives "A;B;X".
  if (text.isEmpty() || number > parts.size()) return text;
  parts[std::max(number, 1) - 1] = part;
  return parts.join(separator);
}
