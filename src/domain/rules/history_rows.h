// Writes the history of studies and persons: what a tracked value was before a change, since when, and who changed it.
// Every save of a study or a person comes here; only the editor of the history adds rows by itself.
#pragma once
#include "shell/saved_field_values.h"

struct HistoryRow {
  QChar Table = 'S';  // S study, O person
  int Id = 0;         // its key
  QString Type = {}, Subtype = {};
  QDate Since = {};  // when the former value began to hold; null = from the beginning
  QString Year = {}, YearOfStudy = {}, Info = {}, Note = {};
  QDateTime Changed = {};         // null = now
  QStringList* Errors = nullptr;  // takes the messages; null = they are shown
};
int InsertHistoryRow(const HistoryRow& row);  // its key; -1 = failed
QChar HistoryClassOfType(QChar type);
// Cancels the rows of a study that say what held since that day or later, because it never did. The condition chooses
// their kind: "HTYP = 'S'". Throws DbError.
void CancelHistorySince(int study, const QDate& since, const QString& kind);

// Since when the value held that the edited row had before: by its own date field, else from the beginning.
QDate GetHistoryValidFrom(Dataset& row, QChar table, const QString& dateField,
                          const SavedFieldValues& before = SavedRowValues);

struct StudyStateValues {
  QString State = {}, Year = {}, YearOfStudy = {}, InterruptionReason = {}, LeavingReason = {};
  QString Internship = {}, InternshipCountry = {}, InternshipContract = {};
  QDate Since = {}, Until = {};
  QString Result = {}, Note = {};
};
StudyStateValues ReadStudyState(Dataset& study);
StudyStateValues ReadStateBeforeEdit(Dataset& study, const SavedFieldValues& before = SavedRowValues);
struct StateChange {
  StudyStateValues Before = {}, Now = {};
  bool Forced = false;             // keep it in any case
  bool ParenthoodChanged = false;  // another record of recognised parenthood
};
bool IsStateHistoryNeeded(const StateChange& change);
struct StateHistory {
  int Study = 0;
  StateChange Change = {};
  QDateTime Changed = {};
  QStringList* Errors = nullptr;
};
int InsertStateHistory(const StateHistory& history);  // 0 = no row was due

// -999 = no row was due.
int InsertBirthNumberHistory(int person, const QString& formerNumber, QStringList* errors = nullptr);

struct StudyFields {
  QString Field = {}, RegisterField1 = {}, RegisterField2 = {};
};
// Of its theses that are open and not defended.
void SyncThesisField(int study, const StudyFields& before, const StudyFields& now, QStringList& errors);
