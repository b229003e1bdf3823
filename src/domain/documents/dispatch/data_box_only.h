// A role of the appeals program may be allowed to dispatch only into data boxes. Three types of documents may also go
// through the web application.
#pragma once

bool DispatchesToDataBoxOnly();
bool MayGoByWebInstead(const QString& documentType);
QStringList WaysClosedToRole(const QString& documentType);  // their codes; none for all other roles
