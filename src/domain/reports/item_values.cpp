/*
 * Turns the active row of a query into the text that a report prints for an item.
 * GetLayoutItemValue finds the raw value, from the column itself, from the row's counters or from
 * the functions of item_functions.h, and remembers looked-up results in the item. The form comes
 * afterwards and separately: WholeItemValue applies date form and capitals, CutItemValue the
 * width, and PadItemValue and FitItemValue build on it for characters and for a canvas.
 */
#include "domain/reports/item_values.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/reports/item_functions.h"
#include "domain/subjects/subject_names.h"
#include "shell/faculty_parameters.h"
#include "shell/rights.h"

QString FormatCodeValue(const CodeValue& value) {
  const QString &table = value.Table, &code = value.Code;
  // The mark for a hidden value passes through unchanged instead of being looked up as a code.
  if (code.isEmpty() || table.isEmpty() || code == kHiddenValue) return code;
  if (table == "POVINN") {
    const int year = SubjectYear(value.Year);
    if (value.Mode == 1 || value.Mode == 9) return GetSubjectName(code, value.Mode == 9 ? "CZE" : "", year);
    // Subjects have no Latin name here, so mode 3 gives the code.
    return value.Mode == 2 ? GetSubjectColumn("PANAZEV", code, year) : code;
  }
  // With several faculties, the grades A to F take their names from the parameters of the value's
  // faculty, not from the common code list.
  const bool letterGrade = table == "ZVYSL" && code[0] >= 'A' && code[0] <= 'F';
  if (letterGrade && IsMultiFaculty && !value.Faculty.isEmpty() && (value.Mode == 1 || value.Mode == 2)) {
    const TParamsF& faculty = GetFacultyParams(value.Faculty);
    return (value.Mode == 1 ? faculty.pmZkPrepocetNazev : faculty.pmZkPrepocetANazev)[code[0]];
  }
  if (value.Mode == 1) return GetCodeName(table, code);
  if (value.Mode == 2) return GetCodeNameEn(table, code);
  return value.Mode == 3 ? GetCodeListColumn(table, code, "LATNAZEV") : code;
}

// ---- the value

QString ItemColumns::Text(int index) const {
  const Field* field = At(index);
  if (!field) return {};
  // Rights by groups of columns are checked just in the agenda of students.
  if (Rows.Agenda == tbSTUD && !CurrentRights.MayReadGroup(field->Group % 32)) return kHiddenValue;
  QString text = field->Text();
  if (field->Type == DataType::Number) text.replace('.', ',');
  return text;
}

// Both an index beyond the item's columns and a place of -1 end as null.
const Field* ItemColumns::At(int index) const {
  const int place = index >= 0 && index < Count() ? Item.Places[index] : -1;
  return place < 0 ? nullptr : Rows.Fields[place];
}

QString GetLayoutItemValue(const LayoutItem& item, const ReportRows& rows, const RowValues& row) {
  const ItemColumns columns{ item, rows };
  // A date's mode plays no part yet; WholeItemValue applies it later.
  if (item.Code == 0 && (item.Mode == 0 || item.CodeList.isEmpty())) return columns.Text(0);
  // Functions 4 and 5 depend on the row and not on the columns, so they must be answered before
  // the look-up by key.
  if (item.Code == 4) return QString::number(row.Record);
  if (item.Code == 5) return FormatDecimal(2, true, row.Sum);

  // Many functions ask the database, and the same codes come row after row.
  QString key = columns.Text(0);
  // The zero character keeps the columns apart: without it, 1 and 23 would share a key with 12 and
  // 3.
  for (int i = 1; i < columns.Count(); ++i) key += QChar(0) + columns.Text(i);
  const auto known = item.Known.constFind(key);
  if (known != item.Known.constEnd()) return *known;
  const std::optional<QString> composed = ComposeOfColumns(columns);
  // The right side is evaluated first, so a look-up that throws leaves no empty entry behind.
  return item.Known[key] = composed ? *composed : ConvertValue(columns);
}

// ---- its form

QString DateInWords(const QDate& date) {
  // The standalone name is the first case, "březen"; the second case is made by FormatCzechDate in
  // mode 3.
  static const QLocale czech(QLocale::Czech, QLocale::Czechia);
  return QString("%1. %2 %3").arg(date.day()).arg(czech.standaloneMonthName(date.month())).arg(date.year());
}

static QString InDateForm(QString value, int mode) {
  // Saves the parsing: "05.03.2001 10:30" just loses its time.
  if (mode == 0 && value.size() >= 10 && value.at(2) == '.' && value.at(5) == '.') {  // as the database gives it
    value.truncate(10);
    return value;
  }
  const QDate date = ParseDateTime(value).value_or(QDateTime()).date();
  // Whatever is no date, such as an empty or a hidden value, is printed as it is.
  if (!date.isValid()) return value;
  if (mode == 2) return DateInWords(date);
  const QString text = date.toString(mode == 1 || mode == 3 ? "d.M.yyyy" : "dd.MM.yyyy");
  return mode == 3 ? FormatCzechDate(text) : text;
}

static bool IsCentred(const LayoutItem& item) {
  static const std::set<int> always{ 6, 17, 24, 216, 217, 218 };
  return item.DataType != 'I' && item.DataType != 'M' && (item.Centre || always.contains(item.Code));
}

QString WholeItemValue(const LayoutItem& item, QString value) {
  if (item.DataType == 'I') return value;
  if (item.DataType == 'D') value = InDateForm(std::move(value), item.Mode);
  return item.Upper ? std::move(value).toUpper() : value;
}

QString CutItemValue(const LayoutItem& item, QString value) {
  // A number is not truncated like a text, because losing digits would print a different number.
  if (item.DataType == 'I') return value.size() > item.Width ? FitToWidth(value, item.Width, false) : value;
  value = WholeItemValue(item, std::move(value));
  if (item.DataType != 'M' && value.size() > item.Width) value.truncate(item.Width);
  return value;
}

QString PadItemValue(const LayoutItem& item, const QString& value) {
  const QString text = CutItemValue(item, value);
  if (item.DataType == 'M') return text;
  if (item.DataType == 'I') return PadLeft(text, item.Width);
  // Five letters in a width of 10 get 2 blanks before them, and PadOrCut adds the other 3 behind.
  return PadOrCut(QString(IsCentred(item) ? (item.Width - text.size()) / 2 : 0, ' ') + text, item.Width);
}

QString FitItemValue(const LayoutItem& item, const QString& value, const Canvas& canvas) {
  const QString text = CutItemValue(item, value);
  if (text.isEmpty() || !IsCentred(item)) return text;
  const int room = canvas.TextWidth(SampleText(item.Width)) - canvas.TextWidth(text);
  // Half the free room, counted in blanks: 60 free pixels and a blank of 5 give 6. A text wider
  // than the sample gets none, and a blank measured as 0 counts as 1 to avoid dividing by zero.
  return QString(std::max(0, qRound(room / (2.0 * std::max(1, canvas.TextWidth(" "))))), ' ') + text;
}
