// The window in which a term of a matriculation or of a graduation ceremony is chosen. Full terms and those without a
// capacity are refused. One person holds a place in his present term; a list, for which only free terms of
// matriculations are offered and nobody's attendance is known, holds none in the term chosen before.
#pragma once
#include "domain/ceremonies/ceremony_terms.h"

// No answer means that the user left, or that no term is open. A term without an Id is the choice "Nic".
std::optional<ChosenTerm> PickMatriculationTerm(const QString& present, bool allowFull, bool showChangedNotice);

struct CeremonyChoice {
  ChosenTerm Term = {};
  bool NotAttending = false;
};
std::optional<CeremonyChoice> PickCeremonyTerm(const QString& present, const QDate& stateDate,
                                               std::optional<bool> notAttending);
