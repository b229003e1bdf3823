// Small rules about one study that many windows and batches ask.
#pragma once

class Dataset;

struct CreditQuestion {
  QString Faculty = {}, Kind = {};
  int AdmissionYear = 0;
  bool OwnFlag = false;  // as the study says itself
};
bool IsCreditStudy(const CreditQuestion& study);
int GetPointsMode(const QString& faculty, const QString& kind, const QString& programKind);  // the kind of its average
int GetInstallationAverageKind(const QString& programKind);

struct DuplicateQuestion {
  int Level = 0, Study = 0, Person = 0;
  QString Faculty = {}, Programme = {}, Kind = {}, Field = {}, Form = {};
};
QString ListDuplicateStudies(const DuplicateQuestion& study);  // keys joined by ", "; "" = none

bool FillMedicalStudentNumber(int study);  // of one without a number
bool HasVisaObligation(const QString& citizenship, bool permanentResidence);
bool UsesRewardRules2018(QChar state, const QDate& stateDate);

struct ChangeDateOfField {
  bool Editing = false, FieldVisible = true, Suppressed = false, Empty = false;
  int Group = 0;  // of the field
};
bool ShowFieldChangeDate(const ChangeDateOfField& field);
void ClearNextStateFields(Dataset& study);
