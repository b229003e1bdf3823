// The items of one section of a report as a run works with them: read from their lines once, then joined to the columns
// of a query and placed on the page. The lines themselves are never changed by a run.
#pragma once
#include "domain/reports/layout_lines.h"
#include "platform/drawing/canvas.h"

struct LayoutItem {
  QString Line = {};
  ItemType Type = itText;
  int Width = 0;      // characters of a value, a caption or blanks
  QString Text = {};  // of a text, a title or a run of characters
  TextFont Font = {};

  // Of fields and page sums.
  int Code = 0, Mode = 0;  // its function, and which name of a code or form of a date
  bool Upper = false, Centre = false, Summed = false;
  QChar DataType = ' ';
  QString Heading = {};
  TextFont HeadingFont = {};

  // Set when it is joined to a query.
  QString CodeList = {};
  QStringList Columns = {};
  std::vector<int> Places = {};                // of the columns among the fields of the query; -1 = not there
  mutable QHash<QString, QString> Known = {};  // values that were looked up, by what they were made of

  // Set by the layout, in pixels from the corner of the section.
  int X = 0, Y = 0, OutWidth = 0, Height = 0;
  int LineTop = 0, HeadingY = 0;
};
using Section = std::vector<LayoutItem>;

Section ReadSection(const QStringList& lines);  // every item gets the font that holds where it stands
void TakeFacultyPrintFont();                    // as DefaultPrintFontSpec, when the faculty has one
TextFont ReadPrintFont(const QString& spec);    // the usual one of prints for a blank text
QString SampleText(int length);                 // letters of an ordinary width, to measure by
