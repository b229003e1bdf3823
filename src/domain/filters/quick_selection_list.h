// Opens the list of a window with a quick selection: with what the role may see and the selection, but without the
// filter in force. The window of the quick selection and the buttons of the numbered checks use it.
#pragma once
#include "domain/filters/filter_model.h"
#include "platform/data/query.h"
#include "platform/ui/forms.h"

struct QuickList {  // the list that is narrowed
  tCo Table = tbSTUD;
  QString Mode = "STUD";       // STUD, UCHA, ODVO: a program's main list; PARA: a picker, whose query is made here
  Query* ListQuery = nullptr;  // is opened anew
  const QStringList* Columns = nullptr;  // of a main list: its select list, one column a line
  TForm* Host = nullptr;           // its Tag becomes 9999 with a selection, 8888 when it must show its filter again
  TLabel* CaptionLabel = nullptr;  // above the list; red while a selection holds
  bool IsPicker() const { return Mode == "PARA"; }
};

struct QuickChoice {  // what is asked for
  std::vector<TPolozka_Row> Items = {};
  QString Caption = {};
};

// False = the list could not be opened so; the user was told, and it is as it was.
bool SelectQuickly(const QuickList& list, const QuickChoice& choice);
// The selection over the main list once more, sorted so; without a sort as its table is sorted.
void RVObnovGrid(const std::optional<QString>& sort = {});
// Of the keys that the choice names, those of nobody whom the role may see.
QStringList KeysOfNobody(const QuickList& list, const QuickChoice& choice, const QStringList& keys);
void EndQuickSelection(const QuickList& list);  // its window shows the filter in force again

inline QString PickerYear;  // of the applications that a picker offers
