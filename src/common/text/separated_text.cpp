#include "common/text/separated_text.h"

#include <QFile>

#include "common/sql/sql_dialect.h"
#include "platform/files/code_page.h"

TText::TText(const QString& file) : empty_(!LoadText(file)) {}

bool TText::LoadText(const QString& file) {
  QFile source(file);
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
  if (text.endsWith(separator)) parts.removeLast();
  return parts[std::clamp<int>(number, 1, int(parts.size())) - 1];
}

QString TText::SetText(const QString& text, const QString& part, int number, QChar separator) {
  QStringList parts = text.split(separator);
  if (text.isEmpty() || number > parts.size()) return text;
  parts[std::max(number, 1) - 1] = part;
  return parts.join(separator);
}

QString GetPart(const QString& text, int number, QChar separator) { return TText::GetText(text, number, separator); }

int CountParts(const QString& text, QChar separator) {
  if (text.isEmpty()) return 0;
  return int(text.count(separator)) + (text.endsWith(separator) ? 0 : 1);
}

int IndexOfPart(const QString& item, const QString& text, QChar separator) {
  const QStringList parts = text.split(separator).first(CountParts(text, separator));
  for (int i = 0; i < parts.size(); ++i) {
    if (parts[i].compare(item, Qt::CaseInsensitive) == 0) return i;
  }
  return -1;
}

bool IsInStarList(const QString& item, const QString& list) { return list.contains("*" + item + "*"); }

QString GetPartAfter(const QString& text, QChar separator, int number) {
  return text.section(separator, number, number);
}
QString GetAtPart(const QString& text, int number) { return GetPartAfter(text, '@', number); }

QString GetDoubleSlashPart(const QString& text, int code) {
  QString rest = text;
  for (int part = 801; part <= code; ++part) {
    const int end = rest.indexOf("//");
    if (part == code) return end < 0 ? rest : rest.left(end);
    if (end < 0) return {};
    rest = rest.mid(end + 2, 1000);
  }
  return {};
}

QString JoinFilled(const QStringList& parts, const QString& separator) {
  QStringList filled = parts;
  filled.removeIf([](const QString& part) { return part.trimmed().isEmpty(); });
  return filled.join(separator);
}
