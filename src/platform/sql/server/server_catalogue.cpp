/*
 * Fetches the server's catalogue with one query and sorts its rows by their first column into
 * objects, traits, sequences and versions. ReadServerSchema gets the cells through a callback, so
 * it does not care who ran the query.
 */
#include "platform/sql/server/server_catalogue.h"

// The parts of the UNION must agree in number and type of columns, hence the NULL fillers and the
// casts to text.
const char kServerCatalogueQuery[] = R"(
  SELECT "KIND", "NAME", "TEXT", NULL::text, NULL::text, NULL::text FROM "~SCHEMA" WHERE "KIND" NOT LIKE 'model%'
  UNION ALL SELECT 'traits', "TABLE_NAME", "GENERATED_KEY", "FIRST_KEY"::text, "ALWAYS_NEW"::text, "OF_SESSION"::text
              FROM "TABLE_TRAITS"
  UNION ALL SELECT 'version', 'extension', ora_version_t(), NULL, NULL, NULL
  ORDER BY 1, 2)";

ServerSchema ReadServerSchema(int rows, const std::function<QByteArrayView(int row, int column)>& cell) {
  ServerSchema schema;
  CatalogueTexts texts{ .OnServer = true };
  for (int row = 0; row < rows; ++row) {
    const auto text = [&](int column) { return cell(row, column).toByteArray(); };
    const QByteArray kind = text(0);
    if (kind == "table" || kind == "view") texts.Objects.push_back({ kind, text(1), text(2) });
    if (kind == "traits") texts.Traits.push_back({ text(1), text(2), text(3), text(4), text(5) });
    if (kind == "sequence") texts.Sequences.push_back({ text(1) });
    if (kind == "version") schema.Versions.insert(QString::fromUtf8(text(1)), QString::fromUtf8(text(2)));
  }
  schema.Tables = Catalogue::Of(texts);
  return schema;
}

// The suffix must match the extension's own names: f with a Number becomes f_n, while Text and
// Memo share f_t.
QString ServerFunctionName(const QString& function, DataType result) {
  switch (result) {
    case DataType::Number:
      return function + "_n";
    case DataType::Date:
      return function + "_d";
    case DataType::Blob:
      return function + "_b";
    default:
      return function + "_t";
  }
}
