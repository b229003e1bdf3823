// Asks for the address under which an applicant is to be registered in the web application.
#pragma once

QString EnterNewRegistrationEmail(const QString& current);  // a valid other one; empty = the user left
