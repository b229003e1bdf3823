/*
 * Builds length-prefixed items for the log and the digest of a message; SerializeItem passes key
 * and value through SerializeValue.
 */
#include "shell/error_log_record.h"

#include "platform/files/code_page.h"
#include "platform/security/digests.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Lengths count bytes as the readers of the log store them.
QString SerializeValue(ItemKind kind, const QString& text) {
  if (kind == ItemKind::Number) return "i:" + text;
  if (text == "#") return "s:0:\"#\"";
  const auto bytes =
      Settings().Utf8LogInstallations.Contains(InstallationCode) ? text.toUtf8().size() : ToCodePage(text, 1250).size();
  // The text "ab" becomes s:2:"ab".
  return QString("s:%1:\"%2\"").arg(bytes).arg(text);
}

QString SerializeItem(const char* key, ItemKind kind, const QString& value) {
  return SerializeValue(ItemKind::Text, key) + ';' + SerializeValue(kind, value) + ';';
}

QString LogDigest(const QString& text) {
  QByteArray ascii;
  // Messages that differ only in their accented letters get the same digest, as "č" and "ř" both
  // count as "?".
  for (const QChar c : text) ascii += c.unicode() < 128 ? char(c.unicode()) : '?';
  return Md5Hex(ascii);
}
