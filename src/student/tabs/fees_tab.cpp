#include "student/tabs/fees_tab.h"

FeesTab::FeesTab() {
  GPoplatky.SetDataSource(&DSPop);
  dbgrdXKonsol.SetDataSource(&dsPopXKonsol);
  dbgError.SetDataSource(&DS);
  DBMerror.DataField = "CHYBA";
  DBMerror.SetDataSource(&DS);
  qPopS.ReadOnly = orqryQPopSXKonsol.ReadOnly = true;
  dbgrdXKonsol.SetMinHeight(90);
  PError.SetGround(Color(0xAAEEFF));
  PError.SetVisible(false);
  LKonsolidacni.SetBold();
}

Item FeesTab::FeesPage() {
  return In(TSPoplatky("Poplatky"), {
    In(PanelFTpopl, { Row({ Label("Třídění:"), LpopT, Label("Filtr:"), LPopF, Spring }) }),
    In(PError, { LChybyPopl("Chyby vzniklé při výpočtu vzniku poplatků za nadstand. délku studia"), Fill(dbgError), DBMerror, Row({ BZmiz("&Zmiz"), BsmazatChybu("Smazat"), Spring }) }),
    Fill(GPoplatky),
    In(PPoplatky, {
      Row({ Bdetail("&DETAIL"), BPopNew("&Nový poplatek"), bKopie("Kopie"), Bna2splatky("Na 2 &splátky"), bOdstranit("&Odstranit"), bbPlatby("Platby"), BError("ERR"), Spring }),
      Row({ BdataVypocet("Data pro &výpoč."), BtiskRozh("Tisk &rozhodnutí"), bTiskDohodaSpl("Dohoda o spl."), btnTiskPoplatku("Tisk vym. popl."), Spring }) }),
    In(pKonsol, { In(gbKonsol(" Konsolidované poplatky"), { dbgrdXKonsol }) }),
    In(PPopInfo, { Row({ Label("Barvy:"), shLegPop01, shLegPop02, shLegPop03, shLegPop04, shLegPop05, shLegPop06, shLegPop07, shLegPop08, shLegPop09, LKonsolidacni("konsolidační"), shLegPop10, shLegPop11, shLegPop12, shLegPop13, Spring }) }) });
}
