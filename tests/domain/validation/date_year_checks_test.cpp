/*
 * Tests the date and year checks, which read the text of a field, rewrite it in the usual form
 * where it can be read, and then judge it. A fault is shown as a message, or added to a list when
 * Errors is given. The tables set a text, call the check and compare the result, the text left in
 * the field and the message. The test of a bound date also looks at the record behind the field.
 */
#include "domain/validation/date_year_checks.h"

#include <doctest/doctest.h>

#include "entry_form.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

TEST_CASE("checks: a fault is told once, its tab opens, and what was typed stays") {
  TestHouse house;
  EntryForm form;
  // Keys go to the focused field, so its tab must be in front while typing. The tab is then hidden
  // again, to see that the failed check brings it back.
  form.Pages.SetPageIndex(1);
  form.Second.SetFocus();
  Type(" 31.2.2026 ");
  form.Pages.SetPageIndex(0);
  ShownMessages said;
  CHECK_FALSE(CheckDateEdit({ form.Second, "Datum změny" }));
  CHECK(said.Take() == "Datum změny: \nChybně vyplněné datum");
  CHECK(form.Pages.PageIndex() == 1);
  CHECK(form.Second.Focused());
  // Only the spaces around the text are lost; the impossible date stays for the user to correct.
  CHECK(form.Second.Text() == "31.2.2026");
  CHECK(form.Second.Modified());

  QStringList errors;  // bulk work waits for nobody
  // The field still holds 31.2.2026, which is no year. The fault lands in the list, and nothing is
  // shown.
  CHECK_FALSE(CheckAcademicYear({ .Control = form.Second, .Label = "Rok", .Errors = &errors }));
  CHECK(errors == QStringList{ "Rok: Chybně vyplněný akademický rok" });
  CHECK(said.Take() == "");
}

TEST_CASE("checks: dates are written as the programs show them, and kept within their rule") {
  // The clock of this test stands at 21 December 2026, so 21.12. is today and 22.12. the nearest
  // future date.
  TestHouse house({}, "2026-12-21 10:00:00");
  EntryForm form;
  const DateRule withTime{ .Parts = DateParts::DateWithTime }, dateTime{ .Parts = DateParts::DateTime };
  const DateRule notLater{ .After = Future::Refused }, later{ .After = Future::Needed },
      any{ .After = Future::Allowed }, warned{ .After = Future::Allowed, .Warn = true };
  // Written is the text left in the field. It is put in order even when a rule then refuses the
  // date, as 1.1.1850 becomes 01.01.1850, but a text that cannot be read stays, as with hour 25.
  // The default rule drops a typed time and asks about a future date; the rule "later" refuses
  // even today.
  const struct {
    const char* Typed;
    DateRule Rule;
    const char *Answer, *Written, *Said;
    bool Passes;
  } cases[] = {
    { " 1.2.2021 ", {}, "", "01.02.2021", "", true },
    { "1.2.21 14:05", {}, "", "01.02.2021", "", true },
    { "1.2.2021 14:05", dateTime, "", "01.02.2021 14:05:00", "", true },
    { "1.2.2021", withTime, "", "01.02.2021", "D: \nChybně nebo nedostatečně vyplněné datum / čas", false },
    { "1.2.2021 25:05", dateTime, "", "1.2.2021 25:05", "D: \nChybně vyplněné datum", false },
    { "", {}, "", "", "Vyplňte položku: D", false },
    { "21.12.2026", notLater, "", "21.12.2026", "", true },
    { "22.12.2026", notLater, "", "22.12.2026", "D: \nDatum nemůže být větší než dnešní datum", false },
    { "22.12.2026", {}, "Ano", "22.12.2026", "D: zadali jste budoucí datum. Je to v pořádku ?", true },
    { "22.12.2026", {}, "Ne", "22.12.2026", "D: zadali jste budoucí datum. Je to v pořádku ?", false },
    { "22.12.2026", any, "", "22.12.2026", "", true },
    { "22.12.2026", warned, "", "22.12.2026", "Upozornění!\nD: zadali jste budoucí datum.", true },
    { "21.12.2026", later, "", "21.12.2026", "D: \nDatum musí být větší než dnešní datum", false },
    { "1.1.1850", any, "", "01.01.1850", "D: \nPříliš nízké datum", false },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Typed));
    ShownMessages said(*one.Answer ? QStringList{ one.Answer } : QStringList());
    form.First.SetText(one.Typed);
    CHECK(CheckDateEdit({ .Control = form.First, .Label = "D", .Required = true }, one.Rule) == one.Passes);
    CHECK(form.First.Text() == one.Written);
    CHECK(said.Take() == one.Said);
    // A text set by code is not the user's typing, and rewriting it must not mark the field as
    // modified.
    CHECK_FALSE(form.First.Modified());
  }
}

TEST_CASE("checks: a bound date is checked as typed last, and loses its time only while it is edited") {
  TestHouse house("insert into STUDIUM (SIDENT, SDZAPIS) values (901, timestamp '2026-09-01 08:30:00')");
  EntryForm form;
  form.Open(901);
  ShownMessages said;
  // While the record is not being edited, the check passes but must not change it, so 08:30 stays.
  CHECK(CheckDateEdit({ form.EditSDZAPIS, "Zápis" }));
  CHECK(form.Study["SDZAPIS"].Text() == "01.09.2026 08:30:00");
  // In edit mode the same check stores the date alone.
  form.Study.Edit();
  CHECK(CheckDateEdit({ form.EditSDZAPIS, "Zápis" }));
  CHECK(form.Study["SDZAPIS"].Text() == "01.09.2026");

  form.EditSDZAPIS.SetFocus();
  form.EditSDZAPIS.SelectAll();
  Type("5.9.");  // Enter presses the default button without leaving the field
  // The check has to take the text from the field itself, since the user has not left it, and
  // store it in the record.
  CHECK(CheckDateEdit({ form.EditSDZAPIS, "Zápis" }));
  CHECK(form.Study["SDZAPIS"].Text() == "05.09.2026");
  CHECK(form.EditSDZAPIS.Modified());
  form.EditSDZAPIS.SelectAll();
  Type("zítra");
  CHECK_FALSE(CheckDateEdit({ form.EditSDZAPIS, "Zápis" }));
  CHECK(said.Take() == "Zápis: \nChybně vyplněné datum");
  CHECK(form.EditSDZAPIS.Text() == "zítra");
}

TEST_CASE("checks: two dates") {
  TestHouse house;
  EntryForm form;
  const auto with = [&](const char* first, const char* second, const std::function<bool()>& check) {
    form.First.SetText(first);
    form.Second.SetText(second);
    return check();
  };
  const auto order = [&] { return CheckDateOrder({ form.First, "Praxe" }, form.Second); };
  const auto distance = [&] { return CheckDateDistance({ form.First, "Praxe" }, form.Second, 14); };
  // OrEqual lets equal dates pass, while CheckDateOrder wants the first one strictly earlier.
  const auto compare = [&] {
    return CompareDateEdits({ form.First, "datum OD" }, { form.Second, "datum DO" },
                            { .OrEqual = true, .DatePrefix = true });
  };
  ShownMessages said;
  CHECK(with("1.3.2026", "2.3.2026", order));
  // The distance must be more than 14 days: from 1 to 16 March is 15 days and passes, from 1 to 15
  // March is 14 and is refused below.
  CHECK(with("1.3.2026", "16.3.2026", distance));
  CHECK(with("1.3.2026 8:00", "1.3.2026 8:00", compare));
  CHECK(with("", "2.3.1960", compare));  // an empty date comes before all others
  CHECK(said.Take() == "");
  CHECK_FALSE(with("1.3.2026", "1.3.2026", order));
  CHECK(said.Take() == "Praxe: \nDatum \"od\" zadejte menší než \"do\"");
  CHECK_FALSE(with("1.3.2026", "15.3.2026", distance));
  CHECK(said.Take() ==
        "Praxe: \nMezi datem \"od\" a \"do\" musí být odstup minimálně\ntolik dní, kolik je stanovená lhůta (14).");
  CHECK_FALSE(with("2.3.2026", "1.3.2026", compare));
  CHECK(said.Take() == "Datum: datum DO zadejte větší nebo rovno datum: datum OD");
}

TEST_CASE("checks: academic years may have two digits") {
  TestHouse house;
  EntryForm form;
  const CheckedItem item{ .Control = form.First, .Label = "Rok", .Required = true };
  const auto academic = [&] { return CheckAcademicYear(item); };
  const auto near2020 = [&] { return CheckYearNearDate(item, "podle zápisu", QDate(2020, 9, 1)); };
  const auto range = [&] { return CheckAcademicYearRange(item, { .Min = 1930, .Max = 2026, .MaxText = "letos" }); };
  const auto asked = [&] { return CheckYearRange(item, { .Min = 2000, .Max = 2026, .Ask = true }); };
  // Two digits become a year by the rule of the check: CheckAcademicYear turns 30 into 2030 and 31
  // into 1931, while the range from 1930 to 2026 turns 30 into 1930, which fits it. A year near
  // 2020 may differ by one, so 22 is written as 2022 and then refused.
  const struct {
    std::function<bool()> Check;
    const char *Typed, *Written, *Said;
    bool Passes;
  } cases[] = {
    { academic, "21", "2021", "", true },
    { academic, "30", "2030", "", true },
    { academic, "31", "1931", "", true },
    { academic, "1347", "1347", "Rok: \nChybně vyplněný akademický rok", false },
    { academic, "2099", "2099", "", true },
    { academic, "x", "x", "Rok: \nChybně vyplněný akademický rok", false },
    { near2020, "21", "2021", "", true },
    { near2020, "22", "2022", "Rok: \nChybně vyplněný akademický rok podle zápisu (2019 až 2021)", false },
    { range, "30", "1930", "", true },  // here 30 belongs to the last century
    { range, "-5", "-5", "Rok: \nChybně vyplněný akademický rok", false },
    { range, "2027", "2027", "Rok nesmí být větší než letos", false },
    { asked, "1999", "1999", "Rok Opravdu chcete zadat rok : 1999 ?", true },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Typed));
    // Only the last case uses the answer: 1999 lies below Min 2000, and Ask turns the refusal into
    // a question.
    ShownMessages said({ "Ano" });
    form.First.SetText(one.Typed);
    CHECK(one.Check() == one.Passes);
    CHECK(form.First.Text() == one.Written);
    CHECK(said.Take() == one.Said);
  }
}
