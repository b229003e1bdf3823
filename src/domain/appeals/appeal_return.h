// Two ends of an appeal that do not decide it: it is cancelled, or the faculty gets its documents back.
#pragma once

// The application counts as not handed over again, so that the faculty may lodge the appeal anew. All or nothing.
void CancelAppeal(const QString& application);

// In the records service the faculty's referent gets what the rectorate had. Reports what could not be handed back.
void ReturnDocumentsToFaculty(const QString& application);
