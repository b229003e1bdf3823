// The window "Filtry a třídění": the user composes the filter and the sort of a table, counts what they select and puts
// them in force. Opened by OpenFilterDialog of filters/filter_slots.
#pragma once
#include "filters/filter_item_tree.h"
#include "filters/filters_in_force_window.h"
#include "filters/sort_tree.h"
#include "platform/data/query.h"

struct TFiltryNove : TVanteroForm, FilterItemPage, SortPage {
  UI(TComboBox, cmbVyberTabulek)
  UI(TButton, bPocetUziv, btnUzivatelskeUloz, btnUzivatelske)
  UI(TLabel, lPocet, lZastupne)
  UI(TPageControl, pcFiltr)
  UI(TBitBtn, BKonec, bNastavFiltryTrideni, bVratZpatky, bHistPredchozi, bHistDalsi, btnNapoveda)

  bool OmezitPrava = true;  // counts see only the records that the user's rights allow
  TFiltryNove();
  void FiltryNove_New(tCo table);                           // shows it
  void DocasneVypniKontroluPrav() { OmezitPrava = false; }  // until it is left by "&Zmiz"
  void LoadUzivFN(int filter, bool showStatement);          // a saved filter or sort into the dialog
  void LoadUzivTN(int sort);
  void NastavPracDef(TComponent* sender);                 // the sender is rbPracovni or rbPreddefinovane
  int OpenFilteredQuery(bool useRights, bool countOnly);  // the number of records, -1 = failed; not counting: shows the statement
};

inline TFiltryNove* FiltryNove = nullptr;
TFiltryNove& FilterDialog();  // made on first use
