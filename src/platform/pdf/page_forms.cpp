/*
 * Turns recorded drawings into PDF forms and puts forms on pages. MakeForms lets Qt paint all
 * drawings into one temporary PDF, a page for each, reads that back and copies the contents of
 * each page into the target document as a form. Pages and drawings are matched by position alone,
 * so both must keep the same order. PutOnPage then enters a form in the page's resources and
 * appends the operators that draw it, turned so that it stands upright for the reader.
 */
#include "platform/pdf/page_forms.h"

#include <QBuffer>
#include <QPageSize>
#include <QPainter>
#include <QPdfWriter>
#include <QRegularExpression>

static constexpr int kWriterDpi = 1200;

PageBox BoxOf(QPDFObjectHandle page) {
  QPDFPageObjectHelper helper(page);
  QPDFObjectHandle box = helper.getCropBox();
  PageBox result;
  if (box.isRectangle()) {
    const auto r = box.getArrayAsRectangle();
    result.Points = QRectF(QPointF(r.llx, r.lly), QPointF(r.urx, r.ury)).normalized();
  }
  // What readers show for a page without a usable box.
  if (result.Points.isEmpty()) result.Points = QRectF(0, 0, 612, 792);
  QPDFObjectHandle turned = helper.getAttribute("/Rotate", false);
  // Brings any angle to 0, 90, 180 or 270: -90 becomes 270, 450 becomes 90, and 100 is rounded
  // down to 90.
  if (turned.isInteger()) result.Turned = static_cast<int>((turned.getIntValue() % 360 + 360) % 360) / 90 * 90;
  return result;
}

QPDFObjectHandle BlankPage(const QSizeF& points) {
  QPDFObjectHandle page = QPDFObjectHandle::parse("<< /Type /Page /Resources << >> >>");
  page.replaceKey("/MediaBox", QPDFObjectHandle::newFromRectangle({ 0, 0, points.width(), points.height() }));
  return page;
}

static QByteArray Paint(const std::vector<const Drawing*>& drawings) {
  QByteArray bytes;
  QBuffer buffer(&bytes);
  buffer.open(QIODevice::WriteOnly);
  QPdfWriter writer(&buffer);
  writer.setResolution(kWriterDpi);
  writer.setPageMargins({});
  QPainter painter;
  for (const Drawing* drawing : drawings) {
    // The page is rounded up to whole points, 595.28 by 841.89 to 596 by 842, while the drawing
    // keeps its exact size. MakeForms cuts off the strip that is left over.
    const QSizeF whole(std::ceil(drawing->Points.width()), std::ceil(drawing->Points.height()));
    writer.setPageSize(QPageSize(whole, QPageSize::Point, {}, QPageSize::ExactMatch));
    if (!painter.isActive()) {
      if (!painter.begin(&writer)) throw Error("Stránku PDF nelze nakreslit.");
    } else if (!writer.newPage()) {
      throw Error("Stránku PDF nelze nakreslit.");
    }
    painter.save();
    // Writer units for each pixel of the canvas: 595.2 points are 9920 units at 1200 dpi, so a
    // canvas 2480 pixels wide is scaled by 4. Without save and restore the factors would multiply
    // from page to page.
    painter.scale(drawing->Points.width() / 72 * kWriterDpi / drawing->Pixels.width(),
                  drawing->Points.height() / 72 * kWriterDpi / drawing->Pixels.height());
    drawing->Drawn.Paint(painter);
    painter.restore();
  }
  painter.end();
  return bytes;
}

// The painter tells which glyph is which letter in ranges with lists. The converter to PDF/A misreads those, and the
// text could no longer be searched or copied; single pairs it reads right.
static void SpellOutLetters(QPDFObjectHandle map) {
  if (!map.isStream()) return;
  const std::shared_ptr<Buffer> data = map.getStreamData();
  QString text = QString::fromLatin1(reinterpret_cast<const char*>(data->getBuffer()), qsizetype(data->getSize()));
  // The greedy match runs from the first beginbfrange to the last endbfrange, so several blocks
  // are replaced as one. The words between them do not fit the pattern of a range and drop out.
  static const QRegularExpression block(R"((?s)\d+ beginbfrange(.*)endbfrange)"),
      range(R"(<(\w+)>\s*<(\w+)>\s*(?:<(\w+)>|\[([^\]]*)\]))");
  const QRegularExpressionMatch ranges = block.match(text);
  // A map that was already rewritten has no ranges left, so a font met again on another page is
  // not changed twice.
  if (!ranges.hasMatch()) return;
  const auto code = [](int number) { return QString("<%1>").arg(number, 4, 16, QChar('0')); };
  QStringList pairs;
  for (const QRegularExpressionMatch& found : range.globalMatch(ranges.captured(1))) {
    const int first = found.captured(1).toInt(nullptr, 16), last = found.captured(2).toInt(nullptr, 16);
    const QStringList listed = found.captured(4).simplified().split(' ', Qt::SkipEmptyParts);
    // A range <0003> <0005> <0041> gives the pairs 0003-0041, 0004-0042 and 0005-0043. When a list
    // stands in place of the start value, its item i is taken instead.
    for (int i = 0; i <= last - first; ++i)
      pairs << code(first + i) + ' ' + listed.value(i, code(found.captured(3).toInt(nullptr, 16) + i));
  }
  QString spelled;
  for (qsizetype at = 0; at < pairs.size(); at += 100) {  // the most that one block may hold
    const QStringList part = pairs.mid(at, 100);
    spelled += QString("%1 beginbfchar\n%2\nendbfchar\n").arg(part.size()).arg(part.join('\n'));
  }
  text.replace(ranges.capturedStart(), ranges.capturedLength(), spelled);
  map.replaceStreamData(text.toStdString(), QPDFObjectHandle::newNull(), QPDFObjectHandle::newNull());
}

// The painter names the part of a font that it embeds in the description only; archives want one name throughout.
static void MendFonts(QPDFObjectHandle resources) {
  for (auto& [name, font] : resources.getKey("/Font").getDictAsMap()) {
    QPDFObjectHandle part = font.getKey("/DescendantFonts").getArrayItem(0),
                     description = part.getKey("/FontDescriptor");
    SpellOutLetters(font.getKey("/ToUnicode"));
    font.replaceKey("/BaseFont", description.getKey("/FontName"));
    part.replaceKey("/BaseFont", description.getKey("/FontName"));
  }
}

std::vector<QPDFObjectHandle> MakeForms(QPDF& document, const std::vector<const Drawing*>& drawings) {
  std::vector<QPDFObjectHandle> forms;
  if (drawings.empty()) return forms;
  QPDF painted;
  ReadDocument(painted, Paint(drawings));
  size_t index = 0;
  for (QPDFPageObjectHelper& page : QPDFPageDocumentHelper(painted).getAllPages()) {
    const Drawing& drawing = *drawings.at(index++);
    const double height = page.getMediaBox().getArrayAsRectangle().ury;
    // A drawing 841.89 points high on a page of 842 begins at 0.11. The box cuts off what lies
    // below, and the matrix moves the rest down by 0.11, so that the form's lower left corner is
    // at 0, 0, as Placed expects.
    const double bottom = height - drawing.Points.height();  // the drawing hangs from the upper edge
    QPDFObjectHandle form = document.copyForeignObject(page.getObjectHandle().getKey("/Contents"));
    QPDFObjectHandle dictionary = form.getDict();
    dictionary.replaceKey("/Type", QPDFObjectHandle::newName("/XObject"));
    dictionary.replaceKey("/Subtype", QPDFObjectHandle::newName("/Form"));
    dictionary.replaceKey("/BBox", QPDFObjectHandle::newFromRectangle({ 0, bottom, drawing.Points.width(), height }));
    dictionary.replaceKey("/Matrix", QPDFObjectHandle::newFromMatrix(QPDFMatrix(1, 0, 0, 1, 0, -bottom)));
    QPDFObjectHandle resources = page.getObjectHandle().getKey("/Resources");
    // Must come before the resources are copied, since the copy would not get later changes.
    MendFonts(resources);
    dictionary.replaceKey("/Resources", resources.isIndirect() ? document.copyForeignObject(resources) : resources);
    forms.push_back(form);
  }
  return forms;
}

namespace {
// Counts states still open at the end. A Q with nothing to close is ignored, so "Q q q Q" leaves
// 1, not 0.
struct StateCounter : QPDFObjectHandle::ParserCallbacks {
  int Open = 0;
  void handleObject(QPDFObjectHandle object, size_t, size_t) override {
    if (!object.isOperator()) return;
    const std::string name = object.getOperatorValue();
    if (name == "q")
      ++Open;
    else if (name == "Q" && Open > 0)
      --Open;
  }
  void handleEOF() override {}
};
}  // namespace

// Some programs leave graphics states open at the end of a page; what follows would be scaled and moved.
static int OpenStates(QPDFObjectHandle page) {
  QPDFObjectHandle contents = page.getKey("/Contents");
  for (QPDFObjectHandle part : contents.isArray() ? contents.getArrayAsVector() : std::vector{ contents }) {
    // Without a target the call only tells whether the filters of this part can be undone. If not,
    // its operators cannot be counted, and the page is taken as balanced.
    if (part.isStream() && !part.pipeStreamData(nullptr, 0, qpdf_dl_specialized, true)) return 0;
  }
  StateCounter counter;
  QPDFPageObjectHelper(page).parseContents(&counter);
  return std::min(counter.Open, 1000);
}

// Maps the form, upright as the reader sees it, to the unturned page. PDF counts y upwards, so
// top() is the lower edge here. On a page of 612 by 792 turned by 90, the form's corner 0, 0 goes
// to 612, 0, which the reader sees at the lower left.
static QPDFMatrix Placed(const PageBox& box) {
  const QRectF& r = box.Points;
  switch (box.Turned) {
    case 90:
      return { 0, 1, -1, 0, r.right(), r.top() };
    case 180:
      return { -1, 0, 0, -1, r.right(), r.bottom() };
    case 270:
      return { 0, -1, 1, 0, r.left(), r.bottom() };
    default:
      return { 1, 0, 0, 1, r.left(), r.top() };
  }
}

void PutOnPage(QPDF& document, QPDFObjectHandle page, QPDFObjectHandle form) {
  QPDFPageObjectHelper helper(page);
  // Inherited or shared resources are copied for this page first, so that the new name does not
  // appear on others.
  QPDFObjectHandle resources = helper.getAttribute("/Resources", true);
  if (!resources.isDictionary()) page.replaceKey("/Resources", resources = QPDFObjectHandle::newDictionary());
  QPDFObjectHandle forms = resources.getKey("/XObject");
  if (!forms.isDictionary()) forms = QPDFObjectHandle::newDictionary();
  forms = forms.shallowCopy();  // pages may share theirs
  resources.replaceKey("/XObject", forms);
  int number = 1;
  const std::string name = resources.getUniqueResourceName("/Drawn", number);
  forms.replaceKey(name, form);

  const bool filled = !page.getKey("/Contents").isNull();
  std::string end = filled ? "\nQ" : "";
  if (filled) {
    // One Q closes the "q" that is put before the old contents, and one more follows for each
    // state they leave open: two open states give "Q Q Q". They must be counted before that "q" is
    // added.
    for (int open = OpenStates(page); open > 0; --open) end += " Q";
    helper.addPageContents(QPDFObjectHandle::newStream(&document, "q\n"), true);
  }
  const std::string place = "\nq " + Placed(BoxOf(page)).unparse() + " cm " + name + " Do Q\n";
  helper.addPageContents(QPDFObjectHandle::newStream(&document, end + place), false);
}
