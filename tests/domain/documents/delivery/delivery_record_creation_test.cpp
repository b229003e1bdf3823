/*
 * Creates delivery rows while a function in AtRecordsService plays the service that gives out
 * reference numbers. A refusal must leave no row, while a number already given must not be lost.
 * The first test runs one letter through refusal, success, reuse, dispatch and repetition, and the
 * counter asked shows which of these steps really went to the service.
 */
#include "domain/documents/delivery/delivery_record_creation.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/person_facts.h"
#include "domain/services/records_service/document_registration.h"
#include "shown_messages.h"
#include "test_house.h"

static const DeliveryRequest Letter{
  .RecordKey = "1", .PersonKey = "1", .DocumentType = "XROZH", .LookupExisting = true, .KeepReservationTime = true
};

TEST_CASE("delivery rows: made with a reference number, or none is left behind") {
  TestHouse house(
      "delete from DORUCOVANI; delete from DOCY; insert into TPISEMNOSTI (KOD, NAZEV, PROGRAM, MULTIKOD)"
      " values ('XROZH', 'Rozhodnutí', 'S', 'N')");
  LoadCodeListMetadata("TSTUDENT");
  int asked = 0;
  QString number;
  AtRecordsService = [&](const DocumentRegistration& document) {
    ++asked;
    CHECK(document.Name == "S1 - PISEMNOST: Rozhodnutí");
    // A second connection tries to lock the rows while the number is being requested. It must fail
    // at once, because nowait does not wait for the creator's lock to end.
    const auto colleague = Connection::Open(house.File());  // he cannot ask for another number meanwhile
    ParamList none;
    CHECK_THROWS_AS(colleague->Run("select ID from DORUCOVANI for update nowait", none), DbError);
    // number is read at the time of the call, so the test turns refusal into success by filling it
    // in.
    return number.isEmpty()
               ? RegisteredDocument{ .ErrorText = "Nejde to" }
               : RegisteredDocument{ .ReferenceNumber = number, .Pid = "P1", .Created = "21.12.2026 10:00:00" };
  };
  // The hook refers to locals of the test, so it is cleared on every way out.
  const auto back = qScopeGuard([] { AtRecordsService = {}; });
  const auto rows = [&] {
    return (house.Rows("select CJ, PID, REKTORATNI, DATUMREZCJ from DORUCOVANI") +
            house.Rows("select DOCTYP from DOCY"))
        .join(' ');
  };

  DeliveryRecord record;
  CHECK_FALSE(CreateDeliveryRecord(Letter, record));
  CHECK(record.ErrorText == "Nejde to");
  CHECK(rows() == "");

  number = "CJ1";
  CHECK(CreateDeliveryRecord(Letter, record));
  CHECK(rows() == "CJ1|P1|N|2026-12-21 10:00:00 XROZH");
  const QString id = record.Id;
  CHECK(CreateDeliveryRecord(Letter, record));  // goes on with the unfinished one
  CHECK(record.Id == id);
  CHECK(record.ReferenceNumber == "CJ1");
  // One refusal and one success; the reused row needed no third request.
  CHECK(asked == 2);

  house.Run("update DORUCOVANI set DATUMODESLANI = '2026-12-21 11:00:00'");
  CHECK_FALSE(CreateDeliveryRecord(Letter, record));
  // The row now has a dispatch date, so it can no longer be continued, and MULTIKOD 'N' forbids a
  // second one.
  CHECK(record.ErrorText == "Dokument \"XROZH\" je již vygenerován");
  house.Run("update TPISEMNOSTI set MULTIKOD = 'A' where KOD = 'XROZH'");
  CHECK(CreateDeliveryRecord(Letter, record));
  CHECK(record.Id != id);
  // OnlyOne refuses although MULTIKOD is 'A', and does so before the service is asked: the counter
  // stays at 3.
  CHECK_FALSE(
      CreateDeliveryRecord({ .RecordKey = "1", .PersonKey = "1", .DocumentType = "XROZH", .OnlyOne = true }, record));
  CHECK(asked == 3);
}

TEST_CASE("delivery rows: a number that was given is told when it cannot be written") {
  TestHouse house("delete from DORUCOVANI; delete from DOCY");
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said;
  AtRecordsService = [](const DocumentRegistration&) {
    // "včera" is no date, so the row cannot be completed after the number has been given.
    return RegisteredDocument{ .ReferenceNumber = "CJ1", .Created = "včera" };
  };
  const auto back = qScopeGuard([] { AtRecordsService = {}; });
  DeliveryRecord record;
  CHECK_FALSE(CreateDeliveryRecord(Letter, record));
  CHECK(record.ErrorText.contains("CJ1"));
  // Unlike after a refusal, the row stays.
  CHECK(house.Value("select count(*) from DORUCOVANI") == "1");
}
