/*
 * Keeps a table's rows in memory and decides which are seen. The cells lie in rows_, all_ lists
 * the valid row numbers in their order, and order_ holds those that are shown. A changed row gets
 * a new number at the end of rows_, and the lists are switched over to it.
 */
#include "platform/data/memory_table.h"

MemoryTable::MemoryTable() : rows_(std::make_shared<RowSet>()) {}

Field& MemoryTable::AddField(const QString& name, DataType type, int size) {
  if (!all_.empty()) throw Error("Sloupec " + name + " nelze přidat k řádkům.");
  rows_->Columns.push_back({ name.toUpper(), type, size });
  stored_ = rows_;
  MakeFields();
  return (*this)[name];
}

void MemoryTable::ClearFields() {
  Close();
  all_.clear();
  stored_ = rows_ = std::make_shared<RowSet>();
  MakeFields();
}

void MemoryTable::Append(const QVariantList& values) {
  if (!Active()) Open();
  const std::vector<Field*> fields = Fields();
  // Stored fields come first in Fields(), so fields[i] belongs to column i. Values that are
  // missing become NULL, surplus ones are ignored.
  for (size_t i = 0; i < rows_->Columns.size(); ++i)
    rows_->AddCell(CellOfValue(values.value(qsizetype(i)), *fields[i]));
  rows_->EndRow();
  all_.push_back(rows_->Count() - 1);
  order_.push_back(all_.back());
  RowsMoved();
}

void MemoryTable::Clear() {
  Cancel();
  all_.clear();
  order_.clear();
  auto empty = std::make_shared<RowSet>();
  empty->Columns = rows_->Columns;
  rows_ = std::move(empty);
  if (Active()) TakeRows(rows_);
  RowsMoved();
}

void MemoryTable::SortBy(const QString& column, bool descending) {
  Post();
  const Field& field = (*this)[column];
  const int index = field.Index();
  const bool number = field.Type == DataType::Number;
  std::stable_sort(all_.begin(), all_.end(), [&](int left, int right) {
    const QByteArrayView a = rows_->Cell(left, index), b = rows_->Cell(right, index);
    if (a.isEmpty() || b.isEmpty()) return descending ? a.isEmpty() && !b.isEmpty() : b.isEmpty() && !a.isEmpty();
    const bool less = number ? a.toDouble() < b.toDouble()
                             : QString::localeAwareCompare(QString::fromUtf8(a), QString::fromUtf8(b)) < 0;
    // Not simply the opposite of less: equal rows must answer false both ways, or the sort has no
    // valid order.
    const bool more = number ? a.toDouble() > b.toDouble()
                             : QString::localeAwareCompare(QString::fromUtf8(a), QString::fromUtf8(b)) > 0;
    return descending ? more : less;
  });
  if (!Active()) return;
  order_ = Order();
  RowsMoved();
}

void MemoryTable::Store() {
  const int made = rows_->Count();  // where the row is going to stand
  if (state_ == DatasetState::Edit) {
    KeepsRow(StoredRow(Row()), made);
  } else {
    // A new row goes right before the next seen one, after hidden rows between: with all_ {0, 1,
    // 2, 3} and 1 and 2 hidden, inserting after 0 gives {0, 1, 2, 4, 3}.
    const auto next = Row() + 1 < Count() ? std::find(all_.begin(), all_.end(), StoredRow(Row() + 1)) : all_.end();
    all_.insert(next, made);
  }
}

void MemoryTable::Remove() { std::erase(all_, StoredRow(Row())); }

std::vector<int> MemoryTable::Order() {
  std::vector<int> order;
  for (const int row : all_) {
    if (!Shows || AskAt(row, Shows)) order.push_back(row);
  }
  return order;
}

// Serves both Store and a change inside a RowScope; true lets the latter go on.
bool MemoryTable::KeepsRow(int before, int now) {
  std::replace(all_.begin(), all_.end(), before, now);
  return true;
}
