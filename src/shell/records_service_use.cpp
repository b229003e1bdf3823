/*
 * Decides whether documents go to the records service: the university's programs use it from a day
 * set for each faculty, and IsSpslActive can end the action when an outage is announced.
 */
#include "shell/records_service_use.h"

#include "common/command_line.h"
#include "common/program_kind.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/screen.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/notice_board.h"
#include "shell/organisation_settings.h"

// Only the university's programs hand documents over, each faculty from a day of its own on.
static bool InUse(const QString& faculty) {
  static const bool switchedOff = IsCommandLineSwitch("NOSPSL");
  if (switchedOff || !AtUniversity() || !IsOneOf(AgendaLetter(), "USP")) return false;
  const QDate since = GetFacultyParams(faculty).pmZalTypSpis;
  // Without a valid day the faculty counts as not using the service; the day itself already
  // counts.
  return since.isValid() && since <= Clock().date();
}

bool IsSpslActive(const QString& faculty, bool checkOutage) {
  const bool active = InUse(faculty);
  // Where the service is not in use, an announced outage stops nobody.
  if (!active || !checkOutage) return active;
  const QString notice = GetNoticeBoardText(Notices::OfRecordsService);
  if (notice.isEmpty()) return true;
  SetScreenPointer(Pointer::Default);
  PendingAbortText = notice + "\r\nAkce bude přerušena.";
  throw Error(PendingAbortText);
}
