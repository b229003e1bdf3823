// The search that precedes every new teacher: is the person known already, among the staff or among the students?
// The teacher editor keeps one window for a whole call, so the last search stays.
#pragma once
#include "common/sql/row_helpers.h"
#include "shell/base_window.h"

inline constexpr Color kStaffMarkColor = Color::Rgb(0xFF, 0xD7, 0xD7);

struct StaffPerson {           // both keys empty = a new person
  QString Id = {};             // OSOBAUZIV.OIDENT
  QString StudentId = {};      // OSOBA.OIDENT of a person who has no staff row yet
  QStringList Faculties = {};  // where the person teaches already
};

struct TFUcitNew : TVanteroForm {
  UI(TOraQuery, QOsobaUziv)
  DataSource dsOsobaUziv{ &QOsobaUziv };
  UI(TLabel, lPozor, lBezCisla, lCasLogin)
  UI(TEdit, ePrijmeni, EJmeno, eLogin, eOidos, eNar)
  UI(TCheckBox, chbPrijmeniDriv, chbJenDatNar, chbNemaFak, chbJenUcitele)
  UI(TDBGrid, gOsoby)
  UI(TButton, bHledej, bPouzit, bNova, bZmiz)

  TFUcitNew(const QString& faculty, bool byPerson);
  std::optional<StaffPerson> ChooseNewPerson();  // writes nothing; none = the window was closed

 private:
  void SetUpGrid();
  bool AddBirthCondition(Where& where);
  void Search();
  void ShowRow();
  bool ReadFaculties();
  bool TakeStudentPerson();
  void UseSelected();

  const QString faculty_;
  const bool byPerson_, allowWithoutNumber_;
  StaffPerson chosen_;
};

// True when the staff person's login was not taken from the central service; false when there is no such person.
bool IsCasLoginDifferent(const QString& personId, const QString& personNumber);
Where AnyColumnContains(const QStringList& columns, const QString& text, bool exact = false);
void AcceptOnlyKeys(TEdit& edit, const QString& characters);  // editing keys and the clipboard go on working
