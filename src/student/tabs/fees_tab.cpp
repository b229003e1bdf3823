/*
 * Prepares the tab of fees: the grid of fees, a second grid for consolidated ones, a panel with
 * errors of the calculation, and the legend. The constructor connects data and sets colours and
 * legend texts, and FeesPage sets the captions and places the controls. The legend squares appear
 * in both, so a new one has to be added twice.
 */
#include "student/tabs/fees_tab.h"

#include "student/window/main_window_controls.h"

FeesTab::FeesTab() {
  GPoplatky.SetDataSource(&DSPop);
  dbgrdXKonsol.SetDataSource(&dsPopXKonsol);
  dbgError.SetDataSource(&DS);
  // The memo shares its source with dbgError and so shows the whole CHYBA of the row selected in
  // that grid.
  DBMerror.DataField = "CHYBA";
  DBMerror.SetDataSource(&DS);
  qPopS.ReadOnly = orqryQPopSXKonsol.ReadOnly = true;
  // Keeps some rows of the lower grid in view when the main grid, which fills the page, takes the
  // space.
  dbgrdXKonsol.SetMinHeight(90);
  PError.SetGround(Color(0xAAEEFF));
  // The panel starts hidden, although FeesPage gives it a place above the grid of fees.
  PError.SetVisible(false);
  LKonsolidacni.SetBold();
  // The texts of shLegPop05 to shLegPop08 follow one fee past its due date: no call sent, sent but
  // not delivered, delivered recently, delivered long ago. A call delivered 5 days ago belongs to
  // shLegPop07, one delivered 20 days ago to shLegPop08. The last three entries pass false as a
  // fourth value, which the others leave at its default.
  SetLegend({ { shLegPop01, Color(0xCAFFCA), "zaplacena" },
              { shLegPop02, Color(0x8080FF), "částečně uhrazená" },
              { shLegPop03, Color(0xD6935C), "nebude vymáhána" },
              { shLegPop04, Color(0xC0C0C0), "neplatná" },
              { shLegPop05, clYellow, "Výchozí stav, datum reálné splatnosti nastalo, výzva nebyla zaslána" },
              { shLegPop06, Color(0x0080FF), "Výchozí stav, datum reálné splatnosti nastalo, výzva byla zaslána, ale nebyla doručena" },
              { shLegPop07, clRed, "Výchozí stav, datum reálné splatnosti nastalo, výzva byla zaslána a doručena před méně než 10 dny" },
              { shLegPop08, clBlack, "Výchozí stav, datum reálné splatnosti nastalo, výzva byla zaslána a doručena před 15 a více dny" },
              { shLegPop09, Color(0xCBC0FF), "Odepsaná pohledávka" },
              { shLegPop10, clGray, "Předáno právníkům", false },
              { shLegPop11, clAqua, "vytišten Návrh na přerušení", false },
              { shLegPop12, Color(0xFF9797), "konsolidační", false } });
}

Item FeesTab::FeesPage() {
  return In(TSPoplatky("Poplatky"), { In(sbPoplatky, {
    In(PanelFTpopl, { Row({ Label("Třídění:"), LpopT, Label("Filtr:"), LPopF, Spring }) }),
    In(PError, { LChybyPopl("Chyby vzniklé při výpočtu vzniku poplatků za nadstand. délku studia"), Fill(dbgError), DBMerror, Row({ BZmiz("&Zmiz"), BsmazatChybu("Smazat"), Spring }) }),
    Fill(GPoplatky),
    In(PPoplatky, {
      Row({ Bdetail("&DETAIL"), BPopNew("&Nový poplatek"), bKopie("Kopie"), Bna2splatky("Na 2 &splátky"), bOdstranit("&Odstranit"), BError("ERR"), Spring }),
      Row({ BdataVypocet("Data pro &výpoč."), BtiskRozh("Tisk &rozhodnutí"), bTiskDohodaSpl("Dohoda o spl."), btnTiskPoplatku("Tisk vym. popl."), bbPlatby("Platby"), Spring }) }),
    In(pKonsol, { In(gbKonsol(" Konsolidované poplatky"), { dbgrdXKonsol }) }),
    In(PPopInfo, { Row({ Label("Barvy:"), shLegPop01, shLegPop02, shLegPop03, shLegPop04, shLegPop05, shLegPop06, shLegPop07, shLegPop08, shLegPop09, LKonsolidacni("konsolidační"), shLegPop10, shLegPop11, shLegPop12, Spring }) }) }) });
}
