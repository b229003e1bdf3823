// The student program's main window: the list of studies, sixteen tabs of the current one, and the menus and buttons of
// every command of the agenda. FStudent is its one instance, there from the start on.
//
// A file with commands connects them itself, and nothing here changes:
//   static const StudentCommands commands([](TFStudent& window) { window.MObnova.OnClick = window.TObnova.OnClick =
//   MObnovaClick; });
// A command that nobody has connected says that it is not available.
#pragma once
#include "domain/agenda/window_files.h"
#include "programs/student/exams/exams_tab.h"
#include "programs/student/tabs/attachments_tab.h"
#include "programs/student/tabs/calls_and_letters_tabs.h"
#include "programs/student/tabs/emails_tab.h"
#include "programs/student/tabs/fees_tab.h"
#include "programs/student/tabs/history_tab.h"
#include "programs/student/tabs/information_tab.h"
#include "programs/student/tabs/register_tab.h"
#include "programs/student/tabs/requests_tab.h"
#include "programs/student/tabs/school_tab.h"
#include "programs/student/tabs/state_exam_conditions_tab.h"
#include "programs/student/tabs/state_tab.h"
#include "programs/student/tabs/study_details_tab.h"
#include "programs/student/theses/theses_tab.h"
#include "programs/student/window/main_window_controls.h"
#include "programs/student/window/study_list.h"
#include "shell/base_window.h"
#include "shell/command_rules.h"
#include "shell/main_window.h"
#include "shell/session_registration.h"

struct TFStudent : TVanteroForm,
                   MainWindow,
                   StudentMenus,
                   StudentToolBar,
                   StudyHeader,
                   StudyListTab,
                   SchoolTab,
                   StateTab,
                   StudyDetailsTab,
                   InformationTab,
                   ExamsTab,
                   HistoryTab,
                   ThesesTab,
                   FeesTab,
                   RegisterTab,
                   RequestsTab,
                   StateExamConditionsTab,
                   AttachmentsTab,
                   EmailsTab,
                   CallsAndLettersTabs,
                   StudentBottomBar {
  UI(TOraQuery, QStud1)  // the current study
  DataSource SStud{ &QStud1 };
  UI(TOraQuery, Q, qKontrVysl)  // working queries of the commands
  UI(TScrollBox, scrlbxForm)
  UI(TPageControl, SNotes)

  bool Started = false;               // it was active once
  QStringList StudyFieldGroups = {};  // of the study's fields, see LoadFieldGroups

  TFStudent();

  // With all that a change of the tab brings; nothing when it is active already.
  void NastavActivePage(TTabSheet& page);
  QString klic();                             // of the current examination: subject padded to 10, ZMARX padded to 5
  bool MayRead(const QString& column) const;  // of STUDIUM, by its field group
  bool MayWrite(const QString& column) const;
  void ShowRecordsService();  // its commands, while documents go there
  void PaintPanels();         // in PanelColor

  // Commands that other windows run; student/window/study_tabs, student/record/study_edit and new_study carry them out.
  void MObnovaClick(TComponent* sender = nullptr) { Fire(MObnova.OnClick, sender); }
  void MStEditClick(TComponent* sender) { Fire(MStEdit.OnClick, sender); }
  void MStNovyClick(TComponent* sender) { Fire(MStNovy.OnClick, sender); }

  // The interface of the main windows
  TForm& Form() override { return *this; }
  Dataset* List() override { return &QStudVyber; }
  Dataset* Detail() override { return &QStud1; }
  QString CurrentKey() override;
  QString ListSql() override { return QStudVyber.SqlText(); }
  void RefreshList(const QString& key = {}) override;
  void RefreshTabs() override;
  void RefreshFees() override;
  bool LocateRecord(const QString& key) override;
  bool NextRecord() override;
  bool PriorRecord() override;
  void ShowListTab() override { NastavActivePage(TSVyber); }
  bool Editing() override { return PanelOkCanc.Visible(); }

 private:
  void SetUpControls();
  void bStudDefaultClick(TComponent* sender);
};

inline TFStudent* FStudent = nullptr;
inline Color& PanelColor = RoleColor;  // the user's colour of the header and the bottom bar
void MakeStudentWindow();              // the program's start calls it

using StudentCommands = CommandsOf<TFStudent>;
