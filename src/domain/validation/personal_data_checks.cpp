/*
 * Judges entries of a person's record in their input controls, and in some cases writes back a
 * tidied or missing value. The rules for birth numbers and accounts sit in static functions that
 * only return what they found; the exported functions around them read the control, show the
 * message or question and return whether the entry may stay. CheckForeignPersonId builds on
 * CheckBirthNumber and then compares the result with the person's own birth number. Several rules
 * depend on AtUniversity().
 */
#include "domain/validation/personal_data_checks.h"

#include "common/text/text_functions.h"
#include "domain/codelists/code_list_combos.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Accepts ASCII digits only, unlike QChar::isDigit, which also takes digits of other scripts.
static bool IsDigit(QChar c) { return c >= '0' && c <= '9'; }

// ---- birth numbers

namespace {
// The messages need the name of the item in three Czech cases.
struct ItemName {
  QString Nominative, Genitive, Locative;
};

// Both texts empty means that the number is good. A Fault is final; a Question lets the user
// decide.
struct Finding {
  QString Fault = {};
  QString Question = {};  // the user may keep the number
  bool Remember = false;  // his answer, for the same record
};
}  // namespace

// Nine digits until 1953, later ten that eleven divides. Foreigners may have a substitute code: places 7 and 8 name the
// school, 9 is a letter.
static Finding JudgeBirthNumber(const QString& number, const BirthNumberRules& rules, const ItemName& name,
                                bool required) {
  if (BirthNumberToDate(number).isNull())
    return { "Chybně prvních 6 číslic " + name.Genitive + " (RRMMDD, u žen je MM = měsíc narození + 50)" };
  const int year = number.left(2).toInt();
  // Two digits do not tell the century, so years up to the current one are taken as 20xx. In 2024
  // "45" means 1945 and gets the old rules, while "12" means 2012 and needs ten digits.
  const bool before1954 = year < 54 && year > Clock().date().year() % 100;
  // For the old years ten places are tolerated only at the university and only if the item is not
  // required.
  const int shortest = before1954 ? 9 : 10, longest = before1954 && (required || !AtUniversity()) ? 9 : 10;
  if (number.size() > longest) return { name.Nominative + " je příliš dlouhé" };
  if (number.size() < shortest) return { "Vyplňte celé " + name.Nominative };
  if (IsOneOf(rules.Sex, "12") && SexOfBirthNumber(number) != rules.Sex)
    return { "Nesouhlasí měsíc v " + name.Locative + " s pohlavím" };
  // The length is 9 or 10 by now, so place 9 can be read without a test, but place 10 only after a
  // look at the size.
  if (!std::all_of(number.begin() + 6, number.end(), IsDigit)) {
    if (rules.DigitsOnly) return { name.Nominative + ": " + StdMessage(4) };
    const QChar letter = number[8].toUpper();
    if (letter < 'A' || letter > 'Z') return { "V rodném kódu jsou v 9. pozici přípustná jen písmena bez diakritiky." };
    const bool ofThisSchool =
        number.mid(6, 2) == InstallationCode.left(2) && (number.size() == 9 || IsDigit(number[9]));
    return ofThisSchool
               ? Finding()
               : Finding{
                   .Question =
                       "Umělý kód cizince: 7. a 8. místo číslice (VŠ), 9. místo písmeno, u narozených po 1953 je 10. místo číslice. Chcete nechat jiný kód"
                 };
  }
  // Old numbers have no check digit, and a number already confirmed for this record is not
  // questioned again.
  if (shortest < 10 || (rules.Accepted && *rules.Accepted) || number.toLongLong() % 11 == 0) return {};
  const QString indivisible = name.Nominative + " nevyhovuje dělitelnosti 11.";
  // With the person registry in use an indivisible number is refused outright; elsewhere the user
  // may keep it and his answer is remembered.
  return UsesPersonRegistry ? Finding{ indivisible }
                            : Finding{ .Question = indivisible + "\r\nChcete jej přesto uložit", .Remember = true };
}

bool CheckBirthNumber(const CheckedItem& item, const BirthNumberRules& rules) {
  static const QString foreignId = "\"ID osoby v zemi občanství\"";
  const ItemName name = rules.ForeignId ? ItemName{ foreignId, "položky " + foreignId, "položce " + foreignId }
                                        : ItemName{ "Rodné číslo", "rodného čísla", "rodném čísle" };
  const QString number = TrimEntry(item.Control);
  Settle(item.Control, true);
  if (number.isEmpty() && !item.Required) return true;
  const Finding found = number.isEmpty() ? Finding{ StdMessage(10) + ": " + name.Nominative }
                                         : JudgeBirthNumber(number, rules, name, item.Required);
  if (found.Fault.isEmpty() && found.Question.isEmpty()) return true;
  const bool kept = found.Fault.isEmpty() ? Ask(item, found.Question) : Refuse(item, found.Fault);
  // Only the question about divisibility is remembered, not the one about a substitute code. A
  // "no" is stored too, so the next check asks again.
  if (rules.Accepted && found.Remember) *rules.Accepted = kept;
  return Settle(item.Control, kept);
}

bool CheckForeignPersonId(const CheckedItem& item, const ForeignIdentity& person) {
  const QString number = EnteredText(item.Control);
  if (number.isEmpty() && !item.Required) return true;
  // Only Slovak citizens born since 1993 have one.
  if (person.Citizenship != "703" || BirthNumberToYear(person.BirthNumber) <= "1992")
    return Refuse(item, "Položka \"" + item.Label + "\" musí být prázdná.");
  static const QString name = "\"ID osoby v zemi občanství\"";
  const CheckedItem unique{ .Control = item.Control, .Label = name, .Required = true };
  // The person's own row is excluded, otherwise saving an unchanged record would report a
  // duplicate.
  if (!CheckUniqueValue(unique, { "OSOBA", "OOBCIDOS", { "OIDENT <> :PERSON", { { "PERSON", person.Person } } } }))
    return false;
  if (!CheckDigits({ item.Control, item.Label }) || !CheckBirthNumber(unique, { .Sex = person.Sex, .ForeignId = true }))
    return false;
  if (number == person.BirthNumber)
    return Refuse(item, "Zadané " + name + "\r\nje shodné s \"Rodným číslem\".\r\nNelze použít.");
  // The first six digits hold the birth date and, through the month, the sex, so two numbers of
  // one person cannot differ there.
  return number.left(6) == person.BirthNumber.left(6) ||
         Refuse(item, "Prvních šest číslic položek " + name + "\r\na \"Rodné číslo\" se musí shodovat.");
}

// ---- postcodes, bank accounts, schools

bool CheckPostcode(const CheckedItem& item, const QString& country) {
  QString code = TrimEntry(item.Control);
  if (code.isEmpty()) return Settle(item.Control, !item.Required || RefuseEmpty(item));
  // Only these two countries have the five-digit form. Other codes are checked for permitted
  // characters at the university and pass elsewhere.
  if (country != "203" && country != "703") {
    CheckedItem foreign = item;
    foreign.Label = "Zahraniční kód (" + item.Label + ")";
    return Settle(item.Control,
                  !AtUniversity() || CheckEditChars(foreign, Chars::Ascii | Chars::Digits | Chars::Separators));
  }
  // "110 00" is stored as "11000" before the checks. remove() changes code itself, so the length
  // below is already without spaces.
  WriteEntry(item.Control, code.remove(' '));
  return Settle(item.Control,
                code.size() == 5 ? CheckDigits(item) : Refuse(item, item.Label + ": vyplňte 5 číslic bez mezer"));
}

// What is wrong with "prefix-number"; empty = nothing.
static QString FaultOfAccount(const QString& account, const QString& label) {
  // "19-2000145399" becomes 0000000019 and 2000145399. The number is padded to ten places on its
  // own, otherwise a short one would pull digits of the prefix into its half. Without a dash the
  // prefix is all zeros; a second dash fails as an invalid character.
  const qsizetype dash = account.indexOf('-');
  const QString digits =
      PadLeft(dash < 0 ? account : account.left(dash) + PadLeft(account.mid(dash + 1), 10, '0'), 20, '0');
  if (!std::all_of(digits.begin(), digits.end(), IsDigit)) return "Neplatné znaky v čísle účtu.\r\n\r\n" + label;
  static const int weights[] = { 6, 3, 7, 9, 10, 5, 8, 4, 2, 1 };
  // Both halves use the same weights and each sum must be divisible by 11. For 19-2000145399 the
  // prefix gives 2 + 9 = 11 and the number 12 + 10 + 20 + 40 + 12 + 18 + 9 = 121.
  int prefix = 0, number = 0;
  for (int i = 0; i < 10; ++i) {
    prefix += weights[i] * digits[i].digitValue();
    number += weights[i] * digits[i + 10].digitValue();
  }
  // Padding only ensures at least 20 digits; a longer text is caught here.
  return digits.size() == 20 && prefix % 11 == 0 && number % 11 == 0
             ? QString()
             : "Číslo účtu neprošlo kontrolou správnosti (modulo 11).";
}

bool CheckBankAccount(TControl& control, const QString& label) {
  const QString fault = FaultOfAccount(EnteredText(control), label);
  return fault.isEmpty() || Refuse({ control }, fault);
}

bool IsForeignSchool(const QString& code) { return code.startsWith("999999"); }

bool CheckSchoolCountry(const CheckedItem& country, TEdit& school) {
  const QString code = EnteredText(school), state = TrimEntry(country.Control);
  if (code.isEmpty()) return true;
  // For a foreign school an empty country is questioned only if the school was edited, so old
  // records are not asked about each time.
  if (IsForeignSchool(code))
    return !state.isEmpty() || !school.Modified() ||
           Ask(country, "Není vyplněna položka " + country.Label + ". Je to v pořádku");
  // state keeps the old empty text, so the line below accepts the country just filled in.
  if (state.isEmpty()) WriteEntry(country.Control, "203");
  return state.isEmpty() || state == "203" ||
         Refuse(country, "Jedná-li se o školu v ČR,\r\n" + country.Label + " musí být také ČR!");
}

bool CheckIdCardStateChange(QChar oldState, TComboBox& combo, const QString& label, bool focus) {
  static const QString allowed = "CDFLUV";
  const QString newState = GetComboCode("PRUKST", combo);
  // The test for an empty newState is needed because contains() finds an empty string in any text.
  const bool oldGood = allowed.contains(oldState), newGood = !newState.isEmpty() && allowed.contains(newState);
  if (!AtUniversity() || (oldGood && newGood)) return true;
  // Without focus the check is silent and only the result tells of the refusal.
  if (!focus) return false;
  QStringList names;
  for (const QChar state : allowed) names << "\"" + GetCodeName("PRUKST", state) + "\"";
  LeadTo(combo);
  ShowMsgLarge(label + ": lze nastavit a měnit pouze mezi stavy:" + "\r\n" + names.join("\r\n") + "." + "\r\n" +
               "Původní hodnota \"" + GetCodeName("PRUKST", oldState) + "\"" +
               (oldGood ? "" : " - TENTO STAV NELZE ZMĚNIT") + "\r\n" + "Aktuální hodnota \"" +
               GetCodeName("PRUKST", newState) + "\"" + (newGood ? "" : " - TENTO STAV NELZE POUŽÍT"));
  return false;
}
