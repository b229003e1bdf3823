// The tab "Studium": notes and numbers of the study, its teachers, individual plan and study plan, the field on the
// diploma, and what belongs to the end of the study. All fields belong to the current study.
#pragma once
#include "platform/ui/forms.h"

struct StudyDetailsTab {  // a base of TFStudent
  UI(TTabSheet, TSStudium)
  UI(TScrollBox, sbStudium)
  UI(TPanel, PanelPozn, PanelUcit, PanelVZP, PanelSplnil, PanelDiplObor, PanelKonecStud)
  UI(TGroupBox, gbPozn, gbUcit, gbVZP, gbSplnil, gbDiplObor, gbKonecStud)

  // Notes and numbers
  UI(TLabel, LSPozn, LSCJ, LSStCislo, lblSpisESS)
  UI(TDBMemo, MemoSPOZN)
  UI(TDBEdit, EditSCJ, EditSStCislo, dbedtSPisESS)
  UI(TButton, btnDopoctiCIndexu)

  // Teachers and departments
  UI(TLabel, LSUcit, LSDUcit, LSUcTyp, LSUstav, LSUcit2, LSDUcit2, LSUcTyp2, LSUstav2, LOborRada, LKonzultanti)
  UI(TDBEdit, EditSucit, EditSDUcit, EditSUCTYP, EditSUSTAV, EditSucit2, EditSDUcit2, EditSUCTYP2, EditSUSTAV2)
  UI(TEdit, ESUcit, ESustav, ESucit2, ESustav2)
  UI(TBitBtn, BTSUcit, BTsustav, BTSUcit2, BTsustav2)
  UI(TSpeedButton, TSkolitel1, TSkolitel2)
  UI(TComboBox, CBSUcTyp, CBSUcTyp2)
  UI(TButton, TOborRada, BKonzultanti)

  // Individual plan, social scholarship
  UI(TLabel, LSISP, LSDISP, LSDOISP, LSDSocStip, LSDoSocStip)
  UI(TDBEdit, EditSISP, EditSDISP, EditSDOISP, EditSDSocStip, EditSDoSocStip)
  UI(TComboBox, CBSisp)

  // Plan and obligations
  UI(TLabel, LSPlan, LSPlanKontr, LSEtapa, LSEtapa2, LSSplnil1, LSDSplnil1, LSSplnil2, LSDSplnil2, LSSplKontrola,
     LSSZKontrola)
  UI(TDBEdit, EditSPlan, EditSPLANKONTR, EditSETAPA, EditSETAPA2, EditSSPLNIL1, EditSDSPLNIL1, EditSSPLNIL2,
     EditSDSPLNIL2)
  UI(TEdit, ESPlan, ESEtapa, ESEtapa2, ESplnilSkr1, ESplnilSkr2)
  UI(TBitBtn, BTSPlan, BTSEtapa, BTSetapa2)
  UI(TSpeedButton, TZobrPlan)
  UI(TComboBox, CBssplnil1, CBssplnil2)
  UI(TDBCheckBox, chbSSplKontrola, chbSSZKontrola)
  UI(TButton, BKontrVysl, bMailSStav)

  // Field on the diploma of a study of two fields
  UI(TLabel, LDiplObor)
  UI(TRadioGroup, RGDiplObor)

  // End of the study
  UI(TLabel, LSArcPrijmeni, LSArcJmeno, LSArcTitul, LSArcTitulZa, LSArcPohl, LSDipl, LSDiplM, LSDDipl, LSIdDipl,
     LSIdDiplKdy, LSIdDiplKde, LSDIdDiplMail, LSDDiplPredan, LSDDiplOdebran, LSDTiskPromoce, LSDiplNe, LSKonecRigo,
     LDatTiskKdy, LDatTisk, LSDiplRodnePrij)
  UI(TDBEdit, EditSArcPrijmeni, EditSArcJmeno, EditSArcTitul, EditSArcTitulZa, editSArcPohl, EditSDipl, EditSDiplm,
     EditSDDipl, EditSIdDipl, EditSDDiplPredan, EditSDDiplOdebran, EditSDTiskPromoce, EditSKONECRIGO)
  UI(TComboBox, cbSArcPohl, cbSKonecRigo)
  UI(TSpeedButton, TSIdDipl)
  UI(TDBText, DBTSDIdDiplMail)
  UI(TDBCheckBox, chbSDiplNe, chbSNeVedouciRigo)
  UI(TPanel, panelSDiplRodnePrij)
  UI(TRadioGroup, rgSDiplRodnePrij)

  StudyDetailsTab();
  Item StudyPage();
};
