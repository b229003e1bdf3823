// The tab "Škola": what the applicant applies for, how the application came, and what he asks for in it.
#pragma once
#include "programs/applicant/tabs/application_fields.h"

struct ApplicationSchoolTab {  // a base of TFUchazec, like the other tabs
  UI(TTabSheet, TSSkola)
  UI(TScrollBox, sbSkola)
  UI(TGroupBox, gbObor, gbPrihlaska, gbZadosti)

  // clang-format off
  NAMED(UFak) NAMED(UDruh) NAMED(UFst) NAMED(UObor) FIELD(UFID)
  PICKED(USpec) PICKED(UCZV) PICKED(URef) LISTED(UVyJazyk)
  LISTED(UZmenaFST) FIELD(UDZmenaFST)
  FIELD(UIdent) FIELD(UWebId) FIELD(UStCislo) FIELD(USkr) FIELD(UBeh) FIELD(UDPrihl) FIELD(UDVznik) FIELD(USIdent)
  LISTED(UOdkud) LISTED(UStyk) LISTED(UPlatba) LISTED(UZdraviNavrh) FIELD(UPraxe) FIELD(USign) FIELD(USignR)
  FIELD(UCJ) FIELD(UZamekCV) FIELD(UPodkladyPozn) FIELD(UDDo_Podklady)
      // clang-format on
      UI(TBitBtn, btFID)
  UI(TLabel, LUFak2, LUFak2Kod, LStuprNazev, LStupr, LStupr2, LNObor, LNObor1, LNObor2)
  UI(TDBCheckBox, chbUZvlastni, chbUPrBezPr, chbUBonifikace, chbUPodklady, chbUZamekUchaK)
  UI(TLabel, LJakZaplatil, LUSouhlas, LUTiskPrihl, LZdravOmez, LUSpis, LUSpisText, LUPodkladyPrepocitat)
  UI(TSpeedButton, TUPlatba, TUZvlastni, TZdravOmez, TCV, TTema, TSmlouva, TAkce)

  Item SchoolPage();
};
