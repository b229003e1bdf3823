// Where the list of supervisors and consultants is kept, the study's own columns name the supervisor and the first
// consultant of today. The window of the list copies them, and every post of a study takes who has begun meanwhile.
#pragma once
class Dataset;

// Sets them in the edited row as the list has them on that day. Who is not in the list then stays, but in a function
// that was changed in the list: S supervisor, K consultant. The open dissertation of the study follows. Call it inside
// the transaction that posts the study.
void TakeListedSupervisors(Dataset& study, const QDate& day, const QStringList& changed = {});
