// What stands around the tabs of the appeals program's window: menu bar, tool bar, header of the current appeal and the
// bottom bar.
#pragma once
#include "domain/agenda/agenda_bar.h"

struct AppealsMenus {  // a base of TFOdvolani, like the following one
  UI(TMainMenu, MainMenu1)
#define ITEM(depth, name, ...) TMenuItem name{ #name };
#define LINE(depth)
#include "programs/appeals/appeals_window_menus.inc"
#undef ITEM
#undef LINE

  AppealsMenus();
};

struct AppealsBars : AgendaClock, AgendaBar {
  UI(TToolBar, PanelTools)
  UI(TSpeedButton, TFil3, TrychlyVyber, TObnova, TSkok, TZalozky, SpeedButton1, TOkna, TTisk, TStEdit, btnMultiEdit,
     btnKonec)
  UI(TButton, BUchaPostRefresh, BUchaCancel)
  UI(TPanel, PanelID, EBarva)  // the last takes the colour of the active tab
  UI(TLabel, LidDatNar, LidFST, LidStupr, LStuprLom)
  UI(TDBText, DBTextCJmeno, DBTUStuPr, DBTUStuPr2)

  Item ToolBar();
  Item Header();
  Item BottomBars();
};
