// The tab "Přílohy": documents that the student or applicant handed in.
#pragma once
#include "shell/grid_classes.h"

struct AttachmentsTab {  // a base of TFStudent
  UI(TOraQuery, QPriloha, qDorucovani)
  DataSource dsPriloha{ &QPriloha }, dsDorucovani{ &qDorucovani };

  UI(TTabSheet, tsPriloha)
  UI(TScrollBox, sbPriloha)
  UI(TPanel, PanelFTpriloha, pPrilohy, pPrilohyDole, pLegPriloha)
  UI(TLabel, LPrilohaF, LPrilohaT)
  UI(TDBGrid, gPriloha)
  UI(TButton, bNovaPril, bZmenTyp, bSouborDB, bZrus, bFoto, bTiskDolozilPril, bOver)
  UI(TGroupBox, gbSchvaleni, gbOvereni)
  UI(TButton, bSchval, bZamitni, bNevim)
  UI(TLabel, LUPOvereno)
  UI(TEdit, editUPOvereno)
  UI(TComboBox, cbUPOvereno)
  UI(TShape, shLegPriloha01, shLegPriloha02)

  AttachmentsTab();
  Item AttachmentsPage();
};
