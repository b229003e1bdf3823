/*
 * Finishes an application that is already stored. Completion copies the shared state, then creates
 * the file, completes the person, charges the fee, files the documents and sends the e-mails. The
 * file comes first, because its reference number is written to UCJ, which the fee and the
 * documents use. If a required file cannot be created, or the person window undoes the
 * application, the remaining steps are left out. Most steps run in an Attempt of their own, so
 * that a failure in one does not stop the next.
 */
#include "programs/applicant/record/new_application_followups.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/application_and_request_pdfs.h"
#include "domain/applicants/file_registration.h"
#include "domain/applicants/filing_documents.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/fees/admission_fee.h"
#include "domain/fees/application_fee_mail.h"
#include "domain/fees/fee_balance.h"
#include "domain/persons/application_comparison.h"
#include "domain/persons/person_mails.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/person_save.h"
#include "domain/rules/carried_over.h"
#include "domain/rules/identifiers.h"
#include "domain/rules/letter_texts.h"
#include "domain/rules/study_codes.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_registration.h"
#include "programs/applicant/record/new_application.h"
#include "programs/applicant/record/payment_notice.h"
#include "programs/applicant/record/web_application_take_over.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Reads the source from NewApplication, so the answer holds only for the application now being
// entered, not for an older row.
bool AwaitsFile(Dataset& application) {
  return IsSpslActiveApplicant() && (!application["UWEBID"].IsNull() || NewApplication.Source.FilingOffice);
}

// Needs the posted row with its final UIDENT and UCJ, as both are handed to the fee. Failures are
// not shown here but added to notes, which the caller displays.
void ChargeAdmissionFee(Dataset& application, QStringList& notes) {
  const QString faculty = application["UFAK"].Text();
  if (!KeepsAdmissionFees(faculty)) return;
  const QVariant birthNumber =
      Value("select ORODC from OSOBA where OIDENT = :ID", { { "ID", application["UOIDENT"].Value() } });
  const AdmissionFeeResult fee = GenerateAdmissionFee(application, { .UIdent = application["UIDENT"].AsInt(),
                                                                     .ReferenceNo = application["UCJ"].Text(),
                                                                     .BirthNo = birthNumber.toString(),
                                                                     .ShowErrors = false });
  // Success is recognised by the end of the outcome text: " - OK", or "(bez poplatku)" when there
  // is nothing to pay. Any other ending becomes a note.
  if (fee.Outcome.endsWith(" - OK") || fee.Outcome.endsWith("(bez poplatku)")) return;
  // The e-mail is promised only where the faculty sends such e-mails and the fee does not exist;
  // SendMails holds it back in the same situation.
  const bool awaited = GetFacultyParams(faculty).uchZaplMail && !HasAdmissionFee(application["UIDENT"].AsInt());
  notes << fee.Outcome + (awaited ? " E-mail, jak zaplatit, odejde uchazeči, až poplatky doplníte." : "");
}

namespace {
class Completion {
 public:
  void Run();

 private:
  QString Of(const char* column) { return row_[column].Text(); }
  // Only a positive answer means that the file is required; zero or less lets the application go
  // on without one.
  bool NeedsFile() { return IsSpisRequired({ .StudyType = Of("UDRUH"), .StartYear = Of("USKR").toInt() }) > 0; }
  bool CreateFile();
  void CompletePerson();
  void FileWebDocuments();
  void TakeFilingOfficeDocument();
  void MailDifferences();
  void SendMails();

  // Copies from the start of the completion: the person window may set NewApplication.Saved to 0
  // and EndApplicationEntry drops the document, while the later steps still need both.
  const int key_ = NewApplication.Saved;
  const ApplicationSource source_ = NewApplication.Source;
  // The person as he was before CompletePerson; SendMails compares these facts with the later
  // ones.
  const PersonFacts facts_ = PersonState.Facts;
  // Declared after key_, because the query uses it during construction.
  QueryRows row_ = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", key_ } });
};
}  // namespace

// Returns false only when a required file is lacking. If the file fails but is not required, the
// result is true and the application simply has no new number.
bool Completion::CreateFile() {
  ApplicationToRegister file = ApplicationToRegisterOf(row_);
  if (const auto& document = source_.FilingOffice)
    file.FilingOffice = { { document->Document.Value, QString::number(kSourceService) }, document->Barcode };
  bool filed = false;
  Attempt([&] {
    const QString number = CreateApplicantFile(file);
    if (number.isEmpty()) return;
    // The row was stored before its number existed, so UCJ is added by a separate update.
    Change("update PRIHLASKA set UCJ = :CJ, USPIS = 'O' where UIDENT = :ID", { { "CJ", number }, { "ID", key_ } },
           "Nepodařilo se opravit ČJ u nového uchazeče");
    // Later steps read UCJ from row_, which would otherwise still hold the old value.
    row_.Refresh();
    // Set last, so that an empty number or an error in any call above leaves it false.
    filed = true;
  });
  if (filed || !NeedsFile()) return true;
  ShowMsg("Nepodařilo se založit spis pro UIDENT = " + Of("UIDENT") +
          ", akce bude přerušena. Doporučujeme smazat přihlášku a akci zopakovat.");
  return false;
}

void Completion::CompletePerson() {
  const int person = row_["UOIDENT"].AsInt();
  // An edit of the person that was put off during the entry is made up for now. The user can give
  // the person up there, which is why Run tests Saved again afterwards.
  if (PersonState.EditDeferred) {
    UkazOsoba({ .Mode = PersonMode::Again, .Id = Of("UOIDENT") });
  } else if (UsesPersonRegistry) {
    DoplnTituly(Value("select OID_OSOBA from OSOBA where OIDENT = :ID", { { "ID", person } }).toInt());
  }
  // Saved is tested because the window above may have undone the application; a bulk import is not
  // held up by this reminder.
  if (NewApplication.Saved && !source_.BulkImport && AtUniversity() && IsDegreeStudy(Of("UDRUH")) &&
      IsBirthCountryMissing(person))
    ShowMsg("V osobních údajích není vyplněn Stát narození. Doplňte jej, je-li znám.");
}

void Completion::FileWebDocuments() {
  // In a bulk import neither the PDF nor the attachments are prepared here; only the call below is
  // made.
  if (!source_.BulkImport) {
    FileApplicationPdf(row_, Of("UCJ"));
    GatherAttachmentsUnderForm(key_);
  }
  FileDocumentToApplicantFile(
      { .Application = Of("UIDENT"), .WebId = Of("UWEBID"), .Year = Of("USKR"), .AskOnFailure = true });
}

// Run calls this only with a filing office document and a non-empty UCJ, under which the files are
// attached.
void Completion::TakeFilingOfficeDocument() {
  const FilingOfficeApplication& document = *source_.FilingOffice;
  const AttachedFiles attached = AttachFilingOfficeFiles(
      { .Files = document.Files, .Cj = Of("UCJ"), .Application = Of("UIDENT"), .Year = Of("USKR"), .Type = "PRIHL" });
  // Only the newly created attachments get the identifiers of the source document, which tie each
  // row in UPPRILOHA to it.
  for (const QString& attachment : attached.NewIds) {
    Change("update UPPRILOHA set UPSPSLPODID = :DOC, UPSPSLPODZDROJ = :SOURCE, UPSPSLPID = :BARCODE where UPPID = :ID",
           { { "DOC", document.Document.Value },
             { "SOURCE", document.Document.Source },
             { "BARCODE", document.Barcode },
             { "ID", attachment } },
           "Nepodařilo se upravit tabulku UPPRILOHA");
  }
  if (!attached.Ok) ShowMsg("Nepodařilo se zpracovat PDF přihlášku.\r\n" + attached.Errors);
  if (const SpslAnswer answer = RequestDocumentForwarding("PODATELNA", document.Document); !answer)
    ShowMsg("Nepodařilo se odstranit záznam z podatelny.\r\n" + answer.ErrorText);
}

// An employee's or a student's basic data are not taken from an application; he is asked to prove the change.
void Completion::MailDifferences() {
  QStringList names, englishNames;
  for (const ItemNotTakenOver& item : ItemsNotTakenOver) {
    // Differences that the applicant cannot prove are left out; if no others remain, no e-mail is
    // sent.
    if (!item.Provable) continue;
    names << Quoted(item.Name);
    englishNames << Quoted(item.EnglishName);
  }
  if (names.isEmpty()) return;
  const auto described = [this](bool english) {
    return GetStudyDescription({ .Record = key_, .OfApplication = true, .English = english });
  };
  const bool sent = SendMailNG({ .Application = "prijimacky",
                                 .Template = "nesoulad_osobnich_udaju",
                                 .Faculty = CurrentFaculty,
                                 .Tags = { { "<id_prihl>", Of("UWEBID") },
                                           { "<os_udaje>", names.join(", ") },
                                           { "<os_udaje_en>", englishNames.join(", ") },
                                           { "<popis_studia>", described(false) },
                                           { "<popis_studia_en>", described(true) } },
                                 .Persons = { Of("UOIDENT") },
                                 .Mails = { Of("UMAIL") },
                                 .Applications = { Of("UIDENT") },
                                 .WebApplications = { Of("UWEBID") } });
  if (!sent) ShowMsg("Odeslání e-mailu uchazeči (nesoulad os. údajů ve web. přihlášce) se nezdařilo.");
  if (sent && IsDebugSession) ShowMsg("LADĚNÍ: Byl odeslán e-mail \"nesoulad_osobnich_udaju\".");
}

void Completion::SendMails() {
  // The exchange empties the shared value while reading it, so the same data box is not reported
  // again with the next application.
  if (const QString dataBox = std::exchange(PersonState.KeptDataBoxId, {}); !dataBox.isEmpty())
    EmailChybnaDS(row_, Of("UIDENT"), dataBox);
  // Protection counts if it held either before or after CompletePerson, as the person may have
  // been changed in between.
  if (IsFeatureOn(Feature::DifferenceMails) && (facts_.Protected() || PersonState.Facts.Protected())) MailDifferences();
  if (!GetFacultyParams(Of("UFAK")).uchZaplMail) return;
  row_.Refresh();  // the fee may have been found paid
  // With true for a new application the result is Paid, Free or Registered, never None.
  const ApplicationFee news = DruhMailuPlatby(Of("UPLATBA"), true);
  // How to pay a fee that could not be made, nobody can tell him yet.
  if (news == ApplicationFee::Registered && KeepsAdmissionFees(Of("UFAK")) && !HasAdmissionFee(key_)) return;
  SendApplicationFeeMail(news, key_);
}

void Completion::Run() {
  // Both are settled before the first step, and CreateFile may refresh the row afterwards.
  const bool awaited = AwaitsFile(row_), fromWeb = !Of("UWEBID").isEmpty();
  NewApplication.FileFailed = awaited && !CreateFile();
  // Without its required file the application gets no fee, no documents and no e-mails; CreateFile
  // has already advised the user to delete it.
  if (NewApplication.FileFailed) return;
  Attempt([this] { CompletePerson(); });
  if (!NewApplication.Saved) return;  // the user gave the person up, and the application with him
  if (fromWeb && IsFeatureOn(Feature::SpecificNeeds))
    LinkSpecificNeeds(CarriedOver::FromWebApplication, row_["UOIDENT"].AsInt());
  if (awaited) {
    Attempt([this] {
      QStringList notes;
      // Charged only after CreateFile, so that the fee carries the new reference number.
      ChargeAdmissionFee(row_, notes);
      if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
    });
    if (fromWeb && NeedsFile()) Attempt([this] { FileWebDocuments(); });
  }
  // Tests UCJ and not awaited, because the document can be attached wherever the application has a
  // number, even one it had before.
  if (source_.FilingOffice && !Of("UCJ").isEmpty()) Attempt([this] { TakeFilingOfficeDocument(); });
  // Comes last, since the e-mails depend on the fee and on the person as the steps above left
  // them.
  SendMails();
}

// Of many that are taken over, nobody would know which one lacks its fee, and its applicant the e-mail about it.
void CompleteNewApplication() {
  // Kept for the message below, because Run may end with NewApplication.Saved at 0.
  const int saved = NewApplication.Saved;
  // Completion is built inside the Attempt, as its constructor already queries the database.
  Attempt([] { Completion().Run(); });
  // A message is needed only when the connection was lost; after a failed file the user has been
  // told already.
  if (MainSession().Connected() || NewApplication.FileFailed) return;
  ShowMsg(QString("Přihláška ID %1 je uložena, ale spojení s databází se přerušilo dřív, než byla dokončena."
                  " Zkontrolujte u ní spis, poplatek, přílohy a e-mail, nebo ji smažte a převezměte znovu.")
              .arg(saved));
}
