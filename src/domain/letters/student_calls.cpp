/*
 * Stores calls in STUD2VYZVA and keeps the rows of DORUCOVANI that deliver them in step.
 * SaveStud2Vyzva picks the columns that belong to the kind of call, then either inserts one row
 * and hands back its key, or updates one or several rows in a transaction. The update path also
 * sets the state of the deliveries and takes unsent letters away from calls whose content has
 * changed. SetDeliveryStateOfCalls can be used alone as well.
 */
#include "domain/letters/student_calls.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/stored_documents.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static const QStringList Kinds = { "VYZVY", "VYZVYZ", "VYZVYP" };

// Accepts "5", "5,7" and "IN (5,7)"; the last gives "(5, 7)". A part that is not a number becomes
// 0.
static QString Keys(const QString& ids) {  // numbers only, for a condition IN
  QStringList keys;
  for (const QString& id : QString(ids).remove("IN", Qt::CaseInsensitive).remove('(').remove(')').split(','))
    keys << QString::number(id.trimmed().toLongLong());
  return "(" + keys.join(", ") + ")";
}

// Lists only the columns that the kind uses, so an update leaves the others as they are.
static QVariantMap ColumnsOf(const StudentCall& call, const QString& kind) {
  QVariantMap columns{ { "SVDUVOD", call.Reason }, { "SVADUVOD", call.ReasonEn }, { "SVSTAV", call.State } };
  if (kind == "VYZVY") {
    columns["SVDNYVYJADRENI"] = call.Days;
    return columns;
  }
  columns.insert({ { "SVDZAPISU", call.EnrolmentDate },
                   { "SVHODINYOD", call.HoursFrom },
                   { "SVHODINYDO", call.HoursTo },
                   { "SVTEXT", call.Text },
                   { "SVPOZNAMKA", call.Note } });
  if (kind == "VYZVYP") {
    columns["SVDZAPISUDO"] = call.ClosingDate;
  } else {
    columns.insert(
        { { "SVOPATRENI", call.Measure }, { "SVZAPISMISTO", call.Place }, { "SVZAPISMISTOEN", call.PlaceEn } });
  }
  return columns;
}

static void Bind(Query& query, const QVariantMap& columns) { query.Bind(columns); }

static int Insert(const QVariantMap& columns) {
  Query query;
  // Both lists come from the sorted keys of the same map, so names and placeholders line up:
  // "(SVCJ, SVDT) values (:SVCJ, :SVDT)".
  query.SetSql("insert into STUD2VYZVA (" + columns.keys().join(", ") + ") values (:" + columns.keys().join(", :") +
               ")");
  Bind(query, columns);
  return ExecInsertReturning(query, "SVID");
}

static bool Update(const QVariantMap& columns, const QString& keys, const QString& caption) {
  QStringList changes;
  for (const QString& column : columns.keys()) changes << column + " = :" + column;
  Query query;
  query.SetSql("update STUD2VYZVA set " + changes.join(", ") + " where SVID in " + keys);
  Bind(query, columns);
  return ExecQuery(query, { .Execute = true, .Caption = caption });
}

// Compares stored and new values as trimmed text. SVSTAV is passed over, so a mere change of state
// does not cost a call its letter.
static QStringList CallsThatChange(const QVariantMap& columns, const QString& keys) {
  QStringList calls;
  for (Dataset& call : Rows("select * from STUD2VYZVA where SVID in " + keys)) {
    const bool changes = std::ranges::any_of(columns.keys(), [&](const QString& column) {
      return column != "SVSTAV" && call[column].Text().trimmed() != columns[column].toString().trimmed();
    });
    if (changes) calls << call["SVID"].Text();
  }
  return calls;
}

// A letter that has not left yet must not say what its call said before.
static void DropLettersOf(const QStringList& calls, const QString& kind) {
  for (const QString& call : calls) {
    for (Dataset& letter : Rows(R"(
           select ID from DORUCOVANI
            where TYPSOUBORU = :KIND and POZNAMKA = :CALL and DATUMODESLANI is null and DOCYID is not null)",
                                { { "KIND", kind }, { "CALL", call } }))
      LinkDeliveryDocument(letter["ID"].AsInt(), DocumentSlot::Main, 0);
  }
}

bool SaveStud2Vyzva(const StudentCall& call, QString& callId) {
  const QString kind = call.Kind.toUpper();
  if (!Kinds.contains(kind)) throw Error("Neznamy typ dokumentu");
  QVariantMap columns = ColumnsOf(call, kind);
  const QVariantMap author{ { "SVKDO", CurrentUserId }, { "SVDT", Clock() } };

  if (callId.trimmed().isEmpty()) {
    columns.insert(
        { { "SVSIDENT", call.StudyKey }, { "SVCJ", call.ReferenceNumber }, { "SVKOD", kind }, { "SVPID", call.Pid } });
    columns.insert(author);
    const int id = Insert(columns);
    // On failure callId stays empty, so saving again is still an insert.
    if (id == 0 || id == -1) return false;
    callId = QString::number(id);
    return true;
  }

  const QString keys = Keys(callId);
  // One update writes the same value to all its rows, so a list of calls would end up sharing a
  // single reference number.
  if (!callId.contains("IN", Qt::CaseInsensitive) && call.ReferenceNumber != "-1")
    columns["SVCJ"] = call.ReferenceNumber;
  // The early returns below leave without Commit, on which the promise of all or nothing rests.
  DbTransaction together;
  // Must come before the update; afterwards the rows would equal the new values and no call would
  // seem changed.
  const QStringList changed = CallsThatChange(columns, keys);
  if (!Update(columns, keys, "chyba update STUD2VYZVA") || !SetDeliveryStateOfCalls(callId, call.State, kind))
    return false;
  // Author and time stay untouched only if KeepAuthorWhenSent is set and the state is "S", the
  // value that SetDeliveryStateOfCalls takes for cancelled.
  if ((!call.KeepAuthorWhenSent || call.State != "S") && !Update(author, keys, "2 chyba update STUD2VYZVA"))
    return false;
  DropLettersOf(changed, kind);
  together.Commit();
  return true;
}

bool SetDeliveryStateOfCalls(const QString& ids, const QString& state, const QString& kind) {
  // A kind without deliveries to keep is no failure, so the caller may go on.
  if (!Kinds.contains(kind.toUpper())) return true;
  const bool cancelled = state.toUpper() == "S";
  // What still waits for the records service stays here. Restored it must be dispatched again.
  const QString taken = ", SPSLVYPRAVENI = null, DATUMODESLANI = case when " + WaitsForRecordsService("DORUCOVANI") +
                        " then null else DATUMODESLANI end";
  // POZNAMKA may hold other text than a key. The case lets only notes that look like numbers reach
  // TO_NUMBER, which would otherwise fail the whole statement. A state other than "S" empties
  // STAV.
  return UpdateRows("DORUCOVANI", "STAV = :STATE" + (cancelled ? taken : QString()),
                    { "TYPSOUBORU = :KIND and case when REGEXP_LIKE(POZNAMKA, "
                      "'^[+-]?[0-9]+([.,][0-9]+)?$') then TO_NUMBER(REPLACE(POZNAMKA, ',', '.')) else 0 end in " +
                          Keys(ids),
                      { { "STATE", cancelled ? "S" : "" }, { "KIND", kind.toUpper() } } });
}
