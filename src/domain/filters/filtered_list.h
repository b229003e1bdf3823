// For windows that list the rows of an agenda table under the filter and the sort in force: the end of their statement,
// and the lines that say what is in force, with the two commands F5 and F6.
#pragma once
#include "platform/ui/forms.h"
#include "shell/agenda_tables.h"

// Both give Oracle SQL: the role's rights and the filter in force, or the quick selection that the main list shows.
QString AndListConditions(tCo table);
QString OrderOfList(tCo table, const QString& otherwise);  // " order by …", with these columns behind the sort in force

class FilterLines {  // a member of the window
 public:
  struct Line {
    tCo Table = tbSTUD;
    QString Label = "Filtr:";
  };
  UI(TSpeedButton, TFil3, TZobrazFT)
  std::function<void()> OnChange;  // the user has been in the filter dialog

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
