#include "domain/documents/delivery/decision_links.h"

#include <QRegularExpression>

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/scholarship_claims.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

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
  if (!ScholarshipTypeCondition.isEmpty())
    claims += " and TYPSTIP in (select KOD from TSTIP where " + PrepareSql(ScholarshipTypeCondition) + ")";
  const QString differs = " and nvl(IDROZH, -1) <> nvl(:LETTER, -1)";
  const QVariantMap values{ { "STUDY", study },
                            { "MONTH", decision["OBDOBIOD"].Text() },
                            { "YEAR", decision["SKR"].Text() },
                            { "DECISION", decision["ID"].Value() },
                            { "LETTER", decision["ID_ROZHODNUTI"].Value() } };
  DbTransaction together;
  Change("update WSTIP set IDROZH = :LETTER where " + claims + differs, values, "Nelze nastavit WSTIP.IDROZH");
  Change("update STIP set IDROZH = :LETTER where WID in (select WID from WSTIP where " + claims + ")" + differs, values,
         "Nelze nastavit STIP.IDROZH");
  FollowDoctoralDecisions(study.toInt());
  together.Commit();
}

int ReleaseProposals(const LostDecision& decision) {
  DbTransaction together;
  const QVariant other = Value(
      "select max(r.ID) from DP_ROZHODNUTI r join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI"
      " where r.SIDENT = :STUDY and r.SKR = :YEAR and d.ID <> :LETTER and " +
          NotCancelled("d"),
      { { "STUDY", decision.Study }, { "YEAR", decision.Year }, { "LETTER", decision.Letter } });
  if (!other.isNull()) LinkScholarshipsToDecision(decision.Study, {}, other.toString());
  const int gone =
      Change("delete from WSTIP where IDROZH = :LETTER and WDP is null and TYPSTIP in (select TYPSTIP from DP_MFVS)",
             { { "LETTER", decision.Letter } });
  together.Commit();
  return gone;
}

void UnlinkDecisionFromRequests(const QString& documentType, const Where& deliveries) {
  static const QStringList decisions{ "ROZHNT", "ROZS",   "ROZD",   "ROZPOP", "ROZH",   "ROZHMO", "ROZHUP", "ROZHOD",
                                      "ROZNS",  "ROZMSN", "ROZS04", "ROZS05", "ROZS06", "ROZS09", "ROZS10", "ROZS11",
                                      "ROZS12", "ROZH2",  "ROZHPR", "ROZP",   "ROZUP",  "ROZHO2" };
  if (deliveries.Text.isEmpty() || !decisions.contains(documentType.toUpper())) return;
  Change("update UZADOSTI set IDPISEMNOSTZ = null where IDPISEMNOSTZ in (select ID from DORUCOVANI where " +
             deliveries.Sql() + ")",
         deliveries.Values);
}

QString NezpKindCode(const QString& documentType) {
  return documentType == "NEZP01" ? "2" : documentType == "NEZP02" ? "P" : "M";
}

bool HasStudyState(const StudyStateQuestion& asked) {
  if (asked.Study.isEmpty() || (!asked.KnownState.isEmpty() && !asked.KnownSubState.isEmpty()))
    return asked.KnownState == asked.State && asked.KnownSubState == asked.SubState;
  return !Value("select 1 from STUD where SIDENT = :ID and SSTAV = :STATE and SZSTAV = :SUBSTATE",
                { { "ID", asked.Study }, { "STATE", asked.State }, { "SUBSTATE", asked.SubState } })
              .isNull();
}

bool OpenPersonRow(int ident, const QString& table, Query& row) {
  row.Close();
  row.SetSql("select * from " + table + " where " + AgendaLetter() + "IDENT = :ID", { { "ID", ident } });
  return ExecQuery(row);
}

QString PickTableHavingIdent(const QString& first, const QString& second, const QString& ident) {
  return Value("select 1 from " + first + " where " + AgendaLetter() + "IDENT = :ID", { { "ID", ident } }).isNull()
             ? second
             : first;
}

QString ProgramFilterExtra(QChar kind, const QString& alias) {
  if ((kind.isNull() ? AgendaLetter() : kind) != 'S' || !SameCode(Settings().FacultyCodeG, CurrentFaculty)) return {};
  return " or (" + alias + (alias.isEmpty() || alias.endsWith('.') ? "" : ".") + "PROGRAM = 'F') ";
}

QString ExtractStipId(const QString& text) {
  static const QRegularExpression number("STIPID([0-9]*)", QRegularExpression::CaseInsensitiveOption);
  return number.match(text).captured(1);
}

QString KeepDigitsAndBars(const QString& text) {
  static const QRegularExpression others("[^0-9|]");
  return QString(text).remove(others);
}
