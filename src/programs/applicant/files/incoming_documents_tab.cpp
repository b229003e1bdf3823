// The tab "Příchozí dokumenty".
#include "domain/documents/window/documents_window.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/requests/incoming_documents.h"
#include "programs/applicant/admission/admission_recount.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"

// The window is captured by reference, so it has to outlive the host. The tab is switched before
// the form is looked at, and without a form no delivery is looked up.
static IncomingDocumentsHost MainWindowAsHost(TFUchazec& f) {
  return { .Application = &f.SUcha, .ShowDelivery = [&f](int delivery) {
            f.NastavActivePage(f.tsPisemnosti);
            if (f.FPisemnosti) f.FPisemnosti->qDorucovani.Locate({ "ID" }, { QString::number(delivery) });
          } };
}

// The documents are read only while they are seen.
static const ApplicationFollower follower([](ApplicationEvent event) {
  TFUchazec& f = *FUchazec;
  // While another tab is shown nothing is read. The Tab event then brings the form up to date.
  if (f.UNotes.ActivePage() != &f.tsPrilohy) return;
  TFDokumenty& documents = EmbedIncomingDocumentsForm(f.tsPrilohy, f.FDokumenty, MainWindowAsHost(f));
  documents.SetEditing(f.Editing());
  if (event == ApplicationEvent::Refresh) documents.NastavDefPodklady();
  documents.SyncPrilohy(f.QUcha1.Active() ? f.QUcha1["UIDENT"].Text() : QString());  // a new one has none
  if (event == ApplicationEvent::Tab && documents.gUPPriloha.CanFocus()) documents.gUPPriloha.SetFocus();
});

static QString ShownRequest(const QString& letterCode) {
  TFUchazec* f = FUchazec;
  // The embedded form stays when its tab is left, so its existence alone does not mean that a
  // request is on screen. In that case the answer is an empty text.
  const bool shown = f && f->FDokumenty && f->UNotes.ActivePage() == &f->tsPrilohy;
  return shown ? f->FDokumenty->RequestFor(letterCode) : QString();
}

static const ApplicantCommands commands([](TFUchazec&) {
  AfterAttachments.RecountResults = [](const Where& applications) { PracovniQuery(applications); };
  RequestOnScreen = ShownRequest;
});
