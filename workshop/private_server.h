// A PostgreSQL server of one's own, for tests and measurements: on a socket in its folder, without care for power
// failures, and gone with the process that started it.
#pragma once

class QProcess;

class PrivateServer {
 public:
  // Makes the folder, with the extension of this build, unless it is there. `settings`: "name=value".
  explicit PrivateServer(const QString& folder, const QStringList& settings = {});
  ~PrivateServer();

  void Start(const QStringList& settings = {});
  void Stop();
  void Crash();  // as if the power had gone

  static constexpr int kPort = 54329;
  QString Address(const QString& database) const;  // as its administrator
  QString Folder() const { return folder_; }
  // Signed by itself; the path of NAME.crt comes back. With the setting ssl=on the server shows the one named "server".
  QString MakeCertificate(const QString& name, const QString& host) const;
  static QString OwnHost(int number);  // a loopback address that no other process listens on
  static QString Extension() { return "vantero"; }

 private:
  void Own(const QString& path) const;  // gives a file to the system user that the server runs as
  void Launch(QProcess& process, const QString& program, const QStringList& arguments) const;
  void End(int signal);

  const QString folder_;
  std::unique_ptr<QProcess> process_;
};
