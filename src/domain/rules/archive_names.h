// The name under which somebody graduated is kept with the study.
#pragma once
#include <QString>
class Dataset;

// The person's name and titles as they are at the graduation; the row is being edited. Throws when they cannot be read:
// no study ends without them.
void SetArchiveNames(Dataset& study);
void ClearArchiveNames(Dataset& study);  // no longer graduated

// For who has changed a person's titles: the diplomas that are still to come keep those of the graduation. "" = none.
QString TitlesKeptOnDiplomas(int person);
