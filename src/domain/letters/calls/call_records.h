// A stored call, and its reference number from the records service. The window of calls and their run share this.
#pragma once
#include "domain/letters/student_calls.h"

class Dataset;
class DocumentPerson;

StudentCall ReadStudentCall(const QString& callId);  // its Kind is empty when there is none
void SetStandardReason(StudentCall& call);           // a call to enrol is always active and has a fixed reason

// The letter of a call to enrol again has set the last day for it at the study. Call it when the call has been
// cancelled or restored.
void FollowTermOfCall(const QString& callId);

// What was entered last is offered for the next new call. What is corrected for one student is his own, and not offered
// to latecomers, when the others have been told something else with a list.
class OfferedCalls {
 public:
  bool Take(const QString& kind, bool corrects, bool bulk);  // whether this entry is offered from now on

 private:
  QSet<QString> ofLists_;  // kinds whose last entry was for a list
};

inline const QString kNumberPending = "...";  // until the records service has given one
// Registers the call as a document of the student's file and stores the number. Returns what to tell when that failed;
// a call that `isNew` is then deleted.
QString RegisterCall(DocumentPerson& student, const QString& callId, const QString& kind, bool isNew);
QString CallSourceId(const QString& callId);  // under which the records service knows it

QString PersonLabel(DocumentPerson& person);  // "12 - Vzorný Adam"

// Why a call of this kind does not apply to the student; "" = it does. Whether he has enrolled already, or is not due
// yet, is asked in bulk only: for a single student the user knows why he calls.
QString WhyNotCalled(DocumentPerson& student, const QString& kind, bool bulk);
// A call to enrol tells of a term that was missed, and names another. Why that is not true today: the first is yet to
// come, or the other is over.
QString WhyNotCalledNow(const StudentCall& call);
// In bulk nobody gets a new call to the enrolment to which he has been called, nor in the procedure in which he has
// been called to comment.
QString WhyCalledAlready(DocumentPerson& student, const QString& kind);
// The key of a new call whose letter could not be signed or stored. Its next run takes it.
QString CallWithoutLetter(const QString& study, const QString& kind);

// A run for latecomers also calls those whose call the office has cancelled since the first one. It names them, unless
// nobody's call of the first run was left.
class CallsAfterCancellation {
 public:
  void Add(DocumentPerson& student, const QString& kind);  // who has got a new call
  void AddOther() { hasOthers_ = true; }                   // who has one already
  void Show() const;

 private:
  QStringList students_;
  bool hasOthers_ = false;
};

// For bulk commands on the calls `v` that have not left. An older one was forgotten when its student went on.
inline const QString kCallIsRecent = "nvl(v.SVDT, sysdate) >= add_months(sysdate, -4)";

// In the procedure that may end his study now. What was sent more than a year ago belongs to one that is over.
bool WasCalledToComment(int study);
// Elsewhere than at the university his call may have been printed alone. The office is asked whether it was posted, and
// its day is recorded.
bool WasCalledByPost(int study);

// Lists of whom to end are made by the stored fulfilment. Why it has to be evaluated again first: a subject was passed
// after it had said that he fails. "" = it holds. With `since`: no subject was passed from then on.
QString WhyEvaluateAgain(const QString& study, const QDateTime& since = {});

bool MayMakeCallsFor(const Dataset& list);  // asks when it is long
// Goes through the list in the progress window, outside any transaction, and returns to its row. The result has a line
// for each student whose step threw, and ends with a note when the walk did not reach the end.
QStringList WalkStudents(Dataset& list, const QString& caption, const std::function<void(DocumentPerson&)>& step);
void ShowCallsReport(const QStringList& faults, const QString& title, const QString& done);
