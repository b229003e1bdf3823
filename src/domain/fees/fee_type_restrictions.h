// For which studies and programs a type of fee may be used. Opened from the code list of fee types.
#pragma once

void OpenFeeTypeRestrictions(const QString& feeType);
