#include "programs/student/tabs/requests_tab.h"

#include "common/feature_switches.h"
#include "programs/student/window/main_window_controls.h"
#include "shell/not_built_yet.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

RequestsTab::RequestsTab() {
  GPrezkumy.SetDataSource(&dsSP);
  GPrezkumy.AddColumn("OBDRZENO", "Obdrženo", 86);
  GPrezkumy.AddColumn("CJFAK", "Č.j. fakulta", 120);
  GPrezkumy.AddColumn("CJREK", "Č.j. rektorát", 120);
  GPrezkumy.AddColumn("TYP", "Typ", 50);
  GPrezkumy.AddColumn("STAV", "Stav", 50);
  GPrezkumy.AddColumn("DSTAV", "Datum stavu", 90);
  GPrezkumy.AddColumn("LHUTA_DATUM", "Krok na řadě", 90);
  GPrezkumy.AddColumn("VYSLEDEKF", "Výsl. fakulta", 90);
  GPrezkumy.AddColumn("VYSLEDEKR", "Výsl. rektorát", 90);
  GPrezkumy.AddColumn("DVYRIZENI", "Vyřízeno", 86);
  DBTSPKdo.DataField = "KDO";
  DBTSPDT.DataField = "DT";
  for (TDBText* who : { &DBTSPKdo, &DBTSPDT }) who->SetDataSource(&dsSP);
  // The window of a request does the first two.
  for (TControl* hidden : { &bSPNovy, &bSPSmazat, &bDalsiAkce }) hidden->SetVisible(false);
  bStahnoutSoubor.SetHint("Stáhne žádost z databáze do souboru a zobrazí obsah");
  const bool steps = IsFeatureOn("14627-0") && !AtInstallation(Settings().InstallationC);
  SetLegend(
      { { shLegZadost01, clAqua,
          steps
              ? "Nevyřízená žádost, u které uplynula lhůta pro aktuální krok přezkumu"
              : "Nevyřízená žádost, u které končí nebo uplynula lhůta pro přezkum\r\n(tj. nebyla vyřízena do 30 dnů od podání nebo se s ní ještě nezačalo pracovat)" } });
}

Item RequestsTab::RequestsPage() {
  return In(TSPrezkumy("Žádosti"), { In(sbZadosti, {
    In(PanelFTzadosti, { Row({ Label("Filtr:"), LSPrezF, Label("Třídění:"), LSPrezT, Spring }) }),
    Fill(GPrezkumy),
    Flow({ bSPdetail("DETAIL"), BOknoZadosti("Okno založení / úpravy / mazání žádosti"), bSPNovy("Nová"),
           bSPSmazat("Smazat"), bSPTiskRozhodnuti("Tisk rozhodnutí"), bDalsiAkce("Další akce"),
           bStahnoutSoubor("Stáhnout soubor"), bPrvek("Prvky žádosti"), Spring, DBTSPKdo, DBTSPDT }),
    In(pLegZadosti, { Legend({ Label(NotBuiltYetText("Barvení řádků")), shLegZadost01 }) }) }) });
}
