// Waiting for a partner, which may take minutes: meanwhile the windows are painted, but take no keys and no clicks, and
// no timer runs. The clients of outside services wait this way.
#pragma once
#include "platform/web/http_client.h"

// As Exchange, without Progress. Partners get passwords and personal data, so an address on another computer must be
// https, unless its setting expressly begins with "insecure+http://".
HttpAnswer ExchangeWithPartner(HttpRequest request);
// For an address that also stands in links. Its server may be reached by plain http from then on.
QString WithoutInsecureMark(const QString& address);
void PauseForPartner(int milliseconds);

// A transaction that is open during a wait keeps colleagues waiting, too. That is a fault of the caller.
inline std::function<void()> AtWaitInTransaction = [] {
  std::fputs("A partner is called inside a transaction: others would wait for it.\n", stderr);
};
inline std::function<void(int milliseconds)> AtPartnerPause;  // tests: happens in place of a pause
