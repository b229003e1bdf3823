// Rules about single fields of a study that its windows and batches share.
#pragma once

class Dataset;

bool UsesRewardRules2018(QChar state, const QDate& stateDate);

struct ChangeDateOfField {
  bool Editing = false, FieldVisible = true, Suppressed = false, Empty = false;
  bool Readable = true;  // the field, by the role's rights
};
bool ShowFieldChangeDate(const ChangeDateOfField& field);
void ClearNextStateFields(Dataset& study);
