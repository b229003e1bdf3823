/*
 * Fills the main menu and lays out the tool bar, the header and the bottom bar. The three Item
 * methods arrange and label controls that are already members of the window; their clicks and the
 * rights to them are set by the window's other files.
 */
#include "programs/appeals/appeals_window_controls.h"

// The header expands the same .inc file into the TMenuItem members, so an entry is written once.
// An ITEM with depth 1 and the name MRole becomes the member MRole there and a row with 1 and
// "MRole" here, and the text ties the two together.
AppealsMenus::AppealsMenus() {
  static const std::vector<MenuRow> rows = {
#define ITEM(depth, name, ...) { depth, #name, __VA_ARGS__ },
#define LINE(depth) { depth, {}, "-" },
#include "programs/appeals/appeals_window_menus.inc"
#undef ITEM
#undef LINE
  };
  MainMenu1.Load(rows);
  // The rectorate leaves these to the faculties.
  SetVisible({ MHeslo, MBarvy, MTisk1Rozh, MZivotopis, MPrilohaBezS, MHromVlozSouhlasU, mniHromadnaKontrolaDS,
               MTiskIdentStit },
             false);
}

Item AppealsBars::ToolBar() {
  // The tuples hold references, so the loop changes the buttons themselves and not copies.
  const std::tuple<TSpeedButton&, Symbol, QString> tools[] = {
    { TFil3, Symbol::Filter, "Nastavení filtru a třídění (F5)" },
    { TrychlyVyber, Symbol::Search, "Nastavení rychlého výběru (F3)" },
    { TObnova, Symbol::Refresh, "Obnova dat" },
    { TSkok, Symbol::Last, "Skok (F2)" },
    { TZalozky, Symbol::Bookmark, "Záložky (F4)" },
    { SpeedButton1, Symbol::Note, "Notýsek (F8)" },
    { TOkna, Symbol::Windows, "Seznam oken (F9)" },
    { TTisk, Symbol::Print, "Tisk sestavy podle aktuální stránky" },
    { TStEdit, Symbol::Edit, "Oprava odvolání (Ctrl+O)" },
    { btnMultiEdit, Symbol::EditRow, "Hromadné zpracování odvolání" },
    { btnKonec, Symbol::Cancel, "Ukončit program (Alt+F4)" },
  };
  for (const auto& [button, symbol, hint] : tools) {
    button.SetSymbol(symbol);
    button.SetHint(hint);
    button.Tag = 100;
  }
  // The order on the bar comes from this list and not from the table above; a new button has to be
  // in both.
  return Row({ In(PanelTools, { TFil3, TrychlyVyber, TObnova, Gap(12), TSkok, TZalozky, SpeedButton1, TOkna, TTisk,
                                Gap(12), TStEdit, btnMultiEdit, Gap(12), btnKonec }), Spring, LDnes, LTed });
}

Item AppealsBars::Header() {
  DBTextCJmeno.SetFont({ .Size = 10, .Bold = true });
  // This column is the same for both agendas. The two programme fields get theirs in SetUpForRole,
  // because their names begin with the agenda's letter.
  DBTextCJmeno.DataField = "CJMENO";
  for (TDBText* programme : { &DBTUStuPr, &DBTUStuPr2 }) programme->SetInk(clTeal);
  EBarva.SetHeight(3);
  EBarva.Tag = 1612;  // keeps its colour
  return Col({ In(PanelID, { Row({ DBTextCJmeno, LidDatNar, Gap(12), Fill(LidFST), LidStupr("St. program"), DBTUStuPr,
                            LStuprLom("  /  "), DBTUStuPr2 }) }),
                                   EBarva });
}

Item AppealsBars::BottomBars() {
  Bprior.SetHint("Předcházející uchazeč (Ctrl+Nahoru)");
  Bnext.SetHint("Další uchazeč (Ctrl+Dolů)");
  BZobrazFT.SetHint("Zobrazit filtry a třídění");
  TPodpora.SetHint("Zákaznická podpora - Odvolání");
  // Editing() reads the visibility of PanelOkCanc, so showing or hiding this panel is what
  // switches the window into and out of an edit.
  return Col(
      { FilterAndSort(), In(PanelOkCanc, { Buttons({}, { BUchaPostRefresh("&OK"), BUchaCancel("&Návrat") }) }) });
}
