/*
 * Prints the rows of a dataset as a ruled table. PrintTableReport only passes the rows and titles
 * to the print window; the run started there calls PrintTablePage for one page after another, and
 * the cursor of the dataset carries the position between them. Each page computes its column
 * edges, prints the heading and as many rows as fit, and draws the vertical lines last, when the
 * height is known.
 */
#include "domain/letters/prints/table_report.h"

#include "domain/letters/engine/letter_lines.h"
#include "domain/letters/prints/print_reports_window.h"
#include "platform/data/dataset.h"

bool PrintTableReport(Dataset& rows, const QStringList& titles, const QString& faculty) {
  return PrepareLabelPrint({ .Rows = rows, .Type = ReportType::Table, .Faculty = faculty, .TableTitles = titles });
}

namespace {
struct Cell {
  QRect Area;
  double Share = 0.5;    // of the free width that stays at the text's left
  bool Upwards = false;  // written from the bottom
};
}  // namespace

static void PrintTableCell(const QString& value, const Cell& cell) {
  Canvas& canvas = OutputCanvas();
  const QString text = " " + value.trimmed() + " ";
  const TextFont full = canvas.Font();
  const auto fits = [&] {
    return cell.Upwards ? canvas.TextWidth(text) <= cell.Area.height() && LineHeight() <= cell.Area.width()
                        : canvas.TextWidth(text) <= cell.Area.width();
  };
  // The size may be negative, so both signs step towards zero: 12 to 11, or -50 to -49. It stops
  // at 1 even if the text still does not fit.
  for (TextFont font = full; !fits() && std::abs(font.Size) > 1; canvas.SetFont(font))
    font.Size += font.Size < 0 ? 1 : -1;
  // Turned text takes up its line height across the cell, not its width.
  const int across = cell.Upwards ? LineHeight() : canvas.TextWidth(text);
  const int x = cell.Area.left() + int(cell.Share * (cell.Area.width() - across));
  // Computed by hand because QRect::bottom() is one less than top plus height.
  const int bottom = cell.Area.top() + cell.Area.height();
  if (cell.Upwards)
    canvas.DrawTurnedText({ x, bottom }, 90, text);
  else
    canvas.DrawText(QPoint(x, bottom - LineHeight()), text);
  // The next cell must start from the full size again, not from the one shrunk here.
  if (canvas.Font() != full) canvas.SetFont(full);
}

// The running number and the wide column take four units together, every other column one.
static std::vector<int> ColumnEdges(int columns) {
  const int margin = qRound(PrintPageWidth() / 57.0);
  const int right = PrintPageWidth() - margin;
  // With 4 columns the width is divided by 6: one unit for the number, three for the wide column
  // and one for each of the other two. The edges are counted from the right, so the remainder of
  // the division widens the wide column.
  const int unit = (right - margin) / (columns + 2);
  std::vector<int> edges = { margin, margin + unit };
  for (int narrow = columns - 2; narrow >= 0; --narrow) edges.push_back(right - narrow * unit);
  return edges;
}

void PrintTablePage(Dataset& rows, const QStringList& titles) {
  const std::vector<Field*> fields = rows.Fields();
  // ColumnEdges lays out at least the number and the wide column. It returns one edge more than
  // there are columns, which printRow relies on.
  const int columns = std::max(2, int(fields.size()));
  const std::vector<int> edges = ColumnEdges(columns);
  const auto printRow = [&](const QStringList& texts, const QRect& band, bool upwards) {
    for (int i = 0; i < columns; ++i) {
      const QRect area(edges[size_t(i)], band.top(), edges[size_t(i) + 1] - edges[size_t(i)], band.height());
      // The number is set to the right, the wide column to the left and the rest centred. A
      // missing title gives an empty cell.
      PrintTableCell(texts.value(i), { area, i == 0 ? 1 : i == 1 ? 0 : 0.5, upwards });
    }
  };
  const auto band = [&](int top, int height) {
    return QRect(edges.front(), top, edges.back() - edges.front(), height);
  };

  SetPrintFont({ .Size = 10, .Bold = true, .Name = "Arial" });
  int y = qRound(PrintPageHeight() / 40.0);
  PrintTextFitted(titles.value(0), y, { edges.front(), edges.back() - edges.front() });
  const QRect header = band(y, qRound(PrintPageHeight() / 6.0));
  SetPrintFont({ .Size = 8 });
  printRow(titles.mid(1), header, true);

  SetPrintFont({ .Size = 12 });
  const int height = LineHeight();
  const int gap = height / 10;
  y += header.height();
  const int bodyTop = y;
  // One row is printed before the space is checked, so each page moves the cursor on and the run
  // comes to its end.
  do {
    // The number comes from the position in the dataset, so it continues from page to page. It
    // takes the place of the first field, which is why the fields start at 1.
    QStringList texts = { QString::number(rows.Row() + 1) + "." };
    for (size_t i = 1; i < fields.size(); ++i) texts << fields[i]->DisplayText();
    printRow(texts, band(y + gap, height), false);
    y += gap + height;
    DrawHorizontalLine(edges.front(), edges.back(), y);
    // The loop goes on only while another row would leave a bottom margin as high as the top of
    // the header.
    rows.Next();
  } while (!rows.Eof() && y + height + gap + header.top() <= PrintPageHeight());

  for (const int x : edges) DrawVerticalLine(x, header.top(), y);
  OutputCanvas().SetPenWidth(10);
  DrawFrameRect(header);
  DrawFrameRect(band(bodyTop, y - bodyTop));
  OutputCanvas().SetPenWidth(1);
}
