/*
 * Fills the standing parts of the student window and describes where they go. The constructors
 * give the controls their pictures, hints, columns and starting states; ToolBar, Header, BottomBar
 * and EditBar then return Item trees that nest the same controls in panels. The parts are bases of
 * TFStudent, and the tool bar and bottom bar also place controls that they reach by casting
 * themselves to the whole window. They do so while the layout is described and not in their
 * constructors, where the rest of the window does not exist yet.
 */
#include "programs/student/window/main_window_controls.h"

#include "programs/student/window/main_window.h"

StudentMenus::StudentMenus() {
  // The header expands the same list into members, where an ITEM gives its TMenuItem the text of
  // its own identifier as name. Here that text is the row's second field, so row and member carry
  // equal names. A LINE yields a row but no member.
  static const std::vector<MenuRow> rows = {
#define ITEM(depth, name, ...) { depth, #name, __VA_ARGS__ },
#define LINE(depth) { depth, {}, "-" },
#include "programs/student/window/main_window_menus.inc"
#undef ITEM
#undef LINE
  };
  MainMenu1.Load(rows);
}

StudentToolBar::StudentToolBar() {
  // Button refers to a control of the window under construction, so the table is a plain local; a
  // static one would go on referring to the buttons of the first window.
  struct Tool {
    TSpeedButton& Button;
    Symbol Picture;
    QString Hint;
  };
  const Tool tools[] = {
    { TZalozky, Symbol::Bookmark, "Záložky" },
    { TStEdit, Symbol::Edit, "Oprava studia" },
    { TStNovy, Symbol::AddPerson, "Nový student" },
    { TStPriprava, Symbol::NextYear, "Příprava pro nový ak.rok" },
    { TZkNovaPaste, Symbol::AddFromClipboard, "Nové zkoušky ze schránky" },
    { TZkNovaUp, Symbol::AddFromBlock, "Nové zkoušky z bloku předmětů - výběr" },
    { TZkVyplnovani, Symbol::Results, "Vyplňování výsledků zkoušek" },
    { TTisk, Symbol::Print, "Tisk sestavy podle aktuální stránky" },
    { TZkNovaPredm, Symbol::AddByNumber, "Nové zkoušky - č.předmětů" },
    { TZkCut, Symbol::Cut, "Vyjmout označené zkoušky do schránky" },
    { TZkCopy, Symbol::Copy, "Zkopírovat označené zkoušky do schránky" },
    { TZkKam, Symbol::Receive, "Kam zkoušky" },
    { TZkEdit, Symbol::EditRow, "Oprava zkoušky" },
    { TObnova, Symbol::Refresh, "Obnova dat" },
    { SpeedButton1, Symbol::Note, "Notýsek" },
    { TOkna, Symbol::Windows, "Seznam oken" },
    { TZkDel, Symbol::Remove, "Vymazat označené zkoušky" },
    { TRychlyFiltr, Symbol::Search, "Nastavení rychlého výběru" },
    { TZkNovaVolit, Symbol::AddChosen, "Nové zkoušky - č. volitelných předmětů" },
    { TKontrola, Symbol::CheckList, "Kontrola plnění povinností" },
    { TFil3, Symbol::Filter, "Nastavení filtru a třídění" },
    { TZkNovaRozdil, Symbol::AddDifference, "Nové rozdílové zkoušky" },
    { TZkJednaNovaUP, Symbol::AddAtOnce, "Nové zkoušky automaticky z bloku určeného studentovi " },
    { TObnovaSemafor, Symbol::RecountSignals, "Přepočet kontrol (semafor)" },
    { TZkNovyCizi, Symbol::AddForeign, "Nový cizí předmět" },
    { TZrusVyberSemafor, Symbol::ClearSignals, "Zruš výběr (semafor)" },
    { TJazykUroven, Symbol::Speech, "Dosažená jazyková úroveň" },
    { TZkNovaPlan, Symbol::AddFromPlan, "Nové zkoušky podle povinných předmětů ze studijního plánu pro akt. ročník" },
  };
  for (const Tool& tool : tools) {
    tool.Button.SetSymbol(tool.Picture);
    tool.Button.SetHint(tool.Hint);
  }
  EBarva.SetHeight(3);
  EBarva.Tag = 1612;  // keeps its colour
  for (TButton* agent : { &bKOA, &bChybyKoa }) agent->SetWidth(64);
}

// The parts of the window stand in each other.
static TFStudent& Whole(StudentToolBar& part) { return static_cast<TFStudent&>(part); }
// Valid just for a part that is the base of a TFStudent; for one created by itself the cast would
// be undefined behaviour.
static TFStudent& Whole(StudentBottomBar& part) { return static_cast<TFStudent&>(part); }

// The checks are members of StudentBottomBar, yet they are laid out at the end of the tool bar.
static Item NumberedChecks(TFStudent& f) {
  Items checks;
  for (TSpeedButton& button : f.b) checks.push_back(button);
  return In(f.pSemafor, { Row({ Label("Kontroly"), In(f.tbSemafor, checks) }) });
}

// The order here is the order on the bar and does not depend on the table in the constructor. A
// button left out here would still get its picture and hint there.
Item StudentToolBar::ToolBar() {
  return In(PanelTools, { TFil3, TRychlyFiltr, TObnova, Gap(12),
                          TZalozky, SpeedButton1, TOkna, TTisk, Gap(12),
                          TStEdit, TStNovy, TStPriprava, TKontrola, Gap(12),
                          TZkKam, TZkNovaPredm, TZkNovaVolit, TZkNovaUp, TZkJednaNovaUP,
                          TZkNovaPlan, TZkNovaRozdil, TZkNovyCizi, TZkNovaPaste, Gap(12),
                          TZkEdit, TZkVyplnovani, TZkCopy, TZkCut, TZkDel, TJazykUroven, Gap(12),
                          TObnovaSemafor, TZrusVyberSemafor, Spring, NumberedChecks(Whole(*this)) });
}

StudyHeader::StudyHeader() {
  DBTsobor.DataField = "SOBOR";
  DBTsstupr.DataField = "SSTUPR";
  DBTsstupr2.DataField = "SSTUPR2";
  DBTsplan.DataField = "SPLAN";
  EidSskr.DataField = "SSKR";
  DBTsdstav.DataField = "SDSTAV";
  DBTsspec.DataField = "SSPEC";
  DBTsroc.DataField = "SROC";
  DBTskruh.DataField = "SKRUH";
  DBTsdnstav.DataField = "SDNSTAV";
  DBTsnroc.DataField = "SNROC";
  DBTsnkruh.DataField = "SNKRUH";
  LidCJmeno.SetFont({ .Size = 10, .Bold = true });
  for (TLabel* warning : { &LIDPoplatek, &LVizovaPovinnost, &LidPodminka, &LDatSchr, &LidSmiPoslSZ }) {
    warning->SetInk(clRed);
    warning->SetBold();
  }
  // The list's type is written out because the pointers are mixed: DBTsobor and EidSskr are
  // TDBText, the others TLabel, and a bare brace list of two pointer types cannot be deduced.
  for (TLabel* state : std::initializer_list<TLabel*>{ &LidSstav, &LidSnstav, &DBTsobor, &EidSskr, &Nskr })
    state->SetBold();
}

Item StudyHeader::Header() {
  return In(PanelID, { Col({
    Row({ In(PanelLeft, { Row({ LidCJmeno, LidDatNar, LidHvezdicka, LidSJeStaz("stáž"), LidSJeStazData }) }),
          LIDPoplatek("Popl. po splatnosti !"), LVizovaPovinnost("Vízová povinnost !"), LidPodminka(" § "),
          LDatSchr("DS"),
          LidSmiPoslSZ("Smí složit všechny části SZ"), Spring, LidISP, LidEtapa, LidFST }),
    Flow({ In(PanelSkr,
              { Row({ EidSskr, LidSstav, DBTsdstav, LidSroc("ročník"), DBTsroc, LidSkruh("kruh"), DBTskruh,
                      LidSspec("spec."), DBTsspec }) }),
           In(PanelObor, { Spring, Row({ LidSobor("Obor"), DBTsobor, LidSStuPr("Program"), DBTsstupr, LStuprLom("  /  "),
                                 DBTsstupr2, LidSPlan("Plán"), DBTsplan, LPhDStavISP("ISP"), DPhDStavISP,
                                 LPhDStavRH("RH"), DPhDStavRH, LPhdRokRH("rok RH"),
                                 DPhdRokRH, LPhdCisloRH("měsíc"), DPhdCisloRH, LPhdVyslRH("výsl."), DPhdVyslRH }), Spring }),
                       Spring,
                       In(PanelRight,
                          { In(PanelNSkr,
                               { Row({ Nskr, LidSnstav, DBTsdnstav, LidSnroc("ročník"), DBTsnroc, LidSnkruh("kruh"),
                                       DBTsnkruh }) }) }) }) }) });
}

StudentBottomBar::StudentBottomBar() {
  SetVisible({ btn2, imgPDF, pnlScreenNP }, false);
  // The index into b starts at 1 and the caption has no leading zero: k = 7 writes "7" on b07.
  for (int k = 1; k <= 20; ++k) {
    b[k].SetText(QString::number(k));
    b[k].SetEnabled(false);
    b[k].Tag = 99999;  // only the count of the checks lights them
    b[k].SetWidth(19);
  }
}

// The swatches appear in the order given, so shLeg09 follows shLeg02. btn2, imgPDF and pnlScreenNP
// are laid out although the constructor hid them, so they have a place once shown.
Item StudentBottomBar::BottomBar(TButton& agent, TButton& agentOfStudy) {
  TFStudent& f = Whole(*this);
  const Item swatches = Legend({ f.pLeg1("šedivý text"), f.shLeg01, f.shLeg02, f.shLeg09, f.shLeg03, f.shLeg04,
                                 f.shLeg05, f.shLeg06, f.shLeg07, f.shLeg08, f.shLeg11 });
  const Item legend = In(f.pLegVyber, { Spring, swatches, Spring });
  return FilterAndSort({ legend, imgPDF, btn2("Uložit formát tabulky Výběr"),
                         In(pnlScreenNP, { imgScreenNP }), agent("K-Agent"), agentOfStudy("KA 1ST") });
}

Item StudentBottomBar::EditBar() {
  return In(PanelOkCanc, { Buttons({ chbStudDefault("Jako výchozí"), bStudDefault("Bez uložených hodnot") },
                                   { BStudPostRefresh("&OK"), BStudCancel("&Návrat") }) });
}
