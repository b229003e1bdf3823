// The tab "Uznání vzdělání" of the person window: the assessments of a person's education abroad. The faculty corrects
// their result, fee and notes here; the records themselves come with the requests of applicants.
#pragma once
#include "platform/ui/forms.h"
#include "shell/grid_classes.h"

struct RecognitionsTab {  // a base of TFStudos
  UI(TTabSheet, tsVzd)
  UI(TScrollBox, sbVzd)
  UI(TOraQuery, qUznani)
  DataSource dsUznani{ &qUznani };
  UI(TDBGrid, gUznani)
  UI(TLabel, LViceFakult, tKdoVysl)
  UI(TGroupBox, pPopl)
  UI(TDBRadioGroup, rgStupenVzd, rgVysl)
  UI(TDBEdit, editDoklad, editStatS, editRokOd, editRokDo, editOborS, editDokladOrig, editDokladPreklad)
  UI(TDBEdit, editPozn, editPozn2, editFakVysl, editDVysl, editVyslDuvodNe, editDUhrada, editDUhrada2)
  UI(TEdit, eDoklad, eStatS, eNazevS, eMestoS)
  UI(TBitBtn, bStatS)
  UI(TComboBox, cbFakVysl, cbVyslDuvodNe)
  UI(TRadioButton, rbPoplN, rbPoplB, rbPoplA1, rbPoplA2)
  UI(TPanel, pDoleUzn, pOKCancelUzn)
  UI(TButton, bOprUznani, bUznOK, bUznCancel)

  Item RecognitionsPage();
  void ConnectRecognitions();
  void OpenRecognitions();  // of the window's person; they stay closed without the switch
  void UpdateRecognitionButtons();

 private:
  QString GetRecognitionFeeState() const;
  bool MayCorrectRecognition();
  void SetUpRecognitionGrid();
  void ShowRecognition();
  void ShowResultControls();
  bool CheckAssessment();
  bool CheckFee();
  void FillRecognition();
  void SaveRecognition();
};
