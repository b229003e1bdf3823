// The loop of every batch: it goes through the rows that a list showed at the start, each in a transaction of its own,
// while the main window is locked. BatchDialog runs it behind "&Pracuj", WalkInProgressWindow in the progress window.
//
// Colleagues work on the same rows meanwhile, and the list may be hours old. So every step that writes has one order:
// the row is locked, looked at again, and written. A command says only what must still be true:
//
//   const ListWalk walk{ .Name = FullName, .LookAgain = [](Dataset& now) {
//     if (!now["SDIPL"].IsNull()) throw LeftOut{ "už má číslo diplomu" };
//   } };
//   ShowWalkFaults(WalkList(studies, walk, [&](Dataset& listed) { Change("update STUDIUM …", …); }));
#pragma once
#include "platform/data/dataset.h"
#include "platform/ui/forms.h"

struct LeftOut {     // thrown by a step: its row is taken back and named at the end, and the walk goes on
  QString Why = {};  // empty = without a word
};

struct ListWalk {
  bool FromFirst = true;            // else from the current row
  QStringList StopAtChangeOf = {};  // the walk stops on the first row in which one of these columns differs
  QString Key = {};                 // finds the rows again when a step reopens the list; empty = the first column
  bool StopAtFault = true;          // else the walk goes on after a row whose step failed
  bool InTransaction = true;        // false for steps that print, call services, or save in several parts
  bool Followed = false;            // the list's windows follow every row; else they do a few times a second
  // For one decision on all whom the main window's filter finds: who has left it since the list was read is left out.
  bool OnlyFiltered = false;
  std::function<QString(Dataset& row)> Name = {};  // how messages name a row; unset = its key

  // The table whose row the step locks first, found by the list's column of its primary key, else by the walk's key.
  // Unset = that of the main window's list, none for others. Whose row is gone or held by a colleague is left out.
  QString Locks = {};
  // Gets that row as it is now; throws LeftOut when the step does not fit it any more. With InTransaction = false it
  // has a transaction of its own, in which it marks what the step is about to send, so that nobody sends it twice.
  std::function<void(Dataset& now)> LookAgain = {};

  // Around the step and outside its transaction. They may show windows, and throw as the step may.
  std::function<bool(Dataset& row)> Before = {};  // false passes the row over without a word
  std::function<void(Dataset& row)> Stored = {};  // the place for counters, labels and mails

  std::function<bool()> Interrupted = {};  // asked before every row
  TProgressBar* Bar = nullptr;
  TControl* Count = nullptr;  // shows "12 z 340"
};

struct WalkEnd {
  enum Reason { Finished, Stopped, Failed };
  Reason Why = Finished;
  int Done = 0;             // rows whose step went through
  bool Wrote = false;       // the database may have changed
  QStringList Faults = {};  // "name: why" of each row that failed or was left out
};

// A step that throws Error has failed; Abort stops the walk on its row. Otherwise the cursor ends on the first row that
// was not reached, so that a later walk goes on there.
using WalkStep = std::function<void(Dataset& row)>;
WalkEnd WalkList(Dataset& list, const ListWalk& walk, const WalkStep& step);
// The cursor then returns to where it was: the user's next command for one record is meant for that one.
WalkEnd WalkAndReturn(Dataset& list, const ListWalk& walk, const WalkStep& step);
// The same after TFPokrok::WaitForStart: shows the progress there, obeys "Přeruš", and closes the window.
WalkEnd WalkInProgressWindow(Dataset& list, ListWalk walk, const WalkStep& step);

// What the button says that starts the walk, "&Přepočítat 96 přihlášek": the main window's list unless counted
// otherwise.
QString OnListed(const QString& verb, std::optional<qsizetype> records = {});

void ShowWalkFaults(const WalkEnd& end);  // whom it left out and why; nothing when it left out nobody
