// What the web application has stored for an applicant passes to the application that was made of it. It runs inside
// the transaction of its save, on the posted row, and throws what fails.
#pragma once
class Dataset;

void TakeOverWebApplication(Dataset& application, QStringList& notes);  // of a new one
void ClaimWebDocuments(Dataset& application);      // deliveries and attachments that know only the web number
void GatherAttachmentsUnderForm(int application);  // the form itself is the parent of all that have none
