#include "domain/checks/credit_sums.h"

CreditSum SumObtainedCredits(const CreditSumQuery&) { throw Error("Součet kreditů není k dispozici."); }
SubjectCredits SumCreditsPerSubject(const CreditSumQuery&) {
  throw Error("Součet kreditů podle předmětů není k dispozici.");
}
