// The tab "Výběr": the list of studies that the user's filter and rights select. Its row is the study that all other
// tabs show.
#pragma once
#include "domain/agenda/agenda_query.h"

struct StudyListTab {  // a base of TFStudent
  UI(AgendaQuery, QStudVyber)
  DataSource SStudVyber{ &QStudVyber };

  UI(TTabSheet, TSVyber)
  UI(TDBGrid, GStudVyber)
  UI(TPanel, pLegVyber)
  UI(TLabel, pLeg1)
  UI(TShape, shLeg01, shLeg02, shLeg09, shLeg03, shLeg04, shLeg05, shLeg06, shLeg07, shLeg08, shLeg11)

  StudyListTab();
  Item ListPage();
};

inline QStringList ListSelectColumns;  // of the list's statement, one a line, all but the first with a comma before it

void SetOpenQStudVyber();            // makes the list anew from the filter and sort in force
int PocetVeFiltruStud(bool hlaska);  // studies in the filter, -1 = failed; hlaska: also tells it
void VynulujDocasneTrideni();        // the sort in force holds again, not that of a click on a title
