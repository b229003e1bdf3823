/*
 * Reduces a row of an application to the few facts that matter and translates them into a
 * statistical code. The tests go from the strongest fact to the weakest: a stop, an admission, a
 * refusal with a special reason, then the plain refusals.
 */
#include "domain/applicants/admission_outcome.h"

#include "domain/rules/admission_result_codes.h"
#include "platform/data/dataset.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"

AdmissionOutcome AdmissionOutcomeOf(Dataset& application) {
  const Field& sixth = application["UZK6"];
  return { .StopReason = application["UZASTAVENEPRIJRIZ"].AsFlag() ? application["UDUVODZASTAVENI"].Text() : QString(),
           .Result = application["UVPR"].Text(),
           .Supplementary = application["UVPRDOPLNOVACI"].Text(),
           .Appeal = application["UVPRPREZKUM"].Text(),
           // Documents that came after the refusal for them have not admitted him.
           .Documented = application["UVZDELANI"].AsFlag() && application["UPODKLADY"].AsFlag() &&
                         application["UPRIJAT"].Text() != "N",
           .LowScore = SameCode(Settings().TwoPartFaculty, application["UFAK"].Text()) && !sixth.IsNull() &&
                       sixth.AsNumber() >= 0 && sixth.AsNumber() < 10,
           .CannotBeAdmitted = !application["UDUVODNELZEPR"].IsNull() };
}

QString AdmissionOutcomeCode(const AdmissionOutcome& outcome) {
  // A stopped procedure never reaches the results below, and only the reasons P and Z have a code.
  if (!outcome.StopReason.isEmpty()) return outcome.StopReason == "P" || outcome.StopReason == "Z" ? "90" : "--";
  static const QHash<QString, QString> admitted{
    { "10", "10" }, { "40", "11" }, { "71", "11" }, { "79", "11" }, { "89", "14" }
  };
  static const QHash<QString, QString> refused{ { "20", "20" }, { "21", "90" }, { "30", "22" }, { "91", "90" } };
  const bool later = IsAdmittedLater(outcome.Supplementary, outcome.Appeal);
  // A later admission outranks the first result, so a refused "20" gives "12". Any admission
  // without proved documents becomes "23".
  if (const QString code = later ? "12" : admitted.value(outcome.Result); !code.isEmpty())
    return outcome.Documented ? code : "23";
  // Must stand before the table, which would give "90" for each "21".
  if (outcome.Result == "21" && (outcome.LowScore || outcome.CannotBeAdmitted)) return "24";
  return refused.value(outcome.Result, "--");
}
