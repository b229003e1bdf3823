/*
 * Sets up a read-only view of one query, as a grid and as single fields, and lays both out with a
 * legend. Grid and fields share dsSIMS, so the fields show values of the grid's current row. The
 * column names given here are looked up again in register_tab_looks.cpp, which also reads colours
 * from the legend labels.
 */
#include "programs/student/tabs/register_tab.h"

#include "shell/organisation_settings.h"

RegisterTab::RegisterTab() {
  gSIMS.SetDataSource(&dsSIMS);
  gSIMS.AddColumn("RNK_U", "#", 28);
  gSIMS.AddColumn("VS_U", "Škola", 56);
  gSIMS.AddColumn("FAK_U", "Fakulta", 200);
  gSIMS.AddColumn("DZAPIS_U", "Zápis", 86);
  gSIMS.AddColumn("STUPR_U", "Program", 66);
  gSIMS.AddColumn("DRUH_U", "Druh", 140);
  gSIMS.AddColumn("STDOBSTUD_U", "Std.", 36);
  gSIMS.AddColumn("DUKONSTUD_U", "Ukončení", 86);
  gSIMS.AddColumn("CUKONSTUD", "Způsob ukončení", 190);
  gSIMS.AddColumn("UBYTSTIP", "Ubyt. stip.", 76);
  gSIMS.AddColumn("DZAHVETA", "Etapa od", 86);
  gSIMS.AddColumn("DUKOVETA", "Etapa do", 86);
  gSIMS.AddColumn("OBOR1", "Obor 1", 80);
  gSIMS.AddColumn("OBOR2", "Obor 2", 80);
  gSIMS.AddColumn("PRERUSENI", "Stav", 40);
  gSIMS.AddColumn("FST", "Forma", 90);
  gSIMS.AddColumn("FINANC", "Financování", 120);
  gSIMS.AddColumn("FINANC_VER", "Financování verif.", 130);
  // Elsewhere the grid ends with FINANC_VER, so code that finds columns by name must not count on
  // these two.
  if (AtUniversity()) {
    gSIMS.AddColumn("NEZPOPLATNENA_DOBA_STUDIA_U", "NDS", 50);
    gSIMS.AddColumn("DATUM_VYPOCTU_U", "Výpočet NDS", 90);
  }
  QSIMS.ReadOnly = true;
  LLegSims01.SetBold();
  // PaintCell takes the ground of LLegSims02 and the ink of LLegSims04 from these labels, so a
  // change here recolours the rows too. Bold is set there separately.
  LLegSims02.SetGround(Color(0x99FFFF));
  LLegSims04.SetInk(clGray);
  for (TDBEdit* edit :
       { &dbPO_VS, &dbPO_FAK, &dbPO_STUPR, &dbPO_TYPSTUPR, &dbPO_OBOR1, &dbPO_OBOR2, &dbPO_DZAPIS, &dbPO_DUKONSTUD,
         &dbCPO_UKONSTUD, &dbPO_STDOBSTUD, &dbPR_VS, &dbPR_FAK, &dbPR_STUPR, &dbPR_DZAPIS }) {
    // The column is the control's name without its first two letters: dbPO_VS reads PO_VS, and
    // dbCPO_UKONSTUD reads the calculated CPO_UKONSTUD. Renaming a control therefore changes what
    // it shows.
    edit->DataField = edit->Name.mid(2);
    edit->SetDataSource(&dsSIMS);
    edit->SetReadOnly(true);
    edit->SetTabStop(false);
  }
}

Item RegisterTab::RegisterPage() {
  return In(tsSIMS("Data SIMS"), { In(sbSIMS, {
    Row({ LSIMSsber("Datum sběru: neznámé"), LSIMSaktualizace("Poslední aktualizace: neznámá"), Spring,
          TLegendaNDS("Legenda NDS") }),
    Fill(gSIMS),
    In(pSIMSvpravo, { Lines({
      { Label("Poslední VŠ"), dbPO_VS, dbPO_FAK, Label("Poslední program"), dbPO_STUPR, dbPO_TYPSTUPR },
      { Label("Poslední obor"), dbPO_OBOR1, dbPO_OBOR2, Label("Poslední zápis"), dbPO_DZAPIS,
        Row({ Label("std."), dbPO_STDOBSTUD }) },
      { Label("Poslední ukončení"), dbPO_DUKONSTUD, dbCPO_UKONSTUD },
      { Label("Přestup/převod VŠ"), dbPR_VS, dbPR_FAK, Label("Přestup/převod program"), dbPR_STUPR,
        Row({ Label("zápis"), dbPR_DZAPIS }) } }) }),
    In(pLegSIMS, { Flow({ LLegSims01("aktuálně vybrané studium"),
                          LLegSims02("studium na stejné VŠ, stejná fakulta"),
                          LLegSims03("studium na stejné VŠ, jiná fakulta"),
                          LLegSims04("studium na jiné VŠ") }) }) }) });
}
