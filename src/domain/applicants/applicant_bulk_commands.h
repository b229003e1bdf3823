// Commands on the attachments of all applications in the main window's list, for the applicant and appeals programs.
// They ask and report by themselves; the caller reads its list again.
#pragma once

class Dataset;

void AddAttachmentsWithoutFile();
void ApproveAttachmentsBulk();

QString ApplicationHead(Dataset& row);  // "Černá Eva (ID přihl. 801): "
