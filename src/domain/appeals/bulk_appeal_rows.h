// The rows of "Hromadné zpracování odvolání". The work table of the session keeps which appeals are shown, in which
// order, and what is costly to find out; all that can be edited is the appeal's own row, so the grid never shows a
// value that the database does not hold.
#pragma once
#include "platform/data/query.h"

enum class AppealCell { Text, Flag, Mark, Date };  // a flag is "A" or "N", a mark may also be empty

struct BulkAppealColumn {
  const char* Name;
  const char* Title;
  int Characters;
  int Levels = 0;  // bit n: the appeals right n may edit it
  AppealCell Kind = AppealCell::Text;
};
std::vector<BulkAppealColumn> BulkAppealColumns();  // of the running program, in their order

// Opens the appeals of the program's list that are open at the rectorate. Throws what fails.
void OpenBulkAppeals(Query& appeals);

// For BeforePost: checks the row, asks what must be asked, and stores the appeal with all that follows from it.
// Abort: nothing is stored, the user knows why, and the row stays in edit. `fault` gets the column at fault. What the
// records service refuses after the save goes to `refused`, or is shown.
void StoreBulkAppeal(Query& appeals, QString& fault, QStringList* refused = nullptr);
