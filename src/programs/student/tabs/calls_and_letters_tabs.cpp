#include "programs/student/tabs/calls_and_letters_tabs.h"

#include "domain/documents/import/document_import_dialog.h"
#include "domain/documents/window/documents_window.h"
#include "domain/documents/window/legal_force_dialog.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/calls/study_calls_run.h"
#include "programs/student/calls/study_calls_window.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/not_built_yet.h"

Item CallsAndLettersTabs::CallsPage() { return In(tsVyzva("Výzva"), { Label(NotBuiltYetText("Okno výzev")), Spring }); }

static bool OnDocumentsTab() { return FStudent->SNotes.ActivePage() == &FStudent->tsPisemnosti; }

static void RefreshDocuments() {
  if (FStudent->FPisemnosti && OnDocumentsTab()) FStudent->FPisemnosti->MyRefreshQuery();
}

void TMenuVyzva::VyzvyVQ(const QString& code) {
  const bool corrects = code.isEmpty();
  if (corrects && !(OnDocumentsTab() && FStudent->FPisemnosti)) {
    ShowMsg("Nepodařilo se vyvolat formulář pro editaci výzvy (neznáme ID výzvy).");
    return;
  }
  const bool studyChanged =
      GenerateEnrolmentCalls({ .Code = code,
                               .Corrected = corrects ? &FStudent->FPisemnosti->qDorucovani : nullptr,
                               .Year = StudyFacultyParams.pmAktSkr });
  RefreshDocuments();
  if (!studyChanged) return;
  FStudent->QStud1.Close();
  FStudent->RefreshList();
}

void TMenuVyzva::PisNovaOpravaVyzva(const QString& code) {
  RunCallCommand(code.isEmpty() ? CallCommand::Correct : CallCommand::New);
  RefreshDocuments();
}

// The documents are read only while they are seen.
static const StudyFollower follower([](StudyEvent event) {
  TFStudent& f = *FStudent;
  if (!OnDocumentsTab()) return;
  TFPisemnosti& documents = EmbedDocumentsForm(f.tsPisemnosti, f.FPisemnosti,
                                               { .PrintCall = [] { RunCallCommand(CallCommand::Print); },
                                                 .CancelCall = [] { RunCallCommand(CallCommand::Cancel); } });
  CurrentFilters[tbDORUCOVANI].Zmeneno = false;
  if (documents.Person && documents.Person->Ident == f.CurrentKey()) {
    documents.MyRefreshQuery();
  } else {
    documents.SyncDorucovani(f.CurrentKey());
  }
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
      f.MObnovaClick();
    };
  };
  f.mniImportjednpsemnostivybranmstudentm1.OnClick = import(ImportMode::OneFileForAll);
  f.mniHromadnimportpsemnostizesloky1.OnClick = import(ImportMode::Folder);
});
