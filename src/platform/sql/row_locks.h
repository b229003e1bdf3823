// Locks on single rows that hold between sessions and programs and die with their process. They live outside
// transactions, so that a row stays locked while its user works. Connection takes them for FOR UPDATE and for
// the rows that it changes.
#pragma once

class RowLocks {
 public:
  explicit RowLocks(const QString& databaseFile);  // an empty name is a database in memory, which nobody else sees
  ~RowLocks();
  RowLocks(const RowLocks&) = delete;

  bool Lock(const QString& table, qint64 row);         // false when another session holds it
  bool LockWritten(const QString& table, qint64 row);  // the same for a row that an UPDATE or DELETE has changed
  void Unlock(const QString& table, qint64 row);
  size_t Held() const { return held_.size(); }
  void Release(size_t keep = 0);  // all, or those taken after the first `keep`

 private:
  void Open();
  bool Take(qint64 place);

  QString database_;
  int file_ = -1;
  std::vector<qint64> held_;  // their places in the file, in the order they were taken
  QSet<qint64> places_;
};
