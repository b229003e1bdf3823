// Only one program of a kind runs for a user at a time. The second start asks the first to come forward, and ends.
#pragma once

class QLocalServer;

class SingleInstance {
 public:
  explicit SingleInstance(const QString& name);  // held as long as the object lives
  ~SingleInstance();
  bool IsFirst() const { return server_ != nullptr; }
  bool AskFirstToShow() const;  // false when it does not answer
  std::function<void()> OnShow = {};

 private:
  QString address_;
  std::unique_ptr<class QLockFile> lock_;
  std::unique_ptr<QLocalServer> server_;
};
