/*
 * Ignores the list it is given and opens no window.
 */
#include "codelists/query_result_window.h"

void OpenSqlStatistics(const QStringList&) {}
