/*
 * Asks logind over the system bus to block idling, without waiting for the answer, and keeps the
 * pending call.
 */
#include "platform/desktop/keep_awake.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCall>

// The answer holds the file whose being open is the request.
static std::optional<QDBusPendingCall> held;

void KeepAwake() {
  QDBusMessage request = QDBusMessage::createMethodCall("org.freedesktop.login1", "/org/freedesktop/login1",
                                                        "org.freedesktop.login1.Manager", "Inhibit");
  request << "idle" << QCoreApplication::applicationName() << "Program je spuštěný."
          << "block";
  held = QDBusConnection::systemBus().asyncCall(request);
}

// Dropping the call drops its answer and the file in it, which ends the request.
void LetSleep() { held.reset(); }
