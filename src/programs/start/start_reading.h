// A start asks the database much the same as the one before. Against a server those questions go out in one round trip,
// so that a far workstation starts as fast as a near one.
#pragma once

void BeginStartReading(int role);  // when the user has chosen his role
void EndStartReading();            // when the main window stands, or the start has failed
