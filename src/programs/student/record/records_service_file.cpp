// The commands of the main window for the students' files in the records service and for their data boxes.
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "domain/services/data_boxes/data_box_results_window.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/service_gate.h"
#include "domain/services/records_service/typed_files.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

namespace {

// Exactly 100 studies pass without the question about a long run; 101 bring it up. The same
// constant fills %1 in the text, so the limit and the message agree.
constexpr int kManyStudies = 100;

// What tells one command from another when RunOverStudies carries it out: the scope, the texts and
// the step done for one study.
struct FileRun {
  bool Bulk = false;
  QString Title = {};
  QString Done = {};  // the report when no study failed
  // WithKeys puts the SIDENT before the name in the fault lines, and AlwaysMemo gives a single run
  // the titled memo that a bulk run has anyway.
  bool WithKeys = false, AlwaysMemo = false;
  std::function<QString(const QString& sident)> Step = {};  // the reason of a failure, or nothing
};

// An empty string means success to RunOverStudies, so a failed answer that brings no text of its
// own gets the given one. Without it the failure would be reported as done.
QString ReasonOf(const SpslAnswer& answer, const char* otherwise) {
  return answer ? QString() : DefaultIfEmpty(answer.ErrorText, otherwise);
}

// Runs the step over the whole list or for the current study, gathers the faults, reports once and
// then reloads what the window shows. The callers have asked their questions before, since nothing
// is confirmed here.
void RunOverStudies(const FileRun& run) {
  TFStudent& window = *FStudent;
  Dataset& list = window.QStudVyber;
  // Read before the walk, so that the list can return to the same study afterwards. Without a
  // current study nothing runs, not even in bulk.
  const QString current = window.CurrentKey();
  if (current.isEmpty()) return;
  const auto name = [&](Dataset& study) {
    return (run.WithKeys ? study["SIDENT"].Text() + " - " : "") + PersonNameOf(&study);
  };
  QStringList faults;
  if (run.Bulk) {
    window.ShowListTab();
    TFPokrok::The().StartAtOnce(run.Title);
    const WalkEnd end = WalkInProgressWindow(
        list, { .Key = "SIDENT", .StopAtFault = false, .InTransaction = false, .Name = name }, [&](Dataset& study) {
          // The walk learns of a failed step by this exception. As StopAtFault is off, one refused
          // study does not end the run for the others.
          if (const QString reason = run.Step(study["SIDENT"].Text()); !reason.isEmpty()) throw LeftOut{ reason };
        });
    faults = end.Faults;
    // An interrupted run gets a line of its own even if no study failed; otherwise the list of
    // faults would be empty and the report would claim success.
    if (end.Why != WalkEnd::Finished) faults << "Akce byla přerušena.";
  } else if (const QString reason = run.Step(current); !reason.isEmpty()) {
    faults << name(list) + ": " + reason;
  }
  const QString report = faults.isEmpty() ? run.Done : faults.join("\r\n");
  const bool memo = run.Bulk || run.AlwaysMemo;
  ShowMsg(memo ? run.Title + "\r\n\r\n" + report : report, { .AsMemo = memo });
  // Done after failures, too, because other studies of the run may have been changed before them.
  window.RefreshList(current);
  ReloadCurrentStudy();
}

// The question needs a %1 for the limit. It is asked only above the limit, so a short list goes on
// at once.
bool GoesOnWithMany(const QString& question) {
  return FStudent->QStudVyber.Count() <= kManyStudies || AskYesNo(question.arg(kManyStudies));
}

// A list of 101 studies brings two questions, one of 100 only the second. A refusal of the first
// ends it without asking the other.
bool ConfirmsBulk(const QString& question) {
  return GoesOnWithMany(
             "Hromadný zpracování spisové služby pro víc jak %1 studentů může být časově náročná akce. Přejete si pokračovat?") &&
         AskYesNo(question);
}

// ---- files

void VerifyFiles(bool bulk) {
  if (bulk && !ConfirmsBulk("Skutečně si přejete spustit hromadné ověření spisu pro studenty?")) return;
  // Stands before the run, so when the service is not active no study is touched.
  if (!IsSpslActiveStudent(true)) return;
  RunOverStudies({ .Bulk = bulk,
                   .Title = "Ověření/Založení studentských spisů",
                   .Done = "Spis existuje",
                   .Step = [](const QString& sident) { return OverZalozSpisStudenta(sident, true).ErrorText; } });
}

// Both scopes ask, each with its own text, and only after the service has proved active. The size
// of the list plays no part here.
void OtevriUzavrenySpis(bool bulk) {
  if (!IsSpslActiveStudent(true)) return;
  if (!AskYesNo(bulk ? "Opravdu chcete spustit hromadné znovuotevření spisů pro všechny vyfiltrované studenty"
                     : "Opravdu chcete spustit znovuotevření spisu vybranému studentovi/studentce",
                true)) {
    return;
  }
  RunOverStudies({ .Bulk = bulk,
                   .Title = "Znovuotevření studentských spisů",
                   .Done = bulk ? "Spisy byly úspěšně znovuotevřeny" : "Spis byl úspěšně znovuotevřen",
                   .Step = [](const QString& sident) {
                     return ReasonOf(ReopenStudentFile(sident), "Nepovedlo se znovuotevřít spis");
                   } });
}

// The new owner is picked once, before the run, and then holds for each study in it.
void ZmenaReferentaStudenta(bool bulk) {
  if (bulk && !ConfirmsBulk("Skutečně si přejete spustit hromadnou změnu referenta pro vybrané studenty?")) return;
  if (!IsSpslActiveStudent(true)) return;
  if (!bulk && !AskYesNo("Skutečně si přejete spustit změnu referenta pro vybraného studenta?")) return;
  CodeChoice referent{ .Table = "REFERENT", .Caption = "Vyberte nového vlastníka spisu", .Required = true };
  if (!PickCode(referent)) return;
  // The records service is given the owner by SPISOIDOS, not by the code picked from the list. A
  // clerk without one stops the command here, before the first file changes hands.
  const QString owner =
      Value("select SPISOIDOS from REFERENT where KOD = :CODE", { { "CODE", referent.Code } }).toString();
  if (owner.isEmpty())
    throw Error("Nově vybraný referent nemá přidělené ze spisovky čislo SPISOIDOS.\r\nAkce bude přerušena");
  RunOverStudies({ .Bulk = bulk,
                   .Title = "Změna referenta ve spisovce",
                   .Done = "Akce ukončena",
                   .WithKeys = true,
                   .AlwaysMemo = true,
                   .Step = [&](const QString& sident) {
                     return ReasonOf(ChangeStudentFileOwner(sident, owner), "Nepovedlo se změnit referenta");
                   } });
}

// Works on the current study alone and shows its own message instead of going through
// RunOverStudies, so neither the list nor the study is reloaded.
void CloseFile() {
  const QString sident = FStudent->CurrentKey();
  if (sident.isEmpty() ||
      !AskYesNo("Skutečně si přejete uzavřít spis studenta? Jedná se o nevratnou akci v programu Student."))
    return;
  const SpslAnswer answer = CloseStudentFile(sident);
  ShowMsg(answer ? "Spis byl uzavřen." : "Nepodařilo se uzavřít spis: " + answer.ErrorText);
}

// ---- data boxes

void OverList(const QString& question, const std::function<void()>& work) {
  // A refusal leaves the window on its present tab. After consent the list is shown first, and it
  // is refreshed once the work has returned, so that it shows the new results.
  if (!AskYesNo(question)) return;
  FStudent->ShowListTab();
  work();
  FStudent->MObnovaClick();
}

void CheckOneBox() {
  CheckDataBoxesBulk(false);
  // The list is refreshed just when its tab is the active page.
  if (FStudent->SNotes.ActivePage() == &FStudent->TSVyber) FStudent->MObnovaClick();
}

void CheckAllBoxes() {
  if (!GoesOnWithMany(
          "Hromadná kontrola datových schránek pro víc než %1 studentů bude časově náročná akce. Přejete si pokračovat?"))
    return;
  OverList("Skutečně si přejete spustit hromadnou kontrolu datových schránek pro studenty?",
           [] { CheckDataBoxesBulk(true); });
}

}  // namespace

// Ties the menu items to the functions above. Items that come in pairs share one function and
// differ in its argument: false for the current study, true for the whole list.
static const StudentCommands commands([](TFStudent& f) {
  f.Ovenexistencespisu1.OnClick = [](TComponent*) { VerifyFiles(false); };
  f.mniOvenexistencespisu2.OnClick = [](TComponent*) { VerifyFiles(true); };
  f.mniOtevrenUzavrenehoSpisu.OnClick = [](TComponent*) { OtevriUzavrenySpis(false); };
  f.mniOtevrenUzavrenehoSpisuH.OnClick = [](TComponent*) { OtevriUzavrenySpis(true); };
  f.mniSoloZmenaReferenta.OnClick = [](TComponent*) { ZmenaReferentaStudenta(false); };
  f.mniHromZmenaReferenta.OnClick = [](TComponent*) { ZmenaReferentaStudenta(true); };
  f.Uzavenspisustudenta1.OnClick = [](TComponent*) { CloseFile(); };
  // This item only explains that the change cannot be made for a single student.
  f.Zmnaspisuzestudentanauchazee1.OnClick = [](TComponent*) {
    ShowMsg("Změna studentského spisu na uchazečský není individálně přístupná.");
  };
  f.mniZkontrolovatDS.OnClick = [](TComponent*) { CheckOneBox(); };
  f.mniHromadnaKontrolaDS.OnClick = [](TComponent*) { CheckAllBoxes(); };
  f.mniHromadnaVerifikaceDS.OnClick = [](TComponent*) {
    OverList("Skutečně si přejete zažádat o hromadnou verifikaci datových schránek pro vybrané studenty?",
             [] { VerifyDataBoxesBulk(); });
  };
  f.mniZobrazitblacklistdatovchschrnek.OnClick = [](TComponent*) {
    OverList("Skutečně si přejete zažádat o kontrolu datových schránek na black listu pro vybrané studenty?",
             ShowDataBoxBlacklist);
  };
});
