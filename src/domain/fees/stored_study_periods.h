// Keeps beside a study fee the periods of study that it was computed from: the register and the history go on changing,
// and the decision must stay provable. The obligation batch and the fee details store them with the fee.
#pragma once
#include "domain/fees/fee_context.h"

// `study` as the obligation rule left it. Throws Error, and relies on the caller's transaction.
void ulozArchiv(const TStudP& study, int fee, const QDateTime& created);

// For a fee that was typed in: the study with what ulozArchiv needs, without a computation.
TStudP StudyForArchive(int study);

QVariant LastCollectionId();  // of the latest load of the register's data; null before the first one
