// Lines of the log that the reports and batches of an office keep in the database (LOGCHYBY).
#pragma once

bool WriteLogLines(const QStringList& lines, const QString& type, int ident = 0);
