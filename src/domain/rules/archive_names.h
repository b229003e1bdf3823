// The name under which somebody graduated is kept with the study.
#pragma once
#include <QString>
class Dataset;

// The person's name and titles as they are at the graduation; the row is being edited. Throws when they cannot be read:
// no study ends without them.
void SetArchiveNames(Dataset& study);
void ClearArchiveNames(Dataset& study);  // no longer graduated
// After a change of the state: the names come with the end of the study, and go when it goes on.
void FollowEndWithNames(Dataset& study, bool hadEnded, bool ends);

// A question for who enters a graduation after the graduate has changed his surname: the diploma bears the one that he
// had on that day. "" = the surname of the edited row held then.
QString QuestionOfLaterSurname(Dataset& study);
// Likewise for who enters the earlier of two graduations last: the person has the title of the other one already. "" =
// he had all titles of the edited row by then.
QString QuestionOfLaterTitle(Dataset& study);

// For who has changed a person's titles: the diplomas that are still to come keep those of the graduation. "" = none.
QString TitlesKeptOnDiplomas(int person);
