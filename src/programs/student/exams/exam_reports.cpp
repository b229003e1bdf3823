/*
 * Gathers examination results into the work table ZZPRAVY, where the login in ZZKDO keeps one
 * user's rows apart from those of others, and prints from it. Preparing deletes the user's rows,
 * inserts those that match the filters and, when ticked, fills in the earlier attempts. Printing
 * passes RenewReportRows along, which gathers the same examinations again from the current data.
 * Attempts can only be added after the insert, since AddAttempts updates existing rows and creates
 * none.
 */
#include "programs/student/exams/exam_reports.h"

#include <QElapsedTimer>

#include "common/sql/statements.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/prepared_list_window.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

// The condition is appended to the statement as it stands, so it must be empty or begin with "
// and". A subject takes part only in the version valid in the year of the examination, from
// VPLATIOD to VPLATIDO inclusive; an examination without such a version gets no row.
static void InsertReportRows(const QString& condition) {
  // Only the attempt stored in ZKOUS is known here, and it goes into the slot of its number: with
  // ZPOKUS '2' the date and result land in XDATUM2 and XVYSL2 and the other slots stay null.
  // ZPOKUS '0' fills slot 0, where a result of '-' becomes null, and the attempt number itself is
  // stored as null.
  const QString sql = R"(
    insert into ZZPRAVY (ZZKDO, SIDENT, SPRIJMENI, SJMENO, STITUL, SRODC, SFAK, SFST, SDRUH, SOBOR, SSPEC, SISP, SROC,
                         SKRUH, SSTAV, PGARANT, ZMARX, ZSKR, ZSEM, ZPOVINN, ZTYP, ZNSEM, ZBODY, ZBODYCELK, ZDATUM,
                         ZVYSL, ZPOKUS, ZZKRUH, ZZHOTOVO,
                         XDATUM0, XVYSL0, XDATUM1, XVYSL1, XDATUM2, XVYSL2, XDATUM3, XVYSL3)
    select :LOGIN, SIDENT, SPRIJMENI, SJMENO, STITUL, SRODC, SFAK, SFST, SDRUH, SOBOR, SSPEC, SISP, SROC,
           SKRUH, SSTAV, PGARANT, ZMARX, ZSKR, ZSEM, ZPOVINN, ZTYP, ZNSEM, ZBODY, ZBODYCELK, ZDATUM,
           ZVYSL, nullif(ZPOKUS, '0'), decode(PATRRES8, 'T', SKRUH), decode(ZSPLSEM, 'S', 'T', 'U', 'T'),
           decode(ZPOKUS, '0', ZDATUM), decode(ZPOKUS, '0', nullif(ZVYSL, '-')),
           decode(ZPOKUS, '1', ZDATUM), decode(ZPOKUS, '1', ZVYSL),
           decode(ZPOKUS, '2', ZDATUM), decode(ZPOKUS, '2', ZVYSL),
           decode(ZPOKUS, '3', ZDATUM), decode(ZPOKUS, '3', ZVYSL)
      from STUD, ZKOUS, POVINN
     where SIDENT = ZIDENT and ZPOVINN = POVINN and VPLATIOD <= ZSKR and VPLATIDO >= ZSKR)";
  Change(sql + condition, { { "LOGIN", CurrentLogin } }, "Nelze přidat záznamy do zkušebních zpráv");
}

static void DeleteReportRows(const QString& login) {
  Change("delete from ZZPRAVY where ZZKDO = :LOGIN", { { "LOGIN", login } },
         "Nelze smazat staré záznamy ze zkušebních zpráv");
}

// Slot 0 takes the course credit, slots 1 to 3 the attempts at the examination.
static void AddAttempts() {
  // A row takes either Z1 or Z2, by its kind of completion: with an examination the credit is read
  // from part 2 of ZPOKUSY, without one from part 1. The kind is the second letter of ZTYP when
  // ZNSEM is '2', otherwise the first.
  const struct {
    const char *Name, *Slot;
    bool OnlyCredit;  // the kind of completion has no examination
    const char *Part, *Attempts;
  } steps[] = { { "Z1", "0", false, "2", "'0'" },
                { "Z2", "0", true, "1", "'0'" },
                { "1", "1", false, "1", "'0', '1'" },
                { "2", "2", false, "1", "'2'" },
                { "3", "3", false, "1", "'3'" } };
  const QString attempt = R"(
    from ZPOKUSY p
   where p.ZIDENT = ZZPRAVY.SIDENT and p.ZMARX = ZZPRAVY.ZMARX and p.ZNSEM = ZZPRAVY.ZNSEM
     and p.XNCAST = '%1' and p.XPOKUS in (%2))";
  // The "exists" keeps a row without a matching attempt as it was inserted; without it the
  // subquery would overwrite the slot with nulls. "rownum = 1" is needed because slot 1 accepts
  // attempts '0' and '1', and two rows would make the assignment fail.
  const QString update = R"(
    update ZZPRAVY
       set (XDATUM%1, XUCIT%1, XVYSL%1) = (select p.XDATUM, p.XUCIT, p.XVYSL %2 and rownum = 1)
     where ZZKDO = :LOGIN and substr(ZTYP, decode(ZNSEM, '2', 2, 1), 1) %3 ('Z', 'Q', 'H') and exists (select 1 %2))";
  for (const auto& step : steps) {
    if (TFPokrok& progress = TFPokrok::The(); progress.Visible())
      progress.Step(QString("Čekejte prosím, opravuji (%1) ... ").arg(step.Name));
    Change(update.arg(step.Slot, attempt.arg(step.Part, step.Attempts), step.OnlyCredit ? "in" : "not in"),
           { { "LOGIN", CurrentLogin } }, QString("Nelze opravit záznamy zkušebních zpráv (%1)").arg(step.Name[0]));
  }
}

// Whose enrolment was deleted since is no longer among them.
static void RenewReportRows() {
  const QString former = "*";  // nobody's login, and gone with the transaction
  // A report that was prepared without attempts has only the last one. The examiners may be missing.
  const bool withAttempts = !Value(R"(
    select max(SIDENT) from ZZPRAVY
     where ZZKDO = :LOGIN
       and (coalesce(XUCIT0, XUCIT1, XUCIT2, XUCIT3) is not null
            or nvl2(XVYSL0, 1, 0) + nvl2(XVYSL1, 1, 0) + nvl2(XVYSL2, 1, 0) + nvl2(XVYSL3, 1, 0) > 1))",
                                   { { "LOGIN", CurrentLogin } })
                                 .isNull();
  // The old rows move to another owner first, so that the login is free for the new ones while
  // their keys can still be read. Whether they had attempts must be known before this step, as
  // afterwards the login has no rows to look at.
  Change("update ZZPRAVY set ZZKDO = :FORMER where ZZKDO = :LOGIN",
         { { "FORMER", former }, { "LOGIN", CurrentLogin } });
  InsertReportRows(" and (SIDENT, ZMARX, ZNSEM) in (select SIDENT, ZMARX, ZNSEM from ZZPRAVY where ZZKDO = '" + former +
                   "')");
  DeleteReportRows(former);
  if (withAttempts) AddAttempts();
}

namespace {

// The order ends with the key of the examination, so rows of students with the same name keep a
// fixed sequence.
const PreparedList kReports{ .Table = tbZZPRAVY,
                             .Select = R"(
    select SIDENT, SPRIJMENI || ' ' || SJMENO JMENO, SRODC, ZSKR, ZSEM, ZPOVINN, ZVYSL, ZPOKUS, ZDATUM
      from ZZPRAVY
     where ZZKDO = :LOGIN)",
                             .Order = "ZPOVINN, SPRIJMENI, SJMENO, SIDENT, ZMARX, ZNSEM",
                             .Button = "Příprava zkuš. zpráv",
                             .Run = "Příprava zkušebních zpráv" };

struct TFZkusZpr : PreparedListWindow {
  UI(TDBGrid, DBGZkusZpr)
  UI(TCheckBox, ChBPokusy)
  UI(TButton, BPriprav, BTisk, BTiskPok)
  TFZkusZpr();

 private:
  void BPripravClick(TComponent*);
};

// Load comes last, when the grid already has its source and columns.
TFZkusZpr::TFZkusZpr()
    : PreparedListWindow("FZkusZpr", "Příprava a tisk zkušebních zpráv", kReports,
                         { { tbZZPRAVY, "Filtr na zprávy:" },
                           { tbSTUD, "Filtr na studenty:" },
                           { tbZKOUS, "Filtr na zkoušky:" },
                           { tbPOVINN, "Filtr na předměty:" } }) {
  Body({ Filter.Layout(), Fill(DBGZkusZpr), ChBPokusy("Příp&rava s pokusy"),
         Buttons({ BPriprav("&Příprava zkuš. zpráv"), BTisk("Z&kušební zprávy"), BTiskPok("Zk. zprávy s p&okusy") },
                 { BZmiz("&Zmiz") }) },
       760, 540);
  DBGZkusZpr.SetDataSource(&Source);
  DBGZkusZpr.AddColumn("JMENO", "Jméno", 220);
  DBGZkusZpr.AddColumn("SRODC", "Rodné číslo", 100);
  DBGZkusZpr.AddColumn("ZSKR", "Šk.rok", 50);
  DBGZkusZpr.AddColumn("ZSEM", "Sem", 36);
  DBGZkusZpr.AddColumn("ZPOVINN", "Předmět", 90);
  DBGZkusZpr.AddColumn("ZVYSL", "Výsl.", 40);
  DBGZkusZpr.AddColumn("ZPOKUS", "P", 24);
  DBGZkusZpr.AddColumn("ZDATUM", "Datum", 86);
  ON(BPriprav, Click);
  // Both prints renew the rows in the same way and differ only in the entry of pmRid; the check
  // box plays no part, because RenewReportRows judges from the rows whether attempts belong there.
  BTisk.OnClick = [this](TComponent*) { PrintAsOfNow(GetFacultyParams().pmRid[8], RenewReportRows); };
  BTiskPok.OnClick = [this](TComponent*) { PrintAsOfNow(GetFacultyParams().pmRid[9], RenewReportRows); };
  Load();
}

void TFZkusZpr::BPripravClick(TComponent*) {
  TFPokrok& progress = TFPokrok::The();
  // The steps below have no point at which they ask about cancelling. The progress window is
  // shared, so the guard shows the button again on every way out, exceptions included.
  progress.BCancel.SetVisible(false);
  const auto putBack = qScopeGuard([&progress] { progress.BCancel.SetVisible(true); });
  QElapsedTimer time;
  const bool finished = Prepare([&] {
    time.start();
    DeleteReportRows(CurrentLogin);
    progress.Step("Čekejte prosím, vkládám ...");
    // The filter on ZZPRAVY is left out, as it concerns rows already prepared, and the statement
    // does not read that table.
    InsertReportRows(AndListConditions(tbSTUD) + AndListConditions(tbZKOUS) + AndListConditions(tbPOVINN));
    if (ChBPokusy.Checked()) AddAttempts();
    return true;
  });
  if (finished && IsRestrictedMode)
    ShowMsg("Příprava zpracována za " + QTime(0, 0).addMSecs(int(time.elapsed())).toString());
}

}  // namespace

int ShowExamReports() { return TFZkusZpr().ShowAndTellStudy(); }

static const StudentCommands commands([](TFStudent& f) {
  f.MZZpravy.OnClick = [](TComponent*) { GoToStudyInList(ShowExamReports()); };
});

static const Picture picture("FZkusZpr", [](const QString&) { return new TFZkusZpr; });
