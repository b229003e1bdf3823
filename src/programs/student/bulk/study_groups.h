// "Rozdělování do kruhů": gives consecutive studies of the main window's list the same number of a study group, for
// this academic year or for the next. The menu "Hromadné" opens it, and it stays until the program ends.
#pragma once
#include "domain/filters/batch_dialog.h"
#include "programs/student/bulk/listed_studies.h"

struct TFKruh : BatchDialog {
  UI(TRadioGroup, RGco)
  UI(TEdit, Ekruh, Epocet)
  UI(TCheckBox, ChB1)
  UI(TLabel, Ltext, LTextST)

  TFKruh();
  static TFKruh& The();  // made on first use
  void StartDistribution();

 private:
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& study) override;
  void End(const WalkEnd& end) override;
  bool ForNextYear() const { return RGco.ItemIndex() == 1; }
  QString Column() const { return ForNextYear() ? "SNKRUH" : "SKRUH"; }
  void AskWhoKeepsHis();
  void Count(Dataset& study);
  void CloseGroup();

  struct Group {
    int Size = 0;
    QString FirstSurname = {}, LastSurname = {};
  } group_;  // the one that is being filled; its number stands in Ekruh
  QDateTime started_;
  std::optional<ListedValues> before_;
  QString asked_;       // the column and the list
  std::set<int> kept_;  // studies that keep their group
  int beginners_ = 0;   // studies that begin only in the new year, passed over
};
