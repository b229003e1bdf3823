/*
 * Puts texts, numbers and dates into cells of a workbook and saves it, asking for another name as
 * long as saving fails. Apostrof and String_na_Cislo decide what becomes a number, so they have to
 * be set before cells are written. A number or date that the sheet could not keep exactly falls
 * back to text.
 */
#include "domain/reports/excel_writer.h"

#include <QFileInfo>
#include <QRegularExpression>

#include "common/text/text_file_output.h"
#include "shell/message_window.h"

static constexpr int kWidest = 152;      // characters of a column
static constexpr int kExactDigits = 15;  // that a number of the sheet keeps

// A column only grows: "abc" asks for 5 characters, a text of 200 for the limit of 152.
void TFTiskXLS::Widen(int column, const QString& text) {
  const int width = std::min(int(text.size()) + 2, kWidest);
  if (width > WorkB.ColumnWidth(column)) WorkB.SetColumnWidth(column, width);
}

// The name is appended first, so the count is already the number of its column; captions follow
// the order of the calls.
void TFTiskXLS::AddColumn(const QString& name) {
  ColumnsName << name;
  WorkB.SetText(1, int(ColumnsName.size()), name);
  Widen(int(ColumnsName.size()), name);
}

// Birth numbers and telephone numbers are texts: as numbers they would lose the zero or the plus that they begin with.
static bool IsExactNumber(const QString& text) {
  // Accepts "0", "-12", "0,5" and ".5", but not "007", "+420" or "5.". More than 15 digits are
  // refused too, because a double would change the last ones.
  static const QRegularExpression number(R"(^-?(?!0\d)(\d+|\d*[.,]\d+)$)");
  return std::ranges::count_if(text, [](QChar c) { return c.isDigit(); }) <= kExactDigits &&
         number.match(text).hasMatch();
}

void TFTiskXLS::Vypis_Excel(SheetPlace place, const QString& text) {
  const QString value = text.trimmed();
  if (value.isEmpty()) return;
  // WriteNumber and this method call each other without looping: WriteNumber returns here only
  // when Apostrof is set or the text is no exact number, and either of these fails this condition.
  if (!Apostrof && String_na_Cislo && IsExactNumber(value)) return WriteNumber(place, value);
  WorkB.SetText(place.Radek, place.Sloupec, value);
  Widen(place.Sloupec, value);
}

void TFTiskXLS::WriteNumber(SheetPlace place, const QString& text) {
  const QString value = text.trimmed().replace(',', '.');
  if (Apostrof || !IsExactNumber(value)) return Vypis_Excel(place, text);
  const QString decimals = value.section('.', 1);
  WorkB.SetNumber(place.Radek, place.Sloupec, value.toDouble());
  // The format keeps the written decimals: "12,50" is stored as 12.5 and shown by "0.00", "12" by
  // "0".
  WorkB.SetFormat(place.Radek, place.Sloupec, decimals.isEmpty() ? "0" : "0." + QString(decimals.size(), '0'));
  Widen(place.Sloupec, value);
}

void TFTiskXLS::WriteDate(SheetPlace place, const QDateTime& time, const QString& text) {
  // Spreadsheet programs do not agree on the numbers of earlier days.
  if (Apostrof || time.date() < QDate(1900, 3, 1)) return Vypis_Excel(place, text);
  // Days since 30 December 1899, with the time as a fraction: 1 March 1900 at noon is 61.5.
  const double day =
      double(QDate(1899, 12, 30).daysTo(time.date())) + time.time().msecsSinceStartOfDay() / 86'400'000.0;
  const QString format = time.time() == QTime(0, 0) ? "dd.mm.yyyy" : "dd.mm.yyyy hh:mm:ss";
  WorkB.SetNumber(place.Radek, place.Sloupec, day);
  WorkB.SetFormat(place.Radek, place.Sloupec, format);
  // The width follows the format, since the cell shows the date by it and not by the number of
  // days.
  Widen(place.Sloupec, format);
}

void TFTiskXLS::Done_excel(bool open) {
  for (bool saved = false; !saved;) {
    try {
      WorkB.Save(FileName);
      saved = true;
    } catch (const Error& error) {
      ShowMsg(error.Text + "\r\n\r\n(Současné pojmenování : " + FileName + ")");
      const auto other = ChooseExcelFile(QFileInfo(FileName).completeBaseName());
      // Giving up in the dialog is the way out of the loop without a saved file.
      if (!other) throw Error("Sešit nebyl uložen.");
      // Stored in the member, so that the next try, the message and the opening use the new name.
      FileName = *other;
    }
  }
  if (open) OpenWithShell(FileName);
}

std::optional<QString> ChooseExcelFile(const QString& name) {
  return ChooseSaveFile(
      { .DefaultExt = "XLSX",
        .Filter = "verze Excel 2007 a vyšší (*.xlsx)|*.xlsx|verze Excel 95/97 (*.xls)|*.xls|Libovolný (*.*)|*.*",
        .Title = "Výběr souboru pro uložení",
        .FileName = name + ".XLSX",
        .FilterIndex = 1 });
}
