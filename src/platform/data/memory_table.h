// Rows that live in memory only, filled by hand: lists that a window composes, tables read from files.
#pragma once
#include "platform/data/dataset.h"

class MemoryTable : public Dataset {
 public:
  Field& AddField(const QString& name, DataType type, int size = 0);
  void ClearFields();
  void Append(const QVariantList& values);  // a row at the end, without hooks
  void Clear();                             // all rows
  void SortBy(const QString& column, bool descending = false);
  std::function<bool()> Shows = {};         // which rows are seen; empty = all. Apply by Refresh
};
