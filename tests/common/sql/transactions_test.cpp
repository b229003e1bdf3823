/*
 * Runs small write functions inside an outer transaction and compares the codes that are stored
 * afterwards. Each function runs twice, once with a DbTransaction scope outside and once with the
 * Start and Commit calls. An inner part that is given up or fails dooms the outer commit, unless a
 * MayFail encloses it.
 */
#include "common/sql/transactions.h"

#include <doctest/doctest.h>

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "test_house.h"

static void Write(const QString& code) { Change("insert into STAZ (KOD, NAZEV) values (:K, 'x')", { { "K", code } }); }

static void FailUnnoticed() {
  Query wrong;
  wrong.SetSql("update STAZ set NENI = 1");
  ExecQuery(wrong, { .Execute = true, .ShowError = false });
}

static void GiveUpPart() {
  const DbTransaction part;
  Write("b");
}

static void CommitPartByCalls() {
  StartDbTransaction();
  Write("b");
  CommitDbTransaction();
}

static void RollBackPartByCalls() {
  StartDbTransaction();
  Write("b");
  RollbackDbTransaction();
}

// MayFail takes back b together with the failed update, while a of the outer transaction can still
// be committed.
static void FailOnPurpose() {
  const MayFail extra;
  Write("b");
  FailUnnoticed();
}

static void SucceedBesideAllowedFailure() {
  const MayFail extra;
  Write("c");
  // Destroyed before extra, so the part given up stays inside inner and c survives.
  const MayFail inner;
  GiveUpPart();
}

TEST_CASE("transactions: both ways nest, and save all or nothing") {
  TestHouse house;
  const auto takeStored = [&] {
    CHECK_FALSE(MainSession().InTransaction());
    const QString stored = house.Rows("select KOD from STAZ where NAZEV = 'x' order by KOD").join("");
    house.Run("delete from STAZ where NAZEV = 'x'");
    return stored;
  };
  const std::pair<void (*)(), QString> cases[] = {
    { FailUnnoticed, "" },       { GiveUpPart, "" },     { CommitPartByCalls, "ab" },
    { RollBackPartByCalls, "" }, { FailOnPurpose, "a" }, { SucceedBesideAllowedFailure, "ac" },
  };
  for (const auto& [inside, stored] : cases) {
    for (const bool byCalls : { false, true }) {
      bool refused = false;
      try {
        std::optional<DbTransaction> scope;
        byCalls ? StartDbTransaction() : void(scope.emplace());
        Write("a");
        inside();
        byCalls ? CommitDbTransaction() : scope->Commit();
      } catch (const Error&) {
        refused = true;
      }
      CHECK(refused == stored.isEmpty());
      CHECK(takeStored() == stored);
    }
  }
  {
    // Nobody calls Commit on the scope, and the extra CommitDbTransaction has no start of its own,
    // so nothing may be stored.
    const DbTransaction dropped;
    CommitPartByCalls();
    CommitDbTransaction();
  }
  CHECK(takeStored() == "");
}
