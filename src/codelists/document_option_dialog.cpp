/*
 * Asks nothing and returns an optional without a value, which differs from an empty list.
 */
#include "codelists/document_option_dialog.h"

std::optional<QStringList> AskOptions(int, const QStringList&, const QString&) { return {}; }
