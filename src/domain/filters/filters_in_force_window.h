// Shows the filter and the sort in force of every agenda table; and what the pictures in the trees of the filter dialog
// mean.
#pragma once
#include "platform/ui/tree_view.h"
#include "shell/base_window.h"

struct TFZobrazFiltr : TVanteroForm {
  static constexpr int Groups = 48;  // 16 on a page
  UI(TPageControl, pcStrany)
  UI(TTabSheet, tsStrana1, tsStrana2, tsStrana3)
  UI(TScrollBox, sbStrana1, sbStrana2, sbStrana3)
  Numbered<TLabel, Groups> LTabulka{ "LTabulka" }, LFiltr{ "LFiltr" }, LTrideni{ "LTrideni" };
  UI(TBitBtn, BitBtn2)
  TFZobrazFiltr();
  void FormActivate();
};
void ShowFiltersInForce();

struct TFiltryNoveHelpFrame {  // part of a window; the name keeps the components of several ones apart
  explicit TFiltryNoveHelpFrame(const QString& name);
  Item Frame();

 private:
  TGroupBox items_, marks_;
  TTreeView itemPictures_, markPictures_;
  TBitBtn TPodpora;
};
