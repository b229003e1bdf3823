// ./dev sql: runs Oracle SQL from a file or standard input and prints the answers, columns separated by tabs. A single
// whole row of a table is told column by column, so that whoever copies it sees what is the other row's own.
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

#include "database/embedded_texts.h"
#include "platform/data/session.h"
#include "platform/sql/lexer.h"
#include "platform/sql/server/server_link.h"
#include "shell/organisation_settings.h"
#include "workshop/tools.h"

namespace {

// Whether the first words, behind comments, fit the pattern.
bool BeginsWith(const QString& statement, const QString& words) {
  const QRegularExpression pattern("^(\\s|--.*(\\n|$)|/\\*(?s:.*?)\\*/)*+(" + words + ")",
                                   QRegularExpression::CaseInsensitiveOption);
  return pattern.match(statement).hasMatch();
}

// Collects lines until a statement is whole: a semicolon ends it at the end of a line, a line "/" ends a block.
class StatementReader {
 public:
  // The statement that ends with this line; empty when it goes on.
  QString Add(const QString& line) {
    if (line.trimmed() == "/" && !IsOpen()) return Take();
    if (text_.isEmpty() && line.trimmed().isEmpty()) return {};
    text_ += line + '\n';
    return line.contains(';') && !IsBlock() && EndsWhole() ? Take() : QString();
  }
  QString Take() { return std::exchange(text_, {}).trimmed(); }

 private:
  bool IsOpen() const {  // a literal or comment goes on with the next line
    try {
      TokenList tokens(text_);
      return false;
    } catch (const DbError& error) {
      return error.Ora == 1756 || error.Ora == 1740 || error.Ora == 1742;
    }
  }
  // A semicolon is the last thing written, and not inside a literal or comment that is still open.
  bool EndsWhole() const {
    try {
      const TokenList tokens(text_);
      return tokens.Count() > 1 && tokens[tokens.Count() - 2].Is(u";");
    } catch (const DbError&) {
      return !IsOpen() && text_.trimmed().endsWith(';');
    }
  }
  bool IsBlock() const {
    return BeginsWith(text_,
                      "(BEGIN|DECLARE)\\b|CREATE\\s+(OR\\s+REPLACE\\s+)?(PROCEDURE|FUNCTION|PACKAGE|TRIGGER|TYPE)\\b");
  }

  QString text_;
};

QByteArray Shown(const RowSet& rows, int row, int column) {
  const QByteArray cell = rows.Cell(row, column).toByteArray();
  switch (rows.Columns[size_t(column)].Type) {
    case DataType::Date: {
      if (cell.size() < 19) return cell;
      const QByteArray day = cell.mid(8, 2) + '.' + cell.mid(5, 2) + '.' + cell.left(4);
      return cell.endsWith("00:00:00") ? day : day + cell.mid(10);
    }
    case DataType::Blob:
      return cell.toHex().toUpper();
    default:
      return cell;
  }
}

using Remarks = QMap<QString, QString>;

// What the schema says of each column, by the table that has just these, in whichever order; empty when there is none.
Remarks RemarksOn(QStringList columns) {
  static const QRegularExpression table(
      "^CREATE TABLE \\w+ \\(\n(.*?)\n\\);",
      QRegularExpression::MultilineOption | QRegularExpression::DotMatchesEverythingOption);
  static const QRegularExpression column("^  (?!PRIMARY KEY)\"?(\\w+)\"? .*?(?:-- (.*))?$",
                                         QRegularExpression::MultilineOption);
  columns.sort();
  for (const EmbeddedText& script : EmbeddedTexts()) {
    for (auto tables = table.globalMatch(QString::fromUtf8(script.Text)); tables.hasNext();) {
      Remarks remarks;
      for (auto lines = column.globalMatch(tables.next().captured(1)); lines.hasNext();) {
        const QRegularExpressionMatch line = lines.next();
        remarks[line.captured(1)] = line.captured(2);
      }
      if (remarks.keys() == columns) return remarks;
    }
  }
  return {};
}

// A line for each column that holds something.
QByteArray ShownAlone(const RowSet& row, const Remarks& remarks) {
  QByteArray text;
  for (int i = 0; i < int(row.Columns.size()); ++i) {
    const QString& name = row.Columns[size_t(i)].Name;
    const QByteArray cell = Shown(row, 0, i);
    if (!cell.isEmpty()) text += name.toUtf8() + '\t' + cell + '\t' + remarks[name].toUtf8() + '\n';
  }
  return text;
}

void Print(const RowSet& rows) {
  QStringList names;
  for (const auto& column : rows.Columns) names << column.Name;
  const Remarks remarks = rows.Count() == 1 && names.size() > 1 ? RemarksOn(names) : Remarks();
  QByteArray text = remarks.isEmpty() ? names.join('\t').toUtf8() + '\n' : ShownAlone(rows, remarks);
  for (int row = 0; row < rows.Count() && remarks.isEmpty(); ++row) {
    for (int i = 0; i < int(rows.Columns.size()); ++i) text += (i ? "\t" : "") + Shown(rows, row, i);
    text += '\n';
  }
  std::fwrite(text.constData(), 1, size_t(text.size()), stdout);
}

class Console {
 public:
  Console(std::unique_ptr<Connection> connection, bool fixedSchema, bool timed)
      : connection_(std::move(connection)), fixedSchema_(fixedSchema), timed_(timed) {}

  void Run(const QString& statement) {
    if (BeginsWith(statement, "$")) return;
    QElapsedTimer timer;
    timer.start();
    try {
      if (fixedSchema_ && BeginsWith(statement, "CREATE\\b|DROP\\b|TRUNCATE\\b|ALTER\\s+(?!USER)"))
        throw Error("ORA-01031: insufficient privileges");
      ParamList none;
      const SqlResult result = connection_->Run(statement, none);
      if (result.Rows) Print(*result.Rows);
    } catch (const std::exception& error) {
      Failed = true;
      std::printf("%s\n", error.what());
    }
    if (timed_) std::printf("%.1f ms\n", double(timer.nsecsElapsed()) / 1e6);
    std::fflush(stdout);
  }

  bool Failed = false;

 private:
  std::unique_ptr<Connection> connection_;
  bool fixedSchema_, timed_;
};

}  // namespace

int SqlConsole(const QStringList& arguments) {
  Session demonstration;
  demonstration.Server = Settings().DefaultServerAlias;
  QString path = demonstration.DatabaseFile(), script;
  bool isNew = false, timed = false;
  for (qsizetype i = 0; i < arguments.size(); ++i) {
    if (arguments[i] == "--new") {
      isNew = true;
    } else if (arguments[i] == "--time") {
      timed = true;
    } else if (arguments[i] == "--db" && i + 1 < arguments.size()) {
      path = arguments[++i];
    } else if (!arguments[i].startsWith("--") && script.isEmpty()) {
      script = arguments[i];
    } else {
      std::fprintf(stderr, "./dev sql [--new | --db FILE] [--time] [SCRIPT]\n");
      return 2;
    }
  }
  QFile input(script);
  if (script.isEmpty() ? !input.open(stdin, QIODevice::ReadOnly) : !input.open(QIODevice::ReadOnly))
    throw Error(script + ": " + input.errorString());

  const bool isDemonstration =
      !isNew && !IsServerAddress(path) && QFileInfo(path) == QFileInfo(demonstration.DatabaseFile());
  if (isDemonstration) {
    if (const int failed = RunTool("demo", {})) return failed;
  }
  Console console(Connection::Open(isNew ? QString() : path), isDemonstration, timed);
  StatementReader reader;
  while (!input.atEnd()) {
    QString line = QString::fromUtf8(input.readLine());
    while (line.endsWith('\n') || line.endsWith('\r')) line.chop(1);
    console.Run(reader.Add(line));
  }
  console.Run(reader.Take());
  return console.Failed;
}
