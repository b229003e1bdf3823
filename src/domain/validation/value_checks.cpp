/*
 * Checks what was typed or chosen in a control, and some plain texts, before the value is saved or
 * used. Most checks read the entry, let an empty one pass unless it is required, and return the
 * result of Refuse when there is a fault. The stricter ones build on the simpler: ranges first ask
 * for digits, and special codes go through the general code check. Codes, subjects and unique
 * values are looked up in the database, where a count without a value means that the statement
 * failed.
 */
#include "domain/validation/value_checks.h"

#include "common/feature_switches.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/date_year_checks.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// The wrong characters, by the database's rules.
static QString CheckAllowedLetters(const QString& text, bool digits, const QString& alsoAllowed) {
  // The procedure gets the digits as a number, 1 or 0, and gives its answer back in the output
  // parameter RESULT.
  ParamList params{ { .Name = "VSTUP", .Value = text },
                    { .Name = "CISLO", .Value = int(digits) },
                    { .Name = "DALSI", .Value = alsoAllowed },
                    { .Name = "RESULT", .Direction = ParamDirection::Out } };
  try {
    MainSession().Call("STDOWNER.CHECK_LETTERS", params);
  } catch (const Error& error) {
    // After the message the empty result reads as "no wrong characters" in FaultOfChars.
    ShowMsg("Chyba při kontrole povolených znaků: " + error.Text);
    return {};
  }
  return params["RESULT"].Value.toString();
}

// Code lists come from the table of kinds; the other known kinds have a check of their own. Each
// known kind requires a value, so an empty one is refused, while an unknown kind passes even when
// empty.
bool ValidateByFieldKind(TControl& control, QChar kind, const QString& parameter) {
  struct CodeOfKind {
    const char *Table, *Label;
    bool OfFaculty;
  };
  static const std::map<QChar, CodeOfKind> codes = { { 'E', { "ETAPA", "etapa", false } },
                                                     { 'K', { "KATEDRA", "půlobor", false } },
                                                     { 'O', { "NOBOR", "obor SIMS", false } },
                                                     { 'S', { "ZAM", "učitel", true } },
                                                     { 'U', { "USTAV", "ústav", true } } };
  if (const auto code = codes.find(kind); code != codes.end()) {
    const CodeOfKind& list = code->second;
    // A list that is not kept by faculty gets an empty faculty, which means codes of any.
    return CheckCode({ .Control = control, .Label = list.Label, .Required = true },
                     { .Table = list.Table, .Faculty = list.OfFaculty ? CurrentFaculty : QString() });
  }
  if (kind == 'N') return CheckDigits({ .Control = control, .Required = true });
  // A parameter that is not a number gives the year 0.
  if (kind == 'P')
    return CheckCourseCode({ .Control = control, .Label = "malá skupina", .Required = true }, 'S',
                           parameter.trimmed().toInt());
  if (kind == 'R') return CheckAcademicYear({ .Control = control, .Label = "rok", .Required = true });
  return true;
}

// ---- numbers

static bool IsDigits(const QString& text) {
  // An empty text counts as digits, so callers that need a number test for emptiness themselves.
  // The range '0' to '9' also keeps out digits of other scripts, which QChar::isDigit would
  // accept.
  return std::all_of(text.begin(), text.end(), [](QChar c) { return c >= '0' && c <= '9'; });
}

bool CheckDigits(const CheckedItem& item, bool allowMinus) {
  QString text = TrimEntry(item.Control);
  if (text.isEmpty() && !item.Required) return true;
  // Blanks after the sign are dropped as well: "- 12" leaves "12" and passes, a lone "-" leaves
  // nothing and is refused.
  if (allowMinus && text.startsWith('-')) text = text.mid(1).trimmed();
  return (!text.isEmpty() && IsDigits(text)) || Refuse(item, FaultText(4, item));
}

static bool RefuseRange(const CheckedItem& item, int min, int max, const QString& suffix = {}) {
  // The suffix follows the upper limit directly, so it must bring its own leading blank.
  return Refuse(item, QString("%1 zadejte v rozsahu %2 až %3%4").arg(item.Label).arg(min).arg(max).arg(suffix));
}

// CheckDigits refuses a minus, so this suits limits from zero up; CheckIntValueRange takes
// negative numbers.
bool CheckIntRange(const CheckedItem& item, int min, int max, const QString& suffix) {
  if (!CheckDigits(item)) return false;
  const QString text = EnteredText(item.Control);
  bool fits = false;  // a number may have any length
  const int number = text.toInt(&fits);
  // An empty text here is an optional one, as CheckDigits has refused the required. For 1 to 5
  // both "7" and "99999999999" get the range message, the second because toInt fails.
  return text.isEmpty() || (fits && number >= min && number <= max) || RefuseRange(item, min, max, suffix);
}

bool CheckIntValueRange(const CheckedItem& item, int min, int max) {
  const QString text = TrimEntry(item.Control);
  if (text.isEmpty() && !item.Required) return true;
  bool whole = false;
  // toInt takes a sign. A number too long for int fails here and gets the message of a wrong
  // number, not that of the range.
  const int number = text.toInt(&whole);
  if (!whole) return Refuse(item, FaultText(4, item));
  return (number >= min && number <= max) || RefuseRange(item, min, max);
}

bool CheckIntOrder(const CheckedItem& first, const CheckedItem& second, bool quoteLabels) {
  if (!CheckDigits(first) || !CheckDigits(second)) return false;
  const QString a = EnteredText(first.Control), b = EnteredText(second.Control);
  // Compared as long long, so numbers beyond int still work. Equal numbers pass, and so does a
  // pair with one side empty; 5 and 3 are refused at the first item.
  if (a.isEmpty() || b.isEmpty() || b.toLongLong() >= a.toLongLong()) return true;
  const QString quote = quoteLabels ? "\"" : "";
  return Refuse(first, quote + second.Label + quote + " musí být rovno nebo větší než " + quote + first.Label + quote +
                           ".\r\nOpravte jednu z těchto položek");
}

// Takes a comma or a point, at most one, and no sign. "3,5" becomes "35" and passes; "1.2.3"
// becomes "12.3" and fails; a lone "," leaves nothing and fails.
bool CheckRealNumber(const CheckedItem& item) {
  const QString text = TrimEntry(item.Control);
  if (text.isEmpty() && !item.Required) return true;
  QString digits = text;
  digits.replace(',', '.');
  const qsizetype mark = digits.indexOf('.');
  // Just the first mark is taken out, so a second one fails the test for digits.
  if (mark >= 0) digits.remove(mark, 1);
  return (!digits.isEmpty() && IsDigits(digits)) || Refuse(item, FaultText(34, item));
}

bool CheckRealRange(const CheckedItem& item, const RealLimits& limits) {
  if (!CheckRealNumber(item)) return false;
  const QString text = EnteredText(item.Control);
  if (text.isEmpty()) return true;
  const double number = StrToFloatSafe(text);
  // Both limits belong to the range.
  if (number >= limits.Min && number <= limits.Max) return true;
  return Refuse(item, "\"" + item.Label + "\": zadaná hodnota musí být mezi " + FormatDecimal(-5, true, limits.Min) +
                          " a " + FormatDecimal(-5, true, limits.Max) + ". " + limits.Suffix);
}

// The answer also goes through Settle, unlike the questions for combos and buttons in the header,
// which return it directly.
bool ConfirmEditValue(TControl& edit, const QString& question) { return Settle(edit, Ask({ edit }, question)); }

// ---- choices and filled items

bool CheckComboSelected(TList& combo, const QString& label, bool showErrors) {
  // Index 0 is a choice; a negative index means that nothing is selected.
  return combo.ItemIndex() >= 0 || RefuseEmpty({ .Control = combo, .Label = label, .ShowErrors = showErrors });
}
bool CheckItemSelected(TList& list, const QString& value, const QString& label) {
  // A selected item may still stand for no value, so the value is tested beside the index.
  return (list.ItemIndex() >= 0 && !value.isEmpty()) || RefuseEmpty({ list, label });
}
bool CheckFilled(TControl& control, const QString& label, bool showErrors) {
  return !TrimEntry(control).isEmpty() || RefuseEmpty({ .Control = control, .Label = label, .ShowErrors = showErrors });
}
bool CheckEmptyEdit(TControl& edit, const QString& label) {
  // The opposite of CheckFilled: the entry must be empty.
  return TrimEntry(edit).isEmpty() || Refuse({ edit }, StdMessage(35) + ": " + label);
}

// ---- characters

// What is wrong with the text; empty = nothing.
static QString FaultOfChars(const QString& text, const QString& label, int allowed, const QString& extra) {
  // Each flag of Chars has its row here. A new flag needs one too, or it would allow nothing.
  static const std::pair<int, QString> sets[] = {
    { Chars::Ascii, "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ" },
    { Chars::Digits, "0123456789" },
    { Chars::Czech, "ěščřžýáóíéůúďťľňüöëäĚŠČŘŽÝÁÓÍÉÚŮĎŤŇĽÜÖËÄ" },
    { Chars::Separators, "-. " },
    { Chars::Latin,
      "ªµºÀÂÃÅÆÇÈÊÌÎÏÐÑÒÔÕØÙÛÞßàâãåæçèêìîïðñòôõøùûþÿĀāĂăĄąĆćĈĉĊċĐđĒēĖėĘęĚěĜĝĞğĠġĢģĤĥĦħĨĩĪīĬĭĮįİıĲĳĴĵĶķĸĹĺĻļĿŀŁłŃńŅņŉŊŋŌōŎŏŐőŒœŔŕŖŗŚśŜŝŞşŢţȚțŦŧŨũŪūŬŭŰűŲųŴŵŶŷŸŹźŻżſ" },
    { Chars::NameMarks, "-.´`'" },
    { Chars::AddressMarks, "\":, #/°" },
  };
  static const QStringList names = { "Jméno", "Příjmení", "Rodné příjmení" };
  // The label decides who checks: these three exact texts go to the database when the feature is
  // on. Renaming one of them at a caller moves that field back to the sets above.
  const bool byDatabase = names.contains(label) && IsFeatureOn(Feature::LetterCheck);
  QString good = extra;
  for (const auto& [set, characters] : sets) {
    const bool mark = set == Chars::Separators || set == Chars::NameMarks || set == Chars::AddressMarks;
    // For the database just the marks and the extra characters are collected, as it judges letters
    // and digits by its own rules. With Ascii and NameMarks allowed (1 + 32), the local check gets
    // letters and marks, the database the marks alone.
    if ((allowed & set) && (mark || !byDatabase)) good += characters;
  }
  QString wrong;
  if (byDatabase) {
    // The flag turns into a bool here, so the procedure gets 1 and not the flag's value 2.
    wrong = CheckAllowedLetters(text, allowed & Chars::Digits, good);
  } else {
    // Searches from the end and names one character: with letters alone allowed, "a1b2" reports
    // "2".
    const auto last = std::find_if(text.rbegin(), text.rend(), [&](QChar c) { return !good.contains(c); });
    if (last != text.rend()) wrong = *last;
  }
  return wrong.isEmpty() ? QString() : label + ": \r\n" + StdMessage(25) + ": " + wrong;
}

bool CheckEditChars(const CheckedItem& item, int allowed, const QString& extra) {
  // A control that takes no entry passes even when the item is required, since the user could not
  // correct it.
  if (!TakesEntry(item.Control)) return true;
  const QString text = TrimEntry(item.Control);
  if (text.isEmpty()) return !item.Required || RefuseEmpty(item);
  const QString fault = FaultOfChars(text, item.Label, allowed, extra);
  return fault.isEmpty() || Refuse(item, fault);
}

// For a text without a control: the fault is shown as a message and no focus moves. The text is
// not trimmed, so a single blank is not empty and is tested as a character.
bool CheckChars(const QString& text, bool required, const QString& label, int allowed, const QString& extra) {
  if (text.isEmpty() && !required) return true;
  const QString fault = text.isEmpty() ? StdMessage(10) + ": " + label : FaultOfChars(text, label, allowed, extra);
  if (!fault.isEmpty()) ShowMsg(fault);
  return fault.isEmpty();
}

bool CheckDigitChars(TControl& control, const QString& label) {
  // An empty entry passes, because IsDigits accepts an empty text.
  return IsDigits(EnteredText(control)) || Refuse({ control }, "Špatně vyplněné " + label);
}

// ---- uniqueness

bool CheckUniqueValue(const CheckedItem& item, const UniqueValue& value) {
  const QString text = TrimEntry(item.Control);
  if (text.isEmpty()) return !item.Required || RefuseEmpty(item);
  // Table and column become part of the statement's text and must be plain names; the value is
  // bound.
  Where same(value.Column + " = :CHECKED_VALUE", { { "CHECKED_VALUE", text } });
  // Without this condition a stored record would be counted against itself.
  AddCondition(same, value.Others);
  const std::optional<int> count =
      CountRows(value.Table, same, "Chyba při zjišťování jedinečnosti záznamu v tab. " + value.Table);
  // A failed count gives false without a second message.
  return count && (!*count || Refuse(item, FaultText(26, item)));
}

// The column is put into upper case but the parameter is not, so the number must come in upper
// case, and for the plain comparison without blanks as well. The exact one also wants the same
// blanks inside: "AB 12" does not match a stored "AB12".
bool CheckDiplomaNumberUnique(const QString& number, int expected, bool exact) {
  if (number.isEmpty()) return true;
  // The plain number has an index.
  const QString condition =
      exact ? "Replace(Upper(SDIPL), ' ') = Replace(:DIPLOMA, ' ') and Upper(Trim(SDIPL)) = :DIPLOMA"
            : "Replace(Upper(SDIPL), ' ') = :DIPLOMA";
  const std::optional<int> count =
      CountRows("STUD", { condition, { { "DIPLOMA", number } } }, "Chyba při kontrole jedinečnosti č. diplomu");
  if (count && *count != expected) ShowMsg("Číslo diplomu " + number + " již existuje. Nelze použít.");
  // An empty count equals no number, so a failed statement refuses as well.
  return count == expected;
}

// The word must be followed by a blank or stand alone on its line. "SELECT" alone passes if more
// lines follow; "SELECTX" fits neither case and gets the last message.
bool CheckSqlStatementStart(const StatementStart& statement) {
  for (const char* word : { "SELECT", "(SELECT", "WITH" }) {
    if (statement.FirstLine.startsWith(word + QString(' '))) return true;
    if (statement.FirstLine != word) continue;
    if (statement.LineCount > 1 || statement.MayBeUnfinished) return true;
    ShowMsg(statement.Prefix + "Dotaz nemá pokračování.");
    return false;
  }
  ShowMsg(statement.Prefix + "SQL dotaz musí začínat jedním ze slov:\r\n\"Select\", \"(Select\", \"With\".");
  return false;
}

// ---- codes

static bool RefuseCode(const CheckedItem& item) { return Refuse(item, FaultText(8, item)); }

bool CheckCode(const CheckedItem& item, const CodeSource& source) {
  const QString code = TrimEntry(item.Control);
  if (CodeExists({ .Table = source.Table,
                   .Code = code,
                   .Faculty = source.Faculty,
                   .Required = item.Required,
                   .ReportErrors = item.ShowErrors && !item.Errors }))
    return Settle(item.Control, true);
  // A silent check ends here, with neither the control settled nor a message shown.
  if (!item.ShowErrors) return false;
  Settle(item.Control, false);
  // The text is made from the item itself, since the one handed to Refuse may be another control
  // and has no label.
  const QString fault = FaultText(8, item);
  // A hidden control cannot take the focus, so the refusal goes to the other one if the caller
  // gave it.
  const bool elsewhere = !item.Control.Visible() && source.OtherFocus;
  return Refuse({ .Control = elsewhere ? *source.OtherFocus : item.Control, .Errors = item.Errors }, fault);
}

bool CheckCodeEdit(const CheckedItem& item, CodeSource source, TControl* facultyEdit) {
  // Replaces whatever faculty the source had; without an edit, codes of any faculty count. The
  // source is a copy, so the caller's stays unchanged.
  source.Faculty = facultyEdit ? EnteredText(*facultyEdit) : QString();
  return CheckCode(item, source);
}

bool CheckIcoCode(const CheckedItem& item) {
  const QString typed = TrimEntry(item.Control);
  if (typed.isEmpty()) return !item.Required || RefuseEmpty(item);
  const QString code = PadLeft(typed, 9, '0');
  // The filled up code is written back, so that the control holds what is looked up: "12345678"
  // becomes "012345678". This happens even if the code is then not found.
  WriteEntry(item.Control, code);
  return CodeExists({ .Table = "ICO", .Code = code, .ReportErrors = true }) || RefuseCode(item);
}

bool CheckExaminationCode(const CheckedItem& item, const SubjectExaminations& subject) {
  const QString label = subject.Combination ? "Kombinace examinací předmětu není povolena\r" : "Examinace předmětu";
  if (!CheckCodeEdit({ .Control = item.Control, .Label = label, .Required = item.Required },
                     { .Table = "TYPYPOV", .OtherFocus = subject.Focus }, subject.FacultyEdit))
    return false;
  const CheckedItem focus{ subject.Focus ? *subject.Focus : item.Control };
  // One letter for each semester: a code of two letters is refused when Semesters is 1. The code
  // has already been found in the list by now.
  if (EnteredText(item.Control).size() != subject.Semesters)
    return Refuse(focus, "Nesouhlasí počet semestrů předmětu s examinací");
  return subject.Semesters != 1 || !subject.SecondSemesterFilled ||
         Refuse(focus, "Jednosemestrální předmět nesmí mít vyplněn 2.semestr");
}

bool CheckCourseCode(const CheckedItem& item, QChar group, int year) {
  const QString code = TrimEntry(item.Control);
  // May throw Abort, in which case the control is not settled and no refusal follows.
  const bool exists = CourseExists(code, group, year, item.Required);
  Settle(item.Control, exists);
  if (exists) return true;
  // An empty code gets here just when it is required, as CourseExists accepts an optional one.
  return code.isEmpty() ? RefuseEmpty(item) : Refuse(item, "Nenalezen předmět (nebo nemáte právo ho použít): " + code);
}

bool CourseExists(const QString& code, QChar group, int year, bool required) {
  if (code.isEmpty()) return !required;
  Where subject = MakeSubjectCondition(code, year, group);
  // The role's filter is put in brackets, so that an "or" inside it cannot loosen the conditions
  // on the subject.
  if (const QString& seen = CurrentRights.UFiltr[tbPOVINN]; group != '*' && !seen.isEmpty())
    AddCondition(subject, { "(" + seen + ")" });
  const std::optional<int> rows = CountRows("POVINN", subject);
  if (!rows) throw Abort();  // the user has been told; a "no" would take the subject out of the caller's list
  return *rows > 0;
}

bool SubjectValidInYear(const QString& code, int year) {
  // Both years belong to the validity: for 2015 to 2020 the year 2020 passes and 2021 does not.
  // Unlike CourseExists, this ignores the role's filter and takes a failed statement as a no.
  return CountRows("POVINN", { "POVINN = :SUBJECT and VPLATIOD <= :YEAR and VPLATIDO >= :YEAR",
                               { { "SUBJECT", code.trimmed() }, { "YEAR", year } } })
             .value_or(0) > 0;
}

static bool GroupExists(const QString& code, const QString& mark, const QString& table, const QString& condition = {}) {
  const QString number = code.mid(mark.size());
  // No statement runs unless digits alone follow the mark: with the mark "-", "-12" is looked up
  // as 12, while "-" and "-1a" are not.
  if (!code.startsWith(mark) || number.isEmpty() || !IsDigits(number)) return false;
  // The condition is appended as it stands, so it must begin with " and ".
  return CountRows(table, { "ID = :GROUP_ID" + condition, { { "GROUP_ID", number } } }).value_or(0) > 0;
}

// An empty mark sorts out nothing; here the test for digits turns away "-12" and "=12".
bool FeSkupinaExists(const QString& code) { return GroupExists(code, "", "FE_SKUPINA"); }
bool SzSkupExists(const QString& code) { return GroupExists(code, "-", "SZSKUP"); }
bool FeKredityExists(const QString& code) { return GroupExists(code, "=", "FE_KREDITY", " and JAZYK_KOD is not null"); }
