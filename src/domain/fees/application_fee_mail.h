// The e-mail to an applicant about the fee for his application. Payments and the saves of applications send it.
#pragma once

enum class ApplicationFee {
  None,  // nothing is sent
  Registered,
  Paid,  // when it is registered
  PaidLater,
  Free
};
bool SendApplicationFeeMail(ApplicationFee change, int application);

// For the user who makes an application unpaid again after its applicant has got the e-mail that it is paid.
extern const QString kMustHearThatHeOwes;
