// Rows that live in memory only, filled by hand: lists that a window composes, tables read from files.
#pragma once
#include "platform/data/dataset.h"

class MemoryTable : public Dataset {
 public:
  // Which rows are seen, asked with the fields on each; empty = all. Apply by Refresh.
  std::function<bool()> Shows = {};

  MemoryTable();
  Field& AddField(const QString& name, DataType type, int size = 0);  // before the first row
  void ClearFields();                                                 // and all rows
  void Append(const QVariantList& values);  // a row at the end, without hooks; opens a closed table
  void Clear();                             // all rows
  // Numbers and dates by value, texts in Czech order, NULLs last.
  void SortBy(const QString& column, bool descending = false);

  // Closing keeps the rows. Inside a RowScope a field may be set: the row changes at once, without hooks.

 protected:
  std::shared_ptr<RowSet> Load() override { return rows_; }
  void Store() override;
  void Remove() override;
  std::vector<int> Order() override;
  bool KeepsRow(int before, int now) override;

 private:
  std::shared_ptr<RowSet> rows_;
  std::vector<int> all_;  // all rows in their order, also those that are not seen
};
