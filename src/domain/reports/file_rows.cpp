/*
 * Turns the loaded data of a report into rows of strings and gathers them for a text, CSV, dBASE
 * or spreadsheet file. RowWriter picks the columns that the target takes, announces them once with
 * Begin, and then calls Add for each row; Takes and HasWidths decide how it shapes the values. The
 * targets hold what they get until the caller asks for Save, so a run that breaks off earlier has
 * not reached the saving step.
 */
#include "domain/reports/file_rows.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/reports/band_layout.h"
#include "domain/reports/excel_writer.h"
#include "domain/reports/item_values.h"
#include "platform/files/dbf_table.h"
#include "platform/files/text_writer.h"
#include "shell/message_window.h"

// ---- the rows of a report

namespace {
class RowWriter {
 public:
  RowWriter(ReportData& data, FileRows& file) : data_(data), file_(file), takes_(file.Takes()) {}

  void Write() {
    // The order matters: Choose also appends to columns_, so the master's columns come first and
    // master.size() marks where those of the details begin.
    const Written master = Choose(data_.Telo), detail = Choose(data_.PodTelo);
    file_.Begin(columns_, master.size());
    int count = 0;
    for (int row = 0; row < data_.Master.Data.Count(); ++row) {
      // A record whose query is refused gives no row and no number, yet it still counts as a step
      // of the run. If the second of three is refused, the others are numbered 1 and 2.
      if (data_.OpenSubReportQuery(row)) {
        values_.clear();
        AddValues(master, data_.Master, row, ++count);
        const int details = data_.PodTelo.empty() ? 0 : data_.Details.Data.Count();
        if (details == 0) file_.Add(values_);
        for (int i = 0; i < details; ++i) {
          // Cuts off the previous detail and keeps the master's values, which were worked out once
          // for all the details.
          values_.resize(qsizetype(master.size()));
          AddValues(detail, data_.Details, i, i + 1);
          file_.Add(values_);
        }
      }
      data_.Run.Step(row + 1);
    }
  }

 private:
  using Written = std::vector<const LayoutItem*>;

  Written Choose(const Section& section) {
    Written items;
    for (const LayoutItem& item : section) {
      const bool special = item.Type == itBar || (IsPlacedItem(item.Type) && item.Type != itBlanks);
      if (item.Type == itData || (item.Type == itLongText && takes_ != FileRows::Padded)) {
        // A date printed in words loses its type here, so that a spreadsheet gets it as text and
        // does not try to read it as a date.
        const bool inWords = item.DataType == 'D' && item.Mode > 1;
        columns_.push_back({ GetLayoutItemDbfName(item.Line), item.Width, inWords ? ' ' : item.DataType });
      } else if (special && item.Type != itPageSum && takes_ != FileRows::DataOnly) {
        // Special items have no name of their own. The counter runs on through both sections, so
        // the names T__1, T__2 stay unique, and the width is that of the text for record 1.
        columns_.push_back({ QString("T__%1").arg(++specials_), int(Special(item, 1).size()) });
      } else {
        continue;
      }
      items.push_back(&item);
    }
    return items;
  }

  QString Special(const LayoutItem& item, int record) const {
    if (item.Type == itCount) return FitToWidth(QString::number(record), 5, true);
    // A file has no pages, so the page number is a constant 1.
    if (item.Type == itPage) return PadOrCut("1", 4);
    return item.Type == itBar ? "|" : data_.SpecialText(item);
  }

  void AddValues(const Written& items, ReportRows& rows, int row, int record) {
    const Dataset::RowScope at(rows.Data, row);
    // The sum starts from zero for each master and each detail. It grows from left to right, so an
    // item that reads it sees just the summed items before it.
    RowValues of{ .Record = record };
    for (const LayoutItem* item : items) {
      const bool field = IsDataItem(item->Type);
      QString value = field ? GetLayoutItemValue(*item, rows, of) : Special(*item, record);
      if (item->Summed) of.Sum += StrToFloatSafe(value);
      if (takes_ == FileRows::Padded) {
        values_ << (field ? PadItemValue(*item, value) : value);
      } else {
        // Values are cut only for targets whose columns have a fixed width; the others get them
        // whole. Blanks at the ends go in both cases.
        if (field) value = (file_.HasWidths() ? CutItemValue : WholeItemValue)(*item, std::move(value));
        values_ << std::move(value).trimmed();
      }
    }
  }

  ReportData& data_;
  FileRows& file_;
  const FileRows::Values takes_;
  std::vector<FileColumn> columns_;
  int specials_ = 0;
  QStringList values_;
};

// ---- the kinds of files

// A spreadsheet would reckon such a value instead of showing it, be it typed by an applicant or a note like "- viz
// spis".
bool LooksLikeFormula(const QString& value) {
  if (value.startsWith('=') || value.startsWith('@')) return true;
  // A sign alone is not enough: "-12,50" stays a number, while "- viz spis" and "+(1)" are caught
  // by the letter or the bracket.
  return (value.startsWith('+') || value.startsWith('-')) &&
         std::ranges::any_of(value, [](QChar c) { return c.isLetter() || c == '('; });
}

bool AskToRetry(const QString& reason = {}) {
  return AskYesNo("Do souboru nelze psát. Zkusit znovu?" + (reason.isEmpty() ? "" : "\r\n" + reason));
}

class TextRows : public FileRows {
 public:
  explicit TextRows(const TextFileChoice& choice) : choice_(choice) {}
  Values Takes() const override { return choice_.Csv ? Trimmed : Padded; }

  void Begin(const std::vector<FileColumn>& columns, size_t ofMaster) override {
    int end = -1;  // of the last value; a blank follows each
    for (size_t i = 0; i < columns.size(); ++i) {
      if (i == ofMaster) end = lineWidth_;
      // Starting from -1 leaves out the blank after the last value: widths 60 and 40 give 60, then
      // 101. Long texts do not count, and a line is never narrower than 80.
      if (columns[i].DataType != 'M') end += columns[i].Width + 1;
      lineWidth_ = std::max(lineWidth_, end);
      if (choice_.Csv) text_ += columns[i].Name.toUpper() + ';';
    }
    columns_ = qsizetype(columns.size());
    if (choice_.Csv) EndLine();
  }

  void Add(const QStringList& values) override {
    const qsizetype start = text_.size();
    for (const QString& value : values) choice_.Csv ? AddSeparated(value) : AddPadded(value);
    if (!choice_.Csv) {
      // Every padded line ends up exactly lineWidth_ long, measured from start because text_ holds
      // earlier lines as well.
      text_.resize(start + lineWidth_, ' ');
    } else if (values.size() < columns_) {
      text_.resize(std::max(text_.size(), start + lineWidth_), ' ');
    }
    EndLine();
  }

  void AddLine(const QString& line) override {
    text_ += line;
    EndLine();
  }

  bool Save() override {
    // Only a failed Close leads to another try; an Error thrown inside ends the saving at once.
    // The pieces are kept, so a new try writes the whole text again.
    do {
      try {
        TextWriter file(choice_.Path, { .CodePage = choice_.CodePage, .ByteOrderMark = true });
        for (const QString& piece : pieces_) file.Write(piece);
        file.Write(text_);
        if (file.Close()) return true;
      } catch (const Error&) {
        ShowMsg("Soubor " + choice_.Path + " nelze otevřít, výstup byl zrušen.");
        return false;
      }
    } while (AskToRetry());
    return false;
  }

 private:
  void AddPadded(QString value) { text_ += value.replace('\r', ' ').replace('\n', ' ') + ' '; }

  void AddSeparated(QString value) {
    if (LooksLikeFormula(value)) value.prepend('\'');
    // All four characters lie at or below the semicolon in the code table, so one comparison
    // passes over letters quickly. A value a;b"c is written as "a;b""c".
    const auto disturbs = [](QChar c) { return c <= ';' && (c == ';' || c == '"' || c == '\r' || c == '\n'); };
    text_ += std::ranges::any_of(value, disturbs) ? '"' + value.replace('"', "\"\"") + '"' : value;
    text_ += ';';
  }

  void EndLine() {
    constexpr qsizetype kPiece = 1 << 16;  // one long text would be copied whenever it grows
    text_ += u"\r\n";
    if (text_.size() < kPiece) return;
    // Text moves to pieces_ only at the end of a line, so the start that Add remembers stays valid
    // while it builds its row.
    pieces_ << std::exchange(text_, {});
    text_.reserve(kPiece + 1024);
  }

  const TextFileChoice choice_;
  int lineWidth_ = 80;
  qsizetype columns_ = 0;
  QStringList pieces_;
  QString text_;
};

class DbfRows : public FileRows {
 public:
  explicit DbfRows(const QString& path) : path_(path) {}
  Values Takes() const override { return DataOnly; }
  bool HasWidths() const override { return true; }

  void Begin(const std::vector<FileColumn>& columns, size_t) override {
    constexpr int kLongText = 254;
    std::vector<DbfField> fields;
    // Fields narrower than 254 become character fields, wider ones memo fields. Numbers and dates
    // are stored as text, too.
    for (const FileColumn& column : columns)
      fields.push_back({ column.Name.toUpper(), column.Width < kLongText ? 'C' : 'M', column.Width });
    table_ = DbfTable(fields);
  }

  void Add(const QStringList& values) override {
    const int record = table_.Append();
    for (int i = 0; i < values.size(); ++i) table_.SetText(record, i, values[i]);
  }

  bool Save() override {
    for (;;) {
      try {
        table_.Save(path_);
        return true;
      } catch (const Error& error) {
        // The table stays in memory, so the user can free the file and try again as often as he
        // likes.
        if (!AskToRetry(error.Text)) return false;
      }
    }
  }

 private:
  const QString path_;
  DbfTable table_{ std::vector<DbfField>() };
};

class SheetRows : public FileRows {
 public:
  SheetRows(const QString& path, bool allText, bool open) : open_(open) {
    sheet_.FileName = path;
    sheet_.Apostrof = allText;
  }
  Values Takes() const override { return DataOnly; }

  void Begin(const std::vector<FileColumn>& columns, size_t) override {
    columns_ = columns;
    for (const FileColumn& column : columns) sheet_.AddColumn(column.Name);
  }

  void Add(const QStringList& values) override {
    ++row_;
    for (int i = 0; i < values.size(); ++i) {
      const QChar type = columns_[i].DataType;
      QDate date;
      // A date that cannot be read falls through to the last branch and is written as text, so the
      // value is not lost.
      if (type == 'D' && TryTextToDate(values[i], date)) {
        sheet_.WriteDate({ row_, i + 1 }, date.startOfDay(), values[i]);
      } else if (type == 'I') {
        sheet_.WriteNumber({ row_, i + 1 }, values[i]);
      } else {
        sheet_.Vypis_Excel({ row_, i + 1 }, values[i]);
      }
    }
  }

  bool Save() override {
    try {
      sheet_.Done_excel(open_);
      return true;
    } catch (const Error& error) {
      ShowMsg(error.Text);
      return false;
    }
  }

 private:
  TFTiskXLS sheet_;
  const bool open_;
  std::vector<FileColumn> columns_;
  // Add raises this before writing, so the first record lands in row 2, below the headings.
  int row_ = 1;
};
}  // namespace

void WriteReportRows(ReportData& data, FileRows& file) { RowWriter(data, file).Write(); }

std::unique_ptr<FileRows> MakeTextRows(const TextFileChoice& choice) { return std::make_unique<TextRows>(choice); }
std::unique_ptr<FileRows> MakeDbfRows(const QString& path) { return std::make_unique<DbfRows>(path); }

std::unique_ptr<FileRows> MakeSheetRows(const QString& path, bool allText, bool open) {
  return std::make_unique<SheetRows>(path, allText, open);
}
