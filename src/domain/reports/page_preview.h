// The picture of the page beside the list of the item editor: every item of a section as a box of the size that it will
// take, so that widths and line ends can be judged without a run.
#pragma once
#include "domain/reports/layout_items.h"

struct SectionPicture {
  struct Box {
    int Index = 0;  // of its line
    ItemType Type = itText;
    QRect Area = {};  // in pixels of the printer
    QString Text = {};
    TextFont Font = {};
  };
  int PageWidth = 1, Height = 0;
  std::vector<Box> Boxes = {};  // those that begin on the page
};

// With a number of columns it is the picture of a text output of that width, else of the printer's page.
SectionPicture MakeSectionPicture(const QStringList& lines, int columns = 0);
void DrawPreview(const SectionPicture& picture, int selected, Canvas& canvas, const QRect& area);
int PreviewHeight(const SectionPicture& picture, int width);
