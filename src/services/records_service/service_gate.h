// Whether a faculty keeps its documents in the records service.
#pragma once

bool IsSpslActive(const QString& faculty, bool checkOutage = false);  // checkOutage: an announced outage ends the action with its message
