// "Načtení webových přihlášek": takes the listed web applications over one after another. Each goes the way of a single
// one, and waits for the user only where its person or a check needs him.
#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "domain/filters/filtered_list.h"
#include "domain/persons/application_comparison.h"
#include "domain/persons/web_application_list.h"
#include "platform/house.h"
#include "platform/ui/screen.h"
#include "programs/applicant/record/new_application.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {
// GivenUp makes Walk ask whether to go on. Skipped goes on by itself, unless the user has ticked
// that he wants to be asked after each one.
enum class Outcome { Taken, Skipped, GivenUp };

// One run over the list of the window. It keeps references to both, so the window must stay alive
// until Run returns, which SetRunning ensures by refusing to close it.
class Import {
 public:
  explicit Import(TFImportWucha& window) : w_(window), list_(window.QWucha) {}
  void Run();

 private:
  void SetRunning(bool running);
  Outcome TakeOver();
  void Walk();
  void WriteProtocol() const;

  TFImportWucha& w_;
  Dataset& list_;
  int processed_ = 0, taken_ = 0;
  QStringList protocol_;
};
}  // namespace

void Import::SetRunning(bool running) {
  SetEnabled(
      { w_.pFiltr, w_.gWStud, w_.bImport, w_.bZmenitZruseni, w_.BKonec, w_.chbPokracovat, w_.rgOd, w_.rgAutoPotvrd },
      !running);
  // This button's enabled state is also the sign that the run goes on: its click only disables it,
  // and Walk stops when it finds it so.
  w_.bPrerusitImp.SetEnabled(running);
  w_.OnCloseQuery = [running] { return !running; };
}

// Who takes a single one over by its number means it all the same.
static bool WasCancelledSince(Dataset& listed) {
  const QVariantMap web{ { "WEB", listed["UIDENT"].Value() } };
  // Compares the listed flag with the stored one, so only a cancellation made after the list was
  // read counts. One that the list already showed is taken over like any other.
  return !listed["UZRUSENO"].AsFlag() && Value("select UZRUSENO from WUCHA where UIDENT = :WEB", web) == "A" &&
         ShowMsg("Webová přihláška ID " + listed["UIDENT"].Text() + " byla mezitím zrušena, bude přeskočena.");
}

Outcome Import::TakeOver() {
  const QString number = list_["UIDENT"].Text();
  // With the box ticked, an application without a reference number is passed over silently, unless
  // IsSpslActiveApplicant(true) holds.
  if (w_.chbWuchaJenCJ.Checked() && !IsSpslActiveApplicant(true) &&
      ReferenceNumberOfWebApplication(list_["USKR"].Text(), number).isEmpty())
    return Outcome::Skipped;
  // The list may be older than a colleague's import, or his cancellation.
  if (WasCancelledSince(list_) || !IsWebApplicationFree(number)) return Outcome::Skipped;
  // Stays 0 when the new application is refused, when waiting for it brings no number, or when an
  // error ends the attempt; all three count as GivenUp.
  int saved = 0;
  Attempt([&] { saved = NovaPrihlaska({ .WebNumber = number, .BulkImport = true }) ? WaitForNewApplication() : 0; });
  if (!saved) return Outcome::GivenUp;
  // A heading line with the new and the web number comes first, then one indented line for each
  // item that was not taken over.
  if (!ItemsNotTakenOver.empty()) protocol_ << QString("%1 (ID web. přihl. %2)").arg(saved).arg(number);
  for (const ItemNotTakenOver& item : ItemsNotTakenOver) protocol_ << "    " + item.Name + ": " + item.Applied;
  return Outcome::Taken;
}

void Import::Walk() {
  for (; w_.bPrerusitImp.Enabled(); list_.Next()) {
    ++processed_;
    const Outcome outcome = TakeOver();
    taken_ += outcome == Outcome::Taken;
    w_.BringToFront();
    // Row counts from zero, so in a list of 5 the last is row 4. Leaving here avoids a pointless
    // question after the last one. A failed file also ends the run, even though the application
    // itself was taken.
    if (list_.Row() == list_.Count() - 1 || (outcome == Outcome::Taken && NewApplication.FileFailed)) return;
    const bool pauses = outcome == Outcome::GivenUp || w_.chbPokracovat.Checked();
    if (pauses && !AskWithButtons({ .Text = "Pokračovat zpracováním další přihlášky?",
                                    .YesCaption = "&Pokračovat",
                                    .NoCaption = "Pře&rušit" }))
      return;
    // Lets a click on the interrupt button through; without it the loop condition would not see
    // the click between applications.
    ProcessMessages();
  }
}

void Import::WriteProtocol() const {
  if (protocol_.isEmpty()) return;
  const QString title = "Přenesené přihlášky, u kterých nebyla přenesena některá osobní data z webové přihlášky:";
  // Read once, so that the time in the text and the one in the file name agree.
  const QDateTime now = Clock();
  SaveListToTextFile(
      QStringList{ title, QString(title.size(), '-'), "" } + protocol_ +
          QStringList{ "", "Vytvořeno: " + now.toString("dd.MM.yyyy hh:mm:ss") },
      { .FileName = DocumentsDir + "PROTOKOL_HromWebPrihl_Neprenesena_data_" + now.toString("yyMMdd_hhmmss") + ".txt",
        .Kind = 1 });
}

void Import::Run() {
  if (FUchazec->Editing()) return void(ShowMsg("Nejprve uložte nebo zrušte rozpracovanou přihlášku."));
  if (w_.rgOd.ItemIndex() == 0) list_.First();
  w_.rgOd.SetItemIndex(1);  // the next run goes on where this one stops
  PersonState.InternImportLevel = w_.rgAutoPotvrd.ItemIndex() == 0 ? 2 : 3;
  SetRunning(true);
  // An error that ends the walk is caught here, so the controls are released below and the result
  // is still reported.
  if (!list_.Empty()) Attempt([this] { Walk(); });
  SetRunning(false);
  PersonState.BulkImport = PersonState.BulkImportActive = false;

  // The place is remembered before the list is read again and restored only if that reading
  // succeeded.
  KeptPlace place(list_, "UIDENT");
  if (w_.OpenWebApplications()) place.Return();
  if (taken_ > 0) RefreshApplicantSelection();
  ShowMsg(QString("Celkem: %1, převedeno: %2").arg(processed_).arg(taken_));
  WriteProtocol();
}

static TForm* ImportWindow() { return FindForm("FImportWucha"); }

static void ShowWebApplicationImport(TComponent*) {
  if (TForm* open = ImportWindow(); open && open->Visible()) return open->BringToFront();
  delete ImportWindow();  // it was made for the role and the filter of that time
  auto window = std::make_unique<TFImportWucha>();
  if (!window->OpenWebApplications()) return;
  // From here on the window outlives this function, and the handlers refer to it; the next opening
  // deletes it. When the list cannot be opened, the return above destroys it at once.
  TFImportWucha& w = *window.release();
  w.bImport.OnClick = [&w](TComponent*) { Import(w).Run(); };
  // The application in progress is finished; the run ends before the next one.
  w.bPrerusitImp.OnClick = [&w](TComponent*) { w.bPrerusitImp.SetEnabled(false); };
  w.Show();
}

static const ApplicantPicture picture("FImportWucha", [](TFUchazec&) {
  ShowWebApplicationImport(nullptr);
  return ImportWindow();
});

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MHromNacteniWucha.OnClick = ShowWebApplicationImport;
  PersonHost.ShowImportWindow = [](bool inFront) {
    if (TForm* window = ImportWindow(); window && window->Visible() && inFront) window->BringToFront();
  };
});
