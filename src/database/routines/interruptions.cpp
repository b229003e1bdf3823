/*
 * Turns the dated state rows of one study into intervals, each row in state P lasting until the
 * next row begins, or until stateSince for the last row.
 */
#include "database/routines/interruptions.h"

#include "database/routines/answers.h"

constexpr char historyQuery[] =
    R"(
    select HPODTYP, HDATUM, HINFO
      from PLATNA_HISTORIE
     where HIDENT = :ID and HTAB = 'S' and HTYP = 'S'
     order by HDATUM, HID)";

std::vector<Interruption> FormerInterruptions(Connection& database, const QVariant& study, const QDate& stateSince) {
  const std::shared_ptr<RowSet> history = Ask(database, historyQuery, { { "ID", study } });
  std::vector<Interruption> interruptions;
  for (int row = 0; row < history->Count(); ++row) {
    if (history->Text(row, 0) != "P") continue;
    const QDate from = history->Value(row, 1).toDate(),
                until = row + 1 < history->Count() ? history->Value(row + 1, 1).toDate() : stateSince;
    // Two rows of the same day, or a missing date, would leave an empty interval.
    if (from.isValid() && until > from) interruptions.push_back({ from, until, history->Text(row, 2) });
  }
  return interruptions;
}
