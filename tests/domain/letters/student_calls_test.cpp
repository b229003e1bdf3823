/*
 * Checks how SaveStud2Vyzva stores calls to students in STUD2VYZVA and what it does to their
 * letters in DORUCOVANI. An empty id creates a call and receives the new key, while "5" or "IN
 * (5,7)" picks existing ones. The cases read the tables back as joined text, so an unwanted change
 * in a neighbouring row shows as well.
 */
#include "domain/letters/student_calls.h"

#include <doctest/doctest.h>

#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// A delivery belongs to a call by its type and by the number in POZNAMKA. "7,0" still means call
// 7, but "UPROT 5" and the row of type VYZVY must be left alone.
static const char* const Calls =
    "delete from STUD2VYZVA; delete from DORUCOVANI;"
    "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVCJ, SVKDO) values (5, 1, 'VYZVYP', 'A', 'CJ5', 99);"
    "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVCJ, SVKDO) values (7, 2, 'VYZVYP', 'A', 'CJ7', 99);"
    "insert into DORUCOVANI (ID, TYPSOUBORU, POZNAMKA) values (1, 'VYZVYP', '5');"
    "insert into DORUCOVANI (ID, TYPSOUBORU, POZNAMKA) values (2, 'VYZVYP', '7,0');"
    "insert into DORUCOVANI (ID, TYPSOUBORU, POZNAMKA) values (3, 'VYZVYP', 'UPROT 5');"
    "insert into DORUCOVANI (ID, TYPSOUBORU, POZNAMKA) values (4, 'VYZVY', '5')";

TEST_CASE("calls: a new one gets its key, and what is typed stays as it is") {
  TestHouse house(Calls);
  QString id;
  REQUIRE(SaveStud2Vyzva({ .Kind = "VYZVY",
                           .StudyKey = "3",
                           .State = "A",
                           .Reason = "chybí \"index\" ~ O'Neil",
                           .Days = "15",
                           .Pid = "P1" },
                         id));
  // With no reference number given, SVCJ is stored as -1.
  CHECK(house
            .Rows("select SVSIDENT, SVDUVOD, SVADUVOD, SVDNYVYJADRENI, SVCJ, SVKOD, SVPID, SVKDO from STUD2VYZVA"
                  " where SVID = " +
                  id)
            .join("") == "3|chybí \"index\" ~ O'Neil||15|-1|VYZVY|P1|" + CurrentUserId);
  CHECK_THROWS_AS(SaveStud2Vyzva({}, id), Error);
}

TEST_CASE("calls: what has been corrected does not leave in its former wording") {
  TestHouse house(
      QString(Calls) +
      "; update DORUCOVANI set SIDENT = 1, DOCYID = ID; insert into DOCY (DOCID) select ID from DORUCOVANI;"
      "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POZNAMKA, DOCYID, DATUMODESLANI) values (5, 1, 'VYZVYP', '5', 9, sysdate);"
      "update STUD2VYZVA set SVDZAPISU = '5.1.2027'");
  QString id = "5";
  StudentCall call{ .Kind = "VYZVYP", .State = "A", .EnrolmentDate = "5.1.2027" };
  const auto letters = [&] {
    return house.Rows("select ID from DORUCOVANI where DOCYID is not null order by ID").join(' ');
  };
  CHECK(SaveStud2Vyzva(call, id));
  CHECK(letters() == "1 2 3 4 5");
  // A new enrolment date makes the letter of call 5 outdated, so delivery 1 loses its document.
  // Delivery 5 has already been sent and keeps its own. Saving the same date above took nothing
  // away.
  call.EnrolmentDate = "6.1.2027";
  CHECK(SaveStud2Vyzva(call, id));
  CHECK(letters() == "2 3 4 5");
}

TEST_CASE("calls: several at once change with their deliveries, or not at all") {
  TestHouse house(Calls);
  QString both = "IN (5,7)", one = "5";
  const auto states = [&] {
    return (house.Rows("select SVSTAV, SVCJ, SVKDO, SVTEXT from STUD2VYZVA order by SVID") +
            house.Rows("select STAV from DORUCOVANI order by ID"))
        .join(' ');
  };
  const QString before = states();
  StudentCall call{ .Kind = "VYZVYP", .State = "S", .ReferenceNumber = "CJ9", .Text = "1", .KeepAuthorWhenSent = true };
  {
    ShownMessages said;
    // Without this table the save cannot finish, and the calls must then keep their old state too.
    house.Run("alter table DORUCOVANI rename to GONE");
    CHECK_FALSE(SaveStud2Vyzva(call, both));
    house.Run("alter table GONE rename to DORUCOVANI");
    CHECK(states() == before);
  }
  CHECK(SaveStud2Vyzva(call, both));
  // Saving several calls leaves each its own SVCJ, and 99 stays as author because the state is S.
  CHECK(states() == "S|CJ5|99|1 S|CJ7|99|1 S S  ");
  // A single call does take CJ9. Back in state A it goes to the current user, and its delivery
  // loses the state.
  call.State = "A";
  CHECK(SaveStud2Vyzva(call, one));
  CHECK(states() == "A|CJ9|" + CurrentUserId + "|1 S|CJ7|99|1  S  ");
}
