/*
 * Gives each test a database with the rows of a new installation, either as a file in a temporary
 * folder or, when VANTERO_TEST_SERVER names a folder, on a private server. In the second case the
 * process claims one copy of a model server through a lock file, and OwnServer hands out numbered
 * databases on it. A database is not restored when its test ends but when its number is next
 * taken: by seed.put_back() if that works, otherwise by a new copy of the model database.
 */
#include "test_database.h"

#include <QCoreApplication>
#include <QDir>
#include <QLockFile>
#include <QProcess>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "../workshop/private_server.h"
#include "database/database_image.h"
#include "database/server/server_database.h"
#include "platform/sql/server/server_link.h"

static QString ServerFolder() { return qEnvironmentVariable("VANTERO_TEST_SERVER"); }

bool OnServer() { return !ServerFolder().isEmpty(); }

// A copy of a database takes far longer than most tests. So a database notes which tables are written, and gets their
// rows and its sequences back before the next test; seed.put_back() answers false when the schema has changed.
static const char kWayBack[] = R"(
  GRANT SET ON PARAMETER vantero.now, vantero.login TO vantero_users;
  CREATE SCHEMA seed;
  CREATE TABLE seed.written (name text);
  CREATE TABLE seed.numbers AS SELECT format('%I', sequencename)::regclass AS name, last_value FROM pg_sequences;
  CREATE TABLE seed.objects AS SELECT count(*) FROM pg_class WHERE relnamespace = 'public'::regnamespace;
  CREATE FUNCTION seed.note() RETURNS trigger LANGUAGE plpgsql SECURITY DEFINER AS $$
    BEGIN INSERT INTO seed.written VALUES (TG_TABLE_NAME); RETURN NULL; END $$;
  DO $$ DECLARE name text; filled boolean; BEGIN
    FOR name IN SELECT tablename FROM pg_tables WHERE schemaname = 'public' LOOP
      EXECUTE format('CREATE TRIGGER note AFTER INSERT OR UPDATE OR DELETE ON %I EXECUTE FUNCTION seed.note()', name);
      EXECUTE format('SELECT EXISTS (SELECT FROM %I)', name) INTO filled;
      CONTINUE WHEN NOT filled OR name LIKE '~%';
      EXECUTE format('CREATE TABLE seed.%1$I AS TABLE %1$I', name);
    END LOOP;
  END $$;
  CREATE FUNCTION seed.watch() RETURNS event_trigger LANGUAGE plpgsql AS $$ DECLARE name text; BEGIN
    FOR name IN SELECT object_identity FROM pg_event_trigger_ddl_commands()
                 WHERE command_tag = 'CREATE TABLE' AND schema_name = 'public' LOOP
      EXECUTE format('CREATE TRIGGER note AFTER INSERT OR UPDATE OR DELETE ON %s EXECUTE FUNCTION seed.note()', name);
    END LOOP;
  END $$;
  CREATE EVENT TRIGGER watch ON ddl_command_end WHEN TAG IN ('CREATE TABLE') EXECUTE FUNCTION seed.watch();
  CREATE FUNCTION seed.source(name text) RETURNS text LANGUAGE sql
    RETURN COALESCE(to_regclass(format('seed.%I', name))::text, format('(TABLE %I LIMIT 0)', name));
  CREATE FUNCTION seed.fill(name text, source text) RETURNS void LANGUAGE plpgsql AS $$ BEGIN
    EXECUTE (SELECT format('DELETE FROM %1$I; INSERT INTO %1$I (%2$s) SELECT %2$s FROM %3$s AS source', name,
                           string_agg(format('%I', attname), ', '), source)
               FROM pg_attribute WHERE attrelid = format('%I', name)::regclass AND attnum > 0 AND attgenerated = '');
  END $$;
  CREATE FUNCTION seed.put_back() RETURNS boolean LANGUAGE plpgsql SET session_replication_role = replica AS $$
  DECLARE one record;
  BEGIN
    IF '~SCHEMA' IN (TABLE seed.written)
       OR (TABLE seed.objects) <> (SELECT count(*) FROM pg_class WHERE relnamespace = 'public'::regnamespace) THEN
      RETURN false;
    END IF;
    FOR one IN SELECT DISTINCT name FROM seed.written LOOP
      EXECUTE format('TRUNCATE %I', one.name);
      PERFORM seed.fill(one.name, seed.source(one.name));
    END LOOP;
    TRUNCATE seed.written;
    PERFORM setval(name, last_value) FROM seed.numbers WHERE pg_sequence_last_value(name) <> last_value;
    RETURN true;
  END $$)";

// Drops every role that is a member of vantero_users; seed.put_back() restores only tables and
// sequences and leaves the roles alone.
static const char kDropAccounts[] = R"(
  DO $$ DECLARE account regrole; BEGIN
    FOR account IN SELECT member FROM pg_auth_members WHERE roleid = 'vantero_users'::regrole LOOP
      EXECUTE format('DROP ROLE %s', account);
    END LOOP;
  END $$)";

static QString DatabaseName(int number) { return "test" + QString::number(number); }

// The database is built as a file and then copied to the server. kWayBack runs last, because it
// saves the rows and sequence values that it finds and its triggers would otherwise note the
// copying as writes.
static void MakeModelServer(const QString& folder) {
  const PrivateServer server(folder);
  const QTemporaryDir files;
  MakeDatabase(files.filePath("model.db"));
  CopyToServer(files.filePath("model.db"), { server.Address("model"), PrivateServer::Extension() });
  ServerLink(server.Address("model")).Script(kWayBack);
}

namespace {

// Accounts belong to a whole server, so processes that run side by side each take one of their own: a copy of the
// first, which one of them makes while the others wait.
struct OwnServer {
  // Declared first and so destroyed last: the lock is held until the links and the server object
  // are gone, and no other process takes the folder before that.
  std::unique_ptr<QLockFile> Lock;
  std::unique_ptr<PrivateServer> Server;
  // One open link for each number, kept between tests so that putting a database back needs no new
  // connection.
  std::map<int, std::unique_ptr<ServerLink>> Keepers;  // of the databases that have been used
  std::set<int> InUse;

  OwnServer() {
    const QString model = ServerFolder() + "/model";
    QLockFile making(model + ".lock");
    // With 0 a lock does not go stale by age, so a slow build of the model is not taken over by a
    // waiting process.
    making.setStaleLockTime(0);
    making.lock();
    // A process that has waited for the lock finds the model ready and skips the build.
    if (!QFile::exists(model)) {
      // The model is built under another name and renamed when complete, so a build that broke off
      // is not mistaken for a model. Its remains are removed here.
      QDir(model + "-new").removeRecursively();
      MakeModelServer(model + "-new");
      QDir().rename(model + "-new", model);
    }
    making.unlock();
    QString folder;
    // Each pass prepares the lock of the next folder and the condition then tries it. If 0 is held
    // by another process, the loop goes on to 1; when it ends, folder is the one that has been
    // locked.
    for (int number = 0; !Lock || !Lock->tryLock(); ++number) {
      folder = ServerFolder() + '/' + QString::number(number);
      Lock = std::make_unique<QLockFile>(folder + ".lock");
      Lock->setStaleLockTime(0);
    }
    // A copy left by an earlier run is used again, so the copying is paid for once for each
    // number.
    if (!QFile::exists(folder) && QProcess::execute("cp", { "-a", model, folder }) != 0)
      throw Error("no room for a server");
    Server = std::make_unique<PrivateServer>(folder);
  }

  // False means that the database has to be made anew: its schema has changed, it does not exist,
  // or the server did not answer.
  bool PutBack(int number) {
    std::unique_ptr<ServerLink>& keeper = Keepers[number];
    try {
      if (!keeper || keeper->Lost()) keeper = std::make_unique<ServerLink>(Server->Address(DatabaseName(number)));
      return keeper->Run("SELECT seed.put_back()").Text(0, 0) == "t";
    } catch (const DbError&) {  // there is none yet, or a test has stopped the server
      return false;
    }
  }

  int Take() {
    // The lowest free number is taken, so tests that run one after another share test1, and a
    // second database open at the same time becomes test2.
    int number = 1;
    while (InUse.contains(number)) ++number;
    if (!PutBack(number)) {
      // This link belongs to the database that is about to be dropped.
      Keepers[number].reset();
      ServerLink server(Server->Address("postgres"));
      server.Script("DROP DATABASE IF EXISTS " + DatabaseName(number) + " WITH (FORCE)");
      // The copy brings the seed schema and its triggers along from the model, so it can be put
      // back later like the others.
      server.Script("CREATE DATABASE " + DatabaseName(number) + " TEMPLATE model STRATEGY FILE_COPY");
      Keepers[number] = std::make_unique<ServerLink>(Server->Address(DatabaseName(number)));
    }
    // Roles are shared by all databases of the server, so they are dropped only while no other
    // test database is in use.
    if (InUse.empty()) Keepers[number]->Script(kDropAccounts);
    InUse.insert(number);
    return number;
  }
};

OwnServer& Own() {
  static std::unique_ptr<OwnServer> own;
  if (!own) {
    own = std::make_unique<OwnServer>();
    // Runs when the Qt application object is destroyed, so the server and its links end before the
    // destruction of static objects.
    qAddPostRoutine([] { own.reset(); });
  }
  return *own;
}

}  // namespace

PrivateServer& TestServer() { return *Own().Server; }

// The number stays taken until the destructor. In file mode the temporary folder is owned by the
// object and disappears with it, together with the file.
TestDatabase::TestDatabase() {
  if (OnServer()) {
    number_ = Own().Take();
    place_ = TestServer().Address(DatabaseName(number_));
  } else {
    folder_ = std::make_unique<QTemporaryDir>();
    MakeDatabase(place_ = folder_->filePath("house.db"));
  }
}

TestDatabase::~TestDatabase() {
  if (OnServer()) Own().InUse.erase(number_);
}

// On a server the role itself is barred from logging in, which holds for all its databases until
// kDropAccounts removes the role. In a file the account's row is marked through a connection of
// its own, past the session under test.
void LockAccount(const QString& place, const QString& name) {
  if (OnServer()) return ServerLink(place).Script("ALTER ROLE \"" + name + "\" NOLOGIN");
  sqlite3* engine = nullptr;
  sqlite3_open(place.toUtf8(), &engine);
  sqlite3_exec(engine, "UPDATE DBUCET SET LOCKED = 'A' WHERE NAME = '" + name.toUtf8() + "'", nullptr, nullptr,
               nullptr);
  sqlite3_close(engine);
}
