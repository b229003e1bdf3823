/*
 * Selects the notices valid now for the installation or the current faculty, highest MID first,
 * and returns them as one text.
 */
#include "shell/notice_board.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "platform/one_of.h"
#include "shell/session_state.h"

QString GetNoticeBoardText(Notices which) {
  if (IsDebugSession) return {};
  QString modules = "spisovka";
  // The names become alternatives in one pattern: "X|spisovka" gives "(^|;)(X|spisovka)(;|$)",
  // which matches only whole entries between semicolons.
  if (which == Notices::OfProgram)
    modules = IsOneOf(AgendaLetter(), "SU") ? GetModuleName() + "|spisovka" : GetModuleName();
  return SelectValues(
      "MOTD", "nvl(MTEXT, MHTML_CS)",
      { "regexp_like(MMODULY, :MODULES) and (MDOD is null or MDOD <= sysdate) and (MDDO is null or MDDO >= sysdate)"
        " and MFAKULTA in (:INSTALLATION, :FACULTY) order by MID desc",
        { { "MODULES", "(^|;)(" + modules + ")(;|$)" },
          { "INSTALLATION", InstallationCode },
          { "FACULTY", CurrentFaculty } } },
      { .AllRows = true, .Separator = "\r\n" });
}
