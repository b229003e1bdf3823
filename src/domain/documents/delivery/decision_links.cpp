/*
 * Ties DORUCOVANI rows to the fees, scholarships, doctoral decisions and requests they are about,
 * moves the ties to a replacement and clears them after a cancellation. LinkMatterOfFile chooses
 * one linker by the type of the document; its doctoral path goes through LinkDoctoralLetter to
 * LinkScholarshipsToDecision, which ReleaseProposals uses too. Changes of several steps share a
 * DbTransaction, and a function opens its own even when its caller already has one. The unlinking
 * functions differ in their order: those for requests and protocols read the delivery rows and so
 * come before a deletion, while TakeBackQualification comes after it.
 */
#include "domain/documents/delivery/decision_links.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/scholarship_claims.h"
#include "domain/requests/review_request_rules.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Claims from the decision's first month on get its letter, up to the month where a later decision
// with a letter in force begins. With this one from September and another of the same SKR with a
// higher ID from February, claims of September to January are linked here and those of February
// are left alone. A decision that starts in the same month, or has no letter, takes nothing away
// from this one.
void LinkScholarshipsToDecision(const QString& study, const QString& deliveryId, const QString& decisionId) {
  if (study.isEmpty() || (deliveryId.isEmpty() && decisionId.isEmpty())) return;
  QueryRows decision = Rows("select ID, SKR, OBDOBIOD, ID_ROZHODNUTI from DP_ROZHODNUTI where SIDENT = :STUDY and " +
                                QString(deliveryId.isEmpty() ? "ID" : "ID_ROZHODNUTI") + " = :ID order by ID",
                            { { "STUDY", study }, { "ID", deliveryId.isEmpty() ? decisionId : deliveryId } },
                            "Nelze zjistit \"období od\" k novému rozhodnutí");
  if (decision["OBDOBIOD"].IsNull()) return;
  // From the month of a newer decision on, the claims are that one's.
  QString claims = R"(WIDENT = :STUDY and nvl(ROKMESOD, ROKMES) >= :MONTH
    and not exists (
      select 1 from DP_ROZHODNUTI n join DORUCOVANI d on d.ID = n.ID_ROZHODNUTI
       where n.SIDENT = :STUDY and n.OBDOBIOD > :MONTH and n.OBDOBIOD <= nvl(WSTIP.ROKMESOD, WSTIP.ROKMES)
         and (n.SKR > :YEAR or n.SKR = :YEAR and n.ID > :DECISION) and )" +
                   NotCancelled("d") + ")";
  // Without this setting the claims are not limited by type. With it, the types in DP_MFVS are
  // accepted beside the TSTIP ones that meet the condition.
  if (!ScholarshipTypeCondition.isEmpty())
    claims += " and TYPSTIP in (select TYPSTIP from DP_MFVS union all select KOD from TSTIP where " +
              PrepareSql(ScholarshipTypeCondition) + ")";
  // Comparing with NULL would match nothing in SQL, so both sides fall back to -1. Rows that
  // already have the wanted letter are not written again, nor are empty ones when the links are
  // being cleared.
  const QString differs = " and nvl(IDROZH, -1) <> nvl(:LETTER, -1)";
  const QVariantMap values{ { "STUDY", study },
                            { "MONTH", decision["OBDOBIOD"].Text() },
                            { "YEAR", decision["SKR"].Text() },
                            { "DECISION", decision["ID"].Value() },
                            { "LETTER", decision["ID_ROZHODNUTI"].Value() } };
  DbTransaction together;
  Change("update WSTIP set IDROZH = :LETTER where " + claims + differs, values, "Nelze nastavit WSTIP.IDROZH");
  // The claims condition does not look at IDROZH, so this finds the same WSTIP rows although the
  // update before has just changed them. Here differs stands outside the subquery and tests STIP.
  Change("update STIP set IDROZH = :LETTER where WID in (select WID from WSTIP where " + claims + ")" + differs, values,
         "Nelze nastavit STIP.IDROZH");
  FollowDoctoralDecisions(study.toInt());
  together.Commit();
}

// Oracle takes an empty Decision as NULL, and the decision is then found by the request. The key
// in Request is that of a SPREZKUMY row, although DP_ROZHODNUTI calls the column ID_ZADOSTI.
void LinkDoctoralLetter(const DoctoralLetter& letter) {
  DbTransaction together;
  Change(
      "update DP_ROZHODNUTI set ID_ROZHODNUTI = :LETTER where ID = :DECISION or :DECISION is null and ID_ZADOSTI = :REQUEST",
      { { "LETTER", letter.Id }, { "DECISION", letter.Decision }, { "REQUEST", letter.Request } });
  // Has to follow the update: the search goes by the letter, as its ID is never an empty text, and
  // finds only a decision that already carries it in ID_ROZHODNUTI.
  LinkScholarshipsToDecision(letter.Study, QString::number(letter.Id), letter.Decision);
  if (!letter.ReferenceNumber.isEmpty())
    Change("update SPREZKUMY set CJ_ROZHODNUTI = :CJ where ID = :ID",
           { { "CJ", letter.ReferenceNumber }, { "ID", letter.Request } });
  together.Commit();
}

// Only these study fees are assessed by a decision. One on paper has its days at the fee.
static const QString kFeesWithoutDecision = R"(
  (TYP like 'S%' or TYP = 'XSAMO') and STAV = 'S' and SP1ROZHODES is null
  and not exists (select 1 from DORUCOVANI d where d.POPLATEKID = POPLATKY.ID and d.TYPSOUBORU = 'ROZP' and )";

// Links the fee only when there is no doubt which one it is. If fee 41 is the only one that fits,
// max(ID) gives 41; with 41 and 57 the case has no branch and gives NULL, so the document stays
// without a fee. A fee that the document already has is kept. The condition in fees is put into
// the SQL as it is and has to be complete, with its brackets closed.
static void LinkFeeOfFile(int document, const QString& study, const QString& fees) {
  Change(
      "update DORUCOVANI set POPLATEKID = (select case when count(*) = 1 then max(ID) end from POPLATKY"
      " where PIDENT = :STUDY and " +
          fees + ") where ID = :ID and POPLATEKID is null",
      { { "STUDY", study }, { "ID", document } });
}

// Considers the study's newest decision alone; if that one does not qualify, an older one is not
// tried. It must have PREPOCITAT 'N' and no letter in force, so a cancelled letter does not stand
// in the way. A document that is already the letter of some decision is left as it is, which makes
// a second run harmless.
static void LinkDoctoralDecisionOfFile(int document, const QString& study, const QString& number) {
  QueryRows decision = Rows(R"(
      select r.ID, r.ID_ZADOSTI from DP_ROZHODNUTI r
       where r.ID = (select max(ID) from DP_ROZHODNUTI where SIDENT = :STUDY) and r.PREPOCITAT = 'N'
         and not exists (select 1 from DORUCOVANI d where d.ID = r.ID_ROZHODNUTI and )" +
                                NotCancelled("d") + R"()
         and not exists (select 1 from DP_ROZHODNUTI former where former.ID_ROZHODNUTI = :DOCUMENT))",
                            { { "STUDY", study }, { "DOCUMENT", document } });
  if (decision.Empty()) return;
  DbTransaction together;
  // The decision's request is noted at the document too, unless the document already names one.
  Change("update DORUCOVANI set ID_SPREZKUMY = nvl(ID_SPREZKUMY, :REQUEST) where ID = :ID",
         { { "REQUEST", decision["ID_ZADOSTI"].Value() }, { "ID", document } });
  LinkDoctoralLetter({ .Id = document,
                       .Study = study,
                       .Decision = decision["ID"].Text(),
                       .Request = decision["ID_ZADOSTI"].Text(),
                       .ReferenceNumber = number });
  together.Commit();
}

// One that is granted month by month has a row for each, and its decision belongs to the newest. The file may have
// named its scholarship.
static void LinkMeritScholarshipOfFile(int document, const QString& study) {
  // The months of one grant share type and amount, so they count as one distinct value and
  // max(STIPID) picks the newest: rows 301, 302 and 303 of one type at 5000 each give 303. If one
  // of them had another amount, the count would be 2, the case would give NULL and no row would be
  // updated. The two last conditions keep a document that a current or archived scholarship
  // already names from getting a second one.
  Change(
      R"(
      update STIP set IDROZH = :ID
       where STIPID = (select case when count(distinct t.TYPSTIP || '-' || t.CASTKA) = 1 then max(t.STIPID) end
                         from STIP t join TSTIP y on y.KOD = t.TYPSTIP and y.STIPX = 'A'
                        where t.SIDENT = :STUDY and (nvl(t.VYPLATIT, 'A') <> 'N' or y.VYPLATIT = 'N') and )" +
          kScholarshipOfThisYear.arg("t") + R"(
                          and not exists (select 1 from DORUCOVANI d where d.ID = t.IDROZH and )" +
          NotCancelled("d") + R"())
         and not exists (select 1 from STIP where IDROZH = :ID) and not exists (select 1 from STIPARCH where IDROZH = :ID))",
      { { "STUDY", study }, { "ID", document } });
}

// An appeal against it stands at the request. The rectorate has requests of its own.
static void LinkRequestOfFile(int document, const QString& study, const QString& type) {
  if (AtUniversity() && WorksForWholeInstallation()) return;
  const AnsweredRequest request = RequestWithoutAnswer(study, type);
  if (request.Id == 0) return;
  // The test for an empty ID_SPREZKUMY guards the verdict as well: a document that already has a
  // request keeps both values.
  Change("update DORUCOVANI set ID_SPREZKUMY = :REQUEST, KLADNEROZH = :VERDICT where ID = :ID and ID_SPREZKUMY is null",
         { { "REQUEST", request.Id }, { "VERDICT", request.Verdict }, { "ID", document } });
}

// Codes are compared as they are stored, in capitals. A type without a branch of its own goes to
// LinkRequestOfFile, where RequestWithoutAnswer gets the type and an Id of 0 ends the search
// without a change.
void LinkMatterOfFile(int document) {
  QueryRows row = Rows("select SIDENT, TYPSOUBORU, CJ from DORUCOVANI where ID = :ID and SIDENT is not null",
                       { { "ID", document } });
  const QString study = row["SIDENT"].Text(), type = row["TYPSOUBORU"].Text();
  // The bracket added here closes the "not exists" that kFeesWithoutDecision leaves open for the
  // NotCancelled condition.
  if (type == "ROZP")
    LinkFeeOfFile(document, study, kFeesWithoutDecision + NotCancelled("d") + ")");
  else if (type == "VYZVP1" || type == "VYZVP2")
    LinkFeeOfFile(document, study, kStudyFeeTypes + " and " + OverdueFees());
  else if (type == "ROZS04")
    LinkMeritScholarshipOfFile(document, study);
  else if (IsDoctoralDecision(type))
    LinkDoctoralDecisionOfFile(document, study, row["CJ"].Text());
  else
    LinkRequestOfFile(document, study, type);
}

int ReleaseProposals(const LostDecision& decision) {
  DbTransaction together;
  const QString unpaid = "WDP is null and TYPSTIP in (select TYPSTIP from DP_MFVS)";
  // Counts the unpaid proposals of the whole study, not just those of the lost letter, because the
  // ones that move to another decision must still be counted afterwards. With 5 before, 3 taken
  // over and 2 deleted, the second count is 3 and the result 2.
  const auto count = [&] {
    return Value("select count(*) from WSTIP where (WIDENT = :STUDY or IDROZH = :LETTER) and " + unpaid,
                 { { "STUDY", decision.Study }, { "LETTER", decision.Letter } })
        .toInt();
  };
  const int before = count();
  const QVariant other = Value(
      "select max(r.ID) from DP_ROZHODNUTI r join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI"
      " where r.SIDENT = :STUDY and r.SKR = :YEAR and d.ID <> :LETTER and " +
          NotCancelled("d"),
      { { "STUDY", decision.Study }, { "YEAR", decision.Year }, { "LETTER", decision.Letter } });
  // Must come before the delete. The move gives proposals the other decision's letter, and only
  // those still under the lost letter are deleted; the other way round nothing would be left to
  // move.
  if (!other.isNull()) LinkScholarshipsToDecision(decision.Study, {}, other.toString());
  Change("delete from WSTIP where IDROZH = :LETTER and " + unpaid, { { "LETTER", decision.Letter } });
  const int gone = before - count();  // with those of months that the other decision does not grant
  together.Commit();
  return gone;
}

QString NameLostProposals(int proposals) {
  if (proposals == 0) return {};
  return QString(
             "S rozhodnutím zanikly i dosud nevyplacené návrhy stipendií: %1. Po vydání nového rozhodnutí je vygenerujte znovu.")
      .arg(proposals);
}

// The aggregate always returns one row, with NULL when no scholarship fits, so a value means that
// at least one month in STIP or STIPARCH is granted. An empty VYPLATIT counts as 'A'; only 'N'
// takes a month out.
bool StaysGranted(int letter) {
  return !Value(R"(
    select max(ROKMES)
      from DORUCOVANI d
      join (select IDROZH, ROKMES, VYPLATIT from STIP union all select IDROZH, ROKMES, VYPLATIT from STIPARCH)
        on IDROZH = d.ID
     where d.ID = :LETTER and d.TYPSOUBORU = 'ROZS04' and nvl(VYPLATIT, 'A') <> 'N')",
                { { "LETTER", letter } })
              .isNull();
}

// The former row must still exist, because its values are read from it; it is not changed here.
// The new document keeps what it already has, and only its gaps are filled.
void HandOverLinks(int former, int document) {
  QueryRows row = Rows("select UIDENT, SIDENT, CJ, POPLATEKID, ID_ZADOSTI, ID_SPREZKUMY, " + VerdictAnew("d") +
                           " VERDICT, POZNAMKA from DORUCOVANI d where ID = :FORMER",
                       { { "FORMER", former } });
  // A row with SIDENT belongs to a study even if it has UIDENT as well, and this decides below
  // which tables are searched and by which owner.
  const bool study = !row["SIDENT"].IsNull();
  DbTransaction together;
  Change(R"(
    update DORUCOVANI
       set POPLATEKID = nvl(POPLATEKID, :FEE), ID_ZADOSTI = nvl(ID_ZADOSTI, :REQUEST),
           ID_SPREZKUMY = nvl(ID_SPREZKUMY, :REVIEW), KLADNEROZH = nvl(KLADNEROZH, :VERDICT),
           POZNAMKA = case when TYPSOUBORU in ('ROZH', 'ROZHD', 'ROZH2') then POZNAMKA else nvl(POZNAMKA, :NOTE) end
     where ID = :DOCUMENT)",
         { { "FEE", row["POPLATEKID"].Value() },
           { "REQUEST", row["ID_ZADOSTI"].Value() },
           { "REVIEW", row["ID_SPREZKUMY"].Value() },
           { "VERDICT", row["VERDICT"].Value() },
           { "NOTE", row["POZNAMKA"].Value() },
           { "DOCUMENT", document } });
  // The request gets the new reference number only where it still shows that of the former
  // document, so a different number stays. If the former had none, the comparison with NULL
  // matches no row.
  Change(R"(
    update SPREZKUMY set CJ_ROZHODNUTI = (select CJ from DORUCOVANI where ID = :DOCUMENT)
     where ID = :REVIEW and CJ_ROZHODNUTI = :CJ)",
         { { "DOCUMENT", document }, { "REVIEW", row["ID_SPREZKUMY"].Value() }, { "CJ", row["CJ"].Value() } });
  // Each entry reads table, owner column, link column. "STIP.SIDENT.IDROZH" becomes "update STIP
  // set IDROZH = :DOCUMENT where SIDENT = :OWNER and IDROZH = :FORMER".
  static const QStringList ofStudy{ "STIP.SIDENT.IDROZH", "WSTIP.WIDENT.IDROZH", "DP_ROZHODNUTI.SIDENT.ID_ROZHODNUTI" };
  static const QStringList ofApplication{ "UZADOSTI.UIDENT.IDPISEMNOSTZ", "PRIHLASKA.UIDENT.UPROT1",
                                          "PRIHLASKA.UIDENT.UPROT2",      "PRIHLASKA.UIDENT.UPROT3",
                                          "PRIHLASKA.UIDENT.UPROT4",      "PRIHLASKA.UIDENT.UPROT5" };
  for (const QString& link : study ? ofStudy : ofApplication) {
    const QStringList names = link.split('.');
    Change(QString("update %1 set %3 = :DOCUMENT where %2 = :OWNER and %3 = :FORMER").arg(names[0], names[1], names[2]),
           { { "DOCUMENT", document }, { "OWNER", row[study ? "SIDENT" : "UIDENT"].Value() }, { "FORMER", former } });
  }
  together.Commit();
}

void UnlinkDecisionFromRequests(const QString& documentType, const Where& deliveries) {
  static const QStringList decisions{ "ROZHNT", "ROZS",   "ROZD",   "ROZPOP", "ROZH",   "ROZHMO", "ROZHUP", "ROZHOD",
                                      "ROZNS",  "ROZMSN", "ROZS04", "ROZS05", "ROZS06", "ROZS09", "ROZS10", "ROZS11",
                                      "ROZS12", "ROZH2",  "ROZHPR", "ROZP",   "ROZUP",  "ROZHO2" };
  // The subquery below reads DORUCOVANI, so this has to run while the rows are still there; once
  // they are deleted, it would find no requests to clear.
  if (deliveries.Text.isEmpty() || !decisions.contains(documentType.toUpper())) return;
  Change("update UZADOSTI set IDPISEMNOSTZ = null where IDPISEMNOSTZ in (select ID from DORUCOVANI where " +
             deliveries.Sql() + ")",
         deliveries.Values);
}

void UnlinkProtocolFromTerm(const QString& documentType, const Where& deliveries) {
  if (documentType.toUpper() != "PROT") return;
  const QString of = " in (select %1 from DORUCOVANI where " + deliveries.Sql() + ")";
  QStringList terms;
  // Each of the five columns is tested by itself, and one that does not hold an affected row is
  // set to its own value. If UPROT1 is 10, UPROT2 is 11 and row 11 is cancelled, UPROT1 stays 10
  // and UPROT2 becomes empty.
  for (const char* column : { "UPROT1", "UPROT2", "UPROT3", "UPROT4", "UPROT5" })
    terms << QString("%1 = case when %1%2 then null else %1 end").arg(column, of.arg("ID"));
  Change("update PRIHLASKA set " + terms.join(", ") + " where UIDENT" + of.arg("UIDENT"), deliveries.Values,
         "Chyba při aktualizaci přihlášky (výmaz ID zrušené písemnosti)");
}

// Call it after the certificate has been cancelled or deleted, otherwise that one still counts as
// proof and nothing is removed. Another certificate counts when it was dispatched or has its
// content in DOCY; the left join keeps dispatched ones that have no DOCY row.
void TakeBackQualification(const QString& study) {
  Change(R"(
      delete from KVALIFIKACE
       where QTYP = 'PRSE' and QSIDENT = :STUDY
         and not exists (select 1 from DORUCOVANI d left join DOCY y on y.DOCID = d.DOCYID
                          where d.SIDENT = :STUDY and d.TYPSOUBORU = 'PRSE'
                            and (d.DATUMODESLANI is not null or y.DOCUMENT is not null) and )" +
             NotCancelled("d") + ")",
         { { "STUDY", study } }, "Nepodařilo se zrušit záznam o kvalifikaci");
}
