/*
 * Reads dates and sex out of birth numbers, splits, filters and checks parts of addresses, and
 * checks e-mail addresses. The date functions build on BirthNumberToDate, whose invalid date
 * becomes an empty text in the others. CheckCzechAddress reads the fields behind the edits, tests
 * them against two patterns and reports all faults in one message. Apart from constant tables and
 * patterns, nothing is kept between calls.
 */
#include "domain/persons/birth_numbers_and_addresses.h"

#include "common/sql/sql_dialect.h"
#include "common/text/text_file_output.h"
#include "database/routines/birth_numbers.h"
#include "domain/validation/checked_item.h"
#include "domain/validation/email_checks.h"
#include "platform/files/regular_expression.h"
#include "platform/one_of.h"
#include "platform/ui/controls.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// ---- birth numbers

// The month is raised by 50 for women. Since 2004 a day that has run out of numbers has a second series, whose months
// are raised by 20 more.
QDate BirthNumberToDate(const QString& birthNumber) {
  const QDate date = Rc2Dn(birthNumber);
  // True for months 21 to 32 and, less the 50, for 71 to 82. A number beginning 8571 gives 71 % 50
  // = 21 with the year 1985, so it has no valid date; 0471 belongs to 2004 and keeps its own.
  const bool second = birthNumber.mid(2, 2).toInt() % 50 > 20;
  return second && date.year() < 2004 ? QDate() : date;
}

QString SexOfBirthNumber(const QString& birthNumber) {
  const QString month = birthNumber.mid(2, 1);
  // The tens digit of the month suffices: 0 and 1 are men, 5 and 6 women, and the second series
  // adds 2 and 3 for men, 7 and 8 for women. For 0475 the digit is 7, so the result is "2".
  return IsOneOf(month, "5678") ? "2" : IsOneOf(month, "0123") ? "1" : "";
}

QString FormatBirthNumberDate(const QString& birthNumber, const QString& format) {
  return BirthNumberToDate(birthNumber).toString(format);
}
QString BirthNumberToDateText(const QString& birthNumber) { return FormatBirthNumberDate(birthNumber, "dd.MM.yyyy"); }
QString BirthNumberToYear(const QString& birthNumber) { return FormatBirthNumberDate(birthNumber, "yyyy"); }

// ---- addresses

static const QString centralEuropeanLetters =
    "ŠŚŤŽŹŁĄŞŻĽŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖŘŮÚŰÜÝŢšśťžźłąşżľŕáâăäĺćçčéęëěíîďđńňóôőöřůúűüýţ";

StreetAndNumber SplitAddressNumber(const QString& text) {
  // Walks back from the end over digits, blanks, dashes and slashes. "Dlouhá 12/3" splits into
  // "Dlouhá" and "12/3", while "17. listopadu" ends in a letter and stays whole. A tail that
  // starts with a dash or slash is left in the street.
  qsizetype begin = text.size();
  while (begin > 0 && QString(" -/0123456789").contains(text[begin - 1])) --begin;
  const QString number = text.mid(begin).trimmed();
  if (number.isEmpty() || number[0] == '-' || number[0] == '/') return { .Street = text };
  return { .Street = text.left(begin), .Number = number };
}

QString KeepCharsOfClass(const QString& text, CharClass kept) {
  static const QString digits = "0123456789",
                       words = ",-./\\ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyzß" + centralEuropeanLetters;
  static const QMap<CharClass, QString> classes = {
    { CharClass::Names,
      " -." + digits + "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyzěščřžýáíéůúďťľňüöëäĚŠČŘŽÝÁÍÉŮÚĎŤĽŇÜÖËÄ" },
    { CharClass::Digits, digits },
    { CharClass::AddressWords, words },
    { CharClass::AddressLines, " " + digits + words },
    { CharClass::NumberLists, "\",/" + digits },
  };
  // A class missing from the table allows nothing, so the result would be empty.
  const QString allowed = classes.value(kept);
  QString result;
  std::copy_if(text.begin(), text.end(), std::back_inserter(result),
               [&](QChar character) { return allowed.contains(character); });
  return result;
}

static bool IsHouseNumber(const QString& text) {
  // Accepts "12", "12a" and "12/3b"; refuses "012", "12 a" and an empty text.
  static const RegularExpression form("^[1-9][0-9]*[A-Za-z]?([/\\\\][0-9]+[A-Za-z]?)?$", "c");
  return form.Matches(text);
}

static bool IsStreet(const QString& text) {
  static const QString letter = "A-Za-z" + centralEuropeanLetters;
  // "17. listopadu" and "Nám. Míru" pass. "Dlouhá 12" fails because it ends with a digit,
  // "Nám.Míru" because no blank follows the full stop.
  static const RegularExpression form(
      "^(?=[0-9" + letter +
          "])"
          "(?!.*\\.[^ ])"                                     // a blank follows a full stop
          "(?!.*[^ 0-9][0-9])(?!.*[0-9][^.0-9])(?!.*[0-9]$)"  // a number stands alone and ends with a full stop
          "(?!.*[0-9]\\..*[0-9])"                             // there is only one
          "[-. 0-9" +
          letter + "]*([" + letter + "]|[A-Z]\\.)$",
      "c");
  return text.isEmpty() || form.Matches(text);
}

static QString FieldText(const TDBEdit* edit) {
  const Field* field = edit ? edit->BoundField() : nullptr;
  return field ? field->Text() : QString();
}

bool CheckCzechAddress(const CzechAddress& address) {
  if (FieldText(address.Country) != "203" || FieldText(address.Town).isEmpty()) return true;
  // An edit that takes no entry passes, whatever it holds. Street and Number must point to edits
  // here, whereas FieldText accepts a null Country or Town and yields an empty text.
  const bool street = !TakesEntry(*address.Street) || IsStreet(FieldText(address.Street).trimmed()),
             number = !TakesEntry(*address.Number) || IsHouseNumber(FieldText(address.Number).trimmed());
  if (street && number) return true;
  QStringList faults;
  if (!street) faults << "Špatně vyplněná ulice " + address.Label + ".";
  if (!number) faults << "Špatně vyplněné číslo popisné/orientační " + address.Label + ".";
  ShowMsgAndFocus(street ? *address.Number : *address.Street, faults.join("\r\n"));
  return false;
}

bool CheckEmailField(const EmailCheck& check) {
  return CheckByRegexRule({ .Value = check.Text.trimmed(),
                            .Rule = "email",
                            .ShowErrors = check.ShowMessages,
                            .Required = check.Required,
                            .RequiredText = "E-mail musí být vyplněn",
                            .Control = check.Control });
}

QChar GetSubstituteCodeLetter(const QString& installation) {
  const QString university = Settings().UniversityInstallation.left(2);
  return !university.isEmpty() && installation.left(2) == university ? 'X' : 'A';
}

void OpenMailTo(TControl& edit) {
  const QString address = edit.Text().trimmed();
  // An empty address is still required, but it is checked without messages.
  if (CheckEmailField({ .Text = address, .ShowMessages = !address.isEmpty(), .Required = true, .Control = &edit }))
    OpenWithShell("mailto:" + address);
}
