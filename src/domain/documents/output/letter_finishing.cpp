/*
 * Takes a letter laid out in memory to its end: pages may be swapped for an imported PDF, then the
 * letter is previewed, or written to a work file, signed or sealed, and stored with its delivery
 * row. ImportDecisionPdfs leads through these steps; MayStore decides beforehand whether a waiting
 * document may be replaced. The answers object carries the user's decisions from letter to letter,
 * and the second document of a letter relies on what the main one left there, so the main one has
 * to come first.
 */
#include "domain/documents/output/letter_finishing.h"

#include <QFile>

#include "common/private_folder.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/documents/signing/pdf_signer.h"
#include "domain/documents/signing/signature_stamp.h"
#include "domain/letters/print_page_state.h"
#include "domain/services/seal_service.h"
#include "shell/message_window.h"

// min() yields a row even when nothing matches; its null becomes 0. If several documents wait, the
// one with the lowest ID is taken.
int FindUnsentStoredDocument(const QString& documentType, const QString& ident) {
  return Value(QString(R"(
                 select min(d.ID) from DORUCOVANI d, DOCY y
                  where d.UIDENT = :IDENT and d.TYPSOUBORU = :KIND and d.ULOZISTEID is null and d.DATUMODESLANI is null
                    and y.DOCID = d.DOCYID and y.DOCUMENT is not null and %1 and %2)")
                   .arg(OwnDocuments("d"), NotCancelled("d")),
               { { "IDENT", ident }, { "KIND", documentType } })
      .toInt();
}

bool IsDocumentAlreadySent(const FinishedLetter& letter, bool& warnAgain) {
  // Types that may exist several times for one application are never held back as sent.
  if (IsMultiKodAllowed(AgendaLetter(), letter.DocType)) return false;
  // Also one without a reference number: where there is no records service, it is handed over in person.
  const bool sent = !Value(R"(
           select 1 from DORUCOVANI d
            where UIDENT = :IDENT and TYPSOUBORU = :KIND
              and (ULOZISTEID is not null or DATUMODESLANI is not null or )" +
                               PostedInFormerYear("d") + ") and " + NotCancelled("d"),
                           { { "IDENT", letter.Ident }, { "KIND", letter.DocType } })
                         .isNull();
  // Outside a bulk run, or once the user wants no more warnings, the result is returned without a
  // message.
  if (!sent || !letter.Bulk || !warnAgain) return sent;
  const int answer =
      ShowMessageDlgCz({ .Caption = "Info...",
                         .Text = "Tento typ dokument pro uchazeče " + letter.Surname + " " + letter.FirstName +
                                 " již nelze opětovně vygenerovat, protože dokument již byl odeslán. " +
                                 " Přejete si upozornit případně i na další shodný problém u jiného uchazeče?",
                         .Buttons = { mrYes, mrNo, mrCancel },
                         .Default = mrNo,
                         .CancelCaption = "&Přerušit" });
  if (answer == mrCancel) throw Abort();
  warnAgain = answer == mrYes;
  return true;
}

static QString PlainName(const FinishedLetter& letter) { return FilterChars(letter.FileName, 4, true); }

static bool HasKey(const FinishedLetter& letter) {
  return !letter.SignatureFile.isEmpty() || letter.TokenSlot != kNoToken;
}

// A seal needs no key from the user; any other mode needs a signature file or a token. The second
// document is never signed.
static bool IsToBeSigned(const FinishedLetter& letter) {
  return !letter.Unsigned && letter.Slot == DocumentSlot::Main && (SigningMode == kSeal || HasKey(letter));
}

static bool TakeImportedPages(PdfKit& document, const FinishedLetter& letter) {
  PdfKit imported;
  try {
    CopyPdfPages(letter.ImportedFile, imported);
  } catch (const Error& error) {
    ShowMsg("Chyba načtení importovaného PDF dokumentu: " + error.Text);
    return false;
  }
  // Replaced only after all pages were copied, so a failed import leaves the laid-out document as
  // it was.
  document = std::move(imported);
  // The imported pages took the place of the first page, so the signature text is put on it again.
  // A letter without a key gets none here, even if it is to be sealed.
  if (!letter.Preview && !letter.Unsigned && HasKey(letter)) {
    const PageSurface first = document.UpdatePage(0);
    SignatureOverlayText(first.Page, { .Scale = first.Text });
  }
  return true;
}

// Who replaces all letters that wait need not know that one of them was edited for its person, or signed since.
static bool MayReplace(std::optional<bool>& replaces, const QString& question, LetterRunAnswers& answers) {
  // Asked once and remembered for the run. A refusal leaves Answer untouched, so the run goes on;
  // consent sets mrYes for the second document, but must not weaken a "yes to all".
  if (!replaces) replaces = AskYesNo(question, true);
  if (*replaces && answers.Answer != mrYesToAll) answers.Answer = mrYes;
  return *replaces;
}

// Settles the answer for this letter, and returns whether it may be stored.
static bool MayStore(const FinishedLetter& letter, LetterRunAnswers& answers, LetterEnd& end) {
  if (letter.Slot == DocumentSlot::Second) {
    // The second document follows the answer for the main one. An answer for all does not tell
    // what became of this letter, so then the row decides: after "no to all" it is stored with
    // RowId 812, but not with 0.
    const bool forAll = answers.Answer == mrYesToAll || answers.Answer == mrNoToAll;
    return answers.Answer == mrYes || (forAll && letter.RowId != 0);
  }
  const int waiting = FindUnsentStoredDocument(letter.DocType, letter.Ident);
  const bool stored = waiting != 0, replacesAll = answers.Answer == mrYesToAll;
  // "No to all" protects only what is already stored; a letter with nothing waiting is still
  // saved.
  if (answers.Answer == mrNoToAll) return !stored;
  // The two questions below are for cases where one answer covers many letters. A single letter
  // gets its own question further down.
  const bool ofMany = stored && (letter.Bulk || answers.AskInBulk || replacesAll);
  if (ofMany &&
      !Value("select 1 from DORUCOVANI d where ID = :ID and " + CameAsFile("d"), { { "ID", waiting } }).isNull()) {
    return MayReplace(answers.ReplacesFiles,
                      "Některé písemnosti byly nahrány ze souboru a čekají na odeslání. Mají se nahradit i ty",
                      answers);
  }
  // Only an unsigned letter would lose a signature by replacing, so a signed one passes without
  // this question.
  if (ofMany && !IsToBeSigned(letter) && IsStoredSigned(waiting)) {
    return MayReplace(answers.ReplacesSigned,
                      "Některé písemnosti jsou už podepsané a čekají na odeslání. Mají se nahradit nepodepsanými",
                      answers);
  }
  if (replacesAll) return true;
  // The exchange runs only when a document is waiting. A letter with nothing to replace therefore
  // does not use up the one offer of answers for all.
  const bool forAll = (stored && std::exchange(answers.AskInBulk, false)) || letter.Bulk;
  if (!stored || letter.Overwrite) {
    // Also overwrites a "no" left by the previous letter, which would otherwise keep the second
    // document of this one from being stored.
    answers.Answer = mrYes;
  } else if (forAll) {
    answers.Answer = ShowMessageDlgCz(
        { .Caption = "Info",
          .Text = "Soubor \r" + PlainName(letter) + "\r" + "již byl uložen. Přejete si ho a všechny další nahradit?",
          .Icon = Symbol::Warning,
          .Buttons = { mrYes, mrNo, mrCancel, mrNoToAll, mrYesToAll },
          .Default = mrYes,
          .StayOnTop = true });
  } else {
    // Anything but a clear yes, such as closing the window, keeps the stored document.
    end.Declined = ShowMessageDlgCz({ .Caption = "Info",
                                      .Text = "Soubor \r" + PlainName(letter) + "\r" +
                                              "již byl V DB uložen. Přejete si ho nahradit?",
                                      .Default = mrNo }) != mrYes;
    answers.Answer = end.Declined ? mrNo : mrYes;
  }
  return answers.Answer == mrYes || answers.Answer == mrYesToAll;
}

static void WriteFile(PdfKit& document, const FinishedLetter& letter, const QString& path) {
  const bool isSigned = IsToBeSigned(letter);
  // Signing with a key writes the finished file itself, so nothing is saved beforehand.
  if (isSigned && SigningMode != kSeal) {
    return MPdfSigner().SignToFileEx(document, path,
                                     { .Slot = letter.TokenSlot,
                                       .SignatureFile = letter.SignatureFile,
                                       .Password = letter.SignaturePassword,
                                       .Appearance = CreateSignatureAppearance(document, false, SignerName) });
  }
  // The seal service works on a file, so the document is saved first and then sealed in place. A
  // refused seal throws, and the caller then never reaches Store with the unsealed file.
  document.SaveToFile(path);
  if (!isSigned) return;
  if (const SealAnswer sealed = SealPdf(path, path); !sealed) throw Error(sealed.Message);
}

static int Store(const FinishedLetter& letter, const QString& path) {
  Query application;
  // Without a row of the application, PersonRow stays null. The query is declared before the
  // delivery that points to it and lives until the save is done.
  const bool known =
      WorksOnApplications() &&
      OpenPersonRow(letter.Ident.toInt(), PickTableHavingIdent("NUCHA", "AUCHA", letter.Ident), application);
  DeliveryToSave delivery{ .Prefix = 'U',
                           .PersonRow = known ? &application : nullptr,
                           .DocType = letter.DocType,
                           .PdfFile = path,
                           .Slot = letter.Slot,
                           .RowId = letter.Slot == DocumentSlot::Second ? letter.RowId : 0,
                           .SignRef = letter.RefRef,
                           .SignDek = letter.RefDek,
                           .SignZas = letter.RefZas,
                           .SendMail = letter.SendMail,
                           .Combined = letter.Combined,
                           .PageCount = letter.PageCount,
                           .ImportFileName = PlainName(letter) };
  if (letter.DocType == "ROZH" || letter.DocType == "ROZHOD")
    delivery.PositiveDecision = letter.PositiveDecision ? "A" : "N";
  // Only when no signatory is named does the role choose the field: 99 fills SignRef, 15 and 16
  // fill SignZas, and any other number fills SignDek.
  if ((letter.RefRef + letter.RefDek + letter.RefZas).isEmpty()) {
    const int role = letter.RoleNumber;
    (role == 99                 ? delivery.SignRef
     : role == 15 || role == 16 ? delivery.SignZas
                                : delivery.SignDek) = letter.RoleReference;
  }
  return SaveDeliveryRecord(delivery).RowId;
}

LetterEnd ImportDecisionPdfs(MyInfoPDF& pdf, const FinishedLetter& letter, LetterRunAnswers& answers) {
  if (!pdf.lpdf || !pdf.lpdf->IsOpen()) return {};
  // Runs on every way out, also when Abort leaves the function. The comparison comes before the
  // reset, while the pointer still tells whether the global state refers to this document; if so,
  // that state is cleared so it does not outlive it.
  const auto close = qScopeGuard([&] {
    if (CurrentPdfInfo.lpdf == pdf.lpdf) {
      CurrentPdfInfo = {};
      PrintCanvas = nullptr;
    }
    pdf.lpdf->Close();
    pdf.lpdf.reset();
    pdf.Canvas = nullptr;
  });
  PdfKit& document = *pdf.lpdf;
  const bool main = letter.Slot == DocumentSlot::Main;
  // An import that cannot be read ends the run before anything is stored.
  if (main && QFile::exists(letter.ImportedFile) && !TakeImportedPages(document, letter)) return { .GoOn = false };
  if (letter.Preview) {
    // In a preview, Store decides whether the file is shown at all. Saved is then true although no
    // delivery row exists and RowId stays 0.
    if (!letter.Store) return {};
    const QString path = PrivateFileName("NHLD_" + PlainName(letter));
    document.SaveToFile(path);
    ViewPdfFile(path);
    return { .Saved = true };
  }

  LetterEnd end;
  // A sent document is skipped, but GoOn stays true, so the run continues with the next letter.
  if (main && IsDocumentAlreadySent(letter, answers.WarnAgain)) return end;
  if (letter.Store && MayStore(letter, answers, end)) {
    const WorkFile file(PlainName(letter));
    try {
      WriteFile(document, letter, file.Path);
      end.RowId = Store(letter, file.Path);
    } catch (const Error& error) {
      ShowMsg(error.Text);
    }
    end.Saved = end.RowId != 0;
    // A failure is recorded like a cancel, so GoOn below becomes false and the run ends. Declining
    // a replacement does not come this way.
    if (!end.Saved) answers.Answer = mrCancel;
  }
  end.GoOn = answers.Answer != mrCancel;
  return end;
}
