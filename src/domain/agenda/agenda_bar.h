// The bottom bar of a main window: the filter and the sort in force, and the steps through the list. Also the keys that
// all main windows share, and the texts and colours of their legends.
#pragma once
#include "shell/control_classes.h"

struct TDBGrid;
class Dataset;

struct LegendEntry {
  TShape& Shape;  // painters of cells take their colour from it
  Color Fill;
  QString Text;
  bool Shown = true;
};
void SetLegend(std::initializer_list<LegendEntry> entries);

struct AgendaKeys {
  TPageControl& Tabs;
  std::map<int, TTabSheet*> Numbers;  // held with Ctrl, the digits of a number open its tab when Ctrl is released
  TMenuItem& QuickSelection;
};

struct AgendaClock {  // a base of the windows whose tool bar shows the date and the time
  UI(TLabel, LDnes, LTed)
  UI(TTimer, Timer1)

  AgendaClock();
};

struct AgendaBar {                    // a base of the main windows
  UI(TPanel, PanelDole, PanelOkCanc)  // while browsing, while editing
  UI(TLabel, LFil, LFiltr, LTri)
  Numbered<TLabel, 4> LTrideni{ "LTrideni" };
  Numbered<TSpeedButton, 4> BUp{ "BUp" }, Bdown{ "Bdown" };  // to the previous and next group of the sorted column
  UI(TSpeedButton, Bprior, Bnext)
  UI(TButton, BZobrazFT, TPodpora, bVyskaForm, btLadeni)
  QString CtrlBuffer = {};  // digits typed while Ctrl is held

  AgendaBar();
  Item FilterAndSort(const Items& more = {});
  void MoveIn(TDBGrid& grid);  // connects the steps
  void TakeKeys(const AgendaKeys& keys);
  void ShowFilterAndSort();  // of CurrentAgendaTable; no quick selection holds any more
};
