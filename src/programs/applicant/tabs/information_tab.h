// The tab "Informace": how to reach the applicant, the study that is to come of the application, notes, and the
// services of the faculty that prepares foreigners.
#pragma once
#include "programs/applicant/tabs/application_fields.h"

// Holds the controls of the information page and hands them out as one Item through
// InformationPage. The bound fields declared here are set out in groups by the private builders.
// The struct serves as a base of the applicant window beside the other tabs, so its member names
// should not repeat theirs: a name found in two bases is ambiguous when used through the window.
struct ApplicationInformationTab {
  UI(TTabSheet, TSInfo)
  UI(TScrollBox, sbInfo)
  UI(TGroupBox, gbKontakt, gbStudium, gbPoznamka, gbSluzby, gbPomSoubor)

  // clang-format off
  FIELD(UUliceP2) FIELD(UCPoriP2) FIELD(UBytP2) FIELD(UMestoP2) FIELD(UPscP2) PICKED(UObecP2) PICKED(UCObecP2)
  PICKED(UKrOkP2) PICKED(UStatP2) FIELD(UDPosta) FIELD(UMail)
  FIELD(UMobil) FIELD(UTelefon) FIELD(UTelefon2)

  LISTED(UStav) FIELD(UDStav) FIELD(UDoStav) FIELD(URoc) LISTED(UZapis) LISTED(UZapisU) LISTED(UDruhBudouci)
  PICKED(UOborZapis) FIELD(UDatImat) PICKED(UUcit) PICKED(UUcit2) PICKED(UUstav) LISTED(UKonecRigo)

  FIELD(UFileName) FIELD(UFileWebId)

  LISTED(UZdravPoj) FIELD(UZdravPojDoba) PICKED(UUbytStr) PICKED(USluzbyStr) PICKED(UAgentura) FIELD(UAgPoradi)
  FIELD(UKurzCastka) FIELD(UZdravPojCastka) FIELD(UUbytCastka) FIELD(USluzbyCastka) FIELD(UExpresDocCastka)
  FIELD(UPlatceF) FIELD(UICF) FIELD(UDICF) FIELD(UMailF) FIELD(UUliceF) FIELD(UCPoriF) FIELD(UMestoF) FIELD(UPscF)
  PICKED(UKrOkF) PICKED(UStatF)
      // clang-format on
      UI(TDBRadioGroup, rgUUJakaAdr, rgUFakturaFirma)
  UI(TDBEdit, EditUPredMobil, EditUPredTelefon, EditUPredTelefon2)
  UI(TBitBtn, btUPscP2, btUPscF, btUPredMobil, btUPredTelefon, btUPredTelefon2)
  UI(TDBCheckBox, chbUChMail, chbUNeVedouciRigo, chbUStudiumC, chbUStudiumA, chbUVizum, chbUExpresDoc)
  UI(TPanel, panelchbUTevorJazykEng, pRigo, pImatrikulace)
  UI(TCheckBox, chbUTevorJazykEng, chbNIA, chbBankID)
  UI(TLabel, LRegMail, LOborZapisKdo, tUOborZapisKdo, LUIdImatKde, LUIdImatKdy, stUDMail, LZdrojInfo)
  UI(TEdit, eRegMail, eUDatImat, eUIdImat, eUIdImatUSA)
  UI(TSpeedButton, TRegMail, TPristupPPR, TUIdImat, TSkolitel1, TSkolitel2, TUAgentura)
  UI(TDBMemo, MemoUPozn)
  UI(TButton, bNahrat, bOtevrit, bStahnout, bSmazat, bDohledatDleICODIC)

  Item InformationPage();

 private:
  // Each of the three sets up its controls and returns one group box. They do not depend on one
  // another's results, so only InformationPage fixes the order on the page.
  Item Contact();
  Item StudyToCome();
  Item Services();
};
