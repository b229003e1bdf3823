#include "domain/documents/bulk/document_menus.h"

#include "shell/not_built_yet.h"

void BuildDocumentMenus(TMenuItem&, Dataset&) { NotBuiltYet("Písemnosti"); }
void AddDoctoralDispatchTypes(TMenuItem&, Dataset&) { NotBuiltYet("Písemnosti"); }
void AddDecisionInvitationMenuItem(TMenuItem&, Dataset&) { NotBuiltYet("Písemnosti"); }
