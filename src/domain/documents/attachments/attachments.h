// Files attached to studies, applications and other records, for the windows that list them. Each operation asks the
// user what it needs and answers whether it was done.
#pragma once

constexpr int kAttachmentOfParenthood = 5;  // a kind of owner: UPRID holds the period

struct ListedAttachment {
  int Id = 0, OwnerKind = 0;
  QString Name = {}, Extension = {}, Type = {};
  bool NoFile = false;
};
bool InsertAttachment(int ownerKind, int owner);
bool ChangeAttachmentType(const ListedAttachment& attachment);
bool CancelAttachment(const ListedAttachment& attachment);  // one without a file is taken off its owner
bool RestoreAttachment(const ListedAttachment& attachment);
bool SaveAttachmentAsFile(const ListedAttachment& attachment);  // suggests its Name, and opens the file
void ShowAttachment(int id);
