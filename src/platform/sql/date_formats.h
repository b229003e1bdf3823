// Dates of the database: calendar arithmetic, and Oracle's format models in both directions. The functions of the
// dialect use it, and whoever turns a user's text into a date for a statement.
#pragma once

struct DatabaseDate {
  int Day = 0;     // days since 01.01.0001
  int Second = 0;  // of the day

  static DatabaseDate Of(int year, int month, int day, int second = 0);  // the parts must be valid
  struct Parts {
    int Year, Month, Day;
  };
  Parts Calendar() const;
  int DayOfWeek() const { return Day % 7; }  // 0 = Monday
  auto operator<=>(const DatabaseDate&) const = default;
};

int DaysInMonth(int year, int month);
int DayOfWeekByName(std::string_view name);  // 0 = Monday, Czech or English, also shortened; ORA-01846
DatabaseDate AddMonths(const DatabaseDate& date, qint64 months);  // the last day of a month stays the last

// The stored form, "YYYY-MM-DD HH:MM:SS". Writing throws ORA-01841 outside the years 1 to 9999.
std::optional<DatabaseDate> ReadStoredDate(std::string_view text);
std::string StoredDate(const DatabaseDate& date);

enum class DateLanguage { Czech, English };

std::string FormatDate(const DatabaseDate& date, std::string_view format, DateLanguage language = DateLanguage::Czech);

// Throws what Oracle does (ORA-01843 not a valid month …). Missing parts come from `today`.
DatabaseDate ParseDate(std::string_view text, std::string_view format, const DatabaseDate& today,
                       DateLanguage language = DateLanguage::Czech);

// A text where a date is expected and no format is given: "1.2.2024", with a time if there is one, or the stored form.
DatabaseDate ParseDate(std::string_view text);
