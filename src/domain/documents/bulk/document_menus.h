// Fills the bulk document menus of the main windows with the document types. The name of a menu says what its items do.
#pragma once

class Dataset;
struct TMenuItem;

// A menu that has items is left as it is. The list becomes DocumentActionList.
void BuildDocumentMenus(TMenuItem& menu, Dataset& list);
void AddDoctoralDispatchTypes(TMenuItem& menu, Dataset& list);       // to the two dispatch menus of the student agenda
void AddDecisionInvitationMenuItem(TMenuItem& menu, Dataset& list);  // decision and invitation together, for applicants
