/*
 * Keeps the docked documents window in step with the study chosen in the student window, and
 * connects the menu items for bulk legal force and for document import. The follower reacts to
 * study events only while the documents page is active, so switching studies on other pages costs
 * no query here.
 */
#include "programs/student/tabs/calls_and_letters_tabs.h"

#include "domain/documents/import/document_import_dialog.h"
#include "domain/documents/window/documents_window.h"
#include "domain/documents/window/legal_force_dialog.h"
#include "domain/filters/filter_slots.h"
#include "programs/student/calls/study_calls_window.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"

static bool OnDocumentsTab() { return FStudent->SNotes.ActivePage() == &FStudent->tsPisemnosti; }

// The documents are read only while they are seen.
static const StudyFollower follower([](StudyEvent event) {
  TFStudent& f = *FStudent;
  if (!OnDocumentsTab()) return;
  TFPisemnosti& documents = EmbedDocumentsForm(f.tsPisemnosti, f.FPisemnosti,
                                               { .PrintCall = [] { RunCallCommand(CallCommand::Print); },
                                                 .CancelCall = [] { RunCallCommand(CallCommand::Cancel); } });
  CurrentFilters[tbDORUCOVANI].Zmeneno = false;
  // The same study is merely refreshed. A different one, or a window that has no Person yet, is
  // synchronized to the current key.
  if (documents.Person && documents.Person->Ident == f.CurrentKey()) {
    documents.MyRefreshQuery();
  } else {
    documents.SyncDorucovani(f.CurrentKey());
  }
  // Focus moves only when the tab itself was opened; other events leave the keyboard where the
  // user is working.
  if (event == StudyEvent::Tab && documents.gDoruceni.CanFocus()) documents.gDoruceni.SetFocus();
});

static const StudentCommands commands([](TFStudent& f) {
  f.mniPotvrzeniPM.OnClick = [&f](TComponent*) {
    if (!AskYesNo("Skutečně si přejete spustit hromadné nastavení právní moci?")) return;
    f.ShowListTab();
    SetLegalForceOfList(f.QStudVyber);
  };
  const auto import = [&f](ImportMode mode) -> Event {
    return [&f, mode](TComponent*) {
      ShowDocumentImport({ .Mode = mode });
      // Refreshes whatever the import dialog's outcome was.
      f.MObnovaClick();
    };
  };
  f.mniImportjednpsemnostivybranmstudentm1.OnClick = import(ImportMode::OneFileForAll);
  f.mniHromadnimportpsemnostizesloky1.OnClick = import(ImportMode::Folder);
});
