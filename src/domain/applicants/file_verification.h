// Asks the records service whether applications have their files there.
#pragma once

bool VerifyApplicantFileExists(const QString& application);  // of one; shows nothing
