// The four tabs of the person window that show the row of OSOBA. An edit is named "Edit" and its column, its label "L"
// and the column, a picker two letters and the column: rights, the history of an item and the marks of an application's
// items all go by these names.
#pragma once
#include "platform/ui/forms.h"
#include "shell/grid_classes.h"

struct PersonPages {  // a base of TFStudos
  UI(TTabSheet, tsAdresa, tsIdentifikace, tsBanka, tsOstatni)
  UI(TScrollBox, sbAdresa, sbIdentifikace, sbBanka, sbOstatni)

  // "Adresa"
  UI(TGroupBox, gbJmena, gbStat, gbTrvala, gbDorucovaci, gbKontakt, gbPoznamka)
  UI(TDBEdit, EditOTitul, EditOTitulZa, EditOJmeno, EditOStredJmeno, EditOPrijmeni, EditORozen)
  UI(TDBEdit, EditOJmeno2, EditOPrijmeni2, EditOJmeno3, EditOPrijmeni3)
  UI(TButton, bTituly)
  UI(TDBEdit, EditOObc, EditODObc, EditOObcQ, EditODObcQ, EditODTrvCR, EditORodSt, EditOObc2)
  UI(TEdit, eOObc, eOObc2)
  UI(TBitBtn, btOObc, btOObc2)
  UI(TComboBox, CBOobcq, cbORodSt)
  UI(TDBCheckBox, chbOTrvCR)
  UI(TDBEdit, EditOUlice, EditOCPori, EditOByt, EditOMesto, EditOPsc, EditOObec, EditOCobec, EditOKrok, EditOStat)
  UI(TDBEdit, EditOUliceP, EditOCPoriP, EditOBytP, EditOMestoP, EditOPscP, EditOObecP, EditOCobecP, EditOKrokP)
  UI(TDBEdit, EditOStatP, EditODAdr, EditODAdrP)
  UI(TEdit, EOObec, EOCobec, EOKrok, EOStat, EOObecP, EOCobecP, EOKrokP, EOStatP)
  UI(TBitBtn, BTOPsc, BTOObec, BTOCobec, BTOKrok, BTOStat, BTOPscP, BTOObecP, BTOCobecP, BTOKrokP, BTOStatP)
  UI(TSpeedButton, TDAdr, TDAdrP)
  UI(TLabel, LMatrikaAdr)  // marks the address that is reported to the register
  UI(TDBRadioGroup, rgOJakaAdr)
  UI(TDBEdit, editODS, EditOKolch, EditOKolej, EditOKolPokoj)
  UI(TLabel, LODSVer)
  UI(TEdit, edtVerDS, eOKolej)
  UI(TComboBox, cbOKolch)
  UI(TBitBtn, btOKolej)
  UI(TDBMemo, MemoOPoznamka)

  // "Identifikace"
  UI(TGroupBox, gbIdentita, gbSpojeni, gbPojistovna, gbPrukaz, gbWeb)
  UI(TDBEdit, EditOLogin, EditOIdent, EditOIdos, EditOOsCislo, EditOSDupl, EditOSDuplS)
  UI(TSpeedButton, TDuplicStud, TDuplicNUcha)
  UI(TDBRadioGroup, rgOPohl)
  UI(TLabel, LPohlNazev)
  UI(TDBEdit, EditORodC, EditODatNar, EditORMisto, EditORStat, EditORKrok, EditOOP, EditOCPas1, EditOCPas2)
  UI(TEdit, EORStat, EORKrok)
  UI(TBitBtn, BTORStat, BTORKrok)
  UI(TDBEdit, EditOObcIdOs, EditOORcid, EditODZemrel, EditOMail, EditOUMail, EditOURL)
  UI(TDBCheckBox, chbOZemrel, chbOChMail, chbOMailNe)
  UI(TDBEdit, EditOPredMobil, EditOMobil, EditOPoznMobil, EditOPredTelef1, EditOTelef1, EditOPoznTelef1)
  UI(TDBEdit, EditOPredTelef2, EditOTelef2, EditOPoznTelef2)
  UI(TBitBtn, BTMobil, BTTelef1, BTTelef2)
  UI(TDBEdit, EditOZPojistovna, editODZPojistovna, EditOVZPRegC)
  UI(TEdit, eOZPojistovna)
  UI(TBitBtn, btOZPojistovna)
  UI(TLabel, LZPzkr)
  UI(TDBEdit, EditOPrukStav, EditODPrukStav, EditODPrukaz, EditOPrukaz, EditOCipCislo, EditOMHD)
  UI(TComboBox, CBOPrukStav, CBOMHD)
  UI(TSpeedButton, TDPrukaz)
  UI(TDBCheckBox, chbOISIC)
  UI(TLabel, LISIC, LNaroky)
  UI(TButton, TWebHeslo, TWebZrus, THesloCAS)

  // "Bank. účty"
  UI(TGroupBox, gbUcet, gbUcetCizi, gbUcetZahr)
  UI(TDBEdit, EditOBanka, EditOUcet, EditOSpecSym, EditOIBAN, EditOMajitel)
  UI(TDBEdit, EditOCBanka, EditOCUcet, EditOCMena, EditOCIBAN, EditOCMajitel)
  UI(TDBEdit, EditOZUcet, EditOZMena, EditOZBankaNazev, EditOZSwift, EditOZIBAN, EditOZMajitel, EditOZMesto)
  UI(TDBEdit, EditOZAdresa)
  UI(TEdit, EOBanka, EOCBanka)
  UI(TBitBtn, BTOBanka, BTOCBanka)
  UI(TComboBox, cbOCMena, cbOZMena)

  // "Ostatní"
  UI(TGroupBox, gbZdravi, gbDoplnky, PanelSSOsoba, gbZastupce, gbSCIO)
  UI(TDBEdit, EditOZTP, EditOZdravi, EditOZdravi2, EditOZdravi3, EditODPodepsalISouhlas, EditODPrezkouseniZStavu)
  UI(TComboBox, cbOZTP, cbOZdravi, cbOZdravi2, cbOZdravi3, CBOVzdPr)
  UI(TDBMemo, MemoOPoZdravi, MemoOZastupce, MemoOZastupce2)
  UI(TDBCheckBox, chbOPodepsalISouhlas)
  UI(TDBEdit, EditOORez1, EditOORez2, EditOVzdPr, EditODVzdPr, EditOICO, EditOOborSK, EditORMat, EditOStatSS)
  UI(TEdit, EOORez1, EOORez2, EOICO, EOOborSK, EOStatSS)
  UI(TBitBtn, BTOORez1, BTOORez2, BTOICO, BTOOborSK, btOStatSS)
  UI(TSpeedButton, TDVzdPr)
  UI(TOraQuery, QSCIO)  // the person's results of the national comparative tests
  DataSource dsSCIO{ &QSCIO };

  PersonPages();
  Item AddressPage();
  Item IdentityPage();
  Item AccountsPage();
  Item OtherPage();
};

QString ColumnOf(const TControl& control);  // in capitals; empty for a control that shows no field
TLabel& LabelOf(const TControl& control);   // of a control of these pages that shows a field

// An item that keeps the day since when its value holds. The text "T" and the column shows that day.
struct ChangeDateItem {
  const char* Column;
  const char* Of;    // "Datum změny …"
  const char* Hint;  // "Datum, od kdy …"
  bool Protected;    // of employees and active students another department keeps it
  bool HasEdit;      // without the switch of change dates it is typed into an edit of its own
};
const std::vector<ChangeDateItem>& ChangeDateItems();
