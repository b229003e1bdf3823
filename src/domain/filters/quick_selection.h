// The window "Rychlý výběr": narrows a list to the records with one value, with keys from a list, or with a finding of
// a check, and leaves the filter in force as it is. Main windows and pickers of students and applicants open it.
#pragma once
#include "domain/filters/quick_selection_items.h"
#include "domain/filters/quick_selection_list.h"
#include "domain/filters/semaphore_checks.h"
#include "shell/base_window.h"

// For a picker modally; what the window held before stands in it again afterwards.
void ShowQuickSelection(const QuickList& list);

inline std::vector<TPolozka_Row> KontrAgent;  // findings of the control agent: all, disputed, not disputed
void LoadControlAgentItems();                 // at every login; shows its own errors

struct TFiltryNoveRVyber : TVanteroForm, SemaphorePage, QuickSettingsPage {
  UI(TPageControl, pcRV)
  UI(TTabSheet, tsPolozky)
  UI(TRadioGroup, rgPolozky)
  UI(TLabel, LHodnota)
  UI(TEdit, edPolozkaShoda)
  UI(TLabel, LJmeno)
  UI(TEdit, edJmeno)
  UI(TCheckBox, chbStudujici, chbDiakritika, chbPismena)
  UI(TGroupBox, rgJak)
  UI(TRadioButton, rbJeRovna, rbZacina, rbObsahuje, rbKonci)
  UI(TTabSheet, tsKoan)
  UI(TRadioGroup, rgKoAn)
  UI(TEdit, EKodKoan, ENazevKOAN)
  UI(TButton, btKOAN)
  UI(TTabSheet, tsIdenty)
  UI(TLabel, lblIdent)
  UI(TMemo, edIdent)
  UI(TBitBtn, BtnOK, bZrusVyber, bNastavHlavni, BZmiz)

  TFiltryNoveRVyber();
  void Open(const QuickList& list);
  void ChooseItem(const QString& column);    // on the page "Položky", by its column: "SPRIJMENI"
  void ChooseFinding(const QString& check);  // on the page of the control agent
  void BtnOKClick(TComponent* sender);       // narrows the list as the page in front says

 private:
  struct Entry;  // what the page "Položky" holds
  Item ItemsPage();
  Item ControlAgentPage();
  Item KeysPage();
  void FormShow();
  void BeginAnew();
  void FormClose();
  void FormActivate();
  void pcRVChange(TComponent* sender);
  void NastavTlacitka();
  void LoadItems();
  void SetItems(std::vector<TPolozka_Row> items);
  void ClearEntry();
  void rgPolozkyClick(TComponent* sender);
  void bZrusVyberClick(TComponent* sender);
  void bNastavHlavniClick(TComponent* sender);

  std::optional<QuickChoice> PrepareSelection();  // of the page in front; none = refused, and the user was told
  std::optional<QuickChoice> PrepareItemSelection();
  std::optional<QuickChoice> PrepareKoanSelection();
  std::optional<QuickChoice> PrepareIdListSelection();

  QuickList list_;
  std::vector<TPolozka_Row> items_;        // behind the entries of rgPolozky
  std::optional<TPolozka_Row> firstName_;  // can stand beside a surname
  bool found_ = false;                     // somebody, by what is typed
  bool searched_ = true;                   // what is typed
  bool settingsOpen_ = false;
};
inline TFiltryNoveRVyber* FiltryNoveRVyber = nullptr;  // there once it was opened
