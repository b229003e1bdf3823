// "Detail poplatku VQ": the fee detail of the university's own installation, with the fee's instalments, decisions,
// reviews, calls for payment and consolidation. In the appeals program it only shows. Each group of its methods stands
// in the file that the comment above it names.
#pragma once
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_detail_window.h"
#include "domain/fees/instalment_calendar.h"

// All groups of methods work on one fee record, QPop, and share the flags at the end of the type.
// A change of type runs through FollowType, a change of year through FollowYear, and both end in
// ApplyEditRights, so rights are set in one place.
struct TFPopEditVQ : FeeDetailWindow {
  // Declared before the data sources, which take their addresses. Members are destroyed in reverse
  // order, so the sources go first.
  UI(TOraQuery, QPrezk1, QPla, QVyzvy, QSplatky, qPopOmez, orqryKonsolidace)
  DataSource dsPrezk1{ &QPrezk1 }, dsPla{ &QPla }, dsVyzvy{ &QVyzvy }, dsSplatky{ &QSplatky }, dsPopOmez{ &qPopOmez },
      dsKonsolidace{ &orqryKonsolidace };
  UI(TTabSheet, tsDruhaInstance, tsPoznamky, tsSplatky, tsVyzvy, tsKonsolidace)
  UI(TGroupBox, gbZaklad, gbAktHodnoty, gbPrvni, gbDruhe, gbUhrada, gbPoznamky)
  UI(TLabel, LStuPr, LDStuPr, lblJakZaplaceno, lblOdepsanaPohledavka, lblKonsol, lblCJVyzvyInfo, LMena, LAVDmena,
     LRozhodnuti, LVarovaniSoucet, LPocetSplatek, LPoznamka2, LPodatelna, LDoruceni, LACastkaKc)
  UI(TDBLookupComboBox, lcbTyp)
  UI(TComboBox, cbbKonsol, CBxMena, cbbJakDoruceno, cbbJakDorucenoPrezkum)
  UI(TDBEdit, dbACastka, dbASplatnost, dbDNabytiPravniMoci, dbDVykonovatelnost, dbOrigRozhKde, dbedtJakDoruceno,
     dbedtDUredniDeska, dbedtJakDorucenoPrezkum, dbedtDUredniDeskaPrezkum)
  UI(TDBEdit, DBxVznik, DBxPlatnostod, DBxPlatnostdo, DBxCastka, EditXMena, dbedtxPISMENO, dbedtxBOD)
  UI(TDBEdit, dbDRozhodnuti, DbDPODATELNA, DbDDORUCENI, dbedtDPODATELNA, dbedtDDORUCENI)
  UI(TEdit, eRozCastka, eRozSplatnost, eACastkaKc, eXCastkaKC, eAktVyseDluhu, edFakulta)
  UI(TDBCheckBox, DBcb306, dbPredanoPravnikum)
  UI(TCheckBox, cbOR042007)
  UI(TDBMemo, mPoznamka1, mPoznamka2)
  UI(TButton, bXDejCastku, bTiskRozh, btnSavePDF, btnTiskVyzva, btnTiskVyzva2, bTiskFormulare)
  UI(TDBGrid, gSplatky, gVyzvy, gKonsolidace)

  UI(TPanel, pSplDetail)
  UI(TGroupBox, gbRozdelit)
  UI(TDBRadioGroup, rgAutorSpKalendare)
  UI(TLabel, LAutorSplatek)
  UI(TDBEdit, dbSplCastka, dbSplSplatnost, dbSplStav, dbSplDStav, dbSplUhrazeno, dbSplDUhrazeno, dbSplSplaceno, dbSplCJ,
     dbSplOdeslani, dbSplDoruceni)
  UI(TComboBox, cbSplStav)
  UI(TEdit, eRozdelitNa, eDPrvniSpl, edKolikPeriody)
  UI(TRadioGroup, rgPerioda)
  UI(TButton, btnChybiSplatka, bSplUpravit, bSplSloucit, bSplRozdelit, btnSplOK, btnSplCancel)

  UI(TPanel, pVyzva)
  UI(TDBEdit, dbCjVyzvy, dbOdeslani, dbDoruceni)
  UI(TDBRadioGroup, rgTypVyzvy, rgPuvodVyzvy)
  UI(TDBMemo, dbPozn)
  UI(TButton, bVZalozit, bVUpravit, bVSmazat, btnVyzvaOK, btnVyzvaCancel)

  explicit TFPopEditVQ(const FeeDetailRequest& request);
  bool Save() override;

 private:
  // client_fee_window
  Item BasicBox();
  Item OtherFeeBox();
  Item FinalBox();
  Item PaymentBox();
  void ShowHeader();
  void ShowTabs();
  void MarkNotes();
  void OpenLists();
  void ShowCommands();
  void FeeReread() override;
  void SetToday() override;

  // client_fee_types
  bool IsOtherKind() override;
  bool MayBegin(const QString& type) override;
  // Ignores case, while other tests of the type, such as that for XKONSOL, do not.
  bool IsXSAMO() { return Type().toUpper() == "XSAMO"; }
  bool IsOtherOrXSAMO() { return IsOtherKind() || IsXSAMO(); }
  bool IsForWholeYear(int year);  // by the price list
  // Gives back the proposed date for S types and where the price list has no yearly price. With no
  // years filled in, an X fee of a student that arose on 15 January 2024 is moved back six months
  // to July 2023 and so starts with the period of 2023.
  QDate ValidityDate(bool start, const QDate& proposed) override;
  // With no year known, an X fee valid from September 2024 that has a yearly price for 2024 is
  // priced for 2024. Otherwise FeeYear() decides.
  int PriceYear();
  void OfferTypes();
  void FollowType();
  // Clears what the program filled in for the old year, lets FollowType fill it in anew, and then
  // puts back values that the user had changed. filledIn_ is emptied first, because the new values
  // are remembered in it again.
  void FollowYear();
  // Period dates are filled only when empty, but a new fee gets its due dates set again. An X fee
  // for 2024 is due on 31 October; if it arose on 15 November, it is due kDaysToPay days after
  // that.
  void FillDatesOfType();
  void AssignTags();
  // Controls with tag 0 are left alone. FollowState and ShowCommands run after the loop and so
  // have the last word.
  void ApplyEditRights();
  void CheckEnabled() override;
  void FillBeforePost();
  // Compares the stored amounts. With 1000 in both, a new CASTKA of 1200 also goes to ACASTKA;
  // with 1000 generated and 800 decided, the 800 stays. A new fee always copies.
  void FollowGeneratedAmount();

  // client_fee_amounts
  void ConnectAmounts();
  void ShowAmounts(bool anotherRate);
  bool HasOwnVariableSymbol() const;
  void FillPrice();
  void FollowPaidDate();
  void FollowPaidAmount();

  // client_fee_instalments
  Item InstalmentsPage();
  void ConnectInstalments();
  void OpenInstalments();
  Money InstalmentsShortBy(Money amount);
  void ShowInstalmentWarning();
  bool MayLeaveInstalments();
  void ShowInstalmentCommands();
  void EditInstalment();
  bool CheckInstalment();
  QString StoreInstalment();
  void SaveInstalment();
  void Split();
  void Merge();

  // client_fee_consolidation
  void FillConsolidationFees();
  void FollowState();
  int ChosenConsolidation() const;
  bool CheckConsolidation();
  void Consolidate(QStringList& notes);
  void Attach(int consolidation, QStringList& notes);
  QVariantMap SymbolsOfOtherPart(int consolidation);
  void Detach();

  // client_fee_decisions
  Item FirstDecisionBox();
  Item SecondDecisionBox();
  void ConnectDecisions();
  void OpenLatestReview();
  QStringList SecondInstance();
  bool HasTypedElsewhere() override;
  bool HasSecondInstance();
  bool DecidesNow();
  bool CheckSecondInstance();
  Money FinalAmount();
  void ApplySecondInstance();
  void RequireLatestReview();
  void StoreSecondInstance(QStringList& notes);
  void ShowStoredDecision();
  void PrintSheet();

  // client_fee_save
  void FillAmounts();
  QStringList Kontrola();
  bool ExceedsPaymentLimit();
  bool CheckYears();
  bool CheckTypeAndLimit();
  bool CheckPaidSum();
  bool ChangesMoney();
  bool Check();

  // client_fee_calls
  Item CallsPage();
  void ConnectCalls();
  void ShowCallCommands();
  QString DeliveredCallReference();
  void ShowCallReference();
  void SaveCall();
  void PrintCallLetter(const QString& code);

  // Reads request_ of the base, which is built before the members here.
  const bool onlyConsolidation_ = request_.OnlyConsolidation;
  bool mayEdit_ = false;  // it was opened for editing, and the type is one of this program
  bool czechField_ = true;
  // Set when OpenLists runs; while true, amount and currency of a stored consolidation fee stay
  // locked if the window is for consolidation only.
  bool holdsConsolidated_ = false;
  bool changedInstalments_ = false;
  std::optional<double> rate_;
  QStringList loadedSecondInstance_;
  std::vector<int> merged_;  // the instalment in edit first, then those that it replaces when it is saved
  MergedInstalments mergedSum_;
};
