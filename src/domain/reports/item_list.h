// The changes that the item editor makes in the lines of a section. An item "Pod co" names its anchor by its place in
// the list, so every change of places must carry the anchors along.
#pragma once

void DeleteLayoutItem(QStringList& lines, int index);  // with all that stand under it
void SwapLayoutItems(QStringList& lines, int first, int second);
// The items under which one at this place can stand: those of earlier lines of the output.
std::vector<int> AnchorCandidates(const QStringList& lines, int position);
void ApplyHeadingFonts(QStringList& lines);       // each field gets that of the last "Písmo nadpisu" before it
QString DescribeLayoutItem(const QString& line);  // for the editor's list
