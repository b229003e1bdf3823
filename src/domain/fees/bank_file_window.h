// "Párování WQZ": loads the credits of a bank file, proposes a fee for each, and saves them paired or excluded. It also
// records a payment by hand and takes excluded ones back. The fees menu opens it.
#pragma once

void ShowBankFilePairing();
