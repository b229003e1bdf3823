// Windows open as the user left them, and open at all while the database is out of order.
#include "shell/base_window.h"

#include <doctest/doctest.h>

#include <QAbstractScrollArea>

#include "common/grid_layout_store.h"
#include "common/zoom_and_forms.h"
#include "common/zoomed_menus.h"
#include "platform/ui/user_hands.h"
#include "shell/session_state.h"
#include "test_house.h"

namespace {
struct ListWindow : TVanteroForm {
  UI(TMainMenu, Menu)
  UI(TDBGrid, GList)
  UI(TStringGrid, Texts)
  UI(TOraQuery, QList)
  DataSource Source{ &QList };
  explicit ListWindow(const QString& name = "FList") : TVanteroForm(name, "Seznam") {
    Body({ Fill(GList), Texts }, 600, 400);
    GList.AddColumn("OIDENT", "Id", 60);
    GList.AddColumn("OPRIJMENI", "Příjmení", 100);
    GList.AddColumn("OJMENO", "Jméno", 80);
    GList.SetDataSource(&Source);
    QList.SetSql("select OIDENT, OPRIJMENI, OJMENO from OSOBA order by OIDENT");
    OnShow = [this] { QList.Open(); };
    OnClose = [this] { QList.Close(); };
  }
  void Open() {
    Show();
    Settle();
  }
  std::string Columns() {
    QString text;
    for (const GridColumn* column : GList.Columns()) text += QString("%1 %2 ").arg(column->Title()).arg(column->Width());
    return text.trimmed().toStdString();
  }
  int TitleEnd(int column) {  // right edge of its title
    int x = GList.CellArea(*GList.Columns()[size_t(column)], 0).right();
    return View()->mapFromParent(QPoint(x, 0)).x();
  }
  QWidget* View() { return static_cast<QAbstractScrollArea*>(GList.Widget())->viewport(); }
};

const char* const people = "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO) values (801, 'Nováková', 'Eva'); insert into OSOBA (OIDENT, OPRIJMENI, OJMENO) values (802, 'Dvořák', 'Jan')";
}  // namespace

TEST_CASE("columns stand as the user left them, also at another zoom") {
  TestHouse house(people);
  {
    ListWindow window;
    window.Open();
    DragFrom(window.View(), { window.TitleEnd(2) - 20, 5 }, { 40, 5 });                  // the name to the front
    DragFrom(window.View(), { window.TitleEnd(2), 5 }, { window.TitleEnd(2) + 30, 5 });  // the surname wider
    CHECK(window.Columns() == "Jméno 80 Id 60 Příjmení 130");
    window.Close();
  }
  SaveZoomLevel(2);
  {
    ListWindow window;
    window.Open();
    CHECK(window.Columns() == "Jméno 99 Id 74 Příjmení 160");
    StepZoom(window, Zoom::Reduce);
    StepZoom(window, Zoom::Reduce);
    StepZoom(window, Zoom::Reduce);  // ends at the plain size
    CHECK(window.Columns() == "Jméno 80 Id 60 Příjmení 130");
    CHECK(house.Value("select CDATA from ROLEDATA where TYP like '%ZOOMCOUNTAPP%'") == "0");
    window.QList.Close();  // opened and closed at once: the columns are still those of the design
    ListWindow hasty;
    hasty.QList.Open();
    hasty.QList.Close();
    window.Close();
  }
  const QStringList before = house.Rows("select TYP, CDATA, KDY from ROLEDATA order by TYP");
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
    window.QList.BeforeOpen = {};  // a hook of the window's own: its columns are its own affair
    window.Open();
    CHECK(window.Columns() == "Id 60 Příjmení 100 Jméno 80");
    window.Close();
  }
  CHECK(house.Rows("select TYP, CDATA, KDY from ROLEDATA order by TYP") == before);
}
