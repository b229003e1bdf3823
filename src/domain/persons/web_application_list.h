// "Hromadný import uchazečů": the valid web applications that are not taken over yet, with the filters that choose
// among them. The applicant program opens it and gives "IMPORT" its work.
#pragma once
#include "common/sql/row_helpers.h"
#include "shell/base_window.h"

struct TFImportWucha : TVanteroForm {
  UI(TOraQuery, QWucha)
  DataSource DSWucha{ &QWucha };
  UI(TDBGrid, gWStud)
  UI(TPanel, pFiltr)
  UI(TEdit, editDruh, editFst, editJazyk, editObor, eObor)
  UI(TComboBox, cbDruh, cbFst, cbJazyk)
  UI(TBitBtn, btObor)
  UI(TRadioGroup, rgZrusene, rgOsoba, rgOd, rgAutoPotvrd)
  UI(TCheckBox, chbJenMoje, chbJenNeStudent, chbPokracovat, chbWuchaJenCJ)
  UI(TLabel, LPocet)
  UI(TShape, shZrusene)
  UI(TButton, bFiltrovat, bZmenitZruseni, bImport, bPrerusitImp, BKonec)

  TFImportWucha();
  bool OpenWebApplications();  // false: it failed, and the user knows

 private:
  void LayOut();
  void AddColumns();
  Where Selection() const;
  void FlipCancellation();

  const QString referentFilter_;
  bool confirmsGoingOn_ = false;
};
