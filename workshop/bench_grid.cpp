// How long a list takes from the text of its query to the first painted rows, and a page down in it.
#include <QApplication>
#include <QTableView>

#include <sqlite3.h>

#include "platform/data/query.h"
#include "platform/ui/data_grid.h"
#include "workshop/bench.h"

namespace {
// Compares the program's own grid with a bare Qt table over the same query. One side goes through
// Query, DataSource and DataGrid; the other reads SQLite directly into PlainRows and shows them in
// a QTableView of the same size. Both windows are made in the first run and kept, so later runs
// consist of reading and painting.
struct ListWindow : TForm {
  UI(DataGrid, Grid)
  DataSource Source;
  ListWindow() : TForm("FBench", "") {
    Body({ Fill(Grid) }, 1200, 800);
    Grid.SetDataSource(&Source);
    Show();
    ProcessMessages();
  }
};

// The cells lie row after row in one vector: with five columns, row 2 and column 1 is cell 11.
// Columns must be set before a view asks for the rows, for rowCount divides by it.
struct PlainRows : QAbstractTableModel {
  std::vector<QString> Cells;
  int Columns = 0;
  int rowCount(const QModelIndex&) const override { return int(Cells.size()) / Columns; }
  int columnCount(const QModelIndex&) const override { return Columns; }
  QVariant data(const QModelIndex& at, int role) const override {
    return role == Qt::DisplayRole ? Cells[size_t(at.row() * Columns + at.column())] : QVariant();
  }
};
}  // namespace

static const Bench openList(
    "from SQL text to the first painted grid", 3,
    [] {
      static ListWindow& window = *new ListWindow;
      Query list(BenchSession());
      list.SetSql("SELECT * FROM BENCH");
      window.Source.Attach(&list);
      list.Open();
      // The widget is drawn into a picture at once, so painting is counted without waiting for the
      // event loop.
      window.Widget()->grab();
    },
    [] {
      static QTableView* view = [] {
        auto* made = new QTableView;
        made->resize(1200, 800);
        made->show();
        QApplication::processEvents();
        return made;
      }();
      static sqlite3* engine = nullptr;
      if (!engine) sqlite3_open(BenchFile().toUtf8(), &engine);
      sqlite3_stmt* statement = nullptr;
      sqlite3_prepare_v2(engine, "SELECT * FROM BENCH", -1, &statement, nullptr);
      PlainRows rows;
      rows.Columns = sqlite3_column_count(statement);
      while (sqlite3_step(statement) == SQLITE_ROW) {
        // SQLite's text lasts until the next step, so it is copied into a QString here; a NULL
        // becomes an empty text.
        for (int i = 0; i < rows.Columns; ++i)
          rows.Cells.push_back(QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement, i))));
      }
      sqlite3_finalize(statement);
      view->setModel(&rows);
      view->grab();
      // The rows end with this run while the view lives on, so the view must let go of them first.
      view->setModel(nullptr);
    });
