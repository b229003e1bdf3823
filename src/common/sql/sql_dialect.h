// The programs' own notation of SQL: texts in double quotes, names in tildes, values of the session as macros after
// "#". Turns it into Oracle SQL just before a statement runs, and builds literals and conditions in that notation.
#pragma once

// What the macros say of the current faculty and of the chosen role; shell/ sets the source at the login.
struct SqlMacroParams {
  int AcademicYear = 0, Semester = 0;          // the current ones
  QDate MatriculationStart, MatriculationEnd;  // null = none
  int StudentRequestDays = 0;
  QString HistoryClass;  // of the role
  int RoleRowId = 0;
};
inline std::function<SqlMacroParams()> CurrentSqlMacroParams = [] { return SqlMacroParams(); };

inline const QString NullMarker = QString(QChar(0));  // stands for NULL where a text is asked for

struct EMocDlouhyFiltr : Error {
  using Error::Error;
};

void PrepareSql(QStringList& lines, int year, int semester, bool convertQuotes);  // 0, 0 = the current ones
QString PrepareSql(const QString& sql);                                           // one text, quotes converted

QString ReplaceZavinac(const QString& line);  // the word ZAVINAC stands for "@"
QString ExpandSqlMacros(const QString& line, const SqlMacroParams& params, int year, int semester);
QString ExpandSqlMacrosForFaculty(const QString& line);
// Returns NullMarker when the name is no macro.
QString GetSqlMacroValue(const QString& name, const SqlMacroParams& params, int year, int semester);
QString ConvertSqlQuotes(const QString& text, bool upperCase);
QString EscapeQuotes(const QString& text, const QString& atSubstitute, QChar quoteChar, bool reverse);

// The one builder of text literals: after PrepareSql the database sees exactly this text, whatever quotes, line ends or
// macros it holds. The result may be several pieces joined by ||. It throws for the character 0. Prefer a bound value.
QString SqlLiteral(const QString& text, QChar quote = '\'');
QString FormatSqlString(const QString& text, bool quote);
QString FormatSqlEquals(const QString& text, bool quote);
QString FormatSqlNotEquals(const QString& column, const QString& value, bool quote, bool orNull);
QString FormatSqlDate(const QDate& date);
QString FormatSqlDateTime(const QDateTime& dateTime);
QString FormatSqlDateText(const QString& text);
QString JoinQuotedList(const QStringList& list, const QString& separator, const QString& quote, int maxLength);
