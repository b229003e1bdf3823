// The tab "Informace": supplementary data of the current study, a study completed before, admission decisions,
// matriculation, averages, what teachers are told, specific needs, and the control agent's findings.
#pragma once
#include "platform/ui/forms.h"

struct InformationTab {  // a base of TFStudent
  UI(TTabSheet, TSInfo)
  UI(TScrollBox, sbInfo)
  UI(TPanel, PanelOmluva, PanelCisla, PanelDopl, PanelAbsVS, PanelRuzne, pKOA)
  UI(TGroupBox, gbOmluva, gbCisla, gbDopl, gbAbsVS, gbRuzne, gbKOA)

  // Notices and marks
  UI(TLabel, LSDPosta, LSPoznRek, LSMailFak, LSUpozorneni, LSUcitInfo, LSWebId)
  UI(TDBEdit, EditSDPosta, EditSMailFak, EditSUpozorneni, editSWebId)
  UI(TEdit, ESUpozorneni)
  UI(TBitBtn, btSUpozorneni)
  UI(TDBMemo, MemoSPOZNREK, MemoSUCITINFO)
  UI(TButton, TSNotes)

  // Averages, insurance, what batches computed
  UI(TLabel, LSPrumFSV, LSDPrumFSV, LSPojist, LSRezC)
  UI(TDBEdit, EditSPRUMFSV, EditSDPRUMFSV, EditSPOJIST)
  Numbered<TDBEdit, 8> EditSREZC{ "EditSREZC" };
  UI(TButton, bbPrumKeDni, TPrumBod, Tpojist)

  // Supplementary data
  UI(TLabel, LSSRez1, LSSRez2, LSSRez3, LSRezTxt1, LSRezTxt3, LSDRez1, LSDRez2)
  UI(TDBEdit, EditSSREZ1, EditSSREZ2, EditSSREZ3, EditSREZTXT1, EditSREZTXT3, EditSDREZ1, EditSDREZ2)
  UI(TEdit, ESSRez1, ESSRez2, ESSRez3)
  UI(TBitBtn, BTSSRez1, BTSSRez2, BTSSRez3)

  // A study completed before
  UI(TLabel, LSAbsVS, LSAbsStuPr, LSAbsNObor1, LSAbsNObor2, LSAbsRok)
  UI(TDBEdit, EditSABSVS, EditSABSSTUPR, EditSABSNOBOR1, EditSABSNOBOR2, EditSAbsRok)
  UI(TEdit, ESAbsVS, ESAbsStupr, ESAbsNObor1, ESAbsNObor2)
  UI(TBitBtn, BTSAbsVS, BTSAbsStuPr, BTSAbsNObor1, BTSAbsNObor2)

  // Admission decisions, matriculation, specific needs
  UI(TLabel, LSVPR, LSVPRDop, LSVPRPrezk)
  UI(TDBEdit, EditSVPR, EditSVPRDOPLNOVACI, EditSVPRPREZKUM)
  UI(TComboBox, cbSVPR, CBSVPRDop, CBSVPRPrezk)
  UI(TPanel, Panel6)
  UI(TLabel, LSDatImat, LSIdImat, LSIdImatKde, LSIdImatKdy, LSDMail, stSDMail)
  UI(TDBEdit, EditSDATIMAT)
  UI(TEdit, eSDatImat, eSIdImat, eSIdImatUSA)  // the last two only hold the keys
  UI(TSpeedButton, TSIdImat)
  UI(TLabel, LSZdraviNavrh, LZdravOmez, LUZvlastni)
  UI(TEdit, eSZdraviNavrh)
  UI(TButton, TZdravOmez, TAkce)
  UI(TMemo, mUZvlastni)

  UI(TLabel, LChybyKOA)
  UI(TListBox, lbChybyKOA)

  InformationTab();
  Item InformationPage();
};
