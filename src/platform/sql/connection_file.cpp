#include "platform/sql/connection_file.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QtEndian>

#include <csignal>

#include <linux/magic.h>
#include <sqlite3.h>
#include <sys/vfs.h>

#include "platform/sql/connection_errors.h"

static void Require(bool good, const QString& text) {
  if (!good) throw DbError(text);
}

// The programs agree on their writes through shared memory. Two computers have none and would lose each other's saves.
static bool IsOnNetwork(const QString& folder) {
  static constexpr quint32 kinds[] = { NFS_SUPER_MAGIC,  SMB_SUPER_MAGIC,  SMB2_SUPER_MAGIC, CIFS_SUPER_MAGIC,
                                       CEPH_SUPER_MAGIC, AFS_FS_MAGIC,     AFS_SUPER_MAGIC,  CODA_SUPER_MAGIC,
                                       NCP_SUPER_MAGIC,  OCFS2_SUPER_MAGIC };
  struct statfs system = {};
  return statfs(QFile::encodeName(folder).constData(), &system) == 0 &&
         std::ranges::count(kinds, quint32(system.f_type));
}

// The engine asks before each commit. What is written into a file that was deleted or replaced would be lost.
static int HasMoved(void* engine) {
  int moved = 0;
  sqlite3_file_control(static_cast<sqlite3*>(engine), "main", SQLITE_FCNTL_HAS_MOVED, &moved);
  return moved;
}

static void CheckPlace(const QString& path, bool create) {
  const QFileInfo info(path);
  Require(info.dir().exists(), "Složka " + info.path() + " neexistuje, databázi v ní nelze otevřít.");
  Require(info.exists() || create, "Databáze " + path + " neexistuje.");
  Require(!IsOnNetwork(info.exists() ? path : info.path()),
          "Databáze " + path + " leží na síťovém disku, kde by se ztrácela data. Musí být na disku tohoto počítače.");
  Require(!info.exists() || info.isFile(), path + " není soubor s databází.");
}

// Looks at the file before the engine does, which would take an empty file for a new database. It reads through the
// engine's own file: to close another one would release the locks of every connection that this program has to it, and
// the next program that ends would remove the log from under them.
static void CheckHead(sqlite3* engine, const QString& path) {
  sqlite3_file* file = nullptr;
  sqlite3_file_control(engine, "main", SQLITE_FCNTL_FILE_POINTER, &file);
  QByteArray head(100, '\0');
  const int code = file->pMethods->xRead(file, head.data(), int(head.size()), 0);
  Require(code == SQLITE_OK && head.startsWith(QByteArrayView("SQLite format 3\0", 16)),
          "Soubor " + path + " není databáze těchto programů, nebo je poškozen.");
  const auto number = [&](int at) { return qFromBigEndian<quint32>(head.constData() + at); };
  Require(number(68) == quint32(DatabaseMark), "Soubor " + path + " patří jinému programu.");
  // What is still in the log beside the file makes its length uncertain.
  const quint32 size = qFromBigEndian<quint16>(head.constData() + 16), pageSize = size == 1 ? 65536 : size;
  if (QFileInfo(path + "-wal").size() == 0)
    Require(qint64(pageSize) * number(28) <= QFileInfo(path).size(),
            "Databáze " + path + " je neúplná. Obnovte ji ze zálohy.");
}

static int Execute(sqlite3* engine, const QByteArray& sql) {
  return sqlite3_exec(engine, sql, nullptr, nullptr, nullptr);
}

void KeepPrivate(const QString& path) {
  const auto owner = QFile::ReadOwner | QFile::WriteOwner;
  QFile::setPermissions(path, QFileInfo(path).isDir() ? owner | QFile::ExeOwner : owner);
}

sqlite3* OpenEngine(const QString& path, const ConnectionOptions& options) {
  // A file that may not grow is then an error of one statement, not the end of the program.
  std::signal(SIGXFSZ, SIG_IGN);
  const bool inMemory = path.isEmpty();
  if (!inMemory) CheckPlace(path, options.Create);
  const bool isNew = !inMemory && QFileInfo(path).size() == 0;
  sqlite3* engine = nullptr;
  const int mode = SQLITE_OPEN_READWRITE | (options.Create || inMemory ? SQLITE_OPEN_CREATE : 0) | SQLITE_OPEN_NOMUTEX;
  int code = sqlite3_open_v2(inMemory ? ":memory:" : path.toUtf8().constData(), &engine, mode, nullptr);
  auto close = qScopeGuard([&] { sqlite3_close(engine); });
  Require(code == SQLITE_OK, "Databázi " + path + " nelze " + (QFile::exists(path) ? "otevřít" : "založit") +
                                 ", chybí oprávnění k souboru nebo ke složce.");
  if (!inMemory && !(isNew && options.Create)) CheckHead(engine, path);

  sqlite3_extended_result_codes(engine, 1);
  sqlite3_busy_timeout(engine, options.WaitMilliseconds);
  sqlite3_db_config(engine, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
  sqlite3_db_config(engine, SQLITE_DBCONFIG_DQS_DDL, 0, nullptr);
  sqlite3_db_config(engine, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
  if (!options.Image.isEmpty()) {
    const auto size = options.Image.size();
    auto* bytes = static_cast<unsigned char*>(sqlite3_malloc64(sqlite3_uint64(size)));
    Require(bytes != nullptr, "Došla paměť.");
    std::memcpy(bytes, options.Image.constData(), size_t(size));
    sqlite3_deserialize(engine, "main", bytes, size, size,
                        SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_RESIZEABLE);
  }
  // The first look into the file: only now does damage show.
  code = Execute(engine, "SELECT COUNT(*) FROM sqlite_master");
  if (code != SQLITE_OK) throw EngineError(engine, {});
  const bool writable = sqlite3_db_readonly(engine, "main") == 0;
  Require(writable || options.ReadOnly, "Do databáze " + path + " nelze zapisovat, chybí oprávnění k souboru.");
  if (!inMemory && writable) {
    if (isNew) KeepPrivate(path);
    if (isNew) Execute(engine, "PRAGMA application_id = " + QByteArray::number(DatabaseMark));
    code = Execute(engine, "PRAGMA journal_mode = WAL");
    Require(code != SQLITE_CANTOPEN && (code & 0xff) != SQLITE_READONLY,
            "Vedle databáze " + path + " nelze zakládat soubory, chybí oprávnění ke složce.");
    // busy: another program is just doing it.
    if (code != SQLITE_OK && (code & 0xff) != SQLITE_BUSY) throw EngineError(engine, {});
  }
  Execute(engine, "PRAGMA synchronous = " + QByteArray(options.Durable ? "FULL" : "OFF"));
  if (!inMemory) sqlite3_commit_hook(engine, HasMoved, engine);
  Execute(engine, "PRAGMA foreign_keys = ON");
  // In memory the statement journal of a long transaction would be walked through at the end of each savepoint. The
  // engine's temporary files have no name, so nobody else finds them.
  if (inMemory) Execute(engine, "PRAGMA temp_store = MEMORY");
  Execute(engine, "PRAGMA mmap_size = 2147418112");
  Execute(engine, "PRAGMA cache_size = -200000");
  close.dismiss();
  return engine;
}
