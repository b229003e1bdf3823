// The table over a dataset in which nearly every window shows its rows. shell/grid_classes derives the
// programs' grids from it and adds the saved layouts.
#pragma once
#include "platform/data/data_source.h"
#include "platform/ui/forms.h"

struct DataGrid;
struct DataGridParts;  // the Qt side; for platform/ui only

struct CellStyle {  // how one cell looks; a hook changes what it wants
  Color Ground = clWindow, Font = clWindowText;
  bool Bold = false, FixedPitch = false;
  std::optional<QString> Text = {};  // in place of the field's own
  bool Selected = false;             // told to the hook; the grid itself marks selected rows and the current one
};

class GridColumn {  // lives as long as the grid keeps it; moving does not change it
 public:
  const QString FieldName;
  int Tag = 0;  // plain data for the windows

  Field* Data() const;  // null while the dataset has no such field
  int Index() const;    // place in the grid, from 0; hidden columns count
  void SetIndex(int index);
  QString Title() const;  // the field's label unless set
  void SetTitle(const QString& title);
  bool TitleBold() const { return titleBold_; }
  void SetTitleBold(bool bold);
  void SetTitleHint(const QString& hint) { titleHint_ = hint; }
  QString TitleHint() const { return titleHint_; }
  int Width() const { return width_; }  // pixels; 0 hides the column
  void SetWidth(int width);
  bool Visible() const;  // as its field says unless set
  void SetVisible(bool visible);
  Align Alignment() const { return alignment_; }
  void SetAlignment(Align align);  // of the cells and the title
  void SetTitleAlignment(Align align);
  bool ReadOnly() const;  // the column's own flag, or its field's
  void SetReadOnly(bool readOnly) { readOnly_ = readOnly; }
  QStringList PickList() const { return pickList_; }
  void SetPickList(const QStringList& texts) { pickList_ = texts; }  // offered while the cell is edited
  // Drawn as a check box; a click or Space turns it over and posts.
  void SetTicks(const QString& checked = "A", const QString& unchecked = "N");

 private:
  friend struct DataGrid;
  friend struct DataGridParts;
  GridColumn(DataGrid& grid, const QString& field) : FieldName(field), grid_(grid) {}
  DataGrid& grid_;
  QString title_ = {}, titleHint_ = {}, checked_ = {}, unchecked_ = {};
  QStringList pickList_ = {};
  int width_ = 64;
  std::optional<bool> visible_ = {};  // unset: as the field says
  Align alignment_ = Align::Left, titleAlignment_ = Align::Left;
  bool readOnly_ = false, titleBold_ = false;
  bool widthSet_ = false, alignmentSet_ = false;  // until then they follow the values
};

struct DataGrid : TControl {
  std::function<void(Field& field, CellStyle& style)> OnCellStyle;  // fields read the painted row. Never SQL here
  // Fields read the row under the mouse. Unset or empty: texts that do not fit.
  std::function<QString(Field& field)> OnCellHint;
  std::function<void(GridColumn& column)> OnTitleClick;     // typed text has been posted; not after a drag
  std::function<void(GridColumn& column)> OnCellClick;      // the row clicked is the current one
  std::function<void(int from, int to)> OnColumnMoved;      // by the user
  std::function<void(GridColumn& column)> OnColumnResized;  // by the user
  Event OnColumnEnter;                                      // CurrentColumn() is another one
  Event OnLayout;  // columns were scrolled, sized or moved: for controls that stand below them
  Event OnTopLeftDblClick;
  std::function<bool(Field& field)> OnCellLocked;          // true: this cell of the row is not edited, and Tab goes on
  std::function<bool(int fromRow, int toRow)> OnDragOver;  // while a row is dragged: may it be dropped there?
  std::function<void(int fromRow, int toRow)> OnDrop;
  QStringList KeyColumns = {};  // tell rows apart in the selection; empty = the query's own, else all columns

  explicit DataGrid(const QString& name, TForm* owner = Building);

  void SetDataSource(DataSource* source);
  DataSource* Source() const;
  Dataset* Data() const;  // null without one

  // Columns. Without AddColumn there is one for each visible field, made when the dataset opens.
  // The width is the least one, without zoom: a column grows with its title and its first values until SetWidth or the
  // user settles it. Numbers stand right unless told otherwise.
  GridColumn& AddColumn(const QString& field, const QString& title = {}, int width = 64,
                        std::optional<Align> align = {});
  void ClearColumns();
  std::vector<GridColumn*> Columns();            // in the order of the screen, hidden ones too
  GridColumn* FindColumn(const QString& field);  // without regard to case; null when it is not there
  GridColumn* CurrentColumn();                   // null without columns
  void SetCurrentColumn(GridColumn& column);
  void SetColumnsMovable(bool movable);         // they are unless told otherwise
  QRect CellArea(GridColumn& column, int row);  // in the grid's own pixels; empty when out of view

  int RowAt(const QPoint& point) const;             // -1 = a title, or below the rows
  GridColumn* ColumnAt(const QPoint& point) const;  // null = the indicator, or behind the columns

  void SetEditing(bool editing);      // cells can be typed into; off unless told otherwise
  void SetRowSelect(bool wholeRows);  // the cursor is a whole row, not a cell
  void SetRowDragging(bool dragging);
  void SetSearchBar(bool shown);  // a line that finds the next row holding the typed text
  void SetFilterBar(bool shown);  // a line that leaves only such rows in view
  bool SearchBar() const;
  bool FilterBar() const;
  void SetRowHeight(int pixels);  // 0 = as the font wants it

  void SetMultiSelect(bool several);
  std::vector<int> SelectedRows() const;  // row numbers in the order of selection; empty = none but the current row
  int SelectedCount() const { return int(SelectedRows().size()); }
  bool RowSelected(int row) const;
  void SelectRow(int row, bool selected = true);
  void SelectAll();
  void ClearSelection();

  void StoreTypedText();  // what stands in an open cell goes into its field

 protected:
  friend class GridColumn;
  friend struct DataGridParts;
  // For the grids of the programs. Each runs the hook of the same name, if any.
  virtual void DatasetLinked(Dataset&) {}  // the grid shows this one from now on; it may still be closed
  // After each opening, queued, before the rows are first painted: the place for saved layouts.
  virtual void DatasetOpened() {}
  virtual void TitleClick(GridColumn& column);
  virtual void ColumnMoved(int from, int to);
  virtual void ColumnResized(GridColumn& column);
  virtual void TopLeftDblClick();
  virtual void RowPressed() {}  // the mouse went down on a row, which is now the current one

 private:
  void Leaving() override;
  void Scaled(double factor) override;
  DataGridParts* parts_;  // the widget
};
