/*
 * Converts between texts and dates kept as a day number and a second of the day, where day 0 is 1
 * January of year 1. ReadFormat splits a format model into items, which ItemsOf keeps for the next
 * call; FormatDate writes a date item by item, and DateReader uses up a text in the same way.
 * DatabaseDate::Of and Calendar translate between day numbers and the calendar. The stored form
 * has its own direct reader and writer, without a format. Bad input ends in Oracle's error
 * numbers, except in ReadStoredDate, which answers with nothing.
 */
#include "platform/sql/date_formats.h"

#include "platform/sql/ora_errors.h"

namespace {

// Rows are picked by int(DateLanguage), so their order has to be that of the enum. The names are
// in lower case because texts are lowered before they are compared.
const std::string_view months[][12] = { { "leden", "únor", "březen", "duben", "květen", "červen", "červenec", "srpen",
                                          "září", "říjen", "listopad", "prosinec" },
                                        { "january", "february", "march", "april", "may", "june", "july", "august",
                                          "september", "october", "november", "december" } };
const std::string_view shortMonths[][12] = {
  { "led", "úno", "bře", "dub", "kvě", "čvn", "čvc", "srp", "zář", "říj", "lis", "pro" },
  { "jan", "feb", "mar", "apr", "may", "jun", "jul", "aug", "sep", "oct", "nov", "dec" }
};
// Weeks begin with Monday, as the index is DayOfWeek().
const std::string_view days[][7] = { { "pondělí", "úterý", "středa", "čtvrtek", "pátek", "sobota", "neděle" },
                                     { "monday", "tuesday", "wednesday", "thursday", "friday", "saturday", "sunday" } };
const std::string_view shortDays[][7] = { { "po", "út", "st", "čt", "pá", "so", "ne" },
                                          { "mon", "tue", "wed", "thu", "fri", "sat", "sun" } };
const std::string_view romans[] = { "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX", "X", "XI", "XII" };

// The elements of a format model, longer ones before their beginnings.
enum Element {
  Literal,
  YYYY,
  RRRR,
  IYYY,
  MONTH,
  SSSSS,
  HH24,
  HH12,
  MON,
  DDD,
  DAY,
  YYY,
  AM,
  PM,
  CC,
  DD,
  DY,
  FM,
  FX,
  FF,
  HH,
  IW,
  MI,
  MM,
  RM,
  RR,
  SS,
  WW,
  YY,
  D,
  J,
  Q,
  W,
  Y
};
// ReadFormat takes the first name that fits, so MONTH has to stand before MON, and DDD before DD
// and D. SYYYY shares its element with YYYY; only the length of the written text tells them apart.
const struct {
  std::string_view Name;
  Element What;
  int Digits;  // at most so many are read
} elements[] = { { "SYYYY", YYYY, 4 }, { "MONTH", MONTH, 0 }, { "SSSSS", SSSSS, 5 }, { "YYYY", YYYY, 4 },
                 { "RRRR", RRRR, 4 },  { "IYYY", IYYY, 4 },   { "HH24", HH24, 2 },   { "HH12", HH12, 2 },
                 { "A.M.", AM, 0 },    { "P.M.", PM, 0 },     { "MON", MON, 0 },     { "DDD", DDD, 3 },
                 { "DAY", DAY, 0 },    { "YYY", YYY, 3 },     { "AM", AM, 0 },       { "PM", PM, 0 },
                 { "CC", CC, 0 },      { "DD", DD, 2 },       { "DY", DY, 0 },       { "FM", FM, 0 },
                 { "FX", FX, 0 },      { "FF", FF, 9 },       { "HH", HH, 2 },       { "IW", IW, 2 },
                 { "MI", MI, 2 },      { "MM", MM, 2 },       { "RM", RM, 0 },       { "RR", RR, 2 },
                 { "SS", SS, 2 },      { "WW", WW, 2 },       { "YY", YY, 2 },       { "D", D, 1 },
                 { "J", J, 7 },        { "Q", Q, 1 },         { "W", W, 1 },         { "Y", Y, 1 } };

struct FormatItem {
  Element What;
  int Digits;
  std::string Text;  // a literal, or the element as written: its case is that of the names
};

// Only the text is raised to capitals; the second argument must already be in capitals.
bool StartsWith(std::string_view text, std::string_view upper) {
  return text.size() >= upper.size() && std::equal(upper.begin(), upper.end(), text.begin(),
                                                   [](char a, char b) { return a == std::toupper(uchar(b)); });
}

std::vector<FormatItem> ReadFormat(std::string_view format) {
  std::vector<FormatItem> items;
  const auto literal = [&](std::string_view text) {
    // Neighbouring literals grow into one item.
    if (items.empty() || items.back().What != Literal) items.push_back({ Literal, 0, {} });
    items.back().Text += text;
  };
  while (!format.empty()) {
    if (format.front() == '"') {
      // Without a closing quote the rest of the format is the literal.
      const size_t end = std::min(format.find('"', 1), format.size());
      literal(format.substr(1, end - 1));
      format.remove_prefix(std::min(end + 1, format.size()));
      continue;
    }
    if (!std::isalnum(uchar(format.front()))) {
      literal(format.substr(0, 1));
      format.remove_prefix(1);
      continue;
    }
    const auto* found = std::find_if(std::begin(elements), std::end(elements),
                                     [&](const auto& element) { return StartsWith(format, element.Name); });
    // A letter or digit outside quotes must begin an element.
    if (found == std::end(elements)) ThrowOra(1821);
    items.push_back({ found->What, found->Digits, std::string(format.substr(0, found->Name.size())) });
    format.remove_prefix(found->Name.size());
    // The digit of FF3 is dropped, so it means the same as FF.
    if (found->What == FF && !format.empty() && std::isdigit(uchar(format.front()))) format.remove_prefix(1);
  }
  return items;
}

// Statements use one format for all their rows.
const std::vector<FormatItem>& ItemsOf(std::string_view format) {
  static thread_local std::string last;
  static thread_local std::vector<FormatItem> items;
  if (last != format) {
    last.clear();
    items = ReadFormat(format);
    last = format;
  }
  return items;
}

int IsoWeek(const DatabaseDate& date, int& year) {
  // An ISO week belongs to the year of its Thursday. For Friday 1 January 2021 that is 31 December
  // 2020, day 365 counted from 0, so the answer is week 53 and year 2020.
  const DatabaseDate thursday{ date.Day - date.DayOfWeek() + 3, 0 };
  year = thursday.Calendar().Year;
  return (thursday.Day - DatabaseDate::Of(year, 1, 1).Day) / 7 + 1;
}

std::string Name(std::string_view name, const std::string& written, bool padded, const std::string_view* all,
                 int count) {
  QString text = QString::fromUtf8(name.data(), qsizetype(name.size()));
  // The first two letters of the written element set the case: MONTH gives capitals, Month one
  // capital, month none.
  if (written.size() > 1 && std::isupper(uchar(written[0])) && std::isupper(uchar(written[1]))) {
    text = text.toUpper();
  } else if (std::isupper(uchar(written[0]))) {
    text[0] = text[0].toUpper();
  }
  // Padding goes to the longest name of the list, counted in characters and not in bytes: "září"
  // gets four blanks to reach the eight of "červenec".
  qsizetype width = 0;
  if (padded) {
    for (int i = 0; i < count; ++i)
      width = std::max(width, QString::fromUtf8(all[i].data(), qsizetype(all[i].size())).size());
  }
  return text.leftJustified(width).toStdString();
}

// What a format reads out of a text.
class DateReader {
 public:
  DateReader(std::string_view text, DateLanguage language) : text_(text), language_(int(language)) { SkipBlanks(); }

  DatabaseDate Read(const std::vector<FormatItem>& items, const DatabaseDate& today) {
    const DatabaseDate::Parts now = today.Calendar();
    // A year or month that the format does not name is today's, while the day stays 1. "10:30"
    // with HH24:MI is therefore on the first of this month.
    year_ = now.Year;
    month_ = now.Month;
    bool dateMissing = false;
    for (const FormatItem& item : items) {
      if (item.What == FM || item.What == FX) continue;
      if (text_.empty()) {
        // A text may end before the time, which then stays at midnight, but not before a part of
        // the date.
        dateMissing |= item.What != Literal && !IsTime(item.What);
      } else {
        Take(item);
      }
    }
    if (dateMissing) ThrowOra(1840);
    SkipBlanks();
    if (!text_.empty()) ThrowOra(1830);
    // Done after all items, as the mark may stand before or after the hour. 3 PM becomes 15, 12 PM
    // stays 12 and 12 AM becomes 0.
    if (isAfternoon_ && hour_ < 12) hour_ += 12;
    if (isMorning_ && hour_ == 12) hour_ = 0;
    // SSSSS outranks hours, minutes and seconds.
    const int second = second_ >= 0 ? second_ : hour_ * 3600 + minute_ * 60 + seconds_;
    // A Julian day outranks all other parts of the date; 1721426 is the Julian number of day 0.
    if (julian_) return { *julian_ - 1721426, second };
    if (year_ < 1 || year_ > 9999) ThrowOra(1841);
    // The day of the year outranks month and day: 60 in 2024 is 29 February.
    if (dayOfYear_) return { DatabaseDate::Of(year_, 1, 1).Day + dayOfYear_ - 1, second };
    // Of does not check its arguments, so this must come first; DaysInMonth in turn needs a valid
    // month.
    if (month_ < 1 || month_ > 12) ThrowOra(1843);
    if (day_ < 1 || day_ > 31) ThrowOra(1847);
    if (day_ > DaysInMonth(year_, month_)) ThrowOra(1839);
    return DatabaseDate::Of(year_, month_, day_, second);
  }

 private:
  static bool IsTime(Element what) {
    return what == HH || what == HH12 || what == HH24 || what == MI || what == SS || what == SSSSS || what == FF ||
           what == AM || what == PM;
  }
  void SkipBlanks() {
    while (!text_.empty() && std::isspace(uchar(text_.front()))) text_.remove_prefix(1);
  }
  // Stops at the first character that is no digit, so DD reads "5" from "5.3." and "05" from
  // "0503". At least one digit is required. No caller asks for more than nine, which fit an int.
  int Digits(int most, int* count = nullptr) {
    SkipBlanks();
    int number = 0, read = 0;
    for (; read < most && !text_.empty() && std::isdigit(uchar(text_.front())); ++read) {
      number = number * 10 + (text_.front() - '0');
      text_.remove_prefix(1);
    }
    if (!read) ThrowOra(1858);
    if (count) *count = read;
    return number;
  }
  int Within(int number, int low, int high, int error) {
    if (number < low || number > high) ThrowOra(error);
    return number;
  }
  int MonthName() {
    const QString rest = QString::fromUtf8(text_.data(), qsizetype(text_.size())).toLower();
    // Full names are tried before short ones; otherwise "březen" would be read as "bře" and leave
    // "zen" behind. The chosen language comes first, but both languages are understood.
    for (const auto* names :
         { months[language_], months[0], months[1], shortMonths[language_], shortMonths[0], shortMonths[1] }) {
      int best = -1;  // "červenec" begins with "červen"
      for (int i = 0; i < 12; ++i) {
        if (rest.startsWith(QString::fromUtf8(names[i].data(), qsizetype(names[i].size()))) &&
            (best < 0 || names[i].size() > names[best].size()))
          best = i;
      }
      if (best < 0) continue;
      // The length is that of the lowered name. This fits the text as written because capital and
      // small letters of these names take equally many bytes.
      text_.remove_prefix(names[best].size());
      return best + 1;
    }
    ThrowOra(1843);
  }
  // 49 becomes 2049 and 50 becomes 1950.
  static int FullYear(int year) { return year + (year < 50 ? 2000 : 1900); }

  void Take(const FormatItem& item) {
    int digits = 0;
    switch (item.What) {
      case Literal:  // other punctuation will do, or none between digits
        for (const char c : item.Text) {
          if (text_.empty()) break;
          // Letters, digits and characters beyond ASCII must stand in the text exactly as in the
          // format, case included.
          if (std::isalnum(uchar(c)) || uchar(c) > 127) {
            if (text_.front() != c) ThrowOra(1861);
            text_.remove_prefix(1);
          } else if (!std::isalnum(uchar(text_.front())) && uchar(text_.front()) < 128) {
            text_.remove_prefix(1);
          }
        }
        return;
      case YYYY:
      case IYYY:
        year_ = Digits(item.Digits);
        return;
      case RRRR:
      case RR:
        year_ = Digits(item.Digits, &digits);
        // Only one or two digits are completed: "24" is 2024, but "0024" stays the year 24.
        if (digits < 3) year_ = FullYear(year_);
        return;
      case YYY:
        year_ = year_ / 1000 * 1000 + Digits(3);
        return;
      case YY:
        // The century comes from the year so far, at first today's: in 2024 "99" means 2099 here,
        // but 1999 with RR.
        year_ = year_ / 100 * 100 + Digits(2);
        return;
      case Y:
        year_ = year_ / 10 * 10 + Digits(1);
        return;
      case MM:
        month_ = !text_.empty() && (std::isalpha(uchar(text_.front())) || uchar(text_.front()) > 127) ? MonthName()
                                                                                                      : Digits(2);
        return;
      case MONTH:
      case MON:
        month_ = MonthName();
        return;
      case RM: {
        // The whole run of Roman digits has to be one numeral. A mere comparison of beginnings
        // would find "V" in "VIII".
        const size_t length = std::min(text_.find_first_not_of("IVXivx"), text_.size());
        const auto* found = std::find_if(std::begin(romans), std::end(romans), [&](std::string_view roman) {
          return roman.size() == length && StartsWith(text_, roman);
        });
        if (found == std::end(romans)) ThrowOra(1843);
        month_ = int(found - romans) + 1;
        text_.remove_prefix(length);
        return;
      }
      case DD:
        day_ = Digits(2);
        return;
      case DDD:
        dayOfYear_ = Within(Digits(3), 1, 366, 1848);
        return;
      case HH24:
        hour_ = Within(Digits(2), 0, 23, 1850);
        return;
      case HH:
      case HH12:
        hour_ = Within(Digits(2), 1, 12, 1849);
        return;
      case MI:
        minute_ = Within(Digits(2), 0, 59, 1851);
        return;
      case SS:
        seconds_ = Within(Digits(2), 0, 59, 1852);
        return;
      case SSSSS:
        second_ = Within(Digits(5), 0, 86399, 1853);
        return;
      case FF:
        // Read past and dropped, since a date holds whole seconds.
        Digits(9);
        return;
      case AM:
      case PM: {
        const std::string_view rest = text_.substr(0, 2);
        isAfternoon_ = StartsWith(rest, "P");
        isMorning_ = StartsWith(rest, "A");
        if (!isAfternoon_ && !isMorning_) ThrowOra(1855);
        // The first letter has decided; what is removed is as long as the element in the format,
        // four characters for A.M. and two for AM.
        text_.remove_prefix(std::min(item.Text.size(), text_.size()));
        return;
      }
      case J:
        julian_ = Within(Digits(7), 1721426, 5373484, 1854);
        return;
      case DAY:
      case DY:  // does not decide anything
        // Bytes above 127 belong to letters such as "ú" and "ř", so a Czech name is skipped as a
        // whole.
        while (!text_.empty() && (std::isalpha(uchar(text_.front())) || uchar(text_.front()) > 127))
          text_.remove_prefix(1);
        return;
      // CC, Q, D, W, WW and IW can be written but not read.
      default:
        ThrowOra(1820);
    }
  }

  std::string_view text_;
  // A second_ of -1 and a dayOfYear_ of 0 mean that the text gave none.
  int language_, year_ = 1, month_ = 1, day_ = 1, hour_ = 0, minute_ = 0, seconds_ = 0, second_ = -1, dayOfYear_ = 0;
  std::optional<int> julian_;
  bool isAfternoon_ = false, isMorning_ = false;
};

}  // namespace

DatabaseDate DatabaseDate::Of(int year, int month, int day, int second) {
  // Years begin with March, so that the leap day is the last one.
  const int y = month > 2 ? year : year - 1, m = month > 2 ? month - 3 : month + 9;
  // The term with 153 counts the days before month m, with March as 0: 31 for April, 61 for May.
  // Taking off 307 makes 1 January of year 1 day 0. For 1 March 2024 the sum is 739251 + 0 + 1 -
  // 307 = 738945.
  return { y * 365 + y / 4 - y / 100 + y / 400 + (m * 153 + 2) / 5 + day - 307, second };
}

// The reverse of Of. Day must not be below -306, or the divisions would round the wrong way.
DatabaseDate::Parts DatabaseDate::Calendar() const {
  const int shifted = Day + 306;  // since 01.03.0000
  // The calendar repeats after 400 years, which have 146097 days. Day 738945 is shifted to 739251,
  // which gives era 5 and 8766 days within it.
  const int era = shifted / 146097, ofEra = shifted % 146097;
  // Leap days are taken out first, so that the division by 365 is exact: (8766 - 6) / 365 = 24. No
  // day is left over, so m is 0 and the date is 1 March 2024.
  const int yearOfEra = (ofEra - ofEra / 1460 + ofEra / 36524 - ofEra / 146096) / 365;
  const int ofYear = ofEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
  const int m = (5 * ofYear + 2) / 153;
  const int month = m < 10 ? m + 3 : m - 9;
  // January and February close a year that began in March, so they belong to the next calendar
  // year.
  return { yearOfEra + era * 400 + (month <= 2), month, ofYear - (153 * m + 2) / 5 + 1 };
}

int DaysInMonth(int year, int month) {
  if (month == 2) return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0) ? 29 : 28;
  return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

// Answers 0 for Monday to 6 for Sunday. Full and short names of both languages are known, but the
// name must match as a whole, apart from case and outer blanks.
int DayOfWeekByName(std::string_view name) {
  const std::string lower = QString::fromUtf8(name.data(), qsizetype(name.size())).trimmed().toLower().toStdString();
  for (const auto* names : { days[0], days[1], shortDays[0], shortDays[1] }) {
    if (const auto* found = std::find(names, names + 7, lower); found != names + 7) return int(found - names);
  }
  ThrowOra(1846);
}

DatabaseDate AddMonths(const DatabaseDate& date, qint64 months) {
  const auto [year, month, day] = date.Calendar();
  // Months are counted from January of year 0. The limit prevents an overflow and changes no
  // result: from any valid date, 200000 months lead outside the range checked below.
  const qint64 count = year * 12 + month - 1 + std::clamp<qint64>(months, -200000, 200000);
  if (count < 12 || count >= 120000) ThrowOra(1841);
  const int newYear = int(count / 12), newMonth = int(count % 12) + 1, last = DaysInMonth(newYear, newMonth);
  // The last day of a month goes to the last day of the other: 28 February 2023 plus one month is
  // 31 March. Other days are only cut to fit, so 30 January 2023 becomes 28 February.
  return DatabaseDate::Of(newYear, newMonth, day == DaysInMonth(year, month) ? last : std::min(day, last), date.Second);
}

std::optional<DatabaseDate> ReadStoredDate(std::string_view text) {
  // The length is tested first, so the fixed positions may be read without further checks.
  if (text.size() != 19 || text[4] != '-' || text[7] != '-' || text[10] != ' ' || text[13] != ':' || text[16] != ':')
    return {};
  const auto number = [&](int from, int count) {
    int value = 0;
    for (int i = from; i < from + count; ++i)
      value = text[i] >= '0' && text[i] <= '9' ? value * 10 + text[i] - '0' : -100000;
    return value;
  };
  const int year = number(0, 4), month = number(5, 2), day = number(8, 2), hour = number(11, 2), minute = number(14, 2),
            second = number(17, 2);
  if (year < 1 || month < 1 || month > 12 || day < 1 || day > DaysInMonth(year, month)) return {};
  if (hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59) return {};
  return DatabaseDate::Of(year, month, day, hour * 3600 + minute * 60 + second);
}

std::string StoredDate(const DatabaseDate& date) {
  // Day 3652058 is 31 December 9999, so the year always fits its four places.
  if (date.Day < 0 || date.Day > 3652058) ThrowOra(1841);
  std::string text = "0000-00-00 00:00:00";
  const auto write = [&](int at, int count, int value) {
    // Filled from the last digit backwards; the zeros of the pattern are overwritten as well.
    for (int i = at + count - 1; i >= at; --i, value /= 10) text[i] = char('0' + value % 10);
  };
  const auto [year, month, day] = date.Calendar();
  write(0, 4, year);
  write(5, 2, month);
  write(8, 2, day);
  write(11, 2, date.Second / 3600);
  write(14, 2, date.Second / 60 % 60);
  write(17, 2, date.Second % 60);
  return text;
}

std::string FormatDate(const DatabaseDate& date, std::string_view format, DateLanguage language) {
  const auto [year, month, day] = date.Calendar();
  const int hour = date.Second / 3600, ofYear = date.Day - DatabaseDate::Of(year, 1, 1).Day;
  int isoYear = 0;
  bool isFilled = true;
  std::string text;
  // Pads with zeros up to the given digits unless FM has switched filling off. Longer numbers are
  // not cut.
  const auto number = [&](int value, int digits) {
    const std::string plain = std::to_string(value);
    if (isFilled && int(plain.size()) < digits) text.append(size_t(digits) - plain.size(), '0');
    text += plain;
  };
  for (const FormatItem& item : ItemsOf(format)) {
    switch (item.What) {
      case Literal:
        text += item.Text;
        break;
      case YYYY:
        // Only SYYYY has five characters; the blank takes the place of a sign.
        if (item.Text.size() == 5) text += ' ';
        [[fallthrough]];
      case RRRR:
        number(year, 4);
        break;
      case IYYY:
        IsoWeek(date, isoYear);
        number(isoYear, 4);
        break;
      case YYY:
        number(year % 1000, 3);
        break;
      case YY:
      case RR:
        number(year % 100, 2);
        break;
      case Y:
        number(year % 10, 1);
        break;
      case CC:
        // A century ends with its round year: 2000 gives 20 and 2001 gives 21.
        number((year + 99) / 100, 2);
        break;
      case Q:
        number((month + 2) / 3, 1);
        break;
      case MM:
        number(month, 2);
        break;
      case MONTH:
        text += Name(months[int(language)][month - 1], item.Text, isFilled, months[int(language)], 12);
        break;
      case MON:
        text += Name(shortMonths[int(language)][month - 1], item.Text, false, nullptr, 0);
        break;
      case RM:
        // The longest numeral, VIII, sets the width of four.
        text += Name(romans[month - 1], item.Text, false, nullptr, 0)
                    .append(isFilled ? 4 - romans[month - 1].size() : 0, ' ');
        break;
      case IW:
        number(IsoWeek(date, isoYear), 2);
        break;
      case WW:
        // Unlike ISO weeks, these start on 1 January, whatever weekday that is.
        number(ofYear / 7 + 1, 2);
        break;
      case W:
        number((day - 1) / 7 + 1, 1);
        break;
      case DDD:
        number(ofYear + 1, 3);
        break;
      case DD:
        number(day, 2);
        break;
      case D:
        number(date.DayOfWeek() + 1, 1);
        break;
      case DAY:
        text += Name(days[int(language)][date.DayOfWeek()], item.Text, isFilled, days[int(language)], 7);
        break;
      case DY:
        text += Name(shortDays[int(language)][date.DayOfWeek()], item.Text, false, nullptr, 0);
        break;
      case HH24:
        number(hour, 2);
        break;
      case HH:
      case HH12:
        // Hour 0 gives 12, 12 stays 12 and 13 gives 1.
        number((hour + 11) % 12 + 1, 2);
        break;
      case MI:
        number(date.Second / 60 % 60, 2);
        break;
      case SS:
        number(date.Second % 60, 2);
        break;
      case SSSSS:
        number(date.Second, 5);
        break;
      case FF:
        text += "000";
        break;
      case J:
        number(date.Day + 1721426, 7);
        break;
      case AM:
      case PM:
        // The hour decides, not which of the two the format names; the format gives only the case.
        text += Name(hour < 12 ? "am" : "pm", item.Text, false, nullptr, 0);
        break;
      case FM:
        // Each FM turns filling over for the items after it, so a second one brings it back.
        isFilled = !isFilled;
        break;
      case FX:
        break;
    }
  }
  return text;
}

DatabaseDate ParseDate(std::string_view text, std::string_view format, const DatabaseDate& today,
                       DateLanguage language) {
  return DateReader(text, language).Read(ItemsOf(format), today);
}

DatabaseDate ParseDate(std::string_view text) {
  // The stored form is tried first. Everything else is read as a Czech date whose time may be
  // missing: "1.2.24" is midnight of 1 February 2024. The empty date for today does not show
  // through, since this format demands day, month and year.
  if (const auto stored = ReadStoredDate(text)) return *stored;
  return DateReader(text, DateLanguage::Czech).Read(ItemsOf("DD.MM.RRRR HH24:MI:SS"), {});
}
