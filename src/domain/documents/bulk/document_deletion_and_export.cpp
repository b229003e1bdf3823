/*
 * Deletes stored documents that have not been dispatched, and exports stored ones to a folder. The
 * ways of deleting, by one row, by type or over the whole list, meet in DeleteUndispatched, which
 * clears the links, removes the rows in one transaction and only after the commit turns to the
 * records service. Callers working for one person go through DeleteAndReport, which shows errors
 * and answers with a bool, while the bulk action collects refusals for its report.
 * StoredAndUndispatched is the condition shared by the bulk deletion and the counts in its
 * warning.
 */
#include "domain/documents/bulk/document_deletion_and_export.h"

#include "common/forms/zoom_and_forms.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/bulk/bulk_download.h"
#include "domain/documents/bulk/document_list_walk.h"
#include "domain/documents/bulk/document_type_choice.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/output/external_generator.h"
#include "domain/services/records_service/document_actions.h"
#include "platform/files/file_bytes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The scholarships go to the newest decision of the same year that still has a letter, else to the newest at all.
// Returns how many proposals are left without a decision, and go.
static int UnlinkDoctoralDecision(const OutgoingDocument& document) {
  const QVariantMap letter{ { "ID", document.Id } };
  // The year is found through the letter's key, so it must be read before the next statement
  // clears that key.
  const QVariant year = Value("select SKR from DP_ROZHODNUTI where ID_ROZHODNUTI = :ID", letter);
  Change("update DP_ROZHODNUTI set ID_ROZHODNUTI = null where ID_ROZHODNUTI = :ID", letter);
  // The exam is looked up through the letter's row, which must therefore still exist. This is why
  // DeleteUndispatched deletes the row only after this call.
  Change("update SPREZKUMY set CJ_ROZHODNUTI = null where ID in (select ID_SPREZKUMY from DORUCOVANI where ID = :ID)",
         letter);
  const int gone = ReleaseProposals({ .Study = document.To.Ident, .Year = year.toString(), .Letter = document.Id });
  // Runs after the key was cleared, so the withdrawn decision counts as one without a letter. If
  // decision 7 has a letter and 9 has none, 7 is chosen; if neither has one, the nvl falls back to
  // 9.
  const QVariant newest = Value(R"(
      select nvl(max(case when ID_ROZHODNUTI is not null then ID end), max(ID))
        from DP_ROZHODNUTI where SIDENT = :STUDY and SKR = :SKR)",
                                { { "STUDY", document.To.Ident }, { "SKR", year.toString() } });
  LinkScholarshipsToDecision(document.To.Ident, {}, newest.toString());
  return gone;
}

// Deletes the rows in one transaction and only then tells the records service. Returns what that refused, and what went
// along. What hangs on them goes to their heir.
static QStringList DeleteUndispatched(const QList<int>& ids, bool tellService, int heir = 0) {
  // What was read of each document is kept here, because its number and addressee are needed for
  // the service after the rows are gone.
  std::vector<OutgoingDocument> deleted;
  int proposals = 0;
  DbTransaction together;
  for (const int id : ids) {
    // The lock holds the row until the end of the transaction, so nobody can dispatch it between
    // this test and the deletion. A throw on any row comes before the commit, so none of the given
    // documents is deleted.
    if (!Value("select DATUMODESLANI from DORUCOVANI where ID = :ID for update", { { "ID", id } }).isNull())
      throw Error("Písemnost je již odeslána, nelze ji vymazat.");
    if (IsHandedOver(id)) throw Error("Písemnost právě odesílá někdo jiný, nelze ji vymazat.");
    // The reference is valid only within this pass, since the next emplace_back may move the
    // elements.
    const OutgoingDocument& document = deleted.emplace_back(ReadOutgoingDocument(id));
    // With an heir the links move to the new document, so the decision is not unlinked and no
    // proposals are lost.
    if (heir)
      HandOverLinks(id, heir);
    else if (IsDoctoralDecision(document.Type) && !document.Repeats())
      proposals += UnlinkDoctoralDecision(document);
    // References to the document are removed before its row is.
    Change("update UZADOSTI set IDPISEMNOSTZ = null where IDPISEMNOSTZ = :ID", { { "ID", id } });
    UnlinkProtocolFromTerm(document.Type, { "ID = :ID", { { "ID", id } } });
    DeleteDeliveryRow(id);
  }
  // The service cannot be rolled back, so it hears of the deletion only once that is final. If it
  // refuses, the rows stay deleted and the refusal is returned as text.
  together.Commit();
  QStringList refusals;
  if (proposals > 0) refusals << NameLostProposals(proposals);
  for (const OutgoingDocument& document : deleted) {
    // The document of a repeated dispatch is the dispatched original.
    if (!tellService || !document.HasServiceNumber() || document.Repeats() || !IsSpslActive()) continue;
    const SpslAnswer answer =
        CancelSpslDocument({ document.To.Name(), document.To.Ident, document.To.WebId }, document.Link);
    if (!answer) refusals << "Nepodařilo se odstranit dokument ze spisovky.\r\n" + answer.ErrorText;
  }
  return refusals;
}

// Last year's applicants, who may still be listed, have got theirs by post.
static QString StoredAndUndispatched() {
  // Gives the tables together with the condition, so callers write "from" before it and add their
  // own "and" after it. KIND has to be bound.
  return QString(R"(
      DORUCOVANI d, DOCY y
       where d.TYPSOUBORU = :KIND and d.DATUMODESLANI is null and %1 and %2
         and y.DOCID = d.DOCYID and y.DOCUMENT is not null)")
             .arg(OwnDocuments("d"), NotCancelled("d")) +
         (WorksOnApplications() ? " and not " + PostedInFormerYear("d") : QString());
}

static QList<int> StoredUndispatched(const QString& ident, const QString& documentType, const QDate& since = {}) {
  QList<int> ids;
  for (Dataset& row : Rows(QString("select d.ID, d.KDY from %2 and d.%1IDENT = :IDENT order by d.ID desc")
                               .arg(AgendaLetter())
                               .arg(StoredAndUndispatched()),
                           { { "IDENT", ident }, { "KIND", documentType } })) {
    // Without a valid date everything is taken. With one, documents made on that very day are
    // included.
    if (!since.isValid() || row["KDY"].AsDay() >= since) ids << row["ID"].AsInt();
  }
  return ids;
}

static QString CountAmong(const QStringList& listed, const QString& documentType, const QString& condition,
                          const QString& what) {
  // A set, so that a person listed twice is not counted twice.
  const QSet<QString> keys(listed.begin(), listed.end());
  if (keys.isEmpty()) return {};
  int count = 0;
  // The condition on the keys only narrows the query; whether a row belongs to the list is decided
  // by the set. Letters are counted, so one person with two of them adds 2.
  for (Dataset& row : Rows("select d.UIDENT from " + StoredAndUndispatched() + " and " +
                               BetweenListed("d.UIDENT", keys) + " and " + condition,
                           { { "KIND", documentType } }))
    count += keys.contains(row["UIDENT"].Text());
  // Nothing is said about a count of 0, so the question to the user names only losses that would
  // really occur.
  return count == 0 ? QString() : QString("Z nich %1: %2\r\n\r\n").arg(what).arg(count);
}

// What was edited or signed elsewhere nobody can make again. Elsewhere than at the university most letters leave on
// paper and stay undispatched here.
static QString LossesAmong(Dataset& list, const QString& documentType) {
  // Both counts cover the whole list, and they can overlap: a letter loaded from a file yesterday
  // is in each of them.
  const QStringList listed = ListFieldValues(list, "UIDENT");
  return CountAmong(listed, documentType, CameAsFile("d"), "nahraných ze souboru") +
         (AtUniversity() ? QString()
                         : CountAmong(listed, documentType, "d.KDY < trunc(sysdate)",
                                      "vytvořených dříve než dnes, které už mohly odejít v listinné podobě"));
}

static bool DeleteAndReport(const QList<int>& ids, bool tellService, int heir = 0) {
  try {
    // A refusal of the service is shown but still gives true, because the rows are gone by then.
    // False means that an Error came and was shown.
    for (const QString& refusal : DeleteUndispatched(ids, tellService, heir)) ShowMsg(refusal);
    return true;
  } catch (const Error& error) {
    ShowMsg(error.Text);
    return false;
  }
}

// Unlike the deletions started by the user, this one asks nothing and lets an Error reach the
// caller.
void GiveBackDocument(int deliveryId) { DeleteUndispatched({ deliveryId }, true); }

// The day may also have been typed, so it is not taken back: an application with one counts as decided.
static QVariant DayLeftWithoutDecision(const QVariant& application) {
  // Null if the application has no day, or if it still has a decision that is not cancelled.
  return Value(
      "select UDROZH from PRIHLASKA where UIDENT = :ID and not exists (select 1 from DORUCOVANI d"
      " where d.UIDENT = :ID and d.TYPSOUBORU = 'ROZH' and " +
          NotCancelled("d") + ")",
      { { "ID", application } });
}

static void TellDayOfDecision(const QVariant& application) {
  const QVariant day = DayLeftWithoutDecision(application);
  if (day.isNull()) return;
  ShowMsg("V přihlášce zůstává datum rozhodnutí " + DateToText(day.toDate()) +
          ". Pokud uchazeči žádné rozhodnutí vydáno není, vymažte ho.");
}

bool DeleteDeliveryDocument(Dataset& deliveryRow, Dataset* personRow) {
  // Read before the deletion, as the row cannot be asked afterwards. For a type other than ROZH no
  // application is found, and no remark about the day follows.
  const QVariant application = Value("select UIDENT from DORUCOVANI where ID = :ID and TYPSOUBORU = 'ROZH'",
                                     { { "ID", deliveryRow["ID"].Value() } });
  IsSpslActive(CurrentFaculty, true);
  if (!AskYesNo("Skutečně si přejete vymazat označený dokument", true) ||
      !DeleteAndReport({ deliveryRow["ID"].AsInt() }, personRow != nullptr))
    return false;
  if (WorksOnApplications()) TellDayOfDecision(application);
  return true;
}

bool DeleteUndispatchedOfType(const QString& ident, const QString& documentType, Dataset* personRow, bool& done,
                              const QDate& since, int heir) {
  // The flag belongs to the caller and lets the deletion run once: the first call sets it, later
  // ones return true at once. STORNO and calls return before that and leave the flag as it was.
  if (documentType == "STORNO" || IsCallDocument(documentType) || std::exchange(done, true)) return true;
  QList<int> ids = StoredUndispatched(ident, documentType, since);
  // The heir may match the query itself and must survive; the default 0 is no key in the list and
  // removes nothing.
  ids.removeOne(heir);
  if (ids.isEmpty()) return true;
  IsSpslActive(CurrentFaculty, true);
  return DeleteAndReport(ids, personRow != nullptr, heir);
}

void TMenuActions::HromadneMazaniNedoruc(TComponent* sender) {
  const TMenuItem* item = ClickedDocumentItem(sender);
  if (!item) return;
  IsSpslActive(CurrentFaculty, true);
  const QString code = item->Hint;
  // The losses are counted only after the warning about the list has been accepted, and only for
  // applications.
  if (!MayRunOver(*DocumentActionList, "Hromadné mazání písemností") ||
      !AskYesNo("Skutečně si přejete provést hromadné smazání nevypravených písemností typu " + TypeName(*item) +
                "?\r\n\r\n" + (WorksOnApplications() ? LossesAmong(*DocumentActionList, code) : QString()) +
                "Akce je nevratná!"))
    return;
  bool found = false;
  int dated = 0;  // applications that keep the day of a decision which they no longer have
  QStringList failures;
  const DocumentWalkEnd end = WalkDocumentList(
      *DocumentActionList, { "Hromadné mazání nevypravených písemností", code == "PROT" },
      [&](const Addressee& person) {
        // In the agenda of studies the list stays empty, so this action deletes nothing there.
        const QList<int> ids = WorksOnApplications() ? StoredUndispatched(person.Ident, code) : QList<int>();
        if (ids.isEmpty()) return;
        found = true;
        // A locked application keeps its documents and only gets a line in the report. For the
        // others each person is a separate transaction, so those already done stay deleted if the
        // walk is stopped later.
        const QStringList reasons =
            person.FileElsewhere
                ? QStringList{ "Dokument nebyl odstraněn ze spisovky - přihláška je uzamčena pro úpravy." }
                : DeleteUndispatched(ids, true);
        for (const QString& reason : reasons) failures << person.Line() + " : " + reason.simplified();
        // Asked after the deletion, when the decision is gone. An application that keeps another
        // valid decision, or was locked and so kept this one, is not counted.
        dated += code == "ROZH" && !DayLeftWithoutDecision(person.Ident).isNull();
      });
  ShowWalkReport({ .Nothing = found ? "" : "Nebyla nalezena žádná požadavaná písemnost pro smazání",
                   .FailuresTitle = "Seznam neúspěšných mazání " + PersonsWord() + " :",
                   .Failures = failures,
                   .Done = "Mazání bylo ukončeno" },
                 end);
  if (dated)
    ShowMsg(QString("Počet přihlášek, ve kterých zůstává datum rozhodnutí: %1. Pokud uchazečům žádné rozhodnutí vydáno "
                    "není, vymažte ho.")
                .arg(dated));
}

void TMenuActions::HromadnyExport(TComponent* sender) {
  const TMenuItem* item = ClickedDocumentItem(sender);
  if (!item || !MayRunOver(*DocumentActionList, "Hromadné export písemností")) return;
  const std::optional<QString> folder = ChooseFolder("Vyberte složku pro export: " + item->Caption().remove('&'));
  if (!folder) return;
  // Calls in the agenda of studies differ twice below: the file name takes POZNAMKA in place of
  // the key of the row, and the call has to be in force instead of merely not cancelled.
  const bool calls = WorksOnStudies() && IsCallDocument(item->Hint);
  // WAITS marks what has been neither sent nor dispatched and may still be posted by hand. For
  // studies "1 = 0" stands in for the test of former years, so its negation holds for every row.
  const QString stored =
      QString(R"(
      select d.ID, d.KDY, d.TYPSOUBORU, d.DOCYID, %1 SVID,
             case when d.DATUMODESLANI is null and d.DATUMVYPRAVENI is null and not %5 then 'A' end WAITS
        from DORUCOVANI d, DOCY y
       where d.%2IDENT = :IDENT and d.TYPSOUBORU in (%3) and y.DOCID = d.DOCYID and y.DOCUMENT is not null and %4
       order by d.ID desc)")
          .arg(calls ? "d.POZNAMKA" : "d.ID", AgendaLetter(), QuoteList(item->Hint),
               calls ? CallInForce("d") : NotCancelled("d"), WorksOnApplications() ? PostedInFormerYear("d") : "1 = 0");
  bool found = false;
  QStringList failures, doubts;
  const DocumentWalkEnd end =
      WalkDocumentList(*DocumentActionList, { "Hromadný export písemností" }, [&](const Addressee& person) {
        for (Dataset& row : Rows(stored, { { "IDENT", person.Ident } })) {
          // Set before the file is read or saved, so a document that then fails is reported as a
          // failure and not as nothing found.
          found = true;
          const QByteArray file = ReadStoredDocument(row["DOCYID"].AsInt());
          const ExportName name{ row["TYPSOUBORU"].Text(), row["SVID"].Text(), row["DOCYID"].Text(), person.Ident,
                                 person.Name() };
          // Only the saving is guarded. After a failure the loop goes on, and the same document is
          // still examined for doubts.
          try {
            SaveFile(*folder + ExportFileName(name), file);
          } catch (const Error&) {
            failures << person.Line() + " : Nepodařilo se vytvořit soubor";
          }
          // A doubt does not prevent the export; the file is already saved and the user is just
          // told to look at it.
          if (!row["WAITS"].AsFlag()) continue;
          const QString doubt = DoubtAboutPosting(ReadOutgoingDocument(row["ID"].AsInt()), row["KDY"].AsDay());
          if (!doubt.isEmpty()) doubts << person.Line() + " : " + doubt;
        }
      });
  // With doubts present the list is no longer one of failures alone, so it gets a neutral title.
  ShowWalkReport(
      { .Nothing = found ? "" : "Nebyla nalezena žádná požadavaná písemnost pro export, PDF dokument nebyl vytvořen",
        .FailuresTitle = doubts.isEmpty() ? "Seznam neúspěšných exportů " + PersonsWord() + " :" : "Export byl ukončen",
        .Failures = failures + doubts,
        .Done = "Export byl ukončen" },
      end);
}
