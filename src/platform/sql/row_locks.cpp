#include "platform/sql/row_locks.h"

#include <QFile>

#include <fcntl.h>
#include <unistd.h>
#include <cerrno>
#include <cstring>

// Ordinary file locks belong to the process: two sessions of one program would both get them, and closing any
// descriptor of the file would free them. Locks of the open file description do neither.
static bool SetLock(int file, short kind, qint64 place) {
  struct flock lock = {};
  lock.l_type = kind;
  lock.l_whence = SEEK_SET;
  lock.l_start = place;
  lock.l_len = 1;
  while (fcntl(file, F_OFD_SETLK, &lock) != 0) {
    if (kind == F_UNLCK) return true;  // nothing can be done, and callers are cleaning up
    if (errno == EAGAIN || errno == EACCES) return false;
    if (errno != EINTR) throw DbError(QString("Řádek nelze zamknout: ") + std::strerror(errno));
  }
  return true;
}

// Each row has its own byte; the file itself stays empty.
static qint64 PlaceOf(const QString& table, qint64 row) {
  quint64 hash = 14695981039346656037ULL;
  const auto add = [&](quint64 part) { hash = (hash ^ part) * 1099511628211ULL; };
  for (const QChar c : table) add(c.unicode());
  for (int shift = 0; shift < 64; shift += 8) add(quint64(row) >> shift & 0xff);
  return qint64(hash >> 2);
}

RowLocks::RowLocks(const QString& databaseFile) : path_(databaseFile.isEmpty() ? QString() : databaseFile + "-locks") {}

RowLocks::~RowLocks() {
  if (file_ >= 0) close(file_);
}

bool RowLocks::Lock(const QString& table, qint64 row) {
  const qint64 place = PlaceOf(table, row);
  if (path_.isEmpty() || places_.contains(place)) return true;
  if (file_ < 0) file_ = open(QFile::encodeName(path_).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
  if (file_ < 0) throw DbError("Soubor zámků " + path_ + " nelze otevřít: " + std::strerror(errno));
  if (!SetLock(file_, F_WRLCK, place)) return false;
  held_.push_back(place);
  places_.insert(place);
  return true;
}

void RowLocks::Unlock(const QString& table, qint64 row) {
  const qint64 place = PlaceOf(table, row);
  if (!places_.remove(place)) return;
  SetLock(file_, F_UNLCK, place);
  std::erase(held_, place);
}

void RowLocks::Release(size_t keep) {
  while (held_.size() > keep) {
    SetLock(file_, F_UNLCK, held_.back());
    places_.remove(held_.back());
    held_.pop_back();
  }
}
