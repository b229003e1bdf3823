// The tab "Rozhodnutí": the dean's decision and its reason, the supplementary admission, and the appeal.
#pragma once
#include "programs/applicant/tabs/application_fields.h"

// Holds the controls of the tab as members, and DecisionPage arranges them. The macros build names
// from the column: FIELD(UDRozh) declares LUDRozh and EditUDRozh, and LISTED(UVPR) adds the combo
// box cbUVPR to such a pair. A control added here also needs its place in DecisionPage.
struct DecisionTab {
  static constexpr int kReasonLength = 1333;

  UI(TTabSheet, tsInfoVPR)
  UI(TScrollBox, sbInfoVPR)
  UI(TGroupBox, gbRozhodnuti, gbNelzePr, gbDoplnovaci, gbPrezkum)

  // clang-format off
  LISTED(UVPR) FIELD(UDRozh) FIELD(UDZastavenePrijRiz) LISTED(UDuvodZastaveni)
  LISTED(UVPRDoplnovaci) FIELD(UDVPRDoplnovaci)
  LISTED(UVPRPrezkum) FIELD(UDVPRPrezkum) FIELD(UPDPrijeti) FIELD(UPrezkumPozn)
      // clang-format on
      UI(TDBCheckBox, chbUPrijat, chbUNelzePr, chbUZastavenePrijRiz, chbUDoplnovaci, chbUPrezkum, chbUPrezkumPredan)
  UI(TDBRadioGroup, rgUVyslVerejny)
  UI(TDBMemo, MemoUDuvodNelzePr, MemoUDuvodNelzePrA)
  UI(TMemo, mDuvodR)
  UI(TEdit, eUPoradi, ePripominkovani)
  UI(TLabel, LUPoradi, LDuvodR, stPrijat, stStavUIV, LUVprPrepocitat, LUDuvodNelzePrA, LZbyva01, LZbyva02,
     LPrezkumRizeni, LPripominkovani)
  UI(TButton, bTiskStanDekOd)
  UI(TSpeedButton, TPrezkum)

  Item DecisionPage();
};
