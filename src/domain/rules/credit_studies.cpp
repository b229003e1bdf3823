#include "domain/rules/credit_studies.h"

#include "common/feature_switches.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static bool IsDegree(const QString& kind) { return !kind.isEmpty() && QString("BDMN").contains(kind[0]); }

bool IsCreditStudy(const CreditQuestion& study) {
  const TParamsF& faculty = GetFacultyParams(study.Faculty);
  if (study.AdmissionYear < faculty.pmKreditSKR) return false;
  if (!Feature18548) return study.OwnFlag;
  if (study.Kind.startsWith('D')) return faculty.pmKreditD;
  return IsDegree(study.Kind) || faculty.pmKreditOst;
}

int GetPointsMode(const QString& faculty, const QString& kind, const QString& programKind) {
  if (SameCode(Settings().InstallationB, InstallationCode) && programKind == "S") return 3;
  const TParamsF& params = GetFacultyParams(faculty);
  const bool degree = IsDegree(kind), classified = degree ? params.pmSPkz : params.pmPPkz;
  if ((degree ? params.pmSPVQ : params.pmPPVQ) == "A") return 5;
  if ((degree ? params.pmSPsz : params.pmPPsz) == "N") return classified ? 2 : 5;
  return classified ? 1 : 7;
}

int GetInstallationAverageKind(const QString& programKind) {
  if (SameCode(Settings().UniversityInstallation, InstallationCode)) return 5;
  if (SameCode(Settings().InstallationD, InstallationCode)) return 1;
  return SameCode(Settings().InstallationB, InstallationCode) && programKind != "S" ? 14 : 3;
}
