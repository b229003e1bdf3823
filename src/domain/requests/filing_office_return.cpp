/*
 * Takes an attachment row, with the request it may stand for, out of the applicant's file and
 * gives it back to the filing office. ReturnToFilingOffice asks the user and sorts the row into
 * appeal, request or plain document; that kind decides what blocks the return, which attachments
 * go and how a failure is worded. Checks come first, then the records service is changed, and the
 * rows here are deleted last, in one transaction. The helpers report failure by throwing an Error,
 * which is shown in one place, and the attachments rejected on the way are handed to the caller.
 */
#include "domain/requests/filing_office_return.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/file_registration.h"
#include "domain/applicants/filing_documents.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/requests/request_saving.h"
#include "domain/services/records_service/document_operations.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"

namespace {

// Sets the scope of the return. Appeal deletes the request and its ODVROZ attachments, Request
// deletes the request with all its attachments, and Document deletes one attachment and leaves its
// request standing.
enum class Returned { Appeal, Request, Document };

// Attachments of these types are requests themselves.
bool IsRequestItself(const QString& attachmentType) {
  static const QStringList types{ "UPPZ", "NTPZ", "MOD", "NOSTR", "ODVROZ", "PROSKOL", "DFPZ", "DFZA", "JIPU" };
  // The list is in capitals, so the type is raised first: "mod" is found as "MOD". An empty type
  // is not in it.
  return types.contains(attachmentType.toUpper());
}

// What came later to an appeal goes back alone, or the appeal itself would be lost.
Returned KindOf(Dataset& row) {
  const QString request = row["TYPZADOSTI"].Text();
  if (request == "P") return row["UPPAPLIKACE"].Text() == "ODVROZ" ? Returned::Appeal : Returned::Document;
  // Three things must hold for a Request: the row belongs to a request, its attachment type is a
  // request in itself, and the code list does not mark the request type with ODVOLANI = A. If one
  // fails, the row is a Document and the request survives.
  const bool other = !request.isEmpty() && IsRequestItself(row["UPPAPLIKACE"].Text()) &&
                     GetCodeListColumn("TZADOSTI", request, "ODVOLANI") != "A";
  return other ? Returned::Request : Returned::Document;
}

// The row may be older than the hand-over or the decision by a colleague.
void RequireUndecidedAppeal(Dataset& row) {
  if (row["TYPZADOSTI"].Text() != "P") return;
  QueryRows application = Rows("select UPREZKUMPREDAN, UVPRPREZKUM from PRIHLASKA where UIDENT = :ID",
                               { { "ID", row["ZUIDENT"].Value() } });
  if (application["UPREZKUMPREDAN"].AsFlag()) throw Error("Odvolání nelze vrátit do podatelny, je předané rektorátu.");
  // An empty result and X both count as undecided. Another value, such as D, stops the return.
  const QString result = application["UVPRPREZKUM"].Text();
  if (HasEndedAtFaculty(row["ZUIDENT"].Text()) || (!result.isEmpty() && result != "X"))
    throw Error("Odvolání nelze vrátit do podatelny, už je o něm rozhodnuto.");
}

// What still belongs to the request and must be removed by hand first; empty = nothing.
QString Dependents(Returned kind, Dataset& row) {
  // A plain document leaves its request in place, so nothing that hangs on the request can block
  // it.
  if (kind == Returned::Document) return {};
  const QVariantMap request{ { "ID", row["UPZADOST"].Value() } };
  // A better scan of the request, which the office has added itself, stands beside the first one.
  const QString attachments =
      kind == Returned::Appeal
          ? "UPPAPLIKACE <> 'ODVROZ'"
          : "UPPID <> nvl((select min(UPPID) from UPPRILOHA where UPZADOST = :ID and UPPID = UPPARENT), 0)"
            " and nvl(UPSPSLPODID, '-') <> nvl((select SPSLPODID from UZADOSTI where ID = :ID), '-')";
  // Cancelled attachments and those without UPUIDENT do not block. The nvl calls in the condition
  // stand in for nulls, because a comparison with null is not true in SQL and would drop the row
  // from the count.
  if (Value("select count(*) from UPPRILOHA where UPZADOST = :ID and UPUIDENT is not null and UPSTORNO is null and " +
                attachments,
            request)
          .toInt() > 0) {
    const QString other = kind == Returned::Appeal ? "i jiné přílohy, než \"ODVROZ\"" : "i jiné přílohy";
    return "má přidělené " + other + ". Proveďte nejdříve ruční odstránění příloh";
  }
  // An empty STAV becomes '-', which differs from 'S', so such a document blocks the return. Those
  // in state S do not; Remove merely cuts their link to the request.
  if (Value("select count(*) from DORUCOVANI where ID_ZADOSTI = :ID and nvl(STAV, '-') <> 'S' and STORNO = 'N'",
            request)
          .toInt() > 0)
    return "má přidělené odchozí dokumenty. Proveďte nejdříve ruční odstránění odchozích dokumentů";
  return {};
}

// Turns a refusal into an Error, so that the steps after it do not run. The service's own text
// follows the message.
void Require(const SpslAnswer& answer, const QString& failure) {
  if (!answer) throw Error(failure + "\r\r" + answer.ErrorText);
}

// The steps build on one another: the settlement is revoked, the record is taken out of the file,
// and then it is returned. Remove runs after all of them have succeeded, so a throw here leaves
// the attachments and the request undeleted.
void ReturnInRecordsService(Returned kind, Dataset& row, Dataset& application) {
  const SpslCase matter = ApplicantCase(application);
  SpslId record{ row["SPSLPODIDP"].Text(), row["SPSLPODZDROJP"].Text() };
  // The attachment's own record has precedence over the one in SPSLPODID. Value and source change
  // together, so that an id is not paired with the source of the other record.
  if (record.Value.isEmpty()) record = { row["SPSLPODID"].Text(), row["SPSLPODZDROJ"].Text() };
  Require(RevokeSpslSettlement(matter, record), kind == Returned::Document
                                                    ? "Nepodařilo se zrušit vyřízení u dokumentu. Akce bude přerušena."
                                                    : "Nepodařilo se zrušit vyřízení žádosti. Akce bude přerušena.");
  const SpslId file{ ApplicantFileId(matter.Ident, matter.WebId), GetZdrojTyp(kSourcePersonFile) };
  // Undoes the removal. It is needed both to retry a refused removal and to restore the file when
  // the return itself fails.
  const auto backIntoFile = [&] {
    return InsertDocumentIntoSpis(
        { matter.Name, matter.Ident, record.Value, SourceKindFromName(record.Source), file.Value });
  };
  SpslAnswer removed = RemoveDocumentFromSpis(matter, file, record);
  // When only the answer to an earlier attempt was lost, it is out of the file, and the service refuses for good.
  if (!removed && !removed.LineFailed && backIntoFile()) removed = RemoveDocumentFromSpis(matter, file, record);
  Require(removed, "Nepodařilo se ve spisovce vyjmout dokument ze spisu, zkontrolujte data ve spisovce.");
  // The answer is kept and not checked at once, because the record has to go back into the file
  // before Require throws.
  const SpslAnswer returned = ReturnSpslDocument(matter, record);
  if (!returned) backIntoFile();  // so that the user can try again
  Require(returned, "Nepodařilo se vrátit záznam zpět do podatelny. Akce bude přerušena.");
}

// The check, the rejection and the deletion all choose their rows by this one condition, so they
// act on the same set. The text holds :ID, so it must travel with its values.
Where AttachmentsOf(Returned kind, Dataset& row) {
  const QVariantMap request{ { "ID", row["UPZADOST"].Value() } };
  return kind == Returned::Document ? Where("UPPID = :ID", { { "ID", row["UPPID"].Value() } })
         : kind == Returned::Appeal ? Where("UPZADOST = :ID and UPPAPLIKACE = 'ODVROZ'", request)
                                    : Where("UPZADOST = :ID", request);
}

QueryRows ApprovedOf(const Where& attachments) {
  // The order matters to RejectApproved, where a later attachment overwrites an earlier one of the
  // same type.
  return Rows("select UPPID, UPPAPLIKACE from UPPRILOHA where UPSCHVALENO = 'A' and UPSTORNO is null and " +
                  attachments.Text + " order by UPPID",
              attachments.Values);
}

// A request takes all its attachments along, also those that are not on the screen.
void KeepGroundsOfGrantedAppeal(const Where& attachments, Dataset& application) {
  // Only an appeal with result D and the documents marked as supplied can rest on these
  // attachments; otherwise there is nothing to protect.
  if (application["UVPRPREZKUM"].Text() != "D" || !application["UPODKLADY"].AsFlag()) return;
  const std::vector<CompulsoryAttachment> compulsory = CompulsoryAttachments(application);
  for (Dataset& attachment : ApprovedOf(attachments)) {
    const QString type = attachment["UPPAPLIKACE"].Text();
    // The match goes by type, and one hit stops the whole return.
    if (std::ranges::any_of(compulsory, [&](const CompulsoryAttachment& one) { return one.Type == type; }))
      throw Error("Záznam nelze vrátit do podatelny, na jeho povinné příloze " +
                  Quoted(GetCodeName("TYPYPRILOH", type)) + " závisí kladný výsledek odvolání.");
  }
}

// The result is keyed by type: approved attachments 5 and 9 of one type make a single entry, which
// ends up holding 9.
RejectedAttachments RejectApproved(const Where& attachments, Dataset& application) {
  RejectedAttachments rejected;
  for (Dataset& attachment : ApprovedOf(attachments)) {
    ApprovalChange& change = rejected[attachment["UPPAPLIKACE"].Text()];
    // Attachments of one type share an entry, and the call below may set OthersChanged afresh. The
    // old value is put aside and joined in afterwards, so once true it stays true.
    const bool others = change.OthersChanged;
    change.Attachment = attachment["UPPID"].AsInt();
    change.Application = application["UIDENT"].AsInt();
    change.Sharing = { application["UOIDENT"].AsInt(), application["UFAK"].Text(), application["UDRUH"].Text() };
    WriteAttachmentRejected(change);
    change.OthersChanged = change.OthersChanged || others;
  }
  return rejected;
}

RejectedAttachments Remove(Returned kind, Dataset& row, Dataset& application) {
  DbTransaction together;
  const QVariantMap request{ { "ID", row["UPZADOST"].Value() } };
  const Where attachments = AttachmentsOf(kind, row);
  if (kind == Returned::Appeal) {
    // Asked a second time, because the calls to the records service lie between the first check
    // and this one, and a colleague may have decided meanwhile.
    RequireUndecidedAppeal(row);
  }
  // Has to precede the deletion, since it finds the approved attachments by reading the rows that
  // are about to go.
  const RejectedAttachments rejected = RejectApproved(attachments, application);
  Change("delete from UPPRILOHA where " + attachments.Text, attachments.Values,
         kind == Returned::Document ? "Nepodařilo se odstranit přílohu."
         : kind == Returned::Appeal ? "Nepodařilo se odstranit přílohu typu \"ODVROZ\" k žádosti. Akce bude přerušena."
                                    : "Nepodařilo se odstranit přílohy k žádosti. Akce bude přerušena.");
  if (kind != Returned::Document) {
    const QString failure = "Nepodařilo se odstranit žádost.";
    // The outgoing documents stay but lose their link first, so that none points to a request that
    // is gone.
    Change("update DORUCOVANI set ID_ZADOSTI = null where ID_ZADOSTI = :ID", request, failure);
    DetachCopies(row["UPZADOST"].AsInt());
    Change("delete from UZADOSTI where ID = :ID", request, failure);
  }
  if (kind == Returned::Appeal) {
    // Read after the deletion, so the returned appeal no longer counts. If another remains, its
    // day is written with the mark A; if not, the mark is N and the day null.
    const QDate day = FirstAppealed(row["ZUIDENT"].Text());  // by another one
    Change("update PRIHLASKA set UPREZKUM = :MARK, UPDPRIJETI = :DAY, UKDO = :WHO, UDT = sysdate where UIDENT = :ID",
           { { "ID", row["ZUIDENT"].Value() },
             { "MARK", day.isValid() ? "A" : "N" },
             { "DAY", day.isValid() ? QVariant(day) : QVariant() },
             { "WHO", CurrentLogin } },
           "Nepodařilo se nastavit výchozí hodnoty u příhlášky pro daného uchazeče. Akce bude přerušena.");
  }
  together.Commit();
  return rejected;
}

}  // namespace

// An empty map is not the same as no value: it means that the return succeeded and nothing had
// been approved.
std::optional<RejectedAttachments> ReturnToFilingOffice(Dataset& row, Dataset& application) {
  if (!AskIcon("Opravdu chcete vrátit vybraný záznam do nezpracované podatelny")) return {};
  IsSpslActive(application["UFAK"].Text(), true);  // an announced outage ends it here
  const Returned kind = KindOf(row);
  if (const QString dependents = Dependents(kind, row); !dependents.isEmpty()) {
    ShowWarning("Danou žádost nelze vrátit zpět do podatelny, protože " + dependents + " a pak zopakujte požadavek.");
    return {};
  }
  RejectedAttachments rejected;
  // Both checks stand before the records service is called, because the transaction in Remove does
  // not cover what the service has already done.
  try {
    RequireUndecidedAppeal(row);
    KeepGroundsOfGrantedAppeal(AttachmentsOf(kind, row), application);
    ReturnInRecordsService(kind, row, application);
    rejected = Remove(kind, row, application);
  } catch (const Error& error) {
    ShowError(error.Text);
    return {};
  }
  ShowInformation("Akce byla úspěšně ukončena.");
  return rejected;
}
