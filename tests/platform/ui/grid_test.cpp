// The data grid: nothing that was typed gets lost, the cursor has one place, hooks see the painted row.
#include <doctest/doctest.h>

#include <QAbstractScrollArea>
#include <QHelpEvent>
#include <QLineEdit>
#include <QToolTip>

#include "platform/data/memory_table.h"
#include "platform/house.h"
#include "platform/ui/data_grid.h"
#include "user_hands.h"

namespace {
// A window with six people, IDs 0 to 5, left ready for typing: first row, name column, focus in
// the grid. The ID column is read-only, which the paste and Tab cases rely on.
struct GridWindow : TForm {
  UI(DataGrid, Grid)
  UI(TButton, Other)
  MemoryTable Rows;
  DataSource Source{ &Rows };
  QStringList Errors;

  GridWindow() : TForm("FGrid", "Mřížka") {
    Body({ Fill(Grid), Other("Jinam") }, 500, 300);
    Rows.AddField("ID", DataType::Number);
    Rows.AddField("JMENO", DataType::Text, 20);
    Rows.AddField("DATUM", DataType::Date);
    for (int i = 0; i < 6; ++i) Rows.Append({ i, QString("osoba %1").arg(i), QDate(2020 + i, 1, 1) });
    Rows.First();
    Grid.AddColumn("ID", "Id", 50, Align::Right).SetReadOnly(true);
    Grid.AddColumn("JMENO", "Jméno", 120);
    Grid.AddColumn("DATUM", "Datum", 100);
    // Selected rows are found again by this key after a refresh has changed their numbers.
    Grid.KeyColumns = { "ID" };
    Grid.SetDataSource(&Source);
    Grid.SetEditing(true);
    // Replaces a handler that lives outside the window and captures this, so the destructor has to
    // put the old one back.
    ReportError = [this](const std::exception& error) { Errors << error.what(); };
    Show();
    Grid.SetFocus();
    Grid.SetCurrentColumn(*Grid.FindColumn("JMENO"));
    Settle();
  }
  ~GridWindow() override { ReportError = oldReportError_; }

  QWidget* View() const { return static_cast<QAbstractScrollArea*>(Grid.Widget())->viewport(); }
  QPoint Cell(const QString& column, int row) {
    // CellArea counts from the grid widget but mouse events go to its viewport, hence the
    // conversion.
    return View()->mapFromParent(Grid.CellArea(*Grid.FindColumn(column), row).center());
  }
  // The titles are painted inside the viewport, so a point 5 pixels from its top hits the title
  // above the column.
  QPoint Title(const QString& column) { return { Cell(column, 0).x(), 5 }; }
  QString NameIn(int row) {
    // Lends the dataset another row for reading; the cursor is back in its place afterwards.
    const Dataset::RowScope at(Rows, row);
    return Rows["JMENO"].Text();
  }

 private:
  // Initialised before the constructor's body runs, so it holds the handler from before the
  // replacement.
  std::function<void(const std::exception&)> oldReportError_ = ReportError;
};
}  // namespace

TEST_CASE("grid: typed text is in its field whatever comes next") {
  GridWindow window;
  int sorted = 0;
  window.Grid.OnTitleClick = [&](GridColumn&) { ++sorted; };
  // Tab and leaving for another control put the text into the field without ending the row's edit,
  // so these two post explicitly. The others have to store the row by themselves, even Up on the
  // first row, which has nowhere to go.
  const std::vector<std::pair<const char*, std::function<void()>>> actions = {
    { "post", [&] { window.Rows.Post(); } },
    { "refresh", [&] { window.Rows.Refresh(); } },
    { "another row by code", [&] { window.Rows.GoTo(3); } },
    { "Enter", [&] { PressKey(window, Qt::Key_Return); } },
    { "arrow", [&] { PressKey(window, Qt::Key_Down); } },
    { "up from the first row", [&] { PressKey(window, Qt::Key_Up); } },
    { "Tab", [&] { PressKey(window, Qt::Key_Tab), window.Rows.Post(); } },
    { "another row", [&] { ClickAt(window.View(), window.Cell("JMENO", 4)); } },
    { "a title", [&] { ClickAt(window.View(), window.Title("DATUM")); } },
    { "another control", [&] { window.Other.SetFocus(), window.Rows.Post(); } },
  };
  for (const auto& [name, act] : actions) {
    CAPTURE(name);
    // The previous action may have moved the row, the column or the focus.
    window.Rows.First();
    window.Grid.SetFocus();
    window.Grid.SetCurrentColumn(*window.Grid.FindColumn("JMENO"));
    TypeText(window, QString("Nový ") + name[0]);
    CHECK(window.Rows.State() == DatasetState::Edit);
    act();
    CHECK(window.NameIn(0) == QString("Nový ") + name[0]);
    CHECK(window.Rows.State() == DatasetState::Browse);
  }
  // The one click on a title both stored the text and reached the sort hook.
  CHECK(sorted == 1);
  CHECK(window.Errors.isEmpty());
}

TEST_CASE("grid: a choice that is typed into an open cell is kept as one that is typed at once") {
  GridWindow window;
  window.Grid.FindColumn("JMENO")->SetPickList({ "", "Alena", "Alice" });
  // Enter leaves the cursor on row 0, so the second round opens a cell that already holds Alena
  // and types a choice with the same first letters.
  for (const bool opened : { false, true }) {
    CAPTURE(opened);
    if (opened) PressKey(window, Qt::Key_F2);
    TypeText(window, opened ? "Alice" : "Alena");
    PressKey(window, Qt::Key_Return);
    CHECK(window.NameIn(0) == (opened ? "Alice" : "Alena"));
  }
}

TEST_CASE("grid: whoever stores the last row by Down goes on in the free one that comes") {
  GridWindow window;
  // Adds a row and moves to it while the Down key is still being handled. If that key then moved
  // on once more, Alice would not land in row 6.
  window.Rows.AfterPost = [&] {
    window.Rows.Append({ window.Rows.Count() });
    window.Rows.Last();
  };
  window.Rows.Last();
  for (const char* name : { "Alena", "Alice" }) {
    TypeText(window, name);
    PressKey(window, Qt::Key_Down);
  }
  CHECK(window.NameIn(5) + window.NameIn(6) == "AlenaAlice");
}

TEST_CASE("grid: a copied cell is pasted into another one, if that may be changed") {
  GridWindow window;
  const auto paste = [&] { PressKey(window, Qt::Key_V, {}, Qt::ControlModifier); };
  PressKey(window, Qt::Key_C, {}, Qt::ControlModifier);
  PressKey(window, Qt::Key_Down);
  paste();
  // Leaves the row so that the pasted text is stored.
  PressKey(window, Qt::Key_Down);
  CHECK(window.NameIn(1) == "osoba 0");
  window.Grid.SetCurrentColumn(*window.Grid.FindColumn("ID"));
  // The column is read-only, so the paste must not even begin an edit.
  paste();
  CHECK(window.Rows.State() == DatasetState::Browse);
}

TEST_CASE("grid: a refused change of the row keeps row and text, and work goes on") {
  GridWindow window;
  bool refuse = true;
  window.Rows.BeforePost = [&] {
    if (refuse) throw Error("Jméno nelze uložit.");
  };
  TypeText(window, "x");
  // Going to row 3 means posting row 0 first. The refusal therefore stops the move too, while the
  // typed text is already in its field.
  ClickAt(window.View(), window.Cell("JMENO", 3));
  CHECK(window.Rows.Row() == 0);
  CHECK(window.Rows.State() == DatasetState::Edit);
  CHECK(window.Rows["JMENO"].Text() == "x");
  CHECK(window.Errors == QStringList{ "Jméno nelze uložit." });
  refuse = false;
  ClickAt(window.View(), window.Cell("JMENO", 3));
  CHECK(window.Rows.Row() == 3);
  CHECK(window.NameIn(0) == "x");

  window.Grid.SetCurrentColumn(*window.Grid.FindColumn("DATUM"));
  TypeText(window, "nesmysl");  // no date: the text stays in its editor until it is mended
  PressKey(window, Qt::Key_Down);
  CHECK(window.Rows.Row() == 3);
  // One message from the refused post, one from the bad date.
  CHECK(window.Errors.size() == 2);
  // Escape gives up the bad text, which frees the way to the next row.
  PressKey(window, Qt::Key_Escape);
  PressKey(window, Qt::Key_Down);
  CHECK(window.Rows.Row() == 4);
}

TEST_CASE("grid: selected rows keep their order over a refresh and are found by their keys") {
  GridWindow window;
  window.Grid.SetMultiSelect(true);
  ClickAt(window.View(), window.Cell("ID", 4));
  ClickAt(window.View(), window.Cell("ID", 1), Qt::ControlModifier);
  ClickAt(window.View(), window.Cell("ID", 3), Qt::ControlModifier);
  // The order is that of the clicks, not of the rows.
  CHECK(window.Grid.SelectedRows() == std::vector<int>{ 4, 1, 3 });
  // Hides IDs 0 and 3, leaving 1, 2, 4 and 5. ID 4 is now row 2 and ID 1 is row 0, while the
  // hidden ID 3 falls out of the selection.
  window.Rows.Shows = [&] { return window.Rows["ID"].AsInt() != 0 && window.Rows["ID"].AsInt() != 3; };
  window.Rows.Refresh();
  CHECK(window.Grid.SelectedRows() == std::vector<int>{ 2, 0 });
  // A plain click starts the selection anew, and Shift with Down extends it by a row.
  ClickAt(window.View(), window.Cell("ID", 1));
  PressKey(window, Qt::Key_Down, {}, Qt::ShiftModifier);
  CHECK(window.Grid.SelectedRows() == std::vector<int>{ 1, 2 });
}

TEST_CASE("grid: hooks see the painted row and the cursor stays; a failing one is reported once") {
  GridWindow window;
  QStringList seen;
  int scrolled = 0;
  // Counts moves of the cursor. Painting lends each row to the hook and must not raise this event.
  window.Rows.AfterScroll = [&] { ++scrolled; };
  window.Grid.OnCellStyle = [&](Field& field, CellStyle& style) {
    if (field.Name == "JMENO") seen << window.Rows["ID"].Text();
    style.Text = "";
  };
  // Grabbing the widget paints it at once, without waiting for the event loop.
  window.Grid.Widget()->grab();
  seen.removeDuplicates();  // the selected row is also asked for the colours of its mark
  CHECK(seen == QStringList{ "0", "1", "2", "3", "4", "5" });
  CHECK(scrolled == 0);
  ProcessMessages();
  seen.clear();
  window.Grid.Repaint();  // what decides the colours has changed
  ProcessMessages();
  // The rows have not changed, so only asking the hook again for six rows can fill the list.
  CHECK(seen.size() >= 6);
  // Throws for each cell it is asked about, yet a single message may come out.
  window.Grid.OnCellStyle = [](Field&, CellStyle&) { throw Error("Chyba barvy"); };
  window.Grid.Widget()->grab();
  CHECK(window.Errors == QStringList{ "Chyba barvy" });
}

TEST_CASE("grid: the tip tells of the row under the mouse, else what does not fit") {
  GridWindow window;
  // Sends the help event straight to the viewport, so no real mouse or delay is involved; an empty
  // string means that no tip is showing.
  const auto tip = [&](const QPoint& at) {
    QHelpEvent event(QEvent::ToolTip, at, window.View()->mapToGlobal(at));
    QApplication::sendEvent(window.View(), &event);
    return QToolTip::isVisible() ? QToolTip::text() : QString();
  };
  // At a width of 120 the name fits, so there is nothing to tell. At 30 it is cut off and the tip
  // gives it whole.
  CHECK(tip(window.Cell("JMENO", 2)).isEmpty());
  window.Grid.FindColumn("JMENO")->SetWidth(30);
  CHECK(tip(window.Cell("JMENO", 2)).contains("osoba 2"));
  window.Grid.OnCellHint = [&](Field& field) { return field.Name + " <" + window.Rows["ID"].Text() + ">"; };
  // The angle brackets arrive escaped, as a tip may be taken for rich text. The hook reads row 4
  // although the cursor stays on row 0.
  CHECK(tip(window.Cell("DATUM", 4)).contains("DATUM &lt;4&gt;"));
  CHECK(window.Rows.Row() == 0);
}

TEST_CASE("grid: Tab skips locked cells, also into the next row") {
  GridWindow window;
  // Locks the date in rows 0 and 1. From the name in row 0, Tab passes that date and the read-only
  // ID of row 1 and stops at the next name; only row 2 lets it into the date.
  window.Grid.OnCellLocked = [&](Field& field) { return field.Name == "DATUM" && window.Rows["ID"].AsInt() < 2; };
  PressKey(window, Qt::Key_Tab);
  CHECK(window.Rows.Row() == 1);
  CHECK(window.Grid.CurrentColumn()->FieldName == "JMENO");
  PressKey(window, Qt::Key_Tab);
  PressKey(window, Qt::Key_Tab);
  CHECK(window.Rows.Row() == 2);
  CHECK(window.Grid.CurrentColumn()->FieldName == "DATUM");
  PressKey(window, Qt::Key_Backtab, {}, Qt::ShiftModifier);
  CHECK(window.Grid.CurrentColumn()->FieldName == "JMENO");
}

TEST_CASE("grid: dragging a title moves the column and does not sort") {
  GridWindow window;
  QStringList events;
  window.Grid.OnTitleClick = [&](GridColumn& column) { events << "sort " + column.FieldName; };
  window.Grid.OnColumnMoved = [&](int from, int to) { events << QString("move %1 %2").arg(from).arg(to); };
  window.Grid.OnColumnResized = [&](GridColumn& column) { events << QString("width %1").arg(column.Width()); };
  // The date column goes from index 2 to 0. Only the plain click that follows may sort.
  DragFrom(window.View(), window.Title("DATUM"), window.Title("ID"));
  CHECK(window.Grid.Columns().front()->FieldName == "DATUM");
  ClickAt(window.View(), window.Title("JMENO"));
  // Shifts the area from grid to viewport coordinates. Pulling the right edge by 30 turns the
  // width of 100 into 130.
  const QRect date = window.Grid.CellArea(*window.Grid.FindColumn("DATUM"), 0).translated(-window.View()->pos());
  DragFrom(window.View(), { date.right(), 5 }, { date.right() + 30, 5 });
  CHECK(events == QStringList{ "move 2 0", "sort JMENO", "width 130" });
}

TEST_CASE("grid: a row is dropped onto another one that takes it; a double click on a title opens nothing") {
  GridWindow window;
  QStringList events;
  window.Grid.SetRowDragging(true);
  // Takes row 1 only below row 2, so the drag to row 4 is dropped and the one to row 2 leaves no
  // event.
  window.Grid.OnDragOver = [](int from, int to) { return from == 1 && to > 2; };
  window.Grid.OnDrop = [&](int from, int to) { events << QString("%1 onto %2").arg(from).arg(to); };
  window.Grid.OnDblClick = [&](TComponent*) { events << "open"; };
  DragFrom(window.View(), window.Cell("ID", 1), window.Cell("ID", 4));
  DragFrom(window.View(), window.Cell("ID", 1), window.Cell("ID", 2));
  Mouse(window.View(), QEvent::MouseButtonDblClick, window.Title("JMENO"));
  Mouse(window.View(), QEvent::MouseButtonDblClick, window.Cell("JMENO", 0));
  CHECK(events == QStringList{ "1 onto 4", "open" });
}

TEST_CASE("grid: a click on a row that is cut off at the edge scrolls, and a double click still opens that row") {
  GridWindow window;
  for (int i = 6; i < 40; ++i) window.Rows.Append({ i, QString("osoba %1").arg(i), QDate(2020, 1, 1) });
  window.Rows.First();
  Settle();
  const auto area = [&](int row) { return window.Grid.CellArea(*window.Grid.FindColumn("ID"), row); };
  // The loop below stops at the last row that still has a visible area.
  int last = 0, opened = -1;
  while (!area(last + 1).isEmpty()) ++last;
  QWidget& grid = *window.Grid.Widget();
  // Leaves half of that row in view. If 8 of its 20 pixels show, the grid grows by 10 - 8 = 2; if
  // it shows whole, it shrinks by 10.
  grid.resize(grid.width(), grid.height() + area(0).height() / 2 - area(last).height());
  window.Grid.OnDblClick = [&](TComponent*) { opened = window.Rows.Row(); };
  // Taken before the click, because the click scrolls. The double click comes at the same point,
  // where another row may lie by then, and must still open the row first clicked.
  const QPoint at = window.Cell("ID", last);
  ClickAt(window.View(), at);
  Mouse(window.View(), QEvent::MouseButtonDblClick, at);
  CHECK(opened == last);
}

TEST_CASE("grid: the filter leaves the rows with the text, without regard to accents; rows keep their numbers") {
  GridWindow window;
  window.Rows.GoTo(3);
  window.Rows["JMENO"].Set("Žížala");
  window.Rows.Post();
  window.Rows.First();
  window.Grid.SetFilterBar(true);
  // The filter's line edit is looked up only after the bar has been switched on.
  auto* line = window.Grid.Widget()->findChild<QLineEdit*>();
  line->setFocus();
  TypeText(window, "ziz");
  // Row 0 does not match, so the cursor goes to the row that does.
  CHECK(window.Rows.Row() == 3);
  // The row keeps its number 3 in the dataset even though it is the only one left to see.
  CHECK(window.Grid.RowAt(window.Grid.CellArea(*window.Grid.FindColumn("ID"), 3).center()) == 3);
  CHECK(window.Grid.CellArea(*window.Grid.FindColumn("ID"), 4).isEmpty());
  window.Grid.SetFilterBar(false);
  CHECK_FALSE(window.Grid.CellArea(*window.Grid.FindColumn("ID"), 4).isEmpty());
}

TEST_CASE("grid: ticks are turned over by Space and posted at once") {
  GridWindow window;
  // The stored name is neither of the two values; the first Space turns it into A, the second into
  // N.
  window.Grid.FindColumn("JMENO")->SetTicks("A", "N");
  PressKey(window, Qt::Key_Space, " ");
  CHECK(window.NameIn(0) == "A");
  PressKey(window, Qt::Key_Space, " ");
  CHECK(window.NameIn(0) == "N");
  CHECK(window.Rows.State() == DatasetState::Browse);
}

TEST_CASE("grid: the window may end its dataset, source and grid in any order") {
  // Held by pointers so that each can be ended while the window is still alive.
  auto rows = std::make_unique<MemoryTable>();
  auto source = std::make_unique<DataSource>(rows.get());
  struct Empty : TForm {
    UI(DataGrid, Grid)
    Empty() : TForm("FEmpty", "") { Body({ Grid }); }
  } window;
  rows->AddField("ID", DataType::Number);
  rows->Append({ 1 });
  window.Grid.SetDataSource(source.get());
  // No column was added by hand; the grid made one from the dataset's field.
  CHECK(window.Grid.Columns().size() == 1);
  // The dataset goes first, while source and grid still refer to it. Both have to let go of it
  // before the source itself is ended.
  rows.reset();
  CHECK(window.Grid.Data() == nullptr);
  source.reset();
  CHECK(window.Grid.Source() == nullptr);
}

TEST_CASE("grid: columns grow with their values until they are sized, and whole rows stand under the titles") {
  GridWindow window;
  const QString name = "navazující magisterské, kombinované";
  // The names used here have 35 and 46 characters, more than the 20 the field was declared with.
  window.Rows.Fields()[1]->Size = 60;
  // Setting a width ends the automatic growth, so this column stays at 30 although its dates need
  // more.
  window.Grid.FindColumn("DATUM")->SetWidth(30);
  window.Rows.Close();
  window.Rows.Open();
  for (int i = 0; i < 40; ++i) window.Rows.Append({ i, name, QDate(2020, 1, 1) });
  Settle();
  CHECK(window.Grid.FindColumn("JMENO")->Width() > window.Grid.TextWidth(name));
  CHECK(window.Grid.FindColumn("DATUM")->Width() == 30);
  const QString longer = "doktorské, " + name;
  {
    const Dataset::Hold hold(window.Rows);  // as a window reads the rows of the next person
    window.Rows.Close();
    window.Rows.Open();
    for (int i = 0; i < 40; ++i) window.Rows.Append({ i, longer, QDate(2020, 1, 1) });
  }
  // The longer names were added under the hold, so the column has to catch up once it is released.
  Settle();
  CHECK(window.Grid.FindColumn("JMENO")->Width() > window.Grid.TextWidth(longer));
  window.Rows.First();
  const int height = window.Grid.CellArea(*window.Grid.FindColumn("ID"), 0).height();
  window.Rows.GoTo(30);
  for (int row = 0; row <= 30; ++row) {
    const int seen = window.Grid.CellArea(*window.Grid.FindColumn("ID"), row).height();
    // A row is either out of sight, with height 0, or shown in full; none may be half hidden under
    // the titles after the jump to row 30.
    CHECK((seen == 0 || seen == height));
  }
}
