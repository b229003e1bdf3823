/*
 * Recomputes applications by passing them one by one to ChangeApplication without any change of
 * its own. One way takes those that a condition selects and stops at the first error. The other
 * walks a list, with or without the progress window, goes on after a fault and waits for locked
 * rows. The menu command uses the second way, while the hook in PersonHost gives other windows the
 * first.
 */
#include "programs/applicant/admission/admission_recount.h"

#include <QDeadlineTimer>
#include <QThread>

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "domain/persons/person_host.h"
#include "platform/ui/screen.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"

bool PracovniQuery(const Where& applications) {
  try {
    for (Dataset& application :
         Rows("select UIDENT from PRIHLASKA where " + applications.Sql() + " order by UFID, UIDENT",
              applications.Values))
      ChangeApplication(application["UIDENT"].AsInt());
    return true;
  } catch (const Error& error) {
    ShowMsg("Chyba přepočtu: " + error.Text + "\r\nPo skončení akce proveďte \"Přepočet kódu nepřijetí...\"");
    return false;
  }
}

// At the university many work at once, so a row that a colleague holds is waited for.
static void Recount(int application, const std::function<bool()>& interrupted) {
  // At the university a locked row is tried up to 10 times with 9 pauses of 3 seconds, about 27
  // seconds in all; elsewhere the first lock is final. Errors of another kind are never retried.
  for (int attemptsLeft = AtUniversity() ? 9 : 0;; --attemptsLeft) {
    try {
      return void(ChangeApplication(application));
    } catch (const Error& error) {
      const auto* refusal = dynamic_cast<const DbError*>(&error);
      if (!refusal || refusal->Kind != DbErrorKind::Locked || attemptsLeft == 0)
        throw Error("Nelze uložit kód nepřijetí ... " + error.Text.simplified());
    }
    // The pause is cut into steps of 20 ms, so that the window keeps responding and an
    // interruption takes effect before the next attempt.
    for (const QDeadlineTimer pause(3000); !pause.hasExpired(); QThread::msleep(20)) {
      ProcessMessages();
      if (interrupted()) throw Abort();
    }
  }
}

WalkEnd RecountApplications(Dataset& list, bool inProgressWindow) {
  const ListWalk walk{ .Key = "UIDENT", .StopAtFault = false, .InTransaction = false, .Name = [](Dataset& row) {
                        return row["UIDENT"].Text() + " - " + row["UPRIJMENI"].Text() + " " + row["UJMENO"].Text();
                      } };
  const WalkStep step = [inProgressWindow](Dataset& row) {
    // The progress window is asked only when the walk runs in it; a plain walk cannot be
    // interrupted while it waits.
    Recount(row["UIDENT"].AsInt(), [=] { return inProgressWindow && TFPokrok::The().Interrupted(); });
  };
  return inProgressWindow ? WalkInProgressWindow(list, walk, step) : WalkList(list, walk, step);
}

static void MNeprClick(TFUchazec& f) {
  if (!f.HasRow()) return void(ShowMsg("Není co počítat"));
  f.ShowListTab();
  RefreshApplicantSelection();
  // The key is remembered before the walk moves through the list, so that the refresh at the end
  // can return to the same applicant.
  const int current = f.CurrentKey().toInt();
  TFPokrok& progress = TFPokrok::The();
  if (!progress.WaitForStart("Přepočet kódu nepřijetí", "Spusťte výpočet", OnListed("&Přepočítat"))) return;
  progress.Step("Čekejte prosím, přepočítávám kód nepřijetí ...");
  const WalkEnd end = RecountApplications(f.QUchaVyber, true);
  RefreshApplicantSelection({ .Application = current });
  ShowWalkFaults(end);
  ShowMsg(QString("Přepočet kódu nepřijetí ") + (end.Why == WalkEnd::Finished ? "dokončen" : "přerušen"));
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MNepr.OnClick = [&f](TComponent*) { MNeprClick(f); };
  // The result is not needed here: PracovniQuery has already shown its error, and the list is read
  // again either way, as some applications may have changed before the failure.
  PersonHost.RecomputeApplications = [](const QString& condition, const QVariantMap& values) {
    PracovniQuery({ condition, values });
    RefreshApplicantSelection();
  };
});
