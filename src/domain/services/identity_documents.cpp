/*
 * Both commands end in the same message, and no identity document is checked.
 */
#include "domain/services/identity_documents.h"

#include "shell/message_window.h"

void OpenEDokladySearch() { ShowMsg("Systém neověřuje elektronické doklady totožnosti (eDoklady)."); }

void OpenEDokladyAdmin() { OpenEDokladySearch(); }
