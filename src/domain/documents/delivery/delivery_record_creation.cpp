/*
 * Makes the two rows an outgoing document starts from, DOCY for its content and DORUCOVANI for its
 * delivery, and has the records service number it. CreateDeliveryRecord looks for rows of an
 * earlier attempt, inserts a pair under a table lock if it has to, commits, and asks for the
 * number while it holds just the one row. The insert is committed before the service is called, so
 * a later failure has to delete the row or leave it for the next attempt.
 */
#include "domain/documents/delivery/delivery_record_creation.h"

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "common/sql/transactions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/persons/person_facts.h"
#include "domain/services/records_service/document_registration.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

QString SideOfWriter() {
  // Working for the whole installation is not enough: where AtUniversity() is false, program S
  // still gives N and only O gives A.
  const bool ofRectorate = WorksForWholeInstallation() && (AtUniversity() || RunningProgram == 'O');
  return ofRectorate ? "A" : "N";
}

// Takes the match with the lowest ID and replaces the whole record by it; no match leaves the keys
// empty, which the callers test.
static void FindUnfinished(const DeliveryRequest& request, const Where& ofRecord, DeliveryRecord& record) {
  QVariantMap values = ofRecord.Values;
  values["PERSON"] = request.PersonKey;
  QueryRows found = Rows("select ID, DOCYID, CJ, PID from DORUCOVANI where " + ofRecord.Text +
                             " and OIDENT = :PERSON and ULOZISTEID is null and DATUMODESLANI is null and " +
                             OwnDocuments("DORUCOVANI") + " and " + NotCancelled("DORUCOVANI") + " order by ID",
                         values);
  record = { found["ID"].Text(), found["DOCYID"].Text(), found["CJ"].Text(), found["PID"].Text() };
}

// A row with a null STAV counts too; without Nvl the comparison would be unknown and drop it.
static bool Finished(const Where& ofRecord) {
  return !SelectValues(
              "DORUCOVANI", "ID",
              { ofRecord.Text + " and Nvl(STAV, '-') <> 'S' and (ULOZISTEID is not null or DATUMODESLANI is not null)",
                ofRecord.Values })
              .isEmpty();
}

// The DOCY row comes first because the delivery stores its key. On a failure InsertOnce returns
// before the Commit that covers both.
static bool InsertRows(const DeliveryRequest& request, DeliveryRecord& record) {
  const int content = InsertRow({ .Table = "DOCY",
                                  .Values = { { "DOCTYP", request.DocumentType } },
                                  .Expressions = { { "KDY", "SYSDATE" } },
                                  .ReturningColumn = "DOCID" });
  if (content <= 0) {
    record.ErrorText = "Nepodařilo se založit záznam do DOCY";
    return false;
  }
  const int delivery = InsertRow({ .Table = "DORUCOVANI",
                                   .Values = { { "OIDENT", request.PersonKey },
                                               { request.RecordPrefix + QString("IDENT"), request.RecordKey },
                                               { "TYPSOUBORU", request.DocumentType },
                                               { "DOCYID", content },
                                               { "KDO", CurrentUserId },
                                               { "POSLATMAIL", request.SendByMail },
                                               { "REKTORATNI", SideOfWriter() } },
                                   .Expressions = { { "KDY", "SYSDATE" } },
                                   .ReturningColumn = "ID" });
  if (delivery <= 0) {
    record.ErrorText = "Nepodařilo se založit záznam do DORUCOVANI";
    return false;
  }
  record.Id = QString::number(delivery);
  record.DocyId = QString::number(content);
  return true;
}

static bool TakeReferenceNumber(const DeliveryRequest& request, DeliveryRecord& record) {
  const RegisteredDocument document =
      RegisterDocumentInSpsl({ .DocumentType = request.DocumentType,
                               .Name = request.RecordPrefix + request.RecordKey + " - " + request.DescriptionWord +
                                       ": " + GetCodeName("TPISEMNOSTI", request.DocumentType),
                               .Ident = request.RecordKey,
                               .WebId = request.WebId,
                               .DeliveryId = record.Id.toInt(),
                               .DocTypeKind = request.ServiceKind });
  const Where delivery{ "ID = :ID", { { "ID", record.Id } } };
  record.ErrorText = document.ErrorText;
  // Without a number the delivery row goes, even one from an earlier attempt. record.Id still
  // holds its key, so callers must go by the false result.
  if (document.ReferenceNumber.isEmpty()) {
    DeleteDeliveryRow(record.Id.toInt());
    return false;
  }
  record.ReferenceNumber = document.ReferenceNumber;
  record.Pid = document.Pid;
  Where row = delivery;
  row.Values.insert({ { "CJ", document.ReferenceNumber }, { "PID", document.Pid } });
  QString changes = "CJ = :CJ, PID = :PID";
  // The column and its bind are added together, so the statement names CREATED only when there is
  // a value for it.
  if (request.KeepReservationTime && !document.Created.isEmpty()) {
    changes += ", DATUMREZCJ = TO_DATE(:CREATED, 'DD.MM.YYYY HH24:MI:SS')";
    row.Values["CREATED"] = document.Created;
  }
  if (UpdateRows("DORUCOVANI", changes, row)) return true;
  // It must not be taken twice.
  record.ErrorText =
      "Číslo jednací " + document.ReferenceNumber + " bylo přiděleno, ale nepodařilo se ho zapsat k písemnosti.";
  return false;
}

// Two users may make the same document for the same people, both from the first one on.
static bool InsertOnce(const DeliveryRequest& request, const Where& ofRecord, DeliveryRecord& record) {
  DbTransaction together;
  // Others can still read the table, but not change it or take this lock. If A and B both found
  // nothing, B waits here until A commits, and its lookup below then sees A's row.
  Change("lock table DORUCOVANI in share row exclusive mode");
  if (request.OnlyOne &&
      !Value("select min(ID) from DORUCOVANI where " + ofRecord.Text + " and STORNO = 'N' and STAV is null",
             ofRecord.Values)
           .isNull()) {
    record.ErrorText = "písemnost již existuje";
    return false;
  }
  if (request.LookupExisting) FindUnfinished(request, ofRecord, record);
  // A delivery without its DOCYID cannot be gone on with, so it leads to a new pair as well.
  const bool found = !record.Id.isEmpty() && !record.DocyId.isEmpty();
  if (!found && !InsertRows(request, record)) return false;
  // Ends the table lock before NumberOnce turns to the records service; held longer, it would stop
  // everyone who writes deliveries.
  together.Commit();
  return true;
}

// While the records service gives the number, nobody else asks for one for this row.
static bool NumberOnce(const DeliveryRequest& request, DeliveryRecord& record) {
  const HeldRow claim("DORUCOVANI", record.Id.toLongLong());
  if (!claim) {
    record.ErrorText = "Písemnost právě zakládá jiný uživatel.";
    return false;
  }
  // Read again under the claim: another user may have got the number since the lookup, and then
  // the service is not asked.
  QueryRows row = Rows("select CJ, PID from DORUCOVANI where ID = :ID", { { "ID", record.Id } });
  record.ReferenceNumber = row["CJ"].Text();
  record.Pid = row["PID"].Text();
  return !record.ReferenceNumber.isEmpty() || TakeReferenceNumber(request, record);
}

bool CreateDeliveryRecord(const DeliveryRequest& request, DeliveryRecord& record) {
  // Called for its outage check, the result is not used. It stands before the inserts, so an
  // announced outage leaves no rows behind.
  if (!request.OnlyLookup) IsSpslActive(CurrentFaculty, true);
  record = {};
  const Where ofRecord{ "TYPSOUBORU = :KIND and " + QString(request.RecordPrefix) + "IDENT = :RECORD and not " +
                            OfFormerProcedure("DORUCOVANI"),
                        { { "KIND", request.DocumentType }, { "RECORD", request.RecordKey } } };
  if (request.LookupExisting) FindUnfinished(request, ofRecord, record);
  // True does not mean that a row was found: a pure lookup returns it with empty keys too.
  if (request.OnlyLookup || !record.ReferenceNumber.isEmpty()) return true;
  if (!IsMultiKodAllowed(AgendaLetter(), request.DocumentType) && Finished(ofRecord)) {
    record.ErrorText = "Dokument \"" + request.DocumentType + "\" je již vygenerován";
    return false;
  }
  const bool found = !record.Id.isEmpty() && !record.DocyId.isEmpty();
  if (!found && !InsertOnce(request, ofRecord, record)) return false;
  // Only a thrown error reaches the handler; a refusal comes back as false with its text. With
  // LookupExisting the row stays for the next call to go on with.
  try {
    return NumberOnce(request, record);
  } catch (const Error&) {
    // Who looks for no unfinished row would find the document made, and never give it a number.
    if (!request.LookupExisting) Attempt([&] { DeleteDeliveryRow(record.Id.toInt()); });
    throw;
  }
}
