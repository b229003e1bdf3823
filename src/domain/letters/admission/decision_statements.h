// The justification of a decision on admission: the conditions, whether they were met, the points and the rank. The
// decision letters print it, and the applicant window shows it on the tab of the decision.
#pragma once
#include "common/text/wording.h"

class Dataset;

struct ExamPartFacts {
  bool Active = false, FirstRound = false, BelowMinimum = false, Recognised = false;
  bool Sat = false;  // he came; points for results at school or for practice say nothing of that
  Wording Name = {};
  QString Code = {};       // "AJ" is the examination in English
  QString Points = {};     // "+" counts without points, "*" did not come
  QString RawPoints = {};  // behind a percentile
  double Minimum = 0;      // 0 or less = none
  int Maximum = 0;         // likewise
  double Weight = 0;       // of a percentile
  int Rank = 0;
};

struct RequiredDocument {
  Wording Name = {};
  bool Delivered = false;
};

// Numbers are texts as they are printed; an empty one is not given.
struct DecisionFacts {
  QString Faculty = {}, Kind = {}, Year = {};  // the kind of study; "2026/2027"
  bool Woman = false;
  QString Result = {};
  bool EducationMissing = false, DocumentsMissing = false;
  bool AfterDeadline = false;  // for the documents
  Wording UnmetCondition = {};
  QString Reason = {};             // the office's note on the documents that are missing
  QChar ForeignEducation = 'C';    // A proved, N not proved, X not verified; else it needs no recognition
  bool SpecialConditions = false;  // of Act No. 67/2022 Sb.
  std::vector<RequiredDocument> Documents = {};

  bool HasExamination = false;
  bool LacksPartner = false;  // the field is studied with another one, to which he is not admitted
  bool Percentile = false;    // of the first four parts
  bool SecondRound = false;   // alone gives the total
  bool ByPoints = false, ByRank = false;
  std::array<ExamPartFacts, 8> Parts = {};
  bool PartsOfHisYear = true;  // else the names are those of a later examination, and are not told
  QString FirstRoundMinimum = {}, FirstRoundMaximum = {}, Minimum = {}, Maximum = {};
  QString PointsNeeded = {}, LoweredMinimum = {};
  QString WaiverPoints = {};  // in the first round, which waive the second
  QString AdmittedNumber = {};
  QString LastRank = {};  // that set the first round's minimum, or the sum of ranks of the last one admitted

  QString FirstRoundPoints = {}, Total = {};
  QString Rank = {}, RankTo = {}, SumOfRanks = {}, TestNumber = {};
  QDate LastExam = {};  // the day on which he sat the last part

  bool LacksDocuments() const { return EducationMissing || DocumentsMissing; }
  bool Admits() const;  // by the result, unless documents are still missing at their deadline
  bool NeededNoExamination() const;
};

// Of a row of PRIHLASKA or NUCHA, which need not be saved. All three throw what cannot be read.
DecisionFacts DecisionFactsOf(Dataset& application, bool woman);
QStringList BuildDecisionStatements(const DecisionFacts& facts, bool english);  // the paragraphs
bool GivesReason(const DecisionFacts& facts);  // a refusal does, unless the application contradicts itself
QString BuildDecisionJustification(const DecisionFacts& facts, bool english);  // one sentence, for shorter letters

// The numbers that the justification names: points, places and limits. A stored decision that has others is no longer
// true. Documents that are still to come change none of them.
QString FiguresOfDecision(const DecisionFacts& facts);

// For a memo: every paragraph begins with nine blanks and ends with CR LF.
QString DecisionReasonText(const DecisionFacts& facts);
