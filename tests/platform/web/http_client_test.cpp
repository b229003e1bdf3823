#include "platform/web/http_client.h"

#include <doctest/doctest.h>

#include <QCoreApplication>
#include <QFile>
#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslSocket>
#include <QTcpServer>
#include <QTimer>

#include "local_service.h"
#include "platform/files/file_bytes.h"
#include "test_files.h"

TEST_CASE("Requests carry what they are given and answers tell all") {
  const Service echo([](const QByteArray& request, QSslSocket&) {
    return Reply(request.startsWith("GET /neni") ? "404 Nenalezeno" : "200 OK",
                 "x-puvod: Generovano\r\nLast-Modified: Wed, 21 Oct 2015 07:28:00 GMT\r\n", request);
  });
  int ticks = 0;
  QTimer timer;
  QObject::connect(&timer, &QTimer::timeout, [&] { ++ticks; });
  timer.start(0);

  HttpAnswer answer = Exchange({ .Address = echo("/a?key=č b") });
  CHECK(answer.Status == 200);
  CHECK(answer.Text().startsWith("GET /a?key=%C4%8D%20b HTTP/1.1\r\n"));
  CHECK(answer.Header("X-Puvod") == "Generovano");
  CHECK(answer.LastModified().toUTC() == QDateTime(QDate(2015, 10, 21), QTime(7, 28), Qt::UTC));
  CHECK(answer.Length() == answer.Body.size());

  answer = Exchange({ .Address = echo("/neni"), .HeadersOnly = true });
  CHECK(answer.Status == 404);
  CHECK(answer.Reason == "Nenalezeno");
  CHECK(Exchange({ .Address = echo("/neni") }).Text().startsWith("GET /neni"));

  const QString posted = Exchange({ .Address = echo("/"),
                                    .Body = "<a/>",
                                    .ContentType = "text/xml; charset=utf-8",
                                    .Headers = { { "SOAPAction", "" } },
                                    .UserName = "uživatel",
                                    .Password = "heslo" })
                             .Text();
  CHECK(posted.startsWith("POST / "));
  CHECK(posted.contains("SOAPAction: \r\n"));
  CHECK(posted.contains("Content-Type: text/xml; charset=utf-8\r\n"));
  CHECK(posted.contains("Authorization: Basic " + QByteArray("uživatel:heslo").toBase64()));
  CHECK(posted.endsWith("\r\n\r\n<a/>"));

  const QByteArray uploaded = Exchange({ .Address = echo("/"), .UploadFile = kKeys + "files/deflate64.zip" }).Body;
  CHECK(uploaded.contains("Content-Disposition: form-data; name=\"file\"; filename=\"deflate64.zip\"\r\n"));
  CHECK(uploaded.contains(LoadFile(kKeys + "files/deflate64.zip")));
  CHECK(ticks == 0);
}

TEST_CASE("What is no whole answer is an error, in time") {
  const Service service([](const QByteArray& request, QSslSocket& line) -> QByteArray {
    if (request.startsWith("GET /late")) line.waitForDisconnected(2000);
    if (request.startsWith("GET /cut")) return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nabc";
    return Reply("200 OK", "", QByteArray(3'000'000, 'a'));
  });
  const auto Failure = [](const HttpRequest& request) -> std::optional<HttpError> {
    try {
      Exchange(request);
    } catch (const HttpError& error) {
      return error;
    }
    return {};
  };
  const auto late = Failure({ .Address = service("/late"), .Timeout = 50 });
  REQUIRE(late);
  CHECK(late->TimedOut);
  const auto cut = Failure({ .Address = service("/cut") });
  REQUIRE(cut);
  CHECK_FALSE(cut->TimedOut);
  CHECK(cut->Received == "abc");
  CHECK(Failure({ .Address = service("/long"), .Limit = 1000 }));
  CHECK(Failure({ .Address = "http://127.0.0.1:1/" }));
  CHECK_THROWS_AS(Exchange({ .Address = "file:///etc/passwd" }), Error);

  qint64 seen = 0;
  Exchange({ .Address = service("/long"), .Progress = [&](qint64 received, qint64 total) {
              CHECK(total == 3'000'000);
              seen = received;
            } });
  CHECK(seen > 0);
  CHECK_THROWS_AS(Exchange({ .Address = service("/long"), .Progress = [](qint64, qint64) { throw Abort(); } }), Abort);
}

TEST_CASE("Secrets go only to whom they are meant for") {
  const HttpRequest open{ .Address = "http://198.51.100.1/", .Timeout = 50 };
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

  std::atomic<int> stolen = 0;
  const Service thief([&](const QByteArray&, QSslSocket&) { return ++stolen, Reply("200 OK", "", ""); });
  const Service service([&](const QByteArray&, QSslSocket&) {
    return Reply("302 Found", "Location: " + thief("/").toUtf8() + "\r\n", "");
  });
  CHECK_THROWS_AS(Exchange({ .Address = service("/"), .UserName = "a", .Password = "b" }), HttpError);
  CHECK(stolen == 0);
  CHECK(Exchange({ .Address = service("/") }).Status == 200);
}

TEST_CASE("Certificates are checked on both sides") {
  const Service service(
      [](const QByteArray&, QSslSocket& line) {
        return Reply("200 OK", "", line.peerCertificate().subjectInfo(QSslCertificate::CommonName).join("").toUtf8());
      },
      true);
  CHECK_THROWS_AS(Exchange({ .Address = service("/") }), HttpError);

  QFile file(kKeys + "web/service.pfx");
  QSslKey key;
  QSslCertificate certificate;
  REQUIRE(
      (file.open(QIODevice::ReadOnly) && QSslCertificate::importPkcs12(&file, &key, &certificate, nullptr, "heslo")));
  const QSslConfiguration before = QSslConfiguration::defaultConfiguration();
  const auto restore = qScopeGuard([&] { QSslConfiguration::setDefaultConfiguration(before); });
  QSslConfiguration trusting = before;
  trusting.addCaCertificate(certificate);
  QSslConfiguration::setDefaultConfiguration(trusting);
  CHECK(Exchange({ .Address = service("/") }).Text() == "");
  CHECK(Exchange({ .Address = service("/"), .KeyFile = kKeys + "security/old_key.pfx", .KeyFilePassword = "heslo" })
            .Text() == "Ing. Žofie Řeháková");
}
