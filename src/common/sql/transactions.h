// Transactions of the main session. They nest: one that begins inside another is a part of it, and only the outermost
// one commits. It saves all or nothing: after a failed statement or a part that was given up, Commit throws, also when
// the failure was swallowed by ExecQuery or a catch.
//
//   DbTransaction together;
//   Change(…);
//   {
//     const MayFail extra;  // the save goes on without it
//     UpdateRows(…);
//   }
//   together.Commit();
#pragma once

// Rolls back at its end unless Commit was called.
class DbTransaction {
 public:
  DbTransaction();
  ~DbTransaction();
  DbTransaction(const DbTransaction&) = delete;
  void Commit();        // throws an Error when Failed
  bool Failed() const;  // a statement has failed or a part was given up since the outermost transaction began

 private:
  const size_t level_;
  const int failures_;
  bool open_ = true;
};

// Marks statements whose failure is allowed for. When one of them fails or an exception leaves the scope, all that was
// written in the scope is taken back, and the transaction around it stays sound. Outside a transaction each statement
// is final at once; the scope then only keeps its failures out of Session::Failures.
class MayFail {
 public:
  MayFail();
  ~MayFail();
  MayFail(const MayFail&) = delete;

 private:
  const int failures_, exceptions_;
  const bool givenUp_;
  QString savepoint_;
};

// The same nesting without a scope; prefer DbTransaction. Every start needs its commit or its rollback, and a commit
// that throws is followed by the rollback. Neither ends a level that a DbTransaction began.
void StartDbTransaction();
void CommitDbTransaction();
void RollbackDbTransaction();
