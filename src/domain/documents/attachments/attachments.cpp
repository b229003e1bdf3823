#include "domain/documents/attachments/attachments.h"

#include "shell/not_built_yet.h"

bool InsertAttachment(int, int) { NotBuiltYet("Nová příloha"); }
bool ChangeAttachmentType(const ListedAttachment&) { NotBuiltYet("Změna typu přílohy"); }
bool CancelAttachment(const ListedAttachment&) { NotBuiltYet("Zrušení přílohy"); }
bool RestoreAttachment(const ListedAttachment&) { NotBuiltYet("Obnovení přílohy"); }
bool SaveAttachmentAsFile(const ListedAttachment&) { NotBuiltYet("Stažení přílohy"); }
void ShowAttachment(int) { NotBuiltYet("Zobrazení přílohy"); }
