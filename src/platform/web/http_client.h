// One request to a service outside. The call blocks, while no timer and no event of the program runs; it ends in
// time, checks certificates and never carries a password over an open line.
#pragma once

using HttpHeaders = std::vector<std::pair<QString, QString>>;

struct HttpRequest {
  QString Address = {};
  QString Method = {};  // empty: GET, with something to send POST
  QByteArray Body = {};
  QString ContentType = {};
  QString UploadFile = {};  // sent as the part "file" of a form, in place of a body
  HttpHeaders Headers = {};
  QString UserName = {}, Password = {};        // Basic
  bool Secret = false;                         // what is sent holds a password or key: only https, or this machine
  QString KeyFile = {}, KeyFilePassword = {};  // the certificate that the service asks of us
  int Timeout = 30000;       // milliseconds without any progress; the connection must stand within a minute
  qint64 Limit = 512 << 20;  // bytes of an answer
  bool HeadersOnly = false;  // ends as soon as the headers are here
  // In the caller's thread; total -1: not told. Throws Abort to stop.
  std::function<void(qint64 received, qint64 total)> Progress = {};
};

struct HttpAnswer {
  int Status = 0;
  QString Reason = {};
  HttpHeaders Headers = {};
  QByteArray Body = {};
  QString Header(const QString& name) const;  // in any case
  QString Text() const { return QString::fromUtf8(Body); }
  qint64 Length() const;           // as announced; -1 when it is not
  QDateTime LastModified() const;  // local time
};

struct HttpError : Error {  // no whole answer: the line, the certificate, the time
  using Error::Error;
  bool TimedOut = false;
  bool MayBeDone = false;  // the request had left: the service may have done the work all the same
  QByteArray Received = {};
};

// Any status is an answer. What is not a GET is sent once at most, and a redirect is its answer.
HttpAnswer Exchange(const HttpRequest& request);

void ExpireRunningExchange();  // for stand-in services, from their thread: the caller's time is over now
