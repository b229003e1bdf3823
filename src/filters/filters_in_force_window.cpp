/*
 * Lays out three tabs above one button and shows them modally; the window is a temporary that
 * lives until ShowModal returns.
 */
#include "filters/filters_in_force_window.h"

TFZobrazFiltr::TFZobrazFiltr() : TVanteroForm("FZobrazFiltr", "Nastavené filtry a třídění") {
  Body({ Fill(In(pcStrany, { In(tsStrana1("Strana 1"), {}), In(tsStrana2("Strana 2"), {}), In(tsStrana3("Strana 3"), {}) })), Row({ Spring, BitBtn2("&Zmiz") }) });
  BitBtn2.ModalResult = mrCancel;
  BitBtn2.SetCancel(true);
  BitBtn2.SetDefault(true);
}

void ShowFiltersInForce() { TFZobrazFiltr().ShowModal(); }
