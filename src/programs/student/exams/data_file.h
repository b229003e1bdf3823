// A text file of data, one row a line and ";" between the values, as a typed table. It is written out as statements for
// another database.
#pragma once

enum TErrorCode { ecOK, ecFileNotFound, ecBadMask, ecBadDataFormat };

class TDataFile {
 public:
  QString TableName = "MyTable";
  bool GenerateXDate = false;  // the statements get a column XDATE, put together from six columns

  // The mask "2I,A10,3F" means two whole numbers, a text of ten characters and three decimal numbers. The first `head`
  // lines are skipped.
  TErrorCode LoadDataFromFile(const QString& fileName, const QString& mask, int head);
  QString ErrorMessage() const { return errorMessage_; }
  int Columns() const { return int(columns_.size()); }
  int Rows() const { return int(rows_.size()); }
  QVariant GetItem(int row, int column) const;             // false outside the table
  bool SetItem(int row, int column, const QString& text);  // false also for what the column cannot hold

  // Names are separated by ";", and an empty one keeps the former name.
  void SetColumnNames(const QString& names);
  void SetxDateColumnNames(const QString& names);  // year, month, day, hour, minute, second
  QString SQLInsert() const;

 private:
  struct Column {
    QChar Kind;  // F, I or A
    int Width;
    QString Name;
  };
  bool ParseMask(const QString& mask);
  bool Has(int row, int column) const { return row >= 0 && row < Rows() && column >= 0 && column < Columns(); }
  QString ItemAsSql(int row, int column) const;
  QString XDateValue(int row) const;

  std::vector<Column> columns_;
  std::vector<QVariantList> rows_;
  QStringList xDateNames_ = { "XYEAR", "XMONTH", "XDAY", "XHOUR", "XMINUTE", "XSECOND" };
  QString errorMessage_;
};
