// The planned terms of matriculations and graduation ceremonies with their rooms and capacities. The pickers, the
// batches that fill the terms, and the main windows that show a student's term read them here.
#pragma once

class Query;
struct TLabel;

enum class Ceremony { Graduation, Matriculation };

struct ChosenTerm {
  QString Id = {};  // empty = no term
  QDateTime Time = {};
  QString Room = {};
  int Limit = 0;
  bool BeyondLimit = false;  // it was full, and the user takes it all the same
};

struct OfferedTerms {
  Ceremony Of = Ceremony::Matriculation;
  QDateTime From = {};     // null = also those that have passed
  bool AllowFull = false;  // also terms that take people beyond their capacity
};
// Opens the open terms of the user's faculty, the earliest first. Columns: TIDTERMIN, TOD, TSTAV, TUCEBNA, SKR,
// TOD_DEN, TOD_HOD, NAZEV_MISTNOSTI, LIMIT, OBSAZENOST and LIM_OBSAZ. Throws.
void OpenCeremonyTerms(Query& terms, const OfferedTerms& offered);
ChosenTerm TermOfRow(Query& terms);

// Both throw when the statement fails.
int CountCeremonyOccupancy(Ceremony ceremony, const QString& term);
// For the transaction that gives somebody a place: since the term was chosen, others may have taken the last one, or
// the organisers have closed it, with letters to all whom it had by then. Nobody else takes a place until it ends.
// Throws when the term is closed or full; one that goes beyond its capacity never is full.
void RequireCeremonyPlace(Ceremony ceremony, const QString& term);
std::optional<ChosenTerm> FindNextCeremonyTerm(Ceremony ceremony, const QDateTime& after);  // with a free place

inline QStringList CeremonyTermList;  // "term;day and hour;room" of both ceremonies
void NactiPromoce();                  // loads it; a main window does so when it is set up
ChosenTerm FindListedTerm(const QString& id);
QString RoomOfCeremony(const QString& term, bool english);  // with its note; empty when it has no name
void ShowCeremonyTerm(const ChosenTerm& term, TLabel* place, TLabel* time);
