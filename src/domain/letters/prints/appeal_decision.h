// The layout of the rector's decision on an applicant's appeal. The print window's run calls it for a row of a query
// with these columns:
//   IRN, IRO, IRP, IRC, VYS     "A": no appeal at all; by somebody not entitled; late; without grounds; granted
//   CJ, DVYS, UCJ, UDROZH       reference number and day of this decision, and of the dean's
//   IOD, IOA, POC, UPREFERENT   the official's text, "A" when it is the whole justification; attachments; the official
//   UIDENT, UFAK, FAK6, SKR, DRU, FST, JAZ, UFID, USTUPR, UNOBOR1, UDS            the application
//   TIT, JM, UJMENO, UPRIJMENI, UTITUL, UTITULZA, POHL, URODC                     the applicant
//   ADR, BYT, PSC, MES, ZEM, ADRTRV, ULICET, BYTT, PSCT, MESTOT, STATT            delivery and permanent address
//   UPMTYPOSOBY, UPMJMENOZAST, UPMDATNAREVIDC, UPMULICE, UPMPSC, UPMMESTO, UPMSTAT   the representative
//   REK, RKT, PRR, PRT          the rector, and who signs on the rector's behalf, with their titles
#pragma once

class Dataset;

struct AppealDecision {
  bool AgainstRector = false;  // its own number and day are then left to be written by hand
  QString Reference = {};
  int Exemplar = 1;  // 1 the original, 2 the copy
  bool PrintReferentName = true;
  bool Draft = false;  // a missing day is shown as "XX.XX.XXXX", and the text is printed all the same
  QString Stamp = {};
};
int PrintAppealDecision(Dataset& appeal, const AppealDecision& decision);  // from the open page on; its pages

QString CheckDecisionInputs(Dataset& appeal);  // what must be filled in first, a line each; empty = nothing
