// The calls of the current study, docked into the tab "Výzva". The menu of letters and the documents window run its
// commands, too: while the tab "Písemnosti" is active, the call is the current row there.
#pragma once
#include "domain/letters/calls/call_detail_dialog.h"
#include "domain/letters/calls/call_panel.h"
#include "domain/letters/calls/call_records.h"
#include "platform/data/query.h"
#include "shell/base_window.h"

struct TFStud2Vyzva : TVanteroForm, CallPanel {
  UI(TOraQuery, QVyzva)
  DataSource dsVyzva{ &QVyzva };
  UI(TDBGrid, dbgrdVyzva)
  UI(TButton, btnNova, btnStorno, btnTisk, btnEmail, btnUpdate, btnSavePDF, btnDorucit, btnViewDorucenky, btnViewStorno,
     btnStornoEI)
  UI(TPopupMenu, pmStorno)

  TFStud2Vyzva();
  void ShowStudy(const QString& study);
  void MyRefreshQuery(const QString& callId = {});  // stands on this call, else on the same one
  void RefreshTlacitek();
  void PressByKey(KeyStroke& key);  // a letter with Ctrl+Alt

  // They return the key of the call that was stored. `call` is a row of this window or of the documents window.
  QString NewCall();
  QString CorrectCall(Dataset& call);
  void CancelCall(Dataset& call);

 private:
  void Arrange();
  void AddColumns();
  void Connect();
  QString Column(const char* name);
  void SendByEmail();
  void Dispatch();
  QString Enter(CallDetail detail);

  // What was entered last; the next new call begins with it. Whoever works for several faculties is not offered the
  // place, the dean's measure and the numbers of another one.
  struct Entered {
    StudentCall Call;
    CallNumbers Numbers;
  };
  Entered& LastEntered();

  QString study_;
  bool mayIssue_ = false;
  std::map<QString, Entered> entered_;  // by faculty
  OfferedCalls offered_;
  QString lastNoticeReason_;
};

enum class CallCommand { New, Correct, Print, Cancel };
// Runs that command of the window, which is docked first when its tab was never shown. At the university a call is
// entered and corrected in the print dialog instead; only there a new one is of the given kind.
void RunCallCommand(CallCommand command, const QString& kind = {});
