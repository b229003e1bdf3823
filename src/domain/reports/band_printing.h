// Draws one section of a report at the present height of the page: a header, a footer, a row, the column headings. The
// band engine decides which one comes next.
#pragma once
#include "domain/reports/report_pages.h"
#include "domain/reports/report_queries.h"

struct PlacedSection {
  Section Items = {};
  int Height = 0, HeadingsHeight = 0;
};

using Sums = std::map<size_t, double>;  // by the place of the summed item in the detail band

class BandPrinter {
 public:
  BandPrinter(ReportData& data, ReportPages& pages);

  int Y = 0;
  int PageHeight = 0;                 // above the page footer
  std::function<void()> BreakPage;    // with its footer and the next header, for a long text
  PlacedSection Detail;               // sum rows stand under its items
  std::vector<Sums> LevelSums{ {} };  // of the whole report and of each open group
  Sums PageSums;

  enum class Pass {
    Normal,
    PageHeader,  // without the sums of the page, which are not known yet
    PageFooter,
    PageSums  // only those, into the header of a page that is full
  };
  struct Record {  // which the section is about
    ReportRows& Rows;
    int Row = 0, Count = 0;
  };
  void PrintBandLines(const PlacedSection& section, const Record& record, Pass pass = Pass::Normal);
  void AccumulateBandSums(const Record& record);  // of a row that is not printed
  void PrintHeadings(const PlacedSection& section);

 private:
  struct Printing;
  QString ValueOf(const LayoutItem& item, Printing& printing);
  void PrintItem(const LayoutItem& item, Printing& printing);
  void PrintItemValue(const LayoutItem& item, int top, const QString& value);
  void PrintLongText(const LayoutItem& item, const QString& value, Printing& printing);
  void PrintSumRow(int top);
  void MakeRoom(const LayoutItem& item, Printing& printing);
  void DrawBars(const Section& items, int top, int bottom);
  void DrawRule(int y);
  void AddToSums(size_t place, double value);

  ReportData& data_;
  ReportPages& pages_;
  std::set<size_t> summed_;
};
