#include "domain/reports/page_preview.h"

#include "domain/reports/band_layout.h"
#include "domain/reports/output_targets.h"
#include "platform/house.h"
#include "platform/printing/printer.h"

namespace {
constexpr int kEdge = 30, kSumRowHeight = 90;  // pixels of the printer
constexpr Color kItem = Color::Rgb(255, 246, 190), kWholeLine = Color::Rgb(255, 205, 200),
                kSelected = Color::Rgb(170, 235, 170);
const TextFont kTypewriter{ .Family = "Courier New", .Size = 10 };

class TypedPage : public Canvas {  // fonts mean nothing on it
 public:
  static constexpr int kLetter = 50, kLine = 100;
  using Canvas::Canvas;
  int TextWidth(const QString& text) const override { return int(text.size()) * kLetter; }
  int TextHeight(const QString&) const override { return kLine; }
};
}  // namespace

static QString TextInBox(const LayoutItem& item, const QString& sample) {
  if (item.Type == itBlanks || item.Type == itBar || item.Type == itRule) return {};
  const QString caption = SpecialItemCaption(item.Type);
  if (item.Type == itSumRow) return caption;
  if (IsDataItem(item.Type)) return GetLayoutItemCaption(item.Line).left(item.Width);
  return item.Type == itFilter || item.Type == itSort || item.Type == itUser ? caption.left(item.Width) : sample;
}

SectionPicture MakeSectionPicture(const QStringList& lines, int columns) {
  QSize area = ReportAreaSize();
  if (columns > 0) area.setWidth(columns * TypedPage::kLetter);
  Recording nothing;
  Canvas printed(nothing, area);
  TypedPage typed(nothing, area);
  printed.SetResolution(Printer::kDpi);
  ReportPages page(
      { QRect({}, area), Printer::kDpi / 96.0, [&]() -> Canvas& { return columns > 0 ? typed : printed; } });
  const LayoutOptions options{ .RunDate = Clock().toString("dd.MM.yyyy"),
                               .RunTime = Clock().toString("hh:mm:ss"),
                               .SumRowHeight = kSumRowHeight,
                               .AsText = columns > 0 };
  Section items = ReadSection(lines);
  SectionPicture picture{ area.width(), std::min(LayoutBand(items, page, options), area.height()) };
  for (const LayoutItem& item : items) {
    if (item.Height == 0 || item.Y >= area.height()) continue;
    const QString sample = ItemSample(item, options);
    QRect box(item.X, item.Y, page.In(item.Font).TextWidth(sample), item.Height);
    if (IsLineEnd(item.Type)) box = QRect(0, item.Y, area.width(), item.Height);
    if (item.Type == itBar) box = QRect(item.X, 0, 1, picture.Height);
    picture.Boxes.push_back(
        { int(&item - items.data()), item.Type, box, TextInBox(item, sample), columns > 0 ? kTypewriter : item.Font });
  }
  return picture;
}

static double ScaleOf(const SectionPicture& picture, int width) {
  return double(width) / (picture.PageWidth + 2 * kEdge);
}

int PreviewHeight(const SectionPicture& picture, int width) {
  return qRound((picture.Height + 2 * kEdge) * ScaleOf(picture, width));
}

void DrawPreview(const SectionPicture& picture, int selected, Canvas& canvas, const QRect& area) {
  const double scale = ScaleOf(picture, area.width());
  const auto shown = [&](const QPoint& point) { return area.topLeft() + (point + QPoint(kEdge, kEdge)) * scale; };
  canvas.Fill(area, clWhite);
  canvas.SetResolution(std::max(1, qRound(Printer::kDpi * scale)));
  for (const SectionPicture::Box& box : picture.Boxes) {
    const QRect at(shown(box.Area.topLeft()), shown(box.Area.bottomRight()));
    canvas.SetInk(box.Index == selected ? clGreen : clGray);
    if (box.Type == itRule) {
      canvas.DrawLine({ at.left(), at.center().y() }, { at.right(), at.center().y() });
    } else if (box.Type == itBar) {
      canvas.DrawLine(at.topLeft(), at.bottomLeft());
    } else {
      canvas.Fill(at, box.Index == selected ? kSelected : IsLineEnd(box.Type) ? kWholeLine : kItem);
      canvas.DrawFrame(at);
      canvas.SetInk(clBlack);
      canvas.SetFont(box.Font);
      canvas.DrawText(at.adjusted(1, 0, 0, 0), box.Text);
    }
  }
}
