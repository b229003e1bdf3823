// The graduation ceremony of a study and its day and place, the last printed decision, the cooperating institutions,
// and what became of a field of the study.
#pragma once
#include "platform/ui/forms.h"
class Dataset;

inline QStringList CeremonyTermList;  // "term;day and hour;room", loaded when the window is set up
void NactiPromoce();                  // loads it

struct CeremonyTerm {
  bool Choose = false;  // else the term is only shown
  QString TermId = {};  // the study's present one; empty = none
  Dataset* Study = nullptr;
  TLabel *Place = nullptr, *Time = nullptr;
  TEdit *Date = nullptr, *Term = nullptr, *Limit = nullptr;
  bool EditHere = false;   // Study is put into edit and posted here
  bool OneStudent = true;  // else no messages
};
void NastavTerminPromoce(const CeremonyTerm& term);

// Date of the decision printed last; shown: when it was printed.
QString NastavDatTiskRozh(const QString& sident, TLabel* shown = nullptr);
void NastavExInstitut(const QString& sident, TLabel& shown);
