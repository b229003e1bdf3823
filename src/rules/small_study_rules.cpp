#include "rules/small_study_rules.h"

bool IsCreditStudy(const CreditQuestion&) { return false; }
int GetPointsMode(const QString&, const QString&, const QString&) { return 0; }
int GetInstallationAverageKind(const QString&) { return 0; }
QString ListDuplicateStudies(const DuplicateQuestion&) { return {}; }
bool FillMedicalStudentNumber(int) { return false; }
bool HasVisaObligation(const QString&, bool) { return false; }
bool UsesRewardRules2018(QChar, const QDate&) { return false; }
bool ShowFieldChangeDate(const ChangeDateOfField&) { return false; }
void ClearNextStateFields(Dataset&) {}
