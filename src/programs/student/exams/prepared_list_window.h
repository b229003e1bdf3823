// What the windows of certificates and of examination reports share: each prepares the user's own rows of a work table
// for the studies of the filter in force, lists them, and prints them by the faculty's stored reports.
#pragma once
#include "domain/filters/filtered_list.h"
#include "shell/base_window.h"

struct PreparedList {
  tCo Table = tbOSVED;
  QString Select = {};  // of the user's rows, :LOGIN; its first column is the study
  QString Order = {};   // where no sort is in force
  QString Button = {};  // that prepares, as messages name it
  QString Run = {};     // "Příprava osvědčení"
};

struct PreparedListWindow : TVanteroForm {
  TOraQuery List{ "QSeznam" };
  DataSource Source{ &List };
  FilterLines Filter;
  UI(TButton, BZmiz)

  PreparedListWindow(const QString& name, const QString& caption, PreparedList list,
                     std::vector<FilterLines::Line> filters);
  int ShowAndTellStudy();  // modal; the study of the row on which it was closed, 0 = none

 protected:
  void Load(bool prepared = false);
  // Waits for the start in the progress window. The work answers whether it came to its end, and throws what fails.
  bool Prepare(const std::function<bool()>& work);
  void RequireShownRows();  // throws when the rows to be printed are no longer those that the window shows
  void Print(int report);   // requires them
  // The rows may have been prepared weeks ago, or before the clerk corrected what they showed.
  void PrintAsOfNow(int report, const std::function<void()>& renew);

 private:
  const PreparedList list_;
};

void GoToStudyInList(int study);  // of the main window; nothing for 0
