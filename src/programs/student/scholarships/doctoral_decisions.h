// The yearly decisions on a doctoral student's income, the incomes that he declared, and the proposals of scholarships
// that follow from a decision. The batches and the window of one student share them. Whatever fails throws.
#pragma once
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/fees/money.h"

// Every column of DP_ROZHODNUTI r, the letter's CJ and DATUMODESLANI, and VYPRAVENO and PLATNE as A or N. A decision
// without a letter is valid. The caller adds the condition and the order.
QString BuildDecisionsSelect();

int AmountForGrade(const QString& grade, int year, int study);  // a month, in crowns

struct EvaluatedDecision {
  int Study = 0, Id = 0;
  QString Year = {};
  QString Grade = {};  // that it rests on; "-" = none yet
};
// Takes the board's latest evaluation into the decision and sets the amount by it. True when they changed.
bool KontrolaHodnoceniOR(const EvaluatedDecision& decision);

// After a change of what it was computed from; no letter can be made or dispatched until it is confirmed again.
// False means that it has been dispatched and stays as it is.
bool MarkForRecomputation(int decision);

struct DeclaredIncome {
  QString Institution = {};
  QDate From = {}, To = {};
  std::optional<Money> Amount = {};
  QString NoNumber = {};  // what was typed as the amount, such as "8000 Kč"
  bool Approved = true;
};
// The form's elements for the beginning, end, amount and approval are named in the web application's settings, module
// "zadosti": prijem_zacatek, prijem_konec, prijem_plat and prijem_schvaleno.
std::vector<DeclaredIncome> ReadRequestIncomes(int request);

QString DefaultDspScholarshipType(const QString& faculty, int year);  // empty = none is set

struct DspProposals {
  int Decision = 0;
  QString Type = {};
  QString FromMonth = {}, ToMonth = "999912";
  QStringList Without = {};  // months that get none
};
QStringList MonthsOfProposals(const DspProposals& proposals);  // for which the decision has a surcharge
// Those for which the study has a doctoral scholarship that came from no proposal.
QStringList MonthsGrantedByHand(const DspProposals& proposals);
// Earlier ones, which are closed for proposals, and for which the study has neither a proposal that is or will be paid
// nor a scholarship, or a lower one than this decision grants.
QStringList MonthsLeftUnpaid(const DspProposals& proposals);
// Those in which the student was none of the full-time ones, who alone have the scholarship.
QStringList MonthsOfOtherForm(int study, const QStringList& months);
// One for each month of the decision's surcharges that has no doctoral one yet; the amounts are copied. Returns their
// number. Call it inside a transaction.
int InsertDspProposals(const DspProposals& proposals);
