/*
 * Keeps one sheet in memory, counted from 1 outside and from 0 in its vectors. Writing to a cell
 * goes through Made, which enlarges the sheet as far as needed; reading goes through Seen, which
 * does not. Looks are shared: a cell holds only an index into sheet.Looks, and ChangeLook finds or
 * adds the entry. Saving hands the sheet to XlsxOf or XlsOf and writes the bytes they return.
 */
#include "platform/files/workbook.h"

#include "platform/files/file_bytes.h"
#include "platform/files/sheet.h"

static constexpr int kUsualWidth = 8, kWidest = 255;

static const SheetCell& Seen(const Sheet& sheet, int row, int column) {
  // Static, so that the reference handed out for a missing cell stays valid.
  static const SheetCell none;
  if (row < 1 || row > int(sheet.Rows.size())) return none;
  const std::vector<SheetCell>& cells = sheet.Rows[size_t(row) - 1];
  return column < 1 || column > int(cells.size()) ? none : cells[size_t(column) - 1];
}

// The limits are those of .xlsx: 1,048,576 rows and 16,384 columns. The reference holds only until
// the next call, as a resize can move the cells.
static SheetCell& Made(Sheet& sheet, int row, int column) {
  if (row < 1 || row > 1 << 20 || column < 1 || column > 1 << 14)
    throw Error(QString("Buňka na řádku %1 a sloupci %2 je mimo list.").arg(row).arg(column));
  if (sheet.Rows.size() < size_t(row)) sheet.Rows.resize(size_t(row));
  std::vector<SheetCell>& cells = sheet.Rows[size_t(row) - 1];
  if (cells.size() < size_t(column)) cells.resize(size_t(column));
  return cells[size_t(column) - 1];
}

static void ChangeLook(Sheet& sheet, int row, int column, const std::function<void(CellLook&)>& change) {
  SheetCell& cell = Made(sheet, row, column);
  // A copy, because other cells may share this look and must keep it.
  CellLook look = sheet.Looks[size_t(cell.Look)];
  change(look);
  const auto known = std::find(sheet.Looks.begin(), sheet.Looks.end(), look);
  // For a new look, known is the end, so the index equals the old count, which is the place
  // push_back then fills. Adding first would make known invalid.
  cell.Look = int(known - sheet.Looks.begin());
  if (known == sheet.Looks.end()) sheet.Looks.push_back(look);
}

Workbook::Workbook() : sheet_(std::make_unique<Sheet>()) {}
Workbook::Workbook(Workbook&&) noexcept = default;
Workbook& Workbook::operator=(Workbook&&) noexcept = default;
Workbook::~Workbook() = default;

void Workbook::SetText(int row, int column, const QString& text) {
  // Line breaks show only in a cell that wraps. A later text without them does not turn wrapping
  // off.
  if (text.contains('\n')) ChangeLook(*sheet_, row, column, [](CellLook& look) { look.Lines = true; });
  SheetCell& cell = Made(*sheet_, row, column);
  cell.Text = text.left(kLongestCellText);
  cell.Number.reset();
}

void Workbook::SetNumber(int row, int column, double number) {
  // Infinity and NaN have no notation in the file, so they empty the cell; its look stays.
  if (!std::isfinite(number)) return SetText(row, column, {});
  SheetCell& cell = Made(*sheet_, row, column);
  cell.Text.clear();
  cell.Number = number;
}

QString Workbook::Text(int row, int column) const {
  const SheetCell& cell = Seen(*sheet_, row, column);
  return cell.Number ? QString::number(*cell.Number, 'f', QLocale::FloatingPointShortest) : cell.Text;
}

std::optional<double> Workbook::Number(int row, int column) const { return Seen(*sheet_, row, column).Number; }

int Workbook::RowCount() const {
  size_t rows = sheet_->Rows.size();
  // Cells made only to carry a look do not count, and neither do rows without cells. Empty rows
  // above a filled one do.
  while (rows && std::all_of(sheet_->Rows[rows - 1].begin(), sheet_->Rows[rows - 1].end(),
                             [](const SheetCell& cell) { return cell.Empty(); }))
    --rows;
  return int(rows);
}

int Workbook::ColumnCount() const {
  size_t columns = 0;
  for (const std::vector<SheetCell>& cells : sheet_->Rows) {
    // Starts at the widest column found so far, since only cells further right can raise the
    // count.
    for (size_t i = columns; i < cells.size(); ++i) {
      if (!cells[i].Empty()) columns = i + 1;
    }
  }
  return int(columns);
}

void Workbook::SetFont(int row, int column, const TextFont& font) {
  ChangeLook(*sheet_, row, column, [&](CellLook& look) { look.Font = font; });
}

void Workbook::SetInk(int row, int column, Color color) {
  ChangeLook(*sheet_, row, column, [&](CellLook& look) { look.Ink = color; });
}

void Workbook::SetFormat(int row, int column, const QString& format) {
  ChangeLook(*sheet_, row, column,
             [&](CellLook& look) { look.Format = format.isEmpty() ? "General" : format.left(255); });
}

void Workbook::SetAlignment(int row, int column, CellAlignment alignment) {
  ChangeLook(*sheet_, row, column, [&](CellLook& look) { look.Alignment = alignment; });
}

int Workbook::ColumnWidth(int column) const {
  // Looked up with find, because [] would add a width for a column that has none.
  const auto found = sheet_->Widths.find(column);
  return found == sheet_->Widths.end() ? kUsualWidth : found->second;
}

void Workbook::SetColumnWidth(int column, int characters) {
  sheet_->Widths[column] = std::clamp(characters, 0, kWidest);
}

QString Workbook::SheetName() const { return sheet_->Name; }

void Workbook::SetSheetName(const QString& name) {
  QString allowed;
  for (const QChar character : name.simplified()) {
    if (!QStringView(u"[]:*?/\\").contains(character) && character >= ' ') allowed += character;
  }
  while (allowed.startsWith('\'')) allowed.remove(0, 1);
  // Cut before the apostrophes at the end are removed, as the cut may itself bring one to the end.
  // A name of which nothing is left becomes "List1".
  allowed.truncate(31);
  while (allowed.endsWith('\'')) allowed.chop(1);
  sheet_->Name = allowed.isEmpty() ? "List1" : allowed;
}

void Workbook::SaveXlsx(const QString& path) const { SaveFile(path, XlsxOf(*sheet_)); }
void Workbook::SaveXls(const QString& path) const { SaveFile(path, XlsOf(*sheet_)); }

void Workbook::Save(const QString& path) const {
  if (path.endsWith(".xls", Qt::CaseInsensitive)) return SaveXls(path);
  SaveXlsx(path);
}
