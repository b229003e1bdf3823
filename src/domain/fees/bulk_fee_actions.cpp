/*
 * Cancels fees, changes their state or settles them, and keeps in step what hangs on them: the
 * payment links in FISMEZI, the instalments in POPSPLATKY and the flag UPLATBA of applications. A
 * single fee is checked before the question and again under its lock in CancelFee, and an obstacle
 * throws. SetFeeStates and RemoveFees have their conditions inside the statement instead, so a
 * protected fee is passed over in silence. A cancelled fee stays in POPLATKY with the state O.
 */
#include "domain/fees/bulk_fee_actions.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/test_mode.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/instalments.h"
#include "domain/fees/payment_records.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

bool HoldsConsolidated(int fee) {
  return !Rows("select ID from POPLATKY where KONSOLIDACE_ID = :FEE and STAV <> 'O'", { { "FEE", fee } }).Empty();
}

static void RequireRemovable(Dataset& fee) {
  const int id = fee["ID"].AsInt();
  const auto any = [id](const QString& rows) { return !Rows("select ID from " + rows, { { "FEE", id } }).Empty(); };
  const auto refuse = [](const char* why) { throw Error(QString("Poplatek není možné smazat, %1!!").arg(why)); };
  // Only this installation refuses a fee with money on it, whether the sum or a link shows it;
  // elsewhere CancelFee sets the payments free.
  if (AtInstallation(Settings().InstallationB) && (fee["UHRAZENO"].AsMoney() != 0 || HasPairedPayments(id))) {
    refuse("existuje k němu uhrazená částka");
  }
  if (fee["KONSOLIDACE_ID"].AsInt() != 0) refuse("protože je konsolidovaný");
  // The remaining checks concern this type alone: the fees it holds must be in state O, and its
  // instalments in S.
  if (fee["TYP"].Text() != "XKONSOL") return;
  if (HoldsConsolidated(id)) refuse("protože obsahuje konsolidované poplatky");
  if (any("POPSPLATKY where IDPOP = :FEE and STAV <> 'S'")) refuse("protože existuje záznam v splátkovém kalendáři");
}

void RequireMayCancel(Dataset& fee) {
  RequireRemovable(fee);
  if (!CurrentRights.MayInsert(tbPOPLATKY) || (fee["TYP"].AsLetter() == 'S' && !CurrentRights.akPoplGener)) {
    throw Error("Nemáte právo odstranit tento poplatek.");
  }
}

bool AskAndCancelFee(Dataset& fee) {
  RequireMayCancel(fee);
  // The bank may have paid it since the list was read.
  QueryRows now = Rows("select * from POPLATKY where ID = :ID", { { "ID", fee["ID"].Value() } });
  // Just for the question. CancelFee reads the fee again under its lock, and a fee that is gone
  // counts as unpaid here.
  const Money paid = now.Empty() ? 0 : PaidOf(now);
  const QString known =
      paid > 0 ? "Na poplatek už je uhrazeno " + MoneyText(paid) + " " + now["MENA"].Text() + ".\r\n" : QString();
  if (!AskYesNo(known + "Opravdu chcete odstranit tento záznam", true)) return false;
  CancelFee(fee["ID"].AsInt());
  return true;
}

// The flag of an application before it was charged for lifelong learning: it may have been free, or paid in another
// way.
static QString FlagBeforeCourseFees(int application) {
  // Looks in the log for the oldest row whose successor was written within a minute of the
  // creation of such a fee, which makes it the state just before. BulkFeeRun::Insert changes
  // UPLATBA in the transaction that stores the fee, so the two times lie close. Without such a row
  // the result is empty.
  return Value(R"(
    select UPLATBA from ZZZL_PRIHLASKA
     where UIDENT = :APPLICATION
       and MASTER_ID = (select min(j.MASTER_ID)
                          from ZZZL_PRIHLASKA j
                          join LMT_MASTER m on m.MASTER_ID = j.NEXT_MASTER_ID
                          join POPLATKY f on f.PIDENT = j.UIDENT
                         where j.UIDENT = :APPLICATION and j.UPLATBA <> 'N' and f.TYP = 'XCZVZ' and f.VYROZUMENI = 'U'
                           and m.CAS between f.ZALOZENA - interval '1' minute and f.ZALOZENA + interval '1' minute))",
               { { "APPLICATION", application } }, "Nepodařilo se zjistit původní údaj o zaplacení.")
      .toString();
}

QString PaymentWithoutFee(const QString& type, int application) {
  const QString state = AdmissionPaymentOf(application);
  return state.isEmpty() && type == "XCZVZ" ? FlagBeforeCourseFees(application) : state;
}

// After a fee of the application is no longer in force; `freed`: its payments may pay for another application now.
static void FollowRemovedFee(const QString& type, int application, bool freed) {
  if (!DecidesOnPaymentFlag(type)) return;
  const QString state = PaymentWithoutFee(type, application);
  if (freed) {
    // Without a known state the application falls back to N, but only from A or C; other flags
    // stay.
    SetApplicationPaid(application, DefaultIfEmpty(state, "N"), "UPLATBA in ('A', 'C')");
  } else if (!state.isEmpty() && state != "N") {  // what is paid was only waiting for this fee
    SetApplicationPaid(application, state, "UPLATBA in ('N', 'C') and UPLATBA <> :FLAG");
  }
}

void CancelFee(int fee) {
  DbTransaction together;
  QueryRows stored = LockedFee(fee);
  RequireRemovable(stored);
  UpdateFee(fee, { { "STAV", "O" } }, "Nepodařilo se odstranit vybraný poplatek...");
  const int freed = Change("delete from FISMEZI where ID_DLUH = :FEE", { { "FEE", fee } },
                           "Nepodařilo se odstranit párování plateb vybraného poplatku...");
  // The number of deleted links tells whether money was on the fee. This has to follow the change
  // of state, so that the flag is worked out with the fee already out of force.
  FollowRemovedFee(stored["TYP"].Text(), stored["PIDENT"].AsInt(), freed > 0);
  together.Commit();
}

// Array binding runs the statement for all the fees or for none.
static void UpdateUnprotected(const QVariantList& fees, const QString& assignments, const QString& caption) {
  const QString ofOpenFiles =
      WorksOnApplications() && AtUniversity()
          ? " and exists (select 1 from PRIHLASKA where UIDENT = PIDENT and " + OpenFileCondition() + ")"
          : QString();
  // Only the fee is bound, once for each run of the statement, so the other values stand in it as
  // literals. The last two conditions leave out both the parts of a consolidation and the fee that
  // holds them.
  Change("update POPLATKY set " + assignments + ", DKDO = " + SqlLiteral(CurrentLogin) + R"(, DDT = sysdate
     where ID = :FEE and STAV <> 'O' and TYP not like 'S%' and TYP not like 'UPRIZ%' and TYP <> 'XNOSTRI'
       and nvl(KONSOLIDACE_ID, 0) = 0
       and not exists (select 1 from POPLATKY part where part.KONSOLIDACE_ID = POPLATKY.ID and part.STAV <> 'O'))" +
             ofOpenFiles,
         { { "FEE", fees } }, caption);
}

void SetFeeStates(const QVariantList& fees, const QString& state, const QString& paymentState) {
  DbTransaction together;
  UpdateUnprotected(fees,
                    "STAV = " + SqlLiteral(state) + ", SP1STAV = " + SqlLiteral(paymentState) +
                        ", NEPLATNA = trunc(sysdate), SP1STAVPOV = null, SP2STAVPOV = null",
                    "Chyba nastavování poplatků, přerušuji.");
  if (WorksOnApplications()) {
    // The query finds such fees in the new state from earlier changes as well, so the list picks
    // those of this call. Links are untouched here, hence the false.
    for (Dataset& fee : Rows(R"(
           select ID, TYP, PIDENT from POPLATKY join PRIHLASKA on UIDENT = PIDENT
            where TYP = 'XCZVZ' and VYROZUMENI = 'U' and STAV = :STATE and UPLATBA in ('N', 'C'))",
                             { { "STATE", state } }, "Chyba nastavování poplatků, přerušuji.")) {
      if (fees.contains(fee["ID"].Value())) FollowRemovedFee(fee["TYP"].Text(), fee["PIDENT"].AsInt(), false);
    }
  }
  together.Commit();
}

void RemoveFees(const QVariantList& fees) {
  DbTransaction together;
  UpdateUnprotected(fees, "STAV = 'O'", "Chyba mazání poplatků, přerušuji.");
  // The state is asked again so that fees which the update passed over keep their links.
  Change("delete from FISMEZI where ID_DLUH = (select ID from POPLATKY where ID = :FEE and STAV = 'O')",
         { { "FEE", fees } }, "Chyba mazání poplatků, přerušuji.");
  together.Commit();
}

// An overdue fee gets its due day as the day of payment, one due later gets today. The instalments
// must come second: they are chosen by the states F and Z that the first statement sets.
void MarkFeesPaid(const QVariantList& fees) {
  const QString who = SqlLiteral(CurrentLogin);
  DbTransaction together;
  Change(R"(
    update POPLATKY
       set UHRAZENO = ACASTKA, SP1SPLACENO = least(ASPLATNOST, trunc(sysdate)), DUHRAZENO = least(ASPLATNOST, trunc(sysdate)),
           STAV = 'F', SP1STAV = 'Z', SP1STAVPOV = null, SP2STAVPOV = null, DDT = sysdate, DKDO = )" +
             who + " where ID = :FEE and STAV = 'S'",
         { { "FEE", fees } }, "Nepovedlo se");
  // Else the next change of a calendar would open its fee again.
  Change(
      "update POPSPLATKY set UHRAZENO = CASTKA, STAV = 'F', DSTAV = trunc(sysdate), DT = sysdate, KDO = " + who + R"(,
           DSPLACENO = least(DSPLATNOSTI, trunc(sysdate)), DUHRAZENO = least(DSPLATNOSTI, trunc(sysdate))
     where STAV <> 'F' and IDPOP in (select ID from POPLATKY where ID = :FEE and STAV = 'F' and SP1STAV = 'Z'))",
      { { "FEE", fees } }, "Nepovedlo se");
  together.Commit();
}

void WipeFeeTables() {
  if (!IsTestMode()) throw Error("Tabulky poplatků lze vymazat jen v testovací instalaci.");
  DbTransaction together;
  for (const QString table : { "POPLATKY", "POPSIMSA", "POPULEVY" }) {
    Change("delete from " + table, {}, "Nezdařilo se vymazání tabulky " + table + ".");
  }
  together.Commit();
}

void MarkApplicants(const QString& column, const QString& mark, const QVariantList& fees) {
  const QString rights = CurrentRights.UFiltr[tbNUCHA];
  // Without a filter of the role, the mark is cleared from all open files.
  const QString ofRole =
      rights.isEmpty() ? QString() : " and UIDENT in (select UIDENT from NUCHA where " + PrepareSql(rights) + ")";
  DbTransaction together;
  // Cleared first, or the new marks would go, too. With no fees given this is all that happens.
  Change(
      "update PRIHLASKA set " + column + " = null where " + column + " is not null and " + OpenFileCondition() + ofRole,
      {}, "Chyba při čištění položky");
  if (!fees.isEmpty()) {
    Change("update PRIHLASKA set " + column + " = " + SqlLiteral(mark) + " where " + OpenFileCondition() +
               " and UIDENT = (select PIDENT from POPLATKY where ID = :FEE)",
           { { "FEE", fees } }, "Chyba při zápisu značky");
  }
  together.Commit();
}
