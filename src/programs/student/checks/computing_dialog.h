// What the two windows "Výpočty" share: each computes some columns for every study of the main window's list and stores
// them in the study's row.
#pragma once
#include "domain/checks/catalogue_reader.h"
#include "domain/filters/batch_dialog.h"

struct ComputingDialog : BatchDialog {
  UI(TListBox, RGCo)
  UI(TRadioGroup, RGKam)
  UI(TSpeedButton, BZobrazFT)

  explicit ComputingDialog(const QString& name);

 protected:
  void LayOut(Items more = {});
  bool RefuseChoice(const QString& text);  // shows it; always false
  bool CheckPointsMode();
  virtual QVariantMap Compute(Dataset& study) = 0;  // columns of STUDIUM and their values, for a row of STUD
  QVariantMap ComputeFor(const QVariant& study);
  void Notice(const QString& line) { notices_ << line; }  // shown at the end of the run

  void Begin(ListWalk& walk) override;
  void Step(Dataset& row) override;
  void End(const WalkEnd& end) override;

 private:
  QDateTime started_;
  QString startedOn_;
  QStringList notices_;
  std::optional<QString> replaced_;  // which numbers of the present study change; none = it had none
  QStringList allReplaced_;
  int compared_ = 0;
  std::optional<CatalogueReader> catalogue_;  // for the time of a run
};
