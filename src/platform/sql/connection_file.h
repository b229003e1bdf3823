// Opens a database file for Connection, or says in Czech why it cannot be used. Nothing is written into a file that
// is not ours or that is damaged.
#pragma once
#include "platform/sql/connection.h"

struct sqlite3;

sqlite3* OpenEngine(const QString& path, const ConnectionOptions& options);  // the caller closes it

// For a new database or its new folder: only the owner may open it. The files beside a database follow its mode.
void KeepPrivate(const QString& path);
