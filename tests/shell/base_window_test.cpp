// Windows open as the user left them, and open at all while the database is out of order.
#include "shell/base_window.h"

#include <doctest/doctest.h>

#include <QAbstractScrollArea>

#include "common/forms/grid_layout_store.h"
#include "common/forms/zoom_and_forms.h"
#include "common/forms/zoomed_menus.h"
#include "platform/ui/user_hands.h"
#include "shell/message_window.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
// A list of people in a grid whose columns are designed 60, 100 and 80 wide. The query opens when
// the window shows and closes with it, so a test needs only Open() and Close() to have a layout
// applied and saved.
struct ListWindow : TVanteroForm {
  UI(TMainMenu, Menu)
  TDBGrid GList;
  UI(TStringGrid, Texts)
  UI(TOraQuery, QList)
  DataSource Source{ &QList };
  explicit ListWindow(const QString& name = "FList", const QString& grid = "GList")
      : TVanteroForm(name, "Seznam"), GList(grid) {
    Body({ Fill(GList), Texts }, 600, 400);
    GList.AddColumn("OIDENT", "Id", 60);
    GList.AddColumn("OPRIJMENI", "Příjmení", 100);
    GList.AddColumn("OJMENO", "Jméno", 80);
    GList.SetDataSource(&Source);
    QList.SetSql("select OIDENT, OPRIJMENI, OJMENO from OSOBA where OIDENT < 1000 order by OIDENT");
    OnShow = [this] { QList.Open(); };
    OnClose = [this] { QList.Close(); };
  }
  void Open() {
    Show();
    Settle();
  }
  // Titles and widths in their present order; a hidden column stays in the text with width 0.
  std::string Columns() {
    QString text;
    for (const GridColumn* column : GList.Columns())
      text += QString("%1 %2 ").arg(column->Title()).arg(column->Width());
    return text.trimmed().toStdString();
  }
  // The column is counted by its present place, not by that of the design. The grid gives the cell
  // in its own coordinates, while the mouse works on the viewport, hence the mapping.
  int TitleEnd(int column) {  // right edge of its title
    int x = GList.CellArea(*GList.Columns()[size_t(column)], 0).right();
    return View()->mapFromParent(QPoint(x, 0)).x();
  }
  QWidget* View() { return static_cast<QAbstractScrollArea*>(GList.Widget())->viewport(); }
};

const char* const people =
    "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO) values (801, 'Nováková', 'Eva');"
    " insert into OSOBA (OIDENT, OPRIJMENI, OJMENO) values (802, 'Dvořák', 'Jan')";
}  // namespace

TEST_CASE("columns stand as the user left them, also at another zoom") {
  TestHouse house(people);
  {
    ListWindow window;
    window.Open();
    // A drag from inside a title moves the column, one from its right edge resizes it. Jméno is
    // dropped at x 40, within the 60 pixels of Id, and so comes before it.
    DragFrom(window.View(), { window.TitleEnd(2) - 20, 5 }, { 40, 5 });                  // the name to the front
    // After the move place 2 holds Příjmení, so TitleEnd(2) now gives another edge than above; 100
    // and 30 make 130.
    DragFrom(window.View(), { window.TitleEnd(2), 5 }, { window.TitleEnd(2) + 30, 5 });  // the surname wider
    CHECK(window.Columns() == "Jméno 80 Id 60 Příjmení 130");
    window.Close();
  }
  // Saved before the next window is made, which then opens with each width about 1.23 times as
  // large: 130 becomes 160.
  SaveZoomLevel(2);
  {
    ListWindow window;
    window.Open();
    CHECK(window.Columns() == "Jméno 99 Id 74 Příjmení 160");
    StepZoom(window, Zoom::Reduce);
    StepZoom(window, Zoom::Reduce);
    StepZoom(window, Zoom::Reduce);  // ends at the plain size
    CHECK(window.Columns() == "Jméno 80 Id 60 Příjmení 130");
    // Three steps down from level 2 leave a stored 0, not a number below it.
    CHECK(house.Value("select CDATA from ROLEDATA where TYP like '%ZOOMCOUNTAPP%'") == "0");
    window.QList.Close();  // opened and closed at once: the columns are still those of the design
    // This window never shows, so its grid still has the designed columns. Were they saved when
    // its query closes, they would replace the user's layout, and the window opened next would
    // show it.
    ListWindow hasty;
    hasty.QList.Open();
    hasty.QList.Close();
    window.Close();
  }
  const QStringList before = house.Rows("select TYP, CDATA, KDY from ROLEDATA order by TYP");
  // Another time than at the first saving, so that writing the same layout again would show in
  // KDY, which is compared too.
  house.SetNow("2026-12-22 10:00:00");
  {
    ListWindow window;
    window.Open();
    CHECK(window.Columns() == "Jméno 80 Id 60 Příjmení 130");
    window.Close();
  }
  CHECK(house.Rows("select TYP, CDATA, KDY from ROLEDATA order by TYP") == before);  // nothing new, nothing written
  {
    ListWindow window;
    // Without the hook the saved layout is neither applied on opening nor overwritten on closing,
    // though one is stored for this very window and grid.
    window.QList.BeforeOpen = {};  // a hook of the window's own: its columns are its own affair
    window.Open();
    CHECK(window.Columns() == "Id 60 Příjmení 100 Jméno 80");
    window.Close();
  }
  CHECK(house.Rows("select TYP, CDATA, KDY from ROLEDATA order by TYP") == before);
}

TEST_CASE("columns without field and title are left alone by a saved layout") {
  TestHouse house(people);
  ListWindow window;
  // Two columns that no name tells apart have different widths, so a layout that mixed them up on
  // its way through the XML would show.
  window.GList.AddColumn("", "", 20);
  window.GList.AddColumn("", "", 40);
  window.Open();
  const std::string before = window.Columns();
  ApplyGridLayoutXml(window.GList, GridLayoutToXml(window.GList), {});
  CHECK(window.Columns() == before);
}

TEST_CASE("a double click on the corner forgets the layout, once the user has said so") {
  TestHouse house(people);
  // Returns the columns as they were on opening, before the action. What an action has done to the
  // saved layout is therefore seen only in the next call.
  const auto open = [](const std::function<void(ListWindow&)>& action) {
    ListWindow window;
    window.Open();
    const std::string columns = window.Columns();
    if (action) action(window);
    window.Close();
    return columns;
  };
  // The answers are used up in order: the first reset is refused, the second agreed to.
  ShownMessages asked({ "Ne", "Ano" });
  const auto reset = [](ListWindow& window) { Mouse(window.View(), QEvent::MouseButtonDblClick, { 4, 4 }); };
  const auto widen = [](ListWindow& window) {
    DragFrom(window.View(), { window.TitleEnd(0), 5 }, { window.TitleEnd(0) + 30, 5 });
  };
  open(widen);
  CHECK(open(reset) == "Id 90 Příjmení 100 Jméno 80");  // refused
  const std::string kept = open([&](ListWindow& window) {
    reset(window);
    window.QList.Close();  // reading the list again brings nothing back
    window.QList.Open();
    Settle();
  });
  CHECK(kept == "Id 90 Příjmení 100 Jméno 80");
  // The window in which the user agreed was closed with Id still 90 wide on opening, yet closing
  // it must not save that again: the design's 60 is back.
  CHECK(open(nullptr) == "Id 60 Příjmení 100 Jméno 80");
  open([&](ListWindow& window) {
    // The third double click finds no saved layout, so three resets lead to only two questions.
    // Widening afterwards gives the close something to save again.
    reset(window);
    widen(window);  // arranged anew
  });
  CHECK(open(nullptr) == "Id 90 Příjmení 100 Jméno 80");
  // Nothing is asked where nothing is kept.
  CHECK(QString::fromStdString(asked.Take()).count("Skutečně si přejete odstranit") == 2);
}

TEST_CASE("windows open and close while their settings cannot be reached, and say so once") {
  TestHouse house(people);
  SaveZoomLevel(0);
  ShownMessages said;
  // doctest runs the whole case anew for each SUBCASE, so the second one gets a house that still
  // has its table.
  SUBCASE("the table is gone") {
    house.Run("drop table ROLEDATA");
    for (int i = 0; i < 2; ++i) {
      CurrentUserId = QString::number(3 - i);  // the zoom is read anew
      ListWindow window;
      window.Open();
      CHECK(window.QList.Count() >= 2);
      // Changes a width, so that closing has a layout to save and really meets the missing table.
      DragFrom(window.View(), { window.TitleEnd(0), 5 }, { window.TitleEnd(0) + 30, 5 });
      window.Close();
    }
    CHECK(said.Take().starts_with("Chyba UlozRoleData ORA-00942"));
  }
  SUBCASE("nobody is connected") {
    MainSession().AttachForTests(nullptr, {});
    CurrentUserId = "3";
    CHECK(ZoomLevel() == 0);
    // The comparison below is exact: had ZoomLevel() reported the lost connection, its message
    // would stand there as well.
    ShowMsg("Spojení se ztratilo");
    CHECK(said.Take() == "Spojení se ztratilo");
  }
}

TEST_CASE("in the appeals program columns can be hidden, and each role has its own layout") {
  TestHouse house(people);
  RunningProgram = 'O';
  CurrentRoleId = 12;
  const auto hideOrShow = [](ListWindow& window, int column, bool shown) {
    // Set before the double click, because the dialog is answered while the click is still being
    // handled. The box must first be in the other state, or the change would prove nothing.
    AtModal = [=](TForm& form) {
      auto& list = *dynamic_cast<TCheckListBox*>(form.FindComponent("FSeznamSL"));
      CHECK(list.Checked(column) != shown);
      list.SetChecked(column, shown);
      form.ModalResult = mrOk;
    };
    Mouse(window.View(), QEvent::MouseButtonDblClick, { 4, 4 });
    AtModal = {};
  };
  {
    ListWindow window("FOdvolani", "GODVVYBER");
    window.Open();
    hideOrShow(window, 1, false);
    CHECK(window.Columns() == "Id 60 Příjmení 0 Jméno 80");
    // Saved while the role is still 12; the close further down already happens under 15.
    window.SaveGridLayouts(true);
    CurrentRoleId = 15;  // the same window goes on under another role
    window.QList.Close();
    window.QList.Open();
    Settle();
    // Role 15 has no layout yet and goes on with the surname hidden, so the box is there to be
    // ticked. The column comes back with its old width of 100, not 0.
    hideOrShow(window, 1, true);
    CHECK(window.Columns() == "Id 60 Příjmení 100 Jméno 80");
    window.Close();
  }
  for (const auto& [role, columns] :
       { std::pair(12, "Id 60 Příjmení 0 Jméno 80"), { 15, "Id 60 Příjmení 100 Jméno 80" } }) {
    CurrentRoleId = role;
    ListWindow window("FOdvolani", "GODVVYBER");
    window.Open();
    CHECK(window.Columns() == columns);
    window.Close();
  }
  CurrentRoleId = 0;
}

TEST_CASE("minimising one window minimises all, restoring one brings them back") {
  TestHouse house(people);
  ListWindow main, list("FOther");
  main.Open();
  list.Open();
  // One window is minimised and the other looked at, then the other way round, so neither has to
  // be the leading one.
  list.Minimize();
  Settle();
  CHECK(main.Minimized());
  main.Restore();
  Settle();
  CHECK(!list.Minimized());
}
