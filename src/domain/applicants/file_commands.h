// What the commands on applicants' files share, in the applicant and the appeals program: who keeps a file, the walk
// through the list, and its report.
#pragma once

class Dataset;

bool KeepsApplicantFile(Dataset& row, int* fromYear = nullptr);
QString StudyTypesWithFile();  // "B, C, D, M, N, R"

QString ApplicantLine(Dataset& row, const QString& text, const QString& between = ": ");  // "801 - Černá Eva: text"

// Runs the step for the current row, or for all rows in the progress window, outside any transaction. An Error that it
// throws becomes the row's line in the report; Abort ends the walk, and the report says so.
using FileStep = std::function<void(Dataset& row, QStringList& report)>;
QStringList ForApplicantFiles(Dataset& list, bool allRows, const QString& caption, const FileStep& step);
void ShowFilesReport(const QString& caption, const QStringList& report);
