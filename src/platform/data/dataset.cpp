/*
 * Keeps a cursor over order_, a list of places in the stored rows, and edits one row at a time in
 * a buffer of its own. Open loads the rows and sets the cursor; Edit and InsertAt fill the buffer;
 * Post appends it to the stored rows and points order_ there, while Cancel drops it. Moving the
 * cursor settles a running edit first. To read a row other than the cursor's, active_ is changed
 * for a while and put back. Hooks run between these steps and may close the list, so the state is
 * asked again after several of them.
 */
#include "platform/data/dataset.h"

#include <numeric>

#include "platform/house.h"

std::function<void(const Dataset&)> Dataset::AtLostEdit = [](const Dataset& dataset) {
  std::fprintf(stderr, "%s was closed with typed values\n", qPrintable(dataset.Name));
};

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
  // Without rows the dataset stays closed and AfterOpen is not called.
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
  // AfterOpen may have closed the list again.
  if (Active()) Call(AfterScroll);
}

void Dataset::TakeRows(std::shared_ptr<RowSet> rows) {
  stored_ = std::move(rows);
  MakeFields();
  calculated_.clear();
  calculationFailed_ = false;
  newerRow_ = Nothing;
  // Comes last, since an override of Order may need the fields of the new rows.
  order_ = Order();
}

std::vector<int> Dataset::Order() {
  std::vector<int> order(size_t(stored_->Count()));
  std::iota(order.begin(), order.end(), 0);
  return order;
}

bool Dataset::AskAt(int stored, const std::function<bool()>& question) {
  // Puts active_ back even when the question throws.
  const auto back = qScopeGuard([this, before = active_] { active_ = before; });
  active_ = stored;
  return question();
}

void Dataset::Close() {
  if (!Active()) return;
  RequireUnpinned();
  Call(BeforeClose);
  try {
    if (Editing()) StoreTypedText();
  } catch (const Error&) {
    // Text that its field refused still counts as typed, so AtLostEdit hears of it and closing
    // goes on.
    touched_ = true;
  }
  if (Modified()) AtLostEdit(*this);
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
  // With 5 rows left, cursor 7 becomes 4. Without rows it becomes -1, because the upper bound is
  // applied last.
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
    // An insert skips this, so its cells stay empty, which means NULL.
    for (size_t i = 0; i < columns; ++i) edited_[i] = stored_->Cell(order_[size_t(row_)], int(i)).toByteArray();
  }
  before_ = edited_;
  touched_ = false;
  SetState(state);
}

void Dataset::EndEdit() {
  // Depends on the old state: it must run before SetState leaves Edit or Insert, or RowEditEnds is
  // not called and the buffers stay.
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

void Dataset::RequireUnpinned() const {
  if (Pinned) throw Error("Nejprve dokončete opravu záznamu tlačítkem OK nebo Návrat.");
}

void Dataset::Edit() {
  if (Editing()) return;
  RequireModifiable();
  if (Empty()) throw Error("Není co měnit, seznam je prázdný.");
  Call(BeforeEdit);
  if (Empty()) throw Abort();  // the hook closed the list
  // Before the buffer is filled and the state changes: if it throws, the list is still in Browse
  // and there is nothing to undo.
  RowEditBegins();
  BeginEdit(DatasetState::Edit);
  Call(AfterEdit);
}

void Dataset::Insert() { InsertAt(false); }

void Dataset::InsertLast() { InsertAt(true); }

void Dataset::InsertAt(bool last) {
  RequireModifiable();
  SettleEdit();
  Call(BeforeInsert);
  if (!Active()) throw Abort();
  // An empty list has cursor -1, which becomes 0 here. With order_ 0, 1, 2 and the cursor on 1,
  // Insert gives 0, Inserted, 1, 2 and the cursor stands on the new row.
  row_ = last ? Count() : std::max(row_, 0);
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
  // A throw here leaves buffer and state untouched, so the user can go on editing. The cells are
  // copied only afterwards, since Store may change them.
  Store();
  for (const QByteArray& cell : edited_) stored_->AddCell(cell);
  stored_->EndRow();
  // The earlier version stays in stored_ with nothing in order_ pointing to it; KeptEdit can
  // therefore return to it.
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
    // Cancelling an insert above row 2 leaves the cursor on the former row 2; after InsertLast it
    // falls back to the last row.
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
  if (Empty()) throw Abort();
  // Runs before order_ is touched, so a failure leaves list and cursor as they were.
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
  RequireUnpinned();
  if (!Editing()) return;
  StoreTypedText();
  // touched_ may be read only now, because storing the typed text can set it.
  touched_ ? Post() : Cancel();
}

// Also while the controls are held still: typed text is never lost.
void Dataset::StoreTypedText() {
  // TellWatchers is silent while held_ is above 0, hence the zero for the length of this call.
  const int held = std::exchange(held_, 0);
  const auto back = qScopeGuard([&] { held_ = held; });
  TellWatchers([](DatasetWatcher& watcher) { watcher.StoreTypedText(); });
}

void Dataset::TakeNewerRow(const Cells& cells) {
  for (const QByteArray& cell : cells) stored_->AddCell(cell);
  stored_->EndRow();
  // Remembered so that PutBack can tell whether a newer row came after its copy was made.
  newerRow_ = stored_->Count() - 1;
  RestartFrom(newerRow_);
  TellWatchers([](DatasetWatcher& watcher) { watcher.RowChanged(); });
}

void Dataset::RestartFrom(int stored) {
  order_[size_t(row_)] = stored;
  for (size_t i = 0; i < before_.size(); ++i) {
    // Typed means different from the value at the start. If A was changed to B and the newer row
    // has C, B stays and before_ becomes C; a field left at A takes C.
    const bool typed = edited_[i] != before_[i];
    before_[i] = stored_->Cell(stored, int(i)).toByteArray();
    if (!typed) edited_[i] = before_[i];
  }
}

Dataset::KeptEdit::KeptEdit(Dataset& dataset) : dataset_(dataset), state_(dataset.state_) {
  // Must precede the copies, or text still in an editor would be missing from them.
  dataset.StoreTypedText();
  edited_ = dataset.edited_;
  before_ = dataset.before_;
  order_ = dataset.order_;
  row_ = dataset.row_;
  newerRow_ = dataset.newerRow_;
  touched_ = dataset.touched_;
}

void Dataset::KeptEdit::PutBack() {
  Dataset& d = dataset_;
  // An empty buffer means that no edit was running when the copy was made.
  if (edited_.empty() || !d.Active()) return;
  d.order_ = order_;
  d.row_ = row_;
  d.bof_ = d.eof_ = false;
  // An edit that still runs has not had its RowEditEnds, so it is not begun twice.
  if (state_ == DatasetState::Edit && !d.Editing()) {
    try {
      d.RowEditBegins();
    } catch (const Error&) {  // somebody else took the row meanwhile: what was typed stays all the same
    }
  }
  d.edited_ = edited_;
  d.before_ = before_;
  d.touched_ = touched_;
  // The restored before_ is older than this row; without the restart the edit would go on from
  // outdated values.
  if (d.newerRow_ != newerRow_ && d.newerRow_ >= 0) d.RestartFrom(d.newerRow_);
  d.SetState(state_);
  d.TellRows();
}

bool Dataset::Modified() const { return Editing() && touched_; }

// ---- moving

int Dataset::Count() const { return int(order_.size()); }

void Dataset::MoveTo(int row) {
  row = std::min(std::max(row, 0), Count() - 1);
  // No move, no notice: First on row 0 does not call AfterScroll.
  if (row == row_) return;
  row_ = row;
  TellWatchers([](DatasetWatcher& watcher) { watcher.RowChanged(); });
  Call(AfterScroll);
}

void Dataset::GoTo(int row) {
  if (row == row_ || !Active()) return;
  const int count = Count();
  SettleEdit();
  // With an unchanged new row at 1 and target 3, row 1 vanishes and the wanted record is now at 2.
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
  // On the last row Next only sets Eof and the cursor stays, which is what ends a loop over the
  // rows.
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
      // Converted once, before the search; a column without a text of its own is compared with an
      // empty one.
      wanted.push_back({ &field, CellOfValue(texts.value(i), field) });
    } catch (const Error&) {
      return false;  // no number or date like this
    }
  }
  const int before = active_;
  const auto back = qScopeGuard([&] { active_ = before; });
  const auto found = std::find_if(order_.begin(), order_.end(), [&](int stored) {
    // The fields read the candidate row through active_, while the cursor stays and no watcher is
    // told.
    active_ = stored;
    return std::all_of(wanted.begin(), wanted.end(),
                       [&](const Wanted& one) { return CellOf(*one.Column) == QByteArrayView(one.Cell); });
  });
  if (found == order_.end()) return false;
  // Put back before the guard does it, because the watchers and AfterScroll called by MoveTo must
  // read the cursor's row.
  active_ = before;
  bof_ = eof_ = false;
  MoveTo(int(found - order_.begin()));
  return true;
}

Dataset::RowScope::RowScope(Dataset& dataset, int row) : dataset_(dataset), before_(dataset.active_) {
  // A row out of range makes the fields read Nothing. Scopes may be nested, as each puts back what
  // it found.
  dataset.active_ = row >= 0 && row < dataset.Count() ? dataset.order_[size_t(row)] : Nothing;
}
Dataset::RowScope::~RowScope() { dataset_.active_ = before_; }

// ---- controls

void Dataset::Watch(DatasetWatcher* watcher) { watchers_.push_back(watcher); }
void Dataset::Unwatch(DatasetWatcher* watcher) { std::erase(watchers_, watcher); }

void Dataset::TellWatchers(const std::function<void(DatasetWatcher&)>& tell) {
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
  // The cursor keeps its number, so it may stand on another record now.
  row_ = std::min(std::max(row_, 0), Count() - 1);
  bof_ = eof_ = order_.empty();
  TellRows();
}

Dataset::Hold::Hold(Dataset& dataset) : dataset_(dataset) {
  // Only the outermost Hold notes the state; inner ones just count.
  if (dataset_.held_++ == 0) dataset_.heldState_ = dataset_.state_;
}

Dataset::Hold::~Hold() {
  if (--dataset_.held_ > 0) return;
  try {
    // Compares start and end only: an edit begun and posted under the same Hold is no change of
    // state.
    if (dataset_.heldState_ != dataset_.state_)
      dataset_.TellWatchers([](DatasetWatcher& watcher) { watcher.StateChanged(); });
    // Sent in any case, since the notices held back were not recorded.
    dataset_.TellRows();
  } catch (const Abort&) {
  } catch (const std::exception& error) {  // no exception may leave a destructor
    ReportError(error);
  }
}
