// Applies the requisite rules of subjects to the examinations of a study, and lists where a subject is used. Every
// check of obligations begins here, and the windows of examinations call it after a result has changed.
#pragma once
#include "domain/checks/exam_lines.h"
#include "domain/checks/protocol.h"

struct PrerequisitesQuery {
  int Study = 0;
  // Brings ZSPLCELK and ZSPLVSESEM in step with the results of the semesters and with the rules, in one transaction or
  // as a part of the caller's. Never with a limit.
  bool Recompute = false;
  bool Stores = true;    // else the same answer leaves no trace
  QDateTime Until = {};  // only what was fulfilled by then counts; null = all
};
struct Prerequisites {
  ExamRecords Records = {};  // all of the study, as they are stored afterwards
  ExamLines Fulfilled = {};  // the working set, without the subjects whose rules are broken
  Protocol Broken = {};      // empty when all rules hold
};
Prerequisites CheckPrerequisites(const PrerequisitesQuery& query);  // throws Error, and has changed nothing then
// He has passed the subject, which counts as soon as its requisite is fulfilled.
bool WaitsForRequisite(const ExamRecords& records, const QString& subject);
bool MayStoreCheckResults();  // else the role gets the same answers, and they leave no trace

// A study, then "SUBJECT*1" for what it fulfilled in another term and "SUBJECT*2" for what others fulfil. The tab of
// examinations fills it on request; CheckPrerequisites empties it.
inline QStringList FulfilledOtherwiseList;

QString RequisiteKindWord(QChar kind);
QString RequisitePurposeText(QChar purpose);  // begins with a blank unless it is empty

QStringList ListSubjectPlanGroups(const QString& faculty, const QString& subject);  // a line for each use; throws
