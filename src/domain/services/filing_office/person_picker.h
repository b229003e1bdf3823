// "Výběr uchazeče", in the student program "Výběr studenta": whose application or study a document of the filing office
// belongs to, and as what it is taken over.
#pragma once
#include "domain/services/filing_office/inbox_documents.h"

struct PickedPerson {
  int Record = 0;     // UIDENT or SIDENT
  QString Type = {};  // code of an InboxType; empty = the document's own
};
std::optional<PickedPerson> PickInboxPerson(const InboxDocument& document);  // none = cancelled
