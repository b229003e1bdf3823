#include "programs/student/tabs/fees_tab.h"

#include "domain/fees/fee_texts_and_currency.h"
#include "programs/student/window/main_window_controls.h"
#include "shell/not_built_yet.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// The installations work with different columns of a fee.
static void AddColumns(TDBGrid& grid) {
  const bool university = AtUniversity(), partner = AtInstallation(Settings().InstallationC),
             others = !university && !partner;
  const struct {
    bool Used;
    const char *Field, *Title;
    int Width;
    Align Side = Align::Left;
  } columns[] = {
    { partner, "ROK", "Rok", 48 },
    { !partner, "CTYP", "Typ", 50 },
    { !partner, "VYROZUMENI", "Vy", 30 },
    { !partner, "ROZHODNUTI", "Rozhodnutí", 86 },
    { !partner, "PLATNOSTOD", "Období od", 86 },
    { !partner, "PLATNOSTDO", "Období do", 86 },
    { university, "VARS", "VS", 90 },
    { others, "CASTKA", "Částka", 70, Align::Right },
    { !others, "ACASTKA", "Výše poplatku", 96, Align::Right },
    { !partner, "MENA", "Měna", 44 },
    { !partner, "CCASTKA_KC", "Částka Kč", 76, Align::Right },
    { university, "ASPLATNOST", "Aktuální splatnost", 120 },
    { partner, "ASPLATNOST", "Splatnost", 86 },
    { partner, "RUHRAZENO", "Uhrazeno", 76, Align::Right },
    { true, "CVYSEDLUHU", "Výše dluhu", 80, Align::Right },
    { university, "STAV", "Stav popl.", 70 },
    { others, "STAV", "St", 28 },
    { !partner, "CISJED", "Číslo jednací", 150 },
    { others, "SP1CASTKA", "Splátka1", 70, Align::Right },
    { !partner, "SP1SPLATNOSTR", university ? "Původní splatnost" : "Splatnost1", university ? 116 : 86 },
    { !partner, "SP1STAV", university ? "Stav úhrady" : "S1", university ? 84 : 28 },
    { others, "SP2CASTKA", "Splátka2", 70, Align::Right },
    { others, "SP2SPLATNOSTR", "Splatnost2", 86 },
    { others, "SP2STAV", "S2", 28 },
    { others, "VRCASTKA", "Vratka", 70, Align::Right },
    { university, "DNABYTIPRAVNIMOCI", "Nabytí právní moci", 124 },
    { !partner, "ODPIS", "Odpis", 46 },
  };
  for (const auto& column : columns) {
    if (column.Used) grid.AddColumn(column.Field, column.Title, column.Width, column.Side);
  }
}

static void Calculate(Dataset& fee) {
  const qint64 amount = fee["ACASTKA"].AsMoney();
  const auto money = [](qint64 hundredths) { return QString::number(double(hundredths) / 100, 'f', 2); };
  fee["CTYP"].Set(GetFeeTypeText(fee["TYP"].Text(), fee["TYP306"].Text(), FeeText::ShortWord));
  if (const std::optional<double> rate = GetCurrencyRate(fee["MENA"].Text(), RateFor::Fee, fee["PLATNOSTOD"].AsDay()))
    fee["CCASTKA_KC"].Set(money(qRound64(double(amount) * *rate)));
  fee["CVYSEDLUHU"].Set(money(amount - fee["UHRAZENO"].AsMoney()));
}

FeesTab::FeesTab() {
  for (TOraQuery* fees : { &qPopS, &orqryQPopSXKonsol }) {
    for (const char* column : { "CTYP", "CCASTKA_KC", "CVYSEDLUHU" }) fees->AddCalculated(column, DataType::Text, 20);
    fees->CalcFields = [fees] { Calculate(*fees); };
  }
  GPoplatky.SetDataSource(&DSPop);
  for (TDBGrid* grid : { &GPoplatky, &dbgrdXKonsol }) AddColumns(*grid);
  dbgrdXKonsol.SetDataSource(&dsPopXKonsol);
  dbgError.SetDataSource(&DS);
  DBMerror.DataField = "CHYBA";
  DBMerror.SetDataSource(&DS);
  qPopS.ReadOnly = orqryQPopSXKonsol.ReadOnly = true;
  dbgrdXKonsol.SetHeight(110);
  PError.SetGround(Color(0xAAEEFF));
  PError.SetVisible(false);
  LKonsolidacni.SetBold();
  SetLegend({ { shLegPop01, Color(0xCAFFCA), "zaplacena" },
              { shLegPop02, Color(0x8080FF), "částečně uhrazená" },
              { shLegPop03, Color(0xD6935C), "nebude vymáhána" },
              { shLegPop04, Color(0xC0C0C0), "neplatná" },
              { shLegPop05, clYellow, "Výchozí stav, datum reálné splatnosti nastalo, výzva nebyla zaslána" },
              { shLegPop06, Color(0x0080FF),
                "Výchozí stav, datum reálné splatnosti nastalo, výzva byla zaslána, ale nebyla doručena" },
              { shLegPop07, clRed,
                "Výchozí stav, datum reálné splatnosti nastalo, výzva byla zaslána a doručena před méně než 10 dny" },
              { shLegPop08, clBlack,
                "Výchozí stav, datum reálné splatnosti nastalo, výzva byla zaslána a doručena před 15 a více dny" },
              { shLegPop09, Color(0xCBC0FF), "Odepsaná pohledávka" },
              { shLegPop10, clGray, "Předáno právníkům", false },
              { shLegPop11, clAqua, "vytišten Návrh na přerušení", false },
              { shLegPop12, Color(0xFF9797), "konsolidační", false } });
}

Item FeesTab::FeesPage() {
  return In(TSPoplatky("Poplatky"), { In(sbPoplatky, {
    In(PanelFTpopl, { Row({ Label("Třídění:"), LpopT, Label("Filtr:"), LPopF, Spring }) }),
    In(PError, { LChybyPopl("Chyby vzniklé při výpočtu vzniku poplatků za nadstand. délku studia"), Fill(dbgError),
                 DBMerror, Row({ BZmiz("&Zmiz"), BsmazatChybu("Smazat"), Spring }) }),
    Fill(GPoplatky),
    In(PPoplatky, {
      Flow({ Bdetail("&DETAIL"), BPopNew("&Nový poplatek"), bKopie("Kopie"), Bna2splatky("Na 2 &splátky"),
             bOdstranit("&Odstranit"), BError("ERR"), BdataVypocet("Data pro &výpoč."),
             BtiskRozh("Tisk &rozhodnutí"), bTiskDohodaSpl("Dohoda o spl."), btnTiskPoplatku("Tisk vym. popl."),
             bbPlatby("Platby") }) }),
    In(pKonsol, { In(gbKonsol(" Konsolidované poplatky"), { dbgrdXKonsol }) }),
    In(PPopInfo, { Legend({ Label(NotBuiltYetText("Barvení řádků")), shLegPop01, shLegPop02, shLegPop03, shLegPop04,
                            shLegPop05, shLegPop06, shLegPop07, shLegPop08, shLegPop09, LKonsolidacni("konsolidační"),
                            shLegPop10, shLegPop11, shLegPop12 }) }) }) });
}
