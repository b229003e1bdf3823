/*
 * Spreads payments over the instalments in POPSPLATKY and takes them back. Money fills the
 * calendar from the earliest due day and leaves it from the latest, and each change goes through
 * UpdateInstalment, which stamps the clerk and the time. A new calendar starts as one instalment,
 * into which the sum paid so far is entered like any other payment. The sum of the paired payments
 * is computed separately, from the links in FISMEZI.
 */
#include "domain/fees/instalments.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/payment_records.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

bool InstalmentsAreOn() { return AtUniversity() && IsFeatureOn(Feature::Instalments); }

bool HasInstalments(int fee) {
  return Value("select count(*) from POPSPLATKY where IDPOP = :FEE", { { "FEE", fee } }).toInt() > 0;
}

static void UpdateInstalment(Dataset& instalment, QVariantMap values) {
  values.insert({ { "KDO", CurrentLogin }, { "DT", Clock() } });
  UpdateById("POPSPLATKY", instalment["ID"].AsInt(), values, "Neúspěšná úprava splátky");
}

// Those of which more went back than came are last.
static QueryRows LatestFirst(int fee) {
  return Rows(R"(
    select * from POPSPLATKY where IDPOP = :FEE
     order by case when UHRAZENO < 0 then 1 else 0 end, DSPLATNOSTI desc, ID desc)",
              { { "FEE", fee } });
}

static Money Withdraw(int fee, const QDate& paidOn, Money amount) {
  QueryRows latest = LatestFirst(fee);
  // Zero tells the caller that nothing was taken, since there is no instalment to carry the
  // amount.
  if (latest.Empty()) return 0;
  // The amount is negative here, so adding it lowers the paid sum, which may fall below zero. One
  // instalment bears it all.
  UpdateInstalment(latest, { { "UHRAZENO", SqlMoney(latest["UHRAZENO"].AsMoney() + amount) },
                             { "DUHRAZENO", paidOn },
                             { "STAV", "S" },
                             { "DSTAV", {} },
                             { "DSPLACENO", {} } });
  return amount;
}

Money ApplyPaymentToInstalments(int fee, const QDate& paidOn, Money amount) {
  if (amount < 0) return Withdraw(fee, paidOn, amount);
  Money left = amount;
  // With two open instalments of 300, a payment of 400 settles the first and leaves 100 in the
  // second. A payment of 700 fills both and returns 600, from which the caller learns that 100
  // found no place.
  for (Dataset& open : Rows(R"(
         select ID, UHRAZENO, CASTKA from POPSPLATKY
          where IDPOP = :FEE and nvl(STAV, 'S') <> 'F' and nvl(UHRAZENO, 0) < CASTKA
          order by DSPLATNOSTI, ID)",
                            { { "FEE", fee } })) {
    if (left == 0) break;
    const Money rest = open["CASTKA"].AsMoney() - open["UHRAZENO"].AsMoney();
    const Money taken = std::min(left, rest);
    QVariantMap values = { { "UHRAZENO", SqlMoney(open["UHRAZENO"].AsMoney() + taken) }, { "DUHRAZENO", paidOn } };
    // Only a full instalment changes its state here; a partly filled one keeps the state it had.
    if (taken == rest) values.insert({ { "STAV", "F" }, { "DSTAV", Clock().date() } });
    UpdateInstalment(open, values);
    left -= taken;
  }
  return amount - left;
}

static QVariant GetPreviousInstalmentPaymentDate(Dataset& instalment) {
  // The history table gives the latest payment day that differs from the current one, or null if
  // there was none.
  return Value("select max(DUHRAZENO) from ZZZL_POPSPLATKY where ID = :ID and DUHRAZENO <> :LAST_PAID",
               { { "ID", instalment["ID"].Value() }, { "LAST_PAID", instalment["DUHRAZENO"].AsDate() } });
}

void ReverseInstalmentPayments(int fee, Money amount, const QDate& lastPaid) {
  for (Dataset& paid : LatestFirst(fee)) {
    if (amount <= 0) break;
    if (paid["UHRAZENO"].AsMoney() <= 0) continue;
    // Taking back 250 from a latest instalment with 200 paid and an earlier one with 300 empties
    // the latest to 'S'. The remaining 50 leave 250 in the earlier one, which becomes 'C'.
    const Money stays = std::max<Money>(paid["UHRAZENO"].AsMoney() - amount, 0);
    amount -= paid["UHRAZENO"].AsMoney() - stays;
    // The day given by the caller wins over the history. It is stored only where some money stays;
    // an emptied instalment loses its day.
    const QVariant paidOn = lastPaid.isValid() ? lastPaid : GetPreviousInstalmentPaymentDate(paid);
    UpdateInstalment(paid, { { "UHRAZENO", SqlMoney(stays) },
                             { "DUHRAZENO", stays ? paidOn : QVariant() },
                             { "STAV", stays ? "C" : "S" },
                             { "DSPLACENO", {} },
                             { "DSTAV", Clock().date() } });
  }
  // The bank has sent the payment back, and what went back is still paired.
  if (amount > 0) Withdraw(fee, lastPaid, -amount);
}

void InsertInstalment(int fee, const QDate& due, Money amount) {
  InsertValues("POPSPLATKY", { { "IDPOP", fee },
                               { "DSPLATNOSTI", due },
                               { "CASTKA", SqlMoney(amount) },
                               { "UHRAZENO", 0 },
                               { "STAV", "S" },
                               { "DSTAV", Clock().date() },
                               { "KDO", CurrentLogin },
                               { "DT", Clock() } });
}

void BeginInstalmentCalendar(int fee) {
  QueryRows stored = LockedFee(fee);
  // The fee is locked before the calendar is looked for. An existing calendar is left untouched,
  // so a repeated call adds nothing.
  if (stored.Empty() || HasInstalments(fee)) return;
  const Money paid = PaidOf(stored);
  // A fee without its own last payment day falls back on the day of its first instalment.
  const Field& lastPaid = stored[stored["DUHRAZENO"].IsNull() ? "SP1SPLACENO" : "DUHRAZENO"];
  InsertInstalment(fee, stored["ASPLATNOST"].AsDay(), stored["ACASTKA"].AsMoney());
  // Less is taken than was paid when the paid sum exceeds the fee. The exception then keeps the
  // caller from committing a calendar that has lost money.
  if (paid != 0 && ApplyPaymentToInstalments(fee, lastPaid.AsDay(), paid) != paid) {
    throw Error("Uhrazená částka nemůže být vyšší než výše splátky!!");
  }
}

bool HasPairedPayments(int fee) {
  return Value("select count(*) from FISMEZI where ID_DLUH = :FEE", { { "FEE", fee } }).toInt() > 0;
}

Money GetPairedSum(int fee) {
  Money sum = 0;
  // The left join keeps links that have no payment in FISPRIJ, so they too reach PaidByLink.
  for (Dataset& link : Rows(R"(
         select POUZITO, m.ZDROJ, CASTKA_MENA, f.MENA, f.UHRAZENO
           from FISMEZI m
           join POPLATKY f on f.ID = ID_DLUH
           left join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
          where ID_DLUH = :FEE)",
                            { { "FEE", fee } })) {
    const std::optional<Money> part = PaidByLink(link, link["MENA"].Text());
    // If even one link has no value in the currency of the fee, the partial sum is dropped and the
    // fee's own paid sum is returned instead.
    if (!part) return link["UHRAZENO"].AsMoney();
    sum += *part;
  }
  return sum;
}
