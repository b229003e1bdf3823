// What the applicant and appeals windows do with an application's documents before they are dispatched.
#pragma once

struct UnsentDocument {  // named by its row, or by its type and one of the three keys
  QString DocType = {};
  QString DeliveryId = {}, PersonId = {}, ApplicationId = {}, StudyId = {};
};
// Deletes the newest one when it has a document, else marks the rows as cancelled. False after a message.
bool CancelUnsentDocument(const UnsentDocument& document);

void SetDecisionMailFlag(const QString& value, const QString& application);  // of its undispatched positive decision
int FindDocumentTypeIndex(const QString& sourceWord);                        // 0 also for one that is not known
QStringList ApplicantDocumentTypes();
bool IsRectorateDocumentType(const QString& code);
