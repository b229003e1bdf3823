// Asks the records service whether applications have their files there. The numbers of an open file are stored anew.
#pragma once

class Dataset;

bool VerifyApplicantFileExists(const QString& application);   // of one, current or archived; shows nothing
void VerifyApplicantFilesExist(Dataset& list, bool allRows);  // tells the user
