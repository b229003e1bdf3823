/*
 * Judges whether the result kept in UVPR still agrees with the points and limits of an
 * application. InputsOf turns a row into plain values, EvaluateAdmission computes a result from
 * them, and FollowsFormerLimits compares it with the stored one; AwaitsItsResult adds the flags
 * that announce a pending recomputation. The limits come from the global AdmissionParams, which
 * LoadParamsOfApplication overwrites, so AwaitsItsResult and WhyTooManyPoints put the former ones
 * back at their end.
 */
#include "domain/applicants/stored_result.h"

#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "platform/one_of.h"

EvaluatedApplication InputsOf(Dataset& application) {
  const auto text = [&](const char* column) { return application[column].Text(); };
  EvaluatedApplication inputs{ .Faculty = text("UFAK"),
                               .Kind = text("UDRUH"),
                               .Form = text("UFST"),
                               .Result = text("UVPR"),
                               .Stopped = application["UZASTAVENEPRIJRIZ"].AsFlag(),
                               .CannotBeAdmitted = application["UNELZEPR"].AsFlag(),
                               .Documented = application["UVZDELANI"].AsFlag() && application["UPODKLADY"].AsFlag(),
                               .Decided = !application["UDROZH"].IsNull(),
                               .Additional = text("UDOD"),
                               .Reserve3 = text("UUREZ3"),
                               .ChosenSubject = text("UREZTXT1"),
                               .CodedParts = ExamPartsAreCoded };
  if (AdmissionParams.CountJ > 0) {  // nothing else needs it
    inputs.Citizenship =
        Value("select OOBC from OSOBA where OIDENT = :ID", { { "ID", application["UOIDENT"].Value() } }).toString();
  }
  for (int part = 1; part <= kExamParts; ++part) {
    const QString exam = "UZK" + QString::number(part);
    // A part without points is left unset, so that it is not taken for one with zero points.
    if (const Field& points = application[exam]; !points.IsNull()) inputs.Points.Set(part, points.AsNumber());
    inputs.Recognised.Set(part, application[exam + "UZN"].AsFlag());
  }
  return inputs;
}

bool FollowsFormerLimits(Dataset& application) {
  LoadParamsOfApplication(application);
  // The parameters must be loaded by now, as InputsOf and EvaluateAdmission read them. A different
  // result alone is not enough: a reason why the stored one stands makes this false.
  return LimitsHoldFor(application) &&
         EvaluateAdmission(InputsOf(application), AdmissionParams).Result != application["UVPR"].Text() &&
         WhyResultStands(application).isEmpty();
}

bool AwaitsItsPoints(Dataset& application) {
  const bool otherwise = IsAdmittedLater(application["UVPRDOPLNOVACI"].Text(), application["UVPRPREZKUM"].Text());
  return application["UVPRPREPOCITAT"].AsFlag() && !otherwise;
}

// A decision that has left can no longer follow them.
bool AwaitsItsResult(const QString& key) {
  QueryRows application = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", key } });
  if (application.Empty()) return false;
  const QScopedValueRollback params(AdmissionParams);  // of the application in the window
  // The two flags are asked first, as they need no parameters; only when neither decides are the
  // limits loaded and the result computed.
  return AwaitsItsPoints(application) ||
         (application["UPODKLADYPREPOCITAT"].AsFlag() && IsAdmittingResult(application["UVPR"].Text())) ||
         FollowsFormerLimits(application);
}

double MostPointsOf(int part) {
  constexpr double kAnyNumber = 1e6;
  // Zero means that no limit is set: with 0 here, 120 points pass, as 120 <= 1e6.
  return AdmissionParams.MaxPartPoints[part] > 0 ? AdmissionParams.MaxPartPoints[part] : kAnyNumber;
}

// Percentiles are computed of the points, and may be more than these.
QString WhyTooManyPoints(Dataset& application, int part, double points) {
  const QScopedValueRollback params(AdmissionParams);
  LoadParamsOfApplication(application);
  // Read only after the load, or it would be the limit of another application. With a limit of 50,
  // 50 points pass and 51 give the message.
  const double most = MostPointsOf(part);
  if (points <= most || AdmissionParams.Percentile || !LimitsHoldFor(application)) return {};
  return QString("zadáno bodů: %1, nejvýš jich lze získat %2").arg(points).arg(most);
}
