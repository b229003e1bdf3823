// The history of a study and its person, row by row ("Průběh studia"): the query behind the main window's tab "Průběh",
// and the window in which one row is entered or corrected.
#pragma once
#include "shell/grid_classes.h"

struct HistoryRows {
  TOraQuery QHist{ "QHist" };
  bool AllowHistoryInsert = false;  // set around an insert or delete: the grid itself never does either
  HistoryRows();
};
HistoryRows& HistoryEditor();  // made on first use

constexpr int kCancelledRow = 7;  // its class, or a higher one

void ShowStudyHistoryAt(int hid = 0);  // reads the history again; the cursor stands on the row, 0 = on the first one
bool IsAboveUsersHistoryClass(Dataset& row);

// A new row for this row of STUDIUM, or the current one of QHist. Returns its key; 0 = nothing was stored.
int EditStudyHistory(Dataset& study, bool isNew);

// After a row of that type was written, cancelled or restored: interruptions and individual plans move the deadlines of
// the state examination, and the length of study for which a graduate's supervisors are rewarded.
void FollowHistoryOfStates(Dataset& study, QChar type);

// Why no former state of the study can have begun on that day; "" = it can. Two states of one day, or a former one
// after the present, would keep every later edit of the study from being saved.
QString FaultOfFormerState(Dataset& study, const QDate& since);

inline const QString kSupervisorsAreElsewhere =
    "Školitele/konzultanty nelze upravovat pomocí Průběhu studia, použijte \"sluníčko\" na záložce Studium.";
