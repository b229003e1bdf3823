// The tabs with the documents of an appeal, which come in and go out, and the commands on them.
#include "common/program_kind.h"
#include "domain/agenda/applicant_file_menus.h"
#include "domain/agenda/list_commands.h"
#include "domain/applicants/applicant_bulk_commands.h"
#include "domain/documents/bulk/document_menus.h"
#include "domain/documents/import/document_import_dialog.h"
#include "domain/documents/window/documents_window.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/persons/consent_values.h"
#include "domain/persons/notes_window.h"
#include "domain/persons/undelivered_mail.h"
#include "domain/requests/incoming_documents.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "domain/services/records_service/service_gate.h"
#include "programs/appeals/appeal_tabs.h"
#include "programs/appeals/appeals_window.h"
#include "programs/appeals/command_rules.h"
#include "shell/message_window.h"
#include "shell/rights.h"

// Level 2 and above of akUchPrezk counts as deciding; levels 0 and 1 do not. The filing items and
// the undelivered mail all ask here, so the limit stands in one place for them.
static bool Decides() { return CurrentRights.akUchPrezk > 1; }

// Each agenda has document types of its own. A menu without any stays hidden, whatever the role may do.
static void FillDocumentMenus(TFOdvolani& f) {
  // Both loops below walk this list, so a document menu left out of it would neither be cleared at
  // a change of agenda nor be built.
  TMenuItem* const menus[] = { &f.mniHromDodatElPodpis, &f.MDoruceni,          &f.MOpakovaneDoruceni,
                               &f.MStazeniDorucene,     &f.MStazeniNedorucene, &f.MStazeniDorucenky,
                               &f.MMazaniNedorucene,    &f.MRezervaceCJ,       &f.MZaznamenaniDPM };
  // std::exchange stores the present letter and gives back the earlier one. A second call within
  // the same agenda therefore yields false, and the entries are kept for BuildDocumentMenus
  // instead of being cleared.
  const bool otherAgenda = std::exchange(f.DocumentMenusOf, AgendaLetter()) != AgendaLetter();
  for (TMenuItem* menu : menus) {  // first all, so that no type of the other agenda is left when a statement fails
    // The handler goes even when the entries stay, because this also runs after a change of role
    // within one agenda.
    menu->OnClick = {};
    if (otherAgenda) menu->Clear();
  }
  for (TMenuItem* menu : menus) BuildDocumentMenus(*menu, f.QOdvVyber);
}

static void ShowIncoming(TFOdvolani& f, AgendaEvent event) {
  // The page is changed before FPisemnosti is tested, as the pointer may be null until the tab
  // with the outgoing documents has been shown. The lambda is handed to the form and outlives this
  // call; f refers to the window itself, so the capture holds as long as the window does.
  const auto showDelivery = [&f](int delivery) {
    f.NastavActivePage(f.tsPisemnosti);
    if (f.FPisemnosti) f.FPisemnosti->qDorucovani.Locate({ "ID" }, { QString::number(delivery) });
  };
  TFDokumenty& documents = EmbedIncomingDocumentsForm(f.tsPrilohy, f.FDokumenty, { .ShowDelivery = showDelivery });
  if (event == AgendaEvent::Refresh) documents.NastavDefPodklady();
  documents.SyncPrilohy(f.CurrentKey());
  // Focus moves for the Tab event alone. A Row or Refresh event must not pull it away from where
  // the user is working.
  if (event == AgendaEvent::Tab && documents.gUPPriloha.CanFocus()) documents.gUPPriloha.SetFocus();
}

static void ShowOutgoing(TFOdvolani& f, AgendaEvent event) {
  TFPisemnosti& documents = EmbedDocumentsForm(f.tsPisemnosti, f.FPisemnosti);
  CurrentFilters[tbDORUCOVANI].Zmeneno = false;
  const QString application = f.CurrentKey();
  // With the same application still in the form, its query is just read again. A Row event,
  // another application or a form without a person goes through SyncDorucovani, which also gets
  // the ID of the delivery the form stands on. So a Tab event on 512 with 512 loaded refreshes,
  // while a move to 513 synchronises.
  if (documents.Person && documents.Person->Ident == application && event != AgendaEvent::Row) {
    documents.MyRefreshQuery();
  } else {
    documents.SyncDorucovani(application, documents.Column("ID"));
  }
  if (event == AgendaEvent::Tab && documents.gDoruceni.CanFocus()) documents.gDoruceni.SetFocus();
}

// The documents are read only while they are seen.
static const AppealFollower follower([](AgendaEvent event) {
  TFOdvolani& f = *FOdvolani;
  if (event == AgendaEvent::Role) FillDocumentMenus(f);
  // The role is dealt with above this line, so the menus follow it even during an edit. The
  // documents do not: nothing is read for them until the edit is over.
  if (f.Editing()) return;
  if (f.ONotes.ActivePage() == &f.tsPrilohy) ShowIncoming(f, event);
  if (f.ONotes.ActivePage() == &f.tsPisemnosti) ShowOutgoing(f, event);
});

static void ShowUndelivered() {
  TFOdvolani& f = *FOdvolani;
  ShowUndeliveredMail(f.QOdvVyber, f.DBTextCJmeno.Text(), Decides() && AppealIsOpen());
}

static int SelectedAttachment() {  // 0 = none
  const TFOdvolani& f = *FOdvolani;
  const bool shown = f.ONotes.ActivePage() == &f.tsPrilohy && f.FDokumenty;
  // UPPID is read as a number, and an empty column gives 0 as well, so callers have a single value
  // to test for "none". The page is tested besides the pointer because the form may still exist
  // after its tab was left.
  return shown ? f.FDokumenty->Column("UPPID").toInt() : 0;
}

static void EnableFilingItems(TFOdvolani& f) {
  // This comes first, so that the rules below have the last word on their own three items.
  EnableRecordCommands();
  // HasRow() stands before the reading of USPIS, so the field is not touched in an empty list. "U"
  // is the closed state in the hint of the list's file column.
  f.MOtevreniUzavrenehoSpisuU.SetEnabled(IsSpslActiveApplicant() && Decides() && f.HasRow() &&
                                         f.QOdvVyber["USPIS"].Text() == "U");
  AllowFiling(f.MZaraditPrilohyDoSpisu, Decides() && MayFileAttachment(SelectedAttachment()));
  // The order matters here too: page, pointer and row are tested before the column is read. A
  // document that already has a CJ is not offered for filing.
  AllowFiling(f.MZaraditPisemnostiDoSpisu, Decides() && f.ONotes.ActivePage() == &f.tsPisemnosti && f.FPisemnosti &&
                                               f.FPisemnosti->HasRow() && f.FPisemnosti->Column("CJ").isEmpty());
}

static void CheckDataBoxesOfList() {
  constexpr int kManyRows = 100;
  const QString warning = QString(
      "Hromadná kontrola datových schránek pro víc než %1 uchazečů bude časově náročná akce."
      " Přejete si pokračovat?");
  // Exactly 100 rows bring just the question below; 101 rows bring both, and a "no" to either ends
  // the command before anything is checked.
  if (FOdvolani->QOdvVyber.Count() > kManyRows && !AskYesNo(warning.arg(kManyRows))) return;
  if (!AskYesNo("Skutečně si přejete spustit hromadnou kontrolu datových schránek pro uchazeče?")) return;
  FOdvolani->ShowListTab();
  CheckDataBoxesBulk(true);
}

static const AppealCommands commands([](TFOdvolani& f) {
  FillDocumentMenus(f);
  f.MNeZasil.OnClick = RefreshingList(ShowUndelivered);
  f.MImport1PisemnostiVybranymUch.OnClick =
      RefreshingList([] { ShowDocumentImport({ .Mode = ImportMode::OneFileForAll }); });
  f.MImportZeSlozky.OnClick = RefreshingList([] { ShowDocumentImport({ .Mode = ImportMode::Folder }); });

  // This lambda captures nothing and finds the window through FOdvolani at each call. It answers
  // with an empty text unless the tab with the incoming documents is in front and its form exists.
  RequestOnScreen = [](const QString& code) {
    const TFOdvolani& f = *FOdvolani;
    const bool shown = f.ONotes.ActivePage() == &f.tsPrilohy && f.FDokumenty;
    return shown ? f.FDokumenty->RequestFor(code) : QString();
  };
  ConnectApplicantFileMenus(f, SelectedAttachment);
  // The items are set when the menu is clicked, because they depend on the row, the tab and the
  // chosen attachment, which change without telling this menu.
  f.MSpisovaSluzba.OnClick = [&f](TComponent*) { EnableFilingItems(f); };
  f.mniHromadnaKontrolaDS.OnClick = RefreshingList(CheckDataBoxesOfList);
  f.MHromPrilBez.OnClick = RefreshingList([] { AddAttachmentsWithoutFile(); });
  f.MHromPrilSchval.OnClick = RefreshingList([] { ApproveAttachmentsBulk(); });
  f.MHromVlozSouhlasU.OnClick = RefreshingList([] { AddConsentToListedPeople(); });
  f.MZivotopis.OnClick = WithListed([&f] { OpenNotesWindow({ .Record = f.CurrentKey().toInt(), .Editable = false }); });
});
