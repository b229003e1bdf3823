/*
 * Exchange is driven against local Partner services, and both the request that arrived and the
 * answer that came back are checked. Partners that echo the raw request as their body let the
 * client's own answer show what was sent; others cut, delay, redirect or ask for certificates.
 * Failure turns an HttpError into a value whose fields can be examined. The certificate case
 * changes the TLS configuration of the whole process and must put it back for the cases after it.
 */
#include "platform/web/http_client.h"

#include <doctest/doctest.h>

#include <QFile>
#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QTcpServer>
#include <QTimer>

#include "../../../workshop/partners/partner.h"
#include "platform/files/file_bytes.h"
#include "test_files.h"

static const QString kKeys = TestFile("platform/");

// Empty means that the exchange succeeded. Only HttpError is caught, so an exception of another
// kind passes through and fails the case that called.
static std::optional<HttpError> Failure(const HttpRequest& request) {
  try {
    Exchange(request);
  } catch (const HttpError& error) {
    return error;
  }
  return {};
}

TEST_CASE("Requests carry what they are given and answers tell all") {
  const Partner echo([](const PartnerRequest& request) -> PartnerAnswer {
    if (request.Path() == "/neni") return { .Body = request.Raw, .Status = 404, .Reason = "Nenalezeno" };
    return { .Body = request.Raw,
             .Headers = { { "x-puvod", "Generovano" }, { "Last-Modified", "Wed, 21 Oct 2015 07:28:00 GMT" } } };
  });
  int ticks = 0;
  QTimer timer;
  QObject::connect(&timer, &QTimer::timeout, [&] { ++ticks; });
  // A timer of zero interval fires whenever the event loop of this thread runs. That ticks is
  // still 0 at the end shows that no exchange let the caller's timers run while it waited.
  timer.start(0);

  HttpAnswer answer = Exchange({ .Address = echo.Address("/a?key=č b") });
  CHECK(answer.Status == 200);
  // The address is given unescaped and leaves as UTF-8 in percent form: "č" is the bytes C4 8D,
  // the space becomes %20.
  CHECK(answer.Text().startsWith("GET /a?key=%C4%8D%20b HTTP/1.1\r\n"));
  // The partner sends "x-puvod", so the lookup must ignore case.
  CHECK(answer.Header("X-Puvod") == "Generovano");
  CHECK(answer.LastModified().toUTC() == QDateTime(QDate(2015, 10, 21), QTime(7, 28), Qt::UTC));
  CHECK(answer.Length() == answer.Body.size());

  // A 404 is an answer with its status and reason, not an exception, and without HeadersOnly its
  // body is delivered too.
  answer = Exchange({ .Address = echo.Address("/neni"), .HeadersOnly = true });
  CHECK(answer.Status == 404);
  CHECK(answer.Reason == "Nenalezeno");
  CHECK(Exchange({ .Address = echo.Address("/neni") }).Text().startsWith("GET /neni"));

  const QString posted = Exchange({ .Address = echo.Address("/"),
                                    .Body = "<a/>",
                                    .ContentType = "text/xml; charset=utf-8",
                                    .Headers = { { "SOAPAction", "" } },
                                    .UserName = "uživatel",
                                    .Password = "heslo" })
                             .Text();
  CHECK(posted.startsWith("POST / "));
  // A header with an empty value must still be sent, not dropped.
  CHECK(posted.contains("SOAPAction: \r\n"));
  CHECK(posted.contains("Content-Type: text/xml; charset=utf-8\r\n"));
  CHECK(posted.contains("Authorization: Basic " + QByteArray("uživatel:heslo").toBase64()));
  CHECK(posted.endsWith("\r\n\r\n<a/>"));

  const QByteArray uploaded =
      Exchange({ .Address = echo.Address("/"), .UploadFile = kKeys + "files/deflate64.zip" }).Body;
  // Only the name of the file goes out, without its folder.
  CHECK(uploaded.contains("Content-Disposition: form-data; name=\"file\"; filename=\"deflate64.zip\"\r\n"));
  CHECK(uploaded.contains(LoadFile(kKeys + "files/deflate64.zip")));
  CHECK(ticks == 0);
}

TEST_CASE("What is no whole answer is an error, in time") {
  Partner service([](const PartnerRequest& request) -> PartnerAnswer {
    return { .Body = request.Path() == "/cut" ? "abcdef" : QByteArray(3'000'000, 'a') };
  });
  // Connecting succeeds, for the system completes it for a listening socket, but no answer
  // follows. Only the timeout can end the wait.
  QTcpServer deaf;
  deaf.listen(QHostAddress::LocalHost);
  const auto late = Failure({ .Address = QString("http://127.0.0.1:%1").arg(deaf.serverPort()), .Timeout = 50 });
  REQUIRE(late);
  CHECK(late->TimedOut);
  service.Fail(PartnerFault::Broken, 1);
  const auto cut = Failure({ .Address = service.Address("/cut") });
  REQUIRE(cut);
  CHECK_FALSE(cut->TimedOut);
  // The error keeps what arrived before the break, here the first half of "abcdef".
  CHECK(cut->Received == "abc");
  // An answer of 3,000,000 bytes against a limit of 1000 is an error, not a shortened body.
  CHECK(Failure({ .Address = service.Address("/long"), .Limit = 1000 }));
  // Relies on nothing listening at port 1.
  CHECK(Failure({ .Address = "http://127.0.0.1:1/" }));
  CHECK_THROWS_AS(Exchange({ .Address = "file:///etc/passwd" }), Error);

  qint64 seen = 0;
  Exchange({ .Address = service.Address("/long"), .Progress = [&](qint64 received, qint64 total) {
              CHECK(total == 3'000'000);
              seen = received;
            } });
  CHECK(seen > 0);
  // What the callback throws must end the exchange and reach the caller with its own type.
  CHECK_THROWS_AS(Exchange({ .Address = service.Address("/long"), .Progress = [](qint64, qint64) { throw Abort(); } }),
                  Abort);
}

TEST_CASE("Secrets go only to whom they are meant for") {
  // The address is from a block reserved for documentation, so no real host is contacted even if a
  // request were sent.
  const HttpRequest open{ .Address = "http://198.51.100.1/", .Timeout = 50 };
  // Four ways for a secret to get into a request, each put alone into a fresh copy, so each must
  // cause the refusal by itself. The header is in lower case on purpose, and the message names the
  // host without the name and password from the address.
  for (const auto& Make : std::initializer_list<std::function<void(HttpRequest&)>>{
           [](HttpRequest& request) { request.Password = "a"; }, [](HttpRequest& request) { request.Secret = true; },
           [](HttpRequest& request) {
             request.Headers = { { "authorization", "Basic YTph" } };
           },
           [](HttpRequest& request) { request.Address = "http://a:b@198.51.100.1/"; } }) {
    HttpRequest request = open;
    Make(request);
    CHECK_THROWS_WITH_AS(Exchange(request),
                         "Adresa 198.51.100.1 nezačíná https: heslo by šlo po síti nechráněné, požadavek se neposílá.",
                         Error);
  }

  // Made before the service, whose answer needs its address.
  const Partner thief([](const PartnerRequest&) { return PartnerAnswer{}; });
  const Partner service([&](const PartnerRequest&) -> PartnerAnswer {
    return { .Status = 302, .Headers = { { "Location", thief.Address("/") } } };
  });
  CHECK_THROWS_AS(Exchange({ .Address = service.Address("/"), .UserName = "a", .Password = "b" }), HttpError);
  // A redirect is followed only for the plain request, which ends with 200 from the second
  // partner. With a password it is an error, and with a body the 302 itself is handed back. The
  // check of Requests must stand before the plain request, which does reach the second partner.
  CHECK(Exchange({ .Address = service.Address("/"), .Body = "<a/>" }).Status == 302);
  CHECK(thief.Requests().empty());
  CHECK(Exchange({ .Address = service.Address("/") }).Status == 200);
}

TEST_CASE("Certificates are checked on both sides") {
  Partner service([](const PartnerRequest& request) { return PartnerAnswer{ request.CertificateName.toUtf8() }; },
                  kKeys + "web/service.pfx", "heslo");
  // The service's certificate is not trusted yet; it is added to the default configuration below.
  CHECK_THROWS_AS(Exchange({ .Address = service.Address("/") }), HttpError);

  QFile file(kKeys + "web/service.pfx");
  QSslKey key;
  QSslCertificate certificate;
  REQUIRE(
      (file.open(QIODevice::ReadOnly) && QSslCertificate::importPkcs12(&file, &key, &certificate, nullptr, "heslo")));
  const QSslConfiguration before = QSslConfiguration::defaultConfiguration();
  // The guard also restores the configuration when a check leaves the case early.
  const auto restore = qScopeGuard([&] { QSslConfiguration::setDefaultConfiguration(before); });
  QSslConfiguration trusting = before;
  trusting.addCaCertificate(certificate);
  QSslConfiguration::setDefaultConfiguration(trusting);
  // The body is the name in the client's certificate, so it is empty until a key file is given.
  CHECK(Exchange({ .Address = service.Address("/") }).Text() == "");
  CHECK(Exchange(
            { .Address = service.Address("/"), .KeyFile = kKeys + "security/old_key.pfx", .KeyFilePassword = "heslo" })
            .Text() == "Ing. Žofie Řeháková");
  service.Fail(PartnerFault::HangUp);
  CHECK(Failure({ .Address = service.Address("/"), .Body = "<a/>" }));
  // Two answered requests and the one hung up on. The first exchange failed before any request was
  // made, and the failed post was not repeated.
  CHECK(service.Requests().size() == 3);
}

TEST_CASE("What is posted leaves once, and a failure after that says so") {
  for (const PartnerFault fault : { PartnerFault::HangUp, PartnerFault::TimeOut, PartnerFault::Broken }) {
    // A tiny body and one too large to count on leaving in a single write, so that a fault is met
    // in both situations.
    for (const int size : { 4, 3'000'000 }) {
      Partner service([](const PartnerRequest&) { return PartnerAnswer{ "done" }; });
      service.Fail(fault);
      const auto failure = Failure({ .Address = service.Address("/"), .Body = QByteArray(size, 'a') });
      REQUIRE(failure);
      // The partner has received the request, so the caller cannot tell whether it was carried
      // out. Sending it again by itself could do the work twice, hence exactly one request.
      CHECK(failure->MayBeDone);
      CHECK(failure->TimedOut == (fault == PartnerFault::TimeOut));
      CHECK(service.Requests().size() == 1);
    }
  }
  // Without a connection nothing has left, so the request may be repeated.
  CHECK_FALSE(Failure({ .Address = "http://127.0.0.1:1/", .Body = "<a/>" })->MayBeDone);
}
