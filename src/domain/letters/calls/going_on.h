// Whoever fails is called to comment on the end of his study, and it may be ended. But the office lets many a one go
// on, before his call or after it, and the lists of those who fail or were called are older. Every way in which it does
// so is recognised here, by what has changed in the study since a moment: the calls and decisions of a list ask it,
// that of a single student, and their dispatch.
#pragma once
#include <QDateTime>
#include <QString>

class Dataset;

// Since his call. "" = nothing has let him go on.
QString WhyGoesOn(int study, const QDateTime& since);
// The same, but of whom has not failed at all: an office also ends the studies of those who have failed a subject for
// the second time. All are evaluated again each week, and that clears none of these.
QString WhyGoesOnWithoutFailing(int study, const QDateTime& called);
// Since his call or decision was made. All are evaluated again each week: the letter of somebody who did not fail when
// it was made has another reason, and leaves.
QString WhyGoesOnSinceLetter(int study, const QDateTime& made);
// Since he began to fail, by his fulfilment or because a conditional enrolment has ended, or before, when the dean had
// allowed it already. Whoever never failed, or has missed an enrolment since, is on the list for another reason.
QString WhyGoesOnSinceFailing(int study);
// He has gone on since this call, and failed or missed an enrolment after that, or may have failed where that is not
// stored: he cannot be ended on it, and is called anew.
bool FailsAgain(int study, const QDateTime& called);

// His next state was entered by hand, and is better than his fulfilment was then, and is now. Before anybody was
// judged, "S" says nothing, nor does an "N" without a last day.
bool IsAllowedDespiteFulfilment(Dataset& study);
