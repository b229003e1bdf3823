// Enrolment sheets from the web application: of the current study, or of all listed ones, singly or joined in one PDF.
#include <QFile>

#include "common/sql/statements.h"
#include "domain/codelists/document_option_dialog.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/rules/study_codes.h"
#include "domain/services/web_application/web_prints.h"
#include "programs/student/prints/print_menu.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"
#include "shell/text_list_window.h"

namespace {

constexpr int kEnrolmentSheet = 16;

// A student who comes back from an interruption this year enrols on another sheet.
QString SheetVariant(Dataset& study) {
  // The first match decides: a study of kind O, P or U gets "czv" even when it is interrupted, and
  // the history is read only if neither test applies.
  if (IsOneOf(study["SDRUH"].AsLetter(), "OPU")) return "czv";
  if (study["SSTAV"].AsLetter() == 'P') return "prer";
  QString state, year;
  // Replays the history from the oldest change. State and year are overwritten separately and only
  // by filled values, so each ends as the last one known: the changes (P, 2024) and (null, 2025)
  // leave P and 2025, which gives "prer" for a study whose SSKR is 2025.
  for (Dataset& change : Rows(R"(
         select HPODTYP, HSKR from PLATNA_HISTORIE
          where HTAB = 'S' and HTYP = 'S' and HIDENT = :STUDY
          order by HDATUM, HID)",
                              { { "STUDY", study["SIDENT"].AsInt() } })) {
    if (!change["HPODTYP"].IsNull()) state = change["HPODTYP"].Text();
    if (!change["HSKR"].IsNull()) year = change["HSKR"].Text();
  }
  return state.startsWith('P') && year == study["SSKR"].Text() ? "prer" : "stud";
}

// Prints sheets for one study or many and keeps what they share: the chosen folder, the answer
// about the first year and the joined document. Print is called for each study, then SaveJoined
// once if the sheets are to be joined.
class SheetRun {
 public:
  SheetRun(bool bulk, const QString& joinedFile) : bulk_(bulk), joinedFile_(joinedFile) {}
  void Print(Dataset& listed);  // Abort: the user has cancelled a question
  void SaveJoined();

  QStringList Lines;  // whose sheet was not printed, and why

 private:
  QString PartOfYear(Dataset& study);
  void Join(const QString& file, const QString& who);

  const bool bulk_;
  const QString joinedFile_;
  const bool firstYearsToo_ = SameCode(Settings().FirstYearSheetFaculty, CurrentFaculty);
  // No value means not asked yet; an empty text means asked without a choice. The question
  // therefore comes at most once in a run.
  std::optional<QString> part_;
  QString folder_;
  PdfKit joined_;
};

QString SheetRun::PartOfYear(Dataset& study) {
  // SNROC takes precedence over SROC when it is filled.
  const int year = study[study["SNROC"].IsNull() ? "SROC" : "SNROC"].AsInt();
  if (!firstYearsToo_ || study["SDRUH"].Text() != "B" || year != 1) return {};
  if (!part_) {
    const QString line = ShowTextList({ .Lines = { "1Z - 1. ročník zimní semestr", "1L - 1. ročník letní semestr" },
                                        .Caption = "Zápisový list do ročníku",
                                        .Width = 300,
                                        .Height = 350 });
    // The line "1Z - 1. ročník zimní semestr" is cut to "1Z", and the address gets "&roc=1Z".
    part_ = line.left(2).trimmed();
  }
  return part_->isEmpty() ? QString() : "&roc=" + *part_;
}

void SheetRun::Join(const QString& file, const QString& who) {
  try {
    CopyPdfPages(file, joined_);
  } catch (const Error& error) {
    // A file that can't be joined is noted and the run goes on. The single file is removed below
    // in either case, because it was made only for joining.
    Lines << who + " - " + error.Text;
  }
  QFile::remove(file);
}

void SheetRun::Print(Dataset& listed) {
  QueryRows study = Rows("select SIDENT, SDRUH, SSTAV, SSKR, SROC, SNROC from STUDIUM where SIDENT = :ID",
                         { { "ID", listed["SIDENT"].AsInt() } });
  const QString who = KeyAndName(listed);
  if (IsEnded(study["SSTAV"].AsLetter())) {
    if (!bulk_) RefuseCommand("Není co tisknout.");
    Lines << who + " - studium zanechal/absolvoval";
    return;
  }
  // Applies where the faculty has no first-year sheets: a degree study with SROC 1 is noted, one
  // with SROC 2 goes on.
  if (bulk_ && !firstYearsToo_ && IsDegreeStudy(study["SDRUH"].AsLetter()) && study["SROC"].AsInt() <= 1) {
    Lines << who + " - 1. ročník matričního studia";
    return;
  }
  // Also catches a study that is no longer in STUDIUM.
  if (study["SDRUH"].IsNull()) {
    Lines << who;
    return;
  }

  const QString variant = SheetVariant(study);
  QStringList errors;
  // In a bulk run errors are collected for the final report, since messages would halt it at each
  // study. A single print shows them at once.
  WebPrint print{ .Record = listed,
                  .Document = kEnrolmentSheet,
                  .Params = "&sident=" + study["SIDENT"].Text() + "&kod=" + variant +
                            (variant == "stud" ? PartOfYear(study) : QString()),
                  .Name = "zapisovy_list",
                  .Folder = folder_,
                  .ToWorkFolder = !joinedFile_.isEmpty(),
                  .ShowMessages = !bulk_,
                  .Errors = bulk_ ? &errors : nullptr,
                  .SequenceNo = 1 };
  const bool printed = PrintDocumentViaWeb(print);
  if (!printed && print.FileName.isEmpty()) throw Abort();  // no folder was chosen
  // Kept even when this print failed, so that the folder is given to the next one.
  folder_ = print.Folder;
  if (!printed) {
    Lines << (QStringList{ who } + errors).join(" - ");
    return;
  }
  // A sheet that wasn't generated now is noted, but its file is still joined below.
  if (!print.Generated) Lines << who + " - " + BuildPdfExistsMessage(kEnrolmentSheet, false, false);
  if (!joinedFile_.isEmpty()) Join(print.FileName, who);
}

void SheetRun::SaveJoined() {
  // If no page was ever joined, no file is written.
  if (!joined_.IsOpen()) return;
  try {
    joined_.SaveToFile(joinedFile_);
  } catch (const Error& error) {
    RefuseCommand("Chyba vytvoření výsledného PDF dokumentu: " + error.Text);
  }
}

void PrintAllSheets(TFStudent& f) {
  const std::optional<QStringList> answers = AskOptions(2, { "1" }, "Hromadný tisk zápisových listů");
  if (!answers) return;
  // Two kinds of nothing are told apart: an empty name means that sheets stay single, no value
  // means that the user left the file dialog and nothing is printed.
  std::optional<QString> joinedFile = QString();
  if (answers->contains("1"))
    joinedFile = ChooseSaveFile({ .DefaultExt = "pdf", .Filter = kPdfFilter, .FileName = "zapisove_listy.pdf" });
  if (!joinedFile) return;

  SheetRun run(true, *joinedFile);
  TFPokrok::The().StartAtOnce("Hromadný tisk zápisových listů");
  // A fault in one study doesn't stop the others; it is added to the report. Abort from Print does
  // end the walk.
  const WalkEnd end = WalkInProgressWindow(
      f.QStudVyber, { .Key = "SIDENT", .StopAtFault = false, .InTransaction = false, .Name = KeyAndName },
      [&run](Dataset& listed) { run.Print(listed); });
  // Called after an interrupted walk too, so the sheets joined up to then are kept.
  run.SaveJoined();
  QString report = end.Why == WalkEnd::Finished ? "Hromadný tisk ukončen" : "Hromadný tisk byl přerušen";
  if (const QStringList lines = run.Lines + end.Faults; !lines.isEmpty())
    report += "\r\n\r\nPro následující studenty nebyl proveden tisk:\r\n" + lines.join("\r\n");
  ShowMsg(report, { .Alignment = Align::Left, .AsMemo = true });
}

void PrintSheets(TFStudent& f, bool bulk) {
  RequireWebPrints();
  RequireStudy("Není co tisknout.");
  if (bulk) {
    f.ShowListTab();
    return PrintAllSheets(f);
  }
  SheetRun(false, {}).Print(f.QStudVyber);
  // Only these two tabs need to be reloaded after the print, and only when one of them is open.
  if (f.SNotes.ActivePage() == &f.tsPriloha || f.SNotes.ActivePage() == &f.tsPisemnosti) f.MObnovaClick();
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MTisk1ZapisovyList.OnClick = [&f](TComponent*) { PrintSheets(f, false); };
  f.MHromTiskZL.OnClick = [&f](TComponent*) { PrintSheets(f, true); };
});
