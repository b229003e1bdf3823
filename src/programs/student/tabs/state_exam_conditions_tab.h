// The tab "Podmínky SZ": when the current study met the conditions of each part of the state examination, and until
// when the part may be taken.
#pragma once
#include "shell/grid_classes.h"

struct StateExamConditionsTab {  // a base of TFStudent
  UI(TOraQuery, QTSZ)
  DataSource dsTSZ{ &QTSZ };

  UI(TTabSheet, tsLhutySZ)
  UI(TScrollBox, sbLhutySZ)
  UI(TPanel, PanelFTszz, pZmenSZ, pLSZbarvy)
  UI(TLabel, LSZZkousF, LSZZkousT)
  UI(TDBGrid, gLhutySZ)
  UI(TButton, bLhutaDopln, bLhutaNova, bLhutaPryc, bPrepocetSZ, bZapsatSZ, bZapsatVseSZ)
  UI(TGroupBox, gbSZ, gbKLP, gbSmiPoslSZ)
  UI(TLabel, LDatumVzniku, LLhutaOd, LLhutaDo, LTSZpovinn)
  UI(TEdit, eDatumVzniku, leLhutaOd, leLhutaDo, eTSZpovinn, eTSZpnazev)
  UI(TButton, bZmenVznik, bPuvodniDatumVzniku, bZmenaKLP, bZmenSZ, bPuvodniPredmet, bSmiPoslSZ)
  UI(TSpeedButton, bZmenPovSZ)
  UI(TCheckBox, chbVsechnyKLP, chbTSZEmailZmena, chbSmiPoslSZ)
  UI(TShape, shLegSZ01, shLegSZ02, shLegSZ03, shLegSZ04)

  StateExamConditionsTab();
  Item StateExamConditionsPage();
};
