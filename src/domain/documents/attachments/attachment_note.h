// The note of one attachment, for the windows that list attachments.
#pragma once
class Dataset;

// Of the current row, with the columns UPPID, UPPNAZEVS, UPPAPLIKACE and UPPOZNAMKA. True = saved: the list is to be
// read again.
bool EditAttachmentNote(Dataset& attachments);
