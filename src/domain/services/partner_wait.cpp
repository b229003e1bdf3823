#include "domain/services/partner_wait.h"

#include <future>
#include <thread>

#include <QCoreApplication>
#include <QDeadlineTimer>

#include "platform/data/session.h"
#include "platform/ui/screen.h"

static constexpr std::chrono::milliseconds kPaintEvery(50);

static void Paint() {
  if (!Painting()) QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::X11ExcludeTimers);
}

HttpAnswer ExchangeWithPartner(HttpRequest request) {
  if (MainSession().InTransaction()) AtWaitInTransaction();
  request.Secret = !request.Address.startsWith("insecure+http://");
  if (!request.Secret) request.Address = request.Address.section('+', 1);
  const auto restore = qScopeGuard([before = ScreenPointer()] { SetScreenPointer(before); });
  SetScreenPointer(Pointer::Wait);
  std::future<HttpAnswer> answer = std::async(std::launch::async, [&request] { return Exchange(request); });
  while (answer.wait_for(kPaintEvery) != std::future_status::ready) Paint();
  return answer.get();
}

void PauseForPartner(int milliseconds) {
  if (AtPartnerPause) return AtPartnerPause(milliseconds);
  for (const QDeadlineTimer end(milliseconds); !end.hasExpired(); std::this_thread::sleep_for(kPaintEvery)) Paint();
}
