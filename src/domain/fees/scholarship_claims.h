// The months in which scholarships are paid, and the approval that a changed claim loses. For the scholarship windows.
#pragma once

QString NextYearMonth(QString& year, QString& month);  // steps both on and returns them as "YYYYMM"

struct ChangedClaim {
  QString Id = {};         // WSTIP.WID; a claim that was paid out stays as it is
  QString YearMonth = {};  // set: the claim is not paid before this month
  QString Faculty = {};
};
void ResetStipendApproval(const ChangedClaim& claim);

// The proposals of a doctoral student that are not paid out yet take the amounts of the decisions whose letters they
// name, and wait for their approval again. They go when the decision grants nothing for their month or was cancelled.
// Returns how many changed.
int FollowDoctoralDecisions(int study);

// What was paid of a doctoral proposal (WSTIP w), with the additions to the archive: the office has paid more since, or
// the student has returned some.
extern const QString kPaidOfProposal;

// The months of a doctoral decision that were paid out with another amount, also by the former one while this one has
// no letter yet; nothing when there are none.
enum class PaidMonths { All, SinceConfirmed };  // the others were named when its surcharges were confirmed
QString NamePaidOtherwise(int decision, PaidMonths months = PaidMonths::All);

// A condition on STIP, whose alias is %1: those of former academic years stand there until somebody archives them.
inline const QString kScholarshipOfThisYear = "nvl(%1.ROKMES, '9') >= to_char(add_months(sysdate, -9), 'YYYY') || '09'";
