/*
 * Applies SQL statements and row edits to the studies in the main window's list, QStudVyber. The
 * statement helpers take their keys from ListedKeys, which cuts the list into chunks, and run the
 * statement once per chunk. The study-by-study helpers share one row, QStud1: a study is read into
 * it, a BatchEdit opens and posts it, and the next read replaces it. WithAttempts repeats a whole
 * write, so what it is given must be able to start again from the beginning.
 */
#include "programs/student/bulk/listed_studies.h"

#include <QElapsedTimer>
#include <QThread>

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/rules/state_exam_recomputation.h"
#include "platform/ui/screen.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/role_reach.h"
#include "shell/saved_field_values.h"

bool HasListedStudies(const QString& otherwise) {
  if (!FStudent->CurrentKey().isEmpty()) return true;
  ShowMsg(otherwise);
  return false;
}

// ---- statements over all listed studies

static QStringList ListedKeys() {
  // Oracle's classic limit for an IN list is 1000 expressions. Rows 0, 1000 and 2000 each start a
  // new string, so 2500 rows give chunks of 1000, 1000 and 500 keys.
  constexpr int kLongestList = 1000;
  Dataset& list = FStudent->QStudVyber;
  QStringList lists;
  for (int row = 0; list.Active() && row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    const QString key = QString::number(list["SIDENT"].AsInt());
    if (row % kLongestList == 0) {
      lists << key;
    } else {
      lists.last() += "," + key;
    }
  }
  for (QString& keys : lists) keys = KeysInReachOfRole(keys);
  // A chunk that comes back empty would yield "in ()", a syntax error. If no chunk remains, no
  // statement runs and a count is 0.
  lists.removeAll(QString());
  return lists;
}

// The results of the chunks are added, so the statement has to yield a number that can be summed,
// such as count(*); a maximum would come out wrong with a second chunk.
int CountListed(const QString& sql, const QVariantMap& values, const QString& caption) {
  int count = 0;
  for (const QString& keys : ListedKeys()) count += Value(sql.arg(keys), values, caption).toInt();
  return count;
}

void ReadListed(const QString& sql, const std::function<void(Dataset& row)>& take) {
  for (const QString& keys : ListedKeys()) {
    for (Dataset& row : Rows(sql.arg(keys))) take(row);
  }
}

// The set counts a study once even if the query returns it in several rows. With 11 found, Count
// is 11 and Names stays empty.
ListedFew FindListed(const QString& studies) {
  constexpr int kNamed = 10;
  std::set<int> found;
  ReadListed("select SIDENT from " + studies, [&](Dataset& study) { found.insert(study["SIDENT"].AsInt()); });
  ListedFew few{ .Count = int(found.size()) };
  Dataset& list = FStudent->QStudVyber;
  for (int row = 0; few.Count > 0 && few.Count <= kNamed && row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    if (found.contains(list["SIDENT"].AsInt())) few.Names << NameOfListedStudent(list);
  }
  return few;
}

int ChangeListed(const QString& sql, const QVariantMap& values, const QString& caption) {
  DbTransaction together;
  int changed = 0;
  for (const QString& keys : ListedKeys()) changed += Change(sql.arg(keys), values, caption);
  together.Commit();
  return changed;
}

ListedValues::ListedValues(const QString& column) : column_(column) {
  for (const QString& keys : ListedKeys()) {
    for (Dataset& study : Rows("select SIDENT, " + column + " from STUDIUM where SIDENT in (" + keys + ")"))
      values_[study["SIDENT"].AsInt()] = study[column].Text();
  }
}

// A value that was cleared since then passes, as does a study that was not read at the start. With
// nothing before and "A12" now it throws; once Take has noted "A12" it does not.
void ListedValues::RequireKept(Dataset& now) const {
  const auto before = values_.find(now["SIDENT"].AsInt());
  const QString value = now[column_].Text();
  if (before != values_.end() && !value.isEmpty() && value != before->second)
    throw LeftOut{ "mezitím mu někdo jiný přidělil " + value };
}

void ListedValues::Take(Dataset& listed, const QString& written) { values_[listed["SIDENT"].AsInt()] = written; }

// ---- study by study

WalkEnd WalkAroundList(ListWalk walk, const WalkStep& step) {
  Dataset& list = FStudent->QStudVyber;
  const QString start = FStudent->CurrentKey();
  const bool fromTop = list.Row() == 0;
  walk.FromFirst = false;
  WalkEnd end = WalkList(list, walk, step);
  if (end.Why != WalkEnd::Finished) return end;
  if (fromTop) {
    list.First();
    return end;
  }

  // The second pass covers the rows above the start: in a list of five begun at the third, the
  // first pass takes 3 to 5 and this one 1 and 2.
  walk.FromFirst = true;
  const auto around = [&] { return list["SIDENT"].Text() == start; };
  // The caller's own check is copied before it is replaced, so that the new one can still ask it.
  walk.Interrupted = [&, own = walk.Interrupted] { return around() || (own && own()); };
  const WalkEnd rest = WalkList(list, walk, step);
  // Coming round to the start counts as a finish, not as an interruption.
  end.Why = rest.Why == WalkEnd::Stopped && around() ? WalkEnd::Finished : rest.Why;
  end.Done += rest.Done;
  end.Wrote = end.Wrote || rest.Wrote;
  end.Faults += rest.Faults;
  return end;
}

void ShowBatchEnd(const QString& text, const WalkEnd& end) {
  if (end.Faults.isEmpty()) {
    ShowMsg(text);
  } else {
    ShowMsg(QString("%1\r\n\r\nNezpracováno: %2\r\n%3")
                .arg(text, QString::number(end.Faults.size()), end.Faults.join("\r\n")),
            { .Alignment = Align::Left });
  }
}

static Dataset& StudyStillThere() {
  Dataset& study = FStudent->QStud1;
  if (!study.Active()) throw Error("Studium se nepodařilo načíst.");
  if (study.Empty()) throw LeftOut{ "studium mezitím někdo smazal" };
  return study;
}

Dataset& ReadStudy(int id) {
  Query& study = FStudent->QStud1;
  study.Close();
  study.SetSql("select * from STUDIUM where SIDENT = :STUDY", { { "STUDY", id } });
  study.Open();
  return study;
}

Dataset& ReadListedStudy(Dataset& listed) {
  if (listed["SFAK"].Text() != StudyFaculty) TakeRulesOfListedStudy();
  ReadStudy(listed["SIDENT"].AsInt());
  return StudyStillThere();
}

Dataset& ReloadListedStudy() {
  ReloadCurrentStudy();
  return StudyStillThere();
}

BatchEdit::BatchEdit(History history)
    : changes_(BulkStateChangeInProgress, history == Changes),
      advance_(BulkAdvanceInProgress, history == Advance),
      quiet_(ReportHistoryWrites, false) {
  FStudent->QStud1.Edit();
}

// The flags are restored only after this body, so they still hold while the row is cancelled.
BatchEdit::~BatchEdit() {
  FStudent->QStud1.Cancel();
  FreeFieldValues(SavedRowValues);
}

void BatchEdit::Post(bool stamp) {
  Dataset& study = FStudent->QStud1;
  QStringList errors;
  if (PostStudyRecord(study, stamp, &errors) < 0) throw Error(errors.join("\r\n"));
  if (BulkStateChangeInProgress && MovesStateExamConditions(study))
    RecalcStateExamConditions(study["SIDENT"].AsInt(), false);
}

// Returns false when the user interrupts the batch meanwhile.
static bool Pause() {
  constexpr int kGlance = 50;
  const TFPokrok& progress = TFPokrok::The();
  QElapsedTimer waited;
  // Waiting in slices of 50 milliseconds keeps the windows alive and lets an interruption take
  // effect before the pause is over.
  for (waited.start(); waited.elapsed() < AttemptPause; QThread::msleep(kGlance)) {
    ProcessMessages();
    if (progress.Visible() && progress.Interrupted()) return false;
  }
  return true;
}

void WithAttempts(const std::function<void()>& write) {
  // Ten tries mean at most nine pauses, about 27 seconds at 3000 milliseconds each. Elsewhere the
  // first failure is passed on at once.
  for (int left = AtUniversity() ? 10 : 1;;) {
    try {
      return write();
    } catch (const Error& error) {
      const auto* cause = dynamic_cast<const DbError*>(&error);
      if (cause && cause->Kind == DbErrorKind::Locked) throw;
      if (--left == 0 || !MainSession().Connected() || !Pause()) throw;
    }
  }
}
