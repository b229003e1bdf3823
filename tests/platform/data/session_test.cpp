// Signing in: who is let in, where a server's database is looked for, and what the hooks are told.
#include <doctest/doctest.h>

#include <QFileInfo>
#include <QTemporaryDir>

#include "database/database_image.h"
#include "platform/data/query.h"

TEST_CASE("only an account with its password signs in, and changes only its own") {
  const QTemporaryDir folder;
  const QByteArray before = qgetenv("VANTERO_DATA");
  // An unset variable gives a null array and an empty one does not, so the state before the test
  // is restored exactly. The guard runs also when a check throws.
  const auto back = qScopeGuard([&] { before.isNull() ? qunsetenv("VANTERO_DATA") : qputenv("VANTERO_DATA", before); });
  qputenv("VANTERO_DATA", folder.path().toUtf8());
  MakeDatabase(folder.filePath("stud.db"));
  {
    // The accounts are written in a block of their own, so this connection is out of scope before
    // the session signs in.
    const auto tool = Connection::Open(folder.filePath("stud.db"), { .Durable = false });
    tool->StoreAccount("NOVAK", "tajné Heslo");
    tool->StoreAccount("SVOBODA", "jiné");
  }

  Session session;
  QStringList log;
  session.BeforeConnect = [&] { log << "before"; };
  session.AfterConnect = [&] { log << "after"; };
  session.AfterDisconnect = [&] { log << "disconnected"; };
  // Returns the Oracle error number, or 0 when the session is connected. All three properties are
  // set on each call, so no attempt depends on the one before.
  const auto connect = [&](const QString& user, const QString& password) {
    session.Server = "STUD";
    session.User = user;
    session.Password = password;
    try {
      session.Connect();
    } catch (const DbError& error) {
      return error.Ora;
    }
    return 0;
  };
  // The password differs from the stored one only in a capital letter. An unknown user gets the
  // same 1017 on the next line, so the answer does not reveal which accounts exist.
  CHECK(connect("NOVAK", "tajné heslo") == 1017);
  CHECK(connect("NIKDO", "") == 1017);
  CHECK_FALSE(session.Connected());
  CHECK(connect("novak", "tajné Heslo") == 0);
  // Three attempts give three "before", but only the successful one gives "after". A refused
  // sign-in does not report a disconnection either.
  CHECK(log == QStringList{ "before", "before", "before", "after" });
  CHECK(session.Run("select user from dual").Rows->Text(0, 0) == "NOVAK");

  QString told;
  // The handler keeps the statement it was told. The checks below look into it for the new
  // password, which must not reach whatever records errors.
  session.OnError = [&](const DbError& error) {
    told = error.Sql;
    CHECK_THROWS_AS(session.Run("select * from NOWHERE"), DbError);  // an error while one is told is not told again
  };
  CHECK_THROWS_AS(session.Run("select HASH from DBUCET"), DbError);
  CHECK_THROWS_AS(session.Run("alter user SVOBODA identified by \"ukradene\""), DbError);
  CHECK_FALSE(told.contains("ukradene"));
  // The password stands in a procedure call and behind a line break, so hiding it must not depend
  // on the words "identified by" or on a single line.
  CHECK_THROWS_AS(session.Run("begin STDOWNER.PROC_USER_CAD('A', 'A', 'C',\n 'ukradene'); end;"), DbError);
  CHECK_FALSE(told.contains("ukradene"));
  CHECK_THROWS_WITH(session.Run("alter table DBUCET rename to X1"), "ORA-01031: insufficient privileges");
  // A user may change the password of their own account; the sign-ins below show that the old one
  // ends at once and the new one counts.
  session.Run("Alter user NOVAK identified by \"nove_Heslo#1\"");
  session.Disconnect();
  CHECK(log.last() == "disconnected");
  CHECK_THROWS_WITH_AS(session.Run("select 1 from dual"), "ORA-03114: not connected to ORACLE", DbError);
  CHECK(connect("NOVAK", "tajné Heslo") == 1017);
  CHECK(connect("NOVAK", "nove_Heslo#1") == 0);
  session.Disconnect();

  CHECK_NOTHROW(session.Rollback());  // what cleans up after a lost connection

  // An exception from the hook reaches the caller, and the connection that was already made is
  // closed again.
  session.AfterConnect = [] { throw Abort(); };
  CHECK_THROWS_AS(session.Connect(), Abort);
  CHECK_FALSE(session.Connected());

  session.ServerFile = [&](const QString& alias) { return folder.filePath(alias + "/elsewhere.db"); };
  CHECK_THROWS_AS(session.Connect(), DbError);
  // Looking for a database that does not exist must fail without creating its folder as a side
  // effect.
  CHECK_FALSE(QFileInfo::exists(folder.filePath("STUD")));
}

TEST_CASE("queries that users typed cannot write, not even through a sequence") {
  Session session;
  session.AttachForTests(Connection::Open({}, { .Image = DatabaseImage() }), "REFERENT");
  const QString next = "select JOB_MAIL_GEN.NEXTVAL from dual";
  const QString first = session.Run(next).Rows->Text(0, 0);
  {
    const Session::ReadingOnly reading(session);
    { const Session::ReadingOnly inner(session); }
    CHECK(session.Run("select count(*) from OSOBA").Rows->Count() == 1);
    for (const QString& sql : { next, QString("delete from OSOBA"), QString("begin delete from OSOBA; end;"),
                                QString("create table X (Y number)") }) {
      CAPTURE(sql.toStdString());
      CHECK_THROWS_AS(session.Run(sql), DbError);
    }
  }
  // The number is just one higher than the first, so the refused NEXTVAL inside the block did not
  // use one up.
  CHECK(session.Run(next).Rows->Text(0, 0).toInt() == first.toInt() + 1);
}

TEST_CASE("work tables belong to one session") {
  const QTemporaryDir folder;
  MakeDatabase(folder.filePath("stud.db"));
  Session first, second;
  // Both sessions use the same file and the same user name, so only the session itself can keep
  // their rows apart.
  for (Session* session : { &first, &second })
    session->AttachForTests(Connection::Open(folder.filePath("stud.db"), { .Durable = false }), "REFERENT");
  first.Run("insert into HARWID (SID) values (5)");
  CHECK(first.Run("select SID from HARWID").Rows->Count() == 1);
  CHECK(second.Run("select SID from HARWID").Rows->Count() == 0);
}
