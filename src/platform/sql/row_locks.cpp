#include "platform/sql/row_locks.h"

#include <QFile>

#include <fcntl.h>
#include <sys/stat.h>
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

static bool IsTaken(int file, qint64 place) {
  struct flock lock = {};
  lock.l_type = F_WRLCK;
  lock.l_whence = SEEK_SET;
  lock.l_start = place;
  lock.l_len = 1;
  return fcntl(file, F_OFD_GETLK, &lock) != 0 || lock.l_type != F_UNLCK;
}

// Each row has its own byte; the file itself stays empty.
static qint64 PlaceOf(const QString& table, qint64 row) {
  quint64 hash = 14695981039346656037ULL;
  const auto add = [&](quint64 part) { hash = (hash ^ part) * 1099511628211ULL; };
  for (const QChar c : table) add(c.unicode());
  for (int shift = 0; shift < 64; shift += 8) add(quint64(row) >> shift & 0xff);
  return qint64(hash >> 2);
}

// The system searches its locks one by one. A writer of more rows than these locks the whole table instead.
constexpr size_t kMostSingleRows = 200;
static qint64 PlaceOfWhole(const QString& table) { return PlaceOf(table + '*', 0); }

RowLocks::RowLocks(const QString& databaseFile) : database_(databaseFile) {}

RowLocks::~RowLocks() {
  if (file_ >= 0) close(file_);
}

// Whoever may write the database may take locks: their file gets its group and mode, whatever the umask.
void RowLocks::Open() {
  if (file_ >= 0) return;
  const QString path = database_ + "-locks";
  file_ = open(QFile::encodeName(path).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (file_ < 0) throw DbError("Soubor zámků " + path + " nelze otevřít: " + std::strerror(errno));
  struct stat database = {};
  if (stat(QFile::encodeName(database_).constData(), &database) != 0) return;
  std::ignore = fchown(file_, uid_t(-1), database.st_gid);  // both fail when the file is another user's
  fchmod(file_, database.st_mode & 0666);
}

bool RowLocks::Take(qint64 place) {
  if (places_.contains(place)) return true;
  Open();
  if (!SetLock(file_, F_WRLCK, place)) return false;
  held_.push_back(place);
  places_.insert(place);
  return true;
}

// Here and in LockWritten the own lock is set before the other's is looked for, so two sessions never miss each other.
bool RowLocks::Lock(const QString& table, qint64 row) {
  const qint64 place = PlaceOf(table, row);
  if (database_.isEmpty() || places_.contains(place)) return true;
  if (places_.contains(PlaceOfWhole(table))) return !IsTaken(file_, place);  // a long run would lock them all
  if (!Take(place)) return false;
  if (!IsTaken(file_, PlaceOfWhole(table))) return true;
  Unlock(table, row);
  return false;
}

bool RowLocks::LockWritten(const QString& table, qint64 row) {
  if (database_.isEmpty()) return true;
  if (held_.size() < kMostSingleRows) return Take(PlaceOf(table, row));
  return Take(PlaceOfWhole(table)) && !IsTaken(file_, PlaceOf(table, row));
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
