// The dialog "Instituce v žádosti": it ties an institution that a student named in a request to the code list, and
// enters new institutions, checked against the business register.
#pragma once

// For one element of the request's form, such as "vyberInstituci__2". True when its corrected value was stored.
bool EditRequestInstitution(int request, const QString& element);
// Enters a new institution, whose code comes back in `code`; that is empty after false. A given code is only shown.
bool EditInstitution(QString& code);
