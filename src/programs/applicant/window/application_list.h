// The tab "Výběr": the applications that the user's rights and filter select. Its row is the application that all other
// tabs show, and its rows are what the bulk commands work on.
#pragma once
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/agenda_query.h"

struct ApplicationListTab {  // a base of TFUchazec
  UI(AgendaQuery, QUchaVyber)
  DataSource SUchaVyber{ &QUchaVyber };
  QStringList ListColumns = {};  // of the list's statement, one a line

  UI(TTabSheet, TSVyber)
  UI(TDBGrid, GUchaVyber)
  UI(TShape, shPrijat, shMuzeBytPrijat, shPodklady, shPulobor, shZastaveno, shSpis)

  Item ListPage();
};

void SetOpenQUchaVyber();  // makes the list anew from the filter and sort in force

// Reads the list and the current application again. During an edit that waits for its end.
void RefreshApplicantSelection(const SelectionRefresh& refresh = {});
bool LocateApplication(int application);
bool ListHasColumn(const QString& column);

struct QuickList;
QuickList ApplicantQuickList();  // for the quick selection
void CountApplicantChecks();     // lights the buttons of the numbered checks
