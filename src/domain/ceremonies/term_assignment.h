// The base of the batch windows that fill the terms of a ceremony with the people of the main window's list. When a
// term is full, it goes on with the next one that has a free place.
#pragma once
#include "domain/ceremonies/ceremony_terms.h"
#include "domain/filters/batch_dialog.h"

struct TermAssignment : BatchDialog {
  UI(TEdit, EDatum, EMistnost, ELimit)
  UI(TButton, BVyber)
  UI(TCheckBox, chbPrepsat, ChB1, CheckOnTop)
  UI(TLabel, LText, LTextSt)

  TermAssignment(const QString& name, Ceremony ceremony);
  void ShowForm();

 protected:
  // The term that the row has now, empty for none. Throws LeftOut for a row that is to get none.
  virtual QString PresentTerm(Dataset& row, const ChosenTerm& offered) = 0;
  virtual void Assign(Dataset& row, const ChosenTerm& term) = 0;  // in the row's transaction
  virtual QString Surname(Dataset& row) = 0;
  // For PresentTerm: a day that was entered without a term counts as one. When it has passed, the ceremony has taken
  // place, and it is not replaced even where present terms are.
  QString TermOrDay(const QString& term, const QDate& day) const;
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void End(const WalkEnd& end) override;

 private:
  void TakeTerm(const ChosenTerm& term);
  void BVyberClick(TComponent*);
  bool IsFull() const;
  bool TakeNextTerm();
  bool Wants(Dataset& row);
  void Step(Dataset& row) override;
  void Count(Dataset& row);

  const Ceremony ceremony_;
  ChosenTerm term_;
  int assigned_ = 0;  // to this term in this run
  QString firstSurname_, whyStopped_;
  QStringList filled_;  // each term of this run, and how many got it
};
