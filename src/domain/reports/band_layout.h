// Where the items of a section stand on the page and how high the section is. The band engine lays out every section
// once before a run; the item editor draws its picture of the page from the same places.
#pragma once
#include "domain/reports/layout_items.h"
#include "domain/reports/report_pages.h"

struct LayoutOptions {
  QString RunDate = {}, RunTime = {}, RunTitle = {};
  int SumRowHeight = 0;
  bool AsText = false;  // one blank between items, and no shifts
};

QString ItemSample(const LayoutItem& item, const LayoutOptions& options);          // as wide as what it will print
int LayoutBand(Section& items, ReportPages& pages, const LayoutOptions& options);  // also aligns them; the height
int LayoutHeadings(Section& items, ReportPages& pages, bool underlined);           // their height

inline constexpr int kRuleGap = 5;  // pixels of a screen above and below a horizontal line
