// Who is called, and whom a list leaves out. Each call threatens with the end of the study, and a list may hold
// anybody, so it calls only these, and names why not the others:
//   VYZVY, to comment on the end of his study: who has failed, and has not been let go on since, or who was called to
//     enrol, and has not done so
//   VYZVYZ, to enrol: who may go on, and has no day of the newest enrolment, nor has begun or come back for it
//   VYZVYP, to enrol after an interruption: whose interruption ends, and who has neither enrolled nor asked for more
#pragma once
#include <QDateTime>

class DocumentPerson;
struct StudentCall;

// Why a call of this kind does not apply to the student; "" = it does. Whether he has enrolled already, or is not due
// yet, is asked in bulk only: for a single student the user knows why he calls.
QString WhyNotCalled(DocumentPerson& student, const QString& kind, bool bulk);
// A call to enrol tells of a term that was missed, and names another. Why that is not true today: the first is yet to
// come, or the other is over.
QString WhyNotCalledNow(const StudentCall& call);
// In bulk nobody gets a new call to the enrolment to which he has been called, nor in the procedure in which he has
// been called to comment.
QString WhyCalledAlready(DocumentPerson& student, const QString& kind);

// In the procedure that may end his study now. What was sent more than a year ago belongs to one that is over.
bool WasCalledToComment(int study);
// Elsewhere than at the university his call may have been printed alone. The office is asked whether it was posted, and
// its day is recorded.
bool WasCalledByPost(int study);

// Lists of whom to end are made by the stored fulfilment. Why it has to be evaluated again first: a subject was passed
// after it had said that he fails. "" = it holds. With `since`: no subject was passed from then on.
QString WhyEvaluateAgain(const QString& study, const QDateTime& since = {});
