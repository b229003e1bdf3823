// A copy of a row's values, taken when its editing begins: afterwards a window can see what changed, or put the
// old values back.
#pragma once
#include "platform/data/dataset.h"

struct FieldValues {
  QStringList Names = {}, Values = {};  // names in upper case; NULL is an empty text
};
using SavedFieldValues = std::optional<FieldValues>;

inline SavedFieldValues SavedRowValues;  // of the row that a main window edits; none outside edits

FieldValues SaveFieldValues(Dataset& dataset);
inline void FreeFieldValues(SavedFieldValues& store) { store.reset(); }
// Shows a message when no value of that name was saved.
QString GetSavedFieldValue(const QString& name, const SavedFieldValues& store = SavedRowValues);
// Writes the values back while the dataset is edited. List: "*SOBOR*SROC*", only these fields; empty = all.
void RestoreFieldValues(Dataset& dataset, const SavedFieldValues& store, const QString& list = {});
// A colleague's values come back with a save, or with its refusal, and are no changes of this edit.
QStringList UntouchedFields(Dataset& dataset);
void TakeColleaguesValues(Dataset& dataset, const QStringList& untouched, SavedFieldValues& store);
