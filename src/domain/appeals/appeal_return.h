// Two ends of an appeal that do not decide it: it is cancelled, or the faculty gets its documents back.
#pragma once

// The application counts as not handed over again, so that the faculty may lodge the appeal anew, and loses a result
// that was published. All or nothing; an Error once the decision on the appeal has been dispatched.
void CancelAppeal(const QString& application);

// In the records service the faculty's referent gets what the rectorate had. Reports what could not be handed back.
void ReturnDocumentsToFaculty(const QString& application, QStringList* errors = nullptr);
