// The one row of PARINST: the installation's parameters, read into the session's values at every login.
#pragma once

bool LoadInstallationRecord();  // also checks the lowest version; false = no login, the user was told why
