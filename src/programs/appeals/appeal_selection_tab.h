// The tab "Výběr": the appeals that the user's rights and filter select, each with its application. Its row is the
// appeal that all other tabs show, and its rows are what the bulk commands work on.
#pragma once
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/agenda_query.h"

struct AppealListTab {  // a base of TFOdvolani
  UI(AgendaQuery, QOdvVyber)
  DataSource SOdvVyber{ &QOdvVyber };
  QStringList SelectionColumns = {};  // of the list's statement, one a line
  QChar ColumnsOf = {};               // the agenda whose columns the grid has

  UI(TTabSheet, TSVyber)
  UI(TDBGrid, GOdvVyber)
  UI(TPanel, pLegVyber)
  UI(TShape, shLegOdv01, shLegOdv02, shLegOdv03, shLegOdv04, shLegOdv05, shLegOdv06, shLegOdv07)

  Item ListPage();
};

QString KeyColumn();      // UIDENT or SIDENT
void SetOpenQOdvVyber();  // makes the list anew from the filter and sort in force
void RefreshAppealSelection(const SelectionRefresh& refresh = {});  // during an edit it waits for its end
