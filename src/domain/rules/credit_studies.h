// Whether a study counts credits, and which kind of average it has.
#pragma once

struct CreditQuestion {
  QString Faculty = {}, Kind = {};
  int AdmissionYear = 0;
  bool OwnFlag = false;  // as the study says itself
};
bool IsCreditStudy(const CreditQuestion& study);
int GetPointsMode(const QString& faculty, const QString& kind, const QString& programKind);  // the kind of its average
int GetInstallationAverageKind(const QString& programKind);
