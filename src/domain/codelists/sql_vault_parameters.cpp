/*
 * Turns the definitions in a saved query's comments into parameters, checks the values typed for
 * them and prepares the text that runs. ReadVaultParameters parses the definitions and works out
 * the defaults, some of them by running a SELECT through UsersQuery. TakeVaultValue writes a value
 * into its parameter once it has passed the check for its kind. For a run, VaultRunText drops the
 * comments, FillVaultText writes the InText() values into the lines, and BindVaultValues binds the
 * others to the query that has got this text.
 */
#include "domain/codelists/sql_vault_parameters.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_dialect.h"
#include "common/text/dates_and_holidays.h"
#include "platform/files/regular_expression.h"
#include "platform/sql/statement_watch.h"
#include "platform/typed_date.h"
#include "shell/progress_window.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

// The panel has nine numbered rows, one for each parameter; Defined ignores definitions beyond
// that.
static constexpr int MostParameters = 9;

// A query that takes long gets the progress window, whose "Přeruš" ends it.
std::shared_ptr<RowSet> UsersQuery::Load() {
  std::unique_ptr<TFPokrok> progress;
  std::vector<TForm*> locked;
  // Runs on an exception, too. It walks through the forms that exist now and merely compares
  // pointers, so a form destroyed during the wait is not touched.
  const auto unlock = qScopeGuard([&] {
    for (TForm* form : Forms()) {
      if (std::ranges::count(locked, form)) form->SetInputLocked(false);
    }
  });
  const StatementWatch watch([&] {
    if (!progress) {
      // Forms that were locked before are left out, or the end of this load would unlock them for
      // somebody else. The progress window is created after this, so it is not among them and its
      // button stays usable.
      std::ranges::copy_if(Forms(), std::back_inserter(locked), [](TForm* form) { return !form->InputLocked(); });
      for (TForm* form : locked) form->SetInputLocked(true);
      progress = std::make_unique<TFPokrok>();
      for (TButton* button : { &progress->BPracuj, &progress->BZmiz }) button->SetVisible(false);
      progress->BCancel.SetCancel(true);
      progress->Show();
    }
    // False asks for the end of the statement: either the step was refused or the user has closed
    // the window.
    return progress->Step("Čekejte prosím...") && progress->Visible();
  });
  // Has to stand before the load and lasts until the function returns, so the ban on changes
  // covers the whole statement.
  const Session::ReadingOnly reading(Database());
  return TOraQuery::Load();
}

// ---- reading

static QString EmployeeCode() {
  // Max without a group gives one row even if nobody matches; the code is then empty, and
  // MacroValue replaces it.
  return SelectValues(
      "ZAM", "Max(KOD)",
      { "FAKULTA = :FACULTY and OIDENT = :PERSON", { { "FACULTY", CurrentFaculty }, { "PERSON", CurrentUserId } } });
}

// Expects the name in upper case. None means that the text is no macro, and TakeDefault goes on to
// its other cases.
static std::optional<QString> MacroValue(const QString& name) {
  // TakeVaultValue refuses an empty field, so a missing code is shown as two quote marks, which
  // pass.
  const auto orQuotes = [](const QString& text) { return text.isEmpty() ? "\"\"" : text; };
  if (name == "#MUJOIDENT") return CurrentUserId;
  if (name == "#MOJEFAK") return CurrentFaculty;
  if (name == "#MOJEKATEDRA") return RoleDepartment;
  if (name == "#MUJRID") return QString::number(CurrentRoleId);
  if (name == "#XID") return QString::number(-RoleRowId);
  if (name == "#MUJUCIT") return orQuotes(EmployeeCode());
  if (name == "#REFERENT") return orQuotes(RoleReferent);
  return {};
}

static QStringList FirstColumn(const QString& sql) {
  UsersQuery query;
  query.SetSql(PrepareSql(sql));
  QStringList values;
  for (query.Open(); !query.Eof(); query.Next()) values << query.Fields().at(0)->Text();
  return values;
}

// The order decides: a macro first, then a text with SELECT anywhere in it, which is run, else the
// text itself. A macro also turns the kind into S, which makes the field read-only. Without a
// default, the value from the sixth part of the definition stays.
static void TakeDefault(VaultParameter& parameter) {
  if (parameter.Default.isEmpty()) return;
  if (const auto value = MacroValue(parameter.Default.toUpper())) {
    parameter.Kind = "S";
    parameter.Value = *value;
  } else if (parameter.Default.contains("SELECT", Qt::CaseInsensitive)) {
    const QStringList values = FirstColumn(parameter.Default);
    // A list takes all rows, quoted; a single value takes the first row, or stays empty if there
    // is none.
    parameter.Value = parameter.Several() ? JoinVaultValues(values) : values.value(0);
  } else {
    parameter.Value = parameter.Default;
  }
}

// "-- *FAK*V*fakulta*Fakulta*#mojefak" gives Name FAK, Kind V, Source FAKULTA, Label Fakulta and
// Default #mojefak; the absent sixth part leaves Value empty. Since '*' separates the parts, none
// of them can contain one. The source becomes upper case, on which CodeStands and ListVaultValues
// rely; the kind is compared as written.
static std::vector<VaultParameter> Defined(const QStringList& query) {
  std::vector<VaultParameter> parameters;
  for (const QString& line : query) {
    if (!line.startsWith("-- *") || parameters.size() == MostParameters) continue;
    QStringList parts = line.mid(4).split('*');
    for (QString& part : parts) part = part.trimmed();
    if (!parts[0].isEmpty())
      parameters.push_back(
          { parts[0], parts.value(1), parts.value(2).toUpper(), parts.value(3), parts.value(4), parts.value(5) });
  }
  return parameters;
}

std::vector<VaultParameter> ReadVaultParameters(const QStringList& query, QStringList& problems) {
  std::vector<VaultParameter> parameters = Defined(query);
  for (VaultParameter& parameter : parameters) {
    // One default that fails must not take the others along: its parameter keeps the value from
    // the definition, and the reason goes into the problems.
    try {
      TakeDefault(parameter);
    } catch (const Error& error) {
      problems << "Chyba při přípravě položky \"" + parameter.Label + "\": " + error.Text;
    }
  }
  return parameters;
}

// ---- values

// What stands in the list never becomes anything but values, also when it was typed.
QStringList SplitVaultValues(const QString& list, bool* wellFormed) {
  // An item is either quoted, with '' for a quote inside, or bare without quotes and commas. \G
  // ties each match to the end of the last one, so text that is no item ends the loop instead of
  // being skipped. 'O''B', C gives O'B and C.
  static const RegularExpression item("\\G\\s*(?:'((?:[^']|'')*)'|([^',]*[^',\\s]))\\s*(?:,|$)");
  QStringList values;
  int at = 0;
  while (at < list.size()) {
    const auto found = item.Find(list, at);
    if (!found) break;
    // A null second group means that the quoted form matched; only there are doubled quotes made
    // single.
    values << (found->Groups.value(2).isNull() ? QString(found->Groups[1]).replace("''", "'") : found->Groups[2]);
    at = found->Start + found->Length;
  }
  // The pattern also accepts a comma at the very end, so "A," is read to its end and has to be
  // refused separately.
  if (wellFormed) *wellFormed = at == list.size() && !values.isEmpty() && !list.trimmed().endsWith(',');
  return values;
}

// The reverse of SplitVaultValues: O'B and C become 'O''B', 'C'. The result goes into the SQL text
// itself, so without the doubling a quote would end its literal early.
QString JoinVaultValues(const QStringList& values) {
  QStringList quoted;
  for (const QString& value : values) quoted << "'" + QString(value).replace("'", "''") + "'";
  return quoted.join(", ");
}

static std::optional<QString> TakeDate(VaultParameter& parameter, const QString& typed, const QString& faulty) {
  const bool timed = parameter.Kind == "T";
  const QDateTime time = ReadTypedDateTime(typed);
  if (!time.isValid()) {
    return faulty + "\r" +
           (timed ? "Položka musí být typu datum a čas.\r(D.M.rrRR h:m:s - malé písmeno=nepovinné)."
                  : "Položka musí být typu datum.\r(D.M.rrRR - malé písmeno=nepovinné)") +
           "\r\r\"" + typed + "\" není platné datum.";
  }
  // A date with time replaces "::name" and therefore has to be an SQL expression; 8:05 stands in
  // it as 08:05:00. A plain date stays text, which BindVaultValues reads back.
  parameter.Value = timed ? "TO_DATE('" + time.toString("dd.MM.yyyy HH:mm:ss") + "','DD.MM.YYYY HH24:MI:SS')"
                          : DateToText(time.date());
  return {};
}

static bool CodeStands(const QString& table, const QString& code) {
  // A table name cannot be bound and goes into the statement as it is, so anything but a plain
  // upper-case name, with a schema if need be, throws. The code itself is bound.
  static const RegularExpression name("^[A-Z][A-Z0-9_$#.]*$");
  if (!name.Matches(table)) throw Error("Neplatný číselník: " + table);
  return SelectValues(table, "Count(KOD)", { "KOD = :CODE", { { "CODE", code } } }).toInt() > 0;
}

// The parameter changes only when the value is accepted; a refused one leaves the former value.
// Kinds without a branch here, such as a single choice from a list, take the trimmed text
// unchecked.
std::optional<QString> TakeVaultValue(VaultParameter& parameter, const QString& typed) {
  const QString value = typed.trimmed(), quoted = '"' + parameter.Label + '"',
                faulty = "Špatná hodnota položky " + quoted;
  if (value.isEmpty()) return "Vyplňte položku " + quoted + ".";
  if (parameter.Kind == "D" || parameter.Kind == "T") return TakeDate(parameter, value, faulty);
  bool right = true;
  QString taken = value;
  if (parameter.Kind == "N") {
    value.toLongLong(&right);
    if (!right) return faulty + ".\rPoložka musí být celé číslo.";
  } else if (parameter.Kind == "F") {
    const int comma = taken.indexOf(',');
    if (comma >= 0) taken[comma] = '.';
    taken.toDouble(&right);
    if (!right) return faulty + "\rPoložka musí být celé číslo nebo číslo s deset. tečkou.";
  } else if (parameter.Kind == "V") {
    if (!CodeStands(parameter.Source, value))
      return "Neplatný kód položky " + quoted + ".\rV číselníku " + parameter.Source + " nebyl nalezen.";
  } else if (parameter.Several()) {
    // Splitting and joining again brings every accepted list into one form: A, 'B' becomes 'A',
    // 'B'.
    taken = JoinVaultValues(SplitVaultValues(value, &right));
    if (!right) return faulty + ".\rPoložka musí být seznam hodnot oddělených čárkou.";
  }
  parameter.Value = taken;
  return {};
}

// Between "-- KAT BOL" and "-- KAT EOL", the line "-- 1*První" gives code 1 and text První. The
// end is tested before a line is taken and the begin after it, so neither mark becomes a value.
// Without an end mark the list runs to the end of the query.
static std::vector<VaultValue> ValuesInText(const VaultParameter& parameter, const QStringList& query) {
  std::vector<VaultValue> values;
  bool inside = false;
  for (const QString& line : query) {
    const bool mark = line.startsWith("-- " + parameter.Source, Qt::CaseInsensitive);
    if (mark && inside && line.contains("EOL")) break;
    if (inside) values.push_back({ line.mid(3).section('*', 0, 0).trimmed(), line.mid(3).section('*', 1).trimmed() });
    if (mark && line.contains("BOL")) inside = true;
  }
  return values;
}

std::vector<VaultValue> ListVaultValues(const VaultParameter& parameter, const QStringList& query) {
  if (parameter.Kind.startsWith("W2")) return ValuesInText(parameter, query);
  UsersQuery list;
  list.SetSql(PrepareSql(parameter.Source.startsWith("SELECT ") ? parameter.Source
                                                                : "Select KOD, NAZEV from " + parameter.Source));
  std::vector<VaultValue> values;
  for (list.Open(); !list.Eof(); list.Next()) {
    const std::vector<Field*> fields = list.Fields();
    // A SELECT with a single column gives codes without a text.
    values.push_back({ fields[0]->Text(), fields.size() > 1 ? fields[1]->Text() : QString() });
  }
  return values;
}

// ---- the text that runs

QStringList VaultRunText(const QStringList& query) {
  QStringList text;
  for (const QString& line : query) {
    const QString trimmed = line.trimmed();
    // Only whole comment lines go; a "--" behind code stays in its line.
    if (!trimmed.isEmpty() && !trimmed.startsWith("--")) text << trimmed;
  }
  return text;
}

static std::optional<RegexMatch> FindUse(const QString& colons, const QString& name, const QString& line) {
  // \Q and \E take the name literally, and the lookahead keeps :FAK from matching the begin of
  // :FAKULTA. With one colon the pattern also finds the second colon of "::FAK", so
  // MissingVaultParameters sees both forms.
  return RegularExpression(colons + "\\Q" + name + "\\E(?![A-Za-z0-9_$#])", "i").Find(line);
}

QString MissingVaultParameters(const QStringList& query) {
  const QString text = VaultRunText(query).join('\n');
  QStringList missing;
  for (const VaultParameter& parameter : Defined(query)) {
    if (!FindUse(":", parameter.Name, text)) missing << ":" + parameter.Name;
  }
  return missing.join(", ");
}

// Each value is put into the text as it was: a value that looks like a parameter stays a value.
QStringList FillVaultText(const std::vector<VaultParameter>& parameters, const QStringList& runText) {
  QStringList text;
  for (QString line : runText) {
    // All places are found before anything is replaced. In "X in (::A) and Y in (::B)" the uses
    // begin at 6 and 21; 21 goes first, so that 6 still fits whatever the length of the new text.
    std::map<int, std::pair<int, QString>, std::greater<>> uses;  // from the end of the line to its begin
    for (const VaultParameter& parameter : parameters) {
      if (!parameter.InText()) continue;
      if (const auto use = FindUse("::", parameter.Name, line)) uses[use->Start] = { use->Length, parameter.Value };
    }
    for (const auto& [start, use] : uses) line.replace(start, use.first, use.second);
    text << line;
  }
  return text;
}

// The query must have its final text by now, since a parameter that the text does not name is
// skipped. The values must have passed TakeVaultValue, because the conversions here do not check
// them again.
void BindVaultValues(const std::vector<VaultParameter>& parameters, Query& query) {
  const QString text = query.SqlText();
  for (const VaultParameter& parameter : parameters) {
    if (parameter.InText() || !FindUse(":", parameter.Name, text)) continue;
    QVariant value = parameter.Value;
    if (parameter.Kind == "N") value = parameter.Value.toLongLong();
    if (parameter.Kind == "F") value = parameter.Value.toDouble();
    // Midnight of that day, so a column with a time of day equals it only at midnight.
    if (parameter.Kind == "D") value = TextToDate(parameter.Value).startOfDay();
    query.Params[parameter.Name].Value = value;
  }
}
