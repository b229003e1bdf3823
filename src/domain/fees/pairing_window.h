// "Ruční párování plateb a poplatků": received payments on the left, fees on the right, and the clerk says which pays
// which. The fees menu and the fee details open it. pairing_lists builds its two lists, payment_marks holds what takes
// payments out of pairing, and pairing does the booking.
#pragma once
#include "common/forms/grid_layout_store.h"
#include "domain/fees/chosen_row.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/payment_records.h"
#include "shell/base_window.h"

// With a fee it lists only that one, and returns when the clerk is done with it.
void OpenPaymentPairing(const QString& feeId = {});

inline const QString kPaymentMissing = "chybi_data_v_ifis";  // the state of a listed link whose payment is not there

struct TFParovaniVQ : TVanteroForm {
  UI(TOraQuery, QPlatby, QPoplatky, QParovani, QPredesle)
  DataSource dsPlatby{ &QPlatby }, dsPoplatky{ &QPoplatky }, dsParovani{ &QParovani }, dsPredesle{ &QPredesle };
  UI(TDBGrid, dbPlatby, dbPoplatky, dbParovani, dbPredesle)
  UI(TPanel, pSeznamy, pStred, pUpravy, pDalsiPlatby, pDalsiPoplatky, pLegenda, pDole)
  UI(TGroupBox, gbPlatby, gbPoplatky, pFismezi, pPredesle)
  UI(TLabel, LPlatF, LPlatT, LPopF, LPopT, LMultiCastka, LPouzij, LFak)
  UI(TButton, TFil3Plat, TFil3poplatky, TFil3PlatTemp, TFil3poplatkyTemp, bZrusUpravyDbgPlatby, bZrusUpravyDbgPoplatky)

  UI(TRadioGroup, rgDohledej, rgZdroj, rgCil, rgJakePlatby, rgDruhPlatby)
  UI(TButton, bHledejP, bHledejL, bSparuj)
  UI(TEdit, ePouzij)

  UI(TEdit, eCena, ePripsano, eAkce, EditVS, EditSS, eCU, eText)
  UI(TComboBox, cbMena, cbVars, cbFak)
  UI(TCheckBox, cbPlatbyNepouzite, cbPlatbyCastecnePouzite, cbPlatbyPlnePouzite, cbJenVQplatby, cbPouzeNIP)
  UI(TEdit, eIDpopl, ePrijmeni, eCastka, eSpl1, eVS, eSS, edCU, EditFak)
  UI(TCheckBox, cbDiakritika, cbMalaVelka, cbNevyrizene, cbVyrizene, cbAutomat, cbOznacitPouzitou)
  UI(TCheckBox, cbPoplatekNeuhrazeny, cbPoplatekCastecneUhrazeny, cbPoplatekPlneUhrazeny)
  UI(TButton, bOmezPlat, bOmezPop, bPlatbyKPoplatku, bPoplatkyKPlatbe, bReset, bDalsiPlatby, bDalsiPoplatky)
  UI(TShape, shNic, shCast, shPlne, shVybrana)

  UI(TButton, bNeparovat, bNeniPoplatek, bVyporadat, bVratitDoPlateb, bVratitVyporadanou, bNePopXLS, bNenuloveXLS)
  UI(TButton, bZrusit, bPredesle, bRozlozNa2fs, bRozlozNa2vzorec, BKonec)
  UI(TButton, bFMjeden, bFMvse, bFMzmiz, bPZmiz)

  TFParovaniVQ();
  // Before each showing. In a modal showing the filters in force are put back at the end.
  void Prepare(const QString& feeId, bool modal);

  // The items of rgDohledej and rgDruhPlatby.
  enum Search {
    Nothing,
    ByAccount,
    ByAmount,
    ByFirstInstalment,
    BySecondInstalment,
    BySpecific,
    ByVariable,
    ByText,
    ByName
  };
  enum PaymentKind { Normal, NotFees, Settled };

 private:
  struct Arrangement {  // of one list, as the clerk left it
    TDBGrid& Grid;
    const char* Name;
    QString Layout = {};
    QString Sort = {};  // "JMENO DESC"; empty = as the filters say
  };

  // pairing_window
  Item Lists();
  Item Filters();
  Item Commands();
  void Connect();
  void ResetFilters();
  QStringList FoldedValues(const TPanel& folded) const;
  void ShowFolded(TPanel& folded, TButton& button, bool open);
  void ShowSource();
  void ShowPaymentKind();
  void FollowPayment();
  void SumChosenPayments();
  void ChooseFilter(tCo table, bool temporary);
  void ShowPanel(TControl* panel);
  void Pair();
  void ShowLinks();
  void CancelPairing(bool all);
  void RefreshLists();
  void DoClose() override;

  // pairing_lists
  void OpenFees(Search search = Nothing, bool ofPayment = false);
  void OpenPayments(bool ofFee = false);
  Where FeeFilters();
  Where PaymentFilters();
  Where OfKindAndUse();
  Where Matching(Search search, bool feesWanted);
  QString NameContains(const QString& name, const QString& part) const;  // two expressions
  QString BestFirst(Search search, bool feesWanted, Where& where);
  Where Containing(const QStringList& columns, QString text) const;

  // pairing_columns
  void SetUpLists();
  void Arrange(Arrangement& list);
  void SortBy(Arrangement& list, const GridColumn& column);
  void Reload(const Arrangement& list);
  void LoadArrangement(Arrangement& list);
  void SaveArrangement(Arrangement& list);

  // payment_marks
  void ConnectMarks();
  void MarkPayments(PaymentMark mark);
  void ShowPreviousPayments();

  bool modal_ = false;
  bool sortsByTitle_ = false;                   // one that is being clicked
  std::map<const TPanel*, QStringList> usual_;  // what the folded filters hold at first
  Arrangement payments_{ dbPlatby, "PAROVANI_PLATBY" }, fees_{ dbPoplatky, "PAROVANI_POPLATKY" };
  ChosenRow payment_{ QPlatby, { "ID", "FAKULTA" }, { &eCena, &eText, &ePripsano, &eAkce, &EditVS, &EditSS, &eCU } };
  ChosenRow fee_{ QPoplatky, { "ID" }, { &ePrijmeni, &eCastka, &eSpl1, &eIDpopl, &eVS, &eSS, &edCU } };
  CrownRates rates_;
  QString linksOf_;  // whose payments the panel shows
};

// The types of fees by name, each with its variable symbol as its data, after an empty item.
void FillFeeTypeSymbols(TComboBox& combo);
// Fills the filters of payments with the name or the amount that was clicked in a list of fees.
void SearchForClickedFee(Dataset& fee, const GridColumn& clicked, TEdit& text, TEdit& amount);
