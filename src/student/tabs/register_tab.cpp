/*
 * Shows register data of studies for reading only: a grid, and below it edits with details from
 * the same source, so they follow the row selected in the grid. The constructor binds the edits in
 * one loop, and RegisterPage places them in lines with their labels.
 */
#include "student/tabs/register_tab.h"

RegisterTab::RegisterTab() {
  gSIMS.SetDataSource(&dsSIMS);
  QSIMS.ReadOnly = true;
  LLegSims01.SetBold();
  // The legend labels wear the look they explain; LLegSims03 keeps the default one.
  LLegSims02.SetGround(Color(0x99FFFF));
  LLegSims04.SetInk(clGray);
  for (TDBEdit* edit : { &dbPO_VS, &dbPO_FAK, &dbPO_STUPR, &dbPO_TYPSTUPR, &dbPO_OBOR1, &dbPO_OBOR2, &dbPO_DZAPIS, &dbPO_DUKONSTUD, &dbCPO_UKONSTUD, &dbPO_STDOBSTUD, &dbPR_VS, &dbPR_FAK, &dbPR_STUPR, &dbPR_DZAPIS }) {
    // The field is the control's name without the leading "db": dbPO_VS shows PO_VS and
    // dbCPO_UKONSTUD shows CPO_UKONSTUD. Renaming an edit therefore changes the field it reads.
    edit->DataField = edit->Name.mid(2);
    edit->SetDataSource(&dsSIMS);
    edit->SetReadOnly(true);
    edit->SetTabStop(false);
  }
}

Item RegisterTab::RegisterPage() {
  return In(tsSIMS("Data SIMS"), { In(sbSIMS, {
    Row({ LSIMSsber("Datum sběru: neznámé"), LSIMSaktualizace("Poslední aktualizace: neznámá"), Spring, TLegendaNDS("Legenda NDS") }),
    Fill(gSIMS),
    In(pSIMSvpravo, { Lines({
      { Label("Poslední VŠ"), dbPO_VS, dbPO_FAK, Label("Poslední program"), dbPO_STUPR, dbPO_TYPSTUPR },
      { Label("Poslední obor"), dbPO_OBOR1, dbPO_OBOR2, Label("Poslední zápis"), dbPO_DZAPIS, Row({ Label("std."), dbPO_STDOBSTUD }) },
      { Label("Poslední ukončení"), dbPO_DUKONSTUD, dbCPO_UKONSTUD },
      { Label("Přestup/převod VŠ"), dbPR_VS, dbPR_FAK, Label("Přestup/převod program"), dbPR_STUPR, Row({ Label("zápis"), dbPR_DZAPIS }) } }) }),
    In(pLegSIMS, { Row({ LLegSims01("aktuálně vybrané studium"), LLegSims02("studium na stejné VŠ, stejná fakulta"), LLegSims03("studium na stejné VŠ, jiná fakulta"), LLegSims04("studium na jiné VŠ"), Spring }) }) }) });
}
