/*
 * Runs a PostgreSQL 15 server from a folder as a child process. The constructor makes the cluster
 * with initdb when the folder is absent, then Start launches the server and returns once a
 * connection succeeds. Both programs go through Launch, which gives up root and ties the child to
 * its parent. Stop and Crash end the server through End and differ only in the signal.
 */
#include "private_server.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QProcess>

#include <csignal>

#include <grp.h>
#include <sys/prctl.h>
#include <unistd.h>

#include "platform/sql/server/server_link.h"

constexpr uid_t kNobody = 65534;  // the server refuses to run as root

static QString ServerProgram(const QString& name) { return "/usr/lib/postgresql/15/bin/" + name; }

void PrivateServer::Own(const QString& path) const {
  if (getuid() == 0 && chown(QFile::encodeName(path), kNobody, kNobody) != 0)
    throw Error(path + " cannot be given away");
}

void PrivateServer::Launch(QProcess& process, const QString& program, const QStringList& arguments) const {
  process.setChildProcessModifier([] {
    // The groups go first, because after setuid the process may no longer change them. The death
    // signal comes last, because Linux clears it when the user or group changes.
    if (getuid() == 0 && (setgroups(0, nullptr) != 0 || setgid(kNobody) != 0 || setuid(kNobody) != 0)) _exit(1);
    prctl(PR_SET_PDEATHSIG, SIGQUIT);
  });
  process.setWorkingDirectory("/");
  process.setProcessChannelMode(QProcess::MergedChannels);
  process.setStandardOutputFile(folder_ + ".log", QIODevice::Append);
  process.start(ServerProgram(program), arguments);
  if (!process.waitForStarted()) throw Error(ServerProgram(program) + " does not start: is postgresql-15 installed?");
}

PrivateServer::PrivateServer(const QString& folder, const QStringList& settings) : folder_(folder) {
  if (!QFile::exists(folder)) {
    QDir().mkpath(folder);
    // initdb runs as kNobody when we are root, so it must own the folder to write there.
    Own(folder);
    QProcess making;
    Launch(making, "initdb",
           { "--no-sync", "--locale=C", "--encoding=UTF8", "--username=postgres", "--auth=trust", folder });
    if (!making.waitForFinished(-1) || making.exitCode() != 0) throw Error("initdb failed; see " + folder + ".log");
    QFile access(folder + "/pg_hba.conf");
    if (!access.open(QIODevice::WriteOnly)) throw Error(access.errorString());
    // The server takes the first line that matches: postgres enters by the socket without a
    // password, and the second line asks all others for one.
    access.write("local all postgres trust\nlocal all all scram-sha-256\nhostssl all all 127.0.0.0/8 scram-sha-256\n");
    const QString extension = QCoreApplication::applicationDirPath() + "/vantero.so";
    if (!QFile::copy(extension, folder + "/vantero.so")) throw Error(extension + " has not been built");
  }
  Start(settings);
}

PrivateServer::~PrivateServer() { Stop(); }

void PrivateServer::Start(const QStringList& settings) {
  // The empty -h leaves only the socket in the folder, unless a setting names listen_addresses.
  QStringList arguments{ "-D", folder_, "-k", folder_, "-p", QString::number(kPort), "-h", "" };
  const QStringList own = { "fsync=off",
                            "full_page_writes=off",
                            "wal_level=minimal",
                            "max_wal_senders=0",
                            "autovacuum=off",
                            "max_locks_per_transaction=256",
                            "dynamic_library_path=" + folder_ + ":$libdir",  // not one that is installed
                            "shared_preload_libraries=vantero" };
  // The caller's settings come last, so they win over an own setting of the same name.
  for (const QString& setting : own + settings) arguments << "-c" << setting;
  process_ = std::make_unique<QProcess>();
  Launch(*process_, "postgres", arguments);
  for (const QDeadlineTimer deadline(120'000);;) {
    try {
      ServerLink{ Address("postgres") };
      return;
    } catch (const DbError& error) {
      // The short wait paces the attempts and also notices a server that has ended, so a bad
      // setting fails without waiting out the two minutes.
      if (process_->waitForFinished(10) || deadline.hasExpired()) throw Error(error.Text + "; see " + folder_ + ".log");
    }
  }
}

void PrivateServer::End(int signal) {
  // A process id of 0 would make kill signal our whole process group.
  if (process_ && process_->processId() > 0 && kill(pid_t(process_->processId()), signal) == 0) {
    process_->waitForFinished(-1);
  }
  process_.reset();
}

// SIGINT closes the sessions and shuts down in order; SIGQUIT stops at once, and the next start
// has to recover from the log.
void PrivateServer::Stop() { End(SIGINT); }
void PrivateServer::Crash() { End(SIGQUIT); }

QString PrivateServer::Address(const QString& database) const {
  return QString("postgresql:///%1?host=%2&port=%3&user=postgres").arg(database, folder_, QString::number(kPort));
}

QString PrivateServer::MakeCertificate(const QString& name, const QString& host) const {
  const QString path = folder_ + '/' + name;
  QProcess making;
  making.start("openssl", { "req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:P-256", "-nodes", "-subj",
                            "/CN=" + host, "-keyout", path + ".key", "-out", path + ".crt" });
  if (!making.waitForFinished(-1) || making.exitCode() != 0) throw Error("openssl makes no certificate");
  Own(path + ".key");
  return path + ".crt";
}

QString PrivateServer::OwnHost(int number) {
  const qint64 process = QCoreApplication::applicationPid();
  // Process 12345 with number 7 gets 127.50.95.7. The + 1 keeps clear of 127.0.x.x, where other
  // local services usually listen.
  return QString("127.%1.%2.%3").arg(process / 250 % 250 + 1).arg(process % 250).arg(number);
}
