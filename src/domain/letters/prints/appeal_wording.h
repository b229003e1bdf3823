// The words of the rector's decision on an applicant's appeal: its statement, verdict and justification. The print of
// the decision uses all three; the editor of the justification asks for the last.
#pragma once

class Dataset;

inline const QString kAppealTextMarker = "<B>!!! NEMAZAT !!!</B>";

struct AppealCase {
  bool AgainstRector = false;  // the appeal contests the rector's own decision on an appeal
  bool Unauthorised = false, Late = false, NoGrounds = false, Granted = false;
  bool Woman = false;  // the applicant
  QString Faculty = {};
  QString ContestedReference = {}, ContestedDate = {};
  QString DeanReference = {}, DeanDate = {};  // when the rector's decision is contested
  QString OwnText = {};                       // the official's; a granted appeal has two parts around the marker
};
// From a row of the decision's query: see appeal_decision.h.
AppealCase AppealCaseOf(Dataset& appeal, bool againstRector);

struct DecisionSignatory {
  bool RectorWoman = false, DeanWoman = false;  // the dean of the day of the contested decision
  QString DeanOfFaculty = {};                   // "děkana Přírodovědecké fakulty"
  QString Contested = {};                       // " ze dne …, č.j. …"
  bool OnMerits = false;                        // the appeal was admissible and in time
};
DecisionSignatory GetDecisionSignatory(const AppealCase& appeal);

QStringList BuildCompleteJustification(const AppealCase& appeal);  // its paragraphs, with marks

struct AppealVerdict {
  QString Statement = {}, Verdict = {};
};
AppealVerdict BuildAppealVerdict(const AppealCase& appeal, Dataset& row);

QString ColumnText(Dataset& row, const char* column);  // trimmed; empty when the query has no such column
