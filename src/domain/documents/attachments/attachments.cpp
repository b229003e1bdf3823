#include "domain/documents/attachments/attachments.h"

#include "shell/not_built_yet.h"

InsertedAttachment InsertAttachment(const NewAttachment&) { NotBuiltYet("Nová příloha"); }
bool ChangeAttachmentType(const ListedAttachment&, int) { NotBuiltYet("Změna typu přílohy"); }
bool CancelAttachment(const ListedAttachment&, ApprovalChange*) { NotBuiltYet("Zrušení přílohy"); }
bool RestoreAttachment(const ListedAttachment&) { NotBuiltYet("Obnovení přílohy"); }
QString SaveAttachmentAsFile(const ListedAttachment&, const AttachmentTarget&) { NotBuiltYet("Stažení přílohy"); }
void ShowAttachment(int) { NotBuiltYet("Zobrazení přílohy"); }
void SaveAttachmentFile(int, const QString&, int) { NotBuiltYet("Stažení žádosti"); }
void ShowAttachments(const AttachmentsOf&) { NotBuiltYet("Přílohy"); }
std::optional<int> CountAttachments(const AttachmentsOf&, bool) { NotBuiltYet("Počet příloh"); }
