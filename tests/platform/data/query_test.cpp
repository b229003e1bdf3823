// Queries against the database: what a save writes, what comes back of it, and what happens when somebody else was
// faster.
#include <doctest/doctest.h>

#include "failing_statement.h"
#include "platform/data/query.h"
#include "test_house.h"

// The session is a static local, so every test case gets the same object, attached to a new
// connection to the file of its own house. It outlives the house, which is why callers end with
// AttachForTests(nullptr, {}). The wait of 200 milliseconds keeps a test from hanging on a row
// that is held.
static Session& Colleague(const TestHouse& house) {
  static Session session;
  session.AttachForTests(Connection::Open(house.File(), { .Durable = false, .WaitMilliseconds = 200 }), "SPRAVCE");
  return session;
}

TEST_CASE("a save writes only what was changed and shows what the database made of it") {
  TestHouse house;
  house.Run("create table TYPES (CODE varchar2(3) not null primary key, NAME varchar2(20))");
  house.Run(
      "create table GOODS (ID number not null primary key, CODE varchar2(3), PRICE number, PAID number, "
      "NOTE varchar2(20) default 'new')");
  house.Run("insert into TYPES values ('A', 'Apples'); insert into TYPES values ('B', 'Books')");
  house.Run(
      "insert into GOODS (ID, CODE, PRICE, PAID) values (1, 'A', 10, 0);"
      " insert into GOODS (ID, CODE, PRICE, PAID) values (2, 'A', 20, 0)");

  Query goods;
  goods.SetSql(
      "select g.*, t.NAME, g.PRICE - g.PAID OWED from GOODS g left join TYPES t on t.CODE = g.CODE"
      " where g.PRICE < :MOST order by g.ID");
  goods.Params["MOST"].Value = 100;
  goods.Open();
  goods.Edit();
  goods["CODE"].Set("B");
  // The update comes between Edit() and Post(), so the dataset still holds PAID = 0. If Post()
  // wrote all columns, it would put that 0 back over the 7.
  house.Run("update GOODS set PAID = 7");  // a colleague's change of another column stays
  goods.Post();
  CHECK(house.Rows("select CODE, PAID from GOODS where ID = 1") == QStringList{ "B|7" });
  CHECK(goods["NAME"].Text() == "Books");
  // The price is 10 and PAID is now 7, so the select yields 3. The field was never set here,
  // therefore the whole row must have been read again after the save, joined and computed columns
  // included.
  CHECK(goods["OWED"].AsInt() == 3);

  goods.Insert();
  goods["ID"].Set(9);
  goods["CODE"].Set("A");
  // A decimal comma is accepted as typed; the database then holds 1.5.
  goods["PRICE"].Set("1,5");
  goods.Post();
  // NOTE was not set, so the insert has to leave the column out. Naming it with a null would
  // suppress the default 'new'.
  CHECK(goods["NOTE"].Text() == "new");
  CHECK(goods["NAME"].Text() == "Apples");
  // No Edit() comes first: setting or clearing a field of a row that is only being browsed starts
  // the edit by itself.
  goods["NOTE"].Clear();
  goods["ID"].Set(8);  // also the key itself
  goods.Post();
  // One row in the answer shows that the key went from 9 to 8 by an update of the same row, not by
  // a second insert. The empty last part is the cleared NOTE, which did not fall back to its
  // default.
  CHECK(house.Rows("select ID, PRICE, NOTE from GOODS where ID > 2") == QStringList{ "8|1.5|" });

  goods["PRICE"].Set(500);  // falls out of the list at the next refresh, not before
  goods.Post();
  CHECK(goods["PRICE"].AsInt() == 500);
  // The rows are 1, 2 and 8. The last costs 500 and no longer meets PRICE < 100, but only
  // Refresh() runs the condition again and brings the count to 2.
  CHECK(goods.Count() == 3);
  goods.Refresh();
  CHECK(goods.Count() == 2);
}

TEST_CASE("a refused save leaves the row in edit with all that was typed") {
  TestHouse house;
  Query roles;
  roles.SetSql("select * from OSOBAUZIV order by OIDENT");
  roles.Open();
  const QString taken = roles["OLOGIN"].Text();
  roles.Next();
  const QString own = roles["OLOGIN"].Text();
  // The login of the first row is given to the second, which breaks the unique constraint when the
  // row is posted.
  roles["OLOGIN"].Set(taken);
  try {
    roles.Post();
    // FAIL throws an exception of doctest's own, so the handler for DbError below does not swallow
    // it.
    FAIL("two persons have one login");
  } catch (const DbError& error) {
    CHECK(error.Kind == DbErrorKind::KeyViolation);
    CHECK(error.Text == "ORA-00001: unique constraint (STDOWNER.OSOBAUZIV_UNIQUE) violated");
  }
  CHECK(roles.State() == DatasetState::Edit);
  CHECK(roles["OLOGIN"].Text() == taken);
  // The old value must survive the refusal, because Cancel() further down goes back to it.
  CHECK(roles["OLOGIN"].OldValue() == own);
  // One character more than the column takes. The edit goes on from the refused save, and a second
  // refusal must again leave it open for Cancel().
  roles["OLOGIN"].Set(QString(31, 'x'));
  CHECK_THROWS_WITH_AS(
      roles.Post(),
      "ORA-12899: value too large for column \"STDOWNER\".\"OSOBAUZIV\".\"OLOGIN\" (actual: 31, maximum: 30)", DbError);
  roles.Cancel();
  CHECK(roles["OLOGIN"].Text() == own);
  roles.ReadOnly = true;
  CHECK_FALSE(roles["OLOGIN"].Editable());
  CHECK_THROWS_AS(roles["OLOGIN"].Set("x"), Error);
}

TEST_CASE("the database numbers a new row and the list shows its key") {
  TestHouse house;
  for (const char* table : { "OSOBA", "STOSOBA" }) {  // the second is another name of the first
    CAPTURE(std::string(table));
    Query people;
    people.SetSql(QString("select p.*, p.OPRIJMENI || '!' LOUD from %1 p where OIDENT > 1000010").arg(table));
    people.Open();
    // LOUD is an expression and has no column to be written to, while OPRIJMENI of the same select
    // can be changed.
    CHECK(people["LOUD"].ReadOnly);
    CHECK_FALSE(people["OPRIJMENI"].ReadOnly);
    // The text is replaced while the dataset is open. The inserts below must go by the statement
    // that was opened, not by the present text.
    people.SetSql("");  // already meant for something else
    // The key starts as 0 and the database puts its own number in its place, so the dataset has to
    // learn that number after the insert.
    people.AfterInsert = [&] { people["OIDENT"].Set(0); };
    for (const char* name : { "Nová", "Starý" }) {
      people.Insert();
      people["OPRIJMENI"].Set(name);
      people.Post();
      CHECK(people["OIDENT"].AsInt() > 1000010);
      // The second save finds its row by the key that was just read back. With the 0 from
      // AfterInsert still in the field there would be no such row to update.
      people["OJMENO"].Set("Jana");
      people.Post();
      CHECK(house.Rows("select OPRIJMENI, OJMENO from OSOBA where OIDENT = " + people["OIDENT"].Text()) ==
            QStringList{ QString(name) + "|Jana" });
    }
  }
}

TEST_CASE("a new row whose key cannot be read is not kept in a transaction") {
  TestHouse house;
  Query people;
  people.SetSql("select * from OSOBA where OIDENT = 0");
  people.Open();
  people.Insert();
  people["OPRIJMENI"].Set("Nová");
  // Inside an open transaction a refused Post() cannot rely on a rollback of everything, so it has
  // to take back its own insert.
  MainSession().Begin();
  {
    // The failure is limited to this block. Both the rollback and the second Post() run after the
    // guard is gone.
    const FailingStatement reading(house, 2);
    CHECK_THROWS_AS(people.Post(), DbError);
  }
  MainSession().Rollback();
  // The state must still be Insert, as the next Post() has to insert the row again and not update
  // one that was never kept.
  CHECK(people.State() == DatasetState::Insert);
  people.Post();
  CHECK(people["OIDENT"].AsInt() > 0);
  CHECK(house.Value("select count(*) from OSOBA where OPRIJMENI = 'Nová'") == "1");
}

TEST_CASE("a row is still found after its numeric key was changed") {
  TestHouse house("insert into MOTD (MID) values (500); insert into MOTD (MID) values (501)");
  Query notices;
  notices.SetSql("select MID from MOTD where MID >= 500 order by MID");
  notices.Open();
  // The first pass turns 500 into 600, the second 600 into 700. The second works only if the
  // dataset has taken over 600 as the key to search by. The cursor also has to stay on the row,
  // although 600 now sorts behind 501.
  for (const int key : { 600, 700 }) {
    notices.Edit();
    notices["MID"].Set(key);
    notices.Post();
  }
  CHECK(house.Rows("select MID from MOTD where MID >= 500 order by MID") == QStringList{ "501", "700" });
}

TEST_CASE("rows without a key are told apart") {
  TestHouse house;
  // Both rows hold the same text, so no comparison of values could tell which one is meant.
  house.Run(
      "create table NOTES (T varchar2(10)); insert into NOTES values ('same'); insert into NOTES values ('same')");
  Query notes;
  notes.SetSql("select * from NOTES");
  notes.Open();
  notes.Next();
  notes["T"].Set("other");
  notes.Post();
  // Only the second row may change. Sorting by ROWID gives the order of insertion here, which
  // shows that the first was left alone.
  CHECK(house.Rows("select T from NOTES order by ROWID") == QStringList{ "same", "other" });
  notes.Prior();
  notes.Delete();
  CHECK(house.Rows("select T from NOTES") == QStringList{ "other" });
}

TEST_CASE("a row that somebody else deleted, changed or holds is noticed") {
  TestHouse house;
  house.Run(
      "create table GOODS (ID number not null primary key, NOTE varchar2(20)); insert into GOODS"
      " values (1, 'a'); insert into GOODS values (2, 'b')");
  Session& colleague = Colleague(house);
  Query goods;
  goods.SetSql("select * from GOODS order by ID");
  // With this set, Edit() locks the row and compares it with what was read, so conflicts come up
  // before anything is typed.
  goods.CheckRecord = true;
  goods.Open();

  goods.Edit();  // holds the row until the edit ends
  CHECK_THROWS_WITH_AS(colleague.Run("select * from GOODS where ID = 1 for update nowait"),
                       "ORA-00054: záznam právě používá jiný uživatel, zkuste to za chvíli", DbError);
  goods.Cancel();
  // That this succeeds proves that Cancel() released the lock. Now the colleague holds the row,
  // and the next Edit() is refused without leaving Browse.
  colleague.Run("select * from GOODS where ID = 1 for update nowait");
  CHECK_THROWS_AS(goods.Edit(), DbError);
  CHECK(goods.State() == DatasetState::Browse);
  colleague.Run("update GOODS set NOTE = 'changed' where ID = 1");
  colleague.Commit();
  // The lock ended with the commit, so this refusal has another cause: NOTE is no longer the 'a'
  // that was read. Refresh() takes over the new value and makes the row editable again.
  CHECK_THROWS_AS(goods.Edit(), DbError);
  goods.Refresh();
  goods.CheckRecord = false;  // a row that is held cannot be deleted
  goods.Edit();
  goods["NOTE"].Set("mine");
  colleague.Run("delete from GOODS where ID = 1");
  // The update finds no row to change. That must be reported as an error, otherwise the typed text
  // would vanish without a word.
  CHECK_THROWS_WITH_AS(goods.Post(), "Záznam mezitím smazal jiný uživatel.", DbError);
  CHECK(goods.State() == DatasetState::Edit);
  goods.Cancel();
  CHECK_THROWS_WITH_AS(goods.Delete(), "Záznam mezitím smazal jiný uživatel.", DbError);
  // The row that could not be deleted does not block the dataset; it can still move on to row 2.
  goods.Next();
  colleague.Run("update GOODS set NOTE = 'theirs' where ID = 2");
  // The first Delete() meets a NOTE that differs from the one shown, refuses and loads 'theirs'.
  // The second is a decision made on the current content and goes through.
  CHECK_THROWS_AS(goods.Delete(), Error);  // it is shown as it is now, and then means what it says
  CHECK(goods["NOTE"].Text() == "theirs");
  goods.Delete();
  CHECK(house.Rows("select ID from GOODS").isEmpty());
  colleague.AttachForTests(nullptr, {});
}

TEST_CASE("a post does not overwrite what was saved since the row was read") {
  TestHouse house(
      "create table GOODS (ID number not null primary key, NOTE varchar2(20), PRICE number(5,2), "
      "KIND varchar2(1), GKDO varchar2(9))");
  // Colleague is the set clause of the other user, Refused the line of the message that names the
  // conflict, and Stored the row at the end. An empty Refused means that the first Post() must
  // succeed.
  const struct {
    const char *Colleague, *Refused, *Stored;
  } cases[] = {
    { "NOTE = 'his'", "NOTE: nyní \"his\"", "mine|1.23|a|ME" },
    { "KIND = null", "KIND: nyní nevyplněno", "mine|1.23||ME" },  // the save depends on it
    { "NOTE = 'mine'", "", "mine|1.23|a|ME" },
    { "GKDO = 'HE'", "", "mine|1.23|a|ME" },
  };
  // The rows of the second answer are found by their key, not by their number.
  for (const char* sql : { "select * from GOODS", "select distinct ID, NOTE, PRICE, KIND, GKDO from GOODS" }) {
    for (const auto& one : cases) {
      CAPTURE(QString(sql) + ", " + one.Colleague);
      house.Run("delete from GOODS; insert into GOODS values (1, null, 1, 'a', null)");
      Query goods;
      goods.SetSql(sql);
      goods.UpdatedTable = "GOODS";
      goods.GuardedColumns = { "KIND" };
      goods.Open();
      // PRICE has two decimals, so 7.777 is stored as 7.78. The next Post() must compare with the
      // stored number; against the typed one it would see a change that nobody made.
      goods["PRICE"].Set("7.777");
      goods.Post();  // one's own save is no conflict, also when the database rounded it
      goods["PRICE"].Set("1.23");
      goods["NOTE"].Set("mine");
      goods["GKDO"].Set("ME");
      house.Run(QString("update GOODS set ") + one.Colleague);
      QString refused;
      try {
        goods.Post();
      } catch (const Error& error) {
        // The second line of the message names the column and its present value.
        refused = error.Text.section("\r\n", 1, 1);
        // After the refusal the other user's value is known, so posting again means overwriting
        // it. In the first case 'his' becomes 'mine'.
        goods.Post();
      }
      CHECK(refused == one.Refused);
      CHECK(house.Rows("select NOTE, PRICE, KIND, GKDO from GOODS").join("") == one.Stored);
    }
  }
}

TEST_CASE("an address is never put together from two clerks' changes") {
  TestHouse house("update OSOBA set OULICE = 'Lesní', OMESTO = 'Brno', OMAIL = null where OIDENT = 1000001");
  // A new e-mail does not touch the address, so both changes are kept. A new town does: the street
  // typed for Brno must not be joined to Praha, and the colleague's row stays as it is.
  const struct {
    const char *Colleague, *Stored;
  } cases[] = { { "OMAIL = 'x@y.cz'", "Polní|Brno|x@y.cz" }, { "OMESTO = 'Praha'", "Lesní|Praha|" } };
  for (const auto& [colleague, stored] : cases) {
    house.Run("update OSOBA set OULICE = 'Lesní', OMESTO = 'Brno', OMAIL = null where OIDENT = 1000001");
    Query person;
    person.SetSql("select * from OSOBA where OIDENT = 1000001");
    person.Open();
    // Only the street is changed and no GuardedColumns are set, so the dataset itself must know
    // that street and town belong together.
    person["OULICE"].Set("Polní");
    house.Run(QString("update OSOBA set ") + colleague + " where OIDENT = 1000001");
    try {
      person.Post();
    } catch (const Error& error) {
      // This is reached only when the save is refused. A refusal in the e-mail case would fail
      // here, as its message could not name Praha.
      CHECK(error.Text.contains("OMESTO: nyní \"Praha\""));
      person.Cancel();
    }
    CHECK(house.Rows("select OULICE, OMESTO, OMAIL from OSOBA where OIDENT = 1000001") == QStringList{ stored });
  }
}

TEST_CASE("row locks of statements: refused, skipped, waited for") {
  TestHouse house;
  house.Run(
      "create table GOODS (ID number not null primary key, NOTE varchar2(20)); insert into GOODS"
      " values (1, 'a'); insert into GOODS values (2, 'b')");
  Session &colleague = Colleague(house), &own = MainSession();
  const auto rows = [](Session& session, const QString& sql) { return session.Run(sql).Rows->Count(); };
  colleague.Begin();
  CHECK(rows(colleague, "select * from GOODS where ID = 1 for update skip locked") == 1);
  CHECK_FALSE(colleague.InWriteTransaction());  // others may save meanwhile
  // Row 1 is held by the colleague, so only row 2 is returned, and it is now locked by this
  // session.
  CHECK(rows(own, "select * from GOODS for update skip locked") == 1);
  colleague.Run("update GOODS set NOTE = 'x' where ID = 1");
  colleague.Rollback();
  // The rollback freed row 1, so both rows can be locked. They stay locked until the Rollback() of
  // this session below.
  CHECK(rows(own, "select * from GOODS for update") == 2);
  // A plain select takes no locks and is not held up by those of others.
  CHECK(rows(colleague, "select * from GOODS") == 2);
  try {
    // Without nowait the statement waits for the row, here for at most the 200 milliseconds set in
    // Colleague(), and then ends as Locked.
    colleague.Run("select * from GOODS where ID = 2 for update");
    FAIL("the row is held");
  } catch (const DbError& error) {
    CHECK(error.Kind == DbErrorKind::Locked);
  }
  own.Rollback();
  CHECK(rows(colleague, "select * from GOODS where ID = 2 for update nowait") == 1);
  colleague.AttachForTests(nullptr, {});
}
