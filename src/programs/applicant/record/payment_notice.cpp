/*
 * Sorts a payment code into the kind of fee e-mail.
 */
#include "programs/applicant/record/payment_notice.h"

#include "domain/applicants/applicant_procedures.h"
#include "shell/organisation_settings.h"

ApplicationFee DruhMailuPlatby(const QString& paymentCode, bool newApplication) {
  const bool free = paymentCode == "B" && AtUniversity();
  const bool promised = paymentCode == "E" && AtInstallation(Settings().PaymentCodeEInstallation);
  // The two exceptions are not reported as paid: a new "B" at the university gives Free, a new "E"
  // at its installation Registered, a changed one None.
  if (IsAdmissionFeePaid(paymentCode) && !free && !promised)
    return newApplication ? ApplicationFee::Paid : ApplicationFee::PaidLater;
  return !newApplication ? ApplicationFee::None : free ? ApplicationFee::Free : ApplicationFee::Registered;
}
