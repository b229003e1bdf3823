// How an applicant gets into the web application: by a login, by the address under which he registered there, or by a
// link sent to the address of his application. An address must never open another person's data.
#pragma once

bool CheckEmailOfApplication();  // of the one in edit: false when it is somebody else's, which the user was told
QString RegistrationMailOrLogin(const QString& person);  // what he signs in with; "?" = nothing
