#include "domain/reports/dbase_viewer.h"

#include "platform/data/dataset.h"
#include "platform/files/workbook.h"
#include "shell/message_window.h"

// Characters of a column; digits that a number of the sheet keeps.
static constexpr int kWidest = 152, kExactDigits = 15;

static double DayNumber(const QDateTime& time) {
  return double(QDate(1899, 12, 30).daysTo(time.date())) + time.time().msecsSinceStartOfDay() / 86'400'000.0;
}

static bool WriteNumber(Workbook& book, int row, int column, const Field& field, const ExcelExport& options) {
  const QString text = field.Text();
  if (options.AllText || text.size() > kExactDigits + 1) return false;
  if (field.Type == DataType::Number) {
    book.SetNumber(row, column, field.AsNumber());
    return true;
  }
  if (field.Type == DataType::Date) {
    const QDateTime time = field.AsDate();
    book.SetNumber(row, column, DayNumber(time));
    book.SetFormat(row, column, time.time() == QTime(0, 0) ? "dd.mm.yyyy" : "dd.mm.yyyy hh:mm:ss");
    return true;
  }
  if (!options.NumbersFromText || field.Type != DataType::Text) return false;
  bool number = false;
  const double value = QString(text.trimmed()).replace(',', '.').toDouble(&number);
  if (!number) return false;
  const qsizetype comma = text.trimmed().replace(',', '.').indexOf('.');
  book.SetNumber(row, column, value);
  book.SetFormat(row, column, comma < 0 ? "0" : "0." + QString(text.trimmed().size() - comma - 1, '0'));
  return true;
}

static Workbook Filled(Dataset& data, const ExcelExport& options) {
  Workbook book;
  book.SetSheetName("Sestava");
  const std::vector<Field*> fields = data.Fields();
  std::vector<int> widths;
  for (const Field* field : fields) {
    widths.push_back(int(field->Label.isEmpty() ? field->Name.size() : field->Label.size()));
    book.SetText(1, int(widths.size()), field->Label.isEmpty() ? field->Name : field->Label);
  }
  for (int row = 0; row < data.Count(); ++row) {
    const Dataset::RowScope at(data, row);
    for (size_t i = 0; i < fields.size(); ++i) {
      if (fields[i]->IsNull()) continue;
      const QString text = fields[i]->DisplayText().trimmed();
      if (!WriteNumber(book, row + 2, int(i) + 1, *fields[i], options)) book.SetText(row + 2, int(i) + 1, text);
      widths[i] = std::max(widths[i], int(text.size()));
    }
  }
  for (size_t i = 0; i < widths.size(); ++i) book.SetColumnWidth(int(i) + 1, std::min(widths[i] + 2, kWidest));
  return book;
}

bool ExportDatasetToExcel(Dataset& data, const ExcelExport& options) {
  QString path = options.FileName;
  if (path.isEmpty()) {
    const auto chosen = ChooseSaveFile(
        { .DefaultExt = "XLSX",
          .Filter = "verze Excel 2007 a vyšší (*.xlsx)|*.xlsx|verze Excel 95/97 (*.xls)|*.xls|Libovolný (*.*)|*.*",
          .Title = "Výběr souboru pro uložení",
          .FileName = "SESTAVA.XLSX",
          .FilterIndex = 1 });
    if (!chosen) return false;
    path = *chosen;
  }
  Filled(data, options).Save(path);
  return true;
}
