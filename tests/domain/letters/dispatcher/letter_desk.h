// A list of people in a house, and the user's hand in the print dialog.
#pragma once
#include <QUrl>

#include "../workshop/partners/web_application.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/reports/window_scripts.h"
#include "own_settings.h"
#include "platform/desktop/open_file.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Steps with "|" between them: "name=text" types, "name" ticks a box or presses a button.
inline void Operate(Window dialog, const QString& steps) {
  // Empty pieces are dropped, so callers may join strings freely: no steps plus "|btnPDF" is a
  // single press. The steps run from left to right.
  for (const QString& step : steps.split('|', Qt::SkipEmptyParts)) {
    TControl& control = dialog.Get<TControl>(step.section('=', 0, 0));
    // A hidden or disabled control fails the test under the name of its step, but CHECK does not
    // stop, so the step is still carried out.
    CHECK_MESSAGE(control.CanFocus(), qPrintable(step));
    // The radio group comes before the test for "=", because "rgCoTisk=1" chooses the item with
    // index 1 and is no text.
    if (auto* group = dynamic_cast<TRadioGroup*>(&control))
      group->SetItemIndex(step.section('=', 1).toInt());
    else if (step.contains('='))
      control.SetText(step.section('=', 1));
    else if (auto* box = dynamic_cast<TCheckBox*>(&control))
      box->SetChecked(!box->Checked());
    else if (auto* radio = dynamic_cast<TRadioButton*>(&control))
      radio->SetChecked(true);
    else
      control.Click();
  }
}

// The constructor points global hooks at this object and the destructor clears them, so two desks
// must not live at the same time.
struct LetterDesk : TestHouse {
  const OwnSettings Kept;
  ShownMessages Said;
  WindowScripts Windows;
  WebApplicationStandIn Web{ File() };
  Query List;
  QString Viewed;  // the text of the last preview

  explicit LetterDesk(const QString& rows = {}, QChar program = 'S') : TestHouse(kNoDeliveries + rows) {
    RunningProgram = program;
    CurrentRights.akOdvolani = 2;
    LoadCodeListMetadata("TSTUDENT");
    Show("1 = 1");
    DocumentActionList = &List;
    OpenOnDesktop = [this](const QUrl& file) { return !(Viewed = TextOfPdf(LoadFile(file.toLocalFile()))).isEmpty(); };
  }
  ~LetterDesk() {
    DocumentActionList = nullptr;
    OpenOnDesktop = {};
  }
  void Show(const QString& condition) {
    Open(RunningProgram == 'S' ? "select * from STUD where " + condition + " order by SIDENT"
                               : "select * from NUCHA where " + condition + " order by UIDENT");
  }
  void Open(const QString& sql) {
    List.Close();
    List.SetSql(sql);
    List.Open();
  }
  void Hand(const QString& steps) {
    Windows["frmTiskVyzvy"] = [steps](Window dialog) {
      Operate(dialog, steps);
      // Steps that leave the dialog open, such as a mere preview, end in a cancel, so that Make
      // can return.
      if (dialog.Form.ModalResult == mrNone) dialog.Form.ModalResult = mrCancel;
    };
  }
  int Make(const LetterRequest& request, const QString& steps = "btnPDF") {
    Hand(steps);
    return HromadnePIS(request);
  }
  QString Letter(const QString& condition, const QString& column = "DOCYID") {
    // The highest ID is the newest row. If none fits, the empty value turns into row 0.
    return TextOfPdf(StoredPdf(Value("select max(ID) from DORUCOVANI where " + condition).toInt(), column));
  }
  QString Deliveries(const QString& columns) {
    return Rows("select " + columns + " from DORUCOVANI order by ID").join(' ');
  }
};
