/*
 * Fills the menu and lays out the bars around the tabs: tools and numbered checks above, the
 * header of the current application, the legend and the edit buttons below. Each layout function
 * sets up the controls it places and returns them as an Item, which the window's constructor puts
 * together. Handlers are not set here but by the files that own the commands.
 */
#include "programs/applicant/window/applicant_window_controls.h"

#include "programs/applicant/window/applicant_window.h"

ApplicantMenus::ApplicantMenus() {
  // The .inc file is expanded twice: in the header each ITEM becomes a TMenuItem member, here it
  // becomes a row with the same name. LINE gives nothing there and a "-" row here. An entry added
  // to the .inc file thus gets both its member and its place in the menu.
  static const std::vector<MenuRow> rows = {
#define ITEM(depth, name, ...) { depth, #name, __VA_ARGS__ },
#define LINE(depth) { depth, {}, "-" },
#include "programs/applicant/window/applicant_window_menus.inc"
#undef ITEM
#undef LINE
  };
  MainMenu1.Load(rows);
}

Item ApplicantBars::ToolBar() {
  const std::tuple<TSpeedButton&, Symbol, QString> tools[] = {
    { TFil3, Symbol::Filter, "Nastavení filtru a třídění (F5)" },
    { TRychlyFiltr, Symbol::Search, "Nastavení rychlého výběru (F3)" },
    { TObnova, Symbol::Refresh, "Obnova dat (F12)" },
    { TSkok, Symbol::Last, "Skok (F2)" },
    { TZalozky, Symbol::Bookmark, "Záložky (F4)" },
    { SpeedButton1, Symbol::Note, "Notýsek (F8)" },
    { TOkna, Symbol::Windows, "Seznam oken (F9)" },
    { TTisk, Symbol::Print, "Tisk sestavy podle aktuální stránky" },
    { TStEdit, Symbol::Edit, "Oprava přihlášky" },
    { TStNovy, Symbol::AddPerson, "Nová přihláška" },
    { TStWNovy, Symbol::Receive, "Nová přihláška z webu" },
    { TObnovaSemaforU, Symbol::RecountSignals, "Přepočet kontrol (semafor)" },
    { TZrusVyberSemaforU, Symbol::ClearSignals, "Zruš výběr (semafor)" },
  };
  for (const auto& [button, symbol, hint] : tools) {
    button.SetSymbol(symbol);
    button.SetHint(hint);
  }
  // The texts follow the order of the checks. A fifth text would not compile without a larger
  // kChecks, but a larger kChecks without a text would leave a null pointer.
  const char* const finds[kChecks] = { "Žádosti k vyřízení", "Chybí poplatek za PŘ", "Uznání vzdělání k vyřízení",
                                       "Chybí poplatek za nostrifikaci" };
  Items checks;
  // Buttons are numbered from 1 and the texts from 0, so button 1, with the caption "1", gets
  // finds[0].
  for (int check = 1; check <= kChecks; ++check) {
    b[check].Hint = finds[check - 1];
    b[check].SetEnabled(false);
    b[check].Tag = 20000;  // the count of the checks alone enables it
    checks.push_back(b[check](QString::number(check)));
  }
  return Row(
      { In(PanelTools, { TFil3, TRychlyFiltr, TObnova, Gap(12), TSkok, TZalozky, SpeedButton1, TOkna, TTisk,
                                Gap(12), TStEdit, TStNovy, TStWNovy, Gap(12), TObnovaSemaforU, TZrusVyberSemaforU }),
                             In(pSemaforU, { Spring, Row({ Label("Kontroly:"), In(tbSemaforU, checks) }), Spring }),
                                             Spring, btnReloadPARAMS("Načíst parametry"), LDnes, LTed });
}

Item ApplicantBars::Header() {
  LidCJmeno.SetFont({ .Size = 10, .Bold = true });
  DBTUStuPr.DataField = "USTUPR";
  DBTUStuPr2.DataField = "USTUPR2";
  for (TDBText* programme : { &DBTUStuPr, &DBTUStuPr2 }) programme->SetInk(clTeal);
  eBarva.SetHeight(3);
  eBarva.Tag = 1612;  // keeps its colour
  return Col({ In(PanelID, { Row({ LidCJmeno, LidDatNar, Gap(12), Fill(LidFST),
                                   LidStupr("St. program"), DBTUStuPr, LStuprLom(" / "), DBTUStuPr2 }) }),
                                   eBarva });
}

Item ApplicantBars::BottomBars() {
  // The legend's shapes belong to another base of the window, so the cast holds only while this
  // object is part of a TFUchazec. ListPage gives the shapes their colours and hints; it comes
  // earlier in the constructor's braced list, which C++ evaluates from left to right.
  auto& f = static_cast<TFUchazec&>(*this);
  const Item legend = In(*new TPanel("pLegVyber"), { Spring, Legend({ f.shPrijat, f.shMuzeBytPrijat, f.shPodklady, f.shPulobor,
                                                              f.shZastaveno, f.shSpis }), Spring });
  Bprior.SetHint("Předchozí uchazeč (Ctrl+Nahoru)");
  Bnext.SetHint("Další uchazeč (Ctrl+Dolů)");
  BZobrazFT.SetHint("Zobrazit filtry a třídění");
  TPodpora.SetHint("Zákaznická podpora - Parametry");
  return Col({ FilterAndSort({ legend }),
               In(PanelOkCanc, { Buttons({}, { BUchaPostRefresh("&OK"), BUchaCancel("&Návrat") }) }) });
}
