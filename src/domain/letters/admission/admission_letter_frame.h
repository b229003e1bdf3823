// What the applicant program's own layouts share: decisions, notifications and invitations. They draw on the fine page.
#pragma once
#include "domain/letters/engine/letter_frame.h"

// The faculty's address, telephone, web address and company numbers, as far as its parameters switch them on, in the
// current font and without a page break; then the generation stamp, if the faculty wants it. Returns the y below.
// GetFooterLimit reserves one line for each of them.
int PrintFacultyFooter(const QString& faculty, int y, const QString& stamp = {});

// The lines with which the study department of a unit ends its letters about appeals; a value that is not set is empty.
QStringList StudyDepartmentFooter(const QString& unit, const TParamsF& switches);
void PrintAtFoot(const QStringList& lines, int y);  // of the page, and never above y

// From the box's corner, as large as fits. On a PDF the picture keeps its own size. Callers go on below the box.
void DrawPictureInBox(const QImage& picture, const QRect& box);

struct PrintOut {  // one of the copies of a letter
  int Number = 1;
  bool Marked = false;     // headed "ORIGINÁL" or "STEJNOPIS"
  bool Conformed = false;  // all but the first are "v. r." and name who answers for them
  bool IsConformedCopy() const { return Conformed && Number != 1; }
};
void PrintCopyMark(const PrintOut& printOut, bool english);  // at the top; an English letter is a "Translation"

// The contact address, unless there is none or the applicant chose the permanent one.
PostalAddress ApplicantPostalAddress(const LetterPerson& applicant);

struct DecisionParties {
  QString Faculty = {};
  bool Woman = false, Lifelong = false, English = false;
};
QVariantMap PersonWordsOfDecision(const DecisionParties& parties);  // as texts/decision_statements.txt lists them

QString JoinWithAnd(const QStringList& items, bool english);  // "a, b a c"
