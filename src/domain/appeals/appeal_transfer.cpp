/*
 * Matches the applications marked as handed over with the appeal records in UPREZKUM: it ends
 * undecided records whose application no longer qualifies and creates the missing ones.
 * TransferAppeals makes both changes and the two counts around the creation in one transaction.
 * NoteChange then updates TransferredAppeals, which the appeals window reads for its counters, and
 * words the message for the user.
 */
#include "domain/appeals/appeal_transfer.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/appeals/appeal_record.h"
#include "platform/ui/hourglass.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// The year of admission may have been raised since the faculty has handed over an appeal that still waits.
static const QString kHandedOver = R"(
    a.UPREZKUM = 'A' and a.UPREZKUMPREDAN = 'A' and nvl(a.UVPRPREZKUM, 'X') <> 'D'
    and (a.USKR = :SKR or nvl(a.UVPRPREZKUM, 'X') = 'X' and a.UDROZH > add_months(sysdate, -12)))";

static QVariantMap Year() { return { { "SKR", CurrentAdmissionYear } }; }

// In the year test of kHandedOver "and" binds tighter than "or": an application of an earlier year
// still qualifies while its UVPRPREZKUM is null or 'X' and its UDROZH is less than twelve months
// old. Its record is therefore looked up under the application's own year, not under :SKR.
int AppealsToTransfer() {
  return Value(R"(
    select count(*) from PRIHLASKA a
     where )" + kHandedOver +
                   R"(
       and not exists (select 1 from UPREZKUM p
                        where p.UPUIDENT = a.UIDENT and p.UPSKR = a.USKR and p.UPNEPLATNY <> 'A'))",
               Year(), "Chyba při dotazu na počet odvolání k přenosu")
      .toInt();
}

static AppealCounts CountAppeals() {
  QueryRows counted = Rows(R"(
    select count(*) POCET, sum(case when UPDVYSLEDEK is null then 1 else 0 end) NEVYRIZENO
      from UPREZKUM
     where UPSKR = :SKR and UPNEPLATNY <> 'A')",
                           Year(), "Nelze zjistit aktuální počet odvolání");
  return { counted["POCET"].AsInt(), counted["NEVYRIZENO"].AsInt() };
}

static int EndThoseTakenBack() {
  return Change(R"(
    update UPREZKUM set UPNEPLATNY = 'A'
     where UPSKR = :SKR and UPNEPLATNY <> 'A' and UPDVYSLEDEK is null
       and exists (select 1 from PRIHLASKA a
                    where a.UIDENT = UPUIDENT and a.USKR = UPSKR
                      and (a.UPREZKUM = 'N' or a.UPREZKUMPREDAN = 'N' or a.UVPRPREZKUM = 'D')))",
                Year(), "Selhala úprava odvolání");
}

static QString Line(const QString& state, const AppealCounts& counts) {
  return QString("%1: odvolání .. %2, nevyřízených .. %3").arg(state).arg(counts.All).arg(counts.Undecided);
}

// Returns the message; empty when nothing has changed.
static QString NoteChange(const AppealCounts& before, const AppealCounts& now, int added) {
  AppealStatistics& known = TransferredAppeals;
  const bool first = !known.Start;
  if (!first && added == 0 && now.Undecided == known.Current->Undecided) return {};
  // Start joins the total before the creation with the undecided count after it. With 40 records
  // and 3 added, Start->All stays 40, so the window can show 3 as added at once.
  if (first) known.Start = AppealCounts{ before.All, now.Undecided };
  known.Previous = first ? known.Start : known.Current;
  known.Current = now;
  // The state is stored by now; a first run that adds nothing just has no message.
  if (first && added == 0) return {};
  QStringList lines{ Line("Start", *known.Start) };
  if (!first) lines << Line("Předchozí stav", *known.Previous);
  lines << Line("Současný stav", now);
  if (first)
    lines << ""
          << "Přeneseno odvolání: " + QString::number(added);
  return lines.join("\r\n");
}

void TransferAppeals(bool countOnly) {
  int ended = 0, added = 0;
  AppealCounts before, now;
  {
    const Hourglass wait;
    DbTransaction together;
    if (!countOnly) ended = EndThoseTakenBack();
    // Counted after the ending, so that the ended records are not part of the starting total.
    before = CountAppeals();
    if (!countOnly) added = CreateAppealRecords("NUCHA", kHandedOver, Year());
    now = CountAppeals();
    together.Commit();
  }
  // The messages wait for the user, so they come after the block that holds the transaction and
  // the hourglass.
  if (ended > 0) ShowMsg("Odstraněné záznamy: " + QString::number(ended));
  const QString changed = NoteChange(before, now, added);
  if (!changed.isEmpty() && !countOnly) ShowMsg(changed);
  if (HostMainWindow && ended + added > 0) HostMainWindow->RefreshList();
}
