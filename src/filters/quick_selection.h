// The quick selection: narrows the list of a window to the records with one value, with keys from a list, or with a
// finding of a check, and leaves the filter in force as it is. Main windows and pickers of students and applicants open it.
#pragma once
#include "filters/quick_selection_items.h"
#include "filters/semaphore_checks.h"
#include "platform/data/query.h"
#include "shell/base_window.h"

struct QuickList {  // the list that is narrowed
  tCo Table = tbSTUD;
  QString Mode = "STUD";  // STUD, UCHA, ODVO: a program's main list; PARA: a picker, whose query is made here
  Query* ListQuery = nullptr;
  const QStringList* Columns = nullptr;  // of a main list: its select list, one column a line
  TForm* Host = nullptr;                 // its Tag becomes 9999 with a selection, 8888 when it must show its filter again
  TLabel* CaptionLabel = nullptr;        // above the list; red while a selection holds
};
void ShowQuickSelection(const QuickList& list);             // modal for a picker
void RVObnovGrid(const std::optional<QString>& sort = {});  // the selection in force once more, sorted so; unset: as the table is
void LoadControlAgentItems();                               // at every login; shows its own errors

inline QString PickerYear;  // of the applications that a picker offers

// Around windows that use the quick selection for a picker of their own
enum class QuickState { Remember,
                        Restore,
                        EnterPicker,
                        LeavePicker };
void QuickSelectionState(QuickState state);
inline bool SaveLayoutPending = false;  // the next EnterPicker remembers how the window looked
