/*
 * Shows and hides nothing, so the two calls need no pairing.
 */
#include "codelists/wait_overlay.h"

void ShowWaitOverlay(const WaitOverlay&) {}
void HideWaitOverlay() {}
