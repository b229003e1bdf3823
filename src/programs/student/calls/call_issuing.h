// Stores what the dialog "Detail výzvy" has answered: a new call or a correction, for one student or for the list.
#pragma once
#include "domain/letters/calls/call_detail_dialog.h"

class Dataset;

QString StoreCall(const CallDetail& detail);  // its key; empty after a message. Throws what the records service refuses
void ProcessCallsInBulk(const CallDetail& detail, Dataset& studies);  // asks and reports itself
