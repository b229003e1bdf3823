// A sheet of cells for the spreadsheet program: written cell by cell, read back meanwhile, saved as .xlsx or .xls.
// Rows and columns count from 1.
#pragma once
#include "platform/drawing/canvas.h"

enum class CellAlignment { General, Left, Right, Centre };

class Workbook {
 public:
  Workbook();
  Workbook(Workbook&&) noexcept;
  Workbook& operator=(Workbook&&) noexcept;
  ~Workbook();

  void SetText(int row, int column, const QString& text);  // stays text, also "007"; "" empties the cell
  void SetNumber(int row, int column, double number);
  QString Text(int row, int column) const;                  // a number with a decimal point, as short as it reads back
  std::optional<double> Number(int row, int column) const;  // none in a cell of text
  int RowCount() const;                                     // up to the last filled row
  int ColumnCount() const;                                  // up to the last filled column

  void SetFont(int row, int column, const TextFont& font);
  void SetInk(int row, int column, Color color);
  void SetFormat(int row, int column, const QString& format);  // "0.00", "dd.mm.yyyy", "@"; in the file's own notation
  void SetAlignment(int row, int column, CellAlignment alignment);
  int ColumnWidth(int column) const;  // in characters
  void SetColumnWidth(int column, int characters);
  QString SheetName() const;
  void SetSheetName(const QString& name);  // what a name may not hold is left out

  void Save(const QString& path) const;  // by the ending: .xls, else .xlsx
  void SaveXlsx(const QString& path) const;
  void SaveXls(const QString& path) const;  // of the 97 kind: 65,536 rows, 256 columns; Error when there are more

 private:
  std::unique_ptr<struct Sheet> sheet_;
};
