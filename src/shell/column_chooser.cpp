/*
 * Lists a grid's columns with a tick for each one that shows, and writes the ticks back to the
 * grid. The constructor reads the grid, Apply changes it, and ChooseColumns calls Apply only after
 * BNastavit. List rows and grid columns are matched by position alone, so the columns must stay
 * the same while the window is open.
 */
#include "shell/column_chooser.h"

#include "platform/ui/pictures.h"
#include "shell/base_window.h"

namespace {
struct TColumnChooser : TVanteroForm {
  UI(TCheckListBox, FSeznamSL)
  UI(TButton, BNastavit, BZmiz, BReset)
  explicit TColumnChooser(TDBGrid& grid);
  void Apply();

 private:
  TDBGrid& grid_;
};
}  // namespace

TColumnChooser::TColumnChooser(TDBGrid& grid) : TVanteroForm("FSloupce", "Výběr sloupcu:"), grid_(grid) {
  Body({ Fill(FSeznamSL), Buttons({ BReset("&Reset") }, { BNastavit("&Nastavit"), BZmiz("&Zmiz") }) }, 300, 360);
  for (GridColumn* column : grid.Columns()) {
    FSeznamSL.Add(column->Title());
    FSeznamSL.SetChecked(FSeznamSL.Count() - 1, column->Visible() && column->Width() > 0);
  }
  FSeznamSL.SetItemIndex(0);
  BNastavit.ModalResult = mrOk;
  BZmiz.ModalResult = mrCancel;
  BReset.ModalResult = mrRetry;
}

// A hidden column has the width 0, so that the saved layout keeps it hidden; its field remembers the width.
void TColumnChooser::Apply() {
  const std::vector<GridColumn*> columns = grid_.Columns();
  for (size_t i = 0; i < columns.size(); ++i) {
    GridColumn& column = *columns[i];
    Field* field = column.Data();
    if (FSeznamSL.Checked(int(i))) {
      // A remembered 120 comes back as 120; a Tag of 0 or of 300 and more, or no field at all,
      // gives 50.
      if (column.Width() == 0) column.SetWidth(field && field->Tag > 0 && field->Tag < 300 ? field->Tag : 50);
      column.SetVisible(true);
    } else {
      // A width of 0 is not remembered, or applying twice would wipe out the real one.
      if (field && column.Width() > 0) field->Tag = column.Width();
      column.SetWidth(0);
      column.SetVisible(false);
    }
  }
  grid_.Arranged();
}

void ChooseColumns(TDBGrid& grid) {
  TColumnChooser window(grid);
  const int answer = window.ShowModal();
  if (answer == mrOk) window.Apply();
  if (answer == mrRetry) ResetGridLayout(grid);
}

static const Picture picture("FSloupce", [](const QString&) {
  auto* grid = new TDBGrid("Grid", nullptr);
  for (const char* title : { "Příjmení", "Jméno", "Fakulta" }) grid->AddColumn(title, title);
  return new TColumnChooser(*grid);
});
