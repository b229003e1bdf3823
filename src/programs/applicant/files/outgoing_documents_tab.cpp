// The tab "Odchozí dokumenty", and the commands on the documents that go out to applicants.
#include <QFile>

#include "domain/applicants/file_commands.h"
#include "domain/applicants/file_verification.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/document_menus.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/import/document_import_dialog.h"
#include "domain/documents/window/documents_window.h"
#include "domain/documents/window/legal_force_dialog.h"
#include "domain/filters/filter_slots.h"
#include "domain/persons/undelivered_mail.h"
#include "domain/services/records_service/document_registration.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/rights.h"

// The documents are read only while they are seen.
static const ApplicationFollower follower([](ApplicationEvent event) {
  TFUchazec& f = *FUchazec;
  // Set before the tab is looked at, so the value is right while another tab is shown too. Without
  // a row the documents are editable; with one, the application must be open and not itself being
  // edited.
  DocumentsEditable = !f.HasRow() || (ApplicationIsOpen() && !f.Editing());
  if (f.UNotes.ActivePage() != &f.tsPisemnosti) return;
  TFPisemnosti& documents = EmbedDocumentsForm(f.tsPisemnosti, f.FPisemnosti, {});
  CurrentFilters[tbDORUCOVANI].Zmeneno = false;
  const QString application = f.QUcha1.Active() ? f.QUcha1["UIDENT"].Text() : QString();  // a new one has none
  // The same application only repeats its query. A Row event, another application or a form that
  // has no person yet goes through SyncDorucovani, which is handed the ID of the current document.
  documents.Person&& documents.Person->Ident == application&& event != ApplicationEvent::Row
      ? documents.MyRefreshQuery()
      : documents.SyncDorucovani(application, documents.Column("ID"));
  if (event == ApplicationEvent::Tab && documents.gDoruceni.CanFocus()) documents.gDoruceni.SetFocus();
});

static void SendDocumentAgain(TFUchazec& f) {
  // FPisemnosti stays null until its tab has been shown, so it is tested before its row.
  if (!f.FPisemnosti || !f.FPisemnosti->HasRow()) return Beep();
  if (!AskYesNo("Skutečně si přejete znovu odeslat danou písemnost do spisovky", true)) return;
  const MainWindowLock lock;
  const int delivery = f.FPisemnosti->Column("ID").toInt();
  const QString type = f.FPisemnosti->Column("TYPSOUBORU");
  // The service takes a file and not a database value, so the document is first written to a
  // temporary one. An empty name means that nothing was written, and is refused before the guard
  // below is set.
  const QString file = SaveDeliveryFile(DeliveryFileMode::Temporary, { delivery });
  if (file.isEmpty()) throw Error("Nepodařilo se načíst písemnost z databáze, akce bude přerušena.");
  const auto remove = qScopeGuard([&] { QFile::remove(file); });
  // From here on the guard removes the temporary file on every way out, the errors thrown below
  // included.
  if (!VerifyApplicantFileExists(f.CurrentKey())) throw Error("Nepodařilo se načíst spis, akce bude přerušena.");
  if (!KeepsApplicantFile(f.QUchaVyber)) throw Error("Nepovolený druh studia, akce bude přerušena.");
  QString error;
  const bool sent = SendDocumentFileToSpsl({ .Ident = f.CurrentKey(),
                                             .Surname = f.Listed("UPRIJMENI").trimmed(),
                                             .FirstName = f.Listed("UJMENO").trimmed(),
                                             .DeliveryId = delivery,
                                             .DocumentType = type,
                                             .Description = GetCodeName("TPISEMNOSTI", type),
                                             .ReferenceNumber = f.QUcha1["UCJ"].Text(),
                                             .FileName = file,
                                             .Actor = "automat" },
                                           error);
  // The service's own explanation is preferred, and the general sentence stands in when it has
  // given none.
  if (!sent) throw Error(error.isEmpty() ? "Nepodařilo se písemnost odeslat do spisovky." : error);
  ShowMsg("Písemnost byla úspěšně nahrána do spisovky.");
}

static void ShowUndelivered(TFUchazec& f) {
  // Changes need both the right to write and an open application; lacking either, the list is
  // still shown.
  ShowUndeliveredMail(f.QUchaVyber, f.Listed("CJMENO"), CurrentRights.MayWrite(tbNUCHA) && ApplicationIsOpen());
}

static void ConfirmLegalForce(TFUchazec& f) {
  if (!AskYesNo("Skutečně si přejete spustit hromadné nastavení právní moci?")) return;
  // The command works on the whole selected list and not on the current applicant, so the list is
  // brought to the front first.
  f.ShowListTab();
  SetLegalForceOfList(f.QUchaVyber);
}

static const ApplicantCommands commands([](TFUchazec& f) {
  // These menus are built over the selected list, as are the additions below, so a command chosen
  // from them concerns the selection and not one document.
  for (TMenuItem* menu :
       { &f.mniHromDodatElPodpis, &f.MDoruceni, &f.MOpakovaneDoruceni, &f.MStazeniDorucene, &f.MStazeniNedorucene,
         &f.MStazeniDorucenky, &f.MExportPDFNedorucene, &f.MMazaniNedorucene, &f.MRezervaceCJ, &f.MZaznamenaniDPM })
    BuildDocumentMenus(*menu, f.QUchaVyber);
  // The decision invitation goes into five of the ten menus built above. A new menu that is to
  // offer it must stand in both lists.
  for (TMenuItem* menu :
       { &f.MDoruceni, &f.MStazeniDorucene, &f.MStazeniNedorucene, &f.MStazeniDorucenky, &f.MExportPDFNedorucene })
    AddDecisionInvitationMenuItem(*menu, f.QUchaVyber);
  f.MZnovuOdeslatPisemnost.OnClick = Refreshing(SendDocumentAgain);
  f.MNeZasil.OnClick = Refreshing(ShowUndelivered);
  f.mniHromadnPotvrzeniPM.OnClick = Refreshing(ConfirmLegalForce);
  f.MImportZeSlozky.OnClick = Refreshing([](TFUchazec&) { ShowDocumentImport({ .Mode = ImportMode::Folder }); });
});
