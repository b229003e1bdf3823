// The matriculation of a student or an admitted applicant: a term chosen from the planned ones, or a date typed in. One
// row of IMAT2USA keeps it, and an application shares its row with the study that was made from it.
#pragma once
#include "domain/ceremonies/ceremony_terms.h"

inline const char kKindsWithMatriculation[] = "BDMN";  // SDRUH and UDRUH of the studies that begin with one

struct Matriculated {
  int Key = 0;        // of the study, or of the application in the applicant program
  QString Year = {};  // of the admission
};

struct MatriculationData {
  int Row = 0;        // 0 = there is none
  QString Term = {};  // empty for a typed date and for a term that was taken away
  QDateTime Date = {}, Mailed = {};
};
MatriculationData LoadMatriculationData(const Matriculated& who);  // throws

// Both write only what differs, and throw what fails. An empty term or date takes the present one away.
void SaveMatriculationTerm(const Matriculated& who, const ChosenTerm& term);
void SaveMatriculationDate(const Matriculated& who, const QDateTime& date);

// Whose term was taken away has mostly said that he will not come. Batches ask before they give him another one.
constexpr char kTermTakenAway[] = "IDIMAT < 0 and DATIMAT is null";  // on IMAT2USA
constexpr char kWhyTakenAway[] = "termín mu/jí byl odebrán";
constexpr char kAskAboutTakenAway[] =
    "Počet osob v seznamu, kterým byl termín imatrikulace odebrán: %1\r\n\r\nMá se znovu přidělit i jim";

// Both ask the user and save his answer. They return false when he left. Shown is the term that he saw until now.
bool EditMatriculationTerm(const Matriculated& who, const QString& shown);
bool EnterMatriculationDate(const Matriculated& who);
