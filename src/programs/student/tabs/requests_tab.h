// The tab "Žádosti": requests of the current study to the faculty and the rectorate.
#pragma once
#include "shell/grid_classes.h"

struct RequestsTab {  // a base of TFStudent
  UI(TOraQuery, QSP)
  DataSource dsSP{ &QSP };

  UI(TTabSheet, TSPrezkumy)
  UI(TScrollBox, sbZadosti)
  UI(TPanel, PanelFTzadosti, pLegZadosti)
  UI(TLabel, LSPrezF, LSPrezT)
  UI(TDBGrid, GPrezkumy)
  UI(TButton, bSPdetail, BOknoZadosti, bSPNovy, bSPSmazat, bSPTiskRozhodnuti, bDalsiAkce, bStahnoutSoubor, bPrvek)
  UI(TDBText, DBTSPKdo, DBTSPDT)
  UI(TShape, shLegZadost01)

  RequestsTab();
  Item RequestsPage();
};
