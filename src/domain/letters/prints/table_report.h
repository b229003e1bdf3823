// The rows of an opened query as a ruled table on landscape pages, with a running number.
#pragma once

class Dataset;

// The first column is a key and is not printed; the second is a wide one. The titles are those of the report, of the
// running number, and of the columns from the second on. Opens the print window; true when something was printed.
bool PrintTableReport(Dataset& rows, const QStringList& titles, const QString& faculty);

// One page from the current row on; the cursor ends on the first row that is not printed.
void PrintTablePage(Dataset& rows, const QStringList& titles);
