/*
 * Builds and runs the query behind the list of examinations, puts the cursor in it, and stores
 * changes along with their history. OpenExamsQuery assembles the statement for the study selected
 * in QStudVyber, and ReopenExams calls it with the key of the current row. ChangeCurrentExam leads
 * an edit through unlocking, checking, storing and locking again. For a result in a locked period,
 * ResultBeforeChange has to be taken before the edit; with Now filled in, it goes to
 * LogLockedExamResultChange. PostErrorList links the parts: while PostExam runs, it points to the
 * caller's notes.
 */
#include "programs/student/exams/exam_query.h"

#include <QScopedValueRollback>

#include "common/sql/row_helpers.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/history_rows.h"
#include "platform/house.h"
#include "programs/student/exams/exam_grid_columns.h"
#include "programs/student/exams/exam_tab_rules.h"
#include "programs/student/exams/graduate_results.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/safe_save.h"

// ---- the statement

static QString AllowedAttempts(const QString& routine) {
  // Picks one character of ZTYP, the second for part 2 and the first otherwise, so the two parts
  // of a subject can have different limits. The aliases z, s and p must exist in the statement
  // around it.
  return routine + "(SubStr(z.ZTYP, Decode(z.ZNSEM, '2', 2, 1), 1), s.SDRUH, p.PFAKULTA, p.VPOCZAPOCET)";
}

// Counts for the row of the outer query, matched by study, ZMARX and semester; without a match the
// result is 0, not null.
static QString TakenAtDistance(const QString& kind) {
  return "(select count(*) from ZKOUS_DIST d where d.ZIDENT = z.ZIDENT and d.ZMARX = z.ZMARX"
         " and d.ZSEM = z.ZSEM and d.ZPOVTYP = '" +
         kind + "')";
}

static void BuildExamsStatement(Query& exams, int study) {
  // The parenthesis is left open on purpose. Closed at once, the text counts all enrolments of the
  // subject; continued with an order, it numbers them. A subject enrolled in 2021 and 2023 gets 1
  // and 2, and Decode leaves the number null when there is just one.
  const QString enrolments = "Count(*) over (partition by z.ZIDENT, z.ZPOVINN, z.ZNSEM";
  // The left joins keep an examination in the list even when no record of its subject is valid in
  // its year.
  exams.Sql = { "select z.*,",
                " Decode(" + enrolments + "), 1, null, " + enrolments + " order by z.ZSKR, z.ZSEM)) PORADI_ZAPISU,",
                " " + TakenAtDistance("Z") + " DISTZAP, " + TakenAtDistance("K") + " DISTZK,",
                " " + AllowedAttempts("FCE_VRAT_POCTY_ZKPOKUSU") + " POCZK, " +
                    AllowedAttempts("FCE_VRAT_POCTY_ZAPPOKUSU") + " POCZA",
                " from ZKOUS z left join STUDIUM s on s.SIDENT = z.ZIDENT",
                " left join POVINN p on p.POVINN = z.ZPOVINN and z.ZSKR between p.VPLATIOD and p.VPLATIDO" };
  exams.Params.clear();
  AddIdWhere(tbZKOUS, exams, { study });
  // The condition is joined with "and", so it must come after AddIdWhere has supplied the where.
  if (const QString& rights = CurrentRights.UFiltr[tbZKOUS]; !rights.isEmpty()) exams.Sql << "   and " + rights;
  AddFilterToQuery(exams, tbZKOUS);
  // The default order is added only when the filter has no sorting of its own. It runs by year and
  // semester, which the search for the first row of the current year builds on.
  if (CurrentFilters[tbZKOUS].AktualniSQLTrideni.isEmpty())
    exams.Sql << " order by z.ZSKR, z.ZSEM, z.ZPOVINN, z.ZMARX, z.ZNSEM";
}

void OpenExamsQuery(const QString& year, const QString& semester, const QString& pair) {
  TFStudent& f = *FStudent;
  PostPendingExamEdit();
  Dataset& list = f.QStudVyber;
  const bool listed = list.Active() && !list.Empty();
  {
    // The inner block ends the hold before the grid gets the focus. Guards unwind in reverse, so
    // ExamsReady is true again before the hold is released, and it is set back even when the query
    // fails.
    const Dataset::Hold hold(f.QZkous);
    f.ExamsReady = false;
    const auto ready = qScopeGuard([&f] { f.ExamsReady = true; });
    f.QZkous.Close();
    // Without a listed study, -1 takes the place of its number, so the statement is still built
    // and run.
    BuildExamsStatement(f.QZkous, listed ? list["SIDENT"].AsInt() : -1);
    const QString plan = listed ? list["SPLAN"].Text() : QString();
    // The exchange stores the new plan and returns the old one, so the kinds are loaded only when
    // the plan differs from the last.
    if (std::exchange(f.LastExamPlan, plan) != plan) LoadPlanObligationKinds(plan);
    SetupExamGridFields(f.QZkous, f.GZkous);
    if (ExecQuery(f.QZkous, { .Caption = "Chyba při otevírání dotazu na zkoušky" })) {
      f.ZkNastavZapis();
      year.isEmpty() ? f.QZkous.Last() : LocateExam(year, semester, pair);
    }
  }
  if (f.SNotes.ActivePage() == &f.TSZkousky) FocusExamGrid();
  f.ZkNastavZamekZapis();
}

void LocateExam(const QString& year, const QString& semester, const QString& pair) {
  Dataset& exams = FStudent->QZkous;
  const Dataset::Hold hold(exams);
  const bool asked = !year.isEmpty() && !semester.isEmpty() && !pair.isEmpty();
  // The exact search needs all three values; with one of them empty it is skipped.
  if (asked && exams.Locate({ "ZSKR", "ZSEM", "ZMARX" }, { year, semester, pair })) return;
  const auto isOfThisYear = [&](int row) {
    const Dataset::RowScope scope(exams, row);
    return exams["ZSKR"].AsInt() >= StudyFacultyParams.pmAktSkr;
  };
  // Takes the first row of the current year or a later one. If the current year is 2023 and the
  // rows are of 2021, 2022 and 2024, the cursor goes to 2024. With none found it goes to the last
  // row.
  int row = 0;
  while (row < exams.Count() && !isOfThisYear(row)) ++row;
  if (row < exams.Count()) return exams.GoTo(row);
  exams.Last();
  if (asked) Beep();  // not for each study without examinations of this year
}

void FocusExamGrid() {
  TFStudent& f = *FStudent;
  const std::vector<GridColumn*> columns = f.GZkous.Columns();
  // The sign column is preferred only while MZkVyplnovani is enabled; if the grid lacks that
  // column, the first one is used.
  GridColumn* column = f.MZkVyplnovani.Enabled() ? f.GZkous.FindColumn("ZSIGNR") : nullptr;
  if (!column && !columns.empty()) column = columns.front();
  if (column) f.GZkous.SetCurrentColumn(*column);
  if (f.GZkous.CanFocus()) f.GZkous.SetFocus();
}

void ReopenExams() {
  FStudent->QDiplS.Close();  // the result of a defence stands at the thesis, too; its tab reads it again
  Dataset& exam = FStudent->QZkous;
  if (!exam.Active() || exam.Empty()) return OpenExamsQuery();
  // Copied as text before the query closes and the row is gone. Both parts of a subject share
  // ZMARX, so the Locate after reopening adds ZNSEM to land on the right part.
  const QStringList key{ exam["ZMARX"].Text(), exam["ZNSEM"].Text() };
  OpenExamsQuery(exam["ZSKR"].Text(), exam["ZSEM"].Text(), key.first());
  if (exam.Active()) exam.Locate({ "ZMARX", "ZNSEM" }, key);
}

// ---- changes by commands

void PostExam(Dataset& exam, QStringList& notes) {
  // The rollback restores the former target of the messages even when Post throws.
  const QScopedValueRollback collected(PostErrorList, &notes);
  exam.Post();
}

bool ChangeCurrentExam(const std::function<bool()>& edit, const std::function<void()>& alsoStore) {
  TFStudent& f = *FStudent;
  f.ZkPovolZapis();
  // Runs on each way out, so an edit that was given up or failed leaves neither an open row nor
  // writable fields.
  const auto protect = qScopeGuard([&f] {
    f.QZkous.Cancel();
    f.ZkNastavZapis();
  });
  f.QZkous.Edit();
  const auto store = [&](QStringList& notes) {
    // Set up before the post and asked after alsoStore, so it spans both writes.
    const ResultsInUse results(f.QZkous["ZIDENT"].AsInt(), f.QStud1["SSTAV"].Text());
    PostExam(f.QZkous, notes);
    if (alsoStore) alsoStore();
    if (const QString changed = results.Follow(); !changed.isEmpty()) notes << changed;
  };
  return SaveRecord(f.QZkous, { .Check = edit, .Store = store, .Failure = "Chyba:" });
}

// ---- changes in a locked period

bool IsOnOrAfterYearSemester(const QString& period, const QString& year, const QString& semester) {
  // Compares texts made of the year and one digit. With the period "20231", 2022/2 gives "20222"
  // and is locked, while 2023/2 gives "20232" and is not. A semester other than "1" counts as the
  // second.
  return period >= year + (semester == "1" ? "1" : "2");
}

static QString ChangeLabel(const QString& subkind) {
  static const QMap<QString, QString> labels = { { "+", "Nová zkouška" },
                                                 { "-", "Smazání zkoušky" },
                                                 { "B", "Oprava bodů" },
                                                 { "U", "Oprava uznání" },
                                                 { "Z", "Oprava výsledku" } };
  return labels.value(subkind);
}

int InsertExamHistoryRow(const ExamHistoryRow& row) {
  // This text is only for the message; the history row stores Info and Description separately.
  const QString text = row.Kind == "R" ? "Zrušeno přidělení studentské práce: " + row.Description
                                       : row.Info + " " + ChangeLabel(row.Subkind) + ": " + row.Description;
  QStringList errors;
  const int key = InsertHistoryRow({ .Table = 'S',
                                     .Id = row.Study.toInt(),
                                     .Type = row.Kind,
                                     .Subtype = row.Subkind,
                                     .Since = Clock().date(),
                                     .Year = row.Year,
                                     .YearOfStudy = row.YearOfStudy,
                                     .Info = row.Info,
                                     .Note = row.Description,
                                     .Changed = GetServerDateTime(),
                                     .Errors = &errors });
  if (key < 0) {
    TellOrCollect((QStringList("Nepodařil se zápis do historie: " + text) + errors).join("\r\n"), PostErrorList);
  } else {
    // Set only after the row was really inserted.
    CurrentFilters[tbHIST].Zmeneno = true;
    TellOrCollect("Zápis do historie: " + text, PostErrorList);
  }
  return key;
}

QString DescribeFormerResult(const ExamResultChange& change) {
  const ExamOutcome& before = change.Before;
  // An empty or zero part is read as the first one.
  const int part = std::max(1, change.Part.toInt());
  QString text =
      change.Subject.trimmed() + " " + GetCharCodeName(change.Types, "ZTYP", part) + " výsl:" + before.Result;
  // The results -, =, U and Z are given without an attempt, and a failed result without a date.
  // Result 2 at attempt 1, if not failed, reads "výsl:2/1" and the date.
  if (!IsOneOf(before.Result, "-=UZ")) text += "/" + before.Attempt;
  if (!IsFailedResult(before.Result)) text += " " + before.Date;
  return text;
}

ExamResultChange ResultBeforeChange(Dataset& exam, const QString& lockedPeriod) {
  const auto text = [&](const char* column) { return exam[column].Text(); };
  return { .LockedPeriod = lockedPeriod,
           .Study = text("ZIDENT"),
           .YearOfStudy = text("ZROC"),
           .Subject = text("ZPOVINN"),
           .Types = text("ZTYP"),
           .Part = text("ZNSEM"),
           .Year = text("ZSKR"),
           .Semester = text("ZSEM"),
           .MovedYear = text("ZSKR2"),
           .Before = { text("ZVYSL"), text("ZPOKUS"), text("ZDATUM") } };
}

int LogLockedExamResultChange(const ExamResultChange& change) {
  // The lock is judged by the moved year, whereas Info below names the original year with the
  // semester.
  if (!IsOnOrAfterYearSemester(change.LockedPeriod, change.MovedYear, change.Semester)) return -1;
  const ExamOutcome &before = change.Before, &now = change.Now;
  // An edit that leaves result, attempt and date as they were writes no history.
  if (now.Result == before.Result && now.Attempt == before.Attempt && now.Date == before.Date) return -1;
  return InsertExamHistoryRow({ .Study = change.Study,
                                .Subkind = "Z",
                                .Description = DescribeFormerResult(change),
                                .Info = change.Year + "/" + change.Semester,
                                .YearOfStudy = change.YearOfStudy });
}
