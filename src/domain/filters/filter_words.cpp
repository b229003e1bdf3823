/*
 * Joins the role's restriction text and the user's filter for display.
 */
#include "domain/filters/filter_words.h"

#include "shell/rights.h"

QString FilterInWords(tCo table, const QString& filter) {
  QString role = table < TPrava::Tables ? CurrentRights.UTextFiltr[size_t(table)].trimmed() : QString();
  if (role == "F" || role.startsWith("F ")) role = role.mid(2);  // the faculty stands in the header
  QStringList parts{ role, filter.trimmed() };
  // A role text of just "F" is empty by now and goes too.
  parts.removeAll(QString());
  return parts.isEmpty() ? "bez omezení" : parts.join("; ");
}
