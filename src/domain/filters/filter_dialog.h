// The window "Filtry a třídění": the user composes the filter and the sort of a table, counts what they select and puts
// them in force. Opened by OpenFilterDialog of domain/filters/filter_slots.
#pragma once
#include "domain/filters/filter_item_tree.h"
#include "domain/filters/sort_tree.h"

struct TFiltryNove : TVanteroForm, FilterItemPage, SortPage {
  UI(TComboBox, cmbVyberTabulek)
  UI(TButton, bPocetUziv, btnUzivatelskeUloz, btnUzivatelske)
  UI(TLabel, lPocet, lZastupne)
  UI(TPageControl, pcFiltr)
  UI(TBitBtn, btnNapoveda, bHistPredchozi, bHistDalsi, bVratZpatky, bNastavFiltryTrideni, BKonec)

  bool OmezitPrava = true;  // counts see only the records that the user's rights allow
  TFiltryNove();
  void FiltryNove_New(tCo table);                           // shows it
  void Open(tCo table);                                     // everything but showing it
  void DocasneVypniKontroluPrav() { OmezitPrava = false; }  // until it is closed
  // A saved filter into the dialog; false = it could not be read.
  bool LoadUzivFN(int filter);
  void LoadUzivTN(int sort);               // likewise a sort; throws
  void NastavPracDef(TComponent* sender);  // the sender is rbPracovni or rbPreddefinovane
  // The number of records, -1 = failed; not counting: shows the statement.
  int OpenFilteredQuery(bool useRights, bool countOnly);
  void ShowButtons();

 private:
  void ShowTable(tCo table);  // its trees, and what is in force
  void ShowSort();
  void FillChooser(tCo table);
  void cmbVyberTabulekClick(TComponent*);
  void pcFiltrChange(TComponent*);
  void bPocetUzivClick(TComponent*);
  void lPocetDblClick(TComponent*);
  void ShowCount(bool useRights);
  void bNastavFiltryTrideniClick(TComponent*);
  void bVratZpatkyClick(TComponent*);
  void ManageSavedDefinitions(bool save);
  void OpenFilterHistory();
  void LoadHistory(int step);
  QStringList Statement(bool useRights, bool countOnly) const;

  std::vector<tCo> tables_;   // offered by the chooser
  std::vector<int> history_;  // keys of the filters that were put in force before, the newest first
  size_t historyPlace_ = 0;
};

inline TFiltryNove* FiltryNove = nullptr;
TFiltryNove& FilterDialog();  // made on first use
