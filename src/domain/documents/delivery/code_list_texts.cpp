/*
 * Cleans lists of document codes and turns them into SQL literals or a test against a starred
 * list, both by way of DocumentCodes; dispatch codes get their Czech words.
 */
#include "domain/documents/delivery/code_list_texts.h"

QStringList DocumentCodes(const QString& codes) { return codes.toUpper().remove(' ').split(',', Qt::SkipEmptyParts); }

QString QuoteList(const QString& codes) {
  // A list without codes gives '', which Oracle takes as NULL, so the IN matches no row.
  return "'" + DocumentCodes(codes).replaceInStrings("'", "''").join("','") + "'";
}

bool ListHasAnyCode(const QString& codes, const QString& stars) {
  return std::ranges::any_of(DocumentCodes(codes),
                             [&](const QString& code) { return stars.contains('*' + code + '*'); });
}

QString DispatchTypeLabel(const QString& code) {
  static const QMap<QString, QString> labels{ { "A", "Automaticky" }, { "D", "Datová schránka" },
                                              { "P", "Česká pošta" }, { "O", "Osobně" },
                                              { "K", "Kurýr" },       { "R", "Česká pošta + dodejka" },
                                              { "", "Tevor" } };
  return labels.value(code, code);
}
