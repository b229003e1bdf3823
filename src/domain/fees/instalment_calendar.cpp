#include "domain/fees/instalment_calendar.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/instalments.h"
#include "platform/house.h"
#include "shell/session_state.h"

constexpr int kMostParts = 99;

static QueryRows StoredInstalment(int fee, int instalment) {
  return Rows("select * from POPSPLATKY where ID = :ID and IDPOP = :FEE", { { "FEE", fee }, { "ID", instalment } });
}

static void RequireUnpaid(Dataset& instalment, const char* whenPaid) {
  if (instalment.Empty()) throw Error("Splátku mezitím změnil někdo jiný.");
  if (instalment["STAV"].Text() == "F") throw Error(whenPaid);
}

QString InstalmentStateOf(Money amount, Money paid) { return paid >= amount && paid > 0 ? "F" : paid > 0 ? "C" : "S"; }

// To the nearest hundredth, and from the middle to the even one.
static Money EqualPart(Money whole, int parts) {
  const Money part = whole / parts;
  const Money twiceRest = whole % parts * 2;
  return part + (twiceRest > parts || (twiceRest == parts && part % 2 != 0));
}

static QDate NextInstalmentDate(const InstalmentSplit& split, int further) {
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
  const Money first = whole["CASTKA"].AsMoney() - (split.Parts - 1) * part;
  if (part <= 0 || first <= 0) throw Error("Splátka je na tolik částí příliš nízká.");
  Money unassigned = whole["UHRAZENO"].AsMoney();
  for (int number = 0; number < split.Parts; ++number) {
    const Money amount = number == 0 ? first : part;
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
    sum.Due = std::max(sum.Due, row["DSPLATNOSTI"].AsDay());
    sum.LastPaid = std::max(sum.LastPaid, row["DUHRAZENO"].AsDay());
  }
  return sum;
}

Money PaidByHand(int fee) {
  return MoneyOf(Value("select sum(UHRAZENO) from POPSPLATKY where IDPOP = :FEE", { { "FEE", fee } })) -
         GetPairedSum(fee);
}
