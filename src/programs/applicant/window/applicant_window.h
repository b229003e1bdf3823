// The applicant program's main window: the list of applications, the tabs of the current one, and the menus of every
// command of the admission. FUchazec is its one instance, there from the start on.
//
// A file with commands connects them itself, by an ApplicantCommands; what nobody has connected says so.
#pragma once
#include "domain/agenda/applicant_emails_tab.h"
#include "domain/agenda/window_files.h"
#include "programs/applicant/tabs/decision_tab.h"
#include "programs/applicant/tabs/education_tab.h"
#include "programs/applicant/tabs/entrance_exams_tab.h"
#include "programs/applicant/tabs/information_tab.h"
#include "programs/applicant/tabs/school_tab.h"
#include "programs/applicant/window/applicant_fees_tab.h"
#include "programs/applicant/window/applicant_window_controls.h"
#include "programs/applicant/window/application_list.h"
#include "shell/base_window.h"
#include "shell/command_rules.h"
#include "shell/main_window.h"

struct TFDokumenty;
struct TFPisemnosti;

struct TFUchazec : TVanteroForm,
                   MainWindow,
                   ApplicantMenus,
                   ApplicantBars,
                   ApplicationListTab,
                   ApplicationSchoolTab,
                   EducationTab,
                   ApplicationInformationTab,
                   EntranceExamsTab,
                   DecisionTab,
                   ApplicantFeesTab,
                   ApplicantEmailsTab {
  UI(TOraQuery, QUcha1)  // the current application
  DataSource SUcha{ &QUcha1 };
  UI(TPageControl, UNotes)
  UI(TTabSheet, tsPrilohy, tsPisemnosti)
  // The windows of incoming and outgoing documents are docked there, made when their tabs are first shown.
  std::shared_ptr<TFDokumenty> FDokumenty;
  std::shared_ptr<TFPisemnosti> FPisemnosti;

  bool Started = false;          // it was active once
  QStringList FieldGroups = {};  // of the application's fields, see LoadFieldGroups
  QString DefaultFaculty = {};   // of new applications; empty = the user chooses

  TFUchazec();

  // With all that a change of the tab brings; nothing when it is active already.
  void NastavActivePage(TTabSheet& page) { UNotes.SelectPage(page); }
  bool HasRow() const { return QUchaVyber.Active() && !QUchaVyber.Empty(); }
  QString Listed(const QString& column);  // of the list's row; empty without one
  void PaintPanels();                     // in the role's colour

  // The interface of the main windows
  TForm& Form() override { return *this; }
  Dataset* List() override { return &QUchaVyber; }
  Dataset* Detail() override { return &QUcha1; }
  QString CurrentKey() override { return Listed("UIDENT"); }
  QString ListSql() override { return QUchaVyber.SqlText(); }
  void RefreshList(const QString& key = {}) override;
  void RefreshTabs() override;
  void RefreshFees() override;
  bool LocateRecord(const QString& key) override;
  bool NextRecord() override;
  bool PriorRecord() override;
  void ShowListTab() override { NastavActivePage(TSVyber); }
  bool Editing() override { return PanelOkCanc.Visible(); }

 private:
  void BindApplication();
};

inline TFUchazec* FUchazec = nullptr;
void MakeApplicantWindow();  // the program's start calls it

// The Picture of a window of this program: the main window stands, on the application with the picture's key.
struct ApplicantPicture {
  ApplicantPicture(const QString& window, const std::function<TForm*(TFUchazec& main)>& open);
};

using ApplicantCommands = CommandsOf<TFUchazec>;
