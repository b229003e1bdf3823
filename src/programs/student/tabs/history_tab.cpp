/*
 * Prepares the page of the history: the constructor ties the grid and the two texts to SHist and
 * colours the legend, and HistoryPage arranges the controls. SHist gets its query later, so no
 * data can be read here. The painter of the grid takes its colours from these shapes, so a colour
 * changed here changes the rows too.
 */
#include "programs/student/tabs/history_tab.h"

#include "programs/student/window/main_window_controls.h"

HistoryTab::HistoryTab() {
  GHist.SetDataSource(&SHist);
  GHist.AddColumn("HSKR", "Ak.r.", 48);
  GHist.AddColumn("HROC", "R.", 30);
  GHist.AddColumn("HDATUM", "Datum(od)", 86);
  GHist.AddColumn("POMTEXT", "Text", 380);
  GHist.AddColumn("HPOZN", "Poznámka", 460);
  DBTHKdo.DataField = "HKDO";
  DBTHDT.DataField = "HDT";
  for (TDBText* who : { &DBTHKdo, &DBTHDT }) who->SetDataSource(&SHist);
  // Each meaning must agree with the case in which LegendOf returns that shape, as the text and
  // the condition are not linked.
  SetLegend(
      { { shLegPrubeh01, Color(0x59A9F9), "Označeno ke zrušení (2. stupeň smazání)" },
        { shLegPrubeh02, Color(0xE0E0E0), "Označeno ke zrušení (1. stupeň smazání)" },
        { shLegPrubeh03, Color(0x80FFFF),
          "(sloupec \"Ak.r.\") Záznam pro matriku - změna údaje,\r\nkterá způsobí vznik nového matričního záznamu" },
        { shLegPrubeh04, Color(0xF2A486),
          "(sloupec \"Ak.r.\") Informace, která se nebere do matriky,\r\nale je pro matriku důležitá" },
        { shLegPrubeh05, Color(0xDFFFDF), "Změna osobního údaje" },
        { shLegPrubeh06, clAqua, "Dnes měněný záznam" } });
}

Item HistoryTab::HistoryPage() {
  return In(TSPrubeh("Průběh"), {
    In(PanelFTprubeh, { Row({ Label("Filtr:"), LhistF, Label("Třídění:"), LhistT, Spring }) }),
    Fill(GHist),
    Flow({ BHistNovy("No&vá řádka"), BHistOprava("Opr&ava řádky"), BHistZrus("Z&rušit řádku"),
           BHistZpet("Vrátit platnost"), Spring, DBTHKdo, DBTHDT }),
    In(pLegPrubeh,
       { Legend({ shLegPrubeh01, shLegPrubeh02, shLegPrubeh03, shLegPrubeh04,
                  shLegPrubeh05, shLegPrubeh06 }) }) });
}
