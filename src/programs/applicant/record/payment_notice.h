// Which e-mail about the admission fee an applicant gets when his application is saved or marked as paid.
#pragma once
#include "domain/fees/application_fee_mail.h"

// For a payment code (UPLATBA) that is new or has changed.
ApplicationFee DruhMailuPlatby(const QString& paymentCode, bool newApplication);
