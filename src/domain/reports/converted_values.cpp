// The functions of report items that make a text of one column: words for grades and flags, parts of a text, columns of
// code tables, figures of a study.
#include "common/text/code128_text.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/checks/credit_sums.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/reports/item_functions.h"
#include "domain/rules/letter_texts.h"
#include "domain/rules/study_averages.h"
#include "domain/staff/committee_teachers.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"

namespace {
// One lookup from a value to its words. ConvertValue takes the entry of the item's code in kWords,
// looks the value up in ByValue and falls back to Otherwise.
struct Words {
  // An empty key is a key like others: 211 and 252 map "" to "", so an empty value stays blank
  // while a filled one prints "ISP" or "ano".
  QHash<QString, QString> ByValue;
  // When this is left out, a value that is not listed prints as an empty text: 220 turns "20" into
  // "NE" but "22" into nothing.
  QString Otherwise = {};
  int Position = 0;  // only this character of the value counts; 0 = all of it
};

// clang-format off
const std::map<int, Words> kWords{
  { 202, { { { "1", "výborným" }, { "2", "velmi dobrým" }, { "3", "dobrým" } }, "nedostatečným" } },
  { 203, { { { "S", "prospěl/a" }, { "P", "prospěl/a" }, { "0", "výborně" }, { "1", "výborně" }, { "2", "velmi dobře" },
             { "3", "dobře" } }, "nevyhověl/a" } },
  { 204, { { { "0", "" } }, "***  Chybí název diplomové práce.", 1 } },
  { 205, { { { "0", "" }, { "1", "***  Chybí známka diplomové práce." } },
           "***  Zapsáno víc diplomových prací.", 3 } },
  { 206, { { { "0", "" }, { "1", "***  Splněno málo SZ." }, { "3", "***  Chybí celkový výsledek SZ." } },
           "***  Zapsáno mnoho SZ.", 3 } },
  { 207, { { { "0", "" } }, "***  Chybí obec narození.", 4 } },
  { 211, { { { "", "" } }, "ISP" } },
  { 219, {} },
  { 220, { { { "20", "NE" }, { "21", "ANO" }, { "30", "ANO" }, { "31", "ANO" }, { "32", "ANO" } } } },
  { 224, { { { "10", "ANO" }, { "40", "ANO" }, { "50", "ANO" }, { "71", "ANO" }, { "79", "ANO" }, { "89", "ANO" } },
           "NE" } },
  { 236, { { { "0", "prospěl/a s vyznamenáním" }, { "S", "prospěl/a" }, { "1", "prospěl/a" }, { "2", "prospěl/a" },
             { "3", "prospěl/a" }, { "P", "prospěl/a" }, { "A", "prospěl/a" }, { "B", "prospěl/a" },
             { "C", "prospěl/a" }, { "D", "prospěl/a" }, { "E", "prospěl/a" } }, "neprospěl/a" } },
  { 237, { { { "A", "ano" } } } },
  { 240, { { { "T", "ano" } }, "ne" } },
  { 241, { { { "S", "prospěl/a" }, { "P", "prospěl/a" }, { "0", "výborným" }, { "1", "výborným" },
             { "2", "velmi dobrým" }, { "3", "dobrým" } }, "nevyhověl/a" } },
  { 246, { { { "1", "zimní" }, { "2", "letní" } }, "neurčen" } },
  { 252, { { { "", "" } }, "ano" } },
};

// The value is the code of a row in the named table, and the named column of that row is printed.
// ConvertValue looks here after kWords and before the switch in Converted, so a code entered here
// never reaches that switch.
const std::map<int, std::pair<QString, QString>> kColumnsOfCodes{  // table and column
  { 217, { "OBOR", "OBOR" } }, { 223, { "BANKA", "KONSYMB" } }, { 225, { "ICO", "MISTO" } },
  { 226, { "ZAM", "ULICE" } }, { 227, { "ZAM", "MESTO" } }, { 228, { "ZAM", "PSC" } }, { 229, { "ZAM", "PSC" } },
  { 234, { "OBOR", "LATNAZEV" } }, { 238, { "USTAV", "LATNAZEV" } }, { 247, { "STUPR", "LATNAZEV" } },
  { 245, { "MISTN", "ZKRATKA" } }, { 256, { "FISKJ", "NS" } }, { 257, { "FISKJ", "TA" } },
  { 258, { "FISKJ", "AKCE" } }, { 259, { "FISKJ", "KP" } }, { 260, { "ZAM", "MAIL" } },
  { 261, { "ZAM", "PRACOVISTE" } }, { 262, { "UZKCASTI", "ZKRATKA" } }, { 263, { "UZKCASTI", "TYP" } },
  { 264, { "UZKCASTI", "SPOLECNA" } }, { 266, { "VYSKOLA_EXE", "VS_ZKR" } },
};
// clang-format on

constexpr int kCreditsOfFilter = 99;  // the period that stands for the filter of examinations in force
}  // namespace

// An empty code gives an empty text without asking the code list. Callers rely on this when they
// chain lookups, as 254 does with a department that has no head.
static QString ColumnOfCode(const QString& table, const QString& code, const QString& column) {
  return code.isEmpty() ? QString() : GetCodeListColumn(table, code, column);
}

// Each part is a lookup of its own by the same employee code. The trim removes the joining space
// when the first name or the surname is missing.
static QString EmployeeName(const QString& code) {
  const auto part = [&](const char* column) { return ColumnOfCode("ZAM", code, column); };
  return FormatNameWithTitles((part("JMENO") + ' ' + part("PRIJMENI")).trimmed(), part("TITULPRED"), part("TITULZA"));
}

// Each line of the list holds the faculty in its first five characters and the dean's name from
// the sixth on. The faculty is brought to five characters too, or a shorter code would not match;
// the first match wins and no match gives an empty text.
static QString DeanOf(const QString& faculty) {
  for (const QString& line : FacultyDeanList) {
    if (line.left(5) == PadOrCut(faculty, 5)) return line.mid(5);
  }
  return {};
}

// The dash stands only between two subjects: "A" and "B" give "A - B", while one of them alone is
// printed without it.
static QString TeachingSubjects(const QString& field) {
  const QString first = ColumnOfCode("OBOR", field, "APRO1"), second = ColumnOfCode("OBOR", field, "APRO2");
  return first + (first.isEmpty() || second.isEmpty() ? "" : " - ") + second;
}

// A value that parses as a date and time is printed as hh:mm. Otherwise the text after the first
// space is taken, or the part from a fixed place when there is no space, and cut before the second
// colon: "x 8:05:30" gives "8:05".
static QString HoursAndMinutes(const QString& value) {
  const QDateTime time = ParseDateTime(value).value_or(QDateTime());
  if (time.isValid()) return time.toString("hh:mm");
  return (value.contains(' ') ? value.section(' ', 1) : CopyFrom(value, 12)).section(':', 0, 1);
}

static QString OnTheDay(const QString& date) {
  const int month = date.section('.', 1, 1).toInt();
  if (date.count('.') < 2 || month < 1) return date;
  const QString day = "dne " + QString::number(date.section('.', 0, 0).toInt()) + ". ";
  const QString year = date.section('.', 2);
  return day + (month > 12 ? "??? " + year : FormatCzechDate(QString("1.%1.").arg(month) + year).mid(2));
}

// The rows that sum up the statistics of admissions carry such keys and dates.
static bool IsTotalMark(const ItemColumns& columns, const QString& value) {
  // The two dates are the first and last day of this year, compared as texts, so the value must be
  // written the way DateToText writes it. "ZZ" counts only when the item's first column is DRUH.
  const int year = GetFacultyParams().uchSkR;
  return value == "ZZZZZ" || (value == "ZZ" && columns.Name(0) == "DRUH") || value == DateToText(QDate(year, 1, 1)) ||
         value == DateToText(QDate(year, 12, 31));
}

// clang-format off
static QString Converted(const ItemColumns& columns, const QString& value) {
  const int code = columns.Item.Code;
  switch (code) {
    // The slash goes after the sixth character: "1234567890" becomes "123456/7890". Texts of six
    // characters or fewer stay as they are.
    case 2: return value.size() >= 7 ? value.left(6) + '/' + value.mid(6, 4) : value;
    case 3: return BirthNumberToDateText(value);
    case 200: return value.left(2);
    // Here, as in 208, 209 and 253, one special value is left blank and the rest are worded by
    // CodeText.
    case 201: return value == "S" ? QString() : columns.CodeText(value);
    case 208: return IsTotalMark(columns, value) ? QString() : columns.CodeText(value);
    case 209: return value == kOwnCountry ? QString() : columns.CodeText(value);
    case 210: return PostalCodeText(value);
    // Adds the following year: "2023" becomes "2023/2024".
    case 212: return value + '/' + QString::number(value.toInt() + 1).right(4);
    // Prints one less than the number, so "3" gives "2". The number 1 and texts that are not
    // numbers give nothing.
    case 213: {
      bool isNumber = false;
      const int number = value.toInt(&isNumber);
      return !isNumber || number == 1 ? QString() : QString::number(number - 1);
    }
    case 214: return value.left(10);
    case 215: return HoursAndMinutes(value);
    case 216: return DeanOf(value);
    case 218: return TeachingSubjects(value);
    // The difference passes 1 for 221 and 2 for 222; 242 and 243 do the same with 241 subtracted.
    case 221: case 222: return GetCharCodeName(value, "ZTYP", code - 220);
    // "20241" becomes "2024/1"; 232 and 233 print the same two halves separately.
    case 230: return value.size() >= 5 ? value.left(4) + '/' + value.mid(4) : value;
    case 231: return value.left(4);
    case 232: return value.mid(4);
    case 233: return EmployeeName(value);
    case 235: return OnTheDay(value);
    // Both codes print credits through one function; 239 asks for the period of the filter, 249
    // passes 0.
    case 239: case 249: return ObtainedCreditsText(value, code == 239 ? kCreditsOfFilter : 0);
    case 242: case 243: return GetCharCodeName(value, "VYUKA", code - 241);
    case 244: return BirthNumberToYear(value);
    case 248: return FormatStudyAverage(value.toInt(), 0);
    case 250: return LoadReviewComment(value.toInt());
    case 253: return value == "*" ? QString() : columns.CodeText(value);
    // Two steps: the department gives the code of its head, and that code gives the name with
    // titles.
    case 254: return EmployeeName(ColumnOfCode("USTAV", value, "VEDOUCI"));
    case 255: return EmployeeName(GetFieldBoardChair(value));
    case 265: return GetBoardChairName({ .Record = value.toInt(), .Kind = columns.Rows.Agenda == tbSTUD ? 'S' : 'U' });
    case 267: return EncodeCode128(value);
  }
  // GetDoubleSlashPart receives the item code itself and picks the part by it. Codes without a
  // case of their own end in CodeText.
  return code >= 801 && code <= 810 ? GetDoubleSlashPart(value, code) : columns.CodeText(value);
}
// clang-format on

QString ConvertValue(const ItemColumns& columns) {
  // The order of the checks below matters. Hidden and empty values leave first, then decimals and
  // the letter grades of 203, then the two tables, and the switch in Converted comes last.
  const int code = columns.Item.Code;
  const QString value = columns.Text(0);
  if (value == kHiddenValue) return value;  // "neprospěl/a" must not be made of a grade that is only hidden
  // The fallback words of these four codes say that the student failed, so an empty value must be
  // caught before the lookup.
  const bool ofResult = code == 202 || code == 203 || code == 236 || code == 241;
  if (ofResult && value.isEmpty()) return {};  // who has no result yet has not failed
  // The last digit of the code is the number given to FormatDecimal, so 102 passes 2. An empty
  // value is not turned into a zero but goes on to Converted.
  if (code >= 101 && code <= 109 && !value.isEmpty()) return FormatDecimal(code - 100, true, StrToFloatSafe(value));
  // Must stand before the lookup: the words of 203 do not list the letters A to E and would print
  // them as "nevyhověl/a".
  if (code == 203 && IsOneOf(GetCharAt(value, 1), "ABCDE")) return GetCodeName("ZVYSL", value);
  if (const auto words = kWords.find(code); words != kWords.end()) {
    const auto& [byValue, otherwise, position] = words->second;
    // Position counts from 1 and mid from 0. For 205, with position 3, "xx1" is looked up as "1"
    // and reports a missing grade; a value too short for the position is looked up as an empty
    // text and gets the fallback.
    return byValue.value(position ? value.mid(position - 1, 1) : value, otherwise);
  }
  if (const auto column = kColumnsOfCodes.find(code); column != kColumnsOfCodes.end()) {
    const QString text = ColumnOfCode(column->second.first, value, column->second.second);
    // 228 and 229 read the same column; only 229 formats the postal code.
    return code == 229 ? PostalCodeText(text) : text;
  }
  return Converted(columns, value);
}
