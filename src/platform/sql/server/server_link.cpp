/*
 * Carries commands to a PostgreSQL server through libpq and brings back their answers. Exchange
 * sends a whole group in pipeline mode, notes in a list of Sent what results to expect, and reads
 * them in that order through Next or TakeRows. Statements are prepared on first use, and prepared_
 * must agree with what the server holds. Script and Copy work outside the pipeline and read their
 * results in Finish. A broken wire ends in ThrowLost, after which the link is of no more use.
 */
#include "platform/sql/server/server_link.h"

#include <QDeadlineTimer>

#include <poll.h>
#include <postgresql/libpq-fe.h>
#include <sys/socket.h>

#include "platform/sql/ora_errors.h"
#include "platform/sql/server/server_errors.h"
#include "platform/sql/server/server_values.h"
#include "platform/sql/statement_watch.h"

// From this many on, Exchange drops the prepared statements on both sides and starts afresh.
constexpr int kKeptStatements = 200;
constexpr int kConnectMilliseconds = 15'000;

bool IsServerAddress(const QString& place) { return place.startsWith("postgresql://"); }

// An unknown keyword and one without a value both give an empty string.
QString ServerAddressPart(const QString& address, const char* keyword) {
  PQconninfoOption* options = PQconninfoParse(address.toUtf8(), nullptr);
  if (!options) throw DbError("Adresa databázového serveru je chybná.");  // it may hold a password
  const auto free = qScopeGuard([&] { PQconninfoFree(options); });
  for (const PQconninfoOption* option = options; option->keyword; ++option) {
    if (qstrcmp(option->keyword, keyword) == 0) return QString::fromUtf8(option->val);
  }
  return {};
}

ServerAnswer::ServerAnswer(pg_result* result) : result_(result, PQclear) {}
int ServerAnswer::Count() const { return PQntuples(result_.get()); }
int ServerAnswer::Columns() const { return PQnfields(result_.get()); }
int ServerAnswer::Changed() const { return std::atoi(PQcmdTuples(result_.get())); }

// NULL and an empty text both have length 0 and look the same from here on.
QByteArrayView ServerAnswer::Cell(int row, int column) const {
  const int length = PQgetlength(result_.get(), row, column);
  return length ? QByteArrayView(PQgetvalue(result_.get(), row, column), length) : QByteArrayView();
}

// When a constructor throws, the destructor does not run, so the guard must close the half-open
// connection.
ServerLink::ServerLink(const QString& address, const ServerLogin& login) {
  auto close = qScopeGuard([this] { PQfinish(server_); });
  Connect(address, login);
  close.dismiss();
}

ServerLink::~ServerLink() { PQfinish(server_); }

// What the front end relies on, whatever the server's own settings are. Compiling a query costs more than it saves
// here, and with its own costs the server would read small tables whole for each row of a list.
// A workstation that has vanished is noticed within two minutes, and its locks are freed.
static QByteArray SessionSettings(int wait) {
  // Options are split at spaces, hence the escaped one in "read committed". A lock_timeout of 0
  // would mean waiting without limit, so the least is 1 ms.
  return "-c jit=off -c DateStyle=ISO -c standard_conforming_strings=on -c bytea_output=hex -c search_path=public "
         "-c default_transaction_isolation=read\\ committed -c client_min_messages=error -c join_collapse_limit=12 "
         "-c random_page_cost=1.1 -c cpu_operator_cost=0.01 "
         "-c max_parallel_workers_per_gather=0 -c tcp_keepalives_idle=60 -c tcp_keepalives_interval=10 "
         "-c tcp_keepalives_count=6 -c client_connection_check_interval=5000 -c lock_timeout=" +
         QByteArray::number(std::max(wait, 1));
}

void ServerLink::Connect(const QString& address, const ServerLogin& login) {
  const QString host = ServerAddressPart(address, "host");
  // One socket directory such as /run/postgresql counts as local. A list with a comma or a
  // hostaddr may lead over the network, so those keep verify-full.
  const bool local = host.startsWith('/') && !host.contains(',') && ServerAddressPart(address, "hostaddr").isEmpty();
  // Later entries go before the address, and empty ones do not count. A socket ignores sslmode.
  const std::pair<const char*, QByteArray> settings[] = {
    { "dbname", address.toUtf8() },
    { "dbname", login.Database.toUtf8() },
    { "user", login.User.toUtf8() },
    { "password", login.Password.toUtf8() },
    { "sslmode", local ? "disable" : "verify-full" },
    { "gssencmode", "disable" },
    { "client_encoding", "UTF8" },
    { "application_name", "vantero" },
    { "keepalives_idle", "30" },
    { "keepalives_interval", "5" },
    { "keepalives_count", "6" },
    { "tcp_user_timeout", "60000" },
    { "options", SessionSettings(login.WaitMilliseconds) },
  };
  // The lists merely point into settings, which must outlive the call below. Its last argument, 1,
  // lets the first dbname be read as a whole address.
  std::vector<const char*> keywords, values;
  for (const auto& [keyword, value] : settings) {
    keywords.push_back(keyword);
    values.push_back(value.constData());
  }
  keywords.push_back(nullptr);
  values.push_back(nullptr);

  // Step by step, for only a verbose error tells why a login was refused.
  server_ = PQconnectStartParams(keywords.data(), values.data(), 1);
  if (!server_) throw std::bad_alloc();
  PQsetErrorVerbosity(server_, PQERRORS_VERBOSE);
  // Without a processor of its own the library would print notices to stderr.
  PQsetNoticeProcessor(
      server_, [](void*, const char*) {}, nullptr);
  const QDeadlineTimer deadline(kConnectMilliseconds);
  // The library asks that a fresh connection be treated as if it were waiting to write.
  auto state = PQstatus(server_) == CONNECTION_BAD ? PGRES_POLLING_FAILED : PGRES_POLLING_WRITING;
  while (state != PGRES_POLLING_OK) {
    if (state == PGRES_POLLING_FAILED) throw ConnectError(server_);
    if (deadline.hasExpired()) throw OraError(12170);
    // Waiting at most 200 ms at a time brings the loop back to the deadline even when the server
    // is silent.
    pollfd socket{ PQsocket(server_), short(state == PGRES_POLLING_READING ? POLLIN : POLLOUT), 0 };
    if (poll(&socket, 1, 200) > 0) state = PQconnectPoll(server_);
  }
}

// A failed transaction counts too: it stays open until it is rolled back.
bool ServerLink::InTransaction() const {
  const PGTransactionStatusType status = PQtransactionStatus(server_);
  return status == PQTRANS_INTRANS || status == PQTRANS_INERROR;
}

bool ServerLink::Lost() const { return PQstatus(server_) != CONNECTION_OK; }

// Pipeline mode lasts as long as an Exchange, so a call from within one, such as from a Take
// function, finds the link busy.
bool ServerLink::Busy() const { return !Lost() && PQpipelineStatus(server_) != PQ_PIPELINE_OFF; }

void ServerLink::ThrowLost() const {
  shutdown(PQsocket(server_), SHUT_RDWR);  // whatever is left of it must not take further commands
  // This read lets the library notice the closed socket, which is what Lost goes by.
  PQconsumeInput(server_);
  throw OraError(3135);
}

// Stands for one expected result, so a command that is prepared first has two entries. Command is
// a bare pointer: the caller's commands must stay in place until the results are read.
struct ServerLink::Sent {
  const ServerCommand* Command;
  QByteArray Prepares;  // its key in prepared_, when this is only the preparation
};

void ServerLink::Send(const ServerCommand& command, std::vector<Sent>& sent) {
  std::vector<Oid> types;
  for (const DataType type : command.Types) types.push_back(ServerTypeNumber(type));
  std::vector<const char*> values;
  // An empty value goes out as NULL, as in Oracle.
  for (const QByteArray& value : command.Values) values.push_back(value.isEmpty() ? nullptr : value.constData());
  const int count = int(values.size());
  if (command.How == ServerCommand::Once) {
    // Values without a given type get type number 0, which leaves the choice to the server.
    types.resize(values.size());
    if (!PQsendQueryParams(server_, command.Sql, count, types.data(), values.data(), nullptr, nullptr, 0)) ThrowLost();
    sent.push_back({ &command, {} });
    return;
  }
  // The types belong to the key, for the server fixes them when it prepares: the same text with a
  // Number and with a Date needs two statements.
  QByteArray key = command.Sql;
  for (const DataType type : command.Types) key += char(type);
  // The name is entered before the server has confirmed it; Exchange takes it out again if that
  // fails. Nothing else is added to the hash while this reference is in use.
  QByteArray& name = prepared_[key];
  if (name.isEmpty()) {
    // The counter runs on when prepared_ is cleared, so a new statement does not meet an old name.
    name = 's' + QByteArray::number(++lastName_);
    if (!PQsendPrepare(server_, name, command.Sql, int(types.size()), types.data())) ThrowLost();
    sent.push_back({ &command, key });
  }
  const bool good = command.How == ServerCommand::OnlyPrepared
                        ? PQsendDescribePrepared(server_, name)
                        : PQsendQueryPrepared(server_, name, count, values.data(), nullptr, nullptr, 0);
  if (!good) ThrowLost();
  sent.push_back({ &command, {} });
}

// The next result; `rowsFollow`: it may be one row of many, so a cancel is not too late.
pg_result* ServerLink::Next(bool rowsFollow) {
  // Waits in steps of 50 ms, so that StatementWatch can give up a long query. After a successful
  // cancel the loop ends and PQgetResult waits for the outcome, usually an error; a cancel that
  // could not be sent is tried again.
  while (!cancelled_ && PQisBusy(server_)) {
    pollfd socket{ PQsocket(server_), POLLIN, 0 };
    if (poll(&socket, 1, 50) > 0 && !PQconsumeInput(server_)) break;
    // If the result has arrived meanwhile, a cancel could only hit a later command of the
    // pipeline.
    if ((!rowsFollow && !PQisBusy(server_)) || !StatementWatch::GivesUp()) continue;
    char ignored[256];
    PGcancel* cancel = PQgetCancel(server_);
    cancelled_ = PQcancel(cancel, ignored, sizeof ignored);
    PQfreeCancel(cancel);
  }
  return PQgetResult(server_);
}

// Gives the result behind the rows. When `take` throws, the others are still read: they are on their way.
pg_result* ServerLink::TakeRows(const std::function<void(const ServerAnswer& row)>& take, std::exception_ptr& refusal) {
  // Must be set before the command's first result is fetched, or the library would collect all
  // rows in memory.
  PQsetSingleRowMode(server_);
  PGresult* result = Next(true);
  for (; PQresultStatus(result) == PGRES_SINGLE_TUPLE; result = Next(true)) {
    const ServerAnswer row(result);
    try {
      // The refusal is shared by the whole Exchange, so after it the rows of later commands are
      // skipped too.
      if (!refusal) take(row);
    } catch (...) {
      refusal = std::current_exception();
    }
  }
  return result;
}

// Gives one answer for each command, in their order, or throws. Results of preparations and of the
// inserted DEALLOCATE ALL are read but not returned. With no transaction open, the commands up to
// the sync form one of their own and take effect together, unless they control transactions
// themselves.
std::vector<ServerAnswer> ServerLink::Exchange(const std::vector<ServerCommand>& commands) {
  if (Busy()) throw OraError(54);
  if (Lost() || !PQenterPipelineMode(server_)) ThrowLost();
  if (AtRoundTrip) AtRoundTrip(commands);
  cancelled_ = false;
  std::vector<Sent> sent;
  static const ServerCommand forget{ "DEALLOCATE ALL" };
  // A failed transaction would refuse DEALLOCATE, so the clearing waits for a later call.
  if (prepared_.size() >= kKeptStatements && PQtransactionStatus(server_) != PQTRANS_INERROR) {
    prepared_.clear();
    Send(forget, sent);
  }
  for (const ServerCommand& command : commands) Send(command, sent);
  if (!PQpipelineSync(server_)) ThrowLost();

  std::vector<ServerAnswer> answers;
  std::optional<DbError> failure;
  std::exception_ptr refusal;
  for (const Sent& one : sent) {
    const bool streams = one.Prepares.isEmpty() && one.Command->Take;
    PGresult* result = streams ? TakeRows(one.Command->Take, refusal) : Next();
    const ServerAnswer answer(result);
    if (!result || Lost()) ThrowLost();
    const ExecStatusType status = PQresultStatus(result);
    // Only the first failure tells the reason; the commands behind it are reported as aborted,
    // which is another status.
    if (status == PGRES_FATAL_ERROR && !failure) failure = ServerError(result, one.Command->Sql);
    if (failure && failure->Kind == DbErrorKind::ConnectionLost) ThrowLost();
    // The server skips what follows a failure, so preparations from there on do not exist and
    // their names must be forgotten.
    if (failure) prepared_.remove(one.Prepares);
    if (one.Prepares.isEmpty() && one.Command != &forget) answers.push_back(answer);
    // The library marks the end of a command with a null result, which must be fetched before the
    // next command's results can come.
    PQclear(Next());  // the end of this command's results
  }
  // Commands outside a transaction are committed only now, which may fail too.
  for (bool synced = false; !synced;) {
    PGresult* result = Next();
    const ServerAnswer end(result);
    if (Lost()) ThrowLost();
    synced = result && PQresultStatus(result) == PGRES_PIPELINE_SYNC;
    if (result && !synced && !failure) failure = ServerError(result, {});
  }
  // The pipeline is left before anything is thrown, so after an ordinary SQL error the link can be
  // used again. An error of the server takes precedence over one thrown by a Take function.
  PQexitPipelineMode(server_);
  if (failure) throw *failure;
  if (refusal) std::rethrow_exception(refusal);
  return answers;
}

ServerAnswer ServerLink::Run(const QByteArray& sql, const std::vector<QByteArray>& values) {
  return Exchange({ { sql, values } }).front();
}

// Both sides must forget together: a name left in prepared_ would point to a statement that the
// server no longer has.
void ServerLink::ForgetStatements() {
  prepared_.clear();
  Script("DEALLOCATE ALL");
}

void ServerLink::Finish(const QString& sql) {
  std::optional<DbError> failure;
  // Results are read up to the null, since the library takes no new command before that. COPY_IN
  // is the exception: the server now waits for data, and Copy goes on from there.
  while (PGresult* result = PQgetResult(server_)) {
    const ServerAnswer answer(result);
    if (PQresultStatus(result) == PGRES_COPY_IN) return;
    if (PQresultStatus(result) == PGRES_FATAL_ERROR && !failure) failure = ServerError(result, sql.toUtf8());
  }
  if (Lost()) ThrowLost();
  if (failure) throw *failure;
}

void ServerLink::Script(const QString& statements) {
  if (!PQsendQuery(server_, statements.toUtf8())) ThrowLost();
  Finish(statements);
}

// Script comes back once the server is ready for data, the callback then puts its lines, and
// Finish, called again, learns whether the server accepted them.
void ServerLink::Copy(const QString& sql,
                      const std::function<void(const std::function<void(const QByteArray&)>& put)>& rows) {
  Script(sql);
  rows([this](const QByteArray& line) {
    if (PQputCopyData(server_, line.constData(), int(line.size())) != 1) ThrowLost();
  });
  // The null stands for a normal end; a text here would make the server abandon the copy.
  if (PQputCopyEnd(server_, nullptr) != 1) ThrowLost();
  Finish(sql);
}

// Computed on this side with a named method, so the server need not be asked for its setting. The
// result is copied into the QByteArray before the guard frees it.
QByteArray ServerLink::Verifier(const QString& user, const QString& password) {
  char* verifier = PQencryptPasswordConn(server_, password.toUtf8(), user.toUtf8(), "scram-sha-256");
  if (!verifier) throw DbError("Heslo nelze zpracovat.");
  const auto free = qScopeGuard([&] { PQfreemem(verifier); });
  return verifier;
}
