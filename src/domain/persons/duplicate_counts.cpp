/*
 * Counts a person's studies and applications, reports the number and lists duplicates in the jump
 * window. The totals of studies are also stored with the person, either for one person at a time
 * or by a batch over many, and the two ways compute their counters separately.
 */
#include "domain/persons/duplicate_counts.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/filters/jump_window.h"
#include "domain/rules/study_codes.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

static void ListInJumpWindow(QueryRows& records, QChar agenda) {
  // A single record is no duplicate, and the list is filled only in the agenda that these records
  // belong to.
  if (records.Count() < 2 || AgendaLetter() != agenda) return;
  TListBox& list = TFSkok::The().GZalozky.LBZalozky;
  list.Add("**** duplicity: ****");
  for (Dataset& record : records) list.Add(FormatJumpListRow(record));
  list.Add(QString(20, '*'));
}

static QString PersonTable() { return UsesPersonRegistry ? "STOSOBA" : "OSOBA"; }

void ListPersonApplications(const QString& person) {
  QueryRows applications =
      Rows("select UPRIJMENI, UJMENO, USKR, UOBOR, UREF, UIDENT from NUCHA where UOIDENT = :ID order by UIDENT",
           { { "ID", person } });
  ListInJumpWindow(applications, 'U');
  ShowMsg("Počet přihlášek: " + QString::number(applications.Count()));
}

bool StorePersonStudyCounts(const QString& person) {
  QueryRows studies = Rows(
      "select SPRIJMENI, SJMENO, SSTAV, SSKR, SOBOR, SROC, SREF, SIDENT from STUD where SOIDENT = :ID order by SIDENT",
      { { "ID", person } });
  int active = 0;
  for (Dataset& study : studies) active += IsStudyingOrClosed(study["SSTAV"].Text());
  ListInJumpWindow(studies, 'S');
  ShowMsg(QString("Student - Duplicitní výskyty: %1/%2").arg(studies.Count()).arg(active));
  // This count has always included the study that is about to be entered; the batch's does not.
  Attempt([&] {
    // With two studies on record, one of them active, the message says 2/1 while OSDUPL gets 3 and
    // OSDUPLS gets 1.
    Change(
        QString("update %1 set OSDUPL = :TOTAL, OSDUPLS = :ACTIVE, ODT = sysdate, OKDO = :LOGIN%2 where OIDENT = :ID")
            .arg(PersonTable(), UsesPersonRegistry ? ", OSTAVREPLIKACE = 'X'" : ""),
        { { "TOTAL", studies.Count() + 1 }, { "ACTIVE", active }, { "LOGIN", CurrentLogin }, { "ID", person } },
        "Nepovedlo se nastavit OSDUPL, OSDUPLS");
  });
  return true;
}

// The subquery stands both in the assignment and in the condition, so only people whose counter
// would change are written; nvl turns an empty counter into -1, which differs even from a count of
// 0. The faculty limits the people, not the studies counted: somebody with one study here and one
// elsewhere gets 2.
static void Recount(const QString& counter, const QString& ofStudies) {
  const QString count = "(select count(*) from STUDIUM where SOIDENT = OIDENT" + ofStudies + ")";
  Change(QString(R"(
    update %1 set %2 = %3
     where nvl(%2, -1) <> %3
       and (:FACULTY is null or OIDENT in (select SOIDENT from STUDIUM where SFAK = :FACULTY)))")
             .arg(PersonTable(), counter, count),
         { { "FACULTY", WorksForWholeInstallation() ? QString() : CurrentFaculty } });
  Beep();
}

bool RecountPersonDuplicates() {
  const MainWindowLock lock;
  TFPokrok& progress = TFPokrok::The();
  if (!progress.WaitForStart("Výpočet duplicit všech evidovaných studentů", "", "&Přepočítat")) return false;
  {
    // The guard closes the progress window even if a count throws, and the block ends early so
    // that the window is gone before the final message.
    const auto close = qScopeGuard([&progress] { progress.Close(); });
    progress.BCancel.SetEnabled(false);
    progress.Step("Čekejte prosím, počítám evidované");
    Recount("OSDUPL", {});
    progress.Step("Čekejte prosím, počítám studující");
    Recount("OSDUPLS", " and SSTAV in ('S', 'O', 'D', 'R', 'V', 'U')");
  }
  ShowMsg("HOTOVO");
  return true;
}
