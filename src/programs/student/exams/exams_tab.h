// The tab "Zkoušky": the examinations of the current study, the marked ones, and the buttons of the examination
// commands.
#pragma once
#include "shell/grid_classes.h"

struct ExamsTab {  // a base of TFStudent
  UI(TOraQuery, QZkous)
  DataSource SZkous{ &QZkous };

  UI(TTabSheet, TSZkousky)
  UI(TScrollBox, sbZkousky)
  UI(TPanel, PanelFTzkous, PanelZk, PZkUcit, pLegZkous)
  UI(TLabel, LzkousF, LzkousT, LZamSkrSem, LZamekZapis, LZamekZapisKdy)
  UI(TButton, bZamekZapis)
  UI(TDBGrid, GZkous)
  UI(TListBox, LBzkousky)  // the marked ones
  UI(TButton, BZkLadeniVisible)
  UI(TLabel, LSemestr, LKamZkousky, LZkKam, LDuvodUznani, LUDuvod)
  UI(TSpeedButton, BZkUpSem, BZkDownSem)
  UI(TDBText, DBTZKdo, DBTZDT)
  UI(TButton, TSplnil, TPrumBody, TZkUznat, TChybiANazev, TSplnilPov, bMailSZ)
  UI(TButton, bZapisWeb, bZapisZkHist, bRLHist, bTerminZk, bTerminZkHist, bPov1, bZobrazRozvrh, bObsahSPlanu, bObsahISP,
     TZkRozvSt, TZkSplCelk, bZkPDFSylabus, bZkPDFAkredit, bDalsiPokusZZ, bDalsiPokusZK, btnPRSE)
  // The legend; the cells take their colours from here
  UI(TShape, shLegZk01, shLegZk02, shLegZk03, shLegZk04, shLegZk05, shLegZk06, shLegZk07, shLegZk08, shLegZk09,
     shLegZk10, shLegZk11, shLegZk12, shLegZk13, shLegZk14, shLegZk15, shLegZk16, shLegZk17)

  bool ExamsReady = false;         // QZkous shows the examinations of the study; false while it is made anew
  bool ExamAppendAllowed = false;  // set around an insert by a command: the grid itself never does one
  QString PendingRecognitionNote;  // after such an insert: its history row tells that the subject cannot be repeated
  QString LastExamPlan;            // whose PlanSubjectKinds are loaded

  ExamsTab();
  Item ExamsPage();

  // The marked examinations are lines of LBzkousky: klic() and PopisPredmetu().
  QString PopisPredmetu();
  bool IsExamMarked();        // the active row of QZkous
  void ZkNastavZapis();       // people may write only what the grid offers
  void ZkPovolZapis();        // every field, for commands and dialogs that edit a row; ZkNastavZapis ends it
  void ZkNastavZamekZapis();  // the locked enrolment in advance
};

bool IsFulfilledOtherwise(const QString& study, const QString& subject);  // by FulfilledOtherwiseList
