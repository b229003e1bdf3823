/*
 * Tests the store of saved filters and the window over it, on a test database. The first two cases
 * call SavedRows directly: which rows a user reads, and whether a change that breaks off halfway
 * leaves the tables as they were. The other two drive TFiltryNoveSeznam through Open, which acts
 * as the user while the window is modal. The filter in force lives in the global
 * CurrentFilterHolder, so LoadCurrentFilters runs before PutInForce sets one.
 */
#include <doctest/doctest.h>

#include "domain/filters/filter_dialog.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/saved_filter_tree.h"
#include "failing_statement.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "user_hand.h"

// A folder of REFERENT with a filter, one of another table, one of another faculty, and one of somebody else in a
// folder below.
static const char* const savedOnes =
    "insert into FILTRY (FILTRID, FOIDENT, FIDXX, NAZEV, TABULKA, PREDEKID, SLOZKA, ZOBRAZENI, FAKULTA,"
    " NAVAZANETRIDENIPRAC) values "
    " (10, 2, 4, 'Role', '*', 3, 'T', 5, null, null), (11, 2, 4, 'Moje', '*', 10, 'T', 6, null, null), (12, 2,"
    " 4, 'Studující', 'STUD', 11, null, null, null, 500),"
    " (13, 2, 4, 'Studující', 'ZKOUS', 11, null, null, null, null), (14, 2, 4, 'Jinde', 'STUD', 11, null, null,"
    " '90020', null), (15, 2, 4, 'Hlubší', '*', 11, 'T', 6, null, null),"
    " (16, 77, 9, 'Cizí', 'STUD', 15, null, null, null, 500);"
    "insert into FILTRYPOLOZKY (FILTRID, TABULKA, TYP, CISLO, AKTIVNI)"
    " values (12, 'STUD', 'F', '15', 'T'), (13, 'ZKOUS', 'P', '1', 'T'), (16, 'STUD', 'F', '15', 'T');"
    "insert into TRIDENI (TRIDID, FOIDENT, FIDXX, AKTUALNI, NAZEV, TABULKA)"
    " values (500, 2, 4, 'F', 'K filtru', 'STUD');"
    "insert into TRIDENIPOLOZKY (TRIDID, TABULKA, KOD, PORADI) values (500, 'STUD', '2', 1)";

// A flat picture of four tables, compared before and after a change. The left join also lists a
// sort without items, so a half-done delete shows.
static QStringList Stored(TestHouse& house) {
  return house.Rows(
             "select FILTRID, FOIDENT, NAZEV, PREDEKID, VEREJNY, FAKULTA, POZNAMKA from FILTRY order by FILTRID") +
         house.Rows("select FILTRID, CISLO from FILTRYPOLOZKY order by 1, 2") +
         house.Rows(
             "select T.TRIDID, P.KOD from TRIDENI T left join TRIDENIPOLOZKY P on P.TRIDID = T.TRIDID order by 1, 2");
}

// Makes one row of FF the whole filter of students. The tests tell filters apart by this number,
// which a save writes to FILTRYPOLOZKY.CISLO.
static void PutInForce(const char* number) {
  Query ff;
  ff.SetSql(QString("select * from FF where VSELE = 'STUD' and TYP = 'F' and CISLO = '%1'").arg(number));
  ff.Open();
  TPolozka_Row item = FilterItemFromFF(ff);
  item.aktivni = true;
  CurrentFilterHolder.GetValue(tbSTUD).Polozky = { item };
}

TEST_CASE("saved filters: each user sees his own and the public ones of the chosen table and faculty") {
  TestHouse house(savedOnes);
  house.Run("update FILTRY set VEREJNY = 'T' where FILTRID = 14");
  const auto seen = [](const char* user, const char* faculty) {
    QStringList rows;
    for (const TSeznam_Row& row : SavedRows(false, tbSTUD).Read(user, faculty))
      rows << QString("%1<%2").arg(row.id).arg(row.predekid);
    return rows.join(' ').toStdString();
  };
  // The text 10<3 means row 10 with parent 3. Row 13 is missing because of its table, 14 because
  // it is for faculty 90020, and 16 because it is somebody else's and not public.
  CHECK(seen("2", "90010") == "1<0 2<0 3<0 10<3 11<10 15<11 12<11");
  CHECK(seen("2", "90020") == "1<0 2<0 3<0 10<3 11<10 15<11 14<11 12<11");
  CHECK(seen("77", "90010") == "1<0 2<0 3<0 16<3");  // in somebody else's folder, which he does not see
}

TEST_CASE("saved filters: a change is whole or not at all, whatever statement of it fails") {
  TestHouse house(savedOnes);
  LoadCurrentFilters();
  PutInForce("16");
  CurrentSortHolder.SetValue(tbSTUD, FieldSort("2", tbSTUD));
  const SavedRows rows(false, tbSTUD);
  const TSeznam_Row studying{ .id = 12, .trideniPrac = 500 };
  // The changes run in this order on the same data, each starting from what the one before left.
  // Query is asked once the change has gone through, and After is the value it must give.
  const struct {
    const char* What;
    std::function<void()> Change;
    const char *Query, *After;
  } changes[] = {
    { "replace", [&] { rows.Save({ 11 }, { .Name = "Studující", .WithSort = true, .InPlaceOf = &studying }); },
      "select CISLO from FILTRYPOLOZKY P, FILTRY F where P.FILTRID = F.FILTRID and F.NAZEV = 'Studující'"
      " and F.TABULKA = 'STUD'",
      "16" },
    { "move",
      [&] {
        // A folder takes everything below it along: 11, the replaced filter, 13, 14, 15 and 16
        // make the six, and row 14 loses its faculty 90020. The move back counts seven, with 10
        // itself, so row 16 has passed from user 77 to user 2.
        rows.Move(11, { 2, true, "90010" }, "2");
      },
      "select count(*) from FILTRY where VEREJNY = 'T' and FAKULTA = '90010'", "6" },
    { "move back", [&] { rows.Move(11, { 10 }, "2"); },
      "select count(*) from FILTRY where VEREJNY is null and FAKULTA is null and FOIDENT = 2", "7" },
    { "rename", [&] { rows.Rename(11, "Naše", "x"); }, "select NAZEV from FILTRY where FILTRID = 11", "Naše" },
    { "make a folder", [&] { rows.MakeFolder({ 11 }, { .Name = "Nová" }); },
      "select count(*) from FILTRY where PREDEKID = 11 and NAZEV = 'Nová'", "1" },
    { "delete", [&] { rows.Remove({ .id = 16, .trideniPrac = 500 }); },
      "select count(*) from TRIDENI where TRIDID = 500", "0" },
  };
  for (const auto& change : changes) {
    CAPTURE(change.What);
    // Fails the first statement, then the second, and so on, until the change needs fewer than n
    // statements and goes through. A change of three statements fails for n = 1, 2 and 3 and
    // succeeds for n = 4.
    for (int n = 1;; ++n) {
      const QStringList before = Stored(house);
      bool failed = false;
      {
        // Must be gone before Stored reads the tables again, hence the inner block; Reached is
        // asked while it still lives.
        const FailingStatement failing(house, n);
        try {
          change.Change();
        } catch (const Error&) {
          failed = true;
        }
        // An error that the change swallowed, or one thrown for another cause than statement n,
        // makes the two differ.
        CHECK(failed == failing.Reached());
      }
      if (!failed) break;
      CHECK(Stored(house) == before);
    }
    CHECK(house.Value(change.Query) == change.After);
  }
  CHECK_FALSE(rows.RemoveFolder(11));
  const QStringList before = Stored(house);
  CHECK_THROWS(rows.Move(11, { 15 }, "2"));  // into itself
  const SavedPlace gone{ 999 };              // somebody deleted it meanwhile
  CHECK_THROWS(rows.Save(gone, { .Name = "x" }));
  CHECK_THROWS(rows.MakeFolder(gone, { .Name = "x" }));
  CHECK_THROWS(rows.Move(11, gone, "2"));
  CHECK(Stored(house) == before);
}

// The user's hand in the window, and in each that it opens. Answers what he saw of the tree at the end.
static std::string Open(bool save, const std::vector<std::function<void(TFiltryNoveSeznam&)>>& hands) {
  std::string tree;
  size_t next = 0;
  TFiltryNoveSeznam* window = nullptr;
  // Hands are used in the order in which windows open: the first is for the tree window, and a
  // window opened by that hand takes the next one while the first still runs. A nested window's
  // hand also gets the tree window as its argument. More windows than hands makes at() throw.
  const auto before = std::exchange(AtModal, [&](TForm& form) {
    if (!window) window = dynamic_cast<TFiltryNoveSeznam*>(&form);
    hands.at(next++)(*window);
    if (&form != window) return;
    QStringList lines;
    for (TreeNode* node = window->tvSeznam.First(); node; node = node->Next())
      lines << QString(node->Level(), '.') + node->Text();
    tree = lines.join(' ').toStdString();
    if (form.ModalResult == mrNone) Press("Esc");
  });
  ShowSavedDefinitions(false, save);
  AtModal = before;
  return tree;
}

static void Command(TMenuItem& item) {  // by its shortcut
  REQUIRE_MESSAGE(item.Enabled(), item.Caption().toStdString());
  item.Click();
}

static void Keys(const char* keys) {
  for (const QString& key : QString(keys).split(' ')) Press(key);
}

TEST_CASE(
    "saved filters: saved, found again, renamed, shared with their folder, replaced and deleted by the keyboard") {
  using Window = TFiltryNoveSeznam;
  TestHouse house;
  CurrentRights.akAdminFT = true;
  LoadCurrentFilters();
  DialogTable = tbSTUD;
  ShownMessages said({ "Ano" });
  const auto typed = [](const char* text) { return [text](Window&) { ProcessMessages(), Type(text), Keys("Enter"); }; };

  PutInForce("16");
  // The second hand answers the window that miNovaSlozka opens during the first. The tree read at
  // the end has the new folder, but not yet the filter that Enter has stored.
  CHECK(Open(true, { [](Window& window) { Command(window.miNovaSlozka), Keys("Tab"), Type("lhůty"), Keys("Enter"); },
                     typed("Moje") }) == "Univerzita Fakulta Uživatelé .Aktuální role ..Moje");
  const QString where = CurrentFilterHolder.GetSQLWhere(tbSTUD);
  PutInForce("17");

  LoadCurrentFilters();                    // another day
  // On the second pass the same condition is already in force, and choosing it must still set
  // DialogChanged.
  for (int time = 1; time <= 2; ++time) {  // also after it was taken back in the dialog
    DialogChanged = false;
    Open(false, { [](Window&) { Keys("Down Right Down Enter"); } });
    CHECK(CurrentFilterHolder.GetSQLWhere(tbSTUD) == where);
    CHECK(DialogChanged);
  }

  // Enter ends the renaming without choosing the filter, hence mrNone. The folder Moje is then cut
  // and pasted into a new folder of the faculty, and the filter inside it takes VEREJNY and
  // FAKULTA from the new place.
  CHECK(Open(false, { [](Window& window) {
                       Keys("Down Right Down");
                       Command(window.miPrejmenovat);
                       Keys("Ctrl+A"), Type("LHŮTY"), Keys("Enter");
                       CHECK(window.ModalResult == mrNone);
                       Keys("Up"), Command(window.miVyjmout);
                       Keys("Home Down"), Command(window.miNovaSlozka), Command(window.miVlozit);
                     },
                      typed("Společné") }) == "Univerzita Fakulta .Společné ..Moje ...LHŮTY Uživatelé .Aktuální role");
  CHECK(house.Rows("select NAZEV, VEREJNY, FAKULTA from FILTRY where ZOBRAZENI is null") ==
        QStringList{ "LHŮTY|T|90010" });
  CHECK(said.Take() == "");

  PutInForce("18");
  // The typed name differs from LHŮTY only in case, yet counts as the same. After the answer Ano
  // one filter is left, with item 18.
  Open(true, { [](Window&) { Keys("Home Down Right Down Right Down Right Down Tab"), Type("lhůty"), Keys("Enter"); } });
  CHECK(said.Take() == "Filtr/třídění se stejným názvem již existuje. Chcete ho přepsat ?");
  CHECK(house.Rows("select F.NAZEV, P.CISLO from FILTRY F, FILTRYPOLOZKY P where P.FILTRID = F.FILTRID") ==
        QStringList{ "lhůty|18" });

  // A folder has to be emptied before it can be deleted. The filter is cut first and deleted
  // afterwards, so the last paste must not bring it back.
  CHECK(Open(false, { [&](Window& window) {
               Keys("Home Down Right Down Right Down"), Command(window.miSmazatSlozku);
               CHECK(said.Take() == "Nelze smazat. Složka není prázdná.");
               Keys("Right Down"), Command(window.miVyjmout), Command(window.miSmazatFiltr);
               Command(window.miSmazatSlozku);
               Command(window.miVlozit);  // what was cut is gone
             } }) == "Univerzita Fakulta .Společné Uživatelé .Aktuální role");
}

TEST_CASE("saved filters: one that a colleague has replaced since the tree was opened leaves the filter as it is") {
  TestHouse house(savedOnes);
  LoadCurrentFilters();
  DialogTable = tbSTUD;
  PutInForce("16");
  const QString where = CurrentFilterHolder.GetSQLWhere(tbSTUD);
  ShownMessages said;
  Open(false, { [&](TFiltryNoveSeznam& window) {
         for (TreeNode* node = window.tvSeznam.First(); node; node = node->Next())
           if (node->As<TSeznam_Row>().id == 12) window.tvSeznam.Select(node);
         SavedRows(false, tbSTUD).Remove({ .id = 12 });
         Command(window.miNastavitAktualni);
         CHECK(window.ModalResult == mrNone);
       } });
  CHECK(said.Take().find("Filtr mezitím někdo smazal") != std::string::npos);
  CHECK(CurrentFilterHolder.GetSQLWhere(tbSTUD) == where);
}
