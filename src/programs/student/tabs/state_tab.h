// The tab "Stav": enrolments, the current study state, the results of the study, and the state of the next academic
// year. All fields belong to the current study.
#pragma once
#include "platform/ui/forms.h"

struct StateTab {  // a base of TFStudent
  UI(TTabSheet, TSStav)
  UI(TScrollBox, sbStav)
  UI(TPanel, PanelZapis, PanelStav, PanelCVysl, PanelCVysl1, PanelNstav)
  UI(TGroupBox, gbZapis, gbStav, gbCVysl, gbNstav)

  // Enrolments
  UI(TLabel, LZapisAkt, LSDZapis, LZapisLeto, LSDZapis2, LZapisNovy, LSDNZapis, LSDNTPrer, LSDZadostPoPrer, LKontrZapis,
     LNahrTermin)
  UI(TDBEdit, EditSDZapis, EditSDZapis2, EditSDNZapis, EditSDNTPrer, EditSDZadostPoPrer)
  UI(TSpeedButton, TSDZapis, TSDZapis2, TSDNZapis)
  UI(TDBText, txSTermInfo, txSNTermInfo)
  UI(TDBCheckBox, chbSZaplatil)

  // Current state
  UI(TLabel, LSStav, LSStavText, LSDStav, LSDoStav, LSSkr, LSRoc, LSKruh, LSPStav, LSZStav, LSPoStav, LSDnyPoMaxDoba,
     LOdmenaMaxDo)
  UI(TDBEdit, EditSSTAV, editSDStav, editSDoStav, EditSSkr, EditSRoc, EditSKruh, EditSPSTAV, EditSZSTAV, EditSPoStav,
     editSDnyPoMaxDoba)
  UI(TComboBox, cbSStav, cbSPStav, cbSZstav)
  UI(TButton, bBudeStav, TPodminka, TRozpadStud, TMaxDoKdy, btnOdmenaMaxDo)
  UI(TEdit, edOdmenaMaxDo)

  // Results
  UI(TLabel, LSCVyslSZ, LVyznDo, LSAbsPrum, LSProtokolAbs)
  UI(TDBEdit, EditSCVyslSZ, editSAbsPrum, editSProtokolAbs)
  UI(TCheckBox, chbCVysl)
  UI(TButton, TSCvyslSZ, TSCVysl, TSVyznDo, bKontrAbs)
  UI(TDBCheckBox, chbSPochvalaSP, chbSPochvalaSZZ)

  // State of the next academic year
  UI(TLabel, LSNStav, LSNStavText, LSDNStav, LSDoNStav, LEnskr, LSNRoc, LSNKruh, LSNPStav, LSNZStav, LSPoNStav)
  UI(TDBEdit, EditSNSTAV, editSDNStav, editSDoNStav, editSNRoc, editSNKruh, editSNPStav, editSNZStav, EditSPoNStav)
  UI(TEdit, Enskr)
  UI(TComboBox, cbSNStav, cbSNPStav, cbSNZStav)

  StateTab();
  Item StatePage();
};
