// The reasons of an appeal and the justification of its decision, as both windows with appeals show them on the tab
// "Rozhodnutí". The editor writes UIODUVOD of the appeal's row as a bound control: it opens with the row's edit, and
// what was typed stays with it after a refused save.
#pragma once
#include "common/forms/grid_columns_and_drawing.h"
#include "domain/appeals/tagged_text.h"

struct AppealJustification {  // a base of the window
  UI(TOraQuery, orqryUPREZKUM2DUVODY)
  UI(TDBGrid, dbgrdUPREZKUM2DUVODY)
  UI(TGroupBox, gbDuvody, gbOduvodneni)
  UI(TSpeedButton, btnDuvody)
  UI(TToolBar, StandardToolBar)
  UI(TToolButton, NewPage, ToolButton8, BoldButton, ItalicButton, UnderlineButton, CutButton, CopyButton, PasteButton)
  UI(TToolButton, UndoButton, ClearButton, btnHeightUp, btnHeightDown, btnPravopis)
  UI(TLabel, pnlVelikost)
  UI(TTaggedEdit, Editor)
  UI(TButton, BGeneruj, bUplneOduvodneni)

  std::function<bool()> MakeAppealFirst;  // before reasons are chosen: the appeal's row is there and open, or false

  AppealJustification();
  Item ReasonsBox();
  Item JustificationBox();
  Items JustificationButtons();  // work during an edit only

  // The rows of UPREZKUM and PREZKUMY that the window shows.
  void FollowAppeal(DataSource& appeal, Dataset& application);
  void LoadAppealReasons();  // another appeal was opened

  // For the window's rules. The reasons are chosen while browsing, the text is written during an edit.
  void AllowReasons(bool allowed);
  void AllowJustification(bool allowed);

  // A text that was made from the reasons marks them as used when it is saved.
  void ForgetUsedReasons() { usesReasons_ = false; }  // at the beginning of an edit and when it is cancelled
  void MarkReasonsUsed();                             // in the transaction of the save; throws what fails
  void ReasonsWereUsed();                             // after it

 private:
  Dataset& Appeal() const { return *source_->Data(); }
  void ConnectTools();
  void ShowStyles();
  void ShowLetterSize(int points);
  void ChooseReasons();
  void BGenerujClick(TComponent*);
  void bUplneOduvodneniClick(TComponent*);
  void SetTools();

  DataSource reasons_, followed_;
  DataSource* source_ = nullptr;
  Dataset* application_ = nullptr;
  int letterSize_ = 0;
  bool mayChoose_ = true, mayWrite_ = true, usesReasons_ = false;
};
