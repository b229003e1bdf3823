// For windows that list the rows of an agenda table under the filter and the sort in force: the end of their statement,
// and the lines that say what is in force, with the two commands F5 and F6.
#pragma once
#include "platform/ui/forms.h"
#include "shell/agenda_tables.h"

// What limits a list, each in its brackets and in the programs' notation: the role's rights and the filter in force, or
// the quick selection that the main list shows. Bulk work takes the rows that the user sees.
QStringList ShownConditions(tCo table);
QString ShownCaption(tCo table);

// Both give Oracle SQL.
QString AndListConditions(tCo table);
QString OrderOfList(tCo table, const QString& otherwise);  // " order by …", with these columns behind the sort in force

// Who works down a list from a paper means the row below the one that he has just saved, also when the filter finds
// that one no more. So it stays until the next is saved, or a command for the whole list begins. 0 = none was saved.
QString OrSaved(const QString& conditions, const QString& key, int saved);

// Where the cursor stands while the list is read again. The next command must not act on the list's first record when
// the one before has left it.
class KeptPlace {
 public:
  KeptPlace(Dataset& list, const QString& key);  // the column
  int Key() const { return keys_.value(row_).toInt(); }
  void Return();  // to the same record, else to the one that followed it, or to the one before

 private:
  Dataset& list_;
  const QString column_;
  const QStringList keys_;
  const int row_;
};

// For the main list, in the programs' notation: records that the sort leaves equal follow each other by their keys.
QString OrderWithKey(const QString& sort);

class FilterLines {  // a member of the window
 public:
  struct Line {
    tCo Table = tbSTUD;
    QString Label = "Filtr:";
  };
  UI(TSpeedButton, TFil3, TZobrazFT)
  std::function<void()> OnChange;  // the user has been in the filter dialog
  bool MainListFollows = true;     // false where the window puts its filters back

  explicit FilterLines(std::vector<Line> lines);  // the dialog opens on the first table, whose sort is shown too
  Item Layout();
  void Show();                   // what is in force now
  void TakeKey(KeyStroke& key);  // from the window's OnKeyDown

 private:
  void ChangeFilter();

  const std::vector<Line> lines_;
  std::vector<std::unique_ptr<TEdit>> filters_;
  TEdit sort_{ "LTrideni" };
};
