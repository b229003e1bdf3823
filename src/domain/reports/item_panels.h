// The two panels of the item editor in which one item is composed or corrected: a field, or a special.
#pragma once
#include "domain/reports/field_catalogue.h"
#include "domain/reports/layout_lines.h"
#include "platform/ui/forms.h"

struct FieldPanel {
  UI(TGroupBox, GBPolozka)
  UI(TLabel, LPolozka, LSirka)
  UI(TEdit, ENadpis, ESirka)
  UI(TCheckBox, ChBVelka, ChBStred, ChBScitat)
  UI(TRadioGroup, RGCiselnik, RGDatum, RGDesetiny)
  UI(TButton, SBUlozPol)

  Item FieldBox();
  void ConnectField(const Event& changed);
  void ShowItemPanel(const CatalogueField& field, tCo agenda);  // with what the catalogue proposes
  void ShowFieldSettings(const QString& line);                  // then with those of an item
  std::optional<QString> FieldLine();                           // none = the user was shown what is wrong

 private:
  void ShowDecimals(int function);
  CatalogueField field_;
};

struct SpecialPanel {
  UI(TGroupBox, GBSpeciality)
  UI(TRadioGroup, RGSpec)
  UI(TLabel, LText, LZnak, LPocet, LVpravo, LDolu, LPodCo, LSoucet, LUkazka)
  UI(TEdit, EText, EZnak, EPocet, EVpravo, EDolu)
  UI(TComboBox, CBPodCo, CBSoucet)
  UI(TButton, BPismo, SBUlozSpec)

  static const std::vector<ItemType> kOfAllBands;  // as RGSpec lists them
  Item SpecialBox();
  void ConnectSpecial(const Event& changed, const FieldCatalogue& catalogue);
  bool HasPageSums() const { return !summable_.empty(); }
  // With the usual values of a new one at this place of the list; none: no kind is chosen yet.
  void ShowSpecial(std::optional<ItemType> type, const QStringList& lines, int position);
  void ShowSpecialSettings(const QString& line);  // then with those of an item
  std::optional<QString> SpecialLine();           // none = the user was shown what is wrong

 private:
  void FillSubItemCombo(const QStringList& lines, int position);
  void ShowFont(const TextFont& font);
  ItemType type_ = itText;
  TextFont font_;
  std::vector<CatalogueField> summable_;
};
