/*
 * Decides by a lock file who is first; the first then listens on a local socket, and a later start
 * merely connects to it, which is the whole message.
 */
#include "platform/desktop/single_instance.h"

#include <QLocalServer>
#include <QLocalSocket>
#include <QLockFile>
#include <QStandardPaths>

SingleInstance::SingleInstance(const QString& name) {
  const QString folder = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);  // the user's own
  address_ = folder + "/vantero-" + QString::fromLatin1(name.toUtf8().toPercentEncoding());
  lock_ = std::make_unique<QLockFile>(address_ + ".lock");
  lock_->setStaleLockTime(0);  // held as long as its process lives
  // Only a lock held by another ends here; with any other lock error the program goes on as the
  // first.
  if (!lock_->tryLock() && lock_->error() == QLockFile::LockFailedError) return;
  // Must follow the lock, or it would remove the socket of a running program.
  QLocalServer::removeServer(address_);  // left by a program that crashed
  server_ = std::make_unique<QLocalServer>();
  server_->setSocketOptions(QLocalServer::UserAccessOption);
  QObject::connect(server_.get(), &QLocalServer::newConnection, server_.get(), [this] {
    while (QLocalSocket* caller = server_->nextPendingConnection()) caller->deleteLater();
    if (OnShow) OnShow();
  });
  server_->listen(address_);
}

SingleInstance::~SingleInstance() = default;

bool SingleInstance::AskFirstToShow() const {
  QLocalSocket socket;
  socket.connectToServer(address_);
  return socket.waitForConnected(2000);
}
