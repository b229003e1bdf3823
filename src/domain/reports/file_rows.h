// Reports as files for other programs: text, CSV, dBASE and spreadsheets. Files have no pages, groups or sums: one row
// for each record, or for each of its details with the values of the master before it.
#pragma once
#include "domain/reports/report_queries.h"

struct FileColumn {
  QString Name = {};
  int Width = 0;         // characters
  QChar DataType = ' ';  // I number, D date, M long text
};

class FileRows {  // collects the rows; the file is written at the end
 public:
  enum Values {
    Padded,   // to their widths; with the special items, without long texts
    Trimmed,  // with the special items
    DataOnly
  };
  virtual ~FileRows() = default;
  virtual Values Takes() const = 0;
  virtual bool HasWidths() const { return false; }  // its columns cut what is longer
  virtual void Begin(const std::vector<FileColumn>& columns, size_t ofMaster) = 0;
  virtual void Add(const QStringList& values) = 0;  // a master without details has only its own
  virtual void AddLine(const QString&) {}           // as it stands; only files that take special items have lines
  virtual bool Save() = 0;                          // false = it failed, and the user has been shown why
};

struct TextFileChoice {
  QString Path = {};
  int CodePage = 1250;
  bool Csv = false;
};
std::unique_ptr<FileRows> MakeTextRows(const TextFileChoice& choice);
std::unique_ptr<FileRows> MakeDbfRows(const QString& path);
std::unique_ptr<FileRows> MakeSheetRows(const QString& path, bool allText, bool open);

void WriteReportRows(ReportData& data, FileRows& file);  // throws RunEnded, and whatever the data throw
