/*
 * Takes a list row by row through one step and reports how many rows went through, which did not
 * and why, and how the walk ended. Run notes the keys first, then finds each row again and hands
 * it to Take, which calls Store for the lock, the second look and the step. Reasons travel upwards
 * as exceptions, and Take turns them into lines of the result. The entry functions at the end wrap
 * one another: the progress window around the return of the cursor, and that around the bare walk.
 */
#include "shell/list_walk.h"

#include <QElapsedTimer>

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/text/counted_words.h"
#include "platform/ui/window_in_front.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/progress_window.h"
#include "shell/role_reach.h"

namespace {

constexpr int kShowEvery = 150;      // milliseconds; painting after each row would take longer than the rows
constexpr int kShareOfShowing = 15;  // the windows that follow the list get one part in so many of the time

class Walker {
 public:
  // The list must be open, since an empty Key takes the name of its first column. TableToLock
  // already reads list_ and walk_, so these must stay declared before locks_.
  Walker(Dataset& list, const ListWalk& walk, const WalkStep& step)
      : list_(list),
        walk_(walk),
        step_(step),
        key_(walk.Key.isEmpty() ? list.Fields().front()->Name : walk.Key),
        locks_(TableToLock()) {}
  WalkEnd Run();

 private:
  QStringList KeysFrom(int first) const;
  void ReadFiltered();
  QStringList Watched() const;
  bool MoveTo(const QString& key, int expectedRow);
  bool OfMainWindow() const;
  QString TableToLock() const;
  void LookAgain();
  void RequireInReach();
  bool Take();
  void Store();
  void ShowProgress(qsizetype reached, qsizetype total) const;

  Dataset& list_;
  const ListWalk& walk_;
  const WalkStep& step_;
  const QString key_, locks_;
  // While unset, Take checks nothing; a set that is there but empty leaves out every row.
  std::optional<QSet<QString>> filtered_;  // the keys of all whom the list would show now
  WalkEnd end_;
};

// The keys are copied before the first step, because a step may reopen the list and shift its row
// numbers.
QStringList Walker::KeysFrom(int first) const {
  QStringList keys;
  const Field& key = list_[key_];
  for (int row = first; row < list_.Count(); ++row) {
    const Dataset::RowScope scope(list_, row);
    keys << key.Text();
  }
  return keys;
}

// Runs the list's own statement again with its parameters, as a subselect that gives only the key.
// Without a Query there is no statement to repeat, and filtered_ stays unset.
void Walker::ReadFiltered() {
  const auto* list = dynamic_cast<const Query*>(&list_);
  if (!walk_.OnlyFiltered || !OfMainWindow() || !list) return;
  Query now;
  now.Sql = QStringList("select " + key_ + " from (") + list->Sql + QStringList(")");
  now.Params = list->Params;
  RunQuery(now);
  filtered_.emplace();
  for (; !now.Eof(); now.Next()) filtered_->insert(now[key_].Text());
}

// Without watched columns this is an empty list, which equals itself on every row, so the walk
// never stops for it.
QStringList Walker::Watched() const {
  QStringList values;
  for (const QString& column : walk_.StopAtChangeOf) values << list_[column].Text();
  return values;
}

// Tries the expected row first and searches the list only when another key stands there.
bool Walker::MoveTo(const QString& key, int expectedRow) {
  if (!list_.Active()) return false;
  list_.GoTo(expectedRow);
  return list_[key_].Text() == key || list_.Locate({ key_ }, { key });
}

bool Walker::OfMainWindow() const { return HostMainWindow && HostMainWindow->List() == &list_; }

// Empty means that no row is locked. A table named by the walk goes before that of the main
// window's list.
QString Walker::TableToLock() const {
  if (!walk_.InTransaction && !walk_.LookAgain) return {};
  if (!walk_.Locks.isEmpty() || !OfMainWindow()) return walk_.Locks;
  return WorksOnStudies() ? "STUDIUM" : Variant().MainTable;  // the appeals program has lists of both
}

void Walker::RequireInReach() {
  if (!OfMainWindow()) return;
  const QString why = WhyLeftOut(list_[WorksOnStudies() ? "SIDENT" : Variant().MainKey].Value());
  if (!why.isEmpty()) throw LeftOut{ why };
}

// The order matters: the row is locked first, so that what the two checks find still holds when
// the step writes.
void Walker::LookAgain() {
  // Without a table there is no locked row to hand over, so only the reach is checked.
  if (locks_.isEmpty()) return RequireInReach();
  // The list's column for the table's primary key may differ from the key that the walk finds its
  // rows by.
  const Field* key = list_.FindField(MainSession().Database().PrimaryKey(locks_).value(0));
  LockedRow now(locks_, (key ? *key : list_[key_]).Value());
  RequireInReach();
  if (walk_.LookAgain) walk_.LookAgain(now);
}

// With InTransaction the second look and the step share one transaction, and an exception leaves
// it before Commit. Otherwise the look is committed first and the step runs outside.
void Walker::Store() {
  if (walk_.InTransaction || !locks_.isEmpty()) {
    DbTransaction together;
    LookAgain();
    if (walk_.InTransaction) step_(list_);
    // Asked before Commit, while the transaction can still tell whether it writes.
    end_.Wrote = end_.Wrote || MainSession().InWriteTransaction();
    together.Commit();
  } else {
    LookAgain();
  }
  if (walk_.InTransaction) return;
  // Set before the step, because a step that fails halfway may already have saved a part.
  end_.Wrote = true;
  step_(list_);
}

// Works on the current row. False means that the walk is to stop on it.
bool Walker::Take() {
  // The name is read before the step, which may reopen the list.
  const QString name = walk_.Name ? walk_.Name(list_) : list_[key_].Text();
  const auto leaveOut = [&](const QString& why) { end_.Faults << name + ": " + why; };
  try {
    if (filtered_ && !filtered_->contains(list_[key_].Text()))
      throw LeftOut{ "od načtení seznamu už neodpovídá filtru" };
    // A row passed over counts neither as done nor as a fault.
    if (walk_.Before && !walk_.Before(list_)) return true;
    Store();
    ++end_.Done;
    if (walk_.Stored) walk_.Stored(list_);
  } catch (const LeftOut& left) {
    if (!left.Why.isEmpty()) leaveOut(left.Why);
  } catch (const RowIsGone& gone) {
    leaveOut(gone.Text);
  } catch (const Error& error) {
    leaveOut(error.Text);
    const auto* cause = dynamic_cast<const DbError*>(&error);
    const bool held = cause && cause->Kind == DbErrorKind::Locked;
    // A row that a colleague holds never stops the walk, even with StopAtFault; a lost connection
    // stops it in either case. Run sees Failed only after it has moved to the next row, so the
    // cursor ends on the first one not reached.
    if ((walk_.StopAtFault && !held) || !MainSession().Connected()) end_.Why = WalkEnd::Failed;
  } catch (const Abort&) {
    return false;
  }
  return true;
}

void Walker::ShowProgress(qsizetype reached, qsizetype total) const {
  if (walk_.Bar) {
    walk_.Bar->SetMax(int(total));
    walk_.Bar->SetPosition(int(reached));
  }
  if (!walk_.Count) return;
  walk_.Count->SetText(QString("%1 z %2").arg(reached).arg(total));
  walk_.Count->SetVisible(true);
}

WalkEnd Walker::Run() {
  const MainWindowLock lock;
  std::optional<Dataset::Hold> hold;
  // The hold keeps the list's windows from following each move; Followed does without it.
  if (!walk_.Followed) hold.emplace(list_);
  if (walk_.FromFirst) list_.First();
  int row = list_.Row();
  const QStringList keys = KeysFrom(row);
  // Later rows are compared with this first one, not with their neighbour.
  const QStringList watched = Watched();
  try {
    ReadFiltered();
  } catch (const Error& error) {
    return { .Why = WalkEnd::Failed, .Faults = { error.Text } };
  }
  ShowProgress(0, keys.size());
  QElapsedTimer shown;
  shown.start();
  qint64 pause = kShowEvery;
  qsizetype reached = 0;
  for (; reached < keys.size(); ++reached) {
    ProcessMessages();
    const bool there = MoveTo(keys[reached], row);
    if (end_.Why == WalkEnd::Failed) break;
    if ((walk_.Interrupted && walk_.Interrupted()) || (there && Watched() != watched)) break;
    if (!there) {
      end_.Faults << keys[reached] + ": záznam už není v seznamu";
      // The expected row stays as it is, because the next row has moved up: if B is gone from A,
      // B, C, then C stands where B was expected.
      continue;
    }
    // Counted from where the row was really found, not from its place among the keys.
    row = list_.Row() + 1;
    if (!Take()) break;
    if (shown.elapsed() < pause) continue;
    shown.restart();
    ShowProgress(reached + 1, keys.size());
    if (hold) hold.emplace(list_);  // ending the hold lets the windows catch up
    // The second restart gives the time that the showing took. After 40 ms the next showing waits
    // 600 ms; after 5 ms the product is 75, so it stays at 150.
    pause = std::max<qint64>(kShowEvery, kShareOfShowing * shown.restart());
  }
  ShowProgress(reached, keys.size());
  // Any early way out of the loop that is not a failure counts as stopped.
  if (reached < keys.size() && end_.Why == WalkEnd::Finished) end_.Why = WalkEnd::Stopped;
  if (reached == keys.size()) list_.Last();
  return end_;
}

}  // namespace

// A closed or empty list counts as finished, with nothing done.
WalkEnd WalkList(Dataset& list, const ListWalk& walk, const WalkStep& step) {
  if (!list.Active() || list.Empty()) return {};
  return Walker(list, walk, step).Run();
}

WalkEnd WalkAndReturn(Dataset& list, const ListWalk& walk, const WalkStep& step) {
  const bool listed = list.Active() && !list.Empty();
  const QString key = walk.Key.isEmpty() && listed ? list.Fields().front()->Name : walk.Key;
  const QString here = listed ? list[key].Text() : QString();
  const WalkEnd end = WalkList(list, walk, step);
  // After a failure the cursor is not moved back, so the user stays near the row that caused it.
  if (listed && end.Why != WalkEnd::Failed && list.Active()) list.Locate({ key }, { here });
  return end;
}

WalkEnd WalkInProgressWindow(Dataset& list, ListWalk walk, const WalkStep& step) {
  TFPokrok& window = TFPokrok::The();
  const auto show = [&window](bool shown) {
    window.Gauge1.SetVisible(shown);
    window.lpoc.SetVisible(shown);
  };
  TForm* dialog = RunningDialog();  // the list may be its own
  const bool wasLocked = dialog && dialog->InputLocked();
  if (dialog) dialog->SetInputLocked(true);
  // Runs on exceptions too, and gives the dialog back the lock state it had before, which may have
  // been locked.
  const auto close = qScopeGuard([&] {
    if (dialog) dialog->SetInputLocked(wasLocked);
    show(false);
    window.Close();
  });
  show(true);
  walk.Bar = &window.Gauge1;
  walk.Count = &window.lpoc;
  // The capture copies the caller's function before the assignment replaces it, so the new one
  // asks the old one and not itself.
  walk.Interrupted = [&window, own = walk.Interrupted] { return window.Interrupted() || (own && own()); };
  return WalkAndReturn(list, walk, step);
}

// A given count goes before the list's, even when it is 0; a count of 0 leaves the verb alone.
QString OnListed(const QString& verb, std::optional<qsizetype> records) {
  constexpr CountedWord study{ "studium", "studia", "studií" }, application{ "přihlášku", "přihlášky", "přihlášek" };
  const Dataset* list = HostMainWindow ? HostMainWindow->List() : nullptr;
  const qsizetype count = records ? *records : list && list->Active() ? list->Count() : 0;
  return count > 0 ? verb + " " + Counted(count, WorksOnApplications() ? application : study) : verb;
}

void ShowWalkFaults(const WalkEnd& end) {
  if (end.Faults.isEmpty()) return;
  const QString head = end.Why == WalkEnd::Failed ? "Zpracování bylo přerušeno po chybě.\r\n" : "";
  ShowMsg(head + QString("Zpracováno záznamů: %1, nezpracováno: %2\r\n\r\n").arg(end.Done).arg(end.Faults.size()) +
              end.Faults.join("\r\n"),
          { .Alignment = Align::Left });
}
