// How far the collection of a fee has come, and the checks that keep open fees and refunds up to date after the yearly
// computation.
#pragma once
#include "domain/fees/obligation_batch.h"

class Dataset;

struct FeeCall {
  QDate Sent = {}, Delivered = {};
};
// The newest of the days that were typed at the fee's "SP1" or "SP2" or in its calendar, and of its letters and
// recorded calls. Throws DbError.
FeeCall NewestCallFor(Dataset& fee, const QString& instalment);

// Of the instalment "SP1" or "SP2" of the row: Y due and no notice sent, O sent and not delivered, R delivered lately,
// B delivered long ago; else empty. reopened: as if fee and instalment were open.
QString GetInstalmentReminderState(Dataset& fee, const QString& instalment, bool reopened = false);

// Both throw Error when the fees cannot be read; a fee that cannot be changed is reported, and they go on.
// Voids fees of periods after the end of a study, makes those of interrupted ones manual, and renews the reminders.
void CheckInstalments(const FeeProgress& progress = {});
// Those of a study that it has voided since a change of the row was stored (by its number in LMT_MASTER), of periods
// that begin after the one day and until the other. Throws DbError.
struct VoidedFees {
  int Study = 0, Change = 0;
  QDate After = {}, Until = QDate(9999, 12, 31);
};
int CountVoidedFees(const VoidedFees& voided);
// After an interruption since that day was taken back, or ended sooner on it: the fees that the checks had made manual
// for it are reminded of again. Returns how many; none when the record of changes does not reach so far (0), as the
// user may have made them manual. Throws DbError.
int FollowFeesAgain(int study, int change, const QDate& since);
// Sets a refund for each void fee that was paid.
void CheckRefunds(const FeeProgress& progress = {});

// Halves the single instalment of a study fee. Throws Error with the reason.
void SplitIntoTwoInstalments(int fee);
