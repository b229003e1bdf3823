/*
 * Ties menu items of a window to commands on applicants' files and data boxes, and holds the
 * filing and question steps they share. Each command runs through RefreshingList, directly or by
 * AfterQuestion, so it needs a current record, and the list is read again even when the user
 * declines. Single commands work on the row where the list stands, bulk ones on the list as a
 * whole.
 */
#include "domain/agenda/applicant_file_menus.h"

#include "common/sql/statements.h"
#include "domain/agenda/list_commands.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/file_commands.h"
#include "domain/applicants/file_registration.h"
#include "domain/applicants/file_verification.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "domain/services/data_boxes/data_box_results_window.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

static Dataset& Listed() { return *HostMainWindow->List(); }

// The three texts fill the first members by position, so their order must match AttachmentFiling.
// The rest keep their defaults until a caller sets them.
AttachmentFiling AttachmentsOf(Dataset& application) {
  return { application["UIDENT"].Text(), application["UWEBID"].Text(), application["USKR"].Text() };
}

bool ConfirmLongRun(const QString& longRun, const QString& run) {
  constexpr int kManyRows = 100;
  const QString warning =
      QString("Hromadné %1 pro víc jak %2 uchazečů může být časově náročná akce. Přejete si pokračovat?");
  // With 100 rows only the second question is asked, with 101 both; declining the first skips the
  // second.
  if (Listed().Count() > kManyRows && !AskYesNo(warning.arg(longRun).arg(kManyRows))) return false;
  return AskYesNo("Skutečně si přejete spustit hromadné " + run + " pro uchazeče?");
}

// Question and work are copied, as the handler is called long after this has returned. Declining
// leaves only the inner function, so the list is still read again.
Event AfterQuestion(const QString& question, const std::function<void()>& work) {
  return RefreshingList([=] {
    if (!AskYesNo(question)) return;
    HostMainWindow->ShowListTab();
    work();
  });
}

// ---- filing

static bool IsFiled(int attachment) {
  // Asked from the database at each call, so the same check serves before filing and, afterwards,
  // to see whether it succeeded.
  return !Value("select UPSPSLCJ from UPPRILOHA where UPPID = :ID", { { "ID", attachment } }).isNull();
}

bool MayFileAttachment(int attachment) { return attachment != 0 && !IsFiled(attachment); }

void AllowFiling(TMenuItem& item, bool applies) {
  item.SetVisible(IsSpslActiveApplicant());
  // This can only take the permission away: an item once disabled stays so until the caller
  // enables it again before the next call.
  item.SetEnabled(item.Enabled() && applies);
}

// What is thrown here is shown by RefreshingList, which then reads the list again. The checks come
// before anything is filed.
static void FileSelectedAttachment(int attachment) {
  if (attachment == 0) throw Error("Není vybrána žádná příloha.");
  Dataset& application = Listed();
  if (!VerifyApplicantFileExists(application["UIDENT"].Text()))
    throw Error("Pro vybraného uchazeče se nepodařilo načíst spis ze SPSL. Akce bude přerušena.");
  if (!KeepsApplicantFile(application))
    throw Error("Vybraný uchazeč nemá povolený druh studia, příloha nebude zařazena do SPSL.");
  AttachmentFiling filing = AttachmentsOf(application);
  filing.Attachments << QString::number(attachment);
  filing.AskOnFailure = true;
  // An error in filing does not end the command; the message after it goes by the reference number
  // found in the database, not by the result of the call.
  Attempt([&] { FileDocumentToApplicantFile(filing); });
  ShowMsg(IsFiled(attachment) ? "Dokument byl úspěšně zařazen do spisu." : "Dokument se nepodařilo zařadit do spisu.");
}

static void FileAttachmentsOfList() {
  if (!AskYesNo(
          "Skutečně si přejete spustit hromadné zpracování nezařazených příloh do uchazečských spisů? Může se jednat o časově náročnější akci."))
    return;
  const QString caption = "Zpracování nezařazených příloh";
  const auto file = [](Dataset& application, QStringList& report) {
    if (IsApplicantFileElsewhere(application["USPIS"].Text()))
      throw Error("Přihláška je uzamčena pro úpravy, zpracování dokumentu do spisové služby není možné.");
    // Attachments stays empty and AskOnFailure at its default, unlike in FileSelectedAttachment,
    // which names one attachment.
    AttachmentFiling filing = AttachmentsOf(application);
    filing.Name = PersonNameOf(&application);
    const FiledAttachments filed = FileDocumentToApplicantFile(filing);
    // Added before the abort below, so that what was reported for this applicant is already in the
    // list of reports.
    report << filed.Report;
    if (filed.Unanswered) throw Abort();
  };
  ShowFilesReport(caption, ForApplicantFiles(Listed(), true, caption, file));
}

// ---- the menus

static void VerifyFilesOfList() {
  if (!ConfirmLongRun("zpracování spisové služby", "ověření spisu")) return;
  HostMainWindow->ShowListTab();
  VerifyApplicantFilesExist(Listed(), true);
}

static void ReopenFilesOfList() {
  HostMainWindow->ShowListTab();
  ReopenApplicantFiles(Listed(), true);
}

static void CheckDataBox() {
  // Held until the check returns; RefreshingList reads the list only after the lock has gone.
  const MainWindowLock lock;
  CheckDataBoxesBulk(false);
}

// The function `attachment` is copied and called at each click, so it gives the one selected then,
// not the one at the time of connecting.
void ConnectApplicantFileMenus(TForm& window, const std::function<int()>& attachment) {
  // The names must match those of the components exactly, with their mixed M and m: a name that is
  // not found is passed over without a message.
  const std::pair<const char*, ListCommand> commands[] = {
    { "MOvereniExistSpis", [] { VerifyApplicantFilesExist(Listed(), false); } },
    { "MOvereniExistSpisHrom", VerifyFilesOfList },
    { "MOtevreniUzavrenehoSpisuU", [] { ReopenApplicantFiles(Listed(), false); } },
    { "mOtevreniUzavrenehoSpisuUHrom", ReopenFilesOfList },
    { "MZaraditPrilohyDoSpisu", [attachment] { FileSelectedAttachment(attachment()); } },
    { "MZaraditPrilohyDoSpisuHrom", FileAttachmentsOfList },
    { "MZaraditPisemnostiDoSpisu", [] { FileUnfiledDocuments(Listed(), false); } },
    { "MZaraditPisemnostiDoSpisuHrom", [] { FileUnfiledDocuments(Listed(), true); } },
    { "mniZkontrolovatDS", CheckDataBox },
  };
  for (const auto& [name, command] : commands) ConnectCommand(window, name, RefreshingList(command));
  // AfterQuestion already wraps its work in RefreshingList; putting these into the table above
  // would read the list twice.
  ConnectCommand(
      window, "mniHromadnaVerifikaceDS",
      AfterQuestion("Skutečně si přejete zažádat o hromadnou verifikaci datových schránek pro vybrané uchazeče?",
                    [] { VerifyDataBoxesBulk(); }));
  ConnectCommand(
      window, "mniZobrazitblacklistdatovchschrnek",
      AfterQuestion("Skutečně si přejete zažádat o kontrolu datových schránek na black listu pro vybrané uchazeče?",
                    ShowDataBoxBlacklist));
}
