// The catalogue of a database on a server, and the versions that must agree there. The connection reads it, and so
// does the extension for the statements of stored code.
#pragma once
#include "platform/sql/catalogue.h"

extern const char kServerCatalogueQuery[];  // in the server's own SQL

struct ServerSchema {
  std::shared_ptr<const Catalogue> Tables = {};
  QHash<QString, QString> Versions = {};  // "code" that made the database, "extension" of what the server loaded
};
ServerSchema ReadServerSchema(int rows, const std::function<QByteArrayView(int row, int column)>& cell);

// A digest of the sources that the extension is built from; the build writes it.
const char* ServerCodeVersion();

// What the functions of the extension are called in SQL: a function of the dialect has a name for each type of answer.
QString ServerFunctionName(const QString& function, DataType result);
