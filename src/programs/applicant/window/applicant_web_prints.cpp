// The two documents of applications that the web application makes: enrolment sheets, and cover sheets with protocols.
#include <QFile>
#include <QFileInfo>

#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/file_commands.h"
#include "domain/codelists/document_option_dialog.h"
#include "domain/documents/output/external_generator.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/services/web_application/web_prints.h"
#include "platform/one_of.h"
#include "programs/applicant/admission/folder_print_choice.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

// Numbers by which the web application tells the two documents apart. The sheet's number also goes
// to BuildPdfExistsMessage, so both uses have to stay the same.
static constexpr int kCoverSheet = 10, kEnrolmentSheet = 15;

static std::optional<QString> ChoosePdf(const QString& name) {
  return ChooseSaveFile({ .DefaultExt = "pdf", .Filter = "PDF|*.pdf|Všechny soubory|*.*", .FileName = name });
}

// ---- enrolment sheets

static const QString kWhereToSpecialise = "(záložka \"Informace\", položka \"Obor pro zápis\")";

// Decides from the row first and asks the database only when the codes fit: USTUPR of at least 6
// characters and UNOBOR1 of at least 16 ending in "0000". A code ending in "0001" thus gives false
// without a query. Otherwise the answer is true when the query finds a row, that is when
// UOBORZAPIS is empty and FDOPARAM has SPLATI empty or NEPOVSPEC filled.
static bool LacksSpecialisation(Dataset& row) {
  const QString field = row["UNOBOR1"].Text();
  if (row["USTUPR"].Text().size() < 6 || field.size() < 16 || !field.endsWith("0000")) return false;
  return !Value(R"(
    select 1 from PRIHLASKA join FDOPARAM on FID = UFID
     where UIDENT = :ID and UOBORZAPIS is null and (SPLATI is null or NEPOVSPEC is not null))",
                { { "ID", row["UIDENT"].Value() } })
              .isNull();
}

// Holds what the single and the bulk print share; each caller then sets the rest, OpenFile in one,
// Errors and the folder in the other. A UDRUH beginning with O, P or U adds "&kod=czv" to the
// parameters.
static WebPrint SheetOf(Dataset& row, const QString& language) {
  const bool course = IsOneOf(row["UDRUH"].Text().left(1), "OPU");
  return { .Record = row,
           .Document = kEnrolmentSheet,
           .Params = "&uident=" + row["UIDENT"].Text() + (course ? "&kod=czv" : ""),
           .Language = language,
           .Name = "zapisovy_list",
           .ToWorkFolder = true,
           .ShowMessages = false };
}

static void RequireWebApplication() {
  if (WebAppUrl.isEmpty()) throw Error("V Parametrech není nadefinována cesta k webu Tevor, není možné tisknout.");
}

static void PrintEnrolmentSheet(TFUchazec& f) {
  RequireWebApplication();
  if (LacksSpecialisation(f.QUchaVyber)) {
    // The tab has to be changed before the message, because the focus goes to a field that lies on
    // it.
    f.NastavActivePage(f.TSInfo);
    ShowMsgAndFocus(f.EditUOborZapis, "Nelze tisknout.\r\nNejprve vyplňte specializaci\r\n" + kWhereToSpecialise);
    return;
  }
  const std::optional<QStringList> options = AskOptions(2, { "0" }, "Tisk zápisového listu");
  if (!options) return;
  // Taken only after the dialog has been answered, and released on every way out of the function.
  const MainWindowLock lock;
  WebPrint print = SheetOf(f.QUchaVyber, options->value(0));
  print.OpenFile = true;
  if (!PrintDocumentViaWeb(print)) return;
  if (const QString old = BuildPdfExistsMessage(kEnrolmentSheet, print.Generated, true); !old.isEmpty()) ShowMsg(old);
}

static void PrintEnrolmentSheets(TFUchazec& f) {
  RequireWebApplication();
  f.ShowListTab();
  const QString caption = "Hromadný tisk zápisových listů";
  const std::optional<QStringList> options = AskOptions(2, { "1" }, caption);
  if (!options) return;
  const bool oneFile = options->value(1) == "1";
  // Separate files need no target, so they get a filled optional with an empty name. Only a
  // cancelled save dialog leaves it without a value and ends the command.
  const std::optional<QString> target = oneFile ? ChoosePdf("zapisove_listy.pdf") : QString();
  if (!target) return;

  PdfKit joined;
  const auto printSheet = [&](Dataset& row, QStringList& report) {
    // With an empty reason the line is made without the separator, as happens when the print fails
    // but leaves no text in errors.
    const auto note = [&](const QString& why) { report << ApplicantLine(row, why, why.isEmpty() ? "" : " - "); };
    if (row["USPIS"].Text() == "U") return note("uzavřený spis");
    if (LacksSpecialisation(row)) return note("nevyplněná specializace " + kWhereToSpecialise);
    QStringList errors;
    WebPrint print = SheetOf(row, options->value(0));
    print.Errors = &errors;
    print.ToWorkFolder = oneFile;
    print.Folder = WorkDir;
    if (!PrintDocumentViaWeb(print)) return note(errors.join(' '));
    // This note has no return after it, so the sheet just made is still joined to the common file.
    if (const QString old = BuildPdfExistsMessage(kEnrolmentSheet, print.Generated, false); !old.isEmpty()) note(old);
    if (!oneFile) return;
    // From here on the single sheet is only an intermediate file; the guard removes it even when
    // copying its pages throws.
    const auto remove = qScopeGuard([&] { QFile::remove(print.FileName); });
    CopyPdfPages(print.FileName, joined);
  };
  const QStringList report = ForApplicantFiles(f.QUchaVyber, true, caption, printSheet);
  try {
    // When no sheet was joined, nothing is written. This also covers separate files: CopyPdfPages
    // never runs for them, so the empty target name is not used.
    if (joined.IsOpen() && joined.GetPageCount() > 0) joined.SaveToFile(*target);
  } catch (const Error& error) {
    throw Error("Chyba vytvoření výsledného PDF dokumentu: " + error.Text);
  }
  ShowMsg("Hromadný tisk ukončen" +
          (report.isEmpty() ? "" : "\r\n\r\nPro následující uchazeče nebyl proveden tisk:\r\n" + report.join("\r\n")));
}

// ---- cover sheets

static void MarkCoverSheetsPrinted(const QStringList& applications) {
  // The nvl is needed because in SQL a comparison with null is not true, and rows with an empty
  // UTISKPRIHL would be left out. The list must not be empty, since "in ()" is not valid SQL; the
  // caller skips empty batches before it gets here.
  Change(R"(
    update PRIHLASKA set UTISKPRIHL = 'A'
     where nvl(UTISKPRIHL, '-') <> 'A' and )" +
         OpenFileCondition() + " and UIDENT in (" + applications.join(", ") + ")");
}

static void PrintCoverSheets(TFUchazec& f, bool ofAll) {
  constexpr int kInOneFile = 50;
  if (WebAppUrl.isEmpty()) throw Error("Nelze tisknout - v Parametrech není nadefinována cesta k webu Tevor.");
  if (ofAll && !AskYesNo("Chcete dávkově vytisknout všem vyfiltrovaným uchazečům \"košilky\" / protokoly", true))
    return;
  if (ofAll) f.ShowListTab();
  const std::optional<FolderPrintChoice> choice = AskFolderPrintChoice(ofAll);
  if (!choice) return;
  // Language 1 asks for English, 0 and 2 for Czech, and 2 also sets DuplicateCopy.
  WebPrint print{ .Record = f.QUchaVyber,
                  .Document = kCoverSheet,
                  .Language = choice->Language == 1 ? "ENG" : "CZE",
                  .Name = choice->NameBase,
                  .ShowMessages = !ofAll,
                  .Bulk = ofAll,
                  .DuplicateCopy = choice->Language == 2 };
  if (ofAll) {
    // Language is the index into the three suffixes, so it must stay within 0 to 2; a new choice
    // needs its suffix here as well.
    const auto file = ChoosePdf(print.Name + QStringList{ "_cze", "_eng", "_dvoj" }[choice->Language] + ".pdf");
    if (!file) return;
    // The chosen path is split in two: "C:/tisk/protokoly_cze.pdf" gives the folder "C:/tisk" and
    // the name "protokoly_cze". The extension is dropped.
    print.SaveFolder = QFileInfo(*file).path();
    print.Name = QFileInfo(*file).completeBaseName();
  }

  const MainWindowLock lock;
  const QStringList applications = ofAll ? ListFieldValues(f.QUchaVyber, "UIDENT") : QStringList{ f.CurrentKey() };
  bool printed = true;
  // Each turn is one request to the web application. With 120 applications the batches start at 0,
  // 50 and 100 and hold 50, 50 and 20, as mid() stops at the end of the list. The first failed
  // print ends the loop.
  for (qsizetype from = 0; printed && from < applications.size(); from += kInOneFile) {
    QStringList batch = applications.mid(from, kInOneFile);
    const QStringList seen = KeysInReachOfRole(batch.join(',')).split(',');  // the list may be hours old
    // Keys are compared as whole texts. If none is in reach, split() gives a single empty text,
    // nothing matches and the batch becomes empty.
    batch.removeIf([&](const QString& application) { return !seen.contains(application); });
    // Skipped before the sequence number is raised, so an empty batch leaves no gap in the
    // numbering.
    if (batch.isEmpty()) continue;
    // The join repeats the name of the parameter: applications 101 and 102 become
    // "&uident[]=101&uident[]=102".
    print.Params = "?skr=" + f.Listed("USKR") + choice->Params + "&uident[]=" + batch.join("&uident[]=");
    ++print.SequenceNo;
    printed = PrintDocumentViaWeb(print);
    // Marked right after the batch's own print, so the earlier batches keep their mark when a
    // later one fails.
    if (printed && choice->CoverSheet) Attempt([&] { MarkCoverSheetsPrinted(batch); });
  }
  if (ofAll) ShowMsg(printed ? "Tisk do PDF úspěšně dokončen." : "Tisk do PDF dokončen, vyskytly se chyby.");
}

static const ApplicantCommands commands([](TFUchazec& window) {
  window.MTisk1ZapisovehoListu.OnClick = Refreshing(PrintEnrolmentSheet, "Není co tisknout.");
  window.MHromTiskZL.OnClick = Refreshing(PrintEnrolmentSheets, "Není co tisknout.");
  window.MTisk1PrihlProt.OnClick = Refreshing([](TFUchazec& f) { PrintCoverSheets(f, false); }, "Není co tisknout");
  window.MHromTiskPrihlProt.OnClick = Refreshing([](TFUchazec& f) { PrintCoverSheets(f, true); }, "Není co tisknout");
});
