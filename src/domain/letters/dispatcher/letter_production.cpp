// A letter that the program lays out itself: its copies and languages, its signature or seal, and its preview.
#include "common/private_folder.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/signing/signature_stamp.h"
#include "domain/letters/dispatcher/letter_run.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/letters/engine/letter_wording.h"
#include "domain/letters/print_graphics.h"
#include "platform/data/session.h"
#include "shell/session_state.h"

// The stamp goes down to the millisecond, so repeated letters of one person and code get different
// names. The ending tells apart what is made in the same moment: ProduceLetter passes none for the
// first copy and "_2" for the counterpart.
QString LetterFileName(const Letter& letter, const QString& ending) {
  return letter.Ident + "_" + letter.Code + "_" + FormatNow("yyyyMMdd_HHmmsszzz") + ending + ".PDF";
}

// Loads a logo when a language is first asked for and keeps it in the run. The returned reference
// stays good while other entries are added, because a std::map doesn't move its elements.
const QImage& LetterLogo(const Letter& letter, bool english) {
  const auto [logo, fresh] = letter.Run.Logos.try_emplace(english);
  if (fresh) {
    // A failed load is recognised by a change in the session's failure count, so it has to be read
    // before the picture is.
    const int failures = MainSession().Failures();
    logo->second = LoadReportPicture({ .Faculty = CurrentFaculty,
                                       .Type = "L",
                                       .Date = DateToText(DateOf(letter.Run.Options.Date)),
                                       .English = english });
    if (MainSession().Failures() != failures) {  // the next letter of the run tries again
      letter.Run.Logos.erase(logo);
      throw Error("Nepodařilo se načíst logo.");
    }
  }
  return logo->second;
}

// The counterpart, copy 2, gets neither the overlay nor the mark of a signed file, whatever the
// options say.
static bool IsSigned(const Letter& letter) { return letter.Copy == 1 && IsLetterSigned(letter.Options); }

// An English letter in a PDF is followed by its Czech version.
static void DrawCopy(const Letter& letter) {
  const LetterOptions& options = letter.Options;
  // An English PDF letter without kOneVersion goes through the loop twice: version 0 in English,
  // version 1 in Czech on a new page. A Czech letter, or any for the word processor, goes through
  // once.
  const bool both =
      options.English && options.Action != LetterAction::WordProcessor && !letter.Run.Code.Has(kOneVersion);
  for (int version = 0; version < (both ? 2 : 1); ++version) {
    const bool english = options.English && version == 0;
    if (version > 0) NewLetterPage();
    // Placed after the page break, and once for each version, as its text follows the language of
    // that version.
    if (IsSigned(letter))
      SignatureOverlayText(OutputCanvas(), { .English = english, .Scale = LetterState.Output.Fine ? 3.0 : 1.0 });
    try {
      letter.Run.Code.Layout(letter, { .Person = letter.Person,
                                       .Code = letter.Code,
                                       .English = english,
                                       .ReferenceNumber = letter.ReferenceNumber,
                                       .Signer = options.Signer,
                                       .Logo = LetterLogo(letter, english || letter.Code == "ZKPOTV"),
                                       .Stamp = letter.Run.Stamp });
    } catch (const LetterLacks& lacks) {
      // Becomes a refusal, so that a bulk run leaves out this person only. The Error below keeps
      // its kind and ends the run unless the code has kGoesOn.
      throw LetterRefused{ "- chybí: " + lacks.Values.join(", "), lacks.Text, lacks.OfDialog };
    } catch (const Error& error) {
      throw Error("Písemnost typu " + letter.Code + " - " + error.Text);
    }
  }
}

static void Open(const Letter& letter, LetterOutput output = {}) {
  output.Fine = letter.Run.Code.Has(kFinePage);
  output.Code = letter.Code;
  output.English = letter.Options.English;
  if (!CreateLetterPdf(output)) throw Abort();
}

void TryLetter(Letter& letter) {
  // The output is closed without being written; only the exceptions of the layout matter to the
  // caller.
  const auto close = qScopeGuard(CloseLetterOutput);
  Open(letter);
  DrawCopy(letter);
}

static int CopiesOf(const Letter& letter) { return letter.Options.Counterpart ? 2 : 1; }

// All copies in one document that is not stored.
static void DrawForScreen(Letter& letter, const LetterOutput& output) {
  Open(letter, output);
  for (letter.Copy = 1; letter.Copy <= CopiesOf(letter); ++letter.Copy) {
    if (letter.Copy > 1) NewLetterPage();
    DrawCopy(letter);
  }
}

static void WriteCopy(Letter& letter, int copy, const QString& file) {
  // Must be set before drawing, since IsSigned reads it both for the overlay and for the flag of
  // the file.
  letter.Copy = copy;
  Open(letter);
  DrawCopy(letter);
  WriteLetterFile(letter.Options, file, IsSigned(letter));
}

void ProduceLetter(Letter& letter) {
  const auto close = qScopeGuard(CloseLetterOutput);
  if (letter.Options.Action == LetterAction::WordProcessor) {
    DrawForScreen(letter, { .Target = LetterTarget::WordProcessor });
    return FinishLetterOutput();
  }
  if (letter.Run.Preview()) {
    DrawForScreen(letter, { .Watermark = "N Á H L E D" });
    const QString file = PrivateFileName(LetterFileName(letter, "NHL"));
    FinishLetterOutput(file);
    return ViewPdfFile(file);
  }
  if (letter.Numbered && !letter.RowId) {  // a trial first: a letter that cannot be made takes no number
    TryLetter(letter);
    // The number comes before the copies are written, because DrawCopy hands it to the layout.
    NumberNewLetter(letter);
  }
  // Both live until the end of the method, so the paths still hold when the delivery row is saved.
  const WorkFile original(LetterFileName(letter, {})), counterpart(LetterFileName(letter, "_2"));
  WriteCopy(letter, 1, original.Path);
  if (CopiesOf(letter) == 2) WriteCopy(letter, 2, counterpart.Path);
  SaveLetterDeliveryRow(letter, { original.Path, CopiesOf(letter) == 2 ? counterpart.Path : QString() });
}
