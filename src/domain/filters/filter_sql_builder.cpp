#include "domain/filters/filter_sql_builder.h"

#include <QRegularExpression>

#include "common/sql/sql_dialect.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/filters/agenda_fee_types.h"
#include "domain/filters/valid_rows.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

using ItemList = std::vector<TPolozka_Row>;

// ---- codes

QString MatchCode(const MatchHow& how) {
  return QString(QChar(how.Where)) + (how.AccentSensitive ? 'D' : 'N') + (how.CaseSensitive ? 'P' : 'N');
}

QString RangeCode(bool lowerIncluded, bool upperIncluded) {
  return QString(lowerIncluded ? "V" : "N") + (upperIncluded ? "V" : "N");
}

QString ListCode(const QString& value1, const QString& value2) {
  const auto kind = [](const QString& value) { return value.contains('%') || value.contains('_') ? 'L' : 'R'; };
  return QString(kind(value1)) + (value2.isEmpty() ? 'X' : kind(value2));
}

// Older match codes have P in place of DP, or lack the third letter.
QString FullMatchCode(const QString& code) {
  if (code.size() > 1 && code[1] == 'P') return code.left(1) + "DP";
  return code.size() == 2 ? code + 'N' : code;
}

// ---- values

bool HoldsNumbersOfGroups(const QString& column) {
  static const QStringList columns{ "SKRUH", "SNKRUH", "UKOM", "ZZKRUH", "UPCISLOARCHU" };
  return columns.contains(column);
}

// Applicants may be numbered from 1, for the rooms of a written test, and the diplomas of a field, too.
bool HoldsNumbersInText(const QString& column) {
  static const QStringList columns{ "USTCISLO", "SSTCISLO", "SDIPL", "SDIPLM" };
  return HoldsNumbersOfGroups(column) || columns.contains(column);
}

static bool IsNumber(const QString& text) {
  static const QRegularExpression form("^[+-]?\\d+(\\.\\d+)?$");
  return form.match(text).hasMatch();
}

namespace {
struct Comparison {             // how the values of an item are written and compared
  const bool Date, Text, Bare;  // Bare: numbers stand without quotes. Years are compared as they stand, in no language
  explicit Comparison(const TPolozka_Row& item)
      : Date(item.DPodTyp == "C" || item.DTyp == "D"),
        Text(!Date && item.DTyp != "I" && item.DTyp != "V" && item.DPodTyp != "R"),
        Bare(!Date && !Text && item.DPodTyp > "Z") {}

  // Columns of dates also hold times, and who types a day alone means all of it. Older saved filters keep it as
  // midnight.
  bool IsDay(const QString& text) const {
    return Date && (!text.contains(':') || text.endsWith(" 00:00:00")) && DateOf(text).isValid();
  }
  QString Column(const QString& column, const QString& equal) const {
    return IsDay(equal) ? "trunc(" + column + ')' : column;
  }
  QString Value(const QString& text, bool endOfDay = false) const {
    if (endOfDay && IsDay(text)) return FormatSqlDateTime({ DateOf(text), QTime(23, 59, 59) });
    if (Date) {
      const std::optional<QDateTime> time = ParseDateTime(text);
      if (time) return FormatSqlDateTime(*time);
    }
    return Bare && IsNumber(text) ? text : SqlLiteral(text);
  }
  QString Sorted(const QString& text) const {
    if (Numbered) return "to_number(regexp_substr(" + text + ",'^[0-9]+'))";
    return Text ? "NLSSORT(" + text + ",'NLS_SORT=xczech')" : text;
  }

  bool Numbered = false;
  void FollowBounds(const TPolozka_Row& item, const QString& bounds) {
    Numbered = HoldsNumbersInText(item.SQLDotaz) && std::ranges::all_of(bounds, [](QChar c) { return c.isDigit(); });
  }
};
}  // namespace

// ---- one condition

static const QString input = "\"@INPUT\"";

static QString WithInput(QString sql, const QString& comparison) { return sql.replace(input, comparison); }

static QString ExpressionSql(const TPodm_Row& condition, const TPolozka_Row& item) {  // DTyp G
  const Comparison compare(item);
  const QString value1 = TypedValue(condition.Hodnota1), value2 = TypedValue(condition.Hodnota2), &sql = item.SQLDotaz,
                &code = condition.Relace;
  const auto range = [&](const QString& lower, const QString& upper) {
    return '(' + WithInput(sql, lower + compare.Value(value1)) + " and " +
           WithInput(sql, upper + compare.Value(value2)) + ')';
  };
  switch (condition.Typ) {
    case ckCode:
      return WithInput(sql, " = " + SqlLiteral(condition.Hodnota1, '"'));
    case ckMatch: {
      const QString full = FullMatchCode(code);
      if (full == "RDP") return WithInput(sql, " = " + compare.Value(value1));
      if (full == "ZDP") return WithInput(sql, " like " + SqlLiteral(value1 + '%'));
      if (full == "ODP") return WithInput(sql, " like " + SqlLiteral('%' + value1 + '%'));
      return full == "KDP" ? WithInput(sql, " like " + SqlLiteral('%' + value1)) : QString();
    }
    case ckInterval: {
      const QString lower = code.startsWith('V') ? ">=" : ">", upper = code.endsWith('V') ? "<=" : "<";
      if (value2.isEmpty()) return WithInput(sql, lower + compare.Value(value1));
      return value1.isEmpty() ? WithInput(sql, upper + compare.Value(value2)) : range(lower, upper);
    }
    case ckList:
      if (code == "RX") return WithInput(sql, " = " + compare.Value(value1));
      if (code == "LX") return WithInput(sql, " like " + SqlLiteral(value1));
      return code.size() == 2 ? range(">=", "<=") : WithInput(sql, {});
    default:
      return {};
  }
}

static QString MatchSql(const TPodm_Row& condition, const TPolozka_Row& item) {
  const QString code = FullMatchCode(condition.Relace), value = TypedValue(condition.Hodnota1);
  const QChar where = code.isEmpty() ? QChar('R') : code[0];
  const bool fromStart = where == 'R' || where == 'Z', toEnd = where == 'R' || where == 'K';
  if (item.Translit && code.mid(1) == "NN") {
    return condition.Promenna + " IN(SELECT * FROM TABLE(search_osoba_translit(" + SqlLiteral(value) +
           QString(",%1,%2)))").arg(int(fromStart)).arg(int(toEnd));
  }
  const Comparison compare(item);
  QString left = where == 'R' ? compare.Column(condition.Promenna, value) : condition.Promenna;
  QString pattern =
      where == 'R' ? compare.Value(value) : SqlLiteral((fromStart ? "" : "%") + value + (toEnd ? "" : "%"));
  const auto wrap = [&](const QString& before, const QString& behind) {
    left = before + left + behind;
    pattern = before + pattern + behind;
  };
  if (code.mid(1, 1) == "N") wrap("CONVERT(", ",'US7ASCII')");
  if (code.mid(2, 1) == "N") wrap("UPPER(", ")");
  return left + (where == 'R' ? " = " : " like ") + pattern;
}

// Up to "C" also means all that begins with it or with "Č": whoever divides people into A to C and D to K forgets
// nobody, and after "Z" nobody thinks of "Ž". But "Ch" is a letter of its own.
static QString UpToSql(const QString& column, const QString& value, const TPolozka_Row& item,
                       const Comparison& compare) {
  const QString upper = compare.Sorted(column) + "<=" + compare.Sorted(compare.Value(value, true));
  if (!item.DTyp.isEmpty() || !compare.Text || compare.Numbered) return upper;
  const QString letters = RemoveDiacritics(value) == value ? "Convert(" + column + ",'US7ASCII')" : column;
  const auto begins = [&](const QString& text) {
    return "Upper(" + letters + ") like Upper(" + SqlLiteral(text + '%') + ')';
  };
  return '(' + upper + " or " + begins(value) +
         (value.endsWith('C', Qt::CaseInsensitive) ? " and not " + begins(value + 'h') : QString()) + ')';
}

static QString IntervalSql(const TPodm_Row& condition, const TPolozka_Row& item) {
  Comparison compare(item);
  const QString &column = condition.Promenna, value1 = TypedValue(condition.Hodnota1),
                value2 = TypedValue(condition.Hodnota2);
  compare.FollowBounds(item, value1 + value2);
  const bool lowerIncluded = condition.Relace.startsWith('V'), upperIncluded = condition.Relace.endsWith('V');
  QStringList parts;
  if (!value1.isEmpty())
    parts << compare.Sorted(column) + (lowerIncluded ? ">=" : ">") +
                 compare.Sorted(compare.Value(value1, !lowerIncluded));
  if (!value2.isEmpty())
    parts << (upperIncluded ? UpToSql(column, value2, item, compare)
                            : compare.Sorted(column) + "<" + compare.Sorted(compare.Value(value2)));
  return parts.join(" and ");
}

static QString ListSql(const TPodm_Row& condition, const TPolozka_Row& item) {
  Comparison compare(item);
  const QString &column = condition.Promenna, value1 = TypedValue(condition.Hodnota1),
                value2 = TypedValue(condition.Hodnota2);
  // Names and addresses are pasted in any case. Long lists are of numbers, which an index finds as they stand.
  const bool anyCase = compare.Text && !item.ciselnik && value1.toUpper() != value1.toLower();
  const auto folded = [&](const QString& sql) { return anyCase ? "UPPER(" + sql + ')' : sql; };
  if (condition.Relace == "RX") return folded(compare.Column(column, value1)) + " = " + folded(compare.Value(value1));
  if (condition.Relace == "LX") return folded(column) + " like " + folded(SqlLiteral(value1));
  if (condition.Relace.size() != 2) return {};
  compare.FollowBounds(item, value1 + value2);
  return '(' + compare.Sorted(column) + ">=" + compare.Sorted(compare.Value(value1)) + " and " +
         UpToSql(column, value2, item, compare) + ')';
}

// Puts the arguments into the SQL of a variant. A marker is "@", a type letter, a width or another character, and a
// name; the first name means the first value, the last other one the second. Inside a literal a value is only escaped;
// outside it gets quotes unless it is a number.
static QString VariantSql(const TPodm_Row& condition, const QString& sql) {
  static const QRegularExpression marker("@.(.)([\\p{L}\\d#]+)");
  const QString value1 = TypedValue(condition.Hodnota1), value2 = TypedValue(condition.Hodnota2);
  QString result, firstName, secondName, value = value1;
  for (const QRegularExpressionMatch& found : marker.globalMatch(sql)) {
    if (firstName.isEmpty()) firstName = found.captured(2);
    if (found.captured(2) != firstName) secondName = found.captured(2);
  }
  QChar literal;  // the quote that is open
  qsizetype from = 0;
  for (auto found = marker.match(sql); found.hasMatch(); found = marker.match(sql, from)) {
    const QStringView before = QStringView(sql).mid(from, found.capturedStart() - from);
    for (const QChar c : before) {
      if (literal.isNull() ? c == '\'' || c == '"' : c == literal) literal = literal.isNull() ? c : QChar();
    }
    result += before;
    from = found.capturedEnd();
    const QString name = found.captured(2);
    if (name == firstName) value = value1;
    if (name == secondName) value = value2;
    const int width = found.captured(1)[0].digitValue();
    const QString fitted = width > 0 ? PadOrCut(value, width) : value;
    if (!literal.isNull()) {
      const QString quoted = SqlLiteral(fitted, literal);
      result += quoted.mid(1, quoted.size() - 2);
    } else {
      result += IsNumber(fitted.trimmed()) ? fitted : SqlLiteral(fitted);
    }
  }
  return result.append(QStringView(sql).mid(from));
}

static QString ComparisonSql(TPodm_Row condition, const TPolozka_Row& item) {
  const QString &sql = item.SQLDotaz, empty = ValueWhenEmpty(condition.Promenna);
  if (!empty.isEmpty()) condition.Promenna = "Nvl(" + condition.Promenna + ", " + empty + ")";
  switch (condition.Typ) {
    case ckCode:
      return (condition.Promenna.isEmpty() ? sql : condition.Promenna) + " = " + SqlLiteral(condition.Hodnota1, '"');
    case ckVariant:
      return sql;
    case ckMatch:
      return MatchSql(condition, item);
    case ckInterval:
      return IntervalSql(condition, item);
    case ckList:
      return ListSql(condition, item);
    case ckVariantWithArguments:
      return VariantSql(condition, sql);
    case ckPlaceholder:
      return sql + " in ({*" + sql + "*})";
    default:
      return {};
  }
}

// "More than none" and "none" need no count: the first linked row decides.
static QString LinkSql(const TPodm_Row& condition, const TPolozka_Row& item) {
  static const QString count = "select count(*) from ";
  const bool some = condition.Typ == ckInterval && condition.Relace == "NN" && condition.Hodnota1 == "0" &&
                    condition.Hodnota2.isEmpty();
  const bool none = condition.Typ == ckList && condition.Relace == "RX" && condition.Hodnota1 == "0";
  if ((some || none) && item.SQLDotaz.startsWith(count))
    return (none ? "not exists (select 1 from " : "exists (select 1 from ") + item.SQLDotaz.mid(count.size()) + ')';
  return ComparisonSql(condition, item).replace("#POCET#", '(' + item.SQLDotaz + ')');
}

QString BuildConditionSql(const TPodm_Row& condition, const TPolozka_Row& item) {
  const bool variant = condition.Typ == ckVariant || condition.Typ == ckVariantWithArguments;
  if (item.DTyp == "G" && !variant) return ExpressionSql(condition, item);
  if (item.DTyp == "H" && !variant)
    return condition.Typ == ckCode ? WithInput(item.SQLDotaz, SqlLiteral(condition.Hodnota1, '"')) : QString();
  return item.DTyp == "V" ? LinkSql(condition, item) : ComparisonSql(condition, item);
}

// ---- one item

QString BuildItemSql(const TPolozka_Row& item) {
  if (item.typ == "F") return '(' + item.SQLDotaz + ")\n";  // it may hold an OR of its own
  if (item.typ != "P") return {};
  const bool flag = item.vyplneno || item.nevyplneno;
  const QString flagged = item.DTyp == "G" ? WithInput(item.SQLDotaz, item.vyplneno ? " is not null" : " is null")
                                           : FilledSql(item.SQLDotaz, item.vyplneno);
  if (item.podminky.empty()) {
    if (flag) return '(' + flagged + ")\n";
    return item.negace ? "" : "1=1\n";
  }
  QString sql = "(";
  for (const TPodm_Row& condition : item.podminky) {
    if (&condition != &item.podminky.front()) sql += "\n " + condition.Vztah + ' ';
    sql += condition.SQL;
  }
  sql += ')';
  if (item.negace) sql = "case when " + sql + " then 1 else 0 end = 0";  // an empty field is not the value either
  const QString join = item.negace && item.vyplneno ? " AND " : " OR ";  // filled, but with something else
  return ' ' + (flag ? '(' + sql + join + flagged + ')' : sql) + '\n';
}

// ---- the whole filter

static QString OwnPath(const TPolozka_Row& link) {
  return link.Vazba.isEmpty() ? link.DBFNadpis : link.Vazba + '.' + link.DBFNadpis;
}

QStringList LostItems(const ItemList& items, const ItemList& linkItems) {
  QStringList names;
  for (const TPolozka_Row& item : items) {
    const bool reached = item.Vazba.isEmpty() || std::ranges::count(linkItems, item.Vazba, OwnPath) > 0;
    const bool lost = item.Lost || !reached || std::ranges::any_of(item.podminky, &TPodm_Row::Lost);
    if (item.aktivni && lost) names << item.nazev;
  }
  return names;
}

// What an expression says before its own comparison: where it looks for a row of another table.
static QString SearchedRows(const TPolozka_Row& item) {
  return item.DTyp == "G" ? item.SQLDotaz.left(item.SQLDotaz.lastIndexOf(" and ")) : QString();
}

namespace {
class WhereText {
 public:
  WhereText(const ItemList& items, const ItemList& linkItems, tCo table) : table_(table) {
    std::copy_if(items.begin(), items.end(), std::back_inserter(active_),
                 [](const TPolozka_Row& item) { return item.aktivni; });
    for (const QString& path : PathsInUse()) {
      std::copy_if(linkItems.begin(), linkItems.end(), std::back_inserter(active_),
                   [&](const TPolozka_Row& link) { return OwnPath(link) == path; });
    }
  }
  QString Of(const QString& path);

 private:
  QStringList PathsInUse() const;  // without those whose rows an item of the filter counts itself
  bool JoinsWithOr(const TPolozka_Row& item) const;
  const TPolozka_Row& SearcherFor(const TPolozka_Row& item) const;
  QString ItemSql(const TPolozka_Row& item) const;
  QString WithLinkedTables(const QString& text);

  const tCo table_;
  ItemList active_;
  QStringList open_;  // the linked tables around the present one
};

QStringList WhereText::PathsInUse() const {
  QStringList used, counted;
  for (const TPolozka_Row& item : active_) {
    if (item.DTyp == "V") counted << OwnPath(item);
    for (QString path = item.Vazba; !path.isEmpty(); path = path.left(std::max<qsizetype>(path.lastIndexOf('.'), 0))) {
      if (!used.contains(path)) used << path;
    }
  }
  for (const QString& path : counted) used.removeAll(path);
  return used;
}

// The university asks for "admitted in any of these ways".
bool WhereText::JoinsWithOr(const TPolozka_Row& item) const {
  const int number = item.cislo.toInt();
  return table_ == tbNUCHA && number >= 3517 && number <= 3521 && AtUniversity();
}

// Expressions that look for the same rows mean one row, as the type and the state of a fee do: the first one that is
// not negated searches for all of them.
const TPolozka_Row& WhereText::SearcherFor(const TPolozka_Row& item) const {
  const QString rows = SearchedRows(item);
  const auto found = std::ranges::find_if(active_, [&](const TPolozka_Row& other) {
    return !rows.isEmpty() && SearchedRows(other) == rows && other.Vazba == item.Vazba && !other.negace &&
           BuildItemSql(other).contains(rows);
  });
  return found == active_.end() ? item : *found;
}

QString WhereText::ItemSql(const TPolozka_Row& item) const {
  if (&SearcherFor(item) != &item) return {};
  const QString rows = SearchedRows(item);
  QString all = rows;
  for (const TPolozka_Row& other : active_) {
    if (&other == &item || &SearcherFor(other) != &item) continue;
    const QString sql = BuildItemSql(other).replace(rows + " and ", "(");
    if (!sql.isEmpty()) all += " and " + sql.chopped(1);
  }
  return all == rows ? BuildItemSql(item) : BuildItemSql(item).replace(rows, all);
}

QString WhereText::Of(const QString& path) {
  QStringList any, all;
  for (const TPolozka_Row& item : active_) {
    if (item.Vazba != path) continue;
    const QString sql = ItemSql(item);
    if (!sql.isEmpty()) (JoinsWithOr(item) ? any : all) << sql.chopped(1);
  }
  if (!any.isEmpty()) all.prepend('(' + any.join(" OR ") + "\n)");
  return '(' + (all.isEmpty() ? "(1=1)" : WithLinkedTables(all.join(" AND "))) + "\n)";
}

// Puts the conditions on a linked table in place of "@its path" in the count of its rows. A table inside its own
// conditions stays as it is, and the database refuses it.
QString WhereText::WithLinkedTables(const QString& text) {
  static const QRegularExpression placeholder("\"@([^\"]+)\"");
  QString result;
  qsizetype from = 0;
  for (auto found = placeholder.match(text); found.hasMatch(); found = placeholder.match(text, from)) {
    const QString path = found.captured(1);
    result += QStringView(text).mid(from, found.capturedStart() - from);
    from = found.capturedEnd();
    if (open_.contains(path)) {
      result += found.captured();
      continue;
    }
    open_ << path;
    QString linked = Of(path);
    open_.removeLast();
    if (path.section('.', -1) == "ZDRAVOMEZ" && CurrentRights.akZdravOmez == 0) {
      ShowInformation(
          QString("Máte nastavený filtr na údaje z tabulky \"%1\", kterou nemáte právo číst. Nic se nevyfiltruje!!!")
              .arg(TableCaptions[tbZDRAVOMEZ]));
      linked = "(1=2)";
    }
    if (path == "POPLATKY") linked = '(' + linked + " and " + AgendaFeeTypes() + ')';
    if (const QString valid = OnlyCountedRows(path.section('.', -1), linked); !valid.isEmpty())
      linked = '(' + linked + " and " + valid + ')';
    result += linked;
  }
  return result.append(QStringView(text).mid(from));
}
}  // namespace

QString BuildFilterWhere(const ItemList& items, const ItemList& linkItems, tCo table) {
  if (!LostItems(items, linkItems).isEmpty()) return "((1=2)\n)";
  return WhereText(items, linkItems, table).Of({});
}
