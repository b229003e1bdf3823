/*
 * Puts two grids on one tab, theses above and publications below, each with its own source, filter
 * line and commands.
 */
#include "student/theses/theses_tab.h"

ThesesTab::ThesesTab() {
  gDipl.SetDataSource(&SDiplS);
  gPublik.SetDataSource(&dsPublik);
}

Item ThesesTab::ThesesPage() {
  // Both panels are built alike: a line with filter and sorting, a grid that fills the panel, then
  // the commands, with the legend at the end of the last row. splStudPrace has to stay between the
  // two panels in the column, as its place in the list is its place on the page.
  return In(TSDipl("Stud.práce"), { Fill(Col({
    In(pStudPrace, {
      Row({ Label("Filtr:"), LDiplF, Label("Třídění:"), LDiplT, Spring, LDNeverejne("Řešení práce nebo příloha byly vyjmuty ze zveřejnění") }),
      Fill(gDipl),
      Row({ bDiplProhl("Prohlížení"), bDiplOprava("Opr&ava práce"), BDiplNovy("Při&dělit práci"), BDiplZrus("Z&rušit přidělení"), BDiplPotvrd("Změna po&tvrzení"), bDiplZadost("Žádosti u práce"), Spring }),
      Row({ bDiplKopieStud("Kopie"), bDiplKopieRigo("Kopie (rigo)"), btnArchivace("Archivace"), btnFinalizace("Finalizace"), Spring,
            In(pLegStudPr, { Row({ Label("Barvy:"), shLegStudPr01, shLegStudPr02, shLegStudPr03, shLegStudPr04, shLegStudPr05 }) }) }) }),
    splStudPrace,
    In(pPublik, {
      Row({ Label("Publikace, filtr:"), LpublikF, Label("Třídění:"), LpublikT, Spring, LPubTisk("Překročen stanovený limit pro tisk") }),
      Fill(gPublik),
      Row({ BPublikNovy("Nová publikace"), BPublikOprava("Oprava publikace"), BPublikZrus("Zrušit publikaci"), Spring, In(pLegPublik, { Row({ Label("Barvy:"), shLegPub01 }) }) }) }) })) });
}
