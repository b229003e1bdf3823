// The documents of one study or application with their deliveries, docked into a tab of a main window. The host calls
// SyncDorucovani whenever its record changes; the window reads the record itself, by its key.
//
// documents_window_rules says what may be done with a row. The commands stand in dispatch_commands,
// document_cancellation, legal_force_dialog and document_file_commands.
#pragma once
#include "domain/documents/delivery/document_person.h"
#include "domain/letters/calls/call_panel.h"
#include "shell/base_window.h"

inline bool DocumentsEditable = true;  // the applicant and appeals windows clear it while the file is held elsewhere

struct DocumentsHost {  // what the window asks of the one that it is docked into; each may be unset
  std::function<void()> PrintCall = {}, CancelCall = {};  // of the current row
  std::function<void()> FileChanged = {};                 // a document of an appeal has left
  bool OfAppeal = false;                                  // it is the appeal's own window, not a main window
};

struct TFPisemnosti : TVanteroForm, CallPanel {
  UI(TOraQuery, qDorucovani)
  DataSource dsDorucovani{ &qDorucovani };
  UI(TDBGrid, gDoruceni)
  UI(TPanel, pnlFTpis, pnlLegenda, pnlVyzvaBottom, pnlDorucovaniDOWN)
  UI(TLabel, lblLpisF, lblLpisT)
  UI(TCheckBox, chkDorucovaniTevor)
  UI(TButton, btnView, btnSavePis, btnDeletePis, btnNahratPis, btnStornoPis, btnDorucitPis, btnDorucenka, btnStejnopis,
     bPravniMoc, btnEmailDoruc, btnTiskPis, btnViewStorno, btnRCJ)
  UI(TButton, btnViewPopup, btnSavePopup, btnDoruceniVyber, btnStornoEI)
  UI(TPopupMenu, pmDoruceni, pmStorno, pmOrigStejno, pmKopiruj)

  const DocumentsHost Host;
  std::optional<DocumentPerson> Person;  // from the first SyncDorucovani on
  QString FLastDuvodPisemnosti;          // the reason of the last cancellation
  bool OnlyHandover = false;             // of all ways of dispatch

  explicit TFPisemnosti(const DocumentsHost& host = {});
  void SyncDorucovani(const QString& ident, const QString& idPisemnost = {});  // stands on the row with this ID
  void MyRefreshQuery(const QString& idPisemnost = {});  // the same person again; without an ID on the same row
  void RefreshData(int call = 0);                        // stands on this call, and shows the fields of the row's
  void MyRefreshTlacitekDoruceni();

  // For the files with the commands.
  bool HasRow() const { return qDorucovani.Active() && !qDorucovani.Empty(); }
  QString Column(const char* name) { return HasRow() ? qDorucovani[name].Text() : QString(); }
  bool Redispatchable();             // it left by another way although the records service was in use
  bool EnsureStudentFile();          // in the records service; false after a message
  Event Command(const Event& work);  // does nothing without a person, or while another command runs
  static void PopupUnder(TPopupMenu& menu, TControl& button);

 private:
  void Arrange();
  Item LegendBar();
  void AddColumns();
  void ConnectDispatch();
  void ConnectCancellation();
  void ConnectFileCommands();

  std::vector<std::unique_ptr<TLabel>> legend_;
  std::optional<bool> keepsFile_;  // of Person, once it has been asked
  bool busy_ = false;
};

// Makes the window on first use.
TFPisemnosti& EmbedDocumentsForm(TTabSheet& sheet, std::shared_ptr<TFPisemnosti>& form, const DocumentsHost& host = {});
