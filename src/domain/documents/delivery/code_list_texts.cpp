#include "domain/documents/delivery/code_list_texts.h"

#include "shell/not_built_yet.h"

QStringList DocumentCodes(const QString&) { NotBuiltYet("Písemnosti"); }
QString QuoteList(const QString&) { NotBuiltYet("Písemnosti"); }
bool ListHasAnyCode(const QString&, const QString&) { NotBuiltYet("Písemnosti"); }
QString DispatchTypeLabel(const QString&) { NotBuiltYet("Písemnosti"); }
