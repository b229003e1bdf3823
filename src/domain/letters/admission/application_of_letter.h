// The application that a letter speaks of, also when the letter is made for the study that came of it.
#pragma once

class LetterPerson;
class QueryRows;

struct LetterApplication {  // empty for a study without an application
  QString Id = {};
  QString Filed = {}, Decided = {};  // days
  QString Admitted = {};  // likewise, in the supplementary procedure and on an appeal later than the dean's refusal
};
LetterApplication ApplicationOf(const LetterPerson& person);  // for appeals the archive comes first

// The last day for applications to its field: LHUTA, or PRISTI = 'A' once the field has that of the next admission.
QueryRows LastDayToApply(const QString& application);

// The delivery row of the application's newest decision that was not cancelled; letters quote its number and dates.
// One that the records service has not numbered bears the number of the application.
QueryRows DecisionInForce(const QString& application, const QString& caption = {});
// The same of the last call to mend the application (VYZVOV) that was delivered. VADY is what it called for, as far as
// that is known.
QueryRows DeliveredDefectNotice(const QString& ident);
