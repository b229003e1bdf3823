// The appeals that the running program lists: the main window of the appeals program, or the applicant program's list
// of appeals. For statements over all of them.
#pragma once

// As a table in Oracle's SQL: these columns of the list's view, and PORADI, the place in the list.
QString ListedAppeals(const QString& columns, const QString& condition = "UPID is not null");
