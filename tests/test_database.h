// The database of one test, with the rows of a new installation. It is a file; under "./dev test --server" it is a
// database on a server that this process has to itself.
#pragma once

class PrivateServer;

bool OnServer();
PrivateServer& TestServer();

class TestDatabase {
 public:
  TestDatabase();
  ~TestDatabase();
  TestDatabase(const TestDatabase&) = delete;

  const QString& Place() const { return place_; }  // for Connection::Open

 private:
  std::unique_ptr<class QTemporaryDir> folder_;
  int number_ = 0;  // on the server
  QString place_;
};

void LockAccount(const QString& place, const QString& name);  // no statement of the programs does it
