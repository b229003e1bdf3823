// What a person has once, though each application states it by itself: the school with its averages, and where to reach
// him. Nobody looks at his other applications when it is put right in one, or when one certificate is approved for all.
#pragma once

class Dataset;

// For the user; "" when there is nothing to tell. Of the same faculty and year, without those that are stopped.
using FormerValue = std::function<QString(const QString& column)>;
QString KeptElsewhere(Dataset& application, const FormerValue& before);  // corrected here, as before in open ones
// Since this one was sent on the web, or stopped. It states them as before.
QString CorrectedElsewhere(Dataset& application);
// What the office had put right or entered in the application that was made of the same web application and deleted.
QString CorrectedBeforeDeletion(Dataset& application);
QString AveragesElsewhere(int application);  // that are not those of this one, though the same certificate is approved
