/*
 * Composes the conditions of select statements: by record key, validity in a year, subject, or
 * searched text. Values travel mostly as binds in a Where, and AddCondition joins two of them
 * while keeping their binds apart. MakeSubjectCondition and AddSearchCondition build on it, so
 * they can be applied one after another to the same Where. For an inexact search, the column and
 * the searched value have to be normalized alike, which WithoutAccents does in SQL and
 * NormalizeSearchText here.
 */
#include "common/sql/sql_conditions.h"

#include <QRegularExpression>

#include "common/text/text_character_filter.h"
#include "common/text/text_functions.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static QString KeyColumn(tCo table) {
  switch (table) {
    case tbSTUD:
    case tbSTIP:
    case tbSTIPARCH:
    case tbDORUCOVANI:
    case tbSTUDIUM:
    case tbXPOVINN:
    case tbDOT_RESPONDENT:
    case tbZAM2STUDIUM:
    case tbSTUDTISK:
    case tbODPOVEDI:
    case tbRN_BOOKMARK:
      return "SIDENT";
    case tbZKOUS:
    case tbZPOKUSY:
      return "ZIDENT";
    case tbDIPL:
      return "DIDENT";
    case tbPOPLATKY:
      return "PIDENT";
    case tbWUCHA:
    case tbPRIHLASKA:
      return "UIDENT";
    case tbKUPONY:
      return "KOIDENT";
    case tbSPREZKUMY:
      return "IDENT";
    case tbSELECTY:
      return "SELID";
    case tbSZZKOUS:
      return "SID";
    case tbPUBLIKACE:
      return "PUSIDENT";
    case tbSTUDZAM:
      return "OIDOS";
    case tbPZAPIS:
    case tbPZAPISKONTR:
      return "PZSIDENT";
    case tbZKTRMST:
      return "STUDENT";
    case tbHISTVS:
    case tbOSOBA:
    case tbSTUDFOTO:
      return "OIDENT";
    case tbSTUD2VYZVA:
      return "SVSIDENT";
    case tbROZVST:
      return "RSSTUDENT";
    case tbPZAPISK:
      return "PKSIDENT";
    case tbPOPSIMS:
      return "RODC";
    case tbGR_VYSLSTUD:
      return "ID_STUDENTA";
    case tbDOT_LOGIN:
      return "DSIDENT";
    default:
      ShowMsg("Chyba WHEREQ");
      return {};  // the statement fails instead of reaching rows that were not meant
  }
}

// A null id and an empty text both count as not given.
static bool IsGiven(const QVariant& id) { return !id.toString().isEmpty(); }

// A history row belongs to its owner by number and by the letter in HTAB, so each number is tested
// together with its letter. With both ids the rows of either owner match; with neither, those
// without an owner number.
static Where HistoryOf(const RecordId& record) {
  QStringList owners;
  Where where;
  if (IsGiven(record.Id)) {
    owners << "HIDENT = :RECORD_ID and HTAB = 'S'";
    where.Values["RECORD_ID"] = record.Id;
  }
  if (IsGiven(record.PersonId)) {
    owners << "HIDENT = :RECORD_PERSON and HTAB = 'O'";
    where.Values["RECORD_PERSON"] = record.PersonId;
  }
  where.Text = owners.isEmpty() ? "HIDENT is null" : "(" + owners.join(" or ") + ")";
  return where;
}

Where MakeIdWhere(tCo table, const RecordId& record) {
  if (table == tbHIST) return HistoryOf(record);
  const QString key = KeyColumn(table);
  // A missing id still yields a condition; leaving it out would let the statement reach the whole
  // table.
  if (!IsGiven(record.Id)) return key + " is null";
  return { key + " = :RECORD_ID", { { "RECORD_ID", record.Id } } };
}

void AddIdWhere(tCo table, Query& query, const RecordId& record) {
  const Where where = MakeIdWhere(table, record);
  // Starts the where clause itself, so the query must not have one yet.
  query.Sql << "where " + where.Text;
  query.Bind(where.Values);
}

// "and" binds tighter than "or": without brackets, "A = 1 or B = 2" joined with "C = 3" would let
// every row with A = 1 through. An "or" inside a quoted text merely adds brackets that change
// nothing.
static QString Bracketed(const QString& condition) {
  static const QRegularExpression alternative("\\bor\\b", QRegularExpression::CaseInsensitiveOption);
  return condition.contains(alternative) ? "(" + condition + ")" : condition;
}

// Quoted parts are matched first and skipped, so a colon inside a text stays. The lookahead keeps
// longer names whole: renaming ID leaves :IDENT alone. The name goes into the pattern unescaped
// and must be a plain identifier.
static QString WithBindRenamed(const QString& condition, const QString& name, const QString& newName) {
  const QRegularExpression bind(R"((?:'[^']*'|"[^"]*")(*SKIP)(*FAIL)|:)" + name + R"((?![\w$#]))",
                                QRegularExpression::CaseInsensitiveOption);
  return QString(condition).replace(bind, ":" + newName);
}

void AddCondition(Where& where, const Where& condition) {
  if (condition.Text.isEmpty()) return;
  QString text = condition.Text;
  const auto taken = [](const Where& by, const QString& name) {
    return by.Values.keys().contains(name, Qt::CaseInsensitive);
  };
  for (const auto& [name, value] : condition.Values.asKeyValueRange()) {
    QString free = name;
    // A bind of the same name and value is shared; a different value needs a new name. "SIDENT =
    // :ID" with 5 and "OIDENT = :ID" with 7 become "SIDENT = :ID and OIDENT = :ID_2".
    if (taken(where, name) && where.Values.value(name) != value) {
      // The new name must also be free in the added condition, whose own binds may not have been
      // taken over yet.
      for (int number = 2; taken(where, free) || taken(condition, free); ++number)
        free = name + "_" + QString::number(number);
      text = WithBindRenamed(text, name, free);
    }
    where.Values[free] = value;
  }
  where.Text = where.Text.isEmpty() ? Bracketed(text) : Bracketed(where.Text) + " and " + Bracketed(text);
}

// Year 2024 gives "from <= '2024' and to >= '2024'" with the given columns. The years are compared
// as quoted texts, and year 0 asks only for a filled start.
QString MakeValidityCondition(int year, const QString& fromColumn, const QString& toColumn) {
  if (year == 0) return fromColumn + " is not null";
  return QString("%1 <= '%3' and %2 >= '%3'").arg(fromColumn, toColumn, QString::number(year));
}

Where MakeSubjectCondition(const QString& subject, int year, QChar group) {
  // An empty PSKUPINA counts as C under M and P, but not under C. S takes the rows marked M alone,
  // while M takes those of C too.
  static const QMap<QChar, QString> groups = { { 'C', "PSKUPINA = 'C'" },
                                               { 'M', "Nvl(PSKUPINA, 'C') in ('M', 'C')" },
                                               { 'P', "Nvl(PSKUPINA, 'C') = 'C'" },
                                               { 'Q', "PSKUPINA is null" },
                                               { 'S', "PSKUPINA = 'M'" } };
  Where where;
  if (const QString code = subject.trimmed(); !code.isEmpty()) where = { "POVINN = :SUBJECT", { { "SUBJECT", code } } };
  // An unlisted letter gives an empty text, which AddCondition passes over.
  AddCondition(where, groups.value(group));
  AddCondition(where, MakeValidityCondition(year));
  return where;
}

// Compares as numbers: "9", "10" and "250" give between 9 and 250, where text order would start at
// "10". The set must not be empty. Keys that are not listed but lie within the range match as
// well.
QString BetweenListed(const QString& key, const QSet<QString>& listed) {
  const auto number = [](const QString& one) { return one.toLongLong(); };
  const auto [first, last] = std::ranges::minmax(listed, {}, number);
  return QString("%1 between %2 and %3").arg(key).arg(number(first)).arg(number(last));
}

// The table part begins with a comma and belongs behind a from list that already names a table.
// The (+) lets rows without a partner through.
OuterJoin AddOuterJoin(const QString& table, const QString& column, const QString& columnOfTable) {
  return { .From = "," + table + " ", .Where = columnOfTable + "(+)=" + column + " " };
}

static QString WithoutAccents(const QString& column) {
  if (!AtInstallation(Settings().TranslateSearchInstallation)) return "UPPER(CONVERT(" + column + ", 'US7ASCII'))";
  // TRANSLATE replaces by position, so both lists must keep the same length and order; one letter
  // added to the first alone would shift all that follow.
  return "TRANSLATE(UPPER(" + column +
         "), 'ŠŚŤŽŹŁĄŞŻĽŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖŘŮÚŰÜÝŢšśťžźłąşżľŕáâăäĺćçčéęëěíîďđńňóôőöřůúűüýţ', "
         "'SSTZZLASZLRAAAALCCCEEEEIIDDNNOOOORUUUUYTsstzzlaszlraaaalccceeeeiiddnnooooruuuuyt')";
}

// Has to mirror WithoutAccents, or an inexact search compares texts of two different forms.
QString NormalizeSearchText(const QString& text, bool keep) {
  return keep ? text.trimmed() : ToAscii(text.trimmed().toUpper());
}

void AddSearchCondition(Where& where, const SearchCondition& search) {
  QString condition = search.Exact ? search.Column : WithoutAccents(search.Column);
  // Numbered by the binds already present, so the first search in an empty Where is SEARCH_0.
  // AddCondition renames it should it still collide.
  const QString name = "SEARCH_" + QString::number(where.Values.size()),
                value = NormalizeSearchText(search.Value, search.Exact);
  QVariantMap values;
  switch (search.Kind) {
    case Match::OneOf:
      condition += " in (" + value + ")";
      break;
    case Match::Equals:
      condition += " = :" + name;
      values[name] = value;
      break;
    default:
      condition += " like :" + name;
      // Contains searches anywhere in the text, the remaining kinds from its beginning.
      values[name] = (search.Kind == Match::Contains ? "%" : "") + value + "%";
  }
  AddCondition(where, { condition, values });
}

bool MayEditOtherDepartment(QChar kind, const QString& department) {
  if (RoleDepartment.isEmpty() || RoleDepartment == department) return true;
  if (kind == 'L') return IsRestrictedMode;
  // The faculty's parameter closes these two kinds to other departments; a role without a
  // department has passed above.
  if (kind == 'P' || kind == 'R') return !GetFacultyParams().rondisTajeDleUstav;
  return true;
}

QString GetApplicationOrStudyTable(bool applications) { return applications ? "PRIHLASKA" : "STUDIUM"; }

QString GetConcatOperator() { return " || "; }

// Gives the null a numeric type, where a bare NULL has none.
QString SqlNullNumber() { return "To_Number(NULL)"; }

// Looks at one line of the statement at a time, so a text that runs over two lines is not found.
bool SqlContains(const Query& query, const QString& text) {
  return std::any_of(query.Sql.begin(), query.Sql.end(),
                     [&](const QString& line) { return line.contains(text, Qt::CaseInsensitive); });
}
