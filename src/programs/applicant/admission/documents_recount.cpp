// "Přepočet "Dodal podklady"": an application has its documents when all its compulsory attachments are approved. The
// list is counted by a command, and one application after each change of its attachments.
#include "common/sql/statements.h"
#include "domain/applicants/applicant_bulk_commands.h"
#include "domain/checks/error_lines_window.h"
#include "domain/requests/incoming_documents.h"
#include "domain/services/partner_wait.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"

namespace {
// Lines for the closing report of a bulk run. Others holds applications whose value stays as it
// was and which still lack something; one that is complete and was ticked already appears nowhere.
struct Recount {
  QStringList Ticked = {}, Unticked = {}, Others = {};
};
}  // namespace

// An attachment reported twice is named once, and sorting gives the report a steady order. An
// empty list means that everything is supplied; the code below relies on that.
static QStringList SortedMissing(Dataset& application) {
  QStringList missing = MissingAttachments(application);
  missing.sort();
  missing.removeDuplicates();
  return missing;
}

// A colleague or the web application may hold the row for a while, and approve an attachment meanwhile: what is missing
// is looked up again for the row that is written. False = its file is elsewhere.
static bool Store(int application, QStringList& missing, int attempts) {
  constexpr int kPause = 3000;
  // The loop ends only by return or throw. With attempts = 1, left starts at 0 and the first
  // database error goes straight to the caller; with 10 there are at most nine pauses before the
  // last error is passed on.
  for (int left = attempts - 1;; --left) {
    try {
      // The list is the caller's own, taken by reference, so its report names what was missing at
      // the moment of writing. A false result is returned at once: only a database error is tried
      // again.
      return ChangeApplication(application, [&](Dataset& row) {
        missing = SortedMissing(row);
        row["UPODKLADY"].Set(missing.isEmpty() ? "A" : "N");
        // The mark that asks for a recount is dropped in the same change as the value is set, so
        // the two cannot drift apart.
        row["UPODKLADYPREPOCITAT"].Set("N");
      });
    } catch (const DbError&) {
      // An interruption by the user also ends the waiting, with the error of the last attempt.
      if (left == 0 || TFPokrok::The().Interrupted()) throw;
    }
    PauseForPartner(kPause);
  }
}

namespace {
struct Count {
  bool Changes = false;       // the value or its mark is another one
  bool ChangesValue = false;  // "Dodal podklady" itself
  bool Stored = true;         // false = the application's file is elsewhere
};
}  // namespace

// Writes only if something would differ. With UPODKLADY 'N', one attachment missing and the mark
// set, ChangesValue is false but Changes is true, so the row is still written to clear the mark. A
// value that is neither 'A' nor 'N' counts as a change.
static Count StoreCount(Dataset& application, QStringList& missing, int attempts) {
  Count count{ .ChangesValue = application["UPODKLADY"].Text() != (missing.isEmpty() ? "A" : "N") };
  const bool marked = application["UPODKLADYPREPOCITAT"].AsFlag();
  count.Changes = count.ChangesValue || marked;
  // Stored stays true here, so callers do not take an untouched application for a locked one.
  if (!count.Changes) return count;
  try {
    count.Stored = Store(application["UIDENT"].AsInt(), missing, attempts);
  } catch (const Error& error) {
    // Changes is true at this point, so at least one of the two actions is named and the message
    // has an object.
    QStringList actions;
    if (count.ChangesValue) actions << "uložit hodnotu \"Dodal podklady\"";
    if (marked) actions << "zrušit příznak pro přepočet podkladů";
    throw Error("Nelze " + actions.join(", ") + ": " + error.Text);
  }
  return count;
}

// Gives true when everything is supplied, false when something is missing, and nothing when the
// application is gone or needed no write. A cleared mark alone also gives a value. There is a
// single attempt, so the user who has just changed an attachment does not wait.
static std::optional<bool> RecountApplication(int id) {
  QueryRows application = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", id } });
  if (application.Empty()) return {};
  QStringList missing = SortedMissing(application);
  const Count count = StoreCount(application, missing, 1);
  if (!count.Stored) throw Error("\"Dodal podklady\" nelze změnit, přihláška je uzamčena pro úpravy.");
  return count.Changes ? std::optional(missing.isEmpty()) : std::nullopt;
}

static void RecountOne(Dataset& listed, Recount& recount) {
  constexpr int kAttemptsAtUniversity = 10;
  // Read afresh by its key, since the listed row may be older than the last change of the
  // application.
  QueryRows application = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", listed["UIDENT"].Value() } });
  if (application.Empty()) throw LeftOut{ "přihlášku mezitím někdo smazal" };
  QStringList missing = SortedMissing(application);
  const Count count = StoreCount(application, missing, AtUniversity() ? kAttemptsAtUniversity : 1);
  // Built after StoreCount, which may have replaced the list of missing attachments while writing.
  const QString line = ApplicationHead(listed) + missing.join(", ");
  if (!count.Stored) {
    // A locked application is reported among the unticked ones, marked as an error, whichever way
    // its value would have gone.
    recount.Unticked << "!!! CHYBA: " + line + " ---> Nelze " +
                            (count.ChangesValue ? "změnit" : "zrušit příznak pro přepočet") +
                            " \"Dodal podklady\": přihláška je uzamčena pro úpravy";
    return;
  }
  if (count.ChangesValue) {
    (missing.isEmpty() ? recount.Ticked : recount.Unticked) << line;
  } else if (!missing.isEmpty()) {
    recount.Others << line;
  }
}

static void RecalcDocumentsSuppliedBulk(TFUchazec& f) {
  const QString caption = "Přepočet \"Dodal podklady\"";
  f.ShowListTab();
  RefreshApplicantSelection();
  if (!TFPokrok::The().WaitForStart(caption, "Spusťte přepočet", OnListed("&Přepočítat"))) return;
  TFPokrok::The().LCoDelam.SetText("Čekejte prosím, přepočítávám \"Dodal podklady\" ...");
  Recount recount;
  // A failing application does not end the run; its fault is kept for ShowWalkFaults. The walk
  // puts no transaction of its own around the rows, among which Store may pause for long.
  const ListWalk walk{ .StopAtFault = false, .InTransaction = false, .Name = [](Dataset& row) {
                        // The head ends with two characters that lead over to the list of
                        // attachments in RecountOne; a name standing alone goes without them.
                        return ApplicationHead(row).chopped(2);
                      } };
  const WalkEnd end = WalkInProgressWindow(f.QUchaVyber, walk, [&](Dataset& row) { RecountOne(row, recount); });
  ShowMsg(caption + (end.Why == WalkEnd::Finished ? " dokončen" : " přerušen"));
  ShowWalkFaults(end);

  QStringList report;
  // A group without lines gets no heading. The report is also shown after an interruption, with
  // what was done until then.
  const auto add = [&](const QString& heading, const QStringList& lines) {
    if (!lines.isEmpty()) report << heading << QString(heading.size(), '-') << lines << "";
  };
  add("Zaškrtnuto \"Dodal podklady\" u těchto přihlášek:", recount.Ticked);
  add("Odškrtnuto \"Dodal podklady\" u těchto přihlášek:", recount.Unticked);
  add("Ostatní přihlášky bez \"Dodal podklady\":", recount.Others);
  ShowErrorLines({ report, "Přepočet 'Dodal podklady' schválení příloh" });
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MHromPrilDodal.OnClick = Refreshing(RecalcDocumentsSuppliedBulk);
  // The same count serves a single application whenever its attachments change; this hook is how
  // that code reaches it.
  AfterAttachments.RecountSupplied = RecountApplication;
});
