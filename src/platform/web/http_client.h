// One request to a service outside. The call blocks, while no timer and no event of the program runs; it ends in
// time, checks certificates and never carries a password over an open line.
#pragma once

using HttpHeaders = std::vector<std::pair<QString, QString>>;

struct HttpRequest {
  QString Address = {};
  QString Method = {};  // empty: GET, with something to send POST
  QByteArray Body = {};
  QString ContentType = {};
  QString UploadFile = {};  // sent as the part "file" of a form
  HttpHeaders Headers = {};
  QString UserName = {}, Password = {};                              // Basic
  int Timeout = 30000;                                               // milliseconds until the connection stands, and at most between two pieces of an answer
  int TotalTimeout = 0;                                              // milliseconds for the whole exchange; 0: none of its own
  QString SaveAs = {};                                               // an answer with status 200 goes into this file, the Body stays empty
  qint64 Limit = 1 << 30;                                            // bytes of an answer
  bool HeadersOnly = false;                                          // ends as soon as the headers are here
  QString KeyFile = {}, KeyFilePassword = {};                        // the certificate that the service asks of us
  std::function<void(qint64 received, qint64 total)> Progress = {};  // in the caller's thread; total -1: not told. May throw Abort
};

struct HttpAnswer {
  int Status = 0;
  QString Reason = {};
  HttpHeaders Headers = {};
  QByteArray Body = {};
  QString Header(const QString& name) const;  // in any case
  QString ContentType() const { return Header("Content-Type"); }
  QString Text() const { return QString::fromUtf8(Body); }
  qint64 Length() const;           // as announced; -1 when not
  QDateTime LastModified() const;  // local time
};

struct HttpError : Error {  // no answer: the line, the certificate, the time
  using Error::Error;
  bool TimedOut = false;  // the service may have done the work all the same
  QByteArray Received = {};
};

HttpAnswer Exchange(const HttpRequest& request);  // any status is an answer
