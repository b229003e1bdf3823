/*
 * Tells how far the demand for an instalment has come, and keeps fees in step with their studies.
 * The checks list fees joined with their studies, decide on each from the listed row, and write
 * through Uprav, which locks the fee and skips it if the compared columns have changed since.
 * CheckInstalments first voids fees or makes them manual, then lists again to renew the reminder
 * states. FollowFeesAgain takes the manual mark back, and SplitIntoTwoInstalments sets that mark
 * itself and therefore has to write the reminder states too.
 */
#include "domain/fees/reminder_states.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/fees/instalment_calendar.h"
#include "domain/fees/instalments.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static const QString kUpdateFailed = "Nezdařila se úprava záznamu v tab. POPLATKY";

// Sent and delivered are each the newest over the typed days, letters, recorded calls and the
// calendar, so the two may come from different calls. An invalid QDate sorts before a valid one,
// so std::max passes over a missing day. The letters, calls and calendar are searched by fee alone
// and count for either instalment.
FeeCall NewestCallFor(Dataset& fee, const QString& instalment) {
  const QDate sent = fee[instalment + "VYZVAODES"].AsDay(), delivered = fee[instalment + "VYZVADORU"].AsDay();
  QueryRows calls = Rows(R"(
    select max(SENT) SENT, max(DELIVERED) DELIVERED
      from (select DATUMODESLANI SENT, DATUMDORUCENI DELIVERED from DORUCOVANI d
             where POPLATEKID = :FEE and TYPSOUBORU in ('VYZVP1', 'VYZVP2') and )" +
                             NotCancelled("d") + R"(
            union all
            select DVYRIZENI, OBDRZENO from SPREZKUMY
             where IDENT = (select PIDENT from POPLATKY where ID = :FEE) and POPLATKY_ID = :FEE and TYP in ('VZ', 'VD')
            union all
            select DODESLANIVYZVY, DDORUCENIVYZVY from POPSPLATKY where IDPOP = :FEE))",
                         { { "FEE", fee["ID"].Value() } });
  return { std::max(sent, calls["SENT"].AsDay()), std::max(delivered, calls["DELIVERED"].AsDay()) };
}

QString GetInstalmentReminderState(Dataset& fee, const QString& instalment, bool reopened) {
  const QDate today = Clock().date();
  const bool byFee = AtUniversity() && instalment == "SP1";  // there SP1SPLATNOSTR is the day before any deferral
  const QDate due = byFee ? OpenDueDateOf(fee) : fee[instalment + "SPLATNOSTR"].AsDay();
  const bool open = reopened || (fee["STAV"].Text() == "S" && fee[instalment + "STAV"].Text() == "S");
  // The due day itself already counts as due. Without an amount or a due day there is nothing to
  // remind of.
  if (!open || fee[instalment + "CASTKA"].IsNull() || due.isNull() || today < due) return {};
  // A former call was for an earlier instalment, or for the day before a deferral.
  const auto [sent, delivered] = NewestCallFor(fee, instalment);
  // A call sent on the due day is valid; one sent the day before leaves the state at Y.
  if (sent.isNull() || sent < due) return "Y";
  // A delivery older than the newest call belongs to a former one: delivered on the 5th and sent
  // again on the 12th gives O.
  if (delivered.isNull() || delivered < sent) return "O";
  const qint64 days = delivered.daysTo(today);
  // With ParSpDoLimit 30 and ParSpNadLimit 60, 29 days give R, 30 to 59 nothing, and 60 B.
  return days >= ParSpNadLimit ? "B" : days < ParSpDoLimit ? "R" : "";
}

// Shared by the lists and by IsAsListed, so that both read the same columns under the same names.
static const QString kListed =
    "SSTAV, SDSTAV, SDOSTAV, POPLATKY.* from POPLATKY join STUDIUM on SIDENT = PIDENT where " + kStudyFeeTypes;

static QueryRows FeesWithStudies(Where fees, const QString& caption) {
  if (WorksForOneFaculty()) AddCondition(fees, { "SFAK = :FAK", { { "FAK", CurrentFaculty } } });
  return Rows("select " + kListed + " and " + fees.Text + " order by PIDENT, ID", fees.Values, caption);
}

// The caller's function stops the check by returning false; without one it runs to the end. Row()
// counts from zero.
static bool GoesOn(const FeeProgress& progress, const QString& what, const Dataset& fees) {
  return !progress || progress(QString("%1: %2 / %3").arg(what).arg(fees.Row() + 1).arg(fees.Count()));
}

// A check takes long, and colleagues work meanwhile: what they have changed is left to the next one.
static bool IsAsListed(Dataset& fee) {
  QueryRows now = Rows("select " + kListed + " and ID = :FEE", { { "FEE", fee["ID"].Value() } });
  return std::ranges::all_of(
      std::array{ "SSTAV", "SDSTAV", "SDOSTAV", "STAV", "SP1STAV", "UHRAZENO", "SP1SPLACENO", "VRCASTKA" },
      [&](const char* column) { return now[column].Text() == fee[column].Text(); });
}

// The lock comes before the comparison, so that nobody can change the fee between the comparison
// and the write. A fee that differs is left without a commit. `stamped` chooses UpdateFee; the
// reminder states go by the plain UpdateById.
static void Uprav(Dataset& fee, const QVariantMap& values, bool stamped) {
  Attempt([&] {
    const int id = fee["ID"].AsInt();
    DbTransaction together;
    LockedFee(id);
    if (!IsAsListed(fee)) return;
    stamped ? UpdateFee(id, values, kUpdateFailed) : UpdateById("POPLATKY", id, values, kUpdateFailed);
    together.Commit();
  });
}

static QVariantMap ReminderStatesOf(Dataset& fee) {
  return { { "SP1STAVPOV", GetInstalmentReminderState(fee, "SP1") },
           { "SP2STAVPOV", GetInstalmentReminderState(fee, "SP2") } };
}

static void FollowStudy(Dataset& fee) {
  const QDate from = fee["PLATNOSTOD"].AsDay();
  const QDate stateSince = fee["SDSTAV"].AsDay();
  if (stateSince.isNull()) return;
  // A period that begins on the very day of the change of state is kept; one that begins a day
  // later is voided.
  if (IsOneOf(fee["SSTAV"].Text(), "AZ") && from > stateSince && fee["STAV"].Text() == "S") {
    Uprav(fee, { { "STAV", "N" }, { "NEPLATNA", Clock().date() } }, true);
  }
  const QDate until = fee["SDOSTAV"].AsDay();  // a period that begins afterwards is owed as ever
  // Both ends belong to the interruption, and without an end it is open. If it lasts from day 10
  // to day 40, periods that begin on day 10 or 40 are in it, and one from day 41 is not.
  const bool inInterruption = fee["SSTAV"].Text() == "P" && from >= stateSince && !(until.isValid() && from > until);
  if (inInterruption && fee["VYROZUMENI"].Text() == "S" && fee["SP1TYP"].Text() == "A") {
    QVariantMap manual = { { "SP1TYP", "M" } };
    // The second instalment is made manual just when it has a due day and is still automatic, so a
    // fee with one instalment gets no type for the other.
    if (!fee["SP2SPLATNOSTR"].IsNull() && fee["SP2TYP"].Text() == "A") manual["SP2TYP"] = "M";
    Uprav(fee, manual, true);
  }
}

void CheckInstalments(const FeeProgress& progress) {
  // A missing SP1TYP counts as automatic and a missing SP2TYP as manual. So a fee with a manual
  // first instalment and no type for the second is left out, while one with neither type is
  // examined.
  const Where examined =
      "STAV not in ('O', 'Z', 'N', 'V', 'F') and not (nvl(SP1TYP, 'A') = 'M' and nvl(SP2TYP, 'M') = 'M')";
  const QString failed = "Chyba při dotazu do DB - tabulky POPLATKY, STUD";
  for (Dataset& fee : FeesWithStudies(examined, failed)) {
    if (!GoesOn(progress, "Splátky", fee)) return;
    FollowStudy(fee);
  }
  // The list is read anew because the first pass may have changed STAV, and Uprav would skip a fee
  // that no longer matches its listed row.
  for (Dataset& fee : FeesWithStudies(examined, failed + " (barvení)")) {
    const QVariantMap states = ReminderStatesOf(fee);
    // Unchanged states are not written, which spares a lock and a transaction for each such fee.
    if (states["SP1STAVPOV"] != fee["SP1STAVPOV"].Text() || states["SP2STAVPOV"] != fee["SP2STAVPOV"].Text()) {
      Uprav(fee, states, false);
    }
  }
}

int CountVoidedFees(const VoidedFees& voided) {
  // NEPLATNA holds a day without a time, so the time of the change is cut to its day; else fees
  // voided later on the same day would be missed. AFTER is exclusive and UNTIL inclusive.
  return Value(R"(
    select count(*) from POPLATKY
     where PIDENT = :STUDY and TYP like 'S%' and STAV = 'N' and PLATNOSTOD > :AFTER and PLATNOSTOD <= :UNTIL
       and NEPLATNA >= (select trunc(CAS) from LMT_MASTER where MASTER_ID = :CHANGE))",
               { { "STUDY", voided.Study },
                 { "CHANGE", voided.Change },
                 { "AFTER", voided.After },
                 { "UNTIL", voided.Until } },
               "Nepodařilo se zjistit zneplatněné poplatky.")
      .toInt();
}

int FollowFeesAgain(int study, int change, const QDate& since) {
  if (change == 0) return 0;
  // In the record of changes, j is a state of the fee and n the next one. The fee counts if after
  // the change its first instalment went from A to M with the amount kept. A split into halves
  // also sets M, but it changes the amount and so is not undone here.
  return Change(R"(
    update POPLATKY set SP1TYP = 'A', SP2TYP = case when SP2TYP = 'M' then 'A' else SP2TYP end, DKDO = :WHO, DDT = sysdate
     where PIDENT = :STUDY and TYP like 'S%' and STAV = 'S' and SP1TYP = 'M' and PLATNOSTOD >= :SINCE
       and exists (select 1 from ZZZL_POPLATKY j join ZZZL_POPLATKY n on n.ID = j.ID and n.MASTER_ID = j.NEXT_MASTER_ID
                    where j.ID = POPLATKY.ID and j.NEXT_MASTER_ID > :CHANGE and j.SP1TYP = 'A' and n.SP1TYP = 'M'
                      and n.SP1CASTKA = j.SP1CASTKA))",
                { { "STUDY", study }, { "CHANGE", change }, { "SINCE", since }, { "WHO", CurrentLogin } },
                "Nepodařilo se vrátit sledování poplatků.");
}

void CheckRefunds(const FeeProgress& progress) {
  // An empty VRCASTKA keeps a refund that was already set from being set again.
  const Where paidInVain = "STAV = 'N' and (UHRAZENO > 0 or SP1SPLACENO is not null) and VRCASTKA is null";
  for (Dataset& fee : FeesWithStudies(paidInVain, "Nemůžu získat záznamy pro kontrolu vracení...")) {
    if (!GoesOn(progress, "Vratky", fee)) return;
    const Money refund = PaidOf(fee);
    if (refund <= 0) continue;
    Uprav(fee,
          { { "VRCASTKA", SqlMoney(refund) }, { "VRZALOZENA", Clock().date() }, { "VRVZNIK", fee["SDSTAV"].AsDay() } },
          true);
  }
}

// Ordered by due day, so that the first element is the instalment due first.
static std::vector<int> InstalmentsOf(int fee) {
  std::vector<int> calendar;
  for (Dataset& row : Rows("select ID from POPSPLATKY where IDPOP = :FEE order by DSPLATNOSTI, ID", { { "FEE", fee } }))
    calendar.push_back(row["ID"].AsInt());
  return calendar;
}

void SplitIntoTwoInstalments(int feeId) {
  const QString failed = "Nepovedlo se rozložit splátku na dvě.";
  DbTransaction together;
  QueryRows fee = LockedFee(feeId);
  // What was paid of it would be open again.
  if (fee["SP1TYP"].Text() != "A" || !fee["SP2CASTKA"].IsNull() || fee["TYP"].AsLetter() == 'X' ||
      fee["STAV"].Text() != "S" || (InstalmentsAreOn() && InstalmentsOf(feeId).size() > 1)) {
    throw Error(
        "Nelze rozložit. Možné důvody:\r\na) nejde o poplatek za studium\r\nb) typ 1. splátky není \"automatická\"\r\nc) druhá splátka již existuje\r\nd) poplatek už není otevřený");
  }
  const QString kind = GetFeeTypeText(fee["TYP"].Text(), fee["TYP306"].Text(), FeeText::Abbreviation);
  // "de" is split three months apart and "da" six; another kind is left as it is, without an
  // error.
  if (kind != "de" && kind != "da") return;
  const int months = kind == "de" ? 3 : 6;
  if (InstalmentsAreOn()) {  // the calendar alone says what is due
    // The calendar has to be begun first: the check above lets through a fee with no rows in it,
    // and the next line takes the first one.
    BeginInstalmentCalendar(feeId);
    SplitInstalment(feeId, InstalmentsOf(feeId)[0], { .Parts = 2, .FirstDue = OpenDueDateOf(fee), .Every = months });
    return together.Commit();
  }
  const QDate secondDue = fee["SP1SPLATNOSTR"].AsDay().addMonths(months);
  const Money whole = fee["SP1CASTKA"].AsMoney();
  // An odd unit goes to the first half: 1001 gives 501 and 500. Taking the second by subtraction
  // keeps the sum.
  const Money first = (whole + 1) / 2;
  const QVariantMap halves = { { "SP1CASTKA", SqlMoney(first) },
                               { "SP2CASTKA", SqlMoney(whole - first) },
                               { "SP2SPLATNOST", secondDue },
                               { "SP2SPLATNOSTR", secondDue },
                               { "SP1STAV", "S" },
                               { "SP2STAV", "S" },
                               { "SP1TYP", "M" },
                               { "SP2TYP", "M" } };
  UpdateFee(feeId, halves, failed);
  BalanceFee(feeId);
  // The row is read again, as the states depend on the new amounts, days and balance.
  // CheckInstalments leaves out fees with both instalments manual, so it would not renew them.
  QueryRows split = LockedFee(feeId);
  UpdateById("POPLATKY", feeId, ReminderStatesOf(split), failed);
  together.Commit();
}
