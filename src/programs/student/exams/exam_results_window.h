// The window of the grid of results. exam_results_grid fills and opens it, exam_grid_editing_rules leads the user in
// it.
#pragma once
#include "platform/data/memory_table.h"
#include "programs/student/exams/exam_attempt_distribution.h"
#include "shell/base_window.h"

struct ResultsSetup {
  QString Title = {};
  bool OfSubject = false, ReadOnly = false, ShowEcts = false;
  QDate DefaultDate = {};
  QString DefaultTeacher = {};
};

struct TFHromZk2 : TVanteroForm {
  MemoryTable qZk;
  DataSource dsZK{ &qZk };
  UI(TPanel, PHore)
  UI(TDBText, DBTStudent, DBTNarozen, DBTDruh, DBTObor, DBTRok, DBTRocnik, DBTKruh, DBTStav, DBTZTPovinn)
  UI(DataGrid, GZk)
  UI(TPanel, ScrollBox1, pOpravneTerminy)
  Numbered<TCheckBox, kMostAttempts> ChBTZ{ "ChBTZ" }, ChBT{ "ChBT" };  // forfeited: the credit, the examination
  Numbered<TLabel, kMostAttempts> LUciZ{ "LUciZ" }, LUciZk{ "LUciZk" };
  Numbered<TShape, 6> shOpravny{ "shOpravny" };
  UI(TButton, TPocet, TNum, TPredvypln, TCancel, btnDefaultGrid, bUznat, BZmiz)

  // `exams` has the rows of ZKOUS with their study, PREDMET, PFAKULTA, POCZK and POCZA; `rows` says which, in order.
  TFHromZk2(const ResultsSetup& setup, Dataset& exams, const std::vector<int>& rows);

 private:
  void LayOut();
  void FillExamGrid(Dataset& exams, const std::vector<int>& rows);
  void SetupExamGrid();

  void ConnectGrid();
  void ConnectButtons();
  bool IsRowLocked();
  bool IsAttemptCellLocked(const Field& field);
  bool MayEdit(const Field& field) { return !IsRowLocked() && !IsAttemptCellLocked(field); }
  bool MayForfeitExam();
  Field* CurrentField();
  void SelectEditable(int step);
  void GZkColumnEnter();
  void GoToOwnResult();
  void UpdateRowControls();
  void SyncColumns();
  void PaintCell(Field& field, CellStyle& style);
  Color ExtraTermColour();
  QString GetTeacherFaculty();
  void GZkKeyPress(QChar& character);
  void FormKeyDown(KeyStroke& key);
  void Forfeit(const QString& result, bool forfeited);
  void SaveRow();
  void TNumClick(TComponent*);
  void TPredvyplnClick(TComponent*);
  void bUznatClick(TComponent*);

  const ResultsSetup setup_;
  const bool byPoints_;
  const QString openTerms_;  // "*20261*": in which results may be entered today
  int formerColumn_ = 0;
  bool showing_ = false;  // the window itself sets the check boxes
  bool leavesTimetable_ = false;
};
