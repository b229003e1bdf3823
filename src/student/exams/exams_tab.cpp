#include "student/exams/exams_tab.h"

ExamsTab::ExamsTab() {
  GZkous.SetDataSource(&SZkous);
  QZkous.UpdatedTable = "ZKOUS";
  orqryZap.SetSql("SELECT vpoczapocet AS zap FROM povinn WHERE povinn = :POVINN AND :SKR BETWEEN vplatiod AND vplatido");
  DBTZKdo.DataField = "ZKDO";
  DBTZDT.DataField = "ZDT";
  for (TControl* hidden : std::initializer_list<TControl*>{ &LBzkousky, &BZkLadeniVisible, &bTerminZkHist, &bZkPDFSylabus, &bZkPDFAkredit, &btnPRSE }) hidden->SetVisible(false);
}

Item ExamsTab::ExamsPage() {
  return In(TSZkousky("Zkoušky"), {
    In(PanelFTzkous, { Row({ Label("Filtr:"), LzkousF, Label("Třídění:"), LzkousT, Spring, LZamSkrSem, LZamekZapis, LZamekZapisKdy, bZamekZapis("Odemknout") }) }),
    Fill(Row({
      Fill(Col({ Fill(GZkous), LBzkousky })),
      In(PanelZk, {
        bZapisWeb("Předměty zapsané po webu"), bZapisZkHist("Historie zápisů výsledků"), bRLHist("Historie přihl./odhl. RL"), bTerminZk("Seznam termínů"), bTerminZkHist("Historie termínů  "),
        bPov1("Kde je předmět použit"), bZobrazRozvrh("Zobrazit rozvrh studenta"), bObsahSPlanu("Obsah studijního plánu"), bObsahISP("Obsah ISP"), TZkRozvSt("&Zapsat rozvrh"),
        TZkSplCelk("Přepočítat celkové plnění"), bZkPDFSylabus("Tisk PDF označ. předmětů"), bZkPDFAkredit("Akreditace označ. předmětů"), bDalsiPokusZZ("Mimořádný pokus zápočtu"),
        bDalsiPokusZK("Mimořádný pokus zkoušky"), btnPRSE("Praktická sestra"), BZkLadeniVisible("Označené zkoušky") }) })),
    In(PZkUcit, {
      Row({ BZkUpSem, LSemestr("semestr"), BZkDownSem, TSplnil("&Body+splnil  "), TPrumBody("P&rům,body,3"), TZkUznat("&U"), TChybiANazev("Chybí angl. název"), TSplnilPov("Splněno jinak"), bMailSZ("E-mail před SZ"), Spring }),
      Row({ LKamZkousky("Kam nové zkoušky:"), LZkKam, LDuvodUznani("Důvod uznání zkoušky:"), LUDuvod, Spring, DBTZKdo, DBTZDT }) }),
    In(pLegZkous, { Row({ Label("Barvy:"), shLegZk01, shLegZk02, shLegZk03, shLegZk04, shLegZk05, shLegZk17, shLegZk06, shLegZk07, shLegZk08, shLegZk09, shLegZk15, shLegZk16, shLegZk10, shLegZk11, shLegZk12, shLegZk13, shLegZk14, Spring }) }) });
}
