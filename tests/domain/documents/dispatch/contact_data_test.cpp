/*
 * Checks whose name, address and data box GetContactData returns for a student, an applicant and
 * the addressee of an appeal. The tests change rows of a TestHouse by SQL, call the function and
 * compare its fields as one joined string. The appeal test also queries AppealAddresseeColumns, so
 * the C++ and the SQL must name the same addressee.
 */
#include "domain/documents/dispatch/contact_data.h"

#include <doctest/doctest.h>

#include "domain/letters/prints/labels.h"
#include "shell/session_state.h"
#include "test_house.h"

// Empty fields stay in the string, so a missing flat shows as two bars side by side and no value
// can slip into its neighbour's place.
static QString Envelope(const ContactData& to) {
  return QStringList{ to.Name(), to.Street, to.Flat, to.City, to.DataBox, to.BirthDate }.join('|');
}

TEST_CASE("a document goes to the address that the person chose") {
  TestHouse house(R"(
    insert into KOLEJ (KOD, ULICE, MESTO) values ('XK', 'Kolejní', 'Kampus');
    update OSOBA set OULICE = 'Trvalá', OULICEP = 'Poštovní', OMESTOP = 'Pošta',
                     OKOLEJ = 'XK', OKOLPOKOJ = '12', ODS = 'abc1234' where OIDENT = 1000001)");
  // ODS is filled throughout, yet the data box is expected only with the permanent address (T and
  // S), not with P or K.
  for (const auto& [choice, envelope] : { std::pair("T", "Adam Vzorný|Trvalá||Zkušebov|abc1234|"),
                                          { "P", "Adam Vzorný|Poštovní||Pošta||" },
                                          { "K", "Adam Vzorný|Kolejní|pokoj 12|Kampus||" },
                                          { "S", "Adam Vzorný|Trvalá||Zkušebov|abc1234|" } }) {
    house.Run(QString("update OSOBA set OJAKAADR = '%1' where OIDENT = 1000001").arg(choice));
    CHECK(Envelope(GetContactData('S', "1", "ROZHPR")) == envelope);
  }
  CHECK(Envelope(GetContactData('S', "1", "ROZHPR", false)) == "Adam Vzorný||||abc1234|");
  // K without a dormitory falls back to the permanent street and city, but the data box stays
  // empty as for K.
  house.Run("update OSOBA set OJAKAADR = 'K', OKOLEJ = null where OIDENT = 1000001");  // he has moved out
  CHECK(Envelope(GetContactData('S', "1", "ROZHPR")) == "Adam Vzorný|Trvalá||Zkušebov||");
}

TEST_CASE("the valid appeal record names the addressee of a letter on the appeal") {
  // The invalid row 1 differs by its street, so reading it by mistake would show as Zrušená.
  TestHouse house(R"(
    delete from UPREZKUM;
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPMTYPOSOBY, UPULICE) values (1, 1, '2027', 'A', '0', 'Zrušená');
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY, UPULICE, UPMESTO, UPMJMENOZAST, UPMDS, UPMDATNAREVIDC)
      values (2, 1, '2027', '1', 'Kontaktní 1', 'Brno', 'Jan Zástupce', 'zast123', '2.3.1970'))");
  RunningProgram = 'U';
  const ContactData own = GetContactData('U', "1", "ROZH");
  CHECK(own.City == "Zkušebov");
  const QString representative = "Jan Zástupce|Kontaktní 1||Brno|zast123|1970-03-02";
  CHECK(Envelope(GetContactData('U', "1", "ROZHOD")) == representative);
  RunningProgram = 'O';
  CHECK(Envelope(GetContactData('U', "1", "VYZVOP")) == representative);
  house.Run("update UPREZKUM set UPMTYPOSOBY = '0'");
  CHECK(Envelope(GetContactData('U', "1", "VYZVOP")).startsWith(own.Name() + "|Kontaktní 1||Brno||"));

  // The rectorate's labels go where its letters go.
  const std::pair<const char*, QString> cases[] = {
    { "UPMTYPOSOBY = '2'", "Jan Zástupce|Kontaktní 1|Brno" },
    { "UPMTYPOSOBY = '2', UPMULICE = 'Soudní 7', UPMMESTO = 'Praha'", "Jan Zástupce|Soudní 7|Praha" },
    { "UPMTYPOSOBY = '0'", own.Name() + "|Kontaktní 1|Brno" },
    { "UPULICE = null", own.Name() + "||Brno" },
    { "UPMESTO = null", own.Name() + "|" + (own.Street + " " + own.HouseNumber).trimmed() + "|" + own.City },
  };
  // The updates add up. In the third case UPMULICE is still Soudní 7 but no longer counts, and
  // only the last, with both UPULICE and UPMESTO empty, brings back the applicant's own address.
  for (const auto& [changed, expected] : cases) {
    house.Run(QString("update UPREZKUM set %1 where UPID = 2").arg(changed));
    const ContactData contact = GetContactData('U', "1", "ROZHOD");
    const QString street = (contact.Street + " " + contact.HouseNumber).trimmed();
    CHECK(QStringList{ contact.Name(), street, contact.City }.join('|') == expected);
    // Comparing with a list of one item also demands that the query gives exactly one row.
    CHECK(house.Rows("select trim(UJMENO || ' ' || UPRIJMENI), ADR, MES from (select " +
                     AppealAddresseeColumns().join(", ") + " from PREZKUMY)") == QStringList(expected));
  }
}
