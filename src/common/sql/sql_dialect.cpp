/*
 * Rewrites the programs' SQL notation into Oracle SQL in three passes: ZAVINAC back to "@", macros
 * after "#" to values, then quotes and letter case. PrepareSql runs them in that order, so the
 * quote pass also reads what the macros inserted. The Format functions and JoinQuotedList work the
 * other way and write text in the notation, for which SqlLiteral breaks up whatever a pass would
 * alter. A change to a pass therefore needs a matching change in SqlLiteral.
 */
#include "common/sql/sql_dialect.h"

#include <QRegularExpression>

#include "common/text/text_functions.h"
#include "platform/typed_date.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

QString ReplaceZavinac(const QString& line) {
  QString result = line;
  return result.replace("ZAVINAC", "@");
}

// Names match without regard to case. Some values come from params, others straight from the
// session's globals, and all are returned bare, so a statement has to write its own quotes around
// a text or date macro. With year 2024, AKTSKRM gives 2023 and AKTSKRN 2025.
QString GetSqlMacroValue(const QString& name, const SqlMacroParams& params, int year, int semester) {
  const QString macro = name.toUpper();
  const int academicYear = year ? year : params.AcademicYear;
  const auto date = [](const QDate& value) { return value.isNull() ? QString("Null") : value.toString("dd.MM.yyyy"); };
  if (macro == "AKTSEM") return QString::number(semester ? semester : params.Semester);
  if (macro == "AKTSKR") return QString::number(academicYear);
  if (macro == "AKTSKRM") return QString::number(academicYear - 1);
  if (macro == "AKTSKRN") return QString::number(academicYear + 1);
  if (macro == "CECH") return "203";
  if (macro == "HTRIDA") return params.HistoryClass;
  if (macro == "JA") return CurrentLogin;
  if (macro == "KONMATR") return date(params.MatriculationEnd);
  if (macro == "LHUTA") return QString::number(params.StudentRequestDays);
  if (macro == "MOJI") return RoleReferent;
  if (macro == "MUJOIDENT") return CurrentUserId;
  if (macro == "MOJEROLE") return QString::number(params.RoleRowId);
  if (macro == "SLOV") return "703";
  if (macro == "SYSDATE") return "SYSDATE";
  if (macro == "USTAV") return RoleDepartment;
  if (macro == "ZACMATR") return date(params.MatriculationStart);
  return NullMarker;
}

// With year 2024, "ROC = #AKTSKR and" becomes "ROC = 2024 and". An inserted value is not searched
// for macros again, because the search goes on in the source line behind the name.
QString ExpandSqlMacros(const QString& line, const SqlMacroParams& params, int year, int semester) {
  QString result;
  qsizetype from = 0;
  for (qsizetype hash = line.indexOf('#'); hash >= 0; hash = line.indexOf('#', from)) {
    const QString name = GetWordAt(int(hash) + 2, line);
    const QString value = GetSqlMacroValue(name, params, year, semester);
    // An empty value still replaces its macro; only NullMarker means an unknown name. Then just
    // the "#" is copied, and the word after it follows as ordinary text.
    if (value == NullMarker) {
      result += QStringView(line).mid(from, hash + 1 - from);
      from = hash + 1;
    } else {
      result += QStringView(line).mid(from, hash - from);
      result += value;
      from = hash + 1 + name.size();
    }
  }
  return result.append(QStringView(line).mid(from));
}

QString ExpandSqlMacrosForFaculty(const QString& line) { return ExpandSqlMacros(line, CurrentSqlMacroParams(), 0, 0); }

// Returns 0 when the text does not begin with a comment.
static qsizetype CommentLength(QStringView text) {
  const QStringView end = text.startsWith(u"--") ? u"\n" : text.startsWith(u"/*") ? u"*/" : u"";
  if (end.isEmpty()) return 0;
  const qsizetype at = text.indexOf(end, 2);
  return at < 0 ? text.size() : at + end.size();
}

// One pass with a single state, inside or outside a literal. With upperCase, select "it's" from
// ~Tab~ becomes SELECT 'it''s' FROM "TAB": tildes open no literal, so names between them are
// capitalised too.
QString ConvertSqlQuotes(const QString& text, bool upperCase) {
  QString result;
  result.reserve(text.size() + 8);
  QChar literal;  // the quote that opened the literal around the current place
  for (qsizetype i = 0; i < text.size(); ++i) {
    const QChar c = text[i];
    if (literal.isNull()) {
      if (const qsizetype comment = CommentLength(QStringView(text).mid(i))) {  // its quotes open nothing
        result += QStringView(text).mid(i, comment);
        // One less than the length, since the loop itself steps on by one.
        i += comment - 1;
      } else if (c == '"' || c == '\'') {
        literal = c;
        result += '\'';
      } else if (c == '~') {
        result += '"';
      } else {
        // Only a to z are raised; accented letters stay as they are.
        result += upperCase && c >= 'a' && c <= 'z' ? QChar(c.unicode() - 32) : c;
      }
      continue;
    }
    // A doubled quote of either kind is one character of the text, whichever quote opened the
    // literal. This test must come before the one for the closing quote, or the pair would end the
    // literal.
    const bool twice = i + 1 < text.size() && text[i + 1] == c;
    if (c == '"' && twice) {
      result += '"';
      ++i;
    } else if (c == '\'' && twice) {
      result += "''";
      ++i;
    } else if (c == literal) {
      result += '\'';
      literal = QChar();
    } else if (c == '\'') {
      // A single apostrophe inside a double-quoted text must be doubled, as the literal is now
      // enclosed in apostrophes.
      result += "''";
    } else {
      result += c;
    }
  }
  return result;
}

// Each entry is converted by itself, so a literal must not run from one entry into the next. An
// entry is replaced only after all its passes succeed; if one throws, it keeps its old text, a
// message shows how far it got, and the next entry follows.
void PrepareSql(QStringList& lines, int year, int semester, bool convertQuotes) {
  std::optional<SqlMacroParams> params;
  for (QString& line : lines) {
    QString prepared = line;
    try {
      prepared = ReplaceZavinac(prepared);
      if (prepared.contains('#')) {
        // Asked for once and only when some line holds a "#", so all lines see the same values.
        if (!params) params = CurrentSqlMacroParams();
        prepared = ExpandSqlMacros(prepared, *params, year, semester);
      }
      if (convertQuotes) prepared = ConvertSqlQuotes(prepared, true);
      line = prepared;
    } catch (const Error&) {
      ShowMsg(line + "\r\n" + prepared);
    }
  }
}

QString PrepareSql(const QString& sql) {
  QStringList whole{ sql };  // a literal may go on over a line end
  PrepareSql(whole, 0, 0, true);
  return whole.front();
}

// With substitute ZAVINAC and a double quote, a"b@c becomes a""bZAVINACc, and reverse turns it
// back. An empty substitute leaves "@" alone.
QString EscapeQuotes(const QString& text, const QString& atSubstitute, QChar quoteChar, bool reverse) {
  QString result = text;
  const QString one = quoteChar, two = one + one;
  if (reverse) {
    if (!atSubstitute.isEmpty()) result.replace(atSubstitute, "@");
    return result.replace(two, one);
  }
  if (!atSubstitute.isEmpty()) result.replace("@", atSubstitute);
  return result.replace(one, two);
}

// Oracle itself treats an empty string as NULL, so both forms are written as NULL.
static bool IsNullText(const QString& text) { return text.isEmpty() || text == NullMarker; }

QString SqlLiteral(const QString& text, QChar quote) {
  if (text.contains(QChar(0))) throw Error("Text obsahuje nepovolený znak (kód 0).");
  static const QRegularExpression macro("#(?=[A-Za-z])");
  // Closes the literal, concatenates and opens it again. The text #JA thus becomes '#'||'JA', in
  // which no macro name follows the "#".
  const QString joint = quote + QString("||") + quote;
  QString literal = text;
  // Quotes are doubled first; later the quotes of the joints would be doubled as well.
  literal.replace("'", "''").replace("\"",
                                     "\"\"");  // PrepareSql reads both as pairs, whichever quote opened the literal
  // "@" is replaced last, so that the ZAVINAC written for it stays whole and turns back into "@",
  // while the same word in the user's text is split.
  literal.replace(macro, "#" + joint).replace("ZAVINAC", "ZAVINA" + joint + "C").replace("@", "ZAVINAC");
  literal.replace("\n", quote + QString("||CHR(10)||") + quote);
  return quote + literal + quote;
}

// Without quote the text goes into the statement as it stands, so it must already be valid SQL,
// such as a number.
QString FormatSqlString(const QString& text, bool quote) {
  if (IsNullText(text)) return "NULL";
  return quote ? SqlLiteral(text, '"') : text;
}

QString FormatSqlEquals(const QString& text, bool quote) {
  return IsNullText(text) ? " is NULL" : " = " + FormatSqlString(text, quote);
}

QString FormatSqlNotEquals(const QString& column, const QString& value, bool quote, bool orNull) {
  if (IsNullText(value)) return column + " is not null";
  const QString differs = column + " <> " + FormatSqlString(value, quote);
  // A comparison with NULL is never true in SQL, so without this test rows with an empty column
  // would drop out.
  return orNull ? "(" + column + " is null or " + differs + ")" : differs;
}

// Gives a text, not a TO_DATE call, so Oracle reads it by the session's date format.
QString FormatSqlDate(const QDate& date) {
  return date.isNull() ? "Null" : SqlLiteral(date.toString("dd.MM.yyyy"), '"');
}

QString FormatSqlDateTime(const QDateTime& dateTime) {
  if (dateTime.isNull()) return "Null";
  // Minutes are mm for Qt but MI for Oracle, where MM would be the month again.
  return "TO_DATE(" + SqlLiteral(dateTime.toString("dd.MM.yyyy HH:mm:ss"), '"') + "," +
         SqlLiteral("DD.MM.YYYY HH24:MI:SS", '"') + ")";
}

QString FormatSqlDateText(const QString& text) {
  if (text.isEmpty()) return "Null";
  // Starting at 8 skips the blanks within a date: "1. 2. 2024 10:30" is cut at position 10, before
  // the time.
  const qsizetype blank = text.indexOf(' ', 8);
  const QString day = blank < 0 ? text : text.left(blank);
  const QDate date = ReadTypedDate(day);
  // A day that cannot be read is passed on as a literal, leaving the decision to the database.
  return date.isValid() ? FormatSqlDate(date) : SqlLiteral(day, '"');
}

// Only a real quote makes literals; any other text is put around the items unchanged. The limit
// counts quotes and separators: 'A','B' has 7 characters, so it passes at 7 and throws at 6.
QString JoinQuotedList(const QStringList& list, const QString& separator, const QString& quote, int maxLength) {
  const bool literals = quote == "\"" || quote == "'";
  QStringList items;
  for (const QString& item : list) items << (literals ? SqlLiteral(item, quote[0]) : quote + item + quote);
  const QString result = items.join(separator);
  if (result.size() > maxLength) throw EMocDlouhyFiltr("Filtr je moc dlouhý");
  return result;
}
