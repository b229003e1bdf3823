// Titles of persons in the registry, and the education that a graduation gives.
#include "domain/rules/person_titles.h"

#include <doctest/doctest.h>

#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("titles of a person are those that are wanted") {
  TestHouse house(
      "update OSOBA set OID_OSOBA = 77 where OIDENT = 1000001;"
      "insert into OSOBAUZIVTITUL (ID_OSOBA_TITUL, ID_OSOBA, ID_TITUL, HODNOTA, DRUH, PORADI, VEREJNY)"
      " values (501, 77, 22, 'Ing.', 'P', 1, 1);"
      "insert into OSOBAUZIVTITUL (ID_OSOBA_TITUL, ID_OSOBA, ID_TITUL, HODNOTA, DRUH, PORADI, VEREJNY)"
      " values (502, 77, 24, 'Bc.', 'P', 2, 1);"
      "insert into OSOBAUZIVTITUL (ID_OSOBA_TITUL, ID_OSOBA, ID_TITUL, HODNOTA, DRUH, PORADI, VEREJNY)"
      " values (503, 77, 24, 'Bc.', 'P', 3, 1)");
  // Row 501 is kept, and rows for 21 and 31 are added behind the old ones. Of the two rows for 24
  // the first is hidden, not deleted, and the second stays visible, which is why Bc. is still in
  // the name below.
  SyncPersonTitles(77, "21;22;31;24");  // what follows the last semicolon does not count
  CHECK(house.Rows("select ID_TITUL, VEREJNY from STUDIUM.TITULY where ID_OSOBA = 77 order by ID_OSOBA_TITUL")
            .join(" ") == "22|1 24|0 24|1 21|1 31|1");
  CHECK(house.Value("select OTITUL || '/' || OTITULZA from OSOBA where OIDENT = 1000001") == "Ing. Bc. Mgr./Ph.D.");
  ShownMessages said;
  // None of the four visible titles is in this list, so carrying on past the unknown 99 would hide
  // them.
  SyncPersonTitles(77, "99;");
  CHECK(said.Take() == "titul neexistuje");
  // Nothing is hidden after a failure.
  CHECK(house.Value("select count(*) from STUDIUM.TITULY where VEREJNY = 1") == "4");
}

TEST_CASE("titles of a person: what an office has typed into the name stays when the registry adds or hides one") {
  TestHouse house(
      "update OSOBA set OID_OSOBA = 77, OTITUL = 'Ing. arch.', OTITULZA = 'MBA, Ph.D.' where OIDENT = 1000001;"
      "update OSOBA set OID_OSOBA = 78, OTITUL = 'Dr.' where OIDENT = 1000002;"
      "insert into TITUL (KOD, ZKRATKA, DRUH) values (23, 'Ing. arch.', 'P')");
  // Reads both persons into one text, so each check also shows that the 'Dr.' of the second person
  // is untouched.
  const auto titles = [&] {
    return house.Rows("select OTITUL || '/' || OTITULZA from OSOBA where OID_OSOBA in (77, 78) order by OIDENT")
        .join(' ')
        .toStdString();
  };
  QString error;
  // Bc. is put behind the typed text, and the typed MBA stays.
  CHECK(AddPersonTitle(77, 24, error) > 0);
  CHECK(titles() == "Ing. arch. Bc./MBA, Ph.D. Dr./");
  // Both titles were only typed into the name here, yet adding them is refused with a negative
  // result.
  for (const int had : { 23, 31 }) CHECK(AddPersonTitle(77, had, error) < 0);  // Ing. arch. and Ph.D.
  const int bachelor = house.Value("select ID_OSOBA_TITUL from OSOBAUZIVTITUL where HODNOTA = 'Bc.'").toInt();
  CHECK(SetPersonTitleVisibility(bachelor, false, error) > 0);
  CHECK(titles() == "Ing. arch./MBA, Ph.D. Dr./");
  house.Run("update OSOBA set OTITUL = 'Dr. Ing. arch.' where OIDENT = 1000001");
  // Ing. arch. is one title in spite of its space. It stays whole and comes first, the typed Dr.
  // follows and the new Mgr. ends the list.
  CHECK(AddPersonTitle(77, 21, error) > 0);
  CHECK(titles() == "Ing. arch. Dr. Mgr./MBA, Ph.D. Dr./");
}

TEST_CASE("highest education only rises") {
  TestHouse house;
  struct Case {
    QChar Kind;
    const char *Before, *After;
  };
  // Equal or lower education changes nothing: 'T' stays 'T' after kind N as well as after kind B.
  // Kind C leaves 'K' as it is.
  for (const Case& c : { Case{ 'B', "", "R" },
                         { 'M', "R", "T" },
                         { 'N', "T", "T" },
                         { 'B', "T", "T" },
                         { 'D', "T", "V" },
                         { 'C', "K", "K" } }) {
    CAPTURE(c.Kind.toLatin1());
    // The date is emptied as well, so that a date found afterwards can only come from this call.
    house.Run(QString("update OSOBA set OVZDPR = '%1', ODVZDPR = null where OIDENT = 1000001").arg(c.Before));
    const bool rises = QString(c.Before) != c.After;
    CHECK(RaiseHighestEducation({ .Kind = c.Kind, .Person = 1000001, .Date = QDate(2026, 6, 20) }) == rises);
    CHECK(house.Value("select OVZDPR from OSOBA where OIDENT = 1000001") == c.After);
    CHECK(house.Value("select To_char(ODVZDPR, 'dd.mm.yyyy') from OSOBA where OIDENT = 1000001") ==
          (rises ? "20.06.2026" : ""));
  }
}
