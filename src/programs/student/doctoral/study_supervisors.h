// Where the list of supervisors and consultants is kept, the study's own columns name the supervisor and the first
// consultant of today, for lists, filters, letters and the web application. The window of the list copies them, every
// post of a study takes who has begun meanwhile, and so does the first list of a day for all studies.
#pragma once
class Dataset;

// Sets them in the edited row as the list has them on that day. Who is not in the list then stays, but in a function
// that was changed in the list: S supervisor, K to K3 consultants. The open dissertation of the study follows. Call it
// inside the transaction that posts the study.
void TakeListedSupervisors(Dataset& study, const QDate& day, const QStringList& changed = {});

void TakeDepartmentOfSupervisor(Dataset& study);  // of the edited row, where he decides on it and has changed

// A condition on ZAM2STUDIUM s: it has its decree. One that was deleted or cancelled again appoints nobody.
QString HasDecree();

// Once a day, before the list of studies is read: of those that the role sees.
void FollowListsOfSupervisors();
