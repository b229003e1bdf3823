/*
 * Prints the rows of a statistic or writes them to a file, in the order in which the dataset holds
 * them. Both outputs go through ForEachRow, which moves to each row, lets the caller print it and
 * reports the step to the run. Open must come first, since the title row and every step use the
 * run it stores.
 */
#include "domain/reports/statistics_list.h"

#include "common/text/text_functions.h"

namespace {
class StatisticsList : public Printable {
 public:
  explicit StatisticsList(Dataset& rows) : rows_(rows) {}
  void Open(const ReportRunState& run) override { run_ = &run; }

  void Draw(ReportPages& pages) override {
    constexpr int kMargin = 200;
    int y = 0;
    bool breakPending = false;
    ForEachRow([&] {
      if (rows_["TISK"].Text() == "T") {
        const TextFont text = ReadPrintFont(rows_["FONTTEXT"].Text()),
                       number = ReadPrintFont(rows_["FONTCISLO"].Text());
        const int textHeight = pages.In(text).TextHeight("Č"), numberHeight = pages.In(number).TextHeight("0");
        const int height = std::max(textHeight, numberHeight);
        // The mark of a page break works on the next printed row, even when the row that carries
        // it is not printed itself. With y at 0 the mark is used up without a new page, so no
        // blank page comes first.
        if ((std::exchange(breakPending, false) || y + height > pages.Height()) && y > 0) {
          pages.NextPage();
          y = 0;
        }
        y += height;
        pages.DrawText({ kMargin, y - textHeight }, text, Caption());
        pages.DrawText({ pages.Width() - kMargin - pages.In(number).TextWidth(Number()), y - numberHeight }, number,
                         Number());
      }
      breakPending = breakPending || rows_["STRANKA"].Text() == "T";
    });
  }

  void Write(FileRows& file) override {
    constexpr int kLineWidth = 80;
    const bool lines = file.Takes() != FileRows::DataOnly;
    if (!lines) file.Begin({ { "TEXT", rows_["TEXT"].Size }, { "CISLO", 20, 'I' } }, 2);
    ForEachRow([&] {
      if (rows_["TISK"].Text() != "T") return;
      // The number ends at column 80: for "12,5" the caption is padded or cut to 76 characters.
      lines ? file.AddLine(PadOrCut(Caption(), kLineWidth - Number().size()) + Number())
            : file.Add({ Caption(), Number() });
    });
  }

 private:
  void ForEachRow(const std::function<void()>& print) {
    for (int row = 0; row < rows_.Count(); ++row) {
      const Dataset::RowScope at(rows_, row);
      print();
      run_->Step(row + 1);
    }
  }

  bool IsTitle() { return rows_["TEXT"].Text().toUpper() == "#TIT"; }
  QString Caption() { return IsTitle() ? run_->RunTitle : rows_["TEXT"].Text(); }
  QString Number() { return IsTitle() ? run_->RunDate + ' ' + run_->RunTime : rows_["CISLO"].Text().replace('.', ','); }

  Dataset& rows_;
  const ReportRunState* run_ = nullptr;
};
}  // namespace

std::unique_ptr<Printable> PrintableStatistic(Dataset& rows) { return std::make_unique<StatisticsList>(rows); }
