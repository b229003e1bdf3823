// The window "Studentské práce": the list in which theses are offered, corrected and deleted, and from which a study or
// an application gets one.
#pragma once
#include "domain/theses/thesis_assignment_rules.h"
#include "domain/theses/thesis_editor.h"
#include "shell/base_window.h"
#include "shell/grid_classes.h"

struct ThesisTarget {
  Dataset* Row = nullptr;  // of a study, or in the applicants' agenda of an application; null = nothing is assigned
  QString SecondFaculty = {};
};
int ShowThesesGrid(const ThesisTarget& target = {});  // the thesis that was assigned; 0 = none

struct TDiplGrid : TVanteroForm {
  UI(TOraQuery, QDipl)
  DataSource SDipl{ &QDipl };
  UI(TDBGrid, gDipl)
  UI(TLabel, LFiltr, LTrideni)
  UI(TSpeedButton, TFil3, TFil3Temp, TZobrazFT, BNeprPrior, BNeprNext)
  UI(TButton, BProhl, BNova, BOprava, BKopie, BZrusit, BPridelit, BZmiz)
  UI(TShape, shFree, shClosed, shSignedUp, shAssigned)
  int Assigned = 0;

  explicit TDiplGrid(const ThesisTarget& target);

 private:
  void SetUpList();
  void ConnectCommands();
  void ReloadThesesList(int thesis = 0);  // the cursor goes to it; 0 = to the first row
  void EnableButtons();
  bool MayEditRow();
  void OpenThesisEditor(const ThesisOpening& opening);
  void JumpToFreeThesis(int direction);
  void TFil3Click(TComponent*);
  void BKopieClick(TComponent*);
  void BZrusitClick(TComponent*);
  void BPridelitClick(TComponent*);
  bool CheckThesisTypeAndFaculty();
  bool CheckForStudy(DiplomaField& field);
  void StoreAssignment(const DiplomaField& field);

  bool assigns_ = false;
  int study_ = 0;  // 0 while an applicant is given the thesis
  StudyTeachers teachers_;
  QStringList faculties_;
  QString form_, field_, department_;
};
