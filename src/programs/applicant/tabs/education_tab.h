// The tab "Předchozí vzdělání": the applicant's secondary school and the university that he has completed.
#pragma once
#include "programs/applicant/tabs/application_fields.h"

struct EducationTab {
  UI(TTabSheet, TSAbsVS)
  UI(TScrollBox, sbAbsVS)
  UI(TGroupBox, gbSS, gbVS)
  UI(TDBCheckBox, chbUVzdelani, chbUPredchozi_PhD)

  // clang-format off
  PICKED(UICO) PICKED(UOborSK) LISTED(UVzd) PICKED(UStatSS) FIELD(URMat) FIELD(UIdMat) FIELD(URokSS) FIELD(UCPrS)
  PICKED(UAbsSS_Zahr) FIELD(UAbsSS_Text) PICKED(UAbsSS_ZahrDoklad) FIELD(UAbsSS_ZahrDokladOrig)

  PICKED(UAbsVS) PICKED(UAbsStupr) PICKED(UAbsNObor1) PICKED(UAbsNObor2) PICKED(UAbsStatVS) FIELD(UAbsRok)
  PICKED(UAbsVS_Zahr) FIELD(UAbsVS_Text) FIELD(UAbsStupr_Text) FIELD(UAbsNObor1_Text) FIELD(UAbsNObor2_Text)
  FIELD(UAbsTitul) FIELD(UAbsRok_Zahaj) FIELD(UAbsRok_Ukonc) PICKED(UAbsVS_StupVzd)
  PICKED(UAbsVS_ZahrDoklad) FIELD(UAbsVS_ZahrDokladOrig) FIELD(UPredchozi_PhD_Mes)
      // clang-format on
      UI(TLabel, LPrumery)
  Numbered<TLabel, 6> LUPrS{ "LUPrS" };  // averages of the school years; the sixth is of the leaving examination
  Numbered<TDBEdit, 6> EditUPrS{ "EditUPrS" };
  UI(TSpeedButton, TZnamkySS)

  Item EducationPage();
};
