// The running program's main window as the shared windows see it. The student, applicant and appeals main windows
// implement it; nothing else reaches into them.
#pragma once
#include "platform/data/query.h"

struct TForm;

class MainWindow {
 public:
  virtual ~MainWindow() = default;
  virtual TForm& Form() = 0;
  virtual Dataset* List() = 0;                            // the filtered list of records
  virtual Dataset* Detail() = 0;                          // the current record in full
  virtual QString CurrentKey() = 0;                       // SIDENT or UIDENT; empty without a record
  virtual QString ListSql() = 0;                          // the statement of the list as it was opened
  virtual void RefreshList(const QString& key = {}) = 0;  // reads the list again and returns to the record
  virtual void RefreshTabs() = 0;
  virtual void RefreshFees() {}  // after payments were paired in a window beside it
  virtual bool LocateRecord(const QString& key) = 0;
  virtual bool NextRecord() = 0;
  virtual bool PriorRecord() = 0;
  virtual void ShowListTab() = 0;  // brings the tab with the list to the front
  virtual bool Editing() = 0;
};

inline MainWindow* HostMainWindow = nullptr;  // null until the program has made its main window

// Makes the window above and sets HostMainWindow; each program's main sets it before the start.
inline std::function<void()> MakeMainWindow;
