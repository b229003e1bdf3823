// Finds what a database lacks of a schema. It reads only the statements that define tables and indexes, so the upgrade
// of a file and that of a server decide alike.
#pragma once

struct SchemaTexts {
  QMap<QString, QString> Tables = {}, Indexes = {};  // the CREATE statement of each, by name
};

struct NewColumn {
  QString Table = {}, Name = {};
  QString Definition = {};  // as ALTER TABLE … ADD takes it, with the name
};

struct WiderColumn {
  QString Table = {}, Name = {};
  int Length = 0;  // of the texts that it takes now
};

struct SchemaChanges {
  QStringList NewTables = {}, NewIndexes = {};  // names
  std::vector<NewColumn> NewColumns = {};
  std::vector<WiderColumn> WiderColumns = {};
  QStringList Refused = {};  // what adding and widening cannot bring about, in Czech and by name
};

// What only `stored` has is no difference: an upgrade drops nothing.
SchemaChanges CompareSchemas(const SchemaTexts& stored, const SchemaTexts& wanted);
// The CREATE statement of the column's table with its new length.
QString WithWiderColumn(const QString& statement, const WiderColumn& column);
