// What the batches of the bulk menu share: they work on exactly the studies that the list shows, whether a filter or a
// quick selection chose them, and they change a study through the main window's row, which writes its history.
#pragma once
#include <QScopedValueRollback>

#include "shell/list_walk.h"

bool HasListedStudies(const QString& otherwise);  // shows the text when the list is empty

// In these statements %1 stands for keys of listed studies, as in "SIDENT in (%1)". They run once for every thousand
// keys and throw what fails; ChangeListed changes all or nothing.
int CountListed(const QString& sql, const QVariantMap& values = {}, const QString& caption = {});
void ReadListed(const QString& sql, const std::function<void(Dataset& row)>& take);
int ChangeListed(const QString& sql, const QVariantMap& values = {}, const QString& caption = {});

// Among thousands no filter would find the few whom a question is about, so ten or fewer are named, in the list's
// order.
struct ListedFew {
  int Count = 0;
  QStringList Names = {};
};
ListedFew FindListed(const QString& studies);  // "STUDIUM where SIDENT in (%1) and ..."

// What the listed studies have in a column when the user is asked whether to replace it, or when a run begins. What a
// colleague gives somebody later is not replaced.
class ListedValues {
 public:
  explicit ListedValues(const QString& column);
  void RequireKept(Dataset& now) const;                // for ListWalk::LookAgain
  void Take(Dataset& listed, const QString& written);  // the run's own change

 private:
  const QString column_;
  std::map<int, QString> values_;
};

// Goes from the current row of the list to its end, and on from its first row to the one at which it began.
WalkEnd WalkAroundList(ListWalk walk, const WalkStep& step);
// The last message of a batch: the text, and below it whom the batch left out and why.
void ShowBatchEnd(const QString& text, const WalkEnd& end);

// Reads a study anew into the main window's row, without the rest of what the window shows of it. No row = it is gone.
Dataset& ReadStudy(int id);
// The same for that of this row of the list, with the rules of its faculty. Throws LeftOut when the study is gone.
Dataset& ReadListedStudy(Dataset& listed);
Dataset& ReloadListedStudy();  // the same for the current row, with all that the window shows

// An edit of the main window's row by a batch. What was not posted is dropped when it ends.
class BatchEdit {
 public:
  enum History {
    None,
    Changes,  // as after an edit by the user
    Advance   // also what a new academic year empties
  };
  explicit BatchEdit(History history);
  ~BatchEdit();
  BatchEdit(const BatchEdit&) = delete;
  void Post(bool stamp = true);  // throws

 private:
  const QScopedValueRollback<bool> changes_, advance_, quiet_;
};

// At the university a write that fails is tried ten times. A study that a colleague holds is not waited for again: the
// write begins with its LockedRow, and the walk goes on with the others.
void WithAttempts(const std::function<void()>& write);
inline int AttemptPause = 3000;  // milliseconds
