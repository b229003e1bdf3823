#include "domain/documents/dispatch/contact_data.h"

#include "shell/not_built_yet.h"

ContactData GetContactData(QChar, const QString&, bool) { NotBuiltYet("Písemnosti"); }
