// Several selected rows of a data grid, and the strip that searches and filters.
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>

#include "platform/data/query.h"
#include "platform/ui/data_grid_parts.h"
#include "platform/ui/widget_support.h"

// ---- selected rows

QString DataGridParts::KeyOf(int row) const {
  // The key that finds a row again after a refresh. The grid's own KeyColumns come first, then
  // those of the query; with neither, the texts of the fields that are neither calculated nor
  // blobs make up the key.
  Dataset& data = *Data();
  const Dataset::RowScope at(data, row);
  QStringList columns = Owner.KeyColumns;
  if (const auto* query = dynamic_cast<const Query*>(&data); query && columns.isEmpty()) columns = query->KeyColumns;
  QString key;
  if (columns.isEmpty()) {
    for (const Field* field : data.Fields()) {
      // The separator behind each value keeps neighbours apart: without it "ab" and "c" would give
      // the same key as "a" and "bc".
      if (!field->Calculated && field->Type != DataType::Blob) key += field->Text() + QChar(0x1f);
    }
  }
  for (const QString& column : columns) key += data[column].Text() + QChar(0x1f);
  return key;
}

// Three members describe the selection and have to change together: Selected holds the rows in the
// order of choosing, selected_ answers whether a row is among them, and keys_[i] is the key of
// Selected[i].
void DataGridParts::SetRows(std::vector<int> rows) {
  Selected = std::move(rows);
  selected_ = { Selected.begin(), Selected.end() };
  keys_.clear();
  for (const int row : Selected) keys_ << KeyOf(row);
  viewport()->update();
}

// A row that already has the wanted state is left alone, so no row enters twice here and the
// search below finds the one to remove.
void DataGridParts::SelectRow(int row, bool selected) {
  if (!Data() || row < 0 || row >= Data()->Count() || RowSelected(row) == selected) return;
  if (selected) {
    Selected.push_back(row);
    selected_.insert(row);
    keys_ << KeyOf(row);
  } else {
    const auto found = std::find(Selected.begin(), Selected.end(), row);
    // The key goes first, because its index comes from the iterator that the erase below makes
    // invalid.
    keys_.removeAt(found - Selected.begin());
    Selected.erase(found);
    selected_.erase(row);
  }
  viewport()->update();
}

// To be called when the current row's values may have changed: its key is read anew, or
// FindSelection() would look for the old values and lose the row.
void DataGridParts::KeepKey() {
  const int row = Data() ? Data()->Row() : -1;
  if (RowSelected(row)) keys_[std::find(Selected.begin(), Selected.end(), row) - Selected.begin()] = KeyOf(row);
}

// After a refresh the rows with the keys of the selected ones are selected again, in the same order.
void DataGridParts::FindSelection() {
  // Row numbers may mean other records after a refresh, so the start of a Shift range is
  // forgotten.
  anchor_ = -1;
  const QStringList wanted = keys_;
  Selected.clear();
  selected_.clear();
  if (!Data() || wanted.isEmpty()) return;  // the keys wait for the next opening
  QHash<QString, int> places;
  // Of equal keys the last position counts; the earlier ones stay at -1 and drop out below.
  for (int i = 0; i < wanted.size(); ++i) places[wanted[i]] = i;
  std::vector<int> rows(size_t(wanted.size()), -1);
  // Reads no further than the last key found. With the wanted keys A, B and the rows B, C, A, row
  // 0 goes to place 1 and row 2 to place 0, which selects 2, 0. If several rows share a key, the
  // first is taken.
  for (int row = 0, left = int(places.size()); row < Data()->Count() && left > 0; ++row) {
    const auto place = places.constFind(KeyOf(row));
    if (place == places.constEnd() || rows[size_t(*place)] >= 0) continue;
    rows[size_t(*place)] = row;
    --left;
  }
  // Keys without a row have kept -1. SetRows() then builds keys_ from the rows that were found, so
  // the vanished ones are not looked for again.
  std::erase(rows, -1);
  SetRows(rows);
}

// Dataset rows are turned into surface rows, ChosenRows() works out the new choice among them, and
// the result is turned back.
void DataGridParts::Chosen(Qt::KeyboardModifiers modifiers, bool byMouse) {
  const int row = Data() ? Data()->Row() : -1;
  if (MultiSelect && row >= 0) {
    std::vector<int> rows;  // of the surface: a range leaves out what is filtered away
    for (const int selected : Selected) rows.push_back(SurfaceRow(selected));
    rows = ChosenRows(rows, SurfaceRow(anchor_), SurfaceRow(row), modifiers, byMouse);
    // Has to come before the way back, since -1 is no surface row that DataRow() could translate.
    std::erase(rows, -1);
    for (int& chosen : rows) chosen = DataRow(chosen);
    // Shift leaves the anchor where it is, so that several Shift choices in turn all stretch from
    // the same row.
    if (anchor_ < 0 || !(modifiers & Qt::ShiftModifier)) anchor_ = row;
    if (rows != Selected) SetRows(rows);
  }
  if (byMouse) Guarded([this] { Owner.RowPressed(); });
}

std::vector<int> DataGrid::SelectedRows() const { return parts_->Selected; }
bool DataGrid::RowSelected(int row) const { return parts_->RowSelected(row); }
void DataGrid::SelectRow(int row, bool selected) { parts_->SelectRow(row, selected); }

void DataGrid::SelectAll() {
  std::vector<int> rows;
  // Surface row 0 is no record, hence the start at 1. With a filter only the rows it shows are
  // selected.
  for (int row = 1; row < parts_->RowCount(); ++row) rows.push_back(parts_->DataRow(row));
  parts_->SetRows(std::move(rows));
}

void DataGrid::ClearSelection() { parts_->SetRows({}); }

// ---- search and filter

static QString BareText(const QString& text) {  // without accents, in small letters
  // Built once, at the first call. Decomposition puts the base letter first and its accents behind
  // it, so "Č" becomes "C" with a caron, and the first character in lower case is "c".
  static const std::array<char16_t, 0x250> letters = [] {
    std::array<char16_t, 0x250> made;
    for (char16_t c = 0; c < made.size(); ++c)
      made[c] = QString(QChar(c)).normalized(QString::NormalizationForm_D)[0].toCaseFolded().unicode();
    return made;
  }();
  QString bare = text;
  // Characters beyond the table keep their accents and only lose their capitals.
  for (QChar& c : bare) c = c.unicode() < letters.size() ? QChar(letters[c.unicode()]) : c.toCaseFolded();
  return bare;
}

// The text must have been through BareText() already, as only the field's side is converted here.
// It has to stand whole within one visible column.
bool DataGridParts::RowHolds(int row, const QString& text) {
  const Dataset::RowScope at(*Data(), row);
  return std::any_of(Columns.begin(), Columns.end(), [&](const auto& column) {
    const Field* field = column->Visible() ? column->Data() : nullptr;
    return field && field->Type != DataType::Blob && BareText(field->Text()).contains(text);
  });
}

void DataGridParts::FilterRows() {
  // Set before the loop, whose condition asks Filtered().
  filter_ = FilterLine ? BareText(FilterLine->text()) : QString();
  shown_.clear();
  for (int row = 0; Filtered() && Data() && row < Data()->Count(); ++row) {
    // The row being edited stays in view even if it does not match, or it would vanish under the
    // user's hands.
    if (RowHolds(row, filter_) || (Data()->Editing() && row == Data()->Row())) shown_.push_back(row);
  }
}

void DataGridParts::Search(int from, int step) {
  const QString text = BareText(SearchLine->text());
  const int count = RowCount() - 1;
  int found = -1;
  for (int i = 0; i < count && found < 0 && !text.isEmpty(); ++i) {
    // Goes round the rows in a ring; from counts from 0, the surface row from 1. The second
    // remainder is needed because % keeps the sign: with 5 rows, from -1 and i 0 it gives -1, then
    // 4, then row 5. Without rows the loop does not run, so nothing is divided by zero.
    const int row = ((from + i * step) % count + count) % count + 1;
    if (RowHolds(DataRow(row), text)) found = row;
  }
  QPalette colors = palette();
  // The colours start from the grid's palette each time, so the tint goes away with the next hit
  // or an emptied line.
  if (found < 0 && !text.isEmpty()) colors.setColor(QPalette::Base, QColor(255, 224, 224));
  SearchLine->setPalette(colors);
  if (found > 0) GoTo({ Current().Column, found });
}

// line is the member SearchLine or FilterLine itself, which is set or cleared here.
void DataGridParts::ShowLine(QLineEdit*& line, const QString& caption, bool shown) {
  if (shown == (line != nullptr)) return;
  if (!strip_) {
    strip_ = new QWidget(this);
    strip_->setAutoFillBackground(true);
    (new QHBoxLayout(strip_))->setContentsMargins(6, 3, 6, 3);
  }
  if (shown) {
    auto* label = new QLabel(caption);
    line = new QLineEdit;
    label->setBuddy(line);
    line->setClearButtonEnabled(true);
    line->installEventFilter(this);
    strip_->layout()->addWidget(label);
    strip_->layout()->addWidget(line);
    // The captured reference means the member, not the parameter, so it holds after this method
    // returns and its address tells which line was typed in.
    connect(line, &QLineEdit::textEdited, this, [this, &line] {
      // Starts at the current row and not behind it, so a longer text stays on the same hit as
      // long as that still matches.
      if (&line == &SearchLine) return Search(std::max(0, Current().Row - 1), 1);
      if (!SettleEdit()) return;
      FilterRows();
      ShapeChanged();
      if (Current().Row < 0 && RowCount() > 1) GoTo({ Current().Column, 1 });
    });
  } else {
    // The member is null before FilterRows() runs below, which therefore takes the filter as empty
    // and shows all rows.
    QLineEdit* old = std::exchange(line, nullptr);
    // The label is found by its buddy, which Qt forgets once the line is deleted, so the labels go
    // first.
    for (QLabel* label : strip_->findChildren<QLabel*>()) {
      if (label->buddy() == old) delete label;
    }
    delete old;
    FilterRows();
  }
  const int height = SearchLine || FilterLine ? strip_->sizeHint().height() : 0;
  strip_->setVisible(height > 0);
  setViewportMargins(0, 0, 0, height);
  ShapeChanged();
}

void DataGridParts::resizeEvent(QResizeEvent* event) {
  GridSurface::resizeEvent(event);
  if (stretched_) ShapeChanged();
  if (!strip_) return;
  // The strip fills the bottom margin that ShowLine() reserved. QRect::bottom() is the last pixel
  // row inside, hence the 1.
  const QRect view = viewport()->geometry();
  strip_->setGeometry(view.left(), view.bottom() + 1, view.width(), viewportMargins().bottom());
}

bool DataGridParts::eventFilter(QObject* object, QEvent* event) {
  if (event->type() == QEvent::KeyPress && object && (object == SearchLine || object == FilterLine)) {
    const auto* key = static_cast<QKeyEvent*>(event);
    const bool enter = key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter, down = key->key() == Qt::Key_Down,
               up = key->key() == Qt::Key_Up;
    const bool back = up || key->modifiers() & Qt::ShiftModifier;
    if (object == SearchLine && (enter || down || up)) {
      // From surface row 3, Enter starts at index 3, which is row 4; backwards it starts at index
      // 1, which is row 2. Search() wraps indexes beyond either end.
      Search(Current().Row - 1 + (back ? -1 : 1), back ? -1 : 1);
      return true;
    }
    // Reached by Enter and Down only from the filter line, by Escape from both; they lead back
    // into the grid.
    if (enter || down || key->key() == Qt::Key_Escape) {
      setFocus();
      return true;
    }
  }
  return GridSurface::eventFilter(object, event);
}
