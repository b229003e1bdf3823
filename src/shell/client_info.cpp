/*
 * Describes the client in one string: word size, kernel version and the pixels of each screen. A
 * 64-bit program on kernel 10.0.19045 gives " @W64:10.0SP0.0x64M0:1920x1080"; for a session,
 * ".19045" follows 10.0.
 */
#include "shell/client_info.h"

#include <QGuiApplication>
#include <QScreen>
#include <QSysInfo>

QString GetClientInfo(ClientText use) {
  const QStringList version = QSysInfo::kernelVersion().section('-', 0, 0).split('.');
  const QString bits = QSysInfo::WordSize == 64 ? "64" : "32";
  QString info = " @W" + bits + ':' + version.value(0, "0") + '.' + version.value(1, "0");
  if (use == ClientText::Session) info += '.' + version.value(2, "0");
  info += "SP0.0x" + (bits == "64" ? bits : QString("86"));
  const QList<QScreen*> screens = QGuiApplication::screens();
  for (int i = 0; i < screens.size(); ++i) {
    // The size is in logical units: 1280x720 at ratio 1.5 becomes 1920x1080.
    const QSize size = screens[i]->size() * screens[i]->devicePixelRatio();
    info += QString("M%1:%2x%3").arg(i).arg(size.width()).arg(size.height());
  }
  return info;
}

QString GetHostNameAndIp() { return QSysInfo::machineHostName(); }
