// Datasets: which hooks run in which order, what state follows, and what comes to stand in the database.
#include <doctest/doctest.h>

#include "platform/data/memory_table.h"
#include "platform/data/query.h"

TEST_CASE("a query is edited, inserted into and deleted from through a join") {
  Session session;
  session.AttachForTests(Connection::Open({}), "REFERENT");
  session.Run("CREATE TABLE STATY (KOD VARCHAR2(3) PRIMARY KEY, NAZEV VARCHAR2(50))");
  session.Run("CREATE TABLE LIDE (ID NUMBER PRIMARY KEY, JMENO VARCHAR2(30), STAT VARCHAR2(3), NAROZEN DATE)");
  session.Run("INSERT INTO STATY VALUES ('CZE', 'Česko')");
  session.Run("INSERT INTO LIDE VALUES (1, 'Jan', 'CZE', '2001-02-03 00:00:00')");
  session.Run("INSERT INTO LIDE VALUES (2, 'Eva', 'CZE', NULL)");

  Query people(session);
  people.SetSql("SELECT l.*, s.NAZEV FROM LIDE l LEFT JOIN STATY s ON s.KOD = l.STAT ORDER BY l.ID");
  people.Open();
  REQUIRE(people.Count() == 2);
  CHECK(people["NAROZEN"].Text() == "03.02.2001");
  // Field names are found whatever their case.
  CHECK(people["nazev"].Text() == "Česko");
  // Setting a field begins the edit, and Next posts it on the way to the second row; both changes
  // must reach LIDE though the rows come from a join.
  people["JMENO"].Set("Jana");
  people["NAROZEN"].Set("4.5.2002");
  people.Next();
  CHECK(people["JMENO"].Text() == "Eva");
  people.Insert();
  people["ID"].Set(3);
  people["JMENO"].Set("Ota");
  people.Post();
  // After the insert the current row is Ota, so the row to delete has to be looked up first.
  CHECK(people.Locate({ "JMENO" }, { "Eva" }));
  people.Delete();

  // Reads the rows from the database again, so the checks see what was stored: 1 Jana and 3 Ota,
  // in the order of ID.
  people.Refresh();
  REQUIRE(people.Count() == 2);
  people.First();
  CHECK(people["JMENO"].Text() == "Jana");
  CHECK(people["NAROZEN"].Text() == "04.05.2002");
  people.Next();
  CHECK(people["JMENO"].Text() == "Ota");
}

TEST_CASE("rows in memory are sorted, filtered and marked where they stand") {
  MemoryTable table;
  table.AddField("ID", DataType::Number);
  table.AddField("NAZEV", DataType::Text, 20);
  for (const int i : { 3, 1, 2 }) table.Append({ i, "řádek " + QString::number(i) });
  table.SortBy("ID");
  CHECK(table["ID"].AsInt() == 1);
  {
    // Counts in sorted order: row 2 is the one with ID 3, although it was appended first.
    const Dataset::RowScope last(table, 2);
    table["NAZEV"].Set("poslední");
  }
  // Asked with each row as the current one; ID 1 drops out, 2 and 3 stay.
  table.Shows = [&] { return table["ID"].AsInt() > 1; };
  table.Refresh();
  CHECK(table.Count() == 2);
  table.Last();
  CHECK(table["NAZEV"].Text() == "poslední");
}
