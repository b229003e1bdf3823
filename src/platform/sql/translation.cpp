#include "platform/sql/translation.h"

std::shared_ptr<const Translation> Translate(const QString& sql, Catalogue&) {
  auto translation = std::make_shared<Translation>();
  translation->Sql = sql.toUtf8();
  return translation;
}

std::shared_ptr<const Translation> Translate(Statement& statement, Catalogue& catalogue, const VariableTest&) {
  return Translate(statement.Text, catalogue);
}

QVariant EngineValue(const QVariant& value, std::optional<DataType>) { return value; }
