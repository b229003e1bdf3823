/*
 * Checks whether a doctoral decision may go out, keeps its grade in step with the latest approved
 * evaluation, and moves reviews on after dispatch. GradeByBoard and UpdateDecisionEvaluation share
 * one query and one conversion, so both judge by the same row. A changed grade marks the decision
 * in DP_ROZHODNUTI to be computed again, and IsDecisionValidForDispatch refuses a decision so
 * marked. The review functions go by the number of open steps in SPREZPRUCHOD.
 */
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/requests/review_request_rules.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

bool IsDoctoralDecision(const QString& documentType) {
  return QStringList{ "ROZS12", "ROZS12Z", "ROZSPHD", "ROZSPHDZ" }.contains(documentType, Qt::CaseInsensitive);
}

bool IsDecisionValidForDispatch(int deliveryId) {
  QueryRows row = Rows(R"(
      select d.TYPSOUBORU, d.KDY MADE, r.KDY COMPUTED, r.PREPOCITAT
        from DORUCOVANI d, DP_ROZHODNUTI r
       where d.ID = :ID and r.ID_ROZHODNUTI = d.ID
       order by r.ID desc)",
                       { { "ID", deliveryId } });
  if (!IsDoctoralDecision(row["TYPSOUBORU"].Text())) return true;
  // Computed at 10:00 with the letter made at 10:05, the decision is valid; computed again at
  // 10:10 it is not, as the letter is then older than the result.
  return !row["PREPOCITAT"].AsFlag() && row["COMPUTED"].AsDate() <= row["MADE"].AsDate();
}

// Mark 2 gives B with 100 percent or none recorded, and C with, say, 80. An evaluation without a
// mark gives A, but no evaluation at all gives an empty text.
static QString GradeOf(Dataset& evaluation) {
  if (evaluation.Empty()) return {};
  const QString mark = evaluation["HODN"].Text();
  if (mark == "2") return evaluation["PROCENTO"].IsNull() || evaluation["PROCENTO"].AsNumber() == 100 ? "B" : "C";
  return mark.isEmpty() || mark == "1" ? "A" : mark == "3" ? "D" : mark.toLower();
}

// Those of the academic year and of the one before it.
static QueryRows LatestEvaluation(const QString& study, int year) {
  // PROCENTO is tested in the join, so an evaluation without a percentage still comes through. For
  // 2024 the rows of 2024 and 2023 compete, and the highest ROCID wins.
  return Rows(
      R"(
      select r.HODN, r.DATUMOR, s.PROCENTO
        from PHD_ROCNI r
        left join PHD_STIP s on s.PLANID = r.PLANID and s.ROK = r.ROK and s.KOHO = r.KOHO
                            and nvl(s.CISLORH, '-') = nvl(r.CISLORH, '-') and s.PROCENTO is not null
       where r.SIDENT = :STUDY and r.ROK in (:THIS_YEAR, :LAST_YEAR) and r.TYP = '0' and r.KOHO = '2'
         and r.STAVOPERACE = 'SCHVA' and nvl(r.HODN, '-') <> 'X' and r.AKTUALIZACE is null
       order by r.ROCID desc)",
      { { "STUDY", study }, { "THIS_YEAR", QString::number(year) }, { "LAST_YEAR", QString::number(year - 1) } },
      "Nepodařilo se oveřit hodnocení OR");
}

QString GradeByBoard(const QString& study, int year) {
  QueryRows latest = LatestEvaluation(study, year);
  return GradeOf(latest).toUpper();
}

CheckedEvaluation UpdateDecisionEvaluation(const DecisionEvaluation& decision) {
  try {
    QDateTime known = decision.Date;
    if (known.isNull())
      known =
          Rows("select DHODNOCENI from DP_ROZHODNUTI where ID = :ID", { { "ID", decision.DecisionId } })["DHODNOCENI"]
              .AsDate();
    QueryRows latest = LatestEvaluation(decision.Study, decision.Year);
    const QString found = GradeOf(latest), grade = DefaultIfEmpty(found, "A");
    const QDateTime date = latest["DATUMOR"].AsDate();
    // Found C against a given B goes on to the update, and so does an equal grade with another
    // date. No evaluation changes nothing, unless the given grade is "-".
    if ((found.isEmpty() || found == decision.Grade) && decision.Grade != "-" && (date.isNull() || date == known))
      return {};
    QVariantMap values{ { "GRADE", grade }, { "ID", decision.DecisionId } };
    if (!date.isNull()) values["EVALUATED"] = date;
    Change(QString("update DP_ROZHODNUTI set HODNOCENI = :GRADE, PREPOCITAT = 'A'%1 where ID = :ID")
               .arg(date.isNull() ? "" : ", DHODNOCENI = :EVALUATED"),
           values);
    return { true, grade };
  } catch (const Error& error) {
    return { .ErrorText = "Chyba ověření hodnocení OR: " + error.Text };
  }
}

void MinWageAmounts(int year, Query& query) {
  // Gives 1.2 times the amount in force on 1 July, rounded to tens: 15205 * 12 / 100 is 1824.6,
  // rounded 1825, times 10 is 18250. With no amount for that day it is 0.
  const QString amount = R"(
    (select round(nvl(max(CASTKA), 0) * 12 / 100) * 10 from MINMZDA
      where DOD <= to_date('1.7.%1', 'DD.MM.YYYY') and (DDO is null or DDO >= to_date('1.7.%1', 'DD.MM.YYYY'))))";
  query.Sql << "select " + amount.arg(year) + " CASTKAAKTROKNEW, " + amount.arg(year - 1) + " CASTKALONI from DUAL";
}

int GetScholarshipCap(int amount, int startYear, int reviewYear) {
  // Start 2024 and review 2025 still give 17500; a review in 2026 gives the amount passed in.
  return AtUniversity() && startYear <= 2024 && reviewYear <= 2025 ? 17500 : amount;
}

QString ReadFeeReviewValue(const QString& column, const QString& ident) {
  return Rows("select " + column +
                  " ANSWER from SPREZKUMY"
                  " where TYP = 'E' and VYSLEDEKF = 'V' and nvl(STAV, '-') <> :CANCELLED and IDENT = :ID",
              { { "CANCELLED", kRequestCancelled }, { "ID", ident } })["ANSWER"]
      .Text();
}

static int OpenSteps(const QVariant& review) {
  return Value("select count(*) from SPREZPRUCHOD where IDSPREZ = :ID and DSPLNENO is null", { { "ID", review } })
      .toInt();
}

// A step is the last one only while no other is open.
static void CompleteLastStep(const QVariant& review) {
  // The update below takes every open step of the review, so with two open it would complete both.
  if (OpenSteps(review) != 1) return;
  Change(
      "update SPREZPRUCHOD set DSPLNENO = sysdate, KDY = sysdate, OIDENT = :WHO where IDSPREZ = :ID and DSPLNENO is null",
      { { "WHO", CurrentUserId }, { "ID", review } });
}

// The first decision of an academic year names the student's newest request. That may be one for a change which has
// just come over the web: nobody has opened it yet, and it is still to be decided. A decision that is sent again leaves
// a request alone that was settled and has gone on since, mostly to the rectorate.
void CompleteReviewWorkflowStep(int deliveryId) {
  // A new EZ request is passed over unless the document type ends in Z: ROZS12 leaves it, ROZS12Z
  // may close it.
  const QVariant review = Value(R"(
      select s.ID from DORUCOVANI d, DP_ROZHODNUTI r, SPREZKUMY s
       where d.ID = :ID and r.ID_ZADOSTI = d.ID_SPREZKUMY and s.ID = r.ID_ZADOSTI and nvl(s.STAV, '-') <> '13'
         and not (s.TYP = 'EZ' and s.STAV = :NEW and d.TYPSOUBORU not like '%Z')
         and (s.DVYRIZENI is null and nvl(s.STAV, '-') not in ('3', '4', '5') or )" +
                                    IsFirstDispatch("d") + ")",
                                { { "ID", deliveryId }, { "NEW", kRequestNew } });
  if (review.isNull()) return;
  DbTransaction together;
  CompleteLastStep(review);
  // Counted again after the step: with two open at the start none was completed and the review
  // stays open, while a review without steps is closed at once.
  if (OpenSteps(review) == 0)
    Change("update SPREZKUMY set STAV = '13', DVYRIZENI = sysdate where ID = :ID", { { "ID", review } });
  together.Commit();
}

void SetReviewStepDone(const ReviewStep& step) {
  if (!WorksOnStudies() || !step.DeliveryId) return;
  const QVariant review = step.ReviewId.isEmpty() ? Value("select ID_SPREZKUMY from DORUCOVANI where ID = :ID",
                                                          { { "ID", step.DeliveryId } })
                                                  : step.ReviewId;
  // Checked before the question, so the user is asked only when one step is open. CompleteLastStep
  // counts again, as that may change while the question waits.
  if (review.isNull() || OpenSteps(review) != 1) return;
  if (!step.Ask || AskYesNo("Přejete si nastavit datum splnění posledního kroku", true)) CompleteLastStep(review);
}
