// The base of the windows that work through the main window's list by "&Pracuj". It owns the three buttons, the choices
// of where to start and to stop, and the progress; it cannot be closed while it runs. Once it has written something,
// the main window reads its list again when the user leaves the dialog.
//
// A window lays out RGod, RGzmena, Progress() and, last, BatchButtons() with its own components, and says what is done
// with one row. programs/student/bulk/study_groups is the one to copy.
#pragma once
#include "shell/base_window.h"
#include "shell/list_walk.h"

struct BatchNames {  // of the components, for a window that has others
  QString Start = "RGod", Stop = "RGzmena", Run = "BPracuj", Interrupt = "BAbort", Close = "BZmiz";
};

struct BatchDialog : TVanteroForm {
  TRadioGroup RGod, RGzmena;  // their captions and the items of RGod may be replaced
  TButton BPracuj, BAbort, BZmiz;
  QString Verb = "&Projít";  // what BPracuj says before the number of records; set before Prepare
  // Rows that follow each other share numbers, terms or places: a run goes on where the last one stopped, also after
  // the user has looked at somebody else in the list.
  bool InOrder = false;
  UI(TProgressBar, Prubeh)
  UI(TLabel, LPrubeh)

  BatchDialog(const QString& name, const QString& caption, const BatchNames& names = {});
  // Offers the fields of the sort in force and the start at the first row. Null stands for the main window's list; a
  // list of the window's own may be filled by CheckEntries, as the entries ask for it.
  void Prepare(Dataset* list = nullptr);
  bool Running() const { return running_; }

 protected:
  Item Progress();
  Item BatchButtons(Items left = {});
  void Interrupt() { interrupted_ = true; }  // the run stops before the next row
  void BeginNewList();                       // the next run does not go on where the last one stopped
  Dataset& List() const;

  virtual bool CheckEntries() { return true; }
  virtual void Begin(ListWalk&) {}       // a run begins; the place to set the walk's options and hooks
  virtual void Step(Dataset& row) = 0;   // in one transaction; see WalkList
  virtual void End(const WalkEnd& end);  // shows whom the run left out
  void Activated() override;
  void DoClose() override;

 private:
  void Run();
  void OfferStops();
  void FollowList();
  bool ReturnToStop();
  ListWalk ChosenWalk();
  void SetRunning(bool running);
  void ReturnToStart();
  void RefreshMainWindow();

  Dataset* list_ = nullptr;
  bool running_ = false, interrupted_ = false, wrote_ = false;
  bool finished_ = false;             // the last run has come to the end of the list
  QString stoppedOn_;                 // key of the row on which it stopped
  QString startedOn_;                 // where the user stood before
  QString workedOn_;                  // the statement of the main window's list at the last run
  std::vector<TControl*> turnedOff_;  // for the time of a run
};

// For a window that stays open beside the main one: true when it was open, and has come to the front.
bool BroughtToFront(TForm& window);
