// The steps by which a server's database gets the schema of its model. The making of a database and its upgrade share
// them; all run in the caller's transaction.
#pragma once
#include "database/server/model_file.h"
#include "platform/sql/server/server_link.h"

class ServerSchemaMaker {
 public:
  ServerSchemaMaker(ServerLink& server, const ModelFile& model) : server_(server), model_(model) {}

  void Found(const QString& extension);        // first: the functions of the extension, and foundation.sql
  void Define(const QStringList& statements);  // of tables, columns and indexes, in Oracle's SQL
  void CopyRows(const CatalogueTable& table);
  void Finish();  // last: views, sequences, triggers, accounts and rights

  // The statements that make the model's tables or indexes, by name; `kind` is "table" or "index".
  QMap<QString, QString> Wanted(const QString& kind) const;
  QMap<QString, QString> Stored(const QString& kind) const;  // what Wanted gave when the server was last finished

 private:
  std::shared_ptr<const Catalogue> ServerCatalogue() const;
  void NoteTexts();
  void MakeSequences();
  void GrantRights();

  ServerLink& server_;
  const ModelFile& model_;
};
