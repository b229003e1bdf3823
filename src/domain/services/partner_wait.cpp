/*
 * A blocking exchange runs on a second thread while the calling thread paints the windows every 50
 * ms; a pause paints them in the same rhythm. Addresses pass through WithoutInsecureMark, which
 * notes in plainServers the servers whose setting permits plain http, and the exchange looks there
 * before it sends.
 */
#include "domain/services/partner_wait.h"

#include <future>
#include <thread>

#include <QDeadlineTimer>
#include <QUrl>

#include "platform/data/session.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/screen.h"

static constexpr std::chrono::milliseconds kPaintEvery(50);

static QSet<QString> plainServers;

QString WithoutInsecureMark(const QString& address) {
  if (!address.startsWith("insecure+http://")) return address;
  const QString plain = address.section('+', 1);
  // The authority includes the port, so permission for one port of a host does not extend to
  // another.
  plainServers << QUrl(plain).authority();
  return plain;
}

HttpAnswer ExchangeWithPartner(HttpRequest request) {
  if (MainSession().InTransaction()) AtWaitInTransaction();
  request.Address = WithoutInsecureMark(request.Address);
  const QUrl address(request.Address.trimmed());
  if (address.scheme() == "http") request.Secret = !plainServers.contains(address.authority());
  const Hourglass busy;
  // The thread uses request by reference. That holds because this function cannot end before the
  // thread does: get() waits for it, and so does the destructor of a future from std::async.
  std::future<HttpAnswer> answer = std::async(std::launch::async, [&request] { return Exchange(request); });
  while (answer.wait_for(kPaintEvery) != std::future_status::ready) PaintWindows();
  // An exception thrown by Exchange on the other thread is thrown again here, in the caller's
  // thread.
  return answer.get();
}

void PauseForPartner(int milliseconds) {
  if (AtPartnerPause) return AtPartnerPause(milliseconds);
  for (const QDeadlineTimer end(milliseconds); !end.hasExpired(); std::this_thread::sleep_for(kPaintEvery))
    PaintWindows();
}
