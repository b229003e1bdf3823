#include "domain/fees/fee_type_restrictions.h"

#include "shell/message_window.h"

void OpenFeeTypeRestrictions(const QString&) { ShowMsg("Omezení poplatku není k dispozici."); }
