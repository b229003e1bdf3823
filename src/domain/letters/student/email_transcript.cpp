/*
 * Turns an e-mail from a dataset into a PDF in the private folder and opens it. The head comes
 * first, then the fields, whose height decides where the body begins; a body that overflows
 * continues on duplicates of the first page. The steps share the document's Default style: a font
 * or alignment set in one of them stays in force for the boxes added later, so their order
 * matters.
 */
#include "domain/letters/student/email_transcript.h"

#include <QRegularExpression>

#include "common/private_folder.h"
#include "common/program_kind.h"
#include "common/text/text_functions.h"
#include "domain/documents/pdf/text_layout.h"
#include "platform/data/dataset.h"
#include "platform/desktop/open_file.h"
#include "shell/message_window.h"

static constexpr int kLeft = 1000, kWidth = 19000, kBottom = 28700;

// Breaks the words that no line of this width would hold, such as long addresses.
static QString WithFittingWords(TPDFDocument& document, const QString& text, int width) {
  // A word ends at a space or any control character, so line breaks and tabs are kept. Words under
  // 30 characters are left as they are.
  static const QRegularExpression longWord("[^\\x00- ]{30,}");
  QString result;
  qsizetype done = 0;
  for (const QRegularExpressionMatch& match : longWord.globalMatch(text)) {
    result += text.mid(done, match.capturedStart() - done);
    done = match.capturedEnd();
    QString piece;
    for (const QChar character : match.capturedView()) {
      // The width of a W is held in reserve. A low surrogate is never parted from the half before
      // it, as a break there would destroy the character.
      if (!character.isLowSurrogate() && document.TextWidth(piece + character + 'W', document.Default.Font) > width)
        result += std::exchange(piece, {}) + ' ';
      piece += character;
    }
    result += piece;
  }
  return result + text.mid(done);
}

static TPDFBox& AddText(TPDFPage& page, const QRect& bounds, const QString& text) {
  TPDFBox& box = page.AddBox(bounds);
  // Words are measured in the default font, so the style must be set before the text is added.
  box.Story->SetText(WithFittingWords(page.Document, text, bounds.width() - box.MarginLeft - box.MarginRight));
  return box;
}

static void AddPageHead(TPDFPage& page) {
  PdfParagraphStyle& style = page.Document.Default;
  const QRect line(kLeft, 1000, kWidth, 700);
  style.Font = { .Family = "Segoe UI", .Size = 10, .Italic = true };
  AddText(page, line, "Opis e-mailové zprávy ze Tevor (tisk: " + FormatNow("dd.MM.yyyy HH:mm:ss") + ")");
  // Both texts lie in the same rectangle, one at its left and one at its right.
  style.Alignment = PdfTextAlignment::Right;
  AddText(page, line, "strana <PageNum> z <PageCount>");
  style.Alignment = PdfTextAlignment::Left;
  style.Font.Italic = false;
  page.AddBox({ kLeft, 1800, kWidth, 100 }).Brush = clBlack;
  // Only the boxes present now are marked, so the later pages repeat the head. The fields and the
  // body must therefore be added after this.
  for (TPDFBox& box : page.Boxes) box.DuplicateMode = PdfBoxDuplicate::CopyStory;
}

// Returns the top of what follows.
static int AddFields(TPDFPage& page, const EmailTranscript& transcript) {
  QStringList files;
  for (int row = 0; row < transcript.Files.Count(); ++row) {
    const Dataset::RowScope scope(transcript.Files, row);
    files << transcript.Files["FNAME"].Text();
  }
  Dataset& mail = transcript.Emails;
  const QString kind = WorksOnStudies() ? "studia" : WorksOnApplications() ? "přihlášky" : "";
  const std::pair<QString, QString> fields[] = {
    { "Od:", mail["OD"].Text() },
    { "Odesláno:", mail["DTPOSLANO"].Text() },
    { "Komu:", mail["KOMU"].Text() + " (ID " + kind + ": " + transcript.Ident + ")" },
    { "Předmět:", mail["SUBJECT"].Text() },
    { "Přílohy:", files.isEmpty() ? "---" : files.join(", ") },
  };
  int top = 2000;
  for (const auto& [label, value] : fields) {
    page.Document.Default.Font.Bold = true;
    AddText(page, { kLeft, top, 3000, 700 }, label);
    page.Document.Default.Font.Bold = false;
    TPDFBox& box = AddText(page, { 4000, top, 16000, 700 }, value.trimmed());
    // HasOverflow is known only after Compose, hence a new composition for each added 450. A value
    // needing two steps ends with a height of 700 + 900 = 1600. Growth stops at half of kBottom,
    // which leaves the body room on the first page.
    for (page.Document.Compose(); box.HasOverflow && box.Bounds.bottom() < kBottom / 2; page.Document.Compose())
      box.Bounds.setHeight(box.Bounds.height() + 450);
    top += box.Bounds.height();
  }
  // Five fields of 700 end at 5500, and 6300 with the gap, so a short heading puts the body at
  // 7000.
  return std::max(7000, top + 800);
}

static void AddBody(TPDFPage& first, int top, const QString& text) {
  TPDFDocument& document = first.Document;
  document.Default.Alignment = PdfTextAlignment::Justify;
  TPDFBox* body = &AddText(first, { kLeft, top, kWidth, kBottom - top }, text);
  for (document.Compose(); body->HasOverflow; document.Compose()) {
    // A box that took no text would be followed by others like it, and the loop would not end.
    // PrintEmailTranscript shows the error.
    if (body->Taken == 0) throw Error("Text se nevejde na stránku.");
    // The new box continues the same story and starts at 2000, just below the repeated rule, which
    // ends at 1900.
    body = &document.DuplicatePage(1)->AddBox({ kLeft, 2000, kWidth, kBottom - 2000 }, body->Story);
  }
}

void PrintEmailTranscript(const EmailTranscript& transcript) {
  if (!transcript.Emails.Active() || transcript.Emails.Empty()) {
    ShowMsg("Ve filtru není žádný e-mail, není co tisknout.");
    return;
  }
  try {
    TPDFDocument document;
    document.DefaultPen.reset();
    TPDFPage& page = document.AddPage();
    AddPageHead(page);
    const int top = AddFields(page, transcript);
    // The text comes from Body when the caller supplies one, otherwise from the row of the e-mail
    // itself.
    AddBody(page, top, (transcript.Body ? *transcript.Body : transcript.Emails)["TEXT"].Text());
    document.Render();
    const QString file = PrivateFileName("mail_tisk_" + transcript.Ident + ".pdf");
    document.SaveToFile(file);
    OpenDocument(file);
  } catch (const Error& error) {
    ShowMsg("chyba při ukládání PDF souboru s e-mailem: " + error.Text);
  }
}
