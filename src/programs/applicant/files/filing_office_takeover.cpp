// What the documents of the filing office become in the applicants' agenda: requests, appeals, new applications, and
// attachments of those that are there.
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/filters/quick_selection.h"
#include "domain/requests/incoming_documents_rules.h"
#include "domain/requests/request_saving.h"
#include "domain/requests/request_window.h"
#include "domain/services/filing_office/document_takeover.h"
#include "domain/services/filing_office/inbox_window.h"
#include "domain/services/records_service/document_registration.h"
#include "platform/one_of.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/new_application.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/faculty_parameters.h"
#include "shell/rights.h"

namespace {

// Turns documents of the filing office into records of the applicants' agenda. The table in
// AgendaOfApplicants gives each document type a function that takes it over and, for requests and
// appeals, another that finishes an interrupted takeover. For requests and appeals, the
// application is loaded into Owner, a row goes into UZADOSTI, its files are attached and
// LinkAttachments comes last. That order lets the finishing functions find, by the document's id
// and its missing attachments or links, what stopped half-way. KDO and DT in UZADOSTI keep two
// users from finishing the same row at once.
struct Owner {  // the chosen application
  QString Application = {}, WebId = {}, Year = {}, Kind = {}, File = {};
  bool AppealPassed = false;  // the rectorate has his appeal; what mends it belongs there, too
  // Empty and "X" both stand for no result, as DefaultIfEmpty in TakeAppeal shows.
  QString AppealResult = {};
  bool Admitted = false;
};

Owner OwnerOf(const InboxMatter& matter) {
  QueryRows row = Rows(
      "select UIDENT, UWEBID, USKR, UDRUH, USPIS, UPREZKUMPREDAN, UVPRPREZKUM, UPRIJAT from NUCHA where UIDENT = :ID",
      { { "ID", matter.Record } });
  if (row.Empty()) throw Error("Nepodařilo se vyhledat informace o uchazeči/uchazečce");
  // Filled by position: the values must keep the order of the members of Owner, as most of them
  // are texts and a swap would compile.
  return { row["UIDENT"].Text(), row["UWEBID"].Text(),           row["USKR"].Text(),        row["UDRUH"].Text(),
           row["USPIS"].Text(),  row["UPREZKUMPREDAN"].AsFlag(), row["UVPRPREZKUM"].Text(), row["UPRIJAT"].AsFlag() };
}

// Request goes into UZADOSTI.TYP, Attachment is the type of the attachments that the appeal gets.
struct AppealKind {
  const char *Request, *Attachment;
};
// Only kAppeal marks the application itself and is limited to one for each applicant;
// kAppealOfRequest goes through HoldBackAppealed instead.
constexpr AppealKind kAppeal{ "P", "ODVROZ" }, kAppealOfRequest{ "J", "ODVZAD" };

// The filing office is open to all; what becomes of its documents needs the right that its own command asks for.
void RequireRight(bool given) {
  if (!given) throw Error("Nemáte právo převzít dokument tohoto typu.");
}
// Guards the taking over of requests and appeals as well as the finishing of interrupted ones.
bool MayEnterRequests() { return CurrentRights.akPrichoziDok || CurrentRights.akUchPrezk != 0; }

// Removes the bare row. Call it only while the request has no attachments, or after deleting them
// as DropRequest does.
void DeleteRequestRow(int request) { Change("delete from UZADOSTI where ID = :ID", { { "ID", request } }); }

// ---- requests

// A request does not stay without the files that it came with.
void DropRequest(const Owner& owner, int request) {
  // Read before the deletion, since the row is gone by the time the answer is needed.
  const bool appeal = Value("select TYP from UZADOSTI where ID = :ID", { { "ID", request } }) == kAppeal.Request;
  DbTransaction together;
  // Files and request disappear in one transaction, so a failure between the two cannot leave a
  // request stripped of its files.
  Change("delete from UPPRILOHA where UPZADOST = :ID", { { "ID", request } });
  DeleteRequestRow(request);
  together.Commit();
  if (!appeal) return;
  // An appeal has also marked the application. Without this the application would stay marked as
  // appealed, with a day of receipt, though the request no longer exists.
  ChangeApplication(owner.Application.toInt(), [](Dataset& application) {
    application["UPREZKUM"].Set("N");
    application["UPDPRIJETI"].Clear();
  });
}

AttachedFiles AttachToRequest(const InboxDocument& document, const std::vector<FilingOfficeFile>& files,
                              const Owner& owner, int request) {
  // The request's own number takes precedence; the number of the incoming document serves only
  // while CJZ is empty.
  const QString reference = Value("select CJZ from UZADOSTI where ID = :ID", { { "ID", request } }).toString();
  // The key of the request is passed as a negative number, 512 as "-512", just as
  // RequestOrApplication gets it in AddEmptyAttachment.
  return AttachFilingOfficeFiles({ .Files = files,
                                   .Cj = reference.isEmpty() ? document.ReferenceNumber : reference,
                                   .Application = owner.Application,
                                   .Year = owner.Year,
                                   .RequestId = QString::number(-request) });
}

// On UZADOSTI: what a colleague is taking over at this moment is left to him.
QString LeftBehind() { return "(KDO = :WHO or DT < sysdate - interval '10' minute)"; }

// The names must match the placeholders in the conditions below; WHO belongs to LeftBehind.
QVariantMap OfDocument(const InboxDocument& document) {
  return { { "ID", document.Id.Value }, { "SOURCE", document.Id.Source }, { "WHO", CurrentUserId } };
}

void TakeRequest(InboxMatter& matter) {
  RequireRight(MayEnterRequests());
  const InboxDocument& document = matter.Document;
  const Owner owner = OwnerOf(matter);
  const QString failure = "Nepodařilo se zpracovat přílohy přiložené k žádosti. ";
  // A copy, because the paths of the fetched files are written into it while the document stays as
  // it came.
  std::vector<FilingOfficeFile> files = document.Files;
  for (FilingOfficeFile& file : files) {  // first of all, so that nobody types a request in vain
    const FetchedFile fetched = ExtractFilingOfficeFile(file.Id);
    if (fetched.Path.isEmpty()) throw Error(failure + fetched.ErrorText.simplified());
    file.Path = fetched.Path;
  }
  const int request = RecordRequest({ .Application = matter.Record,
                                      .Docked = false,
                                      .Reference = document.ReferenceNumber,
                                      .Received = document.Created.date().startOfDay(),
                                      .FilingOffice = document.Given() });
  // Nothing has been stored yet at this point, so there is nothing to take back.
  if (request < 1) throw Error("Nepodařilo se založit žádost");
  const AttachedFiles attached = AttachToRequest(document, files, owner, request);
  if (!attached.Ok) {
    // The request is removed with whatever files did get in, so the document can be taken over
    // again from the start.
    DropRequest(owner, request);
    throw Error(failure + attached.Errors.simplified());
  }
  LinkAttachments(document, attached.NewIds, request);
}

// Of a request whose takeover was interrupted: beside its own attachment it has none.
bool StoreMissingFiles(const InboxDocument& document) {
  // A document without files cannot lack any, so the answer comes before the right is even asked
  // for.
  if (document.Files.empty()) return false;
  RequireRight(MayEnterRequests());
  // LeftBehind admits a row of the current user at once and a colleague's only when its DT is over
  // ten minutes old. A row that he started at 10:00 is thus left alone until 10:10.
  const Where left(R"(SPSLPODID = :ID and SPSLPODZDROJ = :SOURCE
       and not exists (select 1 from UPPRILOHA where UPZADOST = UZADOSTI.ID and UPPID <> UPPARENT) and )" +
                       LeftBehind(),
                   OfDocument(document));
  return FinishInterrupted("UZADOSTI", left, [&](Dataset& begun) {
    const int request = begun["ID"].AsInt();
    const AttachedFiles attached =
        AttachToRequest(document, document.Files, OwnerOf({ document, begun["UIDENT"].AsInt() }), request);
    if (!attached.Ok) {
      // Only the files added by this attempt are deleted; the request stays. Having no further
      // attachment again, it still meets the condition above and can be finished later.
      for (const QString& id : attached.NewIds) Change("delete from UPPRILOHA where UPPID = :ID", { { "ID", id } });
      throw Error("Nepodařilo se zpracovat přílohy přiložené k žádosti. " + attached.Errors.simplified());
    }
    LinkAttachments(document, attached.NewIds, request);
  });
}

// ---- appeals

// An appeal that a colleague is taking over has no attachment yet: the records service may keep it for minutes.
void RequireFirstAppeal(const Owner& owner) {
  // max gives one row even when nothing matches, and null then means that the way is free. An
  // appeal blocks another if its main attachment is not cancelled, or if it has no attachment at
  // all and is under ten minutes old. An older row without attachments does not block.
  if (!Value(R"(
         select max(ID) from UZADOSTI z
          where UIDENT = :ID and TYP = 'P'
            and (exists (select 1 from UPPRILOHA where UPZADOST = z.ID and UPPID = UPPARENT and UPSTORNO is null)
                 or DT > sysdate - interval '10' minute and not exists (select 1 from UPPRILOHA where UPZADOST = z.ID)))",
             { { "ID", owner.Application } })
           .isNull())
    throw Error("Žádost není možné převzít, vybraný uchazeč už má žádost tohoto typu založenou");
}

// The application must be marked, or nobody would hand the appeal over to the rectorate.
void RequireAppealable(const Owner& owner) {
  // Checked before anything is stored, since CompleteAppeal has to change the application at the
  // end.
  if (IsApplicantFileElsewhere(owner.File))
    throw Error("Odvolání není možné převzít, spis uchazeče je uzavřený. Nejprve ho znovu otevřete.");
  const QString& application = owner.Application;
  bool supplementary = false;
  // Who has passed and did not bring his documents in time was refused, and may appeal.
  const bool admitted = owner.Admitted || IsOneOf(owner.AppealResult, "DPR");
  // The call also fills supplementary, so it must stand before the test of that flag. An admitted
  // applicant is refused only if his documents are delivered and not supplementary.
  if (admitted && ApplicantPodkladyDodany(application, &supplementary) && !supplementary)
    throw Error("V případě kladného rozhodnutí děkana nemůže být podáno odvolání");
  // An early answer for the user; InsertAppeal asks again once it holds the claim.
  RequireFirstAppeal(owner);
}

int InsertAppeal(const InboxDocument& document, const Owner& owner, const AppealKind& kind, const QDateTime& received) {
  DbTransaction together;
  ClaimFilingOfficeRecord(document.Id);  // nobody else writes a request until this one is stored
  // This compares pointers, not letters. It works because callers pass kAppeal or kAppealOfRequest
  // themselves; a kind built elsewhere with its own "P" need not be equal.
  const bool ofDecision = kind.Request == kAppeal.Request;
  // Repeated behind the claim, as a colleague may have stored an appeal since the check in
  // RequireAppealable.
  if (ofDecision) RequireFirstAppeal(owner);
  // CJZ stays out, which tells CompleteAppeal that the appeal is still to be registered. The
  // document's id, its source and VYSLEDEKZ "X" are what FinishAppeal searches by.
  const int request = InsertRow({ .Table = "UZADOSTI",
                                  .Values = { { "UIDENT", owner.Application },
                                              { "TYP", kind.Request },
                                              { "STAV", "0" },
                                              { "VYSLEDEKZ", "X" },
                                              { "PREDANO", ofDecision && owner.AppealPassed ? "A" : "N" },
                                              { "DZADOST", received },
                                              { "KDO", CurrentUserId },
                                              { "SPSLPODID", document.Id.Value },
                                              { "SPSLPODZDROJ", document.Id.Source },
                                              { "SPSLJID", document.Barcode } },
                                  .Expressions = { { "DT", "sysdate" } },
                                  .ReturningColumn = "ID" });
  if (request < 1) throw Error("Nepodařilo se založit žádost");
  // Committed before the records service is called: the claim is not held during a slow call, and
  // an interruption leaves a row that can be found.
  together.Commit();
  return request;
}

// The service gives the appeal its number. Without one it does not stay.
QString RegisterAppeal(const InboxDocument& document, const Owner& owner, const AppealKind& kind, int request) {
  RegisteredDocument registered;
  // If the service is not active or no file is required for this kind and year, registered stays
  // empty and the appeal ends below just as after a failed registration.
  if (IsSpslActiveApplicant() && IsSpisRequired({ .StudyType = owner.Kind, .StartYear = owner.Year.toInt() }) > 0) {
    constexpr int kRequestDocument = 6;
    registered = RegisterDocumentInSpsl(
        { .DocumentType = kind.Attachment,
          .Name = "U" + owner.Application + " - Žádost: " + GetCodeName("TZADOSTI", kind.Request),
          .SourcePrefix = "ZADOST",
          .Ident = owner.Application,
          .WebId = owner.WebId,
          .DeliveryId = request,
          .Incoming = true,
          .DocTypeKind = kRequestDocument,
          .Given = document.Given().first(5) });
  }
  if (registered.ReferenceNumber.isEmpty()) {
    // The bare row can go, because attachments are added only after the number is stored.
    DeleteRequestRow(request);
    throw Error("Nepodařilo se založit žádost. " + registered.ErrorText);
  }
  // Stored at once, so that a later attempt finds CJZ filled and does not register the same appeal
  // a second time.
  Change("update UZADOSTI set CJZ = :CJ, PREZKUM = 'A' where ID = :ID",
         { { "CJ", registered.ReferenceNumber }, { "ID", request } });
  return registered.ReferenceNumber;
}

// An appeal always has its main attachment, be it without a file. Returns its key.
QString AddEmptyAttachment(const Owner& owner, const AppealKind& kind, int request) {
  // The type is given and the box for "no file" is ticked, so the user is not asked for either.
  const InsertedAttachment added = InsertAttachment({ .OwnerKind = kAttachmentOfApplication,
                                                      .Owner = owner.Application.toInt(),
                                                      .Year = owner.Year,
                                                      .Type = kind.Attachment,
                                                      .AskType = false,
                                                      .NoFile = NoFileBox::AlwaysTicked,
                                                      .Caption = "Odvolání",
                                                      .RequestOrApplication = -request });
  if (!added)
    throw Error(
        "Nepodařilo se založit prázdnou přílohu k odvolání. Zkontrolujte data, případně odstraňte "
        "odvolání a zopakujte akci.");
  return QString::number(added.Id);
}

// Those of an earlier attempt, or now from the records service.
AttachedFiles AttachFiles(const InboxDocument& document, const Owner& owner, const QString& type, int request,
                          const QString& reference) {
  AttachedFiles attached;
  for (Dataset& row : Rows("select UPPID from UPPRILOHA where UPZADOST = :ID and UPSTORNO is null order by UPPID",
                           { { "ID", request } }))
    attached.NewIds << row["UPPID"].Text();
  if (!attached.NewIds.isEmpty()) {
    // Attachments from an earlier attempt are not topped up, which would bring some files in
    // twice. If 2 are stored and the document has 3 files, Ok is false and CompleteAppeal reports
    // it.
    attached.Ok = attached.NewIds.size() >= qsizetype(document.Files.size());
  } else if (!document.Files.empty()) {
    attached = AttachFilingOfficeFiles({ .Files = document.Files,
                                         .Cj = reference,
                                         .Application = owner.Application,
                                         .Year = owner.Year,
                                         .Type = type,
                                         .RequestId = QString::number(-request) });
  }
  // With neither stored attachments nor files in the document, NewIds is empty, and CompleteAppeal
  // adds the empty attachment.
  return attached;
}

// From its number to the mark of the application. The link of its attachments comes last: an appeal without one was
// interrupted.
void CompleteAppeal(const InboxDocument& document, const Owner& owner, const AppealKind& kind, int request) {
  // Runs for a fresh appeal and for an interrupted one alike, so the number and the attachments
  // are first looked up and made only where they are missing.
  const bool ofDecision = kind.Request == kAppeal.Request;
  QueryRows begun = Rows("select CJZ, DZADOST from UZADOSTI where ID = :ID", { { "ID", request } });
  const QDate received = begun["DZADOST"].AsDay();
  const QString reference =
      begun["CJZ"].IsNull() ? RegisterAppeal(document, owner, kind, request) : begun["CJZ"].Text();
  AttachedFiles attached = AttachFiles(document, owner, kind.Attachment, request, reference);
  // Troubles are gathered here and thrown at the very end. Throwing earlier would leave the appeal
  // without its link and the application without its mark.
  QString failure;
  if (!attached.Ok) {
    failure =
        "Nepodařilo se zpracovat přílohy přiložené k žádosti. Zkontrolujte data, případně odstraňte žádost a "
        "zopakujte akci. " +
        attached.Errors.simplified();
    // The exception to that: after a SOAP fault with nothing stored, an appeal of the kAppeal kind
    // is deleted before the application is touched, and the document can be taken over anew. The
    // other kind goes on with an empty attachment.
    if (ofDecision && attached.NewIds.isEmpty() && attached.Errors.contains("SOAP-ENV:")) {
      DeleteRequestRow(request);
      throw Error(failure);
    }
  }
  if (attached.NewIds.isEmpty()) {
    try {
      // The new key joins NewIds, so the empty attachment is linked to the document below like a
      // real one.
      attached.NewIds << AddEmptyAttachment(owner, kind, request);
      if (!attached.Ok)
        failure +=
            " K žádosti se nepovedlo stáhnout přílohu a tak byla automaticky doplněná prázdná příloha. Žádost je možné smazat a znovu stáhnout z podatelny, nebo jen dodatečně doplnit přílohu k této žádosti, pokud je na webu spisovky dostupná.";
    } catch (const Error& error) {  // the appeal stays all the same, and its application is marked
      failure = error.Text + ' ' + failure;
    }
  }
  if (ofDecision) {
    const bool marked = ChangeApplication(owner.Application.toInt(), [&](Dataset& application) {
      application["UPREZKUM"].Set("A");
      // It may mend a faulty appeal that still runs, whose day holds.
      const bool mends =
          DefaultIfEmpty(application["UVPRPREZKUM"].Text(), "X") == "X" && FirstAppealed(owner.Application) < received;
      // Say the first appeal came on 4 March and another on 10 March. While the result is "X" or
      // empty, the stored day stays; with a result such as "D", the new appeal counts and 10 March
      // is set. A missing day is filled in either case.
      if (!mends || application["UPDPRIJETI"].IsNull()) application["UPDPRIJETI"].Set(received);
    });
    if (!marked)
      failure +=
          " Spis uchazeče mezitím někdo uzavřel. Znovu ho otevřete, odvolání vraťte do podatelny a převezměte ho znovu.";
  } else {
    // For an appeal of the other kind the marks of the application stay as they are.
    HoldBackAppealed({ "d.UIDENT = :ID", { { "ID", owner.Application } } });
  }
  LinkAttachments(document, attached.NewIds, request);
  // The appeal is stored and linked by now; the exception only carries the collected messages to
  // the user.
  if (!failure.isEmpty()) throw Error(failure.trimmed());
}

void TakeAppeal(InboxMatter& matter, const AppealKind& kind) {
  RequireRight(MayEnterRequests());
  const InboxDocument& document = matter.Document;
  const Owner owner = OwnerOf(matter);
  if (kind.Request == kAppeal.Request) RequireAppealable(owner);
  // The server's clock stands in for a missing date, as the day of receipt decides which appeal
  // came first.
  const QDateTime received = document.Created.isValid() ? document.Created : GetServerDateTime();
  const int appeal = InsertAppeal(document, owner, kind, received);
  const HeldRow claim("UZADOSTI", appeal);  // else a colleague would finish it, too
  CompleteAppeal(document, owner, kind, appeal);
  // Reached only if CompleteAppeal did not throw, so this sentence does not follow a reported
  // failure.
  matter.Done = "Byla automaticky založena žádost typu \"" + GetCodeName("TZADOSTI", kind.Request) + "\". ";
  // With the result of a former one, nobody would hand the new appeal over. What the rectorate has published cannot be
  // changed here.
  const QString former = DefaultIfEmpty(owner.AppealResult, "X");
  // An empty result is read as "X", so the notice below appears just for applicants with an actual
  // earlier result.
  if (kind.Request == kAppeal.Request && former != "X") {
    QueryRows record = ValidAppeal(owner.Application);
    // Without a valid appeal record, the notice advises setting the result back here, as it does
    // for one that is not published.
    const bool byRectorate = !record.Empty() && record["UPZVEREJNIT"].AsFlag();
    matter.Done +=
        "V přihlášce zůstává výsledek předchozího odvolání " + Quoted(GetCodeName("VPRP", former)) +
        (byRectorate ? ", které rozhodl rektorát. O novém odvolání kontaktujte VESK. "
                     : ". Má-li se rozhodnout o novém, nastavte ho na " + Quoted(GetCodeName("VPRP", "X")) + ". ");
  }
}

// After a failure or the end of the program in the middle.
bool FinishAppeal(const InboxDocument& document, const AppealKind& kind) {
  RequireRight(MayEnterRequests());
  QVariantMap values = OfDocument(document);
  values["KIND"] = kind.Request;
  // Finds an appeal without a result and without any attachment linked to this document. Since the
  // link is the last step of CompleteAppeal, a finished appeal no longer matches.
  const Where left(R"(SPSLPODID = :ID and SPSLPODZDROJ = :SOURCE and TYP = :KIND and VYSLEDEKZ = 'X'
       and not exists (select 1 from UPPRILOHA where UPZADOST = UZADOSTI.ID and UPSPSLPODID = :ID) and )" +
                       LeftBehind(),
                   values);
  return FinishInterrupted("UZADOSTI", left, [&](Dataset& begun) {
    // The owner is read afresh, because the application may have changed since the first attempt.
    CompleteAppeal(document, OwnerOf({ document, begun["UIDENT"].AsInt() }), kind, begun["ID"].AsInt());
  });
}

// ---- new applications

void NarrowList(int application) {
  // Operates the quick selection as a user would: open it, choose UIDENT with "equals", type the
  // key and confirm. The window has to be shown first, and the confirmation must come before it is
  // closed.
  ShowQuickSelection(ApplicantQuickList());
  FiltryNoveRVyber->ChooseItem("UIDENT");
  FiltryNoveRVyber->rbJeRovna.SetChecked(true);
  FiltryNoveRVyber->edPolozkaShoda.SetText(QString::number(application));
  FiltryNoveRVyber->BtnOKClick(nullptr);
  FiltryNoveRVyber->Close();
}

void TakeApplication(InboxMatter& matter) {
  RequireRight(CurrentRights.MayInsert(tbNUCHA));
  const InboxDocument& document = matter.Document;
  // Looked up only when the document names a person; if he is not in OSOBA, max gives null and the
  // birth number stays empty.
  const QString birthNumber =
      document.PersonNumber.isEmpty()
          ? QString()
          : Value("select max(ORODC) from OSOBA where OIDOS = :ID", { { "ID", document.PersonNumber } }).toString();
  const bool begun = NovaPrihlaska({ .FilingOffice = FilingOfficeApplication{ .Document = document.Id,
                                                                              .Barcode = document.Barcode,
                                                                              .Received = document.Created.date(),
                                                                              .BirthNumber = birthNumber,
                                                                              .Sender = document.Sender,
                                                                              .Files = document.Files } });
  // The user fills in the application himself, so this waits for his save. Zero covers both a form
  // that was not opened and one that was not saved.
  const int application = begun ? WaitForNewApplication() : 0;
  if (application == 0) throw Error("Zpracování záznamu odmítnuto uživatelem");
  // What follows the save of an application hands its document over, once it has got its number.
  if (Value("select UCJ from PRIHLASKA where UIDENT = :ID", { { "ID", application } }).isNull())
    throw Error("Nepodařilo se korektně/úplně založit přihlášku, proveďte kontrolu");
  // The document has been handed over along with the save, and the flag tells the caller so.
  matter.Forwarded = true;
  NarrowList(application);
}

void TakeAttachment(InboxMatter& matter) {
  // Ordinary attachments have a right of their own, different from that for requests and appeals.
  RequireRight(CurrentRights.akPrichoziDok || HasPrivilegedAttachmentRole());
  TakeOverOtherDocument(matter, { .MailReceipt = GetFacultyParams().pmMailPrijataPril == "A" });
}

// Both lambdas keep a reference to kind. They outlive this call, so kind must be a constant with
// the lifetime of the program, not a temporary.
InboxType AppealType(const QString& code, const QString& name, const AppealKind& kind) {
  return { code, name, true, [&kind](InboxMatter& matter) { TakeAppeal(matter, kind); },
           [&kind](const InboxDocument& document) { return FinishAppeal(document, kind); } };
}

InboxAgenda AgendaOfApplicants() {
  // Only requests and appeals have a finishing function; the other two types are started again
  // from the beginning. The UPZ and OPR appeals share kAppealOfRequest, so both become requests of
  // type "J" with attachments "ODVZAD".
  return {
    .Types = { { "PR-ZADOST", "Žádost", true, TakeRequest, StoreMissingFiles },
               { "PR-OSTATNI", "Příloha", true, TakeAttachment },
               { "TEVOR-PRIHLASKA", "Přihláška", false, TakeApplication },
               AppealType("TEVORODVOLANI", "Odvolání", kAppeal),
               AppealType("UPZ_ODVOLANI", "Odvolání UPZ", kAppealOfRequest),
               AppealType("OPR_ODVOLANI", "Odvolání OPR", kAppealOfRequest) },
    .SeveralAtOnce = true,
    .ShowRecord = NarrowList,
    .ShowDocuments =
        [] {
          // The tab is switched before the reload, so the newly taken documents appear on the page
          // the user is then looking at.
          FUchazec->NastavActivePage(FUchazec->tsPrilohy);
          ReloadApplication();
        },
  };
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  // Set while the window's commands are being connected, thus before the menu item can open the
  // inbox that relies on it.
  FilingOfficeAgenda = AgendaOfApplicants();
  f.MNezpracovanaPodatelna.OnClick = [](TComponent*) { OpenFilingInbox(); };
});
