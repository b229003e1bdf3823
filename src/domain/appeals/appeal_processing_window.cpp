/*
 * Shows one appeal at a time in a window with its documents, and leads the user through a list of
 * appeals. The appeal's own tabs and its edit come from AppealPages; this window adds moving in
 * the list, the document tabs, the reopening of the file and the buttons that depend on the mode.
 * Nearly all of it passes through ShowApplication, which reads the appeal, and ShowTab, which
 * fills the active page and sets the buttons. AppealPages reports back through ModeChanged and
 * Saved. A single window is made at first use and kept, so Open has to set everything that depends
 * on the caller.
 */
#include "domain/appeals/appeal_processing_window.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/appeals/appeal_pages.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/file_registration.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/window/documents_window.h"
#include "domain/letters/options/print_dialog.h"
#include "domain/requests/incoming_documents.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/tab_stops.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/program_pictures.h"
#include "shell/record_editor.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"

namespace {

// The application's number in shown_ is the one to be shown, even if reading its appeal has
// failed.
struct TFEUPrezkum : TVanteroForm, AppealPages {
  UI(TPageControl, pcOdvolani)
  UI(TTabSheet, tsPrichoziDok, tsOdchoziDok)
  UI(TLabel, LJmeno)
  UI(TButton, BPredchozi, BDalsi, BOtevritSpis, BOprava, BUchaPostRefresh, BUchaCancel, BZmiz)

  TFEUPrezkum();
  void Open(const AppealToShow& appeal);
  void ReadAgain();

 private:
  void ShowApplication(const QString& application);
  void ShowTab();
  void ShowMode(bool editing);
  void RefreshTlacitek();
  void AfterSave(SavedAppeal saved);
  void Move(bool forward);
  void ReopenFile();
  // Empty when there is no row, so the callers can compare the text without testing the query
  // first.
  QString OfApplication(const char* column) {
    return QPrezkumy.Active() && !QPrezkumy.Empty() ? QPrezkumy[column].Text() : QString();
  }

  AppealToShow shown_;
  bool decides_ = false;  // the pile is on the page of decisions, though a save has opened the first one
  std::shared_ptr<TFDokumenty> incoming_;
  std::shared_ptr<TFPisemnosti> outgoing_;
  std::optional<CommandsOff> commandsOff_;
};

// Null until the window is first needed; afterwards the same object serves each opening.
TFEUPrezkum* appealWindow = nullptr;

}  // namespace

TFEUPrezkum::TFEUPrezkum() : TVanteroForm("FEUPrezkum", "Zpracování odvolání") {
  LJmeno.SetBold();
  LJmeno.SetAccelerator(false);
  Body({ LJmeno,
         Fill(In(pcOdvolani, { BasicPage(), DecisionPage(), tsPrichoziDok("Příchozí dokumenty"),
                               tsOdchoziDok("Odchozí dokumenty") })),
         Buttons({ BPredchozi("Předchozí"), BDalsi("Další"), BOtevritSpis("Otevřít &spis") },
                 { BUchaPostRefresh("&OK"), BUchaCancel("&Návrat"), BOprava("&Oprava"), BZmiz("&Zmiz") }) });
  SizeAsMainWindow();
  // Comes after Body, which has put the controls into the window. A user who works for one faculty
  // may look at the appeal here but not edit it.
  ConnectAppeal({ .Ok = BUchaPostRefresh,
                  .Cancel = BUchaCancel,
                  .ModeChanged = [this](bool editing) { ShowMode(editing); },
                  .Saved = [this](SavedAppeal saved) { AfterSave(saved); },
                  .MayEdit = [this] { return !WorksForOneFaculty(); } });
  DocumentsChanged = [this] { ShowTab(); };
  BPredchozi.SetHint("Ctrl+šipka=Předcházející odvolávající se");
  BDalsi.SetHint("Ctrl+šipka=Další odvolávající se");
  // A tab that the user picks himself cancels the return to the decisions which AfterSave has
  // noted.
  pcOdvolani.OnChange = [this](TComponent*) {
    decides_ = false;
    ShowTab();
  };
  BPredchozi.OnClick = [this](TComponent*) { Move(false); };
  BDalsi.OnClick = [this](TComponent*) { Move(true); };
  BOprava.OnClick = [this](TComponent*) {
    // The text has to match the one that AfterSave puts into SavedRecord.
    HearSaved("UPREZKUM " + shown_.Application);
    EditAppeal();
  };
  BOtevritSpis.OnClick = [this](TComponent*) { ReopenFile(); };
  AsksAtEscape = false;  // closing asks, however it comes
  // During an edit, false from CancelAppealEdit keeps the window open with all that was typed.
  OnCloseQuery = [this] { return CancelAppealEdit(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    // Other keys pass through untouched, and so do the arrows during an edit or when the window
    // was opened without a list, as Move needs one.
    if (!key.Ctrl || key.Alt || EditingAppeal() || !shown_.List || (key.Code != keyUp && key.Code != keyDown)) return;
    // exchange hands over the old code and leaves 0, so the keystroke is used up. Ctrl+down thus
    // compares equal to keyDown and moves forward.
    Move(std::exchange(key.Code, 0) == keyDown);
  };
  SetVisible({ BUchaPostRefresh, BUchaCancel }, false);
  // Gives the appeal only while the window is visible and has one; otherwise null, as the hidden
  // window still holds its last row.
  OpenAppeal = []() -> Dataset* {
    return appealWindow && appealWindow->Visible() && appealWindow->HasAppeal() ? &appealWindow->QUPrezkum : nullptr;
  };
}

// ---- what is shown

void TFEUPrezkum::ShowApplication(const QString& application) {
  // The number is stored before reading, and the remembered click is dropped only when the
  // application is really another one, not when the same is read again.
  if (std::exchange(shown_.Application, application) != application) ForgetClick();
  Attempt([&] { ShowAppeal(application); });  // whatever fails, the name above the appeal is its own
  LJmeno.SetText(OfApplication("JMENO") + "   " + OfApplication("UPSKR"));
  ShowTab();
}

void TFEUPrezkum::ShowTab() {
  const bool open = !IsApplicantFileElsewhere(OfApplication("USPIS"));
  // Only the page in front is filled, so documents are not read for a tab nobody looks at.
  // OnChange calls this again when the tab changes.
  if (pcOdvolani.ActivePage() == &tsPrichoziDok) {
    const IncomingDocumentsHost host{ .OfAppeal = true, .ShowDelivery = [this](int delivery) {
                                       pcOdvolani.SelectPage(tsOdchoziDok);
                                       // The form of outgoing documents exists only after its page
                                       // has been filled once, hence the test.
                                       if (outgoing_) outgoing_->MyRefreshQuery(QString::number(delivery));
                                     } };
    EmbedIncomingDocumentsForm(tsPrichoziDok, incoming_, host).SyncPrilohy(shown_.Application);
  } else if (pcOdvolani.ActivePage() == &tsOdchoziDok) {
    // Set before the form is embedded and filled, so that it finds the value belonging to this
    // application.
    DocumentsEditable = open;
    TFPisemnosti& documents =
        EmbedDocumentsForm(tsOdchoziDok, outgoing_, { .FileChanged = [this] { ReadAgain(); }, .OfAppeal = true });
    // The ID under the cursor is passed on, so that the same document can be found again after the
    // reading.
    documents.SyncDorucovani(shown_.Application, documents.Column("ID"));
  }
  RefreshTlacitek();
}

void TFEUPrezkum::RefreshTlacitek() {
  const QString state = OfApplication("USPIS");
  BOtevritSpis.SetVisible(IsSpslActive(OfApplication("UFAK")));
  // The file can be reopened in state "U", or when it has no state but its number is in FISPODAT.
  // That table is asked only if the state is empty and UCJ is filled; with state "R" the button is
  // off without a query.
  BOtevritSpis.SetEnabled(
      !EditingAppeal() &&
      (state == "U" ||
       (state.isEmpty() && !OfApplication("UCJ").isEmpty() &&
        !Value("select CJ from FISPODAT where CJ = :CJ", { { "CJ", OfApplication("UCJ") } }).isNull())));
  // MayEditAppeal also agrees to an application handed over without an appeal. HasAppeal rules
  // that out here, so this button does not create one.
  BOprava.SetEnabled(HasAppeal() && MayEditAppeal());
}

void TFEUPrezkum::ShowMode(bool editing) {
  SetVisible({ BUchaPostRefresh, BUchaCancel }, editing);
  SetVisible({ BOprava, BZmiz }, !editing);
  // Without a list there is nowhere to move, and during an edit moving would leave the open row.
  SetVisible({ BPredchozi, BDalsi }, shown_.List && !editing);
  for (TTabSheet* documents : { &tsPrichoziDok, &tsOdchoziDok }) documents->SetTabVisible(!editing);
  if (shown_.List) {
    // Only a Query can be pinned; a list of another kind is left as it is.
    if (auto* list = dynamic_cast<Query*>(shown_.List)) list->Pinned = editing;
  }
  if (!editing) RefreshTlacitek();
}

void TFEUPrezkum::AfterSave(SavedAppeal saved) {
  SavedRecord = "UPREZKUM " + shown_.Application;
  if (saved == SavedAppeal::ResultChanged) {
    // Noted before the page is changed, and kept if it was already true, so that several saves of
    // one appeal do not lose it.
    decides_ = decides_ || pcOdvolani.ActivePage() == &TSioduvod;
    pcOdvolani.SetActivePage(TSzakladni);
  }
  ShowTab();
}

void TFEUPrezkum::ReadAgain() {
  // During an edit nothing is read; ShowAppeal would refuse anyway.
  if (!EditingAppeal()) ShowApplication(shown_.Application);
}

void TFEUPrezkum::Move(bool forward) {
  // Needs a list: the buttons are hidden without one, and the keys test for it.
  Dataset& list = *shown_.List;
  forward ? list.Next() : list.Prior();
  // Past either end it only beeps, and the appeal stays on the screen.
  if (forward ? list.Eof() : list.Bof()) return Beep();
  // After a save made on the decisions the first tab is in front; the next appeal opens on the
  // decisions again, and the mark is used up by it.
  if (std::exchange(decides_, false)) pcOdvolani.SetActivePage(TSioduvod);
  ShowApplication(list["UPUIDENT"].Text());
}

// ---- the file in the records service

void TFEUPrezkum::ReopenFile() {
  const Hourglass wait;
  // Ends without a message when the addressee's file requirement is other than 1.
  if (ReadAddressee(shown_.Application).FileRequirement() != 1) return;
  const SpslAnswer answer = OpenApplicantSpis(ApplicantCase(QPrezkumy));
  // An answer that the file is not closed counts as success if the application has no file state:
  // the file is open as wished, and only the state "R" remains to be stored. With state "U" the
  // same answer is an error.
  const bool neverClosed =
      OfApplication("USPIS").isEmpty() && answer.ErrorText.contains("neni uzavren", Qt::CaseInsensitive);
  if (!answer && !neverClosed) throw Error("Spis se nepovedlo znovuotevřít: " + answer.ErrorText);
  SetApplicantFileState(shown_.Application.toInt(), OfApplication("UWEBID").toInt(), "R");
  ShowMsg("Spis byl úspěšně znovuotevřen.");
  // Reads the new state, by which RefreshTlacitek switches the button off.
  ReadAgain();
}

// ---- opening

void TFEUPrezkum::Open(const AppealToShow& appeal) {
  // Must be set before anything is shown, since ShowMode decides by it about the buttons for
  // moving.
  shown_.List = appeal.List;
  BindAppealCodes();
  pcOdvolani.SetActivePage(TSzakladni);
  ShowApplication(appeal.Application);
  // Thrown before the window is shown by ShowAppealWindow, so the caller gets the error instead of
  // an empty window.
  if (!HasAppeal()) throw Error("Uchazeč nemá záznam o odvolání");
  ShowMode(false);
}

void ShowAppealWindow(const AppealToShow& appeal) {
  const int level = CurrentRights.akUchPrezk;
  // Level 0 or an unknown one is refused before the window is even made.
  if (level < 1 || level > 3) throw Error("Neznámé právo UchPrezk = " + QString::number(level));
  if (!appealWindow) appealWindow = new TFEUPrezkum;
  appealWindow->Open(appeal);
  // The wish to edit is passed over quietly when it is not allowed, and the appeal is shown for
  // reading; EditAppeal by itself would throw.
  if (appeal.Edit && appealWindow->MayEditAppeal()) appealWindow->EditAppeal();
  appealWindow->ShowModal();
}

static const PictureIn picture('U', "FEUPrezkum", [](const QString& key) {
  if (!appealWindow) appealWindow = new TFEUPrezkum;
  // Without a key the lowest application number that has an appeal is taken. No list is given, so
  // the buttons for moving stay hidden.
  appealWindow->Open({ .Application = key.isEmpty() ? Value("select min(UPUIDENT) from PREZKUMY").toString() : key });
  return appealWindow;
});
