#include "common/sql/transactions.h"

#include "common/sql/open_transaction.h"
#include "platform/data/session.h"

namespace {

enum class BegunBy { Call, Scope };

struct Nesting {
  std::vector<BegunBy> Levels = {};  // the outermost first
  int Failures = 0;                  // of the session when the outermost level began
  bool GivenUp = false;
};

Nesting nesting;

// Returns the number of levels around the new one.
size_t Begin(BegunBy by) {
  Session& session = MainSession();
  if (nesting.Levels.empty() || !session.InTransaction()) {  // levels of a lost connection are gone with it
    session.Begin();
    nesting = { .Failures = session.Failures() };
  }
  nesting.Levels.push_back(by);
  return nesting.Levels.size() - 1;
}

bool Spoilt() { return nesting.GivenUp || MainSession().Failures() != nesting.Failures; }

[[noreturn]] void RefuseCommit() { throw Error("Změny nebyly uloženy, jejich část se nezdařila."); }

void GiveUp(size_t level) {
  if (level == 0) {
    nesting = {};
    MainSession().Rollback();
  } else if (level <= nesting.Levels.size()) {
    nesting.Levels.resize(level);
    nesting.GivenUp = true;
  }
}

void Finish(size_t level) {
  if (level == 0) {
    MainSession().Commit();
    nesting = {};
  } else if (level < nesting.Levels.size()) {
    nesting.Levels.resize(level);
  }
}

}  // namespace

DbTransaction::DbTransaction() : level_(Begin(BegunBy::Scope)), failures_(nesting.Failures) {}

DbTransaction::~DbTransaction() {
  try {
    if (open_) GiveUp(level_);
  } catch (const Error&) {  // a lost connection has rolled back by itself
  }
}

void DbTransaction::Commit() {
  if (Failed()) RefuseCommit();
  Finish(level_);
  open_ = false;
}

bool DbTransaction::Failed() const { return nesting.GivenUp || MainSession().Failures() != failures_; }

MayFail::MayFail()
    : failures_(MainSession().Failures()), exceptions_(std::uncaught_exceptions()), givenUp_(nesting.GivenUp) {
  if (!MainSession().InTransaction()) return;
  savepoint_ = "MAY_FAIL_" + QString::number(nesting.Levels.size());
  MainSession().Run("savepoint " + savepoint_);
  nesting.Levels.push_back(BegunBy::Scope);
}

MayFail::~MayFail() {
  Session& session = MainSession();
  if (savepoint_.isEmpty()) {
    if (session.Connected()) session.ForgetFailures(failures_);
    return;
  }
  if (!nesting.Levels.empty()) nesting.Levels.pop_back();
  try {
    if (session.Failures() != failures_ || nesting.GivenUp != givenUp_ || std::uncaught_exceptions() != exceptions_) {
      session.Run("rollback to savepoint " + savepoint_);
      session.ForgetFailures(failures_);
      nesting.GivenUp = givenUp_;
    }
    // Every savepoint that is kept makes each later write of the transaction slower.
    if (session.InTransaction()) session.Run("release savepoint " + savepoint_);
  } catch (const Error&) {  // this failure is counted, so the whole transaction is refused
  }
}

bool InDbTransaction() { return !nesting.Levels.empty(); }

void StartDbTransaction() { Begin(BegunBy::Call); }

void CommitDbTransaction() {
  if (nesting.Levels.empty()) return MainSession().Commit();  // it still frees the row locks
  const size_t level = nesting.Levels.size() - 1;
  const bool own = nesting.Levels.back() == BegunBy::Call;
  if (Spoilt()) {
    if (own && level == 0) GiveUp(0);  // others must not wait for a caller that has no catch
    RefuseCommit();
  }
  if (own) Finish(level);
}

void RollbackDbTransaction() {
  if (nesting.Levels.empty()) return GiveUp(0);
  if (nesting.Levels.back() == BegunBy::Call) return GiveUp(nesting.Levels.size() - 1);
  nesting.GivenUp = true;
}
