/*
 * Sets up the grid of requests and lays out the tab around it. The grid and the two texts beneath
 * it share dsSP, so KDO and DT belong to the grid's current row.
 */
#include "programs/student/tabs/requests_tab.h"

#include "programs/student/requests/request_grid.h"

RequestsTab::RequestsTab() {
  GPrezkumy.SetDataSource(&dsSP);
  SetUpRequestGrid(GPrezkumy, QSP, shLegZadost01);
  DBTSPKdo.DataField = "KDO";
  DBTSPDT.DataField = "DT";
  for (TDBText* who : { &DBTSPKdo, &DBTSPDT }) who->SetDataSource(&dsSP);
  // The window of a request does the first two.
  for (TControl* hidden : { &bSPNovy, &bSPSmazat, &bSPTiskRozhodnuti, &bDalsiAkce }) hidden->SetVisible(false);
  bStahnoutSoubor.SetHint("Stáhne žádost z databáze do souboru a zobrazí obsah");
}

Item RequestsTab::RequestsPage() {
  return In(TSPrezkumy("Žádosti"), { In(sbZadosti, {
    In(PanelFTzadosti, { Row({ Label("Filtr:"), LSPrezF, Label("Třídění:"), LSPrezT, Spring }) }),
    Fill(GPrezkumy),
    Flow({ bSPdetail("DETAIL"), BOknoZadosti("Okno založení / úpravy / mazání žádosti"), bSPNovy("Nová"),
           bSPSmazat("Smazat"), bSPTiskRozhodnuti("Tisk rozhodnutí"), bDalsiAkce("Další akce"),
           bStahnoutSoubor("Stáhnout soubor"), bPrvek("Prvky žádosti"), Spring, DBTSPKdo, DBTSPDT }),
    In(pLegZadosti, { Legend({ shLegZadost01 }) }) }) });
}
