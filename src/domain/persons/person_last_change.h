// Who changed the person of the person window last, as the journal of OSOBA knows it.
#pragma once

void KdoKdyLog(bool asMessage);  // else into the window's panel
