/*
 * Sets up the page of fees: the constructor gives the grids their columns, data sources and
 * colours, and FeesPage then places the controls and gives them their captions. The grid of fees
 * and the grid of joined fees share one set of columns and one painter, which is told by a flag
 * which of them it paints. The errors have a grid and a memo on the data source DS, in a panel
 * that starts hidden. What the buttons do is connected separately, by the commands of the tab.
 */
#include "programs/student/tabs/fees_tab.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/test_mode.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_tab_cells.h"
#include "programs/student/window/main_window_controls.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// The installations work with different columns of a fee.
static void AddColumns(TDBGrid& grid) {
  // An installation counts among the others when it is neither the university nor InstallationC.
  const bool university = AtUniversity(), partner = AtInstallation(Settings().InstallationC),
             others = !university && !partner;
  // The order here is the order on the screen. A field may stand here twice with another title and
  // width, as ASPLATNOST and STAV do, provided that the conditions exclude each other. An
  // installation that is only a partner gets five columns: ROK, ACASTKA, ASPLATNOST, RUHRAZENO and
  // CVYSEDLUHU.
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

// Each later condition overrides the colour chosen before it, so the order of the lines is the
// order of priority.
static void PaintCell(Field& field, CellStyle& style, bool consolidated) {
  Dataset& fee = field.Owner();
  // The state N has its own colour only outside the university; there such a fee is coloured like
  // the others.
  const bool invalid = fee["STAV"].Text() == "N" && !AtUniversity();
  Color ground = fee["TYP"].Text() == "XKONSOL" ? kConsolidationColor : IsTestMode() ? Color(0x9DDFBC) : clWindow;
  if (invalid) ground = kInvalidColor;
  // Comes after the colour of invalid fees, so a refund that is awaited is red on an invalid fee
  // too.
  if (field.Name == "VRCASTKA" && AwaitsRefund(fee)) ground = clRed;
  // Where CollectionColor has no colour for the cell, the one chosen so far remains. Invalid fees
  // and those in the state O are not asked about.
  if (!invalid && fee["STAV"].Text() != "O") ground = CollectionColor(fee, field.Name, consolidated).value_or(ground);
  if (field.Name == "ODPIS" && field.IsNull()) style.Text = "-";
  DrawColoredCell(field, style, ground);
}

constexpr size_t kShownSwatches = 9;

// The order has to match kFeeLegend, because the constructor pairs shapes and entries by position.
static std::vector<TShape*> Swatches(FeesTab& t) {
  return { &t.shLegPop01, &t.shLegPop02, &t.shLegPop03, &t.shLegPop04, &t.shLegPop05, &t.shLegPop06,
           &t.shLegPop07, &t.shLegPop08, &t.shLegPop09, &t.shLegPop10, &t.shLegPop11, &t.shLegPop12 };
}

FeesTab::FeesTab() {
  for (TOraQuery* fees : { &qPopS, &orqryQPopSXKonsol }) AddFeeTabColumns(*fees);
  GPoplatky.SetDataSource(&DSPop);
  for (TDBGrid* grid : { &GPoplatky, &dbgrdXKonsol }) {
    AddColumns(*grid);
    // The flag is worked out now and stored by value, as the loop variable no longer exists when a
    // cell is painted.
    grid->OnCellStyle = [consolidated = grid == &dbgrdXKonsol](Field& field, CellStyle& style) {
      PaintCell(field, style, consolidated);
    };
  }
  dbgError.AddColumn("DT", "Zaznamenáno", 130);
  dbgError.AddColumn("POLOZKA", "Položka", 310);
  DBMerror.SetReadOnly(true);
  DBMerror.SetHeight(60);
  DBMerror.SetFieldLabel("Text chyby");
  bbPlatby.SetHint("Zobrazení přijatých plateb");
  bTiskDohodaSpl.SetHint("Tisk dohody o splátkách (splátkového kalendáře)");
  btnTiskPoplatku.SetHint("ROZP");
  dbgrdXKonsol.SetDataSource(&dsPopXKonsol);
  dbgError.SetDataSource(&DS);
  DBMerror.DataField = "CHYBA";
  DBMerror.SetDataSource(&DS);
  // Rows cannot be changed by typing into the grids; fees are changed through the detail and the
  // other commands.
  qPopS.ReadOnly = orqryQPopSXKonsol.ReadOnly = true;
  dbgrdXKonsol.SetHeight(110);
  PError.SetGround(Color(0xAAEEFF));
  PError.SetVisible(false);
  LKonsolidacni.SetBold();
  LKonsolidacni.SetGround(kConsolidationColor);
  size_t at = 0;
  for (TShape* shape : Swatches(*this)) {
    // After the increment, at is the number of the shape counted from one: the ninth gives 9 <= 9
    // and is shown, the tenth is not. The twelve shapes need at least twelve entries in
    // kFeeLegend.
    const FeeLegendEntry& entry = kFeeLegend.at(at++);
    SetLegend({ { *shape, entry.Ground, entry.Meaning, at <= kShownSwatches } });
  }
}

Item FeesTab::FeesPage() {
  Items legend;
  // The hidden shapes are placed as well; their visibility was settled in the constructor.
  for (TShape* shape : Swatches(*this)) legend.push_back(*shape);
  legend.push_back(LKonsolidacni("konsolidační"));
  return In(TSPoplatky("Poplatky"), { In(sbPoplatky, {
    In(PanelFTpopl, { Row({ Label("Třídění:"), LpopT, Label("Filtr:"), LPopF, Spring }) }),
    In(PError, { LChybyPopl("Chyby vzniklé při výpočtu vzniku poplatků za nadstand. délku studia"), Fill(dbgError),
                 DBMerror, Row({ BZmiz("&Zmiz"), BsmazatChybu("Smazat"), Spring }) }),
    Fill(GPoplatky),
    In(PPoplatky, {
      Flow({ Bdetail("&DETAIL"), BPopNew("&Nový poplatek"), bKopie("Kopie"), Bna2splatky("Na 2 sp&látky"),
             bOdstranit("&Odstranit"), BError("ERR"), BdataVypocet("Data pro &výpoč."),
             bTiskDohodaSpl("Dohoda o spl."), btnTiskPoplatku("Tisk vym. popl."),
             bbPlatby("Platby") }) }),
    In(pKonsol, { In(gbKonsol(" Konsolidované poplatky"), { dbgrdXKonsol }) }),
    In(PPopInfo, { Legend(legend) }) }) });
}
