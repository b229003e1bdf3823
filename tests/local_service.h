// A web service on this computer, for as long as the object lives.
#pragma once
#include <doctest/doctest.h>

#include <atomic>
#include <future>
#include <thread>

#include <QFile>
#include <QSslCertificate>
#include <QSslKey>
#include <QSslSocket>
#include <QTcpServer>

#include "test_files.h"

inline const QString kKeys = TestFile("platform/");

// Hands out QSslSocket in both modes, where QTcpServer itself would make plain sockets; Service
// relies on this in its cast.
struct ServiceDoor : QTcpServer {
  bool Secure = false;
  void incomingConnection(qintptr line) override {
    auto socket = new QSslSocket(this);
    socket->setSocketDescriptor(line);
    if (Secure) {
      QFile file(kKeys + "web/service.pfx");
      QSslKey key;
      QSslCertificate certificate;
      REQUIRE((file.open(QIODevice::ReadOnly) &&
               QSslCertificate::importPkcs12(&file, &key, &certificate, nullptr, "heslo")));
      socket->setPrivateKey(key);
      socket->setLocalCertificate(certificate);
      // The client is asked for a certificate but may come without one.
      socket->setPeerVerifyMode(QSslSocket::QueryPeer);
      socket->ignoreSslErrors();
      socket->startServerEncryption();
    }
    // This override replaces the one that queues new sockets; without this call
    // nextPendingConnection() would have none to give.
    addPendingConnection(socket);
  }
};

// A service in a thread of its own: each connection brings one request and gets one answer.
class Service {
 public:
  using Answer = std::function<QByteArray(const QByteArray& request, QSslSocket& line)>;
  // The server is made inside the thread because Qt's sockets belong to the thread that creates
  // them. The system picks a free port, and the constructor waits for it through the promise, so
  // the address is ready once the object is.
  explicit Service(const Answer& answer, bool secure = false) {
    std::promise<quint16> port;
    thread_ = std::thread([=, this, &port] {
      ServiceDoor door;
      door.Secure = secure;
      door.listen(QHostAddress::LocalHost);
      port.set_value(door.serverPort());
      while (!ended_) {
        // The short wait lets the loop look at ended_ about every 10 ms. Connections are served
        // one after another.
        if (door.waitForNewConnection(10)) Serve(static_cast<QSslSocket&>(*door.nextPendingConnection()), answer);
      }
    });
    address_ = QString("%1://127.0.0.1:%2").arg(secure ? "https" : "http").arg(port.get_future().get());
  }
  // Waits for a request in hand to finish, since the thread still uses the members.
  ~Service() {
    ended_ = true;
    thread_.join();
  }
  QString operator()(const QString& path) const { return address_ + path; }

 private:
  // Reads until the head and the announced body are there: with the blank line at 60 and a
  // Content-Length of 5, whole is 60 + 4 + 5 = 69. Without that header the body counts as empty. A
  // second of silence ends it with no answer.
  static void Serve(QSslSocket& line, const Answer& answer) {
    QByteArray request;
    qsizetype whole = -1;
    while (whole < 0 || request.size() < whole) {
      if (!line.waitForReadyRead(1000)) return;
      request += line.readAll();
      const qsizetype head = request.indexOf("\r\n\r\n"), told = request.toLower().indexOf("content-length:");
      if (head >= 0)
        whole = head + 4 +
                (told < 0 ? 0 : request.mid(told + 15, request.indexOf('\r', told) - told - 15).trimmed().toLongLong());
    }
    line.write(answer(request, line));
    while (line.bytesToWrite() && line.waitForBytesWritten(1000)) {
    }
    line.disconnectFromHost();
  }

  QString address_;
  std::atomic<bool> ended_ = false;
  std::thread thread_;
};

// Every header passed in must end with its own \r\n, as Content-Length follows directly.
inline QByteArray Reply(const QByteArray& status, const QByteArray& headers, const QByteArray& body) {
  return "HTTP/1.1 " + status + "\r\n" + headers + "Content-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" +
         body;
}
