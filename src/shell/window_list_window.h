// The list of the program's open windows, by F9 from nearly everywhere: the chosen one comes to the front.
#pragma once
#include "shell/base_window.h"

struct TFOkna : TVanteroForm {
  struct Entry {
    QString Caption = {};
    std::function<TForm*()> Window = {};  // null while it was not made yet
  };
  std::vector<Entry> LBMoznosti;  // what may be listed, in this order; the program's start fills it
  UI(TListBox, LBOken)
  TFOkna();
  static TFOkna& The();             // made on first use
  static void Ukaz(TForm* sender);  // with the sender's line selected

 private:
  void Open(TForm* sender);
  void Choose(TComponent*);
  std::vector<TForm*> shown_;
};
