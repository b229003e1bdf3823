/*
 * Carries a dataset's rows onto a surface of cells and takes the user's keys, clicks and typed
 * text back to it. Surface row 0 is the title and column 0 the indicator, so numbers are shifted
 * by one against the dataset and the column list; DataRow, SurfaceRow and ColumnAt translate, the
 * first two also through the filter. Notices from the dataset rebuild columns, filter and
 * selection in that order, or just repaint a row. Typed text reaches its field through StoreText
 * and the dataset through SettleEdit.
 */
#include "platform/ui/data_grid_parts.h"

#include <QKeyEvent>

#include "platform/data/query.h"
#include "platform/ui/widget_support.h"

DataGridParts::DataGridParts(DataGrid& owner) : Owner(owner) { ShapeChanged(); }

// The source must not call a watcher that is gone. Gone() has cleared the pointer if the source
// went first.
DataGridParts::~DataGridParts() {
  if (Source) Source->Unwatch(this);
}

// A disabled source and a closed dataset both read as no data. Where a closed one matters too, as
// in RowsChanged, Owner.Data() is asked instead.
Dataset* DataGridParts::Data() const {
  Dataset* data = Source && Source->Enabled ? Source->Data() : nullptr;
  return data && data->Active() ? data : nullptr;
}

// ---- rows and columns

int DataGridParts::RowCount() const {
  // The title counts as a row, so an empty or closed dataset gives 1, not 0.
  const Dataset* data = Data();
  return 1 + (!data ? 0 : Filtered() ? int(shown_.size()) : data->Count());
}

// The opposite of DataRow. The binary search needs shown_ in ascending order: with rows 2, 5 and 9
// shown, row 5 stands at surface row 2 and row 4 gives -1.
int DataGridParts::SurfaceRow(int row) const {
  if (row < 0) return -1;
  if (!Filtered()) return row + 1;
  const auto found = std::lower_bound(shown_.begin(), shown_.end(), row);
  return found != shown_.end() && *found == row ? int(found - shown_.begin()) + 1 : -1;
}

int DataGridParts::RowHeight() const { return FixedHeight > 0 ? FixedHeight : fontMetrics().height() * 4 / 3; }

// The spare width is added only here and never stored in width_, so it follows the size of the
// window. A column whose width was set gets none.
int DataGridParts::ColumnWidth(int column) const {
  const GridColumn* shown = ColumnAt(column);
  if (!shown) return fontMetrics().height() * 6 / 5;
  if (!ColumnShown(*shown)) return 0;
  return shown->width_ + (shown == stretched_ && !shown->widthSet_ ? SpareWidth() : 0);
}

// Sums the plain width_ values: asking ColumnWidth for the stretched column would lead straight
// back here. With a viewport of 800, an indicator of 18 and columns of 600 in all, 182 are left.
int DataGridParts::SpareWidth() const {
  int spare = viewport()->width() - ColumnWidth(0);
  for (const auto& column : Columns) spare -= ColumnShown(*column) ? column->width_ : 0;
  return std::max(0, spare);
}

// Also the limit in RowsChanged up to which a refreshed dataset is measured again.
static constexpr int kMeasuredRows = 100;

// Only texts that are about as long as the longest so far are measured.
int DataGridParts::WidthOfValues(Field& field) {
  constexpr int kLongest = 60;
  int widest = 0;
  qsizetype longest = 0;
  QString last;
  for (int row = 0; row < std::min(kMeasuredRows, Data()->Count()); ++row) {
    const CellStyle style = StyleOf(field, row, false);
    const Dataset::RowScope at(*Data(), row);
    const QString text = (style.Text ? *style.Text : ShownText(field)).left(kLongest);
    // Letters differ in width, so slightly shorter texts still get a chance: after one of 20
    // characters, 18 are measured and 17 are not.
    if (text.size() + 2 < longest || text == last) continue;
    longest = std::max(longest, text.size());
    last = text;
    widest = std::max(widest, fontMetrics().horizontalAdvance(text) * (style.Bold ? 11 : 10) / 10);
  }
  return widest;
}

// Columns grow and never shrink, so they do not jump from one record to the next.
void DataGridParts::FitColumns() {
  const int margins = 12, limit = qRound(320 * ScaleOf(Owner));
  // Chosen anew each time, as columns may have been hidden, set or replaced since.
  stretched_ = nullptr;
  for (const auto& column : Columns) {
    Field* field = ColumnShown(*column) ? column->Data() : nullptr;
    if (!field) continue;
    // Stands before the check of the width, so numbers move to the right even in a column whose
    // width is settled.
    if (field->Type == DataType::Number && !column->alignmentSet_) {
      column->alignment_ = column->titleAlignment_ = Align::Right;
    }
    if (column->widthSet_ || field->Type == DataType::Blob) continue;
    const int title = fontMetrics().horizontalAdvance(column->Title());
    const int values = column->checked_.isNull() ? WidthOfValues(*field) : 0;
    // The limit holds back the measured width, not one that is already larger. Unscaled, a title
    // of 50 and values of 400 want 412 and get 320; a column of 350 stays at 350.
    column->width_ = std::max(column->width_, std::min(limit, std::max(title, values) + margins));
    // Only left-aligned text wider than a third of the limit, 106 unscaled, may stretch; the
    // widest such column wins.
    const bool name = field->Type == DataType::Text && column->alignment_ == Align::Left && column->width_ > limit / 3;
    if (name && (!stretched_ || column->width_ > stretched_->width_)) stretched_ = column.get();
  }
}

CellPlace DataGridParts::Current() const {
  const Dataset* data = Data();
  const auto place = [&](const auto& wanted) {
    return int(std::find_if(Columns.begin(), Columns.end(), wanted) - Columns.begin()) + 1;
  };
  // A search without result yields the size of the list plus 1, which is ColumnCount(). That sends
  // it on to the first column shown, and if there is none either, to -1.
  int column = place([this](const auto& one) { return one.get() == CurrentColumn && ColumnShown(*one); });
  // A hidden one is never typed into.
  if (column == ColumnCount()) column = place([this](const auto& one) { return ColumnShown(*one); });
  return { column < ColumnCount() ? column : -1, data ? SurfaceRow(data->Row()) : -1 };
}

// Without columns of the window's own there is one for each field; those that stay keep what the user made of them.
void DataGridParts::MakeColumns() {
  Dataset* data = Data();
  if (OwnColumns || !data) return;
  const std::vector<Field*> fields = data->Fields();
  const bool same =
      fields.size() == Columns.size() &&
      std::all_of(fields.begin(), fields.end(), [this](const Field* field) { return Owner.FindColumn(field->Name); });
  if (same) return;
  const int digit = fontMetrics().horizontalAdvance('0');
  // The editor stands over a cell whose column is about to be destroyed, so it goes first.
  DropEditor();
  Columns.clear();
  for (const Field* field : fields) {
    // Another width was asked for.
    const int characters = field->DisplayWidth == field->Size ? std::clamp(field->Size, 4, 24) : field->DisplayWidth;
    // The constructor is private and open to this class as a friend; std::make_unique could not
    // call it.
    Columns.emplace_back(new GridColumn(Owner, field->Name));
    // The wider of values and title counts: 24 characters of 7 pixels make 168, a title of 60 only
    // 67, so the column gets 180.
    Columns.back()->width_ =
        std::max(characters * digit, fontMetrics().horizontalAdvance(Columns.back()->Title()) + digit) + 12;
    if (field->Type == DataType::Number) Columns.back()->alignment_ = Columns.back()->titleAlignment_ = Align::Right;
  }
  // It pointed into the list just cleared. Current() falls back to the first column shown.
  CurrentColumn = nullptr;
}

// Rotating moves only the owning pointers, so references to columns stay good. From A B C D,
// moving A to 2 gives B C A D, and moving D to 1 gives A D B C. The column must be one of this
// grid's.
void DataGridParts::MoveColumn(GridColumn& column, int to) {
  const auto from = std::find_if(Columns.begin(), Columns.end(), [&](const auto& one) { return one.get() == &column; });
  const int last = int(Columns.size()) - 1, place = int(from - Columns.begin());
  to = std::clamp(to, 0, last);
  if (place < to) std::rotate(from, from + 1, Columns.begin() + to + 1);
  if (place > to) std::rotate(Columns.begin() + to, from, from + 1);
  ShapeChanged();
}

// ---- what the dataset tells

void DataGridParts::RowsChanged() {
  DropEditor();  // a refresh has posted before; after a close there is nothing to type into
  // The exchange remembers the dataset while comparing, so the hook runs once for each change and
  // not at every refresh. It comes before MakeColumns, which leaves columns of the window's own
  // alone.
  if (Dataset* data = Owner.Data(); std::exchange(linked_, data) != data && data)
    Guarded([&] { Owner.DatasetLinked(*data); });
  MakeColumns();
  const bool active = Data() != nullptr, opened = active && !wasActive_;
  wasActive_ = active;
  if (opened) styleFailed_ = false;
  // Must come before Current() is asked, since SurfaceRow looks the row up in the filtered list.
  FilterRows();
  FindSelection();
  lastRow_ = Current().Row;
  ShapeChanged();
  ShowCell({ -1, lastRow_ });
  // The short list of another person is often read while the controls are held, and does not open for them.
  if (!opened && (!active || fitting_ || Data()->Count() > kMeasuredRows)) return;
  fitting_ = true;
  QMetaObject::invokeMethod(  // the hooks of the opening may still change fields
      this,
      [this, opened] {
        // Cleared before the hooks, so that a refresh they cause can queue another fitting.
        fitting_ = false;
        if (Data() && opened) Guarded([this] { Owner.DatasetOpened(); });
        // Asked again, because the hook just run may have closed the dataset.
        if (Data()) Guarded([this] { FitColumns(); });
        ShapeChanged();
      },
      Qt::QueuedConnection);
}

// The exchange hands back the row that was current, so the old one loses its mark and the new one
// gets it.
void DataGridParts::RowChanged() {
  KeepKey();
  UpdateRow(std::exchange(lastRow_, Current().Row));
  UpdateRow(lastRow_);
  ShowCell({ -1, lastRow_ });
}

void DataGridParts::FieldChanged(Field&) { UpdateRow(Current().Row); }  // calculated columns and colours follow

void DataGridParts::StateChanged() {
  if (!Data() || !Data()->Editing()) DropEditor();  // cancelled, or posted with the typed text
  UpdateRow(Current().Row);
}

void DataGridParts::Gone() {
  // Cleared first, so that RowsChanged finds no data and the destructor does not turn to a source
  // that is gone.
  Source = nullptr;
  RowsChanged();
}

// ---- the user moves and edits

bool DataGridParts::GoTo(const CellPlace& cell) {
  Dataset* data = Data();
  if (!data || cell.Row < 1 || cell.Row >= RowCount()) return false;
  const int row = DataRow(cell.Row);
  // Leaving a row can fail with an error or simply not happen, so the dataset's position is
  // compared afterwards. On a refusal the current column stays too.
  if (row != data->Row() && (!Guarded([&] { data->GoTo(row); }) || data->Row() != row)) return false;
  GridColumn* column = ColumnAt(cell.Column);
  if (!column || column == CurrentColumn) return true;
  CurrentColumn = column;
  UpdateRow(Current().Row);
  Fire(Owner.OnColumnEnter, &Owner);
  return true;
}

// Order matters: the open cell must reach its field before Modified() is asked. An edit that
// changed nothing is cancelled, not posted.
bool DataGridParts::SettleEdit() {
  Dataset* data = Data();
  return FinishEditing() &&
         (!data || !data->Editing() || Guarded([&] { data->Modified() ? data->Post() : data->Cancel(); }));
}

bool DataGridParts::CanEdit(const CellPlace& cell) {
  const GridColumn* column = ColumnAt(cell.Column);
  Field* field = column ? column->Data() : nullptr;
  Dataset* data = Data();
  if (!Editing || !field || column->ReadOnly() || !column->checked_.isNull() || field->Type == DataType::Blob)
    return false;
  if (cell.Row < 1 || (!Source->AutoEdit && !data->Editing())) return false;
  bool locked = false;
  // The cell asked about need not be in the current row.
  const Dataset::RowScope at(*data, DataRow(cell.Row));
  // A hook that fails locks the cell.
  return Guarded([&] { locked = Owner.OnCellLocked && Owner.OnCellLocked(*field); }) && !locked;
}

bool DataGridParts::BeginEditing() {
  Dataset* data = Data();
  return data && Guarded([&] { data->Edit(); }) && data->Editing();  // a hook may have taken it back
}

QString DataGridParts::EditedText(const CellPlace& cell) {
  const GridColumn* column = ColumnAt(cell.Column);
  const Field* field = column ? column->Data() : nullptr;
  return field ? field->DisplayText() : QString();
}

QStringList DataGridParts::Choices(const CellPlace& cell) { return ColumnAt(cell.Column)->pickList_; }
// Needs a cell with a column and a field, which CanEdit also demands.
int DataGridParts::MaxLength(const CellPlace& cell) {
  const Field* field = ColumnAt(cell.Column)->Data();
  return field->Type == DataType::Text ? field->Size : 0;
}

// Text left as it was is not stored, so merely opening a cell does not count as typing. It is
// compared with what EditedText gave out.
void DataGridParts::StoreText(const CellPlace& cell, const QString& text) {
  if (Field* field = ColumnAt(cell.Column)->Data(); field && field->DisplayText() != text) SetTyped(*field, text);
}

// True says that there was an edit to settle, not that the post succeeded.
bool DataGridParts::Accepted() {
  Dataset* data = Data();
  if (!data || !data->Editing()) return false;
  SettleEdit();
  return true;
}

// With an editor open on a changed row the dataset is left alone; if nothing was changed yet, one
// Esc ends the row's edit as well.
bool DataGridParts::Cancelled(bool editor) {
  Dataset* data = Data();
  if (!data || !data->Editing()) return false;
  // The first Esc takes back the cell, the next one the row.
  if (!editor || !data->Modified()) Guarded([&] { data->Cancel(); });
  return true;
}

// Works on the current row, so callers must have moved there first.
void DataGridParts::TurnTicks(GridColumn& column) {
  Field* field = column.Data();
  Dataset* data = Data();
  if (!Editing || !field || column.ReadOnly() || data->Empty() || (!Source->AutoEdit && !data->Editing())) return;
  Guarded([&] {
    if (Owner.OnCellLocked && Owner.OnCellLocked(*field)) return;
    // Whatever is not the checked value becomes it: with the defaults "A" turns to "N", while "N"
    // and an empty field turn to "A".
    field->Set(field->Text() == column.checked_ ? column.unchecked_ : column.checked_);
    data->Post();
  });
}

bool DataGridParts::PressedKey(QKeyEvent* event) {
  const bool ctrl = event->modifiers() == Qt::ControlModifier;
  // Plain Space belongs to the tick; with Ctrl it selects the row further down. The key is used up
  // even if the tick may not be turned.
  if (event->key() == Qt::Key_Space && event->modifiers() == Qt::NoModifier && CurrentColumn &&
      !CurrentColumn->checked_.isNull()) {
    TurnTicks(*CurrentColumn);
    return true;
  }
  if (!MultiSelect || !ctrl || !Data()) return false;
  if (event->key() == Qt::Key_Space) Owner.SelectRow(Data()->Row(), !Owner.RowSelected(Data()->Row()));
  if (event->key() == Qt::Key_A) Owner.SelectAll();
  return event->key() == Qt::Key_Space || event->key() == Qt::Key_A;
}

// ---- mouse

void DataGridParts::ClickedCell(const CellPlace& cell, Qt::KeyboardModifiers) {
  GridColumn* column = ColumnAt(cell.Column);
  if (!column) return;
  // Turned and posted before the hooks run, so they see the new value.
  if (!column->checked_.isNull()) TurnTicks(*column);
  Guarded([&] {
    if (Owner.OnCellClick) Owner.OnCellClick(*column);
  });
  Fire(Owner.OnClick, &Owner);
}

void DataGridParts::DoubleClickedCell(const CellPlace& cell) {
  const GridColumn* column = ColumnAt(cell.Column);
  if (column && !column->checked_.isNull()) return ClickedCell(cell, {});  // two quick clicks turn a tick over twice
  Fire(Owner.OnDblClick, &Owner);
}

void DataGridParts::ColumnsShifted() { Fire(Owner.OnLayout, &Owner); }

void DataGridParts::ClickedTitle(int column) {
  GridColumn* clicked = ColumnAt(column);
  if (clicked && SettleEdit()) Guarded([&] { Owner.TitleClick(*clicked); });  // a sort must not lose typed text
}

void DataGridParts::DoubleClickedCorner() {
  Guarded([this] { Owner.TopLeftDblClick(); });
}

void DataGridParts::SizeColumn(int column, int width) {
  for (int i = 1; i < ColumnCount(); ++i) {  // the other borders stay where the user sees them
    // The comparison must stand first: stretched_ may outlive its column and is followed only once
    // it matches a living one. A column of 200 with 150 to spare is settled at 350, and then no
    // longer takes up what the sizing frees.
    if (ColumnAt(i) == stretched_ && ColumnShown(*stretched_)) ColumnAt(i)->SetWidth(ColumnWidth(i));
  }
  if (GridColumn* sized = ColumnAt(column)) sized->SetWidth(width);
}

void DataGridParts::SizedColumn(int column) {
  if (GridColumn* sized = ColumnAt(column)) Guarded([&] { Owner.ColumnResized(*sized); });
}

void DataGridParts::MoveColumn(int from, int to) {
  // Surface numbers include the indicator: from 3 to 1 there means from 2 to 0 in the list, and
  // the hook is told the latter.
  MoveColumn(*ColumnAt(from), to - 1);
  Guarded([&] { Owner.ColumnMoved(from - 1, to - 1); });
}

// Only this grid's own rows are taken, and not onto the title. Without a hook any of them will do;
// a hook that fails refuses.
bool DataGridParts::CanTake(GridSurface& source, int row) {
  bool allowed = true;
  return &source == this && row > 0 &&
         Guarded([&] { allowed = !Owner.OnDragOver || Owner.OnDragOver(DataRow(DraggedRow()), DataRow(row)); }) &&
         allowed;
}

void DataGridParts::Take(GridSurface&, int row) { Guarded(Owner.OnDrop, DataRow(DraggedRow()), DataRow(row)); }

QString DataGridParts::HintOf(const CellPlace& cell) {
  if (cell == CellPlace{ 0, 0 }) return Owner.Hint;
  GridColumn* column = ColumnAt(cell.Column);
  if (!column) return {};
  QFont font = this->font();
  // The text is measured in the weight it is painted in, or a bold one that is cut off would seem
  // to fit.
  font.setBold(cell.Row == 0 && column->titleBold_);
  const QRect area = CellArea(cell.Column, cell.Row);
  if (cell.Row == 0)
    return !column->titleHint_.isEmpty()                             ? column->titleHint_
           : CellTextFits(QFontMetrics(font), area, column->Title()) ? QString()
                                                                     : column->Title();
  Field* field = column->Data();
  if (!field) return {};
  const int row = DataRow(cell.Row);
  const Dataset::RowScope at(*Data(), row);
  QString hint;
  Guarded([&] {
    if (Owner.OnCellHint) hint = Owner.OnCellHint(*field);
    if (hint.isEmpty() && column->checked_.isNull()) {
      const CellStyle style = StyleOf(*field, row, false);
      font.setBold(style.Bold);
      const QString text = style.Text.value_or(ShownText(*field));
      // A line break asks for a hint even if the width would do.
      if (text.contains('\n') || !CellTextFits(QFontMetrics(font), area, text)) hint = text;
    }
  });
  return hint;
}

void DataGridParts::changeEvent(QEvent* event) {
  GridSurface::changeEvent(event);
  // Row height and indicator width are derived from the font.
  if (event->type() == QEvent::FontChange) ShapeChanged();
}
