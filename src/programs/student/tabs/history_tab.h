// The tab "Průběh": what happened to the current study and its person, row by row.
#pragma once
#include "shell/grid_classes.h"

struct HistoryTab {  // a base of TFStudent
  DataSource SHist;  // of the history editor's query, joined when the window is first active

  UI(TTabSheet, TSPrubeh)
  UI(TPanel, PanelFTprubeh, pLegPrubeh)
  UI(TLabel, LhistF, LhistT)
  UI(TDBGrid, GHist)
  UI(TButton, BHistNovy, BHistOprava, BHistZrus, BHistZpet)
  UI(TDBText, DBTHKdo, DBTHDT)
  UI(TShape, shLegPrubeh01, shLegPrubeh02, shLegPrubeh03, shLegPrubeh04, shLegPrubeh05, shLegPrubeh06)

  HistoryTab();
  Item HistoryPage();
};
