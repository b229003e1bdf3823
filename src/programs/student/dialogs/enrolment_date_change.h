// Corrects the date on which a student enrolled into the programme.
#pragma once

class Dataset;

bool ChangeEnrolmentDate(Dataset& study, const QString& name);  // true: something was changed
