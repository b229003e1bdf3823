// A letter that the web application makes from a text template: fetched, signed, stored, and tied to what it decides.
#include <QFile>

#include "common/private_folder.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/signing/pdf_signer.h"
#include "domain/letters/dispatcher/letter_run.h"
#include "domain/letters/options/template_letter_options.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static void Fetch(const Letter& letter, TemplateCopy copy, const QString& file) {
  LetterOptions options = letter.Options;
  options.Template.ReferenceNumber = letter.ReferenceNumber;
  options.Template.RequestId = letter.RequestId;
  options.Template.RecordId = letter.Code == "ROZS12" || letter.Code == "ROZSPHD" ? QString() : letter.RecordId;
  // Asks for a copy without a seal when the signing mode is another one and the code list has
  // PECETENI "A" for this document.
  const bool noSeal = SigningMode != kSeal && GetCodeListColumn("TPISEMNOSTI", letter.Code, "PECETENI") == "A";
  if (RequestWebLetterPdf(options, { letter.Ident, copy, noSeal, file })) return;
  if (letter.Code == "2_SLPO") throw Error("Nepodařilo se připravit potvrzení o doložení přílohy");
  throw Abort();
}

// A seal is the web application's work.
static void FetchSigned(const Letter& letter, TemplateCopy copy, const QString& file) {
  Fetch(letter, copy, file);
  const LetterOptions& options = letter.Options;
  // With neither a key file nor a token there is nothing to sign with, and the PDF stays as it was
  // fetched.
  if (options.KeyFile.isEmpty() && TokenSlot == kNoToken) return;
  const SignedPdf result = SignPdfFile({ .FileName = file,
                                         .SignatureFile = options.KeyFile,
                                         .Password = options.KeyPassword,
                                         .English = options.English });
  if (result.OutFile.isEmpty()) throw RunBroken("Chyba podepisování: " + result.Error);
  // QFile::rename does not overwrite, so the unsigned file has to go first. Afterwards the signed
  // one bears the name that the caller passed and goes on using.
  if (!QFile::remove(file) || !QFile::rename(result.OutFile, file)) throw Error("Chyba podepisování: " + file);
}

static void LinkDecided(const Letter& letter) {
  static const QSet<int> answersRequest = { 6, 7, 8, 11, 12, 13, 17, 26, 27 };
  // toInt makes 0 of an empty or unreadable text. Type 0 fits none of the types below, and record
  // 0 is kept out of the last branch, where the number becomes part of a column name and so cannot
  // be bound: record 2 sets UPROT2.
  const int type = letter.Options.Template.Type.toInt(), record = letter.RecordId.toInt();
  // Only the first branch that fits runs, so a doctoral decision is linked here whatever its type
  // is.
  if (type == 16 || type == 18 || IsDoctoralDecision(letter.Code))
    LinkDoctoralLetter({ .Id = letter.RowId,
                         .Study = letter.Ident,
                         .Decision = letter.RecordId,
                         .Request = letter.RequestId,
                         .ReferenceNumber = letter.ReferenceNumber });
  else if (answersRequest.contains(type))
    Change("update SPREZKUMY set DPROVEDENI = sysdate where ID = :ID", { { "ID", letter.RequestId } });
  else if (type == 4)
    Change("update STIP set IDROZH = :LETTER where STIPID = :ID", { { "LETTER", letter.RowId }, { "ID", record } });
  else if (type == 24 && record > 0 && letter.Run.List.FindField("UIDENT"))
    Change(QString("update PRIHLASKA set UPROT%1 = :LETTER where UIDENT = :ID").arg(record),
           { { "LETTER", letter.RowId }, { "ID", letter.Ident } });
}

// The number comes first, because Fetch sends it with the request. The transaction opens only when
// the files are fetched and signed, so it is not held open while the web application or the
// signing is waited for.
void ProduceWebLetter(Letter& letter) {
  if (letter.Code == "2_SLPO") {  // is handed to the student and not kept
    const QString file = DocumentsDir + LetterFileName(letter, {});
    Fetch(letter, TemplateCopy::Single, file);
    ShowMsg("PDF bylo úspěšně uloženo.\r\n" + file);
    return;
  }
  if (letter.Numbered && !letter.RowId) NumberNewLetter(letter);
  const bool two =
      letter.Options.Counterpart && GetCodeListColumn("TISKTYP", letter.Options.Template.Type, "STEJNOPIS") == "A";
  // With two copies the original is fetched and signed by itself and stored as the second file,
  // while the counterpart is the main one. Otherwise the single copy is the main one.
  const WorkFile original(LetterFileName(letter, "_1")), sent(LetterFileName(letter, {}));
  if (two) FetchSigned(letter, TemplateCopy::Original, original.Path);
  FetchSigned(letter, two ? TemplateCopy::Counterpart : TemplateCopy::Single, sent.Path);
  // The letter's row and the record that refers to it change together, so that no decision points
  // to a letter that was not stored.
  DbTransaction together;
  SaveLetterDeliveryRow(letter, { .Main = sent.Path, .Second = two ? original.Path : QString(), .AsTheyAre = true });
  LinkDecided(letter);
  together.Commit();
}
