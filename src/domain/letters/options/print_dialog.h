// The dialog that asks how a letter is made: language, signature, PDF options, the letter's own values, and whether for
// the whole list. The dispatcher, cancellations of documents and printed decisions call it.
//
//   LetterOptions options;
//   if (ShowLetterPrintDialog({ .Kind = LetterKind::Cancellation, .Code = "STORNO", .Ident = study }, options)) …
#pragma once
#include "domain/letters/options/letter_options.h"

struct LetterDialog {
  LetterKind Kind = LetterKind::Plain;
  QString Code = {};  // of the document
  QString Caption = {};
  QString Ident = {};       // of the study or application; empty = the current row of the list
  Dataset* List = nullptr;  // null = DocumentActionList
  // What "Dle parametru" and "Referent" stand for. Unset: the faculty's parameter and the record's referent.
  std::optional<QString> Handler = {}, Referent = {};
  bool ShowSignature = true, ShowPrinter = true, ShowPrintOptions = true, ShowPdfOptions = true, ShowPdfButton = true;
  bool ShowDocButton = false;
  bool OfRectorate = false;  // the rector signs, and not the dean of the person's faculty
  bool AllowPreview = true, AllowEnglish = true;
  bool AllowPdf = true;    // for this one record; a bulk run may still make them
  bool ForceBulk = false;  // where the kind offers the whole list at all
  // Only the page of the kind is shown: for what a letter of a run says of its own person.
  bool OnlyPage = false;
  // Shows the letter while the dialog stays with all that was typed. Unset: the preview ends the dialog.
  std::function<void(const LetterOptions& options)> Preview = {};
  // Returns why a PDF cannot be made as the dialog says, or nothing. It is shown, and the dialog stays.
  std::function<QString(const LetterOptions& options)> Hindrance = {};
};
// `options` brings the defaults and takes the choices. False: cancelled, and it is as it was.
bool ShowLetterPrintDialog(const LetterDialog& dialog, LetterOptions& options);

// The applicant program, while its appeal window has an appeal loaded: that row of UPREZKUM. Else it gives null.
inline std::function<Dataset*()> OpenAppeal;
