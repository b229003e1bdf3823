// What the database holds: tables, views, columns, keys and sequences, as the binder asks for them. Read from the
// database itself and shared by all connections to databases of the same schema.
#pragma once
#include "platform/sql/syntax.h"

struct sqlite3;

struct CatalogueColumn {
  QString Name;
  DataType Type = DataType::Text;
  int Size = 0;                  // characters of a text, 0 = not known
  int Precision = 0, Scale = 0;  // of a number; 0, 0 = any
  bool NotNull = false;
  bool Computed = false;                        // by the database: no statement writes it
  bool Secret = false;                          // only written, see secret_columns.h
  int Position = 0;                             // from 0
  QString SourceTable = {}, SourceColumn = {};  // of a view: where the values come from, empty for an expression
};

class CatalogueTable {
 public:
  QString Name;
  bool IsView = false;
  bool Private = false;       // rows belong to one session
  QString GeneratedKey = {};  // the key column that the database numbers; empty when it does not
  qint64 FirstKey = 1;
  bool AlwaysNewKey = false;  // also when a key was brought

  const std::vector<CatalogueColumn>& Columns() const;  // of a view: after Resolve
  const QStringList& PrimaryKey() const;
  bool KeyIsRowNumber() const;  // its key is one number; on a server other tables have a hidden column for that
  const CatalogueColumn* Find(QStringView column) const;  // in upper case; null when there is none

  // A view's query, parsed once, and the column names it was made with (empty = those of the query).
  Select& ViewQuery() const;  // the binder gives it names and types, once
  const QStringList& ViewNames() const;
  // Gives a view its columns on first use. `infer` is the binder; it may resolve other views in turn.
  void Resolve(const std::function<std::vector<CatalogueColumn>(const CatalogueTable& view)>& infer) const;

 private:
  friend class Catalogue;
  struct Content;
  std::shared_ptr<Content> content_;
};

// What a catalogue is made of, whichever engine keeps it.
struct CatalogueTexts {
  using Row = std::vector<QByteArray>;
  std::vector<Row> Objects = {};    // "table" or "view", its name, the statement that makes it
  std::vector<Row> Traits = {};     // the rows of TABLE_TRAITS
  std::vector<Row> Sequences = {};  // the name
  bool OnServer = false;
};

class Catalogue {
 public:
  // Reads the schema of an open database, its session's private tables included. Call it again after a CREATE,
  // ALTER or DROP: an unchanged schema gives the same object, a changed one a new object.
  static std::shared_ptr<const Catalogue> Of(sqlite3* database);
  static std::shared_ptr<const Catalogue> Of(const CatalogueTexts& texts);

  bool OnServer = false;  // statements are translated for PostgreSQL, not for the file

  // By schema and name or name alone, in upper case; null when unknown. Prefixes of schemas are dropped.
  const CatalogueTable* Find(const QStringList& path) const;
  const std::vector<const CatalogueTable*>& Tables() const;  // by name
  bool HasSequence(QStringView name) const;
  QStringList NearestTables(const QString& name) const;

  mutable std::shared_ptr<struct TranslationCache> Translations = {};  // kept by translation.cpp for this schema

 private:
  struct Content;
  std::shared_ptr<Content> content_;
};

// The names most like `name`, best first, at most three; none when nothing is near.
QStringList NearestNames(const QString& name, const QStringList& known);
