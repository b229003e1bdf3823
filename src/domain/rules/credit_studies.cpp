/*
 * Answers from the faculty's parameters and the installation whether a study counts credits and
 * which number stands for its kind of average. The tests run in a fixed order and the first that
 * fits decides, so moving one changes results.
 */
#include "domain/rules/credit_studies.h"

#include "common/feature_switches.h"
#include "domain/rules/study_codes.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

bool IsCreditStudy(const CreditQuestion& study) {
  const TParamsF& faculty = GetFacultyParams(study.Faculty);
  if (study.AdmissionYear < faculty.pmKreditSKR) return false;
  // A study admitted before pmKreditSKR has been refused by now, whatever its own flag says.
  if (!IsFeatureOn(Feature::CreditsByKind)) return study.OwnFlag;
  if (study.Kind.startsWith('D')) return faculty.pmKreditD;
  return IsDegreeStudy(study.Kind) || faculty.pmKreditOst;
}

int GetPointsMode(const QString& faculty, const QString& kind, const QString& programKind) {
  if (AtInstallation(Settings().InstallationB) && programKind == "S") return 3;
  const TParamsF& params = GetFacultyParams(faculty);
  const bool degree = IsDegreeStudy(kind), classified = degree ? params.pmSPkz : params.pmPPkz;
  if ((degree ? params.pmSPVQ : params.pmPPVQ) == "A") return 5;
  // Example: a degree study with pmSPVQ other than "A", pmSPsz "N" and pmSPkz set gives 2; without
  // pmSPkz it gives 5.
  if ((degree ? params.pmSPsz : params.pmPPsz) == "N") return classified ? 2 : 5;
  return classified ? 1 : 7;
}

int GetInstallationAverageKind(const QString& programKind) {
  if (AtUniversity()) return 5;
  if (AtInstallation(Settings().InstallationD)) return 1;
  return AtInstallation(Settings().InstallationB) && programKind != "S" ? 14 : 3;
}
