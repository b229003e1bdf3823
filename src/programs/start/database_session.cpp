#include "programs/start/database_session.h"

#include <QCoreApplication>
#include <QFileInfo>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/version_check.h"
#include "common/workstation_settings.h"
#include "platform/house.h"
#include "programs/start/role_choice.h"
#include "shell/client_info.h"
#include "shell/error_log_record.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

constexpr int QuarterOfAnHour = 900'000;

// The character set of the database is remembered on this computer. When it changed, the program has to start anew.
static void CheckCharacterSet() {
  Query parameters;
  parameters.SetSql("SELECT VALUE FROM V$NLS_PARAMETERS WHERE PARAMETER = 'NLS_CHARACTERSET'");
  const QString characters = ExecQuery(parameters) && !parameters.Eof() ? parameters["VALUE"].Text() : QString();
  const QString before =
      std::exchange(UnicodeSetting, characters == "AL32UTF8" || characters == "AL16UTF16" ? "1" : "0");
  if (before.isEmpty() || before == UnicodeSetting) return;
  PendingExitMessage =
      "Program změní klíčové nastavení v registrech a bude ukončen. Potom je možné ho opětovně spustit.";
  WriteRegistryUnicode(RegistryBaseKey);
  throw Abort();
}

// Fees and documents are dated by the program, and one office must not live on another day than the others. A
// workstation's own clock may be put right while the program runs.
static void FollowServerClock() {
  const qint64 ahead = Clock().secsTo(GetServerDateTime());
  if (std::abs(ahead) > 2) Clock = [ahead, own = Clock] { return own().addSecs(ahead); };
}

// What a window reads when it comes to the front fails from now on, and the message about it would bring the window to
// the front again, without end.
static void TellLostConnection() {
  IsConnectionLost = true;
  for (TForm* form : Forms()) form->OnActivate = nullptr;
  ShowMsg("ZTRATA SPOJENI S DB! (restartujte program)");
}

// ---- the log of errors

static QString Version() { return ExeVersion.section('.', 0, 0) + ExeVersion.section('.', 1, 1); }

static void LogDatabaseError(const DbError& error) {
  if (!IsFeatureOn(Feature::ErrorLog) || (!WorksOnStudies() && !WorksOnApplications())) return;
  if (error.Kind == DbErrorKind::Locked) return;  // no fault, and the log would have to wait for the same lock
  QString message = error.Text;
  if (const auto feed = message.indexOf('\n'); feed >= 0) message.remove(feed, 1);
  message += '@' + (error.Component.isEmpty() ? "neznamy objekt" : error.Component);
  QString sql = error.Sql;
  sql.remove('\r').remove('\n');
  const QString module = GetModuleName(), client = GetClientInfo(), login = "L4::" + CurrentLogin;
  const QString program = QFileInfo(QCoreApplication::applicationFilePath()).fileName(),
                person = CurrentUserId.isEmpty() ? "-1" : CurrentUserId;
  const ItemKind text = ItemKind::Text, number = ItemKind::Number;
  const QString details = "a:9:{" + SerializeItem("module", text, module) + SerializeItem("version", text, ExeVersion) +
                          SerializeItem("error_message", text, message) + SerializeItem("login", text, login) +
                          SerializeItem("dblogin", text, MainSession().User) + SerializeItem("xid", number, person) +
                          SerializeItem("last_line", number, "0") + SerializeItem("last_file", text, program) +
                          SerializeValue(text, "custom") + ";a:2:{" + SerializeItem("OS_version", text, client.mid(2)) +
                          SerializeItem("SQL", text, sql) + "}}";
  Query log;
  log.SetSql(
      R"(
        insert into WLOG (LGTYP, LGDT, LGMODUL, LGTXT1, LGTXT2, LGTXT3, LGLEVEL, LGVER, LGLOGIN, LGFILE, LGLINE,
                          LGCLIENTIP, LGHOSTIP, LGERRVERSION, LGXID, LGSIDENT, LGHASH)
        values ('SQL', sysdate, :XMODUL, :XTXT1, :XTXT2, :XTXT3, :XLEVEL, :XVER, :XLOGIN, :XFILE, 0, null,
                :XHOSTIP, 3, :XXID, null, :XHASH))");
  const int level = error.Kind == DbErrorKind::ConnectionLost ? 10 : error.Kind == DbErrorKind::KeyViolation ? 5 : 1;
  log.Params = { { "XMODUL", module },
                 { "XTXT1", message.left(4000) },
                 { "XTXT2", "v" + ExeVersion + client },
                 { "XTXT3", details },
                 { "XLEVEL", level },
                 { "XVER", Version() },
                 { "XLOGIN", login },
                 { "XFILE", program },
                 { "XHOSTIP", GetHostNameAndIp() },
                 { "XXID", person },
                 { "XHASH", LogDigest(error.Text + error.Sql) } };
  ExecQuery(log, { .Execute = true, .ShowError = IsRestrictedMode, .Caption = "nepovedlo se zalogovat WLOG" });
}

// ---- the session

TConn::TConn() {
  ConnectAllowed = true;
  DB.BeforeConnect = [] {
    if (!ConnectAllowed) throw Error("Pokus o znovupripojeni k databazi (ztrata spojeni).");
  };
  DB.AfterConnect = [this] {
    if (TestovatRegistry) CheckCharacterSet();
    FollowServerClock();
    tmRefresh.SetEnabled(true);
  };
  DB.AfterDisconnect = [this] { tmRefresh.SetEnabled(false); };
  DB.OnError = LogDatabaseError;
  DB.OnConnectionLost = TellLostConnection;

  tmRefresh.SetInterval(QuarterOfAnHour);
  tmRefresh.OnTimer = [this](TComponent*) {
    try {
      FollowServerClock();
      if (CurrentRoleId != 0 && !MainSession().InTransaction()) SetFeesAcademicYear();  // it begins at a midnight
    } catch (const DbError&) {  // the next statement of the user tells it
    }
  };
  TimerVerze.SetInterval(QuarterOfAnHour);
  TimerVerze.OnTimer = [this](TComponent*) {
    if (CurrentRoleId != 0) CheckMinimumVersion(nullptr, &TimerVerze);  // nobody is signed in at the login window
  };
  TimerVerze.SetEnabled(true);
}

TConn::~TConn() {
  LogoutDbSession();
  try {
    DB.Disconnect();
  } catch (const std::exception&) {  // the program ends anyway
  }
  DB.BeforeConnect = DB.AfterConnect = DB.AfterDisconnect = DB.OnConnectionLost = nullptr;
  DB.OnError = nullptr;
}

void GetDBMSOutputLines(QStringList& lines, bool append) {
  if (!append) lines.clear();
  if (MainSession().Connected()) lines += MainSession().OutputLines();
}
