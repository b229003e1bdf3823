#include "domain/rules/study_field_rules.h"

#include "common/feature_switches.h"
#include "platform/data/dataset.h"
#include "platform/house.h"
#include "shell/session_state.h"

bool UsesRewardRules2018(QChar state, const QDate& stateDate) {
  const QDate begin(2018, 10, 1);
  return IsFeatureOn("28359-0") || (state == 'A' ? stateDate : Clock().date()) >= begin;
}

bool ShowFieldChangeDate(const ChangeDateOfField& field) {
  return !field.Empty && (field.Editing ? field.FieldVisible && !field.Suppressed : field.Readable);
}

void ClearNextStateFields(Dataset& study) {
  for (const char* column : { "SNSTAV", "SDNSTAV", "SDONSTAV", "SPONSTAV", "SNPSTAV", "SNZSTAV", "SNROC", "SNKRUH" })
    study[column].Clear();
}
