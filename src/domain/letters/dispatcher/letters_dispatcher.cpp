#include "domain/letters/dispatcher/letters_dispatcher.h"

#include "shell/not_built_yet.h"

void HromadnePIS(const QString&, const QStringList&) { NotBuiltYet("Písemnosti"); }
