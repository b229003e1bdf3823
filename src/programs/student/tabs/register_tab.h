// The tab "Data SIMS": what the ministry's register of students knows of the person's studies at all schools.
#pragma once
#include "shell/grid_classes.h"

struct RegisterTab {  // a base of TFStudent
  UI(TOraQuery, QSIMS)
  DataSource dsSIMS{ &QSIMS };

  UI(TTabSheet, tsSIMS)
  UI(TScrollBox, sbSIMS)
  UI(TPanel, pSIMSvpravo, pLegSIMS)
  UI(TLabel, LSIMSsber, LSIMSaktualizace)
  UI(TDBGrid, gSIMS)
  UI(TButton, TLegendaNDS)
  UI(TLabel, LLegSims01, LLegSims02, LLegSims03, LLegSims04)  // the legend shows the looks themselves
  // The study before, and the one transferred to
  UI(TDBEdit, dbPO_VS, dbPO_FAK, dbPO_STUPR, dbPO_TYPSTUPR, dbPO_OBOR1, dbPO_OBOR2, dbPO_DZAPIS, dbPO_DUKONSTUD,
     dbCPO_UKONSTUD, dbPO_STDOBSTUD, dbPR_VS, dbPR_FAK, dbPR_STUPR, dbPR_DZAPIS)

  RegisterTab();
  Item RegisterPage();
};
