#include "domain/agenda/listed_person.h"

#include "domain/filters/filter_slots.h"
#include "programs/student/running_window.h"
#include "shell/session_state.h"

// Each study as its surname and its clerk, by the surname.
static std::string Listed() {
  QStringList rows;
  Dataset& list = FStudent->QStudVyber;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    rows << list["SPRIJMENI"].Text() + ' ' + list["SREF"].Text();
  }
  return rows.join(", ").toStdString();
}

TEST_CASE("listed person: after a save his rows stand where they belong, and a colleague's far row is not read") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SREF = 'A';
    insert into OSOBA (OIDENT, OPRIJMENI, OJMENO) select OIDENT + 10, 'Nový', 'Jan' from OSOBA where OIDENT in (911, 912);
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SREF)
      select OIDENT, OIDENT, '90010', 'S', 'A' from OSOBA where OIDENT in (921, 922))");
  RunningWindow window;
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList("SSTAV = \"S\"");
  CurrentFilters[tbSTUD].AktualniSQLTrideni = "SPRIJMENI, SIDENT";
  CurrentFilters[tbSTUD].Zmeneno = true;
  window->RefreshList("902");
  CHECK(Listed() == "Adam A, Černá A, Nový A, Nový A");

  house.Run("update STUDIUM set SREF = 'B' where SIDENT in (902, 922)");
  for (const auto& [change, listed] : {
           std::pair("update STUDIUM set SREF = 'C' where SIDENT = 902", "Adam C, Černá A, Nový A, Nový A"),
           // What a row left, entered or passed makes the whole list new.
           { "update OSOBA set OPRIJMENI = 'Dub' where OIDENT = 912", "Černá A, Dub C, Nový A, Nový B" },
           { "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SREF) values (903, 912, '90010', 'S', 'D')",
             "Černá A, Dub C, Dub D, Nový A, Nový B" },
           { "update STUDIUM set SREF = 'E' where SOIDENT = 912", "Černá A, Dub E, Dub E, Nový A, Nový B" },
           { "update STUDIUM set SSTAV = 'Z' where SIDENT = 903", "Černá A, Dub E, Nový A, Nový B" },
       }) {
    house.Run(change);
    RefreshListedPerson("912");
    CHECK(Listed() == listed);
    CHECK(window->QStudVyber["SIDENT"].AsInt() == 902);
    CHECK(window->QStud1["SREF"].Text() == window->QStudVyber["SREF"].Text());
  }
  CHECK(window.Said.Take() == "");
}
