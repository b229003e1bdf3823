/*
 * Turns a text file into a typed table and the table into INSERT statements for MySQL. The mask
 * fixes the columns, and SetItem converts each value to the kind of its column. Loading discards
 * the former columns together with their names, so SetColumnNames must come after it and before
 * SQLInsert. With GenerateXDate, six columns found by name are also joined into one moment per
 * row.
 */
#include "programs/student/exams/data_file.h"

#include <QRegularExpression>

#include "common/text/data_lines.h"

constexpr int kMostColumns = 1000;

bool TDataFile::ParseMask(const QString& mask) {
  static const QRegularExpression form("^(\\d{0,4})(?:([FI])\\d*|A(\\d+))$");
  for (const QString& item : mask.toUpper().split(',')) {
    const QRegularExpressionMatch parts = form.match(item);
    const int count = parts.captured(1).isEmpty() ? 1 : parts.captured(1).toInt();
    if (!parts.hasMatch() || Columns() + count > kMostColumns) return false;
    const QChar kind = parts.captured(2).isEmpty() ? QChar('A') : parts.captured(2)[0];
    for (int made = 0; made < count; ++made)
      columns_.push_back({ kind, parts.captured(3).toInt(), "Column" + QString::number(Columns()) });
  }
  return true;
}

TErrorCode TDataFile::LoadDataFromFile(const QString& fileName, const QString& mask, int head) {
  // Every exit goes through here, so the message always belongs to the returned code, and success
  // empties it.
  const auto end = [this](TErrorCode code, const QString& message) {
    errorMessage_ = message;
    return code;
  };
  columns_.clear();
  rows_.clear();
  QStringList lines;
  try {
    lines = ReadDataLines(fileName).mid(head);
  } catch (const Error&) {
    return end(ecFileNotFound, "Error reading file \"" + fileName + "\" !");
  }
  if (!ParseMask(mask)) {
    columns_.clear();
    return end(ecBadMask, "Format mask error !");
  }
  // The table gets its full size first, because SetItem refuses a cell outside it.
  rows_.assign(size_t(lines.size()), QVariantList(Columns()));
  for (int row = 0; row < Rows(); ++row) {
    const QStringList fields = lines[row].split(';');
    for (int column = 0; column < Columns(); ++column) {
      // A line that is too short yields empty texts: a text column takes them, a number column
      // ends the loading. Surplus values are ignored. After a failure the cells converted so far
      // stay in the table.
      if (!SetItem(row, column, fields.value(column))) return end(ecBadDataFormat, "Bad data format !");
    }
  }
  return end(ecOK, {});
}

QVariant TDataFile::GetItem(int row, int column) const {
  return Has(row, column) ? rows_[size_t(row)][column] : QVariant(false);
}

// Text is cut to the width, so "abcdef" in A3 becomes "abc". Decimals may have a comma or a point.
// When a number does not fit, the former value stays.
bool TDataFile::SetItem(int row, int column, const QString& text) {
  if (!Has(row, column)) return false;
  const Column& type = columns_[size_t(column)];
  bool fits = true;
  const QVariant value = type.Kind == 'A'   ? QVariant(text.left(type.Width))
                         : type.Kind == 'I' ? QVariant(text.toInt(&fits))
                                            : QVariant(QString(text).replace(',', '.').toDouble(&fits));
  if (fits) rows_[size_t(row)][column] = value;
  return fits;
}

void TDataFile::SetColumnNames(const QString& names) {
  for (int column = 0; column < Columns(); ++column) {
    if (const QString name = names.section(';', column, column); !name.isEmpty()) columns_[size_t(column)].Name = name;
  }
}

void TDataFile::SetxDateColumnNames(const QString& names) {
  for (int part = 0; part < xDateNames_.size(); ++part) {
    if (const QString name = names.section(';', part, part); !name.isEmpty()) xDateNames_[part] = name;
  }
}

// O'Neil becomes 'O''Neil'. A number cell without a value becomes null. The column must exist,
// since its kind is read without a check.
QString TDataFile::ItemAsSql(int row, int column) const {
  QString text = GetItem(row, column).toString();
  if (columns_[size_t(column)].Kind == 'A') return "'" + text.replace("'", "''") + "'";
  return text.isEmpty() ? "null" : text;
}

// Without a month the day counts from the beginning of the year.
QString TDataFile::XDateValue(int row) const {
  // A part for which no column has the name stays 0.
  std::array<int, 6> parts{};
  for (int column = 0; column < Columns(); ++column) {
    for (size_t part = 0; part < parts.size(); ++part) {
      if (columns_[size_t(column)].Name.compare(xDateNames_[qsizetype(part)], Qt::CaseInsensitive) != 0) continue;
      bool isNumber = false;
      // A text column comes in quotes and an empty one as null, so neither counts as a number and
      // the moment becomes NULL. The limits keep a large value within int before rounding.
      parts[part] = qRound(std::clamp(ItemAsSql(row, column).toDouble(&isNumber), -1.0, 1e6));
      if (!isNumber) return "NULL";
    }
  }
  const auto [shortYear, month, day, hour, minute, second] = parts;
  // 49 gives 2049, 50 gives 1950, and from 100 the year stands as written.
  const int year = shortYear + (shortYear < 50 ? 2000 : shortYear < 100 ? 1900 : 0);
  // Day 60 without a month is 29 February in 2024 and 1 March in 2023. Day 366 of 2023 falls into
  // the next year and is rejected below.
  const QDate date = month ? QDate(year, month, day) : QDate(year, 1, 1).addDays(day - 1);
  const QTime time(hour, minute, second == 60 ? 59 : second);
  if (!date.isValid() || date.year() != year || !time.isValid()) return "NULL";
  // QTime knows no second 60, so it is entered as 59 and one second is added: 23:59:60 becomes
  // midnight of the next day. Without a month it stays at 59. UTC keeps changes of summer time out
  // of the sum.
  const QDateTime moment = QDateTime(date, time, Qt::UTC).addSecs(month && second == 60);
  return "str_to_date('" + moment.toString("dd.MM.yyyy HH:mm:ss") + "', \"%d.%m.%Y %H:%i:%s\")";
}

QString TDataFile::SQLInsert() const {
  QStringList names, statements;
  for (const Column& column : columns_) names << column.Name;
  if (GenerateXDate) names << "XDATE";
  for (int row = 0; row < Rows(); ++row) {
    QStringList values;
    for (int column = 0; column < Columns(); ++column) values << ItemAsSql(row, column);
    if (GenerateXDate) values << XDateValue(row);
    statements << "INSERT INTO " + TableName + "(" + names.join(',') + ") VALUES (" + values.join(',') + ");";
  }
  return statements.join("\r\n");
}
