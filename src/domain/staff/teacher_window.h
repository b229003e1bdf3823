// The window of one staff person and the teacher record. Its layout and handlers stand in teacher_window.cpp, "&OK" in
// teacher_save.cpp; other subjects open it through teacher_editor.h. Nothing is written before "&OK".
#pragma once
#include "domain/staff/person_choice.h"
#include "domain/staff/teacher_editor.h"

struct TeacherOpening {
  TeacherToEdit Teacher = {};
  StaffPerson Person = {};
  bool New = false;
  QString GeneratedCode = {};
};

struct TUcitEdit : TVanteroForm {
  UI(TOraQuery, QOsoba, QUcit)
  DataSource dsOsoba{ &QOsoba }, dsUcit{ &QUcit };
  UI(TDBEdit, EditKod, EditOPrijmeni, EditOJmeno, EditONazev, EditOTitul, EditOTitulZa, EditOPrijmeniDriv, editRodC,
     editDatNar, editOObc, editODZemrel, EditOOrcid)
  UI(TDBEdit, EditKodOld, editUFakulta, EditUstav, EditUstav2, EditBudova, EditUPoznamka, EditUMail, EditUTelefon,
     EditUMaxPracVedouci, EditUMaxPracOponent, EditUKoefUcit, EditUHodinyRok, EditUBezDo, EditUZdrDo, EditUDSrazMzda)
  UI(TDBEdit, EditOUlice, EditOMesto, EditPSC, editOStat, EditOPracoviste, EditOTelefon, EditOFax, EditOUrl, EditOMail,
     EditLogin, editOIdos, EditOKdo, EditODt)
  UI(TDBMemo, MemoUKonzultace, MemoUAKonzultace)
  UI(TEdit, EObc, EStat, EUstav, EUstav2, EBudova, eKdoMail)
  UI(TSpeedButton, bOobc, bOStat, bUstav, bUstav2, bBudova, bPSC)
  UI(TComboBox, cbUFakulta)
  UI(TDBRadioGroup, rgPohl)
  UI(TDBCheckBox, chbZemrel, chbAplUziv, chbOChMail, chbUChMail)
  UI(TCheckBox, chbExterni, chbAktivni, chbNeuci, chbCasLogin)
  UI(TLabel, lKod, lKodOld, lFakulta, lHodinyRok, lDZemrel, lZemrel, lDbLogin, lExterni, lAktivni, lNeuci, lKdo)
  UI(TPanel, pKdoCheck, pKdoText, pUcit, pLegenda)
  UI(TShape, shSync)
  UI(TPageControl, pcUdaje)
  UI(TTabSheet, tsUdaje1, tsUdaje2)
  UI(TDBGrid, gUcit)
  UI(TButton, bWWW, bOK, bNavrat, bZmiz)

  const TeacherOpening Opening;
  bool Editable = false;     // the caller asked for it and the person is alive
  bool SingleRecord = true;  // else the person's teacher records are only listed
  bool HasDb = false;        // the person has a database login
  bool BirthNoConfirmed = true;
  QString LoginAtStart, PersonNoAtStart;

  explicit TUcitEdit(const TeacherOpening& opening);  // throws when the teacher or the person does not exist
  ~TUcitEdit() override;
  void CheckCasLogin(bool atOpening);
  void TakeCasLogin(const QString& login);
  QString Faculty();
  TDBEdit& CodeEdit();  // the one that shows UKOD

 private:
  void LayOut();
  void BindControls();
  void OpenPerson();
  void OpenTeacher();
  void SetUpControls();
  void ConnectPerson();
  void ShowFlags();
  void ApplyFacultySettings();
  void MarkSynchronised();
  void FollowBirthNumber();
  void LeaveBirthNumber();
  void OfferDeactivation();
  void ActiveClicked();
  void OpenWebAccess();

  bool silent_ = false;  // the check boxes are being set by the program
  bool wasDead_ = false;
  QString birthNumber_;
};

bool SaveTeacher(TUcitEdit& window);  // false = nothing is stored and all that was typed stays
