// The e-mails that follow a saved person: to the other referents about changed data, and to an applicant about a data
// box that was not accepted. Call them after the commit; a failure is only shown.
#pragma once
class Dataset;

// To the referents of the person's running studies and of the applications, except the user's own.
void MailChangesToReferents(Dataset& person, const QString& report);

void EmailChybnaDS(Dataset& application, const QString& applicationId, const QString& dataBox);  // a row of PRIHLASKA
