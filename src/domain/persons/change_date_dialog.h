// Asks for one date: since when a changed value holds, until when a document is valid, when something was handed over.
// Without an answer the user left; a null date is an empty one.
#pragma once
#include "domain/validation/date_year_checks.h"

struct DateQuestion {
  QString Label = {};        // "kdy student převzal průkaz"
  QDateTime Date = {};       // offered; when it has a time, the answer needs one, too
  bool OnlyChanged = false;  // the offered date is no answer
  Future After = Future::Asked;
  QDate Latest = {};          // null = any
  QList<QDate> Choices = {};  // only one of these; the last one is offered
};
std::optional<QDateTime> AskDate(const DateQuestion& question);

struct DateAfterQuestion {  // not later than now
  QString Label = {};
  QDateTime Date = {};
  QString Column = {};       // "SDDIPLODEBRAN": when a diploma was taken away, which is asked about once more
  bool NeedsChange = false;  // an empty date or the offered one is no answer
  QDate Reference = {};      // the diploma was handed over
  QDate Latest = {};
};
std::optional<QDateTime> AskDateWithReference(const DateAfterQuestion& question);

struct ChangeDateQuestion {
  QString Caption = {};  // of the window: "Změnila se trvalá adresa"
  QDate Date = {};
  QString Column = {};  // of the person, "ODOBC"; its history may set limits
  int Person = 0;
  bool ShowHint = false;  // a correction of a mistake leaves the date as it is
};
std::optional<QDate> AskChangeDate(const ChangeDateQuestion& question);

struct BirthNumberChange {
  QDate Since = {};
  bool SexChanged = false;
};
// Column "ODRODC" asks about the sex.
std::optional<BirthNumberChange> AskBirthNumberChange(const ChangeDateQuestion& question);
