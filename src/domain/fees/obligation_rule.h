// Which study fee a student will owe, and from which day: the days of all studies of the person, from the state
// register and the study's own history, against the standard length. Nothing is stored but the problems that were met.
#pragma once
#include "common/sql/row_helpers.h"
#include "domain/fees/fee_context.h"

// Both fill the obligation in `study`. When it cannot be computed, `vznik` is null and the reason stands among the fee
// errors of the study; for lastErrorStudy see SaveFeeError.
void ComputeFeeOrigin(TStudP& study, int& lastErrorStudy);
void ComputeFeeOriginSims(TStudP& study, int& lastErrorStudy);  // counts ranges of days exactly
// By the variant of the installation, or by the newer one on demand.
void ComputeObligation(TStudP& study, int& lastErrorStudy, bool bySims = false);

// Which rows of POPSIMS, or of its copy POPSIMSA, the two variants count.
Where PopsimsConditions(const TStudP& study);
Where PopsimsConditionsSims(const TStudP& study);

int DaysOfTenths(int tenthsOfYear);  // rounded up

// For those who ask about one study and get no answer.
inline const QString kOriginUnknown =
    "Den vzniku povinnosti nelze spočítat. Důvod zobrazí tlačítko ERR na záložce Poplatky.";
