// Who stands under a letter and who is named as handling it. The print dialog offers them; a bulk run asks again for
// each person.
#pragma once
#include "domain/letters/options/signatory.h"

class LetterPerson;
struct LetterOptions;

TUdaje DeanOf(const QString& faculty, const QString& printDate = {});
TUdaje ViceRector(const QString& printDate);  // empty where the officers' register decides: the user chooses one

struct ReferentSigner {
  TUdaje Who = {};
  QString Code = {};
};
struct ReferentQuestion {
  QString Code = {};  // the record's referent; an open appeal puts its own in his place
  bool English = false;
  bool OfTemplate = false;
};
ReferentSigner ReferentWhoSigns(const ReferentQuestion& question);
QString ReferentPersonId(const QString& code);  // OIDENT; empty when the referent is no known person

enum class HandlerRule {  // how the faculty's parameter is read; the letters differ in it
  Parameter,              // R the referent, U the user, else the faculty's text
  WithoutUser,            // R the referent, else the text
  Record,                 // U the user, T the text, else the referent
  RecordWithTitles,
  Referent
};
QString HandlerByParameter(const QString& referentName, HandlerRule rule = HandlerRule::Parameter);

struct OwnSigners {
  HandlerRule Handler = HandlerRule::Parameter;
  bool OfTemplate = false, Unsigned = false, OfRectorate = false;
};
// The dialog showed the referent and the dean of one person; in a bulk run the others have their own.
void TakeOwnSigners(LetterOptions& options, const LetterPerson& person, const OwnSigners& rule);
