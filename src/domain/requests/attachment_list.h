// The attachments of one application with the requests that they belong to, as the window of incoming documents lists
// them and its rules read them.
#pragma once
class Query;

// Families stand together, the parent first: that of the application form before all others. The file itself is not
// read. Throws.
void OpenAttachmentList(int application, const QString& applicant, Query& list);
