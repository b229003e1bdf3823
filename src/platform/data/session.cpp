/*
 * Holds at most one Connection and lends it to statements. Run, Describe, Call and Commit pass
 * through Guarded, which counts a failure, tells OnError, and throws the same error on. Begin,
 * Rollback and OutputLines go to the connection directly, so their errors are neither counted nor
 * told here. Connect must come first, as Database() throws without a connection.
 */
#include "platform/data/session.h"

#include "platform/data/database_places.h"
#include "platform/sql/ora_errors.h"

Session::Session() = default;
Session::~Session() = default;

Session& MainSession() {
  static Session session;
  return session;
}

// ServerFile, when set, replaces PlaceOfAlias altogether; an empty answer from either leads to the
// data folder, where alias "Main" becomes "main.db".
QString Session::DatabaseFile() const {
  if (Server.contains('/')) return Server;
  const QString set = ServerFile ? ServerFile(Server) : PlaceOfAlias(Server);
  if (!set.isEmpty()) return set;
  return DataFolder() + '/' + Server.toLower() + ".db";
}

void Session::Connect() {
  if (Connected()) return;
  auto failed = qScopeGuard([this] { ++failures_; });  // so has the statement that needs the connection
  if (BeforeConnect) BeforeConnect();
  std::unique_ptr<Connection> connection = Connection::Open(DatabaseFile());
  connection->SignIn(User, Password);
  // Kept only after SignIn has succeeded, so a refused password leaves the session disconnected;
  // AfterConnect can already run statements.
  connection_ = std::move(connection);
  try {
    if (AfterConnect) AfterConnect();
  } catch (...) {  // the hook refuses this database
    connection_.reset();
    throw;
  }
  failed.dismiss();
}

void Session::Disconnect() {
  if (!Connected()) return;
  connection_.reset();
  if (AfterDisconnect) AfterDisconnect();
}

std::unique_ptr<Connection> Session::AttachForTests(std::unique_ptr<Connection> connection, const QString& user) {
  connection_.swap(connection);
  User = user;
  if (connection_) connection_->SetUser(user.toUpper());
  return connection;
}

Connection& Session::Database() {
  if (!connection_) throw OraError(3114);
  return *connection_;
}

Session::ReadingOnly::ReadingOnly(Session& session)
    : session_(session), before_(session.Database().SetReadOnly(true)) {}

Session::ReadingOnly::~ReadingOnly() {
  // The connection may have been dropped meanwhile, and Database() would then throw from a
  // destructor. Restoring before_ lets these objects nest.
  if (session_.Connected()) session_.Database().SetReadOnly(before_);
}

void Session::Begin() { Database().Begin(); }

// Also the way out of a transaction whose connection is gone.
void Session::Rollback() {
  if (connection_) connection_->Rollback();
}

bool Session::InTransaction() const { return connection_ && connection_->InTransaction(); }
bool Session::InWriteTransaction() const { return connection_ && connection_->InWriteTransaction(); }

template <class Action>
auto Session::Guarded(const QString& component, const Action& action) {
  ++running_;
  const auto ran = qScopeGuard([this] { --running_; });
  try {
    // Database() is called inside the try, so a missing connection is counted and told like a
    // failed statement.
    return action(Database());
  } catch (DbError& error) {
    ++failures_;
    if (error.Component.isEmpty()) error.Component = component;
    if (OnError && !telling_) {
      // Gives the former state, which the guard below restores even when the hook throws, provided
      // that a connection is still there.
      const bool reading = connection_ && connection_->SetReadOnly(false);  // the hook writes its log
      const auto told = qScopeGuard([this, reading] {
        telling_ = false;
        if (reading && connection_) connection_->SetReadOnly(true);
      });
      telling_ = true;
      OnError(error);
    }
    // Only the outermost action may drop the connection: those around an inner one still hold a
    // reference to it. It goes before the hooks run, so they find the session disconnected.
    if (error.Kind == DbErrorKind::ConnectionLost && Connected() && running_ == 1) {
      connection_.reset();
      if (OnConnectionLost) OnConnectionLost();
      if (AfterDisconnect) AfterDisconnect();
    }
    throw;
  }
}

void Session::Commit() {
  Guarded({}, [](Connection& connection) { connection.Commit(); });
}

SqlResult Session::Run(const QString& sql, ParamList& params, const QString& component) {
  return Guarded(component, [&](Connection& connection) { return connection.Run(sql, params); });
}

SqlResult Session::Run(const QString& sql) {
  ParamList none;
  return Run(sql, none);
}

std::vector<ResultColumn> Session::Describe(const QString& sql) {
  return Guarded({}, [&](Connection& connection) { return connection.Describe(sql); });
}

void Session::Call(const QString& routine, ParamList& params) {
  Guarded(routine, [&](Connection& connection) { return connection.Call(routine, params); });
}

// Taking the lines empties the buffer, so each is handed out once.
QStringList Session::OutputLines() { return std::exchange(Database().OutputLines, {}); }
