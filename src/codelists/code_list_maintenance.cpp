/*
 * Turns maintenance away: inserting and deleting rows are aborted, the editing commands only show
 * a message, and the offers come back as default values.
 */
#include "codelists/code_list_maintenance.h"

#include "shell/message_window.h"

MaintenanceOffer OfferMaintenance(const CodeListPicker&, bool, bool) { return {}; }
QSet<CopyKind> UpdateCopyOptions(CodeListPicker&) { return {}; }

// Only inserting and deleting are stopped here; no handler for changing an existing row is set.
void PrepareInPlaceEditing(CodeListPicker& picker) {
  picker.Rows().BeforeInsert = [] { throw Abort(); };
  picker.Rows().BeforeDelete = [] { throw Abort(); };
}

void BEditClick(CodeListPicker&, MaintenanceCommand) { ShowMsg("Úprava číselníku není k dispozici."); }
void bPopTypOmezClick(CodeListPicker&) { ShowMsg("Omezení poplatku není k dispozici."); }
void OpenCodeListBrowser(const CodeListBrowser&) { ShowMsg("Úprava číselníku není k dispozici."); }

// Empties the caller's code as well as refusing it, so a caller that still needs the typed value
// must keep a copy.
bool KontrolaNumKodu(NewCode& code) {
  code.Code.clear();
  return false;
}
