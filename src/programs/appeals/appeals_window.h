// The appeals program's main window: the list of appeals that wait at the rectorate, the tabs of the current one, and
// the menus. FOdvolani is its one instance, there from the start on.
//
// The role says whose appeals they are. Those of applicants have all tabs; of students' appeals there is only the list.
#pragma once
#include "domain/agenda/applicant_emails_tab.h"
#include "domain/agenda/window_files.h"
#include "domain/appeals/appeal_pages.h"
#include "programs/appeals/appeal_selection_tab.h"
#include "programs/appeals/appeals_window_controls.h"
#include "shell/base_window.h"
#include "shell/command_rules.h"
#include "shell/main_window.h"

struct TFDokumenty;
struct TFPisemnosti;

struct TFOdvolani : TVanteroForm,
                    MainWindow,
                    AppealsMenus,
                    AppealsBars,
                    AppealListTab,
                    AppealPages,
                    ApplicantEmailsTab {
  UI(TOraQuery, QOdv1)  // the current application, also an archived one
  DataSource SOdv{ &QOdv1 };
  UI(TPageControl, ONotes)
  UI(TTabSheet, tsPrilohy, tsPisemnosti)    // the windows of incoming and outgoing documents are docked in them
  std::shared_ptr<TFDokumenty> FDokumenty;  // both are made when their tab is first shown
  std::shared_ptr<TFPisemnosti> FPisemnosti;

  bool Away = false;                   // another tab than the list is in front
  bool RefreshOff = false;             // "Obnova dat" does nothing
  bool Started = false;                // it was active once
  QChar DocumentMenusOf = {};          // the agenda whose document types the bulk menus offer
  QStringList AppealFieldGroups = {};  // of the application's fields, see LoadFieldGroups

  TFOdvolani();

  // With all that a change of the tab brings; nothing when it is active already.
  void NastavActivePage(TTabSheet& page) { ONotes.SelectPage(page); }
  bool HasRow() const { return QOdvVyber.Active() && !QOdvVyber.Empty(); }
  void PaintPanels();  // in the role's colour

  // The interface of the main windows
  TForm& Form() override { return *this; }
  Dataset* List() override { return &QOdvVyber; }
  Dataset* Detail() override { return &QOdv1; }
  QString CurrentKey() override;
  QString ListSql() override { return QOdvVyber.SqlText(); }
  void RefreshList(const QString& key = {}) override;
  void RefreshTabs() override;
  bool LocateRecord(const QString& key) override;
  bool NextRecord() override;
  bool PriorRecord() override;
  void ShowListTab() override { NastavActivePage(TSVyber); }
  bool Editing() override { return PanelOkCanc.Visible(); }
};

inline TFOdvolani* FOdvolani = nullptr;
void MakeAppealsWindow();  // the program's start calls it

using AppealCommands = CommandsOf<TFOdvolani>;
