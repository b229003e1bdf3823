// Whom a letter is true of. The dispatcher asks here for every letter, whether it is made alone or for a whole list,
// and while its dialog is still open.
#pragma once
#include <QDate>

struct Letter;
struct OutgoingDocument;

// On rows of DORUCOVANI d: the letters of the student or applicant :ID, and those that the other office has sent to the
// applicant that he was, or to the student that he has become.
QString OfEitherOffice();

// Throws LetterRefused with what speaks against it.
void RequireTrue(const Letter& letter);

// The same before a letter that was made and waits is dispatched: why it is no longer true; empty = it is. Also of the
// letters of admission_conditions.h.
QString WhyNoLongerTrue(const OutgoingDocument& document);

// Until when an appellant may comment on the documents of his appeal, or add what it lacks; invalid = nobody has called
// him to.
struct AppellantsTime {
  QDate Last;
  QString May, Might;  // the end of "Odvolatel ... do 1.2.", and of "lhůta, ve které ..."
};
AppellantsTime TimeOfAppellant(const QString& application);
