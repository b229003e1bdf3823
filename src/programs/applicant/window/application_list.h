// The tab "Výběr": the applications that the user's rights and filter select. Its row is the application that all other
// tabs show, and its rows are what the bulk commands work on.
#pragma once
#include "shell/grid_classes.h"

struct ApplicationListTab {  // a base of TFUchazec
  UI(TOraQuery, QUchaVyber)
  DataSource SUchaVyber{ &QUchaVyber };
  QStringList ListColumns = {};  // of the list's statement, one a line

  UI(TTabSheet, TSVyber)
  UI(TDBGrid, GUchaVyber)
  UI(TShape, shPrijat, shMuzeBytPrijat, shPodklady, shPulobor, shZastaveno, shSpis)

  Item ListPage();
};

void SetOpenQUchaVyber();  // makes the list anew from the filter and sort in force

struct SelectionRefresh {
  int Application = -1;        // the one to land on; -1 = the current one, any other negative number = the first row
  bool Reopen = true;          // also when the filter has not changed
  bool WarnIfOutside = false;  // tell the user when the application is not in the list
};
// Reads the list and the current application again. During an edit that waits for its end.
void RefreshApplicantSelection(const SelectionRefresh& refresh = {});
bool LocateApplication(int application);
bool ListHasColumn(const QString& column);

struct QuickList;
QuickList ApplicantQuickList();  // for the quick selection
void CountApplicantChecks();     // lights the buttons of the numbered checks
