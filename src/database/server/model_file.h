// A database file as the model of a server's database: its definitions and its rows, all as of one moment.
// server_database reads it.
#pragma once
#include "platform/sql/catalogue.h"

struct sqlite3_stmt;

class ModelFile {
 public:
  explicit ModelFile(const QString& path);
  ~ModelFile();
  ModelFile(const ModelFile&) = delete;

  const Catalogue& Schema() const { return *catalogue_; }
  sqlite3* Engine() const { return file_; }
  std::vector<const CatalogueTable*> Tables() const;       // those that a server has as tables too
  std::vector<QStringList> Ask(const QString& sql) const;  // in the engine's own SQL

  QStringList Misfits(const CatalogueTable& table) const;  // what a server would refuse, a line for each column
  // The rows as lines for COPY: the columns that are not computed, then the row number unless the key is that.
  void Rows(const CatalogueTable& table, const std::function<void(const QByteArray& line)>& put) const;

 private:
  void EachRow(const QString& sql, const std::function<void(sqlite3_stmt* row)>& take) const;

  sqlite3* file_ = nullptr;
  std::shared_ptr<const Catalogue> catalogue_;
};

std::vector<const CatalogueColumn*> StoredColumns(const CatalogueTable& table);  // those that are not computed
