// Against a server, what was asked about the last few rows with the same columns is asked about this one in a single
// round trip. Main windows follow their list so, and SaveRecord runs its checks. With a database file it does nothing.
#pragma once
#include "platform/sql/read_ahead.h"

class Dataset;

std::unique_ptr<ReadAhead> ReadAheadAbout(Dataset& row);  // holds while it lives; null when nobody is signed in
