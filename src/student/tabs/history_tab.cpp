/*
 * Connects the grid of the history to its source, gives two controls the fields HKDO and HDT, and
 * lays out the filter line, the grid, the row commands and the legend from top to bottom.
 */
#include "student/tabs/history_tab.h"

HistoryTab::HistoryTab() {
  GHist.SetDataSource(&SHist);
  DBTHKdo.DataField = "HKDO";
  DBTHDT.DataField = "HDT";
}

Item HistoryTab::HistoryPage() {
  return In(TSPrubeh("Průběh"), {
    In(PanelFTprubeh, { Row({ Label("Filtr:"), LhistF, Label("Třídění:"), LhistT, Spring }) }),
    Fill(GHist),
    Row({ BHistNovy("No&vá řádka"), BHistOprava("Opr&ava řádky"), BHistZrus("Z&rušit řádku"), BHistZpet("Vrátit platnost"), Spring, DBTHKdo, DBTHDT }),
    In(pLegPrubeh, { Row({ Label("Barvy:"), shLegPrubeh01, shLegPrubeh02, shLegPrubeh03, shLegPrubeh04, shLegPrubeh05, shLegPrubeh06, Spring }) }) });
}
