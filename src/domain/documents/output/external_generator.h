// Hands a list of records to the report generator that a faculty has installed beside the programs.
#pragma once

class Dataset;

QStringList ListFieldValues(Dataset& list, const QString& column);  // of all rows; the cursor stays

// Starts it and returns at once; false after a message. Keys that are too many for a command line go by the clipboard.
bool RunExternalGenerator(const QString& program, const QString& idents, const QString& extra);
