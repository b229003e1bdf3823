/*
 * Changes the rows of a fee's calendar in POPSPLATKY: it splits one instalment into dated parts,
 * sums several for a merge, moves a lone one and fits them all to a new amount. The state is
 * derived from the amount and the paid sum, so whatever changes either has to store it anew.
 * Splitting locks the fee and commits by itself. Fitting issues several statements without a
 * transaction of its own, so its caller should hold one.
 */
#include "domain/fees/instalment_calendar.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/instalments.h"
#include "platform/house.h"
#include "shell/session_state.h"

constexpr int kMostParts = 99;

// The fee is part of the condition, so the ID of an instalment that belongs to another fee gives
// no row and RequireUnpaid refuses it.
static QueryRows StoredInstalment(int fee, int instalment) {
  return Rows("select * from POPSPLATKY where ID = :ID and IDPOP = :FEE", { { "FEE", fee }, { "ID", instalment } });
}

static void RequireUnpaid(Dataset& instalment, const char* whenPaid) {
  if (instalment.Empty()) throw Error("Splátku mezitím změnil někdo jiný.");
  if (instalment["STAV"].Text() == "F") throw Error(whenPaid);
}

// Of 1000, a paid 1000 gives 'F', 400 gives 'C' and 0 gives 'S'. The test for a positive sum keeps
// an instalment of nothing, or one with a negative paid sum, in 'S'.
QString InstalmentStateOf(Money amount, Money paid) { return paid >= amount && paid > 0 ? "F" : paid > 0 ? "C" : "S"; }

// To the nearest hundredth, and from the middle to the even one.
static Money EqualPart(Money whole, int parts) {
  // Doubling the remainder avoids fractions. 1000 in 3 parts gives 333, as 2 is less than 3. 7 in
  // 2 parts lies in the middle and goes from the odd 3 to 4, while 5 in 2 stays at 2.
  const Money part = whole / parts;
  const Money twiceRest = whole % parts * 2;
  return part + (twiceRest > parts || (twiceRest == parts && part % 2 != 0));
}

static QDate NextInstalmentDate(const InstalmentSplit& split, int further) {
  // Each date is counted from the first one, not from the one before. Monthly from 31 January
  // gives the end of February and then 31 March again, not 28 March.
  const int steps = further * split.Every;
  if (split.Of == InstalmentSplit::Days) return split.FirstDue.addDays(steps);
  return split.FirstDue.addMonths(split.Of == InstalmentSplit::Years ? steps * 12 : steps);
}

void SplitInstalment(int fee, int instalment, const InstalmentSplit& split) {
  if (split.Parts < 1 || split.Parts > kMostParts) throw Error("Splátku lze rozdělit na 1 až 99 částí.");
  DbTransaction together;
  LockedFee(fee);
  QueryRows whole = StoredInstalment(fee, instalment);
  RequireUnpaid(whole, "Splátka je uhrazena, nejde už rozdělovat.");
  const Money part = EqualPart(whole["CASTKA"].AsMoney(), split.Parts);
  // The first part takes the rounding difference: 1000 in 3 gives 334, 333 and 333. It can also
  // run out: 2 in 3 parts gives a part of 1 and leaves 0 for the first, which is refused below.
  const Money first = whole["CASTKA"].AsMoney() - (split.Parts - 1) * part;
  if (part <= 0 || first <= 0) throw Error("Splátka je na tolik částí příliš nízká.");
  Money unassigned = whole["UHRAZENO"].AsMoney();
  for (int number = 0; number < split.Parts; ++number) {
    const Money amount = number == 0 ? first : part;
    // A paid 400 over 334, 333 and 333 is laid out as 334, 66 and 0. The last part takes all that
    // remains, so the paid total stays the same even if it exceeds the amount.
    const Money paid = number + 1 == split.Parts ? unassigned : std::min(unassigned, amount);
    unassigned -= paid;
    const QString state = InstalmentStateOf(amount, paid);
    const QDate paidOn = paid != 0 ? whole["DUHRAZENO"].AsDay() : QDate();
    QVariantMap row = { { "DSPLATNOSTI", NextInstalmentDate(split, number) },
                        { "CASTKA", SqlMoney(amount) },
                        { "UHRAZENO", SqlMoney(paid) },
                        { "DUHRAZENO", paidOn },
                        { "STAV", state },
                        { "DSTAV", Clock().date() },
                        { "DSPLACENO", state == "F" ? paidOn : QDate() },
                        { "KDO", CurrentLogin },
                        { "DT", Clock() },
                        { "IDPOP", fee } };
    // The first part reuses the stored row and keeps its ID; the others become new rows.
    number == 0 ? UpdateById("POPSPLATKY", instalment, row) : InsertValues("POPSPLATKY", row);
  }
  together.Commit();
}

MergedInstalments SumInstalments(int fee, const std::vector<int>& instalments) {
  MergedInstalments sum;
  for (const int instalment : instalments) {
    QueryRows row = StoredInstalment(fee, instalment);
    RequireUnpaid(row, "Splátka je uhrazena, nejde už slučovat.");
    sum.Amount += row["CASTKA"].AsMoney();
    sum.Paid += row["UHRAZENO"].AsMoney();
    // The merged instalment is due on the latest of the days, so no part of it falls due earlier
    // than before.
    sum.Due = std::max(sum.Due, row["DSPLATNOSTI"].AsDay());
    sum.LastPaid = std::max(sum.LastPaid, row["DUHRAZENO"].AsDay());
  }
  return sum;
}

Money PaidByHand(int fee) {
  return MoneyOf(Value("select sum(UHRAZENO) from POPSPLATKY where IDPOP = :FEE", { { "FEE", fee } })) -
         GetPairedSum(fee);
}

void FitInstalments(int fee, Money decided) {
  struct Instalment {
    int Id;
    Money Before, Amount, Paid;
    bool Settled;
  };
  std::vector<Instalment> calendar;
  Money excess = -decided;
  for (Dataset& row :
       Rows("select * from POPSPLATKY where IDPOP = :FEE order by DSPLATNOSTI desc, ID desc", { { "FEE", fee } })) {
    const Money amount = row["CASTKA"].AsMoney();
    calendar.push_back({ row["ID"].AsInt(), amount, amount, row["UHRAZENO"].AsMoney(), row["STAV"].Text() == "F" });
    excess += amount;
  }
  for (const bool alsoPaid : { false, true }) {
    for (Instalment& each : calendar) {
      // The first round leaves settled instalments alone and cuts others no lower than their paid
      // sum. Only if that is not enough does the second round cut into paid ones.
      const Money floor = alsoPaid ? 0 : each.Settled ? each.Amount : std::max<Money>(each.Paid, 0);
      // From 400, 300 and 300 down to 500 the excess is 500: the last falls to 0 and the middle
      // one to 100. Up to 1200 the excess is -200, and the last rises to 500 at once.
      const Money cut = std::min(excess, std::max<Money>(each.Amount - floor, 0));  // negative: it takes all of a rise
      each.Amount -= cut;
      excess -= cut;
    }
  }
  for (const Instalment& each : calendar) {
    if (each.Amount == each.Before) continue;
    // The rows run from the latest, so back() is the earliest instalment, the one that stays when
    // the decided amount is zero.
    if (each.Amount == 0 && each.Paid == 0 && (decided != 0 || &each != &calendar.back())) {
      Change("delete from POPSPLATKY where ID = :ID", { { "ID", each.Id } });
      continue;
    }
    Change(R"(
      update POPSPLATKY
         set CASTKA = :AMOUNT, STAV = :STATE, DSPLACENO = case when :STATE = 'F' then nvl(DSPLACENO, DUHRAZENO) end,
             DSTAV = trunc(sysdate), KDO = :WHO, DT = sysdate
       where ID = :ID)",
           { { "AMOUNT", SqlMoney(each.Amount) },
             { "STATE", InstalmentStateOf(each.Amount, each.Paid) },
             { "WHO", CurrentLogin },
             { "ID", each.Id } });
  }
}

// The conditions and the change are one statement, so nothing can alter the row between the check
// and the move. The count of changed rows is the answer.
bool MoveOnlyInstalment(int fee, const QDate& from, const QDate& to) {
  return Change(R"(
           update POPSPLATKY own set DSPLATNOSTI = :MOVED_TO, KDO = :WHO, DT = sysdate
            where IDPOP = :FEE and nvl(STAV, 'S') <> 'F' and trunc(DSPLATNOSTI) = :MOVED_FROM
              and not exists (select 1 from POPSPLATKY other where other.IDPOP = own.IDPOP and other.ID <> own.ID))",
                { { "FEE", fee }, { "MOVED_FROM", from }, { "MOVED_TO", to }, { "WHO", CurrentLogin } }) > 0;
}
