// The functions of report items that read several columns: names, addresses, results of examinations, subjects.
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/history_change_texts.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/reports/item_functions.h"
#include "domain/rules/letter_texts.h"
#include "domain/subjects/subject_names.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"

// The first column that matches by full name or by stem wins. A missing column gives the same
// empty text as an empty one, so callers can't tell them apart.
QString ItemColumns::Named(const QString& name) const {
  for (int i = 0; i < Count(); ++i) {
    if (Name(i) == name || Stem(i) == name) return Text(i);
  }
  return {};
}

// Uses the code list and mode of the item and the year of the report; NameOf below takes a given
// table and always mode 1.
QString ItemColumns::CodeText(const QString& code, const QString& faculty) const {
  return FormatCodeValue(
      { .Table = Item.CodeList, .Code = code, .Mode = Item.Mode, .Year = Rows.Year, .Faculty = faculty });
}

// Text that is not a positive number becomes 9999: "2004" gives 2004, while an empty text or "0"
// gives 9999.
int SubjectYear(const QString& year) { return year.toInt() > 0 ? year.toInt() : 9999; }

// "12345" becomes "123 45". Other lengths and the hidden mark pass unchanged.
QString PostalCodeText(const QString& code) {
  return code.size() == 5 && code != kHiddenValue ? code.left(3) + ' ' + code.mid(3) : code;
}

// ---- names and addresses

static QString NameOf(const QString& table, const QString& code) {
  return FormatCodeValue({ .Table = table, .Code = code, .Mode = 1 });
}

// Joins the filled columns in their order, with a separator chosen by the function code. Empty
// columns are skipped before the separator is added, so they leave no doubled or trailing one.
// With code 1, the values A and B and a ROZEN column C give "A B, roz. C".
static QString Joined(const ItemColumns& columns) {
  const int code = columns.Item.Code;
  const QString usual = code == 8 ? "-" : code == 9 || code == 17 ? ", " : code == 19 ? "/" : " ";
  QString joined;
  for (int i = 0; i < columns.Count(); ++i) {
    QString value = columns.Text(i);
    if (value.isEmpty()) continue;
    const QString stem = columns.Stem(i);
    if (stem == "ROZEN") value.prepend("roz. ");
    if (stem == "DRUH" || stem == "FST") value = NameOf(stem, value);
    if (stem == "PRIJMENI" && code == 6 && value.startsWith('*')) value.remove(0, 1);
    QDate born;
    // If the birth number yields no valid date, the number itself stays in the text.
    if (stem == "RODC" && code == 17 && TryTextToDate(BirthNumberToDateText(value), born)) value = DateInWords(born);
    // These two stems take a comma whatever the code, because they follow the name as an addition.
    if (!joined.isEmpty()) joined += stem == "ROZEN" || stem == "TITULZA" ? ", " : usual;
    joined += value;
  }
  return joined;
}

static QString Total(const ItemColumns& columns) {
  double sum = 0;
  for (int i = 0; i < columns.Count(); ++i) {
    // One hidden addend hides the whole total, as a sum of the rest would pass for the full
    // amount.
    if (columns.Text(i) == kHiddenValue) return kHiddenValue;
    sum += StrToFloatSafe(columns.Text(i));
  }
  return FormatDecimal(2, true, sum);
}

static QString LastFilled(const ItemColumns& columns) {
  // Goes from the last column back, so the order of the columns in the item decides which value
  // wins.
  for (int i = columns.Count() - 1; i >= 0; --i) {
    if (!columns.Text(i).isEmpty()) return columns.Text(i);
  }
  return {};
}

// The third column says whether there is a second address.
static QString OfTwoAddresses(const ItemColumns& columns) {
  const Field* second = columns.At(2);
  // A comparison of texts: "1" or a letter chooses the second address, while "0", an empty text or
  // a missing third column leaves the first.
  const QString value = columns.Text(second && second->Text() > "0" ? 1 : 0);
  if (columns.Item.Code == 25) return PostalCodeText(value);
  // The home country is left blank; other countries are printed by name from their code.
  if (columns.Item.Code == 33) return value == kOwnCountry ? QString() : columns.CodeText(value);
  return value;
}

// The first column says which of five addresses holds.
static QString OfChosenAddress(const ItemColumns& columns) {
  const QString kind = columns.Text(0);
  if (kind == kHiddenValue) return kind;
  // The position of the letter is the number of the column: T reads column 1, 2 reads column 3 and
  // S column 5. An unknown letter gives 0 and an empty value.
  const int chosen = int(QString("TP2KS").indexOf(GetCharAt(kind, 1))) + 1;
  QString value = chosen > 0 ? columns.Text(chosen) : QString();
  if (chosen > 0 && columns.Stem(chosen) == "KOLEJ" && !value.isEmpty() && value != kHiddenValue) {
    static const QStringList ofDormitory{ "UL", "ULICE", "CPORI", "PSC", "MESTO" };
    // A dormitory column holds a code, not a part of an address. The stem of column 1 tells which
    // part this item prints, so with "PSC" there the dormitory's own PSC is looked up. Stems
    // outside the list give an empty text and never reach the lookup as a column name.
    value = ofDormitory.contains(columns.Stem(1)) ? GetCodeListColumn("KOLEJ", value, columns.Stem(1)) : QString();
  }
  if (columns.Item.Code == 31) return PostalCodeText(value);
  return columns.Item.Code == 32 && value == kOwnCountry ? QString() : columns.CodeText(value);
}

static QString BankSymbol(const ItemColumns& columns) {
  const QString bank = columns.Named("SBANKA");
  if (bank.isEmpty() || bank == kHiddenValue) return bank;
  const QStringList exception = Settings().ReportAccountException.split('/');  // account, bank, symbol
  // The exception goes before the code list. It applies when both account and bank match, and a
  // setting that does not split into exactly three parts is ignored.
  if (exception.size() == 3 && exception[0] == columns.Named("SUCET") && exception[1] == bank) return exception[2];
  return GetCodeListColumn("BANKA", bank, "VARSYMB");
}

// ---- studies and applications

static QString StateDate(const ItemColumns& columns) {
  const QString date = columns.Named("SDSTAV");
  const bool studies = IsOneOf(GetCharAt(columns.Named("SSTAV"), 1), "DORSV");
  // For these states the present date is printed instead of the stored one, but a hidden date
  // stays hidden.
  return studies && date != kHiddenValue ? DateToText(Clock().date()) : date;
}

// "ke kombinovanému studiu bakalářského studijního programu": the words come in the order of the columns.
static QString AdmissionPhrase(const ItemColumns& columns) {
  static const QHash<QString, QString> kinds{
    { "B", "bakalářského" }, { "D", "doktorského" }, { "M", "magisterského" }, { "N", "navazujícího magisterského" }
  };
  QString phrase = "k";
  for (int i = 0; i < columns.Count(); ++i) {
    const QString code = columns.Text(i);
    if (code == kHiddenValue) return code;
    if (columns.Stem(i) == "DRUH") {
      // Kinds outside the table get their ending by adding "ho" to the name, which fits names in
      // "é": "magisterské" becomes "magisterského".
      phrase += ' ' + (kinds.contains(code) ? kinds[code] : NameOf("DRUH", code) + "ho") + " studijního programu";
    } else if (columns.Stem(i) == "FST") {
      QString form = code == "X" ? QString() : NameOf("FST", code);
      // "k" turns into "ke" before a form in k and before a bare "studiu". The letter goes to the
      // end of the phrase, which is still the lone "k" only while the FST column stands before
      // DRUH.
      if (form.isEmpty() || form.startsWith('k', Qt::CaseInsensitive)) phrase += 'e';
      // "kombinovaná" becomes "kombinované" and, with "mu", "kombinovanému"; "prezenční" needs
      // just the "mu".
      if (form.endsWith(u'á')) form.back() = u'é';
      phrase += (form.isEmpty() ? QString() : ' ' + form + "mu") + " studiu";
    }
  }
  return phrase;
}

static QString ProgrammeColumn(int code) {
  static const std::map<int, QString> single{ { 70, "MINTALENT" }, { 79, "NAZEV" }, { 80, "MINPRIJAT" },
                                              { 89, "ANAZEV" },    { 90, "MAXB" },  { 99, "LATNAZEV" } };
  // Has to come before the ranges below, since codes such as 79, 80 and 99 would otherwise be
  // taken for numbered parts.
  if (single.contains(code)) return single.at(code);
  const char* ofPart = code > 90 ? "MAXB%1" : code > 80 ? "MINB%1" : ExamPartsAreCoded ? "UZKCAST%1" : "UZK%1NAZ";
  // The last digit is the number of the part: 93 gives MAXB3, 84 gives MINB4, and 72 gives
  // UZKCAST2 or UZK2NAZ.
  return QString(ofPart).arg(code % 10);
}

static QString ProgrammeParameter(const ItemColumns& columns) {
  const QString column = ProgrammeColumn(columns.Item.Code);
  const QString value = GetFdoparamColumn(column, { .Faculty = columns.Named("FAK"),
                                                    .Kind = columns.Named("DRUH"),
                                                    .Form = columns.Named("FST"),
                                                    .Field = columns.Named("OBOR") });
  // The UZKCAST columns hold a code that still has to be named; the values of the others are
  // printed as they are.
  return column.startsWith("UZKCAST") ? NameOf("UZKCASTI", value) : value;
}

static QString AttachmentCount(const ItemColumns& columns) {
  const QString application = columns.Named("UIDENT"), year = columns.Named("USKR");
  // Without both keys the item stays blank and nothing is queried, which differs from a count of
  // "0".
  if (application.isEmpty() || year.isEmpty()) return {};
  return Value("select count(*) from UPPRILOHA where UPUIDENT = :ID and UPSKR = :SKR",
               { { "ID", application }, { "SKR", year } }, "Nepodařil se zjistit počet příloh")
      .toString();
}

static QString BoardChair(const ItemColumns& columns) {
  const QString faculty = columns.Named("FAK"), field = columns.Named("OBOR");
  // The hidden mark must not be used as a key, so it is handed on before the lookup.
  if (faculty == kHiddenValue || field == kHiddenValue) return kHiddenValue;
  return GetBoardChairName({ .Faculty = faculty, .Field = field });
}

// ---- examinations and subjects

static int SemesterOf(const ItemColumns& columns) {
  const int digit = GetCharAt(columns.Named("ZNSEM"), 1).digitValue();
  // A missing or unreadable semester counts as the first.
  return digit < 0 ? 1 : digit;
}

static QString CreditResult(const ItemColumns& columns) {
  // ZTYP holds one character for each semester, so the semester is the position to read.
  const QChar type = GetCharAt(columns.Named("ZTYP"), SemesterOf(columns));
  const QChar result = GetCharAt(columns.Named("ZVYSL"), 1);
  if (!IsOneOf(type, "#*QXZ") || !IsOneOf(result, "-1234ABCDEFNPZ")) return {};
  // "-" and "N" are printed as themselves. Other results shrink to P for the types # and Q and to
  // Z for the rest: type * with result 2 gives Z, type # with the same result gives P.
  return columns.CodeText(IsOneOf(result, "-N") ? QString(result) : IsOneOf(type, "#Q") ? "P" : "Z");
}

static QString AttemptResult(const ItemColumns& columns) {
  const int wanted = columns.Item.Code - 10, made = columns.Named("ZPOKUS").toInt();
  // Codes 11 to 13 stand for attempts 1 to 3. With ZPOKUS 3, codes 11 and 12 print the text of "4"
  // and code 13 that of the stored result; with ZPOKUS 1, codes 12 and 13 stay blank.
  return made < wanted ? QString() : columns.CodeText(made == wanted ? columns.Named("ZVYSL").left(1) : "4");
}

static QString GetStudyFaculty(const QString& study) {
  return Value("select SFAK from STUDIUM where SIDENT = :ID", { { "ID", study } }).toString();
}

// Gives the SQL expression for one code. 50 takes the latest filled date, and 55 the ZZUCIT column
// of that same attempt, even if it is empty, because the dates decide. The numbered codes count
// from their base: 52 gives ZKDATUM2, 57 ZKUCIT2 and 63 ZKVYSL3.
static QString AttemptExpression(int code) {
  if (code == 50) return "nvl(ZZDATUM5, nvl(ZZDATUM4, nvl(ZZDATUM3, nvl(ZZDATUM2, ZZDATUM1))))";
  if (code == 55) {
    return "nvl2(ZZDATUM5, ZZUCIT5, nvl2(ZZDATUM4, ZZUCIT4, nvl2(ZZDATUM3, ZZUCIT3, nvl2(ZZDATUM2, ZZUCIT2, ZZUCIT1))))";
  }
  if (code == 60) return "ZZAPVYSL";
  if (code > 60) return QString("ZKVYSL%1").arg(code - 60);
  return code > 55 ? QString("ZKUCIT%1").arg(code - 55) : QString("ZKDATUM%1").arg(code - 50);
}

static QString GetExamAttemptValue(const ItemColumns& columns) {
  static const QString sql = R"(
    select %1 WANTED, SFAK
      from ZKOUS left join STUDIUM on SIDENT = ZIDENT
     where ZIDENT = :ZIDENT and ZPOVINN = :ZPOVINN and ZSKR = :ZSKR and ZSEM = :ZSEM and ZNSEM = :ZNSEM
     order by ZMARX)";
  QVariantMap values;
  for (const char* name : { "ZIDENT", "ZPOVINN", "ZSKR", "ZSEM", "ZNSEM" }) values[name] = columns.Named(name);
  // Only the expression, built from the code number, goes into the statement text; the five keys
  // are bound. The loop returns on its first pass, so with several matching rows the order by
  // ZMARX decides which one counts.
  for (Dataset& row : Rows(sql.arg(AttemptExpression(columns.Item.Code)), values)) {
    const QString value = row["WANTED"].Text();
    // From 55 upwards the values are codes, named for the faculty of the study; below that they
    // are dates and printed directly.
    return columns.Item.Code >= 55 ? columns.CodeText(value, row["SFAK"].Text()) : value;
  }
  return {};
}

static QString OfSubject(const ItemColumns& columns) {
  // The year of the report holds unless a column brings its own. If several columns match, the
  // last one wins, for the year as for the subject.
  QString year = columns.Rows.Year, subject;
  for (int i = 0; i < columns.Count(); ++i) {
    const QString name = columns.Name(i);
    if (name == "ZSKR" || name.startsWith("OSKR")) year = columns.Text(i);
    if (name.endsWith("POVINN") || name.startsWith("OCISPR")) subject = columns.Text(i);
  }
  if (subject.isEmpty()) return {};
  const auto column = [&](const QString& name) { return GetSubjectColumn(name, subject, SubjectYear(year)); };
  const int code = columns.Item.Code;
  if (code == 21) {
    const QChar semester = SemesterOf(columns) == 2 ? '2' : '1';
    return column(QString("VROZSAHPR") + semester) + '/' + column(QString("VROZSAHCV") + semester);
  }
  if (code == 27) return column("VROZSAHROK") + ' ' + GetCodeName("VCEM", column("VVCEM"));
  // 41 to 43 give VTEXT1 to VTEXT3.
  if (code > 40) return column(QString("VTEXT%1").arg(code - 40));
  // Codes 28, 29 and 36 fix the form of the name; 26 leaves it to the mode of the item.
  const int mode = code == 28 ? 1 : code == 29 ? 2 : code == 36 ? 9 : columns.Item.Mode;
  return FormatCodeValue({ .Table = "POVINN", .Code = subject, .Mode = mode, .Year = year });
}

// clang-format off
std::optional<QString> ComposeOfColumns(const ItemColumns& columns) {
  const int code = columns.Item.Code;
  // The single cases go before the ranges below, so 54 is answered here and never reaches
  // GetExamAttemptValue.
  switch (code) {
    case 1: case 6: case 8: case 9: case 17: case 19:
      return Joined(columns);
    case 7:
      return DescribeHistoryChange(GetCharAt(columns.Named("HTYP"), 1), GetCharAt(columns.Named("HPODTYP"), 1),
                                   columns.Named("HINFO"));
    case 10: return CreditResult(columns);
    case 11: case 12: case 13: return AttemptResult(columns);
    case 14: return Total(columns);
    case 15: return BankSymbol(columns);
    case 16: return StateDate(columns);
    case 18: case 25: case 33: return OfTwoAddresses(columns);
    case 20: return LastFilled(columns);
    case 21: case 26: case 27: case 28: case 29: case 36: case 41: case 42: case 43:
      return OfSubject(columns);
    case 22: case 23:
      // Checked here because SemesterOf would turn an empty semester into the first.
      if (columns.Named("ZNSEM").isEmpty()) return QString();
      return GetCharCodeName(columns.Named("ZTYP"), "ZTYP", SemesterOf(columns), code == 23);
    case 24: return AdmissionPhrase(columns);
    case 30: case 31: case 32: return OfChosenAddress(columns);
    case 34: return columns.Named("UPREZKUM") != "A" ? "" : columns.Named("UVPRPREZKUM") == "D" ? "AR" : "ODV";
    case 35: return AttachmentCount(columns);
    case 54:
      // The code to print is the one of the first two columns that is not the study number, so the
      // item may list them either way round.
      return columns.CodeText(columns.Text(columns.Name(0) == "ZIDENT" ? 1 : 0),
                              GetStudyFaculty(columns.Named("ZIDENT")));
    case 251: return BoardChair(columns);
  }
  if (code >= 50 && code <= 64) return GetExamAttemptValue(columns);
  if (code >= 70 && code <= 99) return ProgrammeParameter(columns);
  // No value at all means that the code is not one of these functions, unlike an empty text, which
  // is a result to be printed.
  return {};
}
// clang-format on
