/*
 * Runs a small HTTP server in a thread of its own and can spoil its answers on demand. The thread
 * accepts one connection at a time; Serve reads the request, notes it, lets the handler answer and
 * writes the result with the fault that is due. Fail and Requests are called from other threads,
 * so the fault counters and the noted requests are guarded by a lock. Each wait is cut into short
 * glances at a flag, which lets the destructor end the thread soon.
 */
#include "partner.h"

#include <future>

#include <QFile>
#include <QSslCertificate>
#include <QSslKey>
#include <QSslSocket>
#include <QTcpServer>
#include <QUrlQuery>

#include "platform/pdf/pdf_document.h"

QString PartnerRequest::Parameter(const QString& name) const {
  return QUrlQuery(Target.section('?', 1)).queryItemValue(name, QUrl::FullyDecoded);
}

QString PartnerRequest::Header(const QString& name) const { return HttpAnswer{ .Headers = Headers }.Header(name); }

bool PartnerRequest::SignedInAs(const QString& user, const QString& password) const {
  return Header("Authorization") == "Basic " + (user + ':' + password).toUtf8().toBase64();
}

QByteArray PartnerRequest::Upload() const {
  const QByteArray boundary = Header("Content-Type").section("boundary=", 1).toLatin1();
  const qsizetype part = Body.indexOf("name=\"file\"");
  // The content starts behind the blank line that ends the part's head. It stops before the line
  // break that belongs to the next boundary, so a line break at the end of the file itself is
  // kept.
  const qsizetype begin = Body.indexOf("\r\n\r\n", part) + 4;
  const qsizetype end = Body.indexOf("\r\n--" + boundary, begin);
  if (Method != "POST" || boundary.isEmpty() || part < 0 || end < 0) throw Refused(400, "Požadavek nenese soubor.");
  return Body.mid(begin, end - begin);
}

namespace {

constexpr int kGlance = 10;  // milliseconds after which a waiting server looks whether it is to end

// Makes a QSslSocket for every connection, encrypted or not. Serve relies on that when the pending
// QTcpSocket is cast.
struct Door : QTcpServer {
  QSslKey Key;
  QSslCertificate Certificate;
  void incomingConnection(qintptr line) override {
    auto socket = new QSslSocket(this);
    socket->setSocketDescriptor(line);
    if (!Key.isNull()) {
      socket->setPrivateKey(Key);
      socket->setLocalCertificate(Certificate);
      // The caller is asked for a certificate but may come without one; CertificateName is then
      // empty.
      socket->setPeerVerifyMode(QSslSocket::QueryPeer);
      socket->ignoreSslErrors();
      socket->startServerEncryption();
    }
    addPendingConnection(socket);
  }
};

// Waits for more bytes however busy the computer is. False: the caller has gone, or the server ends.
bool ReadMore(QSslSocket& line, QByteArray& bytes, const std::atomic<bool>& ended) {
  // Bytes are looked for before the state of the line, so what arrived before the caller closed it
  // is still read.
  while (!line.bytesAvailable()) {
    if (ended || line.state() != QAbstractSocket::ConnectedState) return false;
    line.waitForReadyRead(kGlance);
  }
  bytes += line.readAll();
  return true;
}

std::optional<PartnerRequest> ReadRequest(QSslSocket& line, const std::atomic<bool>& ended) {
  PartnerRequest request;
  while (!request.Raw.contains("\r\n\r\n")) {
    if (!ReadMore(line, request.Raw, ended)) return {};
  }
  const qsizetype head = request.Raw.indexOf("\r\n\r\n");
  const QStringList lines = QString::fromUtf8(request.Raw.left(head)).split("\r\n");
  request.Method = lines[0].section(' ', 0, 0);
  request.Target = lines[0].section(' ', 1, 1);
  for (const QString& header : lines.mid(1))
    request.Headers.emplace_back(header.section(':', 0, 0), header.section(':', 1).trimmed());
  // With the blank line at 100 and a Content-Length of 20, the request is whole at 124 bytes.
  // Without that header the length counts as 0 and no body is awaited.
  const qsizetype whole = head + 4 + request.Header("Content-Length").toLongLong();
  while (request.Raw.size() < whole) {
    if (!ReadMore(line, request.Raw, ended)) return {};
  }
  request.Body = request.Raw.mid(head + 4);
  request.CertificateName = line.peerCertificate().subjectInfo(QSslCertificate::CommonName).join("");
  return request;
}

QByteArray HeadOf(const PartnerAnswer& answer) {
  static const QHash<int, QString> reasons = {
    { 200, "OK" },           { 202, "Accepted" },  { 302, "Found" },     { 400, "Bad Request" },
    { 401, "Unauthorized" }, { 403, "Forbidden" }, { 404, "Not Found" }, { 500, "Internal Server Error" },
  };
  QString head = QString("HTTP/1.1 %1 %2\r\nContent-Type: %3\r\nContent-Length: %4\r\nConnection: close\r\n")
                     .arg(answer.Status)
                     .arg(answer.Reason.isEmpty() ? reasons.value(answer.Status) : answer.Reason, answer.ContentType)
                     .arg(answer.Body.size());
  for (const auto& [name, value] : answer.Headers) head += name + ": " + value + "\r\n";
  return head.toUtf8() + "\r\n";
}

PartnerAnswer AnswerOf(const Partner::Handler& handler, const PartnerRequest& request, PartnerFault fault) {
  const QByteArray page = "<!DOCTYPE html>\n<html><body><h1>Služba je dočasně mimo provoz</h1></body></html>";
  const QString html = "text/html; charset=utf-8";
  // These three faults answer before the handler is called, so its work is not done. For the
  // others it runs, and Serve spoils what it returned.
  if (fault == PartnerFault::ServerError) return { .Body = page, .ContentType = html, .Status = 500 };
  if (fault == PartnerFault::ErrorPage) return { .Body = page, .ContentType = html };
  if (fault == PartnerFault::Empty) return { .ContentType = "application/octet-stream" };
  try {
    return handler(request);
  } catch (const Refused& refused) {
    return { .Body = refused.Text.toUtf8(), .Status = refused.Status };
  } catch (const std::exception& error) {
    return { .Body = error.what(), .Status = 500 };
  }
}

}  // namespace

Partner::Partner(Handler handler, const QString& keyFile, const QString& keyPassword) : handler_(std::move(handler)) {
  QSslKey key;
  QSslCertificate certificate;
  // The key is read before the thread starts, so a bad file throws out of the constructor while
  // there is nothing to join.
  if (QFile file(keyFile); !keyFile.isEmpty()) {
    if (!file.open(QIODevice::ReadOnly) ||
        !QSslCertificate::importPkcs12(&file, &key, &certificate, nullptr, keyPassword.toUtf8()))
      throw Error(keyFile + " holds no key for a server");
  }
  // Carries the port from the thread to the constructor. The door is made inside the thread
  // because Qt's sockets belong to the thread that creates them.
  const auto port = std::make_shared<std::promise<quint16>>();
  std::future<quint16> listening = port->get_future();
  thread_ = std::thread([=, this] {
    Door door;
    door.Key = key;
    door.Certificate = certificate;
    door.listen(QHostAddress::LocalHost);
    port->set_value(door.serverPort());
    while (!ended_) {
      if (!door.waitForNewConnection(kGlance)) continue;
      while (const std::unique_ptr<QTcpSocket> line{ door.nextPendingConnection() })
        Serve(static_cast<QSslSocket&>(*line));
    }
  });
  // get() waits until the door has tried to listen and has told its port, so the address is
  // complete when the constructor returns.
  address_ = QString("%1://127.0.0.1:%2").arg(keyFile.isEmpty() ? "http" : "https").arg(listening.get());
}

Partner::~Partner() {
  // The flag has to be set before the join, or the thread would go on waiting for connections.
  ended_ = true;
  thread_.join();
}

void Partner::Fail(PartnerFault fault, int count, int spared) {
  const std::lock_guard lock(guard_);
  fault_ = fault;
  faulty_ = count;
  spared_ = spared;
}

std::vector<PartnerRequest> Partner::Requests() const {
  const std::lock_guard lock(guard_);
  return requests_;
}

PartnerFault Partner::Note(const PartnerRequest& request) {
  const std::lock_guard lock(guard_);
  requests_.push_back(request);
  // After Fail(fault, 2, 1) the first request is spared, the next two meet the fault and later
  // ones are sound. A count of -1 is not used up.
  if (spared_ > 0) return --spared_, PartnerFault::None;
  if (faulty_ == 0) return PartnerFault::None;
  if (faulty_ > 0) --faulty_;
  return fault_;
}

void Partner::Serve(QSslSocket& line) {
  const std::optional<PartnerRequest> request = ReadRequest(line, ended_);
  if (!request) return;
  PartnerFault fault = PartnerFault::None;
  PartnerAnswer answer;
  if (request->Path() == "/fail") {
    // The words stand in the order of PartnerFault, because the position is cast to it. Requests
    // to this path are neither noted nor counted against a fault.
    const QStringList words = { "none", "500", "page", "empty", "timeout", "hangup", "cut", "broken" };
    const qsizetype how = words.indexOf(request->Parameter("how"));
    if (how >= 0) Fail(PartnerFault(how));
    answer.Body = (how >= 0 ? "OK" : "how = " + words.join(", ")).toUtf8() + '\n';
  } else {
    fault = Note(*request);
    answer = AnswerOf(handler_, *request, fault);
  }

  if (fault == PartnerFault::TimeOut) {
    ExpireRunningExchange();
    // The line stays open without an answer until the caller gives up or the server ends.
    for (QByteArray ignored; ReadMore(line, ignored, ended_);) {
    }
    return;
  }
  // Cut shortens the body before the head is made, Broken after it. Of 10 bytes, Cut announces 5
  // and sends 5, while Broken announces 10 and sends 5.
  if (fault == PartnerFault::Cut) answer.Body.truncate(answer.Body.size() / 2);
  if (fault != PartnerFault::HangUp)
    line.write(HeadOf(answer) +
               (fault == PartnerFault::Broken ? answer.Body.left(answer.Body.size() / 2) : answer.Body));
  while (line.bytesToWrite() + line.encryptedBytesToWrite() > 0 && !ended_ &&
         line.state() == QAbstractSocket::ConnectedState)
    line.waitForBytesWritten(kGlance);
  line.disconnectFromHost();
}

std::map<QString, DemoPartner::Start>& DemoPartner::All() {
  // Made at first use, because the DemoPartner objects register themselves during static
  // initialisation, whose order across source files is not fixed.
  static std::map<QString, Start> all;
  return all;
}

QByteArray SamplePdf(const QStringList& lines) {
  PdfDocument document;
  Canvas& page = document.AddPage({ 210, 297 }, { 2100, 2970 });
  // The page has ten units to the millimetre, which is 254 to the inch. Lines therefore start 24
  // mm from the left and follow each other every 6 mm.
  page.SetResolution(254);
  page.SetFont({ .Size = 11 });
  for (int line = 0; line < lines.size(); ++line) page.DrawText(QPoint(240, 300 + 60 * line), lines[line]);
  return document.Bytes();
}
