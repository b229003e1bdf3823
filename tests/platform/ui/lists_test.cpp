// String grid, tree, list and rich edit.
#include <doctest/doctest.h>

#include <QAbstractScrollArea>
#include <QMimeData>
#include <QTextEdit>

#include "platform/ui/list_view.h"
#include "platform/ui/rich_edit.h"
#include "platform/ui/rtf.h"
#include "platform/ui/string_grid.h"
#include "platform/ui/tree_view.h"
#include "user_hands.h"

namespace {
// Drives a string grid, a tree, a list and a rich edit through their own calls and through
// simulated mouse and keyboard input, and reads RTF without a window at the end. Tests that need
// widgets build their own ListsWindow, so no content or handler passes between them. Its
// constructor already shows the window and settles it, because clicks and drags need widgets that
// are laid out; tests that add content before using the mouse settle again.
struct ListsWindow : TForm {
  UI(StringGrid, Cells)
  UI(TTreeView, Tree)
  UI(TListView, List)
  UI(TRichEdit, Rich)
  ListsWindow() : TForm("FLists", "Seznamy") {
    Body({ Fill(Row({ Fill(Cells), Fill(Tree) })), Fill(Row({ Fill(List), Fill(Rich) })) }, 700, 500);
    Show();
    Settle();
  }
};
}  // namespace

TEST_CASE("string grid: rows are sorted in Czech order and keep what belongs to their cells") {
  ListsWindow window;
  StringGrid& cells = window.Cells;
  cells.SetColumnCount(3);
  cells.SetRowCount(5);
  const QStringList names{ "Jméno", "Chalupa", "Čermák", "Hora", "Cibulka" };
  for (int row = 0; row < 5; ++row) {
    cells.SetCell(1, row, names[row]);
    // The object is the length of the text beside it, so a check after sorting shows whether the
    // two parted. It is stored as qsizetype, and the any_cast below must name exactly that type.
    cells.Object(1, row) = names[row].size();
  }
  cells.SortRows(1);
  cells.MoveColumn(1, 2);
  QStringList sorted;
  for (int row = 0; row < 5; ++row) {
    sorted << cells.Cell(2, row);
    CHECK(std::any_cast<qsizetype>(cells.Object(2, row)) == cells.Cell(2, row).size());
  }
  // Row 0 keeps its place as the heading. In Czech, Č follows C and Ch is a letter after H, so
  // "Chalupa" comes last, although plain character order would put it before "Cibulka".
  CHECK(sorted == QStringList{ "Jméno", "Cibulka", "Čermák", "Hora", "Chalupa" });
}

TEST_CASE("string grid: wrapped texts make their rows as high as they need") {
  ListsWindow window;
  StringGrid& cells = window.Cells;
  cells.SetWordWrap(true);
  cells.SetColumnWidth(1, 100);
  cells.SetCell(1, 1, "krátký");
  cells.SetCell(1, 2, "dlouhý text, který se do jednoho řádku nevejde");
  const int one = cells.RowHeight(1), several = cells.RowHeight(2);
  CHECK(several >= 2 * one);
  // Widening the column alone must bring the height back; the text is not set again.
  cells.SetColumnWidth(1, 400);
  CHECK(cells.RowHeight(2) == one);
}

TEST_CASE("string grid: a drawing handler may make its row higher") {
  ListsWindow window;
  window.Cells.OnDrawCell = [&](Canvas&, const DrawnCell& cell) {
    if (cell.Row == 2) window.Cells.SetRowHeight(2, 60);
  };
  // grab() paints the widget at once, so the drawing handler changes the height in the middle of a
  // paint.
  window.Cells.Widget()->grab();
  Settle();
  CHECK(window.Cells.RowHeight(2) == 60);
  // The point lies 55 pixels below the top of row 2, inside its new 60, so hit testing must use
  // the changed height too.
  CHECK(window.Cells.CellAt({ 80, window.Cells.RowHeight(0) + window.Cells.RowHeight(1) + 55 }) == QPoint(1, 2));
}

TEST_CASE("tree: a moved node stays the same node") {
  ListsWindow window;
  TTreeView& tree = window.Tree;
  TreeNode& folder = tree.Add(nullptr, "Složka");
  TreeNode& other = tree.Add(nullptr, "Jiná");
  TreeNode& item = tree.Add(&folder, "Položka");
  tree.Add(&item, "pod ní");
  item.Data = QString("vlastní data");
  item.MoveTo(&other);
  CHECK(item.Parent() == &other);
  CHECK(item.As<QString>() == "vlastní data");
  // "other" is now the parent of "item", so this move would close a circle.
  CHECK_THROWS_AS(other.MoveTo(&item), Error);
  QStringList walk;
  for (TreeNode* node = tree.First(); node; node = node->Next()) walk << node->Text();
  CHECK(walk == QStringList{ "Složka", "Jiná", "Položka", "pod ní" });
  // The last node is the deepest one, "pod ní", and the step back from it leads to its parent.
  CHECK(tree.Last()->Prior() == &item);

  QStringList selected;
  tree.OnSelect = [&](TreeNode* node) { selected << (node ? node->Text() : "nic"); };
  tree.Select(&item);
  CHECK(other.Expanded());
  // This takes the selected "item" away with its parent. The selection passes to "Složka" and is
  // told once, with no "nic" between.
  tree.Delete(other);
  CHECK(selected == QStringList{ "Položka", "Složka" });
}

TEST_CASE("tree: the mark is clicked apart, a refused name returns") {
  ListsWindow window;
  TTreeView& tree = window.Tree;
  TreeNode& node = tree.Add(nullptr, "Jméno");
  node.SetState(1);
  Settle();
  tree.OnMarkClick = [](TreeNode& clicked) { clicked.SetState(3 - clicked.State()); };
  QWidget* view = static_cast<QAbstractScrollArea*>(tree.Widget())->viewport();
  // The place of the mark is not assumed: the loop probes to the right by 2 pixels and gives up at
  // 200. MarkAt takes widget coordinates, the click those of the viewport.
  QPoint mark(0, 10);
  while (!tree.MarkAt(view->mapToParent(mark)) && mark.x() < 200) mark.rx() += 2;
  ClickAt(view, mark + QPoint(4, 0));
  CHECK(node.State() == 2);
  ClickAt(view, mark + QPoint(60, 0));
  CHECK(node.State() == 2);

  tree.SetFocus();
  // The text comes by reference, so what the handler leaves in it becomes the name; Abort keeps
  // the old one.
  tree.OnEdited = [](TreeNode&, QString& text) {
    if (text == "zakázané") throw Abort();
    text = text.toUpper();
  };
  for (const auto& [typed, name] : { std::pair{ "zakázané", "Jméno" }, std::pair{ "nové", "NOVÉ" } }) {
    node.Edit();
    TypeText(window, typed);
    PressKey(window, Qt::Key_Return);
    CHECK(node.Text() == name);
  }
}

TEST_CASE("list: ticked by Space, items stay themselves when sorted") {
  ListsWindow window;
  TListView& list = window.List;
  list.AddColumn("Kód");
  list.AddColumn("Název");
  list.SetTicks(true);
  ListItem& c = list.Add({ "C", "třetí" });
  list.Add({ "A", "první" });
  list.SetSorted(true);
  // Added after sorting was turned on, "B" must still land between the others, which moves "c"
  // from index 0 to 2 while its reference stays valid.
  list.Add({ "B", "druhý" });
  CHECK(c.Index() == 2);
  list.SetFocus();
  list.SetItemIndex(2);
  PressKey(window, Qt::Key_Space, " ");
  CHECK(c.Checked());
  PressKey(window, Qt::Key_A, "a");
  CHECK(list.Current()->Text(1) == "první");
  list.Delete(*list.Current());
  CHECK(list.Current()->Caption() == "B");
}

TEST_CASE("a node of the tree is dragged onto an item of the list") {
  ListsWindow window;
  TreeNode& node = window.Tree.Add(nullptr, "Příjmení");
  window.List.Add({ "první" });
  ListItem& target = window.List.Add({ "druhá" });
  Settle();
  QStringList events;
  window.Tree.SetDragging(true);
  window.List.OnDragOver = [&](TControl& source, ListItem* item) { return &source == &window.Tree && item == &target; };
  window.List.OnDrop = [&](TControl&, ListItem* item) {
    events << window.Tree.Selected()->Text() + " > " + item->Caption();
  };
  QWidget* from = static_cast<QAbstractScrollArea*>(window.Tree.Widget())->viewport();
  QWidget* to = static_cast<QAbstractScrollArea*>(window.List.Widget())->viewport();
  // The end of the drag is given in coordinates of the tree's viewport, so a point in the list
  // goes through global ones. Of the two drops, the one at 8 hits the first item and is refused.
  const auto drop = [&](int y) { DragFrom(from, { 40, 8 }, from->mapFromGlobal(to->mapToGlobal(QPoint(20, y)))); };
  drop(30);
  drop(8);
  CHECK(events == QStringList{ node.Text() + " > druhá" });
}

TEST_CASE("rich edit: a clicked address is told, foreign texts come in as plain styles, undo outlives the zoom") {
  ListsWindow window;
  TRichEdit& rich = window.Rich;
  auto* edit = static_cast<QTextEdit*>(rich.Widget());
  QStringList opened;
  rich.OnLink = [&](const QString& address) { opened << address; };
  rich.SetLinks(true);
  rich.SetText("Viz https://www.example.org/a?b=1. Konec");
  Settle();
  // Position 2 is inside "Viz" and 12 inside the address, which begins at 4. The full stop after
  // the address must not be told with it.
  for (const int position : { 2, 12 }) {
    QTextCursor cursor(edit->document());
    cursor.setPosition(position);
    ClickAt(edit->viewport(), edit->cursorRect(cursor).center() + QPoint(1, 0));
  }
  CHECK(opened == QStringList{ "https://www.example.org/a?b=1" });

  // insertFromMimeData is protected in QTextEdit. The using declaration makes it nameable, and the
  // pointer taken has the type of a QTextEdit member, so it can be called on "edit", with virtual
  // dispatch as usual.
  struct Opened : QTextEdit {
    using QTextEdit::insertFromMimeData;
  };
  QMimeData foreign;
  foreign.setHtml("<table><tr><td><b>tučně</b></td></tr></table>");
  rich.Clear();
  (edit->*&Opened::insertFromMimeData)(&foreign);
  CHECK(rich.Text().trimmed() == "tučně");
  CHECK(rich.StyleAt(int(rich.Text().indexOf("u"))).Font.Bold);
  rich.SetZoom(150);
  CHECK(rich.SelStyle().Font.Size == rich.Font().Size);
  // One step back must remove the inserted text, so the zoom may not count as a step of its own.
  rich.Undo();
  CHECK(rich.Text().isEmpty());
}

TEST_CASE("rich edit: styles of the selection, typed and read back") {
  ListsWindow window;
  TRichEdit& rich = window.Rich;
  rich.SetText("jedna dvě\ntři");
  // Start and length: "dvě" takes 6 to 8, the line end 9, and "tři" begins at 10.
  rich.Select(6, 3);
  rich.SetSelBold(true);
  rich.SetSelInk(clRed);
  CHECK(rich.SelText() == "dvě");
  CHECK(rich.StyleAt(6).Font.Bold);
  CHECK_FALSE(rich.StyleAt(5).Font.Bold);
  CHECK(rich.StyleAt(8).Ink == clRed);
  const QByteArray stored = rich.Rtf();
  rich.Clear();
  rich.LoadRtf(stored);
  CHECK(rich.Lines() == QStringList{ "jedna dvě", "tři" });
  CHECK(rich.StyleAt(7).Font.Bold);
  CHECK(rich.StyleAt(7).Ink == clRed);
  CHECK_FALSE(rich.StyleAt(10).Font.Bold);
  // The caret stands in bold red text, whose style the new text must not take over.
  rich.Select(7, 0);
  rich.SetText("nový text");
  CHECK_FALSE(rich.StyleAt(2).Font.Bold);
}

TEST_CASE("RTF of other programs") {
  const auto plain = [](const QByteArray& rtf) {
    QStringList lines;
    for (const StyledParagraph& paragraph : ReadRtf(rtf)) {
      QString line;
      for (const StyledRun& run : paragraph.Runs) line += run.Style.Font.Bold ? "*" + run.Text + "*" : run.Text;
      lines << line;
    }
    return lines.join('|');
  };
  const std::vector<std::pair<QByteArray, QString>> cases = {
    { R"({\rtf1\ansi\ansicpg1250\deff0{\fonttbl{\f0\fnil\fcharset238 Arial;}}\f0\fs20 P\'f8\'edli\'9a \b \'9elu\'9dou\'e8k\'fd\b0  k\'f9\'f2\par})",
      "Příliš *žluťoučký* kůň" },
    { R"({\rtf1\uc1 \u381\'8elut\u253?{\uc2 \u283eee}})", "Žlutýěe" },
    { R"({\rtf1{\*\generator Cosi;}{\info{\author Kdosi}}{\pict\pngblip 8950}a{\b b}c\par\par d})", "a*b*c||d" },
    { R"({\rtf1 {\field{\*\fldinst HYPERLINK "x"}{\fldrslt odkaz}} \{\\\}})", "odkaz {\\}" },
    { R"({\rtf1{\fonttbl{\f0 Arial;}{\f1\fcharset204 Arial;}}\f0 a\f1\'e0 b)", "aа b" },
  };
  for (const auto& [rtf, text] : cases) CHECK(plain(rtf) == text);
  CHECK_THROWS_AS(ReadRtf("obyčejný text"), Error);
}
