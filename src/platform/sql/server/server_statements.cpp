// How the connection to a server runs queries, changes and definitions, and reads their answers.
#include "platform/sql/connection_values.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/server/server_connection.h"
#include "platform/sql/server/server_values.h"

// Updates and deletes always go through RunChanging, which tries again while another session holds
// the row. Queries with locks go through RunLocking, which reads until its locks cover what it
// read. Inserts and plain queries run once.
SqlResult ServerConnection::RunStatement(const QString& sql, ParamList& params, ParamList* variables) {
  const std::shared_ptr<const Translation> plan = Translated(sql, variables);
  if (RunWithoutEngine(*plan, sql, params)) return {};
  if (plan->What == Statement::Definition) return Define(*plan), SqlResult();
  if (plan->What == Statement::Update || plan->What == Statement::Delete) return RunChanging(*plan, params);
  return plan->Locks.empty() ? RunRows(*plan, params) : RunLocking(*plan, params);
}

// `run` picks the set of values when parameters carry several. The command is Kept, so a repeated
// text with the same types can use the statement already prepared on the link.
ServerCommand ServerConnection::CommandOf(const Translation& plan, ParamList& params, qsizetype run) {
  return { plan.Sql, ServerBindValues(plan, params, run), ServerBindTypes(plan), ServerCommand::Kept };
}

// The columns come from the translation and the answer is dropped. A statement that the server
// refuses still throws here.
std::vector<ResultColumn> ServerConnection::Describe(const QString& sql) {
  const std::shared_ptr<const Translation> plan = Translated(sql, nullptr);
  if (!plan->Sql.isEmpty() && plan->What != Statement::Definition) {
    Send({ { plan->Sql, {}, ServerBindTypes(*plan), ServerCommand::OnlyPrepared } }, Effect::Reads);
  }
  return plan->Columns;
}

namespace {

// Makes the rows that the programs see of those that the server sends.
class AnswerReader {
 public:
  // The reader keeps a reference to the plan, so the plan must outlive it.
  explicit AnswerReader(const Translation& plan) : plan_(plan), sorter_(plan.Order) {
    result_.UpdatedTable = plan.Table;
    result_.Rows->Columns = plan.Columns;
    for (const ResultColumn& column : plan.Columns) {
      // Where the plan names no table, the first column that has one decides.
      if (result_.UpdatedTable.isEmpty()) result_.UpdatedTable = column.Table;
    }
  }

  void Add(const ServerAnswer& answer, int row) {
    RowSet& rows = *result_.Rows;
    int place = 0;
    for (const ResultColumn& column : plan_.Columns) {
      // The plan's columns come first in the answer. Row number and sort keys are fetched by their
      // own positions.
      const QByteArrayView text = answer.Cell(row, place++);
      // NULL and an empty text look alike here, and both become NULL, as in Oracle.
      if (text.isEmpty()) {
        rows.AddNull();
      } else if (column.Type == DataType::Number) {
        AddServerNumber(rows, text);
      } else if (column.Type == DataType::Blob) {
        rows.AddCell(BytesOfServer(text));
      } else {
        // Cuts fractions of a second: "2024-05-01 12:30:00.25" keeps its first 19 characters,
        // "2024-05-01 12:30:00". The minimum is needed because first() must not be asked for more
        // than the text has.
        rows.AddCell(column.Type == DataType::Date ? text.first(std::min<qsizetype>(text.size(), 19)) : text);
      }
    }
    rows.EndRow();
    if (plan_.RowNumber >= 0) result_.RowNumbers.push_back(answer.Cell(row, plan_.RowNumber).toLongLong());
    if (!plan_.Order.empty()) sorter_.Add([&](int column) { return answer.Cell(row, column); });
  }

  int Count() const { return result_.Rows->Count(); }

  // Moves the result out, so it can be called only once.
  SqlResult Result() {
    if (plan_.Order.empty() || Count() < 2) return std::move(result_);
    const std::vector<int> order = sorter_.Order();
    result_.Rows = InOrder(result_.Rows, order);
    // A copy, because the loop overwrites the numbers it reads from. With order 2, 0, 1 the
    // numbers 10, 11, 12 become 12, 10, 11, and so stay beside their rows.
    const std::vector<qint64> numbers = result_.RowNumbers;
    for (size_t i = 0; i < numbers.size(); ++i) result_.RowNumbers[i] = numbers[size_t(order[i])];
    return std::move(result_);
  }

 private:
  const Translation& plan_;
  SqlResult result_{ .Rows = std::make_shared<RowSet>() };
  RowSorter sorter_;
};

}  // namespace

// `take` may leave rows out.
SqlResult ServerConnection::ResultOf(const Translation& plan, const ServerAnswer& answer,
                                     const std::function<bool(int row)>& take) {
  AnswerReader reader(plan);
  for (int row = 0; row < answer.Count(); ++row) {
    // `take` gets the row's index in the answer, before any sorting.
    if (!take || take(row)) reader.Add(answer, row);
  }
  return reader.Result();
}

// The zero byte keeps values apart: "ab", "c" and "a", "bc" give different keys. Types and How
// stay out, so a query read ahead as Once matches the same one asked as Kept.
static QByteArray KeyOf(const ServerCommand& query) {
  QByteArray key = query.Sql;
  for (const QByteArray& value : query.Values) key += '\0' + value;
  return key;
}

std::vector<ServerCommand> ServerConnection::CommandsOf(const QStringList& queries) {
  std::vector<ServerCommand> commands;
  for (const QString& sql : catalogue_ ? queries : QStringList()) {
    try {
      const std::shared_ptr<const Translation> plan = Translate(sql, *catalogue_);
      // Only a query that neither writes nor locks may run before anybody has asked for it. One
      // that cannot be translated is passed over.
      const bool reads = plan->What == Statement::Query && !plan->Writes && plan->Locks.empty();
      if (reads && plan->Binds.empty()) commands.push_back({ plan->Sql });
    } catch (const DbError&) {
    }
  }
  return commands;
}

// The connection holds the answers only weakly: they live as long as the caller keeps the returned
// pointer. Null means that there is nothing to keep, either because a transaction is open or
// because the answers joined a set that somebody else holds.
std::shared_ptr<ExpectedAnswers> ServerConnection::Expect(const std::vector<ServerCommand>& queries) {
  if (open_) return nullptr;
  std::shared_ptr<ExpectedAnswers> expected = expected_.lock();
  const bool joins = expected && !expected->Until.hasExpired();
  if (!joins) expected_ = expected = std::make_shared<ExpectedAnswers>();
  std::vector<ServerCommand> missing;
  QSet<QByteArray> keys;
  for (const ServerCommand& query : queries) {
    const QByteArray key = KeyOf(query);
    if (!expected->Answers.contains(key) && !keys.contains(key)) missing.push_back(query);
    keys << key;
  }
  // One failure loses the answers of the whole batch. Ask then finds no key and sends its query
  // itself, which shows the error where it belongs.
  try {
    const std::vector<ServerAnswer> answers =
        missing.empty() ? std::vector<ServerAnswer>() : Send(missing, Effect::Reads);
    for (size_t i = 0; i < answers.size(); ++i) expected->Answers.insert(KeyOf(missing[i]), answers[i]);
  } catch (const DbError&) {
  }
  return joins ? nullptr : expected;
}

// Reads a query's rows, which may have been read ahead.
SqlResult ServerConnection::Ask(const Translation& plan, const ServerCommand& query) {
  constexpr int kLongAnswer = 2000;  // rows; guessing such a query wrongly would cost more than its round trip
  std::shared_ptr<ExpectedAnswers> expected = open_ ? nullptr : expected_.lock();
  if (expected && expected->Until.hasExpired()) expected.reset();
  AnswerReader reader(plan);
  const QByteArray key = expected ? KeyOf(query) : QByteArray();
  if (expected && expected->Answers.contains(key)) {
    const ServerAnswer answer = expected->Answers[key];
    for (int row = 0; row < answer.Count(); ++row) reader.Add(answer, row);
  } else {
    ServerCommand read = query;
    // Each row arrives as an answer of its own, hence row 0.
    read.Take = [&](const ServerAnswer& row) { reader.Add(row, 0); };
    Send({ read }, Effect::Reads);
  }
  // Noted whether the answer was read ahead or not: 1999 rows still count, 2000 do not.
  if (expected && reader.Count() < kLongAnswer) expected->Asked.push_back(query);
  return reader.Result();
}

// Once, or once for each row of values: all in one round trip.
SqlResult ServerConnection::RunRows(const Translation& plan, ParamList& params) {
  for (const QString& into : plan.ReturningInto) params[into];
  qsizetype runs = 1;
  // The longest list of values decides: parameters with one and three values make three commands.
  for (const Param& param : params) runs = std::max(runs, param.Values.size());
  std::vector<ServerCommand> commands;
  for (qsizetype run = 0; run < runs; ++run) commands.push_back(CommandOf(plan, params, run));
  if (runs == 1 && !plan.Writes) return Ask(plan, commands.front());
  const std::vector<ServerAnswer> answers = Send(std::move(commands), plan.Writes ? Effect::Writes : Effect::Reads);
  // Of several runs of a query only the last one's rows are returned.
  if (plan.What == Statement::Query) return ResultOf(plan, answers.back());

  SqlResult result{ .UpdatedTable = plan.Table };
  for (const ServerAnswer& answer : answers) {
    result.Changed += answer.Changed();
    if (plan.What == Statement::Insert) {
      // Behind what was asked for, an INSERT gives the number of its row.
      if (answer.Count() > 0)
        result.InsertedRow = answer.Cell(answer.Count() - 1, int(plan.Columns.size())).toLongLong();
    } else if (answer.Count() > 1 && !plan.ReturningInto.isEmpty()) {
      // The server has already made the change by now, which is why RunChanging wraps such
      // statements in Atomically.
      throw OraError(1422);
    }
  }
  if (!plan.ReturningInto.isEmpty()) GiveBack(plan.ReturningInto, *ResultOf(plan, answers.back()).Rows, params);
  return result;
}

std::shared_ptr<RowSet> ServerConnection::ReadRow(const QString& sql, ParamList& params, qint64 row) {
  const std::shared_ptr<const Translation> plan = Translated(sql, nullptr);
  ServerCommand command = CommandOf(*plan, params);
  // The row number becomes the last value, so after two binds it is $3. The inner query must give
  // a column "ROW NUMBER".
  command.Values.push_back(QByteArray::number(row));
  command.Types.push_back(DataType::Number);
  command.Sql = "SELECT * FROM (" + plan->Sql + R"() AS "~" WHERE "ROW NUMBER" = $)" +
                QByteArray::number(qsizetype(command.Values.size()));
  return ResultOf(*plan, Send({ command }, Effect::Reads).front()).Rows;
}

// A definition ends the transaction that is open. The server lets only its administrators define.
void ServerConnection::Define(const Translation& plan) {
  // Checked before the commit, so a refused definition leaves the open transaction as it was.
  if (alwaysReadOnly_) throw OraError(16000);
  if (open_) Commit();
  if (plan.Sql.isEmpty()) return;
  AddPretence();
  // Script goes straight to the link, past Send, so the commands still waiting must be sent first.
  Flush();
  link_->Script(QString::fromUtf8(plan.Sql));
  // Kept statements and the catalogue both describe the old tables, so both are renewed before the
  // next translation.
  link_->ForgetStatements();
  ++changes_;
  ReadCatalogue();
}
