// The end of an applicant's letter that was laid out in memory: it is signed or sealed and stored with its delivery
// row, or only shown. The dispatchers of letters call it once for each letter.
#pragma once
#include "domain/documents/delivery/stored_documents.h"

struct MyInfoPDF;

struct FinishedLetter {
  QString FileName = {}, DocType = {};
  QString Ident = {}, FirstName = {}, Surname = {};  // of the application
  QString ImportedFile = {};                         // a PDF whose pages replace those of the letter
  bool Preview = false;                              // it is only shown
  bool Store = true;
  bool Overwrite = false;  // an undispatched document is replaced without a question
  bool Bulk = false;
  bool Unsigned = false;
  QString SignatureFile = {}, SignaturePassword = {};
  int TokenSlot = 1000;                    // 1000 = no token
  DocumentSlot Slot = DocumentSlot::Main;  // the second document is stored unsigned
  int RowId = 0;                           // which takes the second document
  bool PositiveDecision = false;
  QString SendMail = {}, PageCount = {}, Combined = {};
  QString RefRef = {}, RefDek = {}, RefZas = {};  // who signs; without them the role and its holder say it
  int RoleNumber = 0;
  QString RoleReference = {};
};

struct LetterRunAnswers {  // the caller keeps them from one letter of a run to the next
  int Answer = 0;          // to the question about replacing: a modal result; mrCancel also after a failure
  bool WarnAgain = true;   // about documents that were sent already
  bool AskInBulk = false;  // the next question offers the answers for all, also outside a bulk run
  // Each asked once: letters that were edited or signed elsewhere, and in a run without a signature those signed since.
  std::optional<bool> ReplacesFiles = {}, ReplacesSigned = {};
};
struct LetterEnd {
  bool GoOn = true;  // false: it failed or was cancelled, and the run ends
  bool Saved = false;
  bool Declined = false;  // the user keeps the stored document
  int RowId = 0;
};
// Closes the letter's document in any case. Abort: the user broke the run off.
LetterEnd ImportDecisionPdfs(MyInfoPDF& pdf, const FinishedLetter& letter, LetterRunAnswers& answers);

int FindUnsentStoredDocument(const QString& documentType, const QString& ident);  // its delivery row; 0 = none
// In a bulk run it warns, while the user wants it. Abort: the user broke the run off.
bool IsDocumentAlreadySent(const FinishedLetter& letter, bool& warnAgain);
