/*
 * The tab of examinations is prepared in two steps. The constructor connects the grid, sets up the
 * queries, hides some controls and fills the legend; ExamsPage then sets the captions and arranges
 * the same controls in nested rows and columns. A legend square needs an entry in both places: the
 * constructor gives its colour and text, the layout its position.
 */
#include "student/exams/exams_tab.h"

#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "student/window/main_window_controls.h"

ExamsTab::ExamsTab() {
  GZkous.SetDataSource(&SZkous);
  // These two buttons get symbols and no caption; in ExamsPage they stand on either side of
  // LSemestr.
  BZkUpSem.SetSymbol(Symbol::Up);
  BZkDownSem.SetSymbol(Symbol::Down);
  QZkous.UpdatedTable = "ZKOUS";
  // Both ends of BETWEEN count, so a row with vplatiod 2019 and vplatido 2021 matches :SKR 2019,
  // 2020 and 2021. A null bound matches nothing. Both parameters must be set before the query is
  // opened.
  orqryZap.SetSql("SELECT vpoczapocet AS zap FROM povinn WHERE povinn = :POVINN AND :SKR BETWEEN vplatiod AND vplatido");
  DBTZKdo.DataField = "ZKDO";
  DBTZDT.DataField = "ZDT";
  // These controls start hidden, yet ExamsPage still gives each of them a place, so removing one
  // means changing both spots.
  for (TControl* hidden : std::initializer_list<TControl*>{ &LBzkousky, &BZkLadeniVisible, &bTerminZkHist, &bZkPDFSylabus, &bZkPDFAkredit, &btnPRSE }) hidden->SetVisible(false);
  // Extra line for the text of shLegZk01, added only where the installation code equals
  // InstallationB. It brings its own line break, so elsewhere the text simply ends after "Povinně
  // volitelný".
  const QString virtualSubjects = SameCode(Settings().InstallationB, InstallationCode) ? "\r\n(sloupec \"Předmět\"): Virtuální povinně volitelný" : "";
  // One colour can mean different things in different columns, so the texts name the column, and
  // \r\n separates several meanings of one square; shLegZk16 names none, as it marks the selected
  // record. The order is that of the legend row in ExamsPage, where shLegZk17 follows shLegZk05.
  // The last five entries, shLegZk10 to shLegZk14, also carry RetakeTermsConfigured, while the
  // others leave that value at its default.
  SetLegend({ { shLegZk01, Color::Rgb(163, 205, 204), "(sloupec \"Roč.\"): Povinně volitelný" + virtualSubjects },
              { shLegZk02, Color::Rgb(222, 207, 192), "(sloupec \"Roč.\"): Povinný" },
              { shLegZk03, clMoneyGreen, "(sloupec \"Výsl\"): Rekvizity předmětu se nekontrolují\r\n(sloupec \"Body\"): Splněn semestr\r\n(sloupec \"Kód\"): Splněn celý předmět" },
              { shLegZk04, Color::Rgb(255, 238, 230), "(sloupec \"Výsl\"): Obarvení výsledku pro přehlednost\r\n(sloupec \"Předmět\"): Opraveno ověřovací zkouškou" },
              { shLegZk05, Color::Rgb(255, 128, 64), "(sloupec \"TZ\" a \"TZk\"): Existuje propadlý termín\r\n(sloupec \"Předmět\"): Chyba dat: oprava ověřovací zkouškou je možná jen u \"trojky\"" },
              { shLegZk17, clSkyBlue, "(sloupec \"Datum\"): Alespoň jeden zápočet/zkouška je distanční" },
              { shLegZk06, Color::Rgb(255, 255, 192), "(sloupec \"Předmět\"): Obarvení státnicových předmětů" },
              { shLegZk07, Color::Rgb(128, 128, 64), "(sloupec \"Body\"): Uznaný semestr" },
              { shLegZk08, Color::Rgb(88, 160, 88), "(sloupec \"Body\", \"Kód\"): Splněno jinak" },
              { shLegZk09, Color::Rgb(224, 224, 224), "(sloupec \"Akr-sem\"): Zamčený záznam" },
              { shLegZk15, clYellow, "(sloupec \"Zn\"): Sloupec lze opravit přímo v gridu" },
              { shLegZk16, clAqua, "Vybraný záznam" },
              { shLegZk10, Color::Rgb(98, 113, 242), "(sloupec \"Typ\"): Zaplacený termín zápočtu", RetakeTermsConfigured },
              { shLegZk11, Color::Rgb(32, 52, 236), "(sloupec \"Typ\"): Zaplacený vyčerpaný termín zápočtu", RetakeTermsConfigured },
              { shLegZk12, Color::Rgb(248, 107, 129), "(sloupec \"Typ\"): Zaplacený termín zkoušky", RetakeTermsConfigured },
              { shLegZk13, Color::Rgb(243, 33, 86), "(sloupec \"Typ\"): Zaplacený vyčerpaný termín zkoušky", RetakeTermsConfigured },
              { shLegZk14, Color::Rgb(238, 154, 248), "(sloupec \"Typ\"): Zaplacený termín zápočtu a zkoušky", RetakeTermsConfigured } });
}

Item ExamsTab::ExamsPage() {
  // From top to bottom: the filter line with the lock labels, the grid with its column of
  // commands, the semester and result controls, and the legend. A plain Label has no member behind
  // it and keeps its text, while a member placed without a text, such as LzkousF or LZkKam, can be
  // filled from other code.
  return In(TSZkousky("Zkoušky"), { In(sbZkousky, {
    In(PanelFTzkous, { Row({ Label("Filtr:"), LzkousF, Label("Třídění:"), LzkousT, Spring, LZamSkrSem, LZamekZapis, LZamekZapisKdy, bZamekZapis("Odemknout") }) }),
    Fill(Row({
      Fill(Col({ Fill(GZkous), LBzkousky })),
      In(PanelZk, {
        bZapisWeb("Předměty zapsané po webu"), bZapisZkHist("Historie zápisů výsledků"), bRLHist("Historie přihl./odhl. RL"), bTerminZk("Seznam termínů"), bTerminZkHist("Historie termínů  "),
        bPov1("Kde je předmět použit"), bZobrazRozvrh("Zobrazit rozvrh studenta"), bObsahSPlanu("Obsah studijního plánu"), bObsahISP("Obsah ISP"), TZkRozvSt("&Zapsat rozvrh"),
        TZkSplCelk("Přepočítat celkové plnění"), bZkPDFSylabus("Tisk PDF označ. předmětů"), bZkPDFAkredit("Akreditace označ. předmětů"), bDalsiPokusZZ("Mimořádný pokus zápočtu"),
        bDalsiPokusZK("Mimořádný pokus zkoušky"), bMailSZ("E-mail před SZ"), btnPRSE("Praktická sestra"), BZkLadeniVisible("Označené zkoušky") }) })),
    In(PZkUcit, {
      Row({ BZkUpSem, LSemestr("semestr"), BZkDownSem, TSplnil("&Body+splnil  "), TPrumBody("P&rům,body,3"), TZkUznat("&U"), Row({ TChybiANazev("Chybí angl. název"), TSplnilPov("Splněno jinak") }), Spring }),
      Row({ LKamZkousky("Kam nové zkoušky:"), LZkKam, LDuvodUznani("Důvod uznání zkoušky:"), LUDuvod, Spring, DBTZKdo, DBTZDT }) }),
    In(pLegZkous, { Row({ Label("Barvy:"), shLegZk01, shLegZk02, shLegZk03, shLegZk04, shLegZk05, shLegZk17, shLegZk06, shLegZk07, shLegZk08, shLegZk09, shLegZk15, shLegZk16, shLegZk10, shLegZk11, shLegZk12, shLegZk13, shLegZk14, Spring }) }) }) });
}
