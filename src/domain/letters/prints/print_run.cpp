/*
 * Prints or stores labels, appeal decisions or table pages for the rows of a dataset.
 * RunReportPrint builds a PrintRun, whose Run opens one output, calls PrintRecord row by row and
 * leaves the closing message to Finish. Decisions stored as PDF take another path: no common
 * output is opened, StoreDecision handles each row, and Finish is skipped. The steps share the
 * global LetterState and the counters of PrintRun, so the output must be open before anything asks
 * for its target or its sheets.
 */
#include "domain/letters/prints/print_run.h"

#include <QDeadlineTimer>
#include <QThread>

#include "common/private_folder.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/letters/engine/letter_head_and_signature.h"
#include "domain/letters/prints/appeal_decision.h"
#include "domain/letters/prints/appeal_wording.h"
#include "domain/letters/prints/label_formats.h"
#include "domain/letters/prints/print_finish.h"
#include "domain/letters/prints/table_report.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Messages are processed between sleeps of 20 ms, so handlers of other events can run in the
// middle of a print run.
void WaitForPrinter(int milliseconds) {
  for (const QDeadlineTimer end(milliseconds); !end.hasExpired(); QThread::msleep(20)) ProcessMessages();
}

// In a bulk run the new text is put before those already kept, so the latest message stands first.
void TellOfPrint(const ReportPrint& print, const QString& text) {
  if (print.Bulk)
    print.Bulk->Messages = JoinFilled({ text.trimmed(), print.Bulk->Messages }, " ");
  else
    ShowMsg(text);
}

namespace {
class PrintRun {
 public:
  PrintRun(const ReportPrint& print, const PrintChoices& choices)
      : print_(print), choices_(choices), place_(choices.FirstLabel) {}
  PrintOutcome Run(const std::function<bool(int)>& goOn);

 private:
  // The pauses are in milliseconds. The limit of 20 counts exemplars, not appeals: ten appeals in
  // two exemplars use it up.
  static constexpr int kSheetPause = 3500, kDecisionPause = 2900, kDecisionsWithoutPause = 20;

  bool IsDecision() const { return print_.Type == ReportType::Appeal || print_.Type == ReportType::InadmissibleAppeal; }
  bool Stores() const { return IsDecision() && print_.Output == ReportOutput::Pdf; }
  bool OnPrinter() const { return LetterState.Output.Target == LetterTarget::Printer; }
  std::vector<int> Exemplars() const;
  LetterOutput Output() const;
  void Pause(int milliseconds) const;
  void NextSheet();
  void PrintLabels();
  void PrintDecision();
  bool StoreDecision();
  int PrintExemplars(const std::vector<int>& exemplars, const QString& reference);
  bool PrintRecord();
  void Finish(bool interrupted);

  // Both are references, so the caller's objects must outlive the run.
  const ReportPrint& print_;
  const PrintChoices& choices_;
  // Taken once per run, so all its exemplars carry the same stamp.
  const QString stamp_ = GenerationTime();
  LabelPlace place_;
  int items_ = 0;          // labels, exemplars or pages
  // The output starts with a page ready for use. While this is false, the next item goes on that
  // page instead of asking for a new one.
  bool pageUsed_ = false;  // of the open output
  QString application_;    // names the file of a preview
};

// Exemplar 1 is the original and 2 the copy, in the order of printing. Labels use only the length
// of the list: one label for Original, two for the other choices.
std::vector<int> PrintRun::Exemplars() const {
  if (print_.SeparateExemplars && IsDecision()) return { 2, 1 };
  if (Stores()) {
    const bool byDataBox = RunningProgram == 'O' && !ColumnText(print_.Rows, "UDS").isEmpty();
    return byDataBox ? std::vector{ 1 } : std::vector{ 1, 2 };
  }
  if (choices_.Exemplars == PrintChoices::Original) return { 1 };
  // The copy can be printed alone only for decisions of these faculties. Elsewhere a choice of
  // Copy gives both exemplars, the same as Both.
  const bool oneAtATime = Settings().SeparateCopyFaculties.Contains(print_.Faculty) ||
                          SameCode(Settings().UniversityInstallation, print_.Faculty);
  return choices_.Exemplars == PrintChoices::Copy && IsDecision() && oneAtATime ? std::vector{ 2 }
                                                                                : std::vector{ 1, 2 };
}

LetterOutput PrintRun::Output() const {
  const QString watermark = "N Á H L E D";
  const bool landscape = print_.Type == ReportType::Table;
  if (print_.Output == ReportOutput::Document) return { .Target = LetterTarget::WordProcessor };
  // Pdf gets here only for labels and tables, which then go to the printer like Window; decisions
  // with Pdf are stored without calling this.
  if (print_.Output != ReportOutput::Preview)
    return { .Target = LetterTarget::Printer,
             .Landscape = landscape,
             .Watermark = IsDecision() ? watermark : QString() };
  // Target keeps its default here, while the preview of an inadmissible appeal falls through to
  // the ordinary preview below.
  if (print_.Type == ReportType::Appeal) return { .Fine = true, .Watermark = watermark };
  return { .Target = LetterTarget::Preview, .Landscape = landscape };
}

void PrintRun::Pause(int milliseconds) const {
  if (choices_.ProtectPrinter && OnPrinter()) PausePrinting(milliseconds);
}

void PrintRun::NextSheet() {
  // The first call only marks the ready page as used; later ones open a page and then give the
  // printer its pause.
  if (!std::exchange(pageUsed_, true)) return;
  NewLetterPage();
  Pause(kSheetPause);
}

void PrintRun::PrintLabels() {
  for (size_t count = Exemplars().size(); count > 0; --count, ++items_) {
    // Back at row 1, column 1 the previous sheet is full. The first label may start further down,
    // for instance in row 3, and still takes the ready page.
    if (!pageUsed_ || (place_.Row == 1 && place_.Column == 1)) NextSheet();
    BeginLetter({ .LetterFontName = "Arial" });
    if (print_.Type == ReportType::AddressLabels)
      PrintAddressLabel(print_.Rows, place_, choices_.Label);
    else
      PrintIdentLabel(print_.Rows, place_);
    // The place wraps by columns, then by rows. With 3 columns and 8 rows, column 3 of row 8 gives
    // 3 % 3 + 1 = 1 and 8 % 8 + 1 = 1, so the next label opens a sheet.
    place_.Column = place_.Column % CurrentLabelFormat.Columns + 1;
    if (place_.Column == 1) place_.Row = place_.Row % CurrentLabelFormat.Rows + 1;
  }
}

// Returns the pages of the original, with the blank one behind it.
int PrintRun::PrintExemplars(const std::vector<int>& exemplars, const QString& reference) {
  int pagesOfOriginal = 0;
  for (const int exemplar : exemplars) {
    if (std::exchange(pageUsed_, true)) {
      // In two-sided printing an odd count of sheets gets a blank page, so that the next exemplar
      // starts on a front side.
      if (choices_.EvenPages && LetterState.Sheets % 2 != 0) {
        NewLetterPage();
        // Adds one only if the original was already printed in this call, since only then is the
        // blank behind it. An original of 3 pages followed by the copy gives 4; a blank behind a
        // copy is not counted.
        pagesOfOriginal += pagesOfOriginal > 0;
      }
      NewLetterPage();
    }
    const int pages = PrintAppealDecision(print_.Rows, { .AgainstRector = print_.Type == ReportType::InadmissibleAppeal,
                                                         .Reference = reference,
                                                         .Exemplar = exemplar,
                                                         .PrintReferentName = print_.PrintReferentName,
                                                         .Draft = !Stores() && !OnPrinter(),
                                                         .Stamp = stamp_ });
    if (exemplar == 1) pagesOfOriginal += pages;
    // The count runs across records, so the pauses begin with the 21st exemplar of the run.
    if (++items_ > kDecisionsWithoutPause) Pause(kDecisionPause);
  }
  return pagesOfOriginal;
}

void PrintRun::PrintDecision() {
  Dataset& appeal = print_.Rows;
  // A skipped row leaves items_ unchanged, which makes PrintRecord report it as not printed.
  if (appeal["IRN"].AsFlag()) return;
  // Lacking inputs stop a decision only on the printer; a preview or a document is made in spite
  // of them.
  if (const QString lacking = CheckDecisionInputs(appeal); OnPrinter() && !lacking.isEmpty())
    return TellOfPrint(print_, lacking);
  application_ = ColumnText(appeal, "UIDENT");
  // The records service gives the number only to the final PDF.
  PrintExemplars(Exemplars(), IsNumberedByRecordsService(appeal) ? QString() : ColumnText(appeal, "CJ"));
}

// Every appeal is a document of its own, so no applicant's file gets another one's decision.
bool PrintRun::StoreDecision() {
  const std::vector<int> exemplars = Exemplars();
  return StoreAppealDecision(print_, exemplars, [this](const std::vector<int>& part, const QString& reference) {
    // Each part starts a new document. Without this reset its first exemplar would begin with a
    // page break, and perhaps a blank page, owed to the previous one.
    pageUsed_ = false;
    return PrintExemplars(part, reference);
  });
}

bool PrintRun::PrintRecord() {
  // Labels, pages and printed decisions show success by raising items_; a stored decision returns
  // its own result.
  const int before = items_;
  if (Stores()) return StoreDecision();
  if (IsDecision()) {
    PrintDecision();
  } else if (print_.Type == ReportType::Table) {
    NextSheet();
    PrintTablePage(print_.Rows, print_.TableTitles);
    ++items_;
  } else {
    PrintLabels();
  }
  return items_ > before;
}

void PrintRun::Finish(bool interrupted) {
  const LetterTarget target = LetterState.Output.Target;
  // Returns without finishing the output; the guard in Run then closes it.
  if (items_ == 0) return TellOfPrint(print_, "Není co tisknout");
  if (target == LetterTarget::Pdf) {
    const QString file = PrivateFileName(application_ + "_ROZHOD_" + FormatNow("yyyyMMdd_HHmmsszzz") + "NHL.PDF");
    FinishLetterOutput(file);
    return ViewPdfFile(file);
  }
  // PrintExemplars adds the blank page only before a following exemplar, so the last one gets its
  // own here.
  if (OnPrinter() && IsDecision() && choices_.EvenPages && LetterState.Sheets % 2 != 0) NewLetterPage();
  if (OnPrinter()) RequireWholeLetter();
  FinishLetterOutput();
  if (target == LetterTarget::Preview) return;
  if (interrupted && OnPrinter()) return TellOfPrint(print_, "Tisk byl přerušen.");
  const QString word = IsDecision() ? " rozhodnutí." : print_.Type == ReportType::Table ? " stránek." : " štítků.";
  // The number is that of items, not records: two appeals in two exemplars are reported as 4.
  if (!print_.Bulk) ShowMsg("Bylo vytištěno celkem " + QString::number(items_) + word);
}

PrintOutcome PrintRun::Run(const std::function<bool(int)>& goOn) {
  Dataset& rows = print_.Rows;
  // Closes the output on each way out, including an exception and the early return when it cannot
  // be opened.
  const auto close = qScopeGuard(CloseLetterOutput);
  if (!Stores() && !CreateLetterPdf(Output())) return {};
  const bool table = print_.Type == ReportType::Table;
  // The other choices start at the row where the caller left the cursor.
  if (choices_.Records == PrintChoices::All) rows.First();
  PrintOutcome outcome;
  // The first record is handled before the end is tested, so the caller must supply a current row.
  for (bool more = true; more;) {
    outcome.Records += PrintRecord();
    if (!table) rows.Next();  // a table's page walks the rows itself
    // Asked after the last record too, but a refusal there is no interruption. With three rows,
    // false after the second sets Interrupted with the cursor on the third; false after the third
    // leaves it unset.
    const bool wanted = goOn(outcome.Records);
    more = !rows.Eof() && choices_.Records != PrintChoices::Current;
    outcome.Interrupted = more && !wanted;
    more = more && wanted;
  }
  if (!Stores()) Finish(outcome.Interrupted);
  return outcome;
}
}  // namespace

PrintOutcome RunReportPrint(const ReportPrint& print, const PrintChoices& choices,
                            const std::function<bool(int)>& goOn) {
  return PrintRun(print, choices).Run(goOn);
}
