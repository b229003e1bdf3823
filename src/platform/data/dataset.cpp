#include "platform/data/dataset.h"

#include <numeric>

#include "platform/house.h"

Dataset::~Dataset() {
  for (DatasetWatcher* watcher : std::exchange(watchers_, {})) watcher->Gone();
}

static void Call(const Hook& hook) {
  if (!hook) return;
  const Hook kept = hook;  // a hook may replace itself
  kept();
}

// ---- opening and closing

void Dataset::Open() {
  if (Active()) return;
  Call(BeforeOpen);
  std::shared_ptr<RowSet> rows = Load();
  if (!rows) return;
  TakeRows(std::move(rows));
  Opened();
}

void Dataset::Opened() {
  row_ = order_.empty() ? -1 : 0;
  bof_ = true;
  eof_ = order_.empty();
  SetState(DatasetState::Browse);
  TellRows();
  Call(AfterOpen);
  if (Active()) Call(AfterScroll);
}

void Dataset::TakeRows(std::shared_ptr<RowSet> rows) {
  stored_ = std::move(rows);
  MakeFields();
  calculated_.clear();
  calculationFailed_ = false;
  order_ = Order();
}

std::vector<int> Dataset::Order() {
  std::vector<int> order(size_t(stored_->Count()));
  std::iota(order.begin(), order.end(), 0);
  return order;
}

bool Dataset::AskAt(int stored, const std::function<bool()>& question) {
  const auto back = qScopeGuard([this, before = active_] { active_ = before; });
  active_ = stored;
  return question();
}

void Dataset::Close() {
  if (!Active()) return;
  Call(BeforeClose);
  EndEdit();
  stored_.reset();
  order_.clear();
  row_ = -1;
  bof_ = eof_ = true;
  SetState(DatasetState::Closed);
  TellRows();
  Call(AfterClose);
}

void Dataset::Refresh() {
  if (!Active()) return Open();
  SettleEdit();
  std::shared_ptr<RowSet> rows = Load();
  if (!rows) return;
  TakeRows(std::move(rows));
  row_ = std::min(std::max(row_, 0), Count() - 1);
  bof_ = eof_ = order_.empty();
  TellRows();
}

// ---- editing

void Dataset::SetState(DatasetState state) {
  if (state_ == state) return;
  state_ = state;
  DropCalculated();
  TellWatchers([](DatasetWatcher& watcher) { watcher.StateChanged(); });
}

void Dataset::BeginEdit(DatasetState state) {
  const size_t columns = stored_->Columns.size();
  edited_.assign(columns, {});
  if (state == DatasetState::Edit) {
    for (size_t i = 0; i < columns; ++i) edited_[i] = stored_->Cell(order_[size_t(row_)], int(i)).toByteArray();
  }
  before_ = edited_;
  touched_ = false;
  SetState(state);
}

void Dataset::EndEdit() {
  if (!Editing()) return;
  RowEditEnds();
  edited_.clear();
  before_.clear();
  touched_ = false;
}

void Dataset::RequireModifiable() const {
  if (!Active()) throw Error("Seznam není otevřen: " + Name);
  if (!CanModify()) throw Error("Seznam je jen ke čtení: " + Name);
}

void Dataset::Edit() {
  if (Editing()) return;
  RequireModifiable();
  if (Empty()) throw Error("Není co měnit, seznam je prázdný.");
  Call(BeforeEdit);
  RowEditBegins();
  BeginEdit(DatasetState::Edit);
  Call(AfterEdit);
}

void Dataset::Insert() {
  RequireModifiable();
  SettleEdit();
  Call(BeforeInsert);
  row_ = std::max(row_, 0);
  order_.insert(order_.begin() + row_, Inserted);
  bof_ = eof_ = false;
  BeginEdit(DatasetState::Insert);
  TellRows();
  Call(AfterInsert);
  if (Editing()) Call(AfterScroll);
}

void Dataset::Post() {
  if (!Editing()) return;
  StoreTypedText();
  Call(BeforePost);
  if (!Editing()) return;
  Store();
  for (const QByteArray& cell : edited_) stored_->AddCell(cell);
  stored_->EndRow();
  order_[size_t(row_)] = stored_->Count() - 1;
  const bool inserted = state_ == DatasetState::Insert;
  EndEdit();
  SetState(DatasetState::Browse);
  DropCalculated();
  if (inserted) {
    TellRows();
  } else {
    TellWatchers([](DatasetWatcher& watcher) { watcher.RowChanged(); });
  }
  Call(AfterPost);
}

void Dataset::Cancel() {
  if (!Editing()) return;
  Call(BeforeCancel);
  const bool inserted = state_ == DatasetState::Insert;
  EndEdit();
  if (inserted) {
    order_.erase(order_.begin() + row_);
    row_ = std::min(row_, Count() - 1);
    bof_ = eof_ = order_.empty();
  }
  SetState(DatasetState::Browse);
  if (inserted) {
    TellRows();
  } else {
    TellWatchers([](DatasetWatcher& watcher) { watcher.RowChanged(); });
  }
  Call(AfterCancel);
}

void Dataset::Delete() {
  if (state_ == DatasetState::Insert) return Cancel();
  RequireModifiable();
  if (Empty()) throw Error("Není co smazat, seznam je prázdný.");
  Call(BeforeDelete);
  Remove();
  EndEdit();
  order_.erase(order_.begin() + row_);
  row_ = std::min(row_, Count() - 1);
  bof_ = eof_ = order_.empty();
  SetState(DatasetState::Browse);
  DropCalculated();
  TellRows();
  Call(AfterDelete);
  Call(AfterScroll);
}

void Dataset::SettleEdit() {
  if (!Editing()) return;
  StoreTypedText();
  touched_ ? Post() : Cancel();
}

// Also while the controls are held still: typed text is never lost.
void Dataset::StoreTypedText() {
  const int held = std::exchange(held_, 0);
  const auto back = qScopeGuard([&] { held_ = held; });
  TellWatchers([](DatasetWatcher& watcher) { watcher.StoreTypedText(); });
}

bool Dataset::Modified() const { return Editing() && touched_; }
bool Dataset::Changed(const Field& field) const { return !field.Calculated && edited_[size_t(field.index_)] != before_[size_t(field.index_)]; }

// ---- moving

int Dataset::Count() const { return int(order_.size()); }

void Dataset::MoveTo(int row) {
  row = std::min(std::max(row, 0), Count() - 1);
  if (row == row_) return;
  row_ = row;
  TellWatchers([](DatasetWatcher& watcher) { watcher.RowChanged(); });
  Call(AfterScroll);
}

void Dataset::GoTo(int row) {
  if (row == row_ || !Active()) return;
  const int count = Count();
  SettleEdit();
  if (Count() < count && row > row_) --row;  // an unchanged new row went away
  bof_ = eof_ = Empty();
  MoveTo(row);
}

void Dataset::First() {
  SettleEdit();
  bof_ = true;
  eof_ = Empty();
  MoveTo(0);
}

void Dataset::Last() {
  SettleEdit();
  eof_ = true;
  bof_ = Empty();
  MoveTo(Count() - 1);
}

void Dataset::Next() {
  SettleEdit();
  eof_ = row_ >= Count() - 1;
  bof_ = Empty();
  if (!eof_) MoveTo(row_ + 1);
}

void Dataset::Prior() {
  SettleEdit();
  bof_ = row_ <= 0;
  eof_ = Empty();
  if (!bof_) MoveTo(row_ - 1);
}

bool Dataset::Locate(const QStringList& columns, const QStringList& texts) {
  SettleEdit();
  if (!Active()) return false;
  struct Wanted {
    const Field* Column;
    QByteArray Cell;
  };
  std::vector<Wanted> wanted;
  for (qsizetype i = 0; i < columns.size(); ++i) {
    const Field& field = (*this)[columns[i]];
    try {
      wanted.push_back({ &field, CellOfValue(texts.value(i), field) });
    } catch (const Error&) {
      return false;  // no number or date like this
    }
  }
  const int before = active_;
  const auto back = qScopeGuard([&] { active_ = before; });
  const auto found = std::find_if(order_.begin(), order_.end(), [&](int stored) {
    active_ = stored;
    return std::all_of(wanted.begin(), wanted.end(), [&](const Wanted& one) { return CellOf(*one.Column) == QByteArrayView(one.Cell); });
  });
  if (found == order_.end()) return false;
  active_ = before;
  bof_ = eof_ = false;
  MoveTo(int(found - order_.begin()));
  return true;
}

Dataset::RowScope::RowScope(Dataset& dataset, int row) : dataset_(dataset), before_(dataset.active_) {
  dataset.active_ = row >= 0 && row < dataset.Count() ? dataset.order_[size_t(row)] : Nothing;
}
Dataset::RowScope::~RowScope() { dataset_.active_ = before_; }

// ---- fields

static size_t HashName(QAnyStringView name) {
  size_t hash = 5381;
  name.visit([&](auto text) {
    for (qsizetype i = 0; i < text.size(); ++i) {
      const auto c = [&] {
        if constexpr (std::is_same_v<decltype(text), QStringView>)
          return uint(text[i].unicode());
        else
          return uint(uchar(QLatin1StringView(reinterpret_cast<const char*>(text.data()), text.size())[i].toLatin1()));
      }();
      if (c >= 0x80) {  // letters beyond ASCII are spelt differently in each encoding
        hash = 5381;
        return;
      }
      hash = hash * 33 + (c | 0x20);
    }
  });
  return hash;
}

int Dataset::IndexOf(QAnyStringView column) const {
  if (places_.empty()) return -1;
  for (size_t i = HashName(column) & (places_.size() - 1); places_[i] >= 0; i = (i + 1) & (places_.size() - 1)) {
    if (QAnyStringView::compare(fields_[size_t(places_[i])]->Name, column, Qt::CaseInsensitive) == 0) return places_[i];
  }
  return -1;
}

void Dataset::MakeFields() {
  std::vector<std::unique_ptr<Field>> old = std::exchange(fields_, {});
  const auto take = [&](const ResultColumn& column) {
    for (std::unique_ptr<Field>& field : old) {
      if (field && !field->Calculated && field->Name == column.Name && field->Type == column.Type) return std::move(field);
    }
    auto made = std::make_unique<Field>();
    made->Name = made->Label = column.Name;
    made->Type = column.Type;
    made->ReadOnly = !Writable(column);
    return made;
  };
  for (const ResultColumn& column : stored_->Columns) {
    std::unique_ptr<Field> field = take(column);
    field->Size = column.Size;
    field->Precision = column.Precision;
    field->Scale = column.Scale;
    if (field->DisplayWidth == 0) field->DisplayWidth = column.Type == DataType::Date ? 10 : column.Size > 0 ? column.Size
                                                                                                             : 10;
    field->owner_ = this;
    field->index_ = int(fields_.size());
    fields_.push_back(std::move(field));
  }
  int calculated = 0;
  for (std::unique_ptr<Field>& field : old) {
    if (!field || !field->Calculated) continue;
    field->index_ = calculated++;
    fields_.push_back(std::move(field));
  }
  places_.assign(std::bit_ceil(fields_.size() * 2 + 1), -1);
  for (size_t n = 0; n < fields_.size(); ++n) {
    size_t i = HashName(fields_[n]->Name) & (places_.size() - 1);
    while (places_[i] >= 0) i = (i + 1) & (places_.size() - 1);
    places_[i] = int(n);
  }
}

Field* Dataset::FindField(QAnyStringView column) {
  const int index = IndexOf(column);
  return index < 0 ? nullptr : fields_[size_t(index)].get();
}

Field& Dataset::operator[](QAnyStringView column) {
  if (Field* field = FindField(column)) return *field;
  throw Error(QString("Sloupec %1 v seznamu %2 není.").arg(column.toString(), Name));
}

std::vector<Field*> Dataset::Fields() {
  std::vector<Field*> fields;
  for (const std::unique_ptr<Field>& field : fields_) fields.push_back(field.get());
  return fields;
}

void Dataset::AddCalculated(const QString& name, DataType type, int size) {
  if (FindField(name)) return;
  auto field = std::make_unique<Field>();
  field->Name = field->Label = name.toUpper();
  field->Type = type;
  field->Size = field->DisplayWidth = size;
  field->Calculated = field->ReadOnly = true;
  field->owner_ = this;
  fields_.push_back(std::move(field));
  if (!stored_) stored_ = std::make_shared<RowSet>();
  MakeFields();
  DropCalculated();
}

int Dataset::ActiveRow() const { return active_ != Cursor ? active_ : row_ >= 0 ? order_[size_t(row_)]
                                                                                : Nothing; }

QByteArrayView Dataset::CellOf(const Field& field) const {
  const int row = ActiveRow();
  if (row == Nothing || !Active()) return {};
  if (field.Calculated) {
    if (!calculated_.contains(row)) const_cast<Dataset*>(this)->Calculate(row);
    const auto found = calculated_.find(row);
    return found == calculated_.end() ? QByteArrayView() : QByteArrayView(found->second[size_t(field.index_)]);
  }
  if (ReadsEditedRow()) return edited_[size_t(field.index_)];
  return stored_->Cell(row, field.index_);
}

void Dataset::SetCell(Field& field, const QByteArray& cell) {
  if (field.Calculated) {
    if (!calculating_) throw Error("Vypočtený sloupec " + field.Name + " nelze měnit.");
    (*calculating_)[size_t(field.index_)] = cell;
    return;
  }
  if (active_ != Cursor && !(row_ >= 0 && active_ == order_[size_t(row_)])) return SetCellInScope(field, cell);
  if (!Editing()) Edit();
  if (!Editing()) throw Abort();
  QByteArray& old = edited_[size_t(field.index_)];
  if (old == cell) return;
  old = cell;
  touched_ = true;
  calculated_.erase(order_[size_t(row_)]);
  TellWatchers([&](DatasetWatcher& watcher) { watcher.FieldChanged(field); });
  if (field.OnChange) field.OnChange(field);
}

// Rows in memory may be changed where they stand, without an edit and its hooks.
void Dataset::SetCellInScope(Field& field, const QByteArray& cell) {
  if (active_ == Nothing) throw Error("Měnit lze jen řádek, který je v seznamu.");
  for (int i = 0; i < int(stored_->Columns.size()); ++i) stored_->AddCell(i == field.index_ ? QByteArrayView(cell) : QByteArrayView(stored_->Cell(active_, i).toByteArray()));
  stored_->EndRow();
  const int made = stored_->Count() - 1;
  if (!KeepsRow(active_, made)) throw Error("Měnit lze jen aktuální řádek.");
  std::replace(order_.begin(), order_.end(), active_, made);
  calculated_.erase(active_);
  active_ = made;
}

void Dataset::Calculate(int row) {
  const size_t count = size_t(std::count_if(fields_.begin(), fields_.end(), [](const auto& field) { return field->Calculated; }));
  Cells& cells = calculated_[row] = Cells(count);
  const auto back = qScopeGuard([this, active = active_, calculating = calculating_] {
    active_ = active;
    calculating_ = calculating;
  });
  active_ = row;
  calculating_ = &cells;
  try {
    Call(CalcFields);
  } catch (const Abort&) {
  } catch (const std::exception& error) {  // told once; painting goes on with empty cells
    if (!std::exchange(calculationFailed_, true)) ReportError(error);
  }
}

void Dataset::DropCalculated() {
  if (!calculating_) calculated_.clear();
}

// ---- controls

void Dataset::Watch(DatasetWatcher* watcher) { watchers_.push_back(watcher); }
void Dataset::Unwatch(DatasetWatcher* watcher) { std::erase(watchers_, watcher); }

template <class Tell>
void Dataset::TellWatchers(const Tell& tell) {
  if (held_ > 0) return;
  const std::vector<DatasetWatcher*> watchers = watchers_;  // a control may come or go meanwhile
  for (DatasetWatcher* watcher : watchers) {
    if (std::find(watchers_.begin(), watchers_.end(), watcher) != watchers_.end()) tell(*watcher);
  }
}

void Dataset::TellRows() {
  TellWatchers([](DatasetWatcher& watcher) { watcher.RowsChanged(); });
}

void Dataset::RowsMoved() {
  row_ = std::min(std::max(row_, 0), Count() - 1);
  bof_ = eof_ = order_.empty();
  TellRows();
}

Dataset::Hold::Hold(Dataset& dataset) : dataset_(dataset) {
  if (dataset_.held_++ == 0) dataset_.heldState_ = dataset_.state_;
}

Dataset::Hold::~Hold() {
  if (--dataset_.held_ > 0) return;
  if (dataset_.heldState_ != dataset_.state_) dataset_.TellWatchers([](DatasetWatcher& watcher) { watcher.StateChanged(); });
  dataset_.TellRows();
}
