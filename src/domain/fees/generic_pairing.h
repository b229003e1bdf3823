// The older manual pairing window, of the installations that keep no links: a paid instalment only remembers the day
// and the number of its payment.
#pragma once

void OpenManualPairing();          // it stays open beside the main window
void OpenPairingOfInstallation();  // this window, or the one that keeps links
