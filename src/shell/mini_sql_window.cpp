/*
 * Lets a developer type one line of SQL, runs it and reports OK or ERROR. MiniSqlTool shows the
 * dialog modally; the text then goes either to ForgetFile, when it looks like a reference behind
 * "#", or through PrepareSql to ExecQuery.
 */
#include "shell/mini_sql_window.h"

#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"

namespace {
struct MiniSqlWindow : TForm {
  UI(TEdit, ESql)
  UI(TButton, BOK, BStorno)
  MiniSqlWindow() : TForm("FMiniSql", "Mini SQL") {
    Body({ Row({ Label("SQL:"), Fill(ESql) }), Buttons({}, { BOK("&OK"), BStorno("&Storno") }) }, 500);
    BOK.ModalResult = mrOk;
    BStorno.ModalResult = mrCancel;
  }
};
}  // namespace

static const Picture picture("FMiniSql", [](const QString&) { return new MiniSqlWindow; });

static void ForgetFile(const QString& reference) {
  const Where application("UCJ = :CJ", { { "CJ", reference } }), file("SPSLCJ = :CJ", { { "CJ", reference } });
  // The rows of FISPODAT are deleted only when the update succeeded, and the message needs both.
  if (UpdateRows("PRIHLASKA", "UCJ = null", application) && DeleteRows("FISPODAT", file)) ShowMsg("Spis vymazan");
}

void MiniSqlTool() {
  if (!IsDebugSession) return;
  MiniSqlWindow window;
  if (window.ShowModal() != mrOk || window.ESql.Text().isEmpty()) return;
  const QString text = window.ESql.Text();
  // "#AB/2024-1" passes all three tests and reaches ForgetFile as "AB/2024-1".
  if (text.startsWith('#') && text.contains("/20") && text.contains("-1")) return ForgetFile(text.mid(1));
  Query query;
  query.SetSql(PrepareSql(text));
  ShowMsg(ExecQuery(query, { .Execute = true, .Caption = "Nepodařilo se provést SQL příkaz" }) ? "OK" : "ERROR");
}
