// Until when an attachment holds, and to which application form it belongs.
#pragma once

QDate GetApprovedAttachmentValidTo(int study, const QString& type);  // null = none
bool IsParentAttachmentType(int attachment);
void LinkApplicationAttachment(int attachment, int application = 0, int parent = 0);  // in the applicant program only
