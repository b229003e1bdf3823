/*
 * Records that a document was handed over in person, keeps the receipt, and provides the rows on
 * which repeated dispatches run. Without the records service a hand-over only fills empty dates in
 * the delivery row. With it the receipt is chosen and checked first, then the document leaves,
 * through RecordHandover or, when it counts as dispatched without the service, through
 * RedispatchDocument, and last the receipt is stored under the row that was handed over.
 * RedispatchDocument in turn relies on BegunRepetition and CopyDeliveryRowForRepeat to find or
 * make its row.
 */
#include "domain/documents/dispatch/personal_handover.h"

#include <QFileInfo>

#include "common/forms/zoom_and_forms.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/documents/dispatch/dispatch_request.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/repeated_dispatch.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/files/file_bytes.h"
#include "shell/message_window.h"

static bool Refuse(const QString& text) {
  ShowMsg(text);
  return false;
}

static bool MayLeave(int deliveryId) {
  const QString obstacle = ObstacleToDispatch(deliveryId);
  return obstacle.isEmpty() || Refuse(obstacle);
}

// The row is marked only after the service has accepted the request; a refusal at an earlier step
// never reaches that update. A refusal has shown its message already, so the caller adds none.
static bool RecordHandover(const OutgoingDocument& document) {
  if (!MayLeave(document.Id)) return false;
  if (!IsDecisionValidForDispatch(document.Id))
    return Refuse(
        "Kvůli neplatnosti rozhodnutí (nebyl proveden přepočet, nebo datum přepočtu je vyšší, než datum vygenerování rozhodnutí) nelze provést jeho vypravení.");
  if (const QString failure = document.NeedsUpload ? UploadToRecordsService(document) : QString(); !failure.isEmpty())
    return Refuse("SELHAL EXPORT PDF SOUBORU DO SPSL: " + failure);
  ContactData contact = GetContactData(AgendaLetter(), document.To.Ident, document.Type);
  // The data box of the proposed way of dispatch takes precedence; that of the contact stays when
  // the proposal has none.
  contact.DataBox = DefaultIfEmpty(ProposeDispatchType(document.Id, contact).DataBox, contact.DataBox);
  const DispatchAnswer answer = RequestSpslDispatch({ document, way::kInPerson, contact });
  if (!answer.Accepted) return Refuse("Žádost o osobní předání se v SPSL nepodařilo zaznamenat " + answer.Text);
  // nvl keeps a posting date that is there already; only an empty one gets the present time.
  UpdateDelivery(document.Id, "SPSLVYPRAVENI = null, SPSLVYPRAVENO = 'O', DATUMODESLANI = nvl(DATUMODESLANI, sysdate)");
  CompleteReviewWorkflowStep(document.Id);
  if (!answer.Warning.isEmpty()) ShowMsg(answer.Warning);
  return true;
}

bool DispatchByPersonalHandover(const Handover& handover) {
  if (!handover.RowId) return false;
  const QString question =
      handover.Nonstandard
          ? "Zvolili jste nestandardní způsob vypravení dokumentu. Skutečně si přejete podat žádost o osobní předání dané písemnosti?"
          : "Skutečně si přejete podat žádost o osobní předání dokumentu?";
  const OutgoingDocument document = ReadOutgoingDocument(handover.RowId);
  // A document with the number of another goes the way without the service, even where the faculty
  // uses it.
  const bool served =
      !document.HasNumberOfAnother && IsSpslActive(DefaultIfEmpty(handover.Faculty, CurrentFaculty), true);
  if (handover.Ask && !AskYesNo(question + (served ? "\r\n\r\nBude požadováno vložení PDF doručenky." : "")))
    return false;
  if (!served) {  // dates that stand there already are evidence
    // For a row dispatched earlier only the empty dates are filled in, so obstacles to its leaving
    // no longer matter.
    if (!document.Dispatched && !MayLeave(document.Id)) return false;
    UpdateDelivery(document.Id, R"(
      DATUMODESLANI = nvl(DATUMODESLANI, sysdate), DATUMDORUCENI = nvl(DATUMDORUCENI, sysdate),
      DATUMPRECTENI = nvl(DATUMPRECTENI, sysdate))");
    return true;
  }

  // Chosen before anything is sent, so that giving up here leaves the row as it was.
  const QString receipt = ChooseAttachmentPdf("Vyberte PDF doručenky...");
  if (receipt.isEmpty()) return Refuse("Akce bude přerušena, nebyla vybraná doručenka.");
  // Once the hand-over is recorded, its receipt cannot be given again.
  if (!QFile::exists(receipt) || !IsWholePdf(LoadFile(receipt)))
    return Refuse("Akce bude přerušena, doručenka není celý dokument PDF.");
  // Read after the dialogs, during which the row may have changed. RecordHandover gets a fresh
  // copy for the same reason.
  QueryRows row = Rows("select * from DORUCOVANI where ID = :ID", { { "ID", document.Id } });
  int handedOver = document.Id;
  if (IsDispatchedWithoutSpsl(row, { .Faculty = document.To.Faculty })) {
    // The receipt belongs to the row that was handed over, so the id changes to that of the
    // repetition. A PreviousRowId other than 0 is used as that row; with 0 one is found or copied.
    // The result 0 means that nothing was dispatched.
    handedOver = RedispatchDocument(
        { document.Id, handover.ListRow ? *handover.ListRow : row, way::kInPerson, handover.PreviousRowId });
    if (!handedOver) return false;
  } else if (!row["DATUMODESLANI"].IsNull()) {
    return Refuse("Písemnost je již odeslána.");
  } else if (!RecordHandover(ReadOutgoingDocument(document.Id))) {
    return false;
  }
  // The hand-over is recorded by now, so a lost receipt is reported but the result stays true.
  if (!StoreDeliveryReceipt(receipt, handedOver)) ShowMsg("Nepodařilo se do spisovky nahrát doručenku.");
  return true;
}

// Returns true without storing anything where the service is not active, so true does not prove
// that there is a stored receipt.
bool StoreDeliveryReceipt(const QString& fileName, int deliveryId) {
  if (!IsSpslActive(CurrentFaculty, true)) return true;
  if (!deliveryId || !QFile::exists(fileName)) return false;
  const QString id = QString::number(deliveryId), key = OneTimeKey("DorucO");
  QString stored;
  {
    const WebHandOver request("Storage_store", key, id);
    // The identifier is the second part of the answer between colons: "a:512:b" gives "512". A
    // missing part or one that is no number becomes 0 below and counts as a failure.
    stored = SendWebRequest(
                 { .Kind = 8, .Key = key, .Redirect = "storage_store", .FileName = fileName, .StorageType = "SM" })
                 .section(':', 1, 1)
                 .trimmed();
  }
  if (stored.toLongLong() == 0) return false;
  // Written before the file goes to the service, so the row knows its receipt even when that
  // second step fails.
  UpdateDelivery(deliveryId, "DORUCENKYID = :STORED", { { "STORED", stored } });
  const OutgoingDocument document = ReadOutgoingDocument(deliveryId);
  QString ignored;  // the receipt is safe in the storage, and the service's failures are logged
  SendDocumentFileToSpsl({ .Ident = document.To.Ident,
                           .Surname = document.To.Surname,
                           .FirstName = document.To.FirstName,
                           .DeliveryId = deliveryId,
                           .DocumentType = document.Type,
                           .Description = QFileInfo(fileName).fileName(),
                           .ReferenceNumber = WorksOnApplications() ? document.To.Cj : QString(),
                           .SourceId = "DORUCENKA-" + document.To.Faculty + "-" + id,
                           .FileName = fileName },
                         ignored);
  return true;
}

void StoreDeliveryViaWeb(int deliveryId) {
  if (WebAppUrl.isEmpty()) return;
  try {
    // Only a row that has a document identifier and a posting date is worth a request; for others
    // this returns silently.
    if (Value(
            "select 1 from DORUCOVANI where ID = :ID and nvl(DOCYID, DOCYID2) is not null and DATUMODESLANI is not null",
            { { "ID", deliveryId } })
            .isNull())
      return;
    const QString id = QString::number(deliveryId), key = OneTimeKey(id);
    const WebHandOver request("Ulozeni_dorucovani_samostatne", key, id);
    SendWebRequest({ .Key = key, .Redirect = "uloz_dorucovani_samostatne" });
  } catch (const Error&) {
    // The document stays in the database, where every reader finds it.
  }
}

// One that a lost connection has left behind may have been posted already. It is taken up again, and keeps its name,
// unless the records service has it for the web application: it would not post that one.
int BegunRepetition(int deliveryId) {
  // Looks among the rows of the same study or application and takes the newest. With no match max
  // gives null, which toInt turns into 0.
  return Value(QString(R"(
           select max(ID) from DORUCOVANI d
            where %1IDENT = (select %1IDENT from DORUCOVANI where ID = :ID)
              and SPSLVYPRAVENIIDENT like :REPETITIONS and DATUMODESLANI is null and SPSLPV is null and %2)")
                   .arg(AgendaLetter(), NotCancelled("d")),
               { { "ID", deliveryId }, { "REPETITIONS", DocumentSourceId(deliveryId) + "-v%" } })
      .toInt();
}

// Posting dates and SPSLPV are not among the copied columns, since they belong to the one
// dispatch. CJ is copied, so the repetition goes under the number of the original.
RepeatedRow CopyDeliveryRowForRepeat(int deliveryId) {
  static const QString copied = R"(
    OIDENT, UIDENT, SIDENT, TYPSOUBORU, ID_EXTERNI, POPLATEKID, ID_ZADOSTI, ID_SPREZKUMY, DOCYID, DOCYID2, ULOZISTETYP,
    ULOZISTETYP2, ULOZISTEID, ULOZISTEID2, SPSLPODID, SPSLPODZDROJ, REKTORATNI, KLADNEROZH, SDRUZENY, POCETSTRANO,
    POSLATMAIL, DNYVYJADRENI, POZNAMKA, IMPORTFILENAME, CJ)";
  DbTransaction together;
  // The lock keeps two users from taking the same number.
  QueryRows original = Rows("select * from DORUCOVANI where ID = :ID for update", { { "ID", deliveryId } });
  // The Id stays 0, which RedispatchDocument reports as a row that could not be made.
  if (original.Empty()) return {};
  const QString document = DocumentSourceId(deliveryId);
  const QString owner = original["UIDENT"].IsNull() ? "SIDENT" : "UIDENT";
  RepeatedRow copy{ .Repetition = 2 };
  // Takes one more than the highest number used so far. The number is read after the third hyphen,
  // without its first letter: "a-b-17-v3" gives "v3", then 3, so the next is 4. This needs a
  // document identifier of exactly three parts. A text without a number gives 1, and the starting
  // value 2 stands.
  for (Dataset& earlier : Rows("select SPSLVYPRAVENIIDENT from DORUCOVANI where " + owner +
                                   " = :OWNER and SPSLVYPRAVENIIDENT like :REPEATS",
                               { { "OWNER", original[owner].Value() }, { "REPEATS", document + "-%" } }))
    copy.Repetition =
        std::max(copy.Repetition, earlier["SPSLVYPRAVENIIDENT"].Text().section('-', 3).mid(1).toInt() + 1);
  copy.Ident = document + "-v" + QString::number(copy.Repetition);

  // simplified turns the line breaks of the list into single spaces, so each comma in it must be
  // followed by a space or a new line.
  const QStringList columns = copied.simplified().split(", ");
  QVariantMap values{ { "DISPATCH", copy.Ident }, { "WHO", CurrentUserId } };
  for (const QString& column : columns) values[column] = original[column].Text();
  // Names and placeholders come from the same list and cannot get out of step: A and B give "A, B"
  // and ":A, :B". A column added to the list above needs no change here.
  copy.Id = InsertDocumentRow("insert into DORUCOVANI (SPSLVYPRAVENIIDENT, KDO, KDY, " + columns.join(", ") +
                                  ") values (:DISPATCH, :WHO, sysdate, :" + columns.join(", :") + ")",
                              values, "ID");
  together.Commit();
  return copy;
}
