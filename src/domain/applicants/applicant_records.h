// What the delivery of documents writes into an application, and the hash in the links of e-mails to applicants.
#pragma once

// By the applicant's key, else by that of the web.
bool SetApplicantFileState(int applicant, int webId, const QString& state);
bool IsApplicantFileElsewhere(const QString& fileState);  // it is locked for changes here
// That it is not, as a condition for statements over many applications; `table`: "N." before the column.
QString OpenFileCondition(const QString& table = {});
// First in the transaction of every window that writes what belongs to an application: a colleague may have closed the
// file since it was opened. Throws then, and else holds the application until the commit. Does nothing for students.
void RequireOpenFile(int application);

struct ApplicantDecision {
  int Applicant = 0;
  QDate Date = {};
  QString DocumentType = {};  // ROZHD supplementary admission, ROZH2 review, others the decision itself
  bool Overwrite = false;
};
// In the program for applicants only; true when there was nothing to do.
bool SetApplicantDecisionField(const ApplicantDecision& decision);

// The same as in the web application; "" while their common secret is not set.
QString MakeMailLinkHash(const QString& text);
