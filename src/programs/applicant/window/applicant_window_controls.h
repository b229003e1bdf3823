// What stands around the tabs of the applicant program's window: menu bar, tool bar, header of the current application,
// the numbered checks and the bottom bar.
#pragma once
#include "domain/agenda/agenda_bar.h"

struct ApplicantMenus {  // a base of TFUchazec, like the following one
  UI(TMainMenu, MainMenu1)
#define ITEM(depth, name, ...) TMenuItem name{ #name };
#define LINE(depth)
#include "programs/applicant/window/applicant_window_menus.inc"
#undef ITEM
#undef LINE

  ApplicantMenus();
};

struct ApplicantBars : AgendaClock, AgendaBar {
  static constexpr int kChecks = 4;

  UI(TToolBar, PanelTools, tbSemaforU)
  UI(TSpeedButton, TFil3, TRychlyFiltr, TObnova, TSkok, TZalozky, SpeedButton1, TOkna, TTisk, TStEdit, TStNovy,
     TStWNovy, TObnovaSemaforU, TZrusVyberSemaforU)
  UI(TButton, btnReloadPARAMS, BUchaPostRefresh, BUchaCancel)
  UI(TPanel, pSemaforU, PanelID, eBarva)  // the last takes the colour of the active tab
  Numbered<TSpeedButton, kChecks, 2> b{ "b" };
  UI(TLabel, LidCJmeno, LidDatNar, LidFST, LidStupr, LStuprLom)
  UI(TDBText, DBTUStuPr, DBTUStuPr2)
  UI(TTimer, PrezkumyCheck)

  Item ToolBar();
  Item Header();
  Item BottomBars();
};
