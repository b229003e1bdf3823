// Consents that people give and withdraw: for themselves, for one study or for one faculty. The person window shows
// them, the main window adds them to all people of the list, and the people learn of changes by e-mail.
#pragma once
#include "common/sql/row_helpers.h"

// State of a consent, also the column STAV of the overview: 1 given, 0 withdrawn, -1 neither.
QString ConsentStateText(int state, bool english = false, bool shortForm = false);

// All consents of a person. The caller's CalcFields fills CSTAVTEXT, CFAK, COIDSID and CFAKZKRSOUHLAS.
// condition: on s2s (the consent) and sc (its type).
bool OpenConsentsOverview(Query& query, int person, const Where& condition = {});

struct ConsentChange {
  int Record = 0, Person = 0;  // Record: the study or application
  QString Type = {};
  int Before = -1, Now = -1;
  QString Mail = {};              // empty: that of the person
  QStringList* Errors = nullptr;  // in a batch: takes what went wrong; null = the user is told how it ended
};
bool SendConsentChangeMail(const ConsentChange& change);  // true: it is queued

enum class ConsentScope { Person, Study, Faculty };
struct NewConsents {
  QString Type = {};
  ConsentScope Scope = ConsentScope::Person;
  QString Description = {}, EnglishDescription = {}, ShownToTeachers = {};
  QDateTime Date = {};     // null: nobody has said anything yet
  bool Withdrawn = false;  // what Date is of
};
// For the people of the active list who have no consent of this type in its scope. -1 and none: failed, which was told.
int CountMissingConsents(const NewConsents& consents);
struct PersonWithoutConsent {
  int Person = 0, Record = 0;  // Record: the newest
};
std::optional<std::vector<PersonWithoutConsent>> ListPeopleWithoutConsent(const NewConsents& consents);
int CreateConsentsForFilteredRecords(const NewConsents& consents);  // how many were made

struct SspConsent {
  int Study = 0;
  bool SendMail = false, Refresh = false;  // Refresh: the main window reads its data again
  QStringList* Messages = nullptr;         // takes what there is to say, under Heading; null = it is shown
  QString Heading = {};
};
// For data on specific needs. True: created; false also when it was there.
bool CreateSspConsent(const SspConsent& consent);
