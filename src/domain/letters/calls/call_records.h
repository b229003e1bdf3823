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
int FirstLetterOfCall(const QString& callId);  // its delivery row, which repetitions follow; 0 = none
QString CallSourceId(const QString& callId);   // under which the records service knows it

QString PersonLabel(DocumentPerson& person);  // "12 - Vzorný Adam"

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

bool MayMakeCallsFor(const Dataset& list);  // asks when it is long
// Goes through the list in the progress window, outside any transaction, and returns to its row. The result has a line
// for each student whose step threw, and ends with a note when the walk did not reach the end.
QStringList WalkStudents(Dataset& list, const QString& caption, const std::function<void(DocumentPerson&)>& step);
void ShowCallsReport(const QStringList& faults, const QString& title, const QString& done);
