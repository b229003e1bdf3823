// The wire to a PostgreSQL server: several commands go out together and come back in one round trip. It speaks the
// server's own SQL, so only the connection to a server and the making of its databases use it.
#pragma once
#include "platform/sql/row_set.h"

class ServerAnswer;
struct pg_conn;
struct pg_result;

// Whether the place of a database is a server's: "postgresql://host:5432/database?sslrootcert=/path/root.crt".
bool IsServerAddress(const QString& place);
QString ServerAddressPart(const QString& address, const char* keyword);  // "user", "dbname"; empty when it has none

struct ServerCommand {
  QByteArray Sql = {};
  std::vector<QByteArray> Values = {};  // of $1, $2 … as texts; an empty one is NULL
  std::vector<DataType> Types = {};     // of the values; where they are missing the server infers them
  enum { Once, Kept, OnlyPrepared } How = Once;
  // Takes each row as soon as it has come, while the server computes the next ones; the answer then holds none.
  std::function<void(const ServerAnswer& row)> Take = {};
};

class ServerAnswer {
 public:
  explicit ServerAnswer(pg_result* result = nullptr);
  int Count() const;
  int Columns() const;
  int Changed() const;
  QByteArrayView Cell(int row, int column) const;  // empty for NULL
  QString Text(int row, int column) const { return QString::fromUtf8(Cell(row, column)); }

 private:
  std::shared_ptr<pg_result> result_;
};

struct ServerLogin {  // what is empty comes from the address
  QString User = {}, Password = {}, Database = {};
  int WaitMilliseconds = 20'000;  // for locks
};

// Everything here throws DbError, with the number that the programs know for the server's error.
class ServerLink {
 public:
  explicit ServerLink(const QString& address, const ServerLogin& login = {});
  ~ServerLink();
  ServerLink(const ServerLink&) = delete;

  // One answer for each command. Outside a transaction they are one together; the first failure skips the rest.
  // A StatementWatch can cancel them.
  std::vector<ServerAnswer> Exchange(const std::vector<ServerCommand>& commands);
  ServerAnswer Run(const QByteArray& sql, const std::vector<QByteArray>& values = {});
  void Script(const QString& statements);
  // COPY … FROM STDIN: `rows` hands its lines to the function that it is given.
  void Copy(const QString& sql, const std::function<void(const std::function<void(const QByteArray&)>& put)>& rows);

  void ForgetStatements();     // those that are kept: their tables have changed
  bool InTransaction() const;  // also in one that has failed
  bool Lost() const;
  bool Busy() const;  // an answer is awaited, and a StatementWatch lets the program work meanwhile
  QByteArray Verifier(const QString& user, const QString& password);  // what the server keeps in place of a password

  static inline std::function<void(const std::vector<ServerCommand>& commands)> AtRoundTrip;  // for measuring

 private:
  struct Sent;
  void Connect(const QString& address, const ServerLogin& login);
  void Send(const ServerCommand& command, std::vector<Sent>& sent);
  pg_result* Next(bool rowsFollow = false);
  pg_result* TakeRows(const std::function<void(const ServerAnswer& row)>& take, std::exception_ptr& refusal);
  void Finish(const QString& sql);
  [[noreturn]] void ThrowLost() const;

  pg_conn* server_ = nullptr;
  QHash<QByteArray, QByteArray> prepared_;  // their names, by text and types
  int lastName_ = 0;
  bool cancelled_ = false;
};
