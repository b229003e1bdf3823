// The tab "Stud.práce": the theses of the current study and the student's publications.
#pragma once
#include "shell/grid_classes.h"

struct ThesesTab {  // a base of TFStudent
  UI(TOraQuery, QDiplS, qPublik)
  DataSource SDiplS{ &QDiplS }, dsPublik{ &qPublik };

  UI(TTabSheet, TSDipl)
  UI(TScrollBox, sbDipl)
  UI(TPanel, pStudPrace, pPublik, pLegStudPr, pLegPublik)
  UI(TSplitter, splStudPrace)
  UI(TLabel, LDiplF, LDiplT, LDNeverejne)
  UI(TDBGrid, gDipl)
  UI(TButton, bDiplProhl, bDiplOprava, BDiplNovy, BDiplZrus, BDiplPotvrd, bDiplKopieStud, bDiplKopieRigo, btnArchivace,
     btnFinalizace, bDiplZadost)
  UI(TShape, shLegStudPr01, shLegStudPr02, shLegStudPr03, shLegStudPr04, shLegStudPr05)
  UI(TLabel, LpublikF, LpublikT, LPubTisk)
  UI(TDBGrid, gPublik)
  UI(TButton, BPublikNovy, BPublikOprava, BPublikZrus)
  UI(TShape, shLegPub01)

  ThesesTab();
  Item ThesesPage();
};
