// The transactions of a connection to a server. There an error would spoil the whole transaction, so each statement
// stands in a savepoint of its own.
#include <QElapsedTimer>
#include <QThread>

#include "platform/house.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/server/server_connection.h"

static QByteArray PointName(int number) { return "point_" + QByteArray::number(number); }

static ServerCommand Kept(const QByteArray& sql, std::vector<QByteArray> values = {}) {
  return { sql, std::move(values), {}, ServerCommand::Kept };
}

void ServerConnection::AddPretence() {
  if (!pretends_) return;
  const QByteArray now = CellOfDate(Clock()), user = user_.toUtf8();
  if (std::exchange(pretence_, now + user) == now + user) return;
  waiting_.push_back(
      Kept("SELECT set_config('vantero.now', $1, false), set_config('vantero.login', $2, false)", { now, user }));
}

// The server's transaction begins with the first statement that writes or locks.
std::vector<ServerAnswer> ServerConnection::Send(std::vector<ServerCommand> commands, Effect effect) {
  ServerLink& link = Link();
  if (effect == Effect::Writes && (readOnly_ || alwaysReadOnly_)) throw OraError(alwaysReadOnly_ ? 16000 : 1456);
  if (effect != Effect::Reads && lost_) throw OraError(2091, -1, "transaction rolled back");
  if (link.Busy()) {
    if (effect != Effect::Reads) throw OraError(54);
    if (!spare_ || spare_->Lost()) spare_ = std::make_unique<ServerLink>(address_, login_);
    return spare_->Exchange(commands);
  }
  if (!begun_ && link.InTransaction()) link.Run("ROLLBACK");  // it was given up while the link was busy
  if (effect != Effect::Reads) expected_.reset();
  const bool begins = open_ && !begun_ && effect != Effect::Reads;
  const bool guarded = begun_;
  AddPretence();
  std::vector<ServerCommand> all = std::exchange(waiting_, {});
  if (begins) all.push_back(Kept("BEGIN"));
  if (guarded) all.push_back(Kept("SAVEPOINT statement"));
  if (readOnly_) all.push_back(Kept("SELECT set_config('transaction_read_only', 'on', true)"));
  const bool numbered = effect == Effect::Writes && (begins || begun_) && number_.isEmpty();
  if (numbered) all.push_back(Kept("SELECT pg_current_xact_id()"));
  const auto first = qsizetype(all.size()), count = qsizetype(commands.size());
  all.insert(all.end(), std::move_iterator(commands.begin()), std::move_iterator(commands.end()));
  if (guarded) all.push_back(Kept("RELEASE statement"));
  if (effect == Effect::Writes) ++changes_;
  try {
    const std::vector<ServerAnswer> answers = link.Exchange(all);
    begun_ |= begins;
    wrote_ |= begun_ && effect == Effect::Writes;
    if (numbered) number_ = answers[size_t(first - 1)].Cell(0, 0).toByteArray();
    return { answers.begin() + first, answers.begin() + first + count };
  } catch (const DbError&) {
    Undo(guarded ? "statement" : "");
    if (guarded && begun_) waiting_.push_back(Kept("RELEASE statement"));
    throw;
  }
}

void ServerConnection::Flush() {
  if (!waiting_.empty()) Link().Exchange(std::exchange(waiting_, {}));
}

void ServerConnection::TransactionEnds() {
  begun_ = wrote_ = false;
  number_.clear();
  endedPoints_ = lastPoint_;
}

// Takes back all that followed the savepoint, or without one the server's whole transaction. When the savepoint cannot
// be reached, the transaction is lost, which its next write or its commit says. Never throws.
void ServerConnection::Undo(const QByteArray& point) {
  pretence_.clear();  // it may be taken back too
  if (wrote_) ++changes_;
  try {
    if (!point.isEmpty()) {
      waiting_.push_back({ "ROLLBACK TO " + point });
      return Flush();
    }
  } catch (const DbError&) {
    lost_ = true;
  }
  TransactionEnds();
  waiting_.clear();
  try {
    if (link_ && link_->InTransaction()) link_->Run("ROLLBACK");
  } catch (const DbError&) {  // without its connection the server rolls back by itself
  }
}

// For a commit whose answer was lost with the connection: who took it for a failure would enter everything twice. Empty
// when the server cannot be asked.
std::optional<bool> ServerConnection::WasCommitted() const {
  constexpr int kMilliseconds = 3000;  // a commit that has reached the server takes less
  if (number_.isEmpty()) return false;
  QElapsedTimer waited;
  waited.start();
  try {
    ServerLink link(address_, login_);
    for (;;) {
      const QString state = link.Run("SELECT pg_xact_status($1::xid8)", { number_ }).Text(0, 0);
      if (state != "in progress" || waited.elapsed() > kMilliseconds) return state == "committed";
      QThread::msleep(50);
    }
  } catch (const DbError&) {
    return {};
  }
}

void ServerConnection::CommitKeeping(size_t locks) {
  try {
    if (lost_) throw OraError(2091, -1, "transaction rolled back");
    if (begun_) waiting_.push_back(Kept("COMMIT"));
    if (wrote_) ++changes_;
    Flush();
  } catch (const DbError& error) {
    const std::optional<bool> stored = error.Kind == DbErrorKind::ConnectionLost ? WasCommitted() : false;
    if (!stored.value_or(false)) {
      RollbackKeeping(locks);
      if (stored) throw;
      DbError unknown = error;
      static_cast<Error&>(unknown) = Error(
          error.Text +
          "\r\nSpojení se přerušilo právě při ukládání. Než budete ukládat znovu, ověřte, zda údaje už nejsou uložené.");
      throw unknown;
    }
  }
  TransactionEnds();
  ReleaseLocks(locks);
}

void ServerConnection::RollbackKeeping(size_t locks) {
  if (begun_) Undo({});
  lost_ = false;
  ReleaseLocks(locks);
}

ServerConnection::Savepoint ServerConnection::MarkPoint(const QString& name) {
  const Savepoint point{ .Name = name, .Number = begun_ ? ++lastPoint_ : 0, .Locks = locks_.size() };
  if (begun_) waiting_.push_back({ "SAVEPOINT " + PointName(point.Number) });
  return point;
}

void ServerConnection::ReturnToPoint(const Savepoint& point) {
  if (begun_) Undo(point.Number > endedPoints_ ? PointName(point.Number) : "");
  ReleaseLocks(point.Locks);
}

void ServerConnection::ForgetPoint(const Savepoint& point) {
  if (point.Number > endedPoints_) waiting_.push_back({ "RELEASE " + PointName(point.Number) });
}
