/*
 * Runs the chosen steps of the fee computation one after another while the main window is locked.
 * The steps report through one shared callback, whose result tells them whether to go on, and the
 * progress window is the only place where an interruption is kept.
 */
#include "domain/fees/fee_computation.h"

#include <QElapsedTimer>

#include "domain/fees/reminder_states.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

constexpr int kShowEvery = 100;  // milliseconds

void RequireFeesYear() {
  if (FeesAcademicYear != 0) return;
  FeesAcademicYear = Clock().date().year();
  ShowMsg(
      QString("Nepodařilo se zjistit z Harmonogramu rok pro výpočet (událost POPLATKY), použije se aktuální rok %1.")
          .arg(FeesAcademicYear));
}

ComputationEnd RunFeeComputation(const FeeComputation& computation) {
  const MainWindowLock lock;
  TFPokrok& window = TFPokrok::The();
  const QString caption = QString("Výpočty a kontroly poplatků za studium pro rok %1").arg(FeesAcademicYear);
  if (!computation.WaitsForUser) {
    window.StartAtOnce(caption);
  } else if (!window.WaitForStart(caption, "Spusťte výpočet", "S&počítat poplatky")) {
    return ComputationEnd::NotStarted;
  }
  // Closes the window also when a step throws. It is set up only after the start was confirmed.
  const auto close = qScopeGuard([&] { window.Close(); });
  QElapsedTimer shown;
  const auto begins = [&](bool wanted, const char* text) {
    // The callback reads this timer, so it has to run before a step starts, wanted or not.
    shown.start();
    return wanted && window.Step(text);
  };
  const FeeProgress progress = [&](const QString& text) {
    // A report 40 ms after the last shown one only asks about interruption; one after 120 ms is
    // displayed and restarts the timer.
    if (shown.elapsed() < kShowEvery) return !window.Interrupted();
    shown.start();
    return window.Step(text);
  };
  if (begins(computation.Obligations, "Čekejte prosím, počítám poplatky")) {
    if (RunObligationBatch({ computation.BySims, progress }).Problems) ShowMsg(kObligationProblems);
  }
  if (begins(computation.Instalments, "Čekejte prosím, kontroluji splátky")) CheckInstalments(progress);
  if (begins(computation.Refunds, "Čekejte prosím, kontroluji vratky")) CheckRefunds(progress);
  const bool interrupted = window.Interrupted();
  if (computation.WaitsForUser) {
    window.LCoDelam.SetText(interrupted ? "VÝPOČET PŘERUŠEN" : "HOTOVO");
    window.BCancel.SetEnabled(false);
    window.BZmiz.SetEnabled(true);
    while (window.BZmiz.Enabled() && window.Visible()) WaitForMessages();
  }
  return interrupted ? ComputationEnd::Interrupted : ComputationEnd::Finished;
}
