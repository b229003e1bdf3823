// The commands of the documents window that show, save, copy, upload, delete and mail a document, and reserve numbers.
#include <QFile>

#include "common/private_folder.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/file_verification.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/bulk/document_deletion_and_export.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/import/document_import_dialog.h"
#include "domain/documents/mail/email_form.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/documents/signing/stored_document_signing.h"
#include "domain/documents/window/documents_window.h"
#include "domain/documents/window/legal_force_dialog.h"
#include "platform/files/file_bytes.h"
#include "shell/icon_message_windows.h"
#include "shell/main_window.h"

// A call without a letter has an empty ID, which becomes 0 here.
static int RowId(TFPisemnosti& window) { return window.Column("ID").toInt(); }

// Tabs of the main window are refreshed only when there is one and the list is not shown for an
// appeal.
static void RefreshHost(TFPisemnosti& window) {
  if (HostMainWindow && !window.Host.OfAppeal) HostMainWindow->RefreshTabs();
}

// Fetches the stored PDF into a file, makes a transcript of it in a second file and stores that in
// the document's second slot. Each step needs the file of the one before, so a failure ends the
// work with a message and the stored document is not replaced.
static void Transcribe(TFPisemnosti& window) {
  if (!AskYesNo("Skutečně si přejete vygenerovat opis dokumentu", true)) return;
  const QString original = SaveDeliveryFile(DeliveryFileMode::Quiet, { RowId(window) });
  if (original.isEmpty()) {
    ShowMsg("Nepodařilo se načíst PDF soubor z databáze, akce bude přerušena.");
    return;
  }
  const ChangedPdf copy = MakeDocumentTranscript(original);
  // Both work files go on every way out from here, also when storing throws. After a failed
  // transcript OutFile is empty, so that name is skipped and only the fetched file is removed.
  const auto tidy = qScopeGuard([&] {
    for (const QString& file : { original, copy.OutFile }) {
      if (!file.isEmpty()) QFile::remove(file);
    }
  });
  if (copy.OutFile.isEmpty()) {
    ShowMsg("Nepodařilo se vytvořit dokument: " + copy.Message);
  } else if (ReplaceStoredDocument(
                 { .FileName = copy.OutFile, .DeliveryId = RowId(window), .Slot = DocumentSlot::Second })) {
    ShowMsg("Akce ukončena");
  }
  // The slots decide whether the view button offers a choice of copies, so the row is read again.
  window.MyRefreshQuery();
}

// Works without a chosen row, so a first document can be added to an empty list. If the import
// reports document 57, the refresh is asked for "57"; if it reports 0, the empty text makes the
// refresh go back to the former row.
static void Upload(TFPisemnosti& window) {
  const ImportEnd end = ShowDocumentImport(
      { .Mode = ImportMode::OneFile, .Ident = window.Person->Ident, .Deliveries = &window.qDorucovani });
  RefreshHost(window);
  window.MyRefreshQuery(end.DeliveryId ? QString::number(end.DeliveryId) : QString());
}

// The type and the person's key are copied first, because the refresh reopens the list and builds
// Person anew, after which the current row is another one. What follows a deletion depends on
// program and type: PRSE in 'S' takes the qualification back, PROT in 'U' refreshes the host's
// tabs.
static void Delete(TFPisemnosti& window) {
  const QString type = window.Column("TYPSOUBORU");
  const QString ident = window.Person->Ident;
  const bool deleted = DeleteDeliveryDocument(window.qDorucovani, &window.Person->Row);
  window.MyRefreshQuery();
  if (deleted && RunningProgram == 'S' && type == "PRSE") {
    TakeBackQualification(ident);
  } else if (deleted && RunningProgram == 'U' && type == "PROT") {
    RefreshHost(window);
  }
}

// Gives the opening text of the mail. Types not named here get an empty message; VYZVP2 is the one
// written in English.
static QString CoveringText(const QString& type) {
  const auto czech = [](const QString& what) {
    return "Dobrý den,\r\nv příloze si Vám dovolujeme zaslat " + what + ".\r\n\r\nS pozdravem\r\nStudijní oddělení " +
           GetCodeName("FAK", CurrentFaculty);
  };
  if (type == "VYZVP1") return czech("výzvu k úhradě poplatku spojeného se studiem");
  if (type == "ROZPOP") return czech("rozhodnutí o přerušení studia");
  if (type != "VYZVP2") return {};
  return "Dear colleague,\r\nyou can find the payment request regarding your study in the attachment.\r\n\r\nYours sincerely\r\nStudent Administration Office";
}

// Puts the stored PDF into a work file, lets the user send it from the mail form and then records
// the day. The work file object lives to the end of the function, so the attachment is there for
// as long as the form is open.
static void SendByEmail(TFPisemnosti& window) {
  const QString type = window.Column("TYPSOUBORU");
  // The name joins ID, type and the present time, so document 57 of type VYZVP1 starts with
  // "57_VYZVP1_", and sending it again later gives another name.
  const WorkFile file(window.Column("ID") + "_" + type + "_" + FormatNow("yyyyMMdd_HHmmssz") + ".PDF");
  try {
    const QByteArray pdf = ReadDeliveryPdf({ RowId(window) });
    // An empty PDF is thrown as an error so that it ends in the same message as a failed read or
    // write, before the form is shown.
    if (pdf.isEmpty()) throw Error("Písemnost nemá uložené PDF.");
    SaveFile(file.Path, pdf);
  } catch (const Error& error) {
    ShowError("Soubor pro odeslání \"" + file.Path.section('/', -1) + "\" se nepodařilo vytvořit\r\n" + error.Text);
    return;
  }
  // When the form reports that nothing was sent, the function ends here and no date is written.
  if (!ShowEmailForm({ .Ident = window.Person->Ident,
                       .Subject = window.Column("NAZEV"),
                       .Message = CoveringText(type),
                       .AttachmentFile = file.Path,
                       .Notice = true,
                       .ResultWanted = true }))
    return;
  // The day on which a document first left is evidence, and stays.
  Change("update DORUCOVANI set DATUMODESLANI = sysdate where ID = :ID and DATUMODESLANI is null",
         { { "ID", RowId(window) } },
         "E-mail byl odeslán, ale k písemnosti se nepodařilo zapsat datum odeslání. Neposílejte ho znovu");
  window.MyRefreshQuery();
}

// Checks the person's file before the dialog asks for anything, since numbers are reserved into
// that file. An empty code from the dialog means that nothing was chosen.
static void Reserve(TFPisemnosti& window) {
  const QString ident = window.Person->Ident;
  if (!window.EnsureStudentFile()) return;
  if (RunningProgram == 'U' && !VerifyApplicantFileExists(ident)) return ShowError("Spis neexistuje");
  const ImportEnd chosen = ShowDocumentImport({ .Mode = ImportMode::Reservation, .Ident = ident });
  if (chosen.Code.isEmpty()) return;
  // The reservation receives its input through the button itself: the Hint holds code and count
  // joined by "~", so a code X with count 3 becomes "X~3", and the Tag holds the person's key as a
  // number.
  window.btnRCJ.Hint = chosen.Code + "~" + QString::number(chosen.Count);
  window.btnRCJ.Tag = ident.toInt();
  TMenuActions::HromadnaRezervaceCJ(&window.btnRCJ);
  window.MyRefreshQuery();
}

// Rebuilds the copy menu each time it opens, with one item for each visible column that has text
// in the current row. Without a row the menu stays empty.
static void OfferValues(TFPisemnosti& window) {
  window.pmKopiruj.Clear();
  if (!window.HasRow()) return;
  for (GridColumn* column : window.gDoruceni.Columns()) {
    const QString value = column->Visible() && column->Data() ? column->Data()->Text() : QString();
    if (value.isEmpty()) continue;
    // The value is captured by copy, so the click copies the text that the menu offered even if
    // the list has moved on since.
    window.pmKopiruj
        .Add("pmKopiruj" + column->FieldName, column->Title().trimmed(),
             [value](TComponent*) { SetClipboardText(value); })
        .Hint = value;
  }
}

// Joins the buttons and menus to their work. Command stops a second action while one is running,
// and onRow adds the demand for a current row; upload and reservation go without it because they
// need only a person.
void TFPisemnosti::ConnectFileCommands() {
  const auto onRow = [this](void (*work)(TFPisemnosti&)) {
    return Command([this, work](TComponent*) {
      if (HasRow()) work(*this);
    });
  };
  // The items' Tag says whether the chosen copy is shown or saved.
  const auto fetch = [this](DocumentSlot slot) {
    return Command([this, slot](TComponent* sender) {
      SaveDeliveryFile(sender->Tag ? DeliveryFileMode::View : DeliveryFileMode::SaveAs,
                       { .DeliveryId = RowId(*this), .Slot = slot });
    });
  };
  pmOrigStejno.Add("mniOriginl1", "Originál", fetch(DocumentSlot::Second));
  pmOrigStejno.Add("mniStejnopis1", "Stejnopis", fetch(DocumentSlot::Main));
  // A Tag other than 0 stands for showing and 0 for saving; fetch and the menu below both read it.
  btnView.Tag = btnViewPopup.Tag = 1;
  // One menu serves both arrows. The Tag of the control that opened it is copied to the items
  // first, because fetch sees the clicked item as its sender and not the button.
  btnViewPopup.OnClick = btnSavePopup.OnClick = [this](TComponent* sender) {
    for (TMenuItem* item : pmOrigStejno.Items()) item->Tag = sender->Tag;
    PopupUnder(pmOrigStejno, sender->Tag ? btnView : btnSavePis);
  };
  // With DOCYID2 empty there is one copy and it is fetched at once; otherwise the menu asks which.
  // This handler is not wrapped in Command, because fetch already is, and an outer one would hold
  // busy_ and make the inner one return without doing anything.
  btnView.OnClick = btnSavePis.OnClick = [this, only = fetch(DocumentSlot::Main)](TComponent* sender) {
    if (HasRow()) (Column("DOCYID2").isEmpty() ? only : btnViewPopup.OnClick)(sender);
  };
  btnDorucenka.OnClick = onRow([](TFPisemnosti& window) {
    SaveDeliveryFile(DeliveryFileMode::View, { RowId(window), DeliveryPart::Receipt });
  });
  // The notice is found by the number in SVIDDORUCSTORNO, not by the ID of the row.
  btnViewStorno.OnClick = onRow([](TFPisemnosti& window) {
    SaveDeliveryFile(DeliveryFileMode::View, { window.Column("SVIDDORUCSTORNO").toInt(), DeliveryPart::Cancellation });
  });
  bPravniMoc.OnClick = onRow([](TFPisemnosti& window) {
    SetLegalForce(window.qDorucovani);
    window.MyRefreshQuery();
  });
  // Printing belongs to the host; one that gives no PrintCall makes the button do nothing.
  btnTiskPis.OnClick = onRow([](TFPisemnosti& window) {
    if (window.Host.PrintCall) window.Host.PrintCall();
  });
  btnStejnopis.OnClick = onRow(Transcribe);
  btnDeletePis.OnClick = onRow(Delete);
  btnEmailDoruc.OnClick = onRow(SendByEmail);
  btnNahratPis.OnClick = Command([this](TComponent*) { Upload(*this); });
  btnRCJ.OnClick = Command([this](TComponent*) { Reserve(*this); });
  gDoruceni.PopupMenu = &pmKopiruj;
  pmKopiruj.OnPopup = [this](TComponent*) { OfferValues(*this); };
}
