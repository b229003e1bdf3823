/*
 * Withdraws an application's documents before they are dispatched and answers small questions
 * about document types. Cancelling turns the caller's description into one condition on
 * DORUCOVANI, which then serves the lock, the check that nobody is sending the rows, and the
 * change itself, all in one transaction. The remaining functions are single statements or lookups
 * that share nothing with it.
 */
#include "domain/applicants/document_cancelling_and_checks.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/message_window.h"

// The row's own key wins. Otherwise the first filled key of person, application and study is used,
// in that order, and only together with a type: with person 12 and application 801 the condition
// is OIDENT = 12, and 801 is not looked at.
static std::optional<Where> RowsOf(const UnsentDocument& document) {
  if (!document.DeliveryId.isEmpty())
    return Where("DATUMODESLANI is null and ID = :ID", { { "ID", document.DeliveryId } });
  for (const auto& [column, key] : { std::pair("OIDENT", document.PersonId),
                                     { "UIDENT", document.ApplicationId },
                                     { "SIDENT", document.StudyId } }) {
    if (key.isEmpty() || document.DocType.isEmpty()) continue;
    return Where(QString("DATUMODESLANI is null and TYPSOUBORU = :KIND and %1 = :ID").arg(column),
                 { { "KIND", document.DocType }, { "ID", key } });
  }
  return {};
}

bool CancelUnsentDocument(const UnsentDocument& document) {
  try {
    const std::optional<Where> rows = RowsOf(document);
    if (!rows) throw Error("Nejednoznačná definice dokumentu, storno bude přerušeno.");
    DbTransaction together;
    // The lock holds the rows until the commit, so it has to come before the hand-over check. The
    // newest row decides which branch follows.
    const QVariant docyId =
        Value("select DOCYID from DORUCOVANI where " + rows->Sql() + " order by ID desc for update", rows->Values);
    for (Dataset& row : Rows("select ID from DORUCOVANI where " + rows->Sql(), rows->Values))
      if (IsHandedOver(row["ID"].AsInt())) throw Error("Písemnost právě odesílá někdo jiný, nelze ji stornovat.");
    if (docyId.isNull()) {
      Change("update DORUCOVANI set STORNO = 'A' where " + rows->Sql(), rows->Values);
      UnlinkDecisionFromRequests(document.DocType, *rows);
    } else {
      // Other unsent rows with the same DOCYID go too, even those that the caller's condition did
      // not name.
      const Where unsent("DOCYID = :DOCY and DATUMODESLANI is null", { { "DOCY", docyId } });
      UnlinkDecisionFromRequests(document.DocType, unsent);
      for (Dataset& row : Rows("select ID from DORUCOVANI where " + unsent.Sql(), unsent.Values))
        DeleteDeliveryRow(row["ID"].AsInt());
    }
    together.Commit();
    return true;
  } catch (const Error& error) {
    ShowMsg(error.Text);
    return false;
  }
}

void SetDecisionMailFlag(const QString& value, const QString& application) {
  if (!WorksOnApplications() || application.isEmpty()) return;
  // A null STAV passes through nvl, because null <> 'S' would not be true in SQL.
  Change(R"(
    update DORUCOVANI set POSLATMAIL = :FLAG
     where UIDENT = :ID and TYPSOUBORU = 'ROZH' and KLADNEROZH = 'A' and DATUMODESLANI is null and STORNO = 'N'
       and nvl(STAV, 'X') <> 'S')",
         { { "FLAG", value }, { "ID", application } });
}

int FindDocumentTypeIndex(const QString& sourceWord) {
  const int kind = SourceKindFromName(sourceWord);
  // Kinds from that of TEVOROSTATNI upwards also give 0, so a caller cannot tell them from an
  // unknown word.
  return kind > 0 && kind < SourceKindFromName("TEVOROSTATNI") ? kind : 0;
}

QStringList ApplicantDocumentTypes() {
  QStringList codes;
  for (Dataset& type : Rows("select KOD from TPISEMNOSTI where PROGRAM in ('U', '*') order by KOD", {},
                            "Chyba při přípravě seznamu písemností"))
    codes << type["KOD"].Text();
  return codes;
}

bool IsRectorateDocumentType(const QString& code) {
  return Value("select REKTORATNI from TPISEMNOSTI where KOD = :KOD", { { "KOD", code } }) == "A";
}
