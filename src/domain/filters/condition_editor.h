// The window "Podmínky položky filtru": the user says what one field of a filter must be. The filter dialog opens it.
#pragma once
#include "domain/filters/condition_sources.h"
#include "shell/base_window.h"

// Conditions and flags of a field; the item becomes active. False = cancelled, and the item is as it was.
bool EditConditions(tCo table, TPolozka_Row& item);

struct TFiltryNovePodm : TVanteroForm, ConditionSources {
  UI(TPageControl, pcMoznosti)
  UI(TTabSheet, tsRozsah)
  UI(TGroupBox, gbShoda)
  UI(TEdit, edPolozkaShoda)
  UI(TRadioButton, rbRovna, rbZacina, rbObsahuje, rbKonci)
  UI(TCheckBox, chbDiakritika, chbVelikostPismen)
  UI(TBitBtn, btnPridajTyp3)
  UI(TGroupBox, gbInterval)
  UI(TEdit, edHodnota1)
  UI(TCheckBox, chbVcetneOd)
  UI(TEdit, edHodnota2)
  UI(TCheckBox, chbVcetneDo)
  UI(TBitBtn, btnPridajTyp4)
  UI(TGroupBox, gbSeznam)
  UI(TMemo, mPolozkaMaska)
  UI(TCheckBox, chbNedetekovatRozsah)
  UI(TBitBtn, btnPridajTyp5)
  UI(TGroupBox, gbVyberJinak)
  UI(TEdit, edRadek)  // never shown: holds a line of the list while it is checked
  UI(TGroupBox, gbVybrano)
  UI(TBitBtn, btnSmazat, btnSmazatVse)
  UI(TCheckBox, chbNegace, chbVyplneno, chbNevyplneno, chbSablona, chbZastupne)
  UI(TLabel, LNegace)
  UI(TBitBtn, btnNapoveda, BOK, BNavrat)
  TFiltryNovePodm(tCo table, const TPolozka_Row& item);
  void Store(TPolozka_Row& item);  // what was chosen

 private:
  void SetHandlers();
  void TakeItem();
  void SetUpEntry();
  void SetUpPages();
  void ShowFirstPage();
  void FocusPage();
  void NastavDefaultTlacitko(TControl& field, TBitBtn& add);
  void ChosenChanged() override;
  void AddEntered(TPodm_Row condition);
  void FollowTypedCode();
  bool IsWholeCode(const QString& text) const;
  void AddMatch();
  void AddInterval();
  void AddList();
  bool MayDropTyped();
  bool AddWhatWasTyped();
  QStringList WholeValues(const QStringList& lines) const;
  std::optional<TPodm_Row> CheckListEntry(const QString& line, bool isWhole);  // else it may be a range
  void RemoveCurrent(bool backToEntry);
  void PutBack(const TPodm_Row& condition);
  bool settingUp_ = false;
  bool wantsWhere_ = false;  // the user has said whether a typed value is the whole or a part
};
