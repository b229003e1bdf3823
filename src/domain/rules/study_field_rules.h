// Rules about single fields of a study that its windows and batches share.
#pragma once

class Dataset;

bool UsesRewardRules2018(QChar state, const QDate& stateDate);

struct ChangeDateOfField {
  bool Editing = false, FieldVisible = true, Suppressed = false, Empty = false;
  int Group = 0;  // of the field
};
bool ShowFieldChangeDate(const ChangeDateOfField& field);
void ClearNextStateFields(Dataset& study);
