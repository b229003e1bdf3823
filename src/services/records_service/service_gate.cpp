/*
 * Decides whether documents go to the records service and reads the notices about outages.
 * IsSpslActive asks InUse first, and only for an active faculty, and on request, does it look for
 * a notice; a notice found becomes an Error.
 */
#include "services/records_service/service_gate.h"

#include <QCoreApplication>

#include "common/row_helpers.h"
#include "common/sql_execution.h"
#include "platform/house.h"
#include "platform/ui/screen.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/post_login_setup.h"
#include "shell/session_lookups.h"

bool IsCommandLineSwitch(const QString& word) {
  // Compares whole arguments: nospsl matches NOSPSL, /NOSPSL does not.
  return QCoreApplication::arguments().contains(word, Qt::CaseInsensitive);
}

bool IsDocumentDebugMode() { return IsDebugAccount() && IsCommandLineSwitch("DOKU"); }

// Only the university's programs hand documents over, each faculty from a day of its own on.
static bool InUse(const QString& faculty) {
  // Read once per run; the other conditions are evaluated on each call.
  static const bool switchedOff = IsCommandLineSwitch("NOSPSL");
  if (switchedOff || !SameCode(Settings().UniversityInstallation, InstallationCode) ||
      !QString("USP").contains(ProgramKind))
    return false;
  const QDate since = GetFacultyParams(faculty).pmZalTypSpis;
  // A faculty without a valid day is not in use; the day itself already counts.
  return since.isValid() && since <= Clock().date();
}

bool IsSpslActive(const QString& faculty, bool checkOutage) {
  const bool active = InUse(faculty);
  if (!active || !checkOutage) return active;
  const QString notice = GetNoticeBoardText(Notices::OfRecordsService);
  if (notice.isEmpty()) return true;
  SetScreenPointer(Pointer::Default);
  PendingAbortText = notice + "\r\nAkce bude přerušena.";
  throw Error(PendingAbortText);
}

QString GetNoticeBoardText(Notices which) {
  // In a debug session no notice is found, so no outage stops an action either.
  if (IsDebugSession) return {};
  QString modules = "spisovka";
  if (which == Notices::OfProgram)
    modules = ProgramKind == 'S' || ProgramKind == 'U' ? GetModuleName() + "|spisovka" : GetModuleName();
  // A module counts only when a semicolon follows it in MMODULY: "spisovka;" matches, "spisovka"
  // alone does not. A null MDOD or MDDO leaves that end of the period open, and the highest MID
  // comes first.
  return SelectValues(
      "MOTD", "nvl(MTEXT, MHTML_CS)",
      { "regexp_like(MMODULY, :MODULES) and (MDOD is null or MDOD <= sysdate) and (MDDO is null or MDDO >= sysdate)"
        " and MFAKULTA in (:INSTALLATION, :FACULTY) order by MID desc",
        { { "MODULES", "(^|;)(" + modules + ");" },
          { "INSTALLATION", InstallationCode },
          { "FACULTY", CurrentFaculty } } },
      { .AllRows = true, .Separator = "\r\n" });
}
