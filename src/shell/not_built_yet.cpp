/*
 * Builds one Czech sentence from the quoted feature name and returns it, throws it as an Error or
 * passes it to TellOrCollect.
 */
#include "shell/not_built_yet.h"

#include "common/text/text_functions.h"
#include "shell/message_window.h"

QString NotBuiltYetText(const QString& name) { return Quoted(name) + " není k dispozici."; }

void NotBuiltYet(const QString& name) { throw Error(NotBuiltYetText(name)); }

void TellNotBuiltYet(const QString& name, QStringList* notes) { TellOrCollect(NotBuiltYetText(name), notes); }
