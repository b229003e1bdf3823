// The programs' one session with the database. Statements are Oracle SQL.
#pragma once
#include "platform/data/dataset.h"
#include "platform/sql/connection.h"

class Session;
Session& MainSession();  // the session that queries use unless told otherwise

class Session {
 public:
  QString Server = {}, User = {}, Password = {};  // Server: alias, or the path of a file
  Hook BeforeConnect, AfterConnect, AfterDisconnect, OnConnectionLost;
  std::function<void(const DbError&)> OnError;              // told of every error before it is thrown on
  std::function<QString(const QString& alias)> ServerFile;  // the settings' path for an alias; empty = the data folder

  Session();
  ~Session();
  void Connect();  // throws DbError: ORA-01017 for a wrong account or password, ORA-28000 for a locked one
  void Disconnect();
  bool Connected() const { return connection_ != nullptr; }
  QString DatabaseFile() const;  // what Server stands for

  void Begin();  // goes on in a transaction that is open
  void Commit();
  void Rollback();
  bool InTransaction() const;
  bool InWriteTransaction() const;            // others wait for this one: no window may ask the user anything now
  int Failures() const { return failures_; }  // statements that have failed so far, whoever dealt with it
  void ForgetFailures(int count) { failures_ = count; }  // back to an earlier count: those since were allowed for

  SqlResult Run(const QString& sql, ParamList& params, const QString& component = {});
  SqlResult Run(const QString& sql);
  std::vector<ResultColumn> Describe(const QString& sql);
  void Call(const QString& routine, ParamList& params);
  QStringList OutputLines();  // what the server's output buffer holds

  class ReadingOnly {  // while it lives, no statement writes, whatever it begins with: for queries that users typed
   public:
    explicit ReadingOnly(Session& session = MainSession());
    ~ReadingOnly();
    ReadingOnly(const ReadingOnly&) = delete;

   private:
    Session& session_;
    const bool before_;
  };

  Connection& Database();  // for datasets and stored code; throws ORA-03114 when not connected
  // Signs in without a password, or out with a null connection. Gives the one that was there before.
  std::unique_ptr<Connection> AttachForTests(std::unique_ptr<Connection> connection, const QString& user);

 private:
  template <class Action>
  auto Guarded(const QString& component, const Action& action);
  std::unique_ptr<Connection> connection_;
  int running_ = 0;  // actions inside each other
  int failures_ = 0;
  bool telling_ = false;  // of an error: what the hook runs meanwhile is not told again
};
