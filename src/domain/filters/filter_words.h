// The filter in force as the windows show it.
#pragma once
#include "shell/agenda_tables.h"

// What the role sees beside its own faculty, and the user's filter; "bez omezení" without both.
QString FilterInWords(tCo table, const QString& filter);
