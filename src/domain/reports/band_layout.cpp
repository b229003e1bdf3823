/*
 * Places the items of a section by walking them once in order, with a cursor for the line being
 * filled. The height of a line is measured by looking ahead before its items are placed, because
 * they stand on its bottom edge. LayoutBand writes positions and sizes into the items and aligns
 * them at the end, when their widths are known. LayoutHeadings makes a similar walk but sets
 * HeadingY alone, so the headings rely on the X that LayoutBand has left in the items.
 */
#include "domain/reports/band_layout.h"

QString ItemSample(const LayoutItem& item, const LayoutOptions& options) {
  switch (item.Type) {
    case itCount:
      return "00001";
    case itPage:
      return "4077";
    case itDate:
      return options.RunDate;
    case itTime:
      return options.RunTime;
    case itTitle:
      return options.RunTitle.isEmpty() ? item.Text : options.RunTitle;
    case itText:
    case itRun:
      return item.Text;
    case itBar:
      return "|";
    default:
      return item.DataType == 'I' ? QString(item.Width, '9') : SampleText(item.Width);
  }
}

static int HeightIn(ReportPages& pages, const TextFont& font) { return pages.In(font).TextHeight(SampleText(8)); }

static bool MovesDown(const LayoutItem& item) { return item.Type == itShift && GetLayoutItemShift(item.Line).y() != 0; }

// Of the line that begins with this item. A line that is ended on purpose takes its room also when it is empty.
static int GetLayoutLineHeight(const Section& items, size_t start, ReportPages& pages) {
  int height = 0;
  // A sum row or a rule stops the scan and adds nothing, since LayoutBand puts it below the line
  // and adds its height separately.
  for (size_t i = start; i < items.size() && items[i].Type != itSumRow && items[i].Type != itRule; ++i) {
    const bool ends = IsLineEnd(items[i].Type) || MovesDown(items[i]);
    if (ends || IsPlacedItem(items[i].Type)) height = std::max(height, HeightIn(pages, items[i].Font));
    if (ends) break;
  }
  return height;
}

static int GetLayoutHeadingHeight(const Section& items, size_t start, ReportPages& pages) {
  int height = 0;
  for (size_t i = start; i < items.size() && items[i].Type != itRule; ++i) {
    const LayoutItem& item = items[i];
    // A long text closes the heading line but still counts with its heading font; a line end or a
    // downward shift counts with its own font.
    if (item.Type == itLongText || item.Type == itNewLine || MovesDown(item))
      return std::max(height, HeightIn(pages, item.Type == itLongText ? item.HeadingFont : item.Font));
    if (item.Type == itData && !item.Heading.isEmpty()) height = std::max(height, HeightIn(pages, item.HeadingFont));
  }
  return height;
}

namespace {
struct LineCursor {  // the line that is being filled
  std::function<int(size_t start)> Measure;
  int X = 0, Top = 0, Height = 0, BandHeight = 0;

  void Open(size_t start) {
    X = 0;
    Top = BandHeight;
    Height = Measure(start);
    BandHeight += Height;
  }
  void MoveDown(int pixels, size_t start) {
    Top += pixels;
    Height = Measure(start);
    BandHeight = std::max(BandHeight, Top + Height);
  }
};
}  // namespace

static bool IsAlignment(ItemType type) { return type == itCentre || type == itRight || type == itUnder; }

// Every marker moves what follows it in the line, never to the left.
static void AlignBandItems(Section& items, int lineWidth) {
  for (auto marker = items.begin(); marker != items.end(); ++marker) {
    if (!IsAlignment(marker->Type)) continue;
    const auto lineEnd = std::find_if(marker, items.end(), [](const LayoutItem& item) { return IsLineEnd(item.Type); });
    int move = 0;
    if (marker->Type == itUnder) {
      const int anchor = GetLayoutItemAnchor(marker->Line);
      const bool empty = marker + 1 == lineEnd || IsAlignment(marker[1].Type);
      // The anchor must stand earlier in the section, where its own X is already final. A marker
      // with nothing to move before the line end or the next marker is passed over.
      if (anchor < marker - items.begin() && !empty) move = items[anchor].X - marker->X;
    } else {
      int end = marker->X;
      // A centred block ends at the next marker, while a right-aligned one reaches to the end of
      // the line.
      for (auto item = marker + 1; item != lineEnd && !(marker->Type == itCentre && IsAlignment(item->Type)); ++item)
        end = std::max(end, item->X + item->OutWidth);
      const int room = lineWidth - (end - marker->X);
      move = (marker->Type == itCentre ? room / 2 : room) - marker->X;
    }
    // Later markers of the line move along, so their own turn starts from the shifted X. A
    // negative move is dropped.
    for (auto item = marker + 1; move > 0 && item != lineEnd; ++item) item->X += move;
  }
}

int LayoutBand(Section& items, ReportPages& pages, const LayoutOptions& options) {
  LineCursor line{ [&](size_t start) { return GetLayoutLineHeight(items, start, pages); } };
  line.Open(0);
  for (size_t i = 0; i < items.size(); ++i) {
    LayoutItem& item = items[i];
    if (item.Type == itLongText) line.Open(i);
    item.X = line.X;
    item.Y = item.LineTop = line.Top;
    if (IsPlacedItem(item.Type) || item.Type == itLongText || item.Type == itBar) {
      const QString sample = ItemSample(item, options) + (options.AsText ? " " : "  ");
      item.OutWidth = pages.In(item.Font).TextWidth(sample);
      item.Height = pages.In(item.Font).TextHeight(sample);
      item.Y = line.Top + line.Height - item.Height;  // items stand on the bottom of their line
      line.X += item.OutWidth;
    } else if (item.Type == itSumRow || item.Type == itRule) {
      // Starts below everything placed so far, not at the top of the current line.
      item.Y = item.LineTop = line.BandHeight;
      item.Height = item.Type == itRule ? 2 * pages.Pixels(kRuleGap) : options.SumRowHeight;
      line.BandHeight += item.Height;
    } else if (item.Type == itShift && !options.AsText) {
      const QPoint shift = GetLayoutItemShift(item.Line);  // in pixels of the printer, as all pages are
      // Measured from the next item, because the line after the shift may have other fonts.
      if (shift.y() != 0) line.MoveDown(shift.y(), i + 1);
      line.X += shift.x();
    }
    if (IsLineEnd(item.Type)) line.Open(i + 1);
  }
  AlignBandItems(items, pages.Width());
  return line.BandHeight;
}

int LayoutHeadings(Section& items, ReportPages& pages, bool underlined) {
  LineCursor line{ [&](size_t start) { return GetLayoutHeadingHeight(items, start, pages); } };
  line.Open(0);
  for (size_t i = 0; i < items.size(); ++i) {
    LayoutItem& item = items[i];
    const bool headed = IsDataItem(item.Type) && !item.Heading.isEmpty();
    if (headed && item.Type == itLongText) line.Open(i);
    if (headed) item.HeadingY = line.Top + line.Height - HeightIn(pages, item.HeadingFont);
    if (MovesDown(item)) line.MoveDown(GetLayoutItemShift(item.Line).y(), i + 1);
    if (item.Type == itRule || item.Type == itNewLine || (headed && item.Type == itLongText)) line.Open(i + 1);
  }
  // The underline gets one gap above and one below; PrintHeadings draws it one gap above the
  // bottom.
  return line.BandHeight + (underlined ? 2 * pages.Pixels(kRuleGap) : 0);
}
