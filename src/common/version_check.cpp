/*
 * Compares the running version with the lowest one in PARINST and decides whether the program may
 * go on. A query from the caller marks the login, where a refusal just gives false; without it
 * PARINST is read anew and a refusal also quits the program. The timer carries state between
 * calls: the interval that one check sets tells the next whether the last warning was given.
 */
#include "common/version_check.h"

#include <QCoreApplication>

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

constexpr int kMinute = 60'000, kQuarter = 15 * kMinute, kHour = 60 * kMinute;
// One millisecond more than a plain quarter, 900001 against 900000, so that the interval itself
// shows which of the two was set.
constexpr int kLastWarning = kQuarter + 1;  // the timer's interval once the user knows that the program is going to end

QString GetExeVersion() {
  QStringList parts = QCoreApplication::applicationVersion().split('.');
  if (parts.size() < 2) return "01.00.0.1";
  for (int i = 0; i < 2; ++i) parts[i] = parts[i].rightJustified(2, '0');
  return parts.join('.');
}

void SetFormCaptionWithVersion(TForm& form, const QString& text) {
  QString caption = text + "   " + ExeVersion;
  if (!ParProstredi.isEmpty()) caption += "   (" + ParProstredi + ")";
  if (RunningProgram == 'O' && CurrentRoleId != 0) {
    caption += "  role: " + SelectValues("ROLE", "RNAZEV", { "RID = :ID", { { "ID", CurrentRoleId } } });
  }
  form.SetCaption(caption);
}

static bool MessageOnScreen() {
  return std::any_of(Forms().begin(), Forms().end(),
                     [](const TForm* form) { return form->Name == "Zprava" && form->Visible(); });
}

static std::pair<int, int> MajorAndMinor(const QString& version) {
  bool major = false, minor = false;
  const std::pair<int, int> numbers(version.section('.', 0, 0).toInt(&major), version.section('.', 1, 1).toInt(&minor));
  if (!major || !minor) throw Error("Chybné číslo verze: " + version);
  return numbers;
}

namespace {
struct Check {
  // MayTell is settled once, when the check begins, so a message of the check itself does not
  // change it.
  const bool AtLogin, MayTell = !MessageOnScreen();  // messages do not pile up while nobody answers them
  TTimer* const Timer;
  bool Missed = false;

  void Tell(const QString& text) {
    if (MayTell) {
      ShowMsg(text);
    } else {
      Missed = true;
    }
  }
  void NextIn(int milliseconds) {
    if (Timer) Timer->SetInterval(milliseconds);
  }
  bool End(const QString& reason) {
    Tell("UKONČUJI PROGRAM...\r" + reason);
    if (!AtLogin) QuitScreen();
    return false;
  }
};
}  // namespace

bool CheckMinimumVersion(Query* installation, TTimer* timer) {
  Check check{ .AtLogin = installation != nullptr, .Timer = timer };
  // Chooses the columns: 'U' reads PIUVERZE and PIUDVERZE, a program other than 'U' and 'O' those
  // with S.
  const QString kind = RunningProgram == 'U' || RunningProgram == 'O' ? QString(RunningProgram) : "S";
  Query own;
  if (!installation) {
    own.SetSql("SELECT * FROM PARINST");
    ExecQuery(own, { .ShowError = check.MayTell, .Caption = "Chyba načítání PARINST" });
    installation = &own;
  }
  if (!installation->Active() || installation->Empty()) {
    return check.AtLogin ? false : check.End("Nelze ověřit minimální požadovanou verzi programu!");
  }
  const QString version = (*installation)["PI" + kind + "VERZE"].Text();
  const QDateTime deadline = (*installation)["PI" + kind + "DVERZE"].AsDate();
  // No version stored counts as 0.0, which asks for nothing.
  const auto running = MajorAndMinor(ExeVersion),
             required = version.isEmpty() ? std::pair(0, 0) : MajorAndMinor(version);
  const bool older = running < required;
  const QString install = "Je nutné nainstalovat verzi alespoň " + version + " !",
                advice =
                    "Používáte starší verzi programu.\rCo nejdříve si nainstalujte verzi alespoň " + version + " !";

  // Without a deadline only a lower major number stops the program: 24.09 may not run where 25.01
  // is required, but 25.01 gets mere advice where 25.02 is.
  if (deadline.isNull()) {
    if (running.first < required.first) {
      if (!check.AtLogin) return check.End(install);
      check.Tell("Nainstalujte si verzi alespoň " + version);
      return false;
    }
    if (older) check.Tell(advice);
    // Advice that could not be shown is tried again in a minute, not in an hour.
    check.NextIn(check.Missed ? kMinute : kHour);
    return true;
  }
  if (!older) return true;
  if (deadline >= Clock()) {
    check.Tell(advice);
    check.NextIn(kQuarter);
    return true;
  }
  // The interval kLastWarning means that the warning below was shown and its quarter of an hour is
  // over.
  if (check.AtLogin || (timer && timer->Interval() == kLastWarning)) return check.End(install);
  check.Tell("Za 15 minut bude program ukončen z důvodu neaktuálnosti. Nainstalujte si verzi alespoň " + version);
  // After a missed warning the interval is a minute, not kLastWarning, so the next check warns
  // again instead of ending.
  check.NextIn(check.Missed ? kMinute : kLastWarning);  // nobody's work ends without a warning
  return true;
}
