// The keyboard of grids and the editor over a cell.
#include <QClipboard>
#include <QComboBox>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScrollBar>

#include "platform/ui/grid_surface.h"
#include "platform/ui/screen.h"
#include "platform/ui/widget_support.h"

// ---- moving

bool GridSurface::MoveBy(int key, Qt::KeyboardModifiers modifiers) {
  const CellPlace now = Current();
  const int lastRow = RowCount() - 1, lastColumn = ColumnCount() - 1;
  const bool far = RowSelect || modifiers.testFlag(Qt::ControlModifier);
  const auto visible = [&](int column, int step) {  // the next column that is seen; the same when there is none
    for (int i = column + step; i >= FixedColumns && i <= lastColumn; i += step) {
      if (ColumnWidth(i) > 0) return i;
    }
    return column;
  };
  CellPlace to = now;
  switch (key) {
    case Qt::Key_Up:
      to.Row = now.Row - 1;
      break;
    case Qt::Key_Down:
      to.Row = now.Row + 1;
      break;
    case Qt::Key_PageUp:
      to.Row = now.Row - RowsInView();
      break;
    case Qt::Key_PageDown:
      to.Row = now.Row + RowsInView();
      break;
    case Qt::Key_Home:
      far ? to.Row = 0 : to.Column = visible(FixedColumns - 1, 1);
      break;
    case Qt::Key_End:
      far ? to.Row = lastRow : to.Column = visible(lastColumn + 1, -1);
      break;
    case Qt::Key_Left:
    case Qt::Key_Right: {
      const int step = key == Qt::Key_Left ? -1 : 1;
      if (RowSelect) {
        horizontalScrollBar()->setValue(horizontalScrollBar()->value() + step * horizontalScrollBar()->singleStep());
        return true;
      }
      to.Column = visible(now.Column, step);
      break;
    }
    default:
      return false;
  }
  to.Row = std::min(std::max(to.Row, FixedRows), lastRow);
  const bool byRow = key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp || key == Qt::Key_PageDown;
  if (byRow && to == now && FinishEditing() && Accepted()) {  // the first and the last row are stored as the others are
    ShowCell(Current());                                      // and a free row may have come
    return true;
  }
  if (to.Row >= FixedRows && FinishEditing() && GoTo(to) && Current().Row != now.Row) Chosen(modifiers, false);
  ShowCell(Current());
  return true;
}

// Moves to the next cell that can be edited, also in the rows behind; false = there is none near.
bool GridSurface::NextEditable(bool forward) {
  static constexpr int RowsAhead = 200;
  const int columns = ColumnCount(), step = forward ? 1 : -1;
  CellPlace cell = Current();
  for (int rows = 0; rows < RowsAhead;) {
    cell.Column += step;
    if (cell.Column < FixedColumns || cell.Column >= columns) {
      cell = { forward ? FixedColumns - 1 : columns, cell.Row + step };
      if (cell.Row < FixedRows || cell.Row >= RowCount()) return false;
      ++rows;
    } else if (ColumnWidth(cell.Column) > 0 && CanEdit(cell)) {
      if (FinishEditing() && GoTo(cell)) ShowCell(Current());
      return true;
    }
  }
  return false;
}

bool GridSurface::focusNextPrevChild(bool next) {
  return (Editing && hasFocus() && NextEditable(next)) || QAbstractScrollArea::focusNextPrevChild(next);
}

void GridSurface::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  const QString text = event->text();
  if (PressedKey(event) || MoveBy(key, event->modifiers())) return;
  if ((key == Qt::Key_Return || key == Qt::Key_Enter) && Accepted()) return;
  if (key == Qt::Key_Escape && Cancelled(false)) return;
  if (key == Qt::Key_F2 && event->modifiers() == Qt::NoModifier && OpenEditor()) return;
  if (event->matches(QKeySequence::Copy) && Current().Row >= FixedRows)
    return QGuiApplication::clipboard()->setText(EditedText(Current()));
  if (event->matches(QKeySequence::Paste) && TypingEdits && OpenEditor()) return line_->paste();
  if (TypingEdits && (key == Qt::Key_Delete || key == Qt::Key_Backspace) && event->modifiers() == Qt::NoModifier &&
      OpenEditor(QString()))
    return;
  const bool command =
      event->modifiers() & (Qt::ControlModifier | Qt::AltModifier) && !(event->modifiers() & Qt::GroupSwitchModifier);
  if (!text.isEmpty() && text[0].isPrint() && !command && ((TypingEdits && OpenEditor(text)) || SeekRow(text))) return;
  event->ignore();
}

bool GridSurface::SeekRow(const QString& typed) {
  static constexpr qint64 Pause = 1000;  // milliseconds after which a new word begins
  const int rows = RowCount(), now = std::max(Current().Row, FixedRows);
  if (rows <= FixedRows || SoughtText(now).isNull()) return false;
  const qint64 time = QDateTime::currentMSecsSinceEpoch();
  if (time - std::exchange(soughtAt_, time) > Pause) sought_.clear();
  const bool more = !sought_.isEmpty() && sought_ != typed;  // the same letter again goes on to the next row
  sought_ = more ? sought_ + typed : typed;
  for (int i = more ? 0 : 1; i <= rows - FixedRows; ++i) {
    const int row = FixedRows + (now - FixedRows + i) % (rows - FixedRows);
    if (!SoughtText(row).startsWith(sought_, Qt::CaseInsensitive)) continue;
    if (GoTo({ Current().Column, row })) Chosen({}, false);
    ShowCell({ -1, row });
    break;
  }
  return true;
}

void GridSurface::inputMethodEvent(QInputMethodEvent* event) {  // composed letters come this way
  if (event->commitString().isEmpty() || !TypingEdits || !OpenEditor(event->commitString())) event->ignore();
}

// ---- editor

bool GridSurface::OpenEditor(const std::optional<QString>& typed) {
  const CellPlace cell = Current();
  if (editor_ || !Editing || cell.Column < FixedColumns || cell.Row < FixedRows || !CanEdit(cell)) return false;
  if (typed && !BeginEditing()) return true;
  ShowCell(cell);
  const QStringList choices = Choices(cell);
  if (choices.isEmpty()) {
    editor_ = line_ = new QLineEdit(viewport());
    line_->setFrame(false);
  } else {
    auto* combo = new QComboBox(viewport());
    combo->setEditable(true);
    combo->setCompleter(nullptr);  // its text would not count as typed
    combo->addItems(choices);
    editor_ = combo;
    line_ = combo->lineEdit();
    connect(combo, &QComboBox::textActivated, this,
            [this] { begun_ || (begun_ = BeginEditing()) ? line_->setModified(true) : DropEditor(); });
  }
  edited_ = cell;
  begun_ = typed.has_value();
  if (MaxLength(cell) > 0) line_->setMaxLength(MaxLength(cell));
  line_->setText(EditedText(cell));
  line_->selectAll();
  editor_->setFont(font());
  editor_->installEventFilter(this);
  line_->installEventFilter(this);
  connect(line_, &QLineEdit::inputRejected, this, Beep);
  connect(line_, &QLineEdit::textEdited, this, [this] {
    if (!begun_ && !(begun_ = BeginEditing())) DropEditor();
  });
  PlaceEditor();
  editor_->show();
  editor_->setFocus();
  if (typed) {
    line_->setText(*typed);
    line_->setModified(true);
  }
  return true;
}

void GridSurface::PlaceEditor() {
  if (!editor_) return;
  const QRect area = EditorArea(edited_);
  const QRect seen = VisibleArea(edited_.Column, edited_.Row);
  // Out of view it keeps its text and the focus.
  editor_->setGeometry(seen.isEmpty() ? area.translated(-10000, 0) : area);
}

void GridSurface::StoreTyped() {
  if (!editor_ || !line_->isModified()) return;
  StoreText(edited_, line_->text());
  if (line_) line_->setModified(false);
}

bool GridSurface::FinishEditing() {
  if (!Guarded([this] { StoreTyped(); })) return false;
  DropEditor();
  return true;
}

void GridSurface::DropEditor() {
  if (!editor_) return;
  QWidget* editor = std::exchange(editor_, nullptr);
  line_->removeEventFilter(this);
  line_->disconnect(this);
  editor->disconnect(this);  // a list of choices tells its choice once more when it loses the focus
  line_ = nullptr;
  if (editor->isAncestorOf(window()->focusWidget())) setFocus();  // never back from a control that was clicked
  editor->hide();
  editor->deleteLater();
  UpdateRow(edited_.Row);
}

bool GridSurface::EditorKey(QKeyEvent* event) {
  const int key = event->key();
  switch (key) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
      if (FinishEditing()) Accepted();
      return true;
    case Qt::Key_Escape:
      DropEditor();
      Cancelled(true);
      return true;
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
      if (FinishEditing() && !NextEditable(key == Qt::Key_Tab))
        QAbstractScrollArea::focusNextPrevChild(key == Qt::Key_Tab);
      return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
      if (event->modifiers() & Qt::AltModifier) return false;  // opens the list of choices
      if (FinishEditing()) MoveBy(key, event->modifiers());
      return true;
    default:
      return false;
  }
}

bool GridSurface::eventFilter(QObject* object, QEvent* event) {
  if (!editor_ || (object != editor_ && object != line_)) return QAbstractScrollArea::eventFilter(object, event);
  return event->type() == QEvent::KeyPress && EditorKey(static_cast<QKeyEvent*>(event));
}
