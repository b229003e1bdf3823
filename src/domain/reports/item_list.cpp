/*
 * Edits a section held as a list of text lines, in which an item standing under another stores the
 * place of that anchor as a number. Deleting and swapping change the list first and then let
 * MoveAnchors rewrite the remaining anchors from old places to new ones. The other functions read
 * the same lines to offer anchors, hand out heading fonts and describe an item.
 */
#include "domain/reports/item_list.h"

#include "common/text/text_functions.h"
#include "domain/letters/print_page_state.h"
#include "domain/reports/layout_lines.h"

static int AnchorOf(const QString& line) { return GetLayoutItemType(line) == itUnder ? GetLayoutItemAnchor(line) : -1; }

static void MoveAnchors(QStringList& lines, const std::function<int(int anchor)>& moved) {
  for (QString& line : lines) {
    if (AnchorOf(line) >= 0) line = SetLayoutItemAnchor(line, moved(AnchorOf(line)));
  }
}

void DeleteLayoutItem(QStringList& lines, int index) {
  std::set<int> gone{ index };
  // What stands under a deleted item goes too, and what stands under that; the passes repeat until
  // one adds nothing.
  for (size_t before = 0; std::exchange(before, gone.size()) != gone.size();) {
    for (int i = 0; i < lines.size(); ++i) {
      if (gone.contains(AnchorOf(lines[i]))) gone.insert(i);
    }
  }
  // From the back, so that the places still to be removed stay valid.
  for (auto place = gone.rbegin(); place != gone.rend(); ++place) lines.removeAt(*place);
  // The anchors left still hold old places: with 1 and 3 gone, anchor 4 becomes 2.
  MoveAnchors(lines, [&](int anchor) { return anchor - int(std::distance(gone.begin(), gone.lower_bound(anchor))); });
}

void SwapLayoutItems(QStringList& lines, int first, int second) {
  lines.swapItemsAt(first, second);
  MoveAnchors(lines, [&](int anchor) { return anchor == first ? second : anchor == second ? first : anchor; });
}

std::vector<int> AnchorCandidates(const QStringList& lines, int position) {
  // Goes back to the last line end before the place; without one it stops at -1 and there are no
  // candidates.
  int lineEnd = position - 1;
  while (lineEnd >= 0 && !IsLineEnd(GetLayoutItemType(lines[lineEnd]))) --lineEnd;
  std::vector<int> candidates;
  for (int i = 0; i < lineEnd; ++i) {
    if (IsPlacedItem(GetLayoutItemType(lines[i]))) candidates.push_back(i);
  }
  return candidates;
}

void ApplyHeadingFonts(QStringList& lines) {
  // Holds for the fields that come before the first heading font.
  QString font = DefaultPrintFontSpec;
  for (QString& line : lines) {
    if (GetLayoutItemType(line) == itHeadingFont) font = GetLayoutItemParam(line);
    if (IsDataItem(GetLayoutItemType(line))) line = SetLayoutItemHeadingFont(line, font);
  }
}

QString DescribeLayoutItem(const QString& line) {
  const ItemType type = GetLayoutItemType(line);
  const QString caption = GetLayoutItemCaption(line);
  if (type == itText || type == itTitle) return caption + ": " + GetLayoutItemText(line);
  if (type == itData) return caption + QString(" (%1)").arg(GetLayoutItemWidth(line));
  if (type != itFont && type != itHeadingFont) return caption;
  const TextFont font = ReadFontSpec(GetLayoutItemParam(line));
  return caption + QString(": %1 %2").arg(font.Family).arg(font.Size) + (font.Bold ? " tučně" : "");
}
