// The frame of the stand-ins for outside services: a real HTTP server on the loopback address, in a thread of its own,
// for as long as the object lives. Tests make one directly; "./dev run --partners" starts all that name a DemoPartner.
//
//   struct SealStandIn {
//     PartnerAnswer Seal(const PartnerRequest& request);  // throws Refused for what the real service would refuse
//     Partner Server{ [this](const PartnerRequest& request) { return Seal(request); } };  // the last member
//   };
//   service.Server.Fail(PartnerFault::ErrorPage);
//
// A handler runs in the server's thread. It never touches MainSession(), a window or the checks of a test.
#pragma once
#include <atomic>
#include <thread>

#include "platform/web/http_client.h"

struct PartnerRequest {
  QString Method = {}, Target = {};  // Target: path and query as they were sent
  HttpHeaders Headers = {};
  QByteArray Body = {};
  QByteArray Raw = {};           // head and body
  QString CertificateName = {};  // of the certificate that the caller showed
  QString Path() const { return Target.section('?', 0, 0); }
  QString Parameter(const QString& name) const;                         // of the query
  QString Header(const QString& name) const;                            // in any case
  bool SignedInAs(const QString& user, const QString& password) const;  // Basic
  QByteArray Upload() const;                                            // the part "file" of a form; else Refused
};

struct PartnerAnswer {
  QByteArray Body = {};
  QString ContentType = "text/plain; charset=utf-8";
  int Status = 200;
  QString Reason = {};  // empty: the usual one
  HttpHeaders Headers = {};
};

struct Refused : Error {  // a handler's answer with this status and text; any other Error becomes status 500
  Refused(int status, const QString& text) : Error(text), Status(status) {}
  int Status;
};

enum class PartnerFault {
  None,
  // The work is not done:
  ServerError,  // status 500
  ErrorPage,    // an HTML page with status 200
  Empty,        // status 200 without a body
  // The work is done, and its answer is spoilt:
  TimeOut,  // none comes; a caller in this process is spared the wait
  HangUp,   // the line is closed without a word
  Cut,      // a sound answer that holds only the first half of the body
  Broken,   // the line is closed in the middle of the body
};
inline constexpr PartnerFault kPartnerFaults[] = { PartnerFault::ServerError, PartnerFault::ErrorPage,
                                                   PartnerFault::Empty,       PartnerFault::TimeOut,
                                                   PartnerFault::HangUp,      PartnerFault::Cut,
                                                   PartnerFault::Broken };

class Partner {
 public:
  using Handler = std::function<PartnerAnswer(const PartnerRequest& request)>;
  // With a key file (PKCS#12) the server speaks https.
  explicit Partner(Handler handler, const QString& keyFile = {}, const QString& keyPassword = {});
  ~Partner();
  Partner(const Partner&) = delete;

  QString Address(const QString& path = {}) const { return address_ + path; }
  // After `spared` sound answers, `count` requests meet the fault; -1 = all. By hand: GET /fail?how=cut.
  void Fail(PartnerFault fault, int count = -1, int spared = 0);
  std::vector<PartnerRequest> Requests() const;  // so far

 private:
  void Serve(class QSslSocket& line);
  PartnerFault Note(const PartnerRequest& request);

  const Handler handler_;
  QString address_;
  mutable std::mutex guard_;
  std::vector<PartnerRequest> requests_;
  PartnerFault fault_ = PartnerFault::None;
  int faulty_ = 0, spared_ = 0;
  std::atomic<bool> ended_ = false;
  std::thread thread_;
};

// How the demonstration finds a stand-in. All of it holds for one run of the program only.
struct PartnerSetup {
  QString Database = {};                               // of the demonstration, for Connection::Open
  QString Folder = {};                                 // where the stand-in may keep files from run to run
  QMap<QString, QString> Settings = {}, Secrets = {};  // lines of organisation.conf and secrets.conf
  QMap<QString, QString> Installation = {};            // columns of PARINST
  // What a partner does without being asked happens every few seconds. With `Waits` it happens only in `Round`.
  bool Waits = false;
  std::function<void()> Round = [] {};
};

// A stand-in's file ends with one of these. `start` makes the stand-in, fills the setup and answers with a pointer to
// its server that keeps it alive: return { standIn, &standIn->Server };
struct DemoPartner {
  using Start = std::function<std::shared_ptr<Partner>(PartnerSetup& setup)>;
  DemoPartner(const QString& name, Start start) { All()[name] = std::move(start); }
  static std::map<QString, Start>& All();
};

QByteArray SamplePdf(const QStringList& lines);  // one page with these lines, for answers and tests
