/*
 * Copies a row's values as text into two parallel lists, where a name and its value share an
 * index, and looks them up or writes them back by that name.
 */
#include "shell/saved_field_values.h"

#include "shell/message_window.h"

FieldValues SaveFieldValues(Dataset& dataset) {
  FieldValues store;
  for (Field* field : dataset.Fields()) {
    store.Names << field->Name.toUpper();
    store.Values << field->Text();
  }
  return store;
}

QString GetSavedFieldValue(const QString& name, const SavedFieldValues& store) {
  const auto at = store ? store->Names.indexOf(name.toUpper()) : -1;
  // A store that holds nothing counts like an unknown name.
  if (at < 0) {
    ShowMsg("Nenalezena položka " + name + " v uložených hodnotách");
    return {};
  }
  return store->Values[at];
}

void RestoreFieldValues(Dataset& dataset, const SavedFieldValues& store, const QString& list) {
  const QString stars = list.toUpper();
  for (Field* field : dataset.Fields()) {
    // The stars on both sides stop partial matches: "*SROC*" does not select a field ROC.
    if (stars.isEmpty() || stars.contains('*' + field->Name.toUpper() + '*'))
      field->Set(GetSavedFieldValue(field->Name, store));
  }
}

QStringList UntouchedFields(Dataset& dataset) {
  QStringList names;
  for (const Field* field : dataset.Fields()) {
    if (!field->Changed()) names << field->Name.toUpper();
  }
  return names;
}

void TakeColleaguesValues(Dataset& dataset, const QStringList& untouched, SavedFieldValues& store) {
  for (qsizetype i = 0; store && i < store->Names.size(); ++i) {
    // Fields that the user changed keep their old saved value, so the edit still shows as a
    // change.
    if (untouched.contains(store->Names[i])) store->Values[i] = dataset[store->Names[i]].Text();
  }
}
