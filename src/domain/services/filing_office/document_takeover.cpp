/*
 * Takes documents out of the filing office into the agenda, one after another in the order of the
 * agenda's types. For each one a TakeOver finds the record with the user where one is needed, lets
 * the handler of the type store the document, asks for forwarding, then sets the processor and
 * reports changes. A step that fails throws, which ends that document but not the others. The
 * functions at the end store attachments and write the document's identifier into them, by which
 * IsTakenOver later recognises it.
 */
#include "domain/services/filing_office/document_takeover.h"

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/services/filing_office/person_picker.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/house.h"
#include "shell/main_window.h"
#include "shell/message_window.h"

static const QString kOffice = "PODATELNA";

const InboxType* InboxTypeOf(const QString& code) {
  for (const InboxType& type : FilingOfficeAgenda.Types) {
    if (type.Code == code) return &type;
  }
  return nullptr;
}

// Identifier and source count together. An attachment counts only when UPSTORNO is empty and it
// belongs to an application or study, while a row in UZADOSTI or SPREZKUMY counts by itself.
bool IsTakenOver(const SpslId& document) {
  return !Value(R"(
    select UPSPSLPODID from UPPRILOHA
     where UPSPSLPODID = :ID and UPSPSLPODZDROJ = :SOURCE and UPSTORNO is null and nvl(UPUIDENT, UPSIDENT) is not null
    union select SPSLPODID from UZADOSTI where SPSLPODID = :ID and SPSLPODZDROJ = :SOURCE
    union select SPSLPODID from SPREZKUMY where SPSLPODID = :ID and SPSLPODZDROJ = :SOURCE)",
                { { "ID", document.Value }, { "SOURCE", document.Source } })
              .isNull();
}

namespace {

struct Refusal : Error {  // why a document stays in the filing office
  using Error::Error;
};

// One object serves one document and keeps a reference to it, so the document must outlive the
// object. The handler of the type is given matter_, and the later steps read Record, Forwarded and
// Done from it.
class TakeOver {
 public:
  explicit TakeOver(const InboxDocument& document) : document_(document), type_(InboxTypeOf(document.Type)) {}
  void Run(QStringList& done);  // adds a line once the document is handed over; what follows may still fail

 private:
  void FindRecord();
  void HandOver();
  void GiveToReferent();
  void ReportChanges();
  void Require(const SpslAnswer& answer, const QString& failure) const {
    if (!answer) throw Refusal(failure + (answer.ErrorText.isEmpty() ? "" : ". " + answer.ErrorText));
  }

  const InboxDocument& document_;
  const InboxType* type_;
  QString newType_ = {};
  // Built from document_, which must stay declared before it, since members are initialised in the
  // order of declaration.
  InboxMatter matter_{ document_ };
};

void TakeOver::FindRecord() {
  // The lack of files matters for an unknown type and for "TEVORODVOLANI"; for other types the
  // text stays empty and no question about files is asked.
  const QString missingFile = document_.Files.empty() && (!type_ || type_->Code == "TEVORODVOLANI")
                                  ? "Dokument neobsahuje přílohu."
                                  : QString();
  const std::optional<PickedPerson> picked = PickInboxPerson(document_);
  if (!picked) throw Refusal("Zpracování záznamu odmítnuto uživatelem");
  if (!picked->Type.isEmpty() && picked->Type != document_.Type) {
    type_ = InboxTypeOf(newType_ = picked->Type);
    if (!type_) throw Refusal("Nepodařilo se ověřit typ dokumentu");
    // The warning about files is part of this question, so the user answers once; the branch below
    // asks about them alone when the type has not changed.
    if (!AskYesNo("Skutečně si přejete převzít daný dokument jako typ: " + type_->Name + "?\r\n" + missingFile))
      throw Refusal("Zpracování záznamu odmítnuto uživatelem");
  } else if (!missingFile.isEmpty() &&
             !AskYesNo("Daný dokument neobsahuje přílohu. Přejete si pokračovat v jeho načtení?")) {
    throw Refusal("Zpracování záznamu odmítnuto uživatelem, dokument neobsahuje přílohu");
  }
  if (picked->Record == 0) throw Refusal("Nepodařilo se vyhledat přihlášku uchazeče/uchazečky");
  matter_.Record = picked->Record;
  if (FilingOfficeAgenda.ShowRecord) FilingOfficeAgenda.ShowRecord(matter_.Record);
}

void TakeOver::HandOver() {
  if (matter_.Forwarded) return;
  Require(RequestDocumentForwarding(kOffice, document_.Id), "Dokument se nepodařilo předat z podatelny");
}

// Of the application or study, or of its referent.
static QVariant RecordColumn(int record, const QString& column) {
  // A column name cannot be a bound value, so it goes into the text and has to come from the
  // program itself. The left join keeps a record without a referent, whose referent columns are
  // then null.
  const QString sql = WorksOnApplications()
                          ? "select %1 from NUCHA left join REFERENT on KOD = UREF where UIDENT = :ID"
                          : "select %1 from STUDIUM left join REFERENT on KOD = SREF where SIDENT = :ID";
  return Value(sql.arg(column), { { "ID", record } });
}

// A document that nobody has yet goes to the referent of the application or study. Requests of applicants stay as they
// came.
void TakeOver::GiveToReferent() {
  if (!document_.Processor.isEmpty() || matter_.Record == 0 || (type_ && type_->Code == "PR-ZADOST")) return;
  const QString referent = RecordColumn(matter_.Record, "SPISOIDOS").toString();
  const QString failure = "Nepodařilo se ve spisovce pro daný dokument nastavit zpracovatele na referenta";
  // By now the document has been handed over, so this refusal is reported but does not bring it
  // back.
  if (referent.isEmpty()) throw Refusal(failure + " - neznámý referent.");
  const QString faculty = RecordColumn(matter_.Record, AgendaLetter() + QString("FAK")).toString();
  Require(
      ChangeSpslDocumentProcessor(kOffice, document_.Id,
                                  { .IdOrg = GetCodeListColumn("FAK", DefaultIfEmpty(faculty, CurrentFaculty), "IDORG"),
                                    .Processor = referent }),
      failure);
}

void TakeOver::ReportChanges() {
  const QString actor = matter_.Record ? RecordColumn(matter_.Record, "SPISOIDOS").toString() : QString();
  const auto send = [&](SpslKind kind, const QString& value, const QString& failure) {
    Require(SendSpslRequest({ .Kind = kind,
                              .PersonName = document_.SenderName(),
                              .Params = { document_.Id.Value, document_.Id.Source, value, actor } }),
            failure);
  };
  // The type is sent when the user changed it, the kind of person when a natural person has a
  // record. A failure of the first leaves out the second.
  if (!newType_.isEmpty())
    send(SpslKind::DocumentType, newType_, "Nepodařilo se ve spisovce nastavit nový typ dokumentu");
  if (document_.NaturalPerson && matter_.Record)
    send(SpslKind::SubjectType, QString::number(matter_.Record), "Nepodařilo se ve spisovce změnit typ osoby");
}

void TakeOver::Run(QStringList& done) {
  // Three ways lead to the forwarding below: the document is new and is dealt with now, it was
  // taken over before and missing files are added, or the user agrees to forward it alone. When a
  // stored document could not be forwarded, a later run finds it taken over and need not store it
  // again.
  if (!IsTakenOver(document_.Id)) {
    if (!type_ || type_->OfRecord) FindRecord();
    // FindRecord may have changed type_, so it is tested again here. It can still be null when the
    // user kept an unknown type; then no handler runs and the document is just forwarded.
    if (type_ && type_->TakeOver) type_->TakeOver(matter_);
  } else if (type_ && type_->StoreMissingFiles && type_->StoreMissingFiles(document_)) {
    matter_.Done = "Doplněny přílohy. ";
  } else if (!AskYesNo("Dokument " + document_.Id.Value + " (" + document_.Name +
                       ") už byl převzat. Přejete si jej jen předat z podatelny?")) {
    throw Refusal("Dokument už byl převzat");
  }
  HandOver();
  done << document_.Id.Value + " - " + matter_.Done + "Převzetí záznamu ukončeno.";
  GiveToReferent();
  ReportChanges();
}

}  // namespace

void TakeOverDocuments(const std::vector<InboxDocument>& documents) {
  std::vector<const InboxDocument*> order;
  // With the agenda's types A and B, documents of types B, X, A, B are handled as A, B, B, X. The
  // codes have to differ, or a document would be queued twice.
  for (const InboxType& type : FilingOfficeAgenda.Types) {
    for (const InboxDocument& document : documents) {
      if (document.Type == type.Code) order.push_back(&document);
    }
  }
  for (const InboxDocument& document : documents) {
    if (!InboxTypeOf(document.Type)) order.push_back(&document);
  }
  QStringList failures, done;
  for (const InboxDocument* document : order) {
    const QString head = document->Id.Value + " - ";
    try {
      TakeOver(*document).Run(done);
    } catch (const Error& error) {
      failures << head + error.Text;
    } catch (const Abort&) {
      failures << head + "Zpracování záznamu odmítnuto uživatelem";
    }
  }
  if (FilingOfficeAgenda.ShowDocuments) FilingOfficeAgenda.ShowDocuments();
  if (!failures.isEmpty() && !done.isEmpty()) failures << "";
  ShowMsg((failures + done).join("\r\n"), { .Alignment = Align::Left, .AsMemo = true });
}

// Gives false when nothing is left or it was finished meanwhile. The claim stays in scope while
// finish runs, so it is held during the work. The condition is joined behind "where" and must not
// be empty.
bool FinishInterrupted(const QString& table, const Where& left, const std::function<void(Dataset& request)>& finish) {
  const auto find = [&] {
    return Rows("select * from " + table + " where " + left.Text + " order by ID", left.Values);
  };
  QueryRows begun = find();
  if (begun.Empty()) return false;
  const HeldRow claim(table, begun["ID"].AsInt());
  claim.Require();
  QueryRows now = find();  // a colleague may have finished it before he let it go
  if (now.Empty()) return false;
  finish(now);
  return true;
}

// ---- attachments

void LinkAttachments(const InboxDocument& document, const QStringList& attachments, int request) {
  // The main attachment of a request is the one that is its own parent. Without a request both
  // values are null, and nvl then keeps what UPZADOST and UPPARENT already hold.
  const QVariant main = request ? Value("select min(UPPID) from UPPRILOHA where UPPID = UPPARENT and UPZADOST = :ID",
                                        { { "ID", request } })
                                : QVariant();
  DbTransaction together;
  for (const QString& attachment : attachments) {
    Change(R"(
      update UPPRILOHA
         set UPSPSLVEC = :NAME, UPSPSLPODID = :DOCUMENT, UPSPSLPODZDROJ = :SOURCE, UPSPSLPID = :BARCODE,
             UPZADOST = nvl(:REQUEST, UPZADOST), UPPARENT = nvl(:MAIN, UPPARENT)
       where UPPID = :ID)",
           { { "NAME", document.Name.left(250) },
             { "DOCUMENT", document.Id.Value },
             { "SOURCE", document.Id.Source },
             { "BARCODE", document.Barcode },
             { "REQUEST", request ? QVariant(request) : QVariant() },
             { "MAIN", main },
             { "ID", attachment } });
  }
  together.Commit();
}

static void Drop(const QStringList& attachments) {
  for (const QString& id : attachments) Change("delete from UPPRILOHA where UPPID = :ID", { { "ID", id } });
}

void TakeOverOtherDocument(const InboxMatter& matter, const OtherDocument& other) {
  const InboxDocument& document = matter.Document;
  QueryRows application =
      Rows("select UIDENT, USKR, UWEBID, UFAK, UDRUH from NUCHA where UIDENT = :ID", { { "ID", matter.Record } });
  if (application.Empty()) throw Refusal("Nepodařilo se vyhledat informace o uchazeči/uchazečce");
  const QString id = application["UIDENT"].Text(), year = application["USKR"].Text();
  // The caller's reference comes first, then the number given by registering the document where a
  // file is required, and last the one the document came with.
  QString reference = other.Reference;
  if (reference.isEmpty() &&
      IsSpisRequired({ .StudyType = application["UDRUH"].Text(), .StartYear = year.toInt() }) > 0) {
    constexpr int kOtherDocument = 9;
    const RegisteredDocument registered = RegisterDocumentInSpsl({ .Name = document.Name,
                                                                   .Ident = id,
                                                                   .WebId = application["UWEBID"].Text(),
                                                                   .Incoming = true,
                                                                   .DocTypeKind = kOtherDocument,
                                                                   .Given = document.Given().first(5) });
    reference = registered.ReferenceNumber;
    if (reference.isEmpty()) throw Refusal("Nepodařilo se zařadit dokument do spisu uchazeče. " + registered.ErrorText);
  }
  if (reference.isEmpty()) reference = document.ReferenceNumber;
  // A request goes on as a negative number, 7 as "-7", and no request as an empty text.
  const QString request = other.Request ? QString::number(-other.Request) : QString();
  QStringList added;
  // The guard refers to the list itself, so until it is dismissed it drops whatever identifiers
  // are in the list when an exception leaves the function.
  auto unlinked = qScopeGuard([&] { Attempt([&] { Drop(added); }); });  // the next takeover would add them again
  if (document.Files.empty()) {
    const InsertedAttachment inserted = InsertAttachment({ .OwnerKind = kAttachmentOfApplication,
                                                           .Owner = matter.Record,
                                                           .Year = year,
                                                           .Type = other.Type,
                                                           .AskType = other.Type.isEmpty(),
                                                           .NoFile = NoFileBox::AlwaysTicked,
                                                           .Caption = document.Name,
                                                           .RequestOrApplication = -other.Request });
    if (!inserted) throw Refusal("Nepodařilo se založit přílohu bez souboru");
    added << QString::number(inserted.Id);
  } else {
    const AttachedFiles attached = AttachFilingOfficeFiles({ .Files = document.Files,
                                                             .Cj = reference,
                                                             .Application = id,
                                                             .Year = year,
                                                             .Type = other.Type,
                                                             .RequestId = request });
    // Kept before the check, so that files attached ahead of a failure are dropped as well.
    added = attached.NewIds;
    if (!attached.Ok) {  // the document stays in the filing office, and is taken over whole the next time
      Drop(added);
      throw Refusal("Nepodařilo se zpracovat přílohy dokumentu. " + attached.Errors.simplified());
    }
  }
  {
    DbTransaction together;
    // The lock keeps other sessions from changing UPPRILOHA until the commit, so nobody can link
    // an attachment to the document between the check and the linking. Whoever comes second
    // deletes his own attachments.
    Change("lock table UPPRILOHA in share row exclusive mode");
    const bool late = other.Request == 0 && IsTakenOver(document.Id);
    late ? Drop(added) : LinkAttachments(document, added, other.Request);
    together.Commit();
    // Dismissed after the commit, since until then a failure must still drop the attachments. The
    // refusal also follows the commit, so that the deletion is kept.
    unlinked.dismiss();
    if (late) throw Refusal("Dokument mezitím převzal jiný uživatel.");
  }
  // Comes after the commit, so no mail is sent about attachments that were dropped.
  if (other.MailReceipt)
    SendAttachmentProcessedMail({ .Ids = added,
                                  .Application = id,
                                  .Date = Clock().toString("dd.MM.yyyy"),
                                  .Cj = reference,
                                  .Faculty = application["UFAK"].Text() });
}
