// Variables of a PL/SQL block with their types and scopes. The block interpreter keeps one of these while it runs.
#pragma once
#include "platform/sql/connection.h"
#include "platform/sql/syntax.h"

struct BlockDeclaration;

using CollectionKey = std::pair<qint64, QString>;  // a number, or a text with number 0

struct BlockVariable {
  enum Kind { Scalar, Collection, Record, Cursor, Exception } What = Scalar;
  SqlType Type = {};
  bool IsBoolean = false, IsWhole = false;  // a boolean holds 1 or 0
  QVariant Value = {};                      // of a scalar: QString, qint64, double, QDateTime, QByteArray

  std::map<CollectionKey, QVariant> Items = {};
  bool IsList = false;  // made by a constructor: only places that exist may be written

  std::vector<std::pair<QString, QVariant>> Fields = {};  // of a record
  QVariant* Field(QStringView name);                      // null when there is none
  const QVariant* Field(QStringView name) const { return const_cast<BlockVariable*>(this)->Field(name); }

  const BlockDeclaration* Declared = nullptr;  // of a cursor
  std::shared_ptr<RowSet> Rows = {};           // null = closed
  int Fetched = 0;                             // rows taken; one more than there are after the last
  bool Found() const { return Rows && Fetched > 0 && Fetched <= Rows->Count(); }

  int Ora = 0;  // of an exception

  void Set(const QVariant& value);  // converts to the declared type: ORA-06502
  void SetRow(const RowSet& rows, int row);
  void SetItems(const QVariantList& values);
  QVariantList ItemValues() const;
};

QVariant CellValue(const RowSet& rows, int row, int column);

class BlockScopes {
 public:
  void Enter() { scopes_.emplace_back(); }
  void Leave() { scopes_.pop_back(); }
  BlockVariable& Declare(const QString& name, BlockVariable variable = {}) {
    return scopes_.back()[name] = std::move(variable);
  }
  BlockVariable* Find(const QString& name);

 private:
  std::vector<std::map<QString, BlockVariable>> scopes_;
};
