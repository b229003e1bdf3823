#include "platform/pdf/pdfa_conversion.h"

QString PdfALevel(const QByteArray& file) {
  const auto declares = [&](const QByteArray& property, const char value) {
    return file.contains("<pdfaid:" + property + '>' + value) || file.contains("pdfaid:" + property + "=\"" + value + '"');
  };
  QString level = "Standardní PDF";
  for (const char part : { '3', '1', '2' }) {
    if (!declares("part", part)) continue;
    level = QString("PDF/A-") + part;
    break;
  }
  for (const char conformance : { 'A', 'B' }) {
    if (declares("conformance", conformance)) return level + conformance;
  }
  return level;
}

bool ConvertToPdfA(const QString&) { return false; }
