// The first statement of whatever decides by a row and then writes. What a window or a list shows of it may be hours
// old, so the row is locked until the end of the transaction and read as it is now:
//
//   DbTransaction together;
//   LockedRow request("PREZKUM", id);
//   if (request["STAV"].Text() == "13") throw Error("Žádost už byla uzavřena.");
//   Change("delete from PREZKUM …", …);
//   together.Commit();
//
// Nobody else's order of locks is known, so it waits for a colleague only a moment. WalkList calls it for every row.
#pragma once
#include "common/sql/statements.h"

struct RowIsGone : Error {
  RowIsGone() : Error("záznam mezitím smazal jiný uživatel") {}
};

class LockedRow : public QueryRows {
 public:
  // Found by the table's primary key of one column. Throws RowIsGone, or a DbError of the kind Locked.
  LockedRow(const QString& table, const QVariant& key);
};

// While it lives, nobody else locks or writes the row: for work with a service, during which no transaction is open.
// The table has a numeric key.
class HeldRow {
 public:
  HeldRow(const QString& table, qint64 key);
  ~HeldRow();
  HeldRow(const HeldRow&) = delete;
  explicit operator bool() const { return held_; }  // false = a colleague has it
  void Require() const;                             // throws who has it

 private:
  const QString table_;
  const qint64 key_;
  const bool held_;
};
