/*
 * Files stored attachments and outgoing documents with the records service and writes the
 * reference numbers back to the database. For attachments, a Filing is set up for one applicant
 * and taken through the unfiled rows: the document is created, the file uploaded and attached, the
 * document put into the applicant's file and settled, and the row then marked. Attachments of a
 * request skip the creating and settling and join the request's own document. The mark in the
 * database comes last, so whatever failed before it is found again by the next call. Outgoing
 * documents follow the same rule through their own column CJ.
 */
#include "domain/applicants/filing_documents.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/file_commands.h"
#include "domain/applicants/file_verification.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/services/records_service/document_operations.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/registration_numbers.h"
#include "domain/services/records_service/soap_exchange.h"
#include "shell/message_window.h"

// ---- attachments

AttachmentUpload UploadAttachment(const SpslCase& matter, int attachment, const SpslId& document,
                                  const QString& fileId) {
  QueryRows row = Rows("select UPPNAZEVS, UPPTYPS from UPPRILOHA where UPPID = :ID", { { "ID", attachment } });
  QByteArray content;
  try {
    content = ReadAttachment(attachment);
  } catch (const Error& error) {
    // The content is read before anything is sent, so a failure here leaves nothing behind in the
    // service, and Stored stays false.
    return { { .ErrorText = error.Text } };
  } catch (const Abort&) {
    return { { .ErrorText = "Soubor se nepodařilo načíst z úložiště." } };
  }
  const SpslActing acting{ matter.Ident, matter.Name };
  const SpslId file{ fileId, GetZdrojTyp(kSourceStoredFile) };
  const SpslAnswer stored = UploadSpslFile(acting, { .File = file,
                                                     .Name = row["UPPNAZEVS"].Text(),
                                                     .Extension = row["UPPTYPS"].Text(),
                                                     .Content = content.toBase64(),
                                                     .Accept1001 = true });
  if (!stored) return { stored };
  // Stored is true even if attaching fails, so that the caller can tell a file that never arrived
  // from one that arrived but is not with its document.
  return { AttachFileToSpslDocument(acting, { document, file }), true };
}

namespace {

// Ends the work on one attachment. Step is used in the question to the user, Why also in the
// report, and Unanswered decides whether a run that asks nothing goes on.
struct StepFailed {
  QString Step, Why;
  bool Unanswered = false;
};

StepFailed Failure(const QString& step, const SpslAnswer& answer) {
  // A broken line and the status Error count as no answer; another refusal concerns this document
  // alone, and the next one may still succeed.
  return { step, answer.ErrorText, answer.LineFailed || answer.Status == "Error" };
}

// Serves one applicant over many attachments. For a request, document_ and referenceNumber_ are
// set once in the constructor and shared by its attachments; otherwise CreateDocument replaces
// them for each attachment, so Mark has to follow File before the next attachment is begun.
class Filing {
 public:
  Filing(const AttachmentFiling& filing, const QString& fileMark);
  bool File(Dataset& attachment);  // false = it is passed over; throws StepFailed
  void Mark(Dataset& attachment) const;

 private:
  void OpenApplicant();
  void CreateDocument(Dataset& attachment);
  void TakeDocumentOfRequest();
  void PutIntoFile();

  // Held by reference, so the caller's structure must outlive this object. It must also stay
  // declared before ofRequest_, whose initializer reads it.
  const AttachmentFiling& filing_;
  const QString fileMark_;
  // An empty or non-numeric RequestId converts to 0 and means that there is no request.
  const bool ofRequest_ = filing_.RequestId.toInt() > 0;
  Query applicant_;
  SpslCase matter_;
  SpslId document_;
  QString referenceNumber_;
};

Filing::Filing(const AttachmentFiling& filing, const QString& fileMark) : filing_(filing), fileMark_(fileMark) {
  // Must come first: the name for matter_ is taken from the row that this opens, and it throws
  // when there is none.
  OpenApplicant();
  matter_ = { PersonNameOf(&applicant_), filing.Application, filing.WebId };
  if (ofRequest_) TakeDocumentOfRequest();
}

// A web application speaks for its file as long as it is there; after it the application does, also from the archive.
void Filing::OpenApplicant() {
  const bool web = !filing_.WebId.isEmpty();
  // The order is the order of preference. With web number 45, WUCHA is searched by UIDENT 45, then
  // NUCHA and AUCHA by UWEBID 45; without one, WUCHA is skipped and the other two are searched by
  // UIDENT for the application's number.
  for (const QString table : { "WUCHA", "NUCHA", "AUCHA" }) {
    const bool ofWeb = table == "WUCHA";
    if (ofWeb && !web) continue;
    applicant_.Close();
    // The joins are outer so that a missing faculty parameter or clerk does not lose the
    // applicant. Outside WUCHA the clerk of the row itself goes before the one of the faculty
    // parameters, and RoleReferent is the last resort.
    applicant_.SetSql(QString(R"(
      select w.*, r.SPISID, '%1' ZDROJTYP
        from %2 w
        left join FDOPARAM f on f.FID = w.UFID
        left join REFERENT r on r.KOD = coalesce(%3f.FDUREF, :ROLE)
       where w.%4 = :ID)")
                          .arg(ofWeb ? "W" : "N", table, ofWeb ? "" : "w.UREF, ", web && !ofWeb ? "UWEBID" : "UIDENT"),
                      { { "ID", web ? filing_.WebId : filing_.Application }, { "ROLE", RoleReferent } });
    applicant_.Open();
    // The query stays open on the row found, because CreateDocument later reads the date from it
    // and hands it over as the person.
    if (!applicant_.Empty()) return;
  }
  throw Error("Nenalezena přihláška ID " + DefaultIfEmpty(filing_.Application, filing_.WebId));
}

void Filing::TakeDocumentOfRequest() {
  QueryRows request =
      Rows("select CJZ, SPSLPODID, SPSLPODZDROJ from UZADOSTI where ID = :ID", { { "ID", filing_.RequestId } });
  referenceNumber_ = request["CJZ"].Text();
  // A request that came through the filing office already has a document in the service, and its
  // attachments join that one. Otherwise the identifier is composed: request 512 becomes ZADOST-,
  // the faculty and -512.
  const bool incoming = !request["SPSLPODID"].IsNull() && request["SPSLPODZDROJ"].Text().toUpper() == "TMAPESS";
  document_ = incoming ? SpslId{ request["SPSLPODID"].Text(), GetZdrojTyp(kSourceService) }
                       : SpslId{ "ZADOST-" + CurrentFaculty + '-' + filing_.RequestId, GetZdrojTyp(kSourceAttachment) };
}

// Built from stored values alone, so a repeated attempt names the same document as before.
// Attachment 77 gives PRILOHA-, the faculty and -77, or ZAPLIST- in front for the type ZAPL; its
// file has the same identifier with FILE added.
QString IdOf(Dataset& attachment) {
  const QString kind = attachment["UPPAPLIKACE"].Text() == "ZAPL" ? "ZAPLIST-" : "PRILOHA-";
  return kind + CurrentFaculty + '-' + attachment["UPPID"].Text();
}

void Filing::CreateDocument(Dataset& attachment) {
  constexpr int kOtherDocument = 9;
  const QString type = attachment["UPPAPLIKACE"].Text();
  // The title starts with U and the application's number, or with W and the web number while there
  // is no application yet.
  const QString owner = filing_.Application.isEmpty() ? 'W' + filing_.WebId : 'U' + filing_.Application;
  document_ = { IdOf(attachment), GetZdrojTyp(kSourceAttachment) };
  const CreatedSpslDocument created =
      CreateSpslDocument({ .DocumentType = type,
                           .Title = owner + " - Příloha " + type + " : " + attachment["UPPNAZEVS"].Text(),
                           .DocumentId = document_.Value,
                           .SourceKind = kSourceAttachment,
                           .DocumentKind = kOtherDocument,
                           .Ident = filing_.Application,
                           .FileMark = fileMark_,
                           .CreatedAt = applicant_["UDT"].IsNull() ? GetServerDateTime() : applicant_["UDT"].AsDate(),
                           .Person = &applicant_ });
  if (!created) throw Failure("Nepodařilo se v SPSL založit dokument.", created);
  referenceNumber_ = created.ReferenceNumber;
}

// Runs after the upload and takes three steps: insert the document into the applicant's file, read
// its profile back, and settle it. A failure in one of them throws, so the attachment remains
// unmarked.
void Filing::PutIntoFile() {
  const QString notFiled = "Nepodařilo se založit dokument do SPSL.";
  const SpslAnswer inserted = InsertDocumentIntoSpis({ matter_.Name, matter_.Ident, document_.Value, kSourceAttachment,
                                                       ApplicantFileId(filing_.Application, filing_.WebId) });
  if (!inserted) throw Failure(notFiled, inserted);
  const SpslProfile profile = QuerySpslDocumentProfile(matter_, document_);
  if (!profile.Ok) throw StepFailed{ notFiled, profile.ErrorText };
  // The number in the profile read after the insertion wins; the one received at creation is kept
  // if the profile has none. Mark stores the result.
  referenceNumber_ = DefaultIfEmpty(profile.ReferenceNumber, referenceNumber_);
  const SpslAnswer settled = SettleSpslDocument(matter_, { document_.Value, GetZdrojTyp(kSourcePersonFile) });
  // When only the answer to an earlier attempt was lost, it is settled, and refuses for good.
  const auto isSettled = [&] {
    return ReadSpslDocumentProfile(matter_, document_, { .Names = { "StavDokumentu" } }) == "vyřízen";
  };
  // After a broken line the state is not asked for, since that question would need the same line.
  // After a refusal it is, and an already settled document counts as success.
  if (!settled && (settled.LineFailed || !isSettled()))
    throw Failure("Nepodařilo se označit dokument ve SPSL za vyřízený.", settled);
}

bool Filing::File(Dataset& attachment) {
  const bool hasFile = !attachment["UPPTYPS"].IsNull();
  // Content without a file type is passed over before anything is created. With neither type nor
  // content, the document is still filed, just without a file.
  if (!hasFile && attachment["OBSAH"].AsFlag()) return false;
  if (!ofRequest_) CreateDocument(attachment);
  // For a request this means that it has no reference number of its own yet. Its attachments stay
  // unmarked and can be filed by a later call.
  if (referenceNumber_.isEmpty()) return false;
  if (hasFile) {
    const AttachmentUpload upload =
        UploadAttachment(matter_, attachment["UPPID"].AsInt(), document_, IdOf(attachment) + "FILE");
    if (!upload.Answer) {
      throw Failure(
          upload.Stored ? "Nepodařilo se vložit soubor k dokumentu v SPSL." : "Nepodařilo se založit soubor do SPSL.",
          upload.Answer);
    }
  }
  // The document of a request is not inserted or settled here; its attachments were merely added
  // to it.
  if (!ofRequest_) PutIntoFile();
  return true;
}

// UPSPSLCJ takes the row out of the selection in UnfiledAttachments. For a request the row is also
// tied to it through UPZADOST, which keeps it out of the yearly selection.
void Filing::Mark(Dataset& attachment) const {
  QVariantMap values{ { "CJ", referenceNumber_ }, { "ID", attachment["UPPID"].Value() } };
  if (ofRequest_) values["ZADOST"] = filing_.RequestId.toInt();
  Change(
      QString("update UPPRILOHA set UPSPSLCJ = :CJ%1 where UPPID = :ID").arg(ofRequest_ ? ", UPZADOST = :ZADOST" : ""),
      values);
}

QueryRows UnfiledAttachments(const AttachmentFiling& filing) {
  const QString select = R"(
    select UPPID, UPPTYPS, UPPNAZEVS, UPPAPLIKACE, case when UPPSOUBOR is null then 'N' else 'A' end OBSAH
      from UPPRILOHA
     where UPSPSLCJ is null and UPPAPLIKACE <> 'PRIHL' and %1
     order by UPPID)";
  // With no list given, the year's attachments that are not cancelled and belong to no request are
  // taken, under either number of the applicant. The nvl is needed because a null UPSTORNO
  // compared with 'T' would drop the row.
  if (filing.Attachments.isEmpty()) {
    return Rows(
        select.arg(
            "nvl(UPSTORNO, '-') <> 'T' and UPSKR = :SKR and UPZADOST is null and (UPUIDENT = :ID or UPUWEBID = :WEB)"),
        { { "SKR", filing.Year }, { "ID", filing.Application }, { "WEB", filing.WebId } });
  }
  QStringList keys = filing.Attachments;
  // The keys go into the text of the statement instead of being bound, so each is first reduced to
  // a number; one that is not numeric becomes 0.
  for (QString& key : keys) key = QString::number(key.toLongLong());
  return Rows(select.arg("UPPID in (" + keys.join(", ") + ")"));
}

}  // namespace

FiledAttachments FileDocumentToApplicantFile(const AttachmentFiling& wanted) {
  const QString head = wanted.Application + (wanted.Name.isEmpty() ? "" : " - " + wanted.Name) + ": ";
  const QString fileMark =
      ReadFispodat("SPSLSZ", { .Application = wanted.Application, .WebId = wanted.WebId, .Extra = "VERZE = 2" });
  FiledAttachments filed;
  // Without a file there is nowhere to put the attachments. This is reported, yet Ok remains true.
  if (fileMark.isEmpty()) {
    filed.Report << head + "Není založen spis uchazeče, zpracování dokumentu do spisové služby není možné.";
    if (wanted.AskOnFailure) ShowMsg(filed.Report.last());
    return filed;
  }

  // Built outside the try blocks and before the attachments are read: an applicant who is not
  // found ends the whole call with an Error, which the caller has to expect.
  Filing filing(wanted, fileMark);
  for (Dataset& attachment : UnfiledAttachments(wanted)) {
    const QString line = head + attachment["UPPAPLIKACE"].Text() + " - " + attachment["UPPNAZEVS"].Text();
    try {
      // An attachment that is passed over leaves no line in the report and does not count as a
      // failure.
      if (!filing.File(attachment)) continue;
    } catch (const StepFailed& failed) {
      filed.Ok = false;
      if (failed.Unanswered) filed.Unanswered = true;
      filed.Report << line + " - Chyba: " + failed.Why;
      const QString question =
          failed.Step + '\r' + failed.Why + "\rPřejete si pokračovat v případném zpracování dalších dokumentu do SPSL";
      // When the user is asked, his answer alone decides. A silent run stops if the service did
      // not answer and goes on after a refusal.
      if (wanted.AskOnFailure ? !AskYesNo(question, true) : failed.Unanswered) break;
      continue;
    }
    try {
      filing.Mark(attachment);
      filed.Report << line + " - Dokument založen";
    } catch (const DbError&) {
      // The service already has the document at this point and only the mark is missing, hence a
      // message of its own. The loop continues with the next attachment.
      filed.Ok = false;
      filed.Unanswered = true;
      filed.Report << line + " - Nepodařilo se zaznamenat do tabulky UPPRILOHA";
      if (wanted.AskOnFailure) ShowMsg(filed.Report.last());
    }
  }
  return filed;
}

// ---- outgoing documents

// Returns why it is not filed. In a bulk run the PDF is left for the later transfer.
static QString FileOutgoingDocument(Dataset& application, Dataset& delivery, bool bulk) {
  const QString ident = application["UIDENT"].Text(), type = delivery["TYPSOUBORU"].Text();
  const QString name = GetCodeName("TPISEMNOSTI", type);
  const RegisteredDocument registered = RegisterDocumentInSpsl({ .DocumentType = type,
                                                                 .Name = 'U' + ident + " - PISEMNOST: " + name,
                                                                 .Ident = ident,
                                                                 .WebId = application["UWEBID"].Text(),
                                                                 .DeliveryId = delivery["ID"].AsInt() });
  const QString failed = "písemnost " + type + " se nepodařilo zařadit";
  if (registered.ReferenceNumber.isEmpty()) return DefaultIfEmpty(registered.ErrorText, failed);
  const DocumentFile file{ .Ident = ident,
                           .Surname = application["UPRIJMENI"].Text().trimmed(),
                           .FirstName = application["UJMENO"].Text().trimmed(),
                           .DeliveryId = delivery["ID"].AsInt(),
                           .DocumentType = type,
                           .Description = name,
                           .ReferenceNumber = application["UCJ"].Text() };
  // A single document is sent at once, and a failure returns before CJ is written, so the next run
  // selects the document again.
  if (QString error; !bulk && !SendDocumentFileToSpsl(file, error)) return DefaultIfEmpty(error, failed);
  // In a bulk run SPSLSEND is set together with the number, which leaves the PDF to the later
  // transfer.
  Change(QString("update DORUCOVANI set CJ = :CJ%1 where ID = :ID").arg(bulk ? ", SPSLSEND = 'A'" : ""),
         { { "CJ", registered.ReferenceNumber }, { "ID", delivery["ID"].Value() } });
  return {};
}

// An empty text means that filing may go ahead. The state stored in the row is checked first, so a
// locked application costs no call to the service.
static QString WhyNoFiling(Dataset& application) {
  if (IsApplicantFileElsewhere(application["USPIS"].Text())) return "přihláška je uzamčena pro úpravy";
  if (!VerifyApplicantFileExists(application["UIDENT"].Text())) return "nepodařilo se načíst spis";
  return KeepsApplicantFile(application) ? "" : "nemá povolený druh studia";
}

void FileUnfiledDocuments(Dataset& list, bool allRows) {
  if (allRows &&
      !AskYesNo(
          "Skutečně si přejete spustit hromadné zpracování nezařazených písemností do uchazečských spisů? Může se jednat o časově náročnější akci."))
    return;
  const QString caption = "Zpracování neodeslaných a nezařazených písemností";
  const auto file = [&](Dataset& application, QStringList& report) {
    QStringList errors{ WhyNoFiling(application) };
    if (errors.first().isEmpty()) {
      for (Dataset& delivery : Rows("select d.ID, d.TYPSOUBORU from DORUCOVANI d where d.UIDENT = :ID"
                                    " and d.DATUMODESLANI is null and d.CJ is null and " +
                                        OwnDocuments("d") + " and " + NotCancelled("d") + " order by d.ID",
                                    { { "ID", application["UIDENT"].Value() } }))
        errors << FileOutgoingDocument(application, delivery, allRows);
    }
    // Successful documents, and an application with nothing against it, left empty texts in the
    // list. A null and an empty QString compare equal, so both kinds go, and an application
    // without errors gets no line.
    errors.removeAll(QString());
    if (!errors.isEmpty()) report << ApplicantLine(application, errors.join("\r\n  "), " : ");
  };
  ShowFilesReport(caption, ForApplicantFiles(list, allRows, caption, file));
}

SpslAnswer RemoveDocumentFromSpis(const SpslCase& matter, const SpslId& file, const SpslId& document) {
  const SpslAnswer answer = SendSpslRequest({ .Kind = SpslKind::DocumentOutOfFile,
                                              .PersonName = matter.Name,
                                              .Params = { file.Value, file.Source, document.Value, document.Source } });
  // The message needs both the case's consent and a text to show; the answer is returned in either
  // case, so a silent caller can still examine it.
  if (!answer && matter.ShowError && !answer.ErrorText.isEmpty())
    ShowMsg("Nepodařilo se vyjmout dokument ze spisu.\r" + answer.ErrorText);
  return answer;
}

// ---- requests

bool IsSeparateRequestAttachment(const RequestAttachment& attachment) {
  const QString& type = attachment.AttachmentType;
  if (type == "PRIHL" || !CodeExists({ .Table = "TYPYPRILOH", .Code = type, .Required = true })) return false;
  if (attachment.RequestType.isEmpty()) return true;
  // A missing request and one without a record both give an empty text, and the attachment is then
  // not separate.
  const QString record =
      Value("select SPSLPODID from UZADOSTI where ID = :ID", { { "ID", attachment.RequestId } }).toString();
  // It came on its own if the request's record differs from that of the parent: 816 against 815 is
  // separate, 815 against 815 arrived together.
  return !record.isEmpty() && record != attachment.ParentFilingRecord;
}

bool IsRequestAttachmentType(const QString& attachmentType, const QString& requestType) {
  // Requests of type P and attachments of type PRIHL are ruled out before the code list is
  // consulted.
  return requestType != "P" && attachmentType != "PRIHL" &&
         CodeExists({ .Table = "TZADOSTI", .Code = requestType, .Required = true });
}
