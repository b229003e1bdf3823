// The tab "Škola": what is studied, how the student was admitted, how the study is paid, where and in which language
// it is taught, stays abroad. All fields belong to the current study.
#pragma once
#include "platform/ui/forms.h"

struct SchoolTab {  // a base of TFStudent
  UI(TTabSheet, TSSkola)
  UI(TScrollBox, sbSkola)
  UI(TPanel, PanelFak, PanelStupr, PanelVyuka)
  UI(TGroupBox, gbFak, gbStupr, gbVyuka)

  // Faculty, kind, form, field and what follows from them
  UI(TLabel, LSFak, LSDruh, LSFst, LSDDruhFST, LSObor, LSDObor, LSOborSpec, LSSpec, LSSpecPul1, LSStuprNazev, LStupr,
     LStupr2, LOborSims, LNObor1, LNObor2)
  UI(TDBEdit, EditSFAK, EditSDRUH, EditSFST, EditSDDruhFST, editSObor, EditSDObor, editSFID, editSOborSpec, editSSpec,
     EditSSpecPul1)
  UI(TEdit, eSFak, eSDruh, eSFst, eSOborSpec, eSSpec, ESSpecPul1)
  UI(TBitBtn, btFID, btSOborSpec, btSSpec, BTSSpecPul1)
  UI(TLabel, LSRef, LSFak2, LFak2, LSRef2, LRef2)
  UI(TDBEdit, EditSREF)
  UI(TEdit, ESRef)
  UI(TBitBtn, BTSRef)
  UI(TSpeedButton, TRef2)
  UI(TPanel, pSlucovani)
  UI(TButton, BtnSlucovaniStudii)
  UI(TLabel, LExInstitut)
  UI(TSpeedButton, TDExInstitut)

  // Admission and financing
  UI(TLabel, LSRokp, LSDStupr, LSBeh, LSFinance, LSDFinance, LSFinanceDok, LSDFinanceDok, LSVzdPredch, LSStatVzdPr,
     LSCZV, LSPopSml)
  UI(TDBEdit, EditSROKP, EditSDSTUPR, EditSBEH, EditSFINANCE, EditSDFinance, editSFinanceDok, editSDFinanceDok,
     EditSVzdPredch, EditSStatVzdPr, EditSCZV, EditSPopSml)
  UI(TEdit, ESFinance, eSFinanceDok, ESStatVzdPr, ESCZV)
  UI(TBitBtn, BTSFinance, btSFinanceDok, btSStatVzdPr, BTSCzv)
  UI(TComboBox, CBSVzdPredch)
  UI(TDBCheckBox, chbSPoprve, chbSNavaz, chbPrukZdarma, chbSNePoplatky, DChBSPlusCSSZ)
  UI(TLabel, LSPoprve, LSNavaz, LSPrukZdarma)  // beside the check boxes: their history
  UI(TPanel, PanelSocka, pSDPosPop)
  UI(TSpeedButton, TDPlusCSSZ, TDKc)
  UI(TLabel, LSDPlusCSSZ, LOdKdyPlatit, LDKcSpocteno, LSDPosPop)
  UI(TDBText, DBTSDPlusCSSZ)
  UI(TDBEdit, textDKcOd, textDKcKdy, EditSDPosPop)

  // Inter-university study
  UI(TPanel, PanelChbMUS)
  UI(TCheckBox, chbMus)
  UI(TLabel, LSMUS, LMUSNazev, LSTypDipl)
  UI(TDBText, dbtMUS)
  UI(TSpeedButton, TMusSkol)
  UI(TDBEdit, editSTypDipl)
  UI(TComboBox, cbSTypDipl)

  // Teaching and stays abroad
  UI(TLabel, LSVyObec, LSDVyObec, LSVyJazyk, LSDVyJazyk, LSTevorJazykEng, LSKreditni, LKredit)
  UI(TDBEdit, EditSVYOBEC, EditSDVyObec, EditSVyJazyk, EditSDVyJazyk)
  UI(TEdit, ESVyObec)
  UI(TBitBtn, BTSVyobec)
  UI(TComboBox, CBSVyJazyk)
  UI(TPanel, panelchbSTevorJazykEng, PanelZobrKredit, PanelKredit)
  UI(TCheckBox, chbSTevorJazykEng)
  UI(TDBCheckBox, chbSKreditni)
  UI(TLabel, LSStaz, LSStazStat, LSStazSml, LSPoStaz)
  UI(TDBEdit, EditSStaz, EditSStazStat, EditSStazSml, EditSPoStaz)
  UI(TComboBox, cbSStaz)
  UI(TEdit, ESStazStat, ESStazSml)
  UI(TBitBtn, btSStazStat, BTSStazSml)
  UI(TSpeedButton, TSStazSml)
  UI(TPanel, pStazePryc)
  UI(TButton, TStazNavrh, TSmlouva)

  SchoolTab();
  Item SchoolPage();
};
