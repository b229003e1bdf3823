/*
 * Lays out the window for filters and sorts and creates it on demand. The constructor puts the
 * table choice and the count on top, the filter and sort pages in the middle and the buttons
 * below.
 */
#include "filters/filter_dialog.h"

TFiltryNove::TFiltryNove() : TVanteroForm("FiltryNove", "Filtry a třídění") {
  Body({ Row({ Label("Tabulka:"), Fill(cmbVyberTabulek), bPocetUziv("Počet odpovídajících záznamů"), lPocet, btnUzivatelskeUloz("U&Ložit filtr"), btnUzivatelske("&Uživatelské filtry") }),
         Fill(In(pcFiltr, { FilterPage(), SortPageBody() })),
         Row({ btnNapoveda, lZastupne("Zástupné hodnoty jsou povolené"), Spring, bHistPredchozi("<<"), bHistDalsi(">>"), bVratZpatky("V&Rať zpátky"), bNastavFiltryTrideni("N&Astav"), BKonec("&Zmiz") }) });
}

void TFiltryNove::FiltryNove_New(tCo) {}
void TFiltryNove::LoadUzivFN(int, bool) {}
void TFiltryNove::LoadUzivTN(int) {}
void TFiltryNove::NastavPracDef(TComponent*) {}
int TFiltryNove::OpenFilteredQuery(bool, bool) { return -1; }

TFiltryNove& FilterDialog() {
  // The window is kept for later calls, so its callers share one OmezitPrava flag and one state of
  // the pages.
  if (!FiltryNove) FiltryNove = new TFiltryNove;
  return *FiltryNove;
}

void MarkFilterChanged() {}
void MarkSortChanged() {}
void EnableDialogButtons() {}
void ShowDialogStatement() {}
void PutDialogItem(const TPolozka_Row&) {}
