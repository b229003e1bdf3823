// The window of one row of the history. A new row begins with the choice of its kind; the kind decides which of the
// fields are shown, how they are checked, and what they become in HIST. history_editor opens it and stores the row.
#pragma once
#include "shell/base_window.h"

class Dataset;

enum class HistoryKind {
  // Those that can be entered, in the order of the window's choice.
  State,
  Isp,
  Field,
  Form,
  Referent,
  Bank,
  Points,
  Note,
  Admission,
  Payment,
  District,
  Teacher,
  // Written by the program; their note can be corrected.
  Enrolment,
  Insurance,
  RegisterChange
};
std::optional<HistoryKind> KindOfHistoryRow(Dataset& row);  // none: it cannot be corrected

struct THistEdit : TVanteroForm {
  UI(TRadioGroup, RGvyber)
  UI(TPanel, PRadek)
  UI(TEdit, EditSkr, EditRoc, EditDatum)
  UI(TLabel, LDatum, LText, LKod, LDuvod, LStat, LDo, LObor, LHodnota, LZkousky, LPozn)
  UI(TComboBox, CBstav, CBduvod)
  UI(TEdit, EStat, EStatNazev)
  UI(TBitBtn, BTStat)
  UI(TEdit, EditDo)
  UI(TRadioGroup, rgUcitel)
  UI(TEdit, editObor, EOborNazev)
  UI(TBitBtn, BTobor)
  UI(TEdit, EHodnota, EZkousky, EPozn)
  UI(TCheckBox, chbOsobni)
  UI(TButton, BtnOK, BtnNavrat)

  HistoryKind Kind = HistoryKind::State;
  std::function<void(const QVariantMap& columns)> Store;  // throws, and then the window stays

  THistEdit(Dataset& study, Dataset* row);  // without a row it is a new one
  void OnlyShow();

 private:
  QString Stored(const char* column) const;
  QString Subtype() const;
  QChar ChosenState() const;
  void LayOut();
  void RGvyberClick(TComponent*);
  void SetUpKind();
  void SetUpCode(const QString& label);
  void SetUpChoice(const QString& label, const QString& code);
  void SetupStateDetailControls();
  void RefuseExpiredStay();

  bool CheckHeader();
  bool CheckValidTo();
  bool CheckState();
  bool ValidateHistoryKind();
  bool CheckAgainstPersonalDataDate();
  QVariantMap ColumnsOfKind();
  void BtnOKClick(TComponent*);

  Dataset& study_;
  Dataset* const row_;
  const QDate stateDate_;
  QString reasonList_;  // of the chosen state
};

struct HistoryKindFacts {
  const char *Item, *Title, *DateLabel;
  const char* Letters;   // HTAB, HTYP and a fixed HPODTYP of a new row
  const char* CodeList;  // of its choice or code
};
const HistoryKindFacts& FactsOf(HistoryKind kind);
