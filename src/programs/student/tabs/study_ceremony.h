// The graduation ceremony of a study and its day and place, the last printed decision, the cooperating institutions,
// and what became of a field of the study.
#pragma once
#include "domain/ceremonies/ceremony_terms.h"
#include "platform/ui/forms.h"
class Dataset;

inline const char kKindsWithGraduation[] = "BDMNRUV";  // SDRUH of the studies that end with a ceremony

struct CeremonyTerm {
  bool Choose = false;       // else the term is only shown
  QString TermId = {};       // the one to show; empty = none
  Dataset* Study = nullptr;  // takes the choice
  TLabel *Place = nullptr, *Time = nullptr;
  bool EditHere = false;  // Study is put into edit and posted here
};
bool NastavTerminPromoce(const CeremonyTerm& term);  // false: nothing was chosen

bool MissedCeremony(Dataset& study);         // its day has passed, and he has not graduated: he waits for the next one
QString WhyCeremonyIsFixed(Dataset& study);  // empty when its term may be changed
void SetCeremonyTerm(Dataset& study, const ChosenTerm& term);  // in the edited row
// Before the edited row is stored. Whoever comes to the ceremony needs a place in it (throws when others have taken the
// last one); whoever stays away leaves his, and gets no diploma there.
void FollowAttendance(Dataset& study);

// Date of the decision printed last; shown: when it was printed.
QString NastavDatTiskRozh(const QString& sident, TLabel* shown = nullptr);
void NastavExInstitut(const QString& sident, TLabel& shown);
