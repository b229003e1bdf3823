/*
 * Counts the rows of the current agenda's table that satisfy a check's condition, narrowed by the
 * extra one if given. Disabled or inapplicable checks give 0 without a query, and a failing one
 * shows a message first.
 */
#include "domain/filters/control_panel_counts.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "platform/data/query.h"
#include "shell/agenda_tables.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// Checks 2 and 4 apply only to applications, while 99 applies to studies even outside the faculty
// view.
static bool Applies(int check) {
  if (WorksOnApplications()) return IsFacultyView && check <= 4;
  if (!WorksOnStudies()) return false;
  if (check == 99) return true;
  return IsFacultyView && (check == 1 || check == 3 || (check >= 5 && check <= 20));
}

int CountControlPanelCheck(const ControlPanelCheck& check) {
  if (!check.Enabled || !Applies(check.Number)) return 0;
  Query query;
  query.Sql = { QString("select count(*) POCET from ") + TableNames[CurrentAgendaTable],
                " where (" + check.Condition + ")" };
  if (!check.ExtraCondition.isEmpty()) query.Sql << " and (" + check.ExtraCondition + ")";
  try {
    PrepareSql(query.Sql, 0, 0, true);
    query.Open();
    return query["POCET"].AsInt();
  } catch (const Error& error) {
    ShowMsg(QString("Kontrolní panel: chyba při kontrole č. %1\r\n").arg(check.Number) + error.Text);
    return 0;
  }
}
