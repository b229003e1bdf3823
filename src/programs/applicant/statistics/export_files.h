// What the export window writes about applications, each for one kind of file. Their sources must have every column
// that is read here; applicant_statistics selects them.
#pragma once

struct ExportRun;

void WriteAddressFile(ExportRun& run);      // lines of a fixed width, under a heading for each field of study
void WriteBarcodeFile(ExportRun& run);      // for the firm that prints the labels
void WriteNotAdmittedFile(ExportRun& run);  // for the rectorate, which decides on appeals
// For the ministry's statistics: a table, and the same rows as text. Without a source, as it is about all applications
// of the faculty. The spring file has no outcomes yet.
void WriteMinistryFile(ExportRun& run, bool lastYear);
