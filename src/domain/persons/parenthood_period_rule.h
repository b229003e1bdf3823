// How a recognised period of parenthood and its maternity part follow from the dates of the child. The window of the
// periods stores the result, and fees, deadlines and the state register count with it.
#pragma once

struct ChildFacts {
  bool Woman = false;  // the parent
  int Children = 1;    // born at once
  QDate Expected = {}, Born = {}, TakenIntoCare = {}, EndedEarly = {};
};
struct ParenthoodPeriod {
  QDate From = {}, To = {};
  QDate MaternityFrom = {}, MaternityTo = {};  // null without a maternity part
  QDate CertificateDue = {};
  QString Fault = {};  // says why there is no such period
};
ParenthoodPeriod ComputeParenthoodPeriod(const ChildFacts& child);
