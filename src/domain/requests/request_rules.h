// What holds for the requests of applicants (UZADOSTI), apart from any window: which fields of one may be changed now,
// what is missing before it is saved, which request bars another, and which letters answer it.
#pragma once
class Dataset;

inline const QString kUndecided = "X", kGranted = "S", kRefused = "Z", kStopped = "K";  // VYSLZADOSTI

// The faculty decides on appeals against its answers to such requests itself.
bool IsFacultyReviewingRequest(const QString& faculty, const QString& requestType);

// Who cancels the main document of a request cancels the request, with its copies: it has no result and no answer, and
// bars no other one. What the applicant has been told holds all the same. A condition on a row of UZADOSTI.
QString RequestInForce(const QString& request);
// Whether a copy follows its original: while that can be decided, and not when its application was never taken over
// from the web, or its file is closed. Likewise a condition.
QString FollowsOriginal(const QString& request);
// Whoever has asked to be let off the admission fee owes it only once that is refused, and has some days to pay it
// then. A condition on an application.
QString IsFeeWaiverOpen(const QString& application);
// For that reason, as he has no fee in force, or it may have been paid. Empty: it is owed.
QString WhyFeeIsNotOwed(int application);
// The waiver was granted when his admission had been stopped for the fee, and nothing makes it go on. Empty: it runs.
QString StaysStoppedAsUnpaid(int application);
// An appeal against such a refusal that came through the filing office was granted: it changes nothing at the request
// itself, by which he is let off. Empty: none of his is refused.
QString StaysRefused(int application);
// The examination was waived, or put off, when the others were invited, and he has no invitation since it is not any
// more.
bool MissesInvitation(int application);
// Nor does he come to the enrolment who has asked to enrol from a distance. Likewise a condition.
QString IsDistanceEnrolmentOpen(const QString& application);
QString IsDistanceEnrolmentUngranted(const QString& application);  // of these, who cannot have enrolled so

// The newest attachment that he has handed in since and nobody has rejected, also in his other application of the year
// or to his study. Whoever was called for something is not treated then as if he had not answered.
QDate LastHandedInSince(const QString& application, const QDateTime& since);

QString DecisionLetterOf(const QString& requestType);  // empty = it has none
bool WasDecisionSent(Dataset& request);                // and holds; also one that the office has written itself
bool WasResultSent(Dataset& request);                  // the same, or that on its copy at another application
// The same as a condition on the key of a request and the code of the letter, as they stand in a statement.
QString DecisionSent(const QString& request, const QString& letter);
// The office has written the answer itself. Put in from a file, it names no request. A condition on a row of UZADOSTI.
QString AnsweredFromFile(const QString& request, const QString& letter);
// The dean has granted the request. Empty `since`: at any time; else it was entered after that, whatever its own day.
bool IsExaminationWaived(const QString& application, const QDateTime& since = {});
bool IsSubstituteTermGranted(const QString& application, const QDateTime& since = {});
bool IsFeeWaived(const QString& application);
bool IsSubstituteTermAwaited(const QString& application);  // nobody has decided on the request yet
bool IsExaminationWaiverAwaited(const QString& application);
bool AnswersRequest(const QString& letterCode, const QString& requestType);

struct RequestFacts {     // beyond the columns of the row
  bool IsNew = false;     // else it is corrected
  bool ReadOnly = false;  // it is only looked at
  bool Docked = true;     // the window was opened from the documents of a main window
  bool Numbered = false;  // the records service gives its reference number
  bool NewestAppeal = false;
  bool AppealDecided = false;  // the application has its result, which the request follows
  QString Faculty = {};        // of the application
};

struct RequestAccess {  // false = the field only shows
  bool Reference = false, Type = false, Received = false, Need = false;
  bool Result = false, ResultDate = false, Reasons = false;
  bool AppealFlag = false, PassedFlag = false, Defects = false, Premature = false;
};
RequestAccess AccessToRequest(Dataset& request, const RequestFacts& facts);

// Columns that follow from others: an undecided request has no date of its result, and a change of the two flags may
// take the review back.
void DropUndecidedDates(Dataset& request, const RequestFacts& facts);
void DropReview(Dataset& request, const RequestFacts& facts);

// The detail of a request for a substitute date (VYSLEDEKN). The first and the third kind name a date.
struct SubstituteDetail {
  enum Choice { NoObjection, AfterRegularDate, WeakReasons, AfterSubstituteDate };
  int Chosen = NoObjection;
  QString RegularDate = {}, SubstituteDate = {};  // as typed
  const QString& DateOfChoice() const { return Chosen == AfterRegularDate ? RegularDate : SubstituteDate; }
  bool NamesDate() const { return Chosen == AfterRegularDate || Chosen == AfterSubstituteDate; }
};
SubstituteDetail DetailOf(Dataset& request);
void FollowResult(SubstituteDetail& detail, const QString& result, bool isNew);

// The captions of what is missing, one by one.
QStringList MissingInRequest(Dataset& request, const RequestFacts& facts, const SubstituteDetail& detail);

struct RequestOwner {
  int Application = 0, Person = 0;
  QString Faculty = {}, Year = {};
  bool Admitted = false;
};
RequestOwner OwnerOfRequest(Dataset& application);  // a row of NUCHA or AUCHA
// Why the request cannot be saved beside the others of the applicant; empty = it can. Throws.
QString WhyNoSuchRequest(Dataset& request, const RequestOwner& owner, bool isNew);
