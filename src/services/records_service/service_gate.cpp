#include "services/records_service/service_gate.h"

bool IsSpslActive(const QString&, bool) { return false; }
