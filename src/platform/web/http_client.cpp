/*
 * Carries out one HTTP request while the caller waits. Exchange checks and builds the request with
 * Prepare in the caller's thread, then starts a thread in which a Conversation runs Qt's network
 * classes with an event loop of its own. Both sides share one Exchanged: the thread puts in the
 * progress and at the end the answer or the failure; the caller reports the progress and, once
 * Done is set, returns the answer or throws. The global pointer running lets another thread end
 * the exchange as timed out.
 */
#include "platform/web/http_client.h"

#include <condition_variable>

#include <QEventLoop>
#include <QFile>
#include <QFileInfo>
#include <QHostAddress>
#include <QNetworkAccessManager>
#include <QNetworkProxy>
#include <QNetworkReply>
#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QThread>
#include <QTimer>

#include "platform/files/file_bytes.h"
#include "platform/security/certificates.h"
#include "platform/security/digests.h"

namespace {

constexpr int kConnectTimeout = 60000;

// Goes by the written address without a lookup: a host name other than localhost gives a null
// QHostAddress, which is no loopback.
bool OnThisMachine(const QUrl& address) {
  return address.host() == "localhost" || QHostAddress(address.host()).isLoopback();
}

// The proxy that the user's desktop is set to, but never for this machine.
struct DesktopProxy : QNetworkProxyFactory {
  QList<QNetworkProxy> queryProxy(const QNetworkProxyQuery& query) override {
    return OnThisMachine(query.url()) ? QList<QNetworkProxy>{ QNetworkProxy::NoProxy } : systemProxyForQuery(query);
  }
};

// Qt sends a request again when the line closes without an answer. It cannot when the body refuses to start anew.
class OnceOnlyBody : public QIODevice {
 public:
  explicit OnceOnlyBody(const QByteArray& bytes) : bytes_(bytes) { open(ReadOnly | Unbuffered); }
  qint64 size() const override { return bytes_.size(); }
  // Qt then ends with ContentReSendError, which ReasonOf words as a connection closed without an
  // answer.
  bool reset() override { return false; }

 private:
  qint64 readData(char* data, qint64 wanted) override {
    // At the end this is 0, so nothing is copied.
    const qint64 count = std::min(wanted, size() - pos());
    std::copy_n(bytes_.constData() + pos(), count, data);
    return count;
  }
  qint64 writeData(const char*, qint64) override { return -1; }
  const QByteArray bytes_;
};

struct Prepared {
  QNetworkRequest Request;
  QByteArray Method, Body;
  // Also true for an empty body, such as that of a DELETE, which is then announced with length 0.
  // Method must be filled in before this is asked.
  bool Carries() const { return Method != "GET" && Method != "HEAD"; }
};

Prepared Prepare(const HttpRequest& wanted) {
  const QUrl address(wanted.Address.trimmed());
  if (!address.isValid() || (address.scheme() != "http" && address.scheme() != "https") || address.host().isEmpty()) {
    // User info and query stay out of the message, since they may hold passwords or keys.
    throw Error("Adresa služby není nastavena, nebo je chybná: " +
                address.toDisplayString(QUrl::RemoveUserInfo | QUrl::RemoveQuery));
  }
  // A client certificate counts as signing in, and so does an Authorization header that the caller
  // wrote by hand.
  const bool signsIn = !wanted.UserName.isEmpty() || !wanted.Password.isEmpty() || !address.userInfo().isEmpty() ||
                       !wanted.KeyFile.isEmpty() ||
                       std::any_of(wanted.Headers.begin(), wanted.Headers.end(), [](const auto& header) {
                         return header.first.compare("Authorization", Qt::CaseInsensitive) == 0;
                       });
  const bool secret = signsIn || wanted.Secret;
  if (secret && address.scheme() != "https" && !OnThisMachine(address)) {
    throw Error("Adresa " + address.host() +
                " nezačíná https: heslo by šlo po síti nechráněné, požadavek se neposílá.");
  }

  Prepared prepared{ .Request = QNetworkRequest(address), .Method = wanted.Method.toLatin1(), .Body = wanted.Body };
  QNetworkRequest& request = prepared.Request;
  // A secret goes to the service that it is meant for, not to where that one points.
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute,
                       secret ? QNetworkRequest::SameOriginRedirectPolicy : QNetworkRequest::NoLessSafeRedirectPolicy);
  request.setAttribute(QNetworkRequest::Http2AllowedAttribute, false);  // it has no reason texts
  // Once this header is set by hand, Qt does not unpack answers. The body then has the size that
  // Content-Length announces, which Finish compares.
  request.setRawHeader("Accept-Encoding", "identity");
  request.setHeader(QNetworkRequest::UserAgentHeader, "Vantero");
  if (!wanted.ContentType.isEmpty()) request.setHeader(QNetworkRequest::ContentTypeHeader, wanted.ContentType);
  if (!wanted.UserName.isEmpty() || !wanted.Password.isEmpty()) {
    request.setRawHeader("Authorization", "Basic " + (wanted.UserName + ':' + wanted.Password).toUtf8().toBase64());
  }
  // These come after the content type and the Basic header, so a header of the same name given by
  // the caller replaces them.
  for (const auto& [name, value] : wanted.Headers) {
    // A line end would start another header line. The message names the header but not its value,
    // which may be secret.
    if ((name + value).contains('\n') || (name + value).contains('\r'))
      throw Error("Hlavička " + name.simplified() + " požadavku je chybná.");
    request.setRawHeader(name.toLatin1(), value.toUtf8());
  }
  if (!wanted.UploadFile.isEmpty()) {
    // Random, so that the boundary does not turn up inside the file.
    const QByteArray boundary = "----" + RandomBytes(16).toHex();
    // A quote or line end in the file name would break out of the quoted filename.
    const QByteArray name =
        QFileInfo(wanted.UploadFile).fileName().remove('\r').remove('\n').replace('"', "%22").toUtf8();
    // Replaces the caller's content type, because the receiver needs this boundary to find the
    // part.
    request.setHeader(QNetworkRequest::ContentTypeHeader, "multipart/form-data; boundary=" + boundary);
    prepared.Body = "--" + boundary + "\r\nContent-Disposition: form-data; name=\"file\"; filename=\"" + name +
                    "\"\r\nContent-Type: application/octet-stream\r\n\r\n" + LoadFile(wanted.UploadFile) + "\r\n--" +
                    boundary + "--\r\n";
  }
  if (!wanted.KeyFile.isEmpty()) {
    // Tells what is wrong with the file, and knows old ciphers.
    Certificate::FromKeyFile(wanted.KeyFile, wanted.KeyFilePassword);
    QFile file(wanted.KeyFile);
    QSslKey key;
    QSslCertificate certificate;
    if (!file.open(QIODevice::ReadOnly) ||
        !QSslCertificate::importPkcs12(&file, &key, &certificate, nullptr, wanted.KeyFilePassword.toUtf8())) {
      throw Error("Klíč ze souboru " + wanted.KeyFile + " nelze použít.");
    }
    // Starts from the present configuration, so that the other TLS settings remain.
    QSslConfiguration configuration = request.sslConfiguration();
    configuration.setPrivateKey(key);
    configuration.setLocalCertificate(certificate);
    request.setSslConfiguration(configuration);
  }
  // Must follow the upload, which fills Body: an uploaded file without a method thus becomes a
  // POST. A content type alone does so too, even with an empty body.
  if (prepared.Method.isEmpty())
    prepared.Method = prepared.Body.isEmpty() && wanted.ContentType.isEmpty() ? "GET" : "POST";
  if (prepared.Carries()) {  // after a redirect it would go on as a GET without its body
    // Overrides the policy chosen above for secrets, so a 302 comes back to the caller as the
    // answer.
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    request.setHeader(QNetworkRequest::ContentLengthHeader, prepared.Body.size());
    // Without a type Qt would declare a POST to be a URL-encoded form.
    if (!request.hasRawHeader("Content-Type")) request.setRawHeader("Content-Type", "application/octet-stream");
  }
  return prepared;
}

// What the waiting caller and the thread of the exchange tell each other.
struct Exchanged {
  // Guards the progress, the flags and Inside. Answer and Failure are written without it, but
  // before Done is set under it, and the caller reads them only after it has seen Done.
  std::mutex Guard;
  std::condition_variable Changed;
  qint64 Received = 0, Total = -1;
  // Take sets News and the caller clears it; several blocks that arrive in between make one
  // progress call.
  bool News = false, Done = false;
  QObject* Inside = nullptr;  // lives in the thread, as long as it can be stopped
  HttpAnswer Answer;
  std::optional<HttpError> Failure;
};

// Guards running, and keeps the reply behind it alive while Expire posts to it.
std::mutex runningGuard;
class Conversation* running = nullptr;

QString ReasonOf(const QNetworkReply& reply, const QStringList& faults) {
  const QString host = reply.url().host();
  switch (reply.error()) {
    case QNetworkReply::ConnectionRefusedError:
      return "Server " + host + " odmítl spojení.";
    case QNetworkReply::HostNotFoundError:
      return "Server " + host + " nebyl nalezen.";
    case QNetworkReply::SslHandshakeFailedError:
      return "Serveru " + host + " nelze věřit: " + (faults.isEmpty() ? reply.errorString() : faults.join("; "));
    case QNetworkReply::ContentReSendError:
      return "Server " + host + " ukončil spojení bez odpovědi.";
    default:
      return "Spojení se serverem " + host + " selhalo: " + reply.errorString();
  }
}

class Conversation {
 public:
  Conversation(const HttpRequest& wanted, const Prepared& prepared, Exchanged& shared)
      : wanted_(wanted), prepared_(prepared), shared_(shared) {}

  // Everything here lives in the thread of the exchange. The body is declared first, so that it
  // outlives the manager and the reply that read from it.
  void Run() {
    OnceOnlyBody body(prepared_.Body);
    QNetworkAccessManager manager;
    // The manager takes ownership of the factory.
    manager.setProxyFactory(new DesktopProxy);
    // Held while sending, so that ExpireRunningExchange, called as soon as the request arrives,
    // waits until reply_ and running are set.
    std::unique_lock starting(runningGuard);
    const std::unique_ptr<QNetworkReply> reply(Send(manager, body));
    reply_ = reply.get();
    running = this;
    starting.unlock();
    // Declared after the reply, so it runs before the reply is deleted; no other thread can then
    // reach a dead one.
    const auto ended = qScopeGuard([] {
      const std::lock_guard lock(runningGuard);
      running = nullptr;
    });
    QEventLoop loop;
    QTimer idle;
    // Starts the countdown anew, so Timeout limits the silence and not the whole duration: with
    // 30000, an answer that sends a block every 20 seconds may take an hour.
    const auto Alive = [&] { idle.start(wanted_.Timeout); };
    QObject::connect(reply_, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    QObject::connect(reply_, &QNetworkReply::encrypted, &idle, Alive);
    QObject::connect(reply_, &QNetworkReply::requestSent, &idle, [&] {
      sent_ = true;
      Alive();
    });
    QObject::connect(reply_, &QNetworkReply::uploadProgress, &idle, [&](qint64 sent, qint64) {
      if (sent > 0) Alive();
    });
    QObject::connect(reply_, &QNetworkReply::readyRead, &idle, [&] {
      Alive();
      Take();
    });
    QObject::connect(reply_, &QNetworkReply::metaDataChanged, &idle, [&] {
      // 200 / 100 is 2, so the headers suffice; 302 / 100 is 3, and the exchange goes on, since Qt
      // may follow the redirect to the real answer.
      if (wanted_.HeadersOnly && Status() / 100 != 3) Stop(enough_);
    });
    // Only collects the texts for ReasonOf. Nothing tells Qt to ignore the errors, so the
    // handshake fails.
    QObject::connect(reply_, &QNetworkReply::sslErrors, &idle, [&](const QList<QSslError>& errors) {
      for (const QSslError& error : errors) faults_ << error.errorString();
    });
    QObject::connect(&idle, &QTimer::timeout, reply_, [&] { Stop(late_); });
    // With a Timeout of 300000 the first sign of life must still come within 60000; from then on
    // Alive counts the full 300000. A Timeout of 30000 holds from the start.
    idle.start(std::min(wanted_.Timeout, kConnectTimeout));
    {
      const std::lock_guard lock(shared_.Guard);
      shared_.Inside = reply_;
    }
    // A reply that has finished already may give no further signal, and the loop would not end.
    if (!reply_->isFinished()) loop.exec();
    {
      const std::lock_guard lock(shared_.Guard);
      // From here on the caller finds null and posts no abort; the reply is deleted when Run
      // returns.
      shared_.Inside = nullptr;
    }
    // Signals may be missing when the line breaks: bytes taken from the body or a status received
    // also show that the request was on its way.
    sent_ = sent_ || body.pos() > 0 || Status() > 0;
    Finish();
  }

  // Called from another thread with runningGuard held. It touches the members only in the posted
  // call, which runs in the reply's own thread.
  void Expire() {
    QMetaObject::invokeMethod(
        reply_,
        [this] {
          sent_ = true;
          Stop(late_);
        },
        Qt::QueuedConnection);
  }

 private:
  QNetworkReply* Send(QNetworkAccessManager& manager, QIODevice& body) const {
    if (prepared_.Method == "GET") return manager.get(prepared_.Request);
    if (prepared_.Method == "POST") return manager.post(prepared_.Request, &body);
    return manager.sendCustomRequest(prepared_.Request, prepared_.Method, prepared_.Carries() ? &body : nullptr);
  }

  // 0 as long as no status line has arrived.
  int Status() const { return reply_->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

  // The flag is one of late_, tooLong_ and enough_. Finish needs it, because the reply itself only
  // says that it was cancelled.
  void Stop(bool& why) {
    why = true;
    // The reply may be in the middle of something.
    QMetaObject::invokeMethod(reply_, &QNetworkReply::abort, Qt::QueuedConnection);
  }

  void Take() {
    // Blocks may still arrive before the queued abort runs; they are dropped.
    if (tooLong_) return;
    body_ += reply_->readAll();
    // An answer of exactly Limit bytes passes. Beyond that, body_ keeps the block that went over,
    // and the failure carries it in Received.
    if (body_.size() > wanted_.Limit) return Stop(tooLong_);
    const std::lock_guard lock(shared_.Guard);
    shared_.Received = body_.size();
    shared_.Total = reply_->hasRawHeader("Content-Length") ? reply_->rawHeader("Content-Length").toLongLong() : -1;
    shared_.News = true;
    shared_.Changed.notify_one();
  }

  void Finish() {
    // The reply can finish with bytes that no readyRead has fetched. An aborted reply is closed
    // and can't be read.
    if (!late_ && !tooLong_ && reply_->isOpen()) body_ += reply_->readAll();
    HttpAnswer& answer = shared_.Answer;
    answer.Status = Status();
    answer.Reason = reply_->attribute(QNetworkRequest::HttpReasonPhraseAttribute).toString();
    for (const auto& [name, value] : reply_->rawHeaderPairs())
      answer.Headers.emplace_back(QString::fromLatin1(name), QString::fromUtf8(value));
    answer.Body = body_;

    // A status that Qt counts as an error.
    const bool refused = answer.Status >= 400 && reply_->error() >= QNetworkReply::ContentAccessDenied;
    // An answer announced with 1000 bytes of which 600 came is not whole, even if Qt reports no
    // error. HEAD announces a length but has no body.
    const bool whole = reply_->error() == QNetworkReply::NoError &&
                       (prepared_.Method == "HEAD" || answer.Length() < 0 || answer.Length() == body_.size());
    // An answer cut off by the limit is a failure even with status 200 or 404. After the time ran
    // out, the error is a cancellation, which ranks below ContentAccessDenied, so a status of 500
    // alone does not make it refused.
    if (!tooLong_ && (enough_ || whole || refused)) return;
    const QString host = reply_->url().host();
    // The own reasons come first, since Qt's text for them would only speak of a cancelled
    // operation.
    QString text = late_                                       ? "Server " + host + " neodpověděl včas."
                   : tooLong_                                  ? "Odpověď serveru " + host + " je příliš dlouhá."
                   : reply_->error() == QNetworkReply::NoError ? "Odpověď serveru " + host + " nedošla celá."
                                                               : ReasonOf(*reply_, faults_);
    // GET and HEAD are not meant to change anything, so the text warns only for the others;
    // MayBeDone is set for them as well.
    if (sent_ && prepared_.Carries()) text += " Požadavek mohl být přesto proveden.";
    HttpError failure(text);
    failure.TimedOut = late_;
    failure.MayBeDone = sent_;
    failure.Received = body_;
    shared_.Failure = failure;
  }

  // These references stay valid because Exchange waits for the thread before its locals go.
  const HttpRequest& wanted_;
  const Prepared& prepared_;
  Exchanged& shared_;
  QNetworkReply* reply_ = nullptr;
  QByteArray body_;
  QStringList faults_;
  bool sent_ = false, late_ = false, tooLong_ = false, enough_ = false;
};

}  // namespace

// The first header of that name wins; an empty result means that it is absent or empty.
QString HttpAnswer::Header(const QString& name) const {
  for (const auto& [known, value] : Headers) {
    if (known.compare(name, Qt::CaseInsensitive) == 0) return value;
  }
  return {};
}

// A value that is not a number also gives -1, while "0" gives 0.
qint64 HttpAnswer::Length() const {
  bool told = false;
  const qint64 length = Header("Content-Length").toLongLong(&told);
  return told ? length : -1;
}

QDateTime HttpAnswer::LastModified() const {
  // Qt's RFC 2822 format wants a numeric offset, so "10:00:00 GMT" is read as "10:00:00 +0000".
  // Without the header the result is an invalid date.
  return QDateTime::fromString(Header("Last-Modified").replace("GMT", "+0000"), Qt::RFC2822Date).toLocalTime();
}

void ExpireRunningExchange() {
  // Kept while Expire posts, so that Run can't clear the pointer and delete the reply in between.
  const std::lock_guard lock(runningGuard);
  if (running) running->Expire();
}

HttpAnswer Exchange(const HttpRequest& request) {
  // Throws for a bad address, header or key before a thread is started.
  const Prepared prepared = Prepare(request);
  Exchanged shared;
  const std::unique_ptr<QThread> thread(QThread::create([&] {
    Conversation(request, prepared, shared).Run();
    const std::lock_guard lock(shared.Guard);
    shared.Done = true;
    shared.Changed.notify_one();
  }));
  thread->start();
  // Also runs when Progress throws: the thread uses prepared, shared and request, which must not
  // go before it ends.
  const auto join = qScopeGuard([&] { thread->wait(); });

  std::unique_lock lock(shared.Guard);
  // News is looked at even after Done, so that the last progress is still reported.
  while (!shared.Done || shared.News) {
    shared.Changed.wait(lock, [&] { return shared.Done || shared.News; });
    if (!std::exchange(shared.News, false) || !request.Progress) continue;
    const qint64 received = shared.Received, total = shared.Total;
    // Progress may take long; with the lock held, Take would have to wait for it.
    lock.unlock();
    try {
      request.Progress(received, total);
    } catch (...) {
      lock.lock();
      // Null means that the exchange has not begun or is over. The lock keeps the reply alive
      // until the abort is posted.
      if (shared.Inside)
        QMetaObject::invokeMethod(
            shared.Inside, [reply = static_cast<QNetworkReply*>(shared.Inside)] { reply->abort(); },
            Qt::QueuedConnection);
      lock.unlock();
      throw;
    }
    lock.lock();
  }
  lock.unlock();
  if (shared.Failure) throw *shared.Failure;
  return std::move(shared.Answer);
}
