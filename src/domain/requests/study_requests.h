// What students have asked for in their requests (SPREZKUMY, for a stay abroad STAZ2STUD) and their studies do not show
// yet: a request waits, or was granted and is entered later. Whoever treats a whole list as if nobody had asked
// anything looks here, and leaves such students out. Alone a student is treated as the clerk wants.
#pragma once
#include <QDateTime>
#include <QString>

enum class Treated {
  MissedEnrolment,  // who interrupts or leaves does not enrol, nor has who asks to come back by the web missed it
  Charged,          // who interrupts or leaves
  Failed,           // any request may change that, apart from those about money and a thesis
  NeverCame,        // likewise, unless he does not want to study any more
};
// Empty = there is none. With `since`: none that has come, changed its state or was entered from then on.
QString WhyRequestComesFirst(int study, Treated as, const QDateTime& since = {});
// A state in which he does not study any more is planned for a day to come, until the last one given.
QString WhyStopsBy(int study, const QDate& last);
// An interruption that was planned since then.
QString WhyMayInterrupt(int study, const QDateTime& since);
enum class Granted {
  Since,
  OrEnteredSince,  // also one of the days before that was entered, or put right, only since then
  BeforeFailing,   // of those only an exception lets him go on
};
// A request that was granted since then, and of which the study need not show anything: he may go on.
QString WhyGranted(int study, const QDateTime& since, Granted when = Granted::Since);

// Subjects of his granted requests for recognition are not among his examinations yet. What was left out a year ago
// stays so. A condition on a study's key.
QString HasGrantedSubjects(const QString& study);
