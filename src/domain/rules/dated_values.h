// The values of a study that each hold since a day: form, field, place and language of teaching, financing, teachers. A
// value is set together with its day, and the history keeps the former one with the day since when that held, so the
// past stays as it was. The post of a study through the main window writes that history by itself.
#pragma once
#include "domain/rules/history_rows.h"

struct DatedValue {
  const char *Column, *Since;  // "SFST", "SDDRUHFST"
  const char* Subtype;         // of its rows in the history
};
const DatedValue* FindDatedValue(const QString& column);  // null = the column has no day

// It holds since that day; null = it always has, which corrects a mistake. A value that the study has already keeps its
// day.
void SetDatedValue(Dataset& study, const DatedValue& column, const QVariant& value, const QDate& since);

struct FormerValue {
  const DatedValue& Column;
  QString Value = {};
  QDate Since = {};      // the enrolment into the programme unless it had a day of its own
  QDate Corrected = {};  // the day on which it was found to be a mistake; null = another value follows it
};
HistoryRow HistoryOf(const FormerValue& former);  // the row that keeps it; the caller adds the key of the study
