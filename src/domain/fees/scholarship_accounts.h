// The accounts that scholarships of a type are paid from, and the reason they are awarded for.
#pragma once
#include "common/sql/row_helpers.h"

QString AdjustFeeAccountCode(const QString& faculty, const QString& code);
// Condition on FISKJ; empty = all accounts.
Where MakeScholarshipAccountFilter(const QString& scholarshipType, const QString& faculty);
QString GetDefaultScholarshipReason(const QString& scholarshipType);  // "" when there are several
