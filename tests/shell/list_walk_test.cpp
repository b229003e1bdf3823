/*
 * Walks through lists whose steps succeed, fail, are left out or are aborted, and reads from the
 * tables and the returned WalkEnd what became of the rows. The exception that a step throws steers
 * the walk: LeftOut passes on to the next row, Abort stops without a fault, and another Error is
 * noted as one. The first case goes through these outcomes in a table, the second lets other
 * connections change and hold rows after the list was read, and the third runs inside a modal
 * dialog.
 */
#include "shell/list_walk.h"

#include <doctest/doctest.h>

#include "colleague.h"
#include "common/sql/statements.h"
#include "shell/progress_window.h"
#include "test_house.h"
#include "window_hand.h"

TEST_CASE("list walk: each row is changed whole or not at all, and the cursor shows where to go on") {
  TestHouse house(R"(
    create table GOODS (ID number not null primary key, KIND varchar2(1), N number);
    insert into GOODS select level, case when level < 4 then 'a' else 'b' end, 0 from DUAL connect by level <= 5)");
  // The step sets N to 1, so a row that is done no longer fits this query; a list refreshed on the
  // way loses it and must still reach the rows behind it.
  Query list;
  list.SetSql("select ID, KIND from GOODS where N = 0 order by ID");
  const WalkStep nothing = [](Dataset&) {};
  const WalkStep fails = [](Dataset&) { throw Error("plný disk"); };
  // Written has one digit for each row, its N at the end, so a row done twice would show as 2.
  // Cursor is the ID at which the list is left: an abort at 3 stays on 3, but a failure moves on
  // to 4, so that going on from there passes the faulty row.
  const struct {
    const char* What;
    ListWalk Walk;
    WalkStep AtThird;  // after the row was written
    const char *Written, *Faults;
    WalkEnd::Reason Why;
    int Cursor;
  } cases[] = {
    { "all", {}, nothing, "11111", "", WalkEnd::Finished, 5 },
    { "from the current row", { .FromFirst = false }, nothing, "01111", "", WalkEnd::Finished, 5 },
    { "another kind", { .StopAtChangeOf = { "KIND" } }, nothing, "11100", "", WalkEnd::Stopped, 4 },
    { "interrupted", { .Interrupted = [&] { return list.Row() == 2; } }, nothing, "11000", "", WalkEnd::Stopped, 3 },
    { "aborted", {}, [](Dataset&) { throw Abort(); }, "11000", "", WalkEnd::Stopped, 3 },
    { "left out", {}, [](Dataset&) { throw LeftOut{ "ne" }; }, "11011", "3: ne", WalkEnd::Finished, 5 },
    { "failed", {}, fails, "11000", "3: plný disk", WalkEnd::Failed, 4 },
    { "failed and goes on", { .StopAtFault = false }, fails, "11011", "3: plný disk", WalkEnd::Finished, 5 },
    { "the done rows leave the list", {}, [](Dataset& row) { row.Refresh(); }, "11111", "", WalkEnd::Finished, 5 },
  };
  for (const auto& one : cases) {
    CAPTURE(QString(one.What));
    house.Run("update GOODS set N = 0");
    list.Execute();
    // The cursor starts on the second row. A walk goes back to the first unless FromFirst is
    // false, which then gives 01111.
    list.Next();
    const WalkEnd end = WalkList(list, one.Walk, [&](Dataset& row) {
      // Written before the step throws, so the 0 of row 3 in 11011 proves that the write was taken
      // back.
      house.Run("update GOODS set N = N + 1 where ID = " + row["ID"].Text());
      if (row["ID"].AsInt() == 3) one.AtThird(row);
    });
    CHECK(house.Rows("select N from GOODS order by ID").join("") == one.Written);
    CHECK(end.Done == QString(one.Written).count('1'));
    CHECK(end.Faults.join('|') == one.Faults);
    CHECK(end.Why == one.Why);
    CHECK(list["ID"].AsInt() == one.Cursor);
  }
}

TEST_CASE("list walk: a step finds its row as colleagues have left it, and nobody else gets at it") {
  TestHouse house(R"(
    create table GOODS (ID number not null primary key, N number, SENT varchar2(1));
    insert into GOODS select level, 0, null from DUAL connect by level <= 5)");
  Query list;
  list.SetSql("select ID from GOODS order by ID");
  list.Open();
  const std::unique_ptr<Connection> holder = Connection::Open(house.File());
  ParamList none;
  holder->Begin();
  // The lock lasts until the Rollback() further down; until then the walk cannot have row 4.
  holder->Run("select ID from GOODS where ID = 4 for update", none);
  // The list is already open, so it still holds row 2 and knows nothing of the new N in row 3.
  Colleague other(house, "update GOODS set N = 1", [] {
    Change("delete from GOODS where ID = 2");
    return std::to_string(Change("update GOODS set N = 7 where ID = 3"));
  });
  // Gets the row as it is in the table now, with N, which the list itself does not select.
  const auto unnumbered = [](Dataset& now) {
    if (now["N"].AsInt() > 0) throw LeftOut{ "už má číslo" };
  };
  const WalkEnd end = WalkList(list, { .Locks = "GOODS", .LookAgain = unnumbered }, [](Dataset& row) {
    Change("update GOODS set N = 1 where ID = :ID", { { "ID", row["ID"].Value() } });
  });
  CHECK(other.Answer() == "1");
  CHECK(house.Rows("select ID, N from GOODS order by ID").join(' ') == "1|1 3|7 4|0 5|1");
  // Rows 1 and 5; row 2 is gone, row 3 keeps its 7 and row 4 is held.
  CHECK(end.Done == 2);
  CHECK(end.Why == WalkEnd::Finished);
  CHECK(end.Faults.join('|').startsWith(
      "2: záznam mezitím smazal jiný uživatel|3: už má číslo|4: Záznam má právě otevřený jiný uživatel"));

  // What a step sends is marked before it leaves, and others see the mark.
  holder->Rollback();
  const auto claim = [](Dataset& now) {
    if (!now["SENT"].IsNull()) throw LeftOut{};
    Change("update GOODS set SENT = 'A' where ID = :ID", { { "ID", now["ID"].Value() } });
  };
  int sent = 0;
  for (int run = 0; run < 2; ++run) {
    WalkList(list, { .InTransaction = false, .Locks = "GOODS", .LookAgain = claim }, [&](Dataset& row) {
      // Looks through the other connection, which sees the mark only if it was committed before
      // the step began. The first run finds each of the four remaining rows once; in the second
      // all are already marked and left out, so the sum stays 4.
      ParamList key{ { "ID", row["ID"].Value() } };
      sent += holder->Run("select ID from GOODS where ID = :ID and SENT = 'A'", key).Rows->Count();
    });
  }
  CHECK(sent == 4);
}

TEST_CASE("list walk: a dialog takes no input while the progress window counts, and its list stands where it was") {
  TestHouse house;
  struct Dialog : TForm {
    Dialog() : TForm("FDialog", "Seznam") { Body({ Label("Seznam") }); }
  } dialog;
  Query list;
  list.SetSql("select level ID from DUAL connect by level <= 2");
  list.Open();
  int locked = 0;
  // Must stand before ShowModal(), which returns only after the ModalResult set in here.
  const InWindow window("FDialog", [&](TForm& form) {
    TFPokrok::The().StartAtOnce("Výpočet");
    // Adds 1 for a row only if the input is locked and the progress window visible, so 2 in the
    // end means both rows.
    WalkInProgressWindow(list, {}, [&](Dataset&) { locked += form.InputLocked() && TFPokrok::The().Visible(); });
    CHECK_FALSE(form.InputLocked());
    CHECK(list["ID"].AsInt() == 1);
    TFPokrok::The().StartAtOnce("Výpočet");
    const WalkEnd end = WalkInProgressWindow(list, {}, [&](Dataset& row) {
      if (row["ID"].AsInt() == 2) throw Abort();
    });
    CHECK(end.Why == WalkEnd::Stopped);
    // The cursor goes back to the first row after an abort too, though the walk had reached the
    // second.
    CHECK(list["ID"].AsInt() == 1);
    form.ModalResult = mrOk;
  });
  dialog.ShowModal();
  CHECK(locked == 2);
}
