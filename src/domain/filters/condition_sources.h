// The pages of the condition editor that offer ready conditions of a field: its codes, its variants, and what was used
// most often. A row goes to the chosen conditions and back by Space, Enter or a double click.
#pragma once
#include "domain/filters/filter_model.h"
#include "domain/filters/search_bar.h"
#include "platform/data/query.h"
#include "platform/ui/list_view.h"

// That the condition compares with; "" = none.
QString NameOfCode(const TPodm_Row& condition, const TPolozka_Row& item);

struct ConditionSources {
  const tCo ConditionItemTable;            // of the filter
  const TPolozka_Row ConditionItem;        // the field
  bool ConditionCodeListUncached = false;  // its codes are chosen in the picker
  bool ConditionHasOwnFavourites = false;

  UI(TTabSheet, tsOblibene, tsVarianty, tsCiselnik)
  UI(TRadioButton, rbMojeVybery, rbGlobalniVybery)
  UI(TListView, lvOblibene)
  UI(TBitBtn, btnPridejOblibenou)
  UI(TListView, lvVarianty)
  UI(TGroupBox, gbArgumenty)
  UI(TLabel, LArg1)
  UI(TEdit, EArg1)
  UI(TLabel, LArg2)
  UI(TEdit, EArg2)
  UI(TBitBtn, btnPridajTyp2)
  SearchBar CodeSearch{ "Ciselnik" };
  UI(TRadioButton, rbVKodech, rbVNazvech)
  UI(TListView, lvCiselnik)
  UI(TBitBtn, btnPridajTyp1, btnVyberJinak)
  UI(TListView, lvPodminky)  // the chosen ones

  ConditionSources(tCo table, const TPolozka_Row& item);
  virtual ~ConditionSources() = default;
  Items SourcePages();
  void NahrajCiselniky();
  void NahrajVarianty();
  int NahrajOblibeneLokalni();  // the number of those listed
  void NahrajOblibeneGlob();

  void AddCondition(const TPodm_Row& condition);
  void RemoveCondition(ListItem& chosen);
  QString PridajPopis(const TPodm_Row& condition);  // its text with the name of the code

 protected:
  virtual void ChosenChanged() = 0;
  TPodm_Row WithSql(TPodm_Row condition, const QString& variantSql = {}) const;
  QString OwnTable() const;  // of the field

 private:
  struct ReadyVariant {
    QString Name = {}, Sql = {};
  };
  struct Code {
    TPodm_Row Condition = {};
    QString Name = {};
  };
  TPodm_Row CodeCondition(const QString& code, int place) const;
  void SetUpSource(TListView& list, TBitBtn& add);
  void ToggleCondition(ListItem& source);
  void ShowMarks();

  void ShowCodes();
  void SortCodes(int column);
  bool SearchCodeList(SearchStep step);
  void TypedIntoCodes(QChar& character);
  void btnVyberJinakClick();

  void ShowArguments();
  void AddVariantWithArguments(const TPodm_Row& variant);
  void NaplnLVOblibene(Query& favourites);

  std::vector<Code> codes_;
  QHash<QString, ReadyVariant> variants_;  // by ID
  TypedWord typed_;
  int sortedColumn_ = -1;  // of the codes; -1 = as the code list has them
  bool descending_ = false, marking_ = false;
  QString typArg1_, typArg2_;  // what kind of value each argument is
};
