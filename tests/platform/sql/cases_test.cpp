// Runs the case files of the dialect: a statement, up to the semicolon that ends a line, then the rows it must give.
//   cells are joined by " | ", dates read as programs show them, NULL is empty; "(empty)" is a row without anything
//   "[A, B]" before the rows      the columns' names
//   "ORA-00904…" in their place   the error; the rest of the line must occur in its text
//   ":X = 5" before a statement   a bind: a number, a 'text', a date 1.2.2024 or nothing; behind it what came back
//   "b> " before a statement      the second user's, who works on the same database
// Each file has a database of its own, with the rows of a new installation, at 10:00 on 21.12.2026.
#include <doctest/doctest.h>
#include <QDir>
#include <QFile>

#include "platform/house.h"
#include "platform/sql/connection.h"
#include "test_database.h"
#include "test_files.h"

static QString Shown(const QVariant& value) {
  if (value.typeId() != QMetaType::QDateTime) return value.toString();
  const QDateTime time = value.toDateTime();
  return time.toString(time.time() == QTime(0, 0) ? "dd.MM.yyyy" : "dd.MM.yyyy HH:mm:ss");
}

static QVariant BindOf(const QString& text) {
  if (text.startsWith('\'')) return text.mid(1, text.size() - 2);
  const QDate date = QDate::fromString(text, "d.M.yyyy");
  return date.isValid() ? QVariant(date.startOfDay()) : text.isEmpty() ? QVariant() : QVariant(text.toDouble());
}

static QStringList Answer(Connection& connection, const QString& sql, ParamList& params, bool names) {
  QStringList lines;
  try {
    const SqlResult result = connection.Run(sql, params);
    if (!result.Rows) return lines;
    QStringList columns;
    for (const ResultColumn& column : result.Rows->Columns) columns << column.Name;
    if (names) lines << '[' + columns.join(", ") + ']';
    for (int row = 0; row < result.Rows->Count(); ++row) {
      QStringList cells;
      for (int i = 0; i < columns.size(); ++i)
        cells << Shown(ValueOfCell(result.Rows->Cell(row, i), result.Rows->Columns[size_t(i)].Type));
      lines << cells.join(" | ").trimmed();
      if (lines.back().isEmpty()) lines.back() = "(empty)";
    }
  } catch (const DbError& error) {
    lines << error.Text;
  }
  return lines;
}

TEST_CASE("sql cases") {
  const auto back = qScopeGuard([clock = Clock] { Clock = clock; });
  Clock = [] { return QDateTime({ 2026, 12, 21 }, { 10, 0 }); };
  const QDir folder(TestFile("platform/sql/cases"));
  for (const QString& name : folder.entryList({ "*.txt" })) {
    QFile file(folder.filePath(name));
    REQUIRE(file.open(QIODevice::ReadOnly));
    const QStringList lines = QString::fromUtf8(file.readAll()).split('\n');
    const TestDatabase database;
    std::map<QChar, std::unique_ptr<Connection>> users;
    ParamList params;
    for (qsizetype i = 0; i < lines.size(); ++i) {
      if (lines[i].isEmpty() || lines[i].startsWith("--")) continue;
      if (lines[i].startsWith(':')) {
        params[lines[i].section(" =", 0, 0).mid(1)].Value = BindOf(lines[i].section(" =", 1).trimmed());
        continue;
      }
      const std::string at = (name + ':' + QString::number(i + 1)).toStdString();
      QString sql = lines[i];
      while (!lines[i].endsWith(';') && i + 1 < lines.size()) sql += '\n' + lines[++i];
      const QChar user = sql.size() > 1 && sql[1] == '>' ? sql[0] : QChar('a');
      if (sql[1] == '>') sql.remove(0, 3);
      QStringList expected;
      while (i + 1 < lines.size() && !lines[i + 1].isEmpty()) expected << lines[++i].trimmed();

      std::unique_ptr<Connection>& connection = users[user];
      if (!connection) {
        connection = Connection::Open(database.Place(), { .Durable = false, .WaitMilliseconds = 100 });
        connection->SetUser(user == 'a' ? "REFERENT" : "SPRAVCE");
      }
      QStringList actual = Answer(*connection, sql, params, expected.value(0).startsWith('['));
      if (actual.size() == 1 && expected.size() == 1 && expected[0].startsWith("ORA-") &&
          actual[0].contains(expected[0]))
        actual = expected;
      for (const QString& line : expected) {
        if (line.startsWith(':'))
          actual << line.section(" =", 0, 0) + " = " + Shown(params[line.section(" =", 0, 0).mid(1)].Value);
      }
      INFO(at, "\n", sql.toStdString());
      CHECK(actual.join('\n').toStdString() == expected.join('\n').toStdString());
      params.clear();
    }
  }
}
