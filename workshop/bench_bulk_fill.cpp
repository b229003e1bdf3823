// Measures bulk filling on demonstration data with 10 000 studies: the grid opens, and all its rows take a common value
// with their history.
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "database/demo/demo_database.h"
#include "domain/bulk_fill/bulk_fill_grid.h"
#include "domain/bulk_fill/template_store.h"
#include "platform/ui/data_grid.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "workshop/bench.h"
#include "workshop/demo_session.h"

// Drives the bulk-fill grid as a user would, through hooks that run in place of the modal windows.
// InGrid limits the studies by a filter, opens the grid and hands it to a callback; SetFinancing
// uses that callback to enter one code for a whole column and then asks the database whether the
// rows took it. The cases time the bare opening, the filling of 10 000 rows, and the same filling
// against a tenth of them.
constexpr int kStudies = 10'000, kTemplate = 12;

static void SignInToStudies() {
  static const QTemporaryDir folder;
  const QString file = folder.filePath("filling.db");
  if (MainSession().Server == file) return;
  MakeDemoDatabase(file, { .Studies = kStudies });
  MainSession().Server = file;
  MainSession().AttachForTests(Connection::Open(file), "REFERENT");
  static const DemoSession referent;
  Picture::All().at("FStudent")({})->Show();  // a study is filled as its window changes it
}

template <class Control>
static Control& Of(TForm& window, const char* name) {
  // Neither the name nor the type is checked: the component must exist and be a Control.
  return static_cast<Control&>(*window.FindComponent(name));
}

// Of both faculties.
static void InGrid(int studies, const std::function<void(TForm& grid)>& work) {
  SignInToStudies();
  // The filter sets the size of the run: 1 000 keeps the studies numbered up to 1000. It is put
  // back on leaving, also after an error.
  const QScopedValueRollback listed(CurrentRights.UFiltr[tbSTUD], QString("SIDENT <= %1").arg(studies));
  const QScopedValueRollback<decltype(AtModal)> hand(AtModal, [&](TForm& grid) {
    Settle();
    work(grid);
    grid.Close();
  });
  OpenBulkFillGrid(FillKind::Agenda, ReadFillItems(kTemplate, tbSTUD));
}

static void SetFinancing(int studies, const QString& code) {
  SignInToStudies();
  QString said;
  // Messages are agreed to, or the run would wait for an answer. The last text is kept for the
  // error below.
  const QScopedValueRollback<decltype(AtMessage)> agree(AtMessage, [&](TForm& window, const QString& text) {
    said = text;
    window.ModalResult = mrOk;
  });
  InGrid(studies, [&](TForm& window) {
    DataGrid& grid = Of<DataGrid>(window, "DBGHrom");
    grid.SetCurrentColumn(*grid.FindColumn("SFINANCE"));
    // Replaces the hook of InGrid while the button opens its dialog; otherwise the outer hook
    // would take the dialog for the grid. It ends with this callback, and InGrid then closes the
    // grid.
    const QScopedValueRollback<decltype(AtModal)> hand(AtModal, [&](TForm& dialog) {
      Of<TEdit>(dialog, "Ekruh").SetText(code);
      Of<TButton>(dialog, "BPracuj").Click();
      dialog.Close();
    });
    Of<TButton>(window, "Tdtto").Click();
  });
  // Ended studies and incoming interns are left out.
  const int others = Value(R"(
    select count(*) from STUDIUM
     where SIDENT <= :STUDIES and nvl(SFINANCE, '-') not in (:CODE, '11') and SSTAV in ('S', 'O', 'D'))",
                           { { "STUDIES", studies }, { "CODE", code } })
                         .toInt();
  // One study in a hundred may keep its old value: 100 of 10 000, or 10 of 1 000.
  if (others > studies / 100) throw Error(QString("%1 studies did not take the value: ").arg(others) + said);
}

static const Bench opening("open a bulk-fill grid of 10 000 rows", Within{ 1000 },
                           [] { InGrid(kStudies, [](TForm&) {}); });
// The financing that all studies have; each run gives them the other one.
static QString financing = "1";

static QString OtherFinancing() { return financing == "7" ? "1" : "7"; }

static void SetFinancingOfAll() {
  // The code alternates between '7' and '1', so that a repeated run has values to change and
  // history to write.
  financing = OtherFinancing();
  SetFinancing(kStudies, financing);
}

static const Bench commonValue("a common value for 10 000 rows", Within{ 15'000 }, SetFinancingOfAll);
// The smaller run does not touch `financing`, which still holds for the studies above 1 000.
static const Bench commonValueGrowth("a common value for 10 000 rows against 1 000", 12, SetFinancingOfAll,
                                     [] { SetFinancing(kStudies / 10, OtherFinancing()); });
