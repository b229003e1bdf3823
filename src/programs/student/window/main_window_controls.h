// What stands around the tabs of the student program's window: menu bar, tool bar, header of the current study, the
// numbered checks and the bottom bar.
#pragma once
#include "domain/agenda/agenda_bar.h"

struct StudentMenus {  // a base of TFStudent, like the following ones
  UI(TMainMenu, MainMenu1)
#define ITEM(depth, name, ...) TMenuItem name{ #name };
#define LINE(depth)
#include "programs/student/window/main_window_menus.inc"
#undef ITEM
#undef LINE

  StudentMenus();
};

struct StudentToolBar {
  UI(TToolBar, PanelTools)
  UI(TSpeedButton, TZalozky, TStEdit, TStNovy, TStPriprava, TZkNovaPaste, TZkNovaUp, TZkVyplnovani, TTisk, TZkNovaPredm,
     TZkCut, TZkCopy, TZkKam, TZkEdit, TObnova, SpeedButton1, TOkna, TZkDel, TRychlyFiltr, TZkNovaVolit, TKontrola,
     TFil3, TZkNovaRozdil, TZkJednaNovaUP, TObnovaSemafor, TZkNovyCizi, TZrusVyberSemafor, TJazykUroven, TZkNovaPlan)
  UI(TButton, bKOA, bChybyKoa)
  UI(TPanel, EBarva)  // takes the colour of the active tab

  StudentToolBar();
  Item ToolBar();
};

struct StudyHeader {
  UI(TPanel, PanelID, PanelObor, PanelLeft, PanelSkr, PanelRight, PanelNSkr)
  UI(TLabel, LidCJmeno, LidDatNar, LidHvezdicka, LidSJeStaz, LidSJeStazData, LidFST, LidISP)
  UI(TLabel, LidSobor, LidSStuPr, LStuprLom, LidSPlan, LidEtapa)
  UI(TDBText, DBTsobor, DBTsstupr, DBTsstupr2, DBTsplan)
  UI(TLabel, LIDPoplatek, LVizovaPovinnost, LidPodminka, LDatSchr, LidSmiPoslSZ)  // warnings
  UI(TLabel, LPhDStavISP, DPhDStavISP, LPhDStavRH, DPhDStavRH, LPhdRokRH, DPhdRokRH, LPhdCisloRH, DPhdCisloRH,
     LPhdVyslRH, DPhdVyslRH)
  UI(TDBText, EidSskr, DBTsdstav, DBTsspec, DBTsroc, DBTskruh)
  UI(TLabel, LidSstav, LidSspec, LidSroc, LidSkruh)
  UI(TLabel, Nskr, LidSnstav, LidSnroc, LidSnkruh)
  UI(TDBText, DBTsdnstav, DBTsnroc, DBTsnkruh)

  StudyHeader();
  Item Header();
};

struct StudentBottomBar : AgendaBar {
  UI(TPanel, pSemafor, pnlScreenNP)
  UI(TButton, btn2)
  UI(TImage, imgPDF, imgScreenNP)
  // While a study is edited
  UI(TButton, BStudPostRefresh, BStudCancel, bStudDefault)
  UI(TCheckBox, chbStudDefault)
  // The numbered checks
  UI(TToolBar, tbSemafor)
  Numbered<TSpeedButton, 20, 2> b{ "b" };  // b01 to b20

  StudentBottomBar();
  Item BottomBar(TButton& agent, TButton& agentOfStudy);  // the control agent stands beside the checks
  Item EditBar();
};
