/*
 * Prints a report as nested bands: report, pages, groups, rows and their details. The constructor
 * measures every section first, because the walk decides on page breaks from known heights. Run
 * then descends through PrintGroups to PrintRows, which moves row_ forward until changedLevel_
 * shows that an enclosing group has ended. Each open group has an entry on the stack
 * printer_.LevelSums, and the stack's depth also selects the running count in counts_. Page breaks
 * pass through BreakReportPage, which closes the old page with the last printed row and opens the
 * new one with the next.
 */
#include "domain/reports/band_engine.h"

#include "domain/reports/band_layout.h"
#include "domain/reports/band_printing.h"

namespace {
using Pass = BandPrinter::Pass;

struct RunBand {  // a section that is not to be printed is empty
  int Level = -1;
  bool PageBreakAfter = false;
  PlacedSection Header = {}, Footer = {};
  int KeepHeight = 0;  // its header and what follows down to the first row stay together
  bool Visible() const { return !Header.Items.empty() || !Footer.Items.empty(); }
};

class BandEngine {
 public:
  BandEngine(ReportData& data, ReportPages& pages);
  void Run();

 private:
  RunBand Measured(const TReportBand* band, const BandOptions& options);
  void MeasureRows(PlacedSection& rows);
  void Measure();

  void PrintGroups(size_t index, int outerLevel);
  void CloseGroup(const RunBand& group);
  void PrintRows(int level);
  void PrintDetails();
  void Advance();
  void PassLeftOutRows();
  bool AtEnd() const { return row_ == data_.Master.Data.Count(); }
  // A change at an outer level ends the inner groups too: with changedLevel_ 0, levels 0, 1 and 2
  // all end. Level -1 ends only with the data, since no change is numbered below 0.
  bool GroupKeyChanged(int level) const { return AtEnd() || changedLevel_ <= level; }

  void Print(const PlacedSection& section, int row, Pass pass = Pass::Normal);
  void PrintHeader(const RunBand& band);
  void PrintFooter(const RunBand& band);
  void PrintHeadings(const PlacedSection& rows);
  bool MakeRoom(int height, int keepHeight);
  void BeginPage();
  void EndPage();
  void BreakReportPage();

  ReportData& data_;
  const ReportRunState& run_;
  ReportPages& pages_;
  BandPrinter printer_;
  LayoutOptions layout_;
  RunBand report_, page_;
  std::vector<RunBand> groups_;
  PlacedSection details_;
  int rowKeepHeight_ = 0;

  // Headers take their values from row_, the next row to print, and footers from lastPrinted_,
  // because row_ has already moved on when a group closes.
  int row_ = 0, lastPrinted_ = 0;
  int changedLevel_ = kGroupLevels;  // the outermost one that differs between the two
  std::vector<int> counts_;          // of the whole report and of each level of groups
  int pageHeaderTop_ = -1, headerOfPage_ = 0;
  bool pageEmpty_ = true, headingsPending_ = true, breakPending_ = false;
};
}  // namespace

// ---- measuring

BandEngine::BandEngine(ReportData& data, ReportPages& pages)
    : data_(data), run_(data.Run), pages_(pages), printer_(data, pages), details_{ data.PodTelo } {
  layout_ = { .RunDate = run_.RunDate, .RunTime = run_.RunTime, .RunTitle = run_.RunTitle };
  // Lets the printer begin a page by itself in the middle of a section. The callback holds this
  // object's address, so the engine must not be moved or copied.
  printer_.BreakPage = [this] { BreakReportPage(); };
  Measure();
}

RunBand BandEngine::Measured(const TReportBand* band, const BandOptions& options) {
  if (!band) return {};
  const auto placed = [&](const QStringList& lines, bool printed) {
    PlacedSection section{ printed ? ReadSection(lines) : Section() };
    data_.Master.Join(section.Items);
    section.Height = LayoutBand(section.Items, pages_, layout_);
    return section;
  };
  return { .Level = band->Level,
           .PageBreakAfter = options.PageBreakAfter,
           .Header = placed(band->HeaderLines, options.PrintHeader),
           .Footer = placed(band->FooterLines, options.PrintFooter) };
}

void BandEngine::MeasureRows(PlacedSection& rows) {
  rows.Height = LayoutBand(rows.Items, pages_, layout_);
  if (run_.HeadingMode != Headings::None && !rows.Items.empty())
    rows.HeadingsHeight = LayoutHeadings(rows.Items, pages_, run_.HeadingMode == Headings::Underlined);
  // Adds up over both calls: a row of 20 with headings of 10 and a detail of 15 with headings of
  // 10 give 55 to keep together.
  if (run_.Detail.PrintHeader) rowKeepHeight_ += rows.Height + rows.HeadingsHeight;
}

void BandEngine::Measure() {
  MeasureRows(printer_.Detail);
  MeasureRows(details_);
  // Has to be set after the rows are measured and before the bands below, whose layout uses it.
  layout_.SumRowHeight = printer_.Detail.Height;
  int keepHeight = rowKeepHeight_;
  // Goes from the innermost level outwards, so each header adds to what follows it: from 55 for
  // the rows, an inner header of 10 makes 65 and an outer one of 20 makes 85. Inserting at the
  // front leaves groups_ with the outermost first.
  for (int level = kGroupLevels - 1; level >= 0; --level) {
    const TReportBand* band = data_.Report.Band(BandKind::Group, level);
    if (!band) continue;
    RunBand& group = *groups_.insert(groups_.begin(), Measured(band, run_.Groups[level]));
    group.KeepHeight = keepHeight += group.Header.Height;
  }
  page_ = Measured(data_.Report.Band(BandKind::Page), run_.Page);
  page_.KeepHeight = keepHeight + page_.Header.Height;
  report_ = Measured(data_.Report.Band(BandKind::Report), run_.Report);
  counts_.resize(groups_.size() + 1);
  printer_.PageHeight = pages_.Height() - page_.Footer.Height;
  if (page_.Header.Height >= printer_.PageHeight) throw NothingToPrint("Hlava a pata stránky jsou příliš vysoké.");
}

// ---- pages

void BandEngine::Print(const PlacedSection& section, int row, Pass pass) {
  const int count = counts_[printer_.LevelSums.size() - 1];
  // After the last row row_ equals the row count, so a header printed then takes the last row
  // instead.
  printer_.PrintBandLines(section, { data_.Master, std::clamp(row, 0, data_.Master.Data.Count() - 1), count }, pass);
  // Page headers and footers do not count as content; a page that has nothing else is still empty
  // for MakeRoom.
  if (pass == Pass::Normal && !section.Items.empty()) pageEmpty_ = false;
}

void BandEngine::BeginPage() {
  pageHeaderTop_ = printer_.Y;
  headerOfPage_ = pages_.CurrentPage();
  Print(page_.Header, row_, Pass::PageHeader);
}

void BandEngine::EndPage() {
  // Goes back to the top of the page header to print its sums, which are known only now. This is
  // skipped if the header was printed on another page.
  printer_.Y = pageHeaderTop_;
  if (headerOfPage_ == pages_.CurrentPage()) Print(page_.Header, lastPrinted_, Pass::PageSums);
  printer_.Y = printer_.PageHeight;
  Print(page_.Footer, lastPrinted_, Pass::PageFooter);
  printer_.PageSums.clear();
}

void BandEngine::BreakReportPage() {
  EndPage();
  pages_.NextPage();
  printer_.Y = 0;
  BeginPage();
  pageEmpty_ = headingsPending_ = true;
  breakPending_ = false;
}

// What cannot stay together on any page begins here, unless its own first part would be cut. True = a page began.
bool BandEngine::MakeRoom(int height, int keepHeight) {
  const int room = printer_.PageHeight;
  // With room for 700, a keepHeight of 900 and a height of 200 ask for 200. With a height of 800
  // nothing is asked for, and the section starts where it is.
  const int needed = keepHeight <= room ? keepHeight : height <= room ? height : 0;
  const bool breaks = std::exchange(breakPending_, false) || printer_.Y + needed > room;
  // An empty page is never left, since a new one would offer no more room. The pending break has
  // been used up by then all the same.
  if (!breaks || pageEmpty_) return false;
  BreakReportPage();
  return true;
}

// ---- the walk

void BandEngine::PrintHeader(const RunBand& band) {
  if (band.Header.Items.empty()) return;
  MakeRoom(band.Header.Height, band.KeepHeight);
  Print(band.Header, row_);
  headingsPending_ = true;
}

// A break that a row or an inner group asked for waits until the footers have been printed.
void BandEngine::PrintFooter(const RunBand& band) {
  if (band.Footer.Items.empty()) return;
  // The waiting break is hidden from MakeRoom, which would otherwise act on it before the footer,
  // and put back unless a page began anyway.
  const bool pending = std::exchange(breakPending_, false);
  breakPending_ = !MakeRoom(band.Footer.Height, band.Footer.Height) && pending;
  Print(band.Footer, lastPrinted_);
  headingsPending_ = true;
}

void BandEngine::PrintHeadings(const PlacedSection& rows) {
  if (run_.HeadingMode != Headings::None) printer_.PrintHeadings(rows);
}

void BandEngine::PrintDetails() {
  ReportRows& rows = data_.Details;
  for (int row = 0; row < rows.Data.Count(); ++row) {
    // The headings are counted only with the first detail; if a later one begins a page, they are
    // printed again there.
    const int height = details_.Height + (row == 0 ? details_.HeadingsHeight : 0);
    if (MakeRoom(height, height) || row == 0) PrintHeadings(details_);
    printer_.PrintBandLines(details_, { rows, row, row + 1 });
    // Set by hand because these rows belong to the details and bypass Print, which works with the
    // master rows.
    pageEmpty_ = false;
  }
  headingsPending_ = true;
}

void BandEngine::Advance() {
  run_.Step(++row_);
  // The minimum keeps the outermost change across rows that are passed over: if a left-out row
  // changed level 0 and the next only level 2, the result is still 0.
  if (!AtEnd()) changedLevel_ = std::min(changedLevel_, data_.FirstChangedLevel(row_));
}

// A row that has no details may be neither printed nor counted. A group that has only such rows does not begin.
void BandEngine::PassLeftOutRows() {
  while (!AtEnd() && !data_.OpenSubReportQuery(row_)) Advance();
}

void BandEngine::PrintRows(int level) {
  int& count = counts_[printer_.LevelSums.size() - 1];
  do {
    if (!run_.Detail.PrintHeader) {
      printer_.AccumulateBandSums({ data_.Master, row_, ++count });
    } else {
      const PlacedSection& detail = printer_.Detail;
      // Headings already printed need no room again, so 55 with headings of 10 becomes 45.
      MakeRoom(detail.Height + detail.HeadingsHeight, rowKeepHeight_ - (headingsPending_ ? 0 : detail.HeadingsHeight));
      // Tested after MakeRoom, because a new page sets the flag again.
      if (std::exchange(headingsPending_, false)) PrintHeadings(detail);
      // Raised before Print, which reads the same entry of counts_.
      ++count;
      Print(detail, row_);
      if (!details_.Items.empty()) PrintDetails();
      // Only noted here and carried out by a later MakeRoom, so a break after the very last row
      // leaves no blank page.
      breakPending_ = run_.Detail.PageBreakAfter;
    }
    lastPrinted_ = row_;
    // Reset before moving on, so that only changes since the row just printed count.
    changedLevel_ = kGroupLevels;
    Advance();
    PassLeftOutRows();
  } while (!GroupKeyChanged(level));
}

// A level that prints nothing counts on through its groups, as if it were not there.
void BandEngine::CloseGroup(const RunBand& group) {
  const size_t depth = printer_.LevelSums.size() - 1;
  // For groups of 3 and 2 rows, a visible level adds 3 and then 2 to the outer count and restarts
  // at 0 each time. An invisible one counts on to 5 and copies that outwards. Sums are added to
  // the outer level in both cases.
  if (group.Visible()) {
    counts_[depth - 1] += counts_[depth];
    std::fill(counts_.begin() + depth, counts_.end(), 0);
  } else {
    counts_[depth - 1] = counts_[depth];
  }
  for (const auto& [place, sum] : printer_.LevelSums[depth]) printer_.LevelSums[depth - 1][place] += sum;
  printer_.LevelSums.pop_back();
}

// All groups of this band that belong to the open group of the outer level.
void BandEngine::PrintGroups(size_t index, int outerLevel) {
  if (index == groups_.size()) return PrintRows(outerLevel);
  const RunBand& group = groups_[index];
  do {
    // Pushed before the header and popped only after the footer, so both print with this group's
    // own count and sums.
    printer_.LevelSums.emplace_back();
    PrintHeader(group);
    PrintGroups(index + 1, group.Level);
    PrintFooter(group);
    CloseGroup(group);
    breakPending_ = breakPending_ || group.PageBreakAfter;
  } while (!GroupKeyChanged(outerLevel));
}

void BandEngine::Run() {
  PassLeftOutRows();
  // Gives the footers a row to refer to even if no row gets printed.
  lastPrinted_ = row_;
  PrintHeader(report_);
  // The first page header comes below the report header. If the two do not fit together with what
  // follows, MakeRoom begins a page, and that prints the page header itself.
  if (!MakeRoom(page_.Header.Height, page_.KeepHeight)) BeginPage();
  if (!AtEnd()) PrintGroups(0, -1);
  PrintFooter(report_);
  EndPage();
}

void RunReportBands(ReportData& data, ReportPages& pages) { BandEngine(data, pages).Run(); }
