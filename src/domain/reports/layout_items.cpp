/*
 * Reads the text lines of a section into items that a run can measure and fill. ReadSection goes
 * through them once and carries the current font from line to line. Fonts are settled during this
 * reading, so TakeFacultyPrintFont has to change the shared DefaultPrintFontSpec before it to have
 * an effect.
 */
#include "domain/reports/layout_items.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/letters/print_page_state.h"
#include "platform/one_of.h"
#include "shell/session_state.h"

QString SampleText(int length) { return RepeatToLength("ŽEBírko ", length); }

void TakeFacultyPrintFont() {
  const QVariant font = Value("select PAPOCFONT from PARAMS where PATAG = :FACULTY", { { "FACULTY", CurrentFaculty } });
  // A missing or blank font leaves the default as it was.
  if (!font.toString().trimmed().isEmpty()) DefaultPrintFontSpec = PadOrCut(font.toString(), 39);
}

TextFont ReadPrintFont(const QString& spec) {
  return ReadFontSpec(spec.trimmed().isEmpty() ? DefaultPrintFontSpec : spec);
}

static void ReadField(const QString& line, LayoutItem& item) {
  item.Width = GetLayoutItemWidth(line);
  item.Code = GetLayoutItemFunction(line);
  item.Mode = GetLayoutItemMode(line);
  item.Upper = IsLayoutItemUpper(line);
  item.Centre = IsLayoutItemCentred(line);
  // A page sum is read here as well, but is not itself added to a sum.
  item.Summed = item.Type == itData && IsLayoutItemSummed(line);
  item.DataType = GetLayoutItemDataType(line);
  item.Heading = GetLayoutItemHeading(line);
  item.HeadingFont = ReadPrintFont(GetLayoutItemHeadingFont(line));
}

Section ReadSection(const QStringList& lines) {
  Section section;
  TextFont font = ReadPrintFont({});
  for (const QString& line : lines) {
    const ItemType type = GetLayoutItemType(line);
    // Changed before the item is made, so a font item already carries its own font.
    if (type == itFont) font = ReadPrintFont(GetLayoutItemParam(line));
    LayoutItem item{ .Line = line, .Type = type, .Font = font };
    if (IsDataItem(type) || type == itPageSum) ReadField(line, item);
    // For these kinds the width is the count in their parameter.
    if (IsOneOf(QChar(type), "KLRW")) item.Width = GetLayoutItemCount(line);
    if (type == itText || type == itTitle) item.Text = GetLayoutItemText(line);
    if (type == itRun) item.Text = GetLayoutItemCharRun(line);
    section.push_back(item);
  }
  return section;
}
