// One run of the dispatcher, one letter of it, and what a document code says about both. For dispatcher/ only.
#pragma once
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/letters/options/letter_file.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/letters/options/print_dialog.h"

struct LetterRun;
struct Letter;

enum LetterTrait {
  kRegistered = 1,      // the records service numbers it and gets its PDF
  kOncePerRequest = 2,  // a dispatched one bars another only for the same request
  kOncePerReview = 4,   // any dispatched document of the same request bars it
  kOneVersion = 8,      // no Czech version follows the English one
  kGoesOn = 16,         // a bulk run passes a letter that failed
  kUnsigned = 32,       // the dialog has no signature band
  kTemplateIfAny = 64,  // the faculty's template, where there is one, takes the place of the layout
  kWithoutPdfBand = 128,
  kWithoutPrinter = 256,
  kWithoutPrintBand = 512,
  kFinePage = 1024,
  kOwnPage = 2048,  // a bulk run asks for the values of the dialog's page for each person
  kRecord = 4096,   // of something that happened: a later one never takes its place
};

struct LetterCode {
  LetterKind Kind = LetterKind::Template;
  int Traits = 0;
  HandlerRule Handler = HandlerRule::Referent;
  QString Title = {};  // of the dialog
  QString Word = {};   // with which the records service lists it

  // Sets the dialog's defaults. An Error refuses the run with its text.
  std::function<void(LetterRun& run)> Prepare = {};
  // In a bulk run: the requests of the person, each of which gets a letter.
  std::function<QStringList(const LetterPerson& person)> Requests = {};
  // Fills in what differs from person to person, or throws LetterRefused.
  std::function<void(Letter& letter)> Check = {};
  // Draws one copy in one language. Unset, and not from a template: this program has no such letter.
  std::function<void(const Letter& letter, const LetterInputs& inputs)> Layout = {};
  std::function<void(const Letter& letter)> Stored = {};
  // What was typed for the letter, and its row keeps as the note: the day or the defects that it names.
  std::function<QString(const LetterOptions& options)> Typed = {};

  bool Has(int traits) const { return (Traits & traits) != 0; }
  bool FromTemplate() const { return Kind == LetterKind::Template; }
};
using LetterCodes = std::map<QString, LetterCode>;
LetterCodes StudentLetterCodes();
LetterCodes ApplicantLetterCodes();
LetterCodes AppealLetterCodes();
void RememberLetterValues(const QString& code, const LetterOptions& options);  // as defaults of later runs

struct LetterRun {
  const LetterRequest& Request;
  Dataset& List;
  LetterCode Code;
  LetterDialog Dialog = {};
  LetterOptions Options = {};  // as the dialog left them; a letter changes only its own copy
  int TemplateId = 0;          // that applies to the person for whom the dialog was shown
  QString Stamp = {};
  std::map<bool, QImage> Logos = {};  // Czech and English
  QSet<QString> Dead = {};            // persons, in a bulk run
  QStringList Faults = {};
  int StoredCount = 0;
  int KeptDays = 0;  // decisions on fees whose day was set before, so that the typed one does not count
  std::optional<bool> DecidesAgain = {};        // a scholarship of a former month, a contract …; asked once a run
  std::optional<bool> DecidesEarly = {};        // on the fee of an academic year that has not begun; so, too
  std::optional<bool> DecidesPrice = {};        // on a fee that is not the one of the price list; so, too
  std::optional<bool> RenewsOld = {};           // a decision on a fee that has waited for months; so, too
  std::optional<bool> EndsWithoutFailing = {};  // the study of whom was called for another reason; so, too
  WaitingAnswers Waiting = {};

  LetterPerson Person() const { return LetterPerson::AsItIsNow(List); }
  bool Preview() const { return Options.Action == LetterAction::Preview; }
  bool Collects() const { return Options.Bulk || Request.Series; }  // failures are listed, not shown one by one
};

struct Letter {
  LetterRun& Run;
  const LetterPerson Person = Run.Person();
  const QString Ident = Person["IDENT"];
  LetterOptions Options = Run.Options;
  QString Code = Run.Request.Code;  // a doctoral decision chooses its variant for each person
  QString RequestId = Run.Request.RequestId, RecordId = Run.Request.RecordId, FeeId = Run.Request.Fee.Id;
  QString Note = Ident;  // tells the delivery rows of one person and code apart
  QString ReferenceNumber = Run.Request.ReferenceNumber;
  bool Numbered = false;  // by the records service
  int RowId = 0;          // in DORUCOVANI
  bool Saved = false;     // with its document
  int Copy = 1;           // that is being drawn; 2 is the counterpart

  QString Label() const { return Ident + " - " + Person["PRIJMENI"] + " " + Person["JMENO"] + " "; }
};

struct LetterRefused {    // the person gets no letter, and a bulk run goes on
  QString Why = {};       // stands behind the person's label
  QString Message = {};   // of a single run; empty = the label and the reason
  bool OfDialog = false;  // the dialog lacks a value, so that all letters of the run would be refused
};

// letter_delivery_row.cpp
bool MayCreateAgain(const Letter& letter);
void FindLetterDeliveryRow(Letter& letter);  // and its reference number, which it has registered when there is none
bool WaitsAsFile(const Letter& letter);      // the same letter, once its row has been looked for
struct LetterFiles {
  QString Main = {}, Second = {};  // without any, only the row is written
  bool AsTheyAre = false;          // else they are made fit for the archive
};
void SaveLetterDeliveryRow(Letter& letter, const LetterFiles& files);
void NumberNewLetter(Letter& letter);  // makes its row and has it registered
void HandLetterToRecordsService(const Letter& letter);
void RequirePersonFile(const LetterPerson& person);  // in the records service, where the person is to have one

// letter_production.cpp, web_letters.cpp. They throw what fails; an Abort has been told.
void TryLetter(Letter& letter);  // lays it out and keeps nothing
void ProduceLetter(Letter& letter);
void ProduceWebLetter(Letter& letter);
const QImage& LetterLogo(const Letter& letter, bool english);  // of the user's faculty; is read once a run
QString LetterFileName(const Letter& letter, const QString& ending);
