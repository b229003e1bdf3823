/*
 * Connects the grid of requests to its source and lays out the tab with the filter line, the grid,
 * two rows of commands and the legend. The buttons hidden in the constructor are still placed and
 * captioned in RequestsPage, so both functions must be changed together when one is removed.
 */
#include "student/tabs/requests_tab.h"

RequestsTab::RequestsTab() {
  GPrezkumy.SetDataSource(&dsSP);
  DBTSPKdo.DataField = "KDO";
  DBTSPDT.DataField = "DT";
  for (TControl* hidden : { &bSPNovy, &bSPSmazat, &bSPTiskRozhodnuti, &bDalsiAkce }) hidden->SetVisible(false);  // the window of a request does the first two
  bStahnoutSoubor.Hint = "Stáhne žádost z databáze do souboru a zobrazí obsah";
  // The hint text alone is not enough; it appears only with ShowHint switched on.
  bStahnoutSoubor.ShowHint = true;
}

Item RequestsTab::RequestsPage() {
  return In(TSPrezkumy("Žádosti"), {
    In(PanelFTzadosti, { Row({ Label("Filtr:"), LSPrezF, Label("Třídění:"), LSPrezT, Spring }) }),
    Fill(GPrezkumy),
    Row({ bSPdetail("DETAIL"), BOknoZadosti("Okno založení / úpravy / mazání žádosti"), bSPNovy("Nová"), bSPSmazat("Smazat"), bSPTiskRozhodnuti("Tisk rozhodnutí"), bDalsiAkce("Další akce"), Spring }),
    Row({ bStahnoutSoubor("Stáhnout soubor"), bPrvek("Prvky žádosti"), Spring, DBTSPKdo, DBTSPDT }),
    In(pLegZadosti, { Row({ Label("Barvy:"), shLegZadost01, Spring }) }) });
}
