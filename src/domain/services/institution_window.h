// The window behind institution_dialog.h. Its layout and its work on a request stand in institution_dialog.cpp, the
// entry of a new institution in institution_entry.cpp.
#pragma once
#include "domain/services/business_register.h"
#include "shell/base_window.h"

struct RegisterFields {  // what the register says about a company number
  TEdit &Ico, &Name, &Country, &CountryName, &Point, &Address;

  void Show(const QString& ico, const std::optional<TARESSubjekt>& found) const;
  Item Layout() const;
};

struct TFZadostInstituce : TVanteroForm {
  UI(TPanel, panZadost, panInstituce)
  UI(TGroupBox, gbZadost, gbAres, gbInstituce, gbAres2)
  UI(TEdit, EZIco, EZKod, EZNazev, EAIco, EANazev, EAStat, EAStatText, EAAdresa, EAAdresaText, EZNKod, EZNNazev)
  UI(TMemo, EZAdresa)
  UI(TEdit, EIIco, EIKod, EINazev, EIFakulta, EIFakultaText, EIStat, EIStatText, EIAdresa, EIAdresaText)
  UI(TEdit, EAIco2, EAnazev2, EAStat2, EAStatText2, EAAdresa2, EAAdresaText2)
  UI(TLabel, lIKodStav, lICOStav)
  UI(TListBox, CIAdresaText)
  UI(TCheckBox, cbJeVS)
  UI(TButton, btnZInstituce, btnNovaInstituce, btnIFakulta, btnIStat, BAres, BVycistit, BOprOK, BOprNavrat, bOK,
     bCancel)
  UI(TTimer, tmAdresa)

  // Without a request the dialog only enters an institution.
  TFZadostInstituce(int request, const QString& element);
  void StartEntry();

 private:
  static inline const QString kHomeCountry = "203";
  static QString WithoutBlanks(const QString& text) { return text.simplified().remove(' '); }
  // Of the first institution with this value in the column; none when there is no such institution.
  static std::optional<QString> TypeOfInstitution(const QString& column, const QString& value);

  void LayOut();
  void Connect();
  QString VratPrvek(const QString& name, bool corrected) const;
  void NactiInstituci();
  void StoreRequestValue();
  void EndEntry();
  void ClearEntryFields();
  void ShowControlState();
  bool AtHome() const { return EIStat.Text().trimmed() == kHomeCountry; }
  void CompanyNumberChanged();
  void CodeChanged();
  void DeriveCode();
  void ChooseFaculty();
  void SuggestAddresses();
  void TakeSuggestion();
  void TakeAddress(const TARESAdresa& address);
  void TakeFromRegister();
  bool CheckCountryAndNumber();
  bool CheckNameAndAddress();
  bool CheckCode();
  void SaveEntry();

  const int request_;
  const QString suffix_;
  const RegisterFields ofRequest_{ EAIco, EANazev, EAStat, EAStatText, EAAdresa, EAAdresaText };
  const RegisterFields ofEntry_{ EAIco2, EAnazev2, EAStat2, EAStatText2, EAAdresa2, EAAdresaText2 };
  TARESApi register_;
  std::optional<TARESSubjekt> subject_;  // of the company number that is being entered
  std::vector<TARESAdresa> suggested_;
  QString storedCode_;
  bool entering_ = false;
};
