/*
 * Prints sections whose items have already been laid out, starting at Y and leaving Y below what
 * was printed. PrintBandLines passes the items to PrintItem, which makes room, works out the value
 * and draws it. Printing a detail row also adds its summed values to the innermost level and to
 * the page, while AccumulateBandSums does this for a row without drawing it. PageHeight and
 * BreakPage have to be set before a long text can run over the page.
 */
#include "domain/reports/band_printing.h"

#include "common/text/text_functions.h"
#include "domain/reports/band_layout.h"
#include "domain/reports/item_values.h"
#include "domain/reports/rich_text.h"

static constexpr size_t kMostSums = 20;

struct BandPrinter::Printing {  // one section
  const PlacedSection& Section;
  const Record& Of;
  Pass How;
  int Top;      // from which its items count; long texts and page breaks move it
  int BarsTop;  // where it begins on this page
  double RowSum = 0;
};

BandPrinter::BandPrinter(ReportData& data, ReportPages& pages) : Detail{ data.Telo }, data_(data), pages_(pages) {
  // Summed items beyond the limit stay out of summed_ and get asterisks in the sum row. The places
  // index Detail.Items as well, so its items must keep the order they have in data.Telo.
  for (size_t place = 0; place < data.Telo.size() && summed_.size() < kMostSums; ++place) {
    if (data.Telo[place].Summed) summed_.insert(place);
  }
}

static QString SumText(const LayoutItem& item, double sum) {
  return FitToWidth(FormatDecimal(-2, true, sum), item.Width, false);
}

void BandPrinter::AddToSums(size_t place, double value) {
  // Outer levels are not touched, so the sums of a closed group have to be carried into the level
  // around it. LevelSums must not be empty here.
  LevelSums.back()[place] += value;
  PageSums[place] += value;
}

void BandPrinter::AccumulateBandSums(const Record& record) {
  const Dataset::RowScope at(record.Rows.Data, record.Row);
  for (const size_t place : summed_)
    AddToSums(place, StrToFloatSafe(GetLayoutItemValue(Detail.Items[place], record.Rows, { record.Count })));
}

// ---- values

QString BandPrinter::ValueOf(const LayoutItem& item, Printing& printing) {
  if (item.Type == itCount) return FitToWidth(QString::number(printing.Of.Count), 5, false);
  if (item.Type == itPage) return QString::number(pages_.CurrentPage());
  if (item.Type == itPageSum) {
    // The header is printed before the rows of its page, so the sum stays blank until the PageSums
    // pass.
    if (printing.How == Pass::PageHeader) return {};
    for (const size_t place : summed_) {
      // The page sum finds its column by field number; without a summed detail item of that field
      // it prints nothing.
      if (GetLayoutItemFieldNo(Detail.Items[place].Line) == GetLayoutItemFieldNo(item.Line))
        return SumText(item, PageSums[place]);
    }
    return {};
  }
  if (!IsDataItem(item.Type)) return data_.SpecialText(item);
  const QString value = GetLayoutItemValue(item, printing.Of.Rows, { printing.Of.Count, printing.RowSum });
  if (item.Summed) {  // before it is fitted: a number that is printed as asterisks counts all the same
    printing.RowSum += StrToFloatSafe(value);
    // Compares addresses, not contents: rows count only when the section passed in is Detail
    // itself, and the place comes from where the item lies in its vector. A copy of the section
    // would print without being summed.
    if (&printing.Section == &Detail) AddToSums(&item - Detail.Items.data(), StrToFloatSafe(value));
  }
  return FitItemValue(item, value, pages_.In(item.Font));
}

void BandPrinter::PrintItemValue(const LayoutItem& item, int top, const QString& value) {
  if (value.isEmpty()) return;
  int x = item.X;
  if (item.DataType == 'I' || item.Type == itCount) {
    const Canvas& canvas = pages_.In(item.Font);
    // Aligns numbers to the right: if the sample measures 50 pixels and the value 30, it starts 20
    // to the right of X.
    x += canvas.TextWidth(ItemSample(item, {})) - canvas.TextWidth(value);
  }
  DrawRichText(pages_, { x, top + item.Y }, item.Font, ReadRichText(value));
}

void BandPrinter::PrintLongText(const LayoutItem& item, const QString& value, Printing& printing) {
  const std::vector<RichText> lines = WrapRichText(value, pages_, item.Font, pages_.Width() - item.X);
  for (const RichText& line : lines) {
    // Moving Top rather than a local offset also pushes down the items after the text and the
    // final Y.
    if (&line != &lines.front()) printing.Top += item.Height;
    // The first line is left out because MakeRoom has already found its place.
    if (printing.How == Pass::Normal && &line != &lines.front() && printing.Top + item.Y + item.Height > PageHeight) {
      DrawBars(printing.Section.Items, printing.BarsTop, printing.Top + item.Y);
      BreakPage();
      printing.BarsTop = Y;
      // BreakPage leaves Y below the new header. With Y 120 and item.Y 30, Top becomes 90 and the
      // line lands at 120.
      printing.Top = Y - item.Y;
    }
    DrawRichText(pages_, { item.X, printing.Top + item.Y }, item.Font, line);
  }
}

// ---- lines and sums

void BandPrinter::DrawRule(int y) { pages_.DrawLine({ 0, y }, { pages_.Width(), y }); }

void BandPrinter::DrawBars(const Section& items, int top, int bottom) {
  for (const LayoutItem& item : items) {
    if (item.Type == itBar) pages_.DrawLine({ item.X, top }, { item.X, bottom });
  }
}

void BandPrinter::PrintSumRow(int top) {
  double rowSum = 0;
  for (size_t place = 0; place < Detail.Items.size(); ++place) {
    const LayoutItem& item = Detail.Items[place];
    if (summed_.contains(place)) {
      // A level to which no row was added gives zero here, as the map creates the missing entry.
      rowSum += LevelSums.back()[place];
      PrintItemValue(item, top, SumText(item, LevelSums.back()[place]));
    } else if (item.Summed) {
      PrintItemValue(item, top, QString(item.Width, '*'));
    } else if (item.Type == itData && item.Code == 5) {
      // Sums the columns before it: after 10 and 5 it prints 15.
      PrintItemValue(item, top, SumText(item, rowSum));
    } else if (item.Type == itRule) {
      DrawRule(top + item.Y + item.Height / 2);
    }
  }
  DrawBars(Detail.Items, top, top + Detail.Height);
}

// ---- sections

// A section that is higher than what is left of the page goes on at the very top of the next one.
void BandPrinter::MakeRoom(const LayoutItem& item, Printing& printing) {
  const int lineTop = printing.Top + item.LineTop;
  // A line already at the top of a page is not moved, as a new page would give it no more room.
  if (printing.How != Pass::Normal || lineTop <= 0 || printing.Top + item.Y + item.Height <= PageHeight) return;
  DrawBars(printing.Section.Items, printing.BarsTop, lineTop);
  pages_.NextPage();
  printing.BarsTop = 0;
  // With PageHeight 1000, Top 900, LineTop 80, Y 90 and Height 30, the item would end at 1020. Top
  // becomes -80, so its line starts at 0 and the item at 10.
  printing.Top = -item.LineTop;
}

void BandPrinter::PrintItem(const LayoutItem& item, Printing& printing) {
  if (item.Type == itNewLine || item.Type == itBlanks || !(IsPlacedItem(item.Type) || IsLineEnd(item.Type))) return;
  MakeRoom(item, printing);
  if (item.Type == itRule) return DrawRule(printing.Top + item.Y + item.Height / 2);
  if (item.Type == itSumRow) return PrintSumRow(printing.Top + item.Y);
  // Comes after MakeRoom, so that a page number is that of the page the item lands on.
  const QString value = ValueOf(item, printing);
  item.Type == itLongText ? PrintLongText(item, value, printing) : PrintItemValue(item, printing.Top, value);
}

void BandPrinter::PrintBandLines(const PlacedSection& section, const Record& record, Pass pass) {
  const Dataset::RowScope at(record.Rows.Data, record.Row);
  Printing printing{ section, record, pass, Y, Y };
  for (const LayoutItem& item : section.Items) {
    // The page's other items and bars were drawn in the earlier header pass and must not be drawn
    // twice.
    if (pass != Pass::PageSums || item.Type == itPageSum) PrintItem(item, printing);
  }
  // Top, not the old Y, is the base, since long texts and page breaks have moved it.
  Y = printing.Top + section.Height;
  if (pass != Pass::PageSums) DrawBars(section.Items, printing.BarsTop, Y);
}

void BandPrinter::PrintHeadings(const PlacedSection& section) {
  for (const LayoutItem& item : section.Items) {
    if (!IsDataItem(item.Type)) continue;
    const QString heading = item.Heading.left(item.Width);
    int x = item.X;
    if (item.DataType == 'I') {
      x += pages_.In(item.Font).TextWidth(ItemSample(item, {}));
      // A heading wider than its column starts at the column's left edge instead of running into
      // the one before.
      x = std::max(item.X, x - pages_.In(item.HeadingFont).TextWidth(heading));
    }
    pages_.DrawText({ x, Y + item.HeadingY }, item.HeadingFont, heading);
  }
  DrawBars(section.Items, Y, Y + section.HeadingsHeight);
  Y += section.HeadingsHeight;
  if (data_.Run.HeadingMode == Headings::Underlined) DrawRule(Y - pages_.Pixels(kRuleGap));
}
